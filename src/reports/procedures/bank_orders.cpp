// Payment orders on paper.
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include <QRegularExpression>

namespace {

// The tests go from the foreign account to the full local one: without vhpUcet2 the IBAN is taken,
// with a blank vhpUcet1 only vhpUcet2, else both, so '19' and '2000' give '19-2000'.
constexpr char kAccount[] = "CASE WHEN ISNULL(vhpUcet2,'')='' THEN vhpIBAN WHEN LTRIM(ISNULL(vhpUcet1,''))='' THEN vhpUcet2 ELSE "
                            "vhpUcet1+'-'+vhpUcet2 END AS Ucet"; // a foreign one has only its IBAN

// By which columns the screen of orders shows them
QString ShownOrder(const TacContainer& r)
{
    // The text goes into ORDER BY as it stands, so only plain names with commas between them pass.
    // "vhpTyp, vhpId" does, "vhpTyp DESC" doesn't; the empty result makes callers use their own
    // order.
    static const QRegularExpression kColumns("^\\w+(,\\s*\\w+)*$");
    const QString order = r.Value("dst4HPUOrderBy").ToText().trimmed();
    return kColumns.match(order).hasMatch() ? order : QString();
}

}

// For the bank: the screen of orders in front says which ones. So many stand on a sheet as the bank's form has lines; 0: all.
void PamHromadnyPrikazData(TacContainer& r)
{
    // The list is a SELECT that the query below wraps as a subquery, so without it there is
    // nothing to run.
    const QString orders = r.Standalone ? r.Value("SQLPRI").ToText() : QString();
    if (orders.isEmpty()) return r.NoData("Seznam se tiskne z otevřených platebních příkazů.");
    const Variant due = r.Value("Datum");
    // A date without days prints as nothing.
    r.ParamS_1 = due.ToDateTime().days > 0 ? Variant(due.ToDate()).ToText() : QString();
    r.ParamS_2 = QStringLiteral("%1, %2").arg(ShdGlob().Employer().adrMisto, Variant(GetDB().GetServerDay()).ToText());
    const QString order = ShownOrder(r);
    r.Let("Account", kAccount);
    ReportTable& payments = r.Query("Prijemce",
        R"(
            SELECT #Account#, vhpBanka AS Banka,
              vhpCastka AS Castka, vhpVariabilni AS Variabilni, vhpKonstantni AS Konstantni, vhpSpecificky AS Specificky
            FROM ()"
            + orders + ") p WHERE vhpKOdeslani=1 ORDER BY " + (order.isEmpty() ? QStringLiteral("vhpTyp, vhpSubject, vhpId") : order));
    payments.Fields("List:i").Columns({{"Ucet", "Číslo účtu"}, {"Banka", "Banka"}, {"Castka", "Částka", Summed},
        {"Variabilni", "Variabilní symbol"}, {"Konstantni", "Konstantní symbol"}, {"Specificky", "Specifický symbol"}});
    // A negative number counts as 0, which also keeps the division below from dividing by zero.
    const int rowsOnSheet = std::max(0, int(r.Value("PocRad").ToInt()));
    int row = 0;
    // Rows count from 0: with 10 on a sheet, rows 0 to 9 get List 1 and row 10 gets 2.
    for (const ReportRow& payment : payments) payment["List"] = rowsOnSheet ? row++ / rowsOnSheet + 1 : 1;
}

