/*
 * Lists employees for a terminal, attendance or interface export and hands over the ones listed.
 * InitForm() makes a page with its own dataset and grid for each kind on offer, then the bar of
 * choices, and ChooseKind() turns to the page. Compile() reads employees by the present choice,
 * and Export() passes on their employments in the order of the grid. Changing the period, the
 * categories or the salary box closes the dataset, so Export() stays disabled until Compile() has
 * run again.
 */
#include "exports/screens/employee_exports.h"
#include "base/texts.h"
#include "controls/button.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "exports/screens/parts.h"
#include "forms/screen_controls.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"

namespace {

constexpr GridColumn kTerminalColumns[] = {
    {"kdaCisPrac", "Číslo", 65},
    {"kdoInternalName", "Jméno", 190},
    {"HS", "HS", 60},
    {"Profese", "Profese", 65},
    {"Kategorie", "Kategorie", 70},
    {"FormaMzdy", "Forma mzdy", 80},
    {"Trida", "Třída", 55},
    {"Tarif", "Tarif", 75, "", ",0.00"},
    {"Plat", "Plat", 85, "", ",0.00"},
    {"Prumer", "Průměr", 75, "", ",0.00"},
    {"OOHProc", "OOH %", 65, "", ",0.##"},
    {"OOHSazH", "OOH Kč/hod", 85, "", ",0.00"},
    {"OOHSazM", "OOH Kč/měs", 85, "", ",0.00"},
    {"kdoPTCislo", "Číslo karty", 110},
    {"kdaBezPPV", "Bez PPV", 65},
};
constexpr GridColumn kAttendanceColumns[] = {
    {"kdaCisPrac", "Číslo", 65},
    {"kdoJmeno", "Jméno", 110},
    {"kdoPrijmeni", "Příjmení", 130},
    {"hsCislo", "HS", 60},
    {"hsNazev", "Název HS", 180},
    {"kdaDatVzPV", "PPV od", 85},
    {"kdaDatKonPV", "PPV do", 85},
};
// FitColumns() looks some of these up by name and uses the result at once, so a column renamed or
// removed here has to be changed there too.
constexpr GridColumn kInterfaceColumns[] = {
    {"kdoOsCis", "Osobní číslo", 85},
    {"kdaCisPrac", "Číslo PPV", 75},
    {"kdoInternalName", "Jméno", 190},
    {"DruhPPV", "Druh PPV", 150},
    {"subICO", "IČ agentury", 85},
    {"subNazev", "Agentura", 150},
    {"kdaPrumerPPU", "Tarif", 75, "", ",0.00"},
    {"kdaDatVzPV", "PPV od", 85},
    {"kdaDatKonPV", "PPV do", 85},
    {"hsCislo", "HS", 60},
    {"pwpCode", "Kód prac.poz.", 95},
    {"HS10", "HS-10", 75},
    {"HSTT", "HS-TT", 75},
    {"PosFrom", "Prac.poz.od", 90},
    {"KatPopis", "Kategorie", 170},
};

// `file` is the name proposed when no earlier one is known; a %s in it is filled with the
// customer's anetCode. The interface has neither file nor filter, because Export() leaves before
// it would need them.
struct KindOfExport {
    EmployeeExport kind;
    const char *name, *page;
    std::span<const GridColumn> columns;
    const char *file, *filter;
};
const KindOfExport kKinds[] = {
    {EmployeeExport::Terminals, "Altec", "Altec RPV", kTerminalColumns, "DARAR.txt", "Textový soubor (*.txt)|*.txt"},
    {EmployeeExport::Attendance, "ANET", "ANET (Vezov)", kAttendanceColumns, "vezov-%s.csv", "CSV (oddělený středníkem)|*.csv"},
    {EmployeeExport::Interface, "IFS", "IFS", kInterfaceColumns, "", ""},
};
// The value of the kind is the index, so kKinds has to stand in the order of EmployeeExport.
const KindOfExport& Known(EmployeeExport kind) { return kKinds[int(kind)]; }

// Columns that only some customers have use for
void FitColumns(TfwGridView& view)
{
    // Meant for the view of the interface alone, whose columns it names. pwpCode is the
    // counterpart of HS10 and HSTT: a customer that assigns centres sees those two, the others see
    // pwpCode.
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    const std::pair<const char*, bool> shown[] = {{"DruhPPV", customer.hasNoTerminals}, {"subICO", customer.handsOverAgencies},
        {"subNazev", customer.handsOverAgencies}, {"kdaPrumerPPU", customer.handsOverAgencies}, {"HS10", customer.assignsCentres},
        {"HSTT", customer.assignsCentres}, {"pwpCode", !customer.assignsCentres}};
    for (const auto& [column, isShown] : shown) view.GetColumnByFieldName(column)->SetVisible(isShown);
    if (customer.assignsCentres) view.GetColumnByFieldName("PosFrom")->Caption = QStringLiteral("HS od");
}

}

