/*
 * Supplies the three grids of a stored survey: employer rows, employee rows and the findings of
 * their check. SurveyRows chooses columns, SQL and lists by its Kind, while SurveyFindings reads
 * the protocol. Both keep a reference to one ShownSurvey, so a changed quarter takes effect at the
 * next read without telling the grids. A corrected row is checked just before it is posted,
 * carries the result in itself, and RowSaved then calls the owner's saved callback.
 */
#include "surveys/screens/earnings_lists.h"
#include "controls/grid.h"
#include "payroll/registers/shared_lists.h"

namespace {

// kResult is the field that holds the outcome of the check; the first column, its letters, the
// check before posting and the colours all go by it.
constexpr char kResult[] = "ispvCorrect", kHourFormat[] = "0.00", kCrownFormat[] = ",0.##";

// With Picks, the first name is the field shown and the first argument of Picks the one stored:
// "Nuts" shows the nutsUzemi found for ispvMiNuts4.
constexpr EditColumn kEmployerColumns[] = {
    EditColumn{kResult, "Chyba", 48}.ReadOnly(),
    {"ispvICO", "IČO", 70},
    EditColumn{"ispvMiKodLJ", "ZZ", 62}.ReadOnly(),
    {"ispvMiNazev", "Název", 190},
    {"ispvMiUliceCp", "UliceČp", 110},
    {"ispvMiMisto", "Místo", 110},
    {"ispvMiPSC", "PSČ", 50},
    EditColumn{"Nuts", "Území", 120}.Picks("ispvMiNuts4", "regions", "nutsUzemi"),
    EditColumn{"ispvMiKcMzdyQ", "MzdyQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiKcPONeQ", "PrOdNeprQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiHodOdprQ", "OdpracQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiHodPresQ", "PřesčacQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiAbsCelkQ", "AbsCelkQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiAbsPlacQ", "AbsPlacQ"}.Format(kCrownFormat),
    EditColumn{"ispvMiPocFyzQ", "PocFyz", 62}.Format(kCrownFormat),
    EditColumn{"ispvMiPocPrepQ", "PocPřep", 62}.Format(kCrownFormat),
    EditColumn{"ispvMiKcOONQ", "KčOON"}.Format(kCrownFormat),
    EditColumn{"ispvMiKcDPCQ", "KčDPČ"}.Format(kCrownFormat),
    EditColumn{"ispvMiHodDPCQ", "HodDPČ"}.Format(kCrownFormat),
    EditColumn{"ispvMiKcDPPQ", "KčDPP"}.Format(kCrownFormat),
    EditColumn{"ispvMiHodDPPQ", "HodDPP"}.Format(kCrownFormat),
    EditColumn{"ispvMiOdmStatQ", "OdmStatut"}.Format(kCrownFormat),
    EditColumn{"ispvMiOdstupQ", "Odstupné"}.Format(kCrownFormat),
};

// Each Band heads the columns that follow it, up to the next Band. NestBands of the screen goes by
// the position of the bands, so adding, removing or moving one means changing its constants, too.
constexpr EditColumn kEmployeeColumns[] = {
    Band(""),
    EditColumn{kResult, "Chyba", 48}.ReadOnly(),
    Band("Zaměstnanec"),
    EditColumn{"ispvCisPrac", "Číslo", 60}.ReadOnly(),
    EditColumn{"JMENO", "Jméno", 140}.Picks("ispv_kdoId", "surveyed", "kdoInternalName").ReadOnly(),
    EditColumn{"ispvMpKodLJ", "ZZ", 48}.ReadOnly(),
    Band("Údaje platné ke konci referenčního období"),
    EditColumn{"ispv_kdoId", "IdZam", 50}.ReadOnly(),
    EditColumn{"ispvMpRokNaroz", "RokNar", 54},
    EditColumn{"PohlaviLook", "Pohlaví", 52}.Picks("ispvMpPohlavi", "sexes", "Kod;Popis"),
    EditColumn{"CZEM", "StObč", 50}.Picks("ispvMpStObcan", "countries", "czemKod;czemNazev"),
    EditColumn{"KKOV", "Vzdělání", 60}.Picks("ispvMpVzdelani", "education", "cisKod;cisPopis"),
    EditColumn{"ispvMpOborVzd", "OborVzd", 70},
    EditColumn{"InvalLook", "InvDuch", 56}.Picks("ispvMpInvalD", "disabilities", "Kod;Popis"),
    EditColumn{"NUTS", "MístoVP", 110}.Picks("ispvMpNuts4", "regions", "nutsUzemi"),
    EditColumn{"ICSE", "ICSE", 48}.Picks("ispvMpIcse", "employmentStatuses", "icseKod;icseNazev"),
    EditColumn{"KZAM", "CZISCO", 58}.Picks("ispvMpKzam", "surveyedOccupations", "kzamCislo;kzamNazev"),
    EditColumn{"ispvMpNazevPoz", "NázevPrPoz", 140},
    EditColumn{"VedouciLook", "Vedoucí", 54}.Picks("ispvMpVedouci", "yesNo", "Kod;Popis"),
    EditColumn{"ispvMpDatKonPv", "DatKonES", 80},
    EditColumn{"ispvMpDobaZam", "DobaZam", 62}.Format(kHourFormat),
    EditColumn{"ispvMpPrumerPpu", "PrůmPpú", 66}.Format(kHourFormat),
    Band(""),
    EditColumn{"KontoLook", "KontoPd", 58}.Picks("ispvMpKontoPd", "yesNo", "Kod;Popis"),
    EditColumn{"ispvMpEvidDny", "Dny v ES", 60},
    Band("Hodiny"),
    EditColumn{"ispvMpFondZak", "FondSta", 64}.Format(kHourFormat),
    EditColumn{"ispvMpFondSku", "FondSje", 64}.Format(kHourFormat),
    EditColumn{"ispvMpHodOdprac", "Odprac", 64}.Format(kHourFormat),
    EditColumn{"ispvMpHodPrescas", "Přesčas", 60}.Format(kHourFormat),
    EditColumn{"ispvMpHodAbsCelk", "AbsCelk", 60}.Format(kHourFormat),
    EditColumn{"ispvMpHodOstPl", "AbsPlac", 60}.Format(kHourFormat),
    EditColumn{"ispvMpHodDovol", "Dovolená", 62}.Format(kHourFormat),
    EditColumn{"ispvMpHodNemoc", "Nemoc", 60}.Format(kHourFormat),
    EditColumn{"ispvMpHodNemocZ", "NemocZ", 60}.Format(kHourFormat),
    Band("Kč"),
    EditColumn{"ispvMpKcMzda", "Mzda", 80}.Format(kCrownFormat),
    EditColumn{"ispvMpKcPrOdPrav", "PrOdPrav", 72}.Format(kCrownFormat),
    EditColumn{"ispvMpKcPrOdNeprav", "PrOdNeprav", 78}.Format(kCrownFormat),
    EditColumn{"ispvMpKcPriplPres", "PřípPřes", 66}.Format(kCrownFormat),
    EditColumn{"ispvMpKcPriplOst", "Příplat", 66}.Format(kCrownFormat),
    EditColumn{"ispvMpKcNahrady", "Náhrady", 70}.Format(kCrownFormat),
    EditColumn{"ispvMpKcNahrNemZ", "NáhrNemZ", 72}.Format(kCrownFormat),
    EditColumn{"ispvMpKcPohotov", "Pohotov", 66}.Format(kCrownFormat),
};

constexpr EditColumn kFindingColumns[] = {
    EditColumn{"zprPriznak", "chyba", 48}.ReadOnly(),
    EditColumn{"zprZprava", "popis", 700}.ReadOnly(),
};

// The chosen row keeps its own colour: there the letter tells.
const TfwStyle kError{.Color = QColor(0xFF, 0x90, 0x90), .TextColor = QColor(0x90, 0, 0), .Bold = true},
    kWarning{.Color = QColor(Qt::yellow), .TextColor = {}, .Bold = true},
    kFixed{.Color = QColor(0xE0, 0xE0, 0xE0), .TextColor = {}, .Bold = {}};

// Returns a copy, as the tables are constant and what is left out depends on the survey. The
// column "ZZ" is found by its caption because its field differs by kind: ispvMiKodLJ or
// ispvMpKodLJ.
std::vector<EditColumn> ColumnsOf(const ShownSurvey& shown, SurveyRows::Kind kind)
{
    // The two arrays differ in length and so in type; the span gives both branches a common one.
    const std::span<const EditColumn> all =
        kind == SurveyRows::Kind::Employer ? std::span<const EditColumn>(kEmployerColumns) : kEmployeeColumns;
    std::vector<EditColumn> columns(all.begin(), all.end());
    std::erase_if(columns, [&](const EditColumn& column) { // plants have people of their own: nobody here knows their names
        // An entry with a null field or caption is kept. Dropping JMENO goes together with
        // MakeLists, which adds its list "surveyed" only when the survey is not consolidated.
        return shown.info.Consolidated ? column.field && !qstrcmp(column.field, "JMENO") : column.caption && !qstrcmp(column.caption, "ZZ");
    });
    return columns;
}

}

