/*
 * Runs a print job in one pass on the calling thread: the setup dialog comes first, then the
 * printer is opened, then the slips are collected and printed in order. The printing loop asks the
 * progress window before a slip whether to go on, so a job stops between two slips and not within
 * one. The printer is closed after a stop as well as after a full run.
 */
#include "reports/printing/matrix_printing.h"
#include "core/observer.h"
#include "payroll/screens/progress_window.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/printer_setup.h"
#include "reports/procedures/matrix_payslips.h"
#include <QApplication>
#include <QPushButton>
#include <QThread>

namespace {

class TfrmPrintInfoPrubeh : public TfrmPrubeh {
public:
    explicit TfrmPrintInfoPrubeh(int count)
        : TfrmPrubeh({}, QApplication::activeWindow(),
            {.button = QStringLiteral("Přerušení tisku"), .question = QStringLiteral("Chcete doopravdy přerušit tisk")})
    {
        setObjectName("frmPrintInfoPrubeh");
        // The inherited controls are looked up by their usual names, so the base window must have
        // all three. From here on they are found under the new names.
        for (const auto& [usual, own] : {std::pair("lblComment", "Label1"), {"Gauge1", "ProgressBar1"}, {"btnKonec", "Button1"}})
            findChild<QWidget*>(usual)->setObjectName(own);
        setWindowFlag(Qt::FramelessWindowHint);
        AllowInterruption(true);
        show();
        SetProgress(0, count, QStringLiteral("Probíhá tisk výplatní pásky..."));
    }
    // Answers false when the user has interrupted it. No paper is used up while he is asked.
    bool GoesOn()
    {
        constexpr int kPause = 20; // milliseconds
        for (;;) {
            // The arrow shows while the question is open or the mouse is over the button. Qt
            // changes an override cursor only if one is set, which is why the hourglass of
            // PrintPayslipsMatrix has to be there first.
            const bool canClick = IsAsking() || findChild<QPushButton*>()->underMouse();
            QApplication::changeOverrideCursor(canClick ? Qt::ArrowCursor : Qt::WaitCursor);
            if (Interrupted()) return false;
            if (!IsAsking()) return true;
            QThread::msleep(kPause);
        }
    }
};

bool PrintAll(const MatrixPayslips& slips, TMatrixPrinter& printer, int margin)
{
    TfrmPrintInfoPrubeh progress(slips.Count());
    for (int i = 0; i < slips.Count(); ++i) {
        if (!progress.GoesOn()) return false;
        slips.Print(i, printer, margin);
        progress.SetProgress(i + 1, slips.Count());
    }
    return true;
}

}

void PrintPayslipsMatrix(const ReportRun& run, const ReportWindows& windows)
{
    const std::optional<MatrixPrinterSetup> setup = AskPrinterSetup(IsMatrixForm(run.code));
    if (!setup) return;
    TMatrixPrinter printer;
    printer.Open(setup->output); // nobody picks people for a printer that isn't there
    const CursorGuard cursor(CursorKind::Hourglass);
    LogReport(run.copy.isEmpty() ? run.code : run.copy);
    const MatrixPayslips slips(run, windows, setup->test);
    // Leaves before the reset and the modes below are sent.
    if (slips.Count() == 0) {
        FwMessageDlg(QStringLiteral("Žádná data k zobrazení"), DialogType::Information);
        return;
    }
    // The reset comes first, so that pitch and strike are set on top of it.
    printer.ResetPrinter();
    printer.SetPica();
    printer.CondensedOff();
    if (setup->doubleStrike) printer.DoubleStrikeOn();
    if (setup->bold) printer.BoldOn();
    const bool isComplete = PrintAll(slips, printer, setup->margin);
    printer.Close(false);
    if (!isComplete) FwMessageDlg(QStringLiteral("Tisk přerušen ..."), DialogType::Information);
}
