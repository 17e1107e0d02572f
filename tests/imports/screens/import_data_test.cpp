// A clerk describes a workbook of attendance, takes its hours over, and takes them back.
#include "../../exports/calculated_month.h"
#include "controls/grid.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "imports/import_run.h"
#include "imports/screens/package.h"
#include "payroll/monthly/package.h"
#include "shell/main_form.h"
#include <QFile>
#include <QPlainTextEdit>
#include <QTextBlock>
#include <payroll_test.h>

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
    void Pick(const char* editor, const char* text) const // from its list
    {
        EXPECT_TRUE(TypeInto(editor, text)) << editor;
        Keys({Qt::Key_Return});
        Work();
    }
    void Delete(const QString& question) const
    {
        const Steps agreed({[=] { return Answer(question, "Yes"); }});
        Keys({Qt::Key_Delete}, Qt::ControlModifier);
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
    Keys({Qt::Key_F2});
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
    constexpr int kProtocol = 8, kCancelButton = 10;
    const auto click = [&](int item) {
        const QPoint cell = batches.Site()->CellRect(0, &batches.Items(item)).center();
        kit::click(batches.Site()->viewport(), cell.x(), cell.y());
        Work();
    };
    Keys({Qt::Key_End}); // there they stand
    click(kProtocol);
    const auto* const text = QApplication::activePopupWidget() ? QApplication::activePopupWidget()->findChild<QPlainTextEdit*>() : nullptr;
    ASSERT_TRUE(text) << "all of it can be read";
    EXPECT_EQ(text->toPlainText(), protocol);
    EXPECT_TRUE(text->isReadOnly());
    Keys({Qt::Key_Escape});
    kit::answer(kit::kEnterMeansNo, [&] { click(kCancelButton); }); // the month's inputs would be gone
    EXPECT_FALSE(RowsOf("grdDavky").Value("eipHodnB1").ToBool());
    {
        const Steps agreed({[] { return Answer("Opravdu chcete zrušit vybranou dávku ?", "Yes"); }});
        click(kCancelButton);
    }
    kit::picture(main.get(), "import_batches");
    EXPECT_TRUE(RowsOf("grdDavky").Value("eipHodnB1").ToBool());
    EXPECT_EQ(Wages(), before);
    EXPECT_TRUE(kit::becomes([&] { return Offers(*GetActiveMDIForm(), "actDelete"); }));
    Delete("Skutečně si přejete smazat tuto položku?");
    EXPECT_EQ(RowsOf("grdDavky").RecordCount(), 0);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM importSchema").ToInt(), 1) << "only the batch is gone";

    ClickPage("Definice schémat");
    Shown<TfwGrid>("grdSchema")->setFocus();
    Work();
    Delete("Zrušit schéma \"Docházka\"");
    EXPECT_EQ(Rows("SELECT isaId FROM importSchema UNION ALL SELECT isuId FROM importUsrDef"), QStringList());
    kit::answer("OK", [&] { ClickPage("Import dat"); }); // there is nothing to import by
    EXPECT_TRUE(Shown("grdSchema"));
}

TEST_F(ImportDataTest, ClerksOfTwoCentresShareAFile)
{
    SetObserver(&observer);
    GetDB().Run(
        "INSERT INTO importSchema (isaNazev, isaTypDat, isaFormat, isaKdoKda, isaTxdOddelovac, isa_mdkodId) VALUES "
        "('text',1,0,1,';',1200); INSERT INTO importUsrDef (isu_isaId, isu_isId, isuFieldPos, isuImport) VALUES (1,11,1,1),(1,14,2,1)");
    QFile file(folder.filePath("hodiny.txt"));
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("1010;5\n1034;4\n") > 0);
    file.close();
    for (const char* const centre : {"200", "300", "300"}) {
        GetDB().Run("DELETE FROM _Params WHERE paramCode=1010");
        SeeOnlyCentre(centre);
        RunDataImport(ReadImportSchema(1), {.name = file.fileName()});
    }
    EXPECT_EQ(Rows("SELECT mdaCisDavky, mda_kdaId FROM mdaMesData WHERE mdaCisDavky>0"), QStringList({"1|1010", "2|1034", "3|1034"}));
    EXPECT_EQ(observer.messages.size(), 1) << "only the last one repeats anything";
}

