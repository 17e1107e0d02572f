// Professions, cost centres and who sees the people of which, the register of numbers.
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/app.h"
#include "payroll/registers/cost_centres.h"
#include "payroll/registers/profession_rules.h"
#include "payroll/screens/cost_centres.h"
#include "payroll/screens/number_register.h"
#include "payroll/screens/professions.h"
#include <list_below.h>

namespace {

// Opens a form by name and looks it up among the open ones. The result is null when no such form
// is open or it is of another type, so the tests assert it before use.
template <typename Form> Form* Open(const char* name)
{
    GetForms()->OpenForm(name);
    // Whatever opening has put in the event queue runs here, before the form is looked up.
    QCoreApplication::processEvents();
    return dynamic_cast<Form*>(GetForms()->FindOpenForm(name));
}

}

// One centre is typed in, stored, found in the shared list and deleted again. A second one, which
// other records point to, must refuse deletion.
TEST_F(PayrollTest, CostCentresAreKeptWithTheirEntity)
{
    OpenMainWindow();
    auto* const form = Open<TfrmSeznamHS>("frmSeznamHS");
    ASSERT_TRUE(form);
    // The message appears while SaveRecord is still running, so the save is run inside
    // kit::answer, which presses OK and hands back the text to compare.
    const auto refusal = [&] { return kit::answer("OK", [&] { form->SaveRecord(); }); };
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("12a");
    Type("Nástrojárna");
    EXPECT_TRUE(refusal().contains("V položce 'Číslo' lze použít pouze číslice !"));
    // Typed straight after the refusal, without choosing a field: the focus has to be back in the
    // number, where 0012 replaces 12a, while the name typed before stays.
    Type("0012");
    Open<TfrmSeznamHS>("frmSeznamHS"); // chosen in the menu again: what is being typed stays
    form->SaveRecord();
    // The CASE turns whoever inserted the record into 1, so the expected row doesn't depend on the
    // user's name.
    const QString stored = "SELECT hsCislo,hsCisStred,hsNazev,eitCode,eitName,eit_entID,YEAR(eitTo),CASE WHEN eitWhoInserted>'' THEN 1 END "
                           "FROM cisStred INNER JOIN EntityItem ON eitID=hsEntityID WHERE hsCisStred=12";
    // The number is kept twice, as the text 0012 with its zeros and as the number 12. The entity
    // gets the same code and name and is valid until the year 2100.
    EXPECT_EQ(Rows(stored), QStringList("0012|12|Nástrojárna|0012|Nástrojárna|3352|2100|1"));
    // The shared list must know the new centre right after the save, without being reopened by
    // hand.
    EXPECT_EQ(ShdGlob().Lists().Get("costCentres").GetDataSet().LookupValue("hsCislo", {"0012"}, "hsNazev"), Variant("Nástrojárna"));

    EXPECT_FALSE(IsCostCentreUsed(*form->GetDataSet()));
    {
        // The answer is queued before DeleteRecord, because the question is asked inside that
        // call.
        const Steps user({[] { return Answer("Skutečně si přejete smazat", "Yes"); }});
        form->DeleteRecord();
    }
    // Deleting the centre has to take its entity along, or a row with the code 0012 would be left
    // behind.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM EntityItem WHERE eitCode='0012'"), 0);
    // LocateKey wants the entity's id, not the number people see, so 200 is translated first.
    form->LocateKey(Value("SELECT hsEntityID FROM cisStred WHERE hsCislo='200'"));
    EXPECT_EQ(form->GetFieldValue("hsCislo"), Variant("200"));
    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("existuje odkaz"));
}

