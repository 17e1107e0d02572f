// Filters of the persons' list, kept by a clerk and by the administrator.
#include "controls/check_box.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/password.h"
#include "forms/filter_editor.h"
#include "forms/viewer.h"
#include <payroll_test.h>
#include <shell_test.h>

// Drives the filter editor and the filter box of the persons' list through their dialogs and
// checks the stored condition, the shown filter name and the record count. The fixture gives the
// clerk a known password; a test then logs him in or goes on as the user the fixture starts with.
// Dialogs open in the middle of the action that calls them, so their answers are queued in a Steps
// object beforehand, and a step returns false when the dialog it expects is not in front. Expected
// counts come from SQL run directly on kdOsoba.
struct FiltersTest : PayrollTest {
    static constexpr char kClerk[] = "ucetni";
    FiltersTest()
    {
        // The stored password is computed with the user's own usgID as an input, so the id is read
        // from his row first. The plain text has to stay the same as in LogIn.
        GetDB().Run("UPDATE _UsersGroups SET usgPass=@pass,usgPassChanged=GETDATE() WHERE usgLoginName='ucetni'",
            {{"pass",
                StoredPassword::Of(Value("SELECT usgID FROM _UsersGroups WHERE usgLoginName='ucetni'").ToText(), "heslo123", false).pass}});
    }
    static void LogIn(const QString& name)
    {
        // A failed ASSERT leaves only this function; the calling test runs on with the former
        // user.
        ASSERT_EQ(GetAppSys().LoginUser({.userName = name, .password = name == kClerk ? "heslo123" : kPassword}), LoginResult::OK);
    }
    TfwViewer* OpenPersons()
    {
        GetForms()->OpenForm("frmOsobaViewer");
        Work();
        // Null when the active form is no viewer or there is none, which is how a test sees that
        // the list did not open.
        return dynamic_cast<TfwViewer*>(GetActiveMDIForm());
    }
    bool InEditor() const // and no dialog over it
    {
        return QApplication::activeModalWidget() == Shown("frmFilterAgend") && Target();
    }
    // Rows count from 1 here and from 0 in CellRect, so row 1 asks for index 0. The column must be
    // the object name of an existing item, as nothing else ends the search.
    static void Click(int row, const QString& column)
    {
        TfwGridView& view = *Shown<TfwGrid>("grdFilter")->ActiveView();
        int item = 0;
        while (view.Items(item).objectName() != column) ++item;
        const QRect cell = view.Site()->CellRect(row - 1, &view.Items(item));
        kit::click(view.Site()->viewport(), cell.center().x(), cell.center().y());
        Work();
    }
    static bool PressText(const QString& text) // in the dialog in front
    {
        // A modal dialog must be open, so callers check for its grid first. The mark of the
        // shortcut key is dropped before comparing: "&Cancel" matches "Cancel".
        for (auto* const button : QApplication::activeModalWidget()->findChildren<QAbstractButton*>())
            if (button->text().remove('&') == text) return button->click(), true;
        return false;
    }
    static QString ShownFilter(const QWidget& form) { return form.findChild<TfwImageComboBox*>("cboFormFilter")->Text(); }
};

