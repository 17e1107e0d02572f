/*
 * Makes the notices by which an employer signs employees on and off at the social security office,
 * and turns them into ONZ XML. BuildRegistrations reads the chosen employments, NewRegistration
 * copies their data, and WorkOutRegistrations adds addresses, pensions and, once an action is set,
 * what the labour office is told; the records are then stored and checked. The action in sszAkce
 * steers the rest: which fields are needed, whether an end date stays and whether the labour
 * office's part is filled, checked and written.
 */
#include "efiling/documents/registrations.h"
#include "base/texts.h"
#include "core/db.h"
#include "core/query_rows.h"
#include "efiling/attachments.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "efiling/submission.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/unemployment.h"
#include "payroll/registers/visible_people.h"

namespace {

// In the form "5" a text's first letters: the office has no room for more of a post office.
constexpr char kRegistration[] = R"(
client
  @bno = sszRodCislo
  name?
    @sur = sszPrijmeni
    @ona = sszPrijmeniDalsi
    @fir = sszJmeno
    @tit = sszTitul
  birth?
    @dat = sszDatNar
    @nam = sszRodJmeno
    @cit = sszRodMisto
  stat?
    @mal = sszPohlavi
    @cnt = sszStObcan
  adr?
    @str = sszAdrUlice
    @num = sszAdrCislo
    @cit = sszAdrMisto
    @pnu = sszAdrPsc :PSC
    @pos = sszAdrPosta :5
    @cnt = sszAdrStat
  fdr?
    @str = sszAdrUliceCR
    @num = sszAdrCisloCR
    @cit = sszAdrMistoCR
    @pnu = sszAdrPscCR :PSC
    @pos = sszAdrPostaCR :5
  cdr?
    @str = sszAdrUliceK
    @num = sszAdrCisloK
    @cit = sszAdrMistoK
    @pnu = sszAdrPscK :PSC
    @pos = sszAdrPostaK :5
    @cnt = sszAdrStatK
comp?
  @vs  = sszOrgVS
  @nvs = sszNovyVS
  @id  = sszOrgIC
  @nam = sszOrgNazev
job?
  @fro = sszDatVznikPoj
  @to  = sszDatKonPV
  @rel = sszDruhCinn
  @per = sszMistoCinn
  @sme = sszZMR
forin?
  @nam = sszCiziPojNazev
  @str = sszCiziPojAdrUlice
  @num = sszCiziPojAdrCislo
  @pnu = sszCiziPojAdrPsc
  @cit = sszCiziPojAdrMisto
  @cnt = sszCiziPojAdrStat
  @id  = sszCiziPojCisPoj
  @cur = sszCiziPojSpecif
pens?
  @typ = sszDuchDruh
  @tak = sszDuchDat
insh?
  @cnr = sszJinePojKodZP
inso?
  @nam = sszJinePojNazevA
+UnemploymentInfo
+Attachments
)";

