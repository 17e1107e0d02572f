// What a month deposited in the company savings bank, and its file.
#include "../calculated_month.h"
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "payroll/monthly/package.h"
#include <QAbstractButton>
#include <QFile>
#include <payroll_test.h>

struct SavingsBank : PayrollTest {
    SavingsBank()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        CalculateMonth();
        GetDB().Run("UPDATE _Organization SET sogType=43");
        ShdGlob().LoadSettings();
    }
};

TEST_F(SavingsBank, DepositsOfAMonthAreExported)
{
    const QString file = folder.filePath("spořitelna.txt");
    OpenMainWindow();
    main->RunAction("actPodnikSpor");
    Work();
    TfwGridView& view = *Shown<TfwGrid>("grdPodnikSpor")->ActiveView();
    const auto isRed = [&](const char* column) {
        const TfwStyle* const style = view.Styles.OnGetContentStyle(view, 0, view.GetColumnByFieldName(column));
        return style && style->TextColor == QColor(Qt::red);
    };
    ASSERT_EQ(view.DataController.RecordCount(), 1);
    EXPECT_TRUE(isRed("vpaEvidCis1") && isRed("kdaCisPrac") && !isRed("vpaPen")) << "saved under another number than the job's";

    const Steps user({[&] {
        if (!TypeInto("btnFileName", file)) return false;
        Shown("frmExportParams")->findChild<QAbstractButton*>("btnExport")->click(); // the screen has one too
        return true;
    }});
    EXPECT_TRUE(kit::answer("OK", [] { Press("btnExport"); }).contains("převedeno 1 záznamů"));
    QFile written(file);
    ASSERT_TRUE(written.open(QFile::ReadOnly));
    EXPECT_EQ(written.readAll(), "50001014;28913.00\r\n");

    Shown<CustomEdit>("cboObdobi")->SetEditValue(202604);
    EXPECT_EQ(view.DataController.RecordCount(), Value("SELECT COUNT(*) FROM vpaVyplPaska WHERE vpa_obdId=202604 AND vpa_mdkodId=7904"));
    EXPECT_EQ(Shown("btnExport")->isEnabled(), view.DataController.RecordCount() > 0);
    EXPECT_TRUE(RunAction(*GetActiveMDIForm(), "actDefiniceUsrSql"));
    Work();
    EXPECT_TRUE(Shown("memSql"));
}

TEST_F(SavingsBank, AClerkOfSomeCentresSeesTheirPeopleAlone)
{
    OpenMainWindow();
    for (const auto& [further, seen] : {std::pair("400", 0), {"200", 1}}) {
        SeeOnlyCentre(further);
        main->RunAction("actPodnikSpor");
        Work();
        EXPECT_EQ(Shown<TfwGrid>("grdPodnikSpor")->ActiveView()->DataController.RecordCount(), seen) << further;
        if (seen > 0) {
            EXPECT_EQ(kit::answer("OK", [] { Press("btnExport"); }), kNeedsEverybody) << "the file holds everybody's";
        }
        main->RunAction("actCloseActive");
        Work();
    }
}
