/*
 * Window for working calendars, on three pages: calendars with their months, yearly funds with
 * counts by quarter, and a read-only overview of all months. Each list joins a grid to a stored
 * data set or, for the quarters, to a table counted in memory. InitForm makes the lists first, as
 * the layout and toolbars need their grids. The months shown follow the selected calendar and the
 * range from_ to to_. Saving or deleting a calendar leads to CalendarSaved, which refreshes what
 * depends on it. Months before the current period are closed to editing.
 */
#include "payroll/core/calendars.h"
#include "base/formats.h"
#include "controls/button.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/lookup_edit.h"
#include "controls/mask_edit.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "core/pump.h"
#include "payroll/core/calendar_build.h"
#include "payroll/core/lookups.h"
#include "payroll/core/period_range.h"
#include "payroll/core/screen_controls.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QVBoxLayout>

namespace {

constexpr int kDays = 31, kShortestMonth = 28, kDayWidth = 34, kWideDay = 42, kMonthsOfYear = 12, kMonthsOfQuarter = 3, kQuarters = 4;

// MaxObdobi is the last month with a wage sheet on the calendar. The outer join keeps calendars
// that no sheet uses, with an empty value.
constexpr char kCalendarsSQL[] =
    "SELECT pka.*, MaxObdobi, CONVERT(VARCHAR, pkaTPK)+' - '+pkaNazev AS pkaTPKNazev, pkaNazev+' ('+CONVERT(VARCHAR, pkaTPK)+')' AS "
    "pkaNazevTPK FROM pkaPracKal pka LEFT JOIN (SELECT vkdTpk_pkaId, MAX(vkd_obdId) AS MaxObdobi FROM vkdMzdList WHERE vkdTpk_pkaId > 0 "
    "GROUP BY vkdTpk_pkaId) t ON pkaId=vkdTpk_pkaId ORDER BY pkaTPK";
// OD and DO are replaced by from_ and to_ through SetMacros, both ends included, so they must be
// set before the query is opened.
constexpr char kMonthsSQL[] =
    "SELECT pkb.*, Rok, Obdobi FROM pkbPracRozvrh pkb, (SELECT obdId, obd_rokId AS Rok, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM "
    "cisObdobi) obd WHERE pkb_obdId BETWEEN #OD# AND #DO# AND pkb_obdId=obdId ORDER BY pkb_obdId";
// Used: by anybody now or in a period's snapshot; in that month: on its wage sheets, or now while it is the current one.
constexpr char kOverviewSQL[] =
    "SELECT pkb.*, pkaTPK, pkaNazev, dbo.acfGetObdText(pkb_obdId, 'RRRR/MM') AS Obdobi, CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM "
    "kdaPracPom WHERE kda_pkaId=pkaId) OR EXISTS (SELECT * FROM zkdaPracPom WHERE kda_pkaId=pkaId) THEN 1 ELSE 0 END) AS Pouzit, "
    "CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM vkdMzdList WHERE vkdTPK_pkaId=pkaId AND vkd_obdId=pkb_obdId) OR (obdAktualni=1 AND "
    "EXISTS "
    "(SELECT * FROM kdaPracPom WHERE kda_pkaId=pkaId)) THEN 1 ELSE 0 END) AS PouzitMes FROM pkbPracRozvrh pkb INNER JOIN pkaPracKal ON "
    "pkaId=pkb_pkaId LEFT JOIN cisObdobi ON obdId=pkb_obdId ORDER BY pkaTPK, pkb_obdId";

// These captions also serve as keys: ShowShifts finds the bands to show or hide by comparing their
// captions with them.
constexpr char kShifts[] = "Délka směny", kWeek[] = "Hodiny v týdnu", kDaysBand[] = "Dny", kCounts[] = "Celkem";
// The third part of the format is for zero and holds a blank, so empty counts do not clutter the
// grid.
constexpr char kHours[] = ",0.##;-,0.##; ";
// Fields starting with pkaSmena or pkaHod get the editor of hours by that prefix in MakeCalendars;
// a new column named so gets it too.
constexpr GridColumn kCalendarColumns[] = {
    {"pkaTPK", "Číslo", 55},
    {"pkaNazev", "Název", 190},
    {"pkaZakladni", "Zakladní", 62, "", nullptr, "TfwCheckBoxProperties"},
    {"MaxObdobi", "Použito do", 78},
    {"pkaSmena1", "1.", 45, kShifts},
    {"pkaSmena2", "2.", 45, kShifts},
    {"pkaSmena3", "3.", 45, kShifts},
    {"pkaSmena4", "4.", 45, kShifts},
    {"PrumPd", "průměr", 56, kShifts, kHours},
    {"pkaHod_po", "po", 42, kWeek},
    {"pkaHod_ut", "út", 42, kWeek},
    {"pkaHod_st", "st", 42, kWeek},
    {"pkaHod_ct", "čt", 42, kWeek},
    {"pkaHod_pa", "pá", 42, kWeek},
    {"pkaHod_so", "so", 42, kWeek},
    {"pkaHod_ne", "ne", 42, kWeek},
    {"pkaZkracPD", "ZPÚ", 42, "Zkrácený úvazek", nullptr, "TfwCheckBoxProperties"},
    {"ZakonnyLook", "Zákonný úvazek podle kalendáře", 215, "Zkrácený úvazek", nullptr, "TfwLookupComboBoxProperties"},
};
// As with the calendars, the prefix decides: every field starting with pkb gets the editor of
// hours.
constexpr GridColumn kMonthColumns[] = {
    {"Obdobi", "Období", 58},
    {"ZakonnyLook", "Zákonný úvazek podle kalendáře", 170, "", nullptr, "TfwLookupComboBoxProperties"},
    {"pkbSmena1", "1.", 45, kShifts},
    {"pkbSmena2", "2.", 45, kShifts},
    {"pkbSmena3", "3.", 45, kShifts},
    {"pkbSmena4", "4.", 45, kShifts},
    {"pkbHod_po", "po", 42, kWeek},
    {"pkbHod_ut", "út", 42, kWeek},
    {"pkbHod_st", "st", 42, kWeek},
    {"pkbHod_ct", "čt", 42, kWeek},
    {"pkbHod_pa", "pá", 42, kWeek},
    {"pkbHod_so", "so", 42, kWeek},
    {"pkbHod_ne", "ne", 42, kWeek},
};
constexpr GridColumn kMonthCounts[] = {
    {"PocPd", "Pd", 26, kCounts},
    {"PocSv", "Sv", 26, kCounts},
    {"pkbPocKd", "Kd", 26, kCounts},
    {"Fond", "Fond", 52, kCounts, kHours},
};
constexpr GridColumn kOverviewColumns[] = {
    {"pkaTPK", "Číslo", 50, "Kalendář"},
    {"pkaNazev", "Název", 170, "Kalendář"},
    {"Pouzit", "Použit", 50, "Kalendář", nullptr, "TfwCheckBoxProperties"},
    {"Obdobi", "Období", 58, "Měsíc"},
    {"PouzitMes", "Použit", 50, "Měsíc", nullptr, "TfwCheckBoxProperties"},
};

// The two FondRok fields are not stored; MakeFunds adds them and sums them from the quarters.
constexpr GridColumn kFundColumns[] = {
    {"KalendarLook", "Kalendář", 190, "", nullptr, "TfwLookupComboBoxProperties"},
    {"RokLook", "Rok", 50, "", nullptr, "TfwLookupComboBoxProperties"},
    {"pkfQ1FondPd", "Fond PD", 58, "1. čtvrtletí", kHours},
    {"pkfQ1FondSv", "Fond PD+SV", 90, "1. čtvrtletí", kHours},
    {"pkfQ2FondPd", "Fond PD", 58, "2. čtvrtletí", kHours},
    {"pkfQ2FondSv", "Fond PD+SV", 90, "2. čtvrtletí", kHours},
    {"pkfQ3FondPd", "Fond PD", 58, "3. čtvrtletí", kHours},
    {"pkfQ3FondSv", "Fond PD+SV", 90, "3. čtvrtletí", kHours},
    {"pkfQ4FondPd", "Fond PD", 58, "4. čtvrtletí", kHours},
    {"pkfQ4FondSv", "Fond PD+SV", 90, "4. čtvrtletí", kHours},
    {"FondRokPd", "Fond PD", 58, "Rok", kHours},
    {"FondRokSv", "Fond PD+SV", 90, "Rok", kHours},
    {"pkfWhoCreated", "Kdo", 90, "Založeno"},
    {"pkfWhenCreated", "Kdy", 110, "Založeno"},
    {"pkfWhoUpdated", "Kdo", 90, "Změněno"},
    {"pkfWhenUpdated", "Kdy", 110, "Změněno"},
};

// How many of a calendar's months, days and hours are in a quarter, and in part 4, the year
constexpr GridColumn kQuarterColumns[] = {{"Kalendar", "Kalendář", 190}, {"rokId", "Rok", 42}};
constexpr size_t kOwnFields = 3; // before them
// Months counted in part 4, the year. Only a row with 12 here is whole, can be planned and is not
// greyed.
constexpr char kMonthsInYear[] = "Mes4";
struct QuarterCount {
    const char *field, *caption; // "%1": the part
    int width;
};
// The order is binding: CountQuarters fills its cells by position, so its counts array must list
// the same figures in the same sequence.
constexpr QuarterCount kQuarterCounts[] = {{"Mes%1", "Měs", 32}, {"PD%1", "PD", 32}, {"SV%1", "SV", 32}, {"KD%1", "KD", 36},
    {"FondPd%1", "Fond PD", 58}, {"FondSv%1", "Fond PD+SV", 90}};

// The past holiday borrows the colours of the two styles before it and therefore has to be
// declared after them.
const TfwStyle kHolidayDay{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}},
    kFreeDay{.Color = QColor(0xFF, 0xF4, 0xD0), .TextColor = {}, .Bold = {}},
    kPastMonth{.Color = QColor(0xE8, 0xE8, 0xE8), .TextColor = {}, .Bold = {}},
    kPastHoliday{.Color = kPastMonth.Color, .TextColor = kHolidayDay.TextColor, .Bold = {}},
    kGreyRow{.Color = {}, .TextColor = QColor(Qt::gray), .Bold = {}};

