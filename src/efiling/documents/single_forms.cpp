/*
 * Builds the XML of single social security filings about employees out of the payroll database and
 * keeps the records from which refund requests are filed. A constant table describes each form:
 * its elements, the columns that fill them and what the user must have chosen. BuildFormXml checks
 * the request first, lets FormWriter gather the values into maps by column name, then writes the
 * form's table with them and stores the text. Column names are thus the contract between the SQL
 * queries and the tables. The last functions create kept requests and turn a selection of them
 * into one request for the same path.
 */
#include "efiling/documents/single_forms.h"
#include "base/system.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "efiling/filing.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/visible_people.h"

// Values come from the employer's row with its contact person, the employee's row, and the one that a form computes. Elements are written
// even when they are empty.

namespace {

// Inserted where a form says +Employer. Names on the right must be columns of ReadFormEmployer, or
// ValueIn throws while the form is being written.
constexpr char kFormEmployer[] = R"(
nazev!   = orgNazev
ic!      = orgICO
vs!      = orgVariabilni
ulice!   = adrUlice
cislo!   = adrCislo
obec!    = adrMisto
psc!     = adr_pscKod
stat!    = adr_czemKod
email!   = adrEmail
telefon! = adrTelefon
fax!     = adrFax
IDDS!    = adrIDDS
)";

// Inserted where a form says +Employee. The address columns have the prefix kdo because employer
// and employee share one map of values; under their own names the employee's address would replace
// the employer's.
constexpr char kFormEmployee[] = R"(
prijmeni! = kdoPrijmeni
jmeno!    = kdoJmeno
titul!    = kdoTitul
dat_nar!  = kdoDatNar :D
rc!       = kdoRodCislo
ulice!    = kdoUlice
cislo!    = kdoCislo
obec!     = kdoMisto
psc!      = kdoPsc
stat!     = kdoStat
)";

