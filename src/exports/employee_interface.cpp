// Employees for the outside ERP system: lines in tables that it reads by itself. It says itself which schemas it wants.
#include "base/texts.h"
#include "core/db.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "exports/accounting_interface.h"
#include "exports/employee_exports.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include <functional>
#include <set>

namespace {

using InterfaceLine = std::vector<std::pair<const char*, Variant>>; // columns and their values
using EmployeeCells = std::function<const Variant&(const char* column)>;

// One Receiver serves one run over the schemas, so what it remembers in written carries over from
// schema to schema. The customer's rules are held by reference and must outlive it.
struct Receiver { // whom the lines are for
    QString company;
    const payroll::CustomerRules& customer;
    std::set<QString> written; // what is told once for a person

    // With namesByPerson, two employments of one person share a key; otherwise each goes under its
    // own kdaCisPrac.
    Variant KeyOf(const EmployeeCells& row) const { return row(customer.namesByPerson ? "kdoOsCis" : "kdaCisPrac").ToText(); }
    // Asking also marks the person, so a second call with the same arguments answers false. The
    // prefix keeps schemas apart: "P123" and "C123" are separate entries.
    bool IsFirst(const char* what, const Variant& person) { return written.insert(what + person.ToText()).second; }
};

// The same day that the queries put in place of a missing end of employment.
const QDate kForever(4000, 12, 31);

// With namesByPerson the person's first row in the chosen order supplies the line, and further
// employments give none. Otherwise there is a line for each employment. The company and the key
// are left to MakeBatches, as the line doesn't begin with S1.
std::vector<InterfaceLine> Person(Receiver& to, const EmployeeCells& row)
{
    if (to.customer.namesByPerson && !to.IsFirst("P", row("kdoOsCis"))) return {};
    // In S26 F becomes 2 and whatever else the column holds, even nothing, becomes 1.
    InterfaceLine line{{"S3", "IFSAPP"}, {"S8", row("kdaPrimarniPP").ToBool() ? "1" : "0"}, {"S10", row("kdoOsCis").ToText()},
        {"S11", row("kdoInternalName")}, {"S12", row("kdoJmeno")}, {"S13", row("kdoPrijmeni")},
        {"S26", row("kdoPohlavi").ToText() == "F" ? "2" : "1"}, {"N1", row("KatNumKod")}, {"D1", row("kdoDatNar")}};
    constexpr int kBirthday = 6; // digits of a birth number
    // Splits the number after six digits: 1234567890 goes out as 123456 and 7890. It reads the raw
    // column, not RodneCislo, whose filler of ones would look like a real number.
    if (const QString number = row("kdoRodCislo").ToText(); !number.isEmpty())
        line.insert(line.end(), {{"S21", number.left(kBirthday)}, {"S22", number.mid(kBirthday)}});
    // Titles go out separately with the personal data, or else joined in one column, whose place
    // depends on the customer.
    if (to.customer.handsOverPersonalData)
        line.insert(line.end(),
            {{"S15", row("kdoTitul")}, {"S17", row("kdoRodJmeno")}, {"S18", row("kdoTitulZa")}, {"S24", row("RodStav")},
                {"S29", row("kdoRodMisto")}});
    else
        line.push_back({to.customer.hasLateTitles ? "S19" : "S20", row("Titul")});
    if (to.customer.handsOverAgencies) line.push_back({"S30", row("kdoPTCislo")});
    return {line};
}

// Gives one line per employment, with fixed codes and its dates; an employment without an end runs
// to 4000-12-31.
std::vector<InterfaceLine> Schedule(Receiver&, const EmployeeCells& row)
{
    return {{{"S3", "X"}, {"S4", "1"}, {"D1", row("kdaDatVzPV")}, {"D2", row("kdaDatKonPV")}}};
}

// EmpType comes ready from the query: the code of the employee's group if that group's number is
// 14, otherwise the code of the kind of employment.
std::vector<InterfaceLine> EmployedTime(Receiver& to, const EmployeeCells& row)
{
    InterfaceLine line{{"S4", row("EmpType")}, {"D1", row("kdaDatVzPV")}, {"D2", row("kdaDatKonPV")}};
    if (to.customer.handsOverPersonalData) line.push_back({"N2", row("DuvodRPV").ToInt()});
    return {line};
}

// Sends the cost centre or the position, by the same rule with which EmployeesSQL picks the column
// behind PosFrom; the two must agree, or the date would belong to the other assignment.
std::vector<InterfaceLine> Assignment(Receiver& to, const EmployeeCells& row)
{
    const Variant& assignment = row(to.customer.assignsCentres ? "HS10" : "pwpCode");
    // HS10 is the centre with "-10" behind it, and SQL makes the whole NULL when the centre is
    // missing. Such an employment gets no line.
    if (assignment.IsEmpty()) return {};
    InterfaceLine line{{"S3", assignment}, {"S4", "1"}, {"D1", row("PosFrom")}};
    if (!to.customer.assignsCentres) line.push_back({"D2", row("kdaDatKonPV")});
    if (to.customer.addsCentres) line.push_back({"S5", row("hsCislo")});
    return {line};
}

// HSTT joins centre and tariff class, for example "310-7". If either is missing the whole is NULL
// and there is no line. The date is the start of the rate that gave the class, or that of the
// employment.
std::vector<InterfaceLine> Job(Receiver&, const EmployeeCells& row)
{
    if (row("HSTT").IsEmpty()) return {};
    return {{{"S3", row("HSTT")}, {"D1", row("kdmDatZac")}}};
}

// Its rows come from ReadProperties, not from the employees' query, so it may read just the few
// columns selected there. S1 stands first on purpose: that tells MakeBatches that the line brings
// its own keys.
std::vector<InterfaceLine> Property(Receiver& to, const EmployeeCells& row)
{
    InterfaceLine line{
        {"S1", row("kdoOsCis").ToText()}, {"S2", to.company}, {"S3", to.KeyOf(row)}, {"S4", row("Identifikator")}, {"S5", row("Hodnota")}};
    if (to.customer.handsOverPersonalData) line.push_back({"D2", row("kdaDatKonPV")});
    return {line};
}

// Gives a line for each contact that is filled in, once per person: someone with a mobile phone
// and an e-mail gets two, and a second employment adds none. Lines begin with S1, so they keep
// their own keys.
std::vector<InterfaceLine> Contacts(Receiver& to, const EmployeeCells& row)
{
    constexpr std::pair<const char*, const char*> kMethods[] = {
        {"kdoMobilePhone", "MOBILE"}, {"kdoJobPhone", "PHONE"}, {"kdoJobFax", "FAX"}, {"kdoJobEmail", "E_MAIL"}};
    std::vector<InterfaceLine> lines;
    if (!to.IsFirst("C", row("kdoOsCis"))) return lines;
    for (const auto& [column, method] : kMethods)
        if (!row(column).IsEmpty())
            lines.push_back(
                {{"S1", "PERSON"}, {"S2", row("kdoOsCis").ToText()}, {"S3", row(column)}, {"S5", "TRUE"}, {"S6", "FALSE"}, {"S8", method}});
    return lines;
}

// The query fills kdaPrumerPPU just for kdaPremieSk=1, so other employments send a line without a
// value in N3. The cost holds from the database server's today.
std::vector<InterfaceLine> Cost(Receiver& to, const EmployeeCells& row)
{
    return {{{"S3", to.KeyOf(row)}, {"N3", row("kdaPrumerPPU")}, {"D1", row("DatDnes")}, {"D2", kForever}}};
}

// The id is both what ifsParams must name to switch the schema on and what is written as
// SCHEMA_ID. The function turns one row into any number of lines, none included.
struct EmployeeSchema {
    const char *description, *id;
    std::vector<InterfaceLine> (*write)(Receiver& to, const EmployeeCells& row);
};
// Batches are made and written in this order, whatever order the settings have.
constexpr EmployeeSchema kSchemas[] = {
    {"osoby", "COMPANY_PERSON", Person},
    {"rozvrhy a pravidla", "WORK_SCHED_ASSIGN", Schedule},
    {"období pracovně právního vztahu", "EMP_EMPLOYED_TIME", EmployedTime},
    {"přiřazení k pracovním místům", "COMPANY_PERS_ASSIGN", Assignment},
    {"přehled - funkce", "EMP_JOB_ASSIGN", Job},
    {"různé info", "COMP_PERS_PROP", Property},
    {"komunikační metody", "COMM_METHOD", Contacts},
    {"standardní náklady zaměstnance", "COMPANY_PERS_COST", Cost},
};

// Properties: %1 the period. "(what, value)" of each employment
constexpr char kProperties[] =
    "SELECT * FROM (SELECT kdoOsCis, kdaCisPrac, ISNULL(kdaDatKonPV, '4000-12-31') AS kdaDatKonPV, Identifikator, "
    "CONVERT(VARCHAR(255), Hodnota) AS Hodnota FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId %2 WHERE "
    "dbo.acfPlati4Obdobi(kdaDatVzPV, kdaPracPom.kdaDatKonPV, %1)=1%3) V WHERE Hodnota>'' ORDER BY ";

// Makes five candidate rows per employment, and the outer query drops those without a value. With
// 160 hours and kdaPdSkut 8, ZDOVD is 20 and ZDOVH is 160; if kdaPdSkut or kdaDovPocTydnu isn't
// positive, hours is NULL and both rows vanish, without a division by zero. The account comes with
// the primary employment alone.
constexpr char kPersonalData[] = R"(
LEFT JOIN cisSubject ON subId=kdoCisloZP_subId
OUTER APPLY (SELECT TOP 1 kds_cucId FROM kdSrazky WHERE kdaPrimarniPP=1 AND kds_kdoId=kdoId AND kds_mdkodId=7900 AND
  dbo.acfPlati4Obdobi(kdsDatZac, kdsDatKonec, %1)=1 ORDER BY kdsId) U
LEFT JOIN cisUcet ON cucId=kds_cucId LEFT JOIN cisBanka ON banId=cuc_banId
OUTER APPLY (SELECT CASE WHEN kdaDovPocTydnu>0 AND kdaPdSkut>0 THEN
  ISNULL(kdaDovMin, 0)+ISNULL(kdaDovBez, 0)+ISNULL(kdaDovDalsi, 0)+ISNULL(kdaDovDodat, 0) END AS hours) D
CROSS APPLY (SELECT 'ZP' AS Identifikator, CASE WHEN kdaPrimarniPP=1 THEN subPojKod END AS Hodnota
  UNION ALL SELECT 'UCET', dbo.acfGetBankUcet(cucId, 0, 0, 0) UNION ALL SELECT 'BANKA', banKod
  UNION ALL SELECT 'ZDOVD', CONVERT(VARCHAR(30), hours/kdaPdSkut) UNION ALL SELECT 'ZDOVH', CONVERT(VARCHAR(30), hours)) P)";

