// What is kept about people, the hostel, and the settings of requests.
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/tree_list.h"
#include "forms/form_container.h"
#include "forms/viewer.h"
#include "personnel/screens/settings.h"
#include "personnel_test.h"

struct FactsTest : PersonnelTest {
    // The person's pages below his record
    void OpenPerson(int kdoId)
    {
        OpenMainWindow();
        ASSERT_TRUE(main->RunAction("actOsoby"));
        Work();
        auto& people = dynamic_cast<TfwViewer&>(*GetActiveMDIForm());
        ASSERT_TRUE(people.LocateField("kdoId", kdoId));
        people.SwitchPage(1);
        Work();
    }
};

// A type without lists takes no values; one with three names them and offers theirs.
TEST_F(FactsTest, TypesSayWhatTheirFactsHold)
{
    GetDB().Run("INSERT INTO pInfo (pinId,pin_picId,pinCode,pinName,pinType_tcId,pinType2_tcId,pin_tsId) VALUES "
                "(21,1,'NOZ','Nůž',NULL,NULL,NULL),(22,1,'AUTO','Automobil',370,190,1003)");
    OpenPerson(1010);
    ClickPage("Výhody a zapůjčené věci");
    TfwMDIForm& tools = *GetActiveMDIForm();
    ASSERT_EQ(tools.GetFormName(), "frmPerInfoTools");
    IfwDEO& rows = *tools.GetDataEngine();
    tools.NewRecord();
    rows.SetValue("pie_pinId", 22);
    Work();
    const auto view = [&]() -> TfwGridView& { return *dynamic_cast<TfwGrid&>(*tools.GetMainGrid()).ActiveView(); };
    EXPECT_EQ(view().GetColumnByFieldName("Cis1Look")->Caption(), "Směnnost");
    kit::picture(main.get(), "facts");
    rows.SetValue("pieType_cisId", 37001);
    rows.SetValue("pie_pinId", 21); // another type: the value goes
    EXPECT_TRUE(rows.Value("pieType_cisId").IsNull());
    rows.SetValue("pieName", "rybička");
    rows.SetValue("pieDateFrom", QDate(2026, 5, 2));
    tools.SaveRecord();
    Work();
    EXPECT_EQ(Rows("SELECT pie_kdoId,pie_pinId,pieName FROM pInfo2Entity WHERE pie_pinId=21"), QStringList("1010|21|rybička"));
    EXPECT_TRUE(rows.Value("Plati").ToBool());
    for (const auto& [page, form] : {std::pair("Úrazy", "frmPerInfoInjury"), {"Členství", "frmPerInfoMember"}}) {
        ClickPage(page);
        EXPECT_EQ(GetActiveMDIForm()->GetFormName(), form);
        EXPECT_TRUE(kit::becomes([&] { return !Offers(*GetActiveMDIForm(), "actNew"); })) << "no types yet";
    }

    ClickPage("Průběh zaměstnání");
    TfwMDIForm& history = *GetActiveMDIForm();
    history.NewRecord();
    history.GetDataSet()->SetValue("pphEmployer", "Pila Lhota");
    EXPECT_EQ(kit::answer("OK", [&] { history.SaveRecord(); }), "Položka Událost musí být vyplněna!");
    history.GetDataSet()->SetValue("pph_cisId", 80001);
    history.SaveRecord();
    EXPECT_EQ(Rows("SELECT pph_kdoId,pphType,pphEmployer FROM pHistory"), QStringList("1010|0|Pila Lhota"));

    TfwMDIForm& types = Open("frmPerInfo");
    ASSERT_TRUE(types.LocateField("pinId", 21));
    EXPECT_TRUE(kit::answer("OK", [&] { types.DeleteRecord(); }).contains("existuje odkaz"));
    EXPECT_FALSE(types.LocateField("pinId", 1)) << "of the system";
    types.NewRecord();
    EXPECT_EQ(kit::answer("OK", [&] { types.SaveRecord(); }).section("\r\n", 2), "Typ\r\nKód\r\nNázev");
}

