/*
 * Shows how far a long piece of work has come and lets the user ask to stop it. The working code
 * reports steps through SetProgress and polls Interrupted, which pumps events so that clicks get
 * handled, and ends with Finish or WaitForOK. The answer to the question only sets a flag, so
 * stopping is up to the caller at its next poll. After Finish the same button closes the window.
 */
#include "payroll/screens/progress_window.h"
#include "controls/button.h"
#include "core/pump.h"
#include "shell/message_dialog.h"
#include "shell/status_window.h"
#include <QBoxLayout>
#include <QLabel>
#include <QProgressBar>

TfrmPrubeh::TfrmPrubeh(const QString& caption, QWidget* parent, InterruptionWords words)
    : QDialog(parent)
    , words_(std::move(words))
{
    setObjectName("frmPrubeh");
    setWindowTitle(caption);
    setWindowModality(Qt::ApplicationModal);
    const int unit = fontMetrics().height();
    auto* rows = new QVBoxLayout(this);
    rows->setContentsMargins(unit, unit, unit, unit);
    rows->setSpacing(unit);
    rows->addWidget(lblComment_ = new QLabel(this));
    lblComment_->setObjectName("lblComment");
    lblComment_->setMinimumWidth(unit * 28);
    rows->addWidget(gauge_ = new QProgressBar(this));
    gauge_->setObjectName("Gauge1");
    gauge_->setRange(0, 0);
    QSizePolicy keepsPlace = gauge_->sizePolicy();
    // Finish hides the gauge, and without this the rows below would jump up.
    keepsPlace.setRetainSizeWhenHidden(true);
    gauge_->setSizePolicy(keepsPlace);
    rows->addWidget(btnKonec_ = new TfwButton(words_.button, this), 0, Qt::AlignRight);
    btnKonec_->setObjectName("btnKonec");
    btnKonec_->setMinimumWidth(unit * 6);
    btnKonec_->setEnabled(false);
    connect(btnKonec_, &QPushButton::clicked, this, &TfrmPrubeh::ButtonClicked);
    ServeInPump(this);
}

void TfrmPrubeh::SetProgress(int position, int maximum, const QString& comment)
{
    if (maximum > 0) gauge_->setRange(0, maximum);
    // A position alone keeps the range: (5, 0) moves to 5 of the former maximum, while (0, 10)
    // starts again at 0 of 10.
    if (position > 0 || maximum > 0) gauge_->setValue(position);
    if (comment.isEmpty()) return;
    if (position == 0 && maximum == 0) gauge_->setRange(0, 0); // nobody knows how long this takes
    lblComment_->setText(comment);
    PaintAtOnce(*this); // the next step may be one long query
}

void TfrmPrubeh::HideButton() { btnKonec_->hide(); }

void TfrmPrubeh::AllowInterruption(bool allowed)
{
    btnKonec_->setEnabled(allowed);
    if (!allowed) delete question_; // too late to answer
}

bool TfrmPrubeh::Interrupted()
{
    Pump();
    return interrupted_;
}

bool TfrmPrubeh::IsAsking() const { return question_ != nullptr; }

void TfrmPrubeh::ButtonClicked()
{
    // Escape and the cross come here too, through reject(), so the enabled state has to be checked
    // even though a disabled button sends no clicks.
    if (finished_)
        accept();
    else if (btnKonec_->isEnabled())
        AskInterruption();
}

// The work goes on meanwhile: it holds a transaction, and nobody should wait for an answer.
void TfrmPrubeh::AskInterruption()
{
    if (question_) return;
    question_ = new TMessageForm({.text = words_.question, .type = DialogType::Confirmation, .buttons = mbYesNo}, this);
    question_->setAttribute(Qt::WA_DeleteOnClose);
    // open() returns at once and the answer arrives here during a later Pump. Clearing the pointer
    // allows a new question after a "No".
    connect(question_, &QDialog::finished, this, [this, question = question_.data()] {
        interrupted_ = question->Result() == DialogResult::Yes;
        question_ = nullptr;
    });
    question_->open();
}

void TfrmPrubeh::Finish()
{
    // Must come first: it drops a question still open and disables the button, which is then
    // enabled again as OK.
    AllowInterruption(false);
    finished_ = true;
    gauge_->hide();
    btnKonec_->setText("OK");
    btnKonec_->setEnabled(true);
    btnKonec_->setFocus();
}

void TfrmPrubeh::WaitForOK()
{
    Finish();
    exec();
}
