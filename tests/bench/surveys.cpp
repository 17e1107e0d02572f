// How long the surveys of earnings take, and a plant's December on its way to the headquarters: the sample company's year, each employee
// many times over.
//   bench_surveys [EMPLOYEES]
#include "exports/payment_orders.h"
#include "payroll/registers/shared_data.h"
#include "plants/plant_file.h"
#include "plants/plant_transfers.h"
#include "sample_company.h"
#include "sql/session.h"
#include "surveys/earnings_survey.h"
#include "surveys/salary_survey.h"
#include <QCoreApplication>

namespace {

constexpr int kUsualSize = 10000, kDecember = 202612, kApart = 100000; // between the numbers of two copies
constexpr char kPhrase[] = "AbCdEfGh";

// Copies all rows of people with `keys` moved. They stand as months leave them: one after the other, each employee's rows together.
void Multiply(const QString& table, const QStringList& keys, const QString& order = "copy")
{
    QStringList columns, values;
    const SqlResult rows = GetDB().Run("SELECT TOP 0 * FROM " + table);
    bool isNumbered = false;
    for (const ResultColumn& column : rows.sets.at(0).columns) {
        const bool isKey = keys.contains(column.name);
        if (column.identity && !isKey) continue;
        isNumbered |= column.identity;
        columns.append(column.name);
        values.append(isKey ? QStringLiteral("%1+copy*%2").arg(column.name).arg(kApart) : column.name);
    }
    const QString own = QStringLiteral("INSERT INTO %1 (%2) SELECT %3 FROM %1 CROSS JOIN #copies ORDER BY %4")
                            .arg(table, columns.join(','), values.join(','), order);
    const QString insert = QStringLiteral("SET IDENTITY_INSERT %1 %2 ");
    GetDB().Run(isNumbered ? insert.arg(table, "ON") + own + ' ' + insert.arg(table, "OFF") : own);
}

void MakeEmployees(int count)
{
    const auto known = int(GetDB().GetInt("SELECT COUNT(*) FROM vkdMzdList WHERE vkd_obdId=202612 AND vkdOdKd>0"));
    std::vector<Variant> numbers;
    for (int copy = 1; copy <= count / known; ++copy) numbers.push_back(copy);
    GetDB().Run("CREATE TABLE #copies (copy int NOT NULL PRIMARY KEY)");
    GetDB().InsertRows("#copies", {"copy"}, numbers);
    GetDB().RunInTransaction([] {
        Multiply("kdOsoba", {"kdoId", "kdoOsCis"});
        Multiply("kdaPracPom", {"kdaId", "kda_kdoId", "kdaCisPrac"});
        Multiply("zkdOsoba", {"kdoId", "kdoOsCis"});
        Multiply("zkdaPracPom", {"kdaId", "kda_kdoId", "kdaCisPrac"});
        Multiply("vkdMzdList", {"vkd_kdaId", "vkd_kdoId"}, "vkd_obdId,copy");
        Multiply("vpaVyplPaska", {"vpa_kdaId", "vpa_kdoId"}, "vpa_obdId,copy");
        return true;
    });
}

}

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const SampleCompany company(payroll::LiveSampleYear);
    company.LogIn();
    const std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    MakeEmployees(argc > 1 ? atoi(argv[1]) : kUsualSize);

    const auto count = [](const char* table) { return GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM %1").arg(table)); };
    MeasureRows("survey of a year", [&] {
        BuildIspvData(kOwnSurvey, {kDecember, 365});
        return count("ispvTREX");
    });
    MeasureRows("survey of salaries", [&] {
        BuildIspData({.year = kDecember / 100, .months = 12});
        return count("ispMFZam");
    });

    const PlantMonth month{.plant = 1, .number = "01", .period = kDecember};
    BuildPaymentOrders({.period = kDecember});
    GetDB().Run("INSERT INTO GSeznamZZ (gzzCislo) VALUES ('01')");
    sql::SessionOptions source;
    source.path = company.PathOf("Korvat.db").toStdString();
    sql::Session(source).SaveCopy(company.PathOf("Korvat_JU01.db").toStdString());
    const auto takeOver = [&](std::vector<PlantRows> tables) {
        int rows = 0;
        GetDB().RunInTransaction([&] {
            for (PlantRows& table : tables) {
                rows += table.Count();
                TakeOver(std::move(table), month);
            }
            return true;
        });
        return rows;
    };
    for (const char* const what : {"plant's month", "plant's month, again"})
        MeasureRows(what, [&] {
            const auto plant = ConnectToPlant(month.number);
            std::vector<PlantRows> tables;
            for (const PlantTable& table : PlantTables()) tables.push_back(ReadPlantRows(*plant, table, month));
            return takeOver(std::move(tables));
        });
    QByteArray file;
    MeasureRows("its file written", [&] {
        for (const PlantTable& table : PlantTables()) file += WritePlantRows(ReadPlantRows(GetDB(), table, month), month, kPhrase);
        return file.size();
    });
    std::vector<PlantRows> tables;
    MeasureRows("its file read", [&] {
        tables = ReadPlantFile(file, month, kPhrase);
        return tables.size();
    });
    MeasureRows("and taken over", [&] { return takeOver(std::move(tables)); });
    return 0;
}
