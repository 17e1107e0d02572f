/*
 * Shows two linked lists, extensions above and their fields below, and carries each posted change
 * on to the table that keeps the values. InitForm builds the upper list, the lower one, the layout
 * and then the hooks, which need both data sets. A post passes two hooks: the one before it notes
 * the old name in before_, the one after it hands that name to FitExtensionTable. Inside a detail
 * container the master key decides, through the macro ENTITY, which extensions are read.
 */
#include "admin/entity_extensions.h"
#include "admin/extension_table.h"
#include "base/formats.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/query_def.h"

namespace {
constexpr char kMasterSeek[] = "fc_AfterMasterSeek", kMasterKey[] = "fc_MasterKeyValue";
constexpr int kTextField = 1, kMemoField = 6; // eeiType
}

// A column of the upper grid points to entitySource_, a member of this class. Members are
// destroyed before the base class, so the grids have to go first.
TfrmEntityExtMan::~TfrmEntityExtMan() { DeleteGrids(); }

bool TfrmEntityExtMan::InitForm(const TfwParams&)
{
    MakeExtensions();
    MakeFields();
    LayOut("eei_eexID");
    FollowChanges();
    return true;
}

void TfrmEntityExtMan::MakeExtensions()
{
    // In a container the condition holds a macro, which SetKind fills before anything is read.
    MakeList(upper_, "EntityExtenders", "EntityExtenders", "eex", obt::kEntityExtender, "eex_entID,eexOrder,eexIntName",
        IsInDetailContainer() ? " AND eex_entID=#ENTITY#" : "");
    if (IsInDetailContainer()) SetKind();
    // The texts have to go before the fields: they are found through the rows of
    // EntityExtenderItems, which the next statement deletes.
    upper_.data->AddSubDataSet(TfwDataSet::SubKind::BeforeDelete,
        QStringLiteral(
            "DELETE FROM _LangText WHERE lnt_obtID=%1 AND lntObjectID IN (SELECT eeiID FROM EntityExtenderItems WHERE eei_eexID=#eexID#)")
            .arg(obt::kEntityExtenderItem));
    upper_.data->AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, "DELETE FROM EntityExtenderItems WHERE eei_eexID=#eexID#");
    upper_.Rows().BeforeInsert = [this](DataSet&) { return CanExtend(); };
    // In a container the column with the kind is hidden, so the new row takes it from the master
    // key.
    upper_.Rows().OnNewRecord = [this](DataSet& extension) {
        if (IsInDetailContainer()) extension.SetValue("eex_entID", Container()->GetParam(kMasterKey));
    };
    AddColumns(upper_.View(),
        {{"eex_entID", "Druh záznamů", "Entity", 160, "TfwLookupComboBoxProperties"}, {"eexOrder", "Pořadí", "Order", 60},
            {"lntShortText", "Název", "Name", 220}, {"eexIntName", "Vnitřní název", "Internal name", 180},
            {"eexTableName", "Název tabulky", "Table name", 180}});

    entities_ =
        std::make_unique<TfwDataSet>("SELECT * FROM Entity INNER JOIN _LangText ON entLangTextID=lntObjectID AND " + TextsOf(obt::kEntity),
            TfwDataSetOptions{.keyField = "entID", .editable = false});
    entitySource_.SetDataSet(&entities_->GetDataSet());
    auto& entity = dynamic_cast<LookupProperties&>(upper_.View().GetColumnByFieldName("eex_entID")->GetProperties());
    entity.ListSource = &entitySource_;
    entity.KeyFieldNames = QStringLiteral("entID");
    entity.ListFieldNames = QStringLiteral("lntShortText");
}

void TfrmEntityExtMan::MakeFields()
{
    MakeList(lower_, "EntityExtenderItems", "EntityExtenderItems", "eei", obt::kEntityExtenderItem, "eeiOrder,eeiIntName");
    lower_.data->AddAutoFill("eeiOrder", AutoFill::Value, true, 0);
    lower_.data->AddAutoFill("eeiMandatory", AutoFill::Value, true, false);
    lower_.data->AddAutoFill("eeiEditable", AutoFill::Value, true, true);
    TfwGridView& view = lower_.View();
    AddColumns(view,
        {{"eeiOrder", "Pořadí", "Order", 60}, {"eeiType", "Typ", "Type", 110}, {"eeiIntName", "Vnitřní název", "Internal name", 130},
            {"lntShortText", "Název", "Name", 170}, {"eeiEditable", "Lze měnit", "Editable", 70, "TfwCheckBoxProperties"},
            {"eei_sqcID", "Seznam hodnot", "List of values", 170}, {"eeiDefValue", "Výchozí hodnota", "Default value", 150},
            {"eeiMandatory", "Povinné", "Mandatory", 70, "TfwCheckBoxProperties"}, {"eeiPosition", "Umístění", "Position", 150}});
    // These numbers are what eeiType stores; the kinds of values below and the column types in
    // extension_table.cpp follow them.
    SetChoices(*view.GetColumnByFieldName("eeiType"),
        {{1, "Text"}, {2, InLanguage("Číslo", "Number")}, {3, InLanguage("Zaškrtnutí", "CheckBox")}, {4, InLanguage("Datum", "Date")},
            {5, InLanguage("Výběr", "Lookup")}, {6, InLanguage("Poznámka", "Memo")}});
    // The kinds stand in the order of the types 1 to 6, so a memo (6) has its default value
    // handled as text, just like type 1.
    values_ = std::make_unique<TypedValueColumns>(TypedValueColumns::Fields{"eeiID", "eeiType", "eei_sqcID", "eeiDefValue"},
        std::vector{ValueKind::Text, ValueKind::Number, ValueKind::Box, ValueKind::Day, ValueKind::List, ValueKind::Text}, qdListMode);
    values_->SetUp(view, lower_.Rows(), *this);
}

