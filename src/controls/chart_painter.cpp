/*
 * Draws a chart into a rectangle in three steps: the title, then the legend, then the body, where
 * each of the first two cuts its strip off the rectangle and hands on the rest. The body first
 * finds round steps for the values, then the plot area left beside the axis labels, and draws the
 * axes before the columns or lines that lie over them. Positions are worked out as shares from 0
 * to 1 and become points late, so that upright and lying charts share most of their code. Pies
 * need neither scale nor plot area.
 */
#include "controls/chart_painter.h"
#include "base/formats.h"
#include <QPainterPath>
#include <algorithm>
#include <cmath>

namespace {
// In the painter's own units, so they grow with its transformation.
constexpr int kGap = 8, kTick = 4, kKey = 10;
const QColor kChartInk(0x3C, 0x46, 0x50), kChartLine(0xC0, 0xC0, 0xC0), kChartGridLine(0xE8, 0xEA, 0xED);

// Gives the eight colours, then the same eight lighter, then starts over. Index 9 is the lighter
// second colour (9 / 8 is odd), index 16 the plain first one again. Legend and body have to pass
// the same index for the same thing.
QColor ChartColor(size_t index)
{
    static const QColor kColors[] = {QColor(0x2F, 0x6F, 0xB5), QColor(0xE0, 0x8A, 0x2E), QColor(0x4F, 0x9D, 0x55), QColor(0xC0, 0x50, 0x4D),
        QColor(0x7E, 0x62, 0xA8), QColor(0x3A, 0xA6, 0xB9), QColor(0xC9, 0xA2, 0x27), QColor(0x8C, 0x8C, 0x8C)};
    const QColor color = kColors[index % std::size(kColors)];
    return index / std::size(kColors) % 2 ? color.lighter(140) : color;
}

// Where something stands along a side of the given length.
int AlignedStart(ChartAlign align, int room, int length)
{
    // Default counts as centred: a length of 40 in a room of 100 starts at 30.
    return align == ChartAlign::Start ? 0 : align == ChartAlign::End ? room - length : (room - length) / 2;
}

// Round steps that leave enough room between their labels.
struct ValueScale {
    double low = 0, high = 1, step = 0.2;

    // Takes the wanted number of labels and rounds the step up to 1, 2, 5 or 10 times a power of
    // ten. Values from 3 to 47 with 5 labels give 47 / 5 = 9.4, so the step is 10 and the scale
    // runs from 0 to 50. From -12 to 47 it is 11.8, so the step is 20 and the scale runs from -20
    // to 60.
    ValueScale(const ChartData& data, int labels)
    {
        // Starting both at 0 keeps zero on the scale, where columns have their base.
        double least = 0, most = 0;
        for (const ChartSeries& series : data.series)
            for (const auto& value : series.values)
                if (value) {
                    least = std::min(least, *value);
                    most = std::max(most, *value);
                }
        // With no values, or nothing but zeros, the range would be empty, and the logarithm below
        // and the division in Share need one above zero.
        if (least == most) most = 1;
        const double rough = (most - least) / std::max(2, labels), power = std::pow(10, std::floor(std::log10(rough)));
        for (const double factor : {1., 2., 5., 10.})
            if (rough <= factor * power * 1.0000001) {
                step = factor * power;
                break;
            }
        // The small allowance keeps rounding errors from adding a step: a quotient of
        // 3.0000000000000004 would otherwise end the scale at 4 steps.
        low = std::floor(least / step + 1e-9) * step;
        high = std::ceil(most / step - 1e-9) * step;
    }
    double Share(double value) const { return (value - low) / (high - low); }
    int Count() const { return int(std::round((high - low) / step)); }
    // Rounds to a whole number of steps before multiplying, so errors don't add up from mark to
    // mark and the mark at zero is exactly 0.
    double At(int mark) const { return std::round(low / step + mark) * step; }
};

// Serves for a single painting. It keeps references to the painter, the data and the diagram,
// which have to outlive it. PaintTitle and PaintLegend return the room that is left for the next
// step.
class ChartPainter {
public:
    // Text is measured with the font the painter has now and for its device, so the font has to be
    // set beforehand.
    ChartPainter(QPainter& painter, const ChartData& data, const ChartDiagram& diagram)
        : p_(painter)
        , data_(data)
        , d_(diagram)
        , metrics_(painter.font(), painter.device())
        , lineHeight_(metrics_.height())
        , count_(int(data.categories.size()))
        , byCategory_(diagram.Kind == ChartKind::Pie || (diagram.Values.VaryColorsByCategory() && data.series.size() == 1))
    {
    }

