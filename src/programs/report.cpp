// report DATABASE CODE [NAME=VALUE...] FILE: writes a report to a file.
#include "core/app.h"
#include "core/databases.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "reports/engine/files.h"
#include "reports/manager/container.h"
#include "reports/procedures/payroll_reports.h"
#include <QGuiApplication>
#include <QTextStream>
#include <algorithm>

namespace {

constexpr const char* kUsage = "report DATABASE CODE [NAME=VALUE...] FILE\n"
                               "DATABASE is a file, or the number of an entry in DB.ini.\n"
                               "Writes a report, for example: report company.db pam7931 OBDOBI=202605 payslips.pdf\n"
                               "The file's ending chooses the format: pdf, xlsx, html, rtf, jpg, tif, bmp, wmf.\n";

// Answers what single reports ask for. What nobody asks for is misspelt.
class Answers final : public IfwParamProvider {
public:
    ReportValues unasked;

    bool GetParamValue(const QString& name, Variant& value) override
    {
        const bool wantsLiteral = name.startsWith(':');
        const auto isMeant = [&](const auto& given) { return name.mid(wantsLiteral).compare(given.first, Qt::CaseInsensitive) == 0; };
        const auto found = std::find_if(unasked.begin(), unasked.end(), isMeant);
        if (found != unasked.end()) {
            asked_.push_back(*found);
            unasked.erase(found);
        }
        const auto known = std::find_if(asked_.begin(), asked_.end(), isMeant);
        if (known == asked_.end()) return false;
        value = wantsLiteral ? Variant(GetDB().FormatVariant(known->second)) : known->second;
        return true;
    }

private:
    ReportValues asked_;
};

int WriteReport(const QString& database, const QString& code, ReportValues parameters, const QString& fileName)
{
    ConnectTo(database);
    if (!GetAppSys().StartSession()) return 1;
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    shared->LoadSettings();
    shared->LoadOrganizace();

    TfwReportManager manager;
    RegisterPayrollReports(manager);
    Answers answers;
    const auto others = std::stable_partition(
        parameters.begin(), parameters.end(), [](const auto& parameter) { return TacContainer::ParameterNumber(parameter.first) != 0; });
    answers.unasked.assign(others, parameters.end());
    parameters.erase(others, parameters.end());
    const std::unique_ptr<Report> report = manager.MakeReport({.code = code, .parameters = parameters}, {.provider = &answers});
    if (!answers.unasked.empty()) throw Error(QStringLiteral("Sestava %1 nezná parametr %2.").arg(code, answers.unasked[0].first));
    SaveReport([&](bool endless) { return report->Pages(endless); }, report->title, fileName);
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
