// How long a clerk waits in "Měsíční data" of 10,000 employees and 80,000 rows, and in "Stálé měsíční sazby": until a code is there, until
// everybody has a row, and from one row to the next. Then until everybody's payslips of a month are listed, and from one to the next.
#include "controls/grid.h"
#include "core/key_lists.h"
#include "core/pump.h"
#include "forms/form_container.h"
#include "forms/mdi_form.h"
#include "forms/select_grid.h"
#include "payroll/monthly/package.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/profit_shares.h"
#include "payroll/screens/select_periods.h"
#include "payroll/screens/wage_history.h"
#include "program.h"
#include <QAbstractButton>
#include <QKeyEvent>
#include <QTabWidget>
#include <QTimer>

namespace {

// Fills the tables with 10,000 employees and then works the real screens through actions, buttons
// and key events, while Measure prints the time of each step. The steps share one database and
// depend on their order: rows entered under 4700 move to 1401 and are then deleted, and
// MeasurePayItems lists the payslips of this array before MeasureResults replaces them. A call
// that opens a modal window returns once the window is answered. The function that answers is
// therefore queued by a timer beforehand, and queues itself again until it finds the window.
const char* const kCompany[] = {
    "DELETE FROM mdaMesData; UPDATE kdaPracPom SET kdaArchiv=1",
    "CREATE TABLE #n (n int NOT NULL PRIMARY KEY)",
    "DECLARE @n int SET @n=1 INSERT INTO #n VALUES (100001) WHILE @n<10000 BEGIN INSERT INTO #n SELECT n+@n FROM #n WHERE n+@n<=110000 SET "
    "@n=@n*2 END",
    "INSERT INTO kdOsoba (kdoId,kdoOsCis,kdoInternalName,kdo_ppsId) SELECT n,n,'Osoba '+CONVERT(varchar(10),n),1 FROM #n",
    "SET IDENTITY_INSERT kdaPracPom ON INSERT INTO kdaPracPom (kdaId,kda_kdoId,kdaCisPrac,kdaPrimarniPP,kdaDatVZPV,kdaPPVDruh_cisId,"
    "kdaHs_hsId,kda_saaId) SELECT n,n,n,1,'2025-01-01',14001,(SELECT MIN(hsId) FROM cisStred),(SELECT MIN(saaId) FROM saaProfese) FROM #n "
    "SET IDENTITY_INSERT kdaPracPom OFF",
    "INSERT INTO mdaMesData (mda_kdaId,mda_mdkodId,mda_hsId,mda_saaId,mdaHod,mdaPenRuc) SELECT kdaId,code,kdaHs_hsId,kda_saaId,8,1000 FROM "
    "kdaPracPom CROSS JOIN (VALUES (1200),(1500),(1515),(1550),(1560),(3000),(4000),(5030)) C (code) WHERE kdaArchiv=0",
    "INSERT INTO kdMesSazby (kdm_kdaId,kdm_mdkodId,kdmDatZac,kdmSazbaHod,kdmProcento) SELECT kdaId,code,'2025-01-01',200,10 FROM "
    "kdaPracPom "
    "CROSS JOIN (VALUES (960),(1310),(1401),(1402)) C (code) WHERE kdaArchiv=0",
    "DELETE FROM vpaVyplPaska; DELETE FROM vkdMzdList",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_hsId,vpa_saaId,vpa_mdkodId,vpaHod,vpaPen) SELECT 202604,kdaId,kda_kdoId,"
    "kdaHs_hsId,kda_saaId,code,8,1000 FROM kdaPracPom CROSS JOIN (VALUES (1200),(1315),(3000),(7000),(7100),(7903)) C (code) WHERE "
    "kdaArchiv=0",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkdHodOdprac) SELECT 202604,kdaId,160 FROM kdaPracPom WHERE kdaArchiv=0",
    "DROP TABLE #n",
};

