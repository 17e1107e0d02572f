// Addresses below a person: what is put right, what is refused, and that one in use stays.
#include "payroll/screens/addresses.h"
#include <list_below.h>

TEST_F(PayrollTest, AddressesAreCompletedAndKeptWhileInUse)
{
    StoreBelow("frmOsobaAdresy");
    OpenMainWindow();
    auto* const form = OpenBelow<TfrmOsobaAdresy>("kdoId", 1002);
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdAdresa");
    DataSet& rows = *form->GetDataSet();
    EXPECT_EQ(TextsOf(view, "PostaLook"), QStringList("Dolní Lhotka"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM cisAdresy WHERE adr_subId IS NULL"), Variant(0));

    // One after the other on the same new row; the last one is stored
    form->NewRecord();
    const struct {
        std::vector<std::pair<const char*, Variant>> typed;
        const char* answer; // empty: it is stored
        const char* stored; // country and number
    } steps[] = {
        {{{"adrUlice", "Hlavní"}}, "\r\n\r\nStát\r\nObec", ""},
        {{{"adrMisto", "Brno"}, {"adr_czemKod", "SK"}, {"adrCizinecCR", true}, {"adrCisloPopis", " 1234 "}, {"adrCisloOrient", "5"}}, "",
            "CZ|1234/5"},
        {{{"adrCizinecCR", false}, {"adrRezidence", true}}, "\r\n\r\nStát", "CZ|1234/5"},
        {{{"adr_czemKod", "SK"}, {"adrCisloPopis", Variant()}}, "", "SK|/5"},
        {{{"adrCislo", "x"}, {"adrUlice", "Vedlejší"}}, "", "SK|x"}, // another street leaves the number alone
        {{{"adrDefault", true}}, "Pouze jedna adresa smí být označena jako \"Trvalé bydliště\"!", "SK|x"},
    };
    for (const auto& step : steps) {
        if (!rows.IsEditing()) rows.Edit();
        for (const auto& [field, value] : step.typed) rows.SetValue(field, value);
        if (*step.answer)
            EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).endsWith(QString::fromUtf8(step.answer))) << step.answer;
        else
            form->SaveRecord();
        EXPECT_EQ(rows.IsEditing(), *step.answer != 0) << step.answer;
        EXPECT_EQ(Rows("SELECT adr_czemKod,adrCislo FROM cisAdresy WHERE adrMisto='Brno'").join('/'), step.stored) << step.answer;
    }

    // Two defaults, from before: told, and yet stored
    rows.Cancel();
    GetDB().Run("INSERT INTO cisAdresy (adr_subId,adrDefault,adrMisto) SELECT adr_subId,1,'Praha' FROM cisAdresy WHERE adrMisto='Brno'");
    rows.Edit();
    rows.SetValue("adrPopis", "u babičky");
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Pouze jedna adresa"));
    EXPECT_EQ(Value("SELECT adrPopis FROM cisAdresy WHERE adrMisto='Brno'"), Variant("u babičky"));

    // The run's working copy is no reason to keep it, a deduction is
    GetDB().Run("INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kds_adrId) SELECT 1002,7900,adrId FROM cisAdresy WHERE adrMisto='Brno'; EXEC "
                "aTables_Create");
    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("pravděpodobně na něj existuje odkaz"));
    GetDB().Run("UPDATE kdSrazky SET kds_adrId=NULL");
    kit::answer("Ano", [&] { form->DeleteRecord(); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM cisAdresy WHERE adrMisto='Brno'"), Variant(0));

    // The first one is where he lives
    GetDB().Run("UPDATE cisAdresy SET adrDefault=0");
    form->NewRecord();
    EXPECT_EQ(rows.Value("adrDefault"), Variant(true));
    EXPECT_EQ(rows.Value("adr_czemKod"), Variant("CZ"));
    rows.Cancel();
}