// First a user who may do so binds the clerk to one centre, then the clerk logs in, and each
// screen has to show just the people the database gives for that centre.
TEST_F(PayrollTest, WhoIsBoundToACentreSeesOnlyItsPeople)
{
    const QString clerk = Value("SELECT usgID FROM _UsersGroups WHERE usgLoginName='ucetni'").ToText(),
                  stored = "SELECT paramCode,paramValText,paramGroup FROM _Params WHERE paramValFkKod='" + clerk + '\'';
    const QString sales = Value("SELECT hsId FROM cisStred WHERE hsCislo='500'").ToText();
    OpenMainWindow();
    auto* form = Open<TfrmSeznamHS>("frmSeznamHS");
    ASSERT_TRUE(form);
    EXPECT_TRUE(form->ToolBar().GetAction("actSeznamHSPrava").GetVisible());
    const auto tick = [&](int row) { // in the list of centres, as a clerk with keys does
        // The step runs after tick has returned, so the row is captured by value. It reports false
        // when the list of centres isn't shown.
        return [row] {
            auto* const centres = Shown<TfwCheckComboBox>("ccbVyberHS");
            if (!centres) return false;
            centres->Input()->setFocus();
            centres->SetDroppedDown(true);
            // Each Down moves one row on, then Space flips the tick and Return confirms. The popup
            // is asked for anew at each key instead of being kept in a variable.
            for (int i = 0; i < row; ++i) kit::key(QApplication::activePopupWidget(), Qt::Key_Down);
            kit::key(QApplication::activePopupWidget(), Qt::Key_Space);
            kit::key(QApplication::activePopupWidget(), Qt::Key_Return);
            centres->window()->close();
            return true;
        };
    };
    const auto define = [&](int row) {
        const Steps user({tick(row)});
        form->ActionNotify("actSeznamHSPrava", {});
    };
    // Space flips the tick, so the same call three times stores the restriction, takes it away and
    // stores it again. The clerk has to be bound when he logs in below.
    define(4);
    EXPECT_EQ(Rows(stored), QStringList("1010|" + sales + "|10"));
    define(4);
    EXPECT_EQ(Rows(stored), QStringList());
    define(4);

    // The clerk logs in
    form->CloseForm();
    // The form's closing is finished before the main window goes. The pointer in form is not to be
    // used from here until it is assigned again.
    QCoreApplication::processEvents();
    main.reset();
    // The observer and the payroll package are set up again before the login, and the main window
    // is opened after it, so that it is built for the clerk.
    SetObserver(&observer);
    RegisterPayrollPackage({});
    ASSERT_EQ(GetAppSys().LoginUser({.userName = "ucetni", .password = kPassword}), LoginResult::OK);
    OpenMainWindow();
    EXPECT_EQ(ShdGlob().VisibleCostCentres(), sales);
    const QStringList employments = Rows("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaHs_hsId=" + sales + " ORDER BY kdaCisPrac");
    // Without this, two empty lists would be equal and the comparison below would prove nothing.
    ASSERT_GT(employments.size(), 3);
    auto* const numbers = Open<TfrmEvidKDCisla>("frmEvidKDCisla");
    ASSERT_TRUE(numbers);
    QStringList shown = TextsOf(ViewOf(*numbers, "grdEvidKDCisla"), "kdaCisPrac");
    shown.removeAll(QString()); // an applicant without any employment is everybody's
    shown.sort();
    EXPECT_EQ(shown, employments);
    GetForms()->OpenContainer("frmPracPomerContainer", {}, {});
    QCoreApplication::processEvents();
    EXPECT_EQ(GetActiveMDIForm()->GetRecordCount(), employments.size());
    GetForms()->OpenContainer("frmOsobaContainer", {}, {});
    QCoreApplication::processEvents();
    // Counted by person, not by employment: somebody with one job in this centre and another
    // elsewhere counts once, and so does somebody without any job.
    EXPECT_EQ(GetActiveMDIForm()->GetRecordCount(),
        Value("SELECT COUNT(*) FROM kdOsoba WHERE NOT EXISTS (SELECT * FROM kdaPracPom WHERE kda_kdoId=kdoId) OR kdoId IN (SELECT "
              "kda_kdoId FROM kdaPracPom WHERE kdaHs_hsId="
            + sales + ")")
            .ToInt());
    EXPECT_EQ(ShdGlob().Lists().Get("persons").GetDataSet().RecordCount(), GetActiveMDIForm()->GetRecordCount()); // offered to choose from
    // Kept now, because the address book opened next changes which form is active.
    const int people = GetActiveMDIForm()->GetRecordCount();
    ASSERT_TRUE(main->RunAction("actAdresar"));
    // The main window is brought up again so that the focus and the typed text reach the filter by
    // type of subject.
    ASSERT_TRUE(kit::shown(main.get()));
    Shown<CustomEdit>("cboTypSubj")->Input()->setFocus();
    Type("Osoba");
    EXPECT_EQ(dynamic_cast<TfwFormContainer*>(GetFormsSys().GetOpenForms().back())->GetMasterForm()->GetRecordCount(), people);

    // One of them goes to another centre while his number is being changed: it isn't written any more.
    DataSet& rows = *numbers->GetDataSet();
    rows.Edit();
    rows.SetValue("kdoOsCis", 9001);
    // Changed directly in the database while the form still holds the person in its open edit. The
    // save therefore has to check again who may be seen, not rely on what was loaded.
    GetDB().Run("UPDATE kdaPracPom SET kdaHs_hsId=(SELECT hsId FROM cisStred WHERE hsCislo='100') WHERE kda_kdoId=@id",
        {{"id", rows.Value("kdoId")}});
    EXPECT_TRUE(kit::answer("OK", [&] { numbers->SaveRecord(); }).contains("Osoba nebyla nalezena."));
    rows.Cancel();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba WHERE kdoOsCis=9001"), 0);

    // Nor does he lift his own restriction.
    form = Open<TfrmSeznamHS>("frmSeznamHS");
    ASSERT_TRUE(form);
    // The toolbar is brought up to date for the clerk first. The same action was visible at the
    // start of the test, for the other user.
    form->UpdateToolbar();
    QCoreApplication::processEvents();
    EXPECT_FALSE(form->ToolBar().GetAction("actSeznamHSPrava").GetEnabled());
    EXPECT_FALSE(form->ToolBar().GetAction("actSeznamHSPrava").GetVisible());
}

