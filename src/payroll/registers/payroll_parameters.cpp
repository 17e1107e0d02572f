/*
 * Reads payroll parameters and answers from the database whether optional parts of the payroll are
 * in use.
 */
#include "payroll/registers/payroll_parameters.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"

Variant GetPayrollParameter(payroll::parameter::Number number, int period)
{
    using payroll::Reading;
    // Every number asked for must have its entry in kParameters, which also tells the column its
    // value is read from.
    const Reading reading = std::ranges::find(payroll::kParameters, int(number), &payroll::ParameterInfo::number)->reading;
    const char* const column = reading == Reading::Flag ? "parValBool" : reading == Reading::Text ? "parValText" : "parValNum";
    return GetDB().Value(
        QStringLiteral("SELECT %1 FROM mzdParams WHERE parId=dbo.ParameterRow(@type, @period)").arg(QLatin1StringView(column)),
        {{"type", int(number)}, {"period", period ? period : ShdGlob().CurrentPeriod().obdId}});
}

bool HasAccountingInterface() { return GetDB().Exists("ie_data_line_tab WHERE UPPER(schema_id)='COMPANY'"); }

bool IsIfsItem(const QString& item)
{
    // The settings in ifsParams count only while the interface exists. Both sides are put in
    // capitals, so case doesn't matter.
    return HasAccountingInterface()
        && GetDB().GetBool(
            "SELECT ifsPMItem FROM ifsParams WHERE ifsParamType='S' AND UPPER(ifsItem)=" + GetDB().FormatString(item.toUpper()));
}

bool HasOrders() { return GetDB().Exists("mdkodZVP WHERE mdkodKl_zakazka=1"); }
bool HasWorkingTimeAccount() { return GetPayrollParameter(payroll::parameter::accountPercent).ToDouble() > 0; }
