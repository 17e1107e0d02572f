/*
 * Lists calculated months of employees in a read-only grid and, for the focused one, the inputs it
 * was made of. TfrmUVP puts the chosen periods and people into its query and reads it again; moves
 * in its grid reach the container's callbacks through TellDetails(). TfrmUVPDetail reads the keys
 * of the month through the container, so the master has to hand its dataset over first. Both forms
 * own the dataset and the source that their grid reads, which is why each destructor deletes the
 * grid before those members go.
 */
#include "payroll/monthly/results_overview.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "forms/grid_filters.h"
#include "forms/screen_controls.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/month_results.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/select_periods.h"
#include "shell/guard.h"
#include <QBoxLayout>

namespace {

constexpr char kCheck[] = "TfwCheckBoxProperties";
constexpr char kPaidMonth[] = "PaidMonth"; // key
constexpr const char* kRecordActions[] = {"actNew", "actSave", "actCancel", "actDelete"};

constexpr GridColumn kPaidMonthColumns[] = {
    {"kdaCisPrac", "číslo", 55, "Zaměstnanec"},
    {"kdoInternalName", "jméno", 160, "Zaměstnanec"},
    {"kda_obdId", "Období", 60, "", kYearMonth},
    {"kdaPrimarniPP", "Primární", 60, "Pracovněprávní vztah", nullptr, kCheck},
    {"DruhPPV", "Druh PPV", 130, "Pracovněprávní vztah"},
    {"kdaDatVZPV", "vznik", 80, "Pracovněprávní vztah"},
    {"kdaDatKonPV", "ukončení", 80, "Pracovněprávní vztah"},
    {"pwpCode", "Kód PP", 60, "Kmenové zařazení"},
    {"pwpName", "Název pracovní pozice", 150, "Kmenové zařazení"},
    {"hsCislo", "Číslo HS", 65, "Kmenové zařazení"},
    {"hsNazev", "Název HS", 120, "Kmenové zařazení"},
    {"hsCisloNazev", "HS", 150, "Kmenové zařazení"},
    {"saaProfCis", "Číslo profese", 85, "Kmenové zařazení"},
    {"saaProfNazev", "Název profese", 130, "Kmenové zařazení"},
    {"saaCisloNazev", "Profese", 150, "Kmenové zařazení"},
    {"kdaVS", "VS", 60, "Kmenové zařazení"},
    {"kdaZakazka", "Zakázka", 80, "Kmenové zařazení"},
    {"SOZ", "SOZ", 130, "Zákonné pojištění"},
    {"KodVC", "Kód VČ", 55, "Zákonné pojištění"},
    {"DruhVC", "Druh výdělečné činnosti", 160, "Zákonné pojištění"},
    {"kdaZMR", "ZMR", 45, "Zákonné pojištění", nullptr, kCheck},
    {"VZP", "VZP", 130, "Zákonné pojištění"},
    {"subPojKod", "Kód ZP", 55, "Zákonné pojištění"},
    {"subNazev", "Název ZP", 150, "Zákonné pojištění"},
    {"subPojKodNazev", "Zdravotní pojišťovna", 170, "Zákonné pojištění"},
    {"DAN", "Daň", 130, "Daň z příjmu"},
    {"kdoDanRez_czemkod", "Rezident", 65, "Daň z příjmu"},
    {"SlevaPopl", "Sl.poplatník", 80, "Daň z příjmu", nullptr, kCheck},
    {"SlevaInv", "Sl.invalidita", 85, "Daň z příjmu"},
    {"SlevaZTPP", "Sl.ZTP/P", 65, "Daň z příjmu", nullptr, kCheck},
    {"SlevaZaci", "Sl.student", 70, "Daň z příjmu", nullptr, kCheck},
    {"kdaPrumerPPU", "PPU", 70, "Průměry", kPrecise},
    {"kdaPrumerNP", "NP", 70, "Průměry", kPrecise},
    {"kdaPrumerOCR", "OČR", 70, "Průměry", kPrecise},
};
// Number and name stand in one column; whoever wants to sort or export them apart shows these.
constexpr const char* kColumnsToAdd[] = {"pwpCode", "hsCislo", "hsNazev", "saaProfCis", "saaProfNazev", "subPojKod", "subNazev"};

constexpr GridColumn kInputColumns[] = {
    {"mdkodKod", "kód", 45, "Mzdová složka"},
    {"mdkodNazev", "název", 190, "Mzdová složka"},
    {"mda_mdkodId", "systémový kód", 108, "Mzdová složka"},
    {"mdaOd", "od", 80, "Datum"},
    {"mdaDo", "do", 80, "Datum"},
    {"mdaDny", "dny", 45, "Dny/Hod/Kč", kAmount},
    {"mdaHod", "hodiny", 55, "Dny/Hod/Kč", kPrecise},
    {"mdaPenRuc", "Kč", 75, "Dny/Hod/Kč", kAmount},
    {"hsCislo", "číslo", 45, "Hospodářské středisko"},
    {"hsNazev", "název", 110, "Hospodářské středisko"},
    {"saaProfCis", "číslo", 50, "Profese"},
    {"saaProfNazev", "název", 110, "Profese"},
    {"mdaZakazka", "zakázka", 70},
    {"mdaZaloha", "Vyplaceno hotově", 125, "Parametry", nullptr, kCheck},
    {"mdaStala", "Stálá položka", 90, "Parametry", nullptr, kCheck},
    {"mdaSpocit", "Nepočítat", 70, "Parametry", nullptr, kCheck},
    {"mdaPoznamka", "Poznámka", 140},
    {"mdaCisDavky", "Dávka", 50},
};

// The grid becomes a child of `place`, but it only refers to `source`, so the caller must keep the
// source alive for as long as the grid. Field names in `columns` have to match those of the query
// behind the source.
TfwGrid* MakeReadOnlyGrid(QWidget& place, const char* name, DataSource& source, std::span<const GridColumn> columns)
{
    auto* const grid = new TfwGrid(&place);
    grid->setObjectName(name);
    TfwGridView& view = grid->AddView("TfwGridDBBandedTableView", QString(name) + "View");
    AddGridColumns(view, columns);
    view.DataController.SetDataSource(&source);
    view.OptionsData.Editing = false;
    LeaveZerosBlank(view);
    return grid;
}

}

