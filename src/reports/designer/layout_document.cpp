/*
 * Edits the tree of a report layout and keeps its selection, the places of its bands on the page
 * and the steps to undo and redo. Nodes are addressed by paths of child indexes from the root, so
 * a path goes stale when siblings before it come, go or swap. Edits by the user run through
 * Change, which keeps the state before them, arranges the bands anew and calls OnChanged. Elements
 * store places relative to their band; hit tests and moves add the margin and the top of the band
 * from bands_, which Arrange rebuilds.
 */
#include "reports/designer/layout_document.h"
#include "base/error.h"
#include "base/formats.h"
#include "reports/engine/elements.h"
#include <QRegularExpression>
#include <algorithm>
#include <cmath>
#include <limits>
#include <map>

namespace {

constexpr double kLine = 336, kUsualBand = 500; // of letters of the usual size

// In the order in which they are printed. Parts of one rank follow each other as they stand in the layout.
struct BandKind {
    const char* name;
    int rank;
};
// List shares a rank with Title and Summary here, and with Row below, so among these the order in
// the layout decides.
constexpr BandKind kReportParts[] = {{"PageHeader", 0}, {"Title", 1}, {"List", 1}, {"Summary", 1}, {"PageFooter", 2}};
constexpr BandKind kListParts[] = {
    {"Header", 0}, {"GroupHeader", 1}, {"Row", 2}, {"List", 2}, {"GroupFooter", 3}, {"Footer", 4}, {"Empty", 5}};

template <size_t N> int RankIn(const BandKind (&kinds)[N], const QString& kind)
{
    // An unknown kind gives -1. IsBand relies on that, and PrintedOrder leaves such nodes out.
    const auto found = std::find_if(kinds, kinds + N, [&](const BandKind& known) { return kind == QLatin1StringView(known.name); });
    return found == kinds + N ? -1 : found->rank;
}

int RankOf(const LayoutNode& parent, const LayoutNode& child)
{
    return parent.kind == "List" ? RankIn(kListParts, child.kind) : RankIn(kReportParts, child.kind);
}

// Goes depth first and hands over full paths from the root, provided that path is the one of node.
// It doesn't enter the children of an element, and work must not add or remove nodes while the
// loop stands on them.
template <typename Work> void ForElements(const LayoutNode& node, const NodePath& path, const Work& work)
{
    for (size_t i = 0; i < node.children.size(); ++i) {
        NodePath inner = path;
        inner.push_back(int(i));
        if (IsElement(node.children[i]))
            work(inner, node.children[i]);
        else
            ForElements(node.children[i], inner, work);
    }
}

bool IsSame(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }

QString FreeAmong(const QStringList& taken, const QString& name)
{
    QString free = name;
    // Numbers start at 2 and case is ignored: with "Name" and "name2" taken, "Name" becomes
    // "Name3".
    for (int number = 2; taken.contains(free, Qt::CaseInsensitive); ++number) free = name + QString::number(number);
    return free;
}

// The path must not be empty: the root has no parent.
NodePath ParentOf(NodePath path)
{
    path.pop_back();
    return path;
}

// "[Set.Field]" and nothing else
QRegularExpressionMatch FieldOf(const LayoutNode& element)
{
    // Captures the set and then the field. A text such as "[sum(A.B)]", or one with words around
    // the brackets, doesn't match, so AddSums passes it over.
    static const QRegularExpression kField("^\\[(\\w+)\\.(\\w+)\\]$");
    return kField.match(element.kind == "Text" ? element.values.value("Text") : QString());
}

}

bool IsBand(const LayoutNode& node)
{
    // List stands in both tables for its rank only; it holds bands and is none itself.
    return node.kind != "List" && (RankIn(kReportParts, node.kind) >= 0 || RankIn(kListParts, node.kind) >= 0);
}

// Whatever is neither band, list nor root counts as an element, unknown kinds included.
bool IsElement(const LayoutNode& node) { return !IsBand(node) && node.kind != "List" && node.kind != "FwReport"; }

QRectF PlaceIn(const LayoutNode& element)
{
    // The order is left, top, width, height. Missing or unreadable parts become 0, so "100 200
    // 3000" has no height.
    const QStringList at = element.values.value("At").split(' ', Qt::SkipEmptyParts);
    return {at.value(0).toDouble(), at.value(1).toDouble(), at.value(2).toDouble(), at.value(3).toDouble()};
}

void SetPlaceIn(LayoutNode& element, const QRectF& place)
{
    QStringList at;
    // Places are stored in whole units: 12.6 is written as 13, and reading it back gives 13.
    for (const double length : {place.x(), place.y(), place.width(), place.height()}) at += QString::number(std::lround(length));
    element.values["At"] = at.join(' ');
}

