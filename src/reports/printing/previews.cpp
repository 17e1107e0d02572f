/*
 * Shows sets of reports in preview windows and turns single reports into a mail or a file without
 * one. open_ holds guarded pointers that Qt sets to null when a window is destroyed, so the
 * destructor deletes just the windows still alive. Email and Export take their pages through a
 * callback to the report and run its afterOutput hook last.
 */
#include "reports/printing/previews.h"
#include "core/app.h"
#include "forms/forms.h"
#include "forms/open_file.h"
#include "reports/engine/files.h"
#include "reports/printing/preview_window.h"
#include "reports/printing/report_email.h"
#include <QDesktopServices>
#include <QEventLoop>
#include <QFileInfo>
#include <QUrl>

TfwReportPreviews::~TfwReportPreviews()
{
    for (const QPointer<QWidget>& window : open_) delete window;
}

void TfwReportPreviews::Show(Reports reports, bool modal)
{
    auto* const window = new TfrmPrintPreview(std::move(reports), modal);
    // Windows destroyed since the last call left null entries here; dropping them keeps the list
    // from growing.
    std::erase(open_, nullptr);
    open_.emplace_back(window);
    try {
        window->PreparePreview();
    } catch (...) { // never a part of a report
        delete window;
        throw;
    }
    window->show();
    window->raise();
    window->activateWindow();
    if (!modal) return;
    // A modal call waits in a nested event loop that ends when the window is destroyed, so hiding
    // it is not enough.
    QEventLoop untilClosed;
    QObject::connect(window, &QObject::destroyed, &untilClosed, &QEventLoop::quit);
    untilClosed.exec();
}

void TfwReportPreviews::Email(std::unique_ptr<Report> report)
{
    SendByMailClient([&](bool endless) { return report->Pages(endless); }, report->documentName, MailedAs::Pdf);
    // Reached only if sending didn't throw, so a failed mail leaves the hook unrun.
    if (report->afterOutput) report->afterOutput();
}

QString TfwReportPreviews::Export(std::unique_ptr<Report> report, int exportType)
{
    const QString file = ExportReportToFile(
        [&](bool endless) { return report->Pages(endless); }, report->documentName, exportType, GetApp().GetTempFolder());
    if (report->afterOutput) report->afterOutput();
    return file;
}

void TfwReportPreviews::OpenFile(const QString& file) { OpenFileOutside(file, QFileInfo(file).completeBaseName()); }

void TfwReportPreviews::OpenAddress(const QString& link)
{
    if (!QDesktopServices::openUrl(QUrl::fromUserInput(link))) throw Error(QStringLiteral("Adresu %1 nelze otevřít.").arg(link));
}

void TfwReportPreviews::OpenScreen(const QString& code, const TfwParams& chosen) { GetForms()->OpenForm(code, chosen); }
