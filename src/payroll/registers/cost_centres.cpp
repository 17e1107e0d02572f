#include "payroll/registers/cost_centres.h"
#include "core/query_rows.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>

namespace {

constexpr char kNumber[] = "hsCislo";

bool HasOnlyDigits(const QString& text)
{
    return std::ranges::all_of(text, [](QChar letter) { return letter >= '0' && letter <= '9'; });
}

bool IsSomebodysSightBoundTo(const QString& centre)
{
    for (QueryRows user("SELECT paramValText FROM _Params WHERE paramCode=@code", {{"code", kVisibleCentresSetting}}); user.Next();)
        if (ReadVisibleCentres(user.Text("paramValText")).contains(centre)) return true;
    return false;
}

}

bool CheckCostCentre(IfwDEO& centre)
{
    const QString number = centre.Value(kNumber).ToText().trimmed();
    bool isNumber = false;
    const int value = number.toInt(&isNumber);
    if (number.isEmpty())
        centre.Refusal = QStringLiteral("Číslo střediska musí být vyplněno !");
    else if (!isNumber || !HasOnlyDigits(number))
        centre.Refusal = QStringLiteral("V položce 'Číslo' lze použít pouze číslice !");
    else {
        centre.SetValue(kNumber, number);
        centre.SetValue("hsCisStred", value);
        return true;
    }
    centre.FieldByName(kNumber).FocusControl();
    return false;
}

bool IsCostCentreUsed(const DataSet& centre)
{
    return IsReferenced("hsId", centre.Value("hsId")) || IsReferenced("eitID", centre.Value("hsEntityID"))
        || IsSomebodysSightBoundTo(centre.Value("hsId").ToText());
}