TEST_F(FactsTest, ABedIsGivenAwayOnce)
{
    OpenMainWindow();
    TfwMDIForm& hostel = Open("frmVERBOSUbytovna");
    ClickPage("Evidence pokojů");
    for (const char* const action : {"actNew", "actNewChild", "actNewChild", "actNew"}) { // a building, a room, two beds
        ASSERT_TRUE(RunAction(hostel, action)) << action;
        hostel.GetDataSet()->SetValue("ubpCislo", Value("SELECT COUNT(*) FROM VERBOS_ubPokoje WHERE ubpUroven=0").ToInt() + 1);
        hostel.SaveRecord();
    }
    EXPECT_EQ(Rows("SELECT ubpUroven,ubpCislo,ubpPopis FROM VERBOS_ubPokoje ORDER BY ubpId"),
        QStringList({"2|1|Budova č.", "1|1|Pokoj č.", "0|1|Lůžko č.", "0|2|Lůžko č."}));
    EXPECT_TRUE(kit::becomes([&] { return !Offers(hostel, "actNewChild"); }));

    ClickPage("Evidence ubytovaných");
    IfwDEO& people = *hostel.GetDataEngine();
    const Variant bed = Value("SELECT MIN(ubpId) FROM VERBOS_ubPokoje WHERE ubpUroven=0"),
                  company = Value("SELECT subId FROM cisSubject WHERE sub_tsId=0 AND sub_kdoId IS NULL");
    const auto moveIn = [&](const char* name, const QDate& till) {
        hostel.NewRecord();
        people.SetValue("uboJmeno", name);
        people.SetValue("ubo_ubpId", bed);
        people.SetValue("uboDtOd", QDate(2026, 1, 1));
        people.SetValue("uboDtDo", till);
        hostel.SaveRecord();
        Work();
    };
    moveIn("Dříve", QDate::currentDate().addDays(-1));
    moveIn("Dnes naposled", QDate::currentDate()); // the last day is not over
    EXPECT_EQ(kit::answer("OK", [&] { moveIn("Pozdě", {}); }), "Ubytovací místo je už obsazené.");
    people.SetValue("uboOrg_subId", company);
    EXPECT_EQ(kit::answer("OK", [&] { hostel.SaveRecord(); }), "Není vybrán zaměstnanec VERBOS");
    people.Cancel();
    TfwGridView& view = *dynamic_cast<TfwGrid&>(*hostel.GetMainGrid()).ActiveView();
    view.Controller.GoToFirst();
    ASSERT_TRUE(view.Controller.SetFocusedItem(view.GetColumnByFieldName("uboSazba")));
    hostel.FocusContent();
    Type("250,5");
    hostel.SaveRecord();
    EXPECT_EQ(Value("SELECT uboSazba FROM VERBOS_ubOsoby WHERE uboJmeno='Dříve'"), Variant(250.5));
    EXPECT_EQ(Rows("SELECT uboJmeno FROM VERBOS_ubOsoby ORDER BY uboId"), QStringList({"Dříve", "Dnes naposled"}));
    kit::picture(main.get(), "hostel");
    ClickPage("Evidence pokojů");
    EXPECT_TRUE(hostel.LocateField("uboJmeno", "Dnes naposled"));
    kit::picture(main.get(), "hostel_rooms");
    EXPECT_TRUE(kit::answer("OK", [&] { hostel.DeleteRecord(); }).contains("existuje odkaz"));
    ClickPage("Paramerty");
    kit::picture(main.get(), "hostel_settings");
    Shown<CustomEdit>("grpFakturyedText1")->Input()->setFocus();
    Type("záloha");
    Keys({Qt::Key_S}, Qt::ControlModifier); // the focus stays in the editor
    EXPECT_EQ(GetApp().GetParam(11, 11003), Variant("záloha"));
}

TEST_F(FactsTest, SettingsOfRequestsAreKept)
{
    OpenMainWindow();
    {
        const Steps user({[] {
            auto* const procedure = Shown<CustomEdit>("grpVychozicboPostup");
            if (!procedure) return false;
            kit::picture(procedure->window(), "request_settings");
            procedure->SetEditValue(1);
            Shown<CustomEdit>("grpVychozichkProfese")->SetEditValue(true);
            return Press("btnApply") && Press("btnStorno"); // what was applied stays
        }});
        TfrmPerConfigRPP().Execute();
    }
    EXPECT_EQ(GetApp().GetParam(10, 10003), Variant(1));
    EXPECT_TRUE(ShdGlob().PositionFixesProfession());
}