// The caller's ShownSurvey must outlive the grid. The columns can be settled here for good,
// because its info is constant and only the quarter changes.
SurveyRows::SurveyRows(TfwMDIForm& form, const ShownSurvey& shown, Kind kind)
    : EditedGrid(form)
    , shown_(shown)
    , kind_(kind)
    , columns_(ColumnsOf(shown, kind))
{
}

EditedGrid::Setup SurveyRows::GetSetup() const
{
    // Both kinds are in one table under one key; what separates them is ispvTyp in GetSQL.
    return {kind_ == Kind::Employer ? "MI" : "MP", shown_.info.TableName, "ispvId", columns_};
}

QString SurveyRows::GetSQL() const
{
    // For the employees of a quarter whose last month is 202606 the condition reads
    // ispv_obdId=202606 AND ispvTyp='P'.
    return QStringLiteral("SELECT * FROM %1 WHERE ispv_obdId=%2 AND ispvTyp='%3' ORDER BY ispvId")
        .arg(shown_.info.TableName)
        .arg(shown_.quarter.last)
        .arg(kind_ == Kind::Employer ? 'I' : 'P');
}

void SurveyRows::MakeLists()
{
    // The employer's columns use none of the lists added below.
    if (kind_ == Kind::Employer) return;
    // Makes a list of constants look like one from the database: the rows of "yesNo" become SELECT
    // Kod, Popis FROM (VALUES ('A','ano'),('N','ne')) V (Kod, Popis). The literals hold Czech
    // letters, hence fromUtf8.
    const auto addFixed = [&](const char* name, const char* rows) {
        AddList(name, QStringLiteral("SELECT Kod, Popis FROM (VALUES %1) V (Kod, Popis)").arg(QString::fromUtf8(rows)), "Kod");
    };
    addFixed("sexes", "('M','muž'),('Z','žena')");
    addFixed("disabilities", "('C','částečná'),('P','plná'),('Z','žádná')");
    addFixed("yesNo", "('A','ano'),('N','ne')");
    AddList("education", CodeListSQL(190, "cisKod"), "cisKod");
    // The key is the code converted to a number, kzamCislo, while the order still follows kzamKod
    // itself.
    AddList("surveyedOccupations", "SELECT CONVERT(int, kzamKod) AS kzamCislo, kzamNazev FROM cisKzam WHERE kzamUroven=0 ORDER BY kzamKod",
        "kzamCislo");
    if (!shown_.info.Consolidated) AddList("surveyed", "SELECT kdoId, kdoInternalName FROM kdOsoba", "kdoId");
}

