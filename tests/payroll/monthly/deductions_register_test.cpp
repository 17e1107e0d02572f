// Everybody's standing deductions of one wage code: what a row keeps when its payment changes, and what is done to many rows at once.
#include "controls/check_box.h"
#include "controls/grid.h"
#include "forms/mdi_form.h"
#include "monthly_test.h"
#include "payroll/registers/deductions_by_code.h"
#include "payroll/screens/mass_update.h"
#include "shell/main_form.h"

struct DeductionsTest : MonthlyTest {
    DeductionsTest() { GetDB().Run("DELETE FROM kdSrazky WHERE kds_mdkodId<>7900"); }

    void Open(int group, int code)
    {
        if (!main) {
            OpenByAction("actSrazky");
        }
        Shown<CustomEdit>("cboSkupina")->SetEditValue(QString::fromUtf8(ReadDeductionGroups()[size_t(group)].name));
        Shown<CustomEdit>("cboKod")->SetEditValue(code);
        Work();
    }
    static TfwGridView& View() { return *Shown<TfwGrid>("grdSrazky")->ActiveView(); }
    static void Picture(const QString& name) { kit::picture(QApplication::activeWindow(), name); }
    static QString Captions()
    {
        QStringList captions;
        for (int i = 0; i < View().ItemCount(); ++i)
            if (TfwGridColumn& item = View().Items(i);
                item.Visible() && View().Bands.Items(item.BandIndex()).Visible() && item.BandIndex() >= 2)
                captions.append(item.Caption());
        return captions.join('|');
    }
    static QString Stored(const QString& columns, int code)
    {
        return Rows(QStringLiteral("SELECT %1 FROM kdSrazky WHERE kds_mdkodId=%2 ORDER BY kdsId").arg(columns).arg(code)).join(' ');
    }
};

namespace {
constexpr char kFull[] =
    "INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsSplatka,kdsZvPrisp_cisId,kdsZpOdes_cisId,kdsPoplatek,kdsNeodesilat,"
    "kds_subId,kds_cucId,kds_adrId,kdsEvidCis1,kdsEvidCis2) VALUES (1016,7330,100,NULL,34003,1,1,@payee,1,2,'A','B')";

}

TEST_F(DeductionsTest, ARowKeepsWhatItsPaymentNeeds)
{
    const auto payee = [](int kind) { // code list 310
        return int(
            GetDB()
                .Run("INSERT INTO cisSubject (sub_tsId,subZkracNazev,sub_cisId) SELECT 120,'P',cisId FROM cisCisel WHERE cis_tcId=310 AND "
                     "cisNumKod=@kind",
                    {{"kind", kind}})
                .identity.ToInt());
    };
    const int bank = payee(20), deposit = payee(99), other = payee(50);
    const struct {
        int way, payee;
        const char* kept; // fee, held back, payee, account, address, evidence numbers
    } cases[] = {
        {0, bank, ""},
        {1, bank, ""},
        {2, bank, "fh--a--"},
        {3, 0, "fh-u-12"},
        {3, bank, "fhpu-12"},
        {3, deposit, "fhpu-12"}, // it is released to that account
        {3, other, "fhp--12"},
        {4, other, "-h---1-"},
        {5, 0, "-h---1-"},
    };
    Open(3, 7330);
    IfwDEO& rows = *GetActiveMDIForm()->GetDataEngine();
    for (const auto& c : cases) {
        while (!rows.IsEmpty()) ASSERT_TRUE(rows.Delete());
        GetDB().Run(kFull, {{"payee", c.payee ? Variant(c.payee) : Variant()}});
        GetActiveMDIForm()->RefreshForm();
        ASSERT_EQ(rows.RecordCount(), 1);
        rows.Edit();
        rows.SetValue("kdsZpOdes_cisId", c.way ? Variant(34000 + c.way) : Variant());
        rows.SetValue("kdsNote", QString("x"));
        ASSERT_TRUE(rows.Post());
        const QString kept =
            Rows("SELECT CASE kdsPoplatek WHEN 1 THEN 'f' ELSE '-' END + CASE kdsNeodesilat WHEN 1 THEN 'h' ELSE '-' END + "
                 "CASE WHEN kds_subId IS NULL THEN '-' ELSE 'p' END + CASE WHEN kds_cucId IS NULL THEN '-' ELSE 'u' END + CASE WHEN "
                 "kds_adrId IS NULL THEN '-' ELSE 'a' END + CASE WHEN kdsEvidCis1 IS NULL THEN '-' ELSE '1' END + CASE WHEN "
                 "kdsEvidCis2 IS NULL THEN '-' ELSE '2' END FROM kdSrazky WHERE kds_mdkodId=7330")
                .value(0);
        EXPECT_EQ(kept, QString(c.kept).leftJustified(7, '-')) << c.way << " to " << c.payee;
    }
    rows.Edit();
    rows.SetValue("kdsSplatka", -100);
    EXPECT_EQ(kit::answer("OK", [&] { EXPECT_FALSE(rows.Post()); }), "Splátka nesmí být záporná!");
    rows.Cancel();
}

