#include "payroll/screens/code_lists.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/look.h"
#include "controls/page_control.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "core/pump.h"
#include "forms/forms_sys.h"
#include "forms/input_dialogs.h"
#include "forms/screen_controls.h"
#include "payroll/registers/code_lists.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>

namespace {

constexpr char kBox[] = "TfwCheckBoxProperties", kWhole[] = "0", kShare[] = "0.##";
constexpr int kTypesWidth = 370;
constexpr int kNotedList = 1021, kUnnumberedList = 1022, kInsurerChanges = 250; // with columns of their own
constexpr int kUnitLevel = 0; // of occupations

constexpr GridColumn kTypeColumns[] = {
    {"tcNazev", "Název", 215}, {"tcId", "Kód", 45, "", kWhole}, {"Systemovy", "Systémový", 80, "", nullptr, kBox}};

constexpr GridColumn kEntryColumns[] = {
    {"cisPouzit", "Nabízet", 55, "", nullptr, kBox},
    {"cisNumKod", "Číslo", 55, "", kWhole},
    {"cisKod", "Kód", 70},
    {"cisNumVal", "% z VZ", 60, "", kShare},
    {"cisPopis", "Popis", 330},
    {"DruhZmeny", "Druh změny", 90},
    {"cisUsrKod", "Uživ.kód", 75},
    {"cisNote", "Poznámka", 200},
    {"cisObdobiOd", "Platí od", 60, "", kWhole},
    {"cisObdobiDo", "Platí do", 60, "", kWhole},
    {"cisPristup", "Přístup", 55, "", kWhole},
};

constexpr GridColumn kBankColumns[] = {
    {"banKod", "Kód", 55}, {"banNazev", "Název", 330}, {"banSwift", "Swift", 95}, {"banBanis", "Banis", 80}, {"banKodZnak", "Znak", 60}};
constexpr GridColumn kOccupationColumns[] = {
    {"kzamPouzit", "Nabízet", 55, "", nullptr, kBox}, {"kzamKod", "Kód", 60}, {"Uroven", "Úroveň", 85}, {"kzamNazev", "Název", 480}};
constexpr GridColumn kStatusColumns[] = {{"icseKod", "Kód", 60, "", kWhole}, {"icseNazev", "Název", 400}};
constexpr GridColumn kSchoolStaffColumns[] = {{"ckspKod", "Kód", 60}, {"ckspNazev", "Název", 400}};
constexpr GridColumn kFieldOfStudyColumns[] = {
    {"kkovId", "Kód", 80, "", kWhole}, {"kkovNazev", "Název", 400}, {"kkovVzd", "Úroveň vzdělání", 110}};
constexpr GridColumn kDistrictColumns[] = {{"nutsKod", "Kód", 70}, {"nutsUzemi", "Území", 300}};
constexpr GridColumn kActivityColumns[] = {{"okecId", "ID", 70}, {"okecNazev", "Název", 450}};
constexpr GridColumn kLegalFormColumns[] = {{"pfmId", "ID", 60, "", kWhole}, {"pfmNazev", "Název", 450}};
constexpr GridColumn kFinancialControlColumns[] = {{"fikId", "ID", 60, "", kWhole}, {"fikNazev", "Název", 450}};
constexpr GridColumn kCountryColumns[] = {{"czemPouzit", "Nabízet", 55, "", nullptr, kBox}, {"czemKod", "Kód", 45},
    {"czemKodA3", "Kód A3", 55}, {"czemKodN", "Kód N3", 55}, {"czemZkrNazev", "Zkrácený název", 180}, {"czemNazev", "Název", 280}};
constexpr GridColumn kPostcodeColumns[] = {
    {"pscKod", "PSČ", 55}, {"pscPosta", "Název", 220}, {"pscOkresNazev", "Okres", 180}, {"pscOkresKod", "Kód okresu", 80}};

const struct {
    int list;
    std::span<const GridColumn> columns;
} kSpecialColumns[] = {{1, kBankColumns}, {kOccupationList, kOccupationColumns}, {3, kStatusColumns}, {4, kSchoolStaffColumns},
    {kFieldOfStudyList, kFieldOfStudyColumns}, {6, kDistrictColumns}, {7, kActivityColumns}, {8, kLegalFormColumns},
    {9, kFinancialControlColumns}, {10, kCountryColumns}, {11, kPostcodeColumns}};

const struct {
    int list;
    const char* form;
} kMoneyLists[] = {{1, "frmSubBankaUcty"}, {kShareOfBaseList, "frmParams"}}; // money follows them: kept by who may change these forms

constexpr const char* kOffered[] = {"cisPouzit", "kzamPouzit", "czemPouzit"}; // new entries are
constexpr const char* kShownOnly[] = {"Uroven", "DruhZmeny", "cisPristup"};
constexpr const char* kFreeInDelivered[] = {"cisPouzit", "cisUsrKod"}; // what users change of entries that come with the program

constexpr char kEntriesSQL[] = "SELECT C.*, CASE cisNumVal WHEN 1 THEN 'Přihláška' WHEN 2 THEN 'Odhláška' WHEN 3 THEN 'Oprava' WHEN 4 THEN "
                               "'Plátce stát' END AS DruhZmeny FROM cisCisel C WHERE cis_tcId=#TYP# ORDER BY cisId";
constexpr char kOccupationsSQL[] =
    "SELECT K.*, CASE kzamUroven WHEN 4 THEN 'Hlavní třída' WHEN 3 THEN 'Třída' WHEN 2 THEN 'Skupina' WHEN 1 "
    "THEN 'Podskupina' ELSE 'Jednotka' END AS Uroven FROM cisKzam K ORDER BY kzamKod";

const TfwStyle kLockedCell{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}},
    kInternalList{.Color = QColor(0xFF, 0xA0, 0xA0), .TextColor = {}, .Bold = {}};

