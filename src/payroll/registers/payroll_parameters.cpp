#include "payroll/registers/payroll_parameters.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"

Variant GetPayrollParameter(int type, const char* column)
{
    return GetDB().Value(QStringLiteral("SELECT TOP 1 %1 FROM mzdParams WHERE par_tpId=@type AND @now BETWEEN "
                                        "CONVERT(CHAR(6), parPlatiOd, 112) AND CONVERT(CHAR(6), parPlatiDo, 112) ORDER BY "
                                        "parPlatiOd DESC")
                             .arg(QString::fromLatin1(column)),
        {{"type", type}, {"now", QString::number(ShdGlob().CurrentPeriod().obdId)}});
}

bool HasAccountingInterface() { return GetDB().Exists("ie_data_line_tab WHERE UPPER(schema_id)='COMPANY'"); }

bool IsIfsItem(const QString& item)
{
    return HasAccountingInterface()
        && GetDB().GetBool(
            "SELECT ifsPMItem FROM ifsParams WHERE ifsParamType='S' AND UPPER(ifsItem)=" + GetDB().FormatString(item.toUpper()));
}

bool HasOrders() { return GetDB().Exists("mdkodZVP WHERE mdkodKl_zakazka=1"); }
bool HasWorkingTimeAccount() { return GetPayrollParameter(68).ToDouble() > 0; }
