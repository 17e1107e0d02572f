#include "imports/procedures.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "imports/batches.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/hours_top_up.h"
#include "payroll/registers/shared_data.h"
#include <QFileInfo>
#include <functional>
#include <map>
#include <optional>
#include <set>

namespace codes = payroll::codes;

namespace {

// Lines "employee|code|quantity|..|amount"; a table says which wage code each of the customer's codes is, and what it counts.
struct ConvertedCode {
    int mdkodId = 0, kind = 0;
    Variant profession;
};

std::map<QString, ConvertedCode> ReadConversion()
{
    std::map<QString, ConvertedCode> known;
    for (QueryRows row("SELECT * FROM mdkodVERBOS"); row.Next();)
        known[row.Text("KodUsrId")] = {row.Int("Kod_mdkodId"), row["KodDruh"].IsNull() ? -1 : row.Int("KodDruh"), row["KodCisProf"]};
    if (known.empty()) throw Error(QStringLiteral("Konverzní tabulka neobsahuje žádné položky."));
    return known;
}

void ConvertLine(const std::map<QString, ConvertedCode>& known, const LineFields& fields, ImportRow& row)
{
    enum Kind { Amount, Days, Hours, HoursAndAmount };
    const QString name = fields.Text(2);
    const auto found = known.find(name);
    if (found == known.end()) throw LineRefused{FillText("Kód %s nenalezen v konverzní tabulce.", {name})};
    const ConvertedCode& code = found->second;
    if (code.mdkodId == 0) throw LineRefused{FillText("Ke kódu %s není definován převodní kód.", {name})};
    if (code.kind < Amount || code.kind > HoursAndAmount)
        throw LineRefused{FillText("U kódu %s je uveden nedefinovany KodDruh (%d).", {name, code.kind})};
    row.Set("mda_kdaId", fields.Whole(1));
    row.Set("mda_mdkodId", code.mdkodId);
    row.Set("mda_saaId", code.profession);
    if (code.kind == Days) row.Set("mdaDny", fields.Number(3));
    if (code.kind == Hours || code.kind == HoursAndAmount) row.Set("mdaHod", fields.Number(3));
    if (code.kind == Amount || code.kind == HoursAndAmount) row.Set("mdaPenRuc", fields.Number(5));
    row.Set("mdaSpocit", code.kind == HoursAndAmount);
}

void ImportConversionFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol)
{
    const auto known = ReadConversion();
    const QStringList lines = ReadLines(source.name);
    staged.read = int(lines.size());
    for (int line = 0; line < lines.size(); ++line) {
        ImportRow row{.schema = schema, .line = line + 1};
        try {
            if (line < schema.headerLines) throw LineRefused{QStringLiteral("Záhlaví - ignorováno")};
            if (lines[line].trimmed().isEmpty()) throw LineRefused{QStringLiteral("Neobsahuje žádné údaje")};
            ConvertLine(known, LineFields(lines[line], '|'), row);
            staged.rows.push_back(std::move(row));
        } catch (const LineRefused& refused) {
            protocol.AddOfRow(line + 1, refused.reason);
        } catch (const Error& error) {
            protocol.AddOfRow(line + 1, error.Text());
        }
    }
}

// A workbook with a column for each wage code; an administrator keeps their list.
void ImportCodeColumnWorkbook(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol)
{
    std::vector<ImportColumn> columns;
    for (const char* field : {"mda_kdaId", "mda_hsId", "mdaZakazka"})
        for (const ImportColumn& column : schema.columns)
            if (column.field == schema.Find(field) && !column.name.isEmpty()) columns.push_back(column);
    if (columns.empty() || columns.front().field != schema.Find("mda_kdaId"))
        throw Error(QStringLiteral("Není definován sloupec s číslem zaměstnance!"));
    const size_t common = columns.size();
    for (QueryRows row("SELECT * FROM importUsrRad WHERE isr_isaId=@schema AND isrImport=1", {{"schema", schema.id}}); row.Next();) {
        const auto field = std::ranges::find(schema.fields, row.Int("isr_isId"), &ImportField::id);
        if (field != schema.fields.end())
            columns.push_back(
                {.field = int(field - schema.fields.begin()), .name = row.Text("isrXlsColumn"), .wageCode = row.Int("isr_mdkodId")});
    }
    if (columns.size() == common) throw Error(QStringLiteral("Není definován žádný sloupec se mzdovou složkou!"));
    ReadCodeColumns(schema, columns, source, staged, protocol);
    std::set<int> filled;
    for (const ImportRow& row : staged.rows) filled.insert(row.line);
    for (int line = source.firstRow; line <= source.lastRow; ++line)
        if (!filled.contains(line)) protocol.AddOfRow(line, QStringLiteral("Žádná položka k zapsání!"));
}

using Cells = std::function<Variant(int column)>; // of one row, from 1

struct Operation { // of a production system
    int employee = 0, code = 0;
    double hours = 0;
};

std::optional<Operation> ReadOperation(const ImportSchema& schema, const RpvColumns& columns, const Cells& at)
{
    constexpr int kMinutes = 60;
    const Variant operation = at(columns.operation);
    for (const QString& leftOut : schema.param1.split(',', Qt::SkipEmptyParts))
        if (!operation.IsEmpty() && operation == Variant(leftOut.trimmed().toInt())) return {};
    const QString change = at(columns.change).ToText().trimmed();
    const bool isMarked = !change.isEmpty() && schema.param2.contains(change.front());
    return Operation{int(RequireValue('I', at(columns.employee)).ToInt()), isMarked ? codes::kOverheadWage2 : codes::kOverheadWage,
        RequireValue('F', at(columns.minutes)).ToDouble() / kMinutes};
}

