/*
 * Runs a screen of three pages: a plan, orders with their participants, and records, the class's
 * own list. Load turns the choices above a list into an SQL condition with ConditionsOf, hands it
 * to that list and reads it. A competence is chosen in a called form: PrepareCalledForm says where
 * it starts, and AcceptLookupValue puts the answer into the choice bar or into a row. A change on
 * one page marks the others outdated through Changed, and PageChanged reads them again on the next
 * visit. Below a person the pages follow that person and the orders tab stays hidden.
 */
#include "personnel/screens/competences.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "core/db.h"
#include "core/trace_sql.h"
#include "forms/form_container.h"
#include "forms/modal_form.h"
#include "forms/print_link.h"
#include "payroll/calc/log.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/sheets.h"
#include "personnel/competence_orders.h"
#include "personnel/competence_records.h"
#include "personnel/competences.h"
#include "shell/guard.h"
#include <QLabel>
#include <QPageLayout>

namespace {

// Columns that share a key field show different texts of one picked row: choosing Zpusob stores
// zpeZpu_eitId, and ZpKat, ZpTyp, SpecUrov and Perioda follow from it. The band Osoba has to stay
// first, because HidePerson hides band 0 by its index.
constexpr EditColumn kRecordColumns[] = {
    Band("Osoba"),
    EditColumn{"OsCisloLook", "Os.číslo", 70}.Picks("zpe_kdoId", "persons", "kdoOsCis;kdoInternalName"),
    EditColumn{"OsJmenoLook", "Příjmení a jméno", 170}.Picks("zpe_kdoId", "persons", "kdoInternalName;kdoOsCis").Beside(),
    EditColumn{"Status", "Status", 90}.ReadOnly(),
    EditColumn{"hsCisloNazev", "Středisko", 130}.ReadOnly(),
    Band("Způsobilost"),
    EditColumn{"ZpKat", "Kategorie", 110}.Picks("zpeZpu_eitId", "competences", "ZpKat").ReadOnly(),
    EditColumn{"ZpTyp", "Typ", 90}.Picks("zpeZpu_eitId", "competences", "ZpTyp").ReadOnly(),
    EditColumn{"Zpusob", "Způsobilost", 200}.Picks("zpeZpu_eitId", "competences", "Zpusob;SpecUrov;ZpTyp"),
    EditColumn{"SpecUrov", "Specifikace / Úroveň", 130}.Picks("zpeZpu_eitId", "competences", "SpecUrov").ReadOnly(),
    EditColumn{"Perioda", "Perioda", 120}.Picks("zpeZpu_eitId", "competences", "Perioda").ReadOnly(),
    EditColumn{"Vazba", "Vazba", 75}.ReadOnly(),
    Band("Evidence"),
    EditColumn{"StavLook", "Stav", 85}.Picks("zpeStav", "states", "cisPopis"),
    {"zpeDate1", "Stav ke dni", 85},
    {"zpeDtAkce", "Provedeno", 85},
    {"zpeDate2", "Omezeno do", 85},
    {"zpeDate3", "Do plánu od", 85},
    EditColumn{"zpeBezPozadavku", "Bez požadavku", 95}.ReadOnly(),
    EditColumn{"LastEvid", "Poslední", 70}.ReadOnly(),
    EditColumn{"DuplEvid", "Duplicita", 70}.ReadOnly(),
    EditColumn{"CisObj", "Objednávka", 80}.ReadOnly(),
    EditColumn{"zpeArchiv", "Archiv", 60}.ReadOnly(),
    Band("Hodnocení"),
    EditColumn{"ZkForma", "Forma zkoušky", 100}.Picks("zpeZkForma_cisId", "cis1019", "cisPopis"),
    EditColumn{"Zkouska", "Osvědčení", 100}.Picks("zpeZkouska_cisId", "cis1020", "cisPopis"),
    EditColumn{"zpeZnamka", "Známka", 65}.AtMost(99.99),
    {"zpeText1", "Text 1", 120},
    {"zpeText2", "Text 2", 120},
    Band("Systém"),
    EditColumn{"zpeId", "Pořadí", 65}.ReadOnly(),
    EditColumn{"zpeWhoCreated", "Založil", 110}.ReadOnly(),
    EditColumn{"zpeWhenCreated", "Založeno", 110}.ReadOnly(),
    EditColumn{"zpeWhoUpdated", "Změnil", 110}.ReadOnly(),
    EditColumn{"zpeWhenUpdated", "Změněno", 110}.ReadOnly(),
};

// These three tables are indexed by Page, so their order must stay plan, orders, records, as in
// the enum.
constexpr const char* kPanels[] = {"pnlPlanParams", "pnlObjParams", "pnlEvidParams"};
constexpr const char* kLoadButtons[] = {"btnPlanNacti", "btnObjNacti", "btnEvidNacti"};
constexpr const char* kDataSets[] = {"dstPerZpusobilostiPlan", "dstPerZpusobilostiObjMaster", "dstPerZpusobilostiEvid"};
constexpr int kDayWidth = 95, kCompetenceWidth = 220, kStatusWidth = 160, kOrdersHeight = 300, kParticipantsHeight = 260;
constexpr int kShownStatuses[] = {1, 3, 4}; // at first: those who work here
constexpr char kCompetenceField[] = "Zpu_eitID", kSupplierField[] = "zpoDodavatelId";

// The prefix of the table and the case of the last letter don't matter: zpeZpu_eitId, zpoZpu_eitId
// and Zpu_eitID all count as a competence.
bool IsCompetence(const QString& field) { return field.endsWith(QLatin1StringView(kCompetenceField), Qt::CaseInsensitive); }

QString FieldBehind(QObject* control)
{
    // A lookup column only shows text, so what matters is the key it stores: for Zpusob that is
    // zpeZpu_eitId. A control without a field gives an empty name, which IsCompetence then turns
    // down.
    const Field* const field = GetControlField(control);
    return !field ? QString() : field->Kind() == FieldKind::Lookup ? field->KeyFields : field->Name();
}

}

