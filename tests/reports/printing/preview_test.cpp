#include "core/app.h"
#include "reports/manager/container.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/page_view.h"
#include "reports/printing/printers.h"
#include "reports/printing/program_reports.h"
#include <QClipboard>
#include <QComboBox>
#include <QDir>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPrinter>
#include <QSpinBox>
#include <QToolButton>
#include <QTreeWidget>
#include <payroll_test.h>

struct PreviewTest : PayrollTest {
    PreviewTest()
        : PayrollTest({ReportsPart()})
    {
        reportManager = CreateReportManager;
        OpenMainWindow();
    }
    static void RunPayslips(IfwParamProvider* provider = nullptr)
    {
        GetApp().GetReportManager()->Run({.code = "pam7931", .parameters = {{"OBDOBI", 202604}}}, provider, false);
        Work();
    }
    static void Picture(const char* name)
    {
        Work();
        kit::picture(Shown("frmPrintPreview"), name);
    }
    static QString Text(const char* editor) { return Shown<QLineEdit>(editor)->text(); }
    static bool IsOffered(const char* button) { return Shown<QAbstractButton>(button)->isEnabled(); }
};

TEST_F(PreviewTest, AClerkPagesZoomsAndFindsAName)
{
    RunPayslips();
    QWidget* const window = Shown("frmPrintPreview");
    ASSERT_TRUE(window);
    EXPECT_EQ(window->windowTitle(), "Náhled tisku [Výplatní pásky - dvě na stránce]");
    TfwPageView& pages = *Shown<TfwPageView>("pages");
    Picture("payslips");
    ASSERT_GT(pages.PageCount(), 3);

    EXPECT_FALSE(IsOffered("btnFirst") || IsOffered("btnPrior"));
    Press("btnNext");
    EXPECT_EQ(Text("edtPage"), "2");
    Press("btnLast");
    EXPECT_EQ(Text("edtPage").toInt(), pages.PageCount());
    EXPECT_FALSE(IsOffered("btnNext") || IsOffered("btnLast"));
    auto* const page = Shown<QLineEdit>("edtPage");
    for (const auto& [typed, shown] : {std::pair("3", "3"), {"x", "1"}}) {
        page->selectAll();
        kit::type(page, typed);
        kit::key(page, Qt::Key_Return);
        EXPECT_EQ(Text("edtPage"), shown);
    }

    const auto zoom = [] { return Shown<QSpinBox>("edtZoom")->value(); };
    EXPECT_EQ(zoom(), 100);
    pages.GoToPage(3);
    kit::click(pages.viewport());
    EXPECT_EQ(zoom(), 120);
    EXPECT_EQ(Text("edtPage"), "3");
    Press("btnWholePage");
    EXPECT_LT(zoom(), 100);
    Picture("whole");
    Press("btn100Percent");
    EXPECT_EQ(zoom(), 100);

    kit::key(window, Qt::Key_F, Qt::ControlModifier);
    auto* const searched = Shown<QLineEdit>("edtSearch");
    ASSERT_TRUE(searched);
    kit::type(searched, "jezkar");
    kit::key(searched, Qt::Key_Return);
    EXPECT_EQ(Shown<QLabel>("lblFound")->text(), "1 / 1");
    EXPECT_GT(Text("edtPage").toInt(), 1);
    Picture("found");
    kit::key(window, Qt::Key_Escape);
    EXPECT_FALSE(Shown("frmPrintPreview"));
}

TEST_F(PreviewTest, CompanionsArePrintedBehindTheReport)
{
    struct Provider : IfwParamProvider, IfwMergedReports {
        bool GetParamValue(const QString&, Variant&) override { return false; }
        QStringList GetMergedReports(const QString&) override { return {"pam605"}; }
    } provider;
    RunPayslips(&provider);
    const auto print = [](const QString& file, const QString& button) {
        const Steps user({[&] {
            QWidget* const dialog = QApplication::activeModalWidget();
            auto* const printers = dialog ? dialog->findChild<QComboBox*>("printers") : nullptr;
            if (!printers) return false;
            printers->setCurrentIndex(printers->count() - 1); // into a PDF
            dialog->findChild<QLineEdit*>("filename")->setText(file);
            for (QAbstractButton* one : dialog->findChildren<QAbstractButton*>())
                if (one->text().remove('&') == button) return one->click(), true;
            return false;
        }});
        Press("btnPrint");
    };
    print(folder.filePath("slips.pdf"), "Cancel");
    EXPECT_EQ(QDir(folder.path()).entryList({"*.pdf"}), QStringList());
    print(folder.filePath("slips.pdf"), "Print");
    EXPECT_EQ(QDir(folder.path()).entryList({"*.pdf"}), QStringList({"slips - Seznam pracovníků s čísly karet.pdf", "slips.pdf"}));
    EXPECT_EQ(GetLastPrinter("pam7931"), ""); // a file is none
}

TEST_F(PreviewTest, EachReportRemembersItsPrinter)
{
    EXPECT_EQ(GetLastPrinter("pam7931", "system"), "system");
    GetTools().WriteIniValue("DefaultPrinter", "Name", "Office");
    KeepLastPrinter("pam7931", "Wages");
    EXPECT_EQ(GetLastPrinter("pam7931"), "Wages");
    EXPECT_EQ(GetLastPrinter("pam605"), "Office");
    KeepLastPrinter("pam7931", "OFFICE"); // the usual one isn't kept: it may be changed for all
    GetTools().WriteIniValue("DefaultPrinter", "Name", "Hall");
    EXPECT_EQ(GetLastPrinter("pam7931"), "Hall");
    EXPECT_THROW(OpenPrinter("Wages"), Error); // gone: nothing is printed elsewhere
}

