// The state of toolbar actions as forms see it: they change it many times while they update, and it may be applied once.
#pragma once
#include <QObject>
#include <QPointer>

class IfwAction {
public:
    virtual ~IfwAction() = default;
    virtual bool GetEnabled() const = 0;
    virtual void SetEnabled(bool enabled) = 0;
    virtual bool GetVisible() const = 0;
    virtual void SetVisible(bool visible) = 0;
    virtual bool GetChecked() const = 0;
    virtual void SetChecked(bool checked) = 0;
    virtual QString GetName() const = 0;
};

class IfwActionSys {
public:
    virtual ~IfwActionSys() = default;
    virtual int GetImageIndex() const = 0;
    virtual void SetImageIndex(int index) = 0;
    virtual void ApplyDeferredState() = 0;
    virtual QObject* GetProxiedAction() const = 0;
};

// Collects changes of actions between the begin and the end of an update; the form registry implements it.
class ActionUpdates {
public:
    virtual ~ActionUpdates() = default;
    virtual bool IsActionUpdating() const = 0;
    virtual void QueueActionUpdate(IfwActionSys& action) = 0; // calls its ApplyDeferredState at the end
    virtual void ForgetActionUpdate(IfwActionSys& action) = 0; // it goes before the end
};
void SetActionUpdates(ActionUpdates* updates); // nullptr: changes are applied at once

// Stands for an action: an object with the properties enabled, visible, checked and imageIndex.
class TfwActionProxy : public IfwAction, public IfwActionSys {
public:
    explicit TfwActionProxy(QObject* action);
    ~TfwActionProxy() override;

    bool GetEnabled() const override { return Get(kEnabled); }
    void SetEnabled(bool enabled) override { Set(kEnabled, enabled); }
    bool GetVisible() const override { return Get(kVisible); }
    void SetVisible(bool visible) override { Set(kVisible, visible); }
    bool GetChecked() const override { return Get(kChecked); }
    void SetChecked(bool checked) override { Set(kChecked, checked); }
    QString GetName() const override;

    int GetImageIndex() const override;
    void SetImageIndex(int index) override;
    void ApplyDeferredState() override;
    QObject* GetProxiedAction() const override { return action_; }

private:
    enum State { kEnabled, kVisible, kChecked, kStates };
    bool Get(State state) const;
    void Set(State state, bool value);

    QPointer<QObject> action_;
    bool deferring_ = false;
    bool kept_[kStates] = {};
};