    // Returns the rectangle unchanged if there is no text or the title is hidden.
    QRect PaintTitle(QRect rect, const ChartTitle& title)
    {
        const ChartPosition position = title.Position() == ChartPosition::Default ? ChartPosition::Top : title.Position();
        if (title.Text().isEmpty() || position == ChartPosition::None) return rect;
        p_.save();
        QFont font = p_.font();
        font.setBold(true);
        // A font holds its size either in pixels or in points, and pixelSize() is -1 for the
        // latter. Either way the title becomes a quarter larger: 16 pixels turn into 20, 10 points
        // into 12.5.
        if (font.pixelSize() > 0)
            font.setPixelSize(font.pixelSize() * 5 / 4);
        else
            font.setPointSizeF(font.pointSizeF() * 1.25);
        p_.setFont(font);
        p_.setPen(kChartInk);
        const QFontMetrics metrics(font, p_.device());
        const bool upright = position == ChartPosition::Left || position == ChartPosition::Right;
        // The room runs along the side on which the title stands, the height away from it.
        const int room = upright ? rect.height() : rect.width(), height = metrics.height() + kGap;
        const QString text = metrics.elidedText(title.Text(), Qt::ElideRight, room);
        const int start = AlignedStart(title.Alignment(), room, metrics.horizontalAdvance(text));
        // Upright text reads from bottom to top. After the turn by -90 degrees x runs upwards from
        // the bottom of the rectangle and y to the right, so the start is counted from below.
        if (upright) {
            const int x = position == ChartPosition::Left ? rect.left() : rect.right() - height;
            p_.translate(x, rect.bottom());
            p_.rotate(-90);
            p_.drawText(QPoint(start, metrics.ascent()), text);
        } else {
            const int y = position == ChartPosition::Top ? rect.top() : rect.bottom() - metrics.height();
            p_.drawText(QPoint(rect.left() + start, y + metrics.ascent()), text);
        }
        p_.restore();
        return Without(rect, position, height);
    }

