// Sickness and injuries for the statistical office.
#include "payroll/calc/rounding.h"
#include "reports/procedures/wages/sheets.h"
#include "reports/procedures/wages/wage_reports.h"
#include <algorithm>

namespace {

constexpr int kInsuredSince = 201101; // until then people were counted, not their insured days
constexpr int kAdult = 19, kLongInjury = 4; // years; days

struct Cause {
    int hundreds, code; // until and since sickness benefits left the wage codes 6000
    const char *cases, *days;
};
constexpr Cause kSick{60, 6900, "PNnemoc", "KdNemoc"}, kWorkInjury{63, 6903, "PNpracUrazy", "KdPracUrazy"};
constexpr Cause kCauses[] = {kSick, {62, 6902, "PNostUrazy", "KdOstUrazy"}, kWorkInjury, {64, 6904, "PNnemocPovolani", "KdNemocPovol"},
    {65, 6905, "PNnemoc", "KdNemoc"}, {0, 6901, "PNnemoc", "KdNemoc"}, {0, 6906, "PNnemoc", "KdNemoc"}, {0, 6907, "PNnemoc", "KdNemoc"}};

const std::vector<TRepColumnsRec> kSicknessColumns{{"PrumPocet", "Průměrný počet pojištěnců"}, {"PrumPocetZ", "  z toho ženy"},
    {"PocetPojVztahu", "Počet pojistných vztahů"}, {"PocetPojVztahuZ", "  z toho ženy"}, {"PrumPocetMlad", "Průměrný počet mladistvých"},
    {"PNnovePocet", "Nové případy pracovní neschopnosti"}, {"PNnovePocetZ", "  z toho ženy"}, {"PNnovePocetMlad", "  z toho mladiství"},
    {"PNnemoc", "  pro nemoc"}, {"PNnemocZ", "    z toho ženy"}, {"PNpracUrazy", "  pro pracovní úraz"},
    {"PNpracUrazyZ", "    z toho ženy"}, {"PNpracUrazyMlad", "    z toho mladiství"}, {"PNpracUrazyNad3dny", "    delší než 3 dny"},
    {"PNpracUrazyNad3dnyZ", "    delší než 3 dny, ženy"}, {"PNostUrazy", "  pro ostatní úrazy"}, {"PNostUrazyZ", "    z toho ženy"},
    {"Kd", "Kalendářní dny pracovní neschopnosti"}, {"KdZ", "  z toho ženy"}, {"KdNemoc", "  pro nemoc"}, {"KdNemocZ", "    z toho ženy"},
    {"KdNemocPovol", "    z toho nemoci z povolání"}, {"KdNemocPovolZ", "    nemoci z povolání, ženy"},
    {"KdPracUrazy", "  pro pracovní úraz"}, {"KdPracUrazyZ", "    z toho ženy"}, {"KdPracUrazyMlad", "    z toho mladiství"},
    {"KdOstUrazy", "  pro ostatní úrazy"}, {"KdOstUrazyZ", "    z toho ženy"}, {"PNnemocPovolani", "Nové nemoci z povolání"},
    {"PNnemocPovolaniZ", "  z toho ženy"}, {"OdskodPocetUrazPovolani", "Odškodněné úrazy a nemoci z povolání"},
    {"PocetOdskodPoNemoci", "Náhrady po skončení neschopnosti, počet"}, {"CastkaBolestne", "Bolestné"},
    {"CastkaOdskodPriNemoci", "Náhrady při neschopnosti"}, {"CastkaOdskodPoNemoci", "Náhrady po skončení neschopnosti"}};

bool IsWoman(const ReportRow& row) { return row.Text("kdoPohlavi") == "F"; }
bool IsJuvenile(const ReportRow& row) { return !row["Vek"].IsNull() && row.Int("Vek") < kAdult; }

// Who was insured, and what was paid for injuries and occupational diseases
void AddPayments(TacContainer& r, const ReportRow& t, int months)
{
    const bool byDays = r.PeriodFrom >= kInsuredSince;
    r.Let("Counted", byDays ? "970" : "961");
    r.Let("Whose", byDays ? "vpa_kdoId" : "vpa_kdaId");
    r.Let("Count", byDays ? "MAX(vpaPocet)" : "SUM(vpaPocet)");
    double insured[3] = {}; // men, women, juveniles
    for (const ReportRow& line : r.Rows(R"(
            SELECT vpa_mdkodId/10 AS Kod, kdoPohlavi, Vek, Castka, Pocet FROM (
              SELECT vpa_kdoId, #Whose# AS Kdo, vpa_mdkodId, vpa_obdId, SUM(vpaPen) AS Castka, #Count# AS Pocet
              FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId/10 IN (516,517,526,527,#Counted#)
              GROUP BY vpa_kdoId, #Whose#, vpa_mdkodId, vpa_obdId) L JOIN #Everybody# ON kdoId=vpa_kdoId)")) {
        const double amount = line.Number("Castka");
        switch (line.Int("Kod")) {
        case 516:
        case 526:
            t.Add(line.Int("Kod") == 516 ? "CastkaBolestne" : "CastkaOdskodPriNemoci", amount);
            t.Add("OdskodPocetUrazPovolani", 1);
            break;
        case 517:
        case 527:
            t.Add("CastkaOdskodPoNemoci", amount);
            t.Add("PocetOdskodPoNemoci", 1);
            break;
        default: insured[IsWoman(line) ? 1 : byDays && IsJuvenile(line) ? 2 : 0] += line.Number("Pocet");
        }
    }
    for (double& count : insured) count = payroll::ZaokrouhliNa(-2, count / months);
    t.Set({{"PrumPocet", insured[0] + insured[1] + insured[2]}, {"PrumPocetZ", insured[1]}, {"PrumPocetMlad", insured[2]}});
}

// A document may go on over several months: its last one says why and until when.
void AddDocument(const ReportRows& months, const QDate& from, const ReportRow& t)
{
    const ReportRow first = months.At(0), last = months.At(months.Count() - 1);
    const int code = last.Int("vpn_mdkodId");
    const Cause* const cause =
        std::ranges::find_if(kCauses, [&](const Cause& one) { return one.hundreds == code / 100 || one.code == code; });
    const QDate begin = std::max(from, first["vpnNemocenOd"].ToDateTime().Date());
    const qint64 days = last["vpnNemocenDo"].IsNull() ? 0 : begin.daysTo(last["vpnNemocenDo"].ToDateTime().Date()) + 1;
    if (cause == std::end(kCauses) || days < 1) return;
    const bool isWoman = IsWoman(first), isJuvenile = IsJuvenile(first), isWorkInjury = cause->code == kWorkInjury.code;
    const auto add = [&](const QString& counter, double number) {
        t.Add(counter, number);
        if (isWoman) t.Add(counter + 'Z', number);
    };
    add(cause->days, double(days));
    if (isWorkInjury && isJuvenile) t.Add("KdPracUrazyMlad", double(days));
    // Its number begins with the month in which it was opened.
    const bool isNew = std::any_of(
        months.begin(), months.end(), [](const ReportRow& row) { return row.Int("vpn_obdId") % 10000 == row.Int("vpnCisDokl") / 1000; });
    if (!isNew) return;
    add(cause->cases, 1);
    if (isWorkInjury && days >= kLongInjury) add("PNpracUrazyNad3dny", 1);
    if (isWorkInjury && isJuvenile) t.Add("PNpracUrazyMlad", 1);
}

}

static void Pam863Data(TacContainer& r)
{
    r.ForPeriod();
    const int months = r.Months();
    if (months == 0) return r.NoData("Zvolená období nejsou založena.");
    QStringList fields;
    for (const TRepColumnsRec& column : kSicknessColumns) fields.append(column.Name);
    ReportTable& table = r.Table("Podklady", fields.join(' ')).Columns(kSicknessColumns);
    const ReportRow t = table.Add();
    table.FillWithZeros();
    r.Let("Everybody",
        "(SELECT kdoId, kdoPohlavi, DATEDIFF(month,kdoDatNar,DATEADD(month,-1,#DateFrom#))/12 AS Vek FROM zkdOsoba WHERE "
        "kdo_obdId=#PeriodTo#) O");
    AddPayments(r, t, months);

    const ReportRows documents = r.Rows(R"(
            SELECT vpn_kdaId, vpnCisDokl, vpn_obdId, vpn_mdkodId, vpnNemocenOd, vpnNemocenDo, kdoPohlavi, Vek FROM vpnDavkyNP JOIN #Everybody# ON kdoId=vpn_kdoId
            WHERE vpn_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpnNemocenOd IS NOT NULL
              AND (vpn_mdkodId/100 IN (60,62,63,64,65) AND vpn_mdkodId%100<>0 OR vpn_mdkodId BETWEEN 6900 AND 6908)
            ORDER BY vpn_kdaId, vpnCisDokl, vpn_obdId, vpnNemocenOd)");
    for (const ReportRows& document : documents.Runs("vpn_kdaId;vpnCisDokl")) AddDocument(document, r.DateFrom.Date(), t);
    t["PNnovePocetMlad"] = t["PNpracUrazyMlad"]; // nothing else is known of them
    for (const char* const who : {"", "Z"}) {
        const auto number = [&](const char* counter) { return t.Number(QString(counter) + who); };
        t.Add(QString("PNnemoc") + who, number("PNnemocPovolani"));
        t.Add(QString("KdNemoc") + who, number("KdNemocPovol"));
        t.Set({{QString("PNnovePocet") + who, number("PNnemoc") + number("PNpracUrazy") + number("PNostUrazy")},
            {QString("Kd") + who, number("KdNemoc") + number("KdPracUrazy") + number("KdOstUrazy")}});
    }
    const ReportRow relations = r.Rows(R"(
            SELECT COUNT(*) AS Pocet, SUM(CASE WHEN kdoPohlavi='F' THEN 1 ELSE 0 END) AS Zen FROM (
              SELECT DISTINCT vkd_kdaId AS kdaId, vkd_kdoId AS Kdo, 1 AS Jak FROM vkdMzdList
              WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vkdZMR=1 AND vkdKdDZ=0 AND vkdKdCelk>0
              UNION ALL
              SELECT DISTINCT vpa_kdaId, vpa_kdoId, 2 FROM vpaVyplPaska WHERE vpa_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND vpa_mdkodId=9700) P
            JOIN zkdOsoba ON kdo_obdId=#PeriodTo# AND kdoId=Kdo)")
                                    .At(0);
    t.Set({{"PocetPojVztahu", relations.Number("Pocet")}, {"PocetPojVztahuZ", relations.Number("Zen")}});
}

const ReportProcedures kSicknessStatistics{{"pam863 pam8631", Pam863Data}};
