// The windows that the payroll's screens share, and the payroll run from the menu.
#include "controls/button.h"
#include "controls/grid.h"
#include "core/fw_data_set.h"
#include "core/pump.h"
#include "forms/input_dialogs.h"
#include "forms/lookups.h"
#include "forms/mdi_form.h"
#include "payroll/screens/mass_update.h"
#include "payroll/screens/net_income.h"
#include "payroll/screens/payroll_run.h"
#include "payroll/screens/progress_window.h"
#include "payroll/screens/select_people.h"
#include "shell/message_dialog.h"
#include <QElapsedTimer>
#include <QLabel>
#include <QTimer>
#include <QWindow>
#include <payroll_test.h>

namespace {

bool PressIn(QWidget* window, const char* button)
{
    auto* found = window ? window->findChild<QAbstractButton*>(button) : nullptr;
    if (found) found->click();
    return found;
}

}

TEST_F(PayrollTest, AMonthRunsFromTheMenu)
{
    OpenMainWindow();
    EXPECT_TRUE(main->windowTitle().contains("Ukázková strojírna s.r.o. (květen 2026)")) << main->windowTitle().toStdString();
    {
        const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "No"); }});
        main->RunAction("actVypocetDoplatkuMzdy");
    }
    EXPECT_EQ(Rows("SELECT obdStav,obdAkce FROM cisObdobi WHERE obdAktualni=1"), QStringList("0|"));

    const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); }, SaidOK});
    main->RunAction("actVypocetDoplatkuMzdy");
    EXPECT_EQ(Rows("SELECT obdStav,obdAkce,obdVypocetUsgName,obdVypocetErr FROM cisObdobi WHERE obdAktualni=1"),
        QStringList("1||Administrátor|False"));
    EXPECT_GT(Value("SELECT COUNT(*) FROM vpaVyplPaska WHERE vpa_obdId=202605").ToInt(), 500);
    EXPECT_FALSE(Shown("frmPrubeh"));

    const QString net = "SELECT SUM(PrijCist) FROM (" + NetIncomeSQL(1002, 202605, 1).section(" ORDER BY", 0, 0) + ") T";
    const qint64 taxed = Value(net).ToInt();
    GetDB().Run("UPDATE vkdMzdList SET vkdPrijNezd=ISNULL(vkdPrijNezd,0)+500 WHERE vkd_kdoId=1002 AND vkd_obdId=202605");
    EXPECT_EQ(Value(net).ToInt(), taxed + 500) << "what isn't taxed is income, too";

    // What he got in each of the last three months
    const Steps reader({[] { return Press("btnVypocet"); },
        [] {
            auto* window = Shown<QDialog>("frmCistyPrijem");
            EXPECT_EQ(window->findChild<TfwGrid*>("grdSeznam")->ActiveView()->DataController.RecordCount(), 3);
            window->reject();
            return true;
        }});
    ShowNetIncome(1002, "Průměrný čistý příjem");
}

TEST_F(PayrollTest, AMonthIsCheckedFromTheMenu)
{
    OpenMainWindow();
    const auto check = [&](const char* comment) {
        const Steps user({[=] {
            const auto* said = Shown<QLabel>("lblComment");
            return said && said->text() == comment && SaidOK();
        }});
        main->RunAction("actKontrolaMesDat");
    };
    check("Kontrola proběhla bez podstaných závad ..");
    EXPECT_EQ(Rows("SELECT obdKontrolaUsgName,obdVypocetOd FROM cisObdobi WHERE obdAktualni=1"), QStringList("Administrátor|"));
    GetDB().Run("UPDATE kdaPracPom SET kdaHs_hsId=NULL WHERE kdaId=1002");
    check("Při kontrole zjištěny závady, viz sestava \"pam650\". Opravte");

    int shown = 0;
    ShowRunProtocol = [&](int obdId) { shown = obdId; };
    {
        const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); }, [] { return Answer("Zobrazit protokol?", "Yes"); },
            [] {
                const auto* said = Shown<QLabel>("lblComment");
                return said && said->text().startsWith("Nálezy s \"Ano\" ve sloupci \"Hrubá závada\" protokolu: ") && SaidOK();
            }});
        main->RunAction("actVypocetDoplatkuMzdy");
    }
    EXPECT_EQ(shown, 202605);

    EXPECT_EQ(KontrolaMesicnichDat({1003}), payroll::RunOutcome::Done); // without a window
    EXPECT_GT(Value("SELECT COUNT(*) FROM infProtokol WHERE zpr_kdaId=1002 AND zprPriznak='**'").ToInt(), 0);

    // What doesn't forbid the closing has to be read, too.
    GetDB().Run(
        "UPDATE kdaPracPom SET kdaHs_hsId=(SELECT MIN(hsId) FROM cisStred) WHERE kdaId=1002; DELETE FROM mzdParams WHERE par_tpId=40");
    shown = 0;
    {
        const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); },
            [] { return Answer("Nálezy s \"Ano\" ve sloupci \"Hrubá závada\" protokolu: ", "Yes"); }, SaidOK});
        main->RunAction("actVypocetDoplatkuMzdy");
    }
    ShowRunProtocol = {};
    EXPECT_EQ(shown, 202605);
}