    // Lays the entries out in a grid of equal cells, filled row by row, and returns what is left
    // beside it.
    QRect PaintLegend(QRect rect, const ChartLegend& general)
    {
        const ChartLegend& own = d_.Legend;
        // The diagram's own setting comes first, then the chart's, then the usual one. With
        // Default here and Bottom on the chart, the legend goes to the bottom.
        const auto pick = [](auto first, auto second, auto usual) {
            return first != decltype(first)::Default ? first : second != decltype(first)::Default ? second : usual;
        };
        const ChartPosition position = pick(own.Position(), general.Position(), ChartPosition::Right);
        const QStringList names = LegendTexts();
        if (position == ChartPosition::None || names.isEmpty()) return rect;
        const bool beside = position == ChartPosition::Left || position == ChartPosition::Right;
        const bool down = pick(own.Orientation(), general.Orientation(), beside ? ChartOrientation::Vertical : ChartOrientation::Horizontal)
            == ChartOrientation::Vertical;
        // Beside the plot the legend may take a third of the width at most; longer names are
        // shortened.
        const int most = beside ? rect.width() / 3 : rect.width();
        int widest = 0;
        for (const QString& name : names) widest = std::max(widest, metrics_.horizontalAdvance(name) + kKey + 3 * kGap / 2);
        widest = std::min(widest, most);
        // Above or below, as many cells as fit: in 400 units with cells of 90 that is 392 / 90 =
        // 4. The names can't be empty here, so the upper limit is at least 1 as std::clamp needs.
        const int across = down ? 1 : std::clamp((most - kGap) / std::max(1, widest), 1, int(names.size()));
        // Above or below, the lines may fill about a third of the height. With 200 units and lines
        // of 16 that is 66 / 16 - 1 = 3, against 11 beside the plot. One line remains even in the
        // smallest room.
        const int fits = std::max(1, (beside ? rect.height() : rect.height() / 3) / lineHeight_ - 1);
        // Rounded up: 10 names at 4 across need 3 lines.
        const int lines = std::min((int(names.size()) + across - 1) / across, fits);
        const QSize size(across * widest + kGap, lines * lineHeight_ + kGap);
        const ChartAlign align = pick(own.Alignment(), general.Alignment(), ChartAlign::Center);
        QPoint corner = rect.topLeft();
        if (beside) corner.ry() += AlignedStart(align, rect.height(), size.height());
        if (!beside) corner.rx() += AlignedStart(align, rect.width(), size.width());
        // The corner began at the top left, so just the right and bottom sides need moving.
        if (position == ChartPosition::Right) corner.setX(rect.right() - size.width());
        if (position == ChartPosition::Bottom) corner.setY(rect.bottom() - size.height());

        // Pen and brush set here serve the frame and the borders of the keys. They last through
        // the loop because DrawLabel restores what it changes.
        p_.setBrush(Qt::NoBrush);
        p_.setPen(kChartLine);
        if (pick(own.Border(), general.Border(), ChartBorder::None) == ChartBorder::Single) p_.drawRect(QRect(corner, size));
        const bool keyBorder = pick(own.KeyBorder(), general.KeyBorder(), ChartBorder::None) == ChartBorder::Single;
        for (int i = 0; i < int(names.size()) && i / across < lines; ++i) {
            const QPoint at = corner + QPoint(kGap / 2 + i % across * widest, kGap / 2 + i / across * lineHeight_);
            const QRect key(at.x(), at.y() + (lineHeight_ - kKey) / 2, kKey, kKey);
            // The number of the entry is the number of the series or category, which is what the
            // body colours by.
            p_.fillRect(key, ChartColor(size_t(i)));
            if (keyBorder) p_.drawRect(key);
            // The last cell that fits shows "…" when more names follow. With 12 names in 3 lines
            // of 3, that is cell 8.
            const bool cut = i / across == lines - 1 && i % across == across - 1 && i + 1 < int(names.size());
            DrawLabel(QRect(key.right() + kGap / 2, at.y(), widest - kKey - kGap, lineHeight_), cut ? "…" : names[i], Qt::AlignLeft);
        }
        return Without(rect, position, (beside ? size.width() : size.height()) + kGap);
    }

    void PaintBody(const QRect& rect)
    {
        // This also protects the divisions by the number of categories and of series further on.
        if (count_ == 0 || data_.series.empty()) {
            p_.setPen(kChartLine.darker(130));
            p_.drawText(rect, Qt::AlignCenter, "Žádná data");
            return;
        }
        // Slanted and round edges need smoothing; upright and lying rectangles stay sharper
        // without it.
        p_.setRenderHint(QPainter::Antialiasing, d_.Kind == ChartKind::Pie || d_.Kind == ChartKind::Line);
        if (d_.Kind == ChartKind::Pie) return PaintPies(rect);
        // Room for one label along the value axis: the width of a seven-digit number on lying
        // charts, two lines of text on upright ones. A height of 200 with lines of 16 allows 200 /
        // 32 = 6 labels.
        const int labelRoom = lying() ? metrics_.horizontalAdvance("0 000 000") + kGap : 2 * lineHeight_;
        // Uses the whole rectangle, since the plot area isn't known yet: PlotArea needs the texts
        // of the marks, and those come from the scale.
        const ValueScale scale(data_, std::min(10, (lying() ? rect.width() : rect.height()) / std::max(1, labelRoom)));
        // Points to a local variable, so whatever reads scale_ may run only from within this
        // method, after this line.
        scale_ = &scale;
        plot_ = PlotArea(rect);
        if (plot_.width() < 2 * kGap || plot_.height() < 2 * kGap) return;
        PaintAxes(rect);
        if (d_.Kind == ChartKind::Line)
            PaintLines();
        else
            PaintColumns();
    }

private:
    bool lying() const { return d_.Kind == ChartKind::Bar; } // categories go down, values to the right