// A name after = is looked up in the writer's values, and a name after + is a block that
// FormWriter::Write supplies, so a new name needs its counterpart there. "place", "date" and
// "people" come from the writer's constructor, while "total" exists only for a form with several
// employees. The second text, the root, also identifies the form: FindSingleForm, ReadMonths and
// RequireComplete compare it, so changing it means changing them too.
constexpr SingleForm kSingleForms[] = {
    {"Hlášení o zaměstnání poživatele předčasného starobního důchodu", "HOZ_2021", "HOZ_2021", false, false, false, false, R"(
A
  +Employer
B
  +Employee
D
  datum! = date
)"},
    {"Hlášení pracovního úrazu pro uplatnění nároku z důchodového pojištění", "HPUUND", "HPUUND", false, false, false, false, R"(
A
  +Employer
B
  +Employee
  druh_zam! = pwpName
D
  v!   = place
  dne! = date
F
  datum! = date
)"},
    {"Potvrzení pro účely výplaty vyrovnávacího příspěvku v těhotenství a mateřství", "PVPTM", "PVPTM2014", true, false, false, false,
        R"(
@version = "2014.0"
pvptm
  @sqnr = "1"
  @for  = "pvptm"
  @dep  = orgOSSZKod
  client
    name
      @sur = kdoPrijmeni
      @fir = kdoJmeno
    birth
      @bno = kdoRodCislo
      @den = kdoDatNar :dmy
  prijem
    @kalendarniMesic     = obd_mesId
    @kalendarniRok       = obd_rokId
    @zapocitatelnyPrijem = vkpPenSOZ
    @zapocitatelneDny    = vkpKdProPrum
  comp
    @nam = orgNazev
    @ic  = orgICO
    @vs  = orgVariabilni
  dat
    @plac = place
    @dre  = date
)"},
    {"Potvrzení zaměstnavatele o úhrnu vyměřovacích základů, z nichž bylo sráženo pojistné na sociální zabezpečení", "PZOUVZ", "PZOUVZ",
        true, true, false, false, R"(
A
  ulice! = adrUlice
  cislo! = adrCislo
  obec!  = adrMisto
  psc!   = adr_pscKod
  stat!  = adr_czemKod
  nazev! = orgNazev
  ic!    = orgICO
  vs!    = orgVariabilni
B
  ulice!    = kdoUlice
  cislo!    = kdoCislo
  obec!     = kdoMisto
  psc!      = kdoPsc
  stat!     = kdoStat
  jmeno!    = kdoJmeno
  prijmeni! = kdoPrijmeni
  titul!    = kdoTitul
  dat_nar!  = kdoDatNar :D
  rc!       = kdoRodCislo
C
  rok_dosazeni!      = Rok
  kc_kalendarni_rok! = VymZaklad
D
  jmeno!    = KontaktJmeno
  prijmeni! = KontaktPrijmeni
  telefon!  = KontaktTelefon
  email!    = kdoJobEmail
E
  cas! = date
)"},
    {"Potvrzení zaměstnavatele při podání žádosti o důchod jeho zaměstnance", "PZZD", "PZZD", false, false, false, false, R"(
OSSZ! = orgOSSZKod
+FormKind
Zakladni_identifikace
  nazev!  = orgNazev
  ic!     = orgICO
  vs!     = orgVariabilni
  ulice!  = adrUlice
  c_domu! = adrCislo
  obec!   = adrMisto
  psc!    = adr_pscKod
  stat!   = adr_czemKod
  email!  = adrEmail
  tel!    = adrTelefon
  fax!    = adrFax
  idds!   = adrIDDS
A
  prijm!   = kdoPrijmeni
  jm!      = kdoJmeno
  tit!     = kdoTitul
  dat_nar! = kdoDatNar :D
  rc!      = kdoRodCislo
D
  dne! = date
)"},
    {"Žádost o úhradu poskytnuté náhrady mzdy při pracovním volnu souvisejícím s akcí pro děti a mládež", "ZOUPNM", "ZOUPNM", true, true,
        true, true, R"(
A
  nazev!  = orgNazev
  ic!     = orgICO
  vars!   = orgVariabilni
  ossz!   = orgOSSZKod
  ulice!  = adrUlice
  c_domu! = adrCislo
  obec!   = adrMisto
  psc!    = adr_pscKod
  stat!   = adr_czemKod
B
  @opak_b = people
  +People
C
  castka!    = total
  ucet!      = cucIBAN
  datum!     = date
  kde!       = place
  kprijmeni! = KontaktPrijmeniJmeno
  ktelefon!  = KontaktTelefon
  kemail!    = kdoJobEmail
)"},
    {"Žádost o určení použitelných právních předpisů pro zaměstnance", "podaniSzzvpp", "VPO/2023", false, false, false, false, R"(
@partialAccept = "A"
formularSzzosvcvpp
  zadostPodava = "Zamestnavatel"
  hlavicka
    kodOssz! = orgOSSZKod
  zadatel
    osobniUdaje
      prijmeni!   = kdoPrijmeni
      jmeno!      = kdoJmeno
      titul!      = kdoTitul
      rodneCislo! = kdoRodCislo
      statniPrislusnosti
        stat! = kdo_czemKod
      datumNarozeni! = kdoDatNar :D
      pohlavi!       = PohlaviMZ
    adresaBydliste
      ulice!        = kdoUlice
      cisloPopisne! = kdoCislo
      obec!         = kdoMisto
      psc!          = kdoPsc
      stat!         = kdoStat
  prohlaseniZadatele
    misto! = place
    dne!   = date
)"},
    {"Potvrzení zaměstnavatele o výši vyměřovacích základů zaměstnance pro účely vrácení přeplatku na pojistném z důvodu neuplatnění slevy "
     "na pojistném zaměstnance",
        "PZSL", "PZSL", true, true, false, false, R"(
A
  zamestnavatel! = orgNazev
  ico!           = orgICO
  vs!            = orgVariabilni
  ulice!         = adrUlice
  cislo!         = adrCislo
  obec!          = adrMisto
  psc!           = adr_pscKod
  stat!          = adr_czemKod
B
  prijmeni! = kdoPrijmeni
  jmeno!    = kdoJmeno
  titul!    = kdoTitul
  rc!       = kdoRodCislo
  dat_nar!  = kdoDatNar :D
  ulice!    = kdoUlice
  cislo!    = kdoCislo
  obec!     = kdoMisto
  psc!      = kdoPsc
  stat!     = kdoStat
C
  +Months
D
  prijmeni_jmeno! = KontaktPrijmeniJmeno
  dne!            = date
  telefon!        = KontaktTelefon
  email!          = kdoJobEmail
)"},
};