TfrmExportZamest::~TfrmExportZamest()
{
    // Members are destroyed before the base class, which deletes the child widgets that are left.
    // A grid left to it would outlive the data source it is tied to.
    for (const auto& list : lists_) delete list->grid; // they read the lists
    delete cboObdobi_;
}

// Making it

bool TfrmExportZamest::InitForm(const TfwParams&)
{
    const std::vector<EmployeeExport> offered = OfferedEmployeeExports();
    TfwDataSet& periods = ShdGlob().Lists().Get("periods");
    periods.Refresh();
    // Without a kind or a period there is nothing to choose from, so the form gives up before it
    // has built anything. The periods are refreshed first, so that the test sees their present
    // state.
    const char* const problem = offered.empty() ? "cboTypExp.Properties.Items.Count = 0"
        : periods.IsEmpty()                     ? "dstLookObdobi.IsEmpty"
                                                : nullptr;
    if (problem) {
        FwMessageDlg(problem, DialogType::Error);
        return false;
    }
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcExport");
    // Outside developer mode the tabs are hidden, and the kind is chosen in cboTypExp_.
    pages_->SetHideTabs(!GetApp().IsDeveloperMode());
    Filled(Client()).addWidget(pages_);
    // The order matters: BuildBar() takes the names of the kinds from lists_ and picks the first,
    // and ChooseKind() needs both the pages and the controls of the bar.
    for (const EmployeeExport kind : offered) AddList(kind);
    BuildBar();
    ChooseKind();
    return true;
}

void TfrmExportZamest::AddList(EmployeeExport kind)
{
    const KindOfExport& known = Known(kind);
    // Each List lives on the heap, so the address of its source, which the grid is given, stays
    // the same when lists_ grows.
    auto list = std::make_unique<List>();
    list->kind = kind;
    // The query made here is a first one for the kind alone; Compile() replaces it by one with the
    // user's choice.
    list->data = std::make_unique<TfwDataSet>(EmployeesSQL({.kind = kind}), TfwDataSetOptions{.keyField = "kdaId", .editable = false});
    list->data->GetDataSet().setObjectName(QStringLiteral("dstZamest%1").arg(known.name));
    list->source.SetDataSet(&list->data->GetDataSet());
    TfwTabSheet* const page = AddSheet(*pages_, known.name, known.page);
    list->grid = new TfwGrid(page);
    list->grid->setObjectName(QStringLiteral("grdZamest%1").arg(known.name));
    TfwGridView& view = list->grid->AddView("TfwGridDBTableView", list->grid->objectName() + "View");
    AddGridColumns(view, known.columns);
    view.DataController.SetDataSource(&list->source);
    if (kind == EmployeeExport::Interface) FitColumns(view);
    Filled(*page).addWidget(list->grid);
    RegisterGrids({list->grid});
    lists_.push_back(std::move(list));
}