std::vector<int> PrintedOrder(const LayoutNode& parent)
{
    // Must be greater than the highest rank in both tables, now 5 for Empty; bands of a higher
    // rank would be neither arranged nor found by the mouse.
    constexpr int kRanks = 6;
    std::vector<int> order;
    for (int rank = 0; rank < kRanks; ++rank)
        for (size_t i = 0; i < parent.children.size(); ++i)
            if (RankOf(parent, parent.children[i]) == rank) order.push_back(int(i));
    return order;
}

QStringList BandKindsOf(const LayoutNode& parent)
{
    QStringList kinds;
    const auto add = [&](const auto& known) {
        for (const BandKind& kind : known)
            if (qstrcmp(kind.name, "List") != 0) kinds += kind.name;
    };
    if (parent.kind == "List")
        add(kListParts);
    else
        add(kReportParts);
    return kinds;
}

QRectF PlaceChange::Apply(const QRectF& place) const
{
    QRectF changed = place.adjusted(edges.left(), edges.top(), edges.right(), edges.bottom());
    if (movesAll) return changed;
    // The limit is the smaller of this and the present size, so what is already thin isn't forced
    // to grow. A width of 300 with its right edge moved by -250 would be 50 and becomes 100; a
    // line of height 0 may stay at 0.
    constexpr double kSmallest = 100; // lines may be thin, but stay lines
    if (changed.width() < std::min(kSmallest, place.width())) {
        const double width = std::min(kSmallest, place.width());
        // The edge that was dragged gives way and the opposite one stays where it is.
        edges.left() != 0 ? changed.setLeft(changed.right() - width) : changed.setWidth(width);
    }
    if (changed.height() < std::min(kSmallest, place.height())) {
        const double height = std::min(kSmallest, place.height());
        edges.top() != 0 ? changed.setTop(changed.bottom() - height) : changed.setHeight(height);
    }
    return changed;
}

LayoutDocument::LayoutDocument(LayoutNode layout)
    : now_{std::move(layout), {}}
{
    // Names come first, because SetSaved files the loaded names under them. The saved layout thus
    // already has the unique names, and giving them is no step to undo.
    QStringList taken;
    MakeNamesUnique(now_.layout, taken);
    SetSaved();
    Arrange();
}

void LayoutDocument::SetSaved()
{
    ForElements(now_.layout, {}, [this](const NodePath&, const LayoutNode& element) {
        const QString name = element.name.toLower();
        // now_.loaded leads from the present name, in lower case, to the name under which the
        // words of the element were loaded. Entries that exist are kept, so an element renamed
        // before saving still leads to its first name.
        if (HasWords(element) && !now_.loaded.contains(name)) now_.loaded.insert(name, name);
    });
    saved_ = now_.layout;
    savedNames_ = now_.loaded;
}

ElementNames LayoutDocument::RenamedSinceSaved() const
{
    ElementNames saved, renamed;
    // Turned round, the saved map leads from a loaded name to the name at the last save, which
    // links it with the present names. After "a" was renamed to "b", now_.loaded holds b to a and
    // a to b, and the answer is the same exchange: b was a, a was b.
    for (const auto& [name, loaded] : savedNames_.asKeyValueRange()) saved.insert(loaded, name);
    for (const QString& name : now_.loaded.keys() + savedNames_.keys()) {
        const QString loaded = now_.loaded.value(name, name), before = saved.value(loaded, loaded);
        if (before != name) renamed.insert(name, before);
    }
    return renamed;
}

// One list of taken names serves the whole tree, so names are unique across bands: two nameless
// elements of the kind Text become "Text" and "Text2". Bands and lists keep their names, even
// equal ones.
void LayoutDocument::MakeNamesUnique(LayoutNode& node, QStringList& taken)
{
    for (LayoutNode& child : node.children) {
        if (!IsElement(child)) {
            MakeNamesUnique(child, taken);
            continue;
        }
        child.name = FreeAmong(taken, child.name.isEmpty() ? child.kind : child.name);
        taken += child.name;
    }
}

QString LayoutDocument::FreeName(const QString& name) const
{
    QStringList taken;
    ForElements(now_.layout, {}, [&](const NodePath&, const LayoutNode& element) { taken += element.name; });
    return FreeAmong(taken, name);
}

LayoutNode& LayoutDocument::Node(const NodePath& path)
{
    // An empty path is the root. An index out of range throws from at() instead of reading beyond
    // the children.
    LayoutNode* node = &now_.layout;
    for (const int child : path) node = &node->children.at(size_t(child));
    return *node;
}

// Node only walks down the tree, so the cast lets both share one walk without writing anything.
const LayoutNode& LayoutDocument::At(const NodePath& path) const { return const_cast<LayoutDocument*>(this)->Node(path); }