TfrmPerZpusob::~TfrmPerZpusob()
{
    // The participants go before the orders, which are their master. Below a person neither has a
    // grid, and deleting null does nothing.
    for (EditedGrid* const list :
        {static_cast<EditedGrid*>(&plan_), static_cast<EditedGrid*>(&participants_), static_cast<EditedGrid*>(&orders_)})
        delete list->GetGrid().data(); // they tell the screen, of which only the base would be left
}

// Making it

bool TfrmPerZpusob::InitForm(const TfwParams& params)
{
    if (!TfrmEditList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser("zpeWhenCreated", "zpeWhoCreated", "zpeWhoUpdated", "zpeWhenUpdated");
    // The base has already put the record list into the client area. It is picked up here as the
    // first item of the layout, before the page control is added, and moves into the third tab
    // below.
    QWidget& records = *Client().layout()->itemAt(0)->widget();
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcZpusob");
    Client().layout()->addWidget(pages_);
    plan_.MakeGrid(*pages_);
    MakePage(kPlan, "tabPlan", "Plán zajištění", *plan_.GetGrid(), "Plán do data");
    // The tab is added even where it is not shown. CurrentPage casts the tab index to Page, so
    // without it the records would sit at index 1 and be taken for orders.
    if (OfPerson())
        AddSheet(*pages_, "tabObj", "Objednávky")->SetTabVisible(false);
    else
        MakePage(kOrders, "tabObj", "Objednávky", *MakeOrders(), "Objednávky od data");
    MakePage(kRecords, "tabEvid", "Evidence", records, "Evidence od data");
    RegisterGrids({plan_.GetGrid()});
    plan_.View().OptionsData.Editing = false;
    SetUpPrint();
    // Both lists start sorted by person and then by competence. Only the name of the person's
    // column differs between them.
    for (const auto& [list, name] : {std::pair(static_cast<EditedGrid*>(&plan_), "kdoInternalName"), {this, "OsJmenoLook"}})
        for (const char* const column : {name, "Zpusob"}) list->FindItem(column)->SetSortOrder(SortOrder::Ascending);
    for (const Page page : {kPlan, kOrders, kRecords}) {
        // Below a person the orders were not made and have no grid to set up.
        if (!ListOf(page).GetGrid()) continue;
        ListOf(page).Rows().setObjectName(kDataSets[page]);
        ListOf(page).View().OptionsSelection.MultiSelect = true;
    }
    if (OfPerson()) HidePerson();
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
    pages_->setCurrentIndex(kPlan);
    // The first tab may be current already, in which case no page change is reported. The toolbar
    // is therefore set for the plan by hand, as PageChanged would do it.
    ToolBar().SetGrid(plan_.GetGrid());
    ToolBar().SetPageActionsVisible(false);
    return true;
}

// Puts the list into a new tab with a bar of choices, and keeps the editors in choices_[page],
// where ConditionsOf reads them. Nothing is read from the database for the list until Load runs.
void TfrmPerZpusob::MakePage(Page page, const char* name, const char* caption, QWidget& content, const char* dayCaption)
{
    TfwTabSheet& sheet = *AddSheet(*pages_, name, caption);
    Filled(sheet).addWidget(&content);
    Choice& choice = choices_[page];
    ChoiceBar bar(sheet, [](const QString&) { return nullptr; });
    // Control names start with the panel of the page: VybZpusob on the orders becomes
    // pnlObjParamsVybZpusob.
    const auto nameOf = [&](const char* part) { return QString(kPanels[page]) + part; };
    if (page == kRecords) MakeStatusChoice(bar);
    // The day is an upper limit for the plan and a lower one for orders and records, hence the two
    // names. ConditionsOf compares it accordingly.
    choice.day = bar.Add(dayCaption, Date(nameOf(page == kPlan ? "VybDoData" : "VybOdData"), {}), kDayWidth);
    choice.competence = bar.Add("Způsobilost", Edit("TfwButtonEditProperties", nameOf("VybZpusob"), {}), kCompetenceWidth);
    EditProperties& settings = choice.competence->OwnProperties();
    settings.ReadOnly = true; // the tree says which
    settings.Buttons = {EditButton(EditButton::Kind::Ellipsis), EditButton(EditButton::Kind::Text, "×")};
    // The buttons are told apart by their position: 0 opens the tree, 1 clears the choice.
    // CallTree relies on this order.
    settings.OnButtonClick = [this](CustomEdit& edit, int button) { Guarded([&] { CallTree(edit, button); }); };
    // The plan has no archive. Its archived editor stays null, and ConditionsOf tests for that.
    if (page != kPlan)
        choice.archived = bar.Add("",
            Check(nameOf("VybArchiv"),
                page == kOrders ? QStringLiteral("Včetně objednávek v archivu") : QStringLiteral("Včetně evidencí v archivu")),
            0);
    if (choice.archived) choice.archived->SetEditValue(false);
    QBoxLayout& buttons = bar.AddButtons();
    AddButton(buttons, *this, kLoadButtons[page], "&Načíst", [this, page] {
        Load(page);
        // With rows to show, the focus moves into the list. After an empty result it stays in the
        // bar, where the choices can be changed.
        if (GetDataSet() && !GetDataSet()->IsEmpty()) GetMainGrid()->setFocus();
    })->setAutoDefault(true); // Enter presses it
    // The label starts without text. ShowToday finds it by this name and fills it in each time the
    // plan is loaded.
    if (page == kPlan) {
        auto* const today = new QLabel(&sheet);
        today->setObjectName("lblpnlPlanParamsStavKDate");
        bar.Add(*today);
    }
    bar.Finish();
}

// Fills the box from the register of statuses, with the name as text and ppsId as value. The value
// is what StatusCondition later writes into the SQL.
void TfrmPerZpusob::MakeStatusChoice(ChoiceBar& bar)
{
    statuses_ = bar.Add("Zaměstnanci se statusem", Edit("TfwCheckComboBoxProperties", "pnlEvidParamsVybStatus", {}), kStatusWidth);
    const DataSet& known = ShdGlob().Lists().Get("personStatuses").GetDataSet();
    std::vector<CheckComboItem> items;
    for (int row = 0; row < known.RecordCount(); ++row)
        items.push_back(
            {known.ValueAt(row, known.FieldByName("ppsName").Index()).ToText(), known.ValueAt(row, known.FieldByName("ppsId").Index())});
    auto& combo = dynamic_cast<TfwCustomCheckComboBox&>(*statuses_);
    combo.GetProperties().Items = items;
    // The count is 1 for a status listed in kShownStatuses and 0 otherwise, which serves as ticked
    // or not: status 3 starts ticked, status 2 does not.
    for (int item = 0; item < int(items.size()); ++item)
        dynamic_cast<TfwCustomCheckComboBox&>(*statuses_)
            .SetChecked(item, std::ranges::count(kShownStatuses, items[size_t(item)].value.ToInt()));
}

// Orders on top, below them who takes part
QWidget* TfrmPerZpusob::MakeOrders()
{
    auto* const split = new TfwSplitter(pages_);
    split->setOrientation(Qt::Vertical);
    orders_.MakeGrid(*split);
    // Participants show data of their order, so a saved order makes them renew it and read their
    // rows again.
    orders_.saved = [this] {
        participants_.ShowOrders();
        participants_.FwRows().Refresh();
    };
    orders_.FwRows().SetAutoCreateUpdateUser("zpoWhenCreated", "zpoWhoCreated", "zpoWhoUpdated", "zpoWhenUpdated");
    AddFormCall(*this, *orders_.FindItem("Dodavatel"), "HS_dodId");
    auto* const part = new QWidget(split);
    part->setObjectName("pnlDetailBarO");
    participants_.MakeGrid(*part);
    participants_.Rows().setObjectName("dstPerZpusobilostiObjDetail");
    // Who takes part also shows in the plan and the records, so both are marked outdated. They are
    // read again when the user turns to them, not at once.
    participants_.written = [this] { Changed(kOrders); };
    // Participants follow the current order through zpo_zpoId. Both grids must exist by now,
    // because their row sets are joined here.
    participants_.FwRows().SetMasterDataSet(&orders_.FwRows(), "zpo_zpoId");
    participants_.FwRows().SetAutoCreateUpdateUser("zpoWhenCreated", "zpoWhoCreated", "zpoWhoUpdated", "zpoWhenUpdated");
    Filled(*part).addWidget(participants_.GetGrid());
    RegisterGrids({orders_.GetGrid(), participants_.GetGrid()});
    participants_.View().OptionsSelection.MultiSelect = true;
    // This bar exists only where orders are made. IsInParticipants therefore tests it first and is
    // false below a person.
    participantsBar_ = &AddToolBar(*part);
    participantsBar_->SetGrid(participants_.GetGrid());
    split->addWidget(orders_.GetGrid());
    split->addWidget(part);
    split->setSizes({kOrdersHeight, kParticipantsHeight});
    return split;
}

// Paper has room for the plan alone.
void TfrmPerZpusob::SetUpPrint()
{
    TfwPrintLink& link = GetPrintLink(*plan_.GetGrid());
    QPageLayout page = link.GetPage();
    page.setOrientation(QPageLayout::Landscape);
    link.SetPage(page);
    bool isBehind = false;
    // Columns print up to and including zpeDate2. The flag is set after the column's own option,
    // so zpeDate2 still prints and the next column is the first left out.
    for (TfwGridColumn* column : plan_.View().VisibleItems()) {
        column->Options.Printing = !isBehind;
        isBehind = isBehind || column->FieldName() == "zpeDate2";
    }
}

// Below a person the columns and fields that say who it is would repeat the same values. The
// status box is only disabled, not removed, because RefreshFromMaster still sets it and the lookup
// filter still reads it.
void TfrmPerZpusob::HidePerson()
{
    plan_.View().Bands.Items(0).Visible = false;
    View().Bands.Items(0).Visible = false;
    RequireControl(*this, "grpOsoba").hide();
    statuses_->setEnabled(false);
    pages_->setTabPosition(QTabWidget::South);
}

TfrmEditList::Setup TfrmPerZpusob::GetSetup() const { return {"Evid", "pZpusobEvid", "zpeId", kRecordColumns}; }
// The conditions are those of the last Load. Until then they are \" AND 1=0\", so a read started
// by the base returns no rows.
QString TfrmPerZpusob::GetSQL() const { return CompetenceRecordsSQL(recordConditions_); }

void TfrmPerZpusob::MakeLists()
{
    // The names given to the lists are the ones that Picks in kRecordColumns refers to, so they
    // have to change together.
    AddList("competences", CompetencesSQL(), "E3306Guid");
    AddList("states", "SELECT cisKod, cisPopis FROM cisCisel WHERE cis_tcId=70 AND cisNumKod>0 ORDER BY cisNumKod", "cisKod");
}

std::vector<Node> TfrmPerZpusob::MakeRecordPage()
{
    // HidePerson looks up the group grpOsoba by its name. The field names are those of the grid
    // columns, so the page and the grid edit the same record.
    return {Group("grpOsoba", "Osoba",
                {Picker("OsCisloLook", "Os.číslo"), Picker("OsJmenoLook", "Příjmení a jméno"), Text("hsCisloNazev", "Středisko"),
                    Text("Status", "Status")}),
        Group("grpZpusobilost", "Způsobilost",
            {Picker("Zpusob", "Způsobilost").Wide(), Picker("SpecUrov", "Specifikace / Úroveň"), Picker("Perioda", "Perioda"),
                Picker("ZpKat", "Kategorie"), Picker("ZpTyp", "Typ")}),
        Group("grpEvidence", "Evidence",
            {Picker("StavLook", "Stav"), Date("zpeDate1", "Stav ke dni"), Date("zpeDtAkce", "Provedeno"), Date("zpeDate2", "Omezeno do"),
                Date("zpeDate3", "Do plánu od"), Check("zpeBezPozadavku", "Bez požadavku")}),
        Group("grpHodnoceni", "Hodnocení",
            {Picker("ZkForma", "Forma zkoušky"), Picker("Zkouska", "Osvědčení"), Number("zpeZnamka", "Známka"),
                Text("zpeText1", "Text 1").Wide(), Text("zpeText2", "Text 2").Wide()}),
        Group("grpSystem", "Systém",
            {Text("CisObj", "Objednávka"), Check("zpeArchiv", "Archiv"), Text("zpeWhoCreated", "Založil"),
                Date("zpeWhenCreated", "Založeno"), Text("zpeWhoUpdated", "Změnil"), Date("zpeWhenUpdated", "Změněno")})};
}

// What is shown

TfrmPerZpusob::Page TfrmPerZpusob::CurrentPage() const { return Page(std::max(0, pages_->currentIndex())); }

// The records are this object itself, since the screen is derived from a list. The casts give the
// branches of the choice one common type.
EditedGrid& TfrmPerZpusob::ListOf(Page page)
{
    return page == kPlan ? static_cast<EditedGrid&>(plan_) : page == kOrders ? static_cast<EditedGrid&>(orders_) : *this;
}

// The orders page holds two lists. The participants win while their grid is the main one;
// otherwise the list of the page counts.
EditedGrid& TfrmPerZpusob::CurrentList() { return IsInParticipants() ? participants_ : ListOf(CurrentPage()); }
bool TfrmPerZpusob::IsInParticipants() const { return participantsBar_ && GetMainGrid() == participants_.GetGrid(); }
Variant TfrmPerZpusob::CurrentPerson() const { return MasterValue("kdoId"); }

// Gives the ticked statuses as a condition, for example kdo_ppsId IN (1,3,4). An empty text means
// no restriction.
QString TfrmPerZpusob::StatusCondition() const
{
    if (!statuses_) return {}; // the lists are being made
    const auto& combo = dynamic_cast<const TfwCustomCheckComboBox&>(*statuses_);
    const std::vector<CheckComboItem> items = combo.GetProperties().Items();
    QStringList chosen;
    for (int item = 0; item < int(items.size()); ++item)
        if (combo.Checked(item)) chosen.append(KeyText(items[size_t(item)].value));
    // All ticked needs no condition, and this also covers a register without statuses, where 0
    // equals 0. With some statuses known but none ticked, -1 stands in the brackets, because IN ()
    // is not valid SQL.
    if (chosen.size() == qsizetype(items.size())) return {};
    return "kdo_ppsId IN (" + (chosen.isEmpty() ? QStringLiteral("-1") : chosen.join(',')) + ')';
}

QString TfrmPerZpusob::ConditionsOf(Page page)
{
    // Each row of these tables is indexed by Page. An order without a day is kept whatever day is
    // chosen. The person's entry for orders is empty because that page is not offered below a
    // person.
    constexpr const char *kDays[] = {" AND DtPriste<=%1", " AND (zpoDate1 IS NULL OR zpoDate1>=%1)", " AND zpeDate1>=%1"},
                         *kArchived[] = {"", " AND ISNULL(zpoArchiv,0)=0", " AND ISNULL(zpeArchiv,0)=0"},
                         *kCompetences[] = {"ZpusGuid", "zpoZpu_eitId", "zpeZpu_eitId"},
                         *kPeople[] = {" AND P.kdoId=", "", " AND zpe_kdoId="};
    const Choice& choice = choices_[page];
    QString conditions;
    // An empty day leaves the condition out, so the list is then not limited by time.
    if (const Variant day = choice.day->EditValue(); !day.IsNull()) conditions += QString(kDays[page]).arg(GetDB().FormatDate(day));
    if (choice.archived && !choice.archived->EditValue().ToBool()) conditions += kArchived[page];
    // Below a person the person alone decides and the status is left aside. On the whole screen
    // the status limits only the records.
    if (OfPerson())
        conditions += kPeople[page] + KeyText(CurrentPerson());
    else if (const QString status = page == kRecords ? StatusCondition() : QString(); !status.isEmpty())
        conditions += " AND " + status;
    // An order may be for a node at any height of the tree, so all nodes below the chosen one are
    // searched for. The plan and the records are compared with the lowest nodes only.
    return conditions + BelowNodeCondition(kCompetences[page], choice.node, page == kOrders ? Nodes::All : Nodes::Lowest);
}

void TfrmPerZpusob::ShowToday()
{
    // The day comes from the database server, so a wrong clock on the user's computer does not
    // change it.
    if (auto* const today = dynamic_cast<QLabel*>(FindControl(*this, "lblpnlPlanParamsStavKDate")))
        today->setText("Stav ke dni " + payroll::DateText(GetDB().GetServerDay().Date()));
}

// Reads one page by the choices above it. The typed day is posted first, because ConditionsOf
// reads the editor's value; if that fails, or pending changes can't be settled, the list keeps
// what it shows.
void TfrmPerZpusob::Load(Page page)
{
    if (!choices_[page].day->PostEditValue() || !CheckPendingChanges(true)) return;
    if (page == kRecords && statuses_->EditValue().ToInt() == 0 && !OfPerson()) {
        FwMessageDlg(QStringLiteral("Chybné parametry"), DialogType::Warning);
        statuses_->setFocus();
    }
    const QString conditions = ConditionsOf(page);
    const CursorGuard busy;
    // The base is named explicitly. The override here would return at once on the whole screen,
    // and below a person it would call Load again without end.
    if (page == kRecords) {
        recordConditions_ = conditions;
        TfrmEditList::RefreshFromMaster();
    } else {
        if (page == kPlan) ShowToday(); // the window may have been open since yesterday
        (page == kPlan ? plan_.conditions : orders_.conditions) = conditions;
        // With SQL tracing on, the plan's statement goes into dstPerZpusobilostiPlan.sql. It is
        // written before the read, so the text is there even if the read fails.
        if (page == kPlan && GetDBSys().GetSQLTrace())
            SaveSQLToFile(CompetencePlanSQL(conditions), kDataSets[kPlan] + QStringLiteral(".sql"));
        ListOf(page).Read();
    }
    // Reading the orders may change which one is current, so the participants are read after them.
    if (page == kOrders) participants_.FwRows().Refresh();
    // PageChanged uses this to tell a page that was loaded from one the user has not asked for
    // yet.
    isLoaded_[page] = true;
    UpdateToolbar();
}

// Points the toolbar at the list of the new page and decides whether to read. Below a person a
// page loads at its first visit. On the whole screen it stays empty until the user presses the
// load button.
void TfrmPerZpusob::PageChanged()
{
    const Page page = CurrentPage();
    ToolBar().SetActive(true);
    ToolBar().SetGrid(ListOf(page).GetGrid());
    ToolBar().SetPageActionsVisible(page == kRecords);
    const bool wasClosed = isLoaded_[page] && !ListOf(page).Rows().Active();
    if (wasClosed || (OfPerson() && !isLoaded_[page]))
        Load(page);
    else if (isOutdated_[page] && ListOf(page).Rows().Active())
        ReadAgain(page == kOrders ? participants_ : ListOf(page));
    isOutdated_[page] = false;
    UpdateToolbar();
}

// Calling the open screen again leaves its lists and choices alone. The first call, and each call
// below a person, goes to the base.
bool TfrmPerZpusob::ApplyCallParams(const TfwParams& params, bool repeated)
{
    return repeated && !OfPerson() ? true : TfrmEditList::ApplyCallParams(params, repeated);
}

void TfrmPerZpusob::DoAfterShow()
{
    TfrmEditList::DoAfterShow();
    if (!OfPerson()) choices_[CurrentPage()].day->setFocus(); // nothing is read before the user says what
}

// Another person, or the screen opens
void TfrmPerZpusob::RefreshFromMaster()
{
    // The whole screen has no person above it to follow, and its lists wait for the load button.
    if (!OfPerson()) return;
    // What the pages show belongs to the previous person. Only the current page is read below; the
    // others are read by PageChanged when visited.
    std::ranges::fill(isLoaded_, false);
    const Variant status = MasterValue("kdo_ppsId");
    auto& combo = dynamic_cast<TfwCustomCheckComboBox&>(*statuses_);
    TfwCheckComboBoxProperties& settings = combo.GetProperties();
    settings.EmptySelectionText = QStringLiteral("Nenalezen status %1").arg(status.ToInt());
    // Only the person's own status is ticked. If it is null or not in the register, nothing is
    // ticked and the box shows the text set above instead.
    for (int item = 0; item < int(settings.Items().size()); ++item)
        combo.SetChecked(item, !status.IsNull() && settings.Items()[size_t(item)].value == status);
    Load(CurrentPage());
}

void TfrmPerZpusob::RefreshForm()
{
    if (!CheckPendingChanges(true)) return;
    // The edit list looks after the records alone, so on the other two pages its refresh is passed
    // over in favour of the plain form's.
    if (CurrentPage() == kRecords) return TfrmEditList::RefreshForm();
    TfwMDIForm::RefreshForm();
}

void TfrmPerZpusob::FormClosing()
{
    TfrmEditList::FormClosing();
    // The pages are missing if InitForm stopped early, and then there are no lists here to close.
    if (!pages_) return;
    // The participants close before the orders they depend on. Lists without a grid were not made
    // and are skipped.
    for (EditedGrid* const list :
        {static_cast<EditedGrid*>(&participants_), static_cast<EditedGrid*>(&orders_), static_cast<EditedGrid*>(&plan_)})
        if (list->GetGrid()) list->FwRows().Close();
    std::ranges::fill(isLoaded_, false);
}

void TfrmPerZpusob::ReadAgain(EditedGrid& list)
{
    const CursorGuard busy;
    list.Rows().Reopen(true);
    list.GetGrid()->setFocus(); // the cell being edited is gone
    UpdateToolbar();
}

// Changed(kRecords) marks the plan and the orders. The page itself keeps its own mark, because |=
// with false changes nothing, so an earlier change made elsewhere is not forgotten.
void TfrmPerZpusob::Changed(Page page)
{
    for (const Page other : {kPlan, kOrders, kRecords}) isOutdated_[other] |= other != page;
}

// Answers two parameters by name, whatever their case, and leaves the rest to the base.
// :WHERE_PODM is the condition the plan was last loaded with; :Filter is the current order, or a
// null key when another page is open.
bool TfrmPerZpusob::GetParamValue(const QString& name, Variant& value)
{
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is(":WHERE_PODM")) return value = plan_.conditions, true;
    if (!is(":Filter")) return TfrmEditList::GetParamValue(name, value);
    const Variant order = CurrentPage() == kOrders && orders_.GetGrid() ? orders_.CurrentOrder() : Variant();
    return value = GetDB().FormatString(KeyText(order)), true;
}

