#include "payroll/core/edit_list.h"
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/edit_repository.h"
#include "controls/grid.h"
#include "controls/label_edit.h"
#include "controls/lookup_edit.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "payroll/core/lookups.h"
#include "payroll/core/screen_controls.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/sql_texts.h"
#include "payroll/registers/subjects.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

constexpr char kAmountsWithoutZero[] = ",0.##;-,0.##; ", kNumbersWithoutZero[] = "0;-0; ";
constexpr int kBesideAnother = 1; // the tag of its column
constexpr char kRowButton[] = "TfwButtonEditProperties";
constexpr int kButtonWidth = 56;

const TfwStyle kUnusedCell{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

// In place of a box that nobody can tick.
class NoBoxShown final : public TfwCheckBoxProperties {
public:
    bool PaintsItself() const override { return false; }
    QString DisplayText(const Variant&, const ValueContext&) const override { return {}; }
};

int UsualColumnWidth(const Field& field)
{
    constexpr int kLetter = 6, kNarrowest = 70, kWidest = 200;
    if (field.Kind() == FieldKind::Lookup) return 150;
    if (field.Type() == FieldType::Boolean) return 60;
    if (IsDateType(field.Type())) return 85;
    return IsNumberType(field.Type()) ? 80 : std::clamp(field.Size * kLetter, kNarrowest, kWidest);
}

QBoxLayout& FilledBy(QWidget& place)
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    return *rows;
}

}

TfrmEditList::List::List(const QString& sql, const QString& keyField)
    : data(sql, {.keyField = keyField, .editable = false})
{
    source.SetDataSet(&data.GetDataSet());
}

TfrmEditList::~TfrmEditList()
{
    source_.SetDataSet(nullptr);
    delete pages_; // its editors and columns read the rows and the lists
    delete grid_;
}

TfwGridView& TfrmEditList::View() const { return *grid_->ActiveView(); }

// Making it

bool TfrmEditList::InitForm(const TfwParams&)
{
    const Setup setup = GetSetup();
    onlyNotEnded_ = ShowOnlyOpenByDefault();
    MakeLists();
    rows_ = std::make_unique<TfwDataSet>(GetSQL(), TfwDataSetOptions{.table = setup.table, .keyField = setup.keyField});
    for (const EditColumn& column : setup.columns)
        if (column.list)
            rows_->AddLookup(column.field, column.keyField, QString(column.shown).section(';', 0, 0), GetList(column.list).GetDataSet());
    rows_->PrepareFields();
    rows_->BeforePostHook = [this](DataSet& row) {
        ClearUnused();
        return CheckBeforePost(row);
    };
    Rows().setObjectName(QString("dst") + setup.name);
    Rows().BeforeInsert = [this](DataSet&) { return CanAdd(); };
    Rows().OnNewRecord = [this](DataSet& row) { InitNewRow(row); };
    Rows().AskBeforePost = [this](DataSet& row) { return AskBeforePost(row); };
    Rows().BeforeDelete = [this](DataSet&) {
        if (const QString reason = WhyKept(); !reason.isEmpty()) throw Error(reason);
        return true;
    };
    Rows().OnFieldChange = [this, before = Rows().OnFieldChange](Field& field) {
        if (before) before(field);
        ChangedField(field);
    };
    Rows().AfterScroll = [this](DataSet&) { ApplyRules(); };
    Rows().AfterCancel = [this](DataSet&) {
        if (Rows().GetPostingNew()) ShowPage(false);
    };
    Rows().AfterPost = [this](DataSet& row) {
        AfterPostHook(row);
        Later(this, [this] { Guarded([this] { RowSaved(); }); });
    };
    source_.SetDataSet(&Rows());
    BuildGrid(setup);
    BuildRecordPage(MakeRecordPage(), setup);
    RegisterGrids({grid_});
    return true;
}

