// Employees as attendance terminals and other programs read them.
#include "base/code_pages.h"
#include "exports/employee_exports.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include <QFile>
#include <test_session.h>

struct EmployeeExportsTest : DatabaseTest {
    const QString file = folder.filePath("lidé.txt");
    EmployeeExportsTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        UseInstallation(0);
    }
    // The settings are held in memory, so a new type in the table takes effect once they are
    // loaded again.
    static void UseInstallation(int type)
    {
        GetDB().Run("UPDATE _Organization SET sogType=@type", {{"type", type}});
        ShdGlob().SetCurrentPeriod();
        ShdGlob().LoadSettings();
    }
    // Runs the query for the choice and returns the employments in the order it lists them.
    static std::vector<int> Listed(const EmployeeChoice& choice)
    {
        const SqlResult found = GetDB().Run(EmployeesSQL(choice));
        std::vector<int> employments;
        for (int row = 0; row < found.sets.at(0).Rows(); ++row)
            employments.push_back(int(found.sets[0].At(row, found.sets[0].Find("kdaId")).ToInt()));
        return employments;
    }
    QStringList Lines() const
    {
        QFile written(file);
        EXPECT_TRUE(written.open(QFile::ReadOnly));
        // chopped(2) takes off the last line end, which would otherwise give an empty line after
        // the split.
        return StringToWideCP(written.readAll(), 1250).chopped(2).split("\r\n");
    }
    static QString Refusal(const std::function<void()>& work)
    {
        try {
            work();
        } catch (const Error& error) {
            return error.Text();
        }
        // Reached when nothing was thrown, so a missing refusal shows as an empty text.
        return {};
    }
    // Though declared last, it is set before the constructor's body runs, where UseInstallation
    // already needs ShdGlob().
    std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();
};

TEST_F(EmployeeExportsTest, TerminalsGetALineOfFixedColumns)
{
    EmployeeChoice choice = LastEmployeeChoice(EmployeeExport::Terminals);
    choice.period = 202606;
    std::vector<int> employments = Listed(choice);
    EXPECT_EQ(ExportEmployees(choice, employments, file), 44);
    const QStringList lines = Lines();
    // The widths listed below add up to 101.
    for (const QString& line : lines) EXPECT_EQ(line.size(), 101) << line.toStdString();
    const auto columns = [](const QString& line) {
        QStringList cells;
        int at = 0;
        // exchange hands mid() the old position and moves it on by the width, so the cells start
        // at 0, 5, 32, 34 and so on.
        for (const int width : {5, 27, 2, 6, 7, 6, 7, 5, 1, 4, 15, 16})
            cells.append(line.mid(std::exchange(at, at + width), width).trimmed());
        return cells.join('|');
    };
    EXPECT_EQ(columns(lines[0]), "1008|Trnkářová Kateřina||240.00|100|0.00|240.00|14|C|0||X");

    // Salaries of the staff are shown on demand, by the hour. A rate that has no room names its owner.
    GetDB().Run("UPDATE kdOsoba SET kdoInternalName='Lacinková Klára, Ing. arch. a Ing., Ph.D.', kdoPTCislo='12;3' WHERE kdoId=1002");
    choice.categories = {6};
    choice.withSalaries = true;
    EXPECT_EQ(ExportEmployees(choice, {1002}, file), 1);
    // The name is cut to its 27 columns, which ends it after 'arch.', and its comma turns into a
    // full stop. The semicolon in 12;3 stays.
    EXPECT_EQ(columns(Lines()[0]), "1002|Lacinková Klára. Ing. arch.||298.85|100|0.00|304.03|11|O|0|12;3|X");
    // Unlike the name, a number that is too long isn't cut but refused: it has 17 characters for a
    // column of 15.
    GetDB().Run("UPDATE kdOsoba SET kdoPTCislo='12345678901234567' WHERE kdoId=1002");
    EXPECT_EQ(Refusal([&] { ExportEmployees(choice, {1002}, file); }),
        "1002 Lacinková Klára, Ing. arch. a Ing., Ph.D.: 12345678901234567 se nevejde do 15 znaků");
    EXPECT_EQ(Lines().size(), 1) << "the old file is whole";
    // The 44 of the first export is gone: the later export of the same format took over its row,
    // with the chosen category in eipHodnS1. The refused one left no trace.
    EXPECT_EQ(Rows("SELECT eipPocExp, eipObdobi, eipHodnS1 FROM eiParams WHERE eipFileName IS NOT NULL"), QStringList("1|202606|6"))
        << "one row for the format";
}

