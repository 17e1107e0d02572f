// A clerk turns the month into accounting entries, gives some wages an account of their own, and hands the entries over.
#include "../calculated_month.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "exports/export.h"
#include "exports/screens/package.h"
#include "forms/mdi_form.h"
#include "payroll/monthly/package.h"
#include "shell/main_form.h"
#include <QFile>
#include <payroll_test.h>

// Drives the accounting screen by keys and clicks, then checks the outcome in the database and in
// the written files. The constructor calculates the month and opens the screen, but no entries are
// built until a test presses the button for it. Tests that need special posting rules write them
// by SQL first or type them into the grids; Enter types a row and leaves the saving to SaveRow.
// What was posted is read back from vucUcto, so a check doesn't depend on what a grid happens to
// show.
struct AccountingTest : PayrollTest {
    AccountingTest()
        : PayrollTest({MonthlyPart(), ExportsPart()})
    {
        CalculateMonth();
        OpenMainWindow();
        EXPECT_TRUE(kit::shown(main.get()));
        main->RunAction("actUcto");
        Work();
    }
    // A test installs a dialog that refers to its own local variables; putting an empty one in its
    // place keeps it from being called after they are gone.
    ~AccountingTest() override { SetExportDialog({}); }

    // The result of Shown is used unchecked here, so the page with the grid has to be open: for a
    // hidden grid Shown gives null.
    static TfwGridView& View(const char* grid) { return *Shown<TfwGrid>(grid)->ActiveView(); }
    static DataSet& RowsOf(const char* grid) { return *View(grid).DataController.GetDataSet(); }
    // Types a new row into the grid, cell by cell.
    void Enter(const char* grid, const QStringList& cells) const
    {
        // Ctrl+N goes to whatever has the focus, so the grid gets it first and Work lets the
        // change settle. Type ends with Enter, which leads on to the next cell.
        Shown<TfwGrid>(grid)->setFocus();
        Work();
        Keys({Qt::Key_N}, Qt::ControlModifier);
        for (const QString& cell : cells) Type(cell);
        SaveRow(grid);
    }
    void SaveRow(const char* grid) const // the toolbar follows a change after some milliseconds
    {
        // Ctrl+S is pressed again at each try while the row is still being edited, because one
        // pressed too early has no effect. A row that is already saved passes at once.
        EXPECT_TRUE(kit::becomes([&] {
            if (RowsOf(grid).IsEditing()) Keys({Qt::Key_S}, Qt::ControlModifier);
            return !RowsOf(grid).IsEditing();
        })) << grid;
        Work();
    }
    // The condition is pasted into the query as it is. A line reads
    // vpaId|vucPomRad|vucUcet1|vucHS1, and the fixed order lets two readings be compared. Payslip
    // items without an entry drop out through the inner join.
    static QStringList Posted(const char* which)
    {
        return Rows(
            QStringLiteral("SELECT vpaId,vucPomRad,vucUcet1,vucHS1 FROM vpaVyplPaska INNER JOIN vucUcto ON vucId=vpa_vucId WHERE %1 "
                           "ORDER BY vpaId")
                .arg(which));
    }
};