void TfrmEditList::BuildGrid(const Setup& setup)
{
    grid_ = new TfwGrid(&Client());
    grid_->setObjectName(QString("grd") + setup.name);
    const bool banded = std::ranges::any_of(setup.columns, &EditColumn::isBand);
    TfwGridView& view = grid_->AddView(banded ? "TfwGridDBBandedTableView" : "TfwGridDBTableView", grid_->objectName() + "View");
    for (const EditColumn& column : setup.columns) AddColumn(column, setup);
    view.DataController.SetDataSource(&source_);

    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* item) -> const TfwStyle* {
        if (!item || record < 0 || !Rows().Active() || record >= Rows().RecordCount()) return nullptr;
        return UseOf(StoredField(item->FieldName()), record) == FieldUse::None ? &kUnusedCell : StyleOf(record, *item);
    };
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& item, int record) {
        switch (UseOf(StoredField(item.FieldName()), record)) {
        case FieldUse::None: return CellUse::Closed;
        case FieldUse::Edited: return item.Tag() == kBesideAnother ? CellUse::Passed : CellUse::Typed;
        default: return CellUse::Passed;
        }
    };
    view.OnEditing = [this](TfwGridView&, TfwGridColumn& item) { return Rows().IsEmpty() || IsEdited(item.FieldName()); };
    view.OnBandHeaderClick = [this](TfwGridView&, TfwGridBand& band) {
        if (hasSwitch_ && band.Index() == View().GetColumnByFieldName("Plati")->BandIndex()) Guarded([this] { ToggleNotEnded(); });
    };
    view.OnCellClick = [this](TfwGridView&, const GridCell& cell) {
        const bool isButton = cell.item && cell.item->FieldName().isEmpty();
        if (isButton) ButtonPressed(cell.item->objectName());
        return isButton;
    };
}

void TfrmEditList::AddColumn(const EditColumn& column, const Setup& setup)
{
    TfwGridView& view = View();
    if (column.isBand) {
        if (view.ItemCount() > 0) view.Bands.Add();
        view.Bands.Items(view.Bands.Count() - 1).Caption = QString::fromUtf8(column.caption);
        hasSwitch_ = hasSwitch_ || column.hasSwitch;
        return;
    }
    TfwGridColumn& item = view.CreateColumn(column.isButton ? QString() : QString(column.field));
    item.Caption = QString::fromUtf8(column.caption);
    if (view.GetKind() == TfwGridView::Kind::Banded) item.SetBandIndex(view.Bands.Count() - 1);
    item.SetVisible(!column.hidden);
    item.SetHidden(column.hidden);
    if (column.isButton) {
        item.setObjectName(column.field);
        item.SetPropertiesClass(kRowButton);
        item.Width = column.width > 0 ? column.width : kButtonWidth;
        item.Options.ShowEditButtons = ShowEditButtons::ForFocusedRecord;
        item.GetProperties().ReadOnly = true; // nothing is typed there
        item.GetProperties().OnButtonClick = [this, name = item.objectName()](CustomEdit&, int) { ButtonPressed(name); };
        return;
    }
    Field& field = Rows().FieldByName(column.field);
    item.Width = column.width > 0 ? column.width : UsualColumnWidth(field);
    item.Options.Editing = !column.readOnly;
    if (column.beside) item.Tag = kBesideAnother;
    const bool isFlag = field.Type() == FieldType::Boolean; // also one of the picked row: it is shown, not chosen by
    item.SetPropertiesClass(column.learns ? QStringLiteral("TfwComboBoxProperties")
            : isFlag                      ? QStringLiteral("TfwCheckBoxProperties")
                                          : DefaultRepositoryItem(field).GetProperties().ClassName());
    if (column.list && !isFlag) AddFormCall(*this, item, column.keyField);
    EditProperties& settings = item.GetProperties();
    if (IsNumberType(field.Type()) && field.Kind() != FieldKind::Lookup)
        settings.Find("DisplayFormat")
            ->Set(QString(column.format           ? column.format
                    : IsIntegerType(field.Type()) ? kNumbersWithoutZero
                                                  : kAmountsWithoutZero));
    if (column.most > 0) settings.Find("MaxValue")->Set(column.most);
    if (auto* const box = dynamic_cast<TfwCheckBoxProperties*>(&settings)) {
        box->NullStyle = NullStyle::Unchecked; // empty means no
        item.OnGetProperties = [this, none = std::make_shared<NoBoxShown>()](TfwGridColumn& of, int record) -> EditProperties* {
            return UseOf(of.FieldName(), record) == FieldUse::None ? none.get() : nullptr;
        };
    }
    if (column.list && !isFlag) SetUpLookup(settings, column);
    if (column.learns)
        FillComboItemsSQL(dynamic_cast<TfwComboBoxProperties&>(settings),
            QStringLiteral("SELECT DISTINCT %1 FROM %2 WHERE %1 IS NOT NULL ORDER BY %1").arg(column.field, setup.table));
}

