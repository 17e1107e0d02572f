/*
 * Builds the query for a month's employees and writes them to fixed-width lines for terminals or
 * semicolon lines for the attendance system. A list made from EmployeesSQL yields the kdaId values
 * that come back as employments; ReadChosenEmployees runs the same query again and picks those
 * rows, which the two line makers then shape. ExportEmployees stores the terminal choice under
 * value names in the batch, and ChoiceOf reads it back under the same names, both when lines are
 * made and when the last choice is offered again. So what is stored there and what is read here
 * must change together.
 */
#include "exports/employee_exports.h"
#include "core/app.h"
#include "core/db.h"
#include "exports/export.h"
#include "payroll/calc/formulas.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <functional>
#include <unordered_map>

namespace codes = payroll::codes;

namespace {

// The terminal query repeats this bound as a literal, K.cisNumKod<6, when it decides whose pay is
// shown, so a change here needs the same change there.
constexpr int kFirstOfStaff = 6; // categories from here on are paid by the month; what they earn is nobody's business
constexpr int kLastOfStaff = 8;
// Stands in when a batch names no categories, as when nothing was exported before.
const QList<int> kUsualCategories = {1, 2, 3, 4, 5};

struct FileFormat {
    const char *subgroup, *code;
};
FileFormat FormatOf(EmployeeExport kind)
{
    return kind == EmployeeExport::Terminals ? FileFormat{"ALTEC", kTerminalFormat} : FileFormat{"VEZOV", kAttendanceFormat};
}

// %1 the period, %2 whether pay is shown for all categories, %3 whether all of category A do piece work, %4 and %5 the codes of the wage
// and of what is added to a salary
constexpr char kForTerminals[] = R"(
SELECT kdaId, kdaBezPPV, kdaCisPrac, kdoInternalName, kdoPTCislo, hsCislo AS HS, saaProfCis AS Profese, K.cisKod AS Kategorie,
  CASE WHEN pay IN (1, 3) OR (%3=1 AND K.cisNumKod=1) THEN 'U' WHEN pay=5 THEN 'C' ELSE 'O' END AS FormaMzdy,
  CASE WHEN shown=1 THEN kdaPrumerPPU END AS Prumer, CASE WHEN shown=1 THEN W.kdmTarifTrida END AS Trida,
  CASE WHEN shown=1 AND pay<=5 THEN W.kdmSazbaHod END AS Tarif, CASE WHEN shown=1 AND pay>5 THEN W.kdmSazbaMes END AS Plat,
  CASE WHEN shown=1 THEN A.kdmProcento END AS OOHProc, CASE WHEN shown=1 THEN A.kdmSazbaHod END AS OOHSazH,
  CASE WHEN shown=1 THEN A.kdmSazbaMes END AS OOHSazM, kdaPDSkut, kdaPDZakon,
  CASE WHEN W.kdmParametr=1 THEN kdaPDSkut ELSE kdaPDZakon END AS PrepPD
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId INNER JOIN cisStred ON hsId=kdaHs_hsId INNER JOIN saaProfese ON saaId=kda_saaId
INNER JOIN cisCisel K ON K.cisId=saaKateg_cisId
OUTER APPLY (SELECT cisNumKod/10 AS pay FROM cisCisel WHERE cisId=saaZv_cisId) Z
OUTER APPLY (SELECT CASE WHEN K.cisNumKod<6 OR %2=1 THEN 1 ELSE 0 END AS shown) S
OUTER APPLY (SELECT TOP 1 * FROM kdMesSazby WHERE kdm_kdaId=kdaId AND kdm_mdkodId=%4 AND
  dbo.acfPlati4Obdobi(kdmDatZac, kdmDatKonec, %1)=1 ORDER BY kdmDatZac DESC, kdmId DESC) W
OUTER APPLY (SELECT TOP 1 * FROM kdMesSazby WHERE kdm_kdaId=kdaId AND kdm_mdkodId=%5 AND
  dbo.acfPlati4Obdobi(kdmDatZac, kdmDatKonec, %1)=1 ORDER BY kdmDatZac DESC, kdmId DESC) A
WHERE dbo.acfPlati4Obdobi(kdaDatVzPv, kdaDatKonPV, %1)=1)";