// A copy of a month's orders, or of those that the screen in front shows; pam583: of all plants
void Pam783Data(TacContainer& r)
{
    const QString shown = r.Standalone ? r.Value("SQLPRI").ToText() : QString();
    // Without a list from the screen the report's code decides whether all plants are meant, with
    // one the screen's PODNIK does.
    const bool isCentral = shown.isEmpty() ? r.RepCode.compare("pam583", Qt::CaseInsensitive) == 0 : r.Value("PODNIK").ToBool();
    if (shown.isEmpty())
        r.ForPeriod();
    else
        r.SetValue("OBDOBI", r.Period = 0); // the screen may show several months
    if (isCentral) r.RepCode = "pam583";
    r.Let("Account", kAccount);
    r.Let("Orders",
        shown.isEmpty() ? QString("SELECT * FROM ") + (isCentral ? "GvhpPriBanka" : "vhpPriBanka")
                + " WHERE vhp_obdId=#Period# AND vhpTyp BETWEEN 10 AND 99 AND vhpKPrenosu=1 AND vhpZaloha=0"
                        : shown);
    const QString order = !shown.isEmpty() ? ShownOrder(r) : r.SortIndex.contains("KOD") ? "vhp_mdkodId" : "vhpCastka";
    // Empty parts are dropped so that no comma is left over: for all plants by code it is
    // "gZZCislo, vhp_mdkodId, vhpId", for one plant without a usable order just "vhpId". The id at
    // the end keeps equal payments in a fixed order.
    r.Let("Order", QStringList{isCentral ? "gZZCislo" : "", order, "vhpId"}.filter(QRegularExpression(".")).join(", "));
    r.Let("Plants", isCentral ? "LEFT JOIN GSeznamZZ ON gzzId=vhp_gzzId" : "");
    // One plant gets a constant 0, so gZZCislo exists in both cases.
    r.Let("Plant", isCentral ? "gzzCislo AS gZZCislo, gzzNazev AS gZZNazev" : "0 AS gZZCislo");
    // Unless names are to be printed, vhpSubject stays only where vhp_subId is above 0 and is NULL
    // elsewhere.
    r.Let("Named", r.Value("TISK_JMENA").ToBool() ? "1=1" : "vhp_subId>0");
    ReportTable& orders = r.Query("Opis", R"(
            SELECT 0 AS Souhrn, #Plant#, ISNULL(mdkodKod,'') AS mdkodKod, ISNULL(mdkodNazev,'bez kódu') AS mdkodNazev, #Account#, vhpBanka,
              vhpVariabilni, vhpKonstantni, vhpSpecificky, vhpCastka, vhpUcetMD, vhpUcetHS, CASE WHEN #Named# THEN vhpSubject END AS vhpSubject
            FROM (#Orders#) O LEFT JOIN mdkodZVP ON mdkodId=vhp_mdkodId #Plants# ORDER BY #Order#)");
    orders.Columns({{"mdkodKod", "Kód"}, {"mdkodNazev", "Název"}, {"Ucet", "Číslo účtu"}, {"vhpBanka", "Banka"},
        {"vhpVariabilni", "Variabilní s."}, {"vhpKonstantni", "Konstantní s."}, {"vhpSpecificky", "Specifický s."},
        {"vhpCastka", "Částka", Summed}, {"vhpSubject", "Příjemce"}});
    if (isCentral) orders.Group("gZZNazev", "gZZCislo");

    constexpr char kSums[] = "Souhrn:i gZZCislo:t mdkodKod:t mdkodNazev:t Pocet:i CastkaSum";
    ReportTable& sums = r.Table("OpisSum", kSums).Order("mdkodKod").Title("Podle mzdových kódů");
    sums.Columns({{"mdkodKod", "Kód"}, {"mdkodNazev", "Název"}, {"Pocet", "Počet", Summed}, {"CastkaSum", "Částka", Summed}});
    // Sums by plant and code exist only for all plants; the pointer is null otherwise and the loop
    // below tests it.
    ReportTable* const ofPlants =
        isCentral ? &r.Table("OpisSumZZ", kSums).Order("gZZCislo;mdkodKod").Detail("Opis", "gZZCislo", "gZZCislo") : nullptr;
    // Both tables of sums have the same fields, so one function serves them. Payments of 1000 and
    // 500 with one code leave Pocet 2 and CastkaSum 1500.
    const auto add = [](const ReportRow& sum, const ReportRow& payment) {
        sum.Set({{"Souhrn", 0}, {"mdkodNazev", payment["mdkodNazev"]}, {"Pocet", sum.Int("Pocet") + 1}});
        sum.Add("CastkaSum", payment.Number("vhpCastka"));
    };
    for (const ReportRow& payment : orders) {
        add(sums.Row({{"mdkodKod", payment["mdkodKod"]}}), payment);
        if (ofPlants) add(ofPlants->Row({{"gZZCislo", payment["gZZCislo"]}, {"mdkodKod", payment["mdkodKod"]}}), payment);
    }
}
