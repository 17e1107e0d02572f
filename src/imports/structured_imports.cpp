#include "imports/structured_imports.h"
#include "core/db.h"
#include "payroll/calc/log.h"

using payroll::FillText;

namespace {

constexpr char kEmploymentNumber[] = "*kdaCisPrac";

struct Columns { // those that the file has
    int employee = 0;
    std::vector<std::pair<QString, int>> values;
};

int ColumnNumber(const TStruDef& row) { return row.value.trimmed().toInt(); }

Columns ReadColumns(const std::vector<TStruDef>& layout)
{
    Columns columns;
    for (const TStruDef& row : layout) {
        if (ColumnNumber(row) <= 0) continue;
        if (row.name.compare(QLatin1StringView(kEmploymentNumber), Qt::CaseInsensitive) == 0)
            columns.employee = ColumnNumber(row);
        else
            columns.values.emplace_back(row.name, ColumnNumber(row));
    }
    if (columns.employee == 0) throw Error(QStringLiteral("Není uvedena povinná položka (*)"));
    return columns;
}

std::vector<TStruDef> VacationLayout()
{
    return {{kEmploymentNumber, "1"}, {"kdaDovNezkr", "2"}, {"kdaDovNarok", "3"}, {"kdaDovMin", "4"}, {"kdaDovBez", "5"},
        {"kdaDovDodat", "6"}, {"kdaDovDalsi", "7"}, {"kdaRekVolnoDalsi", "8"}};
}

LineImport ImportVacation(const std::vector<TStruDef>& layout, const QString&)
{
    const Columns columns = ReadColumns(layout);
    QStringList changes;
    for (const auto& [name, column] : columns.values) changes.append(QStringLiteral("%1=@v%2").arg(GetDB().QuoteName(name)).arg(column));
    const QString statement = "UPDATE kdaPracPom SET " + changes.join(", ") + " WHERE kdaCisPrac=@number";
    return {.write =
                [columns, statement](const LineFields& fields, ImportProtocol&) {
                    if (columns.values.empty()) return false;
                    std::vector<SqlParameter> values{{"number", fields.Number(columns.employee)}};
                    for (const auto& [name, column] : columns.values)
                        values.push_back({QStringLiteral("v%1").arg(column), fields.Number(column)});
                    if (GetDB().Run(statement, values).affected == 0)
                        throw LineRefused{FillText("Nenalezeno kdaCisPrac = \"%s\"", {fields.Text(columns.employee)})};
                    return true;
                },
        .offersLog = LineImport::When::Always,
        .logPrefix = QStringLiteral("PrevodDovolena_")};
}

constexpr StructuredImport kImports[] = {
    {"Dovolená", VacationLayout, ImportVacation},
};

}

std::span<const StructuredImport> StructuredImports() { return kImports; }
