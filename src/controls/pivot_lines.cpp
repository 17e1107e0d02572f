// Lays the values of a pivot out: which rows and columns there are, and the headings beside them.
#include "controls/pivot_data.h"
#include <algorithm>

namespace {
constexpr const char* kSummaryCaptions[] = {
    "počet", "součet", "minimum", "maximum", "průměr", "směr. odchylka", "směr. odchylka souboru", "rozptyl", "rozptyl souboru", "vlastní"};
}

// Walks the tree of values from node 0 and appends lines, the actual rows or columns, and for each
// level the headings that cover them. The result goes straight into axis.side.
class TfwPivotData::SideBuilder {
public:
    SideBuilder(const TfwPivotData& data, Axis& axis, bool ofRows)
        : data_(data)
        , axis_(axis)
        , ofRows_(ofRows)
        , side_(axis.side)
        , fields_(data.FieldsIn(ofRows ? PivotArea::Row : PivotArea::Column))
    {
        // side_ refers to axis.side itself, so an earlier layout has to be cleared before lines
        // are appended.
        side_ = {};
        side_.fields = fields_;
        // Captions are needed only to tell several data fields apart, and the comparison with
        // ofRows gives them to exactly one of the two sides.
        const bool hasCaptions = data.dataFields_.size() > 1 && (data.OptionsDataField.Area() == PivotDataArea::Row) == ofRows;
        if (hasCaptions) {
            const int place = data.OptionsDataField.AreaIndex();
            // A negative place means innermost, and one too large is cut to that as well: with two
            // fields, 5 becomes 2. The nullptr put there marks the level as captions, so whoever
            // reads side_.fields must expect it.
            dataLevel_ = place < 0 ? int(fields_.size()) : std::min(place, int(fields_.size()));
            side_.fields.insert(side_.fields.begin() + dataLevel_, nullptr);
        }
        levels_ = std::max(1, int(side_.fields.size()));
        side_.headings.resize(size_t(levels_));
    }

    void Build()
    {
        const PivotOptionsView& view = data_.OptionsView;
        const bool hasValues = !fields_.empty();
        if (!hasValues && dataLevel_ >= 0) return AddCaptions(0, 0, -1, false);
        if (!hasValues) return AddSpan(0, 0, -1, "Celkem", true);
        const bool wanted = ofRows_ ? view.RowGrandTotals() : view.ColumnGrandTotals();
        // With a single value at the top the grand total would only repeat it, so it needs its own
        // option.
        const bool total = wanted && (axis_.nodes[0].children.size() > 1 || view.GrandTotalsForSingleValues());
        const bool first = view.TotalsLocation() == PivotTotalsLocation::Near;
        if (total && first) AddSpan(0, 0, -1, "Celkem", true);
        AddLevel(0, 0, -1);
        if (total && !first) AddSpan(0, 0, -1, "Celkem", true);
    }

private:
    int Count() const { return int(side_.lines.size()); }
    void AddHeading(int level, int levels, int first, Heading heading)
    {
        // Call this after the lines of the heading are added, as the count is taken from them.
        // Headings of a level must come in the order of their lines; the painter searches them by
        // halving.
        heading.level = level;
        heading.levels = levels;
        heading.first = first;
        heading.count = Count() - first;
        side_.headings[size_t(level)].push_back(std::move(heading));
    }

