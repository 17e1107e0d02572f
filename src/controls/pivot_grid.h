// The pivot as a control: fields are dragged between its areas, values opened, closed, sorted and filtered.
#pragma once
#include "controls/pivot_painter.h"
#include <QAbstractScrollArea>
#include <QPointer>

class TfwDBPivotGrid : public QAbstractScrollArea {
public:
    explicit TfwDBPivotGrid(QWidget* parent = nullptr);
    ~TfwDBPivotGrid() override;
    TfwPivotData Data; // its data source, fields, groups and options

    struct Hit {
        enum class Area { None, Field, FieldArea, FilterButton, RowHeading, ColumnHeading, ColumnEdge, Cell } area = Area::None;
        TfwPivotField* field = nullptr;
        PivotArea fieldArea = PivotArea::Filter;
        int row = -1, column = -1;
        const TfwPivotData::Heading* heading = nullptr;
    };
    Hit HitTest(const QPoint& point) const; // in the viewport's coordinates
    QRect FieldRect(const TfwPivotField& field) const;
    QRect CellRect(int row, int column) const;
    void CopySelection() const; // as text with tabs, with its headings
    void ApplyBestFit(TfwPivotField* field = nullptr); // nullptr: all
    void Customize(bool open); // the list of fields
    bool IsCustomizing() const { return customizer_; }
    void ShowFilter(TfwPivotField& field);
    std::function<void(TfwDBPivotGrid&, QMouseEvent&)> OnMouseUp; // without it a right click opens the menu
    // Opens the menu over a field; the program sets its own.
    static std::function<void(TfwDBPivotGrid&, TfwPivotField&, const QPoint& at)> PopupMenu;

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override { Settle(); }
    void scrollContentsBy(int, int) override { viewport()->update(); }
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void changeEvent(QEvent* event) override;

private:
    PivotPainter Painter() const;
    void Settle();
    void MoveTo(int row, int column, bool extends);
    void Drop(const QPoint& point);
    std::pair<PivotArea, int> DropPlace(const QPoint& point) const; // index -1: nowhere

    GridTheme theme_;
    PivotPainter::Selection selection_;
    TfwPivotField* pressed_ = nullptr;
    QPoint from_, at_;
    bool dragging_ = false;
    TfwPivotField* sized_ = nullptr;
    int sizedFrom_ = 0;
    QPointer<QWidget> customizer_;
};