// Ten digits, one for each action from 1 to 10, of which CheckRegistration takes the one at action
// - 1. 1 asks for the field, 0 does not, and 2 leaves it to the condition there. So sszNovyVS,
// with its 1 in sixth place, is needed for action 6 alone, and sszDatKonPV for action 2 alone. A
// further field with a 2 needs its own case in that condition, or it falls to the rule for foreign
// insurance.
constexpr CheckedField kRegistrationFields[] = {
    {"sszOkres", "Kód okresu", "N", "1111111111"},
    {"sszAkce", "Typ akce", "N", "1111111111"},
    {"sszDtAkce", "Datum vyhotovení", "", "1111111111"},
    {"sszOpravaDne", "Datum opravy/změny", "", "0010110011"},
    {"sszRodCislo", "Rodné číslo", "N", "2111111111"},
    {"sszPrijmeni", "Příjmení", "AZM", "1111111111"},
    {"sszPrijmeniDalsi", "Další příjmení", "AZM", "0000000000"},
    {"sszJmeno", "Jméno", "AZM", "1111111111"},
    {"sszTitul", "Titul", "AZM", "0000000000"},
    {"sszDatNar", "Datum narození", "", "1111111111"},
    {"sszRodJmeno", "Rodné příjmení", "AZM", "1111111111"},
    {"sszRodMisto", "Místo narození", "ANZPLM", "1000000000"},
    {"sszPohlavi", "Pohlaví", "AN", "1000000000"},
    {"sszStObcan", "Státní občanství", "A", "1000000000"},
    {"sszAdrUlice", "Trvalý pobyt - ulice", "ANZPLM", "0000000000"},
    {"sszAdrCislo", "Trvalý pobyt - č.p.", "ANZPL", "1000000000"},
    {"sszAdrPsc", "Trvalý pobyt - PSČ", "ANZPLM", "1000000000"},
    {"sszAdrMisto", "Trvalý pobyt - obec", "ANZPM", "1000000000"},
    {"sszAdrPosta", "Trvalý pobyt - pošta", "AN", "1000000000"},
    {"sszAdrStat", "Trvalý pobyt - stát", "A", "1000000000"},
    {"sszAdrUliceCR", "Pobyt v ČR - ulice", "ANZPLM", "0000000000"},
    {"sszAdrCisloCR", "Pobyt v ČR - č.p.", "ANZPL", "0000000000"},
    {"sszAdrPscCR", "Pobyt v ČR - PSČ", "NM", "0000000000"},
    {"sszAdrMistoCR", "Pobyt v ČR - obec", "ANZPM", "0000000000"},
    {"sszAdrPostaCR", "Pobyt v ČR - pošta", "AN", "0000000000"},
    {"sszAdrUliceK", "Kontaktní adresa - ulice", "ANZPLM", "0000000000"},
    {"sszAdrCisloK", "Kontaktní adresa - č.p.", "ANZPL", "0000000000"},
    {"sszAdrPscK", "Kontaktní adresa - PSČ", "ANZPLM", "0000000000"},
    {"sszAdrMistoK", "Kontaktní adresa - obec", "ANZPM", "0000000000"},
    {"sszAdrStatK", "Kontaktní adresa - stát", "A", "0000000000"},
    {"sszAdrPostaK", "Kontaktní adresa - pošta", "AN", "0000000000"},
    {"sszOrgVS", "Zaměstnavatel - VS", "N", "1111111111"},
    {"sszNovyVS", "Zaměstnavatel - nový VS", "N", "0000010000"},
    {"sszOrgIC", "Zaměstnavatel - IČO", "ANZPL", "0000000000"},
    {"sszOrgNazev", "Zaměstnavatel - název", "", "1111111111"},
    {"sszDatVznikPoj", "Datum vstupu do zaměstnání", "", "1111111111"},
    {"sszDatKonPV", "Datum ukončení zaměstnání", "", "0100000000"},
    {"sszDruhCinn", "Druh činnosti", "AN", "1111111111"},
    {"sszMistoCinn", "Místo činnosti", "A", "1000000000"},
    {"sszZMR", "Zaměstnání malého rozsahu", "", "1000000000"},
    {"sszCiziPojSpecif", "Cizozemské pojištění - specifikace", "A", "2000000011"},
    {"sszCiziPojNazev", "Cizozemské pojištění - název", "", "0000000011"},
    {"sszCiziPojAdrUlice", "Cizozemské pojištění - ulice", "ANZPLM", "0000000000"},
    {"sszCiziPojAdrCislo", "Cizozemské pojištění - č.p.", "ANZPL", "0000000000"},
    {"sszCiziPojAdrPsc", "Cizozemské pojištění - post code", "ANZPLM", "0000000000"},
    {"sszCiziPojAdrMisto", "Cizozemské pojištění - obec", "ANZPM", "0000000000"},
    {"sszCiziPojAdrStat", "Cizozemské pojištění - stát", "A", "2222222211"},
    {"sszCiziPojCisPoj", "Cizozemské pojištění - číslo", "ANZPL", "0000000001"},
    {"sszDuchDruh", "Druh důchodu", "AN", "2222222222"},
    {"sszDuchDat", "Datum přiznání důchodu", "", "2222222222"},
    {"sszJinePojKodZP", "Kód zdravotní pojišťovny", "N", "0000000000"},
    {"sszJinePojNazevM", "Název předchozího orgánu NP", "", "0000000000"},
    {"sszJinePojNazevA", "Název současného orgánu NP", "", "0000000000"},
};

