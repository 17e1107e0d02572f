// An employment's standing rates and what the payroll run made of its month.
#include "controls/grid.h"
#include "controls/grid_site.h"
#include "payroll/registers/month_results.h"
#include "payroll/registers/monthly_rates.h"
#include "payroll/registers/rate_types.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/month_rates.h"
#include "payroll/screens/payroll_run.h"
#include <QAbstractButton>
#include <list_below.h>
#include <payroll_test.h>

// Checks how a wage code decides which rate columns are used and how they are captioned, then how
// the form of monthly rates applies this below one employment. The first test needs no database.
// The others register the form with StoreBelow before the main window opens, then work through its
// data set and grid, and read the stored rows back with SQL.
TEST(RateTypes, TellWhichColumnsAWageCodeUses)
{
    // The first digit switches the three tariff columns together; the next four stand for
    // xProcento, xSazbaHod, xSazbaMes and xParametr. Zero means unused, another digit also picks
    // the caption: in 02530 the 2 gives Kč, the 5 Tarif and the 3 Kč/hod. Spaces around a code do
    // not matter, while a short or non-numeric one uses none of these columns and keeps the
    // default captions.
    const struct {
        const char *stored, *used, *captions;
    } cases[] = {
        {"11000", "xSkupPraci xTarifStupen xTarifTrida xProcento", "%|Kč/hod|Kč/měs| "},
        {"02530", "xProcento xSazbaHod xSazbaMes", "Kč|Tarif|Kč/hod| "},
        {"10567", "xSkupPraci xTarifStupen xTarifTrida xSazbaHod xSazbaMes xParametr", "%|Tarif|Mzda|Přepočteno"},
        {" 01349 ", "xProcento xSazbaHod xSazbaMes xParametr", "%|Kč/hod|Kč/měs|V plné výši"},
        {"1010", "", "%|Kč/hod|Kč/měs| "},
        {"1x100", "", "%|Kč/hod|Kč/měs| "},
        {"", "", "%|Kč/hod|Kč/měs| "},
    };
    for (const auto& one : cases) {
        const RateType type(one.stored);
        QStringList used, captions;
        for (const char* field : {"xSkupPraci", "xTarifStupen", "xTarifTrida", "xProcento", "xSazbaHod", "xSazbaMes", "xParametr"})
            if (type.Uses(field)) used.append(field);
        for (const char* field : {"xProcento", "xSazbaHod", "xSazbaMes", "xParametr"}) captions.append(type.CaptionOf(field));
        EXPECT_EQ(used.join(' '), QString(one.used)) << one.stored;
        EXPECT_EQ(captions.join('|'), QString::fromUtf8(one.captions)) << one.stored;
        // A column the code does not govern counts as used, even with an empty code.
        EXPECT_TRUE(type.Uses("kdmDatZac"));
    }
}

