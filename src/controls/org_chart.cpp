/*
 * Reads the rows of a data set into a tree, lays it out as boxes and lines in a graphics scene,
 * and lets mouse, keys and drops work on it. Nodes stand in the order of the records, so an index
 * serves both as node and, plus one, as record number. Read links the rows, Measure finds the
 * heights, and Arrange rebuilds the whole scene from them; these must run in that order. Selecting
 * moves the data set's record, and the data set reports its moves back, so a flag shared by both
 * ways breaks the circle.
 */
#include "controls/org_chart.h"
#include "controls/grid_print.h"
#include "controls/grid_site.h"
#include "controls/grid_theme.h"
#include <QApplication>
#include <QDrag>
#include <QGraphicsItem>
#include <QMimeData>
#include <QMouseEvent>
#include <QPagedPaintDevice>
#include <QScopedValueRollback>
#include <algorithm>
#include <cmath>

namespace {

constexpr double kWidth = 150, kLeastHeight = 50, kGap = 14, kLevelGap = 34, kPadding = 6, kSign = 12;
constexpr int kNodeText = Qt::AlignLeft | Qt::AlignVCenter | Qt::TextWordWrap;
constexpr int kNode = 0; // data of an item: the node's index
constexpr int kLeastZoom = 10, kMostZoom = 300;
constexpr double kZoomStep = 1.1;
const QColor kSelected(0x87, 0xCE, 0xEB); // sky blue

}

// Holds only the index and looks its node up at each use, so a new selection or drop mark needs
// just a repaint. An index is good until the nodes are read again; Arrange then replaces all
// boxes.
class TfwOrgChart::Box final : public QGraphicsItem {
public:
    Box(const TfwOrgChart& chart, int node)
        : chart_(chart)
        , node_(node)
    {
        setData(kNode, node);
    }
    // Covers the thicker pen of a drop target and the strip with the fold sign below the box. As
    // no shape is given, this rectangle also decides what the mouse hits, which makes the strip
    // clickable.
    QRectF boundingRect() const override { return Get().box.adjusted(-2, -2, 2, kSign + 1); }
    void paint(QPainter* painter, const QStyleOptionGraphicsItem*, QWidget*) override
    {
        const Node& node = Get();
        const bool isTarget = chart_.dropMark_ == node_;
        painter->setPen(isTarget ? QPen(Qt::darkBlue, 3) : QPen(Qt::gray));
        painter->setBrush(node.key == chart_.selected_ ? kSelected : QColor(Qt::white));
        painter->drawRoundedRect(node.box, 3, 3);
        painter->setPen(Qt::black);
        painter->setFont(chart_.FontOf(node.bold));
        painter->drawText(node.box.adjusted(kPadding, 2, -kPadding, -2), kNodeText, node.text);
        if (node.children.empty()) return;
        const QRectF sign(node.box.center().x() - kSign / 2, node.box.bottom(), kSign, kSign);
        painter->setBrush(Qt::white);
        painter->drawRect(sign);
        painter->drawLine(QPointF(sign.left() + 3, sign.center().y()), QPointF(sign.right() - 3, sign.center().y()));
        // The upright stroke turns the minus into a plus: there is something to open.
        if (node.folded) painter->drawLine(QPointF(sign.center().x(), sign.top() + 3), QPointF(sign.center().x(), sign.bottom() - 3));
    }

private:
    const Node& Get() const { return chart_.nodes_[size_t(node_)]; }
    const TfwOrgChart& chart_;
    int node_;
};

TfwOrgChart::TfwOrgChart(QWidget* parent)
    : QGraphicsView(parent)
{
    setScene(new QGraphicsScene(this));
    setRenderHint(QPainter::Antialiasing);
    setAcceptDrops(true);
    Owner = this;
}

void TfwOrgChart::Bind(DataSource& source, const QString& key, const QString& parent, const QString& text)
{
    // The field names must be in place before the source is set, because the link's notices lead
    // to Read, which looks the fields up.
    keyField_ = key;
    parentField_ = parent;
    textField_ = text;
    SetSource(&source);
    Read();
}