TEST_F(FiltersTest, AClerkIsAskedByHisOwnDefault)
{
    LogIn(kClerk);
    OpenMainWindow();
    TfwViewer* list = OpenPersons();
    ASSERT_TRUE(list);
    // Counted before any filter exists, as the measure for the cancelled and the applied one.
    const int all = list->GetRecordCount();
    {
        const Steps user({[] { return Press("spbAdd"); },
            [&] {
                if (!Shown("grdNames")) return false;
                Type("Podle jména");
                return Press("btnOk");
            },
            [&] {
                if (!InEditor()) return false;
                Type("jm"); // the column, from its list
                Type("li"); // LIKE
                Click(1, "colAsk");
                return Press("btnSave") && Press("btnClose");
            }});
        EXPECT_TRUE(RunAction(*list, "actFormFilter"));
    }
    // An asked value is stored as a placeholder with its row number, so the question in row 1
    // becomes #Row1#.
    EXPECT_EQ(Value("SELECT fltFilter FROM _Filters").ToText().trimmed(), "InterParse.kdoInternalName LIKE #Row1#");

    const auto choose = [&](const QString& mask, const char* button) {
        const Steps user({[=, this] {
            if (!Shown("grdParamsMain")) return false;
            if (!mask.isEmpty()) Type(mask);
            return PressText(button);
        }});
        Keys({Qt::Key_F}, Qt::ControlModifier | Qt::ShiftModifier);
        Keys({Qt::Key_Down, Qt::Key_Return});
        // Waits for every modal window to go, so an unexpected message after the parameters fails
        // here.
        EXPECT_TRUE(kit::becomes([] { return !Shown("grdParamsMain") && !QApplication::activeModalWidget(); }));
        Work();
    };
    choose({}, "Cancel");
    EXPECT_EQ(ShownFilter(*list), "");
    EXPECT_EQ(list->GetRecordCount(), all);
    choose("n*", "OK");
    EXPECT_EQ(ShownFilter(*list), "Podle jména");
    const int fitting = int(Value("SELECT COUNT(*) FROM kdOsoba WHERE kdoInternalName LIKE 'N%'").ToInt());
    EXPECT_EQ(list->GetRecordCount(), fitting);
    // A filter that lets through nobody or everybody would prove nothing, so the count must lie
    // strictly between.
    EXPECT_TRUE(fitting > 0 && fitting < all);

    {
        // The default flag is changed in the name dialog, but the editor is closed without saving;
        // the Yes to its question stores it. The filter then asks for its value once more.
        const Steps user({[&] { return InEditor() && Press("spbEdit"); },
            [] {
                if (!Shown("chbDefault")) return false;
                Shown<TfwCheckBox>("chbDefault")->SetEditValue(true);
                return Press("btnOk");
            },
            [&] { return InEditor() && Press("btnClose"); }, [] { return Answer("Přejete si uložit změny?", "Yes"); },
            [] { return Shown("grdParamsMain") && PressText("OK"); }}); // it is applied again
        EXPECT_TRUE(RunAction(*list, "actFormFilter"));
    }
    EXPECT_TRUE(list->CloseForm());
    Work();
    // Cancel must come first: its round leaves list null, and the OK round leaves the open viewer
    // that the check below the loop reads.
    for (const char* button : {"Cancel", "OK"}) { // who doesn't answer doesn't open it
        const Steps user({[=] { return Shown("grdParamsMain") && PressText(button); }});
        list = OpenPersons();
        EXPECT_EQ(list != nullptr, QString("OK") == button);
    }
    EXPECT_EQ(ShownFilter(*list), "Podle jména");
}

TEST_F(FiltersTest, APublicDefaultIsTriedBeforeOthersGetIt)
{
    OpenMainWindow();
    TfwViewer* const list = OpenPersons();
    const auto fill = [&](int row, const char* column, const QString& text) {
        Click(row, column);
        Type(text);
    };
    {
        const Steps user({[] { return Press("spbAdd"); },
            [&] {
                if (!Shown("grdNames")) return false;
                Type("Vybraní");
                for (const char* box : {"chbPublic", "chbDefault"}) Shown<TfwCheckBox>(box)->SetEditValue(true);
                return Press("btnOk");
            },
            [&] {
                if (!InEditor()) return false;
                // This bracket stays open until row 2 gets its closing one in the last step, so
                // the first save has an error to report.
                fill(1, "colOpen", "(");
                fill(1, "colColumn", "jm");
                fill(1, "colOperator", "li");
                fill(1, "colValue", "N*");
                fill(1, "colNext", "o");
                Press("btnNewRow");
                fill(2, "colColumn", "jm");
                fill(2, "colOperator", "li");
                fill(2, "colValue", "?o*");
                fill(2, "colNext", "a");
                Press("btnNewRow");
                fill(3, "colColumn", "na");
                fill(3, "colOperator", "<");
                Click(3, "colAsk");
                return Press("btnSave");
            },
            [] { return Answer("Ve filtru je následující chyba: ", "OK"); },
            [&] {
                if (!InEditor()) return false;
                // The refused save must write nothing and leave the button enabled, so that the
                // same editor can be corrected and saved.
                EXPECT_EQ(Value("SELECT COUNT(*) FROM _Filters"), 0);
                EXPECT_TRUE(Shown("btnSave")->isEnabled());
                fill(2, "colClose", ")");
                return Press("btnSave") && Press("btnClose");
            }});
        EXPECT_TRUE(RunAction(*list, "actFormFilter"));
    }
    // The typed masks are translated: N* becomes 'N%' and ?o* becomes '_o%'. The o and a in
    // colNext become OR and AND, and only row 3, which is asked, keeps a placeholder.
    EXPECT_EQ(Value("SELECT fltFilter FROM _Filters").ToText().simplified(),
        "(InterParse.kdoInternalName LIKE 'N%' OR InterParse.kdoInternalName LIKE '_o%') AND InterParse.kdoDatNar < #Row3#");
    list->CloseForm();
    Work();
    LogIn(kClerk);
    const Steps user({[&] {
        if (!Shown("grdParamsMain")) return false;
        Type("1.1.1980");
        return PressText("OK");
    }});
    // The brackets matter, as AND binds tighter than OR: without them the birth date would limit
    // only the second name mask.
    const int fitting = int(Value("SELECT COUNT(*) FROM kdOsoba WHERE (kdoInternalName LIKE 'N%' OR kdoInternalName LIKE '_o%') AND"
                                  " kdoDatNar<'1980-01-01'")
                                .ToInt());
    TfwViewer* const other = OpenPersons();
    ASSERT_TRUE(other);
    EXPECT_EQ(ShownFilter(*other), "Vybraní");
    EXPECT_EQ(other->GetRecordCount(), fitting);
    EXPECT_GT(fitting, 0);
}