bool IsOneOf(std::span<const char* const> names, const QString& name) { return std::ranges::find(names, name) != names.end(); }

QVBoxLayout& TitledPanel(QWidget& panel, const char* name, const QString& title)
{
    auto* const rows = new QVBoxLayout(&panel);
    rows->setContentsMargins(0, 0, 0, 0);
    auto* const label = new QLabel(title, &panel);
    label->setObjectName(name);
    label->setMargin(5);
    rows->addWidget(label);
    return *rows;
}

}

TfrmCisel::~TfrmCisel()
{
    srcTypes_.SetDataSet(nullptr);
    delete grdTypy_; // its columns read the lists
    for (const auto& list : lists_) {
        list->source.SetDataSet(nullptr);
        delete list->grid;
    }
}

bool TfrmCisel::InitForm(const TfwParams&)
{
    AddMissingEducation();
    auto* const client = new QVBoxLayout(&Client());
    client->setContentsMargins(0, 0, 0, 0);
    auto* const split = new TfwSplitter(&Client());
    client->addWidget(split);
    typesPanel_ = new QWidget(split);
    auto* const content = new QWidget(split);
    split->setSizes({ForLetters(kTypesWidth), 3 * kTypesWidth});
    split->setStretchFactor(1, 1);

    pages_ = new TfwPageControl(content);
    TitledPanel(*content, "lblObsah", {}).addWidget(pages_);
    MakeList(0, kEntryColumns);
    for (const auto& special : kSpecialColumns) MakeList(special.list, special.columns);
    pages_->SetHideTabs(true);
    MakeTypes(*typesPanel_);
    return true;
}

