/*
 * Gives a record extra fields of its own by showing editors over a second table that holds one row
 * per record of the owner. Load must succeed first: it creates the data set, an editor for each
 * usable item and the event handlers that the other methods rely on. From then on the row follows
 * the owner's record: Open reads it by key, Post and Delete write it, and TransactionEnded undoes
 * a write that did not last. Editing runs the other way as well, since a change here first puts
 * the owner into edit. Lookup lists can depend on the owner's fields, which GetParamValue supplies
 * and MasterFieldChanged watches.
 */
#include "forms/entity_extender.h"
#include "controls/control_data.h"
#include "controls/form_builder.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "forms/caller_form.h"
#include "forms/forms_impl.h"
#include "forms/placed_fields.h"
#include "forms/row_info.h"
#include "shell/guard.h"

namespace {

// The prefix marks a macro that takes its value from the owner's record: MDST_kdoId asks for the
// field kdoId.
constexpr QLatin1StringView kKeyField("ID"), kOwnerField("MDST_");

// An empty default becomes null, so that CheckMandatory can tell an item without a default from
// one that fills itself.
Variant ReadText(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }
Variant ReadFlag(const QString& text) { return Variant(text).ToBool(); }

// Text that can't be read as a number gives null, which counts as no default, instead of an error.
Variant ReadNumber(const QString& text)
{
    double number = 0;
    return Variant(text).ReadDouble(number) ? Variant(number) : Variant();
}

Variant ReadDay(const QString& text) // stored as its number
{
    const Variant number = ReadNumber(text);
    return number.IsNull() ? Variant() : Variant(DateTime(number.ToDouble()));
}

constexpr int kCheckBox = 3;
struct ItemKind {
    int type; // eeiType
    const char* editor;
    Variant (*readDefault)(const QString& text);
};
void ReadList(StoredList& list)
{
    try {
        list.Data()->Reopen(true);
    } catch (const Error&) { // without its list the editor still shows what is stored
    }
}

// An item whose eeiType is not in this table is skipped by AddItem and gets no editor.
constexpr ItemKind kItemKinds[] = {{1, "TfwMaskEditProperties", ReadText}, {2, "TfwNumberEditProperties", ReadNumber},
    {kCheckBox, "TfwCheckBoxProperties", ReadFlag}, {4, "TfwDateEditProperties", ReadDay}, {5, "TfwLookupComboBoxProperties", ReadText},
    {6, "TfwMemoProperties", ReadText}};

}

TfwEntityExtender::TfwEntityExtender(QWidget& parent, TfwDataSet& owner)
    : PageArea(&parent)
    , owner_(&owner)
{
    ownerSource_.SetDataSet(&owner.GetDataSet());
    ownerLink_.SetSource(&ownerSource_);
    owner.AddEntityExtender(this);
}

TfwEntityExtender::~TfwEntityExtender()
{
    // owner_ turns null by itself when the owner is destroyed first, and then there is nothing to
    // unregister from.
    if (owner_) owner_->RemoveEntityExtender(this);
    // The source lets go of the data set before the editors bound to it are deleted.
    source_.SetDataSet(nullptr);
    delete takeWidget(); // the editors, before their lists
}

// What it consists of