TEST_F(DeductionsTest, EachCodeShowsWhatItTakes)
{
    const QString payment = "|způsob|neodesílat|příjemce|hromadně|poplatek|účet příjemce|adresa příjemce";
    const struct {
        int group, code;
        QString inputs; // between the dates and what identifies the row
    } cases[] = {
        {0, 8050, "|%"},
        {1, 8102, "|neposkytovat|způsob výpočtu|dt.uzavření smlouvy|přísp(max)|přísp(min)" + payment},
        {1, 8132, "|neposkytovat|způsob výpočtu|přísp(stálý)|přísp(+/-)" + payment},
        {3, 7310, "|nesrážet|způsob výpočtu|dt.1.doručení|dluh|Stálá srážka|+/- stálá sr." + payment},
        {3, 8300, "|uplatněno(stálá)|uplatněno(+/-)"},
        {5, 7500, "|nesrážet|dluh|stálá srážka|+/- stálá srážka" + payment},
        {10, 7200, "|stálá|+/- stálá" + payment},
        {10, 7900, QString(payment).remove("|poplatek")},
    };
    for (const auto& c : cases) {
        Open(c.group, c.code);
        EXPECT_EQ(Captions(), "od|do" + c.inputs + "|EČ1(ČS/VS)|EČ2(RČ/SS)|doklad|poznámka|dávka") << c.code;
    }
    for (const char* column : {"kdsSplatka", "UcetLook"}) View().GetColumnByFieldName(column)->SetBandIndex(-1); // the user took them away
    Open(0, 8050);
    EXPECT_TRUE(View().GetColumnByFieldName("kdsEvidCis1")->Band()->Visible());
}

// Whoever may see one cost centre enters, copies and deletes only its people's rows.
TEST_F(DeductionsTest, ManyRowsChangeTogetherOrNotAtAll)
{
    const int first = EnterDeductions(8102, {"1016", "1002"});
    EXPECT_EQ(first, Value("SELECT MIN(kdsId) FROM kdSrazky WHERE kds_mdkodId=8102").ToInt());
    EXPECT_EQ(CountEmptyDeductions(8102), 2);
    GetDB().Run("UPDATE kdSrazky SET kdsSplatka=500, kdsEvidCis1='S1', kdsDatZac='2026-01-01', kdsNeodesilat=1 WHERE kds_mdkodId=8102");
    EXPECT_EQ(CountEmptyDeductions(8102), 0);
    const QStringList all = Rows("SELECT kdsId FROM kdSrazky WHERE kds_mdkodId=8102");
    EXPECT_EQ(CopyContributions(all, GetCodeForRisk(8102)), 2);
    EXPECT_EQ(Stored("kds_kdoId,kdsSplatka,kdsEvidCis1,kdsDatZac,kdsNeodesilat,kdsZmeKdo", 8107),
        QString("1016|500|S1|||%1-kopie 1002|500|S1|||%1-kopie").arg(GetApp().GetUserLogin()));

    EXPECT_EQ(CopyContributions(all, 8107), 0) << "the contract has its contribution";

    GetDB().Run("UPDATE kdaPracPom SET kdaArchiv=1 WHERE kda_kdoId=1004");
    EXPECT_THROW(EnterDeductions(7200, {"1002", "1004", "1016"}), Error);
    EXPECT_EQ(Stored("kds_kdoId", 7200), "");

    // Advances go where the rest of the pay goes, if that is an account.
    EnterDeductions(7200, {"1016", "1002", "1003"});
    GetDB().Run("DELETE FROM kdSrazky WHERE kds_mdkodId=7900 AND kds_kdoId IN (1002,1003,1016)");
    GetDB().Run("INSERT INTO kdSrazky (kds_kdoId,kds_mdkodId,kdsZpOdes_cisId,kds_cucId,kdsEvidCis1,kdsDatKonec) VALUES "
                "(1016,7900,34003,7,'V',NULL),"
                "(1002,7900,34001,8,'W',NULL),(1003,7900,34003,9,'X','2026-04-30')");
    EXPECT_FALSE(HasAdvancesToAccounts(7200));
    const QStringList advances = Rows("SELECT kdsId FROM kdSrazky WHERE kds_mdkodId=7200");
    EXPECT_EQ(CopyPayOutAccounts(advances), 1);
    EXPECT_EQ(Stored("kds_kdoId,kdsZpOdes_cisId,kds_cucId,kdsEvidCis1", 7200), "1016|34003|7|V 1002||| 1003|||");
    GetDB().Run("UPDATE kdSrazky SET kdsSplatka=1000 WHERE kds_mdkodId=7200");
    EXPECT_TRUE(HasAdvancesToAccounts(7200));

    SeeOnlyCentre("200");
    EXPECT_EQ(Rows(DeductionsOfCodeSQL(8102, true)).size(), 1);
    GetDB().Run("UPDATE kdSrazky SET kdsDatKonec='2026-04-30' WHERE kds_mdkodId=8107");
    EXPECT_EQ(CopyContributions(all, 8107), 1);
    DeleteDeductions(all);
    EXPECT_EQ(Stored("kds_kdoId", 8102), "1002");
}

