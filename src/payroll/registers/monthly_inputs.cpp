/*
 * Provides the queries over a month's entered rows and the three changes made to many of them at
 * once. The queries come back as text for the caller to open, while entering, deleting and
 * recoding run here, each within a transaction. Entering takes employments and copies defaults
 * from them; the other two take mdaId values and add the condition on visible employments to their
 * statements. The description of a wage code decides which fields a row gets, keeps or loses.
 */
#include "payroll/registers/monthly_inputs.h"
#include "core/db.h"
#include "core/key_lists.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

namespace codes = payroll::codes;

constexpr CodeList kEntered = "0-5";
// WageCodesWithRowsSQL puts a group's codes into its condition, so a change here changes what the
// screens offer.
constexpr WageCodeGroup kWageCodeGroups[] = {
    {"Odpracovaná doba (běžný měsíc)", "0 1"},
    {"Odpracovaná doba (minulý měsíc)", codes::kEarlierWork},
    {"Náhrady mzdy", codes::kCompensations},
    {"Prémie a odměny", codes::kBonuses},
    {"Částky z jiných fondů", codes::kOtherIncome},
    {"< Vše >", kEntered},
};

}

std::span<const WageCodeGroup> WageCodeGroups() { return kWageCodeGroups; }

QString MonthlyWageCodesSQL() { return EnteredWageCodesSQL("Plati=1 AND " + kEntered.In("mdkodId")); }

QString WageCodesWithRowsSQL(const WageCodeGroup& group)
{
    // The brackets keep the OR together; without them the group would restrict just the codes that
    // have rows.
    return EnteredWageCodesSQL(
        QStringLiteral("(Plati=1 OR EXISTS (SELECT 1 FROM mdaMesData WHERE mda_mdkodId=mdkodId)) AND ") + group.codes.In("mdkodId"));
}

QString AgreedAmountCondition()
{
    return QStringLiteral(
        "(kda_pkaId IS NULL OR kdaPPVDruh_cisId IN (SELECT cisId FROM cisCisel WHERE cis_tcId=140 AND cisNumKod IN (3,5)))");
}

QString MonthlyRowsSQL(int mdkodId)
{
    // The condition on visible people is added after the placeholders are filled, so a percent
    // sign in it couldn't be taken for one.
    return QStringLiteral("SELECT mda.*, kdaCisPrac, kdoInternalName, saaProfCis, saaProfNazev, CASE WHEN %1 THEN 1 ELSE 0 END AS "
                          "AgreedAmount FROM mdaMesData mda INNER JOIN kdaPracPom ON mda_kdaId=kdaId INNER JOIN kdOsoba ON kda_kdoId=kdoId "
                          "LEFT JOIN saaProfese ON kda_saaId=saaId WHERE mda_mdkodId=%2")
               .arg(AgreedAmountCondition())
               .arg(mdkodId)
        + VisibleEmploymentsCondition() + " ORDER BY mdaId";
}

QString EmploymentRowsSQL(int kdaId)
{
    return QStringLiteral("SELECT * FROM mdaMesData WHERE mda_kdaId=%1").arg(kdaId) + OfVisibleEmployments("mda_kdaId");
}

QString EmploymentWageCodesSQL()
{
    // Codes that may not be given stay in the result with Plati 0, so rows that already have them
    // still find their names.
    return QStringLiteral(
        "SELECT mdkodId, mdkodKod, mdkodNazev, CONVERT(BIT, CASE WHEN mdkodKl_Zobraz=1 AND mdkodKl_Ucto=0 AND mdkodPlati=1 "
        "AND (mdkodTyp=1 OR %1) AND dbo.acfPlati4Obdobi(mdkodPlatnostOd, mdkodPlatnostDo, %2)=1 THEN 1 ELSE 0 END) AS Plati "
        "FROM mdkodZVP ORDER BY mdkodId")
        .arg(payroll::codes::kEnteredLevies.In("mdkodId"))
        .arg(ShdGlob().CurrentPeriod().obdId);
}

