// Events of resources over time: who or what is taken from when to when.
#pragma once
#include "controls/named_properties.h"
#include "core/ds.h"
#include <QAbstractScrollArea>
#include <QColor>

class QCalendarWidget;
class QCheckBox;
class QComboBox;
class QLabel;
class QListWidget;
class QSlider;
class QTabWidget;

struct GanttResource {
    Variant id;
    QString caption;
    QColor colour;
    bool shown = true;
};

struct GanttEvent {
    Variant id;
    QString caption;
    int resource = 0;
    QDateTime start, finish;
    bool documents = false, bold = false;
    QColor colour, textColour;
    int lane = 0; // events of one resource that overlap stand below each other
};

enum class GanttView { TimeLine = 1, Day, Week, Month };

// Paints them: resources in rows, time from left to right.
class GanttChart : public QAbstractScrollArea {
public:
    explicit GanttChart(QWidget* parent);
    std::vector<GanttResource> Resources;
    std::vector<GanttEvent> Events;
    void Rebuild(); // after a change of the two
    void Show(GanttView view, int zoom);
    void GoTo(const QDateTime& time);
    std::pair<QDateTime, QDateTime> VisibleRange() const;
    bool Focus(const Variant& id); // the event; false when there is none
    const std::vector<Variant>& Selected() const { return selected_; }
    std::function<void(const Variant&id)> OnSelect, OnDoubleClick;

protected:
    void paintEvent(QPaintEvent*) override;
    void resizeEvent(QResizeEvent*) override;
    void scrollContentsBy(int, int) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    bool viewportEvent(QEvent* event) override;

private:
    struct Row {
        int resource, top, height;
    };
    void Settle();
    void PlaceLanes();
    QDateTime UnitStart(int unit) const; // counted from the first one
    int UnitAt(const QDateTime& time) const;
    double XOf(const QDateTime& time) const; // in pixels from the first unit
    int UnitWidth() const;
    QString UnitText(int unit) const;
    QRect RectOf(const GanttEvent& event) const;
    const GanttEvent* EventAt(const QPoint& point) const;
    void Select(const GanttEvent& event, bool adds);

    GanttView view_ = GanttView::TimeLine;
    int zoom_ = 4;
    QDateTime first_;
    int units_ = 1;
    std::vector<Row> rows_;
    std::vector<Variant> selected_;
    bool painted_ = false; // once at least
};

class TfwGanttPanel : public QWidget, public PropertyOwner {
public:
    struct Setup {
        bool timeLine = true, day = true, week = true; // the month can always be shown
        QWidget* sidePanel = nullptr;
        QString sideCaption = {};
    };
    TfwGanttPanel(QWidget* parent, const Setup& setup);

    // Columns: ItemID, ItemCaption, ResourceID, ResourceCaption, DateFrom, DateTill; AllDayEvent, DMSCount and FS__ may be there.
    void Load(const DataSet& rows, const QDateTime& centre);
    GanttChart& Chart() const { return *chart_; }
    std::function<void(const QDateTime& from, const QDateTime& till)> OnRangeChanged;

    Property<int> TimeLineZoom{this, "TimeLineZoom", 4}, ViewType{this, "ViewType", 1};
    Property<bool> ShowCalendar{this, "ShowCalendar"}, ShowControlBox{this, "ShowControlBox"}; // the latter: resources
    Property<int> DateNavigatorWidth{this, "DateNavigatorWidth", 240}, DateNavigatorHeight{this, "DateNavigatorHeight", 180};
    void PropertyChanged(const NamedProperty& property) override;

private:
    void TellRange();
    GanttChart* chart_;
    QComboBox* view_;
    QSlider* zoom_;
    QCalendarWidget* calendar_;
    QTabWidget* side_;
    QListWidget* resources_;
    QLabel* range_;
    QCheckBox *showCalendar_, *showResources_;
    bool hasSidePanel_;
    bool applying_ = false;
};
