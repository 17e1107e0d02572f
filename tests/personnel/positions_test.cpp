// Work positions with what belongs to them, in their window.
#include "controls/control_data.h"
#include "controls/grid.h"
#include "forms/form_container.h"
#include "forms/viewer.h"
#include "personnel_test.h"

struct PositionTest : PersonnelTest {
    TfwViewer* list = nullptr;

    void SetUp() override
    {
        OpenMainWindow();
        ASSERT_TRUE(main->RunAction("actPerWorkPlace"));
        Work();
        list = dynamic_cast<TfwViewer*>(GetActiveMDIForm());
        ASSERT_TRUE(list);
    }
    void GoTo(const QString& name) const { ASSERT_TRUE(list->LocateField("pwpName", name)) << name.toStdString(); }
    static QString People(const QString& column) // of the cleaners
    {
        return Rows("SELECT " + column + " FROM kdaPracPom WHERE kda_pwpId='33110000000000000000000000000041' ORDER BY kdaId").join(' ');
    }
};

TEST_F(PositionTest, AreCopiedWithTheirCentresAndActivities)
{
    GoTo("Účetní");
    {
        const Steps user({[] { return TypeInto("edValue", "3") && Press("OkButton"); }});
        ASSERT_TRUE(RunAction(*list, "actCopyWorkPlace"));
    }
    EXPECT_EQ(list->GetFieldValue("pwpName"), Variant("Účetní - kopie 3"));
    const QString belongs =
        "SELECT e2e_eitID,e2e_esuID FROM EI2EI INNER JOIN pWorkPlace ON pwpId=e2eParent_eitID WHERE pwpName='%1' ORDER BY 1";
    const QStringList own = Rows(belongs.arg("Účetní"));
    ASSERT_FALSE(own.isEmpty());
    for (int i = 1; i <= 3; ++i) EXPECT_EQ(Rows(belongs.arg(QStringLiteral("Účetní - kopie %1").arg(i))), own);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM pWorkPlace INNER JOIN EntityItem ON eitID=pwpId AND eitName=pwpName WHERE pwpCode='11'"), 4);
}

TEST_F(PositionTest, TheirProfessionReachesThosePeople)
{
    GoTo("Uklízeč");
    const QString former = People("kda_saaId"), other = Value("SELECT saaId FROM saaProfese WHERE saaProfCis=40").ToText();
    const auto change = [&](const char* field, const Variant& value, const char* question, const char* answer) {
        list->SwitchPage(1);
        Work();
        DataSet& row = *GetControlDataSet(Shown("grpZarazenipwp_saaId"));
        row.Edit();
        row.SetValue(field, value);
        if (question)
            EXPECT_TRUE(kit::answer(answer, [&] { list->SaveRecord(); }).contains(question));
        else
            list->SaveRecord();
        EXPECT_FALSE(row.IsEditing());
    };
    change("pwp_saaId", other, "Změnit profesi v pracovních poměrech?", "Ne");
    EXPECT_EQ(People("kda_saaId"), former);
    change("pwp_saaId", former.section(' ', 0, 0), nullptr, nullptr); // nobody has the value that it had
    change("pwp_saaId", other, "Změnit profesi v pracovních poměrech?", "Ano");
    EXPECT_EQ(People("kda_saaId"), other + ' ' + other);
    change("pwp_kzamKod", "33131", "Změnit CZ-ISCO (KZAM-R) v pracovních poměrech?", "Ano");
    EXPECT_EQ(People("kda_kzamKod"), "33131 33131");

    GetApp().SetParam(10, 10020, true); // positions fix the profession: nobody is asked
    ShdGlob().LoadSettings(TdmoShdGlob::Settings::Group10);
    change("pwp_saaId", former.section(' ', 0, 0), nullptr, nullptr);
    EXPECT_EQ(People("kda_saaId"), former);
}

TEST_F(PositionTest, StayWhileAnythingNamesThem)
{
    const auto confirmed = [&] { kit::answer("Ano", [&] { list->DeleteRecord(); }); };
    const int before = int(Value("SELECT COUNT(*) FROM EntityItem").ToInt());
    GoTo("Uklízeč");
    {
        const Steps user({[] { return Answer("Skutečně", "Yes"); }, [] { return Answer("existuje odkaz", "OK"); }});
        list->DeleteRecord();
    }
    {
        const Steps user({[] { return TypeInto("edValue", "1") && Press("OkButton"); }});
        ASSERT_TRUE(RunAction(*list, "actCopyWorkPlace"));
    }
    {
        const Steps user({[] { return Answer("Skutečně", "Yes"); }, [] { return Answer("existuje odkaz", "OK"); }});
        list->DeleteRecord(); // its cost centres
    }
    GetDB().Run("DELETE FROM EI2EI WHERE e2eParent_eitID=@id", {{"id", list->GetFieldValue("pwpId")}});
    confirmed();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM pWorkPlace"), 13);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM EntityItem"), before);
}

// Below a position: its activities, and those of its group, which are changed there; its cost centres.
TEST_F(PositionTest, WhatBelongsToThemIsListedBelow)
{
    GoTo("Svářeč");
    list->SwitchPage(1);
    ClickPage("Činnosti");
    TfwMDIForm& activities = *GetActiveMDIForm();
    DataSet& rows = *activities.GetDataSet();
    ASSERT_EQ(rows.RecordCount(), 2);
    EXPECT_TRUE(activities.LocateField("Vazba", "Skup.činností"));
    EXPECT_TRUE(kit::becomes([&] { return !Offers(activities, "actDelete"); }));
    EXPECT_TRUE(kit::answer("OK", [&] { activities.DeleteRecord(); }).contains("ke skupině činností"));
    activities.NewRecord();
    EXPECT_EQ(kit::answer("OK", [&] { activities.SaveRecord(); }), "Položka \"Činnost\" musí být vyplněna!");
    rows.Cancel();
    Keys({Qt::Key_N}, Qt::ControlModifier); // it waits for what is chosen in the other window
    GetForms()->CallFormFromControl(
        activities, dynamic_cast<TfwGrid&>(*activities.GetMainGrid()).ActiveView()->GetColumnByFieldName("eitCodeLook"), true);
    Work();
    TfwMDIForm& known = *GetActiveMDIForm();
    ASSERT_TRUE(known.LocateField("eitCode", "VYS"));
    known.ReturnValue();
    Work();
    activities.SaveRecord();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM EI2EI WHERE e2e_esuID=5310 AND YEAR(e2eTo)=2100 AND e2eParent_eitID="
                  + GetDB().FormatVariant(list->GetFieldValue("pwpId"))),
        2);
    kit::picture(main.get(), "positions");

    ClickPage("Střediska");
    EXPECT_TRUE(kit::answer("OK", [&] { GetActiveMDIForm()->DeleteRecord(); }).contains("existuje odkaz")); // it stands in the chart
}
