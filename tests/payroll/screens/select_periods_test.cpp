// The window in which periods and wage codes are ticked, and the choices kept under names.
#include "core/pump.h"
#include "payroll/registers/report_settings.h"
#include "payroll/screens/select_periods.h"
#include <payroll_test.h>

namespace {

// The shown text fills the month to two digits, so 202604 reads 2026/04. The codes are the same in
// both windows, which leaves the periods as the one difference between them.
void Fill(TfrmVpaVyberPar& dialog, std::initializer_list<int> periods)
{
    for (const int period : periods)
        dialog.AddPeriod(period, QStringLiteral("%1/%2").arg(period / 100).arg(period % 100, 2, 10, QChar('0')));
    for (const int code : {1310, 4000, 4700}) dialog.AddCode(code, QString::number(code), QStringLiteral("%1 název").arg(code));
}

// Joins the texts of the periods with the ids of the codes, so an expected value looks like
// "2026/04 1310,4700".
QString Ticked(TfrmVpaVyberPar& dialog)
{
    return dialog.GetCheckedLists(CheckedKind::Periods).texts + ' ' + dialog.GetCheckedLists(CheckedKind::Codes).ids;
}

// Until the small window is gone, its caller doesn't know what was chosen there.
bool IsChoosing()
{
    // Visibility isn't asked for, so a window that is hidden but not yet destroyed still counts as
    // choosing.
    return std::ranges::any_of(
        QApplication::topLevelWidgets(), [](const QWidget* window) { return window->objectName() == "frmVpaVyberParLoadSave"; });
}

bool IsEnabled(const char* name) { return Shown<QWidget>(name)->isEnabled(); }

}

TEST_F(PayrollTest, ChosenPeriodsAndCodesAreKeptUnderNames)
{
    OpenMainWindow();
    TfrmVpaVyberPar dialog;
    dialog.SettingsKey = "Slozky";
    Fill(dialog, {202604, 202603, 202602});
    // Each step that waits for a window returns false until it can act, and does nothing before
    // that.
    const Steps user({
        [&] {
            if (!IsInDialog()) return false;
            EXPECT_FALSE(IsEnabled("btnOk"));
            Keys({Qt::Key_Space, Qt::Key_Down, Qt::Key_Space});
            EXPECT_FALSE(IsEnabled("btnOk")) << "no code yet";
            // Return goes on from the periods to the codes. Space ticks 1310 and two steps down
            // lead to 4700, past 4000. The OK button needs a tick in both lists.
            Keys({Qt::Key_Return, Qt::Key_Space, Qt::Key_Down, Qt::Key_Down, Qt::Key_Space});
            EXPECT_TRUE(IsEnabled("btnOk"));
            Later(&dialog, [] { Press("btnUlozit"); });
            return true;
        },
        [&] {
            if (!Shown("frmVpaVyberParLoadSave")) return false;
            Type("Q1/[x]_-"); // some of these can't stand in a name
            return true;
        },
        [&] {
            if (IsChoosing()) return false;
            Shown<QWidget>("btnStorno")->setFocus();
            Keys({Qt::Key_Return}); // not the default button
            return true;
        },
    });
    // Leaving by the cancel button undoes neither the ticks nor the choice saved before it. The
    // section is the settings key, a slash and the name without its own slash and brackets.
    EXPECT_FALSE(dialog.Execute());
    EXPECT_EQ(Ticked(dialog), "2026/04,2026/03 1310,4700");
    EXPECT_EQ(GetReportsIni().ReadSections(), QStringList("Slozky/Q1x_-"));
    EXPECT_EQ(GetReportsIni().ReadString("Slozky/Q1x_-", "Obdobi") + GetReportsIni().ReadString("Slozky/Q1x_-", "Kody"),
        "202604,2026031310,4700");

    // A year later some of these periods aren't offered any more, and one of the choices holds codes alone.
    IniFile::Change(GetReportsIni().FileName(), [](IniFile& ini) { ini.WriteString("slozky/Odmeny", "Kody", "4000"); });
    TfrmVpaVyberPar later;
    later.SettingsKey = dialog.SettingsKey;
    Fill(later, {202605, 202604});
    const auto open = [&] {
        if (!Shown("frmVpaVyberPar") || IsChoosing()) return false;
        Later(&later, [] { Press("btnNacist"); });
        return true;
    };
    const auto load = [this](const char* name) {
        // The returned step runs after load has returned, so it copies the name; a reference to
        // the parameter would dangle. The same holds for sees.
        return [=, this] {
            if (!Shown("frmVpaVyberParLoadSave")) return false;
            Type(name, Qt::Key_Tab);
            Keys({Qt::Key_Return});
            return true;
        };
    };
    const auto sees = [&](const char* ticked) {
        return [=, &later] {
            if (IsChoosing()) return false;
            EXPECT_EQ(Ticked(later), ticked);
            return true;
        };
    };
    // Part of a name in any case finds the choice. Q1x_- holds 202604 and 202603, but this window
    // offers just the first, so one period is ticked. The second choice has no periods, so the
    // ticked one stays while the codes are replaced by 4000.
    const Steps reader(
        {open, load("q1"), sees("2026/04 1310,4700"), open, load("odm"), sees("2026/04 4000"), [] { return Press("btnStorno"); }});
    EXPECT_FALSE(later.Execute());
    EXPECT_EQ(Ticked(later), "2026/04 4000");
}
