// Actions: what menus, toolbars and favourites run. Main actions belong to the main window; every screen has its own copies of
// the child actions (new, save, next ...).
#pragma once
#include "base/error.h"
#include "core/actions.h"
#include <QAction>
#include <QStringList>
#include <functional>
#include <map>
#include <memory>
#include <vector>

class TfwImageList;

// Its name is its objectName. A click leaves the tick to the program: handlers change it.
class TfwAction : public QAction {
    Q_OBJECT
    Q_PROPERTY(int imageIndex READ ImageIndex WRITE SetImageIndex)
    Q_PROPERTY(bool checked READ isChecked WRITE SetChecked)
public:
    TfwAction(const QString& name, const TfwImageList& images, QObject* parent);
    int ImageIndex() const { return imageIndex_; }
    void SetImageIndex(int index); // -1: no picture
    void SetChecked(bool checked);

    std::function<void(TfwAction&)> OnExecute; // errors are shown
    bool Execute(); // false: it is hidden, disabled, locked, or has nothing to do
    std::function<bool()> Locked; // a locked action does nothing

private:
    const TfwImageList& images_;
    int imageIndex_ = -1;
};

struct TfwActionInfo {
    TfwAction* action = nullptr;
    QString extInfo; // actExtInfo
    bool system = false; // actSystem
    bool writes = false; // actWrites
    std::unique_ptr<TfwActionProxy> proxy; // made when it is first asked for

    IfwAction& GetProxy();
};

// Names are compared without letter case.
struct ActionNameLess {
    bool operator()(const QString& a, const QString& b) const { return a.compare(b, Qt::CaseInsensitive) < 0; }
};

// The child actions of one screen. Its shortcuts work while the focus is inside `owner`.
class TfwChildActionList : public QObject {
public:
    explicit TfwChildActionList(QWidget* owner);
    bool IsLocked() const { return locked_; }
    void SetLocked(bool locked) { locked_ = locked; } // clicks and shortcuts do nothing
    TfwActionInfo& Register(std::unique_ptr<TfwAction> action, const QString& extInfo, bool system);
    TfwActionInfo* Find(const QString& name); // nullptr when missing
    IfwAction* GetAction(const QString& name, bool silent = false); // missing: nullptr when silent, else throws Error
    const std::vector<TfwActionInfo*>& All() const { return order_; } // as stored

private:
    QWidget* owner_;
    std::map<QString, TfwActionInfo, ActionNameLess> actions_;
    std::vector<TfwActionInfo*> order_;
    bool locked_ = false;
};

Error MissingAction(const QString& name); // "Akce ... nebyla nalezena!"

// Child actions that the user may not use on a form: anywhere on it, and with one of its data sets.
struct TfwFormChildActionsRestrict {
    QStringList form;
    std::map<QString, QStringList, ActionNameLess> dataSets;
};

// Menus and toolbars as stored: "-" is a separator, an entry with children a submenu.
struct ActionTreeItem {
    QString name;
    std::vector<ActionTreeItem> children;
};
using ActionTree = std::vector<ActionTreeItem>;
