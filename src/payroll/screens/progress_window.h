// The window of a long run over persons: while it is open nothing else can be used, and only its button reacts.
#pragma once
#include <QDialog>
#include <QPointer>

class QLabel;
class QProgressBar;
class TfwButton;
class TMessageForm;

struct InterruptionWords {
    QString button = QStringLiteral("Přerušit");
    QString question = QStringLiteral("Chcete doopravdy přerušit zpracování .. ?");
};

class TfrmPrubeh : public QDialog {
public:
    explicit TfrmPrubeh(const QString& caption, QWidget* parent = nullptr, InterruptionWords words = {});

    void SetProgress(int position, int maximum, const QString& comment = {}); // 0, empty: as before
    void HideButton(); // for work that can't be interrupted
    void AllowInterruption(bool allowed);
    bool Interrupted(); // lets painting and the button through; call it between two persons
    bool IsAsking() const; // whether to interrupt: the work may go on meanwhile
    void Finish(); // the work is done: there is nothing left to interrupt
    void WaitForOK(); // until the user closes the window

private:
    void ButtonClicked();
    void AskInterruption();
    void reject() override { ButtonClicked(); } // Escape and the frame's cross
    QLabel* lblComment_;
    QProgressBar* gauge_;
    TfwButton* btnKonec_;
    const InterruptionWords words_;
    QPointer<TMessageForm> question_;
    bool interrupted_ = false;
    bool finished_ = false;
};
