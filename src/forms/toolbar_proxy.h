// The one implementation of the toolbar.
#pragma once
#include "controls/combo_edit.h"
#include "forms/filter_params.h"
#include "forms/stored_filters.h"
#include "forms/toolbar.h"
#include "shell/actions.h"
#include <QLabel>
#include <QMenu>
#include <QToolBar>
#include <QToolButton>

class IfwDEO;

class TfwToolBarProxy final : public IfwToolBar, public IfwToolBarSys, private DataLink {
public:
    TfwToolBarProxy(TfwMDIForm& form, QWidget& parent, bool secondary); // `secondary`: of a part of the screen
    ~TfwToolBarProxy() override;

    IfwAction& GetAction(const QString& name) override { return *actions_->GetAction(name); }
    IfwAction* FindAction(const QString& name) override { return actions_->GetAction(name, true); }
    void HideAllActions() override;
    QWidget* GetGrid() const override { return grid_; }
    bool SetGrid(QWidget* grid) override;
    void SetRecordCounterVisible(bool visible) override;
    void SetFilterVisible(bool visible) override;
    void SetPageActionsVisible(bool visible) override;
    void SetPageState(bool formPageShown, bool gridPageEnabled, bool formPageEnabled) override;
    void InsertControl(QWidget& control, int position) override;
    void ApplyFilter(const Variant& filterID) override { SelectFilter(filterID.ToText(), {}); }
    bool IsActive() const override { return active_; }
    bool SetActive(bool active) override;
    bool IsReadOnly() override;

    QToolBar& Widget() override { return *bar_; }
    ListControl* GetListControl() const override { return grid_ ? list_.get() : nullptr; }
    DataSet* GetDataSet() const override { return DataLink::GetDataSet(); }
    void SetDataSet(DataSet* dataSet) override;
    void SetReadOnly(bool locked) override;
    void UpdateActions(int phase) override;
    void UpdateExtFunctions() override;
    void UpdateShortcutState() override;
    void ControlFocused(QWidget& control) override
    {
        if (!filterCombo_->isAncestorOf(&control)) lastFocused_ = &control;
    }
    QMenu& GetContextViewsMenu() override { return *contextViews_; }
    void ShowContextViews(bool shown) override { contextViewsItem_->setVisible(shown); }
    bool ApplyDefaultFilter() override;
    bool DropFilter(); // without reading the data again; false: there was none
    static void TellFilterFailed();

    struct Counter {
        QString text, hint;
    };
    // Six digits; of a longer number the last or, for a total, the first five, and all of them as the hint.
    static Counter FormatCounter(int number, bool total);
    bool CanCountAll() const; // not all records are loaded, and nobody has counted them
    void CountAllRecords();
    const QLabel& PositionLabel() const { return *position_; }
    const QToolButton& TotalLabel() const { return *total_; }

private:
    using Names = std::initializer_list<const char*>;
    void BuildItems();
    void BuildTools();
    void AddAction(const QString& name);
    void AddTree(const ActionTree& tree);
    void AddToMenu(QMenu& menu, const ActionTree& tree);
    void AddMenuAction(QAction& action, QMenu& menu);
    QAction* AddMenuButton(QMenu& menu, int image, const QString& hint);
    void Handle(const QString& name, std::function<void()> run);
    void Export(int kind);
    void StartFromRecord();
    void FollowScreen();
    void UpdateLayoutActions(bool restricted);
    void ApplyRestrictions();
    bool IsFormPageRestricted() const;
    void Enable(Names names, bool enabled);
    void Allow(Names names, bool allowed); // takes away only
    void Show(const char* name, bool visible);
    bool BecomeActive();
    void FocusRecords();
    void UpdateRecordCounter();
    void Changed(bool data);

    // Stored filters: toolbar_filters.cpp
    enum class FilterResult { Applied, Cancelled, Failed };
    void BuildFilterZone();
    void BuildColumnFilterMenu();
    void LoadFilterList();
    void ShowFilter(); // that of the data set
    const StoredFilter* FindFilter(const QString& id) const;
    const StoredFilter* DefaultFilter() const;
    void SelectFilter(const QString& id, TfrmFilterParams::AskFlags ask, bool again = false);
    FilterResult ApplyFilterText(const StoredFilter& filter, TfrmFilterParams::AskFlags ask);
    void ReadAgain(); // with what narrows it now; the record stays
    void ClearFilter();
    void RefreshFilter();
    void EditFilters();
    void UpdateFilterActions();
    IfwDEO* Engine() const;

    void ActiveChanged() override { Changed(true); }
    void DataSetChanged() override { Changed(true); }
    void DataSetScrolled(int) override { Changed(false); }
    void RecordChanged(Field*) override { }
    void EditingChanged() override { Changed(false); }

    TfwMDIForm& form_;
    const bool secondary_;
    QPointer<QToolBar> bar_; // goes with the page that it stands on
    QWidget* keysMark_ = nullptr; // shows where the keys go
    TfwChildActionList* actions_;
    std::vector<std::pair<QAction*, QKeySequence>> shortcuts_;
    const TfwFormChildActionsRestrict* restrictions_ = nullptr;
    QLabel* position_;
    QToolButton* total_;
    QAction *positionItem_ = nullptr, *totalItem_ = nullptr;
    QMenu *extFunctions_, *contextViews_, *tools_;
    QAction* contextViewsItem_ = nullptr;
    std::vector<QAction*> zone_; // the screen's own
    QAction* zoneEnd_ = nullptr;
    DataSource source_;
    QPointer<QWidget> grid_, lastFocused_;
    std::unique_ptr<ListControl> list_;
    std::optional<int> countedTotal_;
    bool active_ = false, locked_ = false, filterVisible_ = true, formPageShown_ = false;
    std::vector<StoredFilter> filters_;
    TfwImageComboBox* filterCombo_ = nullptr;
    QAction *filterImageItem_ = nullptr, *filterItem_ = nullptr;
    bool listsFilters_ = false, showsFilter_ = false; // the screen is being opened; the combo follows the data set
    std::optional<bool> formLayouts_; // the layout actions are about the form, not the grid
};

std::unique_ptr<TfwToolBarProxy> CreateToolBar(TfwMDIForm& form, QWidget& parent, bool secondary);