// A path that already ends at a list comes back as it is; an empty answer means outside of all
// lists. For nested lists it is the innermost one.
NodePath LayoutDocument::FindList(NodePath path) const
{
    while (!path.empty() && At(path).kind != "List") path.pop_back();
    return path;
}

QString LayoutDocument::ListOf(const NodePath& path) const
{
    const NodePath list = FindList(path);
    return list.empty() ? QString() : At(list).values.value("Data");
}

NodePath LayoutDocument::FindBand(const NodePath& parent, const QString& kind) const
{
    const std::vector<LayoutNode>& children = At(parent).children;
    const auto found = std::find_if(children.begin(), children.end(), [&](const LayoutNode& child) { return child.kind == kind; });
    // Empty can stand for "none", as the path of a child has at least one index.
    if (found == children.end()) return {};
    NodePath path = parent;
    path.push_back(int(found - children.begin()));
    return path;
}

// Selection

bool LayoutDocument::IsSelected(const NodePath& path) const
{
    return std::find(now_.selected.begin(), now_.selected.end(), path) != now_.selected.end();
}

std::vector<NodePath> LayoutDocument::SelectedElements() const
{
    std::vector<NodePath> elements;
    std::copy_if(now_.selected.begin(), now_.selected.end(), std::back_inserter(elements),
        [this](const NodePath& path) { return IsElement(At(path)); });
    return elements;
}

void LayoutDocument::Select(std::vector<NodePath> paths)
{
    // A band or list can be selected only alone; among several paths just the elements remain.
    if (paths.size() > 1) std::erase_if(paths, [this](const NodePath& path) { return !IsElement(At(path)); });
    // A listener that repeats the same selection from within OnChanged stops here instead of
    // starting another round.
    if (paths == now_.selected) return;
    now_.selected = std::move(paths);
    if (OnChanged) OnChanged();
}

void LayoutDocument::SelectNext(int step)
{
    std::vector<NodePath> all;
    for (const BandPlace& band : bands_)
        ForElements(At(band.path), band.path, [&](const NodePath& path, const LayoutNode&) { all.push_back(path); });
    if (all.empty()) return;
    const auto now = now_.selected.empty() ? all.end() : std::find(all.begin(), all.end(), now_.selected.back());
    // Without a known current element the walk starts just outside the row: at -1 going forward,
    // so the first is chosen, and at count going back, so the last is. Adding count wraps steps
    // back: of 3 elements, -1 from place 0 gives (0 - 1 + 3) % 3 = 2.
    const int count = int(all.size()), place = now == all.end() ? (step > 0 ? -1 : count) : int(now - all.begin());
    Select({all[size_t((place + step + count) % count)]});
}

// Places

void LayoutDocument::Arrange()
{
    // PlaceBands only appends, so the old places must go first. Pointers and references from
    // BandOf and BandAt end here.
    bands_.clear();
    PlaceBands(now_.layout, {});
}

void LayoutDocument::PlaceBands(const LayoutNode& parent, const NodePath& path)
{
    for (const int i : PrintedOrder(parent)) {
        const LayoutNode& child = parent.children[size_t(i)];
        NodePath inner = path;
        inner.push_back(i);
        // A list has no place of its own: its bands are strung among those of the report.
        if (child.kind == "List")
            PlaceBands(child, inner);
        else
            bands_.push_back({inner, Height() + BandPlace::kHeading, child.values.value("Height").toDouble()});
    }
}

const BandPlace* LayoutDocument::BandOf(const NodePath& path) const
{
    // The band is the one whose path begins the given path, so a band finds itself, while a list
    // or the root finds nothing. The sizes are compared first, as std::equal would otherwise read
    // past the shorter path.
    const auto found = std::find_if(bands_.begin(), bands_.end(), [&](const BandPlace& band) {
        return band.path.size() <= path.size() && std::equal(band.path.begin(), band.path.end(), path.begin());
    });
    return found == bands_.end() ? nullptr : &*found;
}

const BandPlace& LayoutDocument::BandAt(double y) const
{
    // The space above a band counts as part of it, and anything below the last band belongs to the
    // last. There must be at least one band.
    const auto found = std::find_if(bands_.begin(), bands_.end(), [&](const BandPlace& band) { return y < band.Bottom(); });
    return found == bands_.end() ? bands_.back() : *found;
}

QRectF LayoutDocument::PlaceOf(const NodePath& element) const
{
    const BandPlace* const band = BandOf(element);
    return band ? PlaceIn(At(element)).translated(Margin(), band->top) : QRectF();
}

