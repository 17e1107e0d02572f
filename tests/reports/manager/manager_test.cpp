#include "core/pump.h"
#include "report_test.h"
#include "reports/manager/packed_template.h"
#include "reports/templates/package.h"
#include <QFileInfo>
#include <QTimer>
#include <table_workbook.h>

namespace {

// A package whose reports do what a test wants
struct Handler : IfwReportHandler {
    std::function<void(IfwInitReportParams&)> run;
    void RunReport(const QString&, IfwInitReportParams& destination) override
    {
        if (run) run(destination);
    }
    QString GetLayout(const QString&) const override { return {}; }
};

struct Viewer : ReportViewer {
    QStringList shown;
    void Show(Reports reports, bool) override
    {
        for (const auto& report : reports) shown.append(report->code);
    }
    void Email(std::unique_ptr<Report> report) override { shown.append("mail " + report->code); }
    QString Export(std::unique_ptr<Report> report, int) override { return report->code; }
    void OpenFile(const QString& file) override { shown.append(file); }
    void OpenAddress(const QString& link) override { shown.append(link); }
};

struct Picker : ReportPicker {
    QStringList keys, offered;
    QString order;
    QStringList Pick(const ReportRows& rows, const std::vector<TRepColumnsRec>& columns, const QString& orderedBy) override
    {
        for (const ReportRow& row : rows) offered.append(row.Text(columns[1].Name));
        order = orderedBy;
        return keys;
    }
};

// A catalogued report "own1": centres with their employments, ordered and narrowed by what is chosen
void StoreReport()
{
    GetDB().Run(R"(
        INSERT INTO _Forms (frmID,frmName,frmType) VALUES ('F1','own1',1)
        INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntShortcut) VALUES (3,1029,'F1','Vlastní sestava','Vlastní')
        INSERT INTO _Reports (repID,rep_frmID,rep_rptID) VALUES ('R1','F1',1)
        INSERT INTO _SqlCommands (sqcID,sqcCommand,sqcDefParams) VALUES
          ('Q1','SELECT hsId, hsCislo FROM cisStred WHERE hsId IN (#Filter#) ORDER BY LEN(hsCislo)',NULL),
          ('Q2','SELECT kdaHs_hsId, kdaCisPrac FROM kdaPracPom WHERE kdaCisPrac<#LIMIT# ORDER BY kdaCisPrac','LIMIT=9999')
        INSERT INTO _DataSets (dstID,dstName,dstType,dst_sqcID,dstParent_dstID,dstRelationKeys) VALUES
          ('D1','dstStrediska',2,'Q1',NULL,NULL),('D2','Pomery',2,'Q2','D1','kdaHs_hsId=hsId')
        INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID) VALUES ('R1','D1'),('R1','D2')
        INSERT INTO _OrderByGroup (obgID,obgObjectID) VALUES ('G1','R1')
        INSERT INTO _OrderByItems (obiID,obi_obgID,obiDataSet,obiOrderBy) VALUES ('I1','G1','DSTSTREDISKA','hsCislo DESC'))");
}

}

TEST_F(ReportTest, StoredDataSetsFollowWhatWasChosen)
{
    StoreReport();
    ReportRun run{.code = "OWN1",
        .choices = ReportChoices{.keys = {"2", "4", "5"}, .codes = {"100", "300", "400"}, .sortGroup = "G1", .values = {{"LIMIT", 1020}}}};
    const auto report = manager.MakeReport(run);
    EXPECT_EQ(Values(*report, "Strediska", "hsCislo"), "400 300 100");
    EXPECT_EQ(Values(*report, "Pomery", "kdaCisPrac").section(' ', -1), "1019");
    const ReportSet& detail = *report->FindSet("Pomery");
    EXPECT_EQ(detail.master + ' ' + detail.masterFields + ' ' + detail.detailFields, "dstStrediska hsId kdaHs_hsId");
    EXPECT_EQ(report->title, "Vlastní sestava");
    EXPECT_EQ(report->documentName, "Vlastní (100,300,400)");
    EXPECT_FALSE(report->Pages().pages.empty());

    run.choices->filteredSet = "dstStrediska";
    run.choices->condition = "hsCislo<>'300'";
    EXPECT_EQ(Values(*manager.MakeReport(run), "Strediska", "hsCislo"), "400 100");

    struct Companions : IfwParamProvider, IfwMergedReports {
        QStringList GetMergedReports(const QString&) override { return {"own1"}; }
        bool GetParamValue(const QString&, Variant&) override { return false; }
    } companions;
    EXPECT_EQ(Values(*manager.MakeReports(run, {.provider = &companions}).at(1), "Strediska", "hsCislo"), "400 100");

    run.choices.reset(); // nothing picked: no rows, not all
    EXPECT_EQ(Values(*manager.MakeReport(run), "Strediska", "hsCislo"), "");
    GetDB().Run("UPDATE _SqlCommands SET sqc_conID='NOBODY' WHERE sqcID='Q2'");
    EXPECT_THROW(manager.MakeReport(run), Error);
    run.withStoredData = false;
    EXPECT_EQ(manager.MakeReport(run)->FindSet("Pomery"), nullptr);
}

