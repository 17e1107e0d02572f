/*
 * Builds and runs dialogs: Execute localizes the form, fits it to the screen and blocks in exec()
 * until it closes. Focus policies are set by a walk over the children in Execute, so a button
 * added while the dialog runs keeps its own. AddButton makes buttons whose click first posts the
 * editors around the focus, then calls the handler.
 */
#include "forms/modal_form.h"
#include "controls/access.h"
#include "controls/button.h"
#include "controls/custom_edit.h"
#include "core/pump.h"
#include "forms/advanced_form.h"
#include "forms/describe_form.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include "shell/question.h"
#include <QApplication>
#include <QBoxLayout>
#include <QContextMenuEvent>
#include <QDialogButtonBox>
#include <QKeyEvent>
#include <QMdiArea>
#include <QScreen>
#include <QStyle>
#include <algorithm>

namespace {
QWidget* MainWindow() { return GetMainFormIntf() ? GetMainFormIntf()->GetWorkArea().window() : nullptr; }

// Names are compared with letter case. The reject role counts whatever the name, but only if the
// box is the button's direct parent.
bool GivesUp(QAbstractButton& button)
{
    constexpr const char* kNames[] = {"btnCancel", "btnStorno", "btnClose", "btnKonec", "btnZavrit", "btnZavritPozadavek", "CloseButton"};
    const auto* const box = qobject_cast<const QDialogButtonBox*>(button.parentWidget());
    return std::ranges::any_of(kNames, [&](const char* name) { return button.objectName() == QLatin1StringView(name); })
        || (box && box->buttonRole(&button) == QDialogButtonBox::RejectRole);
}
}

TfwModalForm::TfwModalForm(const QString& formName, QWidget* parent)
    : QDialog(parent ? parent : MainWindow())
{
    setObjectName(formName);
}

void TfwModalForm::RegisterMandatoryControl(QObject& control, const QString& name)
{
    // The first registration stays, name included. A destroyed control leaves a null pointer, so a
    // new one at the same address isn't taken for it.
    if (std::any_of(mandatory_.begin(), mandatory_.end(), [&](const MandatoryControl& known) { return known.control == &control; })) return;
    mandatory_.push_back({&control, name.trimmed().isEmpty() ? control.objectName() : name.trimmed()});
    if (auto* access = dynamic_cast<IfwControlAccess*>(&control)) access->SetAccess(access->GetAccess() | faMandatory);
}

bool TfwModalForm::Execute()
{
    // A refusal leaves prepared_ false, so the next Execute tries again.
    if (!prepared_ && AppliesFormMetadata() && GetForms() && !GetForms()->LocalizeForm(*this, GetFormName())) return false;
    prepared_ = true;
    // An editor with a wrong value takes the focus back, which would undo the click.
    for (auto* const button : findChildren<QAbstractButton*>())
        if (GivesUp(*button)) button->setFocusPolicy(Qt::TabFocus);
    constexpr int kFrame = 8; // roughly: window managers tell it once the window is there
    const QSize frame(2 * kFrame, style()->pixelMetric(QStyle::PM_TitleBarHeight) + kFrame);
    // It only lowers the limit. With a title bar of 24 pixels, a screen of 1366 by 768 leaves 1350
    // by 736.
    setMaximumSize(maximumSize().boundedTo(screen()->availableSize() - frame)); // its buttons stand at the bottom
    // The lambda ends the guard as soon as exec() returns, before the rest runs.
    const bool accepted = [this] {
        const QuestionGuard question;
        return exec() == Accepted;
    }();
    // When it goes together with a question over it, window managers may leave the keys to nobody.
    if (QWidget* const main = MainWindow())
        Later(main, [main] {
            if (!QApplication::activeWindow() && !QApplication::activeModalWidget()) main->activateWindow();
        });
    return accepted;
}

void TfwModalForm::keyPressEvent(QKeyEvent* event)
{
    // A key used here must not reach QDialog, where Enter presses the default button.
    if (HandlesEnterKey() && GoToNextControl(*this, *event)) return;
    QDialog::keyPressEvent(event);
}

void TfwModalForm::contextMenuEvent(QContextMenuEvent* event)
{
    if (AppliesFormMetadata() && !GetFormName().isEmpty()) Guarded([event] { ShowDescribeMenu(event->globalPos()); });
}

TfwButton* AddButton(QBoxLayout& row, QWidget& form, const char* name, const QString& caption, std::function<void()> click)
{
    auto* const button = new TfwButton(caption, &form);
    button->setObjectName(name);
    // The form is the context, so the connection ends with it and the captured reference isn't
    // used afterwards.
    QObject::connect(button, &QPushButton::clicked, &form, [&form, click = std::move(click)] {
        // Its letter leaves the focus in an editor: what is typed there counts too.
        for (QWidget* widget = form.focusWidget(); widget && widget != &form; widget = widget->parentWidget())
            if (auto* const edit = dynamic_cast<CustomEdit*>(widget)) edit->PostEditValue();
        Guarded(click);
    });
    row.addWidget(button);
    return button;
}
