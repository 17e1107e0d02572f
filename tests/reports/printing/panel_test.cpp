#include "../../payroll/core/payroll_test.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "forms/forms.h"
#include "reports/printing/program_reports.h"
#include "shell/side_panels.h"
#include <QTabBar>

struct PanelTest : PayrollTest {
    PanelTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
    }
    void OpenPanel()
    {
        OpenMainWindow();
        auto* const panels = dynamic_cast<TfwSidePanels*>(main->centralWidget());
        panels->SetAutoHide(false);
        panels->OpenPanel(1);
    }
    static TfwTreeList& Tree() { return *Shown<TfwTreeList>("RepTree"); }
    // Captions of what hangs below a node of the top; the focused one between brackets
    static QStringList Below(const QString& top)
    {
        QStringList captions;
        const TfwGridColumn& name = Tree().View().Items(0);
        for (const TfwTreeListNode& node : Tree().TopNodes())
            for (const TfwTreeListNode& child : node.Value(name).ToText() == top ? node.Children() : std::vector<TfwTreeListNode>())
                captions.append(child == Tree().FocusedNode() ? '[' + child.Value(name).ToText() + ']' : child.Value(name).ToText());
        return captions;
    }
    void Picture(const char* name) const
    {
        Work();
        if (qEnvironmentVariableIsSet("PICTURES")) main->grab().save(qEnvironmentVariable("PICTURES") + '/' + name + ".png");
    }
};

TEST_F(PanelTest, ReportsOfTheListInFrontStandAboveTheOthers)
{
    OpenPanel();
    Picture("panel");
    GetForms()->OpenForm("frmPracPomerViewer");
    Work();
    Picture("context");
    EXPECT_EQ(Below("Kontextové sestavy").join(';'), "");
    EXPECT_EQ(Below("Nekontextové sestavy").join(';'), "");
}