// Records

void TfrmPerZpusob::InitNewRow(DataSet& record)
{
    // The person's fields are hidden below a person, so the user could not fill this in.
    if (OfPerson()) record.SetValue("zpe_kdoId", CurrentPerson());
}

std::optional<QString> TfrmPerZpusob::GetLookupFilter(const QString& column) const
{
    // Applies to OsCisloLook and OsJmenoLook: people are offered only from the ticked statuses.
    // Other columns get an empty filter.
    return column.startsWith("Os") ? StatusCondition() : QString();
}

bool TfrmPerZpusob::CheckBeforePost(DataSet& record)
{
    QStringList missing;
    // All missing values are collected first, so that one message names them together. The person
    // is not asked for below a person, where the field is hidden. CheckRecord runs only once these
    // values are present.
    for (const auto& [field, caption] :
        {std::pair("zpe_kdoId", "Os.číslo"), {"zpeZpu_eitId", "Způsobilost"}, {"zpeStav", "Stav"}, {"zpeDate1", "Stav ke dni"}})
        if (record.Value(field).IsEmpty()
            && !(OfPerson() && missing.isEmpty() && QLatin1StringView(field) == QLatin1StringView("zpe_kdoId")))
            missing.append(QString::fromUtf8(caption));
    if (!missing.isEmpty()) return Refuse(MissingValuesText(missing));
    const QString fault = CheckRecord(record);
    return fault.isEmpty() || Refuse(fault);
}

