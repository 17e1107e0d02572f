// The payroll's run on a database server, with the real driver between.
#include "data/server_database.h"
#include "sample_month.h"
#include <sql_server.h>

TEST_F(SampleMonth, ARunOnAServerGivesWhatItGivesOnAFile)
{
    // All columns but the numbers of rows and the times at which they were written
    const auto written = [&](const QString& table) {
        const ResultSet rows = database->Execute("SELECT * FROM " + table).sets.at(0);
        QStringList lines;
        for (int row = 0; row < rows.Rows(); ++row) {
            QStringList cells;
            for (int i = 0; i < int(rows.columns.size()); ++i)
                if (rows.columns[i].type != FieldType::DateTime && rows.columns[i].name != table.left(3) + "Id")
                    cells.append(rows.columns[i].name + '=' + rows.At(row, i).ToText());
            lines.append(cells.join(' '));
        }
        lines.sort();
        return lines;
    };
    const QStringList tables{"vpaVyplPaska", "vkdMzdList", "infProtokol", "kdaPracPom", "kdOsoba", "mdaMesData"};
    std::vector<QStringList> onFile;
    for (const bool isServed : {false, true}) {
        const kit::SqlServer server({.folder = folder.path()});
        if (isServed) {
            database = OpenServerDatabase(
                {.host = server.Host(), .database = "copy", .login = server.Settings().login, .password = server.Settings().password});
        } else {
            database.reset();
            for (const QString& name : QDir(folder.path()).entryList(QDir::Files))
                QFile::copy(folder.filePath(name), folder.filePath(QString(name).replace("sample", "copy")));
            database = OpenEmbeddedDatabase(folder.filePath("sample.db"));
        }
        const payroll::RunResult result = Run();
        ASSERT_EQ(result.outcome, payroll::RunOutcome::Done) << result.messages.join('\n').toStdString();
        EXPECT_GT(result.lines, 900);
        for (int i = 0; i < tables.size(); ++i)
            if (isServed)
                EXPECT_EQ(written(tables[i]), onFile[size_t(i)]) << tables[i].toStdString();
            else
                onFile.push_back(written(tables[i]));
        database.reset();
    }
}