void TfwOrgChart::RecordChanged(Field*)
{
    // No rebuilding while a record is being edited or while Select itself moves the record.
    if (!isSelecting_ && !Editing()) Read();
}

void TfwOrgChart::DataSetScrolled(int)
{
    // Record numbers start at 1, nodes at 0: record 3 is nodes_[2]. A row in a ring isn't found by
    // Select, so scrolling to it clears the selection.
    const int row = GetDataSet()->RecNo() - 1;
    if (!isSelecting_ && row >= 0 && row < int(nodes_.size())) Select(Variant(nodes_[size_t(row)].key));
}

// Rows whose parent is missing stand at the top. A ring of rows has no top: it isn't shown, and its keys name nobody.
void TfwOrgChart::Read()
{
    if (isSelecting_) return;
    // Rows may have moved or gone, so what was folded is remembered by key, not by index.
    QHash<QString, bool> folded;
    for (const Node& node : nodes_) folded[node.key.ToText()] = node.folded;
    nodes_.clear();
    places_.clear();
    tops_.clear();
    if (DataSet* const rows = Active() ? GetDataSet() : nullptr) {
        const int key = rows->FieldByName(keyField_).Index(), above = rows->FieldByName(parentField_).Index(),
                  text = rows->FieldByName(textField_).Index(), count = rows->RecordCount();
        nodes_.resize(size_t(count));
        // All keys are entered before any parent is looked up, since a parent may come later than
        // its children. Keys must be unique: of two equal ones the later row gets the children.
        for (int row = 0; row < count; ++row) {
            Node& node = nodes_[size_t(row)];
            node.key = rows->ValueAt(row, key);
            node.text = rows->ValueAt(row, text).ToText();
            node.folded = folded.value(node.key.ToText());
            places_[node.key.ToText()] = row;
        }
        for (int row = 0; row < count; ++row) {
            const int parent = nodes_[size_t(row)].parent = IndexOf(rows->ValueAt(row, above));
            (parent < 0 ? tops_ : nodes_[size_t(parent)].children).push_back(row);
        }
    }
    // Now only what can be reached from the top is entered. If row 1 has no parent while 2 and 3
    // name each other, tops_ holds just row 1, and the keys of 2 and 3 are no longer found. They
    // keep their places in nodes_, so record numbers still fit.
    places_.clear();
    std::vector<int> known = tops_;
    // The list grows while it is walked, hence the index. It ends because each row hangs below one
    // parent at most and so is added once.
    for (size_t next = 0; next < known.size(); ++next) {
        const Node& node = nodes_[size_t(known[next])];
        places_[node.key.ToText()] = known[next];
        known.insert(known.end(), node.children.begin(), node.children.end());
    }
    if (IndexOf(selected_) < 0) selected_ = {};
    Measure();
    Arrange();
}

// Keys are compared as text.
int TfwOrgChart::IndexOf(const Variant& key) const { return key.IsNull() ? -1 : places_.value(key.ToText(), -1); }

QFont TfwOrgChart::FontOf(bool bold) const
{
    QFont face = font();
    // A size in points would grow with the resolution of a printer, on top of the scaling in
    // Print, and the text would no longer fit the boxes measured for the screen.
    face.setPixelSize(QFontInfo(face).pixelSize()); // also on paper
    face.setBold(bold);
    return face;
}

// Layout

void TfwOrgChart::Measure()
{
    const QFontMetricsF plain(FontOf(false)), strong(FontOf(true));
    // Narrow as the text area of a box and practically endless downwards, so that the text wraps
    // as it will when painted.
    const QRectF room(0, 0, kWidth - 2 * kPadding, 1e5);
    for (Node& node : nodes_) {
        node.bold = IsBold && IsBold(node.text);
        // The 4 are the margins of 2 above and below that Box::paint leaves. A text 60 high gives
        // a box of 64; one of 20 gets the least height, 50.
        node.height = std::max(kLeastHeight, (node.bold ? strong : plain).boundingRect(room, kNodeText, node.text).height() + 4);
    }
}