void TfrmExportZamest::BuildBar()
{
    constexpr int kKindWidth = 90, kPeriodWidth = 90, kCategoriesWidth = 200, kBoxWidth = 90;
    QStringList kinds;
    for (const auto& list : lists_) kinds.append(Known(list->kind).name);
    // Ties a control to one of the form's methods, which is passed as a member pointer and runs
    // under Guarded().
    const auto changed = [this](CustomEdit& edit, void (TfrmExportZamest::*follow)()) {
        edit.OwnProperties().ImmediatePost = true;
        edit.OwnProperties().OnEditValueChanged = [this, follow](CustomEdit&) { Guarded([this, follow] { (this->*follow)(); }); };
    };
    ChoiceBar bar(Client(), [](const QString& name) { return ShdGlob().Lists().Source(name); });
    cboTypExp_ = bar.Add("Typ exportu", Choice("cboTypExp", {}, kinds), kKindWidth);
    cboTypExp_->SetEditValue(kinds[0]);
    cboTypExp_->setEnabled(kinds.size() > 1);
    cboObdobi_ = bar.Add("Období", Lookup("cboObdobi", {}, "periods", "obdId", "Obdobi"), kPeriodWidth);
    // Proposes the period after the current one. If it isn't in the list, the first period is
    // taken. Either way this moves the current row of the shared "periods" dataset.
    const Variant next = IncObdobi(ShdGlob().CurrentPeriod().obdId, 1);
    DataSet& periods = ShdGlob().Lists().Get("periods").GetDataSet();
    if (!periods.Locate("obdId", {next})) periods.First();
    cboObdobi_->SetEditValue(periods.Value("obdId"));

    std::vector<CheckComboItem> categories;
    for (QueryRows row("SELECT cisNumKod, cisKod, cisPopis FROM cisCisel WHERE cis_tcId=100 ORDER BY cisNumKod"); row.Next();) {
        // The codes and the items of the combo are filled in the same pass, so item 2 of the combo
        // is categories_[2]. ChooseKind() and ReadChoice() count on that.
        categories_.append(row.Int("cisNumKod"));
        categories.push_back({row.Text("cisKod") + ' ' + row.Text("cisPopis"), row["cisNumKod"]});
    }
    clbKateg_ = bar.Add("Kategorie", Edit("TfwCheckComboBoxProperties", "clbKateg", {}), kCategoriesWidth);
    dynamic_cast<TfwCheckComboBoxProperties&>(clbKateg_->OwnProperties()).Items = categories;
    ckbKcThp_ = bar.Add("", Check("ckbKcThp", "Kč u THP"), kBoxWidth);
    btnSestavit_ = new TfwButton("&Sestavit", &Client());
    bar.Add(*btnSestavit_);
    ckbAgentZam_ = bar.Add("", Check("ckbAgentZam", "Zaměstnanci bez PPV"), kBoxWidth);
    ckbKmenZam_ = bar.Add("", Check("ckbKmenZam", "Kmenoví zaměstnanci"), kBoxWidth);
    btnExport_ = new TfwButton("&Export", &Client());
    bar.Add(*btnExport_);
    bar.Finish();
    btnSestavit_->setObjectName("btnSestavit");
    btnExport_->setObjectName("btnExport");
    for (TfwButton* const button : {btnSestavit_, btnExport_}) button->setAutoDefault(true); // Enter presses it
    connect(btnSestavit_, &QPushButton::clicked, this, [this] { Guarded([this] { Compile(); }); });
    connect(btnExport_, &QPushButton::clicked, this, [this] { Guarded([this] { Export(); }); });
    // The handlers are attached after the first values are set, so filling the bar doesn't set
    // them off; InitForm() calls ChooseKind() itself.
    changed(*cboTypExp_, &TfrmExportZamest::ChooseKind);
    // These three decide which employees are read, so a change drops the list. The two boxes below
    // are also applied by ListedEmployments() to a list already read, so there it is enough to
    // update the buttons.
    for (CustomEdit* const edit : {cboObdobi_, clbKateg_, ckbKcThp_}) changed(*edit, &TfrmExportZamest::ForgetEmployees);
    for (CustomEdit* const edit : {ckbAgentZam_, ckbKmenZam_}) changed(*edit, &TfrmExportZamest::UpdateButtons);
}

void TfrmExportZamest::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    btnSestavit_->setFocus();
}

void TfrmExportZamest::FormClosing()
{
    for (const auto& list : lists_) list->data->Close();
}

// What is chosen

TfrmExportZamest::List& TfrmExportZamest::Current() const { return *lists_[size_t(std::max(0, pages_->currentIndex()))]; }

bool TfrmExportZamest::IsTicked(const CustomEdit* box) const { return box->EditValue().ToBool(); }

void TfrmExportZamest::ChooseKind()
{
    // The page turns first, because Current() goes by it and is used below. The combo's items
    // follow the order of lists_, so its index fits the pages; -1 becomes 0.
    pages_->setCurrentIndex(std::max(0, dynamic_cast<TfwCustomComboBox&>(*cboTypExp_).ItemIndex()));
    for (QWidget* const control : std::initializer_list<QWidget*>{clbKateg_, ckbKcThp_, ckbAgentZam_, ckbKmenZam_})
        control->setVisible(IsForTerminals());
    if (IsForTerminals()) {
        // The terminal export starts from the choice made last time, while salaries are always
        // unticked and employees with a contract ticked. Categories are compared by code, so a
        // change in their order does no harm.
        const EmployeeChoice last = LastEmployeeChoice(EmployeeExport::Terminals);
        for (int item = 0; item < categories_.size(); ++item)
            dynamic_cast<TfwCustomCheckComboBox&>(*clbKateg_).SetChecked(item, last.categories.contains(categories_[item]));
        ckbKcThp_->SetEditValue(false);
        ckbKmenZam_->SetEditValue(true);
        ckbAgentZam_->SetEditValue(last.withoutContract);
    }
    ToolBar().SetGrid(Current().grid);
    ForgetEmployees();
}

void TfrmExportZamest::ForgetEmployees()
{
    // Only the dataset of the current page is closed; those of the other kinds stay as they are.
    Current().data->Close();
    UpdateButtons();
}