// A month with 20 payslip lines for each
const char* const kResults[] = {
    "DELETE FROM vpaVyplPaska; DELETE FROM vkdMzdList; EXEC zTables_Insert 202604; EXEC zTables_InsertMDx 202604",
    "INSERT INTO vpaVyplPaska (vpa_obdId,vpa_kdaId,vpa_kdoId,vpa_mdkodId,vpaHod,vpaPen) SELECT 202604,kdaId,kda_kdoId,mdkodId,8,1000 FROM "
    "kdaPracPom CROSS JOIN (SELECT TOP 20 mdkodId FROM mdkodZVP WHERE mdkodId>1000 ORDER BY mdkodId) C WHERE kdaArchiv=0",
    "INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId) SELECT 202604,kdaId,kda_kdoId FROM kdaPracPom WHERE kdaArchiv=0",
};

// The action to run and the label printed beside its time. main inserts rows into rdnBenefity and
// mdNemDav just before it opens these.
constexpr std::pair<const char*, const char*> kOtherScreens[] = {
    {"actDovolena", "vacation opens"}, {"actBenefity", "benefits open"}, {"actNemDavkyHrom", "sickness documents open"}};

// sendEvent delivers at once, so the widget has handled the key when this returns, and the event
// can live on the stack.
void Press(QWidget& widget, int key, const QString& text = {})
{
    QKeyEvent press(QEvent::KeyPress, key, Qt::NoModifier, text);
    QCoreApplication::sendEvent(&widget, &press);
}

// Chooses all employees as soon as they are offered.
void ChooseEverybody()
{
    auto* const dialog = dynamic_cast<TfrmShdSelectGrid*>(QApplication::activeModalWidget());
    // A null result means that the window is not up yet or that another one is active, so it looks
    // again in 10 ms. The event loop of the modal window delivers that timer.
    if (!dialog) return QTimer::singleShot(10, ChooseEverybody);
    dialog->View().DataController.SelectAll();
    dialog->accept();
}

// Confirms whichever modal window is active, by its button named "Yes". MeasureAnnualTax queues it
// before the click that asks.
void AnswerYes()
{
    QWidget* const dialog = QApplication::activeModalWidget();
    if (!dialog) return QTimer::singleShot(10, AnswerYes);
    dialog->findChild<QAbstractButton*>("Yes")->click();
}

// Types a 5 into the current cell and goes down, three times from the first record. The form's
// main grid must be a TfwGrid, as the cast to a reference throws otherwise.
void MeasureValues(TfwMDIForm& form)
{
    TfwGridSite& rows = *dynamic_cast<TfwGrid&>(*form.GetMainGrid()).Site();
    rows.setFocus();
    form.FirstRecord();
    for (int i = 0; i < 3; ++i)
        Measure("a value, and the next row", [&] {
            Press(rows, Qt::Key_5, "5");
            // The digit may open an editor that takes the focus, so the receiver of Down is looked
            // up after it. When nothing has the focus, the grid gets the key.
            QWidget* const editor = QApplication::focusWidget();
            Press(editor ? *editor : rows, Qt::Key_Down);
        });
}

// Answers the window that asks for a wage code and a month.
void ChooseRate(int code, const char* mode)
{
    QWidget* const dialog = QApplication::activeModalWidget();
    // Both values are copied, as this call has returned by the time the timer fires. The mode is a
    // string literal in each call, so its pointer stays valid.
    if (!dialog) return QTimer::singleShot(10, [=] { ChooseRate(code, mode); });
    dialog->findChild<CustomEdit*>("cboVyberKod")->SetEditValue(code);
    dialog->findChild<QAbstractButton*>(mode)->click();
    dialog->findChild<QAbstractButton*>("btnOk")->click();
}

