// A clerk tells the authority of employments.
#include "../../exports/calculated_month.h"
#include "filing_screen_test.h"
#include <schemas.h>

namespace {

struct ReportRegistrationScreenTest : FilingScreenTest {
    ReportRegistrationScreenTest()
        : FilingScreenTest("actJMHZRegZec", "grdREGZEC")
    {
        HaveCertificates();
    }
    static void Choose(const char* command, const QStringList& employments, const char* picture)
    {
        Steps steps({[&] {
            auto* const offered = Shown<TfwGrid>("grdVyber");
            if (!offered) return false;
            TfwGridDataController& rows = offered->ActiveView()->DataController;
            if (employments.isEmpty()) rows.SelectAll();
            for (const QString& employment : employments) EXPECT_TRUE(rows.GetDataSet()->Locate("kdaId", {employment.toInt()}));
            kit::picture(Shown("frmShdSelectGrid"), picture);
            return Press("btnOk");
        }});
        Build(command);
    }
    void CheckLast(const char* schema) { EXPECT_EQ(kit::SchemaProblem(gateway.Filings().back().document, schema), ""); }
};

TEST_F(ReportRegistrationScreenTest, WhoCameIsRegistered)
{
    GetDB().Run("UPDATE kdaPracPom SET kda_icseKod=NULL WHERE kdaId=1058");
    Choose("1 - Přihláška", {}, "offered");
    ASSERT_EQ(Records().RecordCount(), 5);
    kit::picture(main.get(), "registrations");
    ASSERT_TRUE(Records().Locate("jmhr_kdaId", {1058}));
    RunAction(*main, "actFormPage");
    Work();
    kit::picture(main.get(), "mandatory");
    for (const char* page : {"Osobní údaje zaměstnance", "Vykonávaná pozice", "Zdravotní a nemocenské pojištění", "Přílohy"}) {
        ClickPage(page);
        Work();
        kit::picture(main.get(), page);
    }
}
}
