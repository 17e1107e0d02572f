// How long a clerk waits for a month's hours from a text file, with a line for each employee.
//   bench_imports [EMPLOYEES]
#include "core/app.h"
#include "core/db.h"
#include "core/new_database.h"
#include "imports/import_run.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QFile>
#include <QTemporaryDir>

namespace {

constexpr int kUsualSize = 10000, kFirst = 100001;

// The person and the employment share one number, which is also kdaCisPrac, the one written into
// the text file. IDENTITY_INSERT lets kdaId be given and is switched off again at the end.
void MakeEmployees(int count)
{
    std::vector<Variant> ids;
    for (int id = kFirst; id < kFirst + count; ++id) ids.emplace_back(id);
    GetDB().Run("CREATE TABLE #n (id int NOT NULL PRIMARY KEY)");
    GetDB().InsertRows("#n", {"id"}, ids);
    GetDB().Run(
        "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName) SELECT id,id,'Osoba' FROM #n; SET IDENTITY_INSERT kdaPracPom ON; INSERT "
        "INTO kdaPracPom (kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaHs_hsId,kda_saaId) SELECT id,id,id,1,1,1 FROM #n; SET "
        "IDENTITY_INSERT kdaPracPom OFF");
}

// Describes the file that main writes: fields split by semicolons. The structures 11 to 14 become
// the fields 1 to 4, because the position is isId-10. Returns the key that the database gave to
// the schema.
int MakeSchema()
{
    const Variant schema =
        GetDB().Run("INSERT INTO importSchema (isaTypDat,isaFormat,isaTxdOddelovac,isaKdoKda) VALUES (1,0,';',1)").identity;
    GetDB().Run(
        "INSERT INTO importUsrDef (isu_isaId,isu_isId,isuFieldPos,isuImport) SELECT @schema,isId,isId-10,1 FROM importStruct WHERE isId "
        "BETWEEN 11 AND 14",
        {{"schema", schema}});
    return int(schema.ToInt());
}

}

int main(int argc, char** argv)
{
    const QCoreApplication app(argc, argv);
    const int employees = argc > 1 ? atoi(argv[1]) : kUsualSize;
    const QTemporaryDir folder;
    MakeDatabase({folder.filePath("Korvat.db"), SOURCE_DIR "/database", "heslo", payroll::LiveSampleMonths});
    GetApp().SetDataPath(folder.path());
    GetDBSys().Connect("Host=file\nDatabase=Korvat");
    // The password must be the one given to MakeDatabase above. Nothing is measured without a
    // login.
    if (GetAppSys().LoginUser({.userName = "ADMIN", .password = "heslo"}) != LoginResult::OK) return 1;
    const auto shared = MakeShdGlob();
    shared->SetCurrentPeriod();
    shared->LoadSettings();
    MakeEmployees(employees);

    QFile file(folder.filePath("hours.txt"));
    if (!file.open(QFile::WriteOnly)) return 1;
    // A line reads "100001;1200;1;7,5": four fields, as the schema has. The comma is a decimal one
    // and doesn't clash with the separator.
    for (int id = kFirst; id < kFirst + employees; ++id) file.write(QByteArray::number(id) + ";1200;1;7,5\n");
    // Closing writes out what QFile still holds in its buffer. Without it the import could miss
    // the last lines.
    file.close();
    const int schema = MakeSchema();
    // Started after the file and the schema are made, but reading the schema is within the time.
    QElapsedTimer timer;
    timer.start();
    const ImportResult result = RunDataImport(ReadImportSchema(schema), {.name = file.fileName()});
    printf("%-32s %7.3f s, %d rows\n", "hours of all employees", double(timer.elapsed()) / 1000, result.rows);
    // Fails unless each line of the file became a row, so a quick import that skips lines doesn't
    // pass.
    return result.rows == employees ? 0 : 1;
}