// Ticks the periods and a single code, then accepts. The arguments are copied into the retry for
// the same reason as in ChooseRate.
void ChoosePayItems(const QString& periods, int code)
{
    auto* const dialog = dynamic_cast<TfrmVpaVyberPar*>(QApplication::activeModalWidget());
    if (!dialog) return QTimer::singleShot(10, [=] { ChoosePayItems(periods, code); });
    dialog->SetCheckedFromList(CheckedKind::Periods, periods);
    dialog->SetCheckedFromList(CheckedKind::Codes, QString::number(code));
    dialog->accept();
}

// The loop over codes ends with 1310, so MeasureValues types into the rates of that code. The same
// code is then chosen again with the other button, rbtnNoveSaz, before NewRecord asks for
// employees.
void MeasureRates(TfrmKorvatMain& window)
{
    Measure("the screen of rates opens", [&] { window.RunAction("actMesSazby"); });
    TfwMDIForm& form = *GetActiveMDIForm();
    const auto choose = [&](const char* name, int code, const char* mode) {
        // Queued before the click, because the click does not return until the window is closed.
        // The time printed thus includes opening and answering the window, with any waits of 10 ms
        // between tries.
        QTimer::singleShot(0, [=] { ChooseRate(code, mode); });
        Measure(name, [&] { form.findChild<QAbstractButton*>("btnVyberPar")->click(); });
    };
    for (const int code : {1401, 960, 1310}) choose("a code with a rate for each", code, "rbtnAktObd");
    MeasureValues(form);
    choose("a code without new rates", 1310, "rbtnNoveSaz");
    QTimer::singleShot(0, ChooseEverybody);
    Measure("new rates for everybody", [&] { form.NewRecord(); });
}

// What 60,000 payslip lines of a month hold under one code.
void MeasurePayItems(TfrmKorvatMain& window)
{
    Measure("the screen of pay items opens", [&] { window.RunAction("actVpaVyber"); });
    TfwMDIForm& form = *GetActiveMDIForm();
    // Both are among the six codes that kCompany writes for each employment, so either choice
    // finds 10,000 lines.
    for (const int code : {1315, 7903}) {
        QTimer::singleShot(0, [=] { ChoosePayItems("202604", code); });
        Measure("10,000 payslip lines", [&] { form.findChild<QAbstractButton*>("btnVyberPar")->click(); });
    }
}

// Calls the register functions directly and opens the screen after the shares are computed but
// before they are transferred. The distribution is read anew inside each timed call, so reading it
// is part of the time.
void MeasureShares(TfrmKorvatMain& window)
{
    Measure("bases of 10,000 shares", [] { BuildShares(ReadDistribution(), {.from = 202604, .to = 202604, .base = ShareBase::Hours}); });
    Measure("10,000 shares", [] { ComputeShares(ReadDistribution(), 1000000); });
    Measure("their screen opens", [&] { window.RunAction("actPodily"); });
    Measure("their transfer", [] { TransferShares(ReadDistribution()); });
}

// "Měsíční data" below an employment: three strokes and the next one is there.
void MeasureEmployment(TfrmKorvatMain& window)
{
    Measure("the list of employments opens", [&] { window.RunAction("actPracPomery"); });
    TfwMDIForm& master = *GetActiveMDIForm();
    TfwFormContainer& container = *master.Container();
    // Chosen before the page is switched, so that page 1 comes up with this inner form.
    container.ShowInnerForm("frmPracPomerMesData");
    Measure("an employment with its month opens", [&] { master.SwitchPage(1); });
    // Without a focused widget the key goes to the outer form. Just Key_5 carries a text, which an
    // editor needs to insert a character.
    const auto press = [&](int key) {
        QWidget* const target = QApplication::focusWidget() ? QApplication::focusWidget() : &master;
        QKeyEvent event(QEvent::KeyPress, key, Qt::NoModifier, key == Qt::Key_5 ? "5" : "");
        QCoreApplication::sendEvent(target, &event);
    };
    for (int i = 0; i < 4; ++i) {
        Measure("the next employee", [&] {
            master.NextRecord();
            // Handling one event can queue another, hence several passes within the measured time.
            // Measure adds one more before it reads the clock.
            for (int turn = 0; turn < 3; ++turn) QCoreApplication::processEvents(); // its lists follow
        });
        TfwMDIForm* const month = container.findChild<TfwMDIForm*>("frmPracPomerMesData");
        // press sends to the focused widget, so the focus has to be in the inner form before the
        // digit is typed.
        month->FocusContent();
        Measure("a new row", [&] { month->NewRecord(); });
        // The code is set through the data set and just the digit comes from the keyboard. The
        // NewRecord after it has to save this row before it begins another, so its time covers
        // both.
        month->GetDataSet()->SetValue("mda_mdkodId", 4000);
        press(Qt::Key_5);
        Measure("it is saved, the next one begins", [&] { month->NewRecord(); });
    }
}

