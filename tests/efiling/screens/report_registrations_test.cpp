// A clerk tells the authority of employments, and reads its identifiers.
#include "../../exports/calculated_month.h"
#include "controls/page_control.h"
#include "efiling/employer_report/identifiers.h"
#include "filing_screen_test.h"
#include "forms/mdi_form.h"
#include <schemas.h>

namespace {

struct ReportRegistrationScreenTest : FilingScreenTest {
    ReportRegistrationScreenTest()
        : FilingScreenTest("actJMHZRegZec", "grdREGZEC")
    {
        HaveCertificates();
    }
    static void Choose(const char* command, int employment = 0) // 0: all that are offered
    {
        Steps steps({[&] {
            auto* const offered = Shown<TfwGrid>("grdVyber");
            if (!offered) return false;
            TfwGridDataController& rows = offered->ActiveView()->DataController;
            if (employment == 0) rows.SelectAll();
            EXPECT_TRUE(employment == 0 || rows.GetDataSet()->Locate("kdaId", {employment}));
            kit::picture(Shown("frmShdSelectGrid"), "offered");
            return Press("btnOk");
        }});
        Build(command);
    }
    void ShowRecord(int employment) const
    {
        EXPECT_TRUE(Records().Locate("jmhr_kdaId", {employment}));
        RunAction(*main, "actFormPage");
        Work();
    }
    void ShowPage(const char* page) const
    {
        ClickPage(page);
        Work();
        kit::picture(main.get(), page);
    }
    void Save() const
    {
        RunAction(*main, "actSave");
        Work();
    }
    static int Findings() { return Shown<TfwGrid>("grdProtokol")->ActiveView()->DataController.GetDataSet()->RecordCount(); }
    QString Problem() { return kit::SchemaProblem(gateway.Filings().back().document); }
    static DataSet& RowsOf(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView()->DataController.GetDataSet(); }
};

TEST_F(ReportRegistrationScreenTest, WhoCameIsRegistered)
{
    GetDB().Run("UPDATE kdaPracPom SET kda_icseKod=NULL WHERE kdaId=1058");
    Choose("1 - Přihláška");
    ASSERT_EQ(Records().RecordCount(), 5);
    kit::picture(main.get(), "registrations");
    ShowRecord(1058);
    EXPECT_EQ(Findings(), 1);
    ShowPage("Vykonávaná pozice");
    Shown<CustomEdit>("grpPPVjmhr10249Look")->Input()->setFocus();
    Keys({Qt::Key_F4, Qt::Key_Down, Qt::Key_Return});
    Save();
    EXPECT_EQ(Findings(), 0);
    EXPECT_EQ(Records().Value("jmhr10249").ToText(), "1111");
    RunAction(*main, "actGridPage");
    Work();
    SelectAll();
    Send();
    EXPECT_EQ(Records().Value("StavText").ToText(), "Odesláno");
    const kit::FilingGateway::Filing filing = gateway.Filings().back();
    EXPECT_EQ(QString(filing.sender + ' ' + filing.filingClass + ' ' + filing.documentType), "XXXXXX REGZEC REGZEC25");
    EXPECT_EQ(filing.document.count("<employee "), 5);
    EXPECT_EQ(Problem(), "");

    // What the authority has goes only after a question, with its files; without its batch it is open again.
    GetDB().Run("INSERT INTO sszPrilohy (sszprilUloha, sszpril_ParentId) SELECT 'REGZEC', jmhrId FROM jmhRegZec");
    List().DataController.ClearSelection();
    List().Controller.GoToFirst();
    Work();
    EXPECT_EQ(kit::answer(kit::kEnterMeansNo, [&] { RunAction(*main, "actDelete"); }), "Zrušit záznam se stavem \"Odesláno\"?");
    EXPECT_EQ(Records().RecordCount(), 5);
    {
        Steps steps({[] { return Answer("Odesláno", "Yes"); }, [] { return Answer("", "Yes"); }});
        RunAction(*main, "actDelete");
    }
    Work();
    EXPECT_EQ(Records().RecordCount(), 4);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM sszPrilohy"), 4);
    ClickPage("Přehled o provedených transakcích");
    Work();
    kit::picture(main.get(), "batches");
    {
        Steps steps({[] { return Answer("Odesláno", "Yes"); }, [] { return Answer("", "Yes"); }});
        RunAction(*main, "actDelete");
    }
    Work();
    EXPECT_EQ(Value("SELECT COUNT(jmhr_eipId) FROM jmhRegZec").ToInt(), 0);
    ClickPage("Záznamy REGZEC");
    Work();
    EXPECT_TRUE(Records().Value("Editable").ToBool());

    SeeOnlyCentre("200"); // a clerk of one centre has to do with its people alone
    RunAction(*main, "actRefresh");
    Work();
    EXPECT_EQ(Records().RecordCount(), 1);
    WriteFile(folder.filePath("a.csv"), "1\r\n9553074652;Zelenková;Monika;;;1;;N;9000001058;1000001058\r\n");
    EXPECT_EQ(ImportIdentifiers(folder.filePath("a.csv"), {}).persons, 0);
}

TEST_F(ReportRegistrationScreenTest, SomebodyWhoLeftIsDeregistered)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatVZPV='2026-01-01', kdaDatVznikPoj='2026-01-01' WHERE kdaId=1059"); // its months are known
    CalculateMonth();
    Choose("2 - Odhláška", 1059);
    ShowRecord(1059);
    ShowPage("Informace pro podporu v nezaměstnanosti");
    EXPECT_EQ(Shown<CustomEdit>("grpVydelekjmhr10377")->EditValue(), 26568);
    EXPECT_EQ(Shown<CustomEdit>("grpDobyjmhr1038701")->EditValue().ToDate(), QDate(2026, 5, 15));
    EXPECT_EQ(Rows("SELECT jmhr1038601, jmhr1038701, jmhr1038602 FROM jmhRegZec"), QStringList("01.01.2026|15.05.2026|"));
    auto* const pages = Shown("tabNezam")->parentWidget()->parentWidget();
    const auto* const tabs = dynamic_cast<TfwPageControl*>(pages);
    ASSERT_TRUE(tabs);
    QStringList open;
    for (int i = 0; i < tabs->count(); ++i)
        if (tabs->isTabEnabled(i)) open.append(tabs->widget(i)->objectName());
    EXPECT_EQ(open, QStringList({"tabPovinne", "tabNezam", "tabPrilohy"}));
    GetDB().Run("UPDATE jmhRegZec SET jmhr10377=NULL, jmhr10380='4', jmhr10378=1");
    RunAction(*main, "actRefresh");
    EXPECT_TRUE(Press("grpVydelekbtnSestavitNezam"));
    Work();
    EXPECT_EQ(Value("SELECT jmhr10377 FROM jmhRegZec"), 26568);
    ShowPage("Přílohy");
    files.file = folder.filePath("zápočtový list.pdf");
    WriteFile(files.file, "obsah");
    Press("btnPrilPridat");
    Work();
    TfwGridView& attached = *Shown<TfwGrid>("grdPrilohy")->ActiveView();
    const auto comment = [&](const char* text, const char* button) {
        Shown("grdPrilohy")->setFocus();
        attached.Controller.SetFocusedItem(attached.GetColumnByFieldName("sszprilNote"));
        Type(text, Qt::Key_Shift); // Enter would save it
        EXPECT_TRUE(Shown(button)->isEnabled());
        kit::click(Shown(button));
        Work();
        EXPECT_FALSE(Shown(button)->isEnabled());
    };
    comment("za rok 2026", "btnPrilSave");
    comment("omyl", "btnPrilCancel");
    EXPECT_EQ(Rows("SELECT sszprilNote FROM sszPrilohy"), QStringList("za rok 2026"));
    RunAction(*main, "actGridPage");
    Work();
    SelectAll();
    Send();
    EXPECT_EQ(Problem(), "");
    EXPECT_TRUE(gateway.Filings().back().document.contains("<attach name=\"zápočtový list.pdf\""));
}