// Of a refund; only requests that are kept tell the days
constexpr char kRefundedEmployee[] = R"(
prijmeni! = kdoPrijmeni
jmeno!    = kdoJmeno
datnar!   = kdoDatNar :D
rc!       = kdoRodCislo
nahrada!  = vpaDny [record]
vyse!     = vpaPen
soczab!   = PojSoz
zdrav!    = PojVzp
sleva!    = Sleva
)";

// The names are those under which ReadMonths stores a month, matched with regard to case:
// vkdZaklSoz here, although the query's column is spelt vkdZaklSOZ.
constexpr char kDiscountMonth[] = R"(
rok!             = Rok
mesic!           = Mesic
sleva_uplatnena! = SlevaAnoNe
castka_v_kc!     = vkdZaklSoz
)";

using Values = std::map<QString, Variant>;

// Takes the first row as a map by column name. Without a row the columns are still there, with
// null values, so a form gets empty elements instead of the error for an unknown column. Callers
// that need a row must test for null themselves, as Take does with kdaId.
Values ReadRow(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    const SqlResult found = GetDB().Run(sql, parameters);
    const ResultSet& rows = found.sets.at(0);
    Values values;
    for (int i = 0; i < int(rows.columns.size()); ++i) values[rows.columns[size_t(i)].name] = rows.Rows() > 0 ? rows.At(0, i) : Variant();
    return values;
}

// The employer is the subject with the highest subId among those with sub_tsId 0, with its default
// address and account. The joins are outer ones, so a missing address, account or contact leaves
// nulls and not an empty result. A mobile number goes before a fixed line, and an empty text
// counts as missing.
Values ReadFormEmployer(int contact)
{
    // The contact's names get the prefix Kontakt so that the employee's, read later into the same
    // map, don't replace them. kdoJobEmail keeps its name because ReadFormEmployee doesn't select
    // it; adding it there would put the employee's address in place of the contact's. adrIDDS is
    // null but must stay, as tables name it.
    return ReadRow(
        R"(SELECT TOP 1 orgNazev, orgICO, orgOSSZKod, orgVariabilni, cucIBAN, adrUlice, adrCislo, adrMisto, adr_pscKod, adr_czemKod,
  adrEmail, adrFax, NULL AS adrIDDS, ISNULL(NULLIF(adrMobil, ''), adrTel) AS adrTelefon, kdoPrijmeni AS KontaktPrijmeni,
  kdoJmeno AS KontaktJmeno, kdoPrijmeni+' '+kdoJmeno AS KontaktPrijmeniJmeno, kdoJobEmail,
  ISNULL(NULLIF(kdoMobilePhone, ''), kdoJobPhone) AS KontaktTelefon
FROM sysOrganiz LEFT JOIN cisSubject ON subId=(SELECT MAX(subId) FROM cisSubject WHERE sub_tsId=0)
  LEFT JOIN cisAdresy ON adr_subId=subId AND adrDefault=1 LEFT JOIN cisUcet ON cuc_subId=subId AND cucDefault=1
  LEFT JOIN kdOsoba ON kdoId=@contact)",
        {{"contact", contact}});
}

// Records tell the birth number, forms the number by which the office knows the insured.
Values ReadFormEmployee(const QString& employment, bool isRecord)
{
    const char* const number = isRecord ? "kdoRodCislo" : "ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo)";
    // The visibility condition is part of the query, so an employment that the user may not see
    // looks like one that doesn't exist: kdaId is null and Take throws.
    return ReadRow(QStringLiteral(
                       R"(SELECT TOP 1 kdaId, kdoPrijmeni, kdoJmeno, kdoTitul,
  kdo_czemKod, kdoDatNar, %1 AS kdoRodCislo, CASE kdoPohlavi WHEN 'F' THEN 'Z' ELSE kdoPohlavi END AS PohlaviMZ, adrUlice AS kdoUlice,
  adrCislo AS kdoCislo, adrMisto AS kdoMisto, adr_pscKod AS kdoPsc, adr_czemKod AS kdoStat, pwpName
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN acvAdresy ON sub_kdoId=kdoId AND adrDefault=1
  LEFT JOIN pWorkPlace ON pwpId=kda_pwpId WHERE kdaId=@employment)")
                       .arg(number)
            + VisibleEmploymentsCondition(),
        {{"employment", employment}});
}

