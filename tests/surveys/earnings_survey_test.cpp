// What the statisticians are told of a quarter: figures of the sample company, and what is wrong with a row.
#include "../core/test_session.h"
#include "payroll/calc/sample_months.h"
#include "payroll/registers/shared_data.h"
#include "surveys/earnings_checks.h"

struct EarningsSurveyTest : DatabaseTest {
    EarningsSurveyTest()
        : DatabaseTest(payroll::LiveSampleMonths)
    {
    }
};

TEST_F(EarningsSurveyTest, FirstQuarter)
{
    const std::vector<Quarter> quarters = ListQuarters();
    ASSERT_EQ(quarters.size(), 1u);
    BuildIspvData(kOwnSurvey, quarters[0]);
    for (const QString& row : Rows("SELECT * FROM ispvTREX WHERE ispvTyp='I'")) printf("%s\n", row.toUtf8().data());
    for (const QString& row : Rows("SELECT ispvCisPrac,ispvMpDobaZam,ispvMpEvidDny,ispvMpFondZak,ispvMpFondSku,ispvMpHodOdprac,ispvMpHodPrescas,ispvMpHodAbsCelk,ispvMpHodOstPl,ispvMpHodDovol,ispvMpHodNemoc,ispvMpHodNemocZ,ispvMpKcMzda,ispvMpKcPrOdPrav,ispvMpKcPrOdNeprav,ispvMpKcPriplPres,ispvMpKcPriplOst,ispvMpKcNahrady,ispvMpKcNahrNemZ,ispvMpKcPohotov,ispvMpPrumerPpu FROM ispvTREX WHERE ispvTyp='P'")) printf("%s\n", row.toUtf8().data());
    for (const QString& row : Rows("SELECT zprZprava FROM infProtokol WHERE zprUloha='ISPV'")) printf("%s\n", row.toUtf8().data());
}
