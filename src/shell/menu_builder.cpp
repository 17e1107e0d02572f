/*
 * Turns lists of action names into the menu bar, the format toolbar and the users' popup. The
 * constructor reads the stored structure into one tree for each group, and Frame() joins such
 * trees with the fixed word lists below. Fill() puts a tree into a menu or bar and calls AddMenu()
 * for items with children, which calls Fill() again for the level beneath. Names are looked up in
 * the action store, and those it does not know are reported to it.
 */
#include "shell/menu_builder.h"
#include "core/query_rows.h"
#include "shell/action_store.h"
#include <QMdiArea>
#include <QMdiSubWindow>
#include <QMenuBar>
#include <QToolBar>
#include <algorithm>
#include <functional>

namespace {

// A dash is a separator and #n stands for the stored entries of group n, which must be one that
// the constructor fills. Words are parted by exactly one space, as a second one would give an item
// with an empty name.
constexpr struct {
    const char* menu;
    const char* items;
} kMenuBar[] = {
    {"actModulesMenu", "#1 - actConfig actChangePass - actExit"},
    {"actEditMenu", "actEditUndo - actEditCut actEditCopy actEditPaste actEditSelectAll"},
    {"actAdministrationMenu", "actRightsMan actActions #2 - actMonitorSql -"},
    {"actWindowMenu",
        "actCloseActive actCloseAll actWindowCascade actWindowTileHoriz actWindowTileVert - actDescribeForm actFormMetadata -"},
    {"actHelpMenu", "#3 - actSystemInfo actAbout"},
};
constexpr char kFormatToolbar[] = "actRichEditBullets - actRichEditBold actRichEditItalic actRichEditUnderline actRichEditStrikeOut - "
                                  "actRichEditAlignLeft actRichEditAlignCenter actRichEditAlignRight";

// A submenu looks like its action; in the menu bar a picture would take the place of the text.
void Follow(QMenu& menu, const TfwAction& action)
{
    const bool inBar = qobject_cast<QMenuBar*>(menu.parentWidget());
    const auto show = [&menu, &action, inBar] {
        menu.setTitle(action.text());
        if (!inBar) menu.setIcon(action.icon());
        menu.menuAction()->setEnabled(action.isEnabled());
    };
    // The menu is the context of the connection, so deleting it ends the updates. The call below
    // sets the state that holds now.
    QObject::connect(&action, &QAction::changed, &menu, show);
    show();
}

// Separators and hidden actions do not count, so a menu made only of them is empty.
bool HasEntries(const QMenu& menu)
{
    const QList<QAction*> entries = menu.actions();
    return std::any_of(entries.begin(), entries.end(), [](const QAction* a) { return a->isVisible() && !a->isSeparator(); });
}

void ListWindows(QMenu& menu, QMdiArea& area)
{
    // Deleting an action takes it out of the menu, so the loop runs over a copy of the list. The
    // property marks entries made here; the fixed ones stay.
    const QList<QAction*> entries = menu.actions();
    for (QAction* entry : entries)
        if (entry->property("window").toBool()) delete entry;
    int number = 0;
    for (QMdiSubWindow* window : area.subWindowList()) {
        // Window 3 becomes "&3 title", window 12 "12 title". An ampersand in a title is doubled to
        // be shown and not taken as a key.
        const QLatin1StringView key(++number < 10 ? "&" : ""); // 10 would take the key of 1
        QAction* entry = menu.addAction(key + QStringLiteral("%1 %2").arg(number).arg(window->windowTitle().replace('&', "&&")));
        entry->setProperty("window", true);
        entry->setCheckable(true);
        entry->setChecked(window == area.activeSubWindow());
        // With the window as context, an entry whose window has been closed does nothing.
        QObject::connect(entry, &QAction::triggered, window, [&area, window] { area.setActiveSubWindow(window); });
    }
}

}