EmployeeChoice TfrmExportZamest::ReadChoice() const
{
    EmployeeChoice choice{.kind = Current().kind, .period = int(cboObdobi_->EditValue().ToInt())};
    // The controls below are hidden for the other kinds, so their values are left out and the
    // defaults of EmployeeChoice hold.
    if (!IsForTerminals()) return choice;
    for (int item = 0; item < categories_.size(); ++item)
        if (dynamic_cast<const TfwCustomCheckComboBox&>(*clbKateg_).Checked(item)) choice.categories.append(categories_[item]);
    choice.withSalaries = IsTicked(ckbKcThp_);
    choice.withContract = IsTicked(ckbKmenZam_);
    choice.withoutContract = IsTicked(ckbAgentZam_);
    return choice;
}

void TfrmExportZamest::UpdateButtons()
{
    const EmployeeChoice choice = ReadChoice();
    const DataSet& employees = Current().data->GetDataSet();
    // For terminals at least one category has to be ticked. Export further needs an open list with
    // a row in it, an editable form, and one of the two groups of employees.
    btnSestavit_->setEnabled(!IsForTerminals() || !choice.categories.isEmpty());
    btnExport_->setEnabled(IsEditable() && employees.Active() && !employees.IsEmpty() && (choice.withContract || choice.withoutContract));
    UpdateToolbar();
}

void TfrmExportZamest::UpdateActionStates()
{
    // The base class sets the states first; hiding the actions before it could be undone by it.
    TfwMDIForm::UpdateActionStates();
    for (const char* const action : {"actNew", "actSave", "actCancel", "actDelete", "actTreeState"})
        ToolBar().GetAction(action).SetVisible(false);
}

// Steps

void TfrmExportZamest::Compile()
{
    // A value still being typed has to reach its control before ReadChoice() looks at it. If it
    // can't be posted, nothing is read.
    if (!PostEditors(*this)) return;
    const CursorGuard busy(CursorKind::Hourglass);
    List& list = Current();
    // Closed before the query is exchanged, so rows of the old choice aren't left standing under
    // the new one.
    list.data->Close();
    list.data->SetSQL(EmployeesSQL(ReadChoice()));
    list.data->Refresh();
    UpdateButtons();
    // When nobody was found the button is disabled and the focus stays where it was.
    if (btnExport_->isEnabled()) btnExport_->setFocus();
}

std::vector<int> TfrmExportZamest::ListedEmployments() const
{
    const EmployeeChoice choice = ReadChoice();
    const List& list = Current();
    const DataSet& employees = list.data->GetDataSet();
    // If the query has no such column, everybody counts as having a contract.
    const Field* const withoutContract = employees.FindField("kdaBezPPV");
    std::vector<int> employments;
    for (const int record : list.grid->ActiveView()->DataController.Order()) {
        const bool hasNone = withoutContract && employees.ValueAt(record, withoutContract->Index()).ToBool();
        // Each record is judged by the box of its own group. With three rows, one of them marked
        // kdaBezPPV, and only ckbKmenZam_ ticked, two employments are returned.
        if (hasNone ? choice.withoutContract : choice.withContract)
            employments.push_back(int(employees.ValueAt(record, employees.FieldByName("kdaId").Index()).ToInt()));
    }
    return employments;
}

void TfrmExportZamest::Export()
{
    if (!PostEditors(*this)) return;
    // The choice and the employments are taken before the file is asked for, so they belong to the
    // list as it stood when the button was pressed.
    const EmployeeChoice choice = ReadChoice();
    const std::vector<int> employments = ListedEmployments();
    if (choice.kind == EmployeeExport::Interface) {
        // The interface asks for no file here, and an Error from it isn't caught below but goes on
        // to Guarded().
        ExportEmployeesToIfs(choice, employments);
        return;
    }
    const KindOfExport& known = Known(choice.kind);
    // The file used last time is proposed before the usual one. With a code of AB the usual name
    // for attendance would be vezov-AB.csv; the one for terminals has no %s and stays as it is.
    const QString last = LastEmployeeFile(choice.kind), usual = FillText(known.file, {QString(ShdGlob().Customer().anetCode)});
    const QString file =
        GetObserver().AskFile({.save = true, .filter = QString::fromUtf8(known.filter), .folder = last.isEmpty() ? usual : last});
    // No file chosen ends the export without a message.
    if (file.isEmpty()) return;
    try {
        // The number shown to the user is the one that ExportEmployees() returns, not the length
        // of the list.
        const int records = ExportEmployees(choice, employments, file);
        FwMessageDlg(FillText("Export úspěšně dokončen,\r\rpřevedeno %d záznamů.", {records}), DialogType::Information);
    } catch (const Error& error) {
        FwMessageDlg(error.Text() + "\r\n\r\nExport neproveden", DialogType::Warning);
    }
}
