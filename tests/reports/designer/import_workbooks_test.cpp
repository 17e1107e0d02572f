/*
 * Imports Excel workbooks as reports and checks what the database, the messages and a later run of
 * the report show. The workbooks are put together in memory with a table that is fed by a query,
 * stored in the test's folder and named to the import by an observer that answers its question for
 * files. The import gives back a report ID, from which the checks read names, links and the stored
 * template. A second fixture starts the same import from the reports screen.
 */
#include "admin/package.h"
#include "core/factory.h"
#include "forms/mdi_form.h"
#include "reports/designer/import_workbooks.h"
#include "reports/designer/package.h"
#include "reports/manager/packed_template.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/program_reports.h"
#include <QFile>
#include <payroll_test.h>
#include <table_workbook.h>

namespace {

// Workbooks with this connection leave _Connections empty: their query counts as one on the
// database that is open.
constexpr char kOpenDatabase[] = "Provider=SQLOLEDB.1;Data Source=file;Initial Catalog=korvat;User ID=sa;Password=tajne";
// It goes into an XML attribute as it stands, so its quotes are written as entities. They keep the
// semicolon within the password from ending that value.
constexpr char kOutside[] = "Provider=SQLOLEDB.1;Password=&quot;taj;ne&quot;;User ID=sa;Initial Catalog=Sklad;Data Source=SRV";

// With a table that is filled by a query
QByteArray QueryWorkbook(const QString& connection, const QString& table = "Jazyky", int tables = 1)
{
    OfficePackage book = kit::TableWorkbook(table, {"lngLangCode"});
    // Both links of the workbook get the Id r1, so they can be told apart only by Type or by
    // Target.
    const auto relations = [](const std::vector<std::pair<QByteArray, QByteArray>>& targets) {
        QByteArray text = "<Relationships>";
        for (const auto& [type, target] : targets) text += "<Relationship Id='r1' Type='x/" + type + "' Target='" + target + "'/>";
        return text + "</Relationships>";
    };
    book.Write("xl/_rels/workbook.xml.rels", relations({{"worksheet", "worksheets/a.xml"}, {"connections", "connections.xml"}}));
    book.Write("xl/worksheets/_rels/a.xml.rels",
        relations(std::vector<std::pair<QByteArray, QByteArray>>(size_t(tables), {"table", "../tables/t.xml"})));
    book.Write("xl/tables/_rels/t.xml.rels", relations({{"queryTable", "../queryTables/q.xml"}}));
    book.Write("xl/queryTables/q.xml", "<queryTable name='q' connectionId='7'/>");
    book.Write("xl/connections.xml",
        QString("<connections><connection id='7' type='5'><dbPr connection='%1' command='SELECT lngLangCode_x000a_FROM _Language WHERE "
                "lngID IN (1029,1033)'/></connection></connections>")
            .arg(connection)
            .toUtf8());
    return book.Save();
}

QString StoreFile(const QString& name, const QByteArray& content)
{
    QFile file(name);
    EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
    return name;
}

}

// Answers the import's question for files at once with the names in files, one on a line. The
// inherited messages gather what the user would be told.
struct ImportChooser : TestObserver {
    QString files;
    QString AskFile(const FileQuestion&) override { return files; }
};

struct ImportTest : DatabaseTest {
    ImportChooser chooser;

    QString Store(const QString& name, const QString& connection, const QString& table = "Jazyky", int tables = 1) const
    {
        return StoreFile(folder.filePath(name + ".xlsx"), QueryWorkbook(connection, table, tables));
    }
    // Forgets the messages of an earlier import, so that their count and order belong to this one.
    // An empty list gives an empty answer, as when nobody chooses a file.
    QString Import(const QStringList& files)
    {
        chooser.messages.clear();
        chooser.files = files.join('\n');
        return ImportWorkbooks();
    }
    static QString Code(const QString& repID)
    {
        return Value("SELECT frmName FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID WHERE repID='" + repID + "'").ToText();
    }
};

TEST_F(ImportTest, TheReportShowsTheRowsOfThisDatabase)
{
    struct Viewer : ReportViewer {
        QByteArray content;
        void Show(Reports, bool) override { }
        void Email(std::unique_ptr<Report>) override { }
        QString Export(std::unique_ptr<Report>, int) override { return {}; }
        void OpenFile(const QString& name) override
        {
            QFile file(name);
            if (file.open(QIODevice::ReadOnly)) content = file.readAll();
        }
    } viewer;
    const QString name = QString("Jazyky firmy").leftJustified(60, 'x');
    const QString report = Import({Store(name, kOpenDatabase)});
    EXPECT_EQ(Code(report), name.left(50));
    EXPECT_TRUE(chooser.messages.value(0).contains(name + ".xlsx"));
    TfwReportManager(&viewer).RunReport(Code(report), nullptr, false);
    const QByteArray sheet = OfficePackage(viewer.content).Read("xl/worksheets/a.xml");
    EXPECT_TRUE(sheet.contains(">CS<") && sheet.contains(">EN<")) << sheet.toStdString();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Connections").ToInt(), 0);

    // A report keeps 50 characters of the file name, and these are taken now. The digit has to fit
    // in as well, so one more letter goes: 49 + 1.
    EXPECT_EQ(Code(Import({Store(name, kOpenDatabase)})), name.left(49) + '1');
    EXPECT_NE(Code(Import({Store("frmSestavy", kOpenDatabase)})), "frmSestavy"); // the screen
    const QString plain = Import({StoreFile(folder.filePath("Bez dotazu.xlsx"), kit::TableWorkbook("Jazyky", {"lngLangCode"}).Save())});
    EXPECT_EQ(Code(plain), "Bez dotazu");
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Reports2DataSets WHERE rep2dst_repID='" + plain + "'").ToInt(), 0);
    EXPECT_EQ(Import({}), "");
}