// The smallest one: what stands in a frame is found before the frame.
std::optional<NodePath> LayoutDocument::ElementAt(QPointF point, double reach) const
{
    std::optional<NodePath> found;
    double smallest = std::numeric_limits<double>::infinity();
    for (const BandPlace& band : bands_)
        ForElements(At(band.path), band.path, [&](const NodePath& path, const LayoutNode& element) {
            // Normalized before it is widened, because an element may have a negative width or
            // height, which widening would shrink. The reach lets thin lines be hit.
            const QRectF place = PlaceIn(element).translated(Margin(), band.top).normalized().adjusted(-reach, -reach, reach, reach);
            const double size = place.width() * place.height();
            // Of two equally large elements the later one wins, as only a larger one is turned
            // away.
            if (!place.contains(point) || size > smallest) return;
            smallest = size;
            found = path;
        });
    return found;
}

std::vector<NodePath> LayoutDocument::ElementsIn(const QRectF& area) const
{
    std::vector<NodePath> found;
    for (const BandPlace& band : bands_)
        ForElements(At(band.path), band.path, [&](const NodePath& path, const LayoutNode& element) {
            // QRectF never intersects a rectangle without width or height, hence the extra unit on
            // each side.
            const QRectF place = PlaceIn(element).translated(Margin(), band.top).normalized().adjusted(-1, -1, 1, 1); // lines too
            if (area.intersects(place)) found.push_back(path);
        });
    return found;
}

// Steps

void LayoutDocument::Change(const QString& name, const std::function<void()>& work, bool joins)
{
    // The whole state is copied, so work may throw halfway: the layout and the selection return as
    // they were and the error goes on to the caller.
    State before = now_;
    try {
        work();
    } catch (...) {
        now_ = std::move(before);
        throw;
    }
    // Work that leaves the layout equal makes no step, keeps what can be redone and gets its
    // selection put back. Callers rely on this and needn't check beforehand whether there is
    // anything to do.
    if (before.layout == now_.layout) {
        now_.selected = before.selected;
        return;
    }
    // A joined change adds no step, so the state before the first of the series remains and one
    // undo takes back all of it, such as a move by a held key. Another name, another selection or
    // an undo in between starts a new step.
    const bool continues = joins && redo_.empty() && !undo_.empty() && undo_.back().name == name && before.selected == now_.selected;
    if (!continues) undo_.push_back({name, std::move(before)});
    redo_.clear();
    Arrange();
    if (OnChanged) OnChanged();
}

// Applies a change to every state that is kept, so neither undo nor redo brings back the old
// value, and the change is no step itself. It must suit each of these layouts, which may differ in
// their nodes. The bands aren't arranged anew, so it must leave their order and heights alone.
void LayoutDocument::Follow(const std::function<void(LayoutNode& layout)>& change)
{
    change(now_.layout);
    change(saved_);
    for (std::vector<Step>* const steps : {&undo_, &redo_})
        for (Step& step : *steps) change(step.state.layout);
    if (OnChanged) OnChanged();
}

// Serves undo and redo alike, with the two stacks exchanged.
void LayoutDocument::StepTo(std::vector<Step>& from, std::vector<Step>& to)
{
    if (from.empty()) return;
    Step step = std::move(from.back());
    from.pop_back();
    // The present state goes to the other stack under the name of the same step, so the way back
    // is named like the way there.
    to.push_back({step.name, std::exchange(now_, std::move(step.state))});
    Arrange();
    if (OnChanged) OnChanged();
}

void LayoutDocument::ChangeSelected(const QString& name, const std::function<void(LayoutNode&)>& work)
{
    Change(name, [&] {
        // work may change the node but not add or remove siblings, since the remaining paths would
        // then point elsewhere.
        for (const NodePath& path : now_.selected) work(Node(path));
    });
}

