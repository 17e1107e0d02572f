#include "forms/viewer_moves.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include <QCursor>
#include <QMenu>
#include <algorithm>

namespace {

constexpr int kMostRowsAtOnce = 1000;
std::unique_ptr<TfwDragInfo> dragInfo; // of the last drag: there is one mouse

QAction* ActionOf(IfwAction* action)
{
    auto* const proxy = dynamic_cast<IfwActionSys*>(action);
    return proxy ? qobject_cast<QAction*>(proxy->GetProxiedAction()) : nullptr;
}

}

// Mass update

QString TfrmBaseMassUpdateViewer::FieldUnderMouse() const
{
    if (IsTreeViewer()) {
        const TfwGridColumn* const focused = RootLevel().Tree()->List().View().Controller.FocusedItem();
        return focused ? focused->FieldName() : QString();
    }
    const auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid());
    if (!grid || !grid->Site()) return {};
    const TfwGridSite::Hit hit = grid->Site()->HitTest(grid->Site()->viewport()->mapFromGlobal(QCursor::pos()));
    return hit.item ? hit.item->FieldName() : QString();
}

void TfrmBaseMassUpdateViewer::PrepareMassUpdate()
{
    IfwAction* const action = ToolBar().FindAction(QStringLiteral("actMassUpdate"));
    if (!action) return;
    massUpdateField_ = FieldUnderMouse();
    const bool offered = !massUpdateField_.isEmpty() && CanMassUpdateField(massUpdateField_);
    action->SetVisible(offered);
    action->SetEnabled(offered && !IsEditLocked() && IsMassUpdateEnabled(massUpdateField_));
    if (QAction* const entry = ActionOf(action)) entry->setText(QStringLiteral("Mass update (%1)").arg(RootLevel().SelectedCount()));
}

void TfrmBaseMassUpdateViewer::RunMassUpdate()
{
    const std::vector<Variant> selected = RootLevel().SelectedKeys();
    if (selected.size() > kMostRowsAtOnce) {
        FwMessageDlg(
            QStringLiteral("Too many records selected. Select up to 1000 records (currently selected %1 records).").arg(selected.size()),
            DialogType::Information);
        return;
    }
    const CursorGuard cursor(CursorKind::Hourglass);
    QStringList keys;
    for (const Variant& key : selected) keys.append(RootLevel().KeyLiteral(key));
    MassUpdate(massUpdateField_, keys.join(','));
}

bool TfrmBaseMassUpdateViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name == "can_BeforePopup")
        PrepareMassUpdate();
    else if (name == "actMassUpdate")
        RunMassUpdate();
    else
        return TfwViewer::HandleNotification(name, data);
    return true;
}

// Dragging

bool TfwDragInfo::Holds(const Variant& key) const
{
    return std::any_of(records.begin(), records.end(), [&](const Record& record) {
        return record.key == key || std::find(record.dependents.begin(), record.dependents.end(), key) != record.dependents.end();
    });
}

void TfwDragInfo::DropDependents()
{
    const std::vector<Record> all = records;
    std::erase_if(records, [&](const Record& record) {
        return std::any_of(all.begin(), all.end(), [&](const Record& other) {
            return other.key != record.key
                && std::find(other.dependents.begin(), other.dependents.end(), record.key) != other.dependents.end();
        });
    });
    const bool stays = std::any_of(records.begin(), records.end(), [&](const Record& record) { return record.key == currentKey; });
    if (!stays && !records.empty()) currentKey = records.front().key;
}

bool TfrmBaseDnDViewer::InitForm(const TfwParams& params)
{
    if (!TfrmBaseMassUpdateViewer::InitForm(params)) return false;
    if (!IsTreeViewer()) return true;
    IfwAction& state = ToolBar().GetAction(QStringLiteral("actDragAndDropState"));
    state.SetVisible(true);
    dragState_ = ActionOf(&state);
    if (dragState_) dynamic_cast<TfwToolBarProxy&>(ToolBar()).Widget().addAction(dragState_);
    Tree().OnStartDrag = [this](TfwCustomTreeList&) { StartDrag(); };
    Tree().OnDragOver = [this](QObject* source, TfwTreeListNode target) {
        return dragInfo && dragInfo->source && source == &dragInfo->source->Tree() && CanDropOn(target);
    };
    Tree().OnDragDrop = [this](QObject*, TfwTreeListNode target, const QPoint& at) {
        ShowDropMenu(target, at);
        return true;
    };
    return true;
}

void TfrmBaseDnDViewer::SetDragging(bool on)
{
    Tree().DragMode = on ? RowDragMode::Automatic : RowDragMode::Manual;
    UpdateToolbar();
}

void TfrmBaseDnDViewer::UpdateActionStates()
{
    TfrmBaseMassUpdateViewer::UpdateActionStates();
    IfwAction* const state = IsTreeViewer() ? ToolBar().FindAction(QStringLiteral("actDragAndDropState")) : nullptr;
    if (!state) return;
    state->SetEnabled(!ToolBar().IsReadOnly());
    state->SetChecked(Tree().DragMode == RowDragMode::Automatic);
}

void TfrmBaseDnDViewer::TreeStateChanged()
{
    TfrmBaseMassUpdateViewer::TreeStateChanged();
    if (IsTreeViewer() && ToolBar().IsReadOnly()) SetDragging(false);
}

bool TfrmBaseDnDViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name != "actDragAndDropState" || !IsTreeViewer()) return TfrmBaseMassUpdateViewer::HandleNotification(name, data);
    SetDragging(Tree().DragMode == RowDragMode::Manual);
    Tree().MakeFocusVisible();
    return true;
}

void TfrmBaseDnDViewer::StartDrag()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    dragInfo = std::make_unique<TfwDragInfo>();
    dragInfo->source = this;
    dragInfo->formName = GetFormName();
    dragInfo->currentKey = RootLevel().GetKeyValue();
    dragInfo->parentKey = RootLevel().GetParentKeyValue();
    for (const Variant& key : RootLevel().SelectedKeys()) dragInfo->records.push_back({key, CollectDependentKeys(key)});
}

bool TfrmBaseDnDViewer::CanDropOn(TfwTreeListNode target)
{
    if (!dragInfo || ToolBar().IsReadOnly()) return false;
    if (dragInfo->formName.compare(GetFormName(), Qt::CaseInsensitive) != 0) return false; // its keys name other things
    return !target || !dragInfo->Holds(RootLevel().Tree()->KeyOf(target));
}

void TfrmBaseDnDViewer::ShowDropMenu(TfwTreeListNode target, const QPoint& at)
{
    QMenu menu(this);
    const QAction* const move = menu.addAction(QStringLiteral("Přesunout..."));
    menu.addSeparator();
    menu.addAction(QStringLiteral("Storno"));
    if (menu.exec(Tree().viewport()->mapToGlobal(at)) == move) Guarded([&] { MoveDragged(target); });
}

void TfrmBaseDnDViewer::MoveDragged(TfwTreeListNode target)
{
    if (!CanDropOn(target)) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    TfwDragInfo& info = *dragInfo;
    info.DropDependents();
    const Variant parent = target ? RootLevel().Tree()->KeyOf(target) : Variant();
    const bool moved = GetDB().RunInTransaction([&] {
        return std::all_of(info.records.begin(), info.records.end(), [&](const auto& record) { return MoveRecord(record.key, parent); });
    });
    if (!moved) return;
    RefreshData(false);
    LocateKey(info.currentKey);
    if (info.source && info.source != this) {
        info.source->RefreshData(false);
        info.source->LocateKey(info.parentKey);
    }
}
