#include "exports/posting_definitions.h"
#include "core/db.h"
#include "exports/posting_rules.h"
#include "payroll/calc/wage_codes.h"

namespace {

QString CodeListValues(int type)
{
    return QStringLiteral("SELECT cisId AS Id, cisKod AS Kod, ISNULL(cisKod+' ','')+cisPopis AS Text FROM cisCisel WHERE cis_tcId=%1 "
                          "ORDER BY cisNumKod")
        .arg(type);
}

// How one side of a pair tells its entries apart: "ano", or the value that is always used.
QString SideColumns(const char* account, const char* centre, int side)
{
    return QStringLiteral("%1.ucaUcet AS ucet%2, CASE WHEN %1.ucaKlHS=1 THEN ISNULL(%3,'ano') END AS stredisko%2, "
                          "CASE WHEN %1.ucaKlZakazka=1 THEN ISNULL(NULLIF(%1.ucaZakazka,''),'ano') END AS zakazka%2, "
                          "CASE WHEN %1.ucaKlCisPrac=1 THEN 'ano' END AS cisPrac%2")
        .arg(account)
        .arg(side)
        .arg(CentreCodeSQL(centre));
}

}

QString OfferedWageCodesSQL(int pair)
{
    return QStringLiteral("SELECT mdkodId, mdkodKod, mdkodNazev, cisPopis, mdkodPlatnostOd, mdkodPlatnostDo FROM mdkodZVP "
                          "LEFT JOIN cisCisel ON cisId=mdkodFond_cisId WHERE %2 "
                          "AND (mdkodPlati=1 OR mdkodKl_ucto=1 OR mdkodId IN (SELECT uck_mdkodId FROM ucKodyNauct)) "
                          "AND NOT EXISTS (SELECT * FROM ucKodyNauct WHERE uck_mdkodId=mdkodId AND uck_ucuId=%1) ORDER BY mdkodId")
        .arg(QString::number(pair), CodeList("0 1 3-8 !1310 !7900").In("mdkodId"));
}

void AddWageCodes(int pair, const QStringList& codes)
{
    if (codes.isEmpty()) return;
    GetDB().Run("INSERT INTO ucKodyNauct (uck_ucuId, uck_mdkodId) SELECT @pair, mdkodId FROM mdkodZVP WHERE mdkodId IN (" + codes.join(',')
            + ") AND NOT EXISTS (SELECT * FROM ucKodyNauct WHERE uck_ucuId=@pair AND uck_mdkodId=mdkodId)",
        {{"pair", pair}});
}

QString FormulaSourcesSQL(int position)
{
    return QStringLiteral("SELECT ucuId AS Id, ISNULL(CONVERT(varchar(10),ucuPomRad)+' ','')+ISNULL(ucuNazevUct,'') AS Text FROM "
                          "ucUctySeznam WHERE ucuTyp='K' OR ucuPomRad<%1 ORDER BY ucuPomRad, ucuId")
        .arg(position);
}

void SetFormulaSources(int pair, const QStringList& sources)
{
    const QString chosen = " IN (" + sources.join(',') + ')';
    GetDB().RunInTransaction([&] {
        GetDB().Run("DELETE FROM ucVypNauct WHERE ucv_ucuId=@pair AND NOT ucvTypX_ucuId" + chosen, {{"pair", pair}});
        GetDB().Run("INSERT INTO ucVypNauct (ucv_ucuId, ucvTypX_ucuId) SELECT @pair, ucuId FROM ucUctySeznam WHERE ucuId" + chosen
                + " AND NOT EXISTS (SELECT * FROM ucVypNauct WHERE ucv_ucuId=@pair AND ucvTypX_ucuId=ucuId)",
            {{"pair", pair}});
        return true;
    });
}

QString ConditionValuesSQL(ConditionKind kind)
{
    switch (kind) {
    case ConditionKind::Centres:
        return QStringLiteral("SELECT hsId AS Id, hsCislo AS Kod, hsCislo+' '+ISNULL(hsNazev,'') AS Text FROM cisStred ORDER BY hsCislo");
    case ConditionKind::Categories: return CodeListValues(100);
    case ConditionKind::Groups: return CodeListValues(160);
    case ConditionKind::Employments:
        return QStringLiteral("SELECT kdaId AS Id, CONVERT(varchar(10),kdaCisPrac) AS Kod, CONVERT(varchar(10),kdaCisPrac)+' '+"
                              "kdoInternalName AS Text FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId ORDER BY kdaCisPrac, kdaId");
    case ConditionKind::Payees: break;
    }
    return QStringLiteral(
        "SELECT subId AS Id, CASE WHEN sub_tsId=10 THEN subPojKod ELSE subNazev END AS Kod, CASE WHEN sub_tsId=10 THEN "
        "ISNULL(subPojKod+' ','')+subNazev ELSE subNazev END AS Text FROM cisSubject LEFT JOIN cisCisel ON cisId=sub_cisId "
        "WHERE sub_tsId=10 OR (sub_tsId=120 AND cisKod='S') UNION ALL SELECT 0, 'bez příjemce', 'bez příjemce' ORDER BY 2");
}

QString PostingOverviewSQL()
{
    return "SELECT uckId, uck_mdkodId, ucuPomRad, ucuNazevUct, " + SideColumns("D", "DS", 1) + ", " + SideColumns("C", "CS", 2)
        + ", CASE WHEN " + payroll::codes::kPostedReversed.In("uck_mdkodId")
        + " THEN '-' ELSE '+' END AS znamenko, mdkodKod+' '+mdkodNazev AS kod, ucpNazev "
          "FROM ucKodyNauct INNER JOIN ucUctySeznam ON ucuId=uck_ucuId LEFT JOIN mdkodZVP ON mdkodId=uck_mdkodId "
          "LEFT JOIN ucPodminky ON ucpId=uck_ucpId LEFT JOIN ucaSeznam D ON D.ucaId=ucuUcet1_ucaId LEFT JOIN ucaSeznam C ON "
          "C.ucaId=ucuUcet2_ucaId LEFT JOIN cisStred DS ON DS.hsId=D.ucaHS_hsId LEFT JOIN cisStred CS ON CS.hsId=C.ucaHS_hsId "
          "ORDER BY ucuPomRad, uck_mdkodId, uckId";
}