void LayoutDocument::MoveSelected(const PlaceChange& change, MovedBy by)
{
    const QString name = change.movesAll ? InLanguage("Přesunout", "Move") : InLanguage("Změnit velikost", "Resize");
    Change(
        name,
        [&] {
            // Elements that go to another band are gathered first: taking one out at once would
            // shift the indexes of the selected paths still to come.
            struct Leaving {
                NodePath from, to;
                LayoutNode element;
            };
            std::vector<Leaving> leaving;
            QStringList names;
            for (const NodePath& path : SelectedElements()) {
                LayoutNode& element = Node(path);
                names += element.name;
                const BandPlace& home = *BandOf(path);
                const QRectF moved = change.Apply(PlaceOf(path));
                // Only a move by the mouse may change the band; keys and resizing keep the element
                // in its own, even beyond the edge.
                const BandPlace& band = change.movesAll && by == MovedBy::Mouse ? BandAt(moved.top()) : home;
                QRectF place = moved.translated(-Margin(), -band.top);
                if (change.movesAll) {
                    // An element that fits is pushed up until it stands inside: with a band of 500
                    // and a height of 300, a top of 400 becomes 200. A taller one may hang out
                    // below, but never above or to the left.
                    if (place.height() <= band.height) place.moveBottom(std::min(place.bottom(), band.height));
                    place.moveTopLeft({std::max(0., place.left()), std::max(0., place.top())});
                }
                SetPlaceIn(element, place);
                // Copied after SetPlaceIn, so that the element takes its new place along.
                if (band.path != home.path) leaving.push_back({path, band.path, element});
            }
            // The highest paths are removed first, which leaves the lower ones valid. The paths of
            // the target bands hold as well, because only elements leave.
            std::sort(leaving.begin(), leaving.end(), [](const Leaving& a, const Leaving& b) { return a.from > b.from; });
            for (const Leaving& one : leaving) {
                std::vector<LayoutNode>& siblings = Node(ParentOf(one.from)).children;
                siblings.erase(siblings.begin() + one.from.back());
            }
            // Backwards through the descending list, so the elements arrive in the order they had
            // in the layout.
            for (auto one = leaving.rbegin(); one != leaving.rend(); ++one) Node(one->to).children.push_back(std::move(one->element));
            if (leaving.empty()) return;
            // Paths have shifted by now, so the selection is found again by name. This needs the
            // names of elements to be unique in the whole layout.
            std::map<QString, NodePath> places;
            ForElements(now_.layout, {}, [&](const NodePath& path, const LayoutNode& element) { places[element.name] = path; });
            now_.selected.clear();
            for (const QString& element : names) now_.selected.push_back(places.at(element));
        },
        by == MovedBy::HeldKey);
}

void LayoutDocument::SetValue(const QString& key, const QString& value)
{
    ChangeSelected(InLanguage("Změnit vlastnost", "Change a property"), [&](LayoutNode& node) {
        // An empty value is stored as no value, so clearing what isn't set makes no difference and
        // no step.
        if (value.isEmpty())
            node.values.remove(key);
        else
            node.values[key] = value;
    });
}

void LayoutDocument::SetPlaces(const std::function<void(QRectF&)>& set)
{
    ChangeSelected(InLanguage("Změnit umístění", "Change the place"), [&](LayoutNode& node) {
        // Relative to the band, not to the page as in MoveSelected; the result isn't kept inside
        // the band.
        QRectF place = PlaceIn(node);
        set(place);
        SetPlaceIn(node, place);
    });
}

void LayoutDocument::Rename(const QString& name)
{
    static const QRegularExpression kName("^[\\w]+$", QRegularExpression::UseUnicodePropertiesOption);
    if (now_.selected.size() != 1) return;
    const bool isElement = IsElement(At(now_.selected[0]));
    if (At(now_.selected[0]).name == name) return;
    if (!kName.match(name).hasMatch())
        throw Error(InLanguage("Název smí mít jen písmena, číslice a podtržítko.", "A name has only letters, digits and underscores."));
    // A change of case alone has to skip this check, as FreeName would find the element's own name
    // taken. Bands aren't checked, since their names may repeat.
    if (isElement && !IsSame(At(now_.selected[0]).name, name) && FreeName(name) != name)
        throw Error(InLanguage("Název %1 už má jiný prvek.", "Another element is called %1.").arg(name));
    ChangeSelected(InLanguage("Přejmenovat", "Rename"), [&](LayoutNode& node) {
        const QString from = node.name.toLower(), to = name.toLower();
        // The two entries change places, so no two names lead to the same loaded words: a to a
        // becomes b to a and a to b. If only the case changes, both keys are equal and the map
        // stays as it was.
        if (const QString loaded = now_.loaded.value(from); isElement && !loaded.isEmpty()) {
            now_.loaded[from] = now_.loaded.value(to, to); // texts left there by a deleted element make room
            now_.loaded[to] = loaded;
        }
        node.name = name;
    });
}

void LayoutDocument::DeleteSelected()
{
    // The root can't be deleted.
    if (now_.selected.empty() || now_.selected[0].empty()) return;
    Change(InLanguage("Odstranit", "Delete"), [&] {
        std::vector<NodePath> paths = now_.selected;
        // Descending, so each removal leaves the paths still to be removed valid.
        std::sort(paths.rbegin(), paths.rend());
        for (const NodePath& path : paths) {
            std::vector<LayoutNode>& siblings = Node(ParentOf(path)).children;
            siblings.erase(siblings.begin() + path.back());
        }
        // The last path is the lowest, and nothing before its parent was removed, so the parent
        // can be selected by its old path.
        now_.selected = {ParentOf(paths.back())};
    });
}

// Bands in the selection are left out; with no element the answer is empty. The FwElements root is
// the mark by which Paste knows its own text.
QString LayoutDocument::CopySelected() const
{
    LayoutNode copied{"Prvky", "FwElements", {}, {}};
    for (const NodePath& path : SelectedElements()) copied.children.push_back(At(path));
    return copied.children.empty() ? QString() : WriteLayout(copied);
}

