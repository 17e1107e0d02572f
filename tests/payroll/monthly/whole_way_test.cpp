// A clerk's whole way, with keys and clicks only: somebody is taken on, paid, changed, paid again and deleted.
#include "controls/custom_edit.h"
#include "controls/grid.h"
#include "forms/form_container.h"
#include "forms/viewer.h"
#include "payroll/monthly/package.h"
#include <QAbstractButton>
#include <QListWidget>
#include <payroll_test.h>

struct WholeWay : PayrollTest {
    WholeWay()
        : PayrollTest({MonthlyPart()})
    {
    }
    void Fill(const char* editor, const QString& text) const
    {
        auto* const edit = Shown<CustomEdit>(editor);
        ASSERT_TRUE(edit) << editor;
        Target();
        edit->Input()->setFocus();
        Type(text);
        Keys({Qt::Key_Tab});
    }
    static void Save()
    {
        GetActiveMDIForm()->SaveRecord();
        Work();
    }
    static void Delete() // as the toolbar does: in a field the key would mean its text
    {
        GetActiveMDIForm()->DeleteRecord();
        Work();
    }
    void ClickInStart(const QString& caption) const
    {
        if (!Shown("SidePanel")) ClickPage("Start");
        for (QListWidget* list : main->findChildren<QListWidget*>())
            for (const QListWidgetItem* item : list->findItems(caption, Qt::MatchExactly))
                if (const QPoint place = list->visualItemRect(item).center(); list->isVisible()) {
                    kit::click(list->viewport(), place.x(), place.y());
                    return Work();
                }
        ADD_FAILURE() << "no action " << caption.toStdString();
    }
    void RunPayroll() const
    {
        const Steps user({[] { return Answer("Chcete spustit výpočet mezd", "Yes"); },
            [] {
                const auto* button = Shown<QAbstractButton>("btnKonec");
                return button && button->text() == "OK" && Press("btnKonec");
            }});
        ClickInStart("Výpočet mezd");
    }
    // What the payslip on the screen says of a wage code.
    static QString Payslip(const QString& code)
    {
        const TfwGridView& lines = *Shown<TfwGrid>("grdVPA")->ActiveView();
        const auto text = [&](int row, const char* field) { return lines.GetColumnByFieldName(field)->TextOf(row); };
        for (int row = 0; row < lines.DataController.RecordCount(); ++row)
            if (text(row, "mdkodKod") == code) return text(row, "vpaPen").simplified();
        return "none";
    }
};