QString InsuredPeriod(int number, const char* end) { return QStringLiteral("sszNezamDuchPoj%1%2").arg(number).arg(end); }

bool IsCorrection(const RecordValues& record) { return record("sszAkce").ToInt() == int(RegistrationAction::Correction); }

// Without an end date a correction has no part for the labour office. FillUnemploymentInfo,
// WriteRegistrations and CheckRegistration all ask here, so what is filled, written and checked
// stays in step.
bool TellsLabourOffice(const RecordValues& record)
{
    return record("sszAkce").ToInt() == int(RegistrationAction::End) || (IsCorrection(record) && !record("sszDatKonPV").IsNull());
}

// What the register says

struct Pension {
    QString kind;
    Variant since;
};

// Gives a person at most one pension, out of those valid today: rows come newest start first,
// higher kdcId first on the same day, and try_emplace keeps the first. Someone without a pension
// is missing from the map. people goes into IN (), so it must name at least one key.
std::map<int, Pension> ReadPensions(const QString& people)
{
    // Different codes can give one kind: 12 and 43 both give 2. Codes 31, 32 and 33 pass the query
    // but are not listed, so they give their cisKod.
    constexpr std::pair<int, const char*> kKinds[] = {
        {13, "1"}, {12, "2"}, {43, "2"}, {11, "3"}, {41, "8"}, {42, "8"}}; // others: their code
    std::map<int, Pension> pensions;
    QueryRows rows(
        "SELECT kdc_kdoId, kdcDatumOd, cisNumKod, cisKod FROM kdcKdZmeny INNER JOIN cisCisel ON cisId=kdc_cisId WHERE cis_tcId=200 "
        "AND cisNumKod IN (11,12,13,31,32,33,41,42,43) AND @today BETWEEN dbo.acfGetNull2Date(kdcDatumOd, 0) AND "
        "dbo.acfGetNull2Date(kdcDatumDo, 1) AND kdc_kdoId IN ("
            + people + ") ORDER BY kdcDatumOd DESC, kdcId DESC",
        {{"today", GetDB().GetServerDay()}});
    while (rows.Next()) {
        const int code = rows.Int("cisNumKod");
        const auto known = std::ranges::find(kKinds, code, &std::pair<int, const char*>::first);
        pensions.try_emplace(
            rows.Int("kdc_kdoId"), known == std::end(kKinds) ? rows.Text("cisKod") : QString(known->second), rows["kdcDatumOd"]);
    }
    return pensions;
}

// place is the end of the column names: nothing for the permanent address, CR for the stay, K for
// letters.
void PutAddress(NewFiling& record, QueryRows& address, const QString& place)
{
    const QString town = address.Text("adrMisto"), part = address.Text("adrCast"), street = address.Text("adrUlice");
    // An address without a street gets the town as its street, and a part of town is joined to the
    // town, as in "Brno - Židenice". The post office loses its spaces, so that none takes up one
    // of the five characters left by the form "5": "Praha 10" becomes "Praha10" and is written as
    // "Praha".
    const std::pair<const char*, QString> texts[] = {{"Ulice", street.isEmpty() ? town : street}, {"Cislo", address.Text("adrCislo")},
        {"Psc", address.Text("adr_pscKod")}, {"Misto", part.isEmpty() ? town : town + " - " + part},
        {"Posta", address.Text("pscPosta").remove(' ')}, {"Stat", address.Text("Stat")}};
    // Empty texts are stored as null instead of being skipped. The stay has no column for the
    // state, and AddAddresses gives it only addresses in CZ.
    for (const auto& [column, text] : texts) // an earlier address leaves nothing behind
        if (!(place == "CR" && QLatin1StringView(column) == "Stat"))
            record["sszAdr" + QString(column) + place] = text.isEmpty() ? Variant() : Variant(text);
}

