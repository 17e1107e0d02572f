#include "payroll/core/person_lists.h"
#include "core/app.h"

namespace {

constexpr int kCostCentresOfUser = 1010; // _Params

bool IsCostCentreLimit(const QString& name) { return name.compare(QLatin1StringView(":HSPRAVA"), Qt::CaseInsensitive) == 0; }

}

QString VisibleCostCentres()
{
    const SqlResult result = GetDB().Run("SELECT paramValText FROM _Params WHERE paramCode=@code AND paramValFkKod=@user",
        {{"code", kCostCentresOfUser}, {"user", GetApp().GetUserID()}});
    QStringList ids;
    for (int row = 0; row < result.sets.at(0).Rows(); ++row)
        for (const QString& part : result.sets[0].At(row, 0).ToText().split(',', Qt::SkipEmptyParts))
            ids.append(QString::number(part.trimmed().toInt())); // something else than a number allows nobody
    return ids.join(',');
}

bool TfrmOsobaViewer::GetParamValue(const QString& name, Variant& value)
{
    if (!IsCostCentreLimit(name)) return TfwViewer::GetParamValue(name, value);
    const QString centres = VisibleCostCentres();
    value = centres.isEmpty() ? QString()
                              : " AND (NOT EXISTS (SELECT 1 FROM kdaPracPom WHERE kda_kdoId=kdoId) OR EXISTS (SELECT 1 FROM kdaPracPom"
                                " WHERE kda_kdoId=kdoId AND kdaHs_hsId IN ("
            + centres + ")))";
    return true;
}

bool TfrmPracPomerViewer::GetParamValue(const QString& name, Variant& value)
{
    if (!IsCostCentreLimit(name)) return TfwViewer::GetParamValue(name, value);
    const QString centres = VisibleCostCentres();
    value = centres.isEmpty() ? QString() : " AND kdaHs_hsId IN (" + centres + ')';
    return true;
}