// Tries the band of the first selected node, then the first Row directly in its list, or any Row
// outside of lists, and at last the first band. Empty only if the layout has no bands.
NodePath LayoutDocument::TargetBand() const
{
    if (!now_.selected.empty())
        if (const BandPlace* const band = BandOf(now_.selected[0])) return band->path;
    const NodePath list = now_.selected.empty() ? NodePath() : FindList(now_.selected[0]);
    for (const BandPlace& band : bands_)
        if (At(band.path).kind == "Row" && (list.empty() || FindList(band.path) == list)) return band.path;
    return bands_.empty() ? NodePath() : bands_.front().path;
}

void LayoutDocument::MakeRoom(const NodePath& band, double height)
{
    QString& now = Node(band).values["Height"];
    // Bands only grow here; a larger height stays.
    if (height > now.toDouble()) now = QString::number(std::lround(height));
}

NodePath LayoutDocument::AddElement(const NodePath& band, LayoutNode element, QRectF place)
{
    const double room = At(band).values.value("Height").toDouble();
    // The element is pulled up to fit before the band may grow: 336 high at 400 in a band of 500,
    // it lands at 164. Callers that want it lower must call MakeRoom first.
    place.moveTopLeft({std::max(0., place.left()), std::max(0., std::min(place.top(), room - place.height()))});
    MakeRoom(band, place.bottom());
    SetPlaceIn(element, place);
    // The name is looked up in the present layout, so several elements added in one step get
    // different names.
    element.name = FreeName(element.name.isEmpty() ? element.kind : element.name);
    Node(band).children.push_back(std::move(element));
    // Callers get a path, because adding a child may move its siblings in memory and end
    // references to them.
    NodePath path = band;
    path.push_back(int(Node(band).children.size()) - 1);
    return path;
}

void LayoutDocument::Paste(const QString& copied)
{
    constexpr double kShift = 200; // a copy doesn't hide what it was made of
    const NodePath band = TargetBand();
    // Looks at the first line before reading, so other text from the clipboard is ignored without
    // an error.
    if (band.empty() || !copied.startsWith("object ") || !copied.section('\n', 0, 0).endsWith(": FwElements")) return;
    const LayoutNode elements = ReadLayout(copied);
    Change(InLanguage("Vložit", "Paste"), [&] {
        std::vector<NodePath> pasted;
        for (const LayoutNode& element : elements.children) {
            QRectF place = PlaceIn(element);
            // The shift can repeat within one pass: with the original at 0, 0 and an earlier copy
            // after it at 200, 200, the next copy goes to 400, 400 before AddElement fits it into
            // the band.
            for (const LayoutNode& there : At(band).children)
                if (PlaceIn(there).topLeft() == place.topLeft()) place.translate(kShift, kShift);
            pasted.push_back(AddElement(band, element, place));
        }
        now_.selected = pasted;
    });
}

QPointF LayoutDocument::FreePlace(const NodePath& band, double width) const
{
    constexpr double kGap = 200;
    double right = 0, bottom = 0;
    for (const LayoutNode& other : At(band).children) {
        right = std::max(right, PlaceIn(other).right() + kGap);
        bottom = std::max(bottom, PlaceIn(other).bottom());
    }
    const double room = PaperSize(now_.layout.values.value("Paper")).width() - 2 * Margin();
    // Beside everything else if the paper has room, otherwise at the left below everything. With a
    // room of 10000, a width of 3500 fits after elements that end at 3000 (3200 + 3500) but not
    // after 7000 (7200 + 3500).
    return right + width <= room ? QPointF(right, 0) : QPointF(0, bottom);
}

// An empty band means that no place was chosen: the band and a free place in it are found here,
// and the given position is dropped.
void LayoutDocument::Insert(LayoutNode element, const NodePath& band, QRectF place)
{
    const NodePath target = band.empty() ? TargetBand() : band;
    if (target.empty()) return;
    if (band.empty()) place.moveTopLeft(FreePlace(target, place.width()));
    Change(InLanguage("Přidat prvek", "Add an element"), [&] {
        // Without this, AddElement would pull an element meant to stand below the others up over
        // them.
        if (band.empty()) MakeRoom(target, place.bottom());
        now_.selected = {AddElement(target, std::move(element), place)};
    });
}

