// An employment's standing rates and what the payroll run made of its month.
#include "controls/grid.h"
#include "controls/grid_site.h"
#include "list_below.h"
#include "payroll/core/month_detail.h"
#include "payroll/core/month_rates.h"
#include "payroll/core/payroll_run.h"
#include "payroll/registers/month_results.h"
#include "payroll/registers/rate_types.h"
#include "payroll_test.h"
#include <QAbstractButton>

TEST(RateTypes, TellWhichColumnsAWageCodeUses)
{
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
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka Položka musí být vyplněna!"));
    ASSERT_EQ(rates.State(), DataSetState::Insert);
    rates.SetValue("x_mdkodID", 1401);
    rates.SetValue("xProcento", 10);
    rates.SetValue("xSazbaMes", 500);
    QCoreApplication::processEvents();
    EXPECT_TRUE(isTyped("xProcento"));
    EXPECT_FALSE(isTyped("xTarifTrida"));
    rates.SetValue("x_mdkodID", 1640); // paid by the month only
    form->SaveRecord();
    const QString stored =
        "SELECT kdm_mdkodId,kdmProcento,kdmSazbaMes,kdmZmeKdo FROM kdMesSazby WHERE kdm_kdaId=1002 AND kdm_mdkodId<>1310";
    EXPECT_EQ(Rows(stored), QStringList("1640||500|Administrátor"));
    EXPECT_EQ(Rows("SELECT COUNT(*) FROM kdMesSazby WHERE kdm_kdaId=1002 AND kdmZmeKdy IS NULL"), QStringList("1"));

    // Ended rates are shown when asked for
    GetDB().Run("UPDATE kdMesSazby SET kdmDatZac='2026-01-01', kdmDatKonec='2026-04-30' WHERE kdm_kdaId=1002 AND kdm_mdkodId=1640");
    form->Container()->FireCallbacks("fc_AfterMasterSeek");
    QCoreApplication::processEvents();
    EXPECT_EQ(rates.RecordCount(), 1);
    TfwGridBand& validity = view.Bands.Items(view.GetColumnByFieldName("Plati")->BandIndex());
    EXPECT_EQ(validity.Caption(), "Platnost (klik = vše)");
    view.OnBandHeaderClick(view, validity);
    EXPECT_EQ(rates.RecordCount(), 2);
    EXPECT_EQ(validity.Caption(), "Platnost (klik = neukončené)");
}

TEST_F(PayrollTest, TheCalculatedMonthShowsThePayslip)
{
    StoreBelow("frmPracPomerMesData");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerMesData>("kdaId", 1002);
    ASSERT_TRUE(form);
    TfwGridView &lines = ViewOf(*form, "grdVPA"), &sheet = ViewOf(*form, "grdVKD");
    EXPECT_EQ(lines.DataController.RecordCount(), 0); // the month hasn't been run
    EXPECT_EQ(sheet.DataController.RecordCount(), 0);

    const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); },
        [] {
            const auto* button = Shown<QAbstractButton>("btnKonec");
            return button && button->text() == "OK" && Press("btnKonec");
        }});
    main->RunAction("actVypocetDoplatkuMzdy");
    EXPECT_TRUE(TextsOf(lines, "mdkodKod").contains("1317"));
    EXPECT_TRUE(TextsOf(lines, "mdkodKod").contains("7901"));
    ASSERT_EQ(sheet.DataController.RecordCount(), 1);
    const double paid =
        Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_kdaId=1002 AND vpa_mdkodId=7901 AND vpa_obdId=202605").ToDouble();
    const auto shown = [&](const char* field) {
        return sheet.DataController.Value(0, sheet.GetColumnByFieldName(field)->Data()).ToDouble();
    };
    EXPECT_GT(paid, 10000);
    EXPECT_EQ(shown("KVyplate"), paid);
    EXPECT_EQ(shown("CistaMzda") + shown("vkdPenNezdan") - shown("Srazky"), paid);
    EXPECT_FALSE(form->ToolBar().GetNewAction().GetEnabled());

    // Paid back, of no interest to the employee, and empty
    const int before = lines.DataController.RecordCount();
    GetDB().Run("INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaPen,vpaHod) VALUES (202605,1002,1002,7980,300,0),"
                "(202605,1002,1002,8021,55,0),(202605,1002,1002,1200,0,0)");
    form->RefreshForm();
    EXPECT_EQ(shown("KVyplate"), paid - 300);
    EXPECT_EQ(lines.DataController.RecordCount(), before + 1);

    // Ten days of sickness, six of them working days that the employer pays; five that the administration pays
    EXPECT_EQ(Rows("SELECT DnyVD, PenCelk FROM ("
                  + BenefitRowsSQL().section(" ORDER BY", 0, 0).replace("#KDAID#", "1018").replace("#OBDOBI#", "202605") + ") B"),
        QStringList({"6|5858", "5|0"}));

    // Vacation is counted in hours since 2021
    GetDB().Run("INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkdDovNevyb) VALUES (202012,1002,10),(202101,1002,80)");
    const auto hours = [](const char* period) {
        return Value("SELECT DovNevybHod FROM (" + WageSheetSQL().replace("#KDAID#", "1002").replace("#OBDOBI#", period) + ") S");
    };
    EXPECT_TRUE(hours("202012").IsNull());
    EXPECT_EQ(hours("202101").ToDouble(), 80);
}
