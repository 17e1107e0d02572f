#include "payroll/registers/insurer_forms.h"
#include "core/db.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr int kMonthsOfQuarter = 3, kWorkedDaysOfAQuarter = 20;
constexpr double kWeeksOfMonth = 4.348;

constexpr InsurerForm kForms[] = {
    {"HOD-BOL-GEN", "Hodnocení bolestného (Generali Česká Pojištovna)", "hodnoceni-bolestneho-formular.pdf",
        [](int number, const QString&) { return QStringLiteral("hodnoceni-bolestneho-vyplneno-%1.pdf").arg(number); }, false},
    {"POT-ZTR-VYD", "Potvrzení o ztrátě výdělku (Generali Česká Pojištovna)", "potvrzeni-ztrata-vydelku-formular.pdf",
        [](int number, const QString& document) {
            return QStringLiteral("potvrzeni-ztrata-vydelku-vyplneno-%1-%2.pdf").arg(number).arg(document);
        },
        true},
};

// The first row of a query; without one, every value is null.
class Record {
public:
    Record(const QString& sql, const std::vector<SqlParameter>& parameters)
        : result_(GetDB().Run(sql, parameters))
    {
    }
    Variant operator[](const QString& column) const
    {
        const ResultSet& rows = result_.sets.at(0);
        const int index = rows.Find(column);
        if (index < 0) throw Error(QStringLiteral("Chybí sloupec %1.").arg(column));
        return rows.Rows() > 0 ? rows.At(0, index) : Variant();
    }
    QString Text(const char* column) const { return (*this)[column].ToText().trimmed(); }
    double Number(const QString& column) const { return (*this)[column].ToDouble(); }
    QString Day(const char* column) const { return (*this)[column].ToDate().toString("dd.MM.yyyy"); }

private:
    SqlResult result_;
};

QString Amount(double value) { return value == 0 ? QString() : QStringLiteral("%1").arg(value, 8, 'f', 2); }
QString Mark(bool isSo) { return isSo ? QStringLiteral("1") : QStringLiteral("0"); }

Record ReadPerson(int kdaId)
{
    return {"SELECT kdoId, kdoPrijmeni, kdoJmeno, kdoTitul, kdoRodCislo, kdoDatNar, kdoMobilePhone, kdoVPEmail, pwpName, saaProfNazev, "
            "kdaDatVZPV, kdaPdRozvrh, kdaPdSkut, cisPopis FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN pWorkPlace ON "
            "pwpId=kda_pwpId LEFT JOIN saaProfese ON saaId=kda_saaId LEFT JOIN cisCisel ON cisId=kdaPdDruh_cisId WHERE kdaId=@id"
            + VisibleEmploymentsCondition(),
        {{"id", kdaId}}};
}

Record ReadAddress(const Record& person, const char* condition)
{
    return {QStringLiteral("SELECT TOP 1 adrUlice, adrCisloPopis, adrMisto, adr_pscKod FROM acvAdresy WHERE sub_tsId=1 AND sub_kdoId=@id "
                           "AND %1 ORDER BY adrId")
                .arg(condition),
        {{"id", person["kdoId"]}}};
}

struct AddressFields {
    const char *street, *house, *town, *postcode;
};
constexpr AddressFields kContactFields = {"kor_ulice", "kor_cislo_popisne_orientacni", "kor_obec", "kor_psc"};

void WriteAddress(QJsonObject& values, const AddressFields& fields, const Record& address)
{
    values[fields.street] = address.Text("adrUlice");
    values[fields.house] = address.Text("adrCisloPopis");
    values[fields.town] = address.Text("adrMisto");
    values[fields.postcode] = address.Text("adr_pscKod");
}

void WriteAddresses(QJsonObject& values, const AddressFields& permanent, const Record& person)
{
    WriteAddress(values, permanent, ReadAddress(person, "adrDefault=1"));
    WriteAddress(values, kContactFields, ReadAddress(person, "adrKontakt=1 AND ISNULL(adrDefault,0)=0"));
}

QString NameOf(const Record& person)
{
    return QStringList({person.Text("kdoPrijmeni"), person.Text("kdoJmeno"), person.Text("kdoTitul")}).join(' ').simplified();
}

