// Payslips for a dot-matrix printer, from the report's start to the file that was chosen in place of a port.
#include "controls/check_box.h"
#include "core/pump.h"
#include "payroll/registers/report_settings.h"
#include "reports/manager/report_manager.h"
#include "reports/printing/program_reports.h"
#include "shell/message_dialog.h"
#include <QAbstractButton>
#include <QFile>
#include <payroll_test.h>

namespace {

struct FileChooser : TestObserver {
    QStringList files; // one after the other; an empty one is a cancelled dialog
    QString AskFile(const FileQuestion& question) override
    {
        EXPECT_EQ(question.folder, "vp.txt");
        return files.takeFirst();
    }
};

void TakePicture(const QString& window) { kit::picture(Shown(window), window); }

}

TEST_F(PayrollTest, PayslipsGoToAMatrixPrinterUntilInterrupted)
{
    reportManager = CreateReportManager;
    OpenMainWindow();
    FileChooser chooser;
    const QString file = folder.filePath("pásky.txt");
    const auto print = [&](const char* code) {
        GetApp().GetReportManager()->Run({.code = code, .parameters = {{"OBDOBI", 202604}}}, nullptr, false);
        QFile written(file);
        return written.open(QIODevice::ReadOnly) ? written.readAll() : QByteArray("no file");
    };
    const auto setUp = [](bool offersTest) {
        return [offersTest] {
            if (!Shown("frmPrinterSetup")) return false;
            auto* const test = Shown<TfwCustomCheckBox>("chkTest");
            EXPECT_EQ(test->Checked(), offersTest);
            EXPECT_EQ(test->isEnabled(), offersTest);
            return true;
        };
    };
    const auto press = [](const char* button) { return [button] { return Press(button); }; };

    chooser.files = {"", file};
    {
        const Steps user({setUp(true), [&] { return TypeInto("cboPort", "F") && (Keys({Qt::Key_Return}), true); },
            [] { return TypeInto("edMarginLeft", "3"); },
            [] { return Shown<TfwCustomCheckBox>("chkBold")->SetChecked(true), TakePicture("frmPrinterSetup"), true; }, press("btnOK"),
            press("btnOK")});
        EXPECT_TRUE(print("pam7921").startsWith("\x1B@\x1BP\x12\x1B\x45    Uk")) << "one sample";
    }
    const IniFile settings = GetReportsIni();
    EXPECT_EQ(settings.ReadString("MatrixPrinter", "Port") + settings.ReadString("MatrixPrinter", "Margin"), "FILE:3");

    chooser.files = {file};
    QTimer impatient;
    ServeInPump(&impatient);
    impatient.callOnTimeout([&] {
        auto* const window = Shown("frmPrintInfoPrubeh");
        if (!window) return;
        if (auto* const question = window->findChild<TMessageForm*>()) {
            question->findChild<QAbstractButton*>("Yes")->click();
            return;
        }
        TakePicture("frmPrintInfoPrubeh");
        window->findChild<QAbstractButton*>("Button1")->click();
    });
    impatient.start();
    const Steps user({setUp(false), press("btnOK")});
    EXPECT_EQ(print("pam792"), "\x1B@\x1BP\x12\x1B\x45") << "nothing is printed while he is asked";
    EXPECT_EQ(Value("SELECT COUNT(*) FROM _Log WHERE logMessage LIKE 'Report pam792%printed.'").ToInt(), 2);
    EXPECT_EQ(chooser.messages, QStringList("Tisk přerušen ..."));
}