    // Cuts a strip off one side. Callers settle Default and None beforehand, as both would fall to
    // the top here.
    static QRect Without(QRect rect, ChartPosition side, int taken)
    {
        switch (side) {
        case ChartPosition::Left: rect.setLeft(rect.left() + taken); break;
        case ChartPosition::Right: rect.setRight(rect.right() - taken); break;
        case ChartPosition::Bottom: rect.setBottom(rect.bottom() - taken); break;
        default: rect.setTop(rect.top() + taken);
        }
        return rect;
    }

    // The order is that of the colours: categories where they have colours of their own, otherwise
    // series.
    QStringList LegendTexts() const
    {
        if (byCategory_) return data_.categories;
        QStringList names;
        for (const ChartSeries& series : data_.series) names.push_back(series.name);
        return names;
    }

    // Shortens the text to the width of the rectangle and leaves the caller's pen as it was.
    void DrawLabel(const QRect& rect, const QString& text, Qt::Alignment alignment)
    {
        p_.save();
        p_.setPen(kChartInk);
        p_.drawText(rect, int(alignment | Qt::AlignVCenter) | Qt::TextSingleLine, metrics_.elidedText(text, Qt::ElideRight, rect.width()));
        p_.restore();
    }

    QString MarkText(int mark) const
    {
        const QString& format = d_.AxisValue.TickMarkLabelFormat();
        return Formats::Current().FormatNumber(scale_->At(mark), format.isEmpty() ? ",0.######" : format);
    }

    // What the marks of an axis and its title take beside the plot.
    int AxisRoom(const ChartAxis& axis, int labels) const
    {
        // A hidden axis takes no room at all. Otherwise labels of 30 with ticks outside and a
        // title in lines of 16 take 30 + 4, then 4, then 16 + 4, together 58.
        if (!axis.Visible()) return 0;
        const bool outside = axis.TickMarkKind() == ChartTicks::Outside || axis.TickMarkKind() == ChartTicks::Cross;
        return (axis.TickMarkLabels() ? labels + kGap / 2 : 0) + (outside ? kTick : 0)
            + (axis.Title().isEmpty() ? 0 : lineHeight_ + kGap / 2);
    }

    // Needs scale_, because the widest mark decides how far the plot stands from its side.
    QRect PlotArea(const QRect& rect) const
    {
        int widestMark = 0, widestCategory = 0;
        for (int mark = 0; mark <= scale_->Count(); ++mark) widestMark = std::max(widestMark, metrics_.horizontalAdvance(MarkText(mark)));
        for (const QString& category : data_.categories) widestCategory = std::max(widestCategory, metrics_.horizontalAdvance(category));
        const int ofValues = AxisRoom(d_.AxisValue, lying() ? lineHeight_ : widestMark);
        // On lying charts the category names stand beside the plot and get a third of the width at
        // most.
        const int ofCategories = AxisRoom(d_.AxisCategory, lying() ? std::min(widestCategory, rect.width() / 3) : lineHeight_);
        // The last labels reach beyond the plot by half of themselves.
        QRect plot = lying() ? rect.adjusted(ofCategories, kGap / 2, -widestMark / 2 - 2, -ofValues)
                             : rect.adjusted(ofValues, lineHeight_ / 2, -kGap / 2, -ofCategories);
        // The size stays the same. Moving the plot by the room of the value axis opens that room
        // on the opposite side.
        if (ValuesAtEnd()) plot = lying() ? plot.translated(0, ofValues) : plot.translated(-ofValues, 0);
        return plot;
    }
    bool ValuesAtEnd() const { return d_.AxisCategory.ValueAxisAtMaxCategory(); }