void TfrmCisel::MakeTypes(QWidget& panel)
{
    types_ =
        std::make_unique<TfwDataSet>(CodeListTypesSQL(GetApp().IsBuiltInAdmin()), TfwDataSetOptions{.keyField = "tcId", .editable = false});
    Types().setObjectName("dstTypCis");
    Types().BeforeScroll = [this](DataSet&) {
        return !shown_ || !shown_->Rows().IsEditing() || shown_->Rows().AskSave(true) != DialogResult::Cancel;
    };
    Types().AfterScroll = [this](DataSet&) { ShowList(); };
    srcTypes_.SetDataSet(&Types());

    grdTypy_ = new TfwGrid(&panel);
    grdTypy_->setObjectName("grdTypCis");
    TitledPanel(panel, "lblTyp", QStringLiteral("Typ číselníku")).addWidget(grdTypy_);
    TfwGridView& view = grdTypy_->AddView("TfwGridDBTableView", "grdTypCisView");
    AddGridColumns(view, kTypeColumns);
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) -> const TfwStyle* {
        if (record < 0 || !Types().Active() || record >= Types().RecordCount()) return nullptr;
        return Types().ValueAt(record, Types().FieldByName("tcDruh").Index()).ToInt() == 0 ? &kInternalList : nullptr;
    };
    view.DataController.SetDataSource(&srcTypes_);
    RegisterGrids({grdTypy_});
    view.OptionsData.Editing = false;
    view.OptionsBehavior.IncSearch = true;

    typesBar_ = &AddToolBar(panel);
    typesBar_->HideAllActions();
    typesBar_->SetFilterVisible(false);
    typesBar_->SetGrid(grdTypy_);
    for (const char* action : {"actNew", "actEdit", "actDelete"}) typesBar_->GetAction(action).SetVisible(true);
}

void TfrmCisel::MakeList(int number, std::span<const GridColumn> columns)
{
    lists_.push_back(std::make_unique<List>());
    List& list = *lists_.back();
    list.table = FindCodeTable(number);
    const QString table = list.table ? list.table->table : "cisCisel";
    const QString sql = !list.table ? QString::fromUtf8(kEntriesSQL)
        : number == kOccupationList ? QString::fromUtf8(kOccupationsSQL)
                                    : QStringLiteral("SELECT * FROM %1 ORDER BY %2").arg(table, list.table->orderBy);
    list.data =
        std::make_unique<TfwDataSet>(sql, TfwDataSetOptions{.table = table, .keyField = list.table ? list.table->keyField : "cisId"});
    IfwDEO& rows = list.Rows();
    rows.SetMacro("TYP", "0");
    list.data->PrepareFields();
    for (const GridColumn& column : columns) rows.FieldByName(column.field).DisplayLabel = QString::fromUtf8(column.caption);
    rows.setObjectName("dst" + table);
    list.data->BeforePostHook = [&list](DataSet&) {
        return list.table ? CheckCodeTableRow(list.Rows(), *list.table) : CheckCodeListEntry(list.Rows());
    };
    rows.BeforeInsert = rows.BeforeEdit = [this](DataSet&) { return IsUsersList(); };
    rows.BeforeDelete = [this, &list](DataSet&) {
        if (const QString reason = WhyStays(list); !reason.isEmpty()) throw Error(reason);
        return true;
    };
    rows.OnNewRecord = [this, &list](DataSet& row) {
        if (!list.table) return InitCodeListEntry(row, Number());
        for (const char* offered : kOffered)
            if (row.FindField(offered)) row.SetValue(offered, true);
    };
    rows.OnFieldChange = [&list, before = rows.OnFieldChange](Field& field) {
        if (before) before(field);
        if (!list.table && field.Name() == "cisNumVal" && list.Rows().Value("cis_tcId").ToInt() == kShareOfBaseList)
            DescribeShareOfBase(list.Rows());
    };
    rows.AfterPost = rows.AfterDelete = [this, &list](DataSet&) { Later(this, [this, &list] { Guarded([&] { ListChanged(list); }); }); };
    list.source.SetDataSet(&rows);

    auto* const page = new TfwTabSheet(pages_);
    page->SetPageControl(pages_);
    list.grid = new TfwGrid(page);
    list.grid->setObjectName("grd" + table);
    auto* const place = new QVBoxLayout(page);
    place->setContentsMargins(0, 0, 0, 0);
    place->addWidget(list.grid);
    TfwGridView& view = list.grid->AddView("TfwGridDBTableView", "grd" + table + "View");
    AddGridColumns(view, columns);
    view.OnGetCellUse = [this, &list](TfwGridView&, TfwGridColumn& cell, int record) {
        const bool isTicked = list.Rows().State() == DataSetState::Insert && IsOneOf(kOffered, cell.FieldName());
        return MayEdit(list, cell.FieldName(), record) && !isTicked ? CellUse::Typed : CellUse::Passed;
    };
    view.OnEditing = [this, &list](TfwGridView& of, TfwGridColumn& cell) {
        return MayEdit(list, cell.FieldName(), of.DataController.FocusedRecord());
    };
    view.Styles.OnGetContentStyle = [this, &list](TfwGridView&, int record, TfwGridColumn* cell) {
        return cell && IsDelivered(list, record) && !MayEdit(list, cell->FieldName(), record) ? &kLockedCell : nullptr;
    };
    view.DataController.SetDataSource(&list.source);
    RegisterGrids({list.grid});
}