// What was paid for the code, and the premiums on it. The employer's premium was lower in months with a discount.
Values ReadRefund(const QString& employment, const FormRequest& request)
{
    enum { kSocialRate = 28, kHealthRate = 30, kDiscountRate = 103 }; // par_tpId
    constexpr char kRate[] = "(SELECT parValNum/100 FROM mzdParams WHERE parId=dbo.ParameterRow(%1, vpa_obdId)) AS %2";
    // The payments are summed by month before the rates are looked up, because rates and discount
    // belong to a month and may differ within the range. MaSlevu is 1 when the wage sheet of that
    // month has a discount code.
    QueryRows months(
        QStringLiteral("SELECT Pen, Dny, CASE WHEN EXISTS (SELECT * FROM vkdMzdList WHERE vkd_kdaId=@employment AND vkd_obdId=vpa_obdId "
                       "AND vkdSlevaSozKod>'') THEN 1 ELSE 0 END AS MaSlevu, ")
            + QString(kRate).arg(kSocialRate).arg("Soz") + ", " + QString(kRate).arg(kHealthRate).arg("Vzp") + ", "
            + QString(kRate).arg(kDiscountRate).arg("Sleva")
            + " FROM (SELECT vpa_obdId, SUM(vpaPen) AS Pen, SUM(vpaDny) AS Dny FROM vpaVyplPaska WHERE vpa_kdaId=@employment AND "
              "vpa_mdkodId=@code "
              "AND vpa_obdId BETWEEN @from AND @to GROUP BY vpa_obdId) P",
        {{"employment", employment}, {"code", request.code}, {"from", request.from}, {"to", request.to}});
    double paid = 0, days = 0, social = 0, health = 0;
    bool hasDiscount = false;
    while (months.Next()) {
        // The discount's rate is read for a month without a discount too, but counts as 0 there.
        // With made-up rates, 1000 paid at 0.25 gives a premium of 250, and 200 in a month with a
        // discount of 0.05.
        const double amount = months.Number("Pen"), discount = months.Bool("MaSlevu") ? months.Number("Sleva") : 0;
        paid += amount;
        days += months.Number("Dny");
        social += amount * (months.Number("Soz") - discount);
        health += amount * months.Number("Vzp");
        hasDiscount = hasDiscount || months.Bool("MaSlevu");
    }
    // Nothing was paid for the code: the same keys with nulls, since a missing key would make
    // ValueIn throw.
    if (months.Count() == 0) return {{"vpaDny", {}}, {"vpaPen", {}}, {"PojSoz", {}}, {"PojVzp", {}}, {"Sleva", {}}};
    // 245.01 becomes 246, while 245.004 is first rounded to 245.00 and stays 245. Without the
    // inner rounding, a tiny error of the floating-point sum would add a crown. It is applied once
    // to the sum of the months, not month by month.
    const auto upToCrowns = [](double amount) { return std::ceil(std::round(amount * 100) / 100); }; // not for a rest behind the hundredths
    // Sleva is 1 when at least one of the months had a discount, 2 when none had.
    return {
        {"vpaDny", days}, {"vpaPen", paid}, {"PojSoz", upToCrowns(social)}, {"PojVzp", upToCrowns(health)}, {"Sleva", hasDiscount ? 1 : 2}};
}

