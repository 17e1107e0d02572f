// An enterprise's headquarters takes the months of its plants over, from a database and from a file, and pays for both.
#include "../exports/calculated_month.h"
#include "controls/grid.h"
#include "core/secrets.h"
#include "exports/export.h"
#include "exports/payment_orders.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "payroll/monthly/package.h"
#include "payroll/screens/payroll_data.h"
#include "plants/plant_rows.h"
#include "plants/screens/package.h"
#include "shell/main_form.h"
#include "sql/session.h"
#include "surveys/screens/package.h"
#include <QFile>
#include <QMenu>
#include <QPushButton>
#include <payroll_test.h>

// Plays a plant and then its headquarters on one database: the fixture calculates May 2026, saves
// a copy of the database to serve as plant 01 and lets the running one export as plant 02.
// ExportMonth writes the month to a file in the plant's role; in the headquarters' role the copy
// and the file are read in, and Pay sends the marked orders to the bank. Steps answer the modal
// dialogs, so they have to exist before the command that opens one. Both plants hold the same
// month, so the expected sums are twice those of the sample company.
struct PlantScreenTest : PayrollTest {
    struct FileShell : ShellObserver {
        QString files;
        QString AskFile(const FileQuestion&) override { return files; }
    } files;

    PlantScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart(), SurveysPart(), PlantsPart()})
    {
        // The month is calculated and its orders are built before SaveCopy, so that the copy holds
        // the finished month as well. The number '02' is what this database exports under.
        CalculateMonth();
        BuildPaymentOrders({.period = 202605});
        GetDB().Run("UPDATE cisObdobi SET obdStav=2 WHERE obdId=202605 UPDATE sysOrganiz SET orgPPZ='02'");
        GetApp().SetParam(14, 14007, ScrambleHex("AbCdEfGh"));
        sql::SessionOptions own;
        own.path = folder.filePath("Korvat.db").toStdString();
        // The headquarters looks for a database by the plant's number at the end of its name. No
        // Korvat_JU02.db is made, so plant 02 can come in by file alone.
        sql::Session(own).SaveCopy(folder.filePath("Korvat_JU01.db").toStdString());
        SetRole(1);
        OpenMainWindow();
        SetObserver(&files);
        EXPECT_TRUE(kit::shown(main.get()));
    }
    // Pay installs a dialog that uses this fixture's folder, so it is taken out before the fixture
    // goes.
    ~PlantScreenTest() override { SetExportDialog({}); }
    // The old row is deleted first, so that the parameter has one value, valid from 2024 to 2100.
    // A window that is already open has to be told by UpdatePayrollActions.
    static void SetRole(int role) // 1 a plant, 2 the headquarters
    {
        GetDB().Run("DELETE FROM mzdParams WHERE par_tpId=1002 INSERT INTO mzdParams (par_tpId,parPlatiOd,parPlatiDo,parValNum) VALUES "
                    "(1002,'2024-01-01','2100-01-01',@role)",
            {{"role", role}});
    }
    void Run(const char* action) const
    {
        main->RunAction(action);
        Work();
    }
    // An action that does not exist answers false, just like a hidden one.
    bool HasAction(const char* name) const
    {
        const IfwAction* const action = main->Actions().GetAction(name, true);
        return action && action->GetVisible();
    }
    void ExportMonth() const
    {
        // The first step answers false while the path field is not there yet. The file goes to the
        // test's own folder, where the import finds it.
        const Steps exports({[&] {
                                 if (!Shown("edbPath")) return false;
                                 kit::picture(QApplication::activeModalWidget(), "plant_export");
                                 return TypeInto("edbPath", folder.path());
                             },
            [] { return PressInDialog("btnExport"); }, [] { return Answer("Export úspěšně dokončen", "OK"); }});
        Run("actExportPodnikZpr");
    }
    static bool PressInDialog(const char* name) // a screen behind it may have such a button, too
    {
        const QWidget* const dialog = QApplication::activeModalWidget();
        auto* const button = dialog ? dialog->findChild<QPushButton*>(name) : nullptr;
        if (button) button->click();
        return button;
    }
    static void ImportFile(const char* question)
    {
        // The answers follow the order of the questions: the transfer itself, one question for
        // each of the four tables, then the closing message. The first question is a parameter
        // because a repeated import asks differently.
        std::vector<std::function<bool()>> steps{[=] { return Answer(question, "Yes"); }};
        for (const char* const table : {"vkd", "vpa", "vpn", "vhp"}) // the administrator chooses
            steps.push_back([=] { return Answer(QString("Přenést ") + table, "Yes"); });
        steps.push_back([] { return Answer("úspěšně dokončena", "OK"); });
        const Steps imports(steps);
        Press("btnNacist");
        Work();
    }
    static void Choose(const char* button, const char* entry) // from its menu
    {
        // Entries are compared with their whole text, including the ampersand of the shortcut,
        // hence "&Banka". If none matches, nothing is triggered.
        for (QAction* const action : Shown<QPushButton>(button)->menu()->actions())
            if (action->text() == entry) action->trigger();
        Work();
    }
    double Pay() const // what is marked goes to the bank
    {
        double paid = 0;
        // The sum is read at the moment the dialog would be shown: the rows are marked by then,
        // and the batch has not been added yet. If the dialog is never reached, Pay answers 0.
        SetExportDialog([&](const ExportRequest& request) {
            paid = Value("SELECT SUM(vhpCastka) FROM GvhpPriBanka WHERE vhpKOdeslani=1 AND vhpTyp BETWEEN 10 AND 99").ToDouble();
            ExportBatch batch;
            for (const ExportFormat& format : ReadExportFormats(request.group, request.subgroup))
                if (format.code == "ABO") batch.format = format;
            batch.period = request.period;
            batch.central = request.central;
            batch.fkId = int(Value("SELECT MIN(cucId) FROM cisUcet INNER JOIN cisSubject ON subId=cuc_subId AND sub_tsId=0").ToInt());
            batch.fileName = folder.filePath("platby.kpc");
            batch.values["eipHodnD1"] = DateTime(QDate(2026, 6, 10));
            return ExportChoice{.batchId = AddBatch(batch)};
        });
        const Steps sends({[] { return Answer("Export úspěšně dokončen", "OK"); }});
        Choose("btnExport", "&Banka");
        return paid;
    }
    static DataSet& RowsOf(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView()->DataController.GetDataSet(); }
};

