// What users arrange in a pivot: its fields with their areas, totals and intervals, groups of fields, and options.
#pragma once
#include "controls/grid_options.h"
#include <QObject>
#include <QStringList>
#include <memory>

class TfwPivotData;

enum class PivotArea { Column, Row, Filter, Data }; // stored as numbers
constexpr const char* kPivotAreaNames[] = {"faColumn", "faRow", "faFilter", "faData", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotArea> = kPivotAreaNames;
enum class PivotSummary { Count, Sum, Min, Max, Average, StdDev, StdDevP, Variance, VarianceP, Custom };
constexpr const char* kPivotSummaryNames[] = {
    "stCount", "stSum", "stMin", "stMax", "stAverage", "stStdDev", "stStdDevP", "stVariance", "stVarianceP", "stCustom", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotSummary> = kPivotSummaryNames;
enum class PivotTotals { Automatic, Custom, None };
constexpr const char* kPivotTotalsNames[] = {"tvAutomatic", "tvCustom", "tvNone", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotTotals> = kPivotTotalsNames;
enum class PivotVariation { None, Absolute, Percent }; // against the value before it
constexpr const char* kPivotVariationNames[] = {"svNone", "svAbsolute", "svPercent", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotVariation> = kPivotVariationNames;
enum class PivotInterval {
    Default,
    Date, // without the time
    DateDay,
    DateDayOfWeek,
    DateDayOfYear,
    DateWeekOfMonth,
    DateWeekOfYear,
    DateMonth,
    DateQuarter,
    DateYear,
    YearAge, // whole years until today, in steps of the range
    MonthAge,
    WeekAge,
    DayAge,
    Alphabetical, // by first letter
    Numeric, // in steps of the range
    Custom // as OnGetGroupValue says
};
constexpr const char* kPivotIntervalNames[] = {"giDefault", "giDate", "giDateDay", "giDateDayOfWeek", "giDateDayOfYear",
    "giDateWeekOfMonth", "giDateWeekOfYear", "giDateMonth", "giDateQuarter", "giDateYear", "giYearAge", "giMonthAge", "giWeekAge",
    "giDayAge", "giAlphabetical", "giNumeric", "giCustom", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotInterval> = kPivotIntervalNames;
enum class PivotTotalsLocation { Far, Near }; // behind or before the values that they sum
constexpr const char* kPivotTotalsLocationNames[] = {"tlFar", "tlNear", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotTotalsLocation> = kPivotTotalsLocationNames;
enum class PivotDataArea { Column, Row }; // where the captions of several data fields stand
constexpr const char* kPivotDataAreaNames[] = {"dfaColumn", "dfaRow", nullptr};
template <> inline constexpr const char* const* kEnumNames<PivotDataArea> = kPivotDataAreaNames;

// The group that a value belongs to, as a value that sorts right, and how it is shown.
Variant PivotGroupValue(PivotInterval interval, int range, const Variant& value, QDate today);
QString PivotGroupText(PivotInterval interval, int range, const Variant& group);

struct PivotCustomTotal {
    PivotSummary type = PivotSummary::Sum;
    QString format = {};
    bool operator==(const PivotCustomTotal&) const = default;
};

class TfwPivotField : public QObject, public PropertyOwner {
public:
    TfwPivotField(TfwPivotData& data, const QString& fieldName);
    const QString& FieldName() const { return fieldName_; }
    QString DisplayCaption() const; // the data field's label where there is no caption
    int Index() const; // among the pivot's fields

    // Its place among the fields of its area; the others move aside. A field of a group takes the group along.
    PivotArea Area() const { return area_; }
    void SetArea(PivotArea area);
    int AreaIndex() const;
    void SetAreaIndex(int index);
    bool IsShown() const; // visible, in a visible group, and not behind a closed field of it
    int GroupIndex() const; // of its group; -1: in none
    bool IsDenied = false; // the user has no right to its values: it is never shown
    bool AllowedAreas[4] = {true, true, true, true}; // where users may drag it

    Property<QString> Caption{this, "Caption"};
    Property<bool> Visible{this, "Visible", true};
    Property<bool> Hidden{this, "Hidden"}; // not offered to users
    Property<int> Width{this, "Width", 110};
    Property<QString> DisplayFormat{this, "DisplayFormat"};
    Property<::SortOrder> SortOrder{this, "SortOrder", ::SortOrder::Ascending}; // None: as the records come
    Property<PivotSummary> SummaryType{this, "SummaryType", PivotSummary::Sum};
    Property<PivotVariation> SummaryVariation{this, "SummaryVariation"};
    Property<PivotTotals> TotalsVisibility{this, "TotalsVisibility"};
    Property<std::vector<PivotCustomTotal>> CustomTotals{this, "CustomTotalList"};
    Property<int> TopValueCount{this, "TopValueCount"}; // 0: all
    Property<bool> TopValueShowOthers{this, "TopValueShowOthers"};
    Property<bool> GroupExpanded{this, "GroupExpanded", true}; // the fields behind it in its group are shown
    Property<PivotInterval> GroupInterval{this, "GroupInterval"};
    Property<int> GroupIntervalRange{this, "GroupIntervalRange", 100};
    Property<QStringList> HiddenValues{this, "HiddenValues"}; // filtered out, by their texts
    // Sorts by a summary of the named field instead of by value; empty: by value.
    Property<QString> SortBySummaryField{this, "SortBySummaryField"};
    Property<PivotSummary> SortBySummaryType{this, "SortBySummaryType", PivotSummary::Sum};

    std::function<Variant(const Variant& value)> OnGetGroupValue; // for the custom interval
    // For the custom summary: the values of the records behind a cell.
    std::function<Variant(const std::vector<Variant>& values)> OnCustomSummary;

    void PropertyChanged(const NamedProperty& property) override;

private:
    friend class TfwPivotData;
    TfwPivotData& data_;
    QString fieldName_;
    PivotArea area_ = PivotArea::Filter;
    std::vector<std::unique_ptr<LinkedProperty>> linked_; // names of stored layouts for what is no plain value
};

// Fields that stand and move together, each opening the next: year, quarter, month.
struct PivotFieldGroup {
    QString caption = {};
    bool visible = true;
    std::vector<TfwPivotField*> fields = {};
};

struct PivotOptionsCustomize : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> Filtering{this, "Filtering", true};
    Property<bool> Hiding{this, "Hiding", true};
    Property<bool> Moving{this, "Moving", true};
    Property<bool> Sizing{this, "Sizing", true};
    Property<bool> Sorting{this, "Sorting", true};
};
struct PivotOptionsData : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> AnsiSort{this, "AnsiSort"}; // told by stored layouts; the one Czech order holds anyway
    Property<bool> SaveExpanding{this, "SaveExpanding", true}; // closed groups stay closed when the data are read again
    Property<bool> SummaryNullIgnore{this, "SummaryNullIgnore"};
};
struct PivotOptionsDataField : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<PivotDataArea> Area{this, "Area"};
    Property<int> AreaIndex{this, "AreaIndex", -1}; // -1: behind all fields
    Property<QString> Caption{this, "Caption", "Hodnoty"};
};
struct PivotOptionsSelection : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> MultiSelect{this, "MultiSelect", true};
};
struct PivotOptionsView : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> ColumnFields{this, "ColumnFields", true};
    Property<bool> ColumnGrandTotals{this, "ColumnGrandTotals", true};
    Property<bool> ColumnTotals{this, "ColumnTotals", true};
    Property<bool> DataFields{this, "DataFields", true};
    Property<bool> FilterFields{this, "FilterFields", true};
    Property<bool> FilterSeparator{this, "FilterSeparator", true};
    Property<bool> GrandTotalsForSingleValues{this, "GrandTotalsForSingleValues"};
    Property<::GridLines> GridLines{this, "GridLines"};
    Property<bool> MarkNarrowCells{this, "MarkNarrowCells"}; // #### instead of a number that is cut
    Property<bool> RowFields{this, "RowFields", true};
    Property<bool> RowGrandTotals{this, "RowGrandTotals", true};
    Property<bool> RowTotals{this, "RowTotals", true};
    Property<bool> TotalsForSingleValues{this, "TotalsForSingleValues"};
    Property<PivotTotalsLocation> TotalsLocation{this, "TotalsLocation"};
};
