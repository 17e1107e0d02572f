#include "efiling/documents/discount_notices.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr char kDiscountNotice[] = R"(
zamer
  typPodani = ozuspojTypPodani
  kodOSSZ   = ozuspojKodOSSZ
  datumOd   = ozuspojSlevaOd
  datumDo   = ozuspojSlevaDo
zamestnavatel
  vs    = ozuspojOrgVS
  IC!   = ozuspojOrgIC
  nazev = ozuspojOrgNazev
zamestnanec
  jmeno         = ozuspojJmeno
  prijmeni      = ozuspojPrijmeni
  datumNarozeni = ozuspojDtNarozeni
  rodneCislo    = ozuspojRodCislo :RC
pracovnik
  jmeno!    = ozuspojKontJmeno
  prijmeni! = ozuspojKontPrijmeni
  telefon!  = ozuspojKontTelefon
  email!    = ozuspojKontEmail
)";

constexpr CheckedField kDiscountFields[] = {
    {"ozuspojTypPodani", "Typ podání", "", "111"},
    {"ozuspojKodOSSZ", "Kód OSSZ", "", "111"},
    {"ozuspojSlevaOd", "Sleva od", "", "101"},
    {"ozuspojSlevaDo", "Sleva do", "", "010"},
    {"ozuspojOrgVS", "Zaměstnavatel - VS", "", "111"},
    {"ozuspojOrgIC", "IČO", "ANZPL", "111"},
    {"ozuspojOrgNazev", "Zaměstnavatel - název", "", "111"},
    {"ozuspojPrijmeni", "Příjmení", "AZM", "111"},
    {"ozuspojJmeno", "Jméno", "AZM", "111"},
    {"ozuspojDtNarozeni", "Datum narození", "", "111"},
    {"ozuspojRodCislo", "Rodné číslo", "", "000"},
};

// Insured primary employments that lasted when the discount began
constexpr char kEmployments[] = "kdaPrimarniPP=1 AND kdaDruhCinSoz_cisId IS NOT NULL AND ISNULL(kdaArchiv, 0)=0 AND "
                                "(kdaDatKonPV IS NULL OR kdaDatKonPV>='2023-01-31')";

}

QString DiscountNoticesSQL()
{
    return QStringLiteral("SELECT TypKod, CONVERT(varchar(1), TypKod)+' - '+Popis AS TypPopis FROM (VALUES (1, 'Uplatnění slevy'), "
                          "(2, 'Ukončení slevy'), (3, 'Storno záměru')) T (TypKod, Popis)");
}

QString DiscountableEmploymentsSQL()
{
    return QStringLiteral(
        R"(SELECT kdaId, kdaCisPrac, kdoInternalName, hsCislo, kdaDatVzPV, kdaDatKonPV, kdoSlevaSozKod, S.cisPopis AS DuvodSlevy,
  TypPopis, ozuspojDtAkce
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId
  LEFT JOIN cisCisel S ON S.cis_tcId=442 AND S.cisKod=kdoSlevaSozKod
  LEFT JOIN (SELECT ozuspoj_kdoId, ozuspojTypPodani, ozuspojDtAkce, ROW_NUMBER() OVER (PARTITION BY ozuspoj_kdoId
    ORDER BY ozuspojDtAkce DESC, ozuspojId DESC) AS Place FROM sszOZUSPOJ) O ON ozuspoj_kdoId=kdoId AND Place=1
  LEFT JOIN (%1) T ON TypKod=ozuspojTypPodani
WHERE %2%3 ORDER BY kdoInternalName, kdaId)")
        .arg(DiscountNoticesSQL(), QString::fromUtf8(kEmployments), VisibleEmploymentsCondition());
}

std::vector<int> BuildForEmployments(const QStringList& employments)
{
    const Organisation& employer = ShdGlob().Employer();
    std::vector<int> made;
    GetDB().RunInTransaction([&] {
        const qint64 before = GetDB().GetMaxInt("sszOZUSPOJ", "ozuspojId");
        GetDB().Run(
            R"(INSERT INTO sszOZUSPOJ (ozuspoj_obdId, ozuspoj_kdoId, ozuspoj_kdaId, ozuspojDtVyhotoveni, ozuspojJmeno, ozuspojPrijmeni,
    ozuspojDtNarozeni, ozuspojRodCislo, ozuspojOrgNazev, ozuspojOrgIC, ozuspojOrgVS, ozuspojKodOSSZ, ozuspojNazevOSSZ, ozuspojKontJmeno,
    ozuspojKontPrijmeni, ozuspojKontTelefon, ozuspojKontEmail)
  SELECT @period, kdoId, kdaId, GETDATE(), kdoJmeno, kdoPrijmeni, kdoDatNar, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo), @name, @number,
    @symbol, @office, @officeName, Jmeno, Prijmeni, Telefon, Email
  FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId
    LEFT JOIN (SELECT TOP 1 ozuspojKontJmeno AS Jmeno, ozuspojKontPrijmeni AS Prijmeni, ozuspojKontTelefon AS Telefon, ozuspojKontEmail AS Email
      FROM sszOZUSPOJ WHERE ozuspojKontPrijmeni>'' ORDER BY ozuspojId DESC) K ON 1=1
  WHERE )" + QString::fromUtf8(kEmployments)
                + " AND kdaId IN (" + employments.join(',') + ')' + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaId",
            {{"period", ShdGlob().CurrentPeriod().obdId}, {"name", employer.orgNazev}, {"number", employer.orgICO},
                {"symbol", employer.orgVariabilni}, {"office", employer.orgOSSZKod}, {"officeName", employer.orgOSSZNazev}});
        made = FilingsBehind(LookupFilingType("OZUSPOJ"), before);
        RequireAllChosen(qint64(made.size()), employments);
        CheckFilings(LookupFilingType("OZUSPOJ"), made);
        return true;
    });
    return made;
}

void WriteOzuspojBody(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable table(kDiscountNotice);
    const XmlText::Element root(xml, "podaniOzuspoj", {{"xmlns", SchemaName("POJ/OZUSPOJ23")}});
    while (records.Next()) {
        const XmlText::Element form(xml, "formularOzuspoj");
        table.Write(xml, records.Values());
    }
}

void CheckDiscountNotice(const RecordValues& record, FilingFindings& findings)
{
    findings.takesAnyCharacter = true;
    const int kind = int(record("ozuspojTypPodani").ToInt());
    if (kind < int(DiscountNotice::Claim) || kind > int(DiscountNotice::Cancellation))
        findings.AddOf("ozuspojTypPodani", QStringLiteral("Není uveden typ podani"));
    else
        findings.Check(kDiscountFields, kind - 1, record);
}
