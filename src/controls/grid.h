// The grid that forms place: levels of views, tabs where there are several, and the hooks of the form registry.
#pragma once
#include "controls/grid_site.h"
#include <QFrame>

class QTabBar;

// Shows the views of one level's children: the one whose tab is in front.
class GridLevelPanel : public QWidget {
public:
    GridLevelPanel(TfwGridLevel& parent, QWidget* owner);
    ~GridLevelPanel() override;
    void Rebuild();
    TfwGridSite* Site() const { return site_; }
    TfwGridLevel& Level() const { return level_; }
    void ShowMaster(int record); // hands the master's values to views that ask for them
    bool FollowsMaster() const; // its data set goes with the master's current record
    int PreferredHeight(int most) const;
    std::function<void()> OnSiteChanged;
    std::function<void(TfwGridLevel&)> OnTabChanged;

private:
    TfwGridLevel& level_;
    QTabBar* tabs_;
    QPointer<TfwGridSite> site_;
    std::vector<TfwGridLevel*> shown_; // beside the tabs
    bool rebuilding_ = false;
};

// Told when a grid receives and loses the input focus, before anybody else.
class IfwGridHooks {
public:
    using Hook = std::function<void(QObject*)>;
    virtual ~IfwGridHooks() = default;
    virtual Hook GetEnterHook() const = 0;
    virtual Hook GetExitHook() const = 0;
    virtual void SetEnterHook(Hook hook) = 0;
    virtual void SetExitHook(Hook hook) = 0;
};

class TfwGrid : public QFrame, public IfwGridHooks {
public:
    explicit TfwGrid(QWidget* parent = nullptr);
    ~TfwGrid() override;
    TfwGridLevel& Levels() { return root_; } // the root: it has no view of its own
    TfwGridLevel* ActiveLevel() const { return root_.ActiveDetail(); }
    void SetActiveLevel(TfwGridLevel* level) { root_.SetActiveDetail(level); }
    TfwGridView* ActiveView() const { return ActiveLevel() ? ActiveLevel()->GridView() : nullptr; }
    TfwGridView* FocusedView() const; // the one with the focus, also a nested one; else the active one
    TfwGridSite* Site() const { return panel_->Site(); } // of the active view
    TfwGridSite* SiteOf(const TfwGridView& view) const; // nullptr while it isn't shown
    std::vector<TfwGridView*> Views() const; // of all levels, masters first
    // Adds a level with a view of the kind: "TfwGridDBTableView"
    TfwGridView& AddView(const QString& className, const QString& name = {}, TfwGridLevel* below = nullptr);

    Hook GetEnterHook() const override { return enterHook_; }
    Hook GetExitHook() const override { return exitHook_; }
    void SetEnterHook(Hook hook) override { enterHook_ = std::move(hook); }
    void SetExitHook(Hook hook) override { exitHook_ = std::move(hook); }
    std::function<void(TfwGrid&)> OnEnter, OnExit;
    std::function<void(TfwGrid&, TfwGridView* now, TfwGridView* before)> OnFocusedViewChanged;
    std::function<void(TfwGrid&, TfwGridLevel&)> OnActiveTabChanged;

private:
    void LevelChanged(const TfwGridLevel& level);
    void FocusMoved(QWidget* before, QWidget* now);
    TfwGridLevel root_;
    GridLevelPanel* panel_;
    bool entered_ = false;
    TfwGridView* focusedView_ = nullptr;
    Hook enterHook_, exitHook_;
};
