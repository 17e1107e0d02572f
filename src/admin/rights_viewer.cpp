/*
 * Ties toolbar actions to assignment dialogs by the name of the form that the viewer shows.
 * UpdateActionStates and HandleNotification both search kAssignments, so a new dialog needs one
 * row there. Deleting and moving go through the checks and writers of the rights module.
 */
#include "admin/rights_viewer.h"
#include "admin/assignment_dialogs.h"
#include "admin/rights.h"
#include "core/query_rows.h"
#include <algorithm>

namespace {

// Gives each dialog class a plain function of the same type, so that the table can hold it.
template <typename Dialog> bool Change(const QString& key) { return Dialog(key).Execute(); }

struct Assignment {
    const char *form, *action;
    bool (*change)(const QString& key);
};
constexpr Assignment kAssignments[] = {
    {"frmRightUserView", "actUserGroupsChange", Change<TfrmRightUserGroupsChange>},
    {"frmRightGroupView", "actGroupUsersChange", Change<TfrmRightGroupUsersChange>},
    {"frmRightGroupView", "actGroupRightsChange", Change<TfrmRightGroupObjectsChange>},
    {"frmRightObjectGridView", "actObjectGroupsChange", Change<TfrmRightObjectGroupsChange>},
    {"frmRightObjectTreeView", "actObjectGroupsChange", Change<TfrmRightObjectGroupsChange>},
};

bool IsSame(const QString& name, const char* other) { return name.compare(QLatin1StringView(other), Qt::CaseInsensitive) == 0; }

}

void TfrmRightViewer::UpdateActionStates()
{
    TfrmBaseDnDViewer::UpdateActionStates();
    // Doesn't stop at the first match, since the group view has two rows in the table.
    for (const Assignment& one : kAssignments) {
        if (!IsSame(GetFormName(), one.form)) continue;
        IfwAction& action = ToolBar().GetAction(QString::fromLatin1(one.action));
        action.SetVisible(true);
        action.SetEnabled(!IsDataEmpty() && !IsInserting());
    }
}

bool TfrmRightViewer::HandleNotification(const QString& name, const std::any& data)
{
    const auto found = std::ranges::find_if(
        kAssignments, [&](const Assignment& one) { return IsSame(GetFormName(), one.form) && IsSame(name, one.action); });
    if (found == std::end(kAssignments)) return TfrmBaseDnDViewer::HandleNotification(name, data);
    // True means that the action was dealt with, also when nothing was done: the base class isn't
    // asked again.
    if (IsDataEmpty() || !CheckPendingChanges(true)) return true;
    const QString key = RootLevel().GetKeyValue().ToText();
    if (IsSame(GetFormName(), "frmRightGroupView") && !MayChangeHolder(key))
        FwMessageDlg(QString::fromUtf8(kNoRight), DialogType::Information);
    else if (found->change(key))
        RefreshForm();
    return true;
}

// What can't be deleted is told before the question.
bool TfrmRightViewer::ConfirmDelete(int below)
{
    const bool areRights = IsSame(GetFormName(), "frmRightObjectGridView") || IsSame(GetFormName(), "frmRightObjectTreeView");
    // A record being inserted has no key to check, and all_of over no keys is true.
    const std::vector<Variant> keys = IsInserting() ? std::vector<Variant>() : RootLevel().SelectedKeys();
    const auto mayGo = [&](const Variant& key) { return areRights ? CheckRightDeletion(key.ToText()) : CheckHolderDeletion(key.ToText()); };
    if (!std::ranges::all_of(keys, mayGo) || !TfrmBaseDnDViewer::ConfirmDelete(below)) return false;
    // All selected groups are deleted in one trial. A report that a member has through two of them
    // counts as lost, which a trial for each group alone would miss.
    return !IsSame(GetFormName(), "frmRightGroupView") || ConfirmLostReports([&] {
        for (const Variant& key : keys) DeleteUserOrGroup(key.ToText());
    });
}

bool TfrmRightViewer::MoveRecord(const Variant& key, const Variant& parent)
{
    MoveRight(key.ToText(), parent.ToText());
    return true;
}

std::vector<Variant> TfrmRightViewer::CollectDependentKeys(const Variant& key)
{
    std::vector<Variant> keys;
    for (QueryRows row("SELECT ID FROM dbo.RightObjectGetChildren(@key)", {{"key", key}}); row.Next();) keys.push_back(row["ID"]);
    return keys;
}