// The constructor does the reading, Write fills the XML, and Text returns it, so they are called
// in this order. The request is held by reference and must outlive the writer, because WriteEach
// still asks it when writing.
class FormWriter {
public:
    FormWriter(const SingleForm& form, const FormRequest& request)
        : request_(request)
        , values_(ReadFormEmployer(request.contact))
    {
        values_["place"] = request.place;
        // A day that isn't valid becomes null; otherwise the text is like 2024-03-05.
        values_["date"] = request.day.isValid() ? Variant(request.day.toString(Qt::ISODate)) : Variant();
        values_["people"] = int(request.employments.size());
        // A form for one person takes the first employment of the request, and front() needs a
        // list that isn't empty. BuildFormXml sees to that by calling RequireComplete before it
        // makes a writer.
        if (form.several) {
            ReadPeople();
        } else {
            Take(ReadFormEmployee(request.employments.front(), false));
            ReadMonths(form);
        }
    }
    void Write(const SingleForm& form)
    {
        // Built once, at the first call, since their texts are constants. The form's own table
        // differs from call to call and is built below.
        static const XmlTable employer(kFormEmployer), employee(kFormEmployee), refund(kRefundedEmployee), month(kDiscountMonth);
        // This form is looked up under one name and written under another: its root in the list is
        // podaniSzzvpp, the document's element podaniSzzosvcvpp.
        const QString root = qstrcmp(form.root, "podaniSzzvpp") == 0 ? QStringLiteral("podaniSzzosvcvpp") : QString(form.root);
        const XmlText::Element document(xml_, root, {{"xmlns", SchemaName(form.schema)}});
        // The names here answer the + lines of the forms. People and Months write what the
        // constructor has collected, so for a form that has read none they would write nothing.
        Insert(XmlTable(form.elements),
            {{"Employer", [&] { Insert(employer); }}, {"Employee", [&] { Insert(employee); }},
                {"People", [&] { WriteEach(people_, refund); }}, {"Months", [&] { WriteEach(months_, month); }},
                {"FormKind", [&] {
                     xml_.Add("typTiskopisu", "1", {{"sT1", "1"}, {"sT3", "0"}});
                 }}});
    }
    QByteArray Text() const { return xml_.Bytes(XmlText::Coding::Utf8); }

private:
    // Adds an employee's row to the common values and replaces columns of the same name, which is
    // why the employer is read first. A null kdaId means that no row was found.
    void Take(const Values& more)
    {
        if (more.at("kdaId").IsNull()) throw Error(QStringLiteral("Tabulka pracovních poměrů neobsahuje vybrané"));
        for (const auto& [column, value] : more) values_[column] = value;
    }
    // Reads the employees one after another through the common values, each replacing the one
    // before. Afterwards values_ still holds the last person, so the outer table of a form with
    // several people should name only the employer's and the common values.
    void ReadPeople()
    {
        double total = 0;
        for (const QString& employment : request_.employments) {
            Take(ReadFormEmployee(employment, request_.isRecord));
            Values person = ReadRefund(employment, request_);
            total += person["vpaPen"].ToDouble();
            // WriteEach looks only into the person's own row, so the name, birth date and number
            // must be copied before the next employee replaces them.
            for (const char* column : {"kdoPrijmeni", "kdoJmeno", "kdoDatNar", "kdoRodCislo"}) person[column] = values_[column];
            people_.push_back(person);
        }
        values_["total"] = total;
    }
    // Adds what a form computes from the chosen months. PVPTM takes the single month "from",
    // PZOUVZ a sum over the range, and PZSL a row for each month; for other forms nothing is read.
    void ReadMonths(const SingleForm& form)
    {
        const std::vector<SqlParameter> ofMonths{
            {"employment", request_.employments.front()}, {"from", request_.from}, {"to", request_.to}};
        const auto is = [&](const char* root) { return qstrcmp(form.root, root) == 0; };
        Values computed;
        if (is("PVPTM"))
            computed = ReadRow(
                "SELECT obd_mesId, obd_rokId, vkpPenSOZ, vkpKdProPrum FROM vkpPodklPrum INNER JOIN cisObdobi ON obdId=vkp_obdId WHERE "
                "vkp_kdaId=@employment AND vkp_obdId=@from",
                {ofMonths[0], ofMonths[1]});
        // Periods are numbers of year and month, so FLOOR(202403/100) gives 2024. MIN is enough
        // for the year because RequireComplete has refused a range over two years. When there are
        // no wage sheets the sum still returns one row, with nulls.
        if (is("PZOUVZ"))
            computed = ReadRow(
                "SELECT FLOOR(MIN(vkd_obdId)/100) AS Rok, SUM(vkdZaklSOZ) AS VymZaklad FROM vkdMzdList WHERE vkd_kdaId=@employment AND "
                "vkd_obdId BETWEEN @from AND @to",
                ofMonths);
        for (const auto& [column, value] : computed) values_[column] = value;
        if (!is("PZSL")) return;
        // A month counts as "Ano" when the employee's payslip has a line with the code of the
        // pensioners' discount. The order by period puts the months into the form by time.
        QueryRows rows("SELECT vkd_obdId, vkdZaklSOZ, CASE WHEN EXISTS (SELECT * FROM vpaVyplPaska WHERE vpa_kdaId=vkd_kdaId AND "
                       "vpa_obdId=vkd_obdId AND "
                       "vpa_mdkodId=@discount) THEN 'Ano' ELSE 'Ne' END AS SlevaAnoNe FROM vkdMzdList WHERE vkd_kdaId=@employment AND "
                       "vkd_obdId BETWEEN @from "
                       "AND @to ORDER BY vkd_obdId",
            {ofMonths[0], ofMonths[1], ofMonths[2], {"discount", payroll::codes::kPensionersDiscount}});
        // Period 202403 is split into the year "2024" and the month "03", with its leading zero.
        while (rows.Next())
            months_.push_back({{"Rok", rows.Text("vkd_obdId").left(4)}, {"Mesic", rows.Text("vkd_obdId").right(2)},
                {"SlevaAnoNe", rows["SlevaAnoNe"]}, {"vkdZaklSoz", rows["vkdZaklSOZ"]}});
    }
    // Tells a column that nobody has read, which is an error in a table or query, from one that is
    // null, which goes on to be formatted. The form "dmy" is handled here and writes a date
    // without leading zeros, like 5.3.2024.
    static QString ValueIn(const Values& values, const QString& column, const QString& form)
    {
        const auto known = values.find(column);
        if (known == values.end()) throw Error(QStringLiteral("Neznámý údaj %1").arg(column));
        const Variant& value = known->second;
        return form == "dmy" ? value.ToDate().toString("d.M.yyyy") : FormatFilingValue(value, form);
    }
    void Insert(const XmlTable& part, const XmlTable::Blocks& blocks = {})
    {
        part.Write(
            xml_, [this](const QString& column, const QString& form) { return ValueIn(values_, column, form); }, {}, blocks);
    }
    // Writes one element "opak" for each row, with values from that row alone and not from
    // values_. The word "record" is set for kept requests and lets through the lines marked
    // [record], such as the days in kRefundedEmployee.
    void WriteEach(const std::vector<Values>& rows, const XmlTable& part)
    {
        const XmlTable::Words words = XmlTable::AnyOf(request_.isRecord ? QStringList{"record"} : QStringList());
        for (const Values& row : rows) {
            const XmlText::Element element(xml_, "opak");
            part.Write(
                xml_, [&](const QString& column, const QString& form) { return ValueIn(row, column, form); }, words);
        }
    }