// Everybody stands in the middle above those below him.
void TfwOrgChart::Arrange()
{
    // Deletes every box and line. The layout then goes in three rounds: spans and level sizes of
    // all trees, places, which need the final level sizes, and drawing, which needs the places.
    scene()->clear();
    dropMark_ = -1;
    std::vector<double> levels; // how much room each takes
    for (const int top : tops_) MeasureSpan(top, 0, levels);
    double across = 0;
    for (const int top : tops_) {
        Place(top, across, 0, levels);
        across += nodes_[size_t(top)].span + kGap;
    }
    for (const int top : tops_) Draw(top);
    // Set by hand because the rectangle that a scene keeps itself only grows, and folding makes
    // the chart smaller.
    scene()->setSceneRect(scene()->itemsBoundingRect().adjusted(-kGap, -kGap, kGap, kGap));
}

// Works from the leaves up: a node takes the room of its children side by side, or its own if that
// is more. Folded children aren't measured.
void TfwOrgChart::MeasureSpan(int index, size_t depth, std::vector<double>& levels)
{
    Node& node = nodes_[size_t(index)];
    // Depth grows by one per call, so one new entry is always enough.
    if (levels.size() <= depth) levels.push_back(0);
    levels[depth] = std::max(levels[depth], Rotated() ? kWidth : node.height);
    // Starts one gap short, as each child adds one and the last needs none. Two leaves 150 wide
    // give -14 + 164 + 164 = 314.
    double below = -kGap;
    if (!node.folded)
        for (const int child : node.children) {
            MeasureSpan(child, depth + 1, levels);
            below += nodes_[size_t(child)].span + kGap;
        }
    node.span = std::max(below, Rotated() ? node.height : kWidth);
}

// Gives the node its box within the room that starts at from, then shares that room among its
// children. Boxes of one depth begin at the same line, behind the largest box of each level above.
void TfwOrgChart::Place(int index, double from, size_t depth, const std::vector<double>& levels)
{
    Node& node = nodes_[size_t(index)];
    double level = 0;
    for (size_t above = 0; above < depth; ++above) level += levels[above] + kLevelGap;
    // In a span of 314 a box 150 wide starts 82 in.
    const double own = Rotated() ? node.height : kWidth, start = from + (node.span - own) / 2;
    node.box = Rotated() ? QRectF(level, start, kWidth, own) : QRectF(start, level, own, node.height);
    if (node.folded || node.children.empty()) return;
    double below = -kGap;
    for (const int child : node.children) below += nodes_[size_t(child)].span + kGap;
    // Matters when the node needs more room than its children: turned sideways, a node 200 high
    // with one child of 50 puts it 75 further on, in the middle.
    double next = from + (node.span - below) / 2;
    for (const int child : node.children) {
        Place(child, next, depth + 1, levels);
        next += nodes_[size_t(child)].span + kGap;
    }
}

void TfwOrgChart::Draw(int index)
{
    const Node& node = nodes_[size_t(index)];
    // The scene owns the box from here on; clear() deletes it.
    scene()->addItem(new Box(*this, index));
    if (node.folded) return;
    for (const int child : node.children) {
        Draw(child);
        const QRectF& box = nodes_[size_t(child)].box;
        const QPointF from =
                          Rotated() ? QPointF(node.box.right(), node.box.center().y()) : QPointF(node.box.center().x(), node.box.bottom()),
                      to = Rotated() ? QPointF(box.left(), box.center().y()) : QPointF(box.center().x(), box.top());
        // The bend lies half a level gap before the child. Siblings start at the same level, so
        // their lines share one crossbar.
        const double middle = (Rotated() ? to.x() : to.y()) - kLevelGap / 2;
        QPainterPath line(from);
        line.lineTo(Rotated() ? QPointF(middle, from.y()) : QPointF(from.x(), middle));
        line.lineTo(Rotated() ? QPointF(middle, to.y()) : QPointF(to.x(), middle));
        line.lineTo(to);
        // Below the boxes, and without a node index, so TargetAt passes over lines.
        scene()->addPath(line, QPen(Qt::gray))->setZValue(-1);
    }
}