// Permanent, for letters, and where foreigners stay: each is the first one that suits.
void AddAddresses(const RecordsOfPeople& records)
{
    // A person's default address comes first and contact ones next, with adrId settling ties. The
    // loop depends on this: whether the permanent address is in CZ must be known before another
    // one can count as the stay.
    QueryRows rows("SELECT A.*, ISNULL(NULLIF(adr_czemKod, ''), 'CZ') AS Stat, COUNT(*) OVER (PARTITION BY sub_kdoId) AS Pocet FROM "
                   "acvAdresy A WHERE ISNULL(adrVlastnik, 0)=0 AND sub_kdoId IN ("
        + KeysOf(records) + ") ORDER BY sub_kdoId, ISNULL(adrDefault, 0) DESC, ISNULL(adrKontakt, 0) DESC, adrId");
    int person = 0;
    bool hasPermanent = false, hasStay = false, hasContact = false;
    while (rows.Next()) {
        if (std::exchange(person, rows.Int("sub_kdoId")) != rows.Int("sub_kdoId")) hasPermanent = hasStay = hasContact = false;
        // Someone with several employments has several records here, and all get the address. The
        // result goes straight into the flag.
        const auto put = [&](const char* place) {
            for (NewFiling* record : records.at(person)) PutAddress(*record, rows, place);
            return true;
        };
        const bool isHere = rows.Text("Stat") == "CZ";
        // A default address in CZ also settles the stay, so CR is filled only when the default one
        // is abroad or missing. With a default in DE and a contact address in CZ, the first fills
        // the permanent columns and the second both CR and K.
        if (!hasPermanent && rows.Bool("adrDefault")) {
            hasPermanent = put("");
            hasStay = hasStay || isHere;
        } else if (!hasStay && isHere) {
            hasStay = put("CR");
        }
        // Not an else, as one address may serve twice. A person's only address is not repeated for
        // letters.
        if (!hasContact && rows.Int("Pocet") > 1 && rows.Bool("adrKontakt")) hasContact = put("K");
    }
}

// Sets no sszAkce, so WorkOutRegistrations passes over the labour office's part of such a record
// until an action is there.
NewFiling NewRegistration(QueryRows& row)
{
    const Organisation& employer = ShdGlob().Employer();
    NewFiling record{{"sszTyp", "PO"}, {"sszVerze", kRegistrationVersion}, {"ssz_obdId", ShdGlob().CurrentPeriod().obdId},
        {"sszDtAkce", GetDB().GetServerDay()}, {"sszOkres", employer.orgOSSZKod}, {"sszOkresNazev", employer.orgOSSZNazev},
        {"sszOrgVS", employer.orgVariabilni}, {"sszOrgIC", employer.orgICO}, {"sszOrgNazev", employer.orgNazev}, {"sszMistoCinn", "CZ"}};
    // Pairs a column of the record with an alias in the SELECT of BuildRegistrations; a new pair
    // needs both. Empty source values are left unset.
    constexpr std::pair<const char*, const char*> kTakenOver[] = {{"ssz_kdoId", "kdoId"}, {"ssz_kdaId", "kdaId"},
        {"sszRodCislo", "CisloPojSZ"}, {"sszPrijmeni", "kdoPrijmeni"}, {"sszPrijmeniDalsi", "kdoPrijmeniDalsi"}, {"sszJmeno", "kdoJmeno"},
        {"sszTitul", "Titul"}, {"sszDatNar", "kdoDatNar"}, {"sszRodJmeno", "kdoRodJmeno"}, {"sszRodMisto", "kdoRodMisto"},
        {"sszPohlavi", "Pohlavi"}, {"sszStObcan", "Obcan"}, {"sszDatVzPV", "kdaDatVZPV"}, {"sszDatVznikPoj", "kdaDatVznikPoj"},
        {"sszDruhCinn", "KodDruhCinn"}, {"sszZMR", "kdaZMR"}, {"sszCiziPojCisPoj", "kdoCisloCiziPoj"}, {"sszJinePojKodZP", "KodZP"}};
    for (const auto& [column, source] : kTakenOver)
        if (!row[source].IsEmpty()) record[column] = row[source];
    return record;
}

