/*
 * Lets the caller go on once nobody else has a session. An empty list passes at once; otherwise a
 * modal window shows the sessions and asks for them again every five seconds. It accepts itself
 * when the list gets empty, which gives true, while the button Konec rejects it and gives false.
 */
#include "payroll/screens/working_users.h"
#include "controls/button.h"
#include "controls/memo.h"
#include "core/app.h"
#include "forms/modal_form.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QTimer>

namespace {

constexpr int kLookEvery = 5000; // milliseconds

class TfrmWorkingUsers final : public TfwModalForm {
public:
    explicit TfrmWorkingUsers(const QStringList& sessions)
        : TfwModalForm("frmWorkingUsers")
    {
        setWindowTitle(QStringLiteral("Přihlášení uživatelé"));
        setMinimumSize(200, 200);
        resize(300, 200);
        auto* const rows = new QVBoxLayout(this);
        memoWU_ = new TfwMemo(this);
        memoWU_->setObjectName("memoWU");
        memoWU_->GetProperties().ReadOnly = true;
        rows->addWidget(memoWU_, 1);
        auto* const btnKonec = new TfwButton(QStringLiteral("Konec"), this);
        btnKonec->setObjectName("btnKonec");
        connect(btnKonec, &QPushButton::clicked, this, &QDialog::reject);
        rows->addWidget(btnKonec, 0, Qt::AlignRight);
        btnKonec->setFocus();
        // KontrolaPrihlasenychUzivatelu opens the window only with a list that isn't empty, so
        // accept() can't come here, before Execute has begun.
        Show(sessions);
        // A child of the window, so it ends with it and never calls a `this` that is gone.
        auto* const timer = new QTimer(this);
        connect(timer, &QTimer::timeout, this, [this] { Guarded([this] { Show(GetApp().GetActiveSessions()); }); });
        timer->start(kLookEvery);
    }

private:
    void Show(const QStringList& sessions)
    {
        memoWU_->SetEditValue(sessions.join('\n'));
        if (sessions.isEmpty()) accept(); // they have left
    }
    TfwMemo* memoWU_;
};

}

bool KontrolaPrihlasenychUzivatelu()
{
    const QStringList sessions = GetApp().GetActiveSessions();
    return sessions.isEmpty() || TfrmWorkingUsers(sessions).Execute();
}