// The months

TfrmUVP::~TfrmUVP()
{
    // Left to Qt, this child widget would be deleted in the base destructor, after months_ and
    // source_ are already gone.
    delete grid_; // it reads the months, and tells the details of every move
}

bool TfrmUVP::InitForm(const TfwParams&)
{
    // The list is shared, so it is read anew before the test; a month calculated in the meantime
    // then counts. With none at all the exception leaves InitForm() before any grid exists.
    ShdGlob().Lists().Refresh("usedPeriods");
    if (ShdGlob().Lists().Get("usedPeriods").IsEmpty()) throw Error(QStringLiteral("Nebylo zpracováno žádné období"));
    months_ = std::make_unique<TfwDataSet>(PaidMonthsSQL(), TfwDataSetOptions{.keyField = kPaidMonth, .editable = false});
    IfwDEO& months = months_->GetDataSet();
    months.setObjectName("dstUVP");
    ChoosePaidMonths(months, "0"); // nothing until somebody chooses
    source_.SetDataSet(&months);
    grid_ = MakeReadOnlyGrid(Client(), "grdMaster", source_, kPaidMonthColumns);
    TfwGridView& view = *grid_->ActiveView();
    view.DataController.GridMode = true; // the months come in parts
    SearchInDatabase(view);
    view.DataController.KeyFieldNames = kPaidMonth;
    // Each name here must also stand in kPaidMonthColumns, since the returned column is used
    // without a test.
    for (const char* field : kColumnsToAdd) view.GetColumnByFieldName(field)->SetVisible(false);
    view.GetColumnByFieldName("kdaZakazka")->SetVisible(HasOrders());
    // Counts on the employee columns coming first in kPaidMonthColumns: their band stays in place
    // while the others scroll sideways.
    view.Bands.Items(0).FixedKind = FixedKind::Left;
    view.OnFocusedRecordChanged = [this](TfwGridView&) { TellDetails(); };
    LayOut();
    RegisterGrids({grid_});
    if (Container()) Container()->SetMasterDataSet(&months);
    // Stays set until Requery() clears it after the first real choice. The refresh below runs with
    // the "0" choice, so the dataset is opened without listing anyone's months.
    view.MissingChoice = QStringLiteral("Vyberte parametry.");
    months_->Refresh();
    return true;
}

void TfrmUVP::LayOut()
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    rows->addWidget(grid_, 1);
    btnVyberPar_ = new TfwButton(QStringLiteral("&Výběr parametrů ..."), &Client());
    btnVyberPar_->setObjectName("btnVyberPar");
    btnVyberPar_->setAutoDefault(true); // Enter presses it
    connect(btnVyberPar_, &QPushButton::clicked, this, [this] { Guarded([this] { ChooseParameters(); }); });
    ChoiceBar bar(Client(), [](const QString&) { return nullptr; });
    bar.Add(*btnVyberPar_);
    memObdobi_ = bar.Add("Období", Text("memObdobi", {}).ReadOnly(), 0);
    // The field only repeats the chosen periods, so neither Tab nor a click should stop in it.
    memObdobi_->Input()->setFocusPolicy(Qt::NoFocus);
}

void TfrmUVP::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    // An empty periods_ means that nothing has been chosen yet, so the button gets the focus and
    // Enter leads straight to the choice.
    if (periods_.isEmpty()) btnVyberPar_->setFocus();
}