TEST_F(PayrollTest, AMonthIsClosedFromTheMenuByWhoIsAlone)
{
    OpenMainWindow();
    {
        const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); }, SaidOK});
        main->RunAction("actVypocetDoplatkuMzdy");
    }
    GetDB().Run("DELETE FROM infProtokol"); // nobody has sent May's advance
    ASSERT_TRUE(kit::shown(main.get()));
    main->RunAction("actPracPomery");
    Work();
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("1002");
    const auto current = [] { return Value("SELECT obdId FROM cisObdobi WHERE obdAktualni=1").ToInt(); };
    {
        const Steps user({[] { return Answer("Přejete si uložit změny?", "Cancel"); }}); // back to what he has typed
        main->RunAction("actUzaverkaMesObdobi");
    }
    const auto sessions = OpenEmbeddedDatabase(folder.filePath("Korvat.db"), {.sessions = true});
    const auto somebodyCame = [&] {
        sessions->Execute("INSERT INTO _AppSessions (aseID,aseUser,aseHostInfo,aseStartTime,aseLastActivityTime) VALUES "
                          "('2','Jana','UCTARNA',GETDATE(),GETDATE())");
    };
    somebodyCame();
    {
        const Steps user({[] { return Answer("Přejete si uložit změny?", "No"); },
            [] {
                const auto* others = Shown<CustomEdit>("memoWU");
                return others && others->Text() == "UCTARNA=Jana" && Press("btnKonec");
            }});
        main->RunAction("actUzaverkaMesObdobi");
    }
    EXPECT_EQ(current(), 202605);
    const auto theyLeft = [&] { sessions->Execute("DELETE FROM _AppSessions WHERE aseID='2'"); };
    theyLeft();
    {
        const Steps user({[&] {
                              if (!Answer("Opravdu chcete provést uzávěrku období  5 / 2026", "Yes")) return false;
                              somebodyCame(); // while the question was open
                              return true;
                          },
            [] { return Answer("UCTARNA=Jana", "OK"); }});
        main->RunAction("actUzaverkaMesObdobi");
    }
    EXPECT_EQ(current(), 202605);

    GetDB().Run("UPDATE mdkodZVP SET mdkodPlatnostDo='2026-05-31' WHERE mdkodId=1110");
    main->RunAction("actMdkod");
    auto* const codes = dynamic_cast<TfwMDIForm*>(GetForms()->FindOpenForm("frmMdkod"));
    ASSERT_TRUE(codes && codes->LocateField("mdkodId", 1110) && codes->GetFieldValue("Plati").ToBool());
    const Steps user({[&] {
                          if (!Shown("memoWU")) return false;
                          theyLeft();
                          Shown("frmWorkingUsers")->findChild<QTimer*>()->setInterval(1); // instead of 5 s
                          return true;
                      },
        [] { return Answer("Opravdu chcete provést uzávěrku období  5 / 2026", "Yes"); }, SaidOK});
    main->RunAction("actUzaverkaMesObdobi");
    EXPECT_EQ(current(), 202606);
    EXPECT_TRUE(main->windowTitle().contains("červen 2026")) << main->windowTitle().toStdString();
    EXPECT_EQ(ShdGlob().CurrentPeriod().obdId, 202606);
    EXPECT_TRUE(codes->LocateField("mdkodId", 1110) && !codes->GetFieldValue("Plati").ToBool()); // open screens show the new month
    EXPECT_EQ(codes->findChild<TfwGrid*>("grdMdkod")->ActiveView()->GetColumnByFieldName("Plati")->DisplayCaption(), "pro 202606");
    EXPECT_EQ(Rows("SELECT obdStav,obdUzavMesUsgName FROM cisObdobi WHERE obdId=202605"), QStringList("2|Administrátor"));

    SeeOnlyCentre("300"); // others still work on theirs
    EXPECT_EQ(kit::answer("OK", [&] { main->RunAction("actUzaverkaMesObdobi"); }), QString::fromUtf8(kNeedsEverybody));
}

