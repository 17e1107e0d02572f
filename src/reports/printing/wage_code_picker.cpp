/*
 * Lets people narrow a report to some wage codes and puts their choice into words. The report's
 * code finds the query of ids that may be offered, a dialog shows them with code and name, and the
 * ids come back to the caller, who keeps them. Nothing is stored here between calls.
 */
#include "reports/printing/wage_code_picker.h"
#include "core/query_rows.h"
#include "payroll/screens/select_ticked.h"
#include <QHash>

namespace {

constexpr int kLongestText = 50;

// Codes that can occur in the report. A report that isn't here has none to offer.
struct OfferedCodes {
    const char* reports;
    const char* query;
};
constexpr OfferedCodes kOffered[] = {
    {"pam725 pam7251", "SELECT vpa_mdkodId FROM vpaVyplPaska WHERE vpa_mdkodId<8600"},
    {"pam604", "SELECT kds_mdkodId FROM kdSrazky"},
};

QString OfferedCodesSQL(const QString& reportCode)
{
    for (const OfferedCodes& offered : kOffered)
        if (QString::fromLatin1(offered.reports).split(' ').contains(reportCode, Qt::CaseInsensitive))
            return QStringLiteral("SELECT mdkodId AS Id, mdkodKod AS Kod, CONVERT(varchar, mdkodKod)+' '+mdkodNazev AS Text FROM mdkodZVP "
                                  "WHERE mdkodId IN (%1) ORDER BY mdkodId")
                .arg(QLatin1StringView(offered.query));
    // The caller hands the empty text on to the dialog as its query.
    return {};
}

}

bool PickWageCodes(const QString& reportCode, QStringList& ids)
{
    TfrmHromVyber dialog(QStringLiteral("Seznam kódů"), OfferedCodesSQL(reportCode));
    dialog.Ids = ids;
    // Confirming with nothing ticked counts as cancelling, so the earlier ids stay.
    if (!dialog.Execute() || dialog.Ids.isEmpty()) return false;
    ids = dialog.Ids;
    return true;
}

QString WageCodesText(const QStringList& ids)
{
    if (ids.isEmpty()) return QStringLiteral("<vyber>");
    QHash<QString, QString> codes;
    for (QueryRows row("SELECT mdkodId,mdkodKod FROM mdkodZVP"); row.Next();) codes.insert(row.Text("mdkodId"), row.Text("mdkodKod"));
    QStringList chosen;
    // An id that mdkodZVP no longer has gives an empty piece between commas.
    for (const QString& id : ids) chosen.append(codes.value(id));
    const QString text = chosen.join(',');
    // 47 characters and three dots make the 50 allowed.
    return text.size() > kLongestText ? text.left(kLongestText - 3) + "..." : text;
}
