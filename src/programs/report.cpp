// report DATABASE CODE [NAME=VALUE...] FILE: writes a report to a file.
#include "core/app.h"
#include "core/factory.h"
#include "payroll/registers/shared_data.h"
#include "reports/engine/compose.h"
#include "reports/engine/made_layout.h"
#include "reports/procedures/procedures.h"
#include <QGuiApplication>
#include <QSaveFile>
#include <QTextStream>

namespace {

constexpr const char* kUsage = "report DATABASE CODE [NAME=VALUE...] FILE\n"
                               "Writes a report, for example: report company.db pam605 OBDOBI=202605 cards.pdf\n";

int WriteReport(const QString& database, const QString& code, const QString& fileName)
{
    SetDatabaseOpener([database](const ConnectionParts& parts) { return OpenDatabaseFile(database, parts.forSession); });
    GetDBSys().Connect(QStringLiteral("Host=file"));
    if (!GetAppSys().StartSession()) return 1;
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    shared->LoadSettings();
    shared->LoadOrganizace();

    const ReportProcedure* procedure = FindReportProcedure(code);
    if (!procedure) throw Error(QStringLiteral("Sestava %1 neexistuje.").arg(code));
    TacContainer run;
    run.RepCode = run.Title = code;
    run.CurrentPeriod = shared->CurrentPeriod().obdId;
    run.ForPeriod(run.CurrentPeriod);
    procedure->fill(run);
    const std::vector<ReportSet> sets = run.Publish();
    QSaveFile file(fileName);
    if (!file.open(QIODevice::WriteOnly) || file.write(MakePdf(Compose(MakeLayout(sets), sets), code)) < 0 || !file.commit())
        throw Error(QStringLiteral("%1: %2").arg(fileName, file.errorString()));
    return 0;
}

}

int main(int argc, char** argv)
{
    qputenv("QT_QPA_PLATFORM", "offscreen"); // fonts, but no windows
    QGuiApplication app(argc, argv);
    const QStringList arguments = app.arguments().mid(1);
    if (arguments.size() < 3 || arguments[0].startsWith('-')) {
        QTextStream(stderr) << kUsage;
        return 2;
    }
    try {
        return WriteReport(arguments[0], arguments[1], arguments.back());
    } catch (const Error& error) {
        QTextStream(stderr) << error.Text() << '\n';
    } catch (const SilentAbort&) {
    }
    return 1;
}
