// A clerk files incomes from agreements: from the certificate to the acceptance.
#include "efiling/documents/agreement_incomes.h"
#include "efiling/documents/filing_types.h"
#include "efiling/screens/filing_screen.h"
#include "filing_screen_test.h"
#include "forms/forms.h"

namespace {

TEST_F(FilingScreenTest, IncomesReachTheOffice)
{
    {
        Steps steps({[] { return Press("OkButton"); }, // April is the last closed month
            [] {
                if (!Shown("frmShdSelectGrid")) return false;
                Shown<TfwGrid>("grdVyber")->ActiveView()->DataController.SelectAll();
                kit::picture(Shown("frmShdSelectGrid"), "choice");
                return Press("btnOk");
            }});
        Build("Příjem");
    }
    ASSERT_EQ(Records().RecordCount(), 5);
    kit::picture(main.get(), "filings");

    // A name is missing: the statement turns red, and says so.
    const QString name = Records().Value("vpdppJmeno").ToText();
    RunAction(*main, "actFormPage");
    Work();
    for (const char* picker : {"grpPodaniTypPodani", "grpBObcanstviLook"}) { // their lists open
        Shown<CustomEdit>(picker)->Input()->setFocus();
        Keys({Qt::Key_F4});
        Work();
        EXPECT_TRUE(QApplication::activePopupWidget()) << picker;
        Keys({Qt::Key_Escape});
    }
    TypeInto("grpBvpdppJmeno", "");
    Keys({Qt::Key_Delete});
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Records().Value("vpdppCorrect"), false);
    EXPECT_EQ(Shown<TfwGrid>("grdProtokol")->ActiveView()->DataController.GetDataSet()->Value("zprZprava").ToText(),
        "Není uveden povinný údaj 'Jméno'");
    kit::picture(main.get(), "record");
    TypeInto("grpBvpdppJmeno", name);
    RunAction(*main, "actSave");
    RunAction(*main, "actGridPage");
    Work();
    EXPECT_EQ(Records().Value("vpdppCorrect"), true);

    SelectAll();
    {
        Steps steps({[&] {
                         if (Shown("btnPridat")) kit::picture(Shown("frmExportParams"), "missing");
                         return AddCertificate("clerk.p12");
                     },
            [&] { return TypeInto("edValue", "heslo") && Press("OkButton"); }, [&] { return AddCertificate("office.pem"); },
            [&] {
                kit::picture(Shown("frmExportParams"), "dialog");
                EXPECT_EQ(Shown("frmExportParams")->focusWidget(), Shown<CustomEdit>("edHesloKlice")->Input()) << "all else is known";
                if (!TypeInto("edHesloKlice", "heslo")) return false;
                QApplication::activeModalWidget()->findChild<QPushButton*>("btnExport")->click(); // the screen has one, too
                return true;
            },
            [&] { return Answer("převedeno 5 záznamů", "OK"); }});
        Press("btnExport");
        Work();
    }
    EXPECT_EQ(Records().Value("StavText").ToText(), "Odesláno");
    EXPECT_EQ(QString::fromUtf8(gateway.Filings().back().document), Value("SELECT eipFileContains FROM eiParams").ToText());
    kit::picture(main.get(), "sent");

    // What the office has can't be deleted or changed; it is accepted, and corrected by a further one.
    List().DataController.ClearSelection();
    List().Controller.GoToFirst();
    Work();
    EXPECT_TRUE(kit::answer("OK", [&] { RunAction(*main, "actDelete"); }).contains("Záznam se stavem \"Odesláno\" nelze zrušit"));
    RunAction(*main, "actFormPage");
    Work();
    EXPECT_FALSE(Shown("grpBvpdppJmeno")->isEnabled());
    RunAction(*main, "actGridPage");
    Work();
    Accept();
    EXPECT_EQ(Records().Value("StavText").ToText() + Records().Value("CorrId").ToText(), "PřijatoC0FFEE1");
    Build("Storno");
    ASSERT_EQ(Records().RecordCount(), 6);
    EXPECT_EQ(Records().Value("vpdppTypAkce"), 5);
    EXPECT_TRUE(Records().Value("vpdppPrijmyZuctovane").IsNull() && Records().Value("Editable").ToBool());
    kit::picture(main.get(), "cancellation");
    ClickPage("Přehled o provedených transakcích");
    Work();
    kit::picture(main.get(), "batches");