void WriteUnemployment(XmlText& xml, const FilingRecords& records)
{
    // A reason for not telling replaces all else: the element then has rsn alone.
    const QString reason = records.Text("sszNezamProcNe");
    if (!reason.isEmpty()) return xml.Add("unemplcomp", {}, {{"rsn", reason}});
    const QString activity = records.Text("sszDruhCinn").left(1);
    // The first letter of the activity decides, and M to S are not employees. An empty code needs
    // its own test, since contains() finds an empty text in any text and would make it a
    // non-employee.
    const bool isEmployee = activity.isEmpty() || !QStringLiteral("MNOPQRS").contains(activity);
    const auto positive = [&](const char* column) { return records[column].ToDouble() > 0 ? records.Text(column) : QString(); };
    XmlText::Attributes attributes;
    if (isEmployee) attributes.emplace_back("typeempl", records.Text("sszNezamDruhZam"));
    if (records["sszNezamOdstupneAno"].ToBool()) {
        attributes.emplace_back("belong", "A");
        attributes.emplace_back("mltincomeZPA", positive("sszNezamOdstupne1"));
        attributes.emplace_back("mltincomeZPB", positive("sszNezamOdstupne2"));
        attributes.emplace_back("fullpay", records["sszNezamOdstupneVse"].ToBool() ? "A" : "N");
    } else {
        attributes.emplace_back("belong", "N");
    }
    // Rounded to whole numbers with halves away from zero: 30250.5 is written as 30251. Unknown
    // earnings leave the attribute out.
    if (const Variant& earned = records["sszNezamPrumMesC"]; !earned.IsNull())
        attributes.emplace_back("avgmonear", QString::number(qRound64(earned.ToDouble())));
    constexpr char kOtherReason[] = "15";
    if (isEmployee) attributes.emplace_back("rsnterempl", VarNvl(records["sszNezamDuvodRPV"], kOtherReason).ToText());
    const XmlText::Element info(xml, "unemplcomp", attributes);
    for (int i = 1; i <= kToldTimes; ++i) {
        const QString from = records.Text(InsuredPeriod(i, "Od")), to = records.Text(InsuredPeriod(i, "Do"));
        if (!from.isEmpty() || !to.isEmpty()) xml.Add("pensionperiod", {}, {{"fro", from}, {"to", to}});
    }
}

}

// Building

QString RegistrableEmploymentsSQL()
{
    // Prihlaska and Odhlaska are the highest eipHodnD1 among accepted records of actions 1 and 4,
    // or 2 and 6; employments without any stay in the list with nulls. The visibility condition
    // comes right after a finished comparison, so its text has to bring its own AND.
    return QStringLiteral(R"(SELECT kdaId, kdaCisPrac, kdoInternalName, hsCislo, hsNazev, ISNULL(kdaDatVznikPoj, kdaDatVZPV) AS DatVznik,
  kdaDatKonPV, DC.cisKod AS KodDruhCinn, DC.cisPopis AS DruhCinn, Prihlaska, Odhlaska
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId INNER JOIN cisCisel SZ ON SZ.cisId=kdoZvSoz_cisId AND SZ.cisNumKod BETWEEN 1 AND 8
  LEFT JOIN cisCisel DC ON DC.cisId=kdaDruhCinSoz_cisId LEFT JOIN cisStred ON hsId=kdaHs_hsId
  LEFT JOIN (SELECT ssz_kdaId, MAX(CASE WHEN sszAkce IN (1, 4) THEN eipHodnD1 END) AS Prihlaska,
    MAX(CASE WHEN sszAkce IN (2, 6) THEN eipHodnD1 END) AS Odhlaska
    FROM sszPrihlOdhl INNER JOIN eiParams ON eipId=ssz_eipId WHERE eipHodnI5=%1 GROUP BY ssz_kdaId) A ON ssz_kdaId=kdaId
WHERE kdaArchiv=0 AND kdoArchiv=0 AND ISNULL(kdaBezPPV, 0)=0%2 ORDER BY kdoInternalName, kdaId)")
        .arg(filing::kAccepted)
        .arg(VisibleEmploymentsCondition());
}