// The day number of a day column, so pkbD7 and pkbD07 both give 7. Other columns give 0, which
// callers take as "not a day".
int DayOfField(const QString& field) { return field.startsWith("pkbD") ? field.mid(4).toInt() : 0; }

// "V", "S" or hours. Shifts have hours only, and none is left blank.
class DayValueProperties final : public TfwMaskEditProperties {
public:
    // The set is held by reference and shared by the editors of the form: a length typed in one is
    // then known to the others, and the set must outlive them.
    DayValueProperties(std::set<double>& known, bool isShift)
        : known_(known)
        , isShift_(isShift)
    {
        Alignment = HorzAlign::Center;
    }
    QString DisplayText(const Variant& value, const ValueContext&) const override
    {
        if (value.IsNull() || (isShift_ && value.ToDouble() == 0)) return {};
        return DayValueText(value.ToDouble());
    }
    // Turns typed text into the stored number. Empty text and "V" both give a day off, "S" a
    // public holiday, which a shift refuses, and the rest is read as hours. A positive number
    // passes if it is already in use or IsDayLength accepts it; on refusal the value is left
    // untouched.
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext&) const override
    {
        double hours = kDayOff;
        if (text == "S")
            hours = kPublicHoliday;
        else if (!text.isEmpty() && text != "V" && !Formats::Current().ReadNumber(text, hours))
            hours = -1;
        const bool isOffered = hours >= 0 || (hours == kPublicHoliday && !isShift_);
        if (!isOffered || (hours > 0 && !known_.contains(hours) && !IsDayLength(hours))) {
            error = QStringLiteral("Mimo povolené zadání!!!");
            return false;
        }
        // Remembered at once, so that FitDays can take the new length into account.
        if (hours > 0) known_.insert(hours);
        value = hours;
        return true;
    }
    // Keeps digits, comma, S and V, in capitals and with a dot turned into a comma. The caret
    // steps back for each character dropped before it: "8x.5" with the caret at 4 becomes "8,5"
    // with the caret at 3.
    bool CheckTyping(QString& text, int& caret, int) const override
    {
        const QString typed = text.toUpper().replace('.', ',');
        const int before = caret;
        text.clear();
        for (int i = 0; i < typed.size(); ++i)
            if (typed[i].isDigit() || QStringLiteral(",SV").contains(typed[i]))
                text += typed[i];
            else if (i < before)
                --caret;
        return true;
    }

private:
    std::set<double>& known_;
    const bool isShift_;
};

// Beyond a month's end
class NoSuchDay final : public TfwMaskEditProperties {
public:
    // The stored value is ignored, so whatever a missing day holds is not shown.
    QString DisplayText(const Variant&, const ValueContext&) const override { return QStringLiteral("X"); }
};

// The two fields named are those of the calendar's own months and funds, which are deleted along
// with it and so do not count as use.
bool IsCalendarUsed(const Variant& pkaId) { return IsReferenced("pkaId", pkaId, {"pkb_pkaId", "pkf_pkaId"}); }

}

// Grids go first, while the data sets and sources they read still exist; left to the base class,
// they would be destroyed after the form's own members.
TfrmPracKal::~TfrmPracKal()
{
    for (List* list : {&calendars_, &months_, &funds_, &quarters_, &overview_}) {
        list->source.SetDataSet(nullptr);
        delete list->grid; // its columns read the lists
    }
    srcStatutory_.SetDataSet(nullptr);
}

