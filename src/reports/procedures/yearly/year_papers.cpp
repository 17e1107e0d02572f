#include "reports/procedures/yearly/year_papers.h"

namespace {

constexpr int kMonths = 12;
constexpr int kChildrenInOrder = 2015; // the first year in which the relief depends on the child's order

QString Power(const QString& month) { return "POWER(CONVERT(bigint,10)," + month + "-1)"; }

}

QString MonthFlags(const QString& condition, const QString& period)
{
    return "SUM(DISTINCT CASE WHEN " + condition + " THEN " + Power(period + "%100") + " ELSE 0 END)";
}

QString MonthsText(qint64 flags)
{
    QStringList parts;
    for (int month = 1; flags > 0; ++month, flags /= 10) {
        if (flags % 10 == 0) continue;
        const int first = month;
        for (; flags / 10 % 10 != 0; flags /= 10) ++month;
        parts.append(first == month ? QString::number(first) : QStringLiteral("%1-%2").arg(first).arg(month));
    }
    return parts.join(", ");
}

ReportTable& PrintMonths(ReportTable& table, const std::vector<TRepColumnsRec>& flags)
{
    for (const auto& [column, caption, marks, field] : flags) {
        table.Fields(column + "Text:t").Columns({{column + "Text", caption, marks, field}});
        for (const ReportRow& row : table) row[column + "Text"] = MonthsText(row[column].ToInt());
    }
    return table;
}

QString BirthNumber(const char* number, const QString& without)
{
    return QStringLiteral("CASE WHEN ISNULL(%1,'')='' THEN %2 ELSE SUBSTRING(%1,1,6)+'/'+SUBSTRING(%1,7,4) END")
        .arg(QLatin1StringView(number), without);
}

QString DayText(const char* date)
{
    return QStringLiteral("CONVERT(varchar(2),DAY(%1))+'.'+CONVERT(varchar(2),MONTH(%1))+'.'+CONVERT(varchar(4),YEAR(%1))")
        .arg(QLatin1StringView(date));
}

ReportTable& AddAddresses(TacContainer& r, const char* name, ReportTable& people, const char* peopleName)
{
    ReportTable& addresses = r.Query(name,
        "SELECT * FROM acvAdresy WHERE sub_tsId=1 AND sub_kdoId IN (#People#) AND ISNULL(adrVlastnik,0)=0 ORDER BY adrDefault DESC, adrId");
    addresses.Detail(peopleName, "sub_kdoId", "kdoId");
    people.Fields("Bydliste:t");
    for (const ReportRow& person : people) {
        const ReportRows own = addresses.Where({{"sub_kdoId", person["kdoId"]}});
        if (own.Count() > 0) person["Bydliste"] = own.At(0)["Adresa"];
    }
    return addresses;
}

ReportTable& AddChildren(TacContainer& r, const char* name, const char* people)
{
    const int year = r.PeriodTo / 100;
    r.Let("Year", QString::number(year));
    r.Let("ChildNumber", BirthNumber("kddRC", DayText("kddDatNar")));
    QStringList flags;
    for (int i = 1; i <= kMonths; ++i) {
        const char* const value = year < kChildrenInOrder
            ? "CASE WHEN kdzKl_danD$m=1 THEN $flag ELSE 0 END"
            : "MAX(CASE WHEN vzd_obdId%100=$m THEN vzdPoradi ELSE 0 END) AS PoradiM$m, MAX(CASE WHEN vzd_obdId%100=$m AND vzdInvalida=1 "
              "THEN 'A' ELSE ' ' END) AS InvalidaM$m";
        flags.append(QString(value).replace("$m", QString::number(i)).replace("$flag", Power(QString::number(i))));
    }
    for (int order = 1; order <= 3 && year >= kChildrenInOrder; ++order)
        flags.append(MonthFlags(QStringLiteral("vzdPoradi=%1").arg(order), "vzd_obdId") + " AS KlZvyhod" + QString::number(order));
    ReportTable& children = year < kChildrenInOrder
        ? r.Query(name,
            R"(
            SELECT Z.*, K.*, cisKod, cisNumKod, cisPopis, #ChildNumber# AS RodCisloDeti, )"
                + flags.join('+') + R"( AS KlOdpDeti
            FROM kdzDetiZdan Z JOIN kddRodPrisl K ON kddId=kdz_kddId LEFT JOIN cisCisel ON cisId=kddKlDan_cisId
            WHERE kdz_RokId=#Year# AND kdd_kdoId IN (#People#) ORDER BY kdd_kdoId, kddRC)")
        : r.Query(name,
            R"(
            SELECT K.*, #ChildNumber# AS RodCisloDeti, Z.* FROM kddRodPrisl K JOIN (
              SELECT vzd_kddId, SUM(vzdPoradi*POWER(CONVERT(bigint,10),vzd_obdId%100-1)) AS KlDanZvyhod, )"
                + MonthFlags("vzdInvalida=1", "vzd_obdId") + " AS KlDiteInvalida, " + flags.join(", ") + R"(
              FROM vzdDetiZvyhod WHERE vzd_obdId BETWEEN #Year#*100+1 AND #PeriodTo# GROUP BY vzd_kddId) Z ON vzd_kddId=kddId
            WHERE kdd_kdoId IN (#People#) ORDER BY kdd_kdoId, kddRC)");
    children.Detail(people, "kdd_kdoId", "kdoId")
        .Title("Daňové zvýhodnění na děti")
        .Columns({{"kddInternalName", "Dítě"}, {"RodCisloDeti", "Rodné číslo"}});
    if (year < kChildrenInOrder) return PrintMonths(children, {{"KlOdpDeti", "V měsících"}});
    return PrintMonths(children,
        {{"KlZvyhod1", "Jako první dítě v měsících"}, {"KlZvyhod2", "Jako druhé"}, {"KlZvyhod3", "Jako třetí a další"},
            {"KlDiteInvalida", "S průkazem ZTP/P"}});
}