TEST_F(PayrollTest, RatesAreKeptBelowTheirEmployment)
{
    StoreBelow("frmPracPomerMesSazby");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerMesSazby>("kdaId", 1002);
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdMesSazby");
    DataSet& rates = *form->GetDataSet();
    EXPECT_EQ(TextsOf(view, "MdkodNazevLook"), QStringList("tarif / měsíční mzda (1310)"));
    EXPECT_EQ(view.GetColumnByFieldName("xSazbaMes")->DisplayCaption(), "Mzda");
    const auto isTyped = [&](const char* field) {
        return view.UseOf(*view.GetColumnByFieldName(field), view.DataController.FocusedRecord()) == CellUse::Typed;
    };
    EXPECT_FALSE(isTyped("xProcento"));

    form->NewRecord();
    rates.SetValue("kdmDatZac", QDate(2026, 5, 1));
    // Only the date is filled in, so the save is refused and the row must stay in Insert for the
    // lines that follow.
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka Položka musí být vyplněna!"));
    ASSERT_EQ(rates.State(), DataSetState::Insert);
    rates.SetValue("x_mdkodID", 1401);
    rates.SetValue("xProcento", 10);
    rates.SetValue("xSazbaMes", 500);
    // Lets the grid take up the new code before its cells are asked about.
    QCoreApplication::processEvents();
    EXPECT_TRUE(isTyped("xProcento"));
    EXPECT_FALSE(isTyped("xTarifTrida"));
    // The 10 percent entered under 1401 has no place under 1640, so it is stored empty while the
    // 500 is kept.
    rates.SetValue("x_mdkodID", 1640); // paid by the month only
    form->SaveRecord();
    const QString stored =
        "SELECT kdm_mdkodId,kdmProcento,kdmSazbaMes,kdmZmeKdo FROM kdMesSazby WHERE kdm_kdaId=1002 AND kdm_mdkodId<>1310";
    EXPECT_EQ(Rows(stored), QStringList("1640||500|Administrátor"));
    EXPECT_EQ(Rows("SELECT COUNT(*) FROM kdMesSazby WHERE kdm_kdaId=1002 AND kdmZmeKdy IS NULL"), QStringList("1"));

    // One from June on, entered for many, ends the former one; it holds on once the new one is corrected or deleted.
    EnterRates(1640, QDate(2026, 6, 1), {"1002"});
    // End dates in order of start, an open end as empty text: "2026-05-31|" is an ended rate
    // followed by an open one.
    const auto ends = [] {
        return Rows(
            "SELECT CONVERT(varchar(10),kdmDatKonec,120) FROM kdMesSazby WHERE kdm_kdaId=1002 AND kdm_mdkodId=1640 ORDER BY kdmDatZac")
            .join('|');
    };
    EXPECT_EQ(ends(), "2026-05-31|");
    // EnterRates did not go through this form, so its rows are read again before the new one is
    // looked for.
    form->Container()->FireCallbacks("fc_AfterMasterSeek");
    QCoreApplication::processEvents();
    ASSERT_TRUE(rates.Locate("kdmDatZac", {QDate(2026, 6, 1)}));
    rates.Edit();
    rates.SetValue("kdmDatZac", QDate(2026, 7, 1));
    form->SaveRecord();
    // Moving the start to 1 July moves the former rate's end along, to the day before.
    EXPECT_EQ(ends(), "2026-06-30|");
    ASSERT_TRUE(rates.Locate("kdmDatZac", {QDate(2026, 7, 1)}));
    kit::answer("Ano", [&] { form->DeleteRecord(); });
    // With its successor deleted, the former rate is open again.
    EXPECT_EQ(ends(), "");

    // Ended rates are shown when asked for
    GetDB().Run("UPDATE kdMesSazby SET kdmDatZac='2026-01-01', kdmDatKonec='2026-04-30' WHERE kdm_kdaId=1002 AND kdm_mdkodId=1640");
    form->Container()->FireCallbacks("fc_AfterMasterSeek");
    QCoreApplication::processEvents();
    EXPECT_EQ(rates.RecordCount(), 1);
    TfwGridBand& validity = view.Bands.Items(view.GetColumnByFieldName("Plati")->BandIndex());
    EXPECT_EQ(validity.Caption(), "Platnost (klik = vše)");
    // The click switches between open and all rates, and the caption names what the next click
    // will show.
    view.OnBandHeaderClick(view, validity);
    EXPECT_EQ(rates.RecordCount(), 2);
    EXPECT_EQ(validity.Caption(), "Platnost (klik = neukončené)");
}

TEST_F(PayrollTest, ACalendarOpensInANewRate)
{
    StoreBelow("frmPracPomerMesSazby");
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    auto* const form = OpenBelow<TfrmPracPomerMesSazby>("kdaId", 1002);
    ASSERT_TRUE(form);
    // The keys go to the focused widget, so the grid gets the focus before the new row is made.
    form->GetMainGrid()->setFocus();
    form->NewRecord();
    Work();
    Keys({Qt::Key_Down}, Qt::AltModifier);
    EXPECT_TRUE(QApplication::activePopupWidget());
    // Escape may close only the calendar; the new row must not be cancelled with it.
    Keys({Qt::Key_Escape});
    EXPECT_EQ(form->GetDataSet()->State(), DataSetState::Insert) << "the row is still there";
}