TEST_F(PayrollTest, ALongRunStopsOnlyWhenItsUserSaysYes)
{
    TfrmPrubeh window("Výpočet mezd");
    window.show();
    QAbstractButton& button = *window.findChild<QAbstractButton*>("btnKonec");
    window.close(); // nothing may interrupt the preparation
    EXPECT_TRUE(window.isVisible());
    EXPECT_FALSE(window.findChild<TMessageForm*>());

    window.AllowInterruption(true);
    window.SetProgress(0, 10, "Čekejte");
    button.click();
    EXPECT_FALSE(window.Interrupted()); // the work goes on while he thinks
    EXPECT_TRUE(PressIn(window.findChild<TMessageForm*>(), "No"));
    EXPECT_FALSE(window.Interrupted());
    window.close();
    EXPECT_TRUE(window.isVisible());
    EXPECT_TRUE(PressIn(window.findChild<TMessageForm*>(), "Yes"));
    EXPECT_TRUE(window.Interrupted());

    button.click(); // the work ends before he answers
    const Steps user({SaidOK});
    window.WaitForOK();
    EXPECT_FALSE(window.isVisible());
}

// Its window has nothing to press, and is gone before anybody is told something.
TEST_F(PayrollTest, WaitingCorrectionsRunWhenTheProgramStarts)
{
    GetDB().Run("INSERT INTO mzdParams (par_tpId,parValText,parValBool) VALUES (1000,'Oprava_Dovol',1),(1000,'Test',1)");
    GetDB().Run("UPDATE cisObdobi SET obdStav=1 WHERE obdAktualni=1");
    OpenMainWindow();
    EXPECT_EQ(observer.messages, QStringList("TEST"));
    EXPECT_EQ(Value("SELECT COUNT(*) FROM mzdParams WHERE par_tpId=1000 AND parValBool IS NULL AND parValFkId=202605").ToInt(), 2);
    EXPECT_EQ(ShdGlob().CurrentPeriod().state, 0);
    EXPECT_FALSE(Shown("frmPrubeh"));
}

// Clicks come in the middle of the run, between two persons.
TEST_F(PayrollTest, WhoeverInterruptsARunIsHeard)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    for (const char* const answer : {"Yes", "No", "×"}) {
        TfrmPrubeh window("Výpočet mezd", main.get());
        window.show();
        window.AllowInterruption(true);
        window.SetProgress(0, 10, "Čekejte");
        const auto question = [&] { return window.findChild<TMessageForm*>(); };
        std::vector<std::function<void()>> clicks = {[&] { main->windowHandle()->close(); }, [&] { window.windowHandle()->close(); },
            [&] { !qstrcmp(answer, "×") ? void(question()->windowHandle()->close()) : void(PressIn(question(), answer)); }};
        QTimer user;
        ServeInPump(&user);
        size_t done = 0;
        user.callOnTimeout([&] {
            if (done < clicks.size()) clicks[done++]();
        });
        user.start();
        bool interrupted = false;
        for (QElapsedTimer since; !interrupted && (done < clicks.size() || question()); interrupted = window.Interrupted()) {
            if (!since.isValid()) since.start();
            ASSERT_LT(since.elapsed(), 5000) << answer;
        }
        EXPECT_EQ(interrupted, !qstrcmp(answer, "Yes")) << answer;
        EXPECT_TRUE(window.isVisible() && main->isVisible()) << answer;
    }
}

