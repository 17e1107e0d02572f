#include "exports/survey_documents.h"
#include "base/formats.h"
#include "base/xml_text.h"
#include "core/db.h"
#include "exports/global_settings.h"
#include "payroll/calc/log.h"
#include <QHash>

namespace {

constexpr int kCzech = 1029;

// Of each employee. An empty number or date is 0.
constexpr char kEmployee[] = R"(
zamestnanec
  IDZAM!    = ispv_kdoId
  ROKNAR!   = ispvMpRokNaroz :Number
  POHLAVI!  = ispvMpPohlavi
  STOBC!    = ispvMpStObcan
  VZDELANI! = ispvMpVzdelani
  OBORVZD!  = ispvMpOborVzd
  INVALD!   = ispvMpInvalD
  MISTOVP!  = ispvMpNuts4
  CZICSE!   = ispvMpIcse
  CZISCO!   = ispvMpKzam
  NAZPOZ!   = ispvMpNazevPoz
  VEDOUCI!  = ispvMpVedouci
  KONTOPD!  = ispvMpKontoPd
  DOBAZAM!  = ispvMpDobaZam :Number
  EVIDDNY!  = ispvMpEvidDny :Number
  KONECEP!  = ispvMpDatKonPv :Number
  FONDSTA!  = ispvMpFondZak :Number
  FONDSJE!  = ispvMpFondSku :Number
  ODPRACD!  = ispvMpHodOdprac :Number
  PRESCAS!  = ispvMpHodPrescas :Number
  ABSCELK!  = ispvMpHodAbsCelk :Number
  ABSPLAC!  = ispvMpHodOstPl :Number
  ABSDOVOL! = ispvMpHodDovol :Number
  ABSNEMOC! = ispvMpHodNemoc :Number
  ABSNEMZ!  = ispvMpHodNemocZ :Number
  MZDA!     = ispvMpKcMzda :Number
  POPRAV!   = ispvMpKcPrOdPrav :Number
  PONEPRAV! = ispvMpKcPrOdNeprav :Number
  PRIPPCAS! = ispvMpKcPriplPres :Number
  PRIPLAT!  = ispvMpKcPriplOst :Number
  NAHRADY!  = ispvMpKcNahrady :Number
  NAHRNEMZ! = ispvMpKcNahrNemZ :Number
  POHOTOV!  = ispvMpKcPohotov :Number
  PRUMVYD!  = ispvMpPrumerPpu :Number
)";

constexpr char kSalaries[] = R"(
rok!              = ispoRok
AA0226!           = ispoObd
ICOpredkladatele! = ispoPredkladatelIco
predkladatel!     = ispoPredkladatelNazev
autor!            = ispoAutorDat
mail!             = ispoEmail
telefon!          = ispoTelefon
vytvoreno!        = ispoVytvoreno
zamestnavatel
  AA0017! = ispoIco
  AA0113! = ispoKodZariz
  AA0019! = ispoPForma
  AA0179! = ispoNuts4
  AA0110! = ispoDatum
  AA0116! = ispoPocZamRoz
  AA0123! = ispoMzdRozpoc
  AA0114! = ispoPocZamPrep
  AA0115! = ispoPocZamFyz
  AA0118! = ispoMzdVyplac
  AA0119! = ispoMzdMimoRoz
  AA0676! = ispoKolSmlouva
  +Employees
)";

