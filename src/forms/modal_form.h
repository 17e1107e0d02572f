// The base of all dialogs: stored captions and rights, Enter goes to the next control, a list of what must be filled in.
#pragma once
#include "core/packages.h"
#include <QDialog>
#include <QPointer>
#include <functional>
#include <vector>

class QBoxLayout;
class TfwButton;

class TfwModalForm : public QDialog, public IfwActionNotify {
public:
    explicit TfwModalForm(const QString& formName = {}, QWidget* parent = nullptr);

    virtual QString GetFormName() const { return objectName(); }
    virtual bool AppliesFormMetadata() const { return true; }
    void ActionNotify(const QString&, const std::any&) override { } // "can_AfterLocalize"
    virtual bool HandlesEnterKey() const { return true; }

    struct MandatoryControl {
        QPointer<QObject> control;
        QString name; // for the user
    };
    void RegisterMandatoryControl(QObject& control, const QString& name);
    const std::vector<MandatoryControl>& MandatoryControls() const { return mandatory_; }
    // Shows it over the main window until it closes. False without OK, also when it could not be shown.
    bool Execute();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    void contextMenuEvent(QContextMenuEvent* event) override; // on free ground: its description

private:
    bool prepared_ = false;
    std::vector<MandatoryControl> mandatory_;
};

// At the end of its row. Enter presses the button that has the focus, else the dialog's default one.
// One named "btnStorno", "btnCancel" or "btnClose" closes the dialog also while an editor holds a wrong value.
TfwButton* AddButton(QBoxLayout& row, QWidget& form, const char* name, const QString& caption, std::function<void()> click);