TEST_F(PayrollTest, RowsAreChosenFromAList)
{
    TfwDataSet people("SELECT kdoId,kdoOsCis,kdoInternalName,CASE kdoId WHEN 1002 THEN 255 END AS FontColor FROM kdOsoba WHERE kdoId<1004 "
                      "ORDER BY kdoId",
        {.keyField = "kdoId", .editable = false});
    people.HideKeyField = false;
    people.Refresh();
    TfrmShdSelectGrid dialog;
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    dialog.Columns = {{"kdoId", "", true}, {"kdoNic", "Nic"}, {"kdoOsCis", "Číslo"}, {"kdoInternalName", "Jméno"}};
    dialog.SetColumns(true);
    ASSERT_EQ(dialog.View().ItemCount(), 3); // the list has no kdoNic
    EXPECT_EQ(dialog.View().Items(1).DisplayCaption(), "Číslo");
    EXPECT_TRUE(dialog.View().Items(0).Hidden());
    EXPECT_EQ(dialog.View().ContentStyleOf(1, nullptr)->TextColor, QColor(Qt::red));

    const Steps user({[&] {
        if (!dialog.isVisible()) return false;
        EXPECT_EQ(dialog.SelectedKeys("kdoId"), "1001"); // "Ok" at once takes the first
        dialog.View().DataController.SelectAll();
        return Press("btnOk");
    }});
    EXPECT_TRUE(dialog.Execute());
    EXPECT_EQ(dialog.SelectedKeys("kdoId"), "1001,1002,1003");

    people.SetSQL("SELECT kdoId,kdoOsCis FROM kdOsoba WHERE kdoId<0");
    people.Refresh();
    dialog.show();
    EXPECT_FALSE(dialog.findChild<QAbstractButton*>("btnOk")->isEnabled());
    EXPECT_FALSE(dialog.findChild<QAbstractButton*>("btnNext")->isEnabled());
}

// Typing finds a number or a name; marked rows stay marked while one searches on.
TEST_F(PayrollTest, PeopleAreMarkedByKeys)
{
    OpenMainWindow();
    TfwDataSet people("SELECT 'P' AS Kod,kdaId AS Id,kdaCisPrac AS Cislo,kdoInternalName,DruhPPV,'x' AS Status,hsCislo,hsNazev,kdaZakazka "
                      "FROM acvPracPomIdent INNER JOIN kdOsoba ON kdoId=kda_kdoId ORDER BY kdoInternalName",
        {.keyField = "Id", .editable = false});
    people.HideKeyField = false;
    people.Refresh();
    TfrmHromVybOsob dialog;
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    const Steps user({[&] {
        QWidget* const list = dialog.View().Site();
        if (!list->hasFocus()) return false;
        QStringList shown;
        for (const TfwGridColumn* column : dialog.View().VisibleItems()) shown.append(column->DisplayCaption());
        EXPECT_EQ(shown, QStringList({"číslo", "jméno", "Druh PPV", "Číslo", "Název"}));
        for (const char* who : {"1016", "Švestk"}) {
            kit::type(list, who);
            kit::key(list, Qt::Key_Space, Qt::ControlModifier);
        }
        kit::key(list, Qt::Key_Return);
        return true;
    }});
    EXPECT_TRUE(dialog.Execute());
    EXPECT_EQ(dialog.CollectSelected(), QStringList({"1016", "1059"}));
    dialog.KeyFieldName = "kdaId";
    EXPECT_EQ(kit::answer("OK", [&] { dialog.CollectSelected(); }), "Field \"kdaId\" nenalezen v gridu!");
}