void TfrmEditList::SetUpLookup(EditProperties& settings, const EditColumn& column)
{
    auto& lookup = dynamic_cast<LookupProperties&>(settings);
    lookup.ListSource = QPointer<DataSource>(FindListSource(column.list));
    lookup.KeyFieldNames = GetList(column.list).GetKeyField();
    lookup.ListFieldNames = column.shown;
    const QString name = column.field;
    if (GetLookupFilter(name)) OfferOnlyValidRows(settings, [this, name] { return GetLookupFilter(name).value_or(QString()); });
}

void TfrmEditList::BuildRecordPage(std::vector<Node> page, const Setup& setup)
{
    QBoxLayout& client = FilledBy(Client());
    if (page.empty()) {
        client.addWidget(grid_);
        return;
    }
    pages_ = new TfwPageControl(&Client());
    auto* const list = new TfwTabSheet(pages_);
    list->setObjectName(QStringLiteral("tab%1G").arg(setup.name));
    list->SetPageControl(pages_);
    FilledBy(*list).addWidget(grid_);
    FormBuilder builder([this](const QString& name) { return name.isEmpty() ? &source_ : FindListSource(name); });
    if (const TfwStyle* mandatory = GetForms()->GetStyle({})) builder.MandatoryStyle = *mandatory;
    builder.AddPages({Page(QStringLiteral("tab%1F").arg(setup.name), {}, std::move(page))}, *pages_);
    pages_->SetHideTabs(true);
    client.addWidget(pages_);
    ToolBar().SetPageActionsVisible(true);
    for (CustomEdit* edit : DescendantsOf<CustomEdit>(*pages_->GetPage(1))) {
        const EditColumn* const column = edit->Binding() ? FindColumn(edit->Binding()->FieldName()) : nullptr;
        if (auto* const box = dynamic_cast<TfwCheckBoxProperties*>(&edit->OwnProperties())) {
            box->NullStyle = NullStyle::Unchecked;
        } else if (column && column->list) {
            AddFormCall(*this, *edit, column->keyField);
            SetUpLookup(edit->OwnProperties(), *column);
        }
    }
}

Node TfrmEditList::Picker(const char* name, const QString& caption) const
{
    const EditColumn& column = *FindColumn(name);
    return Lookup(name, caption, column.list, GetList(column.list).GetKeyField(), column.shown);
}

const EditColumn* TfrmEditList::FindColumn(const QString& name) const
{
    const std::span<const EditColumn> columns = GetSetup().columns;
    const auto found = std::ranges::find_if(columns, [&](const EditColumn& column) { return column.field && name == column.field; });
    return found == columns.end() ? nullptr : &*found;
}

TfwDataSet& TfrmEditList::AddList(const QString& name, const QString& sql, const QString& keyField)
{
    std::unique_ptr<List>& list = lists_[name];
    list = std::make_unique<List>(sql, keyField);
    list->data.Refresh();
    return list->data;
}

TfwDataSet& TfrmEditList::GetList(const QString& name) const
{
    const auto own = lists_.find(name);
    return own == lists_.end() ? ShdGlob().Lists().Get(name) : own->second->data;
}

DataSource* TfrmEditList::FindListSource(const QString& name) const
{
    const auto own = lists_.find(name);
    return own == lists_.end() ? ShdGlob().Lists().Source(name) : &own->second->source;
}

// Whose rows

bool TfrmEditList::ApplyCallParams(const TfwParams& params, bool)
{
    if (IsInDetailContainer()) Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmEditList::FollowMaster);
    RefreshFromMaster();
    if (const Variant key = params.GetValue("LocateID"); !key.IsNull()) LocateKey(key);
    return true;
}

void TfrmEditList::FormClosing()
{
    if (IsInDetailContainer()) Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmEditList::FollowMaster);
    if (!rows_) return;
    CheckPendingChanges(false);
    rows_->Close();
}

void TfrmEditList::Read()
{
    Rows().Close();
    rows_->SetSQL(GetSQL());
    Rows().Open();
}

void TfrmEditList::RefreshFromMaster()
{
    ShowPage(false);
    Read();
    FitToOwner();
    View().Controller.GoToFirst();
    ApplyRules();
}

bool TfrmEditList::HasMaster() const
{
    return !IsInDetailContainer() || (!Container()->IsMasterEmpty() && !Container()->IsMasterInserting());
}

Variant TfrmEditList::MasterValue(const char* field) const { return Container() ? FieldValueOrNull(*Container(), field) : Variant(); }

void TfrmEditList::RefreshMaster()
{
    if (Container()) Later(this, [this] { Guarded([this] { Container()->RefreshMaster(true); }); });
}