TEST_F(ReportRegistrationScreenTest, SomebodyIsAnnouncedAndDoesNotCome)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatVZPV=DATEADD(day, 5, CONVERT(date, GETDATE())), kdaDatVznikPoj=NULL WHERE kdaId=1058");
    ClickPage("Záznamy PREZEC");
    Work();
    Choose("9 - Předpokládaný nástup");
    DataSet& announced = RowsOf("grdPreZec");
    ASSERT_EQ(announced.RecordCount(), 1);
    TfwGridView& view = *Shown<TfwGrid>("grdPreZec")->ActiveView();
    view.Controller.SetFocusedItem(view.GetColumnByFieldName("jmhp10066")); // typed in the list itself
    Type("Jihlava");
    EXPECT_NE(kit::answer("Ano", [&] { ClickPage("Záznamy REGZEC"); }), "") << "it isn't saved yet";
    ClickPage("Záznamy PREZEC");
    Work();
    kit::picture(main.get(), "announced");
    view.DataController.SelectAll();
    Send();
    EXPECT_EQ(announced.Value("StavText").ToText(), "Odesláno");
    EXPECT_EQ(Problem(), "");
    EXPECT_TRUE(gateway.Filings().back().document.contains("cit=\"Jihlava\""));
    Build("10 - Oznámení o nenastoupení");
    ASSERT_EQ(announced.RecordCount(), 2);
    EXPECT_EQ(Value("SELECT COUNT(DISTINCT jmhp10012) FROM jmhPreZec"), 1);
    view.DataController.ClearSelection();
    view.Controller.GoToLast();
    Work();
    Send();
    EXPECT_EQ(Problem(), "");
    kit::picture(main.get(), "not started");
    ClickPage("Přehled o provedených transakcích");
    Work();
    EXPECT_EQ(RowsOf("grdDavky").Value("eifPodSkup").ToText(), "PREZEC");

    ClickPage("Záznamy PREZEC");
    Work();
    Steps steps({[] { return Answer("Odesláno", "Yes"); }, [] { return Answer("", "Yes"); }});
    RunAction(*main, "actDelete");
    Work();
    EXPECT_EQ(announced.RecordCount(), 1);
}

