// Code lists, wage codes and minimum wages, as a clerk keeps them.
#include "controls/combo_edit.h"
#include "controls/grid_site.h"
#include "controls/page_control.h"
#include "payroll/registers/code_lists.h"
#include "payroll/registers/references.h"
#include "payroll/screens/code_lists.h"
#include "payroll/screens/minimum_wages.h"
#include "payroll/screens/wage_codes.h"
#include <list_below.h>

namespace {

// Goes through the menu action, not straight to the form. Null when the form didn't open or is of
// another type.
template <typename Form> Form* OpenFromMenu(TfrmKorvatMain& main, const char* action, const char* name)
{
    main.RunAction(action);
    QCoreApplication::processEvents();
    return dynamic_cast<Form*>(GetForms()->FindOpenForm(name));
}

// Tells whether the user may type into this column in the focused record. The answer can differ
// from row to row, so the right record has to be focused first, and the field must have a column
// in the view.
bool IsTyped(TfwGridView& view, const char* field)
{
    return view.UseOf(*view.GetColumnByFieldName(field), view.DataController.FocusedRecord()) == CellUse::Typed;
}

}

// Needs no window: the rule fills a record in memory, and the five rates are compared as one text.
TEST_F(PayrollTest, MinimumWagesFollowTheirRules)
{
    const struct {
        StatutoryWage law;
        double hours;
        // Hourly rates are converted from 40 hours and rounded up to a tenth: 48.1 * 40 / 37.5 =
        // 51.31 gives 51,4. Zero hours mean the monthly wage in whole crowns. In 201201 the other
        // four are 90, 80, 75 and 50 percent of the first, so 48.1 gives 43,3, 38,5, 36,1 and
        // 24,1. In the later periods these are left empty, except that from 201308 the fifth comes
        // from the second pair of amounts.
        const char* rates;
    } cases[] = {
        {{201201, 8000, 48.1, 0, 0}, 40, "48,1|43,3|38,5|36,1|24,1"}, {{201201, 8000, 50.6, 0, 0}, 37.5, "54|48,6|43,2|40,5|27"},
        {{201201, 8001, 48.1, 0, 0}, 0, "8001|7201|6401|6001|4001"}, {{201301, 8000, 48.1, 0, 0}, 37.5, "51,4||||"},
        {{201308, 8500, 50.6, 8000, 48.1}, 37.5, "54||||51,4"}, {{201308, 8500, 50.6, 8000, 48.1}, 0, "8500||||8000"},
        {{202401, 18900, 112.5, 0, 0}, 37.5, "120||||0"}, // exactly: no tenth more
    };
    for (const auto& one : cases) {
        // A new table for each case, so a rate the rule doesn't set stays empty and shows as
        // nothing between two bars, as in "51,4||||".
        MemTable row;
        std::vector<FieldDef> fields;
        for (const char* rate : {"minMzda1", "minMzda2", "minMzda3", "minMzda4", "minMzda5"}) fields.push_back({rate, FieldType::Float});
        row.Define(fields);
        row.Open();
        row.Append();
        SetMinimumWage(row, one.law, one.hours);
        QStringList rates;
        for (const FieldDef& field : fields) rates.append(row.Value(field.name).ToText());
        EXPECT_EQ(rates.join('|'), QString(one.rates)) << one.law.period << ' ' << one.hours;
    }
}

