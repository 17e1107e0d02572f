#include "efiling/documents/incapacity_ends.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/sickness_work.h"

namespace {

constexpr char kEndOfIncapacity[] = R"(
dokument
  hlasZamest     = "A"
  hlasOsoby      = "N"
  cisloPotvrzeni = hzupnCisRozhod
  kodOSSZ        = hzupnKodOSSZ
  nazevOSSZ
  datumVystaveni = hzupnDtVyhotoveni
  opravnePodani  = hzupnOprava :flag
pojistenec
  jmeno     = hzupnJmeno
  prijmeni  = hzupnPrijmeni
  titul     = hzupnTitul
  rodCislo! = hzupnRodCislo :RC
  datumNar! = hzupnDtNarozeni
zamestnani
  nazevZamestnavatel = hzupnOrgNazev
  ICZamestnavatel    = hzupnOrgIC
  variabilniSymbol   = hzupnOrgVS
potvrzeniZamestnavatele
  navratDoPrace             = hzupnNavrat :flag
  duvodNavratDoPrace        = hzupnNavratNeDuvod
  datumNavratDoPrace        = hzupnNavratDatum
  pocetOdpracHodinPoslDenPD = hzupnNavratOdprHod
  pracovniDobaPoslDenPD     = hzupnNavratSmenaHod
praceVeDnech
  +WorkDays
)";

constexpr CheckedField kEndFields[] = {
    {"hzupnCisRozhod", "Číslo rozhodnutí o DPN", "", "1"},
    {"hzupnKodOSSZ", "Kód OSSZ", "", "1"},
    {"hzupnPrijmeni", "Příjmení", "", "1"},
    {"hzupnJmeno", "Jméno", "", "1"},
    {"hzupnRodCislo", "Rodné číslo", "", "1"},
    {"hzupnOrgVS", "Zaměstnavatel - VS", "", "1"},
    {"hzupnOrgIC", "IČO", "", "1"},
    {"hzupnOrgNazev", "Zaměstnavatel - název", "", "1"},
};

// Who left on the last day of his incapacity, or before, doesn't come back. The day of the return is for the clerk to say.
constexpr char kBuildEnds[] =
    R"(INSERT INTO sszHZUPN (hzupn_kdoId, hzupn_kdaId, hzupn_obdId, hzupn_vpnCisDokl, hzupnDtVyhotoveni, hzupnCisRozhod, hzupnKodOSSZ,
  hzupnNazevOSSZ, hzupnOrgNazev, hzupnOrgIC, hzupnOrgVS, hzupnPrijmeni, hzupnJmeno, hzupnRodCislo, hzupnDtNarozeni, hzupnTitul, hzupnNavrat,
  hzupnNavratOdprHod, hzupnNavratSmenaHod)
SELECT vpn_kdoId, vpn_kdaId, vpn_obdId, vpnCisDokl, GETDATE(), REPLACE(vpnCisRozhod, ' ', ''), @office, @officeName, @name, @number, @symbol,
  kdoPrijmeni, kdoJmeno, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo), kdoDatNar,
  NULLIF(LTRIM(RTRIM(ISNULL(kdoTitul, '')+' '+ISNULL(kdoTitulZa, ''))), ''), CASE WHEN vpnNemocDo>=kdaDatKonPV THEN 0 ELSE 1 END,
  CASE WHEN vpnNemocDo>=kdaDatKonPV THEN NULL ELSE ISNULL(vpnCSSZHodPoslDen, 0) END,
  CASE WHEN vpnNemocDo>=kdaDatKonPV THEN NULL ELSE ISNULL(vpnCSSZPDPoslDen, 0) END
FROM vpnDavkyNP INNER JOIN zkdaPracPom ON kdaId=vpn_kdaId AND kda_obdId=vpn_obdId
  INNER JOIN zkdOsoba ON kdoId=vpn_kdoId AND kdo_obdId=vpn_obdId
WHERE vpnId IN (%1) ORDER BY kdoInternalName, vpnId)";

}

BuiltFilings BuildIncapacityEnds(const QStringList& benefits)
{
    return BuildForBenefits(LookupFilingType("HZUPN"), benefits, [](const QString& rows) {
        const Organisation& employer = ShdGlob().Employer();
        GetDB().Run(QString(kBuildEnds).arg(rows),
            {{"office", employer.orgOSSZKod}, {"officeName", employer.orgOSSZNazev}, {"name", employer.orgNazev},
                {"number", employer.orgICO}, {"symbol", employer.orgVariabilni}});
    });
}

void WriteHzupnBody(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable table(kEndOfIncapacity);
    const XmlText::Element root(xml, "PodaniHZUPN", {{"xmlns", SchemaName("nem/HZUPN20")}, {"version", "2020.0"}});
    while (records.Next()) {
        const XmlText::Element form(xml, "FormularHZUPN", {{"poradoveCislo", QString::number(records.Number())}});
        const auto text = [&](const QString& column, const QString& form) {
            return form == "flag" ? QString(records[column].ToBool() ? "A" : "N") : records.Text(column, form);
        };
        const auto writeDays = [&] {
            for (const auto& [from, to] :
                ReadDayRanges({.kdaId = int(records["hzupn_kdaId"].ToInt()), .document = int(records["hzupn_vpnCisDokl"].ToInt())})) {
                const XmlText::Element interval(xml, "interval");
                xml.Add("pracovalOd", from.toString(Qt::ISODate));
                xml.Add("pracovalDo", to.toString(Qt::ISODate));
            }
        };
        table.Write(xml, text, {}, {{"WorkDays", writeDays}});
    }
}

void CheckIncapacityEnd(const RecordValues& record, FilingFindings& findings)
{
    findings.Check(kEndFields, 0, record);
    const Variant returned = record("hzupnNavrat");
    const double worked = record("hzupnNavratOdprHod").ToDouble(), shift = record("hzupnNavratSmenaHod").ToDouble();
    if (returned.IsNull())
        findings.Add(QStringLiteral("Není uvedeno, zda zaměstnanec začal či nezačal pracovat"));
    else if (!returned.ToBool()) {
        if (record("hzupnNavratNeDuvod").ToText().trimmed().isEmpty())
            findings.Add(QStringLiteral("Není uvedeno důvod nenastoupení do práce"));
    } else if (record("hzupnNavratDatum").IsNull())
        findings.Add(QStringLiteral("Není uvedeno datum návratu do práce"));
    else if (worked == 0 && shift != 0)
        findings.Add(QStringLiteral("Není uveden počet odpracovaných hodin v posledním dnu PN"));
    else if (worked != 0 && shift == 0)
        findings.Add(QStringLiteral("Není uvedena délka směny podle rozvržení PD"));
}
