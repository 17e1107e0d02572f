/*
 * Hands a report to an external program through the database and waits for its answer.
 * OrderWorkbook writes a request row with the report's queries, starts the program with the
 * request's key and the database name, then polls that same row until an error or a link stands in
 * it or the time is up. Failures are shown to the user here, so the caller has just the link to
 * look at.
 */
#include "reports/manager/workbook_generator.h"
#include "base/sql_literals.h"
#include "core/observer.h"
#include "core/pump.h"
#include "core/query_rows.h"
#include "core/tools.h"
#include "reports/manager/file_report.h"
#include <QElapsedTimer>
#include <QFileInfo>
#include <QProcess>
#include <QScopeGuard>
#include <QThread>

namespace {

// The request's row goes in before its queries, which refer to it by rps_rprID. The output file is
// named after the key, so for the ending "xlsx" it is the GUID followed by ".xlsx", and two
// requests can't share a name.
QString WriteRequest(const QString& ending, int language, const Report& report)
{
    const QString request = CreateGuidID();
    GetDB().Run(
        "INSERT INTO _ReportPrintRequests (rprID,rprWhenCreated,rprType,rprPrintLang,rprReport,rprOutputFileName,rprDestinationPath)"
        " VALUES (@request,GETDATE(),'C',@language,@report,@file,NULL)",
        {{"request", request}, {"language", language}, {"report", report.code}, {"file", request + '.' + ending}});
    for (const auto& [name, sql] : report.queries)
        GetDB().Run("INSERT INTO _ReportPrintRequestSQL (rpsID,rps_rprID,rpsDatasetName,rpsSQL) VALUES (@id,@request,@name,@sql)",
            {{"id", CreateGuidID()}, {"request", request}, {"name", name}, {"sql", sql}});
    return request;
}

struct Answer {
    QString error, link;
};
// Two empty texts mean that there is no answer yet, and a missing row looks the same, so the
// caller goes on waiting in both cases.
Answer ReadAnswer(const QString& request)
{
    QueryRows row("SELECT rprErrorMsg,rprOffice365Link FROM _ReportPrintRequests WHERE rprID=@request", {{"request", request}});
    return row.Next() ? Answer{row.Text("rprErrorMsg"), row.Text("rprOffice365Link")} : Answer();
}

}

QString OrderWorkbook(const QString& program, const StoredReport& stored, int language, const Report& report)
{
    constexpr qint64 kLongestMs = 60000, kPollMs = 1000, kPauseMs = 50;
    const QString failed = QStringLiteral("Požadavek selhal s touto zprávou:\n");
    const QString ending = QFileInfo(ReadTemplateFile(stored.repID).name).suffix();
    GetStatusWin().Show(QStringLiteral("Připravuji excelový soubor pomocí externího generátoru..."));
    // Closes the status window on each way out, an exception included.
    const auto done = qScopeGuard([] { GetStatusWin().Close(); });
    const QString request = WriteRequest(ending, language, report);
    // The request has to be in the database by now, because the program learns nothing but its key
    // and where to look.
    if (!QFileInfo(program).isFile() || !QProcess::startDetached(program, {request, GetDB().GetDatabaseName()})) {
        FwMessageDlg(failed + QStringLiteral("Externí XLS generátor nenalezen. Kontaktujte administrátora."), DialogType::Warning);
        return {};
    }
    Answer answer;
    QElapsedTimer time;
    time.start();
    // The pause is the loop's step, so `continue` sleeps as well. The first poll comes at once; if
    // it ends at 120 ms, the next is due at 1120 ms, while Pump still runs about every 50 ms in
    // between.
    for (qint64 nextPoll = 0; answer.error.isEmpty() && answer.link.isEmpty(); QThread::msleep(kPauseMs)) {
        Pump();
        // The answer is still empty here, so giving up returns an empty link.
        if (time.elapsed() > kLongestMs) {
            FwMessageDlg(QStringLiteral("Požadavek nedoběhl v časovém intervalu. Zkuste akci opakovat později."), DialogType::Warning);
            break;
        }
        if (time.elapsed() < nextPoll) continue;
        answer = ReadAnswer(request);
        nextPoll = time.elapsed() + kPollMs;
    }
    if (!answer.error.isEmpty()) FwMessageDlg(failed + answer.error, DialogType::Error);
    return answer.link;
}
