/*
 * Writes the documents for health insurers from text tables that pair each XML element with a
 * column. A Writer walks a table, fetches each column from the batch, the employer or its own
 * computed values, and spells it by SchemaText or FormText. The two XML documents go out in UTF-8
 * under their schema's namespace; the two sets of form data are wrapped by FormData and go out in
 * Windows-1250. Blocks marked "+" in a table are filled by the callbacks of Writer.
 */
#include "exports/insurer_documents.h"
#include "base/error.h"
#include "base/sql_literals.h"
#include "base/xml_text.h"
#include "payroll/registers/shared_data.h"
#include <QRegularExpression>

namespace {

// The word after a colon reaches SchemaText as the wanted form. The same amount of 1234.5 is
// 1234.50 as Decimals and 1234 as Whole.
constexpr char kOverview[] = R"(
identifikacePredmetuPodaniText      = "Přehled platby zaměstnavatele pro ZP 2026+"
identifikacePredmetuPodaniKod       = "1079e224-84f4-46e4-99e8-6095bd282301"
interniIdentifikacePodaniPodavatele = number
kodZdravotniPojistovny              = subPojKod
typPrehledu                         = kind
+Employer
udajePlatby
  mesicHlaseni                      = month
  rokHlaseni                        = year
  pocetZamestnancu                  = ppzPocPoj
  soucetZakladuPojistneho           = ppzVymZaklad :Decimals
  soucetPojistneho                  = ppzPojistne :Whole
)";

constexpr char kChanges[] = R"(
identifikacePredmetuPodaniText      = "Hromadné oznámení zaměstnavatele 2026+"
identifikacePredmetuPodaniKod       = "882b97d9-3a41-4552-887b-3942ae92c3ea"
interniIdentifikacePodaniPodavatele = number
kodZdravotniPojistovny              = subPojKod
+Employer
seznamZmenZamestnancu
  +Changes
)";
constexpr char kChange[] = R"(
zmenaZamestance
  kodzmeny        = cisKod
  datumZmeny      = kdzpDatOd
  cisloPojistence = kdzpCisPoj
  jmeno           = kdoJmeno
  prijmeni        = kdoPrijmeni
  adresa?
    ulice         = street :60
    obec          = place :60
    psc           = adr_pscKod :Digits
)";
// The street is needed even when it is empty.
constexpr char kEmployer[] = R"(
identifikaceZamestnavatele
  identifikacniCisloPlatce = payer
  nazevPlatce              = name :80
  adresaPlatceUlice!       = street :60
  adresaPlatceCisloPopisneOrientacni = house
  adresaPlatcePsc          = postcode :Digits
  adresaPlatceObec         = town :60
  adresaPlatceTelefon      = telephone :Digits
)";

// No lengths or number forms here: FormText spells a value by its type and knows only the form
// Month.
constexpr char kOverviewForm[] = R"(
PPZ
  Formular
    Typ = ppzOprava
    +Employer
    ObdHla = reported
    PocZam = ppzPocPoj
    VymZak = ppzVymZaklad
    SumPoj = ppzPojistne
    DatVyp = ppzDtSestaveni
)";
// The column today is used twice: on 14 May 2026 ObdPoj says 5/2026 and DatVyp 14.05.2026.
constexpr char kChangesForm[] = R"(
HOZ
  Zamestnavatel
    ObdPoj = today :Month
    +Employer
    +Changes
    DatVyp = today
)";
constexpr char kChangeForm[] = R"(
ZamZme
  PojKod    = cisKod
  PojCis    = kdzpCisPoj
  PojDatZme = kdzpDatOd
  PojPri    = kdoPrijmeni
  PojJme    = kdoJmeno
  PojUli    = adrUlice
  PojCpCo   = adrCislo
  PojPSC    = adr_pscKod
  PojObe    = adrMisto
)";
constexpr char kEmployerForm[] = R"(
ZamNaz = name
ZamUli = street
ZamCpCo = house
ZamPSC = postcode
ZamObe = town
ZamIC  = ico
ZamTel = telephone
)";

// The payer's number is the ICO with orgVOJ put right behind it. Any other column has to be in the
// map, or at() throws.
QString Employer(const QString& column)
{
    const Organisation& employer = ShdGlob().Employer();
    const std::map<QString, const QString*> values{{"name", &employer.orgNazev}, {"street", &employer.adrUlice},
        {"house", &employer.adrCislo}, {"postcode", &employer.adr_pscKod}, {"town", &employer.adrMisto}, {"telephone", &employer.telephone},
        {"ico", &employer.orgICO}};
    return column == "payer" ? employer.orgICO + employer.orgVOJ : *values.at(column);
}

// A number in a form is the most letters that the schema allows.
QString SchemaText(const Variant& value, const QString& form)
{
    // The wanted number forms come before the checks of type, so they hold whatever type the
    // column has.
    if (form == "Decimals") return QString::number(value.ToDouble(), 'f', 2);
    if (form == "Whole") return QString::number(qint64(value.ToDouble()));
    if (value.GetType() == Variant::Type::DateTime) return value.ToDate().toString(Qt::ISODate);
    static const QRegularExpression kNoDigit("\\D");
    const QString text = value.ToText().trimmed();
    // A postcode of "120 00" becomes 12000.
    if (form == "Digits") return QString(text).remove(kNoDigit);
    // The form is a length here: 60 keeps the first 60 letters. A word that is no number would
    // give 0 and so an empty text; a new form needs its own branch above.
    return form.isEmpty() ? text : text.left(form.toInt());
}

