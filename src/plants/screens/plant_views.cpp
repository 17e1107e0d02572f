/*
 * Fills in the steps of the pay item window that depend on where the data comes from: which months
 * and codes are offered, which SQL reads items and employments, and which columns are shown,
 * summed or hidden. The queries for months and codes serve twice, first to tell whether there is
 * anything to choose from and then to fill the dialog.
 */
#include "plants/screens/plant_views.h"
#include "controls/grid.h"
#include "core/query_rows.h"
#include "payroll/screens/select_periods.h"
#include "plants/plant_pay_items.h"

namespace {

constexpr char kSum[] = "### ### ### ##0.##", kCount[] = "0.00";
// These names are shared by the column table, the sums and the hiding of debts, which have to
// agree on them.
constexpr char kPaid[] = "vpaPen", kDebt[] = "vpaDluh", kDebtLeft[] = "DluhPo";

constexpr GridColumn kPlantItemColumns[] = {
    {"Obdobi", "Období", 64, "Parametry"},
    {"gzzCislo", "Závod", 48, "Parametry"},
    {"gzzNazev", "Název závodu", 120, "Parametry"},
    {"mdkodKod", "Kód MS", 55, "Parametry"},
    {"KodNazev", "Mzdová složka", 190, "Parametry"},
    {"vkdCisPrac", "číslo", 55, "Zaměstnanec"},
    {"kdoInternalName", "jméno", 160, "Zaměstnanec"},
    {"vpaHod", "Hodiny", 64, "Hodnoty výplatní pásky", kCount},
    {"vpaDny", "PD", 48, "Hodnoty výplatní pásky", kCount},
    {"vpaDnyKd", "KD", 48, "Hodnoty výplatní pásky", kCount},
    {kPaid, "Kč", 90, "Hodnoty výplatní pásky", kSum},
    {"vpaPenRuc", "z toho ručně", 85, "Hodnoty výplatní pásky", kSum},
    {kDebt, "Dluh", 85, "Hodnoty výplatní pásky", kSum},
    {kDebtLeft, "DluhPo", 85, "Hodnoty výplatní pásky", kSum},
    {"vkdDatVZPV", "vznik PPV", 80, "Evidenční údaje"},
    {"vkdDatKonPV", "ukončení PPV", 85, "Evidenční údaje"},
    {"DruhPPV", "Druh PPV", 140, "Evidenční údaje"},
    {"DobaPPV", "Sjednaná doba", 120, "Evidenční údaje"},
    {"SkupPrac", "Skupina", 110, "Evidenční údaje"},
    {"Kateg", "Kategorie", 130, "Evidenční údaje"},
};

}

// Both queries must give at least one row; months without codes, or codes without months, would
// leave the dialog with one empty list.
bool TfrmPZVpaVyber::HasMonths() const { return QueryRows(kPlantPeriodsSQL).Count() > 0 && QueryRows(kPlantCodesSQL).Count() > 0; }

std::span<const GridColumn> TfrmPZVpaVyber::GetColumns() const { return kPlantItemColumns; }

std::vector<const char*> TfrmPZVpaVyber::GetSummedColumns() const { return {kPaid, kDebt, kDebtLeft}; }

void TfrmPZVpaVyber::OfferMonthsAndCodes(TfrmVpaVyberPar& dialog) const
{
    for (QueryRows period(kPlantPeriodsSQL); period.Next();) dialog.AddPeriod(period.Int("obdId"), period.Text("Obdobi"));
    for (QueryRows code(kPlantCodesSQL); code.Next();) dialog.AddCode(code.Int("mdkodId"), code.Text("mdkodKod"), code.Text("KodNazev"));
}

QString TfrmPZVpaVyber::GetItemsSQL(const PayItemChoice& choice) const { return PlantItemsSQL(choice); }

QString TfrmPZVpaVyber::GetEmploymentsSQL(const PayItemChoice& choice) const { return PlantEmploymentsSQL(choice); }

// The two debt columns appear or vanish together, depending on whether HaveDebts finds a debt
// among the chosen codes. Both are looked up by name, so they have to stay in kPlantItemColumns.
void TfrmPZVpaVyber::FitColumns(const QString& codes)
{
    const bool haveDebts = HaveDebts(codes);
    for (const char* const column : {kDebt, kDebtLeft}) View().GetColumnByFieldName(column)->SetVisible(haveDebts);
}
