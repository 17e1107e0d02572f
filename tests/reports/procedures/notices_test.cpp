// What health insurers are told on paper, and the sheets that go with files.
#include "../manager/report_test.h"
#include "exports/export.h"

// Makes five changes of insurer with known numbers, then either builds the notice about some of
// them or runs a whole export and catches the sheet that goes with its file. The export's dialog
// and its sheet printer are replaced by handlers of the test, which are set for the whole program
// and therefore taken back in the destructor.
struct NoticeTest : ReportTest {
    // Changes 1 to 5: two of one insurer, one of another, one without its date, one more of the first insurer.
    NoticeTest()
    {
        // TRUNCATE starts the numbering at 1 again and ORDER BY place hands the numbers out in the
        // listed order, so the tests can name changes 1 to 5. The new surname begins with Ž to
        // sort behind the others.
        GetDB().Run(R"(
            UPDATE kdOsoba SET kdoPrijmeni='Žížala', kdoJmeno='Čeněk', kdoInternalName='Žížala Čeněk' WHERE kdoOsCis=1001
            TRUNCATE TABLE kdZmenyPoj
            INSERT INTO kdZmenyPoj (kdzp_kdoId,kdzpCisloZP_subId,kdzpKodVzp_cisId,kdzpCisPoj,kdzpDatOd)
              SELECT kdoId, kdoCisloZP_subId, (SELECT MIN(cisId) FROM cisCisel WHERE cis_tcId=250 AND cisKod='P'), kdoRodCislo, CASE WHEN kdoOsCis<>1005 THEN '2026-05-11' END
              FROM (VALUES (1,1001),(2,1004),(3,1002),(4,1005),(5,1010)) v (place,person) JOIN kdOsoba ON kdoOsCis=person ORDER BY place)");
    }
    ~NoticeTest() override
    {
        // The handlers refer to this fixture and to locals of SheetOf, so they must not stay set
        // for the next test.
        SetExportDialog({});
        SetCoverSheetPrinter({});
    }
    // As the list of changes prints it
    std::unique_ptr<Report> Notice(const QString& selected)
    {
        struct : ReportCaller {
            QString selected;
            QString FormClass() const override { return "TfrmZmenyZdrPoj"; }
            Variant Value(const QString& name) const override
            {
                // compare gives 0 for equal names, so the selection is the second branch.
                return name.compare("SEZNAMID", Qt::CaseInsensitive) ? Variant() : selected;
            }
        } list;
        list.selected = selected;
        return manager.MakeReport({.code = "pamOznameniZP"}, {.caller = &list});
    }
    static QStringList Sent()
    {
        return Rows("SELECT kdzpId FROM kdZmenyPoj WHERE kdzpOdeslano=1 AND kdzpDtOdeslani IS NOT NULL ORDER BY kdzpId");
    }

    // The sheet that follows a file
    std::unique_ptr<Report> SheetOf(const ExportRequest& request, const char* format, std::map<QString, Variant> values)
    {
        SetExportDialog([&](const ExportRequest& asked) {
            ExportBatch batch;
            for (const ExportFormat& known : ReadExportFormats(asked.group, asked.subgroup))
                if (known.code == format) batch.format = known;
            batch.period = asked.period;
            batch.fkId = asked.fkId;
            batch.fileName = folder.filePath(QString(format) + ".txt");
            batch.values = values;
            return ExportChoice{.batchId = AddBatch(batch)};
        });
        std::unique_ptr<Report> sheet;
        SetCoverSheetPrinter([&](const QString& code, int batch) {
            // The sheet names the file, so the file must already stand under its final name.
            EXPECT_TRUE(QFile::exists(folder.filePath(QString(format) + ".txt"))) << "it has its name";
            sheet = manager.MakeReport({.code = code, .parameters = {{"EIPID", batch}}});
        });
        EXPECT_TRUE(RunFormatExport(request)) << observer.messages.join('|').toStdString();
        return sheet;
    }
};

