// What companies that work already get from a new version. tools/release keeps the last one in last_version/.
#include "core/factory.h"
#include "sample_month.h"
#include <QCryptographicHash>
#include <QProcess>

namespace {

QString Kept(const char* name) { return kit::source("tests/payroll/last_version/") + QLatin1StringView(name); }

QByteArray Read(const QString& name)
{
    QFile file(name);
    return file.open(QFile::ReadOnly) ? file.readAll() : QByteArray();
}

QMap<QString, QByteArray> ScriptsNow()
{
    QMap<QString, QByteArray> hashes;
    const QDir database(kit::source("database"));
    for (const char* part : {"schema", "sessions", "seed", "routines", "definitions", "sample"})
        for (const QString& name : QDir(database.filePath(part)).entryList({"*.sql"}, QDir::Files)) {
            const QString script = QString(part) + '/' + name;
            hashes[script] = QCryptographicHash::hash(Read(database.filePath(script)), QCryptographicHash::Sha256).toHex();
        }
    return hashes;
}

// What a new version adds to code lists, people may have typed already.
void TypeWhatIsNew(Database& last, Database& now)
{
    for (const QString& list : last.Tables()) {
        const QStringList keys = last.KeyColumns(list);
        if (!list.startsWith("cis") || keys.size() != 1) continue;
        QStringList names;
        bool isNumbered = false;
        for (const ResultColumn& column : last.Describe("SELECT * FROM " + list)) {
            names.append(column.name);
            isNumbered |= column.identity;
        }
        if (isNumbered) continue;
        const ResultSet rows = now.Execute("SELECT " + names.join(',') + " FROM " + list).sets.at(0);
        const int key = rows.Find(keys[0]), width = int(names.size());
        for (int row = 0; row < rows.Rows(); ++row)
            if (last.Execute("SELECT 1 FROM " + list + " WHERE " + keys[0] + "=@key", {{"key", rows.At(row, key)}}).Value().IsNull())
                last.InsertRows(list, names, {rows.cells.begin() + row * width, rows.cells.begin() + (row + 1) * width});
    }
}

}

TEST(Version, CompaniesGetEachChangeOfTheScripts)
{
    const int last = Read(Kept("version")).trimmed().toInt(), now = Read(kit::source("database/version")).trimmed().toInt();
    ASSERT_GE(last, 1);
    QMap<QString, QByteArray> scripts = ScriptsNow();
    bool isNew = false;
    for (const QByteArray& line : Read(Kept("scripts.txt")).split('\n')) {
        const QString name = QString::fromUtf8(line.mid(66));
        if (!name.contains('/')) continue;
        const bool isSame = scripts.take(name) == line.left(64);
        const bool runsOnce = name.startsWith("schema/") || name.startsWith("sessions/") || name.startsWith("seed/");
        EXPECT_TRUE(isSame || !runsOnce) << name.toStdString()
                                         << " ran in companies that exist: put it back, and add a new file for the change";
        isNew |= !isSame && !name.startsWith("sample/");
    }
    for (const QString& added : scripts.keys()) isNew |= !added.startsWith("sample/");
    EXPECT_TRUE(!isNew || now > last) << "The scripts have changed since version " << last
                                      << ": raise the number in database/version, or older programs take the change back";
}

TEST_F(SampleMonth, ACompanyOfTheLastVersionIsPaidAndClosed)
{
    database.reset();
    const QString file = folder.filePath("company.db");
    QProcess unpack;
    unpack.setStandardOutputFile(file);
    unpack.start("gzip", {"-dc", Kept("company.db.gz")});
    ASSERT_TRUE(unpack.waitForFinished() && unpack.exitCode() == 0);
    const QStringList paid = [&] {
        database = OpenEmbeddedDatabase(folder.filePath("sample.db"));
        EXPECT_EQ(Run().outcome, payroll::RunOutcome::Done);
        return Rows("SELECT COUNT(DISTINCT vpa_kdaId) FROM vpaVyplPaska WHERE vpa_obdId=202605");
    }();

    TypeWhatIsNew(*OpenEmbeddedDatabase(file), *database);
    database = OpenDatabaseFile(file, false); // brings it up to date
    EXPECT_EQ(Run().outcome, payroll::RunOutcome::Done);
    EXPECT_EQ(Rows("SELECT COUNT(DISTINCT vpa_kdaId) FROM vpaVyplPaska WHERE vpa_obdId=202605"), paid);
    struct : payroll::RunObserver {
        bool Ask(const QString&) override { return true; }
    } clerk;
    const payroll::RunResult closed = payroll::CloseMonth({.userId = "1", .sessionId = kSession}, *database, clerk);
    EXPECT_EQ(closed.outcome, payroll::RunOutcome::Done) << closed.messages.join('\n').toStdString();
    EXPECT_EQ(Rows("SELECT obdId FROM cisObdobi WHERE obdAktualni=1"), QStringList("202606"));
}
