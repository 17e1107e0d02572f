// The settings dialog: the program's own page, pages of packages, and what belongs to the whole company.
#include "controls/custom_edit.h"
#include "controls/form_builder.h"
#include "forms/config_form.h"
#include "forms_test.h"
#include "shell/main_settings.h"
#include <QListWidget>
#include <QPushButton>

namespace config_test {

// A package's page that counts how often it is applied and can be told to refuse. Both are static
// because the dialog makes the page through a factory and the test must set them without holding
// it.
struct TfrmTestConfig : TfwConfigPage {
    explicit TfrmTestConfig(QWidget* owner)
        : TfwConfigPage(owner)
    {
        setWindowTitle("Pošta");
    }
    void ApplySettings() override
    {
        // Counted before the refusal, so an attempt that fails counts as well.
        ++applied;
        if (refuses) throw Error("nejde to");
    }
    static inline int applied = 0;
    static inline bool refuses = false;
};

}
using namespace config_test;

struct ConfigTest : FormsTest {
    MainSettings settings;
    std::vector<ConfigPageInfo> pages;
    int saved = 0;

    static Variant Global(int code) { return GetApp().GetParam(0, code); }
    // Each dialog works on the same settings and takes the pages as they are at the call, so a
    // test fills them in first.
    std::unique_ptr<TfrmConfig> Dialog()
    {
        return std::make_unique<TfrmConfig>(
            settings, [this] { ++saved; }, pages);
    }
    static CustomEdit& Editor(TfrmConfig& dialog, const char* name) { return RequireControl<CustomEdit>(dialog, name); }
    static QPushButton& Button(TfrmConfig& dialog, const char* name) { return RequireControl<QPushButton>(dialog, name); }
};

TEST_F(ConfigTest, WhatAClerkAppliesLeavesTheCompanysSettingsAlone)
{
    OpenMainWindow();
    const auto admins = Dialog(); // has read the old values
    GetApp().SetParam(0, 51, "/nový");
    // This dialog still holds the old value of 51. Applying may write only what was changed in it,
    // or the newer path would be overwritten.
    Editor(*admins, "edPDFDirectSend").SetEditValue(true);
    Button(*admins, "btnApply").click();
    EXPECT_TRUE(Global(50).ToBool());
    EXPECT_EQ(Global(51).ToText(), "/nový"); // somebody else's

    LogInAs("jana");
    settings.confirmEdit = true;
    // Not among the actions the dialog can offer. OK must keep it all the same instead of storing
    // an empty choice.
    settings.launchOnStartup = "actNotOffered"; // now
    const auto clerks = Dialog();
    EXPECT_FALSE(FindControl(*clerks, "edExternalExcelGeneratorPath"));
    EXPECT_FALSE(Button(*clerks, "btnApply").isEnabled());
    Editor(*clerks, "edConfirmSave").SetEditValue(false);
    EXPECT_TRUE(Button(*clerks, "btnApply").isEnabled());
    Button(*clerks, "btnOk").click();
    EXPECT_FALSE(settings.confirmEdit);
    EXPECT_EQ(settings.launchOnStartup, "actNotOffered");
    // Once for the first dialog's Apply, once for the clerk's OK.
    EXPECT_EQ(saved, 2);
    EXPECT_TRUE(Global(50).ToBool());
    EXPECT_EQ(Global(51).ToText(), "/nový");
    EXPECT_TRUE(observer.messages.isEmpty()) << observer.messages.join('|').toStdString();
}

TEST_F(ConfigTest, PagesOfPackagesStandBesideTheProgramsOwn)
{
    StoreForm("frmNoRight", "Bez práva", true);
    LogInAs("jana");
    OpenMainWindow();
    const auto make = [](QWidget* owner) -> TfwConfigPage* { return new TfrmTestConfig(owner); };
    // One page the user has no right to, one whose creation fails and one that works. The first is
    // left out silently, the second with a message, so the list has two rows: the program's own
    // page and the last of these.
    pages = {{"frmNoRight", make}, {"frmBroken", [](QWidget*) -> TfwConfigPage* { throw Error("chybí soubor"); }}, {"frmTestConfig", make}};
    const auto dialog = Dialog();
    EXPECT_EQ(observer.messages, QStringList("Chyba během vytváření stránky frmBroken\nchybí soubor"));
    auto& list = RequireControl<QListWidget>(*dialog, "trvConfig");
    ASSERT_EQ(list.count(), 2);
    // The program's own page is the dialog itself, not a child of it.
    EXPECT_EQ(&dialog->GetActivePage(), dialog.get());
    list.setCurrentRow(1);
    auto* const page = dynamic_cast<TfrmTestConfig*>(&dialog->GetActivePage());
    ASSERT_TRUE(page);

    // A page that can't keep its values holds the window open; then nothing is lost.
    dialog->show();
    // Marks the page as changed; closing then asks whether to save.
    page->Changed();
    TfrmTestConfig::refuses = true;
    Button(*dialog, "btnClose").click();
    EXPECT_TRUE(observer.messages.contains("Přejete si uložit změny?"));
    EXPECT_TRUE(observer.messages.contains("nejde to"));
    EXPECT_TRUE(dialog->isVisible());
    TfrmTestConfig::refuses = false;
    observer.messages.clear();
    Button(*dialog, "btnOk").click();
    EXPECT_FALSE(dialog->isVisible());
    EXPECT_TRUE(observer.messages.isEmpty());
    // The refused attempt on closing and the successful one by OK.
    EXPECT_EQ(TfrmTestConfig::applied, 2);
    EXPECT_THROW(GetForms()->AddConfigPage("frmX", {}), Error);
}
