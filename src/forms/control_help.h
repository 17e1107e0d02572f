// Shift+F1: the names behind a control and, for those who may change it, its stored description.
#pragma once
#include "forms/modal_form.h"

class CustomEdit;

class TfrmHelpForm : public TfwModalForm {
public:
    // `control` stands on the screen, dialog or edit form `form`; a column stands for itself.
    TfrmHelpForm(QWidget& form, QObject& control);
    void done(int result) override;

    bool Save(); // false: an editor refused what was typed

private:
    static void RequireRight(); // it may be gone since the window opened
    void BuildEditors(QWidget& page);
    void LoadRow();
    void EditTexts();
    void FollowChanges(bool changed);
    CustomEdit& Editor(const char* column) const;

    QWidget& form_;
    const QPointer<QObject> control_;
    QString rowID_, itemID_; // its row; the item of the repository that has its texts; empty: none
    QPushButton *save_ = nullptr, *texts_ = nullptr;
    bool changed_ = false, loading_ = false;
};

// The control under the mouse or, for those who type, the one that has the focus.
class ControlHelpKey : public QObject { // as long as it lives
public:
    explicit ControlHelpKey(QObject* owner);

private:
    bool eventFilter(QObject* receiver, QEvent* event) override;
    bool pointed_ = false; // the mouse was moved after the last key
};

// What stands there, and the screen, dialog or edit form on which it does; both nullptr: nothing.
struct ControlPlace {
    QWidget* form = nullptr;
    QObject* control = nullptr;
};
ControlPlace FindControlAt(QWidget* widget, const QPoint& globalPos);
