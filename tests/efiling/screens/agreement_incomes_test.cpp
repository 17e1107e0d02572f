// A clerk files incomes from agreements: from the certificate to the acceptance.
#include "../../payroll/screens/payroll_test.h"
#include "controls/grid.h"
#include "efiling/certificates.h"
#include "efiling/screens/package.h"
#include "exports/screens/package.h"
#include "payroll/monthly/package.h"
#include <QDir>
#include <QMenu>
#include <QPushButton>
#include <filing_gateway.h>

namespace {

struct FilingScreenTest : PayrollTest {
    struct Files : ShellObserver {
        QString file;
        QString AskFile(const FileQuestion&) override { return file; }
    } files;
    kit::FilingGateway gateway;
    TfwGrid* list = nullptr; // hidden while a record is shown

    FilingScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart(), FilingsPart()})
    {
        qputenv("XDG_DATA_HOME", folder.filePath("user").toUtf8());
        const QString authorities = GetCertificateFolders().authorities;
        QDir().mkpath(authorities);
        QFile::copy(gateway.At("root.pem"), authorities + "/root.pem");
        EXPECT_TRUE(GetApp().SetParam(14, 14003, gateway.Address()));
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
        SetObserver(&files);
        main->RunAction("actCSSZVPDPP");
        Work();
        list = Shown<TfwGrid>("grdVPDPP");
    }
    ~FilingScreenTest() override { SetObserver(&shell); }

    TfwGridView& List() const { return *list->ActiveView(); }
    DataSet& Records() const { return *List().DataController.GetDataSet(); }
    static void Build(const char* kind)
    {
        for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
            if (action->text() == kind) action->trigger();
        Work();
    }
    bool AddCertificate(const char* name)
    {
        files.file = gateway.At(name);
        return Press("btnPridat");
    }
    void SelectAll() const
    {
        List().DataController.SelectAll();
        Work();
    }
};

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
    const auto accept = [&](const char* day) {
        Steps steps({[&] {
            if (!TypeInto("edValue", day)) return false;
            if (!*day) Keys({Qt::Key_Delete});
            return Press("OkButton");
        }});
        Press("btnPrijato");
        Work();
    };
    accept("20.05.2026");
    EXPECT_EQ(Records().Value("StavText").ToText() + Records().Value("CorrId").ToText(), "PřijatoC0FFEE1");
    Build("Storno");
    ASSERT_EQ(Records().RecordCount(), 6);
    EXPECT_EQ(Records().Value("vpdppTypAkce"), 5);
    EXPECT_TRUE(Records().Value("vpdppPrijmyZuctovane").IsNull() && Records().Value("Editable").ToBool());
    kit::picture(main.get(), "cancellation");
    ClickPage("Přehled o provedených transakcích");
    Work();
    kit::picture(main.get(), "batches");

    // The office tells by telephone that it refused the others: they can be mended.
    DataSet& batches = *Shown<TfwGrid>("grdDavky")->ActiveView()->DataController.GetDataSet();
    ASSERT_TRUE(batches.Locate("eipPocExp", {5}));
    batches.Edit();
    batches.SetValue("eipHodnS1", "Odmítnuto");
    RunAction(*main, "actSave");
    Work();
    EXPECT_EQ(Rows("SELECT eipHodnI5 FROM eiParams ORDER BY eipId"), (QStringList{"3", "2"}));
    ClickPage("Záznamy vpdpp");
    Work();
    EXPECT_EQ(Records().ValueAt(2, Records().FieldByName("Editable").Index()), true);
    kit::answer("Ano", [&] { RunAction(*main, "actDelete"); }); // the cancellation, which never left
    EXPECT_EQ(Records().RecordCount(), 5);
}

}
