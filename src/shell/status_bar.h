// A status bar whose panels show texts, lock keys, the clock, a light, progress, or what their owner paints.
//   TfwStatusPanel& clock = bar.AddPanel();
//   clock.Style = psDateTime;
#pragma once
#include "controls/named_properties.h"
#include <QMenu>
#include <QPointer>
#include <QStatusBar>
#include <QTimer>
#include <memory>
#include <optional>

class TfwImageList;
class TfwStatusBar;

enum TStatusPanelStyle {
    psText,
    psCapsLock,
    psNumLock,
    psScrollLock,
    psDate,
    psDateTime,
    psTime,
    psEndEllipsis,
    psPathEllipsis,
    psLed,
    psProgress,
    psOwnerDraw
};
constexpr const char* kStatusPanelStyleNames[] = {"psText", "psCapsLock", "psNumLock", "psScrollLock", "psDate", "psDateTime", "psTime",
    "psEndEllipsis", "psPathEllipsis", "psLed", "psProgress", "psOwnerDraw", nullptr};
template <> inline constexpr const char* const* kEnumNames<TStatusPanelStyle> = kStatusPanelStyleNames;
enum TfwHintType { htParentHint, htSelfHint, htTextHint }; // the bar's, the panel's, or its text
constexpr const char* kHintTypeNames[] = {"htParentHint", "htSelfHint", "htTextHint", nullptr};
template <> inline constexpr const char* const* kEnumNames<TfwHintType> = kHintTypeNames;
enum TfwLedState { lsGreen, lsYellow, lsRed };
constexpr const char* kLedStateNames[] = {"lsGreen", "lsYellow", "lsRed", nullptr};
template <> inline constexpr const char* const* kEnumNames<TfwLedState> = kLedStateNames;
enum class StatusBevel { None, Lowered, Raised };
constexpr const char* kStatusBevelNames[] = {"pbNone", "pbLowered", "pbRaised", nullptr};
template <> inline constexpr const char* const* kEnumNames<StatusBevel> = kStatusBevelNames;

// Boxes that fill up. Values that make no sense are ignored.
class TfwStatusProgressBar : public PropertyOwner {
public:
    explicit TfwStatusProgressBar(PropertyOwner* panel)
        : PropertyOwner(panel, "ProgressBar")
    {
    }
    int Min() const { return min_(); }
    int Max() const { return max_(); }
    int Position() const { return position_(); }
    int BoxCount() const { return boxCount_(); }
    void SetMin(int min) { min_ = min; }
    void SetMax(int max); // takes the position along
    void SetPosition(int position);
    void SetBoxCount(int count);
    double Share() const; // from 0 to 1
    int FilledBoxes() const;
    Property<bool> ShowStatus{this, "ShowStatus", true}; // the percentage over the boxes
    QColor ProgressColor, TextColor, Color; // those of a selection on a button, unless they are set

private:
    Property<int> min_{this, "Min", 0}, max_{this, "Max", 100}, position_{this, "Position", 0}, boxCount_{this, "BoxCount", 10};
};

class TfwStatusPanel : public PropertyOwner {
public:
    explicit TfwStatusPanel(TfwStatusBar& bar)
        : bar_(bar)
    {
    }
    void Assign(const TfwStatusPanel& source);
    QString ShownText() const; // for styles that show a text
    void PropertyChanged(const NamedProperty& property) override;

    Property<TStatusPanelStyle> Style{this, "Style", psText};
    Property<QString> Text{this, "Text"};
    Property<int> Width{this, "Width", 50}; // the last one reaches the edge
    Property<Qt::Alignment> Alignment{this, "Alignment", Qt::AlignLeft};
    Property<StatusBevel> Bevel{this, "Bevel"};
    Property<bool> Enabled{this, "Enabled", true};
    Property<QString> Hint{this, "Hint"};
    Property<TfwHintType> HintType{this, "HintType", htSelfHint};
    Property<int> ImageIndex{this, "ImageIndex", -1}; // among the bar's images
    Property<QString> DateFormat{this, "DateFormat"}, TimeFormat{this, "TimeFormat"}; // empty: the long ones
    Property<TfwLedState> LedStatus{this, "LedStatus", lsGreen};
    Property<std::optional<QColor>> Color{this, "Color"}; // the bar's, unless it is set
    Property<QFont> Font{this, "Font"}; // while the bar doesn't use its own for all
    TfwStatusProgressBar ProgressBar{this};
    QPointer<QMenu> PopupMenu;
    int Tag = 0;

    using Click = std::function<void(TfwStatusPanel&)>;
    using Mouse = std::function<void(TfwStatusPanel&, QMouseEvent&, const QPoint& at)>; // from its left edge
    Click OnClick, OnDblClick;
    Mouse OnMouseDown, OnMouseMove, OnMouseUp;

private:
    TfwStatusBar& bar_;
};

class TfwStatusBar : public QStatusBar, public PropertyOwner {
public:
    explicit TfwStatusBar(QWidget* parent = nullptr);
    ~TfwStatusBar() override;
    TfwStatusPanel& AddPanel(int index = -1); // -1: the last one
    void DeletePanel(int index);
    int PanelCount() const { return int(panels_.size()); }
    TfwStatusPanel& Panel(int index) const { return *panels_.at(size_t(index)); }
    QRect PanelRect(int index) const;
    int PanelAt(const QPoint& point) const; // -1: none
    QString HintOf(int panel) const;

    Property<bool> SimplePanel{this, "SimplePanel"}; // one text in place of the panels
    Property<QString> SimpleText{this, "SimpleText"};
    Property<bool> AutoHint{this, "AutoHint"}; // shows the window's hints, in the first panel when there are any
    Property<bool> UseSystemFont{this, "UseSystemFont", true}; // its own font for all panels
    const TfwImageList* Images = nullptr;
    QPointer<QMenu> PopupMenu; // where the panel has none
    std::function<void(const QString&)> OnHint; // in place of showing it
    std::function<void(QPainter&, TfwStatusPanel&, const QRect&)> OnDrawPanel;
    std::function<void()> OnClick, OnDblClick;

    void PropertyChanged(const NamedProperty&) override { update(); }

protected:
    void paintEvent(QPaintEvent*) override;
    bool event(QEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    friend class TfwStatusPanel;
    void PanelChanged(const TfwStatusPanel& panel, bool moves);
    void FollowStyles(); // clock and keys run while a panel shows them
    void Tick();
    void UpdatePanels(std::initializer_list<TStatusPanelStyle> styles);
    void ShowHint(const QString& text);
    void TellPanel(TfwStatusPanel::Mouse TfwStatusPanel::*handler, QMouseEvent& event);
    void Clicked(TfwStatusPanel::Click TfwStatusPanel::*ofPanel, const std::function<void()>& ofBar, const QPoint& at);
    void PaintPanel(QPainter& painter, TfwStatusPanel& panel, QRect rect);
    void PaintText(QPainter& painter, const TfwStatusPanel& panel, QRect rect);
    void PaintProgress(QPainter& painter, const TfwStatusPanel& panel, const QRect& rect);

    std::vector<std::unique_ptr<TfwStatusPanel>> panels_;
    QTimer clock_;
    qsizetype clocks_ = 0; // panels that follow it
    QDate shownDate_;
    bool watchesKeys_ = false;
    static constexpr int kNothing = -2; // not even free space
    int underMouse_ = kNothing, pressed_ = kNothing; // panels
};