// He shows his passport and his permit; he was insured at home.
TEST_F(ReportRegistrationScreenTest, AForeignerIsRegistered)
{
    GetDB().Run(
        "INSERT INTO pInfo2Entity (pie_pinId, pie_kdoId, pieType_cisId, pieDocNo, pieName, pie_czemKod, pieDateFrom, pieDateTo) VALUES "
        "(1, 1058, 102202, 'BD0004711', 'OR PZ Skalica', 'SK', '2020-01-01', '2040-01-01'), "
        "(1, 1058, 102209, 'JI-77/2026', 'Jihlava', 'CZ', '2026-01-01', '2040-12-31')");
    GetDB().Run("INSERT INTO cisSubject (sub_tsId, subNazev) VALUES (15, 'Sociálna poisťovňa')");
    GetDB().Run("INSERT INTO cisAdresy (adr_subId, adrUlice, adrCisloPopis, adrMisto, adr_pscKod, adr_czemKod, adrDefault) SELECT "
                "MAX(subId), 'Ulica 29. augusta', '8', 'Bratislava', '81363', 'SK', 1 FROM cisSubject");
    Choose("1 - Přihláška", 1058);
    ShowRecord(1058);
    ClickPage("Osobní údaje zaměstnance");
    for (const char* country : {"grpOsobajmhr10067Look", "grpOsobajmhr10065Look"}) {
        Shown<CustomEdit>(country)->Input()->setFocus();
        Type("SK");
    }
    Save();
    const auto pick = [&](const char* button, const char* column, const char* value) {
        EXPECT_TRUE(Press(button)) << button;
        Work();
        TfwMDIForm* const called = GetActiveMDIForm();
        ASSERT_TRUE(called->GetDataSet()->Locate(column, {QString(value)})) << button;
        kit::picture(main.get(), button);
        called->ReturnValue();
        Work();
    };
    ClickPage("Zdravotní a nemocenské pojištění");
    pick("grpCizibtnCiziPoj", "subNazev", "Sociálna poisťovňa");
    ClickPage("Cizinci / Nerezidenti");
    pick("grpDokladbtnDoklad", "pieDocNo", "BD0004711");
    pick("grpOpravnenibtnPracOpravneni", "pieDocNo", "JI-77/2026");
    Save();
    ShowPage("Cizinci / Nerezidenti");
    EXPECT_EQ(Rows("SELECT jmhr10093, jmhr10097, jmhr10069, jmhr10070, jmhr10072, jmhr10107, jmhr10108 FROM jmhRegZec"),
        QStringList("Sociálna poisťovňa|Bratislava|P|BD0004711|SK|VYK|JI-77/2026"));
    RunAction(*main, "actGridPage");
    Work();
    SelectAll();
    Send();
    EXPECT_EQ(Problem(), "");
    EXPECT_TRUE(gateway.Filings().back().document.contains("permid=\"JI-77/2026\""));
}

TEST_F(ReportRegistrationScreenTest, IdentifiersComeFromTheAuthoritysFile)
{
    files.file = folder.filePath("identifikátory.csv");
    WriteFile(files.file,
        "Rodné číslo;\r\n9553074652;Zelenková;Monika;;;1;;N;9000001058;1000001058\r\n9553074653;Jiná;Jana;;;1;;N;1;1000001099\r\n");
    main->RunAction("actPracPomery");
    Work();
    Steps steps({[&] {
                     if (!Shown("frmJMHZImportID")) return false;
                     EXPECT_TRUE(Shown("ckbSmazatO")->isEnabled());
                     return Press("btnImport");
                 },
        [] {
            kit::picture(Shown("frmJMHZImportID"), "identifiers");
            return Answer("Zapsat chybový log?", "Yes");
        },
        [] { return Answer("Zapsáno do", "OK"); },
        [] {
            QApplication::activeModalWidget()->close();
            return true;
        }});
    EXPECT_TRUE(RunAction(*main, "acImportID4JMHZ"));
    Work();
    EXPECT_EQ(Rows("SELECT kdoOsobaID, kdaPpvID FROM kdaPracPom INNER JOIN kdOsoba ON kdoId=kda_kdoId WHERE kdaId=1058"),
        QStringList("1000001058|9000001058"));
    EXPECT_EQ(QDir(folder.path()).entryList({"ImportIdentifikatoruJMHZ_*.log"}).size(), 1);
}

}
