/*
 * Builds the grids that the lists of work calendars share, and reads and shows the hours in their
 * cells. A list ties its rows to a grid in MakeGrid; AddColumns then needs that grid, with the
 * caller's own columns already in it, and adds the days of a month and their sums. The day and
 * shift editors work on one set of known hours: Learn fills it, an accepted entry adds to it, and
 * FitColumns takes the width of the day columns from its longest text. The colour of a cell
 * follows from the row's period and the day's value.
 */
#include "payroll/screens/calendar_grids.h"
#include "base/formats.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/mask_edit.h"
#include "core/pump.h"
#include "forms/screen_controls.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/work_calendars.h"

namespace {

constexpr int kDayWidth = 34;
constexpr char kCounts[] = "Celkem";
constexpr GridColumn kMonthCounts[] = {
    {"PocPd", "Pd", 26, kCounts},
    {"PocSv", "Sv", 26, kCounts},
    {"pkbPocKd", "Kd", 26, kCounts},
    {"Fond", "Fond", 52, kCounts, kAmount},
};

const TfwStyle kHolidayDay{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}},
    kFreeDay{.Color = QColor(0xFF, 0xF4, 0xD0), .TextColor = {}, .Bold = {}},
    kPastMonth{.Color = QColor(0xE8, 0xE8, 0xE8), .TextColor = {}, .Bold = {}},
    kPastHoliday{.Color = kPastMonth.Color, .TextColor = kHolidayDay.TextColor, .Bold = {}};

// "V", "S" or hours. Shifts have hours only, and none is left blank.
class DayValueProperties final : public TfwMaskEditProperties {
public:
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
    bool ReadText(const QString& text, Variant& value, QString& error, const ValueContext&) const override
    {
        double hours = kDayOff;
        if (text == "S")
            hours = payroll::kHoliday;
        else if (!text.isEmpty() && text != "V" && !Formats::Current().ReadNumber(text, hours))
            hours = -1;
        const bool isOffered = hours >= 0 || (hours == payroll::kHoliday && !isShift_);
        // Positive hours pass if they are a regular day length or already in use, so an odd 7,1
        // from stored data can be typed again while an unknown one is refused.
        if (!isOffered || (hours > 0 && !known_.contains(hours) && !IsDayLength(hours))) {
            error = QStringLiteral("Mimo povolené zadání!!!");
            return false;
        }
        if (hours > 0) known_.insert(hours);
        value = hours;
        return true;
    }
    bool CheckTyping(QString& text, int& caret, int) const override
    {
        const QString typed = text.toUpper().replace('.', ',');
        // caret shrinks inside the loop, so the comparison needs its first value. With 7.x5 and
        // the caret at 3, the x at index 2 is dropped: the text becomes 7,5 and the caret 2.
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

}

// pkbD12 gives 12. Other names give 0, by which callers tell the day columns from the rest.
int DayOfField(const QString& field) { return field.startsWith("pkbD") ? field.mid(4).toInt() : 0; }

CalendarList::~CalendarList()
{
    // Unhooked while the rows still exist: stored is a member and is freed only after this body.
    source.SetDataSet(nullptr);
    delete grid; // its columns read the lists
}

TfwGridView& CalendarList::View() const { return *grid->ActiveView(); }

void CalendarList::MakeGrid(QWidget& parent, DataSet& rows, const char* name, const char* kind)
{
    grid = new TfwGrid(&parent);
    grid->setObjectName(QString("grd") + name);
    rows.setObjectName(QString("dst") + name);
    source.SetDataSet(&rows);
    grid->AddView(kind, grid->objectName() + "View").DataController.SetDataSource(&source);
}

void CalendarDays::Learn(const std::vector<double>& values)
{
    for (const double value : values)
        if (value > 0) known_.insert(value);
}

void CalendarDays::UseEditor(TfwGridView& view, const QString& field, bool isShift)
{
    auto editor = std::make_unique<DayValueProperties>(known_, isShift);
    editor->OnEditValueChanged = [this](CustomEdit&) { Later(&editors_, [this] { FitColumns(); }); };
    // The column must exist by now. The item belongs to editors_, which is declared after known_
    // and so destroyed before the set its editors refer to.
    view.GetColumnByFieldName(field)->SetRepositoryItem(new EditRepositoryItem(std::move(editor), &editors_));
}

// A whole month fits into the window unless somebody has shifts like 11,25.
void CalendarDays::FitColumns()
{
    // The index is the length of the text: four characters take 37, five or more take 42.
    constexpr int kWidths[] = {kDayWidth, kDayWidth, kDayWidth, kDayWidth, 37, 42}; // by the letters of the longest text
    size_t longest = 0;
    for (const double hours : known_) longest = std::max(longest, size_t(DayValueText(hours).size()));
    const int width = kWidths[std::min(longest, std::size(kWidths) - 1)];
    // width_ starts at 0, so the first call sets the columns; later ones do so only when the
    // longest text calls for another width.
    if (std::exchange(width_, width) == width) return; // users may have set their own
    for (TfwGridView* const view : views_)
        for (int day = 1; day <= kDaysOfMonth; ++day) view->GetColumnByFieldName(DayField(day))->Width = width;
}

void CalendarDays::AddColumns(CalendarList& months)
{
    months.stored->AddField(FieldType::Integer, "PocPd");
    months.stored->AddField(FieldType::Integer, "PocSv");
    months.stored->AddField(FieldType::Float, "Fond");
    months.Rows().OnCalcFields = [](DataSet& month) {
        const CalendarMonthSums sums = SumCalendarMonth(month);
        month.SetValue("PocPd", sums.workingDays);
        month.SetValue("PocSv", sums.holidays);
        month.SetValue("Fond", sums.fundSv);
    };
    TfwGridView& view = months.View();
    views_.push_back(&view);
    view.Bands.Add().Caption = QString::fromUtf8(kDaysBand);
    for (int day = 1; day <= kDaysOfMonth; ++day) {
        TfwGridColumn& item = view.CreateColumn(DayField(day));
        item.Caption = QString::number(day);
        item.Width = kDayWidth;
        // The days band is the last one at this point. AddGridColumns below puts the band of sums
        // after it, which is why the last band can then be fixed on the right.
        item.SetBandIndex(view.Bands.Count() - 1);
        UseEditor(view, DayField(day), false);
    }
    AddGridColumns(view, kMonthCounts);
    view.Bands.Items(0).FixedKind = FixedKind::Left;
    view.Bands.Items(view.Bands.Count() - 1).FixedKind = FixedKind::Right;
    for (const GridColumn& column : kMonthCounts) view.GetColumnByFieldName(column.field)->Options.Editing = false;

    view.Styles.OnGetContentStyle = [&months](TfwGridView&, int record, TfwGridColumn* column) -> const TfwStyle* {
        const DataSet& rows = months.Rows();
        if (!column || record < 0 || !rows.Active() || record >= rows.RecordCount()) return nullptr;
        const auto value = [&](const QString& field) { return rows.ValueAt(record, rows.FieldByName(field).Index()); };
        const int day = DayOfField(column->FieldName());
        const Variant hours = day > 0 ? value(column->FieldName()) : Variant();
        const bool isPast = value("pkb_obdId").ToInt() < ShdGlob().CurrentPeriod().obdId;
        // A holiday wins over a past month, and a past month over a free day: a past holiday is
        // red on grey, a past day off just grey.
        if (hours.ToDouble() < 0) return isPast ? &kPastHoliday : &kHolidayDay;
        if (isPast) return &kPastMonth;
        return !hours.IsNull() && hours.ToDouble() == kDayOff ? &kFreeDay : nullptr;
    };
}