std::vector<int> BuildRegistrations(const QStringList& employments)
{
    const FilingType& type = LookupFilingType("ONZ");
    std::vector<int> made;
    GetDB().RunInTransaction([&] {
        std::vector<NewFiling> records;
        QueryRows rows(
            R"(SELECT kdaId, kdoId, kdoPrijmeni, kdoPrijmeniDalsi, kdoJmeno, RTRIM(LTRIM(ISNULL(kdoTitul, '')+' '+ISNULL(kdoTitulZa, '')))
    AS Titul, kdoDatNar, kdoRodJmeno, kdoRodMisto, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo) AS CisloPojSZ,
    CASE kdoPohlavi WHEN 'M' THEN 'M' WHEN 'F' THEN 'Ž' ELSE '0' END AS Pohlavi, ISNULL(NULLIF(kdo_czemKod, ''), 'CZ') AS Obcan, kdaDatVZPV,
    kdaDatVznikPoj, DC.cisKod AS KodDruhCinn, ISNULL(kdaZMR, 0) AS kdaZMR, kdoCisloCiziPoj,
    CASE WHEN kdoCisloZP_subId IS NULL AND ZP.cisNumKod=9 THEN '999' ELSE subPojKod END AS KodZP
  FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisCisel DC ON DC.cisId=kdaDruhCinSoz_cisId
    LEFT JOIN cisCisel ZP ON ZP.cisId=kdoZvVzp_cisId LEFT JOIN cisSubject ON subId=kdoCisloZP_subId
  WHERE kdaId IN ()"
            + employments.join(',') + ")" + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaId");
        while (rows.Next()) records.push_back(NewRegistration(rows));
        // The query can leave out chosen employments, such as hidden ones, so the number read is
        // held against the choice before anything is stored.
        RequireAllChosen(qint64(records.size()), employments);
        WorkOutRegistrations(records);
        made = AddFilings(type, records);
        CheckFilings(type, made);
        return true;
    });
    return made;
}

// people holds pointers into records, so the vector must not grow, shrink or be sorted while they
// are in use. All records of one person share addresses and pension.
void WorkOutRegistrations(std::vector<NewFiling>& records)
{
    const RecordsOfPeople people = ByPerson(LookupFilingType("ONZ"), records);
    AddAddresses(people);
    for (const auto& [person, pension] : ReadPensions(KeysOf(people)))
        for (NewFiling* const record : people.at(person)) record->insert({{"sszDuchDruh", pension.kind}, {"sszDuchDat", pension.since}});
    for (NewFiling& record : records)
        if (record.contains("sszAkce"))
            FillUnemploymentInfo([&](const char* column) { return record[column]; },
                [&](const char* column, const Variant& value) { record[column] = value; });
}

// Takes the description valid in the month of day, as one code may have several over time. An
// unknown code gives a visible text instead of an error.
QString DescribeActivity(const Variant& code, const Variant& day)
{
    const Variant text = GetDB().Value(
        "SELECT TOP 1 cisPopis FROM cisCisel WHERE cis_tcId=431 AND cisKod=@code AND @period BETWEEN cisObdobiOd AND cisObdobiDo",
        {{"code", code}, {"period", DateToObdobi(day)}});
    return text.IsEmpty() ? QStringLiteral("!!! POPIS NENALEZEN !!!") : text.ToText();
}

