#include "payroll/registers/installation.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "payroll/registers/shared_data.h"
#include <algorithm>

namespace {

struct Customer {
    const char* code;
    std::initializer_list<int> types;
};
const Customer kCustomers[] = {
    {"MURELO", {10}},
    {"DELORAN", {11}},
    {"TUMEK", {18}},
    {"DRUSOV4ALL", {21, 86, 87, 88, 89}},
    {"FEROLIT", {30, 98, 115, 134, 143, 145, 159, 161}},
    {"HASMURO", {31, 73, 74}},
    {"QUAMBE", {40}},
    {"GRIBEL", {43}},
    {"SABORN", {57}},
    {"WALTIMO", {84}},
    {"KALINDO", {92}},
    {"VERBOS", {110, 123}},
    {"LUSATIN", {122, 127, 130}},
    {"NORDEM", {141}},
};

struct CustomerWageCode {
    int mdkodId;
    std::initializer_list<int> types;
};
const CustomerWageCode kWageCodes[] = {
    {100, {122, 127, 169}},
    {500, {18, 76}},
    {1312, {110, 123, 122, 127, 169}},
    {1313, {110, 123, 122, 127, 169}},
    {1314, {110, 123, 122, 127, 169}},
    {1316, {110, 123, 122, 127, 4, 169}},
    {4069, {110, 123}},
    {5900, {110, 123}},
    {5901, {110, 123}},
};

bool IsOneOf(std::initializer_list<int> types) { return std::ranges::find(types, ShdGlob().InstallationType()) != types.end(); }

}

QString GetKodZakaznika()
{
    for (const Customer& customer : kCustomers)
        if (IsOneOf(customer.types)) return QString::fromLatin1(customer.code);
    return QStringLiteral("4ALL");
}

bool HasWorkSlips() { return IsOneOf({110, 123, 141}); }

bool UpdateWageCodeVisibility()
{
    return GetDB().RunInTransaction([] {
        return std::ranges::all_of(kWageCodes, [](const CustomerWageCode& code) {
            const bool shown = GetApp().IsBuiltInAdmin() || IsOneOf(code.types);
            return GetDB().ExecSQL(
                QStringLiteral("UPDATE mdkodZVP SET mdkodKl_Zobraz=%1 WHERE mdkodId=%2").arg(int(shown)).arg(code.mdkodId));
        });
    });
}

IniFile GetReportsIni() { return IniFile(QStringLiteral("%1Reports_%2.ini").arg(GetApp().GetIniPath(), GetApp().GetUserLogin())); }

bool IsIfsItem(const QString& item)
{
    if (GetDB().GetInt("SELECT COUNT(*) FROM ie_data_line_tab WHERE UPPER(schema_id)='COMPANY'") <= 0) return false;
    return GetDB().GetBool(
        "SELECT ifsPMItem FROM ifsParams WHERE ifsParamType='S' AND UPPER(ifsItem)=" + GetDB().FormatString(item.toUpper()));
}

bool IsDataSetFiltered(DataSet& dataSet)
{
    IfwDEO* data = GetDEOIntf(&dataSet, true);
    return data && (data->GetSQLIntf().HasFilterItems() || !data->GetSQLIntf().GetCondition().trimmed().isEmpty());
}