// Nothing is shown of a report that fails, and of several those that don't.
TEST_F(ReportTest, FailuresShowNothing)
{
    struct Answers : IfwParamProvider, IfwMergedReports, ReportQuestions {
        QStringList GetMergedReports(const QString&) override { return {"fails", "good"}; }
        bool GetParamValue(const QString&, Variant&) override { return false; }
        bool AskValues(const QString&, IfwDEO&) override { return false; }
    } answers;
    Viewer viewer;
    TfwReportManager reports(&viewer, {.questions = &answers});
    const auto failing = std::make_shared<Handler>(), good = std::make_shared<Handler>();
    failing->run = [](IfwInitReportParams&) { throw Error("Chybí průměr."); };
    reports.RegisterReportHandler(failing, {"Fails"});
    reports.RegisterReportHandler(good, {"good"});
    EXPECT_THROW(reports.RegisterReportHandler(good, {"new", "FAILS"}), Error);

    EXPECT_THROW(reports.RunReport("fails", nullptr, false), Error);
    EXPECT_THROW(reports.RunReport("unknown", nullptr, false), Error);
    StoreReport();
    EXPECT_THROW(reports.RunReport("own1", nullptr, false), SilentAbort); // the question was cancelled
    GetDB().Run("UPDATE _Reports SET rep_rptID=7 WHERE repID='R1'");
    EXPECT_THROW(reports.RunReport("own1", nullptr, false), Error);
    EXPECT_EQ(viewer.shown, QStringList());

    reports.RunReport("good", &answers, false);
    EXPECT_EQ(viewer.shown, QStringList({"good", "good"}));
    ASSERT_EQ(observer.messages.size(), 1);
    EXPECT_TRUE(observer.messages[0].contains("fails") && observer.messages[0].contains("Chybí průměr."));
}

// The layout of the catalogue goes before that of the program, with its texts in the language of the run; one of another program doesn't.
TEST_F(ReportTest, StoredLayouts)
{
    StoreReport();
    GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES ('C1','F1','Nadpis') INSERT INTO _LangText "
                "(lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1033,'C1','Centres')");
    const auto textOfFirst = [&](const char* layout, int language) {
        GetDB().Run("UPDATE _Reports SET repTemplate=@layout", {{"layout", QByteArray(layout)}});
        const auto report = manager.MakeReport({.code = "own1", .language = language});
        return report->Pages().pages.at(0).items.at(0).text;
    };
    constexpr char kLayout[] = "object own1: FwReport\nobject T: Title\nHeight = 900\nobject Nadpis: Text\nAt = 0 0 9000 500\n"
                               "Text = 'Střediska'\nend\nend\nend";
    EXPECT_EQ(textOfFirst(kLayout, 1029), "Střediska");
    EXPECT_EQ(textOfFirst(kLayout, 1033), "Centres");
    EXPECT_EQ(textOfFirst("object Report: TForeignReport\nend", 1029), "Vlastní sestava"); // made at the run
}

// The catalogue's letter is opened with the rows that were chosen, under its own name.
TEST_F(ReportTest, LettersAreFilledAndOpened)
{
    StoreReport();
    Viewer viewer;
    TfwReportManager reports(&viewer);
    const ReportRun run{.code = "own1", .choices = ReportChoices{.keys = {"2"}}};
    GetDB().Run("UPDATE _Reports SET rep_rptID=5");
    EXPECT_THROW(reports.Run(run, nullptr, false), Error); // there is no letter yet

    OfficePackage letter;
    letter.Write("[Content_Types].xml", "<Types><Override ContentType='wordprocessingml'/></Types>");
    letter.Write("word/document.xml",
        "<w:document><w:p><w:sdt><w:sdtPr><w:alias w:val='hsCislo'/></w:sdtPr><w:sdtContent/></w:sdt></w:p></w:document>");
    GetDB().Run(
        "UPDATE _Reports SET repExtInfo='C:\\Dopisy\\Středisko.docx',repTemplate=@file", {{"file", CompressStreamLzh(letter.Save())}});
    reports.Run(run, nullptr, false);
    ASSERT_EQ(viewer.shown.size(), 1);
    EXPECT_EQ(QFileInfo(viewer.shown[0]).fileName(), "Středisko.docx");
    QFile file(viewer.shown[0]);
    ASSERT_TRUE(file.open(QIODevice::ReadOnly));
    EXPECT_TRUE(OfficePackage(file.readAll()).Read("word/document.xml").contains(">100</w:t>"));
    EXPECT_THROW(reports.EmailReport("own1", nullptr), Error);
}

