#include "reports/manager/grid_report.h"
#include "core/app.h"
#include "core/db.h"
#include "reports/manager/stored_sets.h"

namespace {

// Parameters belong to the report, older ones to its screen.
QString DescribeAnswers(const StoredReport& report, const TfwParams& answers)
{
    const SqlResult found =
        GetDB().Run("SELECT dspCode,lntShortText FROM _Dsp2Object INNER JOIN _DataSetParams ON dspID=dspo_dspID INNER JOIN "
                    "_LangText ON lntObjectID=dspID AND lnt_obtID=25 AND lnt_lngID=@language WHERE dspoObjectID IN "
                    "(@report,@form) AND dspoValid<>0 AND dspValid<>0 ORDER BY dspoOrder",
            {{"language", GetApp().GetLanguageID()}, {"report", report.repID}, {"form", report.frmID}});
    const ResultSet& rows = found.sets.at(0);
    QStringList texts;
    for (int row = 0; row < rows.Rows(); ++row)
        if (const Variant answer = answers.GetValue(rows.At(row, 0).ToText()); !answer.IsNull())
            texts.append(rows.At(row, 1).ToText() + '=' + answer.ToText());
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
    if (const QString answers = DescribeAnswers(report, params); !answers.isEmpty())
        params.SetValue("FormCaption", QStringLiteral("%1 (%2)").arg(report.title, answers));
    return params;
}