// Making it

bool TfrmPracKal::InitForm(const TfwParams&)
{
    // Lengths already stored must be known before the editors are made, as they are accepted as
    // input and decide how wide the day columns are.
    for (const double value : DayValuesInUse()) dayValues_.insert(value);
    // January of the current year, so 2024 gives 202401. The upper end stays open until a range is
    // chosen.
    from_ = ShdGlob().CurrentPeriod().year * 100 + 1;
    to_ = kLastObdobi;
    // A list of its own for the statutory calendar. Both calendars and months look names up in it,
    // so it is opened before they are made.
    statutory_ = std::make_unique<TfwDataSet>(
        "SELECT pkaId, pkaNazev, pkaZkracPD FROM pkaPracKal ORDER BY pkaTPK", TfwDataSetOptions{.keyField = "pkaId", .editable = false});
    statutory_->Refresh();
    srcStatutory_.SetDataSet(&statutory_->GetDataSet());
    MakeCalendars();
    MakeMonths();
    MakeFunds();
    MakeQuarters();
    MakeOverview();
    // Sets widths in the months and in the overview, so both grids have to exist by now.
    FitDays();
    LayOut();
    RegisterGrids({calendars_.grid, months_.grid, funds_.grid, quarters_.grid, overview_.grid});
    months_.View().OptionsCustomize.ColumnSorting = false;
    for (List* list : {&quarters_, &overview_}) list->View().OptionsData.Editing = false;
    // Several years can be marked and planned in one go by PlanFunds.
    quarters_.View().OptionsSelection.MultiSelect = true;
    monthBar_->SetGrid(months_.grid);
    monthBar_->SetPageActionsVisible(true);
    quarterBar_->HideAllActions();
    quarterBar_->SetGrid(quarters_.grid);
    ShowShifts(false);
    return true;
}

// Joins a list to its grid and derives the object names from one stem: PracKal gives grdPracKal,
// dstPracKal and grdPracKalView. A stored data set must be assigned beforehand, otherwise the list
// is taken for a counted one.
void TfrmPracKal::MakeGrid(List& list, const char* name, const char* kind)
{
    list.grid = new TfwGrid(&Client());
    list.grid->setObjectName(QString("grd") + name);
    DataSet& rows = list.stored ? static_cast<DataSet&>(list.Rows()) : list.counted;
    rows.setObjectName(QString("dst") + name);
    list.source.SetDataSet(&rows);
    list.grid->AddView(kind, list.grid->objectName() + "View").DataController.SetDataSource(&list.source);
}

// Gives a column the editor of day values. A changed value may be longer than those before, so the
// widths are fitted again, through Later and not inside the editor's own event.
void TfrmPracKal::UseDayEditor(TfwGridView& view, const QString& field, bool isShift)
{
    auto editor = std::make_unique<DayValueProperties>(dayValues_, isShift);
    editor->OnEditValueChanged = [this](CustomEdit&) { Later(this, [this] { FitDays(); }); };
    view.GetColumnByFieldName(field)->SetRepositoryItem(new EditRepositoryItem(std::move(editor), &editors_));
}

// A whole month fits into the window unless somebody has shifts like 11,25.
void TfrmPracKal::FitDays()
{
    // Four characters still fit, as in 8,25; five, as in 11,25, need the wide column, and one such
    // value widens all days.
    constexpr int kShortText = 4;
    const bool isLong = std::ranges::any_of(dayValues_, [](double hours) { return DayValueText(hours).size() > kShortText; });
    const int width = isLong ? kWideDay : kDayWidth;
    // Stores the new width and compares it with the previous one; columns are touched only when
    // the needed width really changes.
    if (std::exchange(dayWidth_, width) == width) return; // users may have set their own
    for (const List* list : {&months_, &overview_})
        for (int day = 1; day <= kDays; ++day) list->View().GetColumnByFieldName(DayField(day))->Width = width;
}

void TfrmPracKal::MakeCalendars()
{
    calendars_.stored = std::make_unique<TfwDataSet>(kCalendarsSQL, TfwDataSetOptions{.table = "pkaPracKal", .keyField = "pkaId"});
    calendars_.stored->AddLookup("ZakonnyLook", "pkaParent_pkaId", "pkaNazev", statutory_->GetDataSet());
    calendars_.stored->AddField(FieldType::Float, "PrumPd");
    // Months and planned funds go before the calendar they belong to, so no orphans remain.
    calendars_.stored->AddSubDataSet(TfwDataSet::SubKind::BeforeDelete,
        "DELETE FROM pkbPracRozvrh WHERE pkb_pkaId=#pkaId# DELETE FROM pkfPlanFond WHERE pkf_pkaId=#pkaId#");
    calendars_.stored->BeforePostHook = [this](DataSet&) { return CheckCalendar(calendars_.Rows()); };
    IfwDEO& rows = calendars_.Rows();
    // The average counts only shifts with hours: 8, 8, 7,5 and an empty one give 23,5 / 3, about
    // 7,83. With no shift at all it is 0 and nothing is divided.
    rows.OnCalcFields = [](DataSet& calendar) {
        double sum = 0;
        int count = 0;
        for (const char* shift : {"pkaSmena1", "pkaSmena2", "pkaSmena3", "pkaSmena4"})
            if (const double hours = calendar.Value(shift).ToDouble(); hours > 0) sum += hours, ++count;
        calendar.SetValue("PrumPd", count > 0 ? sum / count : 0);
    };
    // The question is put before saving, and its answer waits in correctsMonths_ until AfterPost
    // acts on it.
    rows.AskBeforePost = [this](DataSet& calendar) { return AskAboutMonths(calendar); };
    // Checked here as well as in DeleteRecord, so a deletion that reaches the data set by another
    // way is stopped too.
    rows.BeforeDelete = [](DataSet& calendar) {
        if (IsCalendarUsed(calendar.Value("pkaId"))) throw Error(QString::fromUtf8(kIsReferenced));
        return true;
    };
    // Open months get the new parent only once the calendar itself is saved. The flag is not
    // cleared here, since CalendarSaved still needs it to know that the months must be read again.
    rows.AfterPost = [this](DataSet& calendar) {
        if (correctsMonths_) SetParentOfOpenMonths(calendar.Value("pkaId"), calendar.Value("pkaParent_pkaId"));
        Later(this, [this] { Guarded([this] { CalendarSaved(); }); });
    };
    rows.AfterDelete = [this](DataSet&) { Later(this, [this] { Guarded([this] { CalendarSaved(); }); }); };
    // Moving to another calendar changes the range caption, the column of the statutory calendar
    // and the toolbar.
    rows.AfterScroll = [this](DataSet&) { Later(this, [this] { FollowCalendar(); }); };

    MakeGrid(calendars_, "PracKal");
    TfwGridView& view = calendars_.View();
    AddGridColumns(view, kCalendarColumns);
    for (const GridColumn& column : kCalendarColumns)
        if (const QString field = column.field; field.startsWith("pkaSmena") || field.startsWith("pkaHod")) UseDayEditor(view, field, true);
    for (const char* field : {"MaxObdobi", "PrumPd"}) view.GetColumnByFieldName(field)->Options.Editing = false;
    // The cast is by reference and throws if the column has no lookup editor, so it depends on the
    // class named in kCalendarColumns.
    auto& parent = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName("ZakonnyLook")->GetProperties());
    parent.ListSource = QPointer<DataSource>(&srcStatutory_);
    parent.KeyFieldNames = QStringLiteral("pkaId");
    parent.ListFieldNames = QStringLiteral("pkaNazev");
    // A shortened calendar may refer only to one that is not shortened, and not to itself. For all
    // others the condition 1=0 leaves the offer empty.
    OfferOnlyValidRows(parent, [this] {
        const DataSet& calendar = calendars_.Rows();
        return calendar.Value("pkaZkracPD").ToBool()
            ? QStringLiteral("ISNULL(pkaZkracPD, 0)=0 AND pkaId<>%1").arg(calendar.Value("pkaId").ToInt())
            : QStringLiteral("1=0");
    });
}