void TfwOrgChart::PropertyChanged(const NamedProperty& property)
{
    if (&property == &Rotated) {
        Arrange();
        // Scrolls the selected node back into view after everything moved; OnSelected runs again,
        // too.
        Select(selected_);
    } else if (&property == &Zoom) {
        // Assigning the allowed value calls this method once more, and that call sets the
        // transform: 500 becomes 300 and is applied then. The transform replaces the former one,
        // so zooming doesn't add up.
        if (const int allowed = std::clamp(Zoom(), kLeastZoom, kMostZoom); allowed != Zoom())
            Zoom = allowed;
        else
            setTransform(QTransform::fromScale(Zoom() / 100.0, Zoom() / 100.0));
    }
}

void TfwOrgChart::changeEvent(QEvent* event)
{
    QGraphicsView::changeEvent(event);
    if (event->type() != QEvent::FontChange) return;
    // Another font changes the wrapping and with it the heights, so they must be measured before
    // the layout.
    Measure();
    Arrange();
}

// Nodes

Variant TfwOrgChart::FirstTop() const { return tops_.empty() ? Variant() : nodes_[size_t(tops_.front())].key; }

Variant TfwOrgChart::ParentOf(const Variant& key) const
{
    const int node = IndexOf(key);
    return node < 0 || nodes_[size_t(node)].parent < 0 ? Variant() : nodes_[size_t(nodes_[size_t(node)].parent)].key;
}

int TfwOrgChart::DepthOf(const Variant& key) const
{
    int depth = 0;
    // Ends for certain: IndexOf finds only nodes that hang below a top, so the way up can't run in
    // a ring.
    for (int node = IndexOf(key); node >= 0 && nodes_[size_t(node)].parent >= 0; node = nodes_[size_t(node)].parent) ++depth;
    return depth;
}

// Collects level by level and then turns the list round. With B and C below A and D below B, it
// finds B, C, D and returns D, C, B. An unknown key gives an empty list.
std::vector<Variant> TfwOrgChart::Below(const Variant& key) const
{
    std::vector<Variant> found;
    std::vector<int> open;
    if (const int node = IndexOf(key); node >= 0) open = nodes_[size_t(node)].children;
    for (size_t next = 0; next < open.size(); ++next) {
        const Node& node = nodes_[size_t(open[next])];
        found.push_back(node.key);
        open.insert(open.end(), node.children.begin(), node.children.end());
    }
    std::ranges::reverse(found);
    return found;
}

// An unknown or null key clears the selection and leaves the data set where it is. OnSelected runs
// in both cases.
void TfwOrgChart::Select(const Variant& key)
{
    const int node = IndexOf(key);
    selected_ = node < 0 ? Variant() : key;
    if (node >= 0) {
        // Must be set before the record moves: the data set's notices then neither select again
        // nor read the rows anew, so the index stays good to the end of this block.
        const QScopedValueRollback selecting(isSelecting_, true);
        GetDataSet()->SetRecNo(node + 1);
        bool isHidden = false;
        for (int above = nodes_[size_t(node)].parent; above >= 0; above = nodes_[size_t(above)].parent)
            isHidden |= std::exchange(nodes_[size_t(above)].folded, false);
        // Before scrolling, because a node that was hidden has no current box until the layout is
        // made again.
        if (isHidden) Arrange();
        ensureVisible(nodes_[size_t(node)].box, int(kGap), int(kGap));
    }
    viewport()->update();
    if (OnSelected) OnSelected();
}

void TfwOrgChart::ExpandAll(bool expanded)
{
    // Leaves are never marked as folded, since they have nothing to hide.
    for (Node& node : nodes_) node.folded = !expanded && !node.children.empty();
    Arrange();
    if (OnFolded) OnFolded();
}

void TfwOrgChart::Fold(int index, bool folded)
{
    Node& node = nodes_[size_t(index)];
    // Nothing is laid out or reported for a leaf or when the state stays the same.
    if (node.children.empty() || node.folded == folded) return;
    node.folded = folded;
    Arrange();
    if (OnFolded) OnFolded();
}