// Like its two siblings it must supply the columns Identifikator and Hodnota, which the outer
// query reads. An employment without an agency has a NULL value and drops out there.
constexpr char kAgencies[] =
    "LEFT JOIN cisSubject ON subId=kdaAgentura_subId CROSS APPLY (SELECT 'AGEID' AS Identifikator, subICO AS Hodnota) P";

// IDMIMOEVID takes the code set on the employment itself and falls back on the earliest change
// that holds in the period.
constexpr char kRegisters[] = R"(
LEFT JOIN saaProfese ON saaId=kda_saaId LEFT JOIN cisCisel K ON K.cisId=saaKateg_cisId LEFT JOIN cisCisel E ON E.cisId=kdaEsDruh_cisId
OUTER APPLY (SELECT TOP 1 cisUsrKod AS change FROM kdcKdZmeny INNER JOIN cisCisel ON cisId=kdc_cisId WHERE kdc_kdaId=kdaId AND kdc_tcId=170 AND
  dbo.acfPlati4Obdobi(kdcDatumOd, kdcDatumDo, %1)=1 ORDER BY kdcDatumOd, kdcId) Z
CROSS APPLY (SELECT 'IDKAT' AS Identifikator, K.cisUsrKod AS Hodnota UNION ALL SELECT 'IDMIMOEVID', ISNULL(E.cisUsrKod, change)) P)";

