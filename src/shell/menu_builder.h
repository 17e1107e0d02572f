// Menus, toolbars and the users' popup menu: a fixed frame with the stored structure in it.
#pragma once
#include "shell/actions.h"
#include <map>

class QMdiArea;
class QMenu;
class QMenuBar;
class QToolBar;
class TfwActionStore;

class TfwMenuBuilder {
public:
    explicit TfwMenuBuilder(TfwActionStore& store); // reads the structure
    void BuildMenuBar(QMenuBar& bar, QMdiArea& area);
    void BuildFormatToolbar(QToolBar& bar);
    void BuildUserPopup(QMenu& menu);
    const ActionTree& GetActionTree(int index) const; // of screens: 0 toolbar, 1 further functions

private:
    enum Group { kModules = 1, kAdministration, kHelp, kScreenToolbar, kScreenFunctions, kUserPopup, kMainToolbar };
    ActionTree Frame(const char* text) const; // "actEditUndo - actEditCut": names, "-" and "#2" for a stored group
    template <typename Target> void Fill(Target& target, const ActionTree& items);
    template <typename Target> void AddMenu(Target& target, const QString& name, const ActionTree& items);
    std::map<int, ActionTree> groups_;
    TfwActionStore& store_;
};
