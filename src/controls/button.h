// The push button of forms, flat, with a picture of its own or of its action.
#pragma once
#include "controls/access_control.h"
#include <QAction>
#include <QPointer>
#include <QPushButton>

class TfwButton : public AccessControl<QPushButton> {
public:
    explicit TfwButton(QWidget* parent = nullptr);
    TfwButton(const QString& caption, QWidget* parent);
    // The action gives caption, hint, picture and state; a click runs it. A picture set here is never replaced by the action's.
    void SetAction(QAction* action);
    QAction* Action() const { return action_; }
    void SetPngImage(const QIcon& picture); // a null one empties the button
    bool IsPngImageStored() const { return !fromAction_; }
    QSize sizeHint() const override;

protected:
    void paintEvent(QPaintEvent*) override;
    void AccessChanged() override;

private:
    void ActionChanged();
    void ShowAgain(); // only if somebody hid it: a button without a place must not open a window
    QPointer<QAction> action_;
    bool fromAction_ = false;
};