// Goes through one set of weekly hours: refused, added, changed by hand, kept, calculated again,
// and at last looked at in a year that is over.
TEST_F(PayrollTest, MinimumWagesForOtherHoursAreAdded)
{
    OpenMainWindow();
    auto* const form = OpenFromMenu<TfrmMinMzda>(*main, "actMinMzda", "frmMinMzda");
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdMinMzda");
    auto& validity = *form->findChild<TfwComboBox*>("cboPlatnost");
    EXPECT_EQ(validity.Text(), "01.01.2026 - 31.12.2026");
    EXPECT_EQ(TextsOf(view, "Sazba"), QStringList({"Zákon/hod", "Zákon/měs", "38,75/hod", "37,50/hod"}));
    EXPECT_FALSE(IsTyped(view, "minMzda1")); // the law's

    const auto add = [&](const char* hours, const char* again = nullptr) {
        // The steps run later, inside NewRecord, so they hold copies of the pointers. The second
        // question is expected just when these hours exist already, and the caller says how to
        // answer it.
        std::vector<std::function<bool()>> steps{[=] { return TypeInto("edValue", hours) && Press("OkButton"); }};
        if (again) steps.push_back([=] { return Answer("pro zvoleny typ pracovní doby existuje", again); });
        const Steps user(steps);
        form->NewRecord();
    };
    {
        // Neither 1310 nor -1 is accepted, so the question for the hours is still there for the
        // next step. The last step closes it, and no row may have been added.
        const Steps user(
            {[] { return TypeInto("edValue", "1310") && Press("OkButton"); }, [] { return TypeInto("edValue", "-1") && Press("OkButton"); },
                [] { return TypeInto("edValue", "1310") && Press("CloseButton"); }}); // no week has so many
        form->NewRecord();
    }
    EXPECT_EQ(view.DataController.RecordCount(), 4);
    add("30");
    const QString stored = "SELECT minMzda1,minDatumOd FROM parMinMzda WHERE minKodVety='U' AND minTydenPrDoba=30";
    EXPECT_EQ(Rows(stored).size(), 1);
    // The same conversion as in the test above: 179.2 for 30 hours is 134.4 for 40 hours, times 40
    // / 30.
    EXPECT_EQ(form->GetFieldValue("minMzda1").ToDouble(), 179.2);
    EXPECT_TRUE(IsTyped(view, "minMzda1"));
    form->GetDataSet()->Edit();
    // A rate typed by hand, different from the calculated one, shows what each answer does: No
    // leaves the 200, Yes puts 179.2 back.
    form->GetDataSet()->SetValue("minMzda1", 200);
    form->SaveRecord();
    add("30", "No");
    EXPECT_EQ(form->GetFieldValue("minMzda1").ToDouble(), 200);
    add("30", "Yes");
    EXPECT_EQ(form->GetFieldValue("minMzda1").ToDouble(), 179.2);
    // Yes recalculates the row that is there and doesn't add a second one for the same hours.
    EXPECT_EQ(Rows(stored).size(), 1);

    validity.SetEditValue("01.01.2025 - 31.12.2025"); // over: nothing is changed any more
    QCoreApplication::processEvents();
    EXPECT_EQ(view.DataController.RecordCount(), 4);
    // In the current list the rows for other hours stand after the law's. A row of that kind could
    // be changed if its year weren't over, so the checks below are about the year.
    view.Controller.GoToLast();
    form->UpdateToolbar();
    EXPECT_FALSE(IsTyped(view, "minMzda1"));
    EXPECT_FALSE(form->ToolBar().GetNewAction().GetEnabled());
    EXPECT_FALSE(form->ToolBar().GetDeleteAction().GetEnabled());
}