bool TfrmCisel::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (repeated) return true;
    types_->Refresh();
    const Variant list = params.GetValue("TypCis");
    if (!list.IsNull()) {
        if (!Types().Locate("tcId", {list})) return false;
        typesPanel_->hide();
    }
    ShowList();
    if (const Variant key = params.GetValue("LocateID"); !key.IsNull()) LocateKey(key);
    return true;
}

void TfrmCisel::DoAfterShow()
{
    if (!typesPanel_->isHidden()) grdTypy_->setFocus();
}

void TfrmCisel::FormClosing()
{
    for (const auto& list : lists_) list->data->Close();
    if (types_) types_->Close();
}

// The list in hand

bool TfrmCisel::IsUsersList() const
{
    if (!Types().Active() || Types().Value("tcDruh").ToInt() != kUserKind) return false;
    const auto money = std::ranges::find(kMoneyLists, Number(), [](const auto& known) { return known.list; });
    return money == std::end(kMoneyLists) || GetFormsSys().GetFormRegInfo(money->form).GetAccess().ToBool();
}

void TfrmCisel::ShowList()
{
    if (!Types().Active() || Types().IsEmpty()) return;
    const CodeTable* const table = FindCodeTable(Number());
    const auto found = std::ranges::find_if(lists_, [&](const auto& list) { return list->table == table; });
    shown_ = found->get();
    if (const QString type = QString::number(Number()); !table && shown_->Rows().GetMacro("TYP") != type) {
        shown_->Rows().SetMacro("TYP", type);
        ArrangeEntries();
    }
    if (!shown_->Rows().Active()) shown_->data->Refresh();
    pages_->setCurrentIndex(int(found - lists_.begin()));
    const bool isLocked = ToolBar().IsReadOnly();
    MakeListControl(shown_->grid)->SetEditing(!isLocked);
    SetDataSourceReadOnly(shown_->source, isLocked);
    ToolBar().SetGrid(shown_->grid);
    findChild<QLabel*>("lblObsah")->setText(QStringLiteral("Obsah číselníku: %1").arg(Types().Value("tcNazev").ToText()));
    UpdateToolbar();
}

void TfrmCisel::ArrangeEntries()
{
    const int list = Number();
    const std::pair<const char*, bool> columns[] = {{"cisPouzit", IsUsersList()}, {"cisNumKod", list != kUnnumberedList},
        {"cisKod", list != kShareOfBaseList}, {"cisNumVal", list == kShareOfBaseList}, {"DruhZmeny", list == kInsurerChanges},
        {"cisNote", list == kNotedList}, {"cisPristup", GetApp().IsBuiltInAdmin()}};
    for (const auto& [field, isShown] : columns) shown_->grid->ActiveView()->GetColumnByFieldName(field)->SetVisible(isShown);
}

Variant TfrmCisel::List::ValueAt(int record, const char* field) const
{
    return record >= 0 && Rows().Active() && record < Rows().RecordCount() ? Rows().ValueAt(record, Rows().FieldByName(field).Index())
                                                                           : Variant();
}

bool TfrmCisel::IsDelivered(const List& list, int record) const
{
    if (!list.table) return !IsOwnEntry(list.ValueAt(record, "cisPristup"));
    return list.table->list == kOccupationList && list.ValueAt(record, "kzamUroven").ToInt() > kUnitLevel;
}

