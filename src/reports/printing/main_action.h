// An action of the main window, run by a panel for as long as that exists. Without the user's right to it nothing happens.
#pragma once
#include "shell/main_form.h"
#include <QPointer>
#include <QToolButton>

class MainAction {
public:
    MainAction(const char* name, std::function<void()> run)
    {
        if (!GetMainFormIntf() || !GetMainFormIntf()->Actions().GetAction(name, true)) return;
        action_ = &GetMainFormIntf()->ActionsSys().GetActionObject(name);
        action_->OnExecute = [run = std::move(run)](TfwAction&) { run(); };
        SetEnabled(false);
    }
    ~MainAction()
    {
        if (action_) action_->OnExecute = nullptr;
    }
    MainAction(const MainAction&) = delete;

    TfwAction* Action() const { return action_; } // nullptr: the user has no right to it
    void SetEnabled(bool enabled)
    {
        if (action_) action_->setEnabled(enabled);
    }
    // Shows only its picture; hidden with the action.
    QToolButton* MakeButton(const char* name, QWidget* parent) const
    {
        auto* const button = new QToolButton(parent);
        button->setObjectName(name);
        button->setAutoRaise(true);
        if (action_) button->setDefaultAction(action_);
        button->setToolButtonStyle(Qt::ToolButtonIconOnly);
        button->setVisible(action_ && action_->isVisible());
        return button;
    }

private:
    QPointer<TfwAction> action_;
};
