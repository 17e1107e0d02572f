#include "payroll/core/person_lists.h"
#include "payroll/core/shared_data.h"

namespace {

bool IsCostCentreLimit(const QString& name) { return name.compare(QLatin1StringView(":HSPRAVA"), Qt::CaseInsensitive) == 0; }

}

bool TfrmPracPomerViewer::GetParamValue(const QString& name, Variant& value)
{
    if (!IsCostCentreLimit(name)) return TfwViewer::GetParamValue(name, value);
    const QString& centres = ShdGlob().VisibleCostCentres();
    value = centres.isEmpty() ? QString() : " AND kdaHs_hsId IN (" + centres + ')';
    return true;
}