// Keeps the end date in line with the action: those numbered above a correction lose it, and an
// end without one takes it from the employment. A date already there is kept for an end, and for a
// correction and the remaining actions nothing changes.
void ChangeAction(const RecordValues& record, const SetRecordValue& set)
{
    const qint64 action = record("sszAkce").ToInt();
    if (action > int(RegistrationAction::Correction))
        set("sszDatKonPV", {});
    else if (action == int(RegistrationAction::End) && record("sszDatKonPV").IsNull())
        set("sszDatKonPV", GetDB().Value("SELECT kdaDatKonPV FROM kdaPracPom WHERE kdaId=@id", {{"id", record("ssz_kdaId")}}));
}

// Can be run again on the same record: earnings and months of severance are filled only where
// nothing stands, while the insured times are cleared and read anew.
void FillUnemploymentInfo(const RecordValues& record, const SetRecordValue& set)
{
    const auto setPeriod = [&](int number, const Variant& from, const Variant& to) {
        set(InsuredPeriod(number, "Od").toLatin1(), from);
        set(InsuredPeriod(number, "Do").toLatin1(), to);
    };
    for (int i = 1; i <= kToldTimes; ++i) setPeriod(i, {}, {});
    // With nothing to tell the labour office, or a reason for not telling it, the whole part is
    // emptied; sszNezamProcNe itself stays.
    if (!TellsLabourOffice(record) || !record("sszNezamProcNe").IsNull()) {
        for (const char* column : {"sszNezamDruhZam", "sszNezamDuvodRPV", "sszNezamPrumMesC", "sszNezamOdstupneAno", "sszNezamOdstupneVse",
                 "sszNezamOdstupne1", "sszNezamOdstupne2"})
            set(column, {});
        return;
    }
    constexpr int kEmployed = 1, kLongNotice = 12;
    set("sszNezamDruhZam", kEmployed);
    // What follows depends on the day of the end, so an end still without a date gets no more than
    // the kind of employment.
    if (record("sszDatKonPV").IsNull()) return;
    const QDate end = record("sszDatKonPV").ToDate();
    if (record("sszNezamPrumMesC").IsNull()) set("sszNezamPrumMesC", ReadNetEarnings(record("ssz_kdaId"), end));
    // An aggregate without GROUP BY answers exactly one row, so Next() needs no test. MAX keeps
    // the months from adding up over several lines, while the money is summed.
    QueryRows severance("SELECT MAX(vpaHod) AS Mesicu, SUM(vpaPen) AS Pen FROM vpaVyplPaska WHERE vpa_kdaId=@id AND vpa_obdId=@month AND "
            + payroll::codes::kSeverance.In(),
        {{"id", record("ssz_kdaId")}, {"month", DateToObdobi(end)}});
    severance.Next();
    // 12 months go to sszNezamOdstupne2, any other number, say 3, to sszNezamOdstupne1. If either
    // is already filled, both stay as they are.
    if (const double months = severance.Number("Mesicu");
        months > 0 && record("sszNezamOdstupne1").IsNull() && record("sszNezamOdstupne2").IsNull())
        set(months == kLongNotice ? "sszNezamOdstupne2" : "sszNezamOdstupne1", months);
    if (severance.Number("Pen") > 0) set("sszNezamOdstupneAno", true);

    // Times beyond kToldTimes are dropped, as there are no columns for them; those kept are the
    // first that ReadInsuredTimes gives.
    int place = 0;
    for (const auto& [from, to] : ReadInsuredTimes(record("ssz_kdaId"), end))
        if (++place <= kToldTimes) setPeriod(place, from, to);
}

// Leaving