TEST_F(PayrollTest, NumbersAreChangedWhileNobodyHasThem)
{
    OpenMainWindow();
    auto* const form = Open<TfrmEvidKDCisla>("frmEvidKDCisla");
    ASSERT_TRUE(form);
    DataSet& rows = *form->GetDataSet();
    const Variant person = rows.Value("kdoId"), was = rows.Value("kdoOsCis"), job = rows.Value("kdaCisPrac");
    // The highest number that somebody else has, so it is certainly taken. The person's own number
    // is left out, since keeping it is no conflict.
    const Variant others = Value("SELECT MAX(kdoOsCis) FROM kdOsoba WHERE kdoId<>" + person.ToText());
    // Sets both numbers without saving. After a refused save the next call writes over the refused
    // values, with no Cancel between.
    const auto change = [&](const Variant& number, const Variant& employment) {
        rows.Edit();
        rows.SetValue("kdoOsCis", number);
        rows.SetValue("kdaCisPrac", employment);
    };
    const auto refusal = [&] { return kit::answer("OK", [&] { form->SaveRecord(); }); };
    change(others, 8001);
    EXPECT_TRUE(refusal().contains("Číslo je obsazeno !"));
    change(Variant(), 8001);
    EXPECT_TRUE(refusal().contains("Neplatné číslo"));
    // Both refusals were about the personal number, yet the employment number 8001, free in
    // itself, must not have been written either: the two are saved together or not at all.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdaPracPom WHERE kdaCisPrac=8001"), 0);
    change(8000, job);
    form->SaveRecord();
    QCoreApplication::processEvents();
    // The personal number is also the code of the person's subject, so 8000 is expected twice,
    // next to the unchanged employment number.
    EXPECT_EQ(Rows("SELECT kdoOsCis,subPojKod,kdaCisPrac FROM kdOsoba INNER JOIN cisSubject ON sub_kdoId=kdoId AND sub_tsId=1 INNER JOIN "
                   "kdaPracPom ON kda_kdoId=kdoId WHERE kdoId="
                  + person.ToText()),
        QStringList("8000|8000|" + job.ToText()));
    change(8000, 8002);
    form->SaveRecord();
    QCoreApplication::processEvents();
    EXPECT_EQ(Value("SELECT kdaCisPrac FROM kdaPracPom WHERE kda_kdoId=" + person.ToText()), 8002);
    change(was, job);
    form->SaveRecord();
    QCoreApplication::processEvents();

    // Somebody with two employments stands there twice.
    rows.Locate("kdaCisPrac", {2011});
    change(8011, 2011);
    form->SaveRecord();
    QCoreApplication::processEvents();
    // The personal number belongs to the person, so changing it in the row of employment 2011 has
    // to show in the other row too, while the focus stays on 2011.
    EXPECT_EQ(TextsOf(ViewOf(*form, "grdEvidKDCisla"), "kdoOsCis").count("8011"), 2);
    EXPECT_EQ(rows.Value("kdaCisPrac"), 2011);
    EXPECT_TRUE(form->findChild<CustomEdit*>("memOsobni")->Text().contains("1011"));
}