    // Along the categories from 0 to 1, along the values from 0 to 1.
    QPointF Place(double category, double value) const
    {
        // Turning the order here makes columns, lines, ticks and labels follow together.
        if (d_.AxisCategory.CategoriesInReverseOrder()) category = 1 - category;
        // QRect::bottom() is the last row inside, hence the + 1: value 0 falls on the lower edge
        // and value 1 exactly on plot_.top().
        return lying() ? QPointF(plot_.left() + value * plot_.width(), plot_.top() + category * plot_.height())
                       : QPointF(plot_.left() + category * plot_.width(), plot_.bottom() + 1 - value * plot_.height());
    }

    void Tick(const ChartAxis& axis, const QPointF& at, const QPointF& outward)
    {
        const ChartTicks kind = axis.TickMarkKind();
        if (kind == ChartTicks::None) return;
        // The outward direction has length 1. Outside runs from the axis outwards, Inside from
        // within up to the axis, and Cross does both.
        const QPointF from = kind == ChartTicks::Outside ? at : at - outward * kTick,
                      to = kind == ChartTicks::Inside ? at : at + outward * kTick;
        p_.setPen(kChartLine);
        p_.drawLine(from, to);
    }

    // Draws grid lines, ticks, labels, axis lines and titles. Grid lines have a switch of their
    // own and appear even where the axis is hidden.
    void PaintAxes(const QRect& rect)
    {
        const ChartValueAxis& values = d_.AxisValue;
        const ChartCategoryAxis& categories = d_.AxisCategory;
        // Distance of the labels from the axis, the same for all kinds of ticks.
        const int away = kTick + kGap / 2;
        for (int mark = 0; mark <= scale_->Count(); ++mark) {
            const double share = scale_->Share(scale_->At(mark));
            const QPointF from = lying() ? QPointF(plot_.left() + share * plot_.width(), plot_.bottom() + 1)
                                         : QPointF(plot_.left(), plot_.bottom() + 1 - share * plot_.height());
            // The opposite edge of the plot: the far end of the grid line, and the place of the
            // axis itself when it stands at the other end.
            const QPointF to = lying() ? QPointF(from.x(), plot_.top()) : QPointF(plot_.right() + 1, from.y());
            if (values.GridLines()) {
                p_.setPen(kChartGridLine);
                p_.drawLine(from, to);
            }
            if (!values.Visible()) continue;
            const QPointF at = ValuesAtEnd() ? to : from;
            // Turns the outward direction round: down becomes up on lying charts, left becomes
            // right on upright ones.
            const double side = ValuesAtEnd() ? -1 : 1;
            Tick(values, at, lying() ? QPointF(0, side) : QPointF(-side, 0));
            if (!values.TickMarkLabels()) continue;
            const int width = metrics_.horizontalAdvance(MarkText(mark)) + 2;
            const int x = lying() ? int(at.x()) - width / 2 : ValuesAtEnd() ? int(at.x()) + away : int(at.x()) - away - width;
            const int y = !lying() ? int(at.y()) - lineHeight_ / 2 : ValuesAtEnd() ? int(at.y()) - away - lineHeight_ : int(at.y()) + away;
            DrawLabel(QRect(x, y, width, lineHeight_), MarkText(mark), Qt::AlignHCenter);
        }
        const double room = double(lying() ? plot_.height() : plot_.width()) / count_;
        int widest = 1;
        for (const QString& category : data_.categories) widest = std::max(widest, metrics_.horizontalAdvance(category));
        // Labels that would be cut to nothing leave some of their neighbours out instead.
        const int wanted = lying() ? lineHeight_ : std::min(widest + kGap, 6 * lineHeight_);
        // Labels every nth category. Names 70 wide want 78 units; with 12 units for each category
        // that is 78 / 12 rounded up, so each seventh gets a label, with room for 84. The floor of
        // 0.01 keeps the quotient within bounds when there are very many categories.
        const int every = std::max(1, int(std::ceil(wanted / std::max(0.01, room))));
        // There is one edge more than there are categories. The last round adds the closing line
        // and perhaps a tick, but no label.
        for (int i = 0; i <= count_; ++i) {
            const QPointF edge = Place(double(i) / count_, 0);
            if (categories.GridLines()) {
                p_.setPen(kChartGridLine);
                p_.drawLine(edge, Place(double(i) / count_, 1));
            }
            if (!categories.Visible()) continue;
            if (i % every == 0) Tick(categories, edge, lying() ? QPointF(-1, 0) : QPointF(0, 1));
            if (i == count_ || i % every != 0 || !categories.TickMarkLabels()) continue;
            const QPointF middle = Place(CategoryMiddle(i), 0);
            const int labelRoom = lying() ? int(middle.x()) - away - rect.left() : std::max(int(room * every) - 2, 1);
            DrawLabel(lying() ? QRect(rect.left(), int(middle.y()) - lineHeight_ / 2, labelRoom, lineHeight_)
                              : QRect(int(middle.x()) - labelRoom / 2, int(middle.y()) + away, labelRoom, lineHeight_),
                data_.categories[i], lying() ? Qt::AlignRight : Qt::AlignHCenter);
        }
        p_.setPen(kChartLine);
        // The category line runs through zero, so columns below zero hang from it, while the
        // labels stay at the edge of the plot.
        const double zero = scale_->Share(0);
        if (categories.Visible()) p_.drawLine(Place(0, zero), Place(1, zero));
        // Finds the end where the value axis stands. Upright charts have it at 0, the left, and
        // lying ones at 1, the bottom, as their categories go down. ValuesAtEnd swaps the ends,
        // and the reversed order swaps them once more to undo what Place does.
        const double end = (ValuesAtEnd() != lying()) != categories.CategoriesInReverseOrder() ? 1 : 0;
        if (values.Visible()) p_.drawLine(Place(end, 0), Place(end, 1));
        PaintAxisTitle(values, rect, !lying());
        PaintAxisTitle(categories, rect, lying());
    }

