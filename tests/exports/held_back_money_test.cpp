// Money that is taken from somebody's pay for others: over months in which it is held back, released, held back again and moved between
// cases, it was ordered or waits where a clerk finds it.
#include "calculated_month.h"
#include "exports/order_changes.h"
#include "exports/payment_orders.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include <test_session.h>

struct HeldBackMoneyTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared;

    HeldBackMoneyTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        shared = MakeShdGlob();
    }
    static int Month() { return int(Value("SELECT obdId FROM cisObdobi WHERE obdAktualni=1").ToInt()); }
    static void Change(const QString& sql) { GetDB().Run(sql); }
    static void Hold(const QString& which, bool held = true)
    {
        Change(QStringLiteral("UPDATE kdSrazky SET kdsNeodesilat=%1 WHERE %2").arg(held).arg(which));
    }
    static void Pay() // calculates the month, and sends what can go
    {
        CalculateMonth();
        BuildPaymentOrders({.period = Month()});
        Change("UPDATE vhpPriBanka SET vhpKOdeslani=0, vhpOdeslano=1 WHERE vhpKOdeslani=1 AND vhpTyp<130");
    }
    void Close()
    {
        const int next = Month() % 100 == 12 ? Month() + 89 : Month() + 1;
        static_cast<TfwDSFactory&>(*GetDBSys().GetDefaultFactory()).With([&](Database& database) {
            payroll::LiveOn(database, kit::source("database"), next);
        });
        shared->SetCurrentPeriod();
        BuildPaymentOrders({.period = next - 1}); // the closing's run took what wasn't sent
    }
    // Presses "release" for a deduction, and answers what the screen says.
    static QString Release(int deduction)
    {
        const auto deposits = GetDB().CreateDS(DepositsSQL());
        deposits->Open();
        if (!deposits->Locate("kdsId", {deduction})) return "not listed";
        return ReleaseDeposit({.period = Month()}, *deposits);
    }
    static QStringList Deposits(const QString& which)
    {
        return Rows(QStringLiteral("SELECT kds_kdoId,kds_mdkodId,Srazeno FROM (%1) D WHERE %2 ORDER BY 1,2")
                        .arg(DepositsSQL().section("\nORDER BY", 0, 0), which));
    }
    static int Find(int person, int code)
    {
        return int(
            Value(QStringLiteral("SELECT MAX(kdsId) FROM kdSrazky WHERE kds_kdoId=%1 AND kds_mdkodId=%2").arg(person).arg(code)).ToInt());
    }
    // Persons whose deductions since May aren't all ordered or waiting
    static QStringList Lost()
    {
        const QString deposits = DepositsSQL().section("\nORDER BY", 0, 0);
        return Rows(
            "SELECT person, SUM(taken), SUM(paid) FROM ("
            "SELECT vpa_kdoId AS person, vpaPen AS taken, 0 AS paid FROM vpaVyplPaska INNER JOIN zkdSrazky ON kds_obdId=vpa_obdId AND "
            "kdsId=vpa_kdsId INNER JOIN cisCisel ON cisId=kdsZpOdes_cisId AND cisNumKod>1 WHERE (vpa_mdkodId BETWEEN 7300 AND 7899 OR "
            "vpa_mdkodId BETWEEN 8100 AND 8199) AND (vpa_obdId>=202605 OR kdsNeodesilat=1) "
            "UNION ALL SELECT vhp_kdoId, 0, vhpCastka FROM vhpPriBanka WHERE vhpTyp IN (11,90,130,131,150) "
            "UNION ALL SELECT kds_kdoId, 0, Srazeno FROM ("
            + deposits + ") D) M GROUP BY person HAVING ABS(SUM(taken)-SUM(paid))>0.001 ORDER BY person");
    }
};

TEST_F(HeldBackMoneyTest, EveryCrownIsOrderedOrWaits)
{
    // Savings, both kinds of pension contributions, meals, a claim, and maintenance by post
    const QString all = "kds_kdoId=1010 AND kds_mdkodId=7840 OR kds_kdoId=1002 AND kds_mdkodId IN (7830,8102) OR kds_kdoId=1032 AND "
                        "kds_mdkodId=7830 OR kds_kdoId=1005 AND kds_mdkodId=8102 OR kds_kdoId=1021 AND kds_mdkodId=7820 OR kds_kdoId=1015 "
                        "AND kds_mdkodId=7320";
    Change("UPDATE kdSrazky SET kdsZpOdes_cisId=34002, kds_subId=NULL WHERE kds_kdoId=1015 AND kds_mdkodId=7320");
    Hold(all);
    Pay();
    EXPECT_EQ(Deposits("kds_kdoId<>1036"), QStringList());
    EXPECT_EQ(Lost(), QStringList());
}