// The LEFT JOIN keeps employments without a cost centre, which the INNER JOIN of the terminal
// query drops. The text ends inside its WHERE, so EmployeesSQL can append further conditions and
// the order.
constexpr char kForAttendance[] = R"(
SELECT kdaId, kdaCisPrac, kdaDatVzPV, kdaDatKonPV, kdoOsCis, kdoJmeno, kdoPrijmeni, hsCislo, hsNazev
FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId
WHERE dbo.acfPlati4Obdobi(kdaDatVzPv, kdaDatKonPV, %1)=1)";

// %2 the column of the assignment: a cost centre or a position; %3 the wage's code
constexpr char kForInterface[] = R"(
SELECT kdaId, kda_kdoId, kdoOsCis, kdoInternalName, kdoPrijmeni, kdoJmeno, kdoPohlavi, kdoTitul, kdoTitulZa,
  LTRIM(ISNULL(kdoTitul, '')+' '+ISNULL(kdoTitulZa, '')) AS Titul, kdoDatNar, kdoRodCislo,
  ISNULL(NULLIF(kdoRodCislo, ''), '1111111111') AS RodneCislo, kdoRodJmeno, kdoRodMisto, M.cisUsrKod AS RodStav, kdoMobilePhone, kdoJobPhone,
  kdoJobFax, kdoJobEmail, kdoPTCislo, kdaCisPrac, kdaPrimarniPP, kdaPremieSk,
  CASE WHEN kdaPremieSk=1 THEN ISNULL(NULLIF(kdaPrumerPPU, 0), kdaPravPPU) END AS kdaPrumerPPU, CONVERT(DATE, GETDATE()) AS DatDnes,
  CONVERT(DATETIME, '4000-12-31') AS Dat4000, kdaDatVzPV, ISNULL(kdaDatKonPV, '4000-12-31') AS kdaDatKonPV, R.cisNumKod AS RPVNumKod,
  R.cisUsrKod AS DuvodRPV, hsCislo, P.eitCode AS pwpCode, saaProfCis, C.cisNumKod AS KatNumKod, C.cisUsrKod AS KatUsrKod,
  C.cisKod+' - '+C.cisPopis AS KatPopis,
  ISNULL((SELECT DATEADD(month, 1, CONVERT(DATETIME, CONVERT(VARCHAR(6), MAX(Z.kda_obdId))+'01')) FROM zkdaPracPom Z WHERE
    Z.kdaId=K.kdaId AND Z.kda_obdId<%1 AND ISNULL(CONVERT(VARCHAR(32), Z.%2), '')<>ISNULL(CONVERT(VARCHAR(32), K.%2), '')),
    kdaDatVzPV) AS PosFrom,
  hsCislo+'-10' AS HS10, hsCislo+'-'+kdmTarifTrida AS HSTT, ISNULL(kdmDatZac, kdaDatVzPV) AS kdmDatZac,
  CASE WHEN G.cisNumKod=14 THEN G.cisUsrKod ELSE D.cisUsrKod END AS EmpType, D.cisPopis AS DruhPPV, subICO, subNazev
FROM kdaPracPom K INNER JOIN kdOsoba ON kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN saaProfese ON saaId=kda_saaId
LEFT JOIN EntityItem P ON P.eitID=kda_pwpId LEFT JOIN cisCisel M ON M.cisId=kdoRodStav_cisId LEFT JOIN cisCisel R ON R.cisId=kdaRPVduvod_cisId
LEFT JOIN cisCisel C ON C.cisId=saaKateg_cisId LEFT JOIN cisCisel G ON G.cisId=kdaSkupPrac_cisId
LEFT JOIN cisCisel D ON D.cisId=kdaPPVDruh_cisId LEFT JOIN cisSubject ON subId=kdaAgentura_subId
OUTER APPLY (SELECT TOP 1 kdmTarifTrida, kdmDatZac FROM kdMesSazby WHERE kdm_kdaId=kdaId AND kdm_mdkodId=%3 AND kdmTarifTrida>'' AND
  dbo.acfPlati4Obdobi(kdmDatZac, kdmDatKonec, %1)=1 ORDER BY kdmDatZac DESC, kdmId DESC) W