    void PaintAxisTitle(const ChartAxis& axis, const QRect& rect, bool upright)
    {
        // The same conditions as in AxisRoom, so a title is drawn only where room was kept for it.
        if (axis.Title().isEmpty() || !axis.Visible()) return;
        // Aligned along the plot, not along the whole rectangle.
        const int room = upright ? plot_.height() : plot_.width();
        const QString text = metrics_.elidedText(axis.Title(), Qt::ElideRight, room);
        const int start = AlignedStart(axis.TitleAlignment(), room, metrics_.horizontalAdvance(text));
        p_.save();
        p_.setPen(kChartInk);
        // Just the value axis can change sides; the title of the categories stays at the left or
        // at the bottom.
        const bool atEnd = &axis == static_cast<const ChartAxis*>(&d_.AxisValue) && ValuesAtEnd();
        if (upright) {
            p_.translate(atEnd ? rect.right() - lineHeight_ : rect.left(), plot_.bottom());
            p_.rotate(-90);
            p_.drawText(QPoint(start, metrics_.ascent()), text);
        } else {
            p_.drawText(QPoint(plot_.left() + start, atEnd ? rect.top() + metrics_.ascent() : rect.bottom() - metrics_.descent()), text);
        }
        p_.restore();
    }

    // With ValueAxisBetweenCategories off, lines run from edge to edge: five categories stand at
    // 0, 0.25, 0.5, 0.75 and 1, otherwise at 0.1, 0.3 and so on. A single category stays in the
    // middle, as count_ - 1 would be zero.
    double CategoryMiddle(int index) const
    {
        if (d_.Kind == ChartKind::Line && !d_.AxisCategory.ValueAxisBetweenCategories() && count_ > 1) return double(index) / (count_ - 1);
        return (index + 0.5) / count_;
    }

    QString ValueText(const ChartSeries& series, double value) const
    {
        return Formats::Current().FormatNumber(value, series.format.isEmpty() ? ",0.##" : series.format);
    }