TEST_F(NoticeTest, ExactlyWhatWasPrintedCountsAsSent)
{
    for (const auto& [selected, refusal] : {std::pair("1,3", "Jsou vybrány záznamy pro různé pojišťovny"),
             {"1,4", "Je vybrán záznam s neúplnými údaji (Kód/Datum změny)"}, {"", "Není vybrán žádný záznam"}}) {
        const auto report = Notice(selected);
        EXPECT_EQ(Values(*report, "Sestava", "ParamS_1"), refusal);
        // A refused notice has nothing to mark, so it carries no action for later.
        EXPECT_FALSE(report->afterOutput);
    }
    const auto report = Notice("1,2");
    EXPECT_EQ(Values(*report, "Oznameni", "CeleJmeno"), "Oharková Barbora Žížala Čeněk");
    EXPECT_EQ(Values(*report, "Pojistovna", "Mesic"), "5/2026");
    observer.answer = DialogResult::No;
    report->afterOutput();
    // The answer No leaves the changes unsent, and the same report may ask again.
    EXPECT_EQ(Sent(), QStringList());
    // The first report must still mark 1 and 2: it keeps its own selection.
    Notice("5"); // something else is selected meanwhile
    observer.answer = DialogResult::Yes;
    report->afterOutput();
    EXPECT_EQ(Sent(), QStringList({"1", "2"}));
    EXPECT_EQ(observer.messages.size(), 2);
    report->afterOutput(); // printed once more: nothing is left to ask
    EXPECT_EQ(observer.messages.size(), 2);
}

TEST_F(NoticeTest, AFileForAnInsurerHasItsSheet)
{
    // Changes 1 and 2 both go to this insurer, hence the two records on the sheet.
    const int insurer = int(Value("SELECT kdoCisloZP_subId FROM kdOsoba WHERE kdoOsCis=1001").ToInt());
    const auto sheet = SheetOf({.group = "ZDRPOJ", .subgroup = "HOZ", .ids = {1, 2}, .fkId = insurer}, "HOZ_TXT", {{"eipHodnB1", true}});
    ASSERT_TRUE(sheet);
    EXPECT_EQ(Values(*sheet, "PruvodkaZP", "FileName"), "HOZ_TXT.txt");
    EXPECT_EQ(Values(*sheet, "PruvodkaZP", "Obdobi"), "05 / 2026");
    EXPECT_EQ(Values(*sheet, "PruvodkaZP", "PocetVet"), "2");
    EXPECT_EQ(Values(*sheet, "PruvodkaZP", "PojNazev"), "Všeobecná zdravotní pojišťovna České republiky");
}

TEST_F(NoticeTest, AFileForTheCollectingBankHasItsSheet)
{
    // One order to the bank and the two payments it covers: 12000 + 345.67 = 12345.67. The sheet
    // counts the two payments, not the order.
    GetDB().Run(R"(
        INSERT INTO vhpPriBanka (vhp_obdId,vhpTyp,vhp_mdkodId,vhpCastka,vhpSubject,vhpUcet1,vhpUcet2,vhpBanka,vhpVariabilni,vhpKonstantni,vhpKOdeslani,vhpKPrenosu) VALUES
          (202604,20,7904,12345.67,'Spořitelna','21012','18301661','0800','1234567890','7618',1,1),
          (202604,120,7904,12000,'Žížala Čeněk',NULL,'19','0800','9','558',1,1), (202604,120,7904,345.67,'Řeháková','19','2000145399','0800','42','558',1,1))");
    // No other row inserted here has this amount, so it finds the order and not a payment.
    const int order = int(Value("SELECT vhpId FROM vhpPriBanka WHERE vhp_obdId=202604 AND vhpCastka=12345.67").ToInt());
    const std::map<QString, Variant> values{{"eipHodnS1", "ŘEZBÁŘ"}, {"eipHodnS2", "123"}, {"eipHodnI1", 741}, {"eipHodnI2", 65},
        {"eipHodnB1", true}, {"eipHodnD1", DateTime(QDate(2026, 6, 10))}};
    const ExportRequest request{.group = "PLATBY", .subgroup = "CS", .period = 202604, .fkId = order};
    const auto sheet = SheetOf(request, "CS_NF", values);
    ASSERT_TRUE(sheet);
    // Numbers are filled up with zeros: account 18301661 to ten digits, serial number 741 to four.
    for (const auto& [column, value] : {std::pair("NazevSouboru", "CS_NF.txt"), {"CisloPodniku", "123"}, {"CisloUctu", "0018301661"},
             {"PoradoveCislo", "0741"}, {"PocetKredit", "2"}, {"CastkaKredit", "12345,67"}, {"PocetDebet", "0"}})
        EXPECT_EQ(Values(*sheet, "Pruvodka", column), value) << column;

    // Back to the state in which the payments were inserted, for a second export of the same
    // order.
    GetDB().Run("UPDATE vhpPriBanka SET vhpKOdeslani=1 WHERE vhp_obdId=202604 AND vhp_mdkodId=7904");
    // Without eipHodnB1 the export itself still has to succeed, only no sheet follows.
    EXPECT_FALSE(SheetOf(request, "CS_NF", {{"eipHodnS1", "X"}, {"eipHodnD1", DateTime(QDate(2026, 6, 10))}})) << "not ticked";
}
