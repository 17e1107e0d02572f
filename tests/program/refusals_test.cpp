// Screens that have nothing to show yet, or aren't told whose record they are for, refuse to open, and leave nothing behind.
#include "programs/packages.h"
#include <QTimer>
#include <payroll_test.h>

// Empties several tables, then opens the valid forms of types 0 and 3 one after another, except
// those of kind Modal, Edit and None. A timer closes the modal dialog a screen may put up, so that
// the loop isn't held up by it. The names that OpenForm refused are gathered, and at the end a
// fixed list of screens must be among them.
struct RefusalTest : PayrollTest {
    RefusalTest()
        : PayrollTest(PayrollParts())
    {
        RegisterOtherPackages();
        OpenMainWindow();
        SetObserver(&observer);
    }
};

TEST_F(RefusalTest, ScreensWithoutDataEndAsIfNobodyHadOpenedThem)
{
    GetDB().Run("DELETE FROM vpaVyplPaska; DELETE FROM cisObdobi; UPDATE cisRok SET rokUzavreno=0; DELETE FROM sysOrganiz; DELETE FROM "
                "_Reports");
    ShdGlob().LoadOrganizace();
    QTimer closer;
    QObject::connect(&closer, &QTimer::timeout, [] {
        if (QWidget* const dialog = QApplication::activeModalWidget()) dialog->close();
    });
    closer.start(20);
    QStringList refused;
    TfwParams ofNoGroup;
    ofNoGroup.SetValue("Skupina", "není");
    for (const QString& name : Rows("SELECT DISTINCT frmName FROM _Forms WHERE frmValid<>0 AND frmType IN (0,3)")) {
        const FormKind kind = GetFormsSys().GetFormRegInfo(name).GetKind();
        if (kind == FormKind::Modal || kind == FormKind::Edit || kind == FormKind::None) continue;
        const bool isOpen = GetForms()->OpenForm(name, name == "frmDefiniceUsrSql" ? ofNoGroup : TfwParams());
        Work();
        if (!isOpen) refused.append(name);
        // The list of open forms can be compared with the result because it is emptied after each
        // screen. The deleting loop walks a copy, so a window that goes can't disturb it.
        EXPECT_EQ(isOpen, !GetFormsSys().GetOpenForms().empty()) << name.toStdString();
        for (TfwAdvancedForm* window : std::vector(GetFormsSys().GetOpenForms())) delete window;
    }
    for (const char* const name : {"frmCSSZNemPri", "frmDefiniceUsrSql", "frmExportISP", "frmExportISPV", "frmExportZamest",
             "frmJMHZRegZec", "frmOrganiz", "frmOsobaPrukazy", "frmParams", "frmPodily", "frmPodnikSpor", "frmPrikazy", "frmRELDP",
             "frmRepDataPreview", "frmRokVyrDan", "frmSestavy", "frmViewerStructure", "frmVpaVyber", "frmZdrPojPPZ"})
        EXPECT_TRUE(refused.contains(name)) << name;
}