// Everybody's tax of a year, from 120,000 wage sheets.
void MeasureAnnualTax()
{
    GetDB().Run("INSERT INTO cisRok (rokId,rokUzavreno) VALUES (2025,1)");
    // Each employment gets one sheet for each row of cisMesic, with amounts that vary by its id.
    // For kdaId 100001 the remainder by 300 is 101, so the sheet of 202501 has an income of
    // 30000+10100+1=40101 and a tax of 4500+1515=6015.
    GetDB().Run("INSERT INTO vkdMzdList (vkd_obdId,vkd_kdaId,vkd_kdoId,vkdVztahPPD,vkdDatVZPV,vkdPrijDanTab,vkdDanTab,vkdDanSleva,"
                "vkdDanSnizZakl) SELECT 202500+mesId,kdaId,kda_kdoId,1,'2025-01-01',30000+kdaId%300*100+mesId,4500+kdaId%300*15,-2570,2570 "
                "FROM kdaPracPom CROSS JOIN cisMesic WHERE kdaArchiv=0");
    Measure("the annual tax opens", [] { GetForms()->OpenForm("frmRokVyrDan", {}); });
    TfwMDIForm& form = *GetActiveMDIForm();
    const auto click = [&](const char* button) { form.findChild<QAbstractButton*>(button)->click(); };
    Measure("assembled for everybody", [&] { click("btnSestavitVsem"); });
    // Marking asks for a confirmation, assembling does not, so the answer is queued just here.
    QTimer::singleShot(0, AnswerYes);
    Measure("marked for everybody", [&] { click("btnVyrovnatVsem"); });
    Measure("somebody's sheet", [&] { form.SwitchPage(1); });
}

// Answers the window that asks for months.
void ChooseLastMonth()
{
    auto* const dialog = dynamic_cast<TfrmVpaVyberPar*>(QApplication::activeModalWidget());
    if (!dialog) return QTimer::singleShot(10, ChooseLastMonth);
    // The same window as in ChoosePayItems, but here just the periods are set.
    dialog->SetCheckedFromList(CheckedKind::Periods, "202604");
    dialog->accept();
}

// Accepts whichever dialog is active. It looks again after 1 ms instead of 10, so that waiting
// adds little to the time of the history.
void CloseDialog()
{
    auto* const dialog = dynamic_cast<QDialog*>(QApplication::activeModalWidget());
    dialog ? dialog->accept() : QTimer::singleShot(1, CloseDialog);
}

void MeasureResults(TfrmKorvatMain& window)
{
    // The first statement clears the earlier payslips and wage sheets, so the screen meets one
    // known set: up to 20 lines for each of 10,000 employments, 200,000 in all.
    for (const char* const statement : kResults) GetDB().Run(QString::fromUtf8(statement));
    Measure("the screen of results opens", [&] { window.RunAction("actUVP"); });
    TfwMDIForm& form = *GetActiveMDIForm();
    QTimer::singleShot(0, ChooseLastMonth);
    Measure("everybody's payslips of a month", [&] { form.findChild<QAbstractButton*>("btnVyberPar")->click(); });
    std::printf("%d payslips\n", form.GetRecordCount());
    for (int i = 0; i < 3; ++i) Measure("the next payslip, with its lines", [&] { form.NextRecord(); });
    QTimer::singleShot(0, CloseDialog);
    // Takes the employment of the record reached by the three steps above. CloseDialog, already
    // queued, ends the window.
    Measure("an employment's history", [&] { ShowUVPHistorie(int(form.GetFieldValue("kdaId").ToInt())); });
}

}