void TfwOrgChart::Print(QPagedPaintDevice& device, const QString& title, const QString& origin)
{
    // The highlight isn't printed; the selection comes back when this method ends.
    const QScopedValueRollback unselected(selected_, Variant());
    QPainter painter(&device);
    // One unit becomes 1/96 inch, as on a usual screen: at 1200 dots per inch the painter scales
    // by 12.5. Paper size and title are then reckoned in these units.
    const double toPaper = device.logicalDpiY() / 96.0;
    painter.scale(toPaper, toPaper);
    const QSizeF paper = QSizeF(device.width(), device.height()) / toPaper;
    const GridTheme theme(PaperFont());
    theme.DrawPageTitle(painter, int(paper.width()), title, origin);
    const double top = theme.headerHeight + kGap;
    const QRectF all = scene()->sceneRect();
    if (all.isEmpty()) return;
    // The tighter direction decides, and 1 is the limit: a chart 1500 wide on paper 750 wide is
    // halved, a small one keeps its size.
    const double scale = std::min({1.0, paper.width() / all.width(), (paper.height() - top) / all.height()});
    scene()->render(&painter, QRectF(QPointF(0, top), all.size() * scale), all);
}

// By mouse

TfwOrgChart::Target TfwOrgChart::TargetAt(const QPoint& point) const
{
    const QPointF at = mapToScene(point);
    for (const QGraphicsItem* item : items(point))
        if (item->data(kNode).isValid()) {
            const Node& node = nodes_[size_t(item->data(kNode).toInt())];
            // Outside the box but still hit means the strip around it, which counts as below only
            // while the node is folded.
            return {node.key, node.folded && !node.box.contains(at)};
        }
    return {};
}

void TfwOrgChart::mousePressEvent(QMouseEvent* event)
{
    // Kept even when no node is hit, because mouseMoveEvent asks what lay under this point.
    pressed_ = event->pos();
    const int node = IndexOf(TargetAt(event->pos()).node);
    if (node < 0) return;
    // The left button beside the box, on the strip with the sign, folds or opens and leaves the
    // selection alone.
    if (event->button() == Qt::LeftButton && !nodes_[size_t(node)].box.contains(mapToScene(event->pos())))
        Fold(node, !nodes_[size_t(node)].folded);
    else
        Select(nodes_[size_t(node)].key);
}

void TfwOrgChart::mouseMoveEvent(QMouseEvent* event)
{
    // A drag needs a handler, the left button, a start on the selected node and enough distance,
    // so a shaky click doesn't begin one. Comparing with the selection also makes sure that its
    // index exists below.
    if (!(event->buttons() & Qt::LeftButton) || selected_.IsNull() || !OnDragOver || TargetAt(pressed_).node != selected_
        || (event->pos() - pressed_).manhattanLength() < QApplication::startDragDistance())
        return;
    auto* const drag = new QDrag(this);
    auto* const content = new QMimeData;
    // The content only marks the kind of drag. What is dragged is learnt from the source that the
    // handlers get.
    content->setData(TfwGridSite::kDraggedRows, QByteArray(1, '1'));
    drag->setMimeData(content);
    const QRect box = mapFromScene(nodes_[size_t(IndexOf(selected_))].box).boundingRect();
    drag->setPixmap(viewport()->grab(box));
    // The picture hangs at the pointer just where the box was gripped.
    drag->setHotSpot(pressed_ - box.topLeft());
    drag->exec(Qt::MoveAction);
}

void TfwOrgChart::mouseDoubleClickEvent(QMouseEvent* event)
{
    if (const int node = IndexOf(TargetAt(event->pos()).node); node >= 0) Fold(node, !nodes_[size_t(node)].folded);
}

// Steps multiply: 100 goes to 110 and then 121, and a step back from 110 gives 100.
// PropertyChanged keeps the limits.
void TfwOrgChart::ZoomBy(double steps) { Zoom = int(std::lround(Zoom() * std::pow(kZoomStep, steps))); }