TEST_F(FiltersTest, WhatFailsOrIsRefusedLeavesTheListAsItWas)
{
    // The id also serves as the filter's text, so the tests can choose and recognise it by one
    // word. The data set is looked up by name; an unknown name would insert no row into _Filters.
    const auto store = [](const char* id, const char* dataSet, const char* condition, bool isDefault) {
        GetDB().Run(
            "INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,fltDefault,flt_otgID,fltFilter) SELECT @id,dstID,1,1,@default,"
            "'3EDCC491435B4394B1F217E408E85519',@condition FROM _DataSets WHERE dstName=@data INSERT INTO _FilterExt (fleID) VALUES "
            "(@id) INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (16,1029,@id,@id)",
            {{"id", id}, {"data", dataSet}, {"condition", condition}, {"default", isDefault}});
    };
    store("Broken", "dstfrmOsobaViewerOsoby", "InterParse.gone=1", true);
    store("Named", "dstfrmOsobaViewerOsoby", "InterParse.kdoInternalName LIKE #Row1#", false);
    // The name holds an apostrophe and a word between # signs, like a placeholder. The typed
    // o'n*#DATE# must still be taken as plain text and find this one person.
    GetDB().Run("INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow,flcColumn,flcOperator,flcValueType,flcAsk) VALUES "
                "('N1','Named',1,'kdoInternalName','LIKE',0,1) UPDATE kdOsoba SET kdoInternalName='O''Neill #DATE#' WHERE kdoId=1002");
    store("Making", "dstSeznamHS", "InterParse.hsCislo='200'", false);
    LogIn(kClerk);
    OpenMainWindow();
    const auto choose = [](const TfwMDIForm& form, const char* filter, std::vector<std::function<bool()>> answers) {
        const Steps user(std::move(answers));
        form.findChild<TfwImageComboBox*>("cboFormFilter")->SetEditValue(filter);
        Work();
    };
    const auto isTold = [] { return Answer("Nastala chyba během aplikování filtru", "OK"); };
    TfwViewer* list = nullptr;
    {
        const Steps user({isTold});
        list = OpenPersons();
    }
    ASSERT_TRUE(list);
    EXPECT_EQ(ShownFilter(*list), "");
    EXPECT_GT(list->GetRecordCount(), 1);
    // Moves off the first record; otherwise a list that was reloaded and went back to its start
    // would look the same as one left alone.
    list->NextRecord();
    const Variant person = list->GetFieldValue("kdoId");
    choose(*list, "Broken", {isTold});
    EXPECT_EQ(list->GetFieldValue("kdoId"), person);
    choose(*list, "Named", {[&] {
        if (!Shown("grdParamsMain")) return false;
        Type("o'n*#DATE#");
        return PressText("OK");
    }});
    EXPECT_EQ(list->GetRecordCount(), 1);
    // Fails again with another filter in force: Named and its single record must stay, not the
    // unfiltered list.
    choose(*list, "Broken", {isTold});
    EXPECT_EQ(ShownFilter(*list), "Named");
    EXPECT_EQ(list->GetRecordCount(), 1);

    GetForms()->OpenForm("frmSeznamHS");
    Work();
    TfwMDIForm& centres = *GetActiveMDIForm();
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("12a");
    // Choosing a filter first offers to save the new record. Yes leads to a refusal, since 12a is
    // not all digits, so the filter is not applied and the unsaved value stays in the data set.
    choose(centres, "Making", {[] { return Answer("", "Yes"); }, [] { return Answer("lze použít pouze číslice", "OK"); }});
    EXPECT_EQ(ShownFilter(centres), "");
    EXPECT_EQ(centres.GetDataSet()->Value("hsCislo"), Variant("12a"));
}
