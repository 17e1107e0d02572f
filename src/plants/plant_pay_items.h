// Payslip lines of all plants, chosen by months, wage codes and employees. Those are known by their plant and employment: "1_1011".
#pragma once
#include "payroll/registers/pay_items.h"

constexpr char kPlantPeriodsSQL[] = // that any plant handed over: obdId, Obdobi
    "SELECT obdId, RIGHT(obdId,2)+' / '+LEFT(obdId,4) AS Obdobi FROM (SELECT DISTINCT vkd_obdId AS obdId FROM GvkdMzdList) T ORDER BY "
    "obdId DESC";
constexpr char kPlantCodesSQL[] = // mdkodId, mdkodKod, KodNazev
    "SELECT mdkodId, mdkodKod, mdkodKod+' '+mdkodNazev AS KodNazev FROM mdkodZVP WHERE mdkodId<9000 AND mdkodId IN (SELECT vpa_mdkodId "
    "FROM "
    "GvpaVyplPaska) ORDER BY mdkodId";

QString PlantItemsSQL(const PayItemChoice& choice);
QString PlantEmploymentsSQL(const PayItemChoice& choice); // whoever has any, as he was in the latest month
bool HaveDebts(const QString& codes); // joined by ","