QJsonObject PainAssessment(const Record& person)
{
    QJsonObject values{{"oso_prijmeni_jmeno_titul", NameOf(person)}, {"oso_rodne_cislo", person.Text("kdoRodCislo")},
        {"oso_telefon", person.Text("kdoMobilePhone")}, {"oso_email", person.Text("kdoVPEmail")}, {"oso_povolani", person.Text("pwpName")}};
    WriteAddresses(values, {"adr_ulice", "adr_cislo_popisne_orientacni", "adr_obec", "adr_psc"}, person);
    return values;
}

// Loss of earnings

void WriteEmployer(QJsonObject& values)
{
    const Organisation& employer = ShdGlob().Employer();
    const std::pair<const char*, const QString&> fields[] = {{"firma_nazev", employer.orgNazev}, {"firma_ico", employer.orgICO},
        {"firma_adr_ulice", employer.adrUlice}, {"firma_adr_cislo_popisne_orientacni", employer.adrCisloPopis},
        {"firma_obec", employer.adrMisto}, {"firma_psc", employer.adr_pscKod}, {"firma_telefon", employer.telephone}};
    for (const auto& [field, value] : fields) values[field] = value;
}

// A month's row holds what was earned before it: that of the first month after the decisive quarter says all of it.
Record ReadDecisiveQuarter(int kdaId, const TPreviousQuartalDates& quarter)
{
    const int behind = quarter.to.isValid() ? DateToObdobi(quarter.to.addDays(1)) : 0;
    return {"SELECT kdaPdOdprac, kdaHodOdprac, kdaHodQ, kdaPenZ, kdaPenQ1, kdaPenQ2, kdaPenQ3, kdaPenQ4 FROM acvPracPomer WHERE "
            "kdaId=@id AND kda_obdId=@period AND kdaHodOdprac>0",
        {{"id", kdaId}, {"period", behind}}};
}

void WriteEarnings(QJsonObject& values, const Record& person, const Record& earned, const TPreviousQuartalDates& quarter)
{
    const double worked = earned.Number("kdaHodOdprac"), fund = earned.Number("kdaHodQ"), wage = earned.Number("kdaPenZ");
    const double ofQuarter = earned.Number(QStringLiteral("kdaPenQ%1").arg((quarter.from.month() - 1) / kMonthsOfQuarter + 1));
    const double share = fund == 0 ? 0 : payroll::ZaokrouhliNa(0, ofQuarter * worked / fund), total = wage + share;
    const double hourly = worked == 0 ? 0 : payroll::ZaokrouhliNa(-2, total / worked), daily = hourly * person.Number("kdaPdSkut");
    const std::pair<const char*, double> amounts[] = {{"odprac_doba_v_hod", fund}, {"pocet_hod_celkem", worked},
        {"hruba_mzda_v_rozh_obd", wage}, {"pomerna_cast_mzdy", share}, {"hruba_mzda_celkem", total}, {"prumerny_hod_vydelek", hourly},
        {"prum_hruby_denni_vydelek", daily}, {"prumerny_hruby_mesic_vydelek", daily * person.Number("kdaPdRozvrh") * kWeeksOfMonth}};
    for (const auto& [field, amount] : amounts) values[field] = Amount(amount);
}

void WriteDecisivePeriod(QJsonObject& values, const Record& earned, const TPreviousQuartalDates& quarter)
{
    const bool wholeQuarter = earned.Number("kdaPdOdprac") > kWorkedDaysOfAQuarter;
    const auto day = [&](const QDate& date) { return wholeQuarter ? date.toString("dd.MM.yyyy") : QString(); };
    values["toggle_kalend_ctvrt_pred_skodou"] = Mark(wholeQuarter);
    values["toggle_jine_rozhodne_obdobi"] = Mark(!wholeQuarter);
    values["datum_ctvrtleti_pred_od"] = day(quarter.from);
    values["datum_ctvrtleti_pred_do"] = day(quarter.to);
    values["jine_rozhod_obdobi_od"] = values["jine_rozhod_obdobi_do"] = QString();
}