    // It was sent two days ago, and accepted the day after.
    DataSet& batches = *Shown<TfwGrid>("grdDavky")->ActiveView()->DataController.GetDataSet();
    GetDB().Run("UPDATE eiParams SET eipDatExp=DATEADD(day, -2, eipDatExp) WHERE eipPocExp=5");
    ASSERT_TRUE(batches.Locate("eipPocExp", {1}));
    batches.Edit();
    batches.SetValue("eipHodnD1", GetDB().GetServerDay().Date().addDays(-1));
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Value("SELECT DATEDIFF(day, eipHodnD1, GETDATE()) FROM eiParams WHERE eipPocExp=1"), 1);

    // The office tells by telephone that it refused the others: they can be mended.
    ASSERT_TRUE(batches.Locate("eipPocExp", {5}));
    batches.Edit();
    batches.SetValue("eipHodnS1", "Odmítnuto");
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Rows("SELECT eipHodnI5 FROM eiParams ORDER BY eipId"), (QStringList{"3", "2"}));
    ClickPage("Záznamy vpdpp");
    Work();
    EXPECT_EQ(Records().ValueAt(2, Records().FieldByName("Editable").Index()), true);
    const int cancellation = int(Records().Value("vpdppId").ToInt()); // it never left, and takes along what belongs to it
    GetDB().Run("INSERT INTO sszPrilohy (sszprilUloha,sszpril_ParentId) VALUES ('VPDPP',@id),('VPDPP',@id+1)", {{"id", cancellation}});
    kit::answer("Ano", [&] { RunAction(*main, "actDelete"); });
    EXPECT_EQ(Records().RecordCount(), 5);
    EXPECT_EQ(Value("SELECT SUM(sszpril_ParentId) FROM sszPrilohy"), cancellation + 1);

    GetDB().Run("UPDATE eiParams SET eipUserName='jiná'");
    SeeOnlyCentre("100"); // a clerk of one centre has to do with its people alone
    RunAction(*main, "actRefresh");
    Work();
    EXPECT_EQ(Records().RecordCount(), 1);
    EXPECT_EQ(Rows("SELECT kdaId FROM (" + MissingStatementsSQL(AgreementStatement::Income, 202603) + ") M"), QStringList{"1008"});
    ClickPage("Přehled o provedených transakcích"); // the refused batch holds others, too
    Work();
    ASSERT_TRUE(batches.Locate("eipPocExp", {5}));
    EXPECT_TRUE(kit::answer("OK", [&] { RunAction(*main, "actDelete"); }).contains(kNeedsEverybody));
}

// The list still shows it as it was.
TEST_F(FilingScreenTest, WhatAColleagueSentIsLocked)
{
    BuildAgreementStatements(AgreementStatement::Income, 202604, {"1057"});
    Shown<CustomEdit>("cboObdobi")->SetEditValue(202604);
    Work();
    ASSERT_EQ(Records().RecordCount(), 1);
    GetDB().Run(
        "INSERT INTO eiParams (eip_eifId, eipObdobi, eipHodnI5, eipHodnS1) SELECT MIN(eifId), 202605, 1, 'Odesláno' FROM eiFormats; "
        "UPDATE sszVPDPP SET vpdpp_eipId=(SELECT MAX(eipId) FROM eiParams)");
    EXPECT_TRUE(kit::answer("OK", [&] { RunAction(*main, "actDelete"); }).contains("Záznam se stavem \"Odesláno\" nelze zrušit"));
    RunAction(*main, "actFormPage");
    Work();
    TypeInto("grpBvpdppJmeno", "Jiná");
    EXPECT_TRUE(kit::answer("OK", [&] { RunAction(*main, "actSave"); }).contains("Záznam se stavem \"Odesláno\" nelze měnit"));
    EXPECT_EQ(Rows("SELECT vpdppJmeno FROM sszVPDPP"), QStringList{"Lenka"});
    kit::answer("Ano", [&] { RunAction(*main, "actCancel"); });
}

// A kind of documents with files: what the first ones to have them rely on.
struct FilesScreen final : TfrmFilings {
    explicit FilesScreen(const FormCreation& creation)
        : TfrmFilings(creation, LookupFilingType("VPDPP"))
    {
    }
    QString Version() const override { return "VPDPP24"; }
    std::vector<EditColumn> MakeColumns() const override { return {{"vpdppPrijmeni", "Příjmení"}}; }
    std::vector<Command> MakeCommands() override { return {}; }
    std::vector<Node> MakeRecordPage() override { return {Group("grpA", "A", {Text("vpdppPrijmeni", "Příjmení")})}; }
    int MonthsBack() const override { return 1; }
    bool HasAttachments() const override { return true; }
};

TEST_F(FilingScreenTest, RecordsTakeFilesAlong)
{
    BuildAgreementStatements(AgreementStatement::Income, 202604, {"1056", "1057"});
    GetDB().Run("EXEC AddForm 'frmFiles', 'Soubory', 'Files', 'MZDL', 3");
    GetForms()->RegisterMDIForm<FilesScreen>("frmFiles");
    GetForms()->OpenForm("frmFiles");
    Work();
    list = DescendantsOf<FilesScreen>(*main).at(0)->findChild<TfwGrid*>("grdVPDPP"); // behind it stands the other screen
    ASSERT_EQ(Records().RecordCount(), 2);
    list->setFocus();
    list->ActiveView()->OnCellDblClick(*list->ActiveView(), {});
    Work();
    EXPECT_FALSE(Shown("btnPrilOdebrat")->isEnabled());
    files.file = folder.filePath("zpráva.pdf");
    WriteFile(files.file, "obsah");
    Press("btnPrilPridat");
    Work();
    kit::picture(main.get(), "files");
    TfwGrid* const attached = Shown<TfwGrid>("grdPrilohy");
    ASSERT_EQ(attached->ActiveView()->DataController.GetDataSet()->RecordCount(), 1);
    attached->setFocus();
    attached->ActiveView()->Controller.SetFocusedItem(attached->ActiveView()->GetColumnByFieldName("sszprilNote"));
    Work();
    Type("lékařská zpráva");
    kit::answer("Ne", [] { Press("btnPrilOdebrat"); });
    EXPECT_EQ(Rows("SELECT sszprilFileName, sszprilNote FROM sszPrilohy"), QStringList{"zpráva.pdf|lékařská zpráva"});
    kit::answer("Ano", [] { Press("btnPrilOdebrat"); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM sszPrilohy"), 0);
}

}
