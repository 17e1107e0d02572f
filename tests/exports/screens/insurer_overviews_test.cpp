// A clerk tells the insurers what they get, and corrects it.
#include "../calculated_month.h"
#include "controls/form_builder.h"
#include "controls/grid.h"
#include "exports/export.h"
#include "exports/screens/package.h"
#include "payroll/monthly/package.h"
#include "payroll/screens/month_detail.h"
#include <QFile>
#include <QMenu>
#include <QPushButton>
#include <payroll_test.h>
#include <schemas.h>

struct OverviewScreenTest : PayrollTest {
    OverviewScreenTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        CalculateMonth();
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
    }
    ~OverviewScreenTest() override { SetExportDialog({}); }

    static void Build(const char* kind)
    {
        for (QAction* action : Shown<QPushButton>("btnSestavit")->menu()->actions())
            if (action->text() == kind) action->trigger();
        Work();
    }
};

TEST_F(OverviewScreenTest, OneIsSentAndCorrected)
{
    main->RunAction("actZdrPojPPZ");
    Work();
    {
        Steps steps({[] { return Press("OkButton"); }, [] { return Answer("Sestavit za neuzavřené období?", "Yes"); }});
        Build("&Řádný");
    }
    TfwGridView& view = *Shown<TfwGrid>("grdPPZ")->ActiveView();
    DataSet& rows = *view.DataController.GetDataSet();
    ASSERT_EQ(rows.RecordCount(), 6);
    EXPECT_EQ(view.DataController.FocusedRecord(), 0) << "the month is open";
    Shown("grdPPZ")->setFocus();
    view.Controller.SetFocusedItem(view.GetColumnByFieldName("ppzPocPoj"));
    Work();
    Type("10");
    EXPECT_EQ(rows.Value("ppzPocPoj").ToInt(), 10);

    const QString file = folder.filePath("ppz.xml");
    SetExportDialog([&](const ExportRequest& request) {
        ExportBatch batch;
        for (const ExportFormat& format : ReadExportFormats(request.group, request.subgroup))
            if (format.code == "PPZ_XML") batch.format = format;
        batch.period = request.period;
        batch.fkId = request.fkId;
        batch.fileName = file;
        return ExportChoice{.batchId = AddBatch(batch)};
    });
    EXPECT_TRUE(kit::becomes([] { return Shown("btnExport")->isEnabled(); })); // it follows the list after some milliseconds
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).startsWith("Export úspěšně dokončen,"));
    QFile sent(file);
    ASSERT_TRUE(sent.open(QIODevice::ReadOnly));
    const QByteArray document = sent.readAll();
    EXPECT_EQ(kit::SchemaProblem(document), "");
    EXPECT_TRUE(document.contains("<pocetZamestnancu>10<")) << document.constData();
    EXPECT_EQ(rows.Value("ppzOdeslano"), true);

    CalculateMonth();
    ReloadShownMonths();
    Work();
    ASSERT_EQ(rows.RecordCount(), 1) << "the insurer has it";
    EXPECT_TRUE(RequireControl(*GetActiveMDIForm(), "lblOpravit").isVisible()) << "it tells other people than the month";
    Build("&Opravný");
    EXPECT_FALSE(RequireControl(*GetActiveMDIForm(), "lblOpravit").isVisible());
    EXPECT_EQ(rows.Value("ppzOprava"), true) << "the next one to be sent";
    EXPECT_EQ(Rows("SELECT ppzOprava,ppzOdeslano,CASE WHEN ppzPocPoj=10 THEN 'as sent' END FROM ppzZdrPoj ORDER BY ppzId"),
        QStringList({"False|True|as sent", "True||"}));
}