    void PaintColumns()
    {
        // The columns of a category share 76 % of its room. With 4 categories and 2 series that is
        // 0.19 together and 0.095 each, and the first column begins at 0.125 - 0.095 = 0.03.
        const double zero = scale_->Share(0), share = 0.76 / count_, width = share / double(data_.series.size());
        for (size_t s = 0; s < data_.series.size(); ++s) {
            const ChartSeries& series = data_.series[s];
            // A series may have fewer values than there are categories; surplus ones are left out.
            for (int i = 0; i < std::min(count_, int(series.values.size())); ++i) {
                if (!series.values[size_t(i)]) continue;
                const double value = *series.values[size_t(i)], end = scale_->Share(value);
                const double from = (i + 0.5) / count_ - share / 2 + width * double(s);
                // The 0.94 leaves a slit between neighbours. Values below zero, lying charts and
                // the reversed order can swap the corners, so the rectangle has to be normalized.
                const QRectF column = QRectF(Place(from, zero), Place(from + width * 0.94, end)).normalized();
                p_.fillRect(column, ChartColor(byCategory_ ? size_t(i) : s));
                if (d_.Values.BorderWidth() > 0) {
                    p_.setPen(QPen(kChartInk, d_.Values.BorderWidth()));
                    p_.setBrush(Qt::NoBrush);
                    p_.drawRect(column);
                }
                PaintCaption(column, ValueText(series, value), value < 0);
            }
        }
    }

    void PaintCaption(const QRectF& column, const QString& text, bool below)
    {
        const ChartCaptions position = d_.Values.CaptionPosition();
        if (position == ChartCaptions::None) return;
        const double width = metrics_.horizontalAdvance(text) + 2, height = lineHeight_;
        const bool inside = position != ChartCaptions::OutsideEnd;
        // A caption that doesn't fit its column is dropped, unless there is just one category.
        // Text 32 wide passes outside a column of 24, as 24 * 1.4 = 33.6, but not inside it.
        if ((lying() ? column.height() < height * 0.8 : column.width() * (inside ? 1 : 1.4) < width) && count_ > 1)
            return; // they would run into each other
        QRectF label(0, 0, width, height);
        label.moveCenter(column.center());
        // The base of a column below zero is its high end, so the sign swaps the sides. InsideEnd
        // goes to the high end for 5 and to the low end for -5; InsideBase does the reverse.
        if (position != ChartCaptions::Center) {
            // Along the value, towards its base or its end, and just beyond the end.
            const bool toHigh = (position == ChartCaptions::InsideBase) == below;
            // Outside, the label moves on by its own size and so clears the column.
            const double beyond = inside ? 0 : lying() ? width + 2 : height;
            if (lying() && toHigh) label.moveRight(column.right() + beyond - 1);
            if (lying() && !toHigh) label.moveLeft(column.left() - beyond + 1);
            if (!lying() && toHigh) label.moveTop(column.top() - beyond);
            if (!lying() && !toHigh) label.moveBottom(column.bottom() + beyond);
        }
        p_.setPen(inside ? QColor(Qt::white) : kChartInk);
        p_.drawText(label, Qt::AlignCenter, text);
    }

    void PaintLines()
    {
        // With more categories than this, dots and captions would cover the line.
        constexpr int kMostMarks = 60;
        for (size_t s = 0; s < data_.series.size(); ++s) {
            const ChartSeries& series = data_.series[s];
            QPolygonF line;
            // Draws the points gathered so far and begins a new stretch. It runs at each gap, so a
            // line breaks there instead of bridging it; with no points gathered it draws nothing.
            const auto flush = [&] {
                p_.setPen(QPen(ChartColor(s), 2));
                if (line.size() > 1) p_.drawPolyline(line);
                p_.setPen(Qt::NoPen);
                p_.setBrush(ChartColor(s));
                // A lone point between gaps has no line, so it keeps its dot even in a crowded
                // chart.
                if (count_ <= kMostMarks || line.size() == 1)
                    for (const QPointF& point : line) p_.drawEllipse(point, 3, 3);
                line.clear();
            };
            for (int i = 0; i < std::min(count_, int(series.values.size())); ++i) {
                if (const auto& value = series.values[size_t(i)])
                    line.push_back(Place(CategoryMiddle(i), scale_->Share(*value)));
                else
                    flush();
            }
            flush();
            if (d_.Values.CaptionPosition() == ChartCaptions::None || count_ > kMostMarks) continue;
            p_.setPen(kChartInk);
            // A second pass, so that the captions lie over the finished line of their series.
            // Whatever position is chosen, they stand above the point.
            for (int i = 0; i < std::min(count_, int(series.values.size())); ++i)
                if (const auto& value = series.values[size_t(i)]) {
                    const QPointF point = Place(CategoryMiddle(i), scale_->Share(*value));
                    p_.drawText(
                        QRectF(point.x() - 60, point.y() - lineHeight_ - 3, 120, lineHeight_), Qt::AlignCenter, ValueText(series, *value));
                }
        }
    }

