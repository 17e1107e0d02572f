// What insurers are told of the sample company's May.
#include "calculated_month.h"
#include "exports/insurer_overviews.h"
#include "exports/payment_orders.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include <test_session.h>

struct OverviewTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared;

    OverviewTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
        shared = MakeShdGlob();
        shared->LoadOrganizace();
        CalculateMonth();
    }
    static QStringList Overviews(const QString& columns) { return Rows("SELECT " + columns + " FROM ppzZdrPoj ORDER BY ppzId"); }
};

TEST_F(OverviewTest, EachInsurerIsToldWhatItIsPaid)
{
    // Somebody has a base and isn't counted; an insurer has people whose premium was not deducted.
    GetDB().Run("UPDATE vkdMzdList SET vkdDoPoctuZP=0 WHERE vkdId=(SELECT MIN(vkdId) FROM vkdMzdList WHERE vkd_obdId=202605 AND "
                "vkdCisloZP_subId=(SELECT MIN(vkdCisloZP_subId) FROM vkdMzdList WHERE vkd_obdId=202605))");
    const QStringList people = Rows("SELECT subPojKod,SUM(CASE WHEN vkdDoPoctuZP=1 THEN 1 ELSE 0 END),SUM(vkdZaklVZP) FROM vkdMzdList "
                                    "INNER JOIN cisSubject ON subId=vkdCisloZP_subId WHERE vkd_obdId=202605 GROUP BY subPojKod ORDER BY 1");
    EXPECT_EQ(BuildInsurerOverviews(202605), people.size());
    EXPECT_GT(people.size(), 1);
    EXPECT_EQ(Overviews("ppzKodZP,ppzPocPoj,ppzVymZaklad"), people);
    BuildPaymentOrders({.period = 202605});
    EXPECT_EQ(Rows("SELECT ppz_subId,ppzPojistne FROM ppzZdrPoj ORDER BY 1"),
        Rows("SELECT vhp_subId,vhpCastka FROM vhpPriBanka WHERE vhpTyp=10 AND vhp_mdkodId=7010 ORDER BY 1"));
    EXPECT_EQ(BuildInsurerOverviews(202605), 0) << "complete";
}

TEST_F(OverviewTest, WhatWasSentStaysAndIsCorrected)
{
    BuildInsurerOverviews(202605);
    const int sent = int(Value("SELECT MIN(ppzId) FROM ppzZdrPoj").ToInt());
    GetDB().Run("UPDATE ppzZdrPoj SET ppzOdeslano=1 WHERE ppzId=@id", {{"id", sent}});
    CalculateMonth();
    EXPECT_EQ(Overviews("ppzId"), QStringList(QString::number(sent)));

    // The others are regular ones again, this one isn't.
    EXPECT_GT(BuildInsurerOverviews(202605), 0);
    EXPECT_EQ(Rows("SELECT ppz_subId FROM ppzZdrPoj GROUP BY ppz_subId HAVING COUNT(*)>1"), QStringList());
    EXPECT_EQ(CorrectInsurerOverview(sent), 1);
    EXPECT_EQ(Rows("SELECT ppzOprava,ppzDatOpravy,ppzDatSplat,ppzVymZaklad-(SELECT ppzVymZaklad FROM ppzZdrPoj WHERE "
                   "ppzId="
                  + QString::number(sent) + ") FROM ppzZdrPoj WHERE ppzOprava=1"),
        Rows("SELECT CONVERT(bit,1),CONVERT(date,GETDATE()),CONVERT(datetime,'20260620'),0.0"));
}

TEST_F(OverviewTest, WhatPayHasOutrunIsNamed)
{
    BuildInsurerOverviews(202605);
    GetDB().Run("UPDATE ppzZdrPoj SET ppzOdeslano=1");
    CalculateMonth();
    EXPECT_EQ(OverviewsToCorrect(202601, 202612), QStringList()) << "the same pay";
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaPenRuc) SELECT kdaId,4000,50000 FROM kdaPracPom WHERE kdaId=1003");
    CalculateMonth();
    const QString insurer =
        Value("SELECT subZkracNazev+' ('+subPojKod+')' FROM cisSubject INNER JOIN kdOsoba ON kdoCisloZP_subId=subId WHERE kdoId=1003")
            .ToText();
    EXPECT_EQ(OverviewsToCorrect(202601, 202612), QStringList("2026/05 " + insurer));
    EXPECT_EQ(BuildInsurerOverviews(202605), 0);
    CorrectInsurerOverview(
        int(Value("SELECT ppzId FROM ppzZdrPoj INNER JOIN kdOsoba ON kdoCisloZP_subId=ppz_subId WHERE kdoId=1003").ToInt()));
    EXPECT_EQ(OverviewsToCorrect(202601, 202612), QStringList());
    GetDB().Run("UPDATE ppzZdrPoj SET ppzPocPoj=99 WHERE ppzOprava=1");
    EXPECT_EQ(OverviewsToCorrect(202601, 202612), QStringList()) << "the clerk has typed it since";
}

// The only person there was with another insurer all the time.
TEST_F(OverviewTest, AnOverviewIsCorrectedToNothing)
{
    BuildInsurerOverviews(202605);
    const QString sent = Value("SELECT MIN(ppzId) FROM ppzZdrPoj").ToText(),
                  insurer = Value("SELECT ppz_subId FROM ppzZdrPoj WHERE ppzId=" + sent).ToText();
    GetDB().Run("UPDATE vkdMzdList SET vkdCisloZP_subId=NULL WHERE vkdCisloZP_subId=" + insurer
        + " UPDATE vpaVyplPaska SET vpa_subId=NULL WHERE vpa_subId=" + insurer);
    EXPECT_EQ(CorrectInsurerOverview(sent.toInt()), 1);
    EXPECT_EQ(
        Rows("SELECT ppz_subId, ppzPocPoj, ppzVymZaklad, ppzPojistne FROM ppzZdrPoj WHERE ppzOprava=1"), QStringList(insurer + "|0|0|0"));
    EXPECT_EQ(BuildInsurerOverviews(202605), 0) << "others are never told of nobody";
}

// He had changed his insurer before the month, and nobody knew it when it was paid.
TEST_F(OverviewTest, AnInsurerThatHadNobodyGetsOneForWhoWasToldLate)
{
    GetDB().Run("INSERT INTO cisSubject (sub_tsId,subPojKod) VALUES (10,'999') INSERT INTO kdZmenyPoj "
                "(kdzp_kdoId,kdzpCisloZP_subId,kdzpKodVzp_cisId,kdzpDatOd) SELECT 1003,MAX(subId),25001,'2026-05-01' FROM cisSubject");
    EXPECT_GT(BuildInsurerOverviews(202605), 1);
    EXPECT_EQ(Rows("SELECT ppzPocPoj,ppzVymZaklad FROM ppzZdrPoj WHERE ppzKodZP='999'"), QStringList("0|0"));
}

TEST_F(OverviewTest, DecemberIsDueInJanuary)
{
    GetDB().Run("UPDATE vkdMzdList SET vkd_obdId=202412 WHERE vkd_obdId=202605");
    BuildInsurerOverviews(202412); // its payslips lack: no premium
    EXPECT_EQ(Rows("SELECT DISTINCT ppzDatSplat,ppzPojistne FROM ppzZdrPoj"), Rows("SELECT CONVERT(datetime,'20250120'),NULL"));
}