constexpr char kEmployment[] = R"(
zamestnanec
  AA0013! = ispzKzam
  AA0033! = ispzStObcan
  AA0085! = ispzStupenInv
  AA0091! = ispzIcse
  AA0125! = ispzZamStSpr
  AA0126! = ispz_kdoId
  AA0127! = ispzTrida
  AA0128! = ispzStupen
  AA0129! = ispzDruhPlatTarifu
  AA0130! = ispzDruhPPV
  AA0131! = ispzTydFond
  AA0132! = ispzHodOdpr
  AA0133! = ispzHodPres
  AA0134! = ispzHodNahr
  AA0135! = ispzHodDovol
  AA0136! = ispzKoefPrep
  AA0137! = ispzKodES
  AA0138! = ispzTarif
  AA0139! = ispzOOH
  AA0140! = ispzVedeni
  AA0142! = ispzProstr
  AA0144! = ispzKVyplate
  AA0145! = ispzKcPlat
  AA0146! = ispzKcSvatek
  AA0147! = ispzKcPrescas
  AA0148! = ispzKcDoplDoPrum
  AA0150! = ispzKcPriplCelk
  AA0151! = ispzKcPriplVedeni
  AA0153! = ispzKcPriplOOH
  AA0154! = ispzKcPriplProstr
  AA0156! = ispzKcPriplOst
  AA0157! = ispzKcOdmCelk
  AA0158! = ispzKcNahrCelk
  AA0159! = ispzKcNahrDov
  AA0161! = ispzKcPohotCelk
  AA0162! = ispzKcDoplDoMM
  AA0163! = ispzKcOstatni
  AA0165! = ispzPrumer
  AA0211! = ispzPohlavi
  AA0218! = ispzKdEvidStav
  AA0223! = ispzVzdelani
  AA0225! = ispzDobaZam
  AA0231! = ispzRokNar
  AA0239! = ispzKcPriplPres
  AA0240! = ispzKcPriplMzv
  AA0568! = ispzDtVynetiES
  AA0603! = ispzKcPripNocniSmeny
  AA0690! = ispzNuts4
  AA0744! = ispzHodAbsence
  AA0745! = ispzHodNemoc
  AA0749! = ispzKcPripOstPriz
  AA0750! = ispzKcNahrNemoc
  AA1586! = ispzSmluvniPlat
  AA1587! = ispzHodNahrNemoc
  AA1591! = ispzStupenRizeni
  AA1592! = ispzKcPripPedCinNad
  AA1593! = ispzKcSpecPripPedPracZuct
  AA1594! = ispzSkupPraci
  AA1595! = ispzKcPripProstrediPriz
  AA1596! = ispzKcPripProstrediZuct
  AA1597! = ispzKcPripDeleneSmeny
  AA1598! = ispzKcSpecPripPedPracPriz
)";

struct Records {
    const ResultSet& rows;
    QHash<QString, int> places;

    explicit Records(const ResultSet& of)
        : rows(of)
    {
        for (int column = 0; column < int(of.columns.size()); ++column) places[of.columns[size_t(column)].name.toLower()] = column;
    }
    int Place(const QString& column) const
    {
        const auto found = places.constFind(column.toLower());
        if (found == places.constEnd()) throw Error(QStringLiteral("Field '%1' not found").arg(column));
        return *found;
    }
    const Variant& At(int row, const QString& column) const { return rows.At(row, Place(column)); }
};

QString WithoutSeparators(const Variant& date) { return date.ToDate().toString("yyyyMMdd"); }

// Numbers have a comma, whatever language the user works in.
QString EarningsText(const Variant& value, bool isNumber)
{
    static const Formats kFormats = Formats::ForLanguage(kCzech);
    if (value.IsNull()) return isNumber ? QStringLiteral("0") : QString();
    if (value.GetType() == Variant::Type::DateTime) return WithoutSeparators(value);
    return value.GetType() == Variant::Type::Double ? kFormats.FormatNumber(value.ToDouble()) : value.ToText();
}

// Here they have a point.
QString SalaryText(const Variant& value, FieldType type)
{
    if (type == FieldType::Float) return QString::number(value.ToDouble(), 'f', QLocale::FloatingPointShortest);
    return value.GetType() == Variant::Type::DateTime ? WithoutSeparators(value) : value.ToText();
}

int StructureYear(int period)
{
    for (const int year : {2024, 2017, 2016})
        if (period > year * 100) return year;
    return 2012;
}

}