// An employee's operations are added up, one row for each wage code.
void ImportRpvFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol)
{
    std::map<std::pair<int, int>, double> hours;
    const auto add = [&](int line, const Cells& at) {
        try {
            if (const auto operation = ReadOperation(schema, source.rpv, at))
                hours[{operation->employee, operation->code}] += operation->hours;
        } catch (const LineRefused& refused) {
            protocol.AddOfRow(line, refused.reason);
        } catch (const Error& error) {
            protocol.AddOfRow(line, error.Text());
        }
    };
    if (QFileInfo(source.name).suffix().startsWith(QLatin1StringView("xls"), Qt::CaseInsensitive)) {
        const SheetRows sheet(source.name);
        staged.read = sheet.Count();
        for (int line = schema.headerLines + 1; line <= staged.read; ++line) add(line, [&](int column) { return sheet.At(line, column); });
    } else {
        const QStringList lines = ReadLines(source.name);
        staged.read = int(lines.size());
        for (int line = schema.headerLines + 1; line <= staged.read; ++line) {
            const LineFields fields(lines[line - 1]);
            add(line, [&](int column) { return Variant(fields.Text(column)); });
        }
    }
    for (const auto& [key, sum] : hours) {
        ImportRow row{.schema = schema};
        row.Set("mda_kdaId", key.first);
        row.Set("mda_mdkodId", key.second);
        row.Set("mdaHod", sum);
        staged.rows.push_back(std::move(row));
    }
}

// What employees have entered is filled up to the hours of their calendars.
ImportResult RunHoursTopUp(const ImportSchema& schema)
{
    ImportProtocol protocol;
    ImportResult result{.text = QStringLiteral("Přepočet hodin OK")};
    try {
        GetDB().RunInTransaction([&] {
            const int batch = NextImportBatch();
            TdmoMorvikDopocetHodin topUp(0);
            topUp.BatchNumber = batch;
            protocol.Add(QStringLiteral("***** Přepočet hodin "));
            protocol.Add({});
            for (const TdmoMorvikDopocetHodin::Employment& employment : topUp.Employments()) {
                protocol.Add(employment.number);
                topUp.Run(employment);
                ++result.rows;
            }
            for (const QString& leftOut : topUp.LeftOut()) protocol.Add(leftOut);
            if (result.rows == 0) return false;
            result.batch = batch;
            protocol.AddHeading("***** " + result.text);
            WriteBatchRow({.number = batch,
                .schema = schema.id,
                .dataType = schema.dataType,
                .source = schema.procedure,
                .protocol = protocol.Text(),
                .rows = result.rows});
            return true;
        });
    } catch (const Error& error) {
        result = {.text = error.Text(), .isFailure = true};
    }
    result.protocol = protocol.Text();
    return result;
}

constexpr UserProcedure kProcedures[] = {
    {"D1", 1, UserProcedure::None, nullptr, nullptr},
    {"MzdyP0", 1, UserProcedure::HeaderLines, ImportConversionFile, nullptr},
    {"ZEFT", 1, UserProcedure::SheetRows, ImportCodeColumnWorkbook, nullptr},
    {"AA_RPV", 1, UserProcedure::Positions, ImportRpvFile, nullptr},
    {"DOP_HOD", 1, UserProcedure::None, nullptr, RunHoursTopUp},
};

}

std::vector<const UserProcedure*> OfferedProcedures()
{
    std::vector<const UserProcedure*> offered;
    const auto& own = ShdGlob().Customer().importProcedures;
    for (const UserProcedure& one : kProcedures)
        if (GetApp().IsDeveloperMode() || std::ranges::any_of(own, [&](const char* code) { return std::string_view(code) == one.code; }))
            offered.push_back(&one);
    return offered;
}

const UserProcedure* FindProcedure(const QString& code)
{
    const auto offered = OfferedProcedures();
    const auto found = std::ranges::find_if(offered, [&](const UserProcedure* one) { return code == QLatin1StringView(one->code); });
    return found == offered.end() ? nullptr : *found;
}

QString CheckUserProcedure(const QString& code, int dataType)
{
    if (code.isEmpty()) return QStringLiteral("Není definována uživatelská procedura");
    const UserProcedure* const procedure = FindProcedure(code);
    QString problem;
    if (!procedure)
        problem = QStringLiteral("není definována");
    else if (procedure->dataType != dataType)
        problem = QStringLiteral("je definovná pro jiný typ dat");
    else if (!procedure->read && !procedure->run)
        problem = QStringLiteral("nenalezena");
    return problem.isEmpty() ? problem : FillText("Uživatelská procedura \"%s\" %s", {code, problem});
}

QString RunStagingProcedure()
{
    const QString name = QStringLiteral("acpImportDat%1").arg(GetApp().GetInstallationType());
    try {
        GetDB().Run("EXEC " + name);
    } catch (const DatabaseError& error) {
        throw Error(name + "\r\n" + error.Text());
    }
    return name;
}
