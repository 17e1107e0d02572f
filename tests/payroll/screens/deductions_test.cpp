// Deductions, additions and benefits below a person: what a row takes, what is cleared, what is refused.
#include "controls/custom_edit.h"
#include "controls/label_edit.h"
#include "payroll/screens/additions.h"
#include "payroll/screens/benefits.h"
#include "payroll/screens/deductions.h"
#include <list_below.h>

namespace {

void SetValues(DataSet& rows, const std::vector<std::pair<const char*, Variant>>& values)
{
    if (!rows.IsEditing()) rows.Edit();
    for (const auto& [field, value] : values) rows.SetValue(field, value);
    QCoreApplication::processEvents();
}

int Key(const char* sql) { return int(PayrollTest::Value(sql).ToInt()); }

}

TEST_F(PayrollTest, DeductionsTakeWhatTheirCodeAndDispatchSay)
{
    StoreBelow("frmOsobaSrazky");
    OpenMainWindow();
    kit::shown(main.get());
    auto* const form = OpenBelow<TfrmOsobaSrazky>("kdoId", 1003);
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    TfwGridView& view = ViewOf(*form, "grdSrazky");
    GetDB().Run("INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsSplatka) VALUES (1003,8010,5)");
    form->RefreshFromMaster();
    EXPECT_FALSE(TextsOf(view, "mdkodKodLook").contains("8010")); // an addition

    const int own = Key("SELECT cucId FROM cisUcet INNER JOIN cisSubject ON cuc_subId=subId WHERE sub_kdoId=1003");
    const int home = Key("SELECT adrId FROM cisAdresy INNER JOIN cisSubject ON adr_subId=subId WHERE sub_kdoId=1003");
    const int executor = Key("SELECT subId FROM cisSubject WHERE subZkracNazev='Exekutor'");
    GetDB().Run("INSERT INTO cisSubject (sub_tsId,sub_cisId,subZkracNazev) VALUES (120,31020,'Sběrná banka')");
    const int bank = Key("SELECT subId FROM cisSubject WHERE subZkracNazev='Sběrná banka'");
    form->ApplyCallParams({}, true);

    form->NewRecord();
    QCoreApplication::processEvents();
    EXPECT_FALSE(Shown("grpCastky"));
    // One after the other on the same row: what was typed, what can be typed then, what is left of the payee
    const QStringList decided{"kdsDluh", "kdsPocet", "ZvPrispLook", "SubjPrijLook", "UcetLook", "AdresaLook", "kdsEvidCis1", "kdsPoplatek",
        "kdsNeodesilat", "kdsNesrazet"};
    const struct {
        std::vector<std::pair<const char*, Variant>> typed;
        const char *enabled, *payee;
    } steps[] = {
        {{{"kds_mdkodId", 7350}, {"kdsDluh", 900}}, "kdsDluh kdsNesrazet", "|||"},
        {{{"kdsZpOdes_cisId", 34003}, {"kds_cucId", own}}, "kdsDluh SubjPrijLook UcetLook kdsPoplatek kdsNeodesilat kdsNesrazet", "|own||"},
        {{{"kds_subId", executor}, {"kdsEvidCis1", "123"}}, "kdsDluh SubjPrijLook kdsEvidCis1 kdsPoplatek kdsNeodesilat kdsNesrazet",
            "payee|||123"},
        {{{"kds_subId", bank}, {"kds_cucId", own}, {"kdsPoplatek", true}},
            "kdsDluh SubjPrijLook UcetLook kdsPoplatek kdsNeodesilat kdsNesrazet", "payee|own||"},
        {{{"kdsZpOdes_cisId", 34002}, {"kds_adrId", home}}, "kdsDluh AdresaLook kdsPoplatek kdsNeodesilat kdsNesrazet", "||home|"},
        {{{"kdsZpOdes_cisId", 34004}, {"kdsEvidCis1", "77"}}, "kdsDluh kdsEvidCis1 kdsNeodesilat kdsNesrazet", "|||77"},
        {{{"kds_mdkodId", 7900}}, "kdsEvidCis1 kdsNeodesilat", "|||77"},
        {{{"kds_mdkodId", 7780}}, "kdsEvidCis1 kdsNeodesilat kdsNesrazet", "|||77"},
        {{{"kds_mdkodId", 7228}}, "kdsNesrazet", "|||"}, // nobody is paid
    };
    for (const auto& step : steps) {
        SetValues(rows, step.typed);
        QStringList enabled;
        for (const CustomEdit* edit : DescendantsOf<CustomEdit>(*form))
            if (edit->Binding() && edit->isEnabled() && decided.contains(edit->Binding()->FieldName()))
                enabled.append(edit->Binding()->FieldName());
        std::ranges::sort(enabled, {}, [&](const QString& field) { return decided.indexOf(field); });
        EXPECT_EQ(enabled.join(' '), step.enabled);
        const auto filled = [&](const char* field, const char* name) { return rows.Value(field).IsNull() ? "" : name; };
        EXPECT_EQ(QString("%1|%2|%3|%4")
                      .arg(filled("kds_subId", "payee"), filled("kds_cucId", "own"), filled("kds_adrId", "home"),
                          rows.Value("kdsEvidCis1").ToText()),
            step.payee)
            << step.enabled;
    }
    EXPECT_TRUE(rows.Value("kdsDluh").IsNull());

    // An insolvency: its method is chosen from its own ones, and names the amounts
    SetValues(rows, {{"kds_mdkodId", 7310}, {"kdsDatZac", QDate(2026, 5, 1)}, {"kdsSplatkaM", -100}});
    const auto caption = [](const char* label) { return Shown<TfwLabel>(label)->Text(); };
    EXPECT_EQ(caption("lblgrpCastkykdsSplatka"), "Stálá srážka");
    // The rules of the row's own code hold, wherever the shared list stands
    ShdGlob().Lists().Get("wageCodes").GetDataSet().Locate("mdkodId", {7900});
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Není uveden způsob výpočtu!"));
    SetValues(rows, {{"kdsZvPrisp_cisId", 35008}});
    EXPECT_EQ(caption("lblgrpCastkykdsSplatka") + '|' + caption("lblgrpCastkykdsSplatkaM"), "Snížení o|Min. splátka");
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Splátka nesmí být záporná!"));
    SetValues(rows, {{"kdsSplatka", -100}, {"kdsSplatkaM", {}}});
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Splátka nesmí být záporná!"));
    SetValues(rows, {{"kdsSplatka", {}}, {"kdsSplatkaM", 100}, {"kdsZvPrisp_cisId", 35007}});
    EXPECT_EQ(caption("lblgrpCastkykdsSplatkaM"), "+/- stálá sr.");
    form->SaveRecord();
    EXPECT_EQ(Rows("SELECT kds_kdoId,kdsSplatkaM FROM kdSrazky WHERE kds_mdkodId=7310 AND kds_kdoId=1003"), QStringList("1003|100"));

    // Chosen from the person's own accounts and addresses; the payee's text follows the saved row
    const auto choose = [&](const char* editor, const char* text) {
        Shown<CustomEdit>(editor)->Input()->setFocus();
        Type(text);
    };
    GetDB().Run("UPDATE cisUcet SET cucUcet1='19' WHERE cucId=@own", {{"own", own}});
    form->ApplyCallParams({}, true);
    rows.Locate("kds_mdkodId", {7310});
    form->SwitchPage(1);
    EXPECT_EQ(main->focusWidget(), Shown<CustomEdit>("mdkodKodLook")->Input());
    Shown<CustomEdit>("grpZpusOdesZpusOdesLook")->Input()->setFocus();
    Type("na účet", Qt::Key_Tab);
    EXPECT_EQ(main->focusWidget(), Shown<CustomEdit>("grpZpusOdesSubjPrijLook")->Input()); // open by now
    choose("grpPrijemceUcetLook", "19-");
    EXPECT_EQ(rows.Value("kds_cucId"), Variant(own));
    choose("grpZpusOdesZpusOdesLook", "složenkou");
    choose("grpPrijemceAdresaLook", "59999");
    EXPECT_EQ(rows.Value("kds_adrId"), Variant(home));
    form->SaveRecord();
    QCoreApplication::processEvents();
    form->SwitchPage(0);
    EXPECT_TRUE(TextsOf(view, "PrijemceLook").contains("59999 Dolní Lhotka, Školní 34 (Trvalé bydliště)"))
        << TextsOf(view, "PrijemceLook").join("/").toStdString();
}

