// A window of the work area: a screen or a container. It keeps its place and size in the user's settings file.
#pragma once
#include <QWidget>

class QMdiSubWindow;

class TfwAdvancedForm : public QWidget {
public:
    explicit TfwAdvancedForm(QWidget* parent = nullptr);
    ~TfwAdvancedForm() override;

    virtual QString GetFormName() const { return objectName(); } // under which it is registered and stored
    virtual bool StoresPosition() const { return true; }
    virtual void RestorePlacement();
    virtual void StorePlacement();
    // The window that stands in front: the one that it has called, if any.
    virtual TfwAdvancedForm& GetFrontForm() { return *this; }
    virtual void CallInitialization(const class TfwParams& params) = 0; // opened again: it is open already

    bool ShowInWorkArea(); // as a window of its own; where there is no main window, on the screen
    void BringToFront();
    bool CloseForm(); // false: it refused
    bool IsClosing() const { return closing_; }
    QMdiSubWindow* Frame() const; // round it in the work area; nullptr elsewhere

protected:
    virtual bool CloseQuery() { return true; } // false keeps it open
    virtual void DoClose() { } // it will close; its data are still there
    // False: the form stays as it is when it closes, somebody else frees it.
    virtual bool IsFreedOnClose() const { return true; }
    void closeEvent(QCloseEvent* event) override;
    void SetClosing() { closing_ = true; }

private:
    bool closing_ = false;
};

// The name under which a window is known, less the number that tells it from others of its kind: "frmX_2" is "frmX".
QString BaseFormName(const QString& objectName, int instance);
// Gives the window the next free name: "frmX", "frmX_1". The answer is its number; `numbered`: begin with 1.
int SetInstanceName(TfwAdvancedForm& form, const QString& name, bool numbered);

// No error leaves an event handler: it is shown, and answered with false. A silent abort is not shown.
bool RunGuarded(const std::function<void()>& action);