// What may be changed depends on the code's validity, on its own switches and on the tab. The end
// of the test shows what closing the form does to a family of codes.
TEST_F(PayrollTest, WageCodesAreChangedAsFarAsTheyMay)
{
    // Prepared before the form loads its data. The form works with 202605, so codes valid until
    // the end of April are over. Of those, 1110 stays switched on and 1140 is off.
    GetDB().Run("UPDATE mdkodZVP SET mdkodPlatnostDo='2026-04-30' WHERE mdkodId IN (1110,1140); UPDATE mdkodZVP SET mdkodPlati=0 WHERE "
                "mdkodId=1140; UPDATE mdkodZVP SET mdkodZmNazev=0, mdkodVypocetFilter='1,3' WHERE mdkodId=1200");
    OpenMainWindow();
    auto* const form = OpenFromMenu<TfrmMdkod>(*main, "actMdkod", "frmMdkod");
    ASSERT_TRUE(form);
    TfwGridView& view = ViewOf(*form, "grdMdkod");
    DataSet& codes = *form->GetDataSet();
    // Locating the code moves the focus IsTyped depends on. The result is also false when the code
    // isn't among the rows.
    const auto isTyped = [&](int code, const char* field) { return codes.Locate("mdkodId", {code}) && IsTyped(view, field); };
    EXPECT_TRUE(isTyped(1110, "mdkodPlati")); // no longer valid: it can only be switched off
    // Already off and no longer valid, so it can't be switched on again.
    EXPECT_FALSE(isTyped(1140, "mdkodPlati"));
    EXPECT_FALSE(isTyped(1200, "mdkodNazev"));
    EXPECT_TRUE(isTyped(1310, "mdkodNazev"));
    EXPECT_FALSE(isTyped(1310, "mdkodSysDoplMinMzda"));
    // Wage codes can be changed here but not added.
    EXPECT_FALSE(codes.Append());

    codes.Locate("mdkodId", {1200});
    TfwGridColumn& method = *view.GetColumnByFieldName("VypocetLook");
    // The editor opens for the focused cell, so the column has to be chosen first.
    view.Controller.SetFocusedItem(&method);
    ASSERT_TRUE(view.Site()->OpenEditor());
    view.Site()->Editor()->SetDroppedDown(true);
    const auto& offered = dynamic_cast<LookupProperties&>(method.GetProperties());
    // The filter '1,3' set above leaves two methods to choose from while the list is down.
    EXPECT_EQ(offered.ListSource()->GetDataSet()->RecordCount(), 2);
    view.Site()->Editor()->SetDroppedDown(false);
    QCoreApplication::processEvents();
    // All five are back once the list is closed. The column shares this source for its other rows,
    // which would lose their texts if the filter stayed.
    EXPECT_EQ(offered.ListSource()->GetDataSet()->RecordCount(), 5);
    view.Site()->CloseEditor(false);

    // Codes of a family follow their first one when the form is closed
    for (const int code : {1310, 1312}) {
        codes.Locate("mdkodId", {code});
        codes.Edit();
        // 1310 gets false and 1312 gets true, so the family disagrees until the form is closed.
        codes.SetValue("mdkodKl_zakazka", code == 1312);
        form->SaveRecord();
    }
    auto& tabs = *form->findChild<TfwTabControl*>("tbcTyp");
    // Joins the captions of the visible columns, so one comparison checks which columns a tab
    // shows and in what order.
    const auto columns = [&] {
        QStringList captions;
        for (const TfwGridColumn* column : view.VisibleItems()) captions.append(column->DisplayCaption());
        return captions.join('|');
    };
    tabs.SetTabIndex(2);
    EXPECT_EQ(columns(), "Použít|Kód|Název|Sys|Výpočet|%,sazba|Odesílat|od|do|pro 202605");
    EXPECT_FALSE(isTyped(7200, "mdkodKl_odes"));
    EXPECT_TRUE(isTyped(7310, "mdkodKl_odes"));
    tabs.SetTabIndex(6);
    EXPECT_FALSE(isTyped(7310, "mdkodNazev"));
    tabs.SetTabIndex(4);
    EXPECT_EQ(columns(), "Použít|Kód|Název|Sys|Daň|od|do|pro 202605");
    form->CloseForm();
    QCoreApplication::processEvents();
    // The sum is 0 because 1312 took over the false of 1310, the first of the family.
    EXPECT_EQ(Rows("SELECT SUM(mdkodKl_zakazka) FROM mdkodZVP WHERE mdkodId BETWEEN 1310 AND 1319"), QStringList("0"));
}