// One set of properties is read, not a mixture: personal data goes before agencies, and a customer
// with neither gets the register codes.
ResultSet ReadProperties(int period)
{
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    const char* const values = customer.handsOverPersonalData ? kPersonalData : customer.handsOverAgencies ? kAgencies : kRegisters;
    const QString order = customer.handsOverPersonalData ? "kdoOsCis, kdaCisPrac, Identifikator" : "kdaCisPrac, Identifikator";
    // The inserted texts come first because two of them contain %1 themselves; the period, filled
    // in afterwards, then reaches those places too.
    const QString sql =
        QString::fromUtf8(kProperties).replace("%2", QString::fromUtf8(values)).replace("%3", VisibleEmploymentsCondition());
    return GetDB().Run(QString(sql).replace("%1", QString::number(period)) + order).sets.at(0);
}

// Settings that name a schema unknown to kSchemas are passed over. The pointers lead into that
// constant table and stay valid.
std::vector<const EmployeeSchema*> WantedSchemas()
{
    QStringList wanted;
    for (QueryRows row("SELECT ifsItem FROM ifsParams WHERE ifsParamType='Z' AND LOWER(ifsPMItem)='true'"); row.Next();)
        wanted.append(row.Text("ifsItem"));
    std::vector<const EmployeeSchema*> schemas;
    for (const EmployeeSchema& schema : kSchemas)
        if (wanted.contains(QLatin1StringView(schema.id))) schemas.push_back(&schema);
    return schemas;
}