void SurveyRows::AddFields(TfwDataSet& data)
{
    // Changes only the text shown: 0 gives nothing, 1 gives I, 2 gives Z. The range is tested
    // before the array is indexed, so null or an unknown number shows as empty.
    data.GetDataSet().FieldByName(kResult).OnGetText = [](const Field&, const Variant& value, QString& text, bool) {
        constexpr const char* kMarks[] = {"", "I", "Z"};
        const qint64 result = value.ToInt(0);
        text = value.IsNull() || result < 0 || result > 2 ? QString() : QString(kMarks[result]);
    };
    // In the survey of plants a row without a plant's code is the total of them all. The other
    // survey has no such column.
    if (kind_ == Kind::Employer && shown_.info.Consolidated)
        data.GetDataSet().FieldByName("ispvMiKodLJ").OnGetText = [this](const Field&, const Variant& value, QString& text, bool) {
            text = value.IsNull() ? QStringLiteral("CELKEM") : value.ToText();
        };
}

bool SurveyRows::CheckBeforePost(DataSet& row)
{
    // The result goes into the row being posted and is saved with it. Findings never stop the
    // post: even a row with errors is stored, only marked.
    row.SetValue(kResult, CheckIspvData(shown_.info, shown_.quarter, row));
    return true;
}

const TfwStyle* SurveyRows::StyleOf(int record, const TfwGridColumn& column) const
{
    // Outside the result column, grey marks what cannot be edited, and null leaves the grid's
    // usual look.
    if (column.FieldName() != kResult) return column.Options.Editing() ? nullptr : &kFixed;
    const Variant result = ValueAt(record, kResult);
    if (result.IsNull()) return &kError; // not checked yet
    // The colours agree with the letters from AddFields: 1 is a yellow I, 2 a red Z. Null has no
    // letter, so there the colour alone tells.
    return result.ToInt() == 0 ? &kFixed : result.ToInt() == 1 ? &kWarning : &kError;
}

EditedGrid::Setup SurveyFindings::GetSetup() const { return {"Protokol", "infProtokol", "zprId", kFindingColumns}; }

QString SurveyFindings::GetSQL() const
{
    // Takes the findings of the whole quarter, for employer and employees alike; the link made in
    // LinkProtocol narrows them to the current row.
    return QStringLiteral("SELECT * FROM infProtokol WHERE zprUloha='%1' AND zpr_obdId=%2 ORDER BY zprId")
        .arg(shown_.info.TaskCode)
        .arg(shown_.quarter.last);
}

const TfwStyle* SurveyFindings::StyleOf(int record, const TfwGridColumn& column) const
{
    if (column.FieldName() != "zprPriznak") return nullptr;
    // Whatever is not "I" counts as an error, an empty mark included.
    return ValueAt(record, "zprPriznak").ToText() == "I" ? &kWarning : &kError;
}
