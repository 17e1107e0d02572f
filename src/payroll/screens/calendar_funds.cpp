/*
 * Keeps the planned yearly funds of work calendars in an editable grid, next to a read-only grid
 * that sums the calendars' months by quarter and year. The stored funds come from pkfPlanFond; the
 * sums are counted in memory by CountQuarters, on each Refresh. PlanSelected turns chosen rows of
 * sums into stored funds through PlanFund, asking before it overwrites. Make has to come before
 * Refresh, as it creates the data sets and grids that Refresh fills.
 */
#include "payroll/screens/calendar_funds.h"
#include "controls/grid.h"
#include "controls/lookup_edit.h"
#include "core/db.h"
#include "forms/screen_controls.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/work_calendars.h"

namespace {

constexpr int kMonthsOfQuarter = 3, kQuarters = 4;

constexpr GridColumn kFundColumns[] = {
    {"KalendarLook", "Kalendář", 190, "", nullptr, "TfwLookupComboBoxProperties"},
    {"RokLook", "Rok", 50, "", nullptr, "TfwLookupComboBoxProperties"},
    {"pkfQ1FondPd", "Fond PD", 58, "1. čtvrtletí", kAmount},
    {"pkfQ1FondSv", "Fond PD+SV", 90, "1. čtvrtletí", kAmount},
    {"pkfQ2FondPd", "Fond PD", 58, "2. čtvrtletí", kAmount},
    {"pkfQ2FondSv", "Fond PD+SV", 90, "2. čtvrtletí", kAmount},
    {"pkfQ3FondPd", "Fond PD", 58, "3. čtvrtletí", kAmount},
    {"pkfQ3FondSv", "Fond PD+SV", 90, "3. čtvrtletí", kAmount},
    {"pkfQ4FondPd", "Fond PD", 58, "4. čtvrtletí", kAmount},
    {"pkfQ4FondSv", "Fond PD+SV", 90, "4. čtvrtletí", kAmount},
    {"FondRokPd", "Fond PD", 58, "Rok", kAmount},
    {"FondRokSv", "Fond PD+SV", 90, "Rok", kAmount},
    {"pkfWhoCreated", "Kdo", 90, "Založeno"},
    {"pkfWhenCreated", "Kdy", 110, "Založeno"},
    {"pkfWhoUpdated", "Kdo", 90, "Změněno"},
    {"pkfWhenUpdated", "Kdy", 110, "Změněno"},
};

// How many of a calendar's months, days and hours are in a quarter, and in part 4, the year
constexpr GridColumn kQuarterColumns[] = {{"Kalendar", "Kalendář", 190}, {"rokId", "Rok", 42}};
// The counts of a row start at this index, so it must equal the number of fields defined before
// them in MakeQuarters.
constexpr size_t kOwnFields = 3; // before them
// This is the field "Mes%1" for part 4, the whole year.
constexpr char kMonthsInYear[] = "Mes4";
struct QuarterCount {
    const char *field, *caption; // "%1": the part
    int width;
};
// The order here gives the positions in a row, and the array in CountQuarters must follow it. A
// count added to one has to be added to the other.
constexpr QuarterCount kQuarterCounts[] = {{"Mes%1", "Měs", 32}, {"PD%1", "PD", 32}, {"SV%1", "SV", 32}, {"KD%1", "KD", 36},
    {"FondPd%1", "Fond PD", 58}, {"FondSv%1", "Fond PD+SV", 90}};

const TfwStyle kGreyRow{.Color = {}, .TextColor = QColor(Qt::gray), .Bold = {}};

}

void CalendarFunds::Make(QWidget& parent)
{
    MakeFunds(parent);
    MakeQuarters(parent);
}

void CalendarFunds::Refresh()
{
    funds_.stored->Refresh();
    CountQuarters();
}

void CalendarFunds::Close()
{
    // Close may be called before Make, when there is no data set yet.
    if (funds_.stored) funds_.stored->Close();
}

