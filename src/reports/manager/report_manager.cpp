#include "reports/manager/report_manager.h"
#include "core/db.h"
#include "reports/engine/compose.h"
#include "reports/engine/made_layout.h"
#include <algorithm>

ReportPages Report::Pages(bool onePage) const { return Compose(layout, sets, onePage); }

const ReportSet* Report::FindSet(const QString& name) const
{
    const auto found = std::find_if(sets.begin(), sets.end(), [&](const ReportSet& set) {
        return set.name.compare(name, Qt::CaseInsensitive) == 0 || set.name.compare("dst" + name, Qt::CaseInsensitive) == 0;
    });
    return found == sets.end() ? nullptr : &*found;
}

void IfwInitReportParams::AddDataSet(const ReportSet& set)
{
    if (!set.data || set.name.isEmpty()) throw Error(QStringLiteral("Chybné parametry: ADataSet je nil nebo ADataSet.Name je prázdné."));
    report_.sets.push_back(set);
}

void TfwReportManager::RegisterReportHandler(std::shared_ptr<IfwReportHandler> handler, const QStringList& codes)
{
    for (const QString& code : codes) {
        if (FindReportHandler(code)) throw Error(QStringLiteral("Report handler \"%1\" již byl registrován.").arg(code));
        handlers_.insert(code.toLower(), handler);
    }
}

IfwReportHandler* TfwReportManager::FindReportHandler(const QString& code) const { return handlers_.value(code.toLower()).get(); }

std::unique_ptr<Report> TfwReportManager::MakeReport(const ReportRun& run, const ReportWindows& windows)
{
    IfwReportHandler* const handler = FindReportHandler(run.code);
    if (!handler) throw Error(QStringLiteral("Sestava %1 neexistuje.").arg(run.code));
    auto report = std::make_unique<Report>();
    report->code = run.code;
    IfwInitReportParams destination(run, windows, *report);
    handler->RunReport(run.code, destination);

    // The header tells when another layout prints the rows.
    for (const ReportSet& set : report->sets)
        if (set.data->FindField("CallRepName") && set.data->FindField("Cislo")) {
            report->code = set.data->FieldByName("Cislo").Value().ToText();
            if (const Field* const title = set.data->FindField("Nazev")) report->title = title->Value().ToText();
        }
    if (report->title.isEmpty()) report->title = report->code;
    report->documentName = report->title;
    const IfwReportHandler* const drawer = FindReportHandler(report->code);
    const QString layout = drawer ? drawer->GetLayout(report->code) : QString();
    report->layout = layout.isEmpty() ? MakeLayout(report->sets) : ReadLayout(layout);
    return report;
}
