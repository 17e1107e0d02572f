#include "payroll/registers/payroll_parameters.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"

Variant GetPayrollParameter(int type, const char* column)
{
    const SqlResult found = GetDB().Run(QStringLiteral("SELECT TOP 1 %1 FROM mzdParams WHERE par_tpId=@type AND @now BETWEEN "
                                                       "CONVERT(CHAR(6), parPlatiOd, 112) AND CONVERT(CHAR(6), parPlatiDo, 112) ORDER BY "
                                                       "parPlatiOd DESC")
                                            .arg(QString::fromLatin1(column)),
        {{"type", type}, {"now", QString::number(ShdGlob().CurrentPeriod().obdId)}});
    return found.sets.at(0).Rows() > 0 ? found.sets[0].At(0, 0) : Variant();
}

bool HasAccountingInterface() { return GetDB().GetInt("SELECT COUNT(*) FROM ie_data_line_tab WHERE UPPER(schema_id)='COMPANY'") > 0; }
bool HasWorkingTimeAccount() { return GetPayrollParameter(68).ToDouble() > 0; }