// Choosing a competence

TfrmPerZpusob::Choice* TfrmPerZpusob::ChoiceOf(const QObject* editor)
{
    // Without the test for null, a null editor would match the orders' choice below a person,
    // whose competence editor was not made.
    const auto found = std::ranges::find_if(choices_, [&](const Choice& choice) { return editor && choice.competence == editor; });
    return found == std::end(choices_) ? nullptr : &*found;
}

void TfrmPerZpusob::CallTree(CustomEdit& editor, int button)
{
    if (button == 0) return GetForms()->CallForm(*this, &editor, true, "eitID", kCompetenceField);
    // The node is what ConditionsOf uses and the text is only shown, so both have to be cleared.
    // The list itself stays as it is until the next Load.
    ChoiceOf(&editor)->node = {};
    editor.Clear();
}

// Turns the field of a control into the key and name under which the called form is looked up.
void TfrmPerZpusob::MapLookupField(QObject* control, QString& keyField, QString& fieldName)
{
    TfrmEditList::MapLookupField(control, keyField, fieldName);
    if (IsCompetence(fieldName)) keyField = QStringLiteral("eitID");
    // A supplier may be one of two things in the same field. Kind 'I' on the order means a centre,
    // found by hsEntityID; otherwise it is a subject, found by sub_pperId. PrepareCalledForm
    // recognises the latter by the new name SUB_dodId.
    if (fieldName != kSupplierField) return;
    const bool isCentre = SupplierKind(orders_.Rows().Value("zpoTypIntExt")) == 'I';
    keyField = isCentre ? QStringLiteral("hsEntityID") : QStringLiteral("sub_pperId");
    fieldName = isCentre ? QStringLiteral("HS_dodId") : QStringLiteral("SUB_dodId");
}