TEST_F(PayrollTest, AdditionsAreAmountsAndForeignInsuranceIsAShare)
{
    StoreBelow("frmOsobaPripocty");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmOsobaPripocty>("kdoId", 1002);
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    EXPECT_EQ(rows.RecordCount(), 0); // her savings and pay-out are deductions
    form->NewRecord();
    SetValues(rows, {{"kdsSplatka", 100}});
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka \"Kód\" musí být vyplněna!"));
    SetValues(rows, {{"kds_mdkodId", 8010}, {"kdsSplatka", 100}, {"kdsPocet", 5}});
    form->SaveRecord();
    SetValues(rows, {{"kds_mdkodId", 8050}, {"kdsPocet", 5}, {"kdsSplatka", 100}});
    form->SaveRecord();
    EXPECT_EQ(Rows("SELECT kds_mdkodId,kdsSplatka,kdsPocet FROM kdSrazky WHERE kds_kdoId=1002 AND kds_mdkodId BETWEEN 8000 AND 8099"),
        QStringList("8050||5"));
}

TEST_F(PayrollTest, BenefitsAreCountedUnlessTheirAmountIsTyped)
{
    StoreBelow("frmOsobaBenefity");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmOsobaBenefity>("kdoId", 1002);
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    form->NewRecord();
    EXPECT_EQ(rows.Value("ObdobiLook"), Variant("2026/05"));
    SetValues(rows, {{"rdnb_obdId", Variant()}, {"rdnbPen", 500}});
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka  \"Benefit\", \"Období\" musí být vyplněna!"));
    SetValues(rows, {{"rdnb_mdkodId", 5600}, {"rdnb_obdId", 202605}, {"rdnbSazba", 150}});
    form->SaveRecord();
    EXPECT_EQ(rows.Value("rdnbPen"), Variant(500));
    SetValues(rows, {{"rdnbPocet", 3}});
    form->SaveRecord();
    EXPECT_EQ(Rows("SELECT rdnb_mdkodId,rdnb_obdId,rdnbPen FROM rdnBenefity WHERE rdnb_kdoId=1002"), QStringList("5600|202605|450"));
    for (const auto& [field, value] : {std::pair<const char*, Variant>{"rdnbPen", 500}, {"rdnbPopis", "Dárek"}}) {
        SetValues(rows, {{field, value}});
        form->SaveRecord();
        EXPECT_EQ(rows.Value("rdnbPen"), Variant(500)) << field; // typed over what was counted
    }
}
