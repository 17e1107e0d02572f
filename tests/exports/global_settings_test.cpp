// A new company can't send everything yet: whoever tries learns what is missing, and where it is filled in.
#include "base/error.h"
#include "core/app.h"
#include "exports/global_settings.h"
#include <test_session.h>

TEST_F(DatabaseTest, MissingSettingsAreNamedWithTheirPage)
{
    for (const auto& [setting, name] : {std::pair(GlobalSetting::EarningsNamespace, "Jmenný prostor ISPV"),
             {GlobalSetting::SalaryNamespace, "Jmenný prostor ISP"}, {GlobalSetting::PlantPhrase, "Heslo souborů"}}) {
        try {
            RequireSetting(setting);
            ADD_FAILURE() << name;
        } catch (const Error& error) {
            EXPECT_TRUE(error.Text().startsWith(QString("Není vyplněno: ") + name)) << error.Text().toStdString();
            EXPECT_TRUE(error.Text().contains("na straně \"Globální proměnné\""));
        }
        GetApp().SetParam(14, int(setting), " urn:x ");
        EXPECT_EQ(RequireSetting(setting), "urn:x");
    }
}