TfwMenuBuilder::TfwMenuBuilder(TfwActionStore& store)
    : store_(store)
{
    struct Row {
        QString name;
        int type;
        bool separator;
        QString id;
    };
    std::map<std::pair<int, QString>, std::vector<Row>> levels; // by group and parent
    // A row without an action is a separator. One whose action is invalid or a system action finds
    // no partner in the join, has an empty name and is dropped below. The order by position
    // carries over into each level.
    for (QueryRows row("SELECT S.acsGroup,S.acsParent_acsID,S.acsID,A.actName,A.actType,CASE WHEN S.acs_actID IS NULL THEN 1 "
                       " ELSE 0 END AS isSeparator FROM _ActionStruct S LEFT JOIN _Actions A ON S.acs_actID=A.actID AND A.actValid<>0 AND "
                       "A.actSystem=0 WHERE S.acsValid<>0 ORDER BY S.acsGroup,S.acsPosition");
         row.Next();)
        levels[{row.Int("acsGroup"), row.Text("acsParent_acsID")}].push_back(
            {row.Text("actName"), row.Int("actType"), row.Bool("isSeparator"), row.Text("acsID")});

    // Children are read only for actions that open a submenu. Looking up a parent without rows
    // adds an empty level to the map, which leaves the vector being looped over in place, as
    // std::map does not move its elements.
    const std::function<ActionTree(int, const QString&)> read = [&](int group, const QString& parent) {
        ActionTree tree;
        for (const Row& row : levels[{group, parent}]) {
            if (row.separator)
                tree.push_back({"-", {}});
            else if (!row.name.isEmpty())
                tree.push_back({row.name, row.type == kOpensSubmenu ? read(group, row.id) : ActionTree()});
        }
        return tree;
    };
    // Rows without a parent form the top level, found under the empty name.
    for (int group = kModules; group <= kMainToolbar; ++group) groups_[group] = read(group, {});
}

// Indexes 0 and 128 give the toolbar of screens, 1 and 129 their further functions.
const ActionTree& TfwMenuBuilder::GetActionTree(int index) const { return groups_.at(index % 128 ? kScreenFunctions : kScreenToolbar); }

ActionTree TfwMenuBuilder::Frame(const char* text) const
{
    ActionTree tree;
    for (const QString& word : QString::fromLatin1(text).split(' ')) {
        if (!word.startsWith('#')) {
            tree.push_back({word, {}});
            continue;
        }
        // The stored entries are put in at this level, not as a submenu of their own.
        const ActionTree& stored = groups_.at(word.mid(1).toInt());
        tree.insert(tree.end(), stored.begin(), stored.end());
    }
    return tree;
}

// A row that names no main action costs nobody his menu: it is left out, and administrators hear of it.
template <typename Target> void TfwMenuBuilder::Fill(Target& target, const ActionTree& items)
{
    for (const ActionTreeItem& item : items) {
        if (item.name == '-') {
            target.addSeparator();
            continue;
        }
        // Only an unknown name is reported. A restricted action is left out silently, and so is
        // one that should open a submenu but has no entries.
        const TfwActionInfoEx* info = store_.Find(item.name);
        if (!info)
            store_.AddProblem(MissingAction(item.name).Text());
        else if (!item.children.empty())
            AddMenu(target, item.name, item.children);
        else if (!TfwActionStore::IsRestricted(*info) && info->type != kOpensSubmenu)
            target.addAction(info->action);
    }
}

template <typename Target> void TfwMenuBuilder::AddMenu(Target& target, const QString& name, const ActionTree& items)
{
    const TfwActionInfoEx* info = store_.Find(name);
    if (!info) {
        store_.AddProblem(MissingAction(name).Text());
        return;
    }
    if (TfwActionStore::IsRestricted(*info)) return;
    auto* menu = new QMenu(&target);
    menu->setObjectName(name);
    menu->setToolTipsVisible(false);
    Fill(*menu, items);
    // Judged once, while building: a menu whose entries are all hidden at this moment is deleted
    // and does not come back when they are shown later.
    if (!HasEntries(*menu)) {
        delete menu;
        return;
    }
    Follow(*menu, *info->action);
    target.addAction(menu->menuAction());
}

void TfwMenuBuilder::BuildMenuBar(QMenuBar& bar, QMdiArea& area)
{
    for (const auto& [menu, items] : kMenuBar) AddMenu(bar, menu, Frame(items));
    // Found by the object name that AddMenu() set; null if the menu was left out. The list of
    // windows is made anew each time the menu opens.
    if (auto* windows = bar.findChild<QMenu*>("actWindowMenu", Qt::FindDirectChildrenOnly))
        QObject::connect(windows, &QMenu::aboutToShow, windows, [windows, &area] { ListWindows(*windows, area); });
}

void TfwMenuBuilder::BuildFormatToolbar(QToolBar& bar) { Fill(bar, Frame(kFormatToolbar)); }
void TfwMenuBuilder::BuildUserPopup(QMenu& menu) { Fill(menu, groups_[kUserPopup]); }