void CalendarFunds::MakeFunds(QWidget& parent)
{
    funds_.stored = std::make_unique<TfwDataSet>("SELECT * FROM pkfPlanFond ORDER BY pkf_rokId DESC, pkf_pkaId",
        TfwDataSetOptions{.table = "pkfPlanFond", .keyField = "pkf_pkaId;pkf_rokId"});
    SharedLists& lists = ShdGlob().Lists();
    funds_.stored->AddLookup("KalendarLook", "pkf_pkaId", "pkaTPKNazev", lists.Get("calendars").GetDataSet());
    funds_.stored->AddLookup("RokLook", "pkf_rokId", "rokId", lists.Get("years").GetDataSet());
    funds_.stored->AddField(FieldType::Float, "FondRokPd");
    funds_.stored->AddField(FieldType::Float, "FondRokSv");
    funds_.stored->SetAutoCreateUpdateUser("pkfWhenCreated", "pkfWhoCreated", "pkfWhoUpdated", "pkfWhenUpdated");
    // Calendar and year together are the key, so neither may be empty. The hook refuses the post
    // and leaves the reason in Refusal.
    funds_.stored->BeforePostHook = [this](DataSet& fund) {
        if (!fund.Value("pkf_pkaId").IsNull() && !fund.Value("pkf_rokId").IsNull()) return true;
        funds_.Rows().Refusal = QStringLiteral("Položka \"Číslo a název kalendáře\" a \"Rok\" musí být vyplněna!");
        return false;
    };
    // The yearly funds are calculated fields, not stored ones: FondRokPd is the sum of pkfQ1FondPd
    // to pkfQ4FondPd, and FondRokSv is made alike.
    funds_.Rows().OnCalcFields = [](DataSet& fund) {
        for (const char* kind : {"Pd", "Sv"}) {
            double year = 0;
            for (int quarter = 1; quarter <= kQuarters; ++quarter)
                year += fund.Value(QStringLiteral("pkfQ%1Fond%2").arg(quarter).arg(kind)).ToDouble();
            fund.SetValue(QString("FondRok") + kind, year);
        }
    };
    funds_.MakeGrid(parent, "PlanFond");
    TfwGridView& view = funds_.View();
    AddGridColumns(view, kFundColumns);
    for (const auto& [column, list, key] : {std::tuple("KalendarLook", "calendars", "pkaId"), {"RokLook", "years", "rokId"}}) {
        auto& settings = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName(column)->GetProperties());
        settings.ListSource = QPointer<DataSource>(lists.Source(list));
        settings.KeyFieldNames = key;
        settings.ListFieldNames = funds_.Rows().FieldByName(column).ResultField;
    }
    // The sums are calculated and the other four are filled by the data set, so the user can't
    // type into them.
    for (const char* field : {"FondRokPd", "FondRokSv", "pkfWhoCreated", "pkfWhenCreated", "pkfWhoUpdated", "pkfWhenUpdated"})
        view.GetColumnByFieldName(field)->Options.Editing = false;
}

void CalendarFunds::MakeQuarters(QWidget& parent)
{
    std::vector<FieldDef> fields{{"pkaId", FieldType::Integer}, {"rokId", FieldType::Integer}, {"Kalendar", FieldType::String, 130}};
    // Parts 0 to 3 are the quarters and part 4 is the year, hence the <= in this loop and in the
    // one that makes the columns.
    for (int part = 0; part <= kQuarters; ++part)
        for (const QuarterCount& count : kQuarterCounts) fields.push_back({QString(count.field).arg(part), FieldType::Float});
    counted_.Define(std::move(fields));
    quarters_.MakeGrid(parent, counted_, "KvartalyPocty");
    TfwGridView& view = quarters_.View();
    view.OptionsData.Editing = false;
    view.OptionsSelection.MultiSelect = true;
    AddGridColumns(view, kQuarterColumns);
    for (int part = 0; part <= kQuarters; ++part) {
        view.Bands.Add().Caption = part < kQuarters ? QStringLiteral("%1. čtvrtletí").arg(part + 1) : QStringLiteral("Rok");
        for (const QuarterCount& count : kQuarterCounts) {
            TfwGridColumn& item = view.CreateColumn(QString(count.field).arg(part));
            item.Caption = count.caption;
            item.Width = count.width;
            item.SetBandIndex(view.Bands.Count() - 1);
            item.SetPropertiesClass("TfwNumberEditProperties");
            item.GetProperties().Find("DisplayFormat")->Set(kAmount);
        }
    }
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) {
        const DataSet& rows = counted_;
        // A row is grey when its year doesn't have all its months. A record number outside the
        // data gets the normal style, because there is no value to read for it.
        const bool isWhole = record < 0 || record >= rows.RecordCount()
            || rows.ValueAt(record, rows.FieldByName(kMonthsInYear).Index()).ToInt() == kMonthsOfYear;
        return isWhole ? nullptr : &kGreyRow;
    };
}

