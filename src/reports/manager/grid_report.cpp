/*
 * Turns what was chosen for a report into named parameters for the screen that shows it.
 * GridReportParams puts in the screen, the sort groups and the answers first; DescribeAnswers then
 * looks its questions up in that filled set, so the caption has to come last.
 */
#include "reports/manager/grid_report.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "reports/manager/stored_sets.h"

namespace {

// Parameters belong to the report, older ones to its screen.
QString DescribeAnswers(const StoredReport& report, const TfwParams& answers)
{
    QStringList texts;
    for (QueryRows row("SELECT dspCode,lntShortText FROM _Dsp2Object INNER JOIN _DataSetParams ON dspID=dspo_dspID INNER JOIN "
                       "_LangText ON lntObjectID=dspID AND lnt_obtID=25 AND lnt_lngID=@language WHERE dspoObjectID IN "
                       "(@report,@form) AND dspoValid<>0 AND dspValid<>0 ORDER BY dspoOrder",
             {{"language", GetApp().GetLanguageID()}, {"report", report.repID}, {"form", report.frmID}});
         row.Next();)
        if (const Variant answer = answers.GetValue(row.Text("dspCode")); !answer.IsNull())
            texts.append(row.Text("lntShortText") + '=' + answer.ToText());
    texts.removeDuplicates(); // of both
    return texts.join("; ");
}

}

TfwParams GridReportParams(const StoredReport& report, const ReportRun& run)
{
    TfwParams params;
    params.SetValue("ViewID", report.frmID);
    const ReportChoices choices = run.choices.value_or(ReportChoices());
    for (const ReportValues& chosen : {ReadSortGroup(choices.sortGroup), choices.values})
        for (const auto& [name, value] : chosen) params.SetValue(name, value);
    // Title "Prodej" with "Rok=2024" and "Sklad=Brno" gives "Prodej (Rok=2024; Sklad=Brno)";
    // without answers FormCaption stays unset. One arg call takes both texts, so a "%2" inside the
    // title isn't replaced.
    if (const QString answers = DescribeAnswers(report, params); !answers.isEmpty())
        params.SetValue("FormCaption", QStringLiteral("%1 (%2)").arg(report.title, answers));
    return params;
}