// Becomes one batch in the database, with an id of its own.
struct SchemaBatch {
    const EmployeeSchema* schema;
    std::vector<InterfaceLine> lines;
};

// Computes the lines without writing anything, so it can run first for a count and again for the
// real export. Each run begins with a fresh Receiver; otherwise the second would find its people
// already marked and leave them out. Schemas without lines get no batch.
std::vector<SchemaBatch> MakeBatches(
    const std::vector<const EmployeeSchema*>& schemas, const EmployeeChoice& choice, const std::vector<int>& employments)
{
    Receiver to{.company = GetIfsCompany(), .customer = ShdGlob().Customer(), .written = {}};
    const ResultSet employees = ReadChosenEmployees(choice, employments);
    std::vector<SchemaBatch> batches;
    for (const EmployeeSchema* const schema : schemas) {
        const ResultSet rows = schema->write == Property ? ReadProperties(choice.period) : employees;
        SchemaBatch batch{schema, {}};
        StartDetail(rows.Rows());
        for (int i = 0; i < rows.Rows(); ++i, StepDetail()) {
            const EmployeeCells row = [&](const char* column) -> const Variant& { return rows.At(i, rows.Find(column)); };
            for (const InterfaceLine& line : schema->write(to, row)) {
                // Looks at the first pair only, so a line with its own keys must begin with S1,
                // and no line may be empty. Schedule begins with S3 and gets company and key in
                // front; Contacts begins with S1 and stays as it is. The string_view makes this a
                // comparison of text, not of pointers.
                const bool hasOwnKeys = line.front().first == std::string_view("S1");
                InterfaceLine whole = hasOwnKeys ? InterfaceLine() : InterfaceLine{{"S1", to.company}, {"S2", to.KeyOf(row)}};
                whole.insert(whole.end(), line.begin(), line.end());
                batch.lines.push_back(std::move(whole));
            }
        }
        if (!batch.lines.empty()) batches.push_back(std::move(batch));
    }
    return batches;
}

