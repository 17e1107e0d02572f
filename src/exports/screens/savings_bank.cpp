/*
 * Shows what employees deposited in one month as a read-only grid and runs the users' own export
 * for that month. InitForm makes the data set first, then the controls that read it, then picks
 * the newest period. A choice in the period box goes through ShowPeriod, which puts the period
 * into the query and has ReadDeposits run it. Notices that a month was calculated or changed read
 * the same period again. The grid, its colouring and the Export button share deposits_, and the
 * export takes the period from period_.
 */
#include "exports/screens/savings_bank.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "exports/export.h"
#include "exports/screens/parts.h"
#include "exports/screens/user_exports.h"
#include "forms/screen_controls.h"
#include "payroll/monthly/choice_bar.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/month_detail.h"
#include "shell/guard.h"

namespace {

// The Export button and the definition screen use the same pair, so what users define there is
// what the button runs.
constexpr char kSavingsGroup[] = "PODSPOR", kSavingsSubgroup[] = "PS";

// %1 takes the condition for visible employments once, in InitForm; the macro #obdId# is filled
// anew for each period. The inner join picks the deposits, while the left joins keep a deposit
// whose employment, person, centre or item isn't found. vpaId ends the sort so that several
// deposits of one employment keep a fixed order.
constexpr char kSavingsSQL[] = R"(
SELECT vpaId, kdaCisPrac, kdoInternalName, hsCislo, hsNazev, vpaPen, vpaEvidCis1, vpaEvidCis2, mdkodKod, mdkodNazev
FROM vpaVyplPaska INNER JOIN cisCisel ON cisId=vpaZpOdes_cisId AND cis_tcId=340 AND cisNumKod IN (4, 5)
LEFT JOIN zkdaPracPom ON kda_obdId=vpa_obdId AND kdaId=vpa_kdaId LEFT JOIN zkdOsoba ON kdo_obdId=vpa_obdId AND kdoId=vpa_kdoId
LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN mdkodZvp ON mdkodId=vpa_mdkodId
WHERE vpa_obdId=#obdId#%1 ORDER BY kdoInternalName, kdaCisPrac, vpaId)";

constexpr char kSaved[] = "vpaPen", kJobNumber[] = "kdaCisPrac", kEvidence[] = "vpaEvidCis1";

constexpr GridColumn kSavingColumns[] = {
    {kJobNumber, "číslo", 70, "Zaměstnanec"},
    {"kdoInternalName", "jméno", 180, "Zaměstnanec"},
    {"hsCislo", "číslo", 60, "Hospodářské středisko"},
    {"hsNazev", "název", 150, "Hospodářské středisko"},
    {kSaved, "Kč", 100, " ", ",0.00"},
    {kEvidence, "evidenční číslo 1", 130, "Identifikační údaje"},
    {"vpaEvidCis2", "evidenční číslo 2", 130, "Identifikační údaje"},
    {"mdkodKod", "Kód", 60, "Položka"},
    {"mdkodNazev", "Název", 240, "Položka"},
};

// StyleOf hands out its address, so it has to outlive the call. Just the text colour is set.
const TfwStyle kOtherNumber{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};

}

// As a child widget the grid would go in the base destructor, after the members deposits_ and
// source_. After an InitForm that gave up early grid_ is still null, and deleting it does nothing.
TfrmPodnikSpor::~TfrmPodnikSpor()
{
    delete grid_; // it reads the deposits
}

bool TfrmPodnikSpor::InitForm(const TfwParams&)
{
    SharedLists& lists = ShdGlob().Lists();
    // Read afresh, so that a month processed since the list was last loaded is offered too.
    lists.Refresh("usedPeriods");
    const DataSet& periods = lists.Get("usedPeriods").GetDataSet();
    if (periods.IsEmpty()) {
        FwMessageDlg(QStringLiteral("Nebylo zpracováno žádné období"), DialogType::Information);
        return false;
    }
    // Made before LayOut, which connects the grid's view to source_.
    deposits_ = std::make_unique<TfwDataSet>(
        QString::fromUtf8(kSavingsSQL).arg(OfVisibleEmployments("vpa_kdaId")), TfwDataSetOptions{.keyField = "vpaId", .editable = false});
    deposits_->GetDataSet().setObjectName("dstPodnikSpor");
    source_.SetDataSet(&deposits_->GetDataSet());
    LayOut();
    RegisterGrids({grid_});
    TfwGridView& view = *grid_->ActiveView();
    view.OptionsData.Editing = false;
    view.OptionsView.Footer = true;
    view.DataController.SetSummary(view.GetColumnByFieldName("kdoInternalName")->Data(), SummaryKind::Count, false);
    view.DataController.SetSummary(view.GetColumnByFieldName(kSaved)->Data(), SummaryKind::Sum, false);
    // Row 0 is taken for the newest period, so this relies on the order of usedPeriods.
    newestPeriod_ = int(periods.ValueAt(0, periods.FieldByName("obdId").Index()).ToInt());
    cboObdobi_->SetEditValue(newestPeriod_);
    // If setting the box has already shown the period, this call finds it in period_ and returns.
    ShowPeriod(newestPeriod_);
    return true;
}