bool TfwEntityExtender::Load(const QString& name)
{
    const ResultSet found =
        GetDB().Run("SELECT eexID,eexTableName FROM EntityExtenders WHERE eexIntName=@name", {{"name", name}}).sets.at(0);
    // Leaves before data_ exists, so an extender that got false here must not be used further.
    if (found.Rows() != 1) return false;
    setObjectName(name);
    // A table name can't be a query parameter, so it is quoted into the text. The key stays a
    // macro, which Open replaces for each record.
    data_ = GetDB().CreateDS("SELECT * FROM " + GetDB().QuoteName(found.At(0, 1).ToText()) + " WHERE ID=#ID#", true);
    data_->GetSQLIntf().SetKeyField(kKeyField);
    data_->SetMacro(kKeyField, GetDB().FormatVariant({}));
    data_->MakeFields();
    source_.SetDataSet(data_.get());

    // The order of these columns is repeated by the enum in AddItem; change both together.
    const ResultSet items = GetDB()
                                .Run("SELECT eeiType,eeiIntName,dbo.ObjectText(95,eeiID,@language),eeiMandatory,eeiEditable,eeiDefValue,"
                                     "eeiPosition,eei_sqcID FROM EntityExtenderItems WHERE eei_eexID=@id ORDER BY eeiOrder",
                                    {{"id", found.At(0, 0)}, {"language", GetApp().GetLanguageID()}})
                                .sets.at(0);
    auto* const fields = new PlacedFields;
    setWidget(fields);
    for (int row = 0; row < items.Rows(); ++row) AddItem(items, row, *fields);
    HookEvents();
    return true;
}

void TfwEntityExtender::AddItem(const ResultSet& items, int row, PlacedFields& fields)
{
    // Positions of the columns in the second SELECT of Load.
    enum { Type, Field, Caption, Mandatory, Editable, DefValue, Position, Command };
    const auto value = [&](int column) { return items.At(row, column); };
    const auto kind =
        std::find_if(std::begin(kItemKinds), std::end(kItemKinds), [&](const ItemKind& one) { return one.type == value(Type).ToInt(); });
    if (kind == std::end(kItemKinds)) return;
    const bool editable = value(Editable).ToBool();
    // The field's own Name() is kept rather than the spelling in the item, and a name that the
    // table lacks stops the loading here.
    Item item{data_->FieldByName(value(Field).ToText()).Name(), value(Caption).ToText(), kind->readDefault(value(DefValue).ToText()),
        value(Mandatory).ToBool() && editable}; // nobody could fill in the others, nor save the record

    // Whatever source name the builder asks for, it gets the extension's own source.
    FormBuilder builder([this](const QString&) { return &source_; });
    if (const TfwStyle* mandatory = GetForms()->GetStyle({})) builder.MandatoryStyle = *mandatory;
    Node node = Edit(kind->editor, item.field, QStringLiteral(" "));
    // A check box is not marked as mandatory even when its item is, though CheckMandatory still
    // looks at its value.
    if (kind->type == kCheckBox)
        node = node.Set("NullStyle", "nssUnchecked"); // of a record without a row
    else if (item.mandatory)
        node = node.Mandatory();
    item.editor = dynamic_cast<CustomEdit*>(builder.Build(node, &fields));
    item.editor->setObjectName(objectName() + item.field); // the form may have a field of the same name
    item.editor->setEnabled(editable);
    fields.Add(item.caption, *item.editor, value(Position).ToText());
    // The editor's properties decide whether a list is needed, not the type number. This has to
    // come before the item is moved into items_.
    if (dynamic_cast<LookupProperties*>(&item.editor->OwnProperties())) OpenList(item, value(Command));
    items_.push_back(std::move(item));
}

// Every way out without a list also leaves follows empty. Open and MasterFieldChanged count on
// that: they use the list of an item only when its follows has something in it.
void TfwEntityExtender::OpenList(Item& item, const Variant& command)
{
    auto list = std::make_unique<StoredList>();
    try {
        // The extender is handed over as the provider of parameters, so that macros with the
        // owner's prefix are answered by GetParamValue.
        if (!list->OpenCommand(command, this)) return;
    } catch (const Error&) {
        return;
    }
    list->SetUp(dynamic_cast<LookupProperties&>(item.editor->OwnProperties()));
    // A list whose SQL contains the macro MDST_kdoId puts kdoId into follows, and is then read
    // again whenever that field changes.
    for (const QString& macro : CollectMacroNames(list->Data()->GetBaseSQL()))
        if (macro.startsWith(kOwnerField, Qt::CaseInsensitive)) item.follows.append(macro.mid(kOwnerField.size()));
    item.list = std::move(list);
    // Goes up through the parents to the nearest form that can call others, and does without the
    // call if there is none.
    for (QWidget* above = parentWidget(); above; above = above->parentWidget())
        if (auto* const caller = dynamic_cast<IfwCallerForm*>(above)) return AddFormCall(*caller, *item.editor, item.field);
}

