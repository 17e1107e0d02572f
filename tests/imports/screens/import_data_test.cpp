// A clerk describes a workbook of attendance, takes its hours over, and takes them back.
#include "../../exports/calculated_month.h"
#include "../../payroll/screens/payroll_test.h"
#include "controls/grid.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "imports/screens/package.h"
#include "payroll/monthly/package.h"
#include "shell/main_form.h"
#include <QPlainTextEdit>

struct ImportDataTest : PayrollTest {
    struct FileShell : ShellObserver {
        QString file = kit::source("tests/imports/attendance.xls"), proposed;
        QString AskFile(const FileQuestion& question) override { return proposed = question.folder, file; }
    } files;

    ImportDataTest()
        : PayrollTest({MonthlyPart(), ExportsPart(), ImportsPart()})
    {
    }
    void Open()
    {
        OpenMainWindow();
        SetObserver(&files);
        EXPECT_TRUE(kit::shown(main.get()));
        main->RunAction("actImportDat");
        Work();
    }
    static DataSet& RowsOf(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView()->DataController.GetDataSet(); }
    void SaveRow(const char* grid) const
    {
        EXPECT_TRUE(kit::becomes([&] {
            if (RowsOf(grid).IsEditing()) Keys({Qt::Key_S}, Qt::ControlModifier);
            return !RowsOf(grid).IsEditing();
        })) << grid;
        Work();
    }
    static double Wages()
    {
        CalculateMonth();
        return Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202605 AND vpaFond IN (1,2,3)").ToDouble();
    }
};

TEST_F(ImportDataTest, AttendanceComesInAndIsTakenBack)
{
    const double before = Wages();
    Open();
    EXPECT_TRUE(Shown("grdSchema")) << "the first thing is a schema";
    kit::picture(main.get(), "import_schemas_empty");
    Shown<TfwGrid>("grdSchema")->setFocus();
    Work();
    Keys({Qt::Key_N}, Qt::ControlModifier);
    for (const char* const cell : {"Docházka", "Měsíční data", "Sešit aplikace Excel"}) Type(cell);
    SaveRow("grdSchema");
    EXPECT_EQ(RowsOf("grdDefVet").RecordCount(), 12);
    Shown<TfwGrid>("grdDefVet")->setFocus();
    Work();
    Type("A");
    SaveRow("grdDefVet");
    for (const QStringList& column : {QStringList{"Hodiny", "E", "", "1200"}, {"Hodiny", "F", "", "1515"}, {"Kč", "G", "", "4000"}}) {
        Keys({Qt::Key_N}, Qt::ControlModifier);
        for (const QString& cell : column) Type(cell);
        SaveRow("grdDefVet");
    }
    kit::picture(main.get(), "import_schemas");

    ClickPage("Import dat");
    TypeInto("pnlFormatXLSgrpFormatXlsN1", "3");
    TypeInto("pnlFormatXLSgrpFormatXlsN2", "9");
    {
        const Steps done({[] { return Answer("Import úspěšně dokončen", "OK"); }});
        Press("btnImport");
    }
    kit::picture(main.get(), "import_done");
    const QString protocol = Shown<QPlainTextEdit>("memProtokol")->toPlainText();
    EXPECT_TRUE(protocol.contains("Řádek 9: PP 9999: Nenalezeno v pracovních poměrech.")) << protocol.toStdString();
    EXPECT_EQ(Wages() - before, 11629);

    ClickPage("&Přehled dávek");
    EXPECT_EQ(RowsOf("grdDavky").Value("PocetVet").ToInt(), 10);
    EXPECT_TRUE(kit::becomes([&] { return !Offers(*GetActiveMDIForm(), "actDelete"); })) << "it has rows";
    TfwGridView& batches = *Shown<TfwGrid>("grdDavky")->ActiveView();
    constexpr int kCancelButton = 10;
    Keys({Qt::Key_End}); // there it stands
    {
        const Steps agreed({[] { return Answer("Opravdu chcete zrušit vybranou dávku ?", "Yes"); }});
        const QPoint cell = batches.Site()->CellRect(0, &batches.Items(kCancelButton)).center();
        kit::click(batches.Site()->viewport(), cell.x(), cell.y());
        Work();
    }
    Work();
    kit::picture(main.get(), "import_batches");
    EXPECT_TRUE(RowsOf("grdDavky").Value("eipHodnB1").ToBool());
    EXPECT_EQ(Wages(), before);
    EXPECT_TRUE(kit::becomes([&] { return Offers(*GetActiveMDIForm(), "actDelete"); }));
}
