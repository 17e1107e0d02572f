/*
 * Passes an action's states through to its properties, or holds them back while an update runs.
 * The first real change in an update copies all three states and queues the proxy; later ones
 * touch only the copy, which reads answer from too. ApplyDeferredState finally writes it to the
 * action.
 */
#include "core/actions.h"
#include <QVariant>

namespace {
ActionUpdates* actionUpdates = nullptr;
// In the order of State, which indexes it.
constexpr const char* kStateProperties[] = {"enabled", "visible", "checked"};
constexpr char kImageProperty[] = "imageIndex";
}

void SetActionUpdates(ActionUpdates* updates) { actionUpdates = updates; }

TfwActionProxy::TfwActionProxy(QObject* action)
    : action_(action)
{
}

QString TfwActionProxy::GetName() const { return action_ ? action_->objectName() : QString(); }

TfwActionProxy::~TfwActionProxy()
{
    // The queue holds a reference to this proxy.
    if (deferring_ && actionUpdates) actionUpdates->ForgetActionUpdate(*this);
}

bool TfwActionProxy::Get(State state) const
{
    return deferring_ ? kept_[state] : action_ && action_->property(kStateProperties[state]).toBool();
}

void TfwActionProxy::Set(State state, bool value)
{
    if (!action_) return;
    if (!actionUpdates || !actionUpdates->IsActionUpdating()) {
        action_->setProperty(kStateProperties[state], value);
        return;
    }
    if (!deferring_) {
        if (value == Get(state)) return;
        // Must come before deferring_ is set, or Get would read kept_ itself.
        for (int s = 0; s < kStates; ++s) kept_[s] = Get(State(s));
        deferring_ = true;
        actionUpdates->QueueActionUpdate(*this);
    }
    kept_[state] = value;
}

void TfwActionProxy::ApplyDeferredState()
{
    if (!deferring_) return;
    deferring_ = false;
    // The action may have been deleted since it was queued.
    for (int state = 0; action_ && state < kStates; ++state) action_->setProperty(kStateProperties[state], kept_[state]);
}

int TfwActionProxy::GetImageIndex() const
{
    const QVariant index = action_ ? action_->property(kImageProperty) : QVariant();
    return index.isValid() ? index.toInt() : -1;
}

void TfwActionProxy::SetImageIndex(int index)
{
    if (action_) action_->setProperty(kImageProperty, index);
}