TEST_F(ReportTest, WorkbooksAreFilledOrOrdered)
{
    StoreReport();
    Viewer viewer;
    TfwReportManager reports(&viewer);
    const ReportRun run{.code = "own1", .choices = ReportChoices{.keys = {"2", "4"}, .values = {{"LIMIT", 1020}}}};
    GetDB().Run("UPDATE _Reports SET rep_rptID=4,repExtInfo='Střediska.xlsx',repTemplate=@file"
                " INSERT INTO _FormControls (frcID,frc_frvID,frcFieldName) VALUES ('C1','F1','hsCislo')"
                " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (4,1033,'C1','Centre')",
        {{"file", CompressStreamLzh(kit::TableWorkbook("Strediska", {"hsCislo"}).Save())}});
    const auto sheetOfLast = [&] {
        QFile file(viewer.shown.last());
        return file.open(QIODevice::ReadOnly) ? OfficePackage(file.readAll()).Read("xl/worksheets/a.xml") : QByteArray();
    };
    ReportRun english = run;
    english.language = 1033;
    reports.Run(english, nullptr, false);
    EXPECT_TRUE(sheetOfLast().contains(">Centre<") && sheetOfLast().contains(">100<") && sheetOfLast().contains(">300<"));
    EXPECT_FALSE(sheetOfLast().contains("sheetProtection")); // administrators may change it
    GetDB().Run("DELETE FROM _UsrGrpRights WHERE ugr_rigID='F0B668082B144AE4AF6482A1A8534E06'");
    reports.Run(run, nullptr, false);
    EXPECT_TRUE(sheetOfLast().contains("sheetProtection"));

    // Another program makes it: it finds the queries and answers with a link or an error.
    const auto setGenerator = [](const QString& program) {
        GetDB().Run(
            "DELETE FROM _Params WHERE paramGroup=0 AND paramCode=51 INSERT INTO _Params (paramId,paramGroup,paramValType,paramType,"
            "paramCode,paramValText,paramValidityFrom,paramValidityTo) VALUES ('GENERATOR',0,1,1,51,@program,'2000-01-01','2100-01-01')",
            {{"program", program}});
    };
    setGenerator("/bin/true");
    for (const auto& [column, answer] : {std::pair("rprOffice365Link", "https://example.com/a"), {"rprErrorMsg", "Chybí data"}}) {
        viewer.shown.clear();
        QTimer generator;
        ServeInPump(&generator);
        QObject::connect(&generator, &QTimer::timeout, &generator,
            [column = column, answer = answer] { GetDB().Run(QString("UPDATE _ReportPrintRequests SET %1='%2'").arg(column, answer)); });
        generator.start(10);
        reports.Run(run, nullptr, false);
        GetDB().Run("UPDATE _ReportPrintRequests SET rprOffice365Link=NULL");
        EXPECT_EQ(viewer.shown.join(' '), column == QString("rprErrorMsg") ? "" : answer);
    }
    const SqlResult written = GetDB().Run("SELECT rpsSQL FROM _ReportPrintRequestSQL WHERE rpsDatasetName='dstStrediska'");
    ASSERT_EQ(written.sets.at(0).Rows(), 2);
    EXPECT_TRUE(written.sets[0].At(0, 0).ToText().contains("hsId IN (2,4)"));
    setGenerator("/nowhere/generator");
    reports.Run(run, nullptr, false);
    EXPECT_TRUE(observer.messages.last().contains("Externí XLS generátor nenalezen."));
}