TEST_F(PayrollTest, OneValueForManyRows)
{
    OpenMainWindow();
    GetDB().Run("DELETE FROM mdaMesData");
    GetDB().Run("INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mdaPenRuc) SELECT kdaId,4000,kdaId FROM kdaPracPom WHERE kdaId<1006");
    TfwDataSet rows("SELECT * FROM mdaMesData ORDER BY mdaPenRuc", {.table = "mdaMesData", .keyField = "mdaId"});
    rows.AddLookup("HsCisloLook", "mda_hsId", "hsCislo", ShdGlob().Lists().Get("costCentres").GetDataSet());
    rows.BeforePostHook = [&](DataSet& row) {
        rows.GetDataSet().Refusal = "Nejvýše 500 Kč";
        return row.Value("mda_kdaId").ToInt() != 1003 || row.Value("mdaPenRuc").ToInt() <= 500;
    };
    rows.Refresh();
    rows.GetDataSet().SetIndexFieldNames("mdaPenRuc"); // posted rows change their places
    DataSource source;
    source.SetDataSet(&rows.GetDataSet());
    TfwGrid grid;
    TfwGridView& view = grid.AddView("TfwGridDBTableView");
    view.DataController.SetDataSource(&source);
    view.OptionsSelection.MultiSelect = true;
    TfwGridColumn& amount = view.CreateColumn("mdaPenRuc");
    amount.SetPropertiesClass("TfwCurrencyEditProperties");
    TfwGridColumn& centre = view.CreateColumn("HsCisloLook");
    centre.SetPropertiesClass("TfwLookupComboBoxProperties");
    const auto stored = [] { return Rows("SELECT mdaPenRuc,mda_hsId FROM mdaMesData ORDER BY mda_kdaId").join(' '); };

    view.Controller.GoToFirst();
    {
        const Steps user({[] { return TypeInto("ActControl", "7"); }, [] { return Press("btnOk"); }});
        EXPECT_TRUE(ShowMassUpdate(amount));
    }
    EXPECT_EQ(stored(), "7| 1002| 1003| 1004| 1005|");

    view.DataController.SelectAll();
    {
        const Steps user({[] { return TypeInto("ActControl", "9000"); }, [] { return Press("btnOk"); },
            [] { return Answer("Nejvýše 500 Kč", "OK"); }, [] { return Press("btnStorno"); }});
        EXPECT_FALSE(ShowMassUpdate(amount));
    }
    EXPECT_EQ(stored(), "9000| 9000| 1003| 1004| 1005|") << "the refused one and those behind it stay";

    rows.BeforePostHook = {};
    const int stores = int(Value("SELECT hsId FROM cisStred WHERE hsCislo='400'").ToInt());
    {
        const Steps user({[] { return TypeInto("ActControl", "400"); },
            [] { return kit::key(QApplication::activePopupWidget(), Qt::Key_Return), Press("btnOk"); }});
        EXPECT_TRUE(ShowMassUpdate(centre));
    }
    EXPECT_EQ(stored(), QString("9000|%1 9000|%1 1003|%1 1004|%1 1005|%1").arg(stores)) << "the key, not the text";
}