WHERE dbo.acfPlati4Obdobi(kdaDatVzPv, K.kdaDatKonPV, %1)=1)";

// Gives {1, 2, 6} as "1,2,6", a form that serves both an SQL IN list and the stored value that
// ChoiceOf splits again. An empty list gives an empty text, which an IN list can't take.
QString Joined(const QList<int>& numbers)
{
    QStringList texts;
    for (const int number : numbers) texts.append(QString::number(number));
    return texts.join(',');
}

// The reverse of what ExportEmployees puts into batch.values. withContract isn't among the stored
// values, so it keeps its default of true.
EmployeeChoice ChoiceOf(EmployeeExport kind, const ExportBatch& batch)
{
    EmployeeChoice choice{.kind = kind, .period = batch.period};
    // Skipping empty parts matters for an empty text: without it the split would give one empty
    // part, read as category 0, and the usual categories below wouldn't step in.
    for (const QString& number : batch.Value("eipHodnS1").ToText().split(',', Qt::SkipEmptyParts)) choice.categories.append(number.toInt());
    if (choice.categories.isEmpty()) choice.categories = kUsualCategories;
    choice.withoutContract = batch.Value("eipHodnB1").ToBool();
    choice.withSalaries = batch.Value("eipHodnB2").ToBool();
    return choice;
}

// Cells lie row after row in one flat vector, so a new last column means rebuilding them all. The
// callback still sees the old rows, because the new cells replace them after the loop.
void AddColumn(ResultSet& rows, const char* name, const std::function<Variant(int row)>& value)
{
    std::vector<Variant> cells;
    for (int row = 0; row < rows.Rows(); ++row) {
        // With 18 columns, row 2 begins at cell 36 and ends before cell 54.
        const auto first = rows.cells.begin() + row * qsizetype(rows.columns.size());
        cells.insert(cells.end(), first, first + qsizetype(rows.columns.size()));
        cells.push_back(value(row));
    }
    // Has to wait until the loop is over: the number of columns is the width by which rows are
    // found, and a column added sooner would shift each of them.
    rows.columns.emplace_back().name = name;
    rows.cells = std::move(cells);
}

// The other systems know rates by the hour.
double PerHour(double monthly, int year, double dailyHours)
{
    const double fund = payroll::PrumernyMesicniFond(year, dailyHours);
    // A salary of 32000 and a fund of 160 hours give 200 an hour. When there is no positive fund
    // the monthly amount is returned unchanged, which avoids a division by zero.
    return fund > 0 ? payroll::ZaokrouhliNa(-2, monthly / fund) : monthly;
}

// There are two because the queries differ: the terminal one selects kdoInternalName but neither
// surname nor first name, the attendance one the reverse.
constexpr char kWho[] = "{kdaCisPrac} {kdoPrijmeni|} {kdoJmeno|}", kWhoByName[] = "{kdaCisPrac} {kdoInternalName|}";

}

// Attendance excludes Terminals, and so does the interface, while Attendance and Interface may
// come together. A customer with hasAnet and the interface gets both; one with neither gets
// Terminals, unless hasNoTerminals leaves the list empty.
std::vector<EmployeeExport> OfferedEmployeeExports()
{
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    const bool hasInterface = IsIfsItem("ZAMEST");
    std::vector<EmployeeExport> offered;
    if (customer.hasAnet)
        offered.push_back(EmployeeExport::Attendance);
    else if (!customer.hasNoTerminals && !hasInterface)
        offered.push_back(EmployeeExport::Terminals);
    if (hasInterface) offered.push_back(EmployeeExport::Interface);
    return offered;
}

// Without an earlier export an empty batch goes through the same ChoiceOf, so the first choice
// starts from the usual categories.
EmployeeChoice LastEmployeeChoice(EmployeeExport kind)
{
    const auto last = FindLastBatch({.group = "ZAMEST", .subgroup = FormatOf(kind).subgroup});
    EmployeeChoice choice = ChoiceOf(kind, last.value_or(ExportBatch()));
    choice.withSalaries = false; // asked anew each time
    return choice;
}

QString LastEmployeeFile(EmployeeExport kind)
{
    const auto last = FindLastBatch({.group = "ZAMEST", .subgroup = FormatOf(kind).subgroup});
    return last ? last->fileName : QString();
}

