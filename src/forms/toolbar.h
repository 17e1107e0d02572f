// The toolbar of a screen: the record actions, where the user is, stored filters and further tools.
#pragma once
#include "core/actions.h"
#include "forms/list_control.h"

class QMenu;
class QToolBar;
class TfwMDIForm;

// What screens use.
class IfwToolBar {
public:
    virtual ~IfwToolBar() = default;

    // Actions by name. A missing one throws Error, or is nullptr. What they can do is worked out anew at every pass from the state
    // of the record: set it in UpdateActionStates, and there only. What a screen never offers it hides.
    virtual IfwAction& GetAction(const QString& name) = 0;
    virtual IfwAction* FindAction(const QString& name) = 0;
    IfwAction& GetReturnValueAction() { return GetAction("actReturnValue"); }
    IfwAction& GetFirstAction() { return GetAction("actFirst"); }
    IfwAction& GetPriorAction() { return GetAction("actPrior"); }
    IfwAction& GetNextAction() { return GetAction("actNext"); }
    IfwAction& GetLastAction() { return GetAction("actLast"); }
    IfwAction& GetTreeStateAction() { return GetAction("actTreeState"); }
    IfwAction& GetNewAction() { return GetAction("actNew"); }
    IfwAction& GetNewChildAction() { return GetAction("actNewChild"); }
    IfwAction& GetEditAction() { return GetAction("actEdit"); }
    IfwAction& GetSaveAction() { return GetAction("actSave"); }
    IfwAction& GetCancelAction() { return GetAction("actCancel"); }
    IfwAction& GetDeleteAction() { return GetAction("actDelete"); }
    IfwAction& GetEditLangTextAction() { return GetAction("actEditLangText"); }
    IfwAction& GetTranslatePanelAction() { return GetAction("actTranslatePanel"); }
    IfwAction& GetRefreshAction() { return GetAction("actRefresh"); }
    IfwAction& GetExpandAction() { return GetAction("actExpand"); }
    IfwAction& GetCollapseAction() { return GetAction("actColapse"); }
    virtual void HideAllActions() = 0;

    // The control whose records the actions work on. False: the screen has changes that the user didn't let go.
    virtual QWidget* GetGrid() const = 0;
    virtual bool SetGrid(QWidget* grid) = 0; // throws Error for a control without records

    virtual void SetRecordCounterVisible(bool visible) = 0;
    virtual void SetFilterVisible(bool visible) = 0;
    virtual void SetPageActionsVisible(bool visible) = 0; // to switch between list and record
    virtual void SetPageState(bool formPageShown, bool gridPageEnabled, bool formPageEnabled) = 0;
    virtual void InsertControl(QWidget& control, int position) = 0; // into the screen's own zone
    virtual void ApplyFilter(const Variant& filterID) = 0; // a stored one; null: none

    virtual bool IsActive() const = 0;
    virtual bool SetActive(bool active) = 0; // one toolbar of a screen is; false: refused
    virtual bool IsReadOnly() = 0; // locked by the user, or the screen can't be changed
};

// What the base of all screens uses.
class IfwToolBarSys {
public:
    virtual ~IfwToolBarSys() = default;
    virtual QToolBar& Widget() = 0;
    virtual ListControl* GetListControl() const = 0; // of the grid; nullptr: none
    virtual DataSet* GetDataSet() const = 0;
    virtual void SetDataSet(DataSet* dataSet) = 0; // for screens without a grid
    virtual void SetReadOnly(bool locked) = 0;
    // 1: before the screen sets the states of its actions, 2: afterwards.
    virtual void UpdateActions(int phase) = 0;
    virtual void UpdateExtFunctions() = 0; // hides what the user may not do, and menus left empty
    virtual void UpdateShortcutState() = 0;
    virtual void ControlFocused(QWidget& control) = 0;
    virtual QMenu& GetContextViewsMenu() = 0;
    virtual void ShowContextViews(bool shown) = 0;
    virtual bool ApplyDefaultFilter() = 0; // false cancels the opening
};