int main(int argc, char** argv)
{
    BenchProgram program(argc, argv);
    // Runs in order, as #n must be filled before the inserts that read it. Its loop doubles the
    // rows up to 8192, then adds the 1808 still within the limit, which gives 100001 to 110000.
    // Employments present before are archived first, so the later filter kdaArchiv=0 leaves them
    // out.
    for (const char* const statement : kCompany) GetDB().Run(QString::fromUtf8(statement));
    RegisterPayrollPackage({MonthlyPart()});
    TfrmKorvatMain& window = program.ShowWindow();

    Measure("the screen opens", [&] { window.RunAction("actMesData"); });
    TfwMDIForm* const form = GetActiveMDIForm();
    auto* const code = form ? form->findChild<CustomEdit*>("cboVyberMdKod") : nullptr;
    // Ends with 1 when the screen did not open or has no such field, as nothing below could be
    // measured.
    if (!code) return 1;
    // Three of the eight codes in kCompany. 3000 comes last, so MeasureValues types into its rows.
    for (const int chosen : {4000, 1200, 3000}) Measure("a code with a row for each", [&] { code->SetEditValue(chosen); });
    MeasureValues(*form);
    // kCompany writes no rows under 4700, so the rows found under it afterwards are those that
    // NewRecord makes.
    code->SetEditValue(4700);
    QTimer::singleShot(0, ChooseEverybody);
    Measure("rows for everybody", [&] { form->NewRecord(); });
    // Read before the code changes, as this query would not find the rows afterwards. The same ids
    // then serve the deletion.
    const QStringList entered = ReadFirstColumn("SELECT mdaId FROM mdaMesData WHERE mda_mdkodId=4700");
    Measure("all of them to another code", [&] { ChangeWageCode(entered, InputsOfWageCode(1401)); });
    Measure("all of them deleted", [&] { DeleteMonthlyRows(entered); });
    MeasureRates(window);
    MeasureEmployment(window);
    GetDB().Run("UPDATE kdaPracPom SET kdaDovPocTydnu=4,kdaDovNezkr=160,kdaDovBez=152,kdaPdSkut=8,kdaPdRozvrh=5 WHERE kdaArchiv=0");
    for (const char* const month : {"202601", "202602", "202603", "202604"})
        GetDB().Run(QStringLiteral("EXEC zTables_Insert %1").arg(month));
    MeasurePayItems(window);
    MeasureShares(window);
    MeasureResults(window);
    GetDB().Run(
        "INSERT INTO rdnBenefity (rdnb_kdoId,rdnb_mdkodId,rdnb_obdId,rdnbPen) SELECT kda_kdoId,5600,202605,300 FROM kdaPracPom WHERE "
        "kdaArchiv=0; INSERT INTO mdNemDav (mdn_kdaId,mdn_mdkodId,mdnCisDok,mdnNemocenOd) SELECT kdaId,6900,kdaId,'2026-05-04' FROM "
        "kdaPracPom WHERE kdaArchiv=0");
    for (const auto& [screen, name] : kOtherScreens) Measure(name, [&] { window.RunAction(screen); });
    // Opened again without a time, because the last of kOtherScreens is now the active form and
    // the next line looks for its tabs in the active one.
    window.RunAction("actDovolena");
    Measure("vacation of four months", [] { GetActiveMDIForm()->findChild<QTabWidget*>("pgcDovolena")->setCurrentIndex(1); });
    MeasureAnnualTax();
    std::printf("%lld rows\n", GetDB().GetInt("SELECT COUNT(*) FROM mdaMesData"));
    return 0;
}