TEST_F(ReportTest, ParametersDecidePeriodOrderAndPeople)
{
    struct Caller : ReportCaller {
        QString FormClass() const override { return "TfrmSestavy"; }
        Variant Value(const QString& name) const override { return name == "P171" ? Variant(5) : Variant(); }
        std::optional<ReportRun> PreparedRun() const override
        {
            return ReportRun{
                .code = "pam605", .parameters = {{"P70", 4}, {"FILTER", true}, {"OBDOBI", 202603}, {"P100", 2.5}}, .output = "Preview"};
        }
    } caller;
    TacContainer chosen({.code = "PAM605", .parameters = {{"OBDOBI_DO", "202605"}}}, {.caller = &caller});
    EXPECT_EQ(chosen.SortIndex, "IDXHSJMENO");
    EXPECT_EQ(chosen.SortMode, 1);
    EXPECT_TRUE(chosen.FromSelection && !chosen.Standalone);
    EXPECT_EQ(chosen.Destination, "Preview");
    EXPECT_EQ(chosen.PeriodTo, 202603);
    EXPECT_EQ(chosen.DateTo.Date(), QDate(2026, 3, 31));
    EXPECT_EQ(chosen.Value("P171").ToInt(), 5);
    EXPECT_EQ(manager.MakeReport({.code = "pam605"}, {.caller = &caller})->program.at("acMarginLeft").ToDouble(), 2.5);
    EXPECT_EQ(manager.MakeReport({.code = "pam609", .parameters = {{"P100", "7"}}})->program.at("acMarginLeft").ToDouble(), 7);

    TacContainer range({.code = "pam605", .parameters = {{"OBDOBI_DO", "202605"}}});
    EXPECT_EQ(range.PeriodFrom, 202601);
    EXPECT_EQ(range.Publish().back().data->FieldByName("ObdobiPopis").Value().ToText(), "Období: 1 / 2026 - 5 / 2026");
    TacContainer days({.code = "pam605", .parameters = {{"DATUM_DO", "2026-05-31"}, {"DATUM_OD", "2026-05-01"}}});
    EXPECT_EQ(days.Publish().back().data->FieldByName("ObdobiPopis").Value().ToText(), "Období: 01.05.2026 - 31.05.2026");
    EXPECT_EQ(range.FirstPeriod(202408, 'Q'), 202407);
    EXPECT_EQ(range.FirstPeriod(202600, 'R'), 202600);
    EXPECT_THROW(TacContainer({.code = "pam605", .parameters = {{"OBDOBI", "202613"}}}), Error);

    // Nobody is offered or printed whom the user may not see.
    SeeOnlyCentre("300");
    Picker picker;
    picker.keys = {Rows("SELECT MAX(kdaId) FROM kdaPracPom JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='300' AND kdaArchiv=0")[0], "1"};
    const auto report = manager.MakeReport({.code = "pam605", .parameters = {{"FILTER", true}, {"P70", 4}}}, {.picker = &picker});
    EXPECT_EQ(picker.offered.join(' '), Values(*manager.MakeReport({.code = "pam605"}), "SeznPracPich", "CisPrac"));
    EXPECT_EQ(picker.order, "CisPrac;JmenoSlozene;hsCislo");
    EXPECT_EQ(Values(*report, "SeznPracPich", "hsCislo"), "300");
    TacContainer visible({.code = "pam605"});
    const int people = visible
                           .Rows("SELECT DISTINCT hsCislo FROM cisStred JOIN kdaPracPom ON kdaHs_hsId=hsId WHERE kda_kdoId IN (#People#)"
                                 " AND kdaId IN (#Employments#)")
                           .Count();
    EXPECT_EQ(people, 1);
}

TEST(PackedTemplate, IsReadBack)
{
    QByteArray file;
    for (int i = 0; i < 200000; ++i) file.append(char(i * i >> 7)); // long enough for the codes to be built anew
    for (const QByteArray& one : {QByteArray(), QByteArray("a"), file}) EXPECT_EQ(DecompressStreamLzh(CompressStreamLzh(one)), one);
    EXPECT_THROW(DecompressStreamLzh(CompressStreamLzh(file).left(1000)), Error);
    EXPECT_THROW(DecompressStreamLzh("ab"), Error);
}

TEST_F(ReportTest, LayoutOfAPeriod)
{
    GetDB().Run(
        "INSERT INTO sesSestavy (sesID,ses_repId,ses_skId,sesObdobiOd,sesObdobiDo,sesBeforeProc) VALUES "
        "('1','form1',10,NULL,202512,'BFform'),('2','form2',10,202601,NULL,'BFform'),('3','form3',10,202604,NULL,'BFform')");
    const auto codeOf = [](int from, int to, const char* family = "BFform") {
        TacContainer run({.code = "form1"});
        run.PeriodFrom = from;
        run.PeriodTo = to;
        run.SetReportForPeriod(family);
        return run.RepCode + ' ' + run.ParamS_1;
    };
    EXPECT_EQ(codeOf(202501, 202503), "form1 ");
    EXPECT_EQ(codeOf(202604, 202605), "form3 "); // the newest of those that are valid
    EXPECT_EQ(codeOf(202512, 202601, "BFother"), "xNoData Šablona pro období \"202512 - 202601\" nenalezena!");
    EXPECT_EQ(codeOf(0, 0), "xNoData Nedefinované období");
}