CustomEdit* TfwEntityExtender::GetControl(const QString& field) const
{
    const auto found =
        std::find_if(items_.begin(), items_.end(), [&](const Item& item) { return item.field.compare(field, Qt::CaseInsensitive) == 0; });
    return found == items_.end() ? nullptr : found->editor;
}

// One record with the owner's

// Whoever changes something here changes the owner's record; one that is older than the extension gets its row by this.
void TfwEntityExtender::HookEvents()
{
    // When EditOwner returns false, the change here is refused too, so the row can't be altered
    // apart from its record.
    data_->BeforeEdit = data_->BeforeInsert = [this](DataSet&) { return EditOwner(); };
    data_->NewRecordFirst = [this](DataSet&) { FillDefaults(); };
    data_->OnFieldChange = [this](Field&) {
        if (DataSet* const owner = OwnerData(); owner && owner->IsEditing()) owner->SetModified();
    };
}

bool TfwEntityExtender::EditOwner()
{
    DataSet* const owner = OwnerData();
    // An owner already in edit or insert is enough. Otherwise it must be open on a record and
    // agree to be edited.
    return owner && (owner->IsEditing() || (owner->Active() && !owner->IsEmpty() && owner->Edit()));
}

// Passes on what is still only in the editors, so that Post finds it in the data set.
void TfwEntityExtender::OwnerLink::UpdateData()
{
    for (const Item& item : extender.items_) item.editor->Binding()->UpdateData();
}

// Only null fields are filled, so entered values stay. Post calls this again for a new row, hence
// a default that the user has cleared comes back then.
void TfwEntityExtender::FillDefaults()
{
    for (const Item& item : items_)
        if (data_->Value(item.field).IsNull()) data_->SetValue(item.field, item.defValue);
}

// The key is set first, then the lists that follow the owner are read for the new record, and the
// row itself comes last.
void TfwEntityExtender::Open(const QString& key)
{
    data_->SetMacro(kKeyField, GetDB().FormatVariant(key));
    for (const Item& item : items_)
        if (!item.follows.isEmpty()) ReadList(*item.list);
    data_->Reopen(false);
}

void TfwEntityExtender::Close() { data_->Close(); }

void TfwEntityExtender::AppendDefaults()
{
    if (data_->Active()) data_->Append();
}

void TfwEntityExtender::Post()
{
    if (!data_->IsEditing()) return;
    if (data_->State() == DataSetState::Insert) {
        // The owner must have its key by now, because the new row is stored under it.
        data_->SetValue(kKeyField, OwnerData()->Value(owner_->GetKeyField()).ToText());
        FillDefaults();
    }
    written_ = data_->Post();
    if (!written_) throw SilentAbort(); // the record isn't saved without it
}

void TfwEntityExtender::Delete()
{
    if (data_->Active() && !data_->IsEmpty()) written_ = data_->Delete();
}

void TfwEntityExtender::TransactionEnded(bool done)
{
    // The flag is cleared whatever the outcome, so one write is taken back at most once.
    if (std::exchange(written_, false) && !done) data_->TakeBack();
}

QStringList TfwEntityExtender::CheckMandatory()
{
    if (!data_->Active()) return {};
    const auto fillsItself = [](const Item& item) { return item.mandatory && !item.defValue.IsNull(); };
    // A record without a row would report every mandatory item as missing. Appending one runs
    // FillDefaults, so an item with a default counts as filled and only the others are reported.
    if (data_->IsEmpty() && std::any_of(items_.begin(), items_.end(), fillsItself)) data_->Append();
    QStringList missing;
    for (const Item& item : items_) {
        if (!item.mandatory || !data_->Value(item.field).IsEmpty()) continue;
        if (missing.isEmpty()) data_->FieldByName(item.field).FocusControl();
        missing.append(item.caption);
    }
    return missing;
}

