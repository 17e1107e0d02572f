#include "payroll/registers/insurer_changes.h"
#include "core/query_rows.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr QLatin1StringView kTellingCodes("ACEPQ"); // those that begin or end somebody's insurance

bool IsMadeUp(const QString& number) { return number.startsWith('M') || number.startsWith('Z'); } // of sex and date of birth

}

InsuredPerson GetInsuredPerson(const Variant& kdoId)
{
    QueryRows person(
        "SELECT kdoCisloZP_subId,CASE WHEN LEN(LTRIM(kdoRodCisZp))>0 THEN kdoRodCisZp WHEN LEN(LTRIM(kdoRodCislo))>0 THEN kdoRodCislo "
        "ELSE "
        "REPLACE(kdoPohlavi, 'F', 'Z')+REPLACE(CONVERT(VARCHAR, kdoDatNar, 103), '/', '') END AS number, kdoRodCislo FROM kdOsoba WHERE "
        "kdoId=@id",
        {{"id", kdoId}});
    if (!person.Next()) return {};
    return {.insurer = person["kdoCisloZP_subId"], .number = person.Text("number"), .birthNumber = person.Text("kdoRodCislo")};
}

bool IsCompleteChange(const DataSet& change)
{
    return std::ranges::none_of(std::initializer_list<const char*>{"kdzpCisloZP_subId", "kdzpKodVzp_cisId", "kdzpCisPoj", "kdzpDatOd"},
        [&](const char* field) { return change.Value(field).ToText().trimmed().isEmpty(); });
}

InsuredPersonUpdate FindInsuredPersonUpdate(const DataSet& change)
{
    DataSet& codes = ShdGlob().Lists().Get("cis250").GetDataSet();
    const QString code = codes.LookupValue("cisId", {change.Value("kdzpKodVzp_cisId")}, "cisKod").ToText().trimmed();
    if (!IsCompleteChange(change) || code.isEmpty() || !kTellingCodes.contains(code[0])
        || DateToObdobi(change.Value("kdzpDatOd")) != ShdGlob().CurrentPeriod().obdId)
        return {};

    const InsuredPerson person = GetInsuredPerson(change.Value("kdzp_kdoId"));
    const QString number = change.Value("kdzpCisPoj").ToText().trimmed();
    return {.insurer = change.FieldByName("kdzpCisloZP_subId").IsChanged() && change.Value("kdzpCisloZP_subId") != person.insurer,
        .number = change.FieldByName("kdzpCisPoj").IsChanged() && !IsMadeUp(number) && number != person.number};
}

void UpdateInsuredPerson(const DataSet& change, InsuredPersonUpdate what)
{
    const Variant person = change.Value("kdzp_kdoId");
    if (what.insurer)
        GetDB().Run("UPDATE kdOsoba SET kdoCisloZP_subId=@insurer WHERE kdoId=@id",
            {{"insurer", change.Value("kdzpCisloZP_subId")}, {"id", person}});
    const QString number = change.Value("kdzpCisPoj").ToText().trimmed();
    if (what.number)
        GetDB().Run("UPDATE kdOsoba SET kdoRodCisZp=@number WHERE kdoId=@id",
            {{"number", number == GetInsuredPerson(person).birthNumber ? Variant() : Variant(number)}, {"id", person}});
}