// Month is asked first, otherwise the date would be written with its day.
QString FormText(const Variant& value, const QString& form)
{
    if (form == "Month") return value.ToDate().toString("M/yyyy");
    if (value.GetType() == Variant::Type::Boolean) return value.ToBool() ? "A" : "N";
    if (value.GetType() == Variant::Type::DateTime) return value.ToDate().toString("dd.MM.yyyy");
    return value.GetType() == Variant::Type::Double ? VarToSQLNum(value) : value.ToText().trimmed();
}

using Form = QString (*)(const Variant& value, const QString& form);

// Holds the source of values by reference, so that has to outlive it. The callbacks from Employer
// and Changes keep a pointer to the Writer and must be used while it stands.
struct Writer {
    const FormatValue& value;
    const Form form;
    const QString prefix = {};
    XmlText xml = {};

    // Columns of the table are read from the given record; the blocks bring their own source.
    void Write(const char* table, int record, const XmlTable::Blocks& blocks = {})
    {
        XmlTable(table, prefix)
            .Write(
                xml, [&](const QString& column, const QString& wanted) { return form(Value(column, record), wanted); }, {}, blocks);
    }
    std::function<void()> Employer(const char* table)
    {
        // Goes round Value: these columns come from the employer's data and depend on no record.
        return [this, table] {
            XmlTable(table, prefix).Write(xml, [&](const QString& column, const QString& wanted) {
                return form(::Employer(column), wanted);
            });
        };
    }
    std::function<void()> Changes(const char* table, int records)
    {
        return [this, table, records] {
            // The table is written once for each record, from 0; without records the block stays
            // empty.
            for (int record = 0; record < records; ++record) Write(table, record);
        };
    }

private:
    // Computes today, kind and number, and passes other columns on to the batch.
    Variant Value(const QString& column, int record) const
    {
        if (column == "today") return DateTime::Now();
        if (column == "kind") return value("ppzOprava", record).ToBool() ? "opravny" : "radny";
        if (column != "number") return value(column, record);
        // A PPZ for insurer 111 and period 202605 gives "PPZ-111-202605-" and the export date.
        // Other filings have no period in it.
        const QString filing = value("eifPodSkup", record).ToText();
        QStringList parts{filing, value("subPojKod", record).ToText()};
        if (filing == "PPZ") parts.append(value("ppz_obdId", record).ToText());
        return (parts << value("eipDatExp", record).ToText()).join('-');
    }
};

// Around the data stands what tells the insurer's form program which form they belong to.
QByteArray FormData(Writer& writer, const std::function<void()>& write)
{
    writer.xml.Insert("<?xfa generator=\"XFA2_4\" APIVersion=\"2.6.7120.0\"?>\r\n");
    {
        const XmlText::Element root(writer.xml, "xdp:xdp", {{"xmlns:xdp", "http://ns.adobe.com/xdp/"}});
        {
            // The inner block ends both elements before pdf is added, so pdf stands beside the
            // datasets and not in them.
            const XmlText::Element sets(writer.xml, "xfa:datasets", {{"xmlns:xfa", "http://www.xfa.org/schema/xfa-data/1.0/"}});
            const XmlText::Element data(writer.xml, "xfa:data");
            write();
        }
        writer.xml.Add("pdf", {}, {{"href", writer.value("eipHodnS1", 0).ToText()}, {"xmlns", "http://ns.adobe.com/xdp/pdf/"}});
    }
    return writer.xml.Bytes(XmlText::Coding::Windows1250);
}

}

QByteArray WriteInsuredChanges(const FormatValue& value, int records)
{
    // The prefix has to match the one that the root element declares.
    Writer writer{value, SchemaText, "p"};
    {
        const XmlText::Element root(
            writer.xml, "p:hromadneOznameniZamestnavatele", {{"xmlns:p", "http://xmlns.vzp.cz/hromadneOznameniZamestnavatele/v1"}});
        // The head is read from record 0, the changes from all records.
        writer.Write(kChanges, 0, {{"Employer", writer.Employer(kEmployer)}, {"Changes", writer.Changes(kChange, records)}});
    }
    return writer.xml.Bytes(XmlText::Coding::Utf8);
}

QByteArray WritePremiumOverview(const FormatValue& value, int)
{
    // Refused before anything is written. WritePremiumOverviewForm has no such check, so an
    // overview without employees can leave that way.
    if (value("ppzPocPoj", 0).ToInt() == 0)
        throw Error(QStringLiteral("Pojišťovny v XML nepřijmou přehled bez zaměstnanců. Odešlete ho jako text nebo data formuláře."));
    Writer writer{value, SchemaText};
    {
        const XmlText::Element root(
            writer.xml, "prehledPlatbyZamestnavatele", {{"xmlns", "http://xmlns.vzp.cz/PrehledPlatbyZamestnavatele/v1"}});
        writer.Write(kOverview, 0, {{"Employer", writer.Employer(kEmployer)}});
    }
    return writer.xml.Bytes(XmlText::Coding::Utf8);
}

QByteArray WriteInsuredChangesForm(const FormatValue& value, int records)
{
    Writer writer{value, FormText};
    return FormData(writer, [&] {
        writer.Write(kChangesForm, 0, {{"Employer", writer.Employer(kEmployerForm)}, {"Changes", writer.Changes(kChangeForm, records)}});
    });
}

// Writes record 0 alone, like its XML counterpart.
QByteArray WritePremiumOverviewForm(const FormatValue& value, int)
{
    Writer writer{value, FormText};
    return FormData(writer, [&] { writer.Write(kOverviewForm, 0, {{"Employer", writer.Employer(kEmployerForm)}}); });
}
