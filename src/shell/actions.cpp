/*
 * Runs actions behind one gate and keeps those of a screen findable by name. A click and a call
 * from the program both end in Execute, which asks the state of the action and the lock of its
 * list before it calls OnExecute. The list owns its actions through Qt, while its map holds what
 * goes with each of them.
 */
#include "shell/actions.h"
#include "base/error.h"
#include "core/observer.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QWidget>

TfwAction::TfwAction(const QString& name, const TfwImageList& images, QObject* parent)
    : QAction(parent)
    , images_(images)
{
    setObjectName(name);
    setText(name);
    connect(this, &QAction::triggered, this, [this] {
        if (isCheckable()) setChecked(!isChecked()); // the click has changed it already
        Execute();
    });
}

void TfwAction::SetImageIndex(int index)
{
    if (index == imageIndex_) return;
    imageIndex_ = index;
    setIcon(images_.At(index));
}

void TfwAction::SetChecked(bool checked)
{
    // Only a tick makes the action checkable; taking the tick away leaves it so.
    if (checked) setCheckable(true);
    setChecked(checked);
}

bool TfwAction::Execute()
{
    if (!isVisible() || !isEnabled() || !OnExecute || (Locked && Locked())) return false;
    Guarded([this] { OnExecute(*this); });
    // True says that the handler was started, not that it succeeded: Guarded keeps its errors.
    return true;
}

IfwAction& TfwActionInfo::GetProxy()
{
    if (!proxy) proxy = std::make_unique<TfwActionProxy>(action);
    return *proxy;
}

TfwChildActionList::TfwChildActionList(QWidget* owner)
    : QObject(owner)
    , owner_(owner)
{
}

TfwActionInfo& TfwChildActionList::Register(std::unique_ptr<TfwAction> action, const QString& extInfo, bool system)
{
    // A std::map never moves its entries, so order_ and the returned reference stay good while the
    // list lives.
    TfwActionInfo& info = actions_[action->objectName()];
    action->setParent(this);
    action->setShortcutContext(Qt::WidgetWithChildrenShortcut);
    action->Locked = [this] { return locked_; };
    owner_->addAction(action.get());
    // The list is the parent by now, so Qt deletes the action with it.
    info.action = action.release();
    info.extInfo = extInfo;
    info.system = system;
    order_.push_back(&info);
    return info;
}

TfwActionInfo* TfwChildActionList::Find(const QString& name)
{
    const auto found = actions_.find(name);
    return found == actions_.end() ? nullptr : &found->second;
}

IfwAction* TfwChildActionList::GetAction(const QString& name, bool silent)
{
    if (TfwActionInfo* info = Find(name)) return &info->GetProxy();
    if (silent) return nullptr;
    throw MissingAction(name);
}

Error MissingAction(const QString& name) { return Error(QStringLiteral("Akce '%1' nebyla nalezena!").arg(name)); }