TEST_F(WholeWay, SomebodyIsTakenOnPaidAndDeleted)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    ClickInStart("Osoby");
    {
        const Steps user({[] { return Press("OkButton"); }}); // an employee
        Keys({Qt::Key_N}, Qt::ControlModifier);
    }
    Type("7001");
    Keys({Qt::Key_Return}); // no title
    Type("Novotná");
    Type("Jana");
    Fill("grpOsobUdajekdoRodCislo", "9055104058");
    Save();
    const QString person = Value("SELECT kdoId FROM kdOsoba WHERE kdoInternalName='Novotná Jana'").ToText();
    ASSERT_FALSE(person.isEmpty());

    ClickInStart("Pracovní poměry");
    const auto* const employments = GetActiveMDIForm()->Container();
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("7001");
    ClickPage("Pracovně právní vztah");
    Fill("kdaDatVZPV", "1.5.2026");
    ClickPage("Pracovní doba");
    Fill("grpRozvrhPracKalCisLook", "1"); // Monday to Friday
    ClickPage("Pracovní zařazení");
    Fill("grpPracMistoHsCisloLook", "200");
    Fill("grpPracMistoProfCisloLook", "11");
    ClickPage("Zákonné pojištění"); // stores the employment first
    EXPECT_EQ(main->focusWidget(), Shown<CustomEdit>("grpZdravotniZdrPojLook")->Input());
    Fill("grpZdravotniZdrPojLook", "111");
    Fill("grpSocialniDruhCinLook", "1");
    Save();
    EXPECT_EQ(Rows("SELECT kdaCisPrac,kdaPrimarniPP,hsCislo,saaProfCis,pkaTPK,subPojKod FROM kdaPracPom INNER JOIN kdOsoba ON "
                   "kda_kdoId=kdoId LEFT JOIN cisStred ON kdaHs_hsId=hsId LEFT JOIN saaProfese ON kda_saaId=saaId LEFT JOIN pkaPracKal ON "
                   "kda_pkaId=pkaId LEFT JOIN cisSubject ON kdoCisloZP_subId=subId WHERE kdoId="
                  + person),
        QStringList("7001|True|200|11|1|111"));

    ClickPage("Stálé měsíční sazby");
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("1.5.2026");
    Keys({Qt::Key_Return});
    Type("1310"); // among names
    Keys({Qt::Key_Return, Qt::Key_Return, Qt::Key_Return, Qt::Key_Return}); // group, grade, class, rate per hour
    Type("45000");
    Save();
    EXPECT_EQ(Rows("SELECT kdm_mdkodId,kdmSazbaMes FROM kdMesSazby,kdaPracPom WHERE kdm_kdaId=kdaId AND kda_kdoId=" + person),
        QStringList("1310|45000"));

    // How she is paid, and her relief
    ClickInStart("Osoby");
    ClickPage("Srážky, zálohy, doplatek");
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Fill("mdkodKodLook", "7900");
    Fill("kdsDatZac", "1.5.2026");
    Fill("grpZpusOdesZpusOdesLook", "v hotovosti");
    Save();
    EXPECT_EQ(
        Rows("SELECT kds_mdkodId,YEAR(kdsDatZac),kdsZpOdes_cisId FROM kdSrazky WHERE kds_kdoId=" + person), QStringList("7900|2026|34001"));
    ClickInStart("Pracovní poměry");
    ClickPage("Slevy na dani");
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("sleva na poplatníka");
    Type("1.5.2026");
    Save();
    EXPECT_EQ(Rows("SELECT kdc_cisId,MONTH(kdcDatumOd) FROM kdcKdZmeny WHERE kdc_kdoId=" + person), QStringList("30001|5"));
    ClickPage("Měsíční data");
    ClickPage("Výplatní páska");
    RunPayroll();
    EXPECT_EQ(GetActiveMDIForm()->Container(), employments); // no other window came forward
    EXPECT_EQ(Payslip("1317"), "45 000");
    const QString paid = Payslip("7901").remove(' ');

    ClickPage("Stálé měsíční sazby"); // still behind the wage
    Keys({Qt::Key_Left});
    Type("50000");
    Save();
    ClickPage("Měsíční data");
    ClickPage("Výplatní páska");
    RunPayroll();
    EXPECT_EQ(Payslip("1317"), "50 000");
    EXPECT_GT(Payslip("7901").remove(' ').toInt(), paid.toInt());

    ClickInStart("Osoby");
    Shown<CustomEdit>("grpOsobUdajeRodStatLook")->Input()->setFocus(); // in the person, not in a deduction
    {
        const Steps user({[] { return Answer("Osoba má pracovní poměr.", "OK"); }}); // she is employed
        Delete();
    }
    ClickInStart("Pracovní poměry");
    Shown<CustomEdit>("grpZdravotniZdrPojLook")->Input()->setFocus(); // in the employment, not in its month
    {
        const Steps user(
            {[] { return Answer("Prošlo výpočtem !!!", "Yes"); }, [] { return Answer("Je třeba znovu provést výpočet mezd!", "OK"); }});
        Delete();
    }
    ClickInStart("Osoby");
    const Steps user({[] { return Answer("Zrušit osobu?", "Yes"); }});
    Delete();
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba WHERE kdoId=" + person), 0);
}

