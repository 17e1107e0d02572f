// An employment's standing rates and what the payroll run made of its month.
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/grid_site.h"
#include "forms/form_container.h"
#include "payroll/core/month_detail.h"
#include "payroll/core/month_rates.h"
#include "payroll/registers/month_results.h"
#include "payroll/core/payroll_run.h"
#include "payroll_test.h"
#include <QAbstractButton>
#include <QVBoxLayout>

namespace {

// Stands above the details as the list of employments does.
class TfrmEmploymentsInHand : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmEmploymentsInHand() override { source_.SetDataSet(nullptr); }
    bool InitForm(const TfwParams&) override
    {
        auto* const grid = new TfwGrid(&Client());
        (new QVBoxLayout(&Client()))->addWidget(grid);
        TfwGridView& view = grid->AddView("TfwGridDBTableView", "grdInHandView");
        source_.SetDataSet(&list_.GetDataSet());
        view.DataController.SetDataSource(&source_);
        RegisterGrids({grid});
        Container()->SetMasterDataSet(&list_.GetDataSet());
        return true;
    }
    bool ApplyCallParams(const TfwParams&, bool) override { return list_.GetDataSet().Open(); }

private:
    TfwDataSet list_{"SELECT kdaId, kda_kdoId FROM kdaPracPom ORDER BY kdaId", {.keyField = "kdaId", .editable = false}};
    DataSource source_;
};

void StoreContainer(const char* detail) // the registry reads it at its start
{
    GetDB().Run(
        "EXEC AddForm 'frmInHand','Poměry','Employments',NULL,@rights=0; INSERT INTO _Containers "
        "(cnsID,cnsName,cnsType,cnsProperties,cns_otgID) SELECT 'C','frmInHandContainer',cnsType,cnsProperties,cns_otgID FROM _Containers "
        "WHERE cnsName='frmPracPomerContainer'; INSERT INTO _ContainerRegister (ctrID,ctr_cnsID,ctrFrmName,ctrIsMaster,ctrOrder) VALUES "
        "('M','C','frmInHand',1,1),('D','C',@detail,0,2)",
        {{"detail", detail}});
}

template <typename Form> Form* OpenBelow(int employment)
{
    GetForms()->RegisterMDIForm<TfrmEmploymentsInHand>("frmInHand");
    GetForms()->OpenContainer("frmInHandContainer", {}, {});
    QCoreApplication::processEvents();
    auto* const container = dynamic_cast<TfwFormContainer*>(GetFormsSys().GetOpenForms().back());
    if (!container || !container->GetMasterDataSet()) return nullptr;
    container->GetMasterDataSet()->Locate("kdaId", {employment});
    container->FireCallbacks("fc_AfterMasterSeek");
    QCoreApplication::processEvents();
    const std::vector<Form*> found = DescendantsOf<Form>(*container);
    return found.empty() ? nullptr : found[0];
}

TfwGridView& ViewOf(QWidget& form, const char* grid) { return *form.findChild<TfwGrid*>(grid)->ActiveView(); }

QStringList TextsOf(TfwGridView& view, const char* field)
{
    QStringList texts;
    for (int record = 0; record < view.DataController.RecordCount(); ++record)
        texts.append(view.GetColumnByFieldName(field)->TextOf(record));
    return texts;
}

}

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
    StoreContainer("frmPracPomerMesSazby");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerMesSazby>(1002);
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdMesSazby");
    DataSet& rates = *form->GetDataSet();
    EXPECT_EQ(TextsOf(view, "MdkodNazevLook"), QStringList("tarif / měsíční mzda (1310)"));
    EXPECT_EQ(view.GetColumnByFieldName("xSazbaMes")->DisplayCaption(), "Mzda");
    EXPECT_FALSE(view.GetColumnByFieldName("xProcento")->CanEdit());

    form->NewRecord();
    rates.SetValue("kdmDatZac", QDate(2026, 5, 1));
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka Položka musí být vyplněna!"));
    ASSERT_EQ(rates.State(), DataSetState::Insert);
    rates.SetValue("x_mdkodID", 1401);
    rates.SetValue("xProcento", 10);
    rates.SetValue("xSazbaMes", 500);
    QCoreApplication::processEvents();
    EXPECT_TRUE(view.GetColumnByFieldName("xProcento")->CanEdit());
    EXPECT_FALSE(view.GetColumnByFieldName("xTarifTrida")->CanEdit());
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
    StoreContainer("frmPracPomerMesData");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerMesData>(1002);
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
    const double paid = Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_kdaId=1002 AND vpa_mdkodId=7901").ToDouble();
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
        QStringList({"6|6562", "5|0"}));

    // Vacation is counted in hours since 2021
    GetDB().Run("INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkdDovNevyb) VALUES (202012,1002,10),(202101,1002,80)");
    const auto hours = [](const char* period) {
        return Value("SELECT DovNevybHod FROM (" + WageSheetSQL().replace("#KDAID#", "1002").replace("#OBDOBI#", period) + ") S");
    };
    EXPECT_TRUE(hours("202012").IsNull());
    EXPECT_EQ(hours("202101").ToDouble(), 80);
}