// Each query text ends in an open WHERE, to which the condition for visible employments is glued
// directly; that condition therefore has to bring its own AND. The order by kdaCisPrac and kdaId
// comes last.
QString EmployeesSQL(const EmployeeChoice& choice)
{
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    const QString period = QString::number(choice.period), visible = VisibleEmploymentsCondition() + " ORDER BY kdaCisPrac, kdaId";
    switch (choice.kind) {
    case EmployeeExport::Terminals: {
        // The wish for salaries counts only when a category from 6 to 8 is chosen. Categories {1,
        // 6} with withSalaries give %2=1, which shows the pay in each row; {1, 2} give 0, and the
        // query still shows pay because both are below 6.
        const bool hasStaff = std::ranges::any_of(choice.categories, [](int one) { return one >= kFirstOfStaff && one <= kLastOfStaff; });
        // An empty choice becomes IN (0), since IN () isn't valid SQL.
        return QString::fromUtf8(kForTerminals)
                   .arg(period, QString::number(choice.withSalaries && hasStaff), QString::number(customer.hasPieceWorkers),
                       QString::number(codes::kBasicWage), QString::number(codes::kSalaryPremium))
            + " AND K.cisNumKod IN (" + (choice.categories.isEmpty() ? "0" : Joined(choice.categories)) + ')' + visible;
    }
    case EmployeeExport::Attendance: return QString::fromUtf8(kForAttendance).arg(period) + visible;
    default:
        // The column's name goes into the text because SQL takes no parameter for it. PosFrom
        // compares it with earlier months: if the last month with another assignment is 202403,
        // the present one counts from 1 April 2024; if there is none, from the start of the
        // employment.
        return QString::fromUtf8(kForInterface)
                   .arg(period, QString(customer.assignsCentres ? "kdaHs_hsId" : "kda_pwpId"), QString::number(codes::kBasicWage))
            + visible;
    }
}

// Runs the whole query and copies the wanted rows in the order of employments, whatever order the
// query has. The choice must admit the same people as the one the list was made from, or the
// lookup fails. An empty list gives the columns without rows.
ResultSet ReadChosenEmployees(const EmployeeChoice& choice, const std::vector<int>& employments)
{
    const SqlResult found = GetDB().Run(EmployeesSQL(choice));
    const ResultSet& all = found.sets.at(0);
    std::unordered_map<int, int> places;
    for (int row = 0; row < all.Rows(); ++row) places[int(all.At(row, all.Find("kdaId")).ToInt())] = row;
    ResultSet chosen{.columns = all.columns, .cells = {}};
    for (const int employment : employments) {
        const auto place = places.find(employment);
        // An employment may have left the result since the list was shown, for instance by a
        // change of category. Stopping here keeps it from silently dropping out of the export.
        if (place == places.end()) throw Error(QStringLiteral("Údaje mezitím změnil jiný uživatel. Sestavte je znovu."));
        const auto first = all.cells.begin() + place->second * qsizetype(all.columns.size());
        chosen.cells.insert(chosen.cells.end(), first, first + qsizetype(all.columns.size()));
    }
    return chosen;
}

// The choice is rebuilt from the batch, so its values must hold the categories by which the
// employments were picked. The two computed columns have to be added before the pattern names
// them.
ExportContent MakeTerminalLines(const ExportBatch& batch, const std::vector<int>& employments)
{
    ResultSet rows = ReadChosenEmployees(ChoiceOf(EmployeeExport::Terminals, batch), employments);
    // Periods are year and month in one number: 202405 / 100 is 2024.
    const int year = batch.period / 100;
    const auto number = [&](int row, const char* column) { return rows.At(row, rows.Find(column)).ToDouble(); };
    // The query fills Tarif or Plat according to the form of pay, not both. An hourly tariff is
    // taken as it is; otherwise the monthly salary is converted with the daily hours in PrepPD.
    const auto rate = [&](int row) {
        const double tariff = number(row, "Tarif");
        return Variant(tariff != 0 ? tariff : PerHour(number(row, "Plat"), year, number(row, "PrepPD")));
    };
    // The first value other than 0 wins: the percentage, then the hourly sum, then the monthly sum
    // converted to hours. With OOHProc 10 and OOHSazH 5 the result is 10.
    const auto supplement = [&](int row) {
        for (const char* const column : {"OOHProc", "OOHSazH"})
            if (const double value = number(row, column); value != 0) return Variant(value);
        return Variant(PerHour(number(row, "OOHSazM"), year, number(row, "PrepPD")));
    };
    AddColumn(rows, "Sazba", rate);
    // The rows are already one column wider here, which does no harm because cells are looked up
    // by column name.
    AddColumn(rows, "Priplatek", supplement);
    ExportContent content = FillLines({}, rows, R"(
  {kdaCisPrac:R5}{kdoInternalName:L27}{Trida|:R2}{Sazba.2:R6}{HS:N7}{Priplatek.2:R6}{Prumer.2:R7}{Profese:N5}{FormaMzdy}   0{kdoPTCislo|:N15}{:L15}X)",
        kWhoByName);
    // Turns decimal commas into points. It touches each comma in the line, in names too, but one
    // character replaces one, so the fixed positions hold.
    for (ExportRow& row : content.rows) row.lines.replaceInStrings(",", ".");
    return content;
}

