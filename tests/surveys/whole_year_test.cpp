// A year's earnings in both surveys, and the documents that leave.
#include "../core/test_session.h"
#include "exports/export.h"
#include "exports/survey_documents.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include "surveys/earnings_survey.h"
#include "surveys/salary_survey.h"

struct SurveyedYearTest : DatabaseTest {
    std::shared_ptr<TdmoShdGlob> shared = MakeShdGlob();

    SurveyedYearTest()
        : DatabaseTest(payroll::LiveSampleYear)
    {
        shared->SetCurrentPeriod();
    }
};

TEST_F(SurveyedYearTest, WagesAddUp)
{
    GetDB().Run("UPDATE cisObdobi SET obdStav=0 WHERE obdId>202702");
    for (const Quarter& quarter : ListQuarters()) BuildIspvData(kOwnSurvey, quarter);
    EXPECT_EQ(Rows("SELECT SUM(ispvMiKcMzdyQ) FROM ispvTREX"), QStringList("24776248"));
    EXPECT_EQ(Rows("SELECT COUNT(*),SUM(ispvMpKcMzda+ispvMpKcNahrady),MAX(ispvCorrect) FROM ispvTREX WHERE ispv_obdId=202612 AND ispvTyp='P'"), QStringList("54|24776248|0"));
}

TEST_F(SurveyedYearTest, SalariesAndWhatWasTypedForTheEmployer)
{
    GetDB().Run("UPDATE cisObdobi SET obdAktualni=CASE obdId WHEN 202605 THEN 1 ELSE 0 END");
    shared->SetCurrentPeriod();
    EXPECT_EQ(FindSurveyPeriod().End(), 202512);
    GetDB().Run("UPDATE cisObdobi SET obdAktualni=CASE obdId WHEN 202611 THEN 1 ELSE 0 END");
    shared->SetCurrentPeriod();
    EXPECT_EQ(FindSurveyPeriod().Text(), "1 - 6 2026");
    GetDB().Run("UPDATE cisObdobi SET obdAktualni=CASE obdId WHEN 202612 THEN 1 ELSE 0 END");
    shared->SetCurrentPeriod();

    const SurveyPeriod year = FindSurveyPeriod();
    BuildIspData(year);
    const char* const sums = "SELECT (SELECT COUNT(*) FROM ispMFZam),(SELECT SUM(ispzKVyplate) FROM ispMFZam),ispoMzdVyplac,ispoPocZamFyz FROM ispMFOrg";
    EXPECT_EQ(Rows(sums), QStringList("55|25076248|25076248|53"));
    GetDB().Run("UPDATE ispMFOrg SET ispoAutorDat='Jana Dvořáková',ispoMzdRozpoc=26000000,ispoDruhPlatTarifu=2");
    for (int round = 0; round < 2; ++round) BuildIspData(year);
    EXPECT_EQ(Rows(sums), QStringList("55|25076248|25076248|53"));
    EXPECT_EQ(Rows("SELECT ispoAutorDat,ispoMzdRozpoc,ispoDruhPlatTarifu FROM ispMFOrg"), QStringList("Jana Dvořáková|26000000|2"));
    EXPECT_EQ(Rows("SELECT DISTINCT ispzDruhPlatTarifu FROM ispMFZam"), QStringList("2"));
    BuildIspData({2027, 6});
    EXPECT_EQ(Rows("SELECT ispoAutorDat FROM ispMFOrg WHERE ispo_obdId=202706"), QStringList("Jana Dvořáková")) << "from the latest survey";
}