    // One pie for each series; what is below zero has no slice.
    void PaintPies(const QRect& rect)
    {
        // The pies stand side by side in equal widths. Names go below them only if there are
        // several.
        const int width = rect.width() / int(data_.series.size()), names = data_.series.size() > 1 ? lineHeight_ + kGap / 2 : 0;
        for (size_t s = 0; s < data_.series.size(); ++s) {
            const ChartSeries& series = data_.series[s];
            const QRect room(rect.left() + int(s) * width, rect.top(), width, rect.height());
            if (names) DrawLabel(QRect(room.left(), room.bottom() - lineHeight_, width, lineHeight_), series.name, Qt::AlignHCenter);
            double sum = 0;
            for (const auto& value : series.values) sum += std::max(0., value.value_or(0));
            const int size = std::min(width, rect.height() - names) - 4 * kGap;
            // Without a value above zero there is no pie, and the division by the sum below is
            // avoided.
            if (sum <= 0 || size <= 0) continue;
            QRectF pie(0, 0, size, size);
            pie.moveCenter(QPointF(room.center()) - QPointF(0, names / 2.));
            double from = 90; // from the top, clockwise
            for (size_t i = 0; i < series.values.size(); ++i) {
                // Values 1 and 3 give 90 and 270 degrees. Qt counts angles counter-clockwise,
                // hence the negative span in arcTo.
                const double value = std::max(0., series.values[i].value_or(0)), span = 360 * value / sum;
                // The index still moves on, so later slices keep the colours the legend shows for
                // their categories.
                if (value <= 0) continue;
                QPainterPath slice(pie.center());
                slice.arcTo(pie, from, -span);
                slice.closeSubpath();
                p_.setPen(QPen(Qt::white, std::max(1, d_.Values.BorderWidth())));
                p_.setBrush(ChartColor(i));
                p_.drawPath(slice);
                constexpr double kLeastForText = 14; // degrees
                if (d_.Values.CaptionPosition() != ChartCaptions::None && span >= kLeastForText) {
                    // The text goes to the middle of the slice, about two thirds of the radius
                    // out. A first slice of 90 degrees has its middle at 45, up and to the right;
                    // the sine is negated because y grows downwards.
                    const double angle = (from - span / 2) * M_PI / 180, away = size * 0.33;
                    const QPointF middle = pie.center() + QPointF(std::cos(angle) * away, -std::sin(angle) * away);
                    p_.setPen(Qt::white);
                    p_.drawText(QRectF(middle.x() - 60, middle.y() - lineHeight_ / 2., 120, lineHeight_), Qt::AlignCenter,
                        ValueText(series, value));
                }
                from -= span;
            }
        }
    }

    QPainter& p_;
    const ChartData& data_;
    const ChartDiagram& d_;
    // Has to stand before lineHeight_, which is initialized from it.
    const QFontMetrics metrics_;
    const int lineHeight_;
    const int count_;
    const bool byCategory_; // colours tell categories apart, not series
    // Set by PaintBody, as is plot_; null until then, and unused for pies.
    const ValueScale* scale_ = nullptr;
    QRect plot_;
};
}

void PaintChart(QPainter& painter, const QRect& rect, const ChartData& data, const ChartDiagram& diagram, const ChartLegend& legend,
    const ChartTitle& title)
{
    // Pens, brushes and the smoothing changed on the way are undone for the caller at the end.
    painter.save();
    ChartPainter chart(painter, data, diagram);
    const QRect below = chart.PaintTitle(rect.adjusted(kGap, kGap, -kGap, -kGap), title);
    // The title is cut off first and so spans its whole side; the legend and the plot share what
    // remains.
    chart.PaintBody(chart.PaintLegend(below, legend));
    painter.restore();
}
