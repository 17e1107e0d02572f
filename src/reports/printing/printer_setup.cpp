/*
 * Asks in a modal form for the port, left margin and print style of a dot-matrix printer, starting
 * from what the reports' ini file holds. Confirm posts the controls, fills Result, writes the
 * choice back to the ini file and accepts; AskPrinterSetup hands Result out only after that. The
 * test tick is not stored.
 */
#include "reports/printing/printer_setup.h"
#include "controls/button.h"
#include "controls/check_box.h"
#include "controls/form_builder.h"
#include "core/observer.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "payroll/registers/report_settings.h"
#include <QBoxLayout>

namespace {

constexpr char kSection[] = "MatrixPrinter", kToFile[] = "FILE:";
constexpr int kWidestMargin = 10;

class TfrmPrinterSetup : public TfwModalForm {
public:
    explicit TfrmPrinterSetup(bool offersTest)
        : TfwModalForm("frmPrinterSetup")
    {
        setWindowTitle(QStringLiteral("Nastavení tiskárny"));
        const IniFile settings = GetReportsIni();
        auto* const rows = new QVBoxLayout(this);
        rows->setSizeConstraint(QLayout::SetFixedSize);
        FormBuilder builder([](const QString&) { return nullptr; });
        const Node port = Choice("cboPort", "Port", {"LPT1", "LPT2", "LPT3", kToFile}).Free().Set("ImmediatePost", true);
        const Node margin =
            Edit("TfwSpinEditProperties", "edMarginLeft", "Levý okraj").Free().Set("MinValue", 0).Set("MaxValue", kWidestMargin);
        rows->addWidget(builder.Build(Group("", "Tiskárna", {port, margin}), this));
        Find("cboPort").SetEditValue(settings.ReadString(kSection, "Port", "LPT1"));
        // Clamped before it is narrowed to int, so a stored 25 opens as 10 and a stored -3 as 0.
        Find("edMarginLeft").SetEditValue(int(std::clamp<qint64>(settings.ReadInteger(kSection, "Margin"), 0, kWidestMargin)));
        const auto addCheck = [&](const char* name, const char* caption, bool checked) {
            auto* const box = new TfwCheckBox(this);
            box->setObjectName(name);
            box->SetCaption(QString::fromUtf8(caption));
            box->SetChecked(checked);
            rows->addWidget(box);
            return box;
        };
        double_ = addCheck("chkDouble", "dvojitý tisk", settings.ReadBool(kSection, "DoubleStrike"));
        bold_ = addCheck("chkBold", "tučný tisk", settings.ReadBool(kSection, "Bold"));
        // Where no test is offered the box is both unticked and disabled, so Result.test comes out
        // false.
        test_ = addCheck("chkTest", "zkušební tisk", offersTest);
        test_->setEnabled(offersTest);
        auto* const buttons = new QHBoxLayout;
        buttons->addStretch(1);
        AddButton(*buttons, *this, "btnOK", "OK", [this] { Confirm(); })->setDefault(true);
        AddButton(*buttons, *this, "btnStorno", "Storno", [this] { reject(); });
        rows->addLayout(buttons);
    }
    // Holds the answer only once Execute has returned true.
    MatrixPrinterSetup Result;

private:
    CustomEdit& Find(const char* name) { return RequireControl<CustomEdit>(*this, name); }
    void Confirm()
    {
        // If either control refuses to post its value, the dialog stays open and nothing is saved.
        if (!Find("cboPort").PostEditValue() || !Find("edMarginLeft").PostEditValue()) return;
        const QString port = Find("cboPort").EditValue().ToText();
        // FILE: is replaced by a path the user picks, with vp.txt suggested; any other entry is
        // itself the output, so LPT2 gives LPT2.
        const QString output =
            port == kToFile ? GetObserver().AskFile({.save = true, .filter = "Textový soubor (*.txt)|*.txt", .folder = "vp.txt"}) : port;
        // No file picked, or an empty port: the dialog stays open for another choice.
        if (output.isEmpty()) return;
        Result = {output, int(Find("edMarginLeft").EditValue().ToInt()), double_->Checked(), bold_->Checked(), test_->Checked()};
        IniFile::Change(GetReportsIni().FileName(), [&](IniFile& settings) {
            // The port is kept, not the output: after printing to a file the next dialog offers
            // FILE: again and asks for the path anew.
            settings.WriteString(kSection, "Port", port);
            settings.WriteInteger(kSection, "Margin", Result.margin);
            settings.WriteBool(kSection, "DoubleStrike", Result.doubleStrike);
            settings.WriteBool(kSection, "Bold", Result.bold);
        });
        accept();
    }
    TfwCheckBox *double_, *bold_, *test_;
};

}

std::optional<MatrixPrinterSetup> AskPrinterSetup(bool offersTest)
{
    TfrmPrinterSetup dialog(offersTest);
    if (!dialog.Execute()) return {};
    return dialog.Result;
}