// Lists and their entries stand in two grids of one form, and the focused grid decides which of
// them a new record, a save or a deletion concerns.
TEST_F(PayrollTest, UsersKeepCodeListsOfTheirOwn)
{
    OpenMainWindow();
    auto* const form = OpenFromMenu<TfrmCisel>(*main, "actCisel", "frmCisel");
    ASSERT_TRUE(form);
    DataSet& types = *ViewOf(*form, "grdTypCis").DataController.GetDataSet();
    TfwGridView& entries = ViewOf(*form, "grdcisCisel");
    // Focuses the grid of lists before moving in it, so that NewRecord and DeleteRecord then work
    // on lists.
    const auto choose = [&](int list) {
        kit::shown(main.get()); // a dialog took the focus
        form->findChild<TfwGrid*>("grdTypCis")->setFocus();
        QCoreApplication::processEvents();
        return types.Locate("tcId", {list});
    };
    const auto work = [&](const char* grid) -> DataSet& {
        kit::shown(main.get());
        form->findChild<TfwGrid*>(grid)->setFocus();
        QCoreApplication::processEvents();
        // Read after the focus has moved and events have run, since the form's data set changes
        // with the grid.
        return *form->GetDataSet();
    };
    const auto refusal = [&] { return kit::answer("OK", [&] { form->SaveRecord(); }); };

    // Lists
    for (const char* name : {"Odborné kurzy", "Druhy dílen"}) {
        choose(1);
        const Steps user({[=] { return TypeInto("edValue", name) && Press("OkButton"); }});
        form->NewRecord();
        EXPECT_EQ(types.Value("tcNazev"), Variant(name));
    }
    // The user's own lists are numbered from 5000 up, in the order they were added.
    EXPECT_EQ(Rows("SELECT tcId,tcDruh FROM sysTypCis WHERE tcId>4999"), QStringList({"5000|2", "5001|2"}));

    // Entries
    DataSet* rows = &work("grdcisCisel");
    // The list added last, 5001, is still the current one, so the entry goes there.
    form->NewRecord();
    rows->SetValue("cisKod", "ZD");
    EXPECT_TRUE(refusal().contains("Položka \"Popis\" musí být vyplněna!"));
    rows->SetValue("cisPopis", "zámečnická");
    form->SaveRecord();
    // Just the code and the description were entered. The rest is filled in by the program: the
    // entry is in use, has access 2 and is valid from 200001 to 210001.
    EXPECT_EQ(
        Rows("SELECT cis_tcId,cisPopis,cisPouzit,cisPristup,cisObdobiOd,cisObdobiDo FROM cisCisel WHERE cisId>=1000000 AND cis_tcId>5000"),
        QStringList("5001|zámečnická|True|2|200001|210001"));
    choose(5001);
    form->UpdateToolbar();
    EXPECT_FALSE(form->ActiveToolBar().GetDeleteAction().GetEnabled());
    // A list with an entry in it stays. The button is disabled, and the function refuses by itself
    // when called directly.
    EXPECT_THROW(DeleteUserList(5001), Error);
    // 5000 has no entries, so it can go after the question is confirmed.
    choose(5000);
    {
        const Steps user({[] { return Answer("Skutečně si přejete smazat", "Yes"); }});
        form->DeleteRecord();
    }
    EXPECT_EQ(Rows("SELECT tcId FROM sysTypCis WHERE tcId>4999"), QStringList("5001"));

    // What came with the program keeps its codes
    choose(kShareOfBaseList);
    rows = &work("grdcisCisel");
    rows->Locate("cisId", {35001});
    EXPECT_TRUE(IsTyped(entries, "cisPouzit"));
    // Of an entry supplied with the program the user can change whether it is used, but not its
    // description.
    EXPECT_FALSE(IsTyped(entries, "cisPopis"));
    rows->Edit();
    rows->SetValue("cisPouzit", false);
    form->SaveRecord();
    form->NewRecord();
    // The share alone is entered. Its code PU, the next number 2 and the description with 4,5% are
    // made from it by the program.
    rows->SetValue("cisNumVal", 4.5);
    form->SaveRecord();
    EXPECT_EQ(Rows("SELECT cisKod,cisNumKod,cisPopis FROM cisCisel WHERE cisId=35001 OR cisNumVal=4.5 ORDER BY cisId"),
        QStringList({"P|1|pevná částka", "PU|2|4,5% z vyměřovacího základu"}));
    choose(140);
    // Some lists take no entries from users: in list 140 Append itself returns false.
    EXPECT_FALSE(work("grdcisCisel").Append());
}