// Lines of one schema may have different columns, while the insert needs rows of equal width. So
// the columns are gathered first, and each line is then spread over them.
void WriteSchemaBatch(const SchemaBatch& batch)
{
    const int id = NextIfsBatchId();
    // The order must match the five values that start each row below.
    QStringList columns{"EXECUTE_BATCH_ID", "LINE_ID", "SCHEMA_ID", "IE_DATA_LINE_STATUS", "ROWVERSION"};
    const qsizetype fixed = columns.size();
    for (const InterfaceLine& line : batch.lines)
        for (const auto& [column, value] : line)
            if (!columns.contains(QLatin1StringView(column))) columns.append(column);
    std::vector<Variant> cells;
    const Variant now = DateTime::Now();
    for (int number = 0; const InterfaceLine& line : batch.lines) {
        cells.insert(cells.end(), {id, ++number, batch.schema->id, "READY", now});
        // Where this row begins. With 12 columns the second row's fixed cells bring the size to
        // 17, so first is 12; the resize then fills the row up to 24 with empty cells.
        const size_t first = cells.size() - size_t(fixed);
        cells.resize(first + size_t(columns.size()));
        for (const auto& [column, value] : line) cells[first + size_t(columns.indexOf(QLatin1StringView(column)))] = value;
    }
    GetDB().InsertRows("ie_data_line_tab", columns, cells);
    AddIfsBatch(id, FillText("KORVAT - %s", {QString::fromUtf8(batch.schema->description)}), 0, true);
}

// Concerns customers with agencies alone; others pass without a question. False means that the
// user declined, and then the advice has been shown.
bool AreRatesAgreed(const EmployeeChoice& choice, const std::vector<int>& employments)
{
    if (!ShdGlob().Customer().handsOverAgencies) return true;
    const ResultSet rows = ReadChosenEmployees(choice, employments);
    int without = 0;
    // The query already replaces an average of 0 with kdaPravPPU, so a zero found here means that
    // neither gives a rate. Rows without kdaPremieSk=1 have no rate by design and don't count.
    for (int row = 0; row < rows.Rows(); ++row)
        without += rows.At(row, rows.Find("kdaPremieSk")).ToInt() == 1 && rows.At(row, rows.Find("kdaPrumerPPU")).ToDouble() == 0;
    if (without == 0 || ConfirmRisk(FillText("Tabulka obsahuje nulové hodnoty hodinových sazeb (%dx)!\r\n\r\nExportovat?", {without})))
        return true;
    FwMessageDlg(QStringLiteral("Zadejte k pracovním poměrům a znovu sestavte podklady pro export."), DialogType::Information);
    return false;
}

size_t CountLines(const std::vector<SchemaBatch>& batches)
{
    size_t lines = 0;
    for (const SchemaBatch& batch : batches) lines += batch.lines.size();
    return lines;
}

// Questions come first and writing last: the schemas, the rates, a trial run for the count, the
// user's consent, and then the transaction. The schemas are read once, so both runs use the same
// ones.
bool ExportLines(const EmployeeChoice& choice, const std::vector<int>& employments)
{
    const std::vector<const EmployeeSchema*> schemas = WantedSchemas();
    if (schemas.empty()) throw Error(QStringLiteral("Není označeno žádné schéma pro export!"));
    if (!AreRatesAgreed(choice, employments)) return false;
    // The hourglass and the progress window live just as long as this call, so they are gone
    // before the next question appears.
    const auto make = [&] {
        const CursorGuard busy(CursorKind::Hourglass);
        const ProgressForm progress(QStringLiteral("IFS"));
        return MakeBatches(schemas, choice, employments);
    };
    // Of the trial run only the count is kept; its lines are discarded.
    const size_t shown = CountLines(make());
    if (FwMessageDlg(QStringLiteral("Export úspěšně dokončen.\r\n\r\nZapsat do databáze?"), DialogType::Confirmation, mbYesNo)
        != DialogResult::Yes)
        return false;
    return GetDB().RunInTransaction([&] { // made again from what holds now
        const std::vector<SchemaBatch> batches = make();
        // Compares the number of lines, not their contents: a value corrected meanwhile goes out
        // in its new form, but a line more or less stops the export before anything is written.
        if (CountLines(batches) != shown) throw Error(QStringLiteral("Údaje mezitím změnil jiný uživatel.\r\n\r\nExport neproveden"));
        for (const SchemaBatch& batch : batches) WriteSchemaBatch(batch);
        return true;
    });
}

}

// Turns an Error from any step into a message and false, so callers needn't catch it. Exceptions
// of other types pass through.
bool ExportEmployeesToIfs(const EmployeeChoice& choice, const std::vector<int>& employments)
{
    try {
        return ExportLines(choice, employments);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}