QString EarningsNamespace(int period)
{
    return RequireSetting(GlobalSetting::EarningsNamespace).replace("%s", QString::number(StructureYear(period)));
}

QString SalaryNamespace(const QString& ofSurvey)
{
    return ofSurvey.trimmed().isEmpty() ? RequireSetting(GlobalSetting::SalaryNamespace) : ofSurvey.trimmed();
}

ExportContent MakeEarningsDocument(const ExportBatch& batch, const std::vector<int>&)
{
    const SqlResult result = GetDB().Run(QStringLiteral("SELECT * FROM %1 WHERE ispv_obdId=@period AND ispvTyp='P' ORDER BY ispvId")
                                             .arg(batch.central ? "GispvTREX" : "ispvTREX"),
        {{"period", batch.period}});
    const Records people(result.sets.at(0));
    const int count = people.rows.Rows();
    ExportContent content;
    if (count == 0) return content;
    content.rows.resize(size_t(count) + 1); // the employer counts, too

    const QString schema = EarningsNamespace(batch.period);
    const XmlTable table(kEmployee);
    XmlText xml;
    {
        const XmlText::Element root(xml, "ispv",
            {{"struktura", QString::number(StructureYear(batch.period))}, {"verze", "1"}, {"podverze", "1"}, {"xmlns", schema},
                {"xmlns:xsi", "http://www.w3.org/2001/XMLSchema-instance"}, {"xsi:schemaLocation", schema + ' ' + schema + ".xsd"}});
        xml.Insert(QStringLiteral("<!-- Období: %1; Vytvořeno: %2 -->\r\n")
                       .arg(batch.period)
                       .arg(QDateTime::currentDateTime().toString("yyyy-MM-dd HH:mm:ss")));
        const XmlText::Element employees(xml, "zamestnanci", {{"ico", people.At(0, "ispvICO").ToText()}});
        for (int row = 0; row < count; ++row)
            table.Write(xml, [&](const QString& column, const QString& form) {
                const QString text = EarningsText(people.At(row, column), form == "Number");
                const bool isOfPlant = batch.central && column == "ispv_kdoId"; // whose people have numbers of their own
                return isOfPlant ? text + '/' + people.At(row, "ispvMpKodLJ").ToText() : text;
            });
    }
    content.document = xml.Bytes(XmlText::Coding::Windows1250);
    return content;
}

ExportContent MakeSalaryDocument(const ExportBatch& batch, const std::vector<int>&)
{
    const SqlResult result =
        GetDB().Run("SELECT * FROM ispMFOrg WHERE ispo_obdId=@period SELECT * FROM ispMFZam WHERE ispz_obdId=@period ORDER BY "
                    "ispzCisPrac, ispzId",
            {{"period", batch.period}});
    const Records employer(result.sets.at(0)), people(result.sets.at(1));
    ExportContent content;
    if (employer.rows.Rows() == 0 || people.rows.Rows() == 0) return content;
    content.rows.resize(size_t(people.rows.Rows()));

    const auto valuesOf = [](const Records& records, int row) {
        return [&records, row](const QString& column, const QString&) {
            const int place = records.Place(column);
            return SalaryText(records.rows.At(row, place), records.rows.columns[size_t(place)].type);
        };
    };
    const XmlTable header(kSalaries), employment(kEmployment);
    XmlText xml;
    {
        const XmlText::Element root(xml, "ISP",
            {{"verze", employer.At(0, "ispoVerze").ToText()}, {"xmlns", SalaryNamespace(employer.At(0, "ispoNameSpace").ToText())}});
        header.Write(xml, valuesOf(employer, 0), {}, {{"Employees", [&] {
                                                           for (int row = 0; row < people.rows.Rows(); ++row)
                                                               employment.Write(xml, valuesOf(people, row));
                                                       }}});
    }
    content.document = xml.Bytes(XmlText::Coding::Windows1250);
    return content;
}
