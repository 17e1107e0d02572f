#include "efiling/documents/benefit_choice.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/filing.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/visible_people.h"

namespace {

// A benefit that the office pays has a day from which it does (vpnCSSZDatumOd). #FROM# is the first month, #TOMORROW# ends today.
struct Choice {
    const char* document;
    const char* condition; // on vpnDavkyNP; of claims among the rows of a benefit, of which the latest counts
    int first = 0; // the first month that can be chosen
};
constexpr char kReported[] = "vpnId IN (SELECT MAX(vpnId) FROM vpnDavkyNP WHERE vpn_obdId>=#FROM# AND vpnNemocenOd IS NOT NULL AND vpnZV "
                             "IN (4, 5) AND vpnCSSZDatumOd<#TOMORROW# AND %1 GROUP BY vpnCisDokl, vpn_kdaId)";
constexpr Choice kChoices[] = {
    {"NEMPRI", "(vpnCSSZDatumOd<'2025-01-01' OR #SICKNESS#)"},
    {"NEMPRI25", "vpnCSSZDatumOd>='2025-01-01'"},
    {"HZUPN",
        "vpnId IN (SELECT MAX(vpnId) FROM vpnDavkyNP GROUP BY vpnCisDokl, vpn_kdaId HAVING MAX(vpnCSSZDatumOd) IS NOT NULL) AND "
        "vpn_obdId>=#FROM# AND #ILLNESS# AND vpnNemocDo<#TOMORROW#",
        202001},
};

const Choice& FindChoice(const FilingType& type)
{
    const auto found = std::ranges::find_if(kChoices, [&](const Choice& choice) { return qstrcmp(choice.document, type.code) == 0; });
    if (found == std::end(kChoices)) throw Error(QStringLiteral("Chybný parametr \"%1\"").arg(type.code));
    return *found;
}

QString HasRecord(const FilingType& type)
{
    return QStringLiteral("EXISTS (SELECT * FROM %1 WHERE %2_vpnCisDokl=vpnCisDokl AND %2_kdaId=vpn_kdaId)").arg(type.table, type.prefix);
}

struct ChosenBenefits {
    QStringList rows; // still without a record
    QStringList leftOut; // the others, for people
};

ChosenBenefits CheckChosenBenefits(const FilingType& type, const QStringList& benefits)
{
    ChosenBenefits chosen;
    QueryRows rows("SELECT vpnId, vpnCisDokl, kdoInternalName, CASE WHEN " + HasRecord(type)
        + " THEN 1 ELSE 0 END AS Told FROM vpnDavkyNP INNER JOIN kdOsoba ON kdoId=vpn_kdoId WHERE vpnId IN (" + benefits.join(',') + ')'
        + OfVisibleEmployments("vpn_kdaId") + " ORDER BY vpnId");
    while (rows.Next())
        if (rows.Bool("Told"))
            chosen.leftOut.append(QStringLiteral("%1, doklad %2").arg(rows.Text("kdoInternalName"), rows.Text("vpnCisDokl")));
        else
            chosen.rows.append(rows.Text("vpnId"));
    if (rows.Count() != benefits.size()) throw Error(QStringLiteral("Výpočet mezd mezitím dávky sestavil znovu. Vyberte je ještě jednou."));
    return chosen;
}

}

int FirstChoosablePeriod(const FilingType& type, int from) { return std::max(from, FindChoice(type).first); }

QString UntoldBenefitsSQL(const FilingType& type, int from, QDate today)
{
    const Choice& choice = FindChoice(type);
    QString condition = QString::fromUtf8(choice.condition);
    if (choice.first == 0) condition = QString(kReported).arg(condition);
    condition.replace("#FROM#", QString::number(from))
        .replace("#TOMORROW#", '\'' + today.addDays(1).toString(Qt::ISODate) + '\'')
        .replace("#SICKNESS#", payroll::codes::kSickness.In("vpn_mdkodId"))
        .replace("#ILLNESS#", CodeList("6900-6905").In("vpn_mdkodId"));
    // What began in a closed month has a row for its days, too.
    return "SELECT vpnId, vpn_obdId, vpnCisDokl, vpnCisRozhod, (SELECT MIN(F.vpnCSSZDatumOd) FROM vpnDavkyNP F WHERE F.vpn_kdaId="
           "B.vpn_kdaId AND F.vpnCisDokl=B.vpnCisDokl AND F.vpn_obdId=B.vpn_obdId) AS vpnCSSZDatumOd, vpnNemocDo, kdoInternalName, "
           "mdkodNazev FROM vpnDavkyNP B INNER JOIN kdOsoba ON kdoId=vpn_kdoId INNER JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE "
        + condition + " AND NOT " + HasRecord(type) + OfVisibleEmployments("vpn_kdaId") + " ORDER BY vpn_obdId DESC, vpnCSSZDatumOd, vpnId";
}

BuiltFilings BuildForBenefits(const FilingType& type, const QStringList& benefits, const std::function<void(const QString& rows)>& insert,
    const std::function<void(const std::vector<int>& made)>& complete)
{
    BuiltFilings built;
    GetDB().RunInTransaction([&] {
        const ChosenBenefits chosen = CheckChosenBenefits(type, benefits);
        built.leftOut = chosen.leftOut;
        if (chosen.rows.isEmpty()) return true;
        const qint64 before = GetDB().GetMaxInt(type.table, type.Column("Id"));
        insert(chosen.rows.join(','));
        built.made = FilingsBehind(type, before);
        if (built.made.size() != size_t(chosen.rows.size()))
            throw Error(QStringLiteral("K některé z vybraných dávek chybí údaje z výpočtu mezd. Spočítejte mzdy a vyberte ji znovu."));
        if (complete) complete(built.made);
        CheckFilings(type, built.made);
        return true;
    });
    return built;
}