bool TfrmPerZpusob::PrepareCalledForm(FormCall& call)
{
    // The order holds sub_pperId, but the form is positioned by subId. If several subjects share
    // the same sub_pperId, the one with the lowest subId is taken.
    if (call.fieldName == "SUB_dodId")
        call.handler.SetLocateID(
            GetDB().Value("SELECT MIN(subId) FROM cisSubject WHERE sub_pperId=@id", {{"id", orders_.Rows().Value(kSupplierField)}}));
    if (!IsCompetence(call.fieldName)) return TfrmEditList::PrepareCalledForm(call);
    const Choice* const choice = ChoiceOf(call.control);
    const Field* const field = GetControlField(call.control);
    // The tree opens at the node already chosen: the one kept for an editor above a list, or the
    // value stored in the row for a field. With neither, the node is null.
    const Variant node = choice ? choice->node
        : field                 ? field->GetDataSet().Value(FieldBehind(call.control))
                                : Variant(),
                  shown = ShownNode(node);
    call.handler.SetMasterValue("Form", "Z");
    // ShownNode may give another node to stand on. If it gives null, the stored node is passed on
    // as it is.
    call.handler.SetMasterValue("LocateID", shown.IsNull() ? node : shown);
    return call.handled = true;
}

bool TfrmPerZpusob::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    // A choice above a list belongs to no row, so only the node and its name are kept. They take
    // effect at the next Load.
    if (Choice* const choice = ChoiceOf(GetLookupColumn())) {
        choice->node = data.GetFieldValue("eitID");
        choice->competence->SetEditValue(data.GetFieldValue("eitName"));
        return true;
    }
    if (!IsCompetence(FieldBehind(GetLookupColumn()))) return TfrmEditList::AcceptLookupValue(data, keyField, check);
    return TakeCompetence(data.GetFieldValue("eitID"));
}