// Adds the 31 day columns and the counts, the same for the months and the overview. It expects the
// grid with its leading columns to be there, because the days go into a new band behind them.
void TfrmPracKal::AddDays(List& months)
{
    months.stored->AddField(FieldType::Integer, "PocPd");
    months.stored->AddField(FieldType::Integer, "PocSv");
    months.stored->AddField(FieldType::Float, "Fond");
    // The counts are worked out from the days of each row and not stored, so an edited day changes
    // them without a query.
    months.Rows().OnCalcFields = [](DataSet& month) {
        const CalendarMonthSums sums = SumCalendarMonth(month);
        month.SetValue("PocPd", sums.workingDays);
        month.SetValue("PocSv", sums.holidays);
        month.SetValue("Fond", sums.fundSv);
    };
    TfwGridView& view = months.View();
    view.Bands.Add().Caption = QString::fromUtf8(kDaysBand);
    for (int day = 1; day <= kDays; ++day) {
        TfwGridColumn& item = view.CreateColumn(DayField(day));
        item.Caption = QString::number(day);
        item.Width = kDayWidth;
        // The band just added is the last one; the counts below open another, so the index is
        // taken while that still holds.
        item.SetBandIndex(view.Bands.Count() - 1);
        UseDayEditor(view, DayField(day), false);
    }
    AddGridColumns(view, kMonthCounts);
    // While the days scroll, the first band stays at the left and the counts, now last, at the
    // right.
    view.Bands.Items(0).FixedKind = FixedKind::Left;
    view.Bands.Items(view.Bands.Count() - 1).FixedKind = FixedKind::Right;
    for (const GridColumn& column : kMonthCounts) view.GetColumnByFieldName(column.field)->Options.Editing = false;

    // The handler keeps a reference to the list, so the list passed in must live as long as its
    // grid; both callers pass members of the form.
    view.Styles.OnGetContentStyle = [&months](TfwGridView&, int record, TfwGridColumn* column) -> const TfwStyle* {
        const DataSet& rows = months.Rows();
        // Called also for places without a record, and perhaps while the data are closed; neither
        // has a value to read.
        if (!column || record < 0 || !rows.Active() || record >= rows.RecordCount()) return nullptr;
        const auto value = [&](const QString& field) { return rows.ValueAt(record, rows.FieldByName(field).Index()); };
        const int day = DayOfField(column->FieldName());
        const Variant hours = day > 0 ? value(column->FieldName()) : Variant();
        const bool isPast = value("pkb_obdId").ToInt() < ShdGlob().CurrentPeriod().obdId;
        // Negative hours mark a public holiday. This is tested before the past, so holidays of
        // closed months stay red on grey; a day off in a closed month is plain grey like the rest.
        if (hours.ToDouble() < 0) return isPast ? &kPastHoliday : &kHolidayDay;
        if (isPast) return &kPastMonth;
        // An empty value is not a day off and gets no colour.
        return !hours.IsNull() && hours.ToDouble() == kDayOff ? &kFreeDay : nullptr;
    };
}

void TfrmPracKal::MakeMonths()
{
    months_.stored = std::make_unique<TfwDataSet>(kMonthsSQL, TfwDataSetOptions{.table = "pkbPracRozvrh", .keyField = "pkbId"});
    // Set before the first opening, as the query cannot run with its placeholders in it.
    months_.Rows().SetMacros(QStringLiteral("OD=%1;DO=%2").arg(from_).arg(to_));
    months_.stored->AddLookup("ZakonnyLook", "pkbParent_pkaId", "pkaNazev", statutory_->GetDataSet());
    months_.stored->BeforePostHook = [this](DataSet&) { return CheckCalendarMonth(months_.Rows()); };
    months_.stored->InsertForbidden = true; // months are built
    // Ties the months to the selected calendar by pkb_pkaId.
    months_.stored->SetMasterDataSet(calendars_.stored.get(), "pkb_pkaId");
    // Editing is refused by the data set itself; the cell handler below only keeps the user from
    // typing.
    months_.Rows().BeforeEdit = [this](DataSet&) { return IsOpenMonth(); };
    MakeGrid(months_, "PracRozvrh");
    TfwGridView& view = months_.View();
    AddGridColumns(view, kMonthColumns);
    AddDays(months_);
    for (const GridColumn& column : kMonthColumns)
        if (const QString field = column.field; field.startsWith("pkb")) UseDayEditor(view, field, true);
    for (const char* field : {"Obdobi", "ZakonnyLook"}) view.GetColumnByFieldName(field)->Options.Editing = false;
    // A cell is closed in a past month and beyond the end of a shorter one: with 30 days in the
    // month, day 31 is closed. Columns that are not days count as day 0 and never lie beyond.
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int) {
        const bool isBeyondMonth = DayOfField(cell.FieldName()) > months_.Rows().Value("pkbPocKd").ToInt();
        return !IsOpenMonth() || isBeyondMonth ? CellUse::Closed : CellUse::Typed;
    };
}