bool TfrmCisel::MayEdit(const List& list, const QString& field, int record) const
{
    if (!IsUsersList() || IsOneOf(kShownOnly, field)) return false;
    if (IsDelivered(list, record)) return !list.table && IsOneOf(kFreeInDelivered, field);
    return field != "ckspNazev" || list.Rows().State() == DataSetState::Insert; // these names are official
}

void TfrmCisel::ListChanged(const List& list)
{
    ShdGlob().Lists().Refresh(list.table ? QString(list.table->sharedList) : "cis" + list.Rows().GetMacro("TYP"));
    UpdateToolbar();
}

// Actions

QString TfrmCisel::WhyStays(const List& list) const
{
    const char* const key = list.table ? list.table->keyField : "cisId";
    if (!IsUsersList() || IsDelivered(list, list.Rows().RecNo() - 1)) return QStringLiteral("Smazat lze jen vlastní položku.");
    return WhyCodeStays(key, list.Rows().Value(key));
}

void TfrmCisel::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    if (!shown_ || !Types().Active()) return;
    const bool isEmpty = !shown_->Rows().Active() || shown_->Rows().IsEmpty();
    const auto allow = [](IfwToolBar& bar, const char* action, bool allowed) {
        if (!allowed) bar.GetAction(action).SetEnabled(false);
    };
    for (const char* action : {"actNew", "actSave", "actCancel"}) allow(ToolBar(), action, IsUsersList());
    allow(ToolBar(), "actDelete", IsUsersList() && !isEmpty && !IsDelivered(*shown_, shown_->Rows().RecNo() - 1));
    allow(ToolBar(), "actReturnValue", CanBeReturned());

    for (const char* action : {"actSave", "actCancel"}) allow(*typesBar_, action, false);
    typesBar_->GetTreeStateAction().SetVisible(false); // names are changed in a dialog
    allow(*typesBar_, "actEdit", Number() >= kFirstUserList);
    allow(*typesBar_, "actDelete", Number() >= kFirstUserList && isEmpty);
}

bool TfrmCisel::CanBeReturned() const
{
    if (!shown_ || !shown_->table) return true;
    const IfwDEO& row = shown_->Rows();
    if (shown_->table->list == kOccupationList) return row.Value("kzamPouzit").ToBool() && row.Value("kzamUroven").ToInt() == kUnitLevel;
    return shown_->table->list != kFieldOfStudyList || !row.Value("kkovVzd").IsEmpty();
}

void TfrmCisel::ReturnValue()
{
    if (CanBeReturned()) TfwMDIForm::ReturnValue();
}

bool TfrmCisel::AskListName(QString& name)
{
    return InputTextDlg(QStringLiteral("Uživatelský číselník"), QStringLiteral("Název číselníku (50 znaků)"), name, kRequired);
}

void TfrmCisel::ReadTypes(int list)
{
    types_->Refresh();
    Types().Locate("tcId", {list});
}

void TfrmCisel::NewRecord()
{
    if (!AreTypesActive()) return TfwMDIForm::NewRecord();
    QString name;
    if (!AskListName(name)) return;
    if (const int list = AddUserList(name); list > 0) ReadTypes(list);
}

void TfrmCisel::EditRecord()
{
    QString name = Types().Value("tcNazev").ToText();
    if (AreTypesActive() && Number() >= kFirstUserList && AskListName(name) && RenameUserList(Number(), name)) ReadTypes(Number());
}

void TfrmCisel::DeleteRecord()
{
    if (!AreTypesActive()) {
        const bool isNew = shown_->Rows().State() == DataSetState::Insert;
        const QString reason = isNew || shown_->Rows().IsEmpty() ? QString() : WhyStays(*shown_);
        if (reason.isEmpty()) return TfwMDIForm::DeleteRecord();
        FwMessageDlg(reason, DialogType::Information);
        return;
    }
    if (Number() < kFirstUserList) return;
    if (IsDataSetFiltered(shown_->Rows())) {
        FwMessageDlg(QStringLiteral("Akci nelze provést. Detail je filtrován."), DialogType::Information);
        return;
    }
    if (GetDB().AskDelete(&Types(), true) && DeleteUserList(Number())) types_->Refresh();
}
