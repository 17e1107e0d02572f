// A layout being drawn: its parts and where they lie, what is selected, and every step there and back. Knows no window.
#pragma once
#include "reports/engine/layout.h"
#include <QMarginsF>
#include <QRectF>
#include <functional>
#include <optional>

constexpr double kMillimetre = 100;
using NodePath = std::vector<int>; // numbers of children from the top; empty: the report itself

bool IsBand(const LayoutNode& node); // it holds elements
bool IsElement(const LayoutNode& node);
QRectF PlaceIn(const LayoutNode& element); // its band; lengths are hundredths of a millimetre
void SetPlaceIn(LayoutNode& element, const QRectF& place);
std::vector<int> PrintedOrder(const LayoutNode& parent); // of the bands and lists in a report or a list
QStringList BandKindsOf(const LayoutNode& parent); // that a report or a list may have

// A band as it is drawn: below the others, in printed order, under a heading.
struct BandPlace {
    static constexpr double kHeading = 450;
    NodePath path;
    double top = 0, height = 0; // of the room for its elements
    double Bottom() const { return top + height; }
};

// How dragging changes selected elements: it moves them, or their edges.
struct PlaceChange {
    QMarginsF edges; // added to left, top, right and bottom
    bool movesAll = false;
    QRectF Apply(const QRectF& place) const;
};

class LayoutDocument {
public:
    explicit LayoutDocument(LayoutNode layout); // elements of one name get different ones: texts are kept by name

    const LayoutNode& Layout() const { return now_.layout; }
    double Margin() const { return MarginOf(now_.layout); }
    const LayoutNode& At(const NodePath& path) const;
    QString ListOf(const NodePath& path) const; // the data set whose records are printed there; empty: outside lists
    std::function<void()> OnChanged; // the layout, or what is selected

    // Selected are elements, or one other part.
    const std::vector<NodePath>& Selected() const { return now_.selected; }
    bool IsSelected(const NodePath& path) const;
    std::vector<NodePath> SelectedElements() const;
    void Select(std::vector<NodePath> paths);
    void SelectNext(int step); // element after element, in the order in which they are printed

    // Places
    const std::vector<BandPlace>& Bands() const { return bands_; }
    double Height() const { return bands_.empty() ? 0 : bands_.back().Bottom(); }
    const BandPlace* BandOf(const NodePath& path) const; // nullptr: neither a band nor in one
    const BandPlace& BandAt(double y) const; // the nearest one
    QRectF PlaceOf(const NodePath& element) const; // on the drawing
    std::optional<NodePath> ElementAt(QPointF point, double reach) const;
    std::vector<NodePath> ElementsIn(const QRectF& area) const;

    // Steps
    bool CanUndo() const { return !undo_.empty(); }
    bool CanRedo() const { return !redo_.empty(); }
    QString UndoName() const { return CanUndo() ? undo_.back().name : QString(); }
    QString RedoName() const { return CanRedo() ? redo_.back().name : QString(); }
    void Undo() { StepTo(undo_, redo_); }
    void Redo() { StepTo(redo_, undo_); }
    bool IsModified() const { return !(now_.layout == saved_); }
    void SetSaved();
    void Follow(const std::function<void(LayoutNode& layout)>& change); // of something outside: no step, and all steps know it
    ElementNames RenamedSinceSaved() const; // whose texts go along

    enum class MovedBy { Mouse, Key, HeldKey }; // the mouse may bring elements into another band; a key held down is one step
    void MoveSelected(const PlaceChange& change, MovedBy by = MovedBy::Mouse);
    void SetValue(const QString& key, const QString& value); // of all that is selected; empty: the usual one
    void SetPlaces(const std::function<void(QRectF& place)>& set); // of the selected elements, in their bands
    void Rename(const QString& name); // of the one selected part
    void DeleteSelected();
    QString CopySelected() const; // empty: no elements
    void Paste(const QString& copied); // into the selected band, or that of the selected elements
    void Insert(LayoutNode element, const NodePath& band, QRectF place); // no band: the selected one
    void InsertField(const QString& field, const QString& caption, bool isNumber, const NodePath& band, QPointF place); // "Set.Field"
    bool CanAddSums() const;
    void AddSums(); // of the selected fields, below the list and each of its groups
    void AddBand(const QString& kind); // to the selected list, or to the report
    void AddList(const QString& data);
    void SetBandHeight(const NodePath& band, double height);
    void MoveInOrder(int step); // the selected part among its neighbours
    enum class Edge { Left, Right, Top, Bottom, Width, Height };
    void Align(Edge edge); // all selected elements as the first one

private:
    struct State {
        LayoutNode layout;
        std::vector<NodePath> selected;
        ElementNames loaded = {}; // under which name the texts of an element lay at the beginning; others have kept theirs
    };
    struct Step {
        QString name;
        State state;
    };
    LayoutNode& Node(const NodePath& path);
    void Change(const QString& name, const std::function<void()>& work, bool joins = false);
    void ChangeSelected(const QString& name, const std::function<void(LayoutNode&)>& work);
    void StepTo(std::vector<Step>& from, std::vector<Step>& to);
    void Arrange();
    void PlaceBands(const LayoutNode& parent, const NodePath& path);
    void MakeNamesUnique(LayoutNode& node, QStringList& taken);
    QString FreeName(const QString& name) const;
    NodePath AddElement(const NodePath& band, LayoutNode element, QRectF place); // within its room, under a free name
    NodePath FindList(NodePath path) const; // the list around it, or itself; empty: none
    NodePath FindBand(const NodePath& parent, const QString& kind) const; // its first one; empty: none
    NodePath TargetBand() const; // for what is inserted without the mouse
    void MakeRoom(const NodePath& band, double height);
    QPointF FreePlace(const NodePath& band, double width) const; // beside the others, or below them

    State now_;
    LayoutNode saved_;
    ElementNames savedNames_; // State::loaded at that time
    std::vector<Step> undo_, redo_;
    std::vector<BandPlace> bands_;
};