// The attendance query depends on the period alone, so the choice is made directly and not read
// from the batch's values.
ExportContent MakeAttendanceLines(const ExportBatch& batch, const std::vector<int>& employments)
{
    ResultSet rows = ReadChosenEmployees({.kind = EmployeeExport::Attendance, .period = batch.period}, employments);
    for (Variant& cell : rows.cells) { // a separator would shift the columns behind it
        if (cell.GetType() == Variant::Type::Text) cell = cell.ToText().replace(';', ' ');
        // Dates become text here so that the pattern writes them in this form: 5 March 2024 as
        // 05.03.2024.
        if (cell.GetType() == Variant::Type::DateTime) cell = cell.ToDate().toString("dd.MM.yyyy");
    }
    return FillLines({}, rows, R"(
  {kdaCisPrac};{kdoJmeno|};{kdoPrijmeni|};{hsCislo|};{hsNazev|};{kdaDatVzPV|};{kdaDatKonPV|};)",
        kWho);
}

// Prepares the batch record, then hands the writing to ExportFormatToTextFile, with store as its
// prepare step. The result is the number of records it reports.
int ExportEmployees(const EmployeeChoice& choice, const std::vector<int>& employments, const QString& file)
{
    const FileFormat known = FormatOf(choice.kind);
    const QString group = QStringLiteral("ZAMEST"), subgroup = known.subgroup;
    // Takes the first format of the subgroup, so at least one must be registered.
    ExportBatch batch{.format = ReadExportFormats(group, subgroup).at(0), .period = choice.period, .fileName = file};
    // Terminals alone have a choice worth remembering. MakeTerminalLines needs these values too,
    // as it gets its categories from the batch.
    if (choice.kind == EmployeeExport::Terminals)
        batch.values = {
            {"eipHodnS1", Joined(choice.categories)}, {"eipHodnB1", choice.withoutContract}, {"eipHodnB2", choice.withSalaries}};
    const auto last = FindLastBatch({.group = group, .subgroup = subgroup}); // each format has one, which tells the latest export
    // The id must be known before store runs, since the UPDATE finds its row by it. The first
    // export adds the row and later ones reuse it.
    batch.id = last ? last->id : AddBatch(batch);
    const auto store = [&] {
        // Overwrites the previous export's data, so the next LastEmployeeChoice and
        // LastEmployeeFile answer with this one.
        GetDB().Run("UPDATE eiParams SET eipObdobi=@period, eipDatExp=@now, eipFileName=@file, eipUserName=@user, eipHodnS1=@categories, "
                    "eipHodnB1=@without, eipHodnB2=@salaries WHERE eipId=@id",
            {{"period", choice.period}, {"now", DateTime::Now()}, {"file", file}, {"user", GetApp().GetUserLogin()},
                {"categories", batch.Value("eipHodnS1")}, {"without", batch.Value("eipHodnB1")}, {"salaries", batch.Value("eipHodnB2")},
                {"id", batch.id}});
    };
    return ExportFormatToTextFile(
        batch, {.group = group, .subgroup = subgroup, .period = choice.period, .ids = employments, .prepare = store})
        .records;
}