void TfrmPodnikSpor::LayOut()
{
    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdPodnikSpor");
    TfwGridView& view = grid_->AddView("TfwGridDBBandedTableView", "grdPodnikSporView");
    AddGridColumns(view, kSavingColumns);
    view.DataController.SetDataSource(&source_);
    if (ShdGlob().Customer().savesUnderJobNumbers)
        view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn* column) { return StyleOf(record, column); };
    Filled(Client()).addWidget(grid_, 1);

    ChoiceBar bar(Client(), [](const QString& name) { return ShdGlob().Lists().Source(name); });
    constexpr int kPeriodWidth = 110;
    cboObdobi_ = bar.Add("Období: ", Lookup("cboObdobi", {}, "usedPeriods", "obdId", "Obdobi"), kPeriodWidth);
    // An emptied box is ignored: the last period stays in the grid and in period_.
    cboObdobi_->OwnProperties().OnEditValueChanged = [this](CustomEdit& edit) {
        if (!edit.EditValue().IsNull()) Guarded([&] { ShowPeriod(int(edit.EditValue().ToInt())); });
    };
    btnExport_ = new TfwButton("&Export", &Client());
    btnExport_->setObjectName("btnExport");
    btnExport_->setAutoDefault(true); // Enter presses it
    // period_ is read at the click, so the export gets the period shown then.
    connect(btnExport_, &QPushButton::clicked, this,
        [this] { Guarded([this] { RunFormatExport({.group = kSavingsGroup, .subgroup = kSavingsSubgroup, .period = period_}); }); });
    bar.Add(*btnExport_);
    bar.Finish();
}

// period_ starts at 0, so the first real period gets through: with 0 stored, a call with 57 stores
// 57 and reads; a second call with 57 returns at once.
void TfrmPodnikSpor::ShowPeriod(int period)
{
    if (std::exchange(period_, period) == period) return;
    deposits_->GetDataSet().SetMacro("obdId", QString::number(period));
    ReadDeposits();
}

void TfrmPodnikSpor::ReadDeposits()
{
    const CursorGuard busy(CursorKind::Hourglass);
    deposits_->Refresh();
    btnExport_->setEnabled(!deposits_->IsEmpty());
}

void TfrmPodnikSpor::FormClosing()
{
    deposits_->Close();
}

// The deposits are read directly, because ShowPeriod would skip a period that hasn't changed
// although its rows have.
void TfrmPodnikSpor::ActionNotify(const QString& name, const std::any&)
{
    if (name == kMonthCalculated || name == kMonthChanged) {
        FollowUsedPeriods(*cboObdobi_, newestPeriod_);
        ReadDeposits();
    }
    if (name == kDefineExports) OpenUserExportDefinitions(kSavingsGroup, kSavingsSubgroup);
}

void TfrmPodnikSpor::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    for (const char* name : {"actNew", "actSave", "actCancel", "actDelete", "actTreeState"}) ToolBar().GetAction(name).SetVisible(false);
    OfferUserExportDefinitions(ToolBar(), true, true);
}

// Marks a deposit whose evidence number differs from the job number, in just these two columns.
// Both are compared as trimmed text: "1042 " and "1042" match and get no style, an empty evidence
// number beside 1042 turns both cells red. The record serves as the row number in the data set,
// hence the check of its range and of a data set that is closed.
const TfwStyle* TfrmPodnikSpor::StyleOf(int record, const TfwGridColumn* column) const
{
    if (!column || (column->FieldName() != kJobNumber && column->FieldName() != kEvidence)) return nullptr;
    const DataSet& rows = deposits_->GetDataSet();
    if (!rows.Active() || record < 0 || record >= rows.RecordCount()) return nullptr;
    const auto text = [&](const char* field) { return rows.ValueAt(record, rows.FieldByName(field).Index()).ToText().trimmed(); };
    return text(kJobNumber) == text(kEvidence) ? nullptr : &kOtherNumber;
}