void TfwOrgChart::wheelEvent(QWheelEvent* event)
{
    if (event->modifiers() & Qt::ControlModifier)
        ZoomBy(event->angleDelta().y() / 120.0);
    else
        QGraphicsView::wheelEvent(event);
}

void TfwOrgChart::MarkDrop(int node)
{
    // Drag events come in a stream, so it repaints only when the mark moves.
    if (std::exchange(dropMark_, node) != node) viewport()->update();
}

void TfwOrgChart::dragEnterEvent(QDragEnterEvent* event) { event->setAccepted(event->mimeData()->hasFormat(TfwGridSite::kDraggedRows)); }

void TfwOrgChart::dragMoveEvent(QDragMoveEvent* event)
{
    const QPoint at = event->position().toPoint();
    // Scrolling comes before the target is looked up, since it changes what lies under the
    // pointer.
    ensureVisible(QRectF(mapToScene(at), QSizeF(1, 1)), int(kLevelGap), int(kLevelGap)); // near the edge it scrolls
    const Target target = TargetAt(at);
    const bool may = OnDragOver && OnDragOver(event->source(), target);
    MarkDrop(may ? IndexOf(target.node) : -1);
    event->setAccepted(may);
}

void TfwOrgChart::dragLeaveEvent(QDragLeaveEvent*) { MarkDrop(-1); }

void TfwOrgChart::dropEvent(QDropEvent* event)
{
    const Target target = TargetAt(event->position().toPoint());
    MarkDrop(-1);
    // Asks once more, as the answer must hold for this very spot. The target carries a key, not an
    // index, so it stays good even if the handler changes the rows.
    const bool may = OnDrop && OnDragOver && OnDragOver(event->source(), target);
    event->setAccepted(may);
    if (may) OnDrop(event->source(), target);
}

// By keys

// Arrows go where they point: to the one above, the first below, the neighbours.
int TfwOrgChart::Neighbour(int key) const
{
    const int node = IndexOf(selected_);
    // With nothing selected, any arrow starts at the first top.
    if (node < 0) return tops_.empty() ? -1 : tops_.front();
    const Node& from = nodes_[size_t(node)];
    const std::vector<int>& row = from.parent < 0 ? tops_ : nodes_[size_t(from.parent)].children;
    const auto place = std::ranges::find(row, node);
    // At either end of the row, and below a leaf, the node itself is returned, so the selection
    // stays. A top has no parent and gives -1, which the caller ignores.
    const int before = place == row.begin() ? node : *(place - 1), behind = place + 1 == row.end() ? node : *(place + 1),
              below = from.children.empty() ? node : from.children.front();
    // Turned sideways, the axes swap: up and down walk among siblings, left goes to the parent and
    // right to the first child.
    switch (key) {
    case Qt::Key_Up: return Rotated() ? before : from.parent;
    case Qt::Key_Down: return Rotated() ? behind : below;
    case Qt::Key_Left: return Rotated() ? from.parent : before;
    default: return Rotated() ? below : behind;
    }
}

void TfwOrgChart::keyPressEvent(QKeyEvent* event)
{
    const int node = IndexOf(selected_);
    // Ctrl matters only for up and down; left and right walk with or without it.
    const bool zooms = event->modifiers() & Qt::ControlModifier;
    switch (event->key()) {
    case Qt::Key_Up:
    case Qt::Key_Down:
        if (zooms) {
            ZoomBy(event->key() == Qt::Key_Up ? 1 : -1);
            return;
        }
        [[fallthrough]];
    case Qt::Key_Left:
    case Qt::Key_Right:
        // Select opens what hides its node, so an arrow that leads below a folded node unfolds it.
        if (const int next = Neighbour(event->key()); next >= 0) Select(Variant(nodes_[size_t(next)].key));
        return;
    case Qt::Key_Plus:
    case Qt::Key_Minus:
        if (node >= 0) Fold(node, event->key() == Qt::Key_Minus);
        return;
    default: QGraphicsView::keyPressEvent(event);
    }
}