    // Everything below a node from a level on.
    void AddLevel(int node, int level, int data)
    {
        // The level of captions doesn't go down the tree: the same node is laid out once for each
        // data field, with its index passed on. Until this level is passed, data is -1.
        if (level == dataLevel_) {
            for (int d = 0; d < int(data_.dataFields_.size()); ++d) {
                const int first = Count();
                if (level + 1 == levels_)
                    side_.lines.push_back({.node = node, .data = d});
                else
                    AddLevel(node, level + 1, d);
                AddHeading(level, 1, first, {.node = node, .text = data_.dataFields_[size_t(d)]->DisplayCaption()});
            }
            return;
        }
        const TfwPivotField& field = *side_.fields[size_t(level)];
        // Asks for the last field, not the last level, because the captions may still follow it.
        const bool isLast = &field == fields_.back();
        for (int child : axis_.nodes[size_t(node)].children) {
            const Node& value = axis_.nodes[size_t(child)];
            const bool expanded = !isLast && data_.IsExpanded(value);
            const int first = Count();
            if (isLast && level + 1 < levels_) // only captions of the data fields are left
                AddLevel(child, level + 1, data);
            else if (isLast)
                side_.lines.push_back({.node = child, .data = data});
            if (isLast) {
                AddHeading(level, 1, first, {.node = child, .text = value.text});
            } else if (!expanded) {
                AddSpan(child, level, data, value.text, false);
                // AddSpan adds its own heading last and puts any captions on a deeper level, so
                // back() is the heading of this closed value.
                side_.headings[size_t(level)].back().canExpand = true;
            } else {
                const bool near = data_.OptionsView.TotalsLocation() == PivotTotalsLocation::Near;
                if (near) AddTotals(child, level, data, field);
                // Counted after totals placed in front, so that the heading of an open value
                // covers only the lines of its children and not its totals.
                const int values = Count();
                AddLevel(child, level + 1, data);
                AddHeading(level, 1, values, {.node = child, .text = value.text, .canExpand = true, .expanded = true});
                if (!near) AddTotals(child, level, data, field);
            }
        }
    }

    void AddTotals(int node, int level, int data, const TfwPivotField& field)
    {
        const Node& value = axis_.nodes[size_t(node)];
        const PivotOptionsView& view = data_.OptionsView;
        // A total of a single child would repeat that child, so it is left out unless the options
        // ask for it.
        if (field.TotalsVisibility() == PivotTotals::None || !(ofRows_ ? view.RowTotals() : view.ColumnTotals())
            || (value.children.size() < 2 && !view.TotalsForSingleValues()))
            return;
        if (field.TotalsVisibility() == PivotTotals::Automatic) return AddSpan(node, level, data, value.text + " celkem", true);
        // Custom totals replace the automatic one, each with a line of its own; the index stored
        // in total tells which of them the line shows.
        for (int total = 0; total < int(field.CustomTotals().size()); ++total) {
            const QString kind = QString::fromUtf8(kSummaryCaptions[int(field.CustomTotals()[size_t(total)].type)]);
            AddSpan(node, level, data, value.text + " – " + kind, true, total);
        }
    }

    // One line for the whole node, or one for each data field; its heading reaches inward.
    void AddSpan(int node, int level, int data, const QString& text, bool isTotal, int total = -1)
    {
        const int first = Count();
        // Captions are still due only when their level wasn't passed on the way here. They go to
        // the innermost level, even if their usual place is further out. With levels year, month,
        // captions, a closed year at level 0 gets its data captions at level 2, and its own
        // heading spans 3 - 0 - 1 = 2 levels.
        const bool captions = dataLevel_ >= level && data < 0;
        if (captions)
            AddCaptions(node, levels_ - 1, total, isTotal);
        else
            side_.lines.push_back({.node = node, .data = data, .total = total, .isTotal = isTotal});
        AddHeading(level, levels_ - level - captions, first, {.node = node, .text = text, .isTotal = isTotal});
    }

    void AddCaptions(int node, int level, int total, bool isTotal)
    {
        for (int d = 0; d < int(data_.dataFields_.size()); ++d) {
            const int first = Count();
            side_.lines.push_back({.node = node, .data = d, .total = total, .isTotal = isTotal});
            AddHeading(level, 1, first, {.node = node, .text = data_.dataFields_[size_t(d)]->DisplayCaption(), .isTotal = isTotal});
        }
    }

    const TfwPivotData& data_;
    Axis& axis_;
    const bool ofRows_;
    Side& side_;
    std::vector<TfwPivotField*> fields_;
    int dataLevel_ = -1; // of the captions of several data fields
    int levels_ = 1;
};

void TfwPivotData::BuildSide(Axis& axis, bool ofRows) const { SideBuilder(*this, axis, ofRows).Build(); }
