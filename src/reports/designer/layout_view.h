// The page of the designer: bands below each other with their elements as they will be printed, moved and sized by mouse and keys.
#pragma once
#include "reports/designer/layout_document.h"
#include "reports/designer/sample_texts.h"
#include "reports/engine/elements.h"
#include <QAbstractScrollArea>

QString PartCaption(const QString& kind); // of a layout, for people

class TfwLayoutView : public QAbstractScrollArea {
public:
    static constexpr char kFieldMime[] = "application/x-report-field"; // "Set.Field"

    TfwLayoutView(LayoutDocument& document, SampleTexts& samples, QWidget* parent = nullptr);
    void Refresh(); // the document is another now
    void ShowSelected(); // scrolls there
    void TellPlace() const; // of the first selected element
    int Zoom() const { return zoom_; }
    void SetZoom(int percentage);
    bool ShowsValues() const { return showsValues_; }
    void SetShowsValues(bool values); // else the fields by their names

    std::function<void()> OnEdit; // wants to change the text of what is selected
    std::function<void(const QString& field, const NodePath& band, QPointF place)> OnDropField;
    std::function<void(const QString& text)> OnPlace;
    std::function<void()> OnZoom; // by the wheel

    QPointF ToView(QPointF drawing) const { return drawing * scale_ + Corner(); }
    QPointF ToDrawing(QPointF view) const { return (view - Corner()) / scale_; }

private:
    struct Drawn {
        NodePath path;
        LayoutElement element;
        SampleTexts::Sample shown;
        QPointF origin; // of its band
    };
    enum class Drag { None, Pressed, Elements, Edges, Band, Area };
    struct Handle {
        int horizontal = 0, vertical = 0; // -1: the left or upper edge, 1: the right or lower one
    };

    QPointF Corner() const;
    double PageWidth() const { return PaperSize(document_.Layout().values.value("Paper")).width(); }
    void ArrangeBars();
    void Draw(Drawn& drawn, std::vector<PageItem>& items) const;
    QRectF PlaceOf(const Drawn& drawn) const;
    // Small elements have fewer handles: the others would leave no room to take the element itself.
    static bool HasHandle(const QRectF& shown, int horizontal, int vertical)
    {
        constexpr int kLeast = 28, kThin = 10;
        const bool isWide = shown.width() >= kLeast, isHigh = shown.height() >= kLeast, isThin = shown.width() < kThin;
        if (horizontal && vertical) return isWide && isHigh;
        return horizontal ? !isThin : vertical && isHigh;
    }
    std::optional<Handle> HandleAt(QPointF view) const;
    const BandPlace* BandEdgeAt(QPointF view) const;
    void ReadGuides();
    double Snap(std::initializer_list<double> edges, double by, const std::vector<double>& guides, std::optional<double>& shown) const;
    QPointF SnapDrop(QPointF drawing);
    void DragTo(QPointF view, bool freely);
    void FinishDrag();
    void CancelDrag();
    void ShowCursor(QPointF view);
    void Tell(const QRectF& place) const;

    void PaintBands(QPainter& painter) const;
    void PaintElements(QPainter& painter);
    void PaintSelection(QPainter& painter) const;
    void PaintRuler(QPainter& painter) const;

    void paintEvent(QPaintEvent* event) override;
    void resizeEvent(QResizeEvent* event) override;
    void scrollContentsBy(int dx, int dy) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void wheelEvent(QWheelEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void dragEnterEvent(QDragEnterEvent* event) override;
    void dragMoveEvent(QDragMoveEvent* event) override;
    void dragLeaveEvent(QDragLeaveEvent* event) override;
    void dropEvent(QDropEvent* event) override;
    bool focusNextPrevChild(bool next) override;

    LayoutDocument& document_;
    SampleTexts& samples_;
    int zoom_ = 100;
    double scale_ = 0; // pixels for a hundredth of a millimetre
    bool showsValues_ = true;

    std::vector<Drawn> drawn_;
    ReportPage resting_; // all but the selected elements

    Drag drag_ = Drag::None;
    QPointF pressed_; // in the view
    NodePath pressedPath_;
    bool selectsOne_ = false; // released at once, the click means this element alone
    Handle handle_;
    PlaceChange change_;
    double bandHeight_ = 0;
    QRectF area_; // being marked
    std::vector<double> columns_, rows_; // edges of other elements
    std::optional<double> column_, row_; // the ones that it lies on
    std::optional<QPointF> drop_;
};
