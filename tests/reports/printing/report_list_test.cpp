// The window in which reports are chosen, by keys and clicks.
#include "../../payroll/core/payroll_test.h"
#include "controls/control_data.h"
#include "controls/grid.h"
#include "controls/tree_list.h"
#include "payroll/registers/installation.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/data_preview.h"
#include "reports/printing/program_reports.h"
#include "reports/printing/report_list.h"

struct ReportListTest : PayrollTest {
    ReportListTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
    }
    void OpenList()
    {
        OpenMainWindow();
        ASSERT_TRUE(kit::shown(main.get()));
        main->RunAction("actSeznamSestav");
        Work();
        ASSERT_TRUE(List());
    }
    void Choose(const char* code) const // in the second group
    {
        Keys({Qt::Key_Home, Qt::Key_Down, Qt::Key_Right, Qt::Key_Down});
        Type(code, Qt::Key_Tab);
        ASSERT_TRUE(List()->PreparedRun());
        ASSERT_EQ(List()->PreparedRun()->code, code);
    }
    TfrmSestavyBase* List() const
    {
        const auto lists = DescendantsOf<TfrmSestavyBase>(*main);
        return lists.empty() ? nullptr : lists.front();
    }
    QString Chosen() const // "OBDOBI=202605 P70=3"
    {
        QStringList values;
        const ReportRun run = List()->PreparedRun().value();
        for (const auto& [name, value] : run.parameters) values.append(name + '=' + value.ToText());
        return values.join(' ');
    }
    QStringList OfferedCodes() const
    {
        const auto& tree = *main->findChild<TfwTreeList*>("treSestavy");
        QStringList codes;
        for (const TfwTreeListNode& group : tree.TopNodes())
            for (const TfwTreeListNode& report : group.Children()) codes.append(report.Value(tree.View().Items(0)).ToText());
        return codes;
    }
    static QWidget* TopWindow(const QString& title)
    {
        for (QWidget* window : QApplication::topLevelWidgets())
            if (window->isVisible() && window->windowTitle() == title) return window;
        return nullptr;
    }
    void Shoot(const char* name) const
    {
        if (qEnvironmentVariableIsSet("PICTURES")) main->grab().save(qEnvironmentVariable("PICTURES") + '/' + name + ".png");
    }
};

TEST_F(ReportListTest, AClerkChoosesPayslipsAndPrintsThem)
{
    ASSERT_EQ(GetAppSys().LoginUser({.userName = "ucetni", .password = kPassword}), LoginResult::OK);
    OpenList();
    Choose("pam7931");
    EXPECT_EQ(Chosen(), "OBDOBI=202604 P70=3 FILTER=False P250=2");
    Type("03");
    Type("Jméno");
    Shoot("chosen");
    EXPECT_EQ(Chosen(), "OBDOBI=202603 P70=2 FILTER=False P250=2");
    Press("btnTisk");
    QWidget* const pages = TopWindow("Náhled [Výplatní pásky - dvě na stránce]");
    ASSERT_TRUE(pages);
    if (qEnvironmentVariableIsSet("PICTURES")) pages->grab().save(qEnvironmentVariable("PICTURES") + "/printed.png");
}

TEST_F(ReportListTest, RowsOfAReportAreLookedAtInATable)
{
    OpenList();
    Choose("pam701");
    Type("03");
    Press("btnNahled");
    Work();
    const auto shown = DescendantsOf<TfrmRepDataPreview>(*main);
    ASSERT_EQ(shown.size(), 1u);
    Shoot("data");
}