TEST_F(EmployeeExportsTest, TheAttendanceSystemGetsSeparatedValues)
{
    UseInstallation(113);
    EXPECT_EQ(OfferedEmployeeExports(), std::vector{EmployeeExport::Attendance});
    // A semicolon separates the columns, so the one in the name becomes a space, which makes two
    // before 'expedice'.
    GetDB().Run("UPDATE cisStred SET hsNazev='Sklad; expedice' WHERE hsCislo='200'");
    const EmployeeChoice choice{.kind = EmployeeExport::Attendance, .period = 202605};
    EXPECT_EQ(ExportEmployees(choice, {1059, 1010}, file), 2);
    EXPECT_EQ(Lines(),
        QStringList(
            {"1059;Marek;Švestkář;200;Sklad  expedice;01.04.2016;15.05.2026;", "1010;Roman;Zemánkář;200;Sklad  expedice;01.07.2024;;"}));
}

TEST_F(EmployeeExportsTest, TheOutsideSystemReadsItsTables)
{
    GetDB().Run(
        "INSERT INTO ie_data_line_tab (EXECUTE_BATCH_ID, LINE_ID, SCHEMA_ID, S1) VALUES (1,1,'COMPANY','K1'); INSERT INTO "
        "ie_execute_batch_tab (EXECUTE_BATCH_ID) VALUES (1); INSERT INTO ifsParams (ifsId, ifsParamType, ifsItem, ifsPMItem) VALUES "
        "(901,'S','ZAMEST','True')");
    // Loads the settings again, now with the ZAMEST switch that was just added.
    UseInstallation(0);
    EXPECT_EQ(OfferedEmployeeExports(), std::vector{EmployeeExport::Interface});
    const EmployeeChoice choice{.kind = EmployeeExport::Interface, .period = 202605};
    // ZAMEST offers the export, but no schema of type Z is switched on yet.
    EXPECT_FALSE(ExportEmployeesToIfs(choice, {1010}));
    EXPECT_EQ(observer.messages.takeLast(), "Není označeno žádné schéma pro export!");

    GetDB().Run(
        "INSERT INTO ifsParams (ifsId, ifsParamType, ifsItem, ifsPMItem) VALUES "
        "(902,'Z','COMM_METHOD','true'),(903,'Z','COMPANY_PERSON','TRUE'), "
        "(904,'Z','COMP_PERS_PROP','True'),(905,'Z','EMP_JOB_ASSIGN','False'); UPDATE kdOsoba SET kdoMobilePhone='777 123 456', "
        "kdoJobEmail='r@example.cz' WHERE kdoId=1010; UPDATE cisCisel SET cisUsrKod='K'+CONVERT(varchar(9),cisNumKod) WHERE cis_tcId=100");
    // Batch 1 was there before the export. COMP_PERS_PROP is narrowed to person 1010.
    const auto lines = [] {
        return Rows(
            "SELECT EXECUTE_BATCH_ID, LINE_ID, SCHEMA_ID, S1, S2, S3, S4, S5, S8 FROM ie_data_line_tab WHERE EXECUTE_BATCH_ID>1 AND "
            "(SCHEMA_ID<>'COMP_PERS_PROP' OR S3='1010') ORDER BY EXECUTE_BATCH_ID, LINE_ID");
    };
    observer.answer = DialogResult::No;
    EXPECT_FALSE(ExportEmployeesToIfs(choice, {1010, 1011}));
    EXPECT_EQ(lines(), QStringList());
    observer.answer = DialogResult::Yes;
    EXPECT_TRUE(ExportEmployeesToIfs(choice, {1010, 1011}));
    // Each schema has a batch of its own. COMM_METHOD comes last although its ifsId is the lowest.
    // 1010 has a phone and an e-mail and so two lines, 1011 a phone alone. EMP_JOB_ASSIGN is off
    // and leaves none.
    EXPECT_EQ(lines(),
        QStringList({"2|1|COMPANY_PERSON|K1|1010|IFSAPP|||1", "2|2|COMPANY_PERSON|K1|1011|IFSAPP|||1",
            "3|10|COMP_PERS_PROP|1010|K1|1010|IDKAT|K1|", "4|1|COMM_METHOD|PERSON|1010|777 123 456||TRUE|MOBILE",
            "4|2|COMM_METHOD|PERSON|1010|r@example.cz||TRUE|E_MAIL", "4|3|COMM_METHOD|PERSON|1011|600000011||TRUE|MOBILE"}));
    EXPECT_EQ(Rows("SELECT DESCRIPTION, ERROR_FATAL, FORCE_COMMIT, NEXT_LINE_ID FROM ie_execute_batch_tab WHERE EXECUTE_BATCH_ID>1"),
        QStringList({"KORVAT - osoby|FALSE|TRUE|0", "KORVAT - různé info|FALSE|TRUE|0", "KORVAT - komunikační metody|FALSE|TRUE|0"}));

    for (const int type : {4, 18, 110, 141, 154}) { // each customer's queries and columns
        UseInstallation(type);
        // Switches on EMP_JOB_ASSIGN too, so that each type runs all four schemas. The answer is
        // still Yes from above.
        GetDB().Run("UPDATE ifsParams SET ifsPMItem='True' WHERE ifsParamType='Z'");
        EXPECT_TRUE(ExportEmployeesToIfs(choice, {1010, 1011})) << type << observer.messages.last().toStdString();
    }
}