// Builds a row for each calendar and year from the calendar's months, adding up as it reads. A new
// row is begun when calendar or year differs from the last row, so it depends on the query's
// order.
void CalendarFunds::CountQuarters()
{
    const auto months = GetDB().CreateDS("SELECT pkb.*, CONVERT(VARCHAR, pkaTPK)+' - '+pkaNazev AS Kalendar FROM pkbPracRozvrh pkb INNER "
                                         "JOIN pkaPracKal ON pkaId=pkb_pkaId ORDER BY pkaTPK, pkb_obdId");
    months->Open();
    std::vector<std::vector<Variant>> rows;
    for (bool more = months->First(); more && !months->Eof(); more = months->Next()) {
        const Variant pkaId = months->Value("pkb_pkaId");
        // Period 202405 gives year 2024 and quarter (5 - 1) / 3 = 1, the second one, as quarters
        // count from 0.
        const int obdId = int(months->Value("pkb_obdId").ToInt()), year = obdId / 100, quarter = (obdId % 100 - 1) / kMonthsOfQuarter;
        if (rows.empty() || rows.back()[0] != pkaId || rows.back()[1].ToInt() != year) {
            rows.push_back({pkaId, year, months->Value("Kalendar")});
            // With 3 own fields and 5 parts of 6 counts, a row has 33 values. The counts start at
            // 0.0 so that the months can be added to them.
            rows.back().resize(kOwnFields + (kQuarters + 1) * std::size(kQuarterCounts), 0.0);
        }
        const CalendarMonthSums sums = SumCalendarMonth(*months);
        const double counts[] = {
            1, double(sums.workingDays), double(sums.holidays), months->Value("pkbPocKd").ToDouble(), sums.fundPd, sums.fundSv};
        // Each month is added twice, to its quarter and to the year.
        for (const int part : {quarter, kQuarters})
            for (size_t i = 0; i < std::size(counts); ++i) {
                // The fund PD (i = 4) of the second quarter (part 1) is at 3 + 1 * 6 + 4 = 13,
                // where the field FondPd1 is defined.
                Variant& total = rows.back()[kOwnFields + size_t(part) * std::size(counts) + i];
                total = total.ToDouble() + counts[i];
            }
    }
    counted_.EmptyTable();
    for (std::vector<Variant>& row : rows) counted_.AppendRow(std::move(row));
    // On a repeated count the table is open already and just has to show its new rows.
    if (counted_.Active())
        counted_.Resync();
    else
        counted_.Open();
}

void CalendarFunds::PlanSelected()
{
    std::vector<int> records = quarters_.View().DataController.SelectedRecords();
    // With nothing selected, the current row is planned. RecNo counts from 1 and records from 0.
    if (records.empty() && !counted_.IsEmpty()) records.push_back(counted_.RecNo() - 1);
    // Holds an answer "to all" across the records, so that the question isn't repeated for the
    // rest.
    DialogResult forAll = DialogResult::None;
    for (const int record : records)
        if (!PlanFund(record, forAll)) return;
}

// Returns true to go on with the next record, even if this one was skipped, and false to stop the
// whole run.
bool CalendarFunds::PlanFund(int record, DialogResult& forAll)
{
    const auto value = [&](const char* field) { return counted_.ValueAt(record, counted_.FieldByName(field).Index()); };
    const Variant pkaId = value("pkaId"), year = value("rokId");
    std::array<QuarterFund, kQuarters> planned;
    // A year with too few months isn't summed at all. The user is warned and the other records go
    // on.
    if (value(kMonthsInYear).ToInt() != kMonthsOfYear || !SumPlannedFund(int(pkaId.ToInt()), int(year.ToInt()), planned)) {
        FwMessageDlg(
            QStringLiteral("Nelze založit roční fond pro neúplný kalendář (%1)").arg(value("Kalendar").ToText()), DialogType::Warning);
        return true;
    }
    IfwDEO& funds = funds_.Rows();
    // Locate also moves to the row found, which is the one that Edit changes below.
    const bool exists = funds.Locate("pkf_pkaId;pkf_rokId", {pkaId, year});
    if (exists && forAll == DialogResult::None) {
        const DialogResult answer = FwMessageDlgOpt(QStringLiteral("Plánovaný fond pro kalendář \"%1\" a rok %2 je již založen ! Přepsat?")
                                                        .arg(value("Kalendar").ToText())
                                                        .arg(year.ToInt()),
            DialogType::Confirmation, mbYes | mbNo | mbAbort | mbNoToAll | mbYesToAll, -1, kFocusNo);
        // No skips this record and Yes overwrites it, and the next existing fund brings the
        // question again. The answers "to all" are remembered, and anything else, such as Abort,
        // ends the run.
        if (answer == DialogResult::No) return true;
        if (answer == DialogResult::NoToAll || answer == DialogResult::YesToAll)
            forAll = answer;
        else if (answer != DialogResult::Yes)
            return false;
    }
    // This also skips the record for which "No to all" has just been answered. Funds that don't
    // exist yet are still added after it.
    if (exists && forAll == DialogResult::NoToAll) return true;
    try {
        if (!(exists ? funds.Edit() : funds.Append())) return false;
        funds.SetValue("pkf_pkaId", pkaId);
        funds.SetValue("pkf_rokId", year);
        for (int quarter = 0; quarter < kQuarters; ++quarter) {
            funds.SetValue(QStringLiteral("pkfQ%1FondPd").arg(quarter + 1), planned[size_t(quarter)].fundPd);
            funds.SetValue(QStringLiteral("pkfQ%1FondSv").arg(quarter + 1), planned[size_t(quarter)].fundSv);
        }
        return funds.Post();
    } catch (...) {
        // The half-filled row is dropped before the error goes on to the caller, so the data set
        // isn't left in editing.
        funds.Cancel();
        throw;
    }
}

bool CalendarFunds::CanPlan() const
{
    // Judges the current row alone. Other selected rows may have an incomplete year, which
    // PlanFund reports one by one.
    return counted_.Active() && !counted_.IsEmpty() && counted_.Value(kMonthsInYear).ToInt() == kMonthsOfYear;
}
