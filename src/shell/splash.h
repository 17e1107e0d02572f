// The window of the start: the user picks a database and logs in, then it tells what is being loaded.
#pragma once
#include "core/databases.h"
#include "shell/exe_params.h"
#include <QEventLoop>
#include <QTimer>
#include <QWidget>

class QLabel;
class QStackedWidget;
class TfwButton;
class TfwCustomCheckBox;
class TfwCustomImageComboBox;
class TfwCustomMaskEdit;

class TfrmSplash : public QWidget {
public:
    explicit TfrmSplash(const TfwCoreExeParams& params);
    bool RunLogin(); // false: cancelled, or the session is refused
    bool FinishLogin(); // false: the password had to be changed, and was not. Ends the time-out too
    void ShowStatusText(const QString& text);

private:
    QWidget* MakeLoginPage();
    QWidget* MakeProgressPage();
    bool WaitForUser(); // false: cancelled
    bool Connect();
    bool DoLogin();
    void DomainLoginClicked();
    void closeEvent(QCloseEvent* event) override;
    void keyPressEvent(QKeyEvent* event) override;
    void paintEvent(QPaintEvent* event) override;
    QString UserName() const;

    TfwCoreExeParams params_;
    DatabaseList databases_;
    QString connectedTo_, typedName_;
    bool remembersUser_ = false; // a name from the command line is not for ever
    QEventLoop waiting_;
    QTimer timeOut_;
    QStackedWidget* pgcSplash_;
    TfwCustomImageComboBox* edDatabase_;
    TfwCustomMaskEdit *edUserName_, *edPassword_;
    TfwCustomCheckBox* cbDomainLogin_;
    TfwButton *btnLogin_, *btnCancel_;
    QLabel* lblProgress_;
};