    const FormRequest& request_;
    Values values_;
    std::vector<Values> people_, months_;
    XmlText xml_;
};

}

std::span<const SingleForm> SingleForms() { return kSingleForms; }

// The returned reference points into the constant list, so callers may keep it. The comparison is
// exact, including case.
const SingleForm& FindSingleForm(const QString& root)
{
    const auto found = std::ranges::find_if(kSingleForms, [&](const SingleForm& form) { return root == QLatin1StringView(form.root); });
    if (found == std::end(kSingleForms)) throw Error(QStringLiteral("Neznámý typ podání \"%1\"").arg(root));
    return *found;
}

// Zero stands for a period or code that wasn't chosen. What a form doesn't ask for isn't checked,
// so a form without "to" ignores that value.
void RequireComplete(const SingleForm& form, const FormRequest& request)
{
    if (form.from && request.from == 0) throw Error(QStringLiteral("Není uvedeno období od"));
    if (form.to && request.to == 0) throw Error(QStringLiteral("Není uvedeno období do"));
    if (form.code && request.code == 0) throw Error(QStringLiteral("Není uvedena mzdová složka"));
    if (request.employments.isEmpty()) throw Error(QStringLiteral("Není vybrán žádný zaměstnanec"));
    if (form.to && request.to < request.from) throw Error(QStringLiteral("Období do je dřívější než období od"));
    // The form has room for one year, which ReadMonths takes from the earliest month. From 202312
    // to 202401 gives 2023 and 2024 and is refused, while 202301 to 202312 passes.
    if (qstrcmp(form.root, "PZOUVZ") == 0 && request.from / 100 != request.to / 100)
        throw Error(QStringLiteral("Potvrzení je za jeden kalendářní rok. Vyberte období jednoho roku."));
}

// The whole text is ready before the file is written, so an error in the checks, the reading or
// the table leaves the file untouched.
void BuildFormXml(const SingleForm& form, const FormRequest& request, const QString& file)
{
    RequireComplete(form, request);
    FormWriter writer(form, request);
    writer.Write(form);
    WriteFile(file, writer.Text());
}