void TfrmPracKal::MakeFunds()
{
    // A fund has no number of its own; calendar and year together are its key, hence the check
    // before saving that both are filled.
    funds_.stored = std::make_unique<TfwDataSet>("SELECT * FROM pkfPlanFond ORDER BY pkf_rokId DESC, pkf_pkaId",
        TfwDataSetOptions{.table = "pkfPlanFond", .keyField = "pkf_pkaId;pkf_rokId"});
    SharedLists& lists = ShdGlob().Lists();
    funds_.stored->AddLookup("KalendarLook", "pkf_pkaId", "pkaTPKNazev", lists.Get("calendars").GetDataSet());
    funds_.stored->AddLookup("RokLook", "pkf_rokId", "rokId", lists.Get("years").GetDataSet());
    funds_.stored->AddField(FieldType::Float, "FondRokPd");
    funds_.stored->AddField(FieldType::Float, "FondRokSv");
    funds_.stored->SetAutoCreateUpdateUser("pkfWhenCreated", "pkfWhoCreated", "pkfWhoUpdated", "pkfWhenUpdated");
    funds_.stored->BeforePostHook = [this](DataSet& fund) {
        if (!fund.Value("pkf_pkaId").IsNull() && !fund.Value("pkf_rokId").IsNull()) return true;
        funds_.Rows().Refusal = QStringLiteral("Položka \"Číslo a název kalendáře\" a \"Rok\" musí být vyplněna!");
        return false;
    };
    // Adds up the four quarters for each kind, so pkfQ1FondPd to pkfQ4FondPd give FondRokPd.
    funds_.Rows().OnCalcFields = [](DataSet& fund) {
        for (const char* kind : {"Pd", "Sv"}) {
            double year = 0;
            for (int quarter = 1; quarter <= kQuarters; ++quarter)
                year += fund.Value(QStringLiteral("pkfQ%1Fond%2").arg(quarter).arg(kind)).ToDouble();
            fund.SetValue(QString("FondRok") + kind, year);
        }
    };
    MakeGrid(funds_, "PlanFond");
    TfwGridView& view = funds_.View();
    AddGridColumns(view, kFundColumns);
    // Each lookup column takes its list from the shared registers. The text shown is the result
    // field given to AddLookup above, so the fields must be added first.
    for (const auto& [column, list, key] : {std::tuple("KalendarLook", "calendars", "pkaId"), {"RokLook", "years", "rokId"}}) {
        auto& settings = dynamic_cast<LookupProperties&>(view.GetColumnByFieldName(column)->GetProperties());
        settings.ListSource = QPointer<DataSource>(lists.Source(list));
        settings.KeyFieldNames = key;
        settings.ListFieldNames = funds_.Rows().FieldByName(column).ResultField;
    }
    for (const char* field : {"FondRokPd", "FondRokSv", "pkfWhoCreated", "pkfWhenCreated", "pkfWhoUpdated", "pkfWhenUpdated"})
        view.GetColumnByFieldName(field)->Options.Editing = false;
}

void TfrmPracKal::MakeQuarters()
{
    std::vector<FieldDef> fields{{"pkaId", FieldType::Integer}, {"rokId", FieldType::Integer}, {"Kalendar", FieldType::String, 130}};
    // Parts 0 to 3 are the quarters and 4 the year. With six figures each this makes 30 fields,
    // Mes0 to FondSv4, behind the three that identify the row.
    for (int part = 0; part <= kQuarters; ++part)
        for (const QuarterCount& count : kQuarterCounts) fields.push_back({QString(count.field).arg(part), FieldType::Float});
    quarters_.counted.Define(std::move(fields));
    MakeGrid(quarters_, "KvartalyPocty");
    TfwGridView& view = quarters_.View();
    AddGridColumns(view, kQuarterColumns);
    for (int part = 0; part <= kQuarters; ++part) {
        view.Bands.Add().Caption = part < kQuarters ? QStringLiteral("%1. čtvrtletí").arg(part + 1) : QStringLiteral("Rok");
        for (const QuarterCount& count : kQuarterCounts) {
            TfwGridColumn& item = view.CreateColumn(QString(count.field).arg(part));
            item.Caption = count.caption;
            item.Width = count.width;
            item.SetBandIndex(view.Bands.Count() - 1);
            item.SetPropertiesClass("TfwNumberEditProperties");
            item.GetProperties().Find("DisplayFormat")->Set(",0.##;-,0.##; ");
        }
    }
    // Greys years whose calendar does not have all 12 months, as no fund can be planned from them.
    // Places without a record count as whole and keep the normal look.
    view.Styles.OnGetContentStyle = [this](TfwGridView&, int record, TfwGridColumn*) {
        const DataSet& rows = quarters_.counted;
        const bool isWhole = record < 0 || record >= rows.RecordCount()
            || rows.ValueAt(record, rows.FieldByName(kMonthsInYear).Index()).ToInt() == kMonthsOfYear;
        return isWhole ? nullptr : &kGreyRow;
    };
}

void TfrmPracKal::MakeOverview()
{
    overview_.stored = std::make_unique<TfwDataSet>(kOverviewSQL, TfwDataSetOptions{.keyField = "pkbId", .editable = false});
    // The rows are first read when the page is opened, but the columns are made now.
    overview_.stored->PrepareFields();
    MakeGrid(overview_, "Harmonogramy");
    TfwGridView& view = overview_.View();
    AddGridColumns(view, kOverviewColumns);
    AddDays(overview_);
    view.Bands.Items(1).FixedKind = FixedKind::Left; // the month stays beside its calendar
    // Only days 29 to 31 can be missing, so just these columns choose their editor by row. The
    // handler owns the editor for missing days through the shared pointer and gives out a plain
    // one; null leaves the column its usual editor.
    for (int day = kShortestMonth + 1; day <= kDays; ++day)
        view.GetColumnByFieldName(DayField(day))->OnGetProperties = [this, day, none = std::make_shared<NoSuchDay>()](
                                                                        TfwGridColumn&, int record) -> EditProperties* {
            const DataSet& rows = overview_.Rows();
            return day > rows.ValueAt(record, rows.FieldByName("pkbPocKd").Index()).ToInt() ? none.get() : nullptr;
        };
}