TEST_F(ImportDataTest, WhatASchemaLeavesOpenIsChosenHere)
{
    GetDB().Run(
        "INSERT INTO importSchema (isaNazev, isaTypDat, isaFormat, isaKdoKda) VALUES ('a text',1,0,1),('b příprava',1,2,1); INSERT INTO "
        "importUsrDef (isu_isaId, isu_isId, isuFieldPos, isuDbfField, isuImport) SELECT isaId, isId, isId/11, isDBFieldName, 1 FROM "
        "importSchema CROSS JOIN importStruct WHERE isId IN (11,14); UPDATE importUsrDef SET isuFieldPos=2 WHERE isu_isId=14; INSERT INTO "
        "eiDataLine (eidObdobi, eidTypDat, eidDavka, eidDatum, eidI1, eidI2, eidN2) VALUES (202605,1,'x','2026-06-01',1010,200,3), "
        "(202605,1,'x','2026-06-01',1034,300,4)");
    files.file = folder.filePath("hodiny.txt");
    QFile file(files.file);
    ASSERT_TRUE(file.open(QFile::WriteOnly) && file.write("číslo|hodiny\n1010|5\n1011|nic\n1012|x\n") > 0);
    file.close();
    Open();
    EXPECT_FALSE(Shown("pnlFormatXLS"));
    EXPECT_EQ(kit::answer("OK", [] { Press("btnImport"); }), "Vyberte kód pro import dat");
    Pick("pnlVyberKodisa_mdkodId", "1200");
    EXPECT_EQ(kit::answer("OK", [] { Press("btnImport"); }), "Nejsou nastaveny parametry formátu");
    Pick("pnlFormatTXDisaTxdOddelovac", "|");
    TypeInto("pnlFormatTXDisaTxdZahlavi", "1");
    kit::picture(main.get(), "import_text");
    EXPECT_EQ(kit::answer("OK", [] { Press("btnImport"); }), "Import úspěšně dokončen");

    auto* const protocol = Shown<QPlainTextEdit>("memProtokol");
    {
        const Steps text({[] { return TypeInto("edValue", "Chybný obsah") && Press("OkButton"); }});
        kit::key(protocol, Qt::Key_F, Qt::ControlModifier);
    }
    const auto line = [&] { return protocol->textCursor().block().text(); };
    EXPECT_EQ(line(), "Řádek 3: Chybný obsah položky \"Hodiny\" (nic)!");
    kit::key(protocol, Qt::Key_F3);
    EXPECT_EQ(line(), "Řádek 4: Chybný obsah položky \"Hodiny\" (x)!");
    kit::key(protocol, Qt::Key_F3); // nothing more: the next one begins anew
    kit::key(protocol, Qt::Key_F3);
    EXPECT_EQ(line(), "Řádek 3: Chybný obsah položky \"Hodiny\" (nic)!");

    // Rows that another program staged; at some customers they are picked.
    Pick("pnlSchemaisaId", "b příprava");
    Pick("pnlVyberKodisa_mdkodId", "1200");
    {
        const Steps batch({[this] {
                               if (!IsInDialog()) return false;
                               Pick("edValue", "x");
                               return Press("OkButton");
                           },
            [] { return Answer("Import úspěšně dokončen", "OK"); }});
        Press("btnImport");
    }
    EXPECT_EQ(Value("SELECT COUNT(*) FROM mdaMesData WHERE mdaCisDavky=2").ToInt(), 2);
    GetDB().Run("CREATE PROCEDURE acpImportDat62 AS UPDATE eiDataLine SET eidS1='ok'");
    GetDB().Run("UPDATE _Organization SET sogType=62");
    ShdGlob().LoadSettings();
    {
        const Steps picked({[this] {
                                if (!IsInDialog()) return false;
                                kit::picture(QApplication::activeModalWidget(), "import_staged");
                                Keys({Qt::Key_Down});
                                return Press("btnOk");
                            },
            [] { return Answer("Zapsat", "Yes"); }, [] { return Answer("Import úspěšně dokončen", "OK"); }});
        Press("btnImport");
    }
    EXPECT_EQ(Rows("SELECT mda_kdaId, mdaHod FROM mdaMesData WHERE mdaCisDavky=3"), QStringList("1034|4"));
}
