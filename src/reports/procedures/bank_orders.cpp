// Payment orders that are to be sent, on paper for the bank.
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include <QRegularExpression>

// The screen of orders in front says which ones. So many stand on a sheet as the bank's form has lines; 0: all.
void PamHromadnyPrikazData(TacContainer& r)
{
    const QString orders = r.Standalone ? r.Value("SQLPRI").ToText() : QString();
    if (orders.isEmpty()) return r.NoData("Seznam se tiskne z otevřených platebních příkazů.");
    const Variant due = r.Value("Datum");
    r.ParamS_1 = due.ToDateTime().days > 0 ? Variant(due.ToDate()).ToText() : QString();
    r.ParamS_2 = QStringLiteral("%1, %2").arg(ShdGlob().Employer().adrMisto, Variant(GetDB().GetServerDay()).ToText());
    static const QRegularExpression kColumns("^\\w+(,\\s*\\w+)*$");
    const QString order = r.Value("dst4HPUOrderBy").ToText().trimmed();
    ReportTable& payments = r.Query("Prijemce",
        R"(
            SELECT CASE WHEN LTRIM(ISNULL(vhpUcet1,''))='' THEN vhpUcet2 ELSE vhpUcet1+'-'+vhpUcet2 END AS Ucet, vhpBanka AS Banka,
              vhpCastka AS Castka, vhpVariabilni AS Variabilni, vhpKonstantni AS Konstantni, vhpSpecificky AS Specificky
            FROM ()"
            + orders + ") p WHERE vhpKOdeslani=1 ORDER BY "
            + (kColumns.match(order).hasMatch() ? order : QStringLiteral("vhpTyp, vhpSubject, vhpId")));
    payments.Fields("List:i").Columns({{"Ucet", "Číslo účtu"}, {"Banka", "Banka"}, {"Castka", "Částka", Summed},
        {"Variabilni", "Variabilní symbol"}, {"Konstantni", "Konstantní symbol"}, {"Specificky", "Specifický symbol"}});
    const int rowsOnSheet = std::max(0, int(r.Value("PocRad").ToInt()));
    int row = 0;
    for (const ReportRow& payment : payments) payment["List"] = rowsOnSheet ? row++ / rowsOnSheet + 1 : 1;
}