QJsonObject LostEarnings(const Record& person, int kdaId, const Variant& document)
{
    const Record injury("SELECT MIN(vpnNemocenOd) AS Od, MAX(vpnNemocenDo) AS Do, SUM(vpnPd) AS Dny, SUM(vpnPenNahrVd) AS Nahrada FROM "
                        "vpnDavkyNP WHERE vpn_kdaId=@id AND vpn_mdkodId=@code AND vpnCisDokl=@document",
        {{"id", kdaId}, {"code", payroll::codes::kWorkInjury}, {"document", document}});
    const double week = person.Number("kdaPdRozvrh");
    QJsonObject values{{"zam_prijmeni_jmeno_titul", NameOf(person)}, {"datum_narozeni", person.Day("kdoDatNar")},
        {"datum_urazu", injury.Day("Od")}, {"datum_nastupu_do_zamestnani", person.Day("kdaDatVZPV")},
        {"zam_telefon", person.Text("kdoMobilePhone")}, {"zam_rodne_cislo", person.Text("kdoRodCislo")},
        {"zam_email", person.Text("kdoVPEmail")}, {"zam_profese", person.Text("saaProfNazev")},
        {"zam_typ_pracovni_doby", person.Text("cisPopis")}, {"toggle_prac_doba_mene", Mark(week < 5)},
        {"toggle_prac_doba_pet", Mark(week > 4.99 && week < 6)}, {"toggle_prac_doba_sest", Mark(week >= 6)},
        {"datum_prac_neschop_od", injury.Day("Od")}, {"datum_prac_neschop_do", injury.Day("Do")},
        {"pocet_prac_dnu_neschopnosti", injury["Dny"].ToInt()}, {"vyplacena_nahrada_mzdy", Amount(injury.Number("Nahrada"))}};
    WriteAddresses(values, {"zam_adr_ulice", "zam_adr_cislo_popisne_orientacni", "zam_adr_obec", "zam_adr_psc"}, person);
    WriteEmployer(values);
    const TPreviousQuartalDates quarter(DateToObdobi(injury["Od"]));
    const Record earned = ReadDecisiveQuarter(kdaId, quarter);
    WriteDecisivePeriod(values, earned, quarter);
    WriteEarnings(values, person, earned, quarter);
    return values;
}

}

const InsurerForm* FindInsurerForm(const QString& code)
{
    for (const InsurerForm& form : kForms)
        if (code == form.code) return &form;
    return nullptr;
}

QString InsurerFormsSQL()
{
    QStringList rows;
    for (const InsurerForm& form : kForms) rows.append(QStringLiteral("('%1','%2')").arg(form.code, QString::fromUtf8(form.title)));
    return "SELECT Kod, Nazev FROM (VALUES " + rows.join(',') + ") F (Kod, Nazev) ORDER BY Nazev";
}

QString InjuryDocumentsSQL(int kdaId)
{
    return QStringLiteral(
        "SELECT vpnCisDokl, CONVERT(VARCHAR(10), MIN(vpnNemocenOd), 104)+' - Doklad '+CONVERT(VARCHAR(20), vpnCisDokl) AS "
        "Doklad FROM vpnDavkyNP WHERE vpn_kdaId=%1 AND vpn_mdkodId=%2 GROUP BY vpnCisDokl ORDER BY MIN(vpnNemocenOd) DESC")
        .arg(kdaId)
        .arg(payroll::codes::kWorkInjury);
}

TPreviousQuartalDates::TPreviousQuartalDates(int period)
{
    const QDate month = FirstDayOf(period);
    if (QString::number(period).size() != 6 || !month.isValid()) return;
    from = month.addMonths(-((month.month() - 1) % kMonthsOfQuarter) - kMonthsOfQuarter);
    to = from.addMonths(kMonthsOfQuarter).addDays(-1);
}

QJsonObject InsurerFormValues(const InsurerForm& form, int kdaId, const Variant& document)
{
    const Record person = ReadPerson(kdaId);
    return form.ofDocument ? LostEarnings(person, kdaId, document) : PainAssessment(person);
}