void LayoutDocument::InsertField(const QString& field, const QString& caption, bool isNumber, const NodePath& band, QPointF place)
{
    constexpr double kNumber = 2200, kText = 3500;
    NodePath target = band.empty() ? TargetBand() : band;
    if (target.empty()) return;
    const QString set = field.section('.', 0, 0), name = field.section('.', 1);
    // Only when no band was given; a drop on a chosen band is never sent elsewhere. If no Row
    // prints the set, the first target stays.
    if (band.empty() && !IsSame(ListOf(target), set)) // where its records are printed, if they are
        for (const BandPlace& row : bands_)
            if (At(row.path).kind == "Row" && IsSame(ListOf(row.path), set)) {
                target = row.path;
                break;
            }
    const QString kind = At(target).kind;
    // Numbers are added up in bands that follow the rows: "Orders.Price" becomes
    // "[sum(Orders.Price)]" in a Footer, but "[Orders.Price]" in a Row.
    const bool isSum = isNumber && (kind == "Footer" || kind == "GroupFooter" || kind == "Summary");
    QRectF at(place, QSizeF(isNumber ? kNumber : kText, kLine));
    if (band.empty()) at.moveTopLeft(FreePlace(target, at.width()));
    Change(InLanguage("Přidat pole", "Add a field"), [&] {
        LayoutNode element{isSum ? "sum" + name : name, "Text", {{"Text", isSum ? "[sum(" + field + ")]" : '[' + field + ']'}}, {}};
        if (isNumber) element.values["Align"] = "Right";
        if (isSum) element.values["Bold"] = "True";
        if (!isNumber) element.values["Stretch"] = "True";
        if (band.empty()) MakeRoom(target, at.bottom());
        const NodePath added = AddElement(target, element, at);
        // Only a field in a Row gets a heading, and only if the same list has a Header.
        const NodePath header = kind == "Row" ? FindBand(FindList(target), "Header") : NodePath();
        if (!header.empty()) { // its heading stands beside the others
            const std::vector<LayoutNode>& others = At(header).children;
            // Searched from the end, so the heading lines up with the text added last; in a Header
            // without texts it stands at 0.
            const auto other = std::find_if(others.rbegin(), others.rend(), [](const LayoutNode& node) { return node.kind == "Text"; });
            LayoutNode heading{"lbl" + name, "Text", {{"Text", caption}, {"Bold", "True"}, {"Stretch", "True"}}, {}};
            if (isNumber) heading.values["Align"] = "Right";
            // Read back from the layout, since AddElement may have moved the field.
            const QRectF above = PlaceIn(At(added));
            AddElement(header, heading, {above.x(), other == others.rend() ? 0 : PlaceIn(*other).y(), above.width(), kLine});
        }
        now_.selected = {added};
    });
}

bool LayoutDocument::CanAddSums() const
{
    // One suitable field is enough, as AddSums passes over the others.
    return std::any_of(now_.selected.begin(), now_.selected.end(),
        [this](const NodePath& path) { return FieldOf(At(path)).hasMatch() && !FindList(path).empty(); });
}

void LayoutDocument::AddSums()
{
    constexpr double kAbove = 80, kLineAbove = 40, kWider = 700; // a sum has more digits
    constexpr double kWord = 500; // the least room for "Total"
    Change(InLanguage("Přidat součet", "Add a sum"), [&] {
        std::vector<NodePath> added;
        for (const NodePath& path : std::vector(now_.selected)) {
            // A copy, because adding bands and elements below may move the nodes in memory.
            const LayoutNode field = At(path);
            const auto name = FieldOf(field);
            const NodePath list = FindList(path);
            if (!name.hasMatch() || list.empty()) continue;
            QRectF column = PlaceIn(field);
            // Grows to the left only, so the right edge stays under the digits of the column: a
            // left of 2000 becomes 1300.
            if (field.values.value("Align") == "Right") column.setLeft(std::max(0., column.left() - kWider));
            for (const char* kind : {"GroupFooter", "Footer"}) {
                // A list without groups gets only the sum at its end.
                if (kind == QLatin1StringView("GroupFooter") && At(list).values.value("Group").isEmpty()) continue;
                NodePath band = FindBand(list, kind);
                if (band.empty()) {
                    // Appended at the end, so the paths of the selected fields stay valid; the
                    // rank decides where the band is printed. A column 336 high gives a band of 80
                    // + 336 + 80 = 496.
                    Node(list).children.push_back({kind, kind, {{"Height", QString::number(kAbove + column.height() + kAbove)}}, {}});
                    band = FindBand(list, kind);
                    double end = column.right();
                    // The line spans all elements of the band of the field, not just the summed
                    // column. It and the word come only with a new band, so a further sum doesn't
                    // repeat them.
                    for (const LayoutNode& other : At(ParentOf(path)).children) end = std::max(end, PlaceIn(other).right());
                    AddElement(band, {"Cara", "Line", {}, {}}, {0, kLineAbove, end, 0});
                    // The word fills the space left of the sum: a sum at 1300 leaves it a width of
                    // 1220.
                    if (column.left() > kWord)
                        AddElement(band, {"Celkem", "Text", {{"Text", InLanguage("Celkem", "Total")}, {"Bold", "True"}}, {}},
                            {0, kAbove, column.left() - kAbove, column.height()});
                }
                const QString text = "[sum(" + name.captured(1) + '.' + name.captured(2) + ")]";
                const std::vector<LayoutNode>& others = At(band).children;
                // A band that already shows this sum is passed over, so repeating the command adds
                // nothing twice.
                if (std::any_of(others.begin(), others.end(), [&](const LayoutNode& there) { return there.values.value("Text") == text; }))
                    continue;
                LayoutNode sum = field;
                sum.name = "sum" + name.captured(2);
                sum.values["Text"] = text;
                sum.values["Bold"] = "True";
                sum.values.remove("Stretch");
                added.push_back(AddElement(band, sum, {column.x(), kAbove, column.width(), column.height()}));
            }
        }
        if (!added.empty()) now_.selected = added;
    });
}

