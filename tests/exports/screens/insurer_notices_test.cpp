// A clerk tells the insurers who came and who left.
#include "controls/grid.h"
#include "exports/export.h"
#include "exports/screens/package.h"
#include "forms/select_grid.h"
#include "payroll/monthly/package.h"
#include "payroll/registers/insurer_changes.h"
#include <QFile>
#include <payroll_test.h>

struct NoticeScreenTest : PayrollTest {
    NoticeScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        GetDB().Run("DELETE FROM kdZmenyPoj");
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
    }
    ~NoticeScreenTest() override { SetExportDialog({}); }

    static TfwGridView& View() { return *Shown<TfwGrid>("grdZmenyZP")->ActiveView(); }
    static DataSet& Changes() { return *View().DataController.GetDataSet(); }
};

TEST_F(NoticeScreenTest, PickedPeopleAreToldToTheirInsurers)
{
    main->RunAction("actZmenyZdrPoj");
    Work();
    {
        Steps steps({[] {
            auto* const people = dynamic_cast<TfrmShdSelectGrid*>(QApplication::activeModalWidget());
            if (!people) return false;
            TfwGridDataController& proposed = people->View().DataController;
            for (const int person : {1001, 1002}) {
                EXPECT_TRUE(proposed.GetDataSet()->Locate("kdoOsCis", {person}));
                proposed.MarkRow(proposed.FocusedRow());
            }
            return Press("btnOk");
        }});
        EXPECT_TRUE(RunAction(*main, "actNew"));
    }
    Work();
    ASSERT_EQ(Changes().RecordCount(), 2);
    EXPECT_EQ(View().Controller.FocusedItem()->FieldName(), "VZPKodLook") << "to be completed";
    for (const int person : {1001, 1002}) {
        Changes().Locate("kdzp_kdoId", {person});
        View().Controller.SetFocusedItem(View().GetColumnByFieldName("VZPKodLook"));
        Work();
        Type("P");
        Keys({Qt::Key_Return}); // the number stays
        Type("11.5.2026");
        EXPECT_TRUE(RunAction(*main, "actSave"));
        Work();
    }
    EXPECT_TRUE(kit::becomes([] { return Shown("btnExport")->isEnabled(); })); // it follows the list after some milliseconds
    View().DataController.SelectAll();
    EXPECT_EQ(kit::answer("OK", [] { Press("btnExport"); }), "Jsou vybrány záznamy pro různé pojišťovny");

    const QString file = folder.filePath("hoz.txt");
    QString subject;
    SetExportDialog([&](const ExportRequest& request) {
        subject = request.subject;
        ExportBatch batch;
        batch.format = ReadExportFormats(request.group, request.subgroup).at(0);
        batch.fkId = request.fkId;
        batch.fileName = file;
        return ExportChoice{.batchId = AddBatch(batch)};
    });
    Changes().Locate("kdzp_kdoId", {1002});
    View().DataController.GoToRow(View().DataController.FocusedRow());
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).startsWith("Export úspěšně dokončen,"));
    EXPECT_TRUE(QFile::exists(file));
    EXPECT_EQ(Rows("SELECT kdzp_kdoId,cisKod,kdzpDatOd,kdzpOdeslano FROM kdZmenyPoj JOIN cisCisel ON cisId=kdzpKodVzp_cisId ORDER BY 1"),
        QStringList({"1001|P|11.05.2026|", "1002|P|11.05.2026|True"}));
    EXPECT_TRUE(kit::answer(kit::kEnterMeansNo, [] { Press("btnExport"); }).contains("Odeslat je znovu?"))
        << "the row is still chosen, and was sent";

    GetDB().Run("UPDATE kdZmenyPoj SET kdzpKOdeslani=1 WHERE kdzp_kdoId=1001");
    EXPECT_TRUE(RunAction(*main, "actRefresh"));
    Changes().Locate("kdzp_kdoId", {1002});
    View().DataController.GoToRow(View().DataController.FocusedRow());
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).startsWith("Export úspěšně dokončen,"));
    EXPECT_EQ(Rows("SELECT kdzp_kdoId FROM kdZmenyPoj WHERE kdzpOdeslano=1 AND ISNULL(kdzpKOdeslani,0)=0 ORDER BY 1"),
        QStringList({"1001", "1002"}))
        << "the ticked one went";
    EXPECT_EQ(subject, "Oznámení (1): " + Value("SELECT kdoInternalName FROM kdOsoba WHERE kdoId=1001").ToText());
}

// Both days of a short employment are told: at once, or each when it comes.
TEST_F(NoticeScreenTest, WhoCameAndLeftIsToldWithBothDays)
{
    const QDate today = GetDB().GetServerDay().Date();
    const auto add = [&](int from, int until) {
        GetDB().Run("UPDATE kdaPracPom SET kdaDatVZPV=@from, kdaDatKonPV=@until WHERE kda_kdoId=1001",
            {{"from", today.addDays(from)}, {"until", today.addDays(until)}});
        TfwDataSet people(ProposedChangesSQL(), {.keyField = "pomId", .editable = false});
        people.Refresh();
        EXPECT_TRUE(people.GetDataSet().Locate("kdoId", {1001}));
        AddProposedChanges(people.GetDataSet(), {people.GetDataSet().RecNo() - 1});
        return Rows("SELECT DATEDIFF(day, GETDATE(), kdzpDatOd) FROM kdZmenyPoj ORDER BY kdzpId").join(' ');
    };
    EXPECT_EQ(add(-20, -5), "-20 -5");
    GetDB().Run("DELETE FROM kdZmenyPoj");
    EXPECT_EQ(add(-20, 5), "-20") << "he is still there";
    EXPECT_EQ(add(-20, -1), "-20 -1");
    GetDB().Run("DELETE FROM kdZmenyPoj");
    EXPECT_EQ(add(-3, -3), "-3 -3") << "for a day";
}

TEST_F(NoticeScreenTest, OtherCentresPeopleAreNotShown)
{
    const QString count = "SELECT COUNT(DISTINCT kda_kdoId) FROM kdaPracPom JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='300'";
    GetDB().Run("INSERT INTO kdZmenyPoj (kdzp_kdoId,kdzpCisloZP_subId,kdzpDatOd) SELECT kdoId,kdoCisloZP_subId,'2026-05-11' FROM kdOsoba "
                "WHERE kdoId IN (SELECT kda_kdoId FROM kdaPracPom)");
    SeeOnlyCentre("300");
    main->RunAction("actZmenyZdrPoj");
    Work();
    EXPECT_EQ(Changes().RecordCount(), Value(count).ToInt());
    const QString proposed = ProposedChangesSQL();
    const QString other = "kdoId NOT IN (SELECT kda_kdoId FROM kdaPracPom JOIN cisStred ON hsId=kdaHs_hsId WHERE hsCislo='300')";
    EXPECT_EQ(Value("SELECT COUNT(*) FROM (" + proposed.section(" ORDER BY pomId", 0, 0) + ") P WHERE " + other), 0);
}