void TfrmPracKal::LayOut()
{
    pages_ = new TfwPageControl(&Client());
    pages_->setObjectName("pgcPracKal");
    const auto fill = [](QWidget& place) {
        auto* const rows = new QVBoxLayout(&place);
        rows->setContentsMargins(0, 0, 0, 0);
        return rows;
    };
    fill(Client())->addWidget(pages_);
    const auto add = [&](Page page, const char* name, const char* caption, QWidget* content) {
        auto* const sheet = sheets_[page] = new TfwTabSheet(pages_);
        sheet->setObjectName(name);
        sheet->SetCaption(QString::fromUtf8(caption));
        sheet->SetPageControl(pages_);
        fill(*sheet)->addWidget(content);
    };
    // Puts one grid above another with a movable divider. The lower grid shares its part with its
    // own toolbar, which is handed back through bar; share is the upper part in percent.
    const auto above = [&](TfwGrid& upper, TfwGrid& lower, IfwToolBar*& bar, int share) {
        auto* const split = new TfwSplitter(pages_);
        split->setOrientation(Qt::Vertical);
        auto* const part = new QWidget(split);
        fill(*part)->addWidget(&lower);
        bar = &AddToolBar(*part);
        split->insertWidget(0, &upper);
        split->setSizes({share, 100 - share});
        return split;
    };
    // Tabs are added in the order of the Page values, because PageChanged turns the tab index
    // straight into a Page.
    add(kCalendars, "tabDefinice", "Definice pracovních kalendářů", above(*calendars_.grid, *months_.grid, monthBar_, 40));
    add(kFunds, "tabPlanFond", "Plánovaný roční fond pracovní doby", above(*funds_.grid, *quarters_.grid, quarterBar_, 40));
    add(kOverview, "tabPrehled", "Úplný přehled harmonogramů", overview_.grid);

    range_ = new TfwButton(&Client());
    range_->setObjectName("btnObdobi");
    range_->setFocusPolicy(Qt::NoFocus);
    connect(range_, &QPushButton::clicked, this, [this] { Guarded([this] { ChooseRange(); }); });
    // The range button sits at the start of the months' toolbar, which exists only after the page
    // above is put together.
    monthBar_->InsertControl(*range_, 0);
    // Leaving a page with unsaved changes is possible only once they are settled.
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet&) { return CheckPendingChanges(true); };
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageChanged(); }); };
}

// Opening and closing

bool TfrmPracKal::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Data are opened only on the first call. A repeated one just moves to the calendar asked for
    // and keeps what the user has on screen.
    if (!repeated) {
        calendars_.Rows().Open();
        months_.Rows().Open();
        // A window called from another form shows only the calendars and their months.
        for (const Page page : {kFunds, kOverview}) sheets_[page]->SetTabVisible(!IsCalledForm());
        FollowCalendar();
    }
    if (const Variant key = params.GetValue("LocateID"); !key.IsNull()) calendars_.Rows().Locate("pkaId", {key});
    return true;
}

void TfrmPracKal::ApplyCalledFormState()
{
    TfwMDIForm::ApplyCalledFormState();
    // Closed in two places: the grid takes no typing and the source is read-only, so edits that
    // bypass the grid are stopped as well.
    for (List* list : {&calendars_, &months_}) {
        list->View().OptionsData.Editing = false;
        SetDataSourceReadOnly(list->source, true);
    }
    dynamic_cast<IfwToolBarSys&>(*monthBar_).SetReadOnly(true);
}

void TfrmPracKal::FormClosing()
{
    // Months close before the calendars that are their master. The quarters are missing here as
    // they have no stored data set.
    for (List* list : {&months_, &calendars_, &funds_, &overview_})
        if (list->stored) list->stored->Close();
}

void TfrmPracKal::PageChanged()
{
    const Page page = Page(pages_->currentIndex());
    // The quarters are counted again at each visit, since months may have been edited or built on
    // the first page.
    if (page == kFunds) {
        funds_.stored->Refresh();
        CountQuarters();
    }
    if (page == kOverview) overview_.stored->Refresh();
    ToolBar().SetActive(true);
    // The main toolbar serves the upper grid of the page; the lower ones have bars of their own.
    ToolBar().SetGrid((page == kCalendars ? calendars_ : page == kFunds ? funds_ : overview_).grid);
    UpdateToolbar();
}

// Calendars