TEST_F(PlantScreenTest, MonthsComeInAndArePaid)
{
    EXPECT_TRUE(HasAction("actExportPodnikZpr"));
    EXPECT_FALSE(HasAction("actPZSeznamZZ"));
    ExportMonth();
    // The name is made of the period and the plant's number, 202605 and 02. The second export
    // writes to the same folder for the same month, so the name serves both imports.
    files.files = folder.filePath("DOP_202605_02.txt");

    SetRole(2);
    TdmoAppGlob::UpdatePayrollActions();
    Run("actPZSeznamZZ");
    Shown("grdZavody")->setFocus();
    // The numbers have to be these: 01 belongs to the copied database and 02 to the exported file.
    for (const char* const plant : {"01", "02"}) {
        Keys({Qt::Key_N}, Qt::ControlModifier);
        Type(plant);
        Type("Závod");
        Keys({Qt::Key_S}, Qt::ControlModifier);
        Work();
    }
    EXPECT_EQ(Rows("SELECT gzzCislo,gzzNazev FROM GSeznamZZ"), QStringList({"01|Závod", "02|Závod"}));
    ClickPage("Import DB");
    // The first row is plant 01, so a value here shows that its copy was found and read.
    EXPECT_FALSE(RowsOf("grdImportDB").Value("ZZObdU").IsNull());
    {
        const Steps imports({[] { return Answer("Zapsat převedené údaje", "Yes"); }});
        Press("btnImport");
    }
    kit::picture(main.get(), "plants_databases");
    EXPECT_TRUE(RowsOf("grdImportDB").Value("ObdImp").ToBool());
    Shown("grdImportDB")->setFocus();
    Keys({Qt::Key_Down}); // its database is missing: the row says so
    EXPECT_FALSE(Shown("btnImport")->isEnabled());
    EXPECT_TRUE(RowsOf("grdImportDB").Value("Problem").ToText().contains("Korvat_JU02"));

    ClickPage("Import TXT");
    ImportFile("Provést přenos ?");
    kit::picture(main.get(), "plants_files");
    const auto sum = [](const char* what, const char* of) {
        return Value(QStringLiteral("SELECT SUM(%1) FROM %2").arg(what, of)).ToDouble();
    };
    // One half came from the database and the other from the file, so a row lost or doubled on
    // either way changes the sum.
    EXPECT_EQ(sum("vpaPen", "GvpaVyplPaska"), 2 * sum("vpaPen", "vpaVyplPaska WHERE vpa_obdId=202605"));
    const double owed = 2 * sum("vhpCastka", "vhpPriBanka WHERE vhpTyp BETWEEN 10 AND 99 AND vhpKPrenosu=1");

    Run("actPZExportHPU");
    EXPECT_EQ(RowsOf("grdPrikazy").RecordCount(), 144);
    Choose("btnOznacit", "Vše");
    EXPECT_NEAR(Pay(), owed, 0.001);
    kit::picture(main.get(), "plants_orders");

    // The second plant pays a bonus after all.
    GetDB().Run("UPDATE cisObdobi SET obdStav=1 WHERE obdId=202605 INSERT INTO mdaMesData "
                "(mda_kdaId,mda_mdkodId,mda_hsId,mda_saaId,mdaPenRuc) SELECT "
                "kdaId,4000,kdaHs_hsId,kda_saaId,3000 FROM kdaPracPom WHERE kdaId=1011");
    CalculateMonth();
    BuildPaymentOrders({.period = 202605});
    GetDB().Run("UPDATE cisObdobi SET obdStav=2 WHERE obdId=202605");
    // Twice the new total less twice the old one. If the orders of one plant rise from 100 to 110,
    // owed is 200 and more is 220 - 200 = 20. Only plant 02 is exported again, so what is really
    // due is 10, or more / 2.
    const double more = 2 * sum("vhpCastka", "vhpPriBanka WHERE vhpTyp BETWEEN 10 AND 99 AND vhpKPrenosu=1") - owed;
    EXPECT_GT(more, 0);
    SetRole(1);
    ExportMonth();
    SetRole(2);
    Run("actPZSeznamZZ");
    ClickPage("Import TXT");
    // The month of plant 02 is there already, so the import asks whether to replace it.
    ImportFile("Údaje už byly přeneseny ! Přenést znova ?");
    Run("actPZExportHPU");
    // The screen of orders was opened before the second import and has to read its rows again.
    EXPECT_TRUE(RunAction(*GetActiveMDIForm(), "actRefresh"));
    Work();
    // Nothing is marked by hand this time, unlike before the first payment.
    EXPECT_NEAR(Pay(), more / 2, 0.001) << "only the difference";
}

