// A window of the work area: a screen or a container. It keeps its place and size in the user's settings file.
#pragma once
#include <QWidget>

class QKeyEvent;
class QMdiSubWindow;
class TfwParams;

class TfwAdvancedForm : public QWidget {
public:
    explicit TfwAdvancedForm(QWidget* parent = nullptr);
    ~TfwAdvancedForm() override;

    virtual QString GetFormName() const { return objectName(); } // under which it is registered and stored
    virtual bool StoresPosition() const { return true; }
    virtual void RestorePlacement();
    virtual void StorePlacement();
    void Arrange(const QRect& place); // beside another window: what the program chose isn't remembered as the user's
    bool IsArranged() const; // and stands there still
    // The window that stands in front: the one that it has called, if any.
    virtual TfwAdvancedForm& GetFrontForm() { return *this; }
    virtual void CallInitialization(const TfwParams&) { } // opened again, while it was open

    // Another page in the part of the window that has the focus: Ctrl+Tab and Ctrl+Shift+Tab.
    void ChangePage(bool back);
    void ShowInWorkArea(); // without a main window: on the screen
    void BringToFront();
    virtual bool CloseQuery() { return true; } // false keeps it open; the user may be asked
    bool CloseForm(); // false: it refused
    bool IsClosing() const { return closing_; }
    QMdiSubWindow* Frame() const; // round it in the work area; nullptr elsewhere

protected:
    virtual void DoClose() { } // it will close; its data are still there
    void closeEvent(QCloseEvent* event) override;

private:
    bool closing_ = false;
    QRect arranged_;
};

// Names the window "frmX", or "frmX_1", "frmX_2" while others have that name. The answer is its number; `numbered`: from 1 on.
int SetInstanceName(TfwAdvancedForm& form, const QString& name, bool numbered);

void StepFocus(QWidget& from, bool back); // as Tab does
// Enter goes to the next control, as most payroll offices type. Buttons and grids keep the key. False: it did nothing.
bool GoToNextControl(QWidget& form, QKeyEvent& key);
