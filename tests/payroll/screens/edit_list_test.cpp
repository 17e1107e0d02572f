// What all lists below a master have in common, on a small one with every mode: a record page, ended rows, rules, deletion.
#include "controls/custom_edit.h"
#include "controls/label_edit.h"
#include "payroll/screens/owned_list.h"
#include <list_below.h>

namespace {

constexpr EditColumn kLoanColumns[] = {
    Band("Položka"),
    EditColumn{"KodLook", "Kód"}.Picks("kds_mdkodId", "loanCodes", "mdkodNazev"),
    {"kdsDoklad", "Doklad"},
    ValidityBand(),
    {"kdsDatZac", "od"},
    {"kdsDatKonec", "do"},
    EditColumn{"Plati", "platí"}.ReadOnly(),
    Band("Částky"),
    {"kdsDluh", "dluh"},
    EditColumn{"kdsSplatka", "splátka"}.AtMost(100000),
    ButtonColumn("btnVse", "Vše"),
};

class TfrmLoans final : public TfrmOwnedList {
public:
    using TfrmOwnedList::IsRecordPage;
    using TfrmOwnedList::Rows;
    using TfrmOwnedList::TfrmOwnedList;
    bool InitForm(const TfwParams& params) override { return TfrmOwnedList::InitForm(params) && TakePerson(params); }
    DialogResult answer = DialogResult::Yes;
    QStringList heard;

protected:
    Setup GetSetup() const override { return {"Pujcky", "kdSrazky", "kdsId", kLoanColumns}; }
    QString GetSQL() const override
    {
        return "SELECT * FROM (SELECT kds.*, dbo.acfPlatnost(kdsDatZac, kdsDatKonec, 202605) AS Platnost, CONVERT(BIT, "
               "dbo.acfPlati4Obdobi(kdsDatZac, kdsDatKonec, 202605)) AS Plati FROM kdSrazky kds) T WHERE kds_mdkodId<7900 AND kds_kdoId="
            + KeyText(GetPersonKey()) + ValidityCondition();
    }
    void MakeLists() override { AddList("loanCodes", "SELECT mdkodId, mdkodNazev, mdkodPlati FROM mdkodZVP WHERE mdkodTyp=3", "mdkodId"); }
    std::vector<Node> MakeRecordPage() override
    {
        return {Group("grpPujcka", "Půjčka", {Picker("KodLook", "Kód"), Money("kdsDluh", "Dluh"), Money("kdsSplatka", "Splátka")})};
    }
    void InitNewRow(DataSet& row) override { row.SetValue("kds_kdoId", GetPersonKey()); }
    FieldUse UseOf(const QString& field, int record) const override
    {
        return field == "kdsDluh" && ValueAt(record, "kds_mdkodId").ToInt() != 7310 ? FieldUse::None : FieldUse::Edited;
    }
    bool AskBeforePost(DataSet&) override
    {
        heard.append(GetDB().GetInt("SELECT @@TRANCOUNT") > 0 ? "asked too late" : "asked");
        return answer == DialogResult::Yes;
    }
    bool CheckBeforePost(DataSet&) override { return RequireValues({"kds_mdkodId", "kdsDatZac"}); }
    QString WhyKept() const override { return Rows().Value("kdsDoklad").ToText() == "držet" ? "Je potřeba." : QString(); }
    void ButtonPressed(const QString& column) override { heard.append(column); }
};

}

