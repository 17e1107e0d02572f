/*
 * Lays out a dialog as rows above a right-aligned line of buttons, with all distances taken from
 * the font. Derived dialogs fill Rows and call AddButton, and the order of those calls decides
 * which button is the default.
 */
#include "shell/dialog.h"
#include "controls/button.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>

ShellDialog::ShellDialog(const QString& caption, QWidget* parent)
    : QDialog(parent)
{
    setWindowTitle(caption);
    setWindowIcon(GetPicture("korvat"));
    // A font height of 16 gives margins of 20 and gaps of 8 between rows.
    const int room = fontMetrics().height();
    auto* all = new QVBoxLayout(this);
    all->setContentsMargins(room * 5 / 4, room * 5 / 4, room * 5 / 4, room);
    all->setSpacing(room * 5 / 4);
    rows_ = new QVBoxLayout;
    rows_->setSpacing(room / 2);
    buttons_ = new QHBoxLayout;
    buttons_->setSpacing(room / 2);
    buttons_->addStretch();
    all->addLayout(rows_, 1);
    all->addLayout(buttons_);
}

QAbstractButton* ShellDialog::AddButton(const QString& name, const QString& caption, std::function<void()> click)
{
    auto* button = new TfwButton(caption, this);
    button->setObjectName(name);
    button->setMinimumWidth(fontMetrics().averageCharWidth() * 14);
    // The stretch is already in the layout, so the count is 1 just for the first button. That
    // holds only while the button itself is added after this test.
    button->setDefault(buttons_->count() == 1);
    button->setAutoDefault(buttons_->count() == 1);
    connect(button, &QPushButton::clicked, this, [click = std::move(click)] { Guarded(click); });
    buttons_->addWidget(button);
    return button;
}
