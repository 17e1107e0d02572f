// report DATABASE CODE [NAME=VALUE...] FILE: writes a report to a file.
#include "core/app.h"
#include "core/factory.h"
#include "payroll/registers/shared_data.h"
#include "reports/engine/files.h"
#include "reports/procedures/payroll_reports.h"
#include <QGuiApplication>
#include <QTextStream>

namespace {

constexpr const char* kUsage = "report DATABASE CODE [NAME=VALUE...] FILE\n"
                               "Writes a report, for example: report company.db pam605 OBDOBI=202605 cards.pdf\n"
                               "The file's ending chooses the format: pdf, xlsx, html, rtf, jpg, tif, bmp, wmf.\n";

int WriteReport(const QString& database, const QString& code, const ReportValues& parameters, const QString& fileName)
{
    SetDatabaseOpener([database](const ConnectionParts& parts) { return OpenDatabaseFile(database, parts.forSession); });
    GetDBSys().Connect(QStringLiteral("Host=file"));
    if (!GetAppSys().StartSession()) return 1;
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    shared->LoadSettings();
    shared->LoadOrganizace();

    TfwReportManager manager;
    RegisterPayrollReports(manager);
    const std::unique_ptr<Report> report = manager.MakeReport({.code = code, .parameters = parameters});
    SaveReport([&](bool onePage) { return report->Pages(onePage); }, report->title, fileName);
    if (report->afterOutput) report->afterOutput();
    return 0;
}

ReportValues ReadParameters(const QStringList& arguments)
{
    ReportValues parameters;
    for (const QString& argument : arguments) {
        if (!argument.contains('=')) throw Error(QStringLiteral("%1: NAME=VALUE?").arg(argument));
        parameters.emplace_back(argument.section('=', 0, 0), argument.section('=', 1));
    }
    return parameters;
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
        return WriteReport(arguments[0], arguments[1], ReadParameters(arguments.mid(2, arguments.size() - 3)), arguments.back());
    } catch (const Error& error) {
        QTextStream(stderr) << error.Text() << '\n';
    } catch (const SilentAbort&) {
    }
    return 1;
}
