#include "payroll/registers/cost_centres.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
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

QStringList ReadVisibleCentres(const QString& stored)
{
    QStringList centres;
    for (const QString& centre : stored.split(',', Qt::SkipEmptyParts)) centres.append(QString::number(centre.trimmed().toInt()));
    return centres;
}

bool IsVisibleCentre(const Variant& hsId)
{
    return ShdGlob().SeesEverybody() || ShdGlob().VisibleCostCentres().split(',').contains(hsId.ToText());
}

void SetVisibleCentres(const QString& userId, const QStringList& centres)
{
    const std::vector<SqlParameter> values = {
        {"code", kVisibleCentresSetting}, {"user", userId}, {"centres", centres.join(',')}, {"id", CreateGuidID()}};
    GetDB().RunInTransaction([&] {
        constexpr char kOfUser[] = " WHERE paramCode=@code AND paramValFkKod=@user";
        QueryRows stored(QStringLiteral("SELECT paramValText FROM _Params") + kOfUser, values);
        if (centres.isEmpty())
            GetDB().Run(QStringLiteral("DELETE FROM _Params") + kOfUser, values);
        else if (!stored.Next())
            GetDB().Run("INSERT INTO _Params (paramId, paramCode, paramDesc, paramValType, paramType, paramGroup, paramValidityFrom, "
                        "paramValidityTo, paramValText, paramValFkKod) VALUES (@id, @code, 'HS práva', 1, 0, 10, '2000-01-01', "
                        "'2100-01-01', @centres, @user)",
                values);
        else if (stored.Text("paramValText") != centres.join(','))
            GetDB().Run(QStringLiteral("UPDATE _Params SET paramValText=@centres") + kOfUser, values);
        return true;
    });
}
