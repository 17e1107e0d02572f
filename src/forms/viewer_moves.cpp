#include "forms/viewer_moves.h"
#include "base/formats.h"
#include "forms/toolbar_proxy.h"
#include "shell/guard.h"
#include "shell/main_form.h"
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

void TfrmBaseMassUpdateViewer::PrepareMassUpdate(const TfwGridColumn* column)
{
    const QString name = QStringLiteral("actMassUpdate");
    IfwAction* const action = GetMainFormIntf()->Actions().GetAction(name, true);
    if (!action) return;
    massUpdateField_ = column ? column->FieldName() : QString();
    const bool offered = !massUpdateField_.isEmpty() && CanMassUpdateField(massUpdateField_);
    action->SetVisible(offered);
    action->SetEnabled(offered && !IsEditLocked() && IsMassUpdateEnabled(massUpdateField_));
    GetMainFormIntf()->ActionsSys().GetActionObject(name).setText(
        InLanguage("Hromadná změna (%1)", "Mass update (%1)").arg(RootLevel().SelectedCount()));
}

void TfrmBaseMassUpdateViewer::RunMassUpdate()
{
    const std::vector<Variant> selected = RootLevel().SelectedKeys();
    if (selected.size() > kMostRowsAtOnce) {
        FwMessageDlg(InLanguage("Je vybráno příliš mnoho záznamů. Vyberte nejvýše 1000 záznamů (nyní je vybráno %1).",
                         "Too many records selected. Select up to 1000 records (currently selected %1 records).")
                         .arg(selected.size()),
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
        PrepareMassUpdate(data.type() == typeid(TfwGridColumn*) ? std::any_cast<TfwGridColumn*>(data) : nullptr);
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
    const QAction* const move = menu.addAction(InLanguage("Přesunout...", "Move"));
    menu.addSeparator();
    menu.addAction(InLanguage("Storno", "Cancel"));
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