// With onlyOfCamps, the condition keeps the codes whose mdkodId is 3190 to 3199. Otherwise the
// placeholder is replaced by nothing, so arg must be called in both cases.
QString CompensationCodesSQL(bool onlyOfCamps)
{
    return QStringLiteral("SELECT mdkodId, CONVERT(varchar(10), mdkodKod)+' '+mdkodNazev AS KodNazev FROM mdkodZVP WHERE mdkodKl_Zobraz=1 "
                          "AND mdkodKl_Ucto=0%1 "
                          "ORDER BY mdkodId")
        .arg(onlyOfCamps ? QStringLiteral(" AND FLOOR(mdkodId/10)=319") : QString());
}

// Requests that are kept

int CreateFilingRecords(const QString& type, const QStringList& employments)
{
    int first = 0;
    GetDB().RunInTransaction([&] {
        const qint64 before = GetDB().GetMaxInt("sszOstatniXML", "oepId");
        // The contact is filled in only when exactly one person is marked as a contact: HAVING
        // COUNT(*)=1 makes the subquery empty for none or for several, and the column stays null.
        const qint64 made =
            GetDB()
                .Run("INSERT INTO sszOstatniXML (oepTyp, oepDtVyhotoveni, oep_kdoId, oep_kdaId, oepKontakt_kdoId) SELECT @type, GETDATE(), "
                     "kdoId, kdaId, (SELECT MAX(kdoId) FROM kdOsoba WHERE kdoKontOsoba=1 HAVING COUNT(*)=1) FROM kdaPracPom INNER JOIN "
                     "kdOsoba ON kdoId=kda_kdoId WHERE kdaId IN ("
                        + employments.join(',') + ")" + VisibleEmploymentsCondition() + " ORDER BY kdoInternalName, kdaId",
                    {{"type", type}})
                .affected;
        // Employments that the visibility condition drops are skipped by the insert without an
        // error, so the number of rows made is compared with the choice while still inside the
        // transaction.
        RequireAllChosen(made, employments);
        // The highest id was noted before the insert, so the new records are those above it.
        first = int(GetDB().Value("SELECT MIN(oepId) FROM sszOstatniXML WHERE oepId>@before", {{"before", before}}).ToInt());
        return true;
    });
    return first;
}

// The focused record sets the contact, period and code; the selected ones supply the employments
// and must agree with it. The focused record's own employment is included only when it is among
// `records` too.
FormRequest CheckRefundRequests(const std::vector<int>& records, int current)
{
    if (records.empty()) throw Error(QStringLiteral("Není vybrán žádný záznam"));
    QueryRows focused("SELECT * FROM sszOstatniXML WHERE oepId=@current", {{"current", current}});
    if (!focused.Next()) throw Error(QStringLiteral("Není vybrán žádný záznam"));
    FormRequest request{.contact = focused.Int("oepKontakt_kdoId"), .day = GetDB().GetServerDay().Date(), .isRecord = true};
    request.from = request.to = focused.Int("oep_obdId");
    request.code = focused.Int("oep_mdkodId");
    QueryRows rows("SELECT oepTyp, oep_kdaId, oep_obdId, oep_mdkodId FROM sszOstatniXML WHERE oepId IN (" + KeyTexts(records).join(',')
        + ") ORDER BY oepId");
    while (rows.Next()) {
        if (rows.Text("oepTyp") != focused.Text("oepTyp")) throw Error(QStringLiteral("Jsou vybrány různé typy podání!"));
        // A record without a period passes, since it takes the focused one's: with 202407 focused,
        // 0 is accepted and 202408 refused. If the focused record has none, a selected one with a
        // period is refused here, and when none has any, RequireComplete throws below. The code is
        // treated alike.
        if (const int period = rows.Int("oep_obdId"); period > 0 && period != request.from)
            throw Error(QStringLiteral("Jsou vybrána různá období!"));
        if (const int code = rows.Int("oep_mdkodId"); code > 0 && code != request.code)
            throw Error(QStringLiteral("Jsou vybrány různé mzdové složky!"));
        // An employment is taken once even if several records name it, because ReadRefund already
        // sums its payments for the code and the month; a second entry would count them twice in
        // the total.
        if (const QString employment = rows.Text("oep_kdaId"); !request.employments.contains(employment))
            request.employments.append(employment);
    }
    RequireComplete(FindSingleForm("ZOUPNM"), request);
    return request;
}

void WriteRefundRequestFile(const std::vector<int>& records, int current, const QString& file)
{
    BuildFormXml(FindSingleForm("ZOUPNM"), CheckRefundRequests(records, current), file);
}