TEST_F(AccountingTest, BonusesOfOneCentreGetAnAccountOfTheirOwn)
{
    EXPECT_EQ(kit::answer("OK", [this] { Keys({Qt::Key_Return}); }),
        "Sestavení účtů bylo dokončeno.\r\nChybí poplatky banky: platební příkazy ještě nejsou sestaveny."); // the button has the focus
    Work();
    EXPECT_EQ(RowsOf("grdUctoErr").RecordCount(), 0);
    // The two conditions split the payslip items, so a change outside the bonuses of this centre
    // shows up in the second. An item with code 4000 and a null vpa_hsId would fall into neither,
    // as NOT of an unknown is unknown in SQL.
    const char *const bonuses = "vpa_mdkodId=4000 AND vpa_hsId=6", *const others = "NOT (vpa_mdkodId=4000 AND vpa_hsId=6)";
    const QStringList before = Posted(others);

    // Rules are entered from the bottom up: the account, the list of centres, the condition that
    // uses the list, and last the pair of accounts with its code. Later rows name the earlier
    // ones, so these have to be saved before.
    ClickPage("Definice naúčtování mzdových položek");
    ClickPage("Účtová osnova");
    Enter("grdUctovaOsnova", {"521500", "Odměny"});
    EXPECT_TRUE(RowsOf("grdUctovaOsnova").Value("ucaKlHS").ToBool()); // costs are told apart by centres
    ClickPage("Podmínky naúčtování");
    ClickPage("Podle středisek");
    Enter("grdPodmDef", {"Jen 500"});
    {
        // The steps stand ready before the click that opens the dialog. Returning false means "not
        // yet", and the step is tried again. End goes to the last centre, which is 500, and Space
        // ticks it.
        Steps centres({[this] {
            if (!IsInDialog()) return false;
            Keys({Qt::Key_End, Qt::Key_Space});
            return Press("btnOk");
        }});
        // Items counts from zero, so this is the fourth column; a click in the middle of its cell
        // opens the choice of centres.
        const QPoint cell = View("grdPodmDef").Site()->CellRect(0, &View("grdPodmDef").Items(3)).center();
        kit::click(View("grdPodmDef").Site()->viewport(), cell.x(), cell.y());
    }
    EXPECT_EQ(RowsOf("grdPodmDef").Value("ucpdSeznam").ToText(), "500");
    SaveRow("grdPodmDef");
    Enter("grdPodminky", {"Středisko 500", "Jen 500"});

    ClickPage("Naúčtování položek");
    // The position 15 typed here comes back as vucPomRad, by which the bonuses are recognised
    // below.
    Enter("grdUctySeznam", {"15", "Odměny 500", "521500", "331000"});
    {
        Steps codes({[this] {
            if (!IsInDialog()) return false;
            Type("4000"); // and Enter
            return true;
        }});
        // A new row in this grid begins with a dialog for the wage code. Once it is chosen, the
        // next typed text lands in the cell for the condition.
        Shown<TfwGrid>("grdKodyNauct")->setFocus();
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    EXPECT_EQ(RowsOf("grdKodyNauct").RecordCount(), 1);
    Type("Středisko 500");
    SaveRow("grdKodyNauct");
    ClickPage("Přehled naúčtování");

    ClickPage("Sestavení a export účetních dokladů");
    // Entries exist from the first run, so the program asks before it builds them again. The
    // answers are given in this order.
    Steps done({[] { return Answer("Účetní doklady jsou již sestaveny. Sestavit znovu?", "Yes"); },
        [] { return Answer("Sestavení účtů bylo dokončeno.", "OK"); }});
    Press("btnSestav");
    Work();
    EXPECT_EQ(Posted(others), before);
    // With no bonuses at all this loop would check nothing; the amount below proves that some were
    // posted to the new account.
    for (const QString& line : Posted(bonuses)) EXPECT_TRUE(line.endsWith("|15|521500|500")) << line.toStdString();
    EXPECT_EQ(Value("SELECT vucPen FROM vucUcto WHERE vucUcet1='521500'").ToDouble(), 21500);
}

TEST_F(AccountingTest, EntriesLeaveForOtherPrograms)
{
    kit::answer("OK", [this] { Keys({Qt::Key_Return}); });
    const QString file = folder.filePath("účty.txt");
    // Places count from zero and are in bytes: in AV20 the debit account takes bytes 24 to 30. The
    // unit says how many parts of a crown the amount is written in, 100 for ORSOFT.
    const struct {
        const char* format;
        int debit, credit, width, amount, amountWidth; // places in a line
        double unit;
    } formats[] = {{"AV20", 24, 46, 7, 98, 15, 1}, {"ZZSOFT", 45, 56, 6, 62, 13, 1}, {"ORSOFT", 32, 55, 8, 78, 15, 100}};
    // Amounts are compared as whole hundredths, and the order by vucId is the one in which the
    // lines are expected in the file.
    const QStringList entries = Rows("SELECT vucUcet1,vucUcet2,ROUND(vucPen*100,0) FROM vucUcto ORDER BY vucId");
    for (const auto& format : formats) {
        // No dialog opens: this function stores the batch itself and returns its number. It is set
        // anew for each format, as it refers to the loop's variable.
        SetExportDialog([&](const ExportRequest& request) {
            ExportBatch batch;
            batch.format.id = int(Value(QStringLiteral("SELECT eifId FROM eiFormats WHERE eifFormat='%1'").arg(format.format)).ToInt());
            batch.period = request.period;
            batch.fileName = file;
            batch.values = {{"eipHodnS1", "MZ"}, {"eipHodnI1", 1}};
            return ExportChoice{.batchId = AddBatch(batch)};
        });
        {
            const Steps answers({[] { return Answer("Provést export před uzávěrkou období ?", "Yes"); },
                [] { return Answer("Export úspěšně dokončen", "OK"); }});
            Press("btnExport");
        }
        QFile written(file);
        ASSERT_TRUE(written.open(QFile::ReadOnly)) << format.format;
        QStringList lines;
        // Without the last CR LF the split gives no empty line at the end. The CR that stays on
        // the other lines falls to trimmed. Cutting comes before decoding, so that places remain
        // bytes.
        for (const QByteArray& line : written.readAll().chopped(2).split('\n')) {
            const auto cut = [&](int at, int width) { return QString::fromLatin1(line.mid(at, width)).trimmed(); };
            // Both ways of writing meet in hundredths: 21500.00 with unit 1 gives 21500 * 100 / 1
            // = 2150000, and 2150000 with unit 100 gives 2150000 * 100 / 100, the same.
            lines.append(QStringList{cut(format.debit, format.width), cut(format.credit, format.width),
                QString::number(std::llround(cut(format.amount, format.amountWidth).toDouble() * 100 / format.unit))}
                             .join('|'));
        }
        EXPECT_EQ(lines, entries) << format.format;
    }
    GetDB().Run("INSERT INTO vucUcto (vuc_obdId,vucErr_Id) VALUES (202605,1)"); // the list doesn't show it: a filter, or another clerk
    // The warning has to come from the table, not from the rows in the grid. "No" ends the export
    // here.
    const Steps warned({[] { return Answer("Nebyly zaúčtovány všechny položky. Exportovat ?", "No"); }});
    Press("btnExport");
}

TEST_F(AccountingTest, KeysLeadThroughAllPages)
{
    // Each page has one of these five grids, and Shown gives null for those on the other pages.
    // Six steps over five pages also prove that the round closes.
    const auto walk = [this](Qt::Key key, Qt::KeyboardModifiers modifiers) {
        QStringList shown;
        for (int step = 0; step < 6; ++step) {
            Keys({key}, modifiers);
            Work();
            for (const char* const grid : {"grdUcto", "grdUctovaOsnova", "grdUctySeznam", "grdPodminky", "grdPrehled"})
                if (Shown<TfwGrid>(grid)) shown.append(grid);
        }
        return shown;
    };
    EXPECT_EQ(walk(Qt::Key_Tab, Qt::ControlModifier),
        QStringList({"grdUctySeznam", "grdPodminky", "grdPrehled", "grdUcto", "grdUctovaOsnova", "grdUctySeznam"}));
    // This walk starts where the first one ended, on the page with grdUctySeznam, so the two can't
    // be swapped.
    EXPECT_EQ(walk(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier),
        QStringList({"grdUctovaOsnova", "grdUcto", "grdPrehled", "grdPodminky", "grdUctySeznam", "grdUctovaOsnova"}));
}

TEST_F(AccountingTest, WhatPostingRulesNeedIsKept)
{
    // This builds a chain: code 4000 uses the condition 'Jen dělníci', which uses the definition
    // 'Dělníci'. MAX finds the row that was just inserted.
    GetDB().Run("INSERT INTO ucPodmDef (ucpdPodmTyp,ucpdNazev) VALUES (2,'Dělníci') INSERT INTO ucPodminky (ucpNazev,ucpKateg_ucpdId) "
                "SELECT 'Jen dělníci',MAX(ucpdId) FROM ucPodmDef UPDATE ucKodyNauct SET uck_ucpId=(SELECT MAX(ucpId) FROM ucPodminky) "
                "WHERE uck_mdkodId=4000");
    ClickPage("Definice naúčtování mzdových položek");
    // Returns the text of the message that the deletion brings up, so the caller can compare the
    // reason for the refusal.
    const auto remove = [this](const char* grid) {
        Shown<TfwGrid>(grid)->setFocus();
        Work();
        return kit::answer("OK", [this] { Keys({Qt::Key_Delete}, Qt::ControlModifier); });
    };
    const QString isUsed = "Záznam nelze odstranit, pravděpodobně na něj existuje odkaz.";
    ClickPage("Účtová osnova");
    EXPECT_EQ(remove("grdUctovaOsnova"), isUsed);
    ClickPage("Podmínky naúčtování");
    EXPECT_EQ(remove("grdPodminky"), isUsed);
    EXPECT_EQ(remove("grdPodmDef"), isUsed);

    // What nobody needs goes, and a number stands for one account.
    ClickPage("Účtová osnova");
    Enter("grdUctovaOsnova", {"333000", "Ostatní"});
    // The counterpart of 521500 in the first test: for 333000 the split by centres stays off.
    EXPECT_FALSE(RowsOf("grdUctovaOsnova").Value("ucaKlHS").ToBool());
    // Here "Ano" is the answer, as an account without references brings a question and not a
    // refusal.
    kit::answer("Ano", [this] { Keys({Qt::Key_Delete}, Qt::ControlModifier); });
    EXPECT_EQ(Value("SELECT COUNT(*) FROM ucaSeznam WHERE ucaUcet='333000'").ToInt(), 0);
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("521000");
    bool isRefused = false;
    const Steps clerk({[&] { return isRefused = Answer("Zadané číslo účtu již existuje v seznamu", "OK"); }});
    // The comma presses Ctrl+S and then gives isRefused, which the step above sets once the
    // message has been answered. The keys are repeated for the same reason as in SaveRow.
    EXPECT_TRUE(kit::becomes([&] { return Keys({Qt::Key_S}, Qt::ControlModifier), isRefused; }));
    Keys({Qt::Key_Escape, Qt::Key_Escape, Qt::Key_Escape});
}

TEST_F(AccountingTest, CodesAndFormulasBelongToTheirRow)
{
    // Pair 80 becomes type X, for which grdVypNauct appears, and loses its wage codes.
    GetDB().Run("UPDATE ucUctySeznam SET ucuTyp='X' WHERE ucuPomRad=80 DELETE FROM ucKodyNauct WHERE uck_ucuId=(SELECT ucuId FROM "
                "ucUctySeznam WHERE ucuPomRad=80)");
    ClickPage("Definice naúčtování mzdových položek");
    DataSet& pairs = RowsOf("grdUctySeznam");
    const auto codesOf = [](int position) {
        return Rows(QStringLiteral("SELECT uck_mdkodId FROM ucKodyNauct INNER JOIN ucUctySeznam ON ucuId=uck_ucuId WHERE ucuPomRad=%1 "
                                   "ORDER BY uck_mdkodId")
                        .arg(position));
    };
    // Imitates the context menu. The form first gets the notice that a menu is about to open, and
    // only then are the entry's visibility and state read. A hidden or disabled entry gives false
    // and isn't run.
    const auto popup = [](const char* entry) {
        GetActiveMDIForm()->ActionNotify("can_BeforePopup", {});
        const IfwAction* const action = GetMainFormIntf()->Actions().GetAction(entry, true);
        if (!action || !action->GetVisible() || !action->GetEnabled()) return false;
        GetActiveMDIForm()->ActionNotify(entry, {});
        Work();
        return true;
    };
    EXPECT_FALSE(popup("actCopyItems")); // only for wage codes
    pairs.Locate("ucuPomRad", {50});
    Shown<TfwGrid>("grdKodyNauct")->setFocus();
    Work();
    // Nothing has been copied yet, so there is nothing to insert.
    EXPECT_FALSE(popup("actInsertItems"));
    View("grdKodyNauct").DataController.SelectAll();
    EXPECT_TRUE(popup("actCopyItems"));
    // Joined without sorting, while codesOf sorts: the comparison holds because the codes of pair
    // 50 come before those of pair 60 and none is in both.
    const QStringList both = (codesOf(50) + codesOf(60));
    pairs.Locate("ucuPomRad", {60});
    EXPECT_TRUE(popup("actInsertItems"));
    EXPECT_TRUE(popup("actInsertItems")); // those that it has are skipped
    EXPECT_EQ(codesOf(60), both);

    pairs.Locate("ucuPomRad", {80});
    Work();
    ASSERT_TRUE(Shown("grdVypNauct"));
    const auto pick = [this](std::initializer_list<int> keys) {
        const Steps rows({[&] {
            if (!IsInDialog()) return false;
            Keys(keys);
            return Press("btnOk");
        }});
        Shown<TfwGrid>("grdVypNauct")->setFocus();
        Keys({Qt::Key_N}, Qt::ControlModifier);
    };
    // Ticks the first two pairs, at positions 10 and 15, and each gets a formula row. The
    // percentage goes to the first only; the second stays empty.
    pick({Qt::Key_Space, Qt::Key_Down, Qt::Key_Space});
    Type("-12,5");
    SaveRow("grdVypNauct");
    EXPECT_EQ(Rows("SELECT ucuPomRad,ucvProcento FROM ucVypNauct INNER JOIN ucUctySeznam ON ucuId=ucvTypX_ucuId"),
        QStringList({"10|-12,5", "15|"}));

    // A row takes along what belongs to it, also its place in formulas.
    Shown<TfwGrid>("grdUctySeznam")->setFocus();
    Work();
    View("grdUctySeznam").DataController.SelectAll();
    const Steps user({[] { return Answer("Přejete si odstranit označené záznamy (17)?", "Yes"); }});
    Keys({Qt::Key_Delete}, Qt::ControlModifier);
    // The formula of pair 80 points at pairs 10 and 15, so deleting the pairs has to clear the
    // formulas and codes too.
    for (const char* const table : {"ucUctySeznam", "ucKodyNauct", "ucVypNauct"})
        EXPECT_EQ(Value(QStringLiteral("SELECT COUNT(*) FROM %1").arg(table)).ToInt(), 0) << table;
}