void WriteRegistrations(XmlText& xml, FilingRecords& records, const QString&)
{
    static const XmlTable table(kRegistration);
    const XmlText::Element root(xml, "ONZ", {{"version", "1.3"}, {"xmlns", SchemaName("ONZ2022")}});
    const QString today = GetDB().GetServerDay().Date().toString(Qt::ISODate);
    while (records.Next()) {
        if (records["sszVerze"].ToInt() != kRegistrationVersion) throw Error(QStringLiteral("Lze odesílat pouze verzi 22"));
        const RecordValues record = [&](const char* column) { return records[column]; };
        const qint64 action = records["sszAkce"].ToInt();
        // The day goes only with a change, a correction and the actions numbered above it; for
        // others it is left blank even if the record has one.
        const bool hasDay = action == int(RegistrationAction::Change) || action >= int(RegistrationAction::Correction);
        const XmlText::Element employee(xml, "employee",
            {{"sqnr", QString::number(records.Number())}, {"dep", records.Text("sszOkres")}, {"act", records.Text("sszAkce")},
                {"fro", hasDay ? records.Text("sszOpravaDne") : QString()}, {"dat", today}});
        const auto value = [&](const QString& column, const QString& form) {
            const QString text = records.Text(column, form);
            return form == "5" ? text.left(5) : text;
        };
        table.Write(xml, value, {},
            {{"UnemploymentInfo",
                 [&] {
                     if (TellsLabourOffice(record)) WriteUnemployment(xml, records);
                 }},
                {"Attachments", [&] { WriteAttachments(xml, records); }}});
    }
}

void CheckRegistration(const RecordValues& record, FilingFindings& findings)
{
    // Actions 4, 7 and 8 are refused although the table has digits for them, and so is 0. The test
    // also keeps action - 1 inside the ten digits.
    constexpr int kActions[] = {1, 2, 3, 5, 6, 9, 10};
    const int action = int(record("sszAkce").ToInt());
    if (std::ranges::find(kActions, action) == std::end(kActions)) return findings.Add(QStringLiteral("Není uveden typ akce"));
    const auto has = [&](const char* column) { return !record(column).ToText().trimmed().isEmpty(); };
    findings.takesAnyCharacter = true;
    // Decides the fields with digit 2. sszRodCislo is needed only for citizens of CZ,
    // sszCiziPojSpecif only for activity N, and a pension's kind and day call for each other. What
    // is left is sszCiziPojAdrStat, needed as soon as one of the other foreign insurance fields
    // listed here is filled.
    findings.Check(kRegistrationFields, action - 1, record, [&](const CheckedField& field, char) {
        const QLatin1StringView column(field.column);
        if (column == "sszRodCislo") return record("sszStObcan").ToText() == "CZ";
        if (column == "sszCiziPojSpecif") return record("sszDruhCinn").ToText() == "N";
        if (column == "sszDuchDruh") return has("sszDuchDat");
        if (column == "sszDuchDat") return has("sszDuchDruh");
        return std::ranges::any_of(std::initializer_list<const char*>{"sszCiziPojSpecif", "sszCiziPojNazev", "sszCiziPojAdrUlice",
                                       "sszCiziPojAdrCislo", "sszCiziPojAdrPsc", "sszCiziPojAdrMisto", "sszCiziPojCisPoj"},
            has);
    });
    // Such data would not be written, since TellsLabourOffice is false for a correction without an
    // end date.
    if (IsCorrection(record) && !has("sszDatKonPV") && (has("sszNezamProcNe") || has("sszNezamDruhZam")))
        findings.Add(QStringLiteral("Jsou uvedeny údaje pro ÚP a není uvedeno datum ukončení PPV"), {}, false);
    if (!TellsLabourOffice(record) || !record("sszNezamProcNe").IsNull()) return;
    // Gives the times as they stand in the record and does not read them anew, so changes made
    // after filling are checked too.
    const auto told = [&](int place) {
        return InsuredTime{record(InsuredPeriod(place, "Od").toLatin1()).ToDate(), record(InsuredPeriod(place, "Do").toLatin1()).ToDate()};
    };
    const QString lack = FindLackForSupport(record("ssz_kdaId"), record("sszDatKonPV"), record("sszNezamPrumMesC"), told);
    if (!lack.isEmpty()) findings.Add(lack);
}
