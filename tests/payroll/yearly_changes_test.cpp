// What a year brings, as a new script of the database enters it.
#include "payroll/calc/parameters.h"
#include "sample_month.h"

struct YearlyChanges : SampleMonth {
    QString Refusal(const char* script) const
    {
        try {
            database->Execute(QString::fromUtf8(script));
            return {};
        } catch (const DatabaseError& error) {
            return error.Text();
        }
    }
};

TEST_F(YearlyChanges, AWageCodeIsAccountedAsTheFirmAccountsAnother)
{
    database->Execute("UPDATE mdkodZVP SET mdkod_tucId=870 WHERE mdkodId=4000 INSERT INTO ucKodyNauct (uck_ucuId,uck_mdkodId,uck_ucpId) "
                      "SELECT MAX(ucuId),4000,5 FROM ucUctySeznam");
    database->Execute("EXEC AddWageCode 4997, 'odměna za nápad', 1, 'PSZEK', @like=4000");
    const auto accounted = [&](int code) {
        return Rows(
            QStringLiteral("SELECT mdkod_tucId,uck_ucuId,uck_ucpId FROM mdkodZVP INNER JOIN ucKodyNauct ON uck_mdkodId=mdkodId WHERE "
                           "mdkodId=%1 ORDER BY uck_ucuId")
                .arg(code));
    };
    EXPECT_EQ(accounted(4997).size(), 2);
    EXPECT_EQ(accounted(4997), accounted(4000));
    for (const char* const script : {"EXEC AddWageCode 4998, 'odměna', 1", "EXEC AddWageCode 4998, 'odměna', 1, @like=4999"})
        EXPECT_TRUE(Refusal(script).contains("Wage code 4998: @like")) << script;
}

TEST_F(YearlyChanges, AnAmountHoldsFromItsDayOn)
{
    // The firm has a rate of its own for 35 hours, and a computed one for 36, both since March.
    database->Execute("INSERT INTO parMinMzda (minKodVety,minTydenPrDoba,minDatumOd,minDatumDo,minMzda1) VALUES "
                      "('U',35,'2026-03-01','2026-12-31',200),('U',36,'2026-03-01','2026-12-31',149.4)");
    const auto held = [&](const char* day) {
        return Rows(
            QStringLiteral("SELECT minTydenPrDoba,minMzda1 FROM parMinMzda WHERE '%1' BETWEEN minDatumOd AND ISNULL(minDatumDo,"
                           "'2100-01-01') UNION ALL SELECT -par_tpId,parValNum FROM mzdParams WHERE par_tpId IN (26,69,99) AND '%1' "
                           "BETWEEN parPlatiOd AND parPlatiDo ORDER BY 1")
                .arg(QLatin1StringView(day)))
            .join(' ');
    };
    const QString before = held("2026-06-30"), after = held("2027-01-01");
    EXPECT_EQ(before, "-99|129,5 -69|22400 -26|22400 0|22400 35|200 36|149,4 37,5|143,4 38,75|138,8 40|134,4");
    database->Execute("EXEC AddMinimumWage '2026-07-01', 99999, 999"); // a misprint, corrected by the next script
    for (const char* const script : {"EXEC AddMinimumWage '2026-07-01', 23400, 140.4", "EXEC AddParameterValue 99, '2026-07-01', 135"})
        database->Execute(script);
    EXPECT_EQ(held("2026-06-30"), before);
    EXPECT_EQ(held("2026-07-01"), "-99|135 -69|23400 -26|23400 0|23400 36|156 37,5|149,8 38,75|145 40|140,4")
        << "who typed a rate types a new one";
    EXPECT_EQ(held("2026-12-31"), held("2026-07-01"));
    EXPECT_EQ(held("2027-01-01"), QString(after).replace("129,5", "135"));

    EXPECT_TRUE(Refusal("EXEC AddParameterValue 69, '2098-01-01', 26000").contains("AddMinimumWage"));
    EXPECT_FALSE(Refusal("EXEC AddParameterValue 999, '2098-01-01', 1").isEmpty());
    EXPECT_FALSE(Refusal("EXEC AddParameterValue 99, '2098-01-15', 140").isEmpty());
}

// Without one of them the year's first month can't be closed.
TEST_F(YearlyChanges, AYearThatHasNewAmountsHasThemAll)
{
    QStringList ofEachYear;
    for (const payroll::ParameterInfo& info : payroll::kParameters)
        if (info.holds == payroll::Holds::EachYear) ofEachYear.append(QString::number(info.number));
    const QString set = ofEachYear.join(',');
    EXPECT_EQ(Rows("SELECT DISTINCT Y.parPlatiOd,tpId,tpDesc FROM mzdParams Y INNER JOIN sysTypMzdParams ON tpId IN (" + set
                  + ") WHERE Y.par_tpId IN (" + set
                  + ") AND MONTH(Y.parPlatiOd)=1 AND NOT EXISTS (SELECT * FROM mzdParams V WHERE V.par_tpId=tpId AND "
                    "V.parPlatiOd=Y.parPlatiOd)"),
        QStringList())
        << "are missing in the script of that year";
}
