#include "payroll/registers/installation.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include <algorithm>

QString GetKodZakaznika() { return QString::fromLatin1(ShdGlob().Customer().name); }

bool UpdateWageCodeVisibility()
{
    return GetDB().RunInTransaction([] {
        return std::ranges::all_of(ShdGlob().Customer().wageCodes, [](const auto& code) {
            const bool shown = GetApp().IsBuiltInAdmin() || code.second;
            return GetDB().ExecSQL(
                QStringLiteral("UPDATE mdkodZVP SET mdkodKl_Zobraz=%1 WHERE mdkodId=%2").arg(int(shown)).arg(code.first));
        });
    });
}

IniFile GetReportsIni() { return IniFile(QStringLiteral("%1Reports_%2.ini").arg(GetApp().GetIniPath(), GetApp().GetUserLogin())); }

bool IsIfsItem(const QString& item)
{
    return HasAccountingInterface()
        && GetDB().GetBool(
            "SELECT ifsPMItem FROM ifsParams WHERE ifsParamType='S' AND UPPER(ifsItem)=" + GetDB().FormatString(item.toUpper()));
}

bool IsDataSetFiltered(DataSet& dataSet)
{
    IfwDEO* data = GetDEOIntf(&dataSet, true);
    return data && (data->GetSQLIntf().HasFilterItems() || !data->GetSQLIntf().GetCondition().trimmed().isEmpty());
}