QString OfferedPeopleSQL(const QString& keys, const QString& condition)
{
    // The keys come first in the SELECT without a comma of their own, and the further condition
    // has to begin with AND or be empty.
    return "SELECT " + keys
        + ", kdaId, kdaCisPrac, kdoInternalName, kdaPozn, kdaDatKonPV, DruhPPV, DruhES, Aktivni, hsCislo, hsNazev, hsCisloNazev, "
          "kdaZakazka "
          "FROM acvPracPomIdent INNER JOIN kdOsoba ON kda_kdoId=kdoId WHERE kdaArchiv=0 AND ISNULL(kdaBezPPV,0)=0"
        + condition + " ORDER BY kdoInternalName, kdaCisPrac";
}

QString OfferedEmploymentsSQL() { return OfferedPeopleSQL("'P' AS Kod, kdaId AS Id, kdaCisPrac AS Cislo", VisibleEmploymentsCondition()); }

QString OrderCodesSQL()
{
    // UNION also removes an order that both halves find. Rows with a blank order are left out of
    // the second half.
    return QStringLiteral(
        "SELECT DISTINCT kdaZakazka FROM acvPracPomIdent WHERE Aktivni=1 AND kdaZakazka IS NOT NULL UNION SELECT DISTINCT "
        "mdaZakazka FROM mdaMesData WHERE LEN(LTRIM(ISNULL(mdaZakazka,'')))>0");
}

int EnterMonthlyRows(const WageCodeInputs& code, const QStringList& employments)
{
    qint64 before = 0;
    GetDB().RunInTransaction([&] {
        // Read before the inserts, this marks where the new rows begin: if the highest mdaId was
        // 500 and three rows get 501 to 503, the answer is 501.
        before = GetDB().GetMaxInt("mdaMesData", "mdaId");
        const qint64 entered = RunInParts(employments, [&](const QStringList& part) {
            // Inserting by place lets the ids follow the order of the list. A field that the code
            // doesn't take is given NULL in place of the employment's column.
            return QStringLiteral("INSERT INTO mdaMesData (mda_kdaId, mda_mdkodId, mda_hsId, mda_saaId, mdaZakazka) SELECT kdaId, %1, "
                                  "kdaHs_hsId, %2, %3 FROM %4 C ORDER BY place")
                .arg(QString::number(code.code), code.byProfession ? "kda_saaId" : "NULL", code.byOrder ? "kdaZakazka" : "NULL",
                    ChosenEmployments(part));
        });
        // The count is compared while the transaction is still open, so that a missing employment
        // can undo the rows already inserted.
        RequireAllChosen(entered, employments);
        return true;
    });
    return int(GetDB().GetInt(QStringLiteral("SELECT MIN(mdaId) FROM mdaMesData WHERE mdaId>%1").arg(before)));
}

void DeleteMonthlyRows(const QStringList& rows)
{
    GetDB().RunInTransaction([&] {
        RunInParts(rows, [](const QStringList& part) {
            return "DELETE FROM mdaMesData WHERE mdaId IN (" + part.join(',') + ')' + OfVisibleEmployments("mda_kdaId");
        });
        return true;
    });
}

void ChangeWageCode(const QStringList& rows, const WageCodeInputs& code)
{
    QStringList changes(QStringLiteral("mda_mdkodId=%1").arg(code.code));
    // SQL Server refuses an UPDATE that sets a column twice, so the untaken inputs must not name
    // the profession or the order when the code takes them.
    for (const QString& field : UntakenInputs(code)) changes.append(field + "=NULL");
    if (code.byProfession) changes.append("mda_saaId=ISNULL(mda_saaId, (SELECT kda_saaId FROM kdaPracPom WHERE kdaId=mda_kdaId))");
    // An empty order counts as a missing one here, which ISNULL alone would not see.
    if (code.byOrder) changes.append("mdaZakazka=ISNULL(NULLIF(mdaZakazka,''), (SELECT kdaZakazka FROM kdaPracPom WHERE kdaId=mda_kdaId))");
    const QString statement = "UPDATE mdaMesData SET " + changes.join(", ") + " WHERE mdaId=%1" + OfVisibleEmployments("mda_kdaId");
    GetDB().RunInTransaction([&] {
        // One statement for each row keeps a refused row from stopping the change of the others.
        for (const QString& row : rows) GetDB().ExecSQL(statement.arg(row));
        return true;
    });
}
