// Charts from plain data: columns, bars, lines and pies with axes, legend and title; on the screen, on paper and into PDF alike.
#pragma once
#include "controls/named_properties.h"
#include <QPainter>
#include <QStringList>
#include <optional>

// Users choose by these names, and layouts store them.
enum class ChartAlign { Default, Start, Center, End };
// Each name stands at the position of its enumerator, and the null ends the list. The same holds
// for the lists below. A new value has to go to the same place in both, and into the texts of the
// chart editor where it has some.
constexpr const char* kChartAlignNames[] = {"Default", "Start", "Center", "End", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartAlign> = kChartAlignNames;
enum class ChartBorder { Default, None, Single };
constexpr const char* kChartBorderNames[] = {"Default", "None", "Single", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartBorder> = kChartBorderNames;
enum class ChartOrientation { Default, Horizontal, Vertical };
constexpr const char* kChartOrientationNames[] = {"Default", "Horizontal", "Vertical", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartOrientation> = kChartOrientationNames;
// Default and None come before the sides. PaintChart settles both before it cuts any room off.
enum class ChartPosition { Default, None, Left, Top, Right, Bottom };
constexpr const char* kChartPositionNames[] = {"Default", "None", "Left", "Top", "Right", "Bottom", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartPosition> = kChartPositionNames;
enum class ChartTicks { None, Cross, Inside, Outside };
constexpr const char* kChartTicksNames[] = {"None", "Cross", "Inside", "Outside", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartTicks> = kChartTicksNames;
// Base and end are meant along the value, so for a column below zero the end is its lower edge.
enum class ChartCaptions { None, InsideBase, Center, InsideEnd, OutsideEnd };
constexpr const char* kChartCaptionsNames[] = {"None", "InsideBase", "Center", "InsideEnd", "OutsideEnd", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartCaptions> = kChartCaptionsNames;
enum class ChartKind { Column, Bar, Line, Pie };
constexpr const char* kChartKindNames[] = {"Column", "Bar", "Line", "Pie", nullptr};
template <> inline constexpr const char* const* kEnumNames<ChartKind> = kChartKindNames;

// What both axes have in common. The string given to each property is the last part of its path,
// as in "AxisValue.Title".
struct ChartAxis : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<bool> GridLines{this, "GridLines"};
    Property<ChartTicks> TickMarkKind{this, "TickMarkKind", ChartTicks::Outside};
    Property<bool> TickMarkLabels{this, "TickMarkLabels", true};
    Property<QString> Title{this, "Title"};
    Property<ChartAlign> TitleAlignment{this, "TitleAlignment"};
    // Hides the line, ticks, labels and title and gives their room to the plot; grid lines stay.
    Property<bool> Visible{this, "Visible", true};
};

struct ChartCategoryAxis : ChartAxis {
    using ChartAxis::ChartAxis;
    Property<bool> CategoriesInReverseOrder{this, "CategoriesInReverseOrder"};
    // Also moves the room kept for the labels and title of the values to that side.
    Property<bool> ValueAxisAtMaxCategory{this, "ValueAxisAtMaxCategory"}; // at the other end
    // Columns and bars take no notice of it.
    Property<bool> ValueAxisBetweenCategories{this, "ValueAxisBetweenCategories", true}; // lines: half a category off the axis
};

struct ChartValueAxis : ChartAxis {
    using ChartAxis::ChartAxis;
    // If empty, the painter uses ",0.######".
    Property<QString> TickMarkLabelFormat{this, "TickMarkLabelFormat"};
};

// Serves twice, for the chart as a whole and for each diagram. What both leave at Default is
// decided by the painter: on the right, centred, without borders, and running down if it stands
// beside the plot.
struct ChartLegend : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<ChartAlign> Alignment{this, "Alignment"};
    Property<ChartBorder> Border{this, "Border"};
    Property<ChartBorder> KeyBorder{this, "KeyBorder"};
    Property<ChartOrientation> Orientation{this, "Orientation"};
    Property<ChartPosition> Position{this, "Position"};
};

struct ChartValues : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    // At 0 columns have no border, while slices of a pie keep a white seam 1 wide.
    Property<int> BorderWidth{this, "BorderWidth"};
    // Lines and pies only tell None from the rest: lines write above the point, pies into the
    // slice.
    Property<ChartCaptions> CaptionPosition{this, "CaptionPosition"};
    // Columns and bars follow it only with a single series; with several, colours have to tell the
    // series apart. Pies colour by category in any case.
    Property<bool> VaryColorsByCategory{this, "VaryColorsByCategory"};
};

// How one kind of chart looks.
struct ChartDiagram : PropertyOwner {
    ChartDiagram(PropertyOwner* whole, const char* part, ChartKind kind)
        : PropertyOwner(whole, part)
        , Kind(kind)
    {
        // ChartAxis leaves grid lines unset for both axes, so the value axis gets its own start
        // value here, once the members exist.
        AxisValue.GridLines = true;
    }
    // Fixed for the life of the diagram; it decides which way the painter draws.
    const ChartKind Kind;
    ChartCategoryAxis AxisCategory{this, "AxisCategory"};
    ChartValueAxis AxisValue{this, "AxisValue"};
    ChartLegend Legend{this, "Legend"}; // what stands at Default here follows the chart's own legend
    ChartValues Values{this, "Values"};
};

// At Default the title stands at the top and centred. On the left or right it is written upright.
struct ChartTitle : PropertyOwner {
    using PropertyOwner::PropertyOwner;
    Property<QString> Text{this, "Text"};
    Property<ChartAlign> Alignment{this, "Alignment"};
    Property<ChartPosition> Position{this, "Position"};
};

struct ChartSeries {
    QString name;
    // A gap differs from zero: it breaks a line and leaves out the column, while zero is drawn as
    // a value. The list may be shorter than the categories.
    std::vector<std::optional<double>> values; // one for each category; none: a gap
    // If empty, captions use ",0.##".
    QString format = {}; // of the values' captions
};

// The number of categories sets how many values of each series columns and lines show. Without
// categories or without series, a note that there is no data takes the place of the plot.
struct ChartData {
    QStringList categories;
    std::vector<ChartSeries> series;
};

// Uses the painter's current font for all text, larger and bold for the title, and leaves the
// painter's state as it found it.
void PaintChart(QPainter& painter, const QRect& rect, const ChartData& data, const ChartDiagram& diagram, const ChartLegend& legend,
    const ChartTitle& title);