TEST_F(PayrollTest, ListsBelowAMasterShareTheirWays)
{
    GetDB().Run("EXEC AddForm 'frmLoans','Půjčky','Loans',NULL");
    StoreBelow("frmLoans");
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmLoans>("frmLoans");
    GetDB().Run("DELETE FROM kdSrazky WHERE kds_kdoId=1002 AND kds_mdkodId<7900; INSERT INTO kdSrazky "
                "(kds_kdoId,kds_mdkodId,kdsDoklad,kdsDatZac,kdsDatKonec,kdsSplatka) VALUES (1002,7310,'držet','2026-01-01',NULL,0),"
                "(1002,7310,'stará','2025-01-01','2025-12-31',500)");
    auto* const form = OpenBelow<TfrmLoans>("kdoId", 1002);
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdPujcky");
    IfwDEO& rows = form->Rows();
    EXPECT_EQ(TextsOf(view, "kdsDoklad"), QStringList("držet"));
    EXPECT_EQ(TextsOf(view, "kdsSplatka"), QStringList(" ")); // a zero

    // Ended rows; the current one stays current
    TfwGridBand& validity = view.Bands.Items(view.GetColumnByFieldName("Plati")->BandIndex());
    EXPECT_EQ(validity.Caption(), "Platnost (klik = vše)");
    view.OnBandHeaderClick(view, validity);
    EXPECT_EQ(validity.Caption(), "Platnost (klik = neukončené)");
    EXPECT_EQ(rows.RecordCount(), 2);
    EXPECT_EQ(rows.Value("kdsDoklad"), Variant("držet"));

    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("Je potřeba."));
    EXPECT_THROW(rows.Delete(), Error); // as the grid's own keys do
    EXPECT_EQ(rows.RecordCount(), 2);

    // A new row begins on the record page, and what it doesn't take is cleared
    form->NewRecord();
    form->NewRecord(); // one that nobody touched lacks nothing
    EXPECT_TRUE(form->IsRecordPage());
    const auto enabled = [&](const char* field) { return Shown<CustomEdit>(field)->isEnabled(); };
    rows.SetValue("kds_mdkodId", 7310);
    rows.SetValue("kdsDluh", 900);
    QCoreApplication::processEvents();
    EXPECT_TRUE(enabled("grpPujckakdsDluh"));
    rows.SetValue("kds_mdkodId", 7840);
    QCoreApplication::processEvents();
    EXPECT_TRUE(rows.Value("kdsDluh").IsNull());
    EXPECT_FALSE(enabled("grpPujckakdsDluh"));
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka \"Kód\" a \"od\" musí být vyplněna!"));
    rows.SetValue("kdsDatZac", QDate(2026, 5, 1));
    form->answer = DialogResult::No;
    form->SaveRecord();
    EXPECT_EQ(rows.State(), DataSetState::Insert);
    form->answer = DialogResult::Yes;
    form->SaveRecord();
    EXPECT_EQ(rows.State(), DataSetState::Browse);
    EXPECT_EQ(form->heard, QStringList({"asked", "asked", "asked"}));
    form->SwitchPage(0);
    EXPECT_FALSE(form->IsRecordPage());
    EXPECT_EQ(Rows("SELECT kds_kdoId,kds_mdkodId FROM kdSrazky WHERE kds_mdkodId=7840 AND kdsDatZac='2026-05-01' AND kds_kdoId=1002"),
        QStringList("1002|7840"));

    // Another master: its own rows, on the list's page. Without one nothing can be added
    form->SwitchPage(1);
    ShowInHand(*form->Container(), "kdoId", 1003);
    EXPECT_FALSE(form->IsRecordPage());
    EXPECT_FALSE(TextsOf(view, "kdsDoklad").contains("držet"));
    EXPECT_TRUE(form->ToolBar().GetNewAction().GetEnabled());
    form->Container()->GetMasterDataSet()->Close();
    form->RefreshFromMaster();
    form->UpdateToolbar();
    EXPECT_FALSE(form->ToolBar().GetNewAction().GetEnabled());
    EXPECT_FALSE(rows.Append());

    // On its own it shows one person, whom the user may see
    const auto open = [](const Variant& person) {
        TfwParams params;
        params.SetValue("WhereValue", person);
        GetForms()->OpenForm("frmLoans", params);
        return dynamic_cast<TfrmLoans*>(GetActiveMDIForm());
    };
    EXPECT_TRUE(kit::answer("OK", [&] { open({}); }).contains("Nenalezeno v osobách (-1)"));
    auto* const own = open(1002);
    ASSERT_TRUE(own && !own->Container());
    EXPECT_EQ(own->findChild<TfwCustomLabel*>("pnlName")->Caption(), "     1002 Lacinková Klára");
    EXPECT_EQ(own->Rows().RecordCount(), 2);
    own->NewRecord();
}
