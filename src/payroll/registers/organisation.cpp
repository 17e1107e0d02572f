#include "payroll/registers/organisation.h"
#include "core/db.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"

QString CheckOrganisationRows()
{
    const SqlResult counts = GetDB().Run(
        "SELECT (SELECT COUNT(*) FROM sysOrganiz), (SELECT COUNT(*) FROM cisSubject WHERE sub_tsId=@employer)", {{"employer", kEmployer}});
    const qint64 organisations = counts.sets.at(0).At(0, 0).ToInt(), subjects = counts.sets[0].At(0, 1).ToInt();
    if (organisations == 1 && subjects == 1) return {};
    return QStringLiteral("Neshoda v tabulkách (Org=%1, Sub=%2)").arg(organisations).arg(subjects);
}

bool GetCiselPopis(int officeCode, QString& numericCode, QString& description)
{
    constexpr int kOfficesOfRegion = 100;
    const int region = officeCode / kOfficesOfRegion * kOfficesOfRegion;
    const std::vector<Variant> entry = ShdGlob().Lists().Get("cis500").GetDataSet().Lookup("cisNumKod", {region}, "cisNumKod;cisPopis");
    numericCode = entry.empty() ? QString() : entry[0].ToText();
    description = entry.empty() ? QStringLiteral("!!! Kód nenalezen !!!") : entry[1].ToText();
    return !entry.empty();
}

void MarkContactPersons(const QString& kdoIds, bool areContacts)
{
    GetDB().Run(QStringLiteral("UPDATE kdOsoba SET kdoKontOsoba=@marked WHERE kdoId IN (%1)").arg(kdoIds) + VisiblePersonsCondition(),
        {{"marked", areContacts}});
    ShdGlob().Lists().Refresh("contactPersons");
}
