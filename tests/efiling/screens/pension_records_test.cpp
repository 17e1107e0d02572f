// A clerk makes the pension record of somebody who left, and corrects it.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"
#include "payroll/registers/repeated_values.h"

namespace {

struct PensionScreenTest : FilingScreenTest {
    PensionScreenTest()
        : FilingScreenTest("actRELDP", "grdRELDP")
    {
        HaveCertificates();
        CalculateMonth();
    }
};

TEST_F(PensionScreenTest, WhoLeftHasARecordAndItsCorrections)
{
    {
        Steps steps({[] {
                         auto* const month = Shown<CustomEdit>("edValue");
                         if (!month) return false;
                         month->SetEditValue(202605);
                         return Press("OkButton");
                     },
            [] {
                auto* const offered = Shown<TfwGrid>("grdVyber");
                if (!offered) return false;
                EXPECT_EQ(offered->ActiveView()->DataController.GetDataSet()->RecordCount(), 1);
                kit::picture(Shown("frmShdSelectGrid"), "pensions");
                return Press("btnOk");
            }});
        Build("Nový EL - standardní");
    }
    ASSERT_EQ(Records().RecordCount(), 1);
    EXPECT_EQ(Records().Value("OK").ToText(), "");
    RunAction(*main, "actFormPage");
    Work();
    kit::picture(main.get(), "pension");

    // A spoilt line is found at once.
    TfwGrid* const course = Shown<TfwGrid>("grdPrubeh");
    DataSet& lines = *course->ActiveView()->DataController.GetDataSet();
    ASSERT_EQ(lines.RecordCount(), 1);
    const auto type = [&](const char* column, const QString& text) {
        TfwGridView& view = *course->ActiveView();
        course->setFocus();
        view.Controller.SetFocusedItem(view.GetColumnByFieldName(column));
        Type(text);
    };
    const auto save = [&] {
        Keys({Qt::Key_S}, Qt::ControlModifier);
        Work();
    };
    type("relpDnyCinn", "136");
    type("relpKod2", "v");
    EXPECT_NE(kit::answer("Storno", [&] { RunAction(*main, "actGridPage"); }), "") << "leaving asks";
    save();
    EXPECT_EQ(lines.Value("relpKod2").ToText(), "V");
    EXPECT_EQ(Rows("SELECT zprPriznak, zprZprava FROM infProtokol WHERE zprUloha='RELDP'"),
        QStringList{"1V+|Počet započtených dnů je vyšší než počet dnů v intervalu"});
    EXPECT_EQ(Records().Value("OK").ToText(), "!!!");
    type("relpDnyCinn", "135");
    type("relpKod2", "+");
    save();
    EXPECT_EQ(Records().Value("OK").ToText(), "");
    Keys({Qt::Key_N}, Qt::ControlModifier); // a line without dates, and away with it
    Work();
    type("relpKod1", "1");
    save();
    EXPECT_EQ(lines.RecordCount(), 2);
    EXPECT_EQ(Records().Value("OK").ToText(), "!!!");
    kit::answer("Ano", [&] { Keys({Qt::Key_Delete}, Qt::ControlModifier); });
    Work();
    EXPECT_EQ(lines.RecordCount(), 1);
    ASSERT_EQ(Records().RecordCount(), 1);
    EXPECT_EQ(Records().Value("OK").ToText(), "");
    RunAction(*main, "actGridPage");
    Work();

    // Opened again it shows what the register has changed since.
    for (const auto& [birthplace, faults] : {std::pair("NULL", 1), {"'Brno'", 0}}) {
        ChangeRegister(1059, {"kdoRodMisto", "kdaDatKonPV"}, [&] {
            GetDB().Run(QStringLiteral("UPDATE kdOsoba SET kdoRodMisto=%1 WHERE kdoId=1059 UPDATE kdaPracPom SET kdaDatKonPV='2026-05-14' "
                                       "WHERE kdaId=1059")
                            .arg(birthplace));
        });
        RunAction(*main, "actFormPage");
        Work();
        EXPECT_EQ(lines.Value("relpDatumDo").ToDate(), QDate(2026, 5, 14));
        EXPECT_EQ(Shown<TfwGrid>("grdProtokol")->ActiveView()->DataController.GetDataSet()->RecordCount(), faults);
        RunAction(*main, "actGridPage");
        Work();
    }

    SelectAll();
    Send();
    SelectAll();
    Accept();
    Build("Opravný EL");
    ASSERT_EQ(Records().RecordCount(), 2);
    EXPECT_EQ(Records().Value("relTyp").ToText(), "52");
    kit::picture(main.get(), "pensions made");
    kit::answer("Ano", [&] { RunAction(*main, "actDelete"); });
    EXPECT_EQ(Rows("SELECT COUNT(*) FROM relPrubehPoj"), QStringList{"1"});
    ClickPage("Organizace");
    Work();
    kit::picture(main.get(), "employers");
    EXPECT_EQ(Shown<TfwGrid>("grdOrganizace")->ActiveView()->DataController.GetDataSet()->RecordCount(), 1);
}

}
