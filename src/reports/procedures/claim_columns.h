// Columns of papers that tell courts and offices who gets a part of somebody's wage, from kdSrazky with "Ucet", the account named there.
#pragma once

constexpr char kPayeeOfClaim[] = R"(
    COALESCE((SELECT subNazev FROM cisSubject WHERE subId=kds_subId), (SELECT NULLIF(adrOsoba,'') FROM cisAdresy WHERE adrId=kds_adrId), Ucet) AS Prijemce)";
constexpr char kMonthlyMaintenance[] = "CASE WHEN kds_mdkodId=7300 OR kds_mdkodId/10=732 THEN kdsSplatka END AS Vyzivne";
// Where a court names no sum of an insolvency, 9999999 is typed, which falls month by month: papers tell no debt.
constexpr char kUnnamedDebt[] = "kds_mdkodId/10=731 AND kdsDluh>5000000";