// Who is paid in cash has no such cell, and accounts belong to one person each.
TEST_F(DeductionsTest, AMassChangeIsForCellsThatTakeIt)
{
    Open(10, 7900);
    ASSERT_TRUE(GetActiveMDIForm()->GetDataEngine()->Locate("kdsZpOdes_cisId", {34003}));
    View().DataController.SelectAll();
    for (const auto& [column, offered] : {std::pair("UcetLook", false), {"kdsNeodesilat", true}}) {
        ASSERT_TRUE(View().Controller.SetFocusedItem(View().GetColumnByFieldName(column)));
        GetActiveMDIForm()->ActionNotify("can_BeforePopup", {});
        EXPECT_EQ(GetMainFormIntf()->Actions().GetAction("actHromZmena", true)->GetVisible(), offered) << column;
    }
    const Steps user({[] {
                          auto* const box = Shown<TfwCustomCheckBox>("ActControl");
                          if (box) box->SetChecked(true);
                          return box != nullptr;
                      },
        [] { return Press("btnOk"); }});
    EXPECT_TRUE(ShowMassUpdate(*View().GetColumnByFieldName("kdsNeodesilat")));
    EXPECT_EQ(
        Rows("SELECT DISTINCT kdsZpOdes_cisId FROM kdSrazky WHERE kds_mdkodId=7900 AND ISNULL(kdsNeodesilat,0)=0"), QStringList("34001"));
}

// With the keyboard: advances for two people; a third row is left empty, and the screen asks about it when it closes.
TEST_F(DeductionsTest, AdvancesAreEnteredByKeyboard)
{
    OpenByAction("actSrazky");
    Type("Záloha");
    Keys({Qt::Key_Return});
    Type("7200");
    {
        const Steps user({[&] {
            if (!IsInDialog()) return false;
            for (const char* who : {"1016", "1009", "1010"}) {
                kit::type(QApplication::focusWidget(), who);
                Keys({Qt::Key_Space}, Qt::ControlModifier);
            }
            Keys({Qt::Key_Return});
            return true;
        }});
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    EXPECT_EQ(Stored("kds_kdoId", 7200).split(' ').size(), 3);
    View().Controller.SetFocusedItem(View().GetColumnByFieldName("kdsSplatka"));
    Type("1000", Qt::Key_Down);
    Type("2000", Qt::Key_Down);
    Picture("srazky");
    EXPECT_EQ(Value("SELECT SUM(kdsSplatka) FROM kdSrazky WHERE kds_mdkodId=7200").ToInt(), 3000);

    View().DataController.SelectAll();
    Work();
    EXPECT_TRUE(RunAction(*main, "actUcty4Zalohy"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdSrazky WHERE kds_mdkodId=7200 AND kdsZpOdes_cisId=34003 AND kds_cucId>0").ToInt(), 3);
    GetDB().Run("UPDATE kdSrazky SET kds_cucId=NULL WHERE kds_mdkodId=7200");

    const QPointer<QWidget> screen = GetActiveMDIForm();
    const auto close = [&](const char* answer) {
        const Steps user({[&] { return Answer("Zrušit prázdné řádky (1)?", answer); }});
        GetActiveMDIForm()->close();
        Work();
    };
    close("Abort");
    EXPECT_TRUE(screen && screen->isVisible());
    close("Yes");
    EXPECT_EQ(Stored("kds_kdoId", 7200).split(' ').size(), 2);
}
