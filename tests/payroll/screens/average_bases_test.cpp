// Months from which the averages for sickness benefits are computed.
#include "payroll/screens/average_bases.h"
#include <list_below.h>

TEST_F(PayrollTest, AveragesTakeEachMonthOfTheEmploymentOnce)
{
    GetDB().Run("DELETE FROM vkpPodklPrum; UPDATE kdaPracPom SET kdaDatVznikPoj='2025-11-03' WHERE kdaId=1002; UPDATE kdaPracPom SET "
                "kdaDatVznikPoj=NULL,kdaDatVZPV='2025-02-01',kdaDatKonPV='2026-01-31' WHERE kdaId=1003; UPDATE kdaPracPom SET "
                "kdaDatVznikPoj='2026-05-04' WHERE kdaId=1005; INSERT INTO vkpPodklPrum (vkp_kdaId,vkp_obdId) VALUES (1002,202602)");
    StoreBelow("frmPracPomerPodklPV");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmPracPomerPodklPV>("kdaId", 1002);
    ASSERT_TRUE(form);
    auto& container = dynamic_cast<TfwFormContainer&>(*GetFormsSys().GetOpenForms().back());
    DataSet& rows = *form->GetDataSet();
    const struct {
        int employment;
        Variant month;
        const char* answer; // empty: it is taken
    } cases[] = {
        {1002, {}, "Není uvedeno období"},
        {1002, 202613, "Chybné období!"},
        {1002, 202510, "Chybné období! (Povoleno v rozsahu od 202511 do 202604)"},
        {1002, 202605, "Chybné období! (Povoleno v rozsahu od 202511 do 202604)"},
        {1002, 202602, "Duplicitní údaj \"'Obdobi'\""},
        {1002, 202511, ""},
        {1003, 202602, "Chybné období! (Povoleno v rozsahu od 202502 do 202601)"},
        {1003, 202502, ""},
        {1005, 202604, "Datum vzniku pojištění neumožňuje vložit žádné období"},
    };
    for (const auto& one : cases) {
        ShowInHand(container, "kdaId", one.employment);
        form->NewRecord();
        rows.SetValue("vkp_obdId", one.month);
        if (*one.answer)
            EXPECT_EQ(kit::answer("OK", [&] { form->SaveRecord(); }), QString::fromUtf8(one.answer));
        else
            form->SaveRecord();
        EXPECT_EQ(rows.IsEditing(), *one.answer != 0) << one.answer;
        rows.Cancel();
    }
    EXPECT_EQ(Rows("SELECT vkp_kdaId,vkp_obdId,vkpPenSOZ,vkpKdVylouc FROM vkpPodklPrum WHERE vkpPenSOZ=0 ORDER BY vkp_kdaId"),
        QStringList({"1002|202511|0|0", "1003|202502|0|0"}));

    // A month that nobody changes stays, also when the employment has other dates meanwhile
    GetDB().Run("UPDATE kdaPracPom SET kdaDatVznikPoj='2026-03-01' WHERE kdaId=1002");
    ShowInHand(container, "kdaId", 1002);
    EXPECT_EQ(TextsOf(ViewOf(*form, "grdPodklPV"), "vkp_obdId"), QStringList({"202602", "202511"}));
    rows.Edit();
    rows.SetValue("vkpKlNe", true);
    form->SaveRecord();
    EXPECT_FALSE(rows.IsEditing());
}