bool TfrmPracKal::AskAboutMonths(DataSet& calendar)
{
    // Cleared first, as an earlier save may have failed after the answer was given.
    correctsMonths_ = false;
    // Only a shortened calendar has a parent; for the others any value left in the field is
    // treated as none.
    const Variant pkaId = calendar.Value("pkaId"),
                  parent = calendar.Value("pkaZkracPD").ToBool() ? calendar.Value("pkaParent_pkaId") : Variant();
    // Nothing to ask for a new calendar or an unchanged parent.
    if (calendar.State() == DataSetState::Insert || parent.ToInt() == calendar.FieldByName("pkaParent_pkaId").OldValue().ToInt())
        return true;
    if (CountMonthsOfOtherParent(pkaId, parent) == 0) return true;
    // Answering No refuses the whole save, so a calendar and its months are not left with
    // different parents.
    correctsMonths_ =
        FwMessageDlg(QStringLiteral("Změna vazby na zákonný úvazek. \r\nOpravit"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes;
    return correctsMonths_;
}

void TfrmPracKal::CalendarSaved()
{
    ShdGlob().Lists().Refresh("calendars");
    statutory_->Refresh();
    // Reads and clears the flag in one step, so the months are read again only after the save that
    // changed them. This also runs after a deletion, when the flag is normally off.
    if (std::exchange(correctsMonths_, false)) ReadMonths();
    FollowCalendar();
}

void TfrmPracKal::FollowCalendar()
{
    // Arrives through Later, so the lists may have been closed in the meantime.
    if (!calendars_.Rows().Active() || !months_.Rows().Active()) return;
    const DataSet& months = months_.Rows();
    const auto periodAt = [&](int record) { return months.ValueAt(record, months.FieldByName("pkb_obdId").Index()).ToInt(); };
    // Takes the first and last record as the range, which holds because the query sorts by period.
    range_->setText(months.IsEmpty() ? QStringLiteral("Období")
                                     : QStringLiteral("Období %1 - %2").arg(periodAt(0)).arg(periodAt(months.RecordCount() - 1)));
    // The statutory calendar means something only for a shortened one.
    months_.View().GetColumnByFieldName("ZakonnyLook")->SetVisible(calendars_.Rows().Value("pkaZkracPD").ToBool());
    UpdateToolbar();
}

// Months

void TfrmPracKal::ShowShifts(bool shifts)
{
    // Shifts and week hours are shown together and the days instead of them; bands with other
    // captions, such as the counts, stay as they are.
    TfwGridBands& bands = months_.View().Bands;
    for (int i = 0; i < bands.Count(); ++i) {
        const QString caption = bands.Items(i).Caption();
        if (caption == QString::fromUtf8(kShifts) || caption == QString::fromUtf8(kWeek)) bands.Items(i).Visible = shifts;
        if (caption == QString::fromUtf8(kDaysBand)) bands.Items(i).Visible = !shifts;
    }
    showsShifts_ = shifts;
}

void TfrmPracKal::SwitchPage(int page)
{
    // Page 0 is the days, any other the shifts. If pending changes hold the user back, the view
    // stays, and the update below sets the page buttons back to what is really shown.
    if (CheckPendingChanges(true)) ShowShifts(page != 0);
    UpdateToolbar();
}

void TfrmPracKal::ReadMonths()
{
    // The new range has to be in the query before it is opened.
    months_.Rows().SetMacros(QStringLiteral("OD=%1;DO=%2").arg(from_).arg(to_));
    months_.Rows().Open();
    FollowCalendar();
}

void TfrmPracKal::ChooseRange()
{
    const SqlResult found = GetDB().Run(
        "SELECT MIN(pkb_obdId), MAX(pkb_obdId) FROM pkbPracRozvrh WHERE pkb_pkaId=@id", {{"id", calendars_.Rows().Value("pkaId")}});
    const ResultSet& months = found.sets.at(0);
    // The query gives one row even for a calendar without months, but with empty values; there is
    // then no range to choose.
    if (months.At(0, 0).IsNull() || !CheckPendingChanges(true)) return;
    // The current range is cut to what the calendar has: 202401 and an open end against 202301 to
    // 202412 offer 202401 to 202412. Local copies are used so that cancelling leaves from_ and to_
    // unchanged.
    int from = std::max(from_, int(months.At(0, 0).ToInt())), to = std::min(to_, int(months.At(0, 1).ToInt()));
    if (!AskPeriodRange(int(months.At(0, 0).ToInt()), int(months.At(0, 1).ToInt()), from, to)) return;
    from_ = from;
    to_ = to;
    ReadMonths();
}

// Open means the current period or a later one; without a selected month the answer is no.
bool TfrmPracKal::IsOpenMonth() const { return HasMonth() && months_.Rows().Value("pkb_obdId").ToInt() >= ShdGlob().CurrentPeriod().obdId; }

void TfrmPracKal::BuildMonths()
{
    if (!CheckPendingChanges(true) || calendars_.Rows().IsEmpty()) return;
    const PayrollPeriod& current = ShdGlob().CurrentPeriod();
    // The first proposal runs from the start of the current period to 31 December of its year.
    CalendarBuild build{.pkaId = int(calendars_.Rows().Value("pkaId").ToInt()),
        .from = current.from,
        .to = QDate(current.year, kMonthsOfYear, kDays),
        .sequence = {}};
    // On an open month only that month is proposed. 202404 splits into 2024 and 4, so it runs from
    // 1 April, and a month forward less a day gives 30 April whatever the month's length.
    if (IsOpenMonth()) {
        const int obdId = int(months_.Rows().Value("pkb_obdId").ToInt());
        build.from = QDate(obdId / 100, obdId % 100, 1);
        build.to = build.from.addMonths(1).addDays(-1);
    }
    const double shift = (HasMonth() ? months_.Rows().Value("pkbSmena1") : calendars_.Rows().Value("pkaSmena1")).ToDouble();
    const std::optional<CalendarBuild> wanted = AskCalendarBuild(build, shift);
    if (!wanted) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    const int last = BuildCalendar(*wanted);
    // Lengths from the new pattern may be unknown so far; the editors have to accept them and the
    // columns may need to be wider.
    for (const double value : wanted->sequence)
        if (value > 0) dayValues_.insert(value);
    FitDays();
    // The range is stretched to the last month built, otherwise new months could lie outside it
    // and not appear.
    to_ = std::max(to_, last);
    ReadMonths();
}

// A month after the current period can go. The current one or an earlier one can go only if no
// wage sheet of any month uses the calendar.
bool TfrmPracKal::CanDeleteMonth() const
{
    if (!HasMonth()) return false;
    if (months_.Rows().Value("pkb_obdId").ToInt() > ShdGlob().CurrentPeriod().obdId) return true;
    const SqlResult used =
        GetDB().Run("SELECT COUNT(*) FROM vkdMzdList WHERE vkdTPK_pkaId=@id", {{"id", calendars_.Rows().Value("pkaId")}});
    return used.sets.at(0).At(0, 0).ToInt() == 0;
}

// With all that come later: a calendar has no gaps.
void TfrmPracKal::DeleteMonths()
{
    const Variant pkaId = calendars_.Rows().Value("pkaId"), first = months_.Rows().Value("pkb_obdId");
    // Asked from the database, as the range on screen may end before the calendar does and the
    // question must name everything that will go.
    const SqlResult found = GetDB().Run("SELECT MAX(pkb_obdId) FROM pkbPracRozvrh WHERE pkb_pkaId=@id", {{"id", pkaId}});
    const int last = int(found.sets.at(0).At(0, 0).ToInt());
    QString months = FormatObdobi(int(first.ToInt()), false, '/');
    if (last > first.ToInt()) months += " - " + FormatObdobi(last, false, '/');
    const QString question =
        QStringLiteral("V kalendáři č. %1\r\n\r\nzrušit období %2").arg(calendars_.Rows().Value("pkaTPK").ToInt()).arg(months);
    if (FwMessageDlg(question, DialogType::Confirmation, mbYesNo) != DialogResult::Yes) return;
    GetDB().Run("DELETE FROM pkbPracRozvrh WHERE pkb_pkaId=@id AND pkb_obdId>=@first", {{"id", pkaId}, {"first", first}});
    ReadMonths();
}

void TfrmPracKal::DeleteRecord()
{
    const bool ofMonth = GetMainGrid() == months_.grid, ofCalendar = GetMainGrid() == calendars_.grid;
    // Other grids, and a row still being inserted, follow the usual way of the base form.
    if (IsInserting() || !(ofMonth || ofCalendar)) return TfwMDIForm::DeleteRecord();
    // A month and a calendar have different conditions. A calendar is then deleted by the base
    // form, while months have their own question, put only after pending changes are settled.
    if (ofMonth ? !CanDeleteMonth() : IsCalendarUsed(calendars_.Rows().Value("pkaId")))
        FwMessageDlg(QString::fromUtf8(kIsReferenced), DialogType::Warning);
    else if (!ofMonth)
        TfwMDIForm::DeleteRecord();
    else if (CheckPendingChanges(true))
        DeleteMonths();
}

// Funds

void TfrmPracKal::CountQuarters()
{
    const auto months = GetDB().CreateDS("SELECT pkb.*, CONVERT(VARCHAR, pkaTPK)+' - '+pkaNazev AS Kalendar FROM pkbPracRozvrh pkb INNER "
                                         "JOIN pkaPracKal ON pkaId=pkb_pkaId ORDER BY pkaTPK, pkb_obdId");
    months->Open();
    std::vector<std::vector<Variant>> rows;
    for (bool more = months->First(); more && !months->Eof(); more = months->Next()) {
        const Variant pkaId = months->Value("pkb_pkaId");
        // 202405 gives the year 2024 and (5 - 1) / 3 = 1, the second quarter, as parts count from
        // 0.
        const int obdId = int(months->Value("pkb_obdId").ToInt()), year = obdId / 100, quarter = (obdId % 100 - 1) / kMonthsOfQuarter;
        // A new row begins when the calendar or year changes. One pass is enough because the query
        // keeps the months of a calendar together and in order.
        if (rows.empty() || rows.back()[0] != pkaId || rows.back()[1].ToInt() != year) {
            rows.push_back({pkaId, year, months->Value("Kalendar")});
            // 3 own fields and 5 parts of 6 figures make 33 cells, all figures starting at 0.
            rows.back().resize(kOwnFields + (kQuarters + 1) * std::size(kQuarterCounts), 0.0);
        }
        const CalendarMonthSums sums = SumCalendarMonth(*months);
        // The leading 1 counts the month itself. The sequence must be that of kQuarterCounts.
        const double counts[] = {
            1, double(sums.workingDays), double(sums.holidays), months->Value("pkbPocKd").ToDouble(), sums.fundPd, sums.fundSv};
        // Each month is added twice, to its quarter and to the year.
        for (const int part : {quarter, kQuarters})
            for (size_t i = 0; i < std::size(counts); ++i) {
                // For part 1 and figure 2 the cell is 3 + 1 * 6 + 2 = 11, which is the field SV1.
                Variant& total = rows.back()[kOwnFields + size_t(part) * std::size(counts) + i];
                total = total.ToDouble() + counts[i];
            }
    }
    MemTable& shown = quarters_.counted;
    shown.EmptyTable();
    for (std::vector<Variant>& row : rows) shown.AppendRow(std::move(row));
    if (shown.Active())
        shown.Resync();
    else
        shown.Open();
}

void TfrmPracKal::PlanFunds()
{
    std::vector<int> records = quarters_.View().DataController.SelectedRecords();
    // With nothing marked the current row is taken. RecNo counts from 1, the records from 0.
    if (records.empty() && !quarters_.counted.IsEmpty()) records.push_back(quarters_.counted.RecNo() - 1);
    // Kept across the loop, so an answer for all is asked for once and holds for the remaining
    // rows.
    DialogResult forAll = DialogResult::None;
    for (const int record : records)
        if (!PlanFund(record, forAll)) return;
}

// Plans one calendar's year. True means go on with the next row, even if this one was skipped;
// false ends the whole run.
bool TfrmPracKal::PlanFund(int record, DialogResult& forAll)
{
    const auto value = [&](const char* field) { return quarters_.counted.ValueAt(record, quarters_.counted.FieldByName(field).Index()); };
    const Variant pkaId = value("pkaId"), year = value("rokId");
    std::array<QuarterFund, kQuarters> planned;
    // Both the counted months and the sum must agree that the year is complete. Otherwise the user
    // is told and the other rows still get their turn.
    if (value(kMonthsInYear).ToInt() != kMonthsOfYear || !SumPlannedFund(int(pkaId.ToInt()), int(year.ToInt()), planned)) {
        FwMessageDlg(
            QStringLiteral("Nelze založit roční fond pro neúplný kalendář (%1)").arg(value("Kalendar").ToText()), DialogType::Warning);
        return true;
    }
    IfwDEO& funds = funds_.Rows();
    // Locate also moves to the fund it finds, and that is the row Edit changes below.
    const bool exists = funds.Locate("pkf_pkaId;pkf_rokId", {pkaId, year});
    if (exists && forAll == DialogResult::None) {
        const DialogResult answer = FwMessageDlg(QStringLiteral("Plánovaný fond pro kalendář \"%1\" a rok %2 je již založen ! Přepsat?")
                                                     .arg(value("Kalendar").ToText())
                                                     .arg(year.ToInt()),
            DialogType::Confirmation, mbYes | mbNo | mbAbort | mbNoToAll | mbYesToAll);
        if (answer == DialogResult::No) return true;
        // An answer for all is remembered; a plain Yes holds for this row only, and anything else,
        // such as Abort, stops the run.
        if (answer == DialogResult::NoToAll || answer == DialogResult::YesToAll)
            forAll = answer;
        else if (answer != DialogResult::Yes)
            return false;
    }
    // No to all protects only funds that exist; missing ones are still created.
    if (exists && forAll == DialogResult::NoToAll) return true;
    try {
        if (!(exists ? funds.Edit() : funds.Append())) return false;
        funds.SetValue("pkf_pkaId", pkaId);
        funds.SetValue("pkf_rokId", year);
        for (int quarter = 0; quarter < kQuarters; ++quarter) {
            // Fields number the quarters from 1, the array from 0.
            funds.SetValue(QStringLiteral("pkfQ%1FondPd").arg(quarter + 1), planned[size_t(quarter)].fundPd);
            funds.SetValue(QStringLiteral("pkfQ%1FondSv").arg(quarter + 1), planned[size_t(quarter)].fundSv);
        }
        return funds.Post();
    } catch (...) {
        // The half-filled row is dropped before the error goes on, so the list is not left in
        // editing.
        funds.Cancel();
        throw;
    }
}

// Actions

void TfrmPracKal::ActionNotify(const QString& name, const std::any& data)
{
    if (name == "actPracKalPar")
        BuildMonths();
    else if (name == "actPlanFondy")
        PlanFunds();
    else
        TfwMDIForm::ActionNotify(name, data);
}

void TfrmPracKal::UpdateActionStates()
{
    // The base form sets its states first; what follows only corrects them.
    TfwMDIForm::UpdateActionStates();
    const auto take = [](IfwToolBar& bar, std::initializer_list<const char*> actions) {
        for (const char* action : actions) bar.GetAction(action).SetEnabled(false);
    };
    // The overview is read-only, so the actions that change rows are switched off.
    if (pages_->currentIndex() == kOverview) take(ToolBar(), {"actNew", "actSave", "actCancel", "actDelete"});
    // Months come from building, so none can be added by hand.
    take(*monthBar_, {"actNew"});
    if (!IsOpenMonth()) take(*monthBar_, {"actSave", "actCancel"});
    monthBar_->SetPageState(showsShifts_, showsShifts_, !showsShifts_);
    // Shows an action and enables it as told; a bar that lacks it is passed over.
    const auto offer = [](IfwToolBar& bar, const char* name, bool enabled) {
        IfwAction* const action = bar.FindAction(name);
        if (!action) return;
        action->SetVisible(true);
        action->SetEnabled(enabled);
    };
    const DataSet &calendars = calendars_.Rows(), &quarters = quarters_.counted;
    // Building reads the months again, so it is not offered while one is being edited.
    offer(*monthBar_, "actPracKalPar",
        IsEditable() && !IsCalledForm() && calendars.Active() && !calendars.IsEmpty() && !months_.Rows().IsEditing());
    quarterBar_->GetTreeStateAction().SetVisible(false);
    // Decided by the current row alone; PlanFund checks the other marked rows one by one.
    offer(*quarterBar_, "actPlanFondy",
        IsEditable() && quarters.Active() && !quarters.IsEmpty() && quarters.Value(kMonthsInYear).ToInt() == kMonthsOfYear);
}