bool TfrmEditList::TakeOwner(const TfwParams& params, const QString& sql, const char* where)
{
    if (Container()) return true;
    owner_ = params.GetValue("WhereValue").IsNull() ? Variant(-1) : params.GetValue("WhereValue");
    const SqlResult found = GetDB().Run(sql, {{"id", owner_}});
    const ResultSet& owner = found.sets.at(0);
    if (owner.Rows() == 0) {
        FwMessageDlg(QStringLiteral("Nenalezeno v %1 (%2)").arg(where, owner_.ToText()), DialogType::Warning);
        return false;
    }
    ShowOwner(owner.At(0, 0).ToText(), owner.At(0, 1).ToText());
    return true;
}

bool TfrmEditList::TakePerson(const TfwParams& params)
{
    return TakeOwner(params, "SELECT kdoOsCis, kdoInternalName FROM kdOsoba WHERE kdoId=@id" + VisiblePersonsCondition(), "osobách");
}

bool TfrmEditList::TakeSubject(const TfwParams& params)
{
    return TakeOwner(params, "SELECT subPojKod, subNazev FROM cisSubject WHERE subId=@id" + VisibleSubjectsCondition(), "subjektech");
}

void TfrmEditList::ShowOwner(const QString& number, const QString& name)
{
    auto* const panel = new TfwLabel(&Client());
    panel->setObjectName("pnlName");
    panel->SetCaption(QStringLiteral("     %1 %2").arg(number, name));
    static_cast<QBoxLayout*>(Client().layout())->insertWidget(0, panel);
}

Variant TfrmEditList::GetPersonKey() const
{
    if (!Container()) return owner_;
    return MasterValue(Container()->MasterFieldExists("kdoId") ? "kdoId" : "kda_kdoId");
}

Variant TfrmEditList::GetSubjectKey() const { return Container() ? MasterValue("subId") : owner_; }

void TfrmEditList::FitToOwner(bool again)
{
    const int kind = GetOwnerKind();
    if (std::exchange(ownerKind_, kind) != kind || again) FitColumns(kind);
}

// Ended rows

QString TfrmEditList::ValidityCondition() const { return PlatnostCondition(onlyNotEnded_); }

void TfrmEditList::ToggleNotEnded()
{
    if (!CheckPendingChanges(true)) return;
    const DataSet::RecordMark mark = Rows().GetMark();
    onlyNotEnded_ = !onlyNotEnded_;
    Read();
    Rows().GotoMark(mark);
    ShowSwitch();
}

void TfrmEditList::ShowSwitch()
{
    if (!hasSwitch_) return;
    const int band = View().GetColumnByFieldName("Plati")->BandIndex();
    if (band < 0)
        FwMessageDlg(QStringLiteral("Smažte rozložení tabulky"), DialogType::Warning);
    else
        View().Bands.Items(band).Caption = QStringLiteral("Platnost (klik = %1)").arg(onlyNotEnded_ ? "vše" : NotEndedText());
}

void TfrmEditList::ActionNotify(const QString& name, const std::any& data)
{
    TfwMDIForm::ActionNotify(name, data);
    if (name != "can_AfterLocalize") return;
    ShowSwitch();
    FitToOwner(true);
    ApplyRules();
}

// The row in hand

TfwGridColumn* TfrmEditList::FindItem(const QString& name) const
{
    for (int i = 0; i < View().ItemCount(); ++i)
        if (TfwGridColumn& item = View().Items(i); item.FieldName() == name || item.objectName() == name) return &item;
    return nullptr;
}

QString TfrmEditList::StoredField(const QString& name) const
{
    const Field* const field = Rows().FindField(name);
    return field && field->Kind() == FieldKind::Lookup ? field->KeyFields : name;
}

bool TfrmEditList::IsEdited(const QString& name) const
{
    const EditColumn* const column = FindColumn(name);
    return !(column && column->readOnly) && UseOf(StoredField(name), CurrentRecord()) >= FieldUse::Optional;
}

void TfrmEditList::HideColumns(std::initializer_list<const char*> columns, bool hide)
{
    for (const char* name : columns) {
        FindItem(name)->SetVisible(!hide);
        FindItem(name)->SetHidden(hide);
    }
}

Variant TfrmEditList::ValueAt(int record, const char* name) const
{
    const Field* const field = Rows().Active() ? Rows().FindField(name) : nullptr;
    return field && record >= 0 && record < Rows().RecordCount() ? Rows().ValueAt(record, field->Index()) : Variant();
}

