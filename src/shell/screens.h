// What the main window asks of the screens in its work area and of the form registry. The form runtime implements both.
#pragma once
#include <QString>
#include <any>
#include <functional>
#include <memory>

class IfwMainForm;
class QWidget;
struct MainSettings;

// A screen. The standard child actions of menus and toolbars arrive here.
class IfwScreen {
public:
    virtual ~IfwScreen() = default;
    virtual void ActionNotify(const QString&, const std::any&) { } // actions of type 3 and notifications by name

    virtual void ReturnValue() { }
    virtual void SwitchPage(int) { } // 0 grid, 1 form
    virtual void FirstRecord() { }
    virtual void PriorRecord() { }
    virtual void NextRecord() { }
    virtual void LastRecord() { }
    virtual void TreeStateChanged() { }
    virtual void NewRecord() { }
    virtual void NewChildRecord() { }
    virtual void EditRecord() { }
    virtual void CancelRecord() { }
    virtual void SaveRecord() { }
    virtual void DeleteRecord() { }
    virtual void EditLangText() { }
    virtual void TranslatePanel() { }
    virtual void ExpandAll() { }
    virtual void CollapseAll() { }
    virtual void RefreshForm() { }
    virtual void SaveLayout() { }
    virtual void SaveLayoutTo() { }
    virtual void LoadLayout() { }
    virtual void DeleteLayout() { }
    virtual void SaveDefValues() { }
    virtual void ShowGridConfig() { }
    virtual void PreviewGrid() { }

    virtual void ApplicationActivated(bool) { }
    virtual void UpdateToolbar() { } // states of its actions
    virtual bool IsToolbarUpdateSuspended() const { return false; }
};

// The form registry.
class IfwScreens {
public:
    virtual ~IfwScreens() = default;
    virtual void LoadFormRegistry() { } // before the packages register their forms
    virtual void ClearRegistry() { } // before the packages go

    virtual IfwScreen* GetActiveMDIForm() { return nullptr; } // inside a container its active inner form
    virtual void ApplicationActivated(bool /*active*/) { } // the user came from another program, or went there
    virtual bool IsContainer(const QString&) const { return false; }
    // `newWindow`: also when one is open already. The name may have a package code and a dot in front.
    virtual void OpenForm(const QString& name, bool newWindow);
    virtual void OpenContainer(const QString& name, bool newWindow) { OpenForm(name, newWindow); }
    virtual bool HasForm(const QString&) { return true; } // a form or container of that name can be made

    virtual void BeginActionUpdate() { } // changes of actions are collected until the end
    virtual void EndActionUpdate() { }
    virtual void TreeStateChanges() { } // before TreeStateChanged of the active screen

    // Their menu entries are hidden until somebody sets them.
    std::function<void(MainSettings& settings, const std::function<void()>& save)> ShowSettings; // calls `save` when the user does
    std::function<void()> ShowSystemInfo; // about the active screen
    std::function<void()> DescribeScreen; // its controls, in the database
    std::function<void()> EditDescription;
};

// What main() hands to the main window: the parts above it in the program.
struct ProgramParts {
    std::function<std::unique_ptr<IfwScreens>(IfwMainForm&)> screens; // none: every screen is "not available yet"
    std::function<QWidget*(QWidget* parent)> reportManager; // its panel Reporty; none: no panel
};