// Checks the rules for fields and offered ways of paying by themselves, then a profession in its
// form, where changing the way of paying drops what no longer applies.
TEST_F(PayrollTest, AProfessionTakesWhatItsWayOfPayingNeeds)
{
    const struct {
        int code;
        // Names stand in the order in which the loop below asks for them, because the joined texts
        // are compared: 52 takes the first and the last field and gives "saaTarif saaProcPrem".
        const char* fields;
    } ways[] = {{31, "saaTarif saaTarifSm saaTarifPrum"}, {52, "saaTarif saaProcPrem"}, {85, "saaTarif"}, {60, ""}, {kNoWayOfPaying, ""}};
    for (const auto& way : ways) {
        QStringList taken;
        for (const char* field : {"saaTarif", "saaTarifSm", "saaTarifPrum", "saaProcPrem"})
            if (TakesProfessionField(way.code, field)) taken.append(field);
        EXPECT_EQ(taken.join(' '), QString(way.fields)) << way.code;
    }
    const auto offered = [&](int pieceWork, int collective) {
        GetDB().Run("UPDATE mzdParams SET parValBool=CASE par_tpId WHEN 60 THEN @a ELSE @b END WHERE par_tpId IN (60,61)",
            {{"a", pieceWork}, {"b", collective}});
        // Asked for after the parameters are changed, as it depends on them. An empty condition
        // means that everything is offered, and then the AND has to be left out as well.
        const QString condition = OfferedWaysOfPaying();
        return Rows(
            "SELECT MIN(cisNumKod),COUNT(*) FROM cisCisel WHERE cis_tcId=110" + (condition.isEmpty() ? QString() : " AND " + condition))
            .first();
    };
    // The first part is the lowest code offered: 50 with both parameters off, 20 with the second
    // on, 10 with the first on. With both on, the count must match the whole list too.
    EXPECT_EQ(offered(0, 0).section('|', 0, 0), "50");
    EXPECT_EQ(offered(0, 1).section('|', 0, 0), "20");
    EXPECT_EQ(offered(1, 0).section('|', 0, 0), "10");
    EXPECT_EQ(offered(1, 1), Rows("SELECT MIN(cisNumKod),COUNT(*) FROM cisCisel WHERE cis_tcId=110").first());

    OpenMainWindow();
    auto* const form = Open<TfrmProfese>("frmProfese");
    ASSERT_TRUE(form);
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("77");
    Type("Kovář");
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("Položka \"Kategorie\" a \"Způsob výpočtu\" musí být vyplněna!"));
    DataSet& rows = *form->GetDataSet();
    const auto set = [&](std::initializer_list<std::pair<const char*, Variant>> values) {
        // After the refused save the record is still being edited. Later, when the profession is
        // already stored, the edit has to be opened first.
        if (!rows.IsEditing()) rows.Edit();
        for (const auto& [field, value] : values) rows.SetValue(field, value);
    };
    set({{"saaKateg_cisId", 10001}, {"saaZv_cisId", 11032}, {"saaTarif", 200}, {"saaTarifSm", 50}, {"saaProcPrem", 5}});
    form->SaveRecord();
    const QString stored = "SELECT saaProfNazev,saaTarif,saaTarifSm,saaProcPrem FROM saaProfese WHERE saaProfCis=77";
    // The bonus of 5 was set as well, but this way of paying doesn't take it, so the last column
    // is stored empty.
    EXPECT_EQ(Rows(stored), QStringList("Kovář|200|50|"));
    QCoreApplication::processEvents();

    // Its scale of bonuses
    form->SwitchPage(0);
    auto* const scale = form->findChild<TfwGrid*>("grdPremRad");
    ASSERT_TRUE(scale->isEnabled());
    kit::shown(main.get());
    scale->setFocus();
    QCoreApplication::processEvents();
    // The focus decides which grid the form works with. Only when the scale is the main one do the
    // new record and the save below concern its steps.
    ASSERT_EQ(form->GetMainGrid(), scale);
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("100");
    Type("12");
    form->SaveRecord();
    const QString steps = "SELECT sabMzPrem,sabProcPrem FROM sabPremRad INNER JOIN saaProfese ON saaId=sab_saaId WHERE saaProfCis=77";
    EXPECT_EQ(Rows(steps), QStringList("100|12"));
    // Back to the professions, so that the next save is for the profession and not for its scale.
    form->findChild<TfwGrid*>("grdProfese")->setFocus();
    QCoreApplication::processEvents();
    set({{"saaZv_cisId", 11052}});
    form->SaveRecord();
    QCoreApplication::processEvents();
    // With the new way of paying the rate of 200 stays, the 50 is emptied, the steps of the scale
    // are deleted and its grid is switched off.
    EXPECT_EQ(Rows(stored), QStringList("Kovář|200||"));
    EXPECT_EQ(Rows(steps), QStringList());
    EXPECT_FALSE(scale->isEnabled());

    // A profession that some employment uses, so the link must keep it from being deleted.
    form->LocateKey(Value("SELECT MIN(kda_saaId) FROM kdaPracPom"));
    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("existuje odkaz"));
}