void TfrmEditList::ChangedField(Field& field)
{
    if (!Rows().IsEditing()) return;
    FieldChanged(field);
    ClearUnused();
    if (const EditColumn* column = FindColumn(field.Name()); column && column->learns)
        AddComboItem(dynamic_cast<TfwComboBoxProperties&>(View().GetColumnByFieldName(field.Name())->GetProperties()), field.AsString());
    if (std::exchange(rulesQueued_, true)) return;
    Later(this, [this] { // the cell's editor is still writing
        rulesQueued_ = false;
        if (Rows().Active()) ApplyRules();
    });
}

void TfrmEditList::ClearUnused()
{
    for (int i = 0; i < Rows().FieldCount(); ++i)
        if (Field& field = Rows().GetField(i);
            field.Kind() == FieldKind::Data && !field.IsNull() && UseOf(field.Name(), CurrentRecord()) == FieldUse::None)
            field.Clear();
}

void TfrmEditList::ApplyRules()
{
    if (!Rows().Active()) return;
    if (pages_)
        for (CustomEdit* edit : DescendantsOf<CustomEdit>(*pages_->GetPage(1)))
            if (edit->Binding()) edit->setEnabled(!Rows().IsEmpty() && IsEdited(edit->Binding()->FieldName()));
    ApplyRowRules();
}

void TfrmEditList::RowSaved()
{
    if (Rows().Active() && !Rows().IsEditing()) Rows().RefreshRecords(); // its validity may be another one
}

bool TfrmEditList::Refuse(const QString& text, const char* field)
{
    Rows().Refusal = text;
    if (field) Rows().FieldByName(field).FocusControl();
    return false;
}

bool TfrmEditList::RequireValues(std::initializer_list<const char*> fields)
{
    const char* missing = nullptr;
    QStringList captions;
    for (const char* field : fields) {
        if (!missing && Rows().Value(field).IsEmpty()) missing = field;
        for (const EditColumn& column : GetSetup().columns)
            if (column.caption && !column.hidden && !column.isBand && StoredField(column.field) == field) {
                captions.append('"' + FindItem(column.field)->DisplayCaption() + '"');
                break;
            }
    }
    return !missing || Refuse(QStringLiteral("Položka %1 musí být vyplněna!").arg(captions.join(" a ")), missing);
}

// Pages

bool TfrmEditList::IsRecordPage() const { return pages_ && pages_->currentIndex() == 1; }

void TfrmEditList::ShowPage(bool ofRecord)
{
    if (!pages_ || IsRecordPage() == ofRecord) return;
    pages_->setCurrentIndex(ofRecord ? 1 : 0);
    ApplyRules();
    UpdateToolbar();
}

void TfrmEditList::SwitchPage(int page)
{
    if (CheckPendingChanges(true) && (page == 0 || !Rows().IsEmpty())) ShowPage(page != 0);
}

void TfrmEditList::Enable(const char* control, bool enabled)
{
    if (QWidget* const found = pages_ ? FindControl(*pages_, control) : nullptr) found->setEnabled(enabled);
}

// Actions

void TfrmEditList::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!CanAdd()) ToolBar().GetNewAction().SetEnabled(false);
    if (!HasMaster())
        for (const char* action : {"actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
    if (pages_) ToolBar().SetPageState(IsRecordPage(), IsRecordPage(), !IsRecordPage() && !Rows().IsEmpty());
}

void TfrmEditList::NewRecord()
{
    ShowPage(true);
    TfwMDIForm::NewRecord();
    if (!IsRecordPage()) return;
    if (!Rows().IsEditing()) return ShowPage(false);
    const std::vector<CustomEdit*> edits = DescendantsOf<CustomEdit>(*pages_->GetPage(1));
    const auto first = std::ranges::find_if(edits, [](const CustomEdit* edit) { return edit->Binding() && edit->isEnabled(); });
    if (first != edits.end()) (*first)->setFocus();
}

void TfrmEditList::DeleteRecord()
{
    const bool isNew = Rows().State() == DataSetState::Insert;
    if (const QString reason = isNew || Rows().IsEmpty() ? QString() : WhyKept(); !reason.isEmpty()) {
        FwMessageDlg(reason, DialogType::Warning);
        return;
    }
    const int before = Rows().RecordCount();
    TfwMDIForm::DeleteRecord();
    if (Rows().RecordCount() != before) ShowPage(false);
}