void LayoutDocument::AddBand(const QString& kind)
{
    const NodePath list = now_.selected.empty() ? NodePath() : FindList(now_.selected[0]);
    // A kind that the list can't hold goes to the report itself, such as a Title asked for while a
    // Row is selected.
    const NodePath parent = BandKindsOf(At(list)).contains(kind) ? list : NodePath();
    Change(InLanguage("Přidat pás", "Add a band"), [&] {
        std::vector<LayoutNode>& children = Node(parent).children;
        // The position matters only among bands of one rank: a Title has to come before the lists
        // that share its rank.
        const bool isFirst = kind == "Title" || kind == "Header"; // before what is there
        const auto place =
            children.insert(isFirst ? children.begin() : children.end(), {kind, kind, {{"Height", QString::number(kUsualBand)}}, {}});
        NodePath path = parent;
        path.push_back(int(place - children.begin()));
        now_.selected = {path};
    });
}

void LayoutDocument::AddList(const QString& data)
{
    // With something in a list selected, the new list is nested in that list.
    const NodePath parent = now_.selected.empty() ? NodePath() : FindList(now_.selected[0]);
    Change(InLanguage("Přidat seznam", "Add a list"), [&] {
        const auto band = [](const char* kind) { return LayoutNode{kind, kind, {{"Height", QString::number(kUsualBand)}}, {}}; };
        Node(parent).children.push_back({data, "List", {{"Data", data}}, {band("Header"), band("Row")}});
        NodePath row = parent;
        // The 1 is the Row, after the Header; selecting it makes it the target of the next
        // insertion.
        row.insert(row.end(), {int(At(parent).children.size()) - 1, 1});
        now_.selected = {row};
    });
}

void LayoutDocument::SetBandHeight(const NodePath& band, double height)
{
    // The elements keep their places, even if the band becomes lower than they reach.
    Change(InLanguage("Změnit výšku", "Change the height"),
        [&] { Node(band).values["Height"] = QString::number(std::max(0L, std::lround(height))); });
}

void LayoutDocument::MoveInOrder(int step)
{
    if (now_.selected.size() != 1 || now_.selected[0].empty()) return;
    Change(InLanguage("Změnit pořadí", "Change the order"), [&] {
        NodePath& path = now_.selected[0];
        std::vector<LayoutNode>& siblings = Node(ParentOf(path)).children;
        const LayoutNode& parent = At(ParentOf(path));
        const int rank = RankOf(parent, siblings[size_t(path.back())]);
        // Looks in the direction of step for the nearest sibling of the same rank: in Title,
        // PageFooter, List, moving the Title forward swaps it with the List. Elements in a band
        // all have the rank -1 and swap with their neighbour. If none is found, no step is made.
        for (int place = path.back() + step; place >= 0 && place < int(siblings.size()); place += step) {
            if (RankOf(parent, siblings[size_t(place)]) != rank) continue; // printed elsewhere
            std::swap(siblings[size_t(place)], siblings[size_t(path.back())]);
            // The path is the selection itself, so the selection follows the moved node.
            path.back() = place;
            return;
        }
    });
}

void LayoutDocument::Align(Edge edge)
{
    const std::vector<NodePath> elements = SelectedElements();
    if (elements.size() < 2) return;
    // The first element in the selection is the model and stays as it is, so the order of
    // selecting matters. Top and bottom are those within each element's own band.
    const QRectF first = PlaceIn(At(elements[0]));
    Change(InLanguage("Zarovnat", "Align"), [&] {
        for (const NodePath& path : elements) {
            QRectF place = PlaceIn(Node(path));
            switch (edge) {
            case Edge::Left: place.moveLeft(first.left()); break;
            case Edge::Right: place.moveRight(first.right()); break;
            case Edge::Top: place.moveTop(first.top()); break;
            case Edge::Bottom: place.moveBottom(first.bottom()); break;
            case Edge::Width: place.setWidth(first.width()); break;
            case Edge::Height: place.setHeight(first.height()); break;
            }
            SetPlaceIn(Node(path), place);
        }
    });
}