void TfwEntityExtender::SaveLastValues()
{
    lastValues_.clear();
    // The key is left out, otherwise RestoreLastValues would put the old record's key into the
    // present row. A closed or empty data set leaves nothing kept.
    for (int i = 0; i < data_->FieldCount() && data_->Active() && !data_->IsEmpty(); ++i)
        if (const Field& field = data_->GetField(i); field.Name().compare(kKeyField, Qt::CaseInsensitive) != 0)
            lastValues_.emplace_back(field.Name(), field.Value());
}

void TfwEntityExtender::RestoreLastValues()
{
    if (!data_->Active() || !data_->Edit()) return;
    for (const auto& [field, value] : lastValues_) data_->SetValue(field, value);
}

// Lists that depend on the record

bool TfwEntityExtender::GetParamValue(const QString& name, Variant& value)
{
    const bool literal = name.startsWith(':');
    // The bool counts as 0 or 1, so just the colon is cut off. MDST_kdoId yields the plain value,
    // :MDST_kdoId the same value formatted for SQL.
    const QString bare = name.mid(literal);
    if (!bare.startsWith(kOwnerField, Qt::CaseInsensitive)) return false;
    DataSet* const owner = OwnerData();
    const Field* const field = owner && owner->Active() ? owner->FindField(bare.mid(kOwnerField.size())) : nullptr;
    // A closed owner or an unknown field gives null, yet the name still counts as answered because
    // of its prefix.
    value = field ? field->Value() : Variant();
    if (literal) value = GetDB().FormatVariant(value);
    return true;
}

// What was chosen may not be offered any more.
void TfwEntityExtender::MasterFieldChanged(Field& field)
{
    // While the owner is inserting and no row has been added here, data_ still holds the row of
    // the previous record, and clearing a field would damage that one.
    if (field.GetDataSet().State() == DataSetState::Insert && data_->State() != DataSetState::Insert) return; // still the last record's
    for (const Item& item : items_) {
        if (!item.follows.contains(field.Name(), Qt::CaseInsensitive)) continue;
        if (data_->Active() && !data_->Value(item.field).IsNull() && data_->Edit()) data_->SetValue(item.field, {});
        ReadList(*item.list);
    }
}

// How forms get them

TfwEntityExtender* TfwFormsImpl::CreateEntityExtender(QWidget& parent, TfwDataSet& owner, const QString& name)
{
    // The pointer deletes the extender when Load fails or throws; after a success the parent
    // widget keeps it.
    auto extender = std::make_unique<TfwEntityExtender>(parent, owner);
    return extender->Load(name) ? extender.release() : nullptr;
}

// One that can't be used is told, and the record opens without it.
std::vector<TfwEntityExtender*> TfwFormsImpl::CreateEntityExtenderPages(TfwPageControl& pages, TfwDataSet& owner, int entity)
{
    std::vector<TfwEntityExtender*> extenders;
    for (QueryRows row("SELECT eexIntName,dbo.ObjectText(94,eexID,@language) AS caption FROM EntityExtenders WHERE eex_entID=@entity "
                       "ORDER BY eexOrder",
             {{"entity", entity}, {"language", GetApp().GetLanguageID()}});
         row.Next();)
        Guarded([&] {
            auto sheet = std::make_unique<TfwTabSheet>();
            const QString name = row.Text("eexIntName");
            TfwEntityExtender* const extender = CreateEntityExtender(*sheet, owner, name);
            // Leaves only this pass of the loop. The sheet is deleted with its pointer, and the
            // next extension is tried.
            if (!extender) return;
            sheet->setObjectName("tab" + name);
            sheet->SetCaption(row.Text("caption"));
            sheet.release()->SetPageControl(&pages);
            extenders.push_back(extender);
        });
    return extenders;
}

QWidget* TfwFormsImpl::CreateEntityRowInfoPanel(QWidget& parent, TfwDataSet& master) { return new TfwEntityRowInfoPanel(parent, master); }
