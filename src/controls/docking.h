// Panels side by side that users arrange: dragged to another edge, beside another panel or out of the window.
#pragma once
#include "controls/named_properties.h"
#include <QDockWidget>
#include <QMainWindow>

// How panels look: silver lines at the right and below the caption of the active one.
struct TfwDockControlNETPainter {
    static constexpr int kBorder = 2;
    static void DrawCaption(QPainter& painter, const QWidget& caption, const QString& text, bool active);
    static void DrawBorder(QPainter& painter, const QRect& rect);
};

// It can't be closed: nothing would bring it back.
class TfwDockPanel : public QDockWidget {
public:
    TfwDockPanel(const QString& name, const QString& caption);
    QWidget& Host() const { return *widget(); } // for its content
    bool IsActive() const { return active_; }
    std::function<void()> OnClicked; // its caption, or it was dragged: the focus is to go to its content

protected:
    bool event(QEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override;
    void closeEvent(QCloseEvent* event) override;

private:
    friend class TfwDockingManager;
    bool active_ = false;
};

class TfwDockingManager : public QMainWindow, public PropertyOwner {
public:
    explicit TfwDockingManager(QWidget* parent);
    void AddPanel(TfwDockPanel& panel); // below the others
    void Activate(const TfwDockPanel* panel); // nullptr: none
    std::vector<TfwDockPanel*> Panels() const; // from top to bottom, then those in windows of their own
    void ShowPlaces(TfwDockPanel& panel); // a menu: dragging for those who work by keys

    // The arrangement. Of a stored one panels that are gone are passed over; those that came since stand at the bottom.
    LinkedProperty DockLayout;

private:
    void LoadLayout(const QString& text);
    void DockAtBottom(TfwDockPanel& panel);
};