void TfrmEntityExtMan::FollowChanges()
{
    const auto noteName = [this](TfwDataSet& list, const char* name) {
        // The hook that was there before is kept in check and still decides whether the row may be
        // posted; replacing it outright would lose its tests.
        list.BeforePostHook = [this, name, check = list.BeforePostHook](DataSet& row) {
            // A new row has no old name, and the empty text means that there are no values to take
            // along. When table "A" is renamed to "B", before_ is "A".
            before_ = row.State() == DataSetState::Insert ? QString() : row.FieldByName(name).OldValue().ToText();
            return !check || check(row);
        };
    };
    noteName(*upper_.data, "eexTableName");
    noteName(*lower_.data, "eeiIntName");
    IfwDEO& fields = lower_.Rows();
    // This has to wait until the row is stored, because FitExtensionTable reads the extension and
    // its fields from the database.
    upper_.Rows().AfterPost = [this](DataSet& extension) { FitExtensionTable(extension.Value("eexID"), {.tableBefore = before_}); };
    fields.AfterPost = [this](DataSet& field) {
        FitExtensionTable(field.Value("eei_eexID"), {.field = field.Value("eeiIntName").ToText(), .fieldBefore = before_});
    };
    // Any value can stand as a text; that of another type, or out of another list, may not even be readable.
    fields.FieldByName("eeiType").OnChange = fields.FieldByName("eei_sqcID").OnChange = [](Field& changed) {
        DataSet& field = changed.GetDataSet();
        const qint64 type = field.Value("eeiType").ToInt();
        // Going from number to text keeps the default value, going from text to date clears it.
        // Outside editing nothing is written.
        if (field.IsEditing() && type != kTextField && type != kMemoField) field.SetValue("eeiDefValue", {});
    };
}

bool TfrmEntityExtMan::ApplyCallParams(const TfwParams&, bool)
{
    if (IsInDetailContainer()) {
        Container()->Params().AddCallback(kMasterSeek, this, &TfrmEntityExtMan::FollowMaster);
        SetKind();
    }
    // The choices are read before the rows that show them.
    entities_->Refresh();
    values_->Refresh();
    upper_.data->Refresh();
    lower_.data->Refresh();
    return true;
}

void TfrmEntityExtMan::SetKind() const { upper_.Rows().SetMacro("ENTITY", GetDB().FormatVariant(Container()->GetParam(kMasterKey))); }

void TfrmEntityExtMan::FollowMaster(Variant&)
{
    // This must be asked before SetKind, or an open list would look closed and not be read again.
    // A list not yet opened just gets the new macro and is read later by ApplyCallParams.
    const bool wasOpen = upper_.Rows().Active(); // another value closes it
    SetKind();
    if (!wasOpen) return;
    upper_.data->Refresh(false);
    UpdateToolbar();
}

void TfrmEntityExtMan::FormClosing()
{
    // The container holds a pointer to this form, so the callback has to be removed before the
    // form goes.
    if (IsInDetailContainer()) Container()->Params().RemoveCallback(kMasterSeek, this, &TfrmEntityExtMan::FollowMaster);
    TwoListsForm::FormClosing();
}

void TfrmEntityExtMan::ActionNotify(const QString& name, const std::any&)
{
    if (name != "can_AfterLocalize" || !IsInDetailContainer()) return;
    TfwGridColumn& entity = *upper_.View().GetColumnByFieldName("eex_entID");
    // All rows belong to the master's kind here, so the column would repeat one value.
    entity.SetVisible(false);
    entity.SetHidden(true);
}

// Asked twice: by BeforeInsert, which stops the insert itself, and by UpdateActionStates for the
// button.
bool TfrmEntityExtMan::CanExtend() const { return !IsInDetailContainer() || !Container()->GetParam(kMasterKey).IsNull(); }

void TfrmEntityExtMan::UpdateActionStates()
{
    // The base class goes first, since it would otherwise set the state of the action again. The
    // line below can only disable it.
    TwoListsForm::UpdateActionStates();
    if (!CanExtend()) ToolBar().GetNewAction().SetEnabled(false);
}