TEST_F(PayrollTest, CodesThatOthersNameStay)
{
    OpenMainWindow();
    auto* const form = OpenFromMenu<TfrmCisel>(*main, "actCisel", "frmCisel");
    ASSERT_TRUE(form);
    DataSet& types = *ViewOf(*form, "grdTypCis").DataController.GetDataSet();
    // Works for lists kept in tables of their own, whose grids are named after the table. It
    // returns the data set of that grid once the focus is there.
    const auto open = [&](int list) -> DataSet& {
        types.Locate("tcId", {list});
        form->findChild<TfwGrid*>(QString("grd") + FindCodeTable(list)->table)->setFocus();
        QCoreApplication::processEvents();
        return *form->GetDataSet();
    };
    const struct {
        int list;
        // A null answer means that the record has to be saved. For list 2 the code has five digits
        // and its first four must already exist as a group: 52991 fails for want of 5299, and
        // 52231 passes under 5223.
        const char *code, *name, *answer;
    } cases[] = {
        {2, "", "Prodavač", "Položka \"Kód\" a \"Název\" musí být vyplněna!"},
        {2, "abcde", "Prodavač", "Mimo povolené zadání!!!"},
        {2, "5223", "Prodavač", "Chybná velikost (5 znaků)"},
        {2, "52991", "Prodavač", "Nenalezena nadřízená podskupina 5299"},
        {2, "72121", "Svářeč", "Duplicitní údaj \"'Kód'\""},
        {2, "52231", "Prodavač", nullptr},
        {1, "0100", "Další banka", "Duplicitní údaj \"'Kód'\""},
        {1, "6210", "Další banka", nullptr},
    };
    for (const auto& one : cases) {
        DataSet& rows = open(one.list);
        form->NewRecord();
        rows.SetValue(FindCodeTable(one.list)->codeField, one.code);
        rows.SetValue(one.list == 1 ? "banNazev" : "kzamNazev", one.name);
        if (one.answer) {
            EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains(QString::fromUtf8(one.answer))) << one.code;
            // The refused record is still being edited. Dropping it lets the next case start from
            // a browsing data set, which is checked below for both outcomes.
            rows.Cancel();
        } else
            form->SaveRecord();
        EXPECT_EQ(rows.State(), DataSetState::Browse) << one.code;
    }
    // The parent is taken from the code itself, 52231 without its last digit.
    EXPECT_EQ(Rows("SELECT kzamUroven,kzamParent FROM cisKzam WHERE kzamKod='52231'"), QStringList("0|5223"));

    open(4); // official names: typed once
    TfwGridView& schoolStaff = ViewOf(*form, "grdcisSkolZam");
    form->NewRecord();
    EXPECT_TRUE(IsTyped(schoolStaff, "ckspNazev"));
    form->GetDataSet()->SetValue("ckspKod", "U1");
    form->SaveRecord();
    // The name could be typed while the record was new, and is locked as soon as it is saved.
    EXPECT_FALSE(IsTyped(schoolStaff, "ckspNazev"));

    DataSet& postcodes = open(11);
    postcodes.Locate("pscKod", {"59998"}); // the employer's
    EXPECT_TRUE(kit::answer("OK", [&] { form->DeleteRecord(); }).contains("existuje odkaz"));
    postcodes.Edit();
    // Changing a code that others refer to would break the link just as deleting it would, so both
    // are refused with the same message.
    postcodes.SetValue("pscKod", "59990");
    EXPECT_TRUE(kit::answer("OK", [&] { form->SaveRecord(); }).contains("existuje odkaz"));
    postcodes.Cancel();
    // The id is taken from a parameter that points to it, so at least one reference is certain.
    EXPECT_EQ(WhyCodeStays("cisId", Value("SELECT MIN(parValFkId) FROM mzdParams WHERE par_tpId=13")), kIsReferenced);
}

// A form opened from a field shows the list that field chooses from, and the entry picked there is
// written back into the field.
TEST_F(PayrollTest, AFieldsCodeListIsCalledToChooseFrom)
{
    // mdkodZuct_cisId ends in d as well, so two registrations now match and the more exact one has
    // to win.
    GetDB().Run("UPDATE _FormCallRegister SET fcrFieldNameEnd='d' WHERE fcrFormName='frmOsobaViewer'"); // fits too, but says less
    OpenMainWindow();
    auto* const codes = OpenFromMenu<TfrmMdkod>(*main, "actMdkod", "frmMdkod");
    ASSERT_TRUE(codes);
    codes->LocateKey(1200);
    GetForms()->CallFormFromControl(*codes, ViewOf(*codes, "grdMdkod").GetColumnByFieldName("ZuctLook"), true);
    QCoreApplication::processEvents();
    auto* const list = dynamic_cast<TfrmCisel*>(GetActiveMDIForm());
    ASSERT_TRUE(list);
    // The call is for one particular list, so the grid for choosing among lists is hidden.
    EXPECT_FALSE(list->findChild<TfwGrid*>("grdTypCis")->isVisible());
    EXPECT_EQ(list->GetFieldValue("cisId"), 29000); // what it holds now
    list->LocateKey(29002);
    // Return has to reach the grid of entries, where it takes the focused one, 29002, back to the
    // wage code.
    list->GetMainGrid()->setFocus();
    Keys({Qt::Key_Return});
    EXPECT_EQ(codes->GetFieldValue("mdkodZuct_cisId"), 29002);
}