TEST_F(ImportTest, ConnectionsAreKnownAgainAndKeepTheirPasswords)
{
    const QString other = QString(kOutside).replace("taj;ne", "jiné");
    // toLower comes first, so the text to replace is in lower case. Case and quotes are then the
    // only differences from kOutside, and they must not make another connection.
    const QString sharing = QString(kOutside).toLower().replace("user id=sa", "user id=&quot;sa&quot;");
    const QString report = Import({Store("Stav zásob skladu náhradních dílů 1", kOutside), Store("Druhy", sharing),
        Store("Stav zásob skladu náhradních dílů 2", other)});
    constexpr char kStored[] = "|12|Provider=SQLOLEDB.1;Password=#PASS#;User ID=#LOGIN#;Initial Catalog=Sklad;Data Source=SRV";
    // Three files give two connections: the second shares that of the first, the third has another
    // password. Codes end after 30 characters, where both long names are still the same, so the
    // later one gives up its last letter for a 1. Login and password are replaced by marks.
    EXPECT_EQ(Rows("SELECT conCode,conType,conConnection FROM _Connections ORDER BY conCode DESC").join('\n'),
        QString("Stav zásob skladu náhradních d%1\nStav zásob skladu náhradních 1%1").arg(kStored));
    const ConnectionParts parts = ConnectionParts::Read(GetDB().GetFactoryByCode("Stav zásob skladu náhradních 1"));
    EXPECT_EQ(parts.host + '|' + parts.login + '|' + parts.password, "SRV|sa|jiné");
    const QByteArray stored = Value("SELECT repTemplate FROM _Reports WHERE repID='" + report + "'").ToBytes();
    // The template keeps the login but not the password. The search ends before the accented
    // letter, so it doesn't depend on how that would be encoded.
    const QByteArray connections = OfficePackage(DecompressStreamLzh(stored)).Read("xl/connections.xml");
    EXPECT_TRUE(connections.contains("User ID=sa") && !connections.contains("jin"));
}

TEST_F(ImportTest, WhatCannotBeImportedLeavesNothingBehind)
{
    const QString good = Store("Dobry", kOpenDatabase), last = Store("Posledni", kOpenDatabase);
    const int reports = int(Value("SELECT COUNT(*) FROM _Reports").ToInt());

    // Such a file is left out.
    const QString twice = Store("Dvakrat", kOutside, "Osoby", 2), old = StoreFile(folder.filePath("Stary.xls"), "\xD0\xCF\x11\xE0");
    // Two tables in a sheet and the old format are each refused with a message, and the import
    // goes on to the next file.
    EXPECT_EQ(Code(Import({twice, old, good})), "Dobry");
    ASSERT_EQ(chooser.messages.size(), 3);
    EXPECT_TRUE(chooser.messages[0].contains("(Osoby)"));
    EXPECT_TRUE(chooser.messages[1].contains("Uložte ho jako .xlsx"));
    EXPECT_FALSE(chooser.messages[2].contains("Dvakrat"));

    // An error ends the import.
    const QString broken = Store("Spatny", kOutside, QString(200, 'a'));
    // The second import of Dobry takes the name with a 1. Then the table name of 200 letters
    // fails, and the file after it isn't tried: with the one from before, two reports are added.
    // Neither the connection nor the data set of the failed file remains.
    EXPECT_EQ(Code(Import({good, broken, last})), "Dobry1");
    EXPECT_EQ(chooser.messages.size(), 1);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Reports").ToInt(), reports + 2);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Connections").ToInt(), 0);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _DataSets WHERE dstName LIKE 'aaa%'").ToInt(), 0);
}

struct ImportScreenTest : PayrollTest {
    ImportScreenTest()
        : PayrollTest({ReportsPart(), ReportDesignPart()})
    {
        RegisterAdministrationPackage();
        reportManager = CreateReportManager;
    }
    ~ImportScreenTest() override
    {
        for (TfwAdvancedForm* form : std::vector(main ? GetFormsSys().GetOpenForms() : std::vector<TfwAdvancedForm*>())) delete form;
        main.reset();
    }
};

TEST_F(ImportScreenTest, ColumnsOfTheNewReportCanBeTranslated)
{
    OpenMainWindow();
    GetForms()->OpenForm("frmRepMan");
    Work();
    ImportChooser chooser;
    chooser.files = StoreFile(folder.filePath("Jazyky.xlsx"), QueryWorkbook(kOpenDatabase));
    ASSERT_TRUE(RunAction(*GetActiveMDIForm(), "actRepImportXls"));
    EXPECT_EQ(chooser.messages.size(), 1) << chooser.messages.join('\n').toStdString();
    EXPECT_EQ(Rows("SELECT frcFieldName FROM _FormControls INNER JOIN _Forms ON frmID=frc_frvID WHERE frmName='Jazyky'"),
        QStringList("lngLangCode"));
}
