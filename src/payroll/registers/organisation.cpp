/*
 * Checks that the employer is set up exactly once, finds the region of a tax office and marks
 * contact persons.
 */
#include "payroll/registers/organisation.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"
#include "payroll/registers/visible_people.h"

QString CheckOrganisationRows()
{
    const qint64 organisations = GetDB().Value("SELECT COUNT(*) FROM sysOrganiz").ToInt();
    const qint64 subjects = GetDB().Value("SELECT COUNT(*) FROM cisSubject WHERE sub_tsId=@employer", {{"employer", kEmployer}}).ToInt();
    if (organisations == 1 && subjects == 1) return {};
    return QStringLiteral("Neshoda v tabulkách (Org=%1, Sub=%2)").arg(organisations).arg(subjects);
}

bool GetCiselPopis(int officeCode, QString& numericCode, QString& description)
{
    constexpr int kOfficesOfRegion = 100;
    // Integer division cuts off the last two digits: 451 / 100 * 100 is 400.
    const int region = officeCode / kOfficesOfRegion * kOfficesOfRegion;
    const std::vector<Variant> entry = ShdGlob().Lists().Get("cis500").GetDataSet().Lookup("cisNumKod", {region}, "cisNumKod;cisPopis");
    numericCode = entry.empty() ? QString() : entry[0].ToText();
    description = entry.empty() ? QStringLiteral("!!! Kód nenalezen !!!") : entry[1].ToText();
    return !entry.empty();
}

void MarkContactPersons(const QString& kdoIds, bool areContacts)
{
    // kdoIds goes into the SQL as text and must name at least one person, as IN () isn't valid.
    GetDB().Run(QStringLiteral("UPDATE kdOsoba SET kdoKontOsoba=@marked WHERE kdoId IN (%1)").arg(kdoIds) + VisiblePersonsCondition(),
        {{"marked", areContacts}});
    // The list of contact persons is held in shared data and has to be read again to show the
    // change.
    ShdGlob().Lists().Refresh("contactPersons");
}