TEST_F(PreviewTest, AnExportIsOpenedAndMayBeLimitedToWhatNobodyChanges)
{
    const QString opened = folder.filePath("opened");
    QFile opener(folder.filePath("xdg-open"));
    ASSERT_TRUE(opener.open(QFile::WriteOnly));
    opener.write("#!/bin/sh\necho \"$1\" >>'" + opened.toUtf8() + "'\n");
    opener.close();
    opener.setPermissions(QFile::ReadOwner | QFile::ExeOwner);
    const QByteArray path = qgetenv("PATH");
    qputenv("PATH", folder.path().toLocal8Bit() + ':' + path);
    GetDB().Run("UPDATE _Reports SET repAvoidEditExport=1 WHERE rep_frmID=dbo.FormName2FormID('pam7931')");
    RunPayslips();
    QStringList offered;
    for (const QAction* entry : Shown<QToolButton>("btnExport")->menu()->actions())
        if (entry->isEnabled() && !entry->isSeparator()) offered.append(entry->text());
    EXPECT_EQ(offered,
        QStringList({"Exportovat do PDF", "Exportovat do BMP", "Exportovat do JPG", "Exportovat do WMF", "Odeslat jako PDF přílohu"}));
    Press("btnExport");
    EXPECT_EQ(QApplication::clipboard()->text(), "Výplatní pásky - dvě na stránce");
    EXPECT_TRUE(kit::becomes([&] { return QFileInfo(opened).size() > 0; }));
    QFile list(opened);
    ASSERT_TRUE(list.open(QFile::ReadOnly));
    const QString file = QString::fromUtf8(list.readAll()).trimmed();
    EXPECT_TRUE(file.endsWith("/Výplatní pásky - dvě na stránce.PDF") && QFileInfo(file).size() > 10000) << file.toStdString();
    qputenv("PATH", path);
}

namespace {
struct NumberReport : IfwReportHandler {
    const int count;
    const QString list; // what its layout says besides
    NumberReport(int count, const QString& list)
        : count(count)
        , list(list)
    {
    }
    void RunReport(const QString&, IfwInitReportParams& destination) override
    {
        auto run = std::make_shared<TacContainer>(destination.run, destination.windows);
        ReportTable& rows = run->Table("Rows", "Number:i Hundred:i");
        for (int i = 0; i < count; ++i) rows.Add({{"Number", i}, {"Hundred", i / 100}});
        for (const ReportSet& set : run->Publish()) destination.AddDataSet(set);
        destination.SetReportObject(run);
    }
    QString GetLayout(const QString&) const override
    {
        return "object Numbers: FwReport\nOutline = 'True'\nobject Rows: List\nData = 'Rows'\n" + list
            + "object Row: Row\nHeight = '500'\nobject Text: Text\nAt = '0 0 5000 400'\nText = '[Rows.Number * 1]'\nend\nend\nend\nend\n";
    }
};
}

TEST_F(PreviewTest, AnOutlineLeadsToGroups)
{
    IfwReportManager& manager = *GetApp().GetReportManager();
    const QString heading = "Group = 'Hundred'\nobject Heading: GroupHeader\nHeight = '500'\n"
                            "object ReportName: Text\nAt = '0 0 5000 400'\nText = 'From [Rows.Number]'\nend\nend\n";
    manager.RegisterReportHandler(std::make_shared<NumberReport>(300, heading), {"xGroups"});
    manager.RunReport("xGroups", nullptr, false);
    Picture("outline");
    EXPECT_EQ(Shown("frmPrintPreview")->windowTitle(), "Náhled tisku [From 200]");
    auto* const tree = Shown<QTreeWidget>("treOutline");
    ASSERT_TRUE(tree);
    const QTreeWidgetItem* const group = tree->findItems("From 100", Qt::MatchRecursive).value(0);
    ASSERT_TRUE(group);
    EXPECT_EQ(group->parent()->text(0), "Strana 2");
    const QPoint place = tree->visualItemRect(group).center();
    kit::click(tree->viewport(), place.x(), place.y());
    EXPECT_EQ(Text("edtPage"), "2");
}

TEST_F(PreviewTest, ALongReportIsGivenUpWhole)
{
    IfwReportManager& manager = *GetApp().GetReportManager();
    manager.RegisterReportHandler(std::make_shared<NumberReport>(300000, "NewPage = 'True'\n"), {"xLong"});
    {
        const Steps user({[] {
            EXPECT_FALSE(IsOffered("btnPrint"));
            return Press("btnCancel");
        }});
        EXPECT_THROW(manager.RunReport("xLong", nullptr, false), SilentAbort);
    }
    EXPECT_FALSE(Shown("frmPrintPreview"));
    {
        const Steps user({[] { return Press("btnClose"); }});
        manager.RunReport("pam605", nullptr, true); // comes back when it is closed
    }
    EXPECT_FALSE(Shown("frmPrintPreview"));
}