TEST_F(WholeWay, SickPayLeavesOutTheDaysWorked)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    ClickInStart("Pracovní poměry");
    ASSERT_TRUE(GetActiveMDIForm()->Container()->GetMasterDataSet()->Locate("kdaId", {1014}));
    GetActiveMDIForm()->SwitchPage(1);
    Work();
    ClickPage("Nemocenské dávky");
    Keys({Qt::Key_N}, Qt::ControlModifier);
    Type("6900");
    Type("11.5.2026");
    Type("22.5.2026");
    Save();
    {
        const Steps user({[] { return IsInDialog(); },
            [this] {
                Keys({Qt::Key_Right, Qt::Key_Right, Qt::Key_Space, Qt::Key_Right, Qt::Key_Space}); // from the 11th to the 13th and 14th
                return Press("btnSave");
            },
            [] {
                QApplication::activeModalWidget()->close();
                return true;
            }});
        Shown<CustomEdit>("grpCSSZPraceVPrubehu")->Input()->setFocus();
        Keys({Qt::Key_Return}, Qt::ControlModifier);
    }
    EXPECT_EQ(Shown<CustomEdit>("grpCSSZPraceVPrubehu")->Text(), "13.-14.5.");
    ClickPage("Měsíční data");
    ClickPage("Výplatní páska");
    RunPayroll();
    EXPECT_EQ(Rows("SELECT vpnZV,vpnKd,vpnPd,vpnHodNP,vpnPraceVeDnech FROM vpnDavkyNP WHERE vpn_kdaId=1014 AND vpn_obdId=202605"),
        QStringList("4|10|8|64|13-14;"));
    EXPECT_GT(Payslip("3100").remove(' ').toInt(), 0);
    EXPECT_EQ(Value("SELECT SUM(vpaDny) FROM vpaVyplPaska WHERE vpa_kdaId=1014 AND vpa_obdId=202605 AND vpa_mdkodId=3100"), 8);
}

TEST_F(WholeWay, ANewWorkshopIsPaidByItsShifts)
{
    GetDB().Run("DELETE FROM mdaMesData WHERE mda_kdaId=1021"); // he worked by the calendar
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    ClickInStart("Pracovní poměry"); // open all the time: it offers what is new
    auto* const employments = GetActiveMDIForm()->Container();
    ASSERT_TRUE(employments->GetMasterDataSet()->Locate("kdaId", {1021}));
    GetActiveMDIForm()->SwitchPage(1);
    Work();
    const auto add = [this](const char* action, std::initializer_list<const char*> values) {
        main->RunAction(action);
        Work();
        Keys({Qt::Key_N}, Qt::ControlModifier);
        for (const char* value : values) Type(value);
    };
    add("actPracKal", {"9", "Dvanáctky", "", "12"});
    Save();
    {
        const Steps user({
            [] { return TypeInto("datOd", "1.5.2026") && TypeInto("datDo", "31.12.2026"); },
            [] {
                Shown<CustomEdit>("rbtDruh")->SetEditValue(1);
                return TypeInto("cboSekvence", "12;12;V;V") && Press("btnSestavit");
            },
            [] { return Answer("Uložit zadanou sekvenci ?", "No"); },
        });
        GetActiveMDIForm()->ActionNotify("actPracKalPar", {});
    }
    add("actSeznamHS", {"600", "Lakovna"});
    Save();
    add("actProfese", {"77", "Lakýrník"});
    Fill("grpProfeseKategLook", "1");
    Fill("grpProfeseZvLook", "50");
    Save();

    ClickInStart("Pracovní poměry");
    ClickPage("Pracovní doba");
    Fill("grpRozvrhPracKalCisLook", "9");
    ClickPage("Pracovní zařazení");
    Fill("grpPracMistoHsCisloLook", "600");
    Fill("grpPracMistoProfCisloLook", "77");
    Save();
    EXPECT_EQ(Rows("SELECT hsNazev,saaProfNazev,pkaNazev FROM kdaPracPom LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN saaProfese ON "
                   "saaId=kda_saaId LEFT JOIN pkaPracKal ON pkaId=kda_pkaId WHERE kdaId=1021"),
        QStringList("Lakovna|Lakýrník|Dvanáctky"));
    ClickPage("Měsíční data");
    RunPayroll();
    EXPECT_EQ(Rows("SELECT vpaHod,hsCislo,saaProfCis FROM vpaVyplPaska INNER JOIN cisStred ON hsId=vpa_hsId INNER JOIN saaProfese ON "
                   "saaId=vpa_saaId WHERE vpa_kdaId=1021 AND vpa_obdId=202605 AND vpa_mdkodId=1315"),
        QStringList("180|600|77")); // fifteen shifts; another one fell on a holiday
}