TEST_F(PayrollTest, SmallDialogsAskForOneValue)
{
    Variant status = 1;
    QString chosen;
    const auto choose = [&](const char* button) {
        const Steps user({[=] { return Press(button); }});
        return InputSelectDlg(
            "Zvolit stav osoby", "Stav", "SELECT ppsId,ppsName FROM pPersonStatus ORDER BY ppsId", "ppsId", "ppsName", status, &chosen);
    };
    EXPECT_FALSE(choose("CloseButton"));
    EXPECT_TRUE(choose("OkButton"));
    EXPECT_EQ(status.ToText() + chosen, "1zaměstnanec");
    status = {};
    EXPECT_FALSE(choose("OkButton")); // nothing chosen

    QString text = "  ";
    {
        const Steps user({[] {
                              const auto* ok = Shown<QAbstractButton>("OkButton");
                              EXPECT_FALSE(ok && ok->isEnabled()); // blanks are no name
                              return ok != nullptr;
                          },
            [] { return TypeInto("edValue", "Číselník"); }, [] { return Press("OkButton"); }});
        EXPECT_TRUE(InputTextDlg("Nový číselník", "Název", text, kRequired));
        EXPECT_EQ(text, "Číselník");
    }
    const auto emptyEditor = [] {
        QWidget* const edit = Shown("edValue") ? QApplication::focusWidget() : nullptr;
        if (!edit) return false;
        kit::key(edit, Qt::Key_A, Qt::ControlModifier);
        kit::key(edit, Qt::Key_Delete);
        return true;
    };
    int number = 7;
    for (const auto& [typed, given] : {std::pair("42", 42), {"", 0}}) {
        const Steps user({emptyEditor, [typed = typed] { return TypeInto("edValue", typed); }, [] { return Press("OkButton"); }});
        EXPECT_TRUE(InputIntDlg("Počet", "Zadejte počet", number));
        EXPECT_EQ(number, given);
    }
    Variant day = QDate(2026, 5, 1);
    const auto empty = [&](unsigned flags) {
        const Steps user({emptyEditor, [&] {
                              const bool required = flags & kRequired;
                              EXPECT_EQ(Shown<QAbstractButton>("OkButton")->isEnabled(), !required);
                              return Press(required ? "CloseButton" : "OkButton");
                          }});
        return InputDateDlg("Datum", "Zadejte datum odeslání", day, {}, flags);
    };
    EXPECT_FALSE(empty(kRequired));
    EXPECT_EQ(day, QDate(2026, 5, 1));
    EXPECT_TRUE(empty(0));
    EXPECT_TRUE(day.IsNull());
    {
        const Steps user({[] { return TypeInto("edValue", "abc"); },
            [] {
                if (Shown("CloseButton")) kit::clickByHand(Shown("CloseButton"));
                return true;
            }});
        EXPECT_FALSE(InputDateDlg("Datum", "Zadejte datum odeslání", day)) << "whoever gives up needs no right date first";
    }

    int index = -1;
    {
        const Steps user({[] { return Press("OkButton"); }});
        EXPECT_FALSE(InputListIndexDlg("Banka", "Vyberte účet", {"mzdový", "mzdový"}, index));
    }
    index = 1;
    const Steps user({[] { return Press("OkButton"); }});
    EXPECT_TRUE(InputListIndexDlg("Banka", "Vyberte účet", {"mzdový", "mzdový"}, index));
    EXPECT_EQ(index, 1);
}

// Whoever has an old value keeps seeing it; nobody can choose it any more.
TEST_F(PayrollTest, OpenListsOfferOnlyWhatHoldsToday)
{
    GetDB().Run("UPDATE cisCisel SET cisPouzit=0 WHERE cisId=14002");
    const DataSet& kinds = ShdGlob().Lists().Get("cis140").GetDataSet();
    const int all = kinds.RecordCount();
    QWidget form;
    FormBuilder builder([](const QString& name) { return ShdGlob().Lists().Source(name); });
    auto* edit = dynamic_cast<CustomEdit*>(builder.Build(
        Lookup("kdaPPVDruh_cisId", "Druh", "cis140", "cisId", "cisPopis").Free().With(OnlyValidRows([] { return "cisNumKod<10"; })),
        &form));
    edit->SetEditValue(14002);
    EXPECT_EQ(edit->Text(), "vedlejší pracovní poměr");
    form.show();
    edit->SetDroppedDown(true);
    EXPECT_EQ(kinds.RecordCount(), all - 3); // without 2, and 10 and 90
    edit->SetDroppedDown(false);
    EXPECT_EQ(kinds.RecordCount(), all);
    EXPECT_EQ(edit->Text(), "vedlejší pracovní poměr");

    const struct {
        const char *list, *key, *shown;
    } others[] = {{"workActivities", "eitID", "eitCode"}, {"items3309", "eitID", "eitCode"}, {"workPlaces", "pwpId", "pwpCode"},
        {"costCentres", "hsId", "hsCislo"}, {"orgStructure", "posId", "posCode"}, {"identityDocuments", "pieID", "Doklad"}};
    for (const auto& [list, key, shown] : others) {
        auto* const other =
            dynamic_cast<CustomEdit*>(builder.Build(Lookup("other", {}, list, key, shown).Free().With(OnlyValidRows()), &form));
        other->show();
        EXPECT_NO_THROW(other->OwnProperties().OnInitPopup(*other)) << list;
        EXPECT_TRUE(ShdGlob().Lists().Get(list).GetDataSet().Active()) << list;
    }
}
