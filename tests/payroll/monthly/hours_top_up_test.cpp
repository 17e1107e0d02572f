// Entered hours are filled up to those of the work calendar.
#include "monthly_test.h"
#include "payroll/registers/hours_top_up.h"

struct HoursTopUp : MonthlyTest { // May 2026 has 21 days of 8 hours, two of them holidays
    HoursTopUp() { GetDB().Run("DELETE FROM mdNemDav; INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaHod) VALUES (1016,1313,8)"); }
    QString Run(const QString& before)
    {
        if (!before.isEmpty()) GetDB().Run(before);
        const qint64 last = Value("SELECT MAX(mdaId) FROM mdaMesData").ToInt();
        TdmoMorvikDopocetHodin topUp(1016);
        topUp.BatchNumber = 7;
        for (const auto& employment : topUp.Employments()) topUp.Run(employment);
        return (Rows(QStringLiteral("SELECT mda_mdkodId,mdaHod,mdaCisDavky FROM mdaMesData WHERE mdaId>%1").arg(last)) + topUp.LeftOut())
            .join(' ');
    }
};

TEST_F(HoursTopUp, FillsWhatTheCalendarHas)
{
    const struct {
        const char *before, *row;
    } cases[] = {
        {"", "1312|160|7"},
        {"", ""}, // a second time nothing is missing
        {"DELETE FROM mdaMesData WHERE mda_mdkodId=1312; INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaHod) VALUES (1016,3200,16)",
            "1312|144|7"},
        {"INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaOd,mdaDo,mdaHod) VALUES (1016,3060,'2026-05-04','2026-05-05',4)", "1312|-4|7"},
        {"INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaOd,mdaDo) VALUES (1016,3060,'2026-04-20','2026-05-05')", "1312|-24|7"},
        {"INSERT INTO mdNemDav (mdn_kdaId,mdn_mdkodId,mdnCisDok,mdnNemocenOd,mdnNemocenDo) VALUES "
         "(1016,6900,2605009,'2026-05-18','2026-05-22')",
            "1312|-40|7"},
        {"INSERT INTO SSZPracePriND (pnd_kdaId,pndCisDokl,pndTyp,pndDtPraceOd) VALUES (1016,2605009,'P','2026-05-19')", "1312|8|7"},
        {"UPDATE mdNemDav SET mdnHodPoslDen=3, mdnCSSZHodPoslDen=5, mdnCSSZPDPoslDen=8", "1312|5|7"}, // he worked on the last day
        {"UPDATE mdNemDav SET mdnHodPoslDen=8, mdnCSSZHodPoslDen=0", "1312|-5|7"},
        {"UPDATE kdaPracPom SET kdaDatVzPv='2026-05-11' WHERE kdaId=1016", "1312|-24|7"},
        {"UPDATE saaProfese SET saaKateg_cisId=(SELECT MAX(cisId) FROM cisCisel WHERE cis_tcId=100 AND cisNumKod=2); DELETE FROM "
         "SSZPracePriND",
            "1310|-8|7"},
        {"DELETE FROM pkbPracRozvrh; INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaHod) VALUES (1016,3200,16)",
            "1016: pracovní kalendář nemá rozvrh na tento měsíc"},
    };
    for (const auto& one : cases) EXPECT_EQ(Run(one.before), QString::fromUtf8(one.row)) << one.before;
}
