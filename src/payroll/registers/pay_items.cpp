/*
 * Builds the queries that choose payslip lines by months, wage codes and employees, and works out
 * which columns such lines can fill. The list of lines and the list of employees share the
 * condition of OfChosenItems, so both follow the same choice. ValuesOfCodes derives its answer
 * from the code numbers and from the mdkodKl_ flags of the codes, without reading payslips.
 */
#include "payroll/registers/pay_items.h"
#include "core/db.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/visible_people.h"

namespace {

namespace codes = payroll::codes;

QString OfChosenItems(const PayItemChoice& choice)
{
    // An empty list would leave IN (), which isn't valid SQL.
    const auto orNone = [](const QString& keys) { return keys.isEmpty() ? QStringLiteral("0") : keys; };
    return QStringLiteral("vpa_obdId IN (%1) AND vpa_mdkodId IN (%2)").arg(orNone(choice.periods), orNone(choice.codes));
}

}

QString PayItemsSQL(const PayItemChoice& choice)
{
    const QString ofChosen = choice.employments.isEmpty() ? QString() : " AND vpa_kdaId IN (" + choice.employments + ')';
    return "SELECT * FROM acvMzdovePolozky WHERE " + OfChosenItems(choice) + ofChosen + OfVisibleEmployments("vpa_kdaId")
        + " ORDER BY kdoInternalName, kdaCisPrac, vpa_obdId, vpa_mdkodId, vpaId";
}

QString PayItemCodesSQL()
{
    return "SELECT mdkodId, mdkodKod, CONVERT(VARCHAR, mdkodkod)+' '+mdkodNazev AS KodNazev FROM mdkodZvp WHERE "
        + CodeList("0-8 9600 9610").In("mdkodId") + " AND EXISTS (SELECT * FROM vpaVyplPaska WHERE vpa_mdkodId=mdkodId) ORDER BY mdkodId";
}

QString EmploymentsWithItemsSQL(const PayItemChoice& choice)
{
    // People are shown as of the first period in the list: for "202403,202402" that is 202403. So
    // the order of the list matters, and it must not be empty here.
    return QStringLiteral(
        "SELECT kdaId AS Id, kdaCisPrac AS Cislo, kdoInternalName, hsCislo, hsNazev, kdaPozn, kdaZakazka FROM zkdaPracPom "
        "INNER JOIN zkdOsoba ON kdo_obdId=kda_obdId AND kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId WHERE "
        "kda_obdId=%1 AND kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE %2)%3 ORDER BY kdoInternalName, Cislo")
        .arg(choice.periods.section(',', 0, 0), OfChosenItems(choice), OfVisibleEmployments("kdaId"));
}

PayItemValues ValuesOfCodes(const QString& chosen)
{
    PayItemValues values;
    QStringList asked; // the kinds of basic wage are entered as one
    for (const QString& text : chosen.split(',', Qt::SkipEmptyParts)) {
        const int code = text.toInt();
        const bool isBasicWage =
            code == codes::kPieceWage || code == codes::kHourlyWage || code == codes::kSalary || code == codes::kOtherWage;
        // Each of these four codes is looked up as kBasicWage, whose flags stand for them.
        asked.append(QString::number(isBasicWage ? codes::kBasicWage : code));
        (codes::kStatistics.Has(code) ? values.counts : values.money) = true;
        values.deductions |= CodeList("7 81-89").Has(code);
    }
    if (asked.isEmpty()) return values;
    QStringList counts;
    // Each sum counts the codes with that flag, so one code that takes the input is enough. The
    // order of these names gives the column numbers used below.
    for (const char* input : {"profese", "zakazka", "oddo", "dny", "hod", "odes"})
        counts.append(QStringLiteral("SUM(CASE WHEN mdkodKl_%1=1 THEN 1 ELSE 0 END)").arg(input));
    const SqlResult found = GetDB().Run("SELECT " + counts.join(", ") + " FROM mdkodZVP WHERE mdkodId IN (" + asked.join(',') + ')');
    const auto takes = [&](int column) { return found.sets.at(0).At(0, column).ToInt() > 0; };
    values.profession = values.counts || takes(0);
    values.order = takes(1);
    values.dates = takes(2);
    values.days = takes(3);
    values.hours = takes(4);
    values.payee = values.deductions && takes(5);
    return values;
}