// Orders are for any node; people pass an examination of one competence.
bool TfrmPerZpusob::TakeCompetence(const Variant& node)
{
    DataSet& rows = *GetControlDataSet(GetLookupColumn());
    const bool isOrder = &rows == (orders_.GetGrid() ? &orders_.Rows() : nullptr);
    // For a participant or a record the node is first turned into its lowest one. If that gives
    // null, the choice is refused below and the row stays untouched.
    const Variant chosen = isOrder ? node : LowestNode(node);
    const QString field = FieldBehind(GetLookupColumn());
    // A participant must also fit the order, which only the participants' list can judge.
    const bool isWrong = chosen.IsNull() || (IsInParticipants() && !participants_.Takes(chosen));
    if (isWrong) {
        FwMessageDlg(QStringLiteral("Zvolený záznam nelze použít."), DialogType::Warning);
        return false;
    }
    // Choosing the same value again must not put the row into editing, or it would count as a
    // change to be saved.
    if (rows.Value(field) == chosen) return true;
    if (IfwDS* const known = GetDSIntf(GetControlField(GetLookupColumn())->LookupDataSet, true)) known->Reopen(true); // it may be new
    if (!rows.IsEditing() && !rows.Edit()) return false;
    return rows.FieldByName(field).SetValue(chosen);
}