TEST_F(PlantScreenTest, WhatAllPlantsPaid)
{
    SetRole(2);
    TdmoAppGlob::UpdatePayrollActions();
    {
        // Without a single month taken over, the command has nothing to choose from and says so.
        const Steps told({[] { return Answer("Nebylo zpracováno žádné období", "OK"); }});
        Run("actPZVpaVyber");
    }
    GetDB().Run("INSERT INTO GSeznamZZ (gzzCislo,gzzNazev) VALUES ('01','Horní závod'),('02','Dolní závod')");
    for (const int plant : {1, 2}) {
        const PlantMonth month{.plant = plant, .number = QStringLiteral("0%1").arg(plant), .period = 202605};
        // Skips files and dialogs: the rows of the running database are read once for each plant
        // and taken over under 01 and 02.
        for (const PlantTable& table : PlantTables()) TakeOver(ReadPlantRows(GetDB(), table, month), month);
    }
    {
        const Steps chooses({[] {
            const QWidget* const dialog = QApplication::activeModalWidget();
            if (!dialog) return false;
            // The dialog has several lists, each with its own button that chooses everything.
            for (QPushButton* const all : dialog->findChildren<QPushButton*>("btnVse")) all->click();
            return PressInDialog("btnOk");
        }});
        Run("actPZVpaVyber");
        Keys({Qt::Key_Return});
        Work();
    }
    kit::picture(main.get(), "plants_items");
    Run("actPZOrganizace");
    kit::picture(main.get(), "plants_organisation");
    Run("actPZExportISPV");
    kit::picture(main.get(), "plants_ispv");
}