void TfrmUVP::ChooseParameters()
{
    TfrmVpaVyberPar dialog;
    dialog.ShowCodes = false;
    dialog.AddPaid();
    // The dialog is new on each call, so the ticks of the last choice have to come from periods_.
    dialog.SetCheckedFromList(CheckedKind::Periods, periods_);
    dialog.OfferChosenPersons(!people_.isEmpty() && people_ != "0");
    if (!dialog.Execute()) return;
    const auto periods = dialog.GetCheckedLists(CheckedKind::Periods);
    // People are offered for the periods just ticked, not for those still shown. With ids
    // "201,202" every #OBDOBI# in the query becomes 201,202.
    const QString offered = PaidEmploymentsSQL().replace("#OBDOBI#", periods.ids);
    const QString people = TakeChosenPersons(dialog, offered, people_);
    // The members are still untouched here, so both halves can be compared with what is shown. An
    // unchanged choice spares the query and leaves the user on his row.
    if (periods.ids == periods_ && people == people_) return;
    periods_ = periods.ids;
    people_ = people;
    memObdobi_->SetEditValue(periods.texts);
    memObdobi_->setToolTip(periods.texts); // a year is longer than the line
    Requery();
}

// Puts the stored choice into the query before reading. The hint about missing parameters goes
// away here, so an empty grid from now on means that nothing matched.
void TfrmUVP::Requery()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    ChoosePaidMonths(months_->GetDataSet(), periods_, people_);
    grid_->ActiveView()->MissingChoice.clear();
    months_->Refresh(false);
    grid_->ActiveView()->Controller.GoToFirst();
    grid_->setFocus();
    // Told explicitly, because the details must follow the new choice even if the grid reports no
    // change of focus, for example when the first row was focused before as well.
    TellDetails();
}

// Does nothing when the screen stands without a container, as there are then no details to tell.
void TfrmUVP::TellDetails()
{
    if (Container()) Container()->FireCallbacks("fc_AfterMasterSeek");
}

void TfrmUVP::UpdateActionStates()
{
    // The base sets the states first; the loop has to come after it, or its settings could be
    // overridden. The months are results and are not edited here, so the record actions are hidden
    // as well as disabled.
    TfwMDIForm::UpdateActionStates();
    for (const char* name : kRecordActions) {
        ToolBar().GetAction(name).SetEnabled(false);
        ToolBar().GetAction(name).SetVisible(false);
    }
}

// What one of them was made of

TfrmUVPDetail::~TfrmUVPDetail()
{
    // Same order as in TfrmUVP: inputs_ and source_ must outlive the grid that is bound to them.
    delete grid_; // it reads the inputs
}

bool TfrmUVPDetail::InitForm(const TfwParams& params)
{
    if (!TfrmUVPDetailBase::InitForm(params)) return false;
    // The index goes by the order of the pages, so a page inserted before the payslip would shift
    // it. It can be set only after the base has initialised the form.
    Pages().setCurrentIndex(1); // the payslip
    return true;
}

void TfrmUVPDetail::MakeInputPages()
{
    // Starts with the query for months other than the current one; OpenMesic() exchanges it when
    // the focused month needs the other.
    inputs_ = std::make_unique<TfwDataSet>(MonthInputsSQL(false), TfwDataSetOptions{.editable = false});
    inputs_->GetDataSet().setObjectName("dstMDA");
    source_.SetDataSet(&inputs_->GetDataSet());
    grid_ = MakeReadOnlyGrid(Pages(), "grdMDA", source_, kInputColumns);
    AddPage("tabMDA", "Vstupní data", *grid_);
    RegisterGrids({grid_});
}

TfrmUVPDetailBase::MonthKeys TfrmUVPDetail::GetMonthKeys() const
{
    // Both keys come from the container, which is used without a test, so this form works only
    // inside one.
    return {FieldValueOrNull(*Container(), "kdaId"), FieldValueOrNull(*Container(), "kda_obdId")};
}

void TfrmUVPDetail::OpenMesic()
{
    // Inputs of the current period take a different query from those of other months. If the
    // current obdId is 205, a focused month of 204 passes false and one of 205 passes true.
    const QString sql = MonthInputsSQL(GetMonthKeys().period.ToInt() == ShdGlob().CurrentPeriod().obdId);
    // Moving between employees of the same month gives the same text, so the query is replaced
    // only when the focus crosses between the current period and another one.
    if (sql != inputs_->GetDataSet().GetBaseSQL()) inputs_->SetSQL(sql);
    ReadMonth(inputs_->GetDataSet());
    TfrmUVPDetailBase::OpenMesic();
}

void TfrmUVPDetail::FormClosing()
{
    TfrmUVPDetailBase::FormClosing();
    // inputs_ exists only once MakeInputPages() has run, so closing a form that did not get that
    // far must not touch it.
    if (inputs_) inputs_->Close();
}

void TfrmUVPDetail::UpdateActionStates()
{
    TfrmUVPDetailBase::UpdateActionStates();
    // Runs after the base for the same reason as in the master, but the actions are only disabled
    // here, not hidden.
    for (const char* name : kRecordActions) ToolBar().GetAction(name).SetEnabled(false);
}
