#include "payroll/screens/insurer_pdf.h"
#include "base/system.h"
#include "core/app.h"
#include "core/db.h"
#include "core/outside_program.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/insurer_forms.h"
#include "payroll/registers/visible_people.h"
#include <QDesktopServices>
#include <QFile>
#include <QJsonDocument>
#include <QScopeGuard>
#include <QStandardPaths>
#include <QUrl>

namespace {

QString AskOutputFile(const QString& name)
{
    const QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation);
    return GetObserver().AskFile({.save = true, .filter = QStringLiteral("PDF (*.pdf)|*.pdf"), .folder = folder + '/' + name});
}

// The job holds a birth number and earnings: nobody else may read it, and it goes when the form is filled.
void RunFiller(const QJsonObject& job)
{
    const QString home = GetApp().GetAppPath() + "Vospar/", program = home + "bin/Vospar.exe", log = home + "log/Vospar.log",
                  jobFile = GetApp().GetTempFolder() + "Vospar.json";
    if (!QFile::exists(program)) {
        FwMessageDlg(QStringLiteral("Program %1 nenalezen, kontaktujte technickou podporu.").arg(program), DialogType::Error);
        return;
    }
    std::optional<int> exitCode;
    {
        const auto remove = qScopeGuard([&] { QFile::remove(jobFile); });
        const CursorGuard cursor(CursorKind::Hourglass);
        WriteFile(jobFile, QJsonDocument(job).toJson());
        exitCode = RunOutsideProgram(program, {jobFile});
    }
    if (exitCode == 0) return;
    FwMessageDlg(QStringLiteral("Při volání Vospar došlo k chybě. Více informací naleznete v logu."), DialogType::Error);
    if (QFile::exists(log)) QDesktopServices::openUrl(QUrl::fromLocalFile(log));
}

}

void ChooseInsurerPdfForm(int kdaId)
{
    Variant code;
    if (InputSelectDlg(QStringLiteral("Dostupné PDF formuláře"), QStringLiteral("Vyberte požadovaný formulář"), InsurerFormsSQL(), "Kod",
            "Nazev", code))
        FillInsurerPdfForm(code.ToText(), kdaId);
}

void FillInsurerPdfForm(const QString& code, int kdaId)
{
    const InsurerForm* const form = FindInsurerForm(code);
    const Variant number =
        GetDB().Value("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaId=@id" + VisibleEmploymentsCondition(), {{"id", kdaId}});
    if (!form || number.IsNull()) return;
    Variant document;
    if (form->ofDocument
        && !InputSelectDlg(QString::fromUtf8(form->title), QStringLiteral("Vyberte datum pracovního úrazu:"), InjuryDocumentsSQL(kdaId),
            "vpnCisDokl", "Doklad", document))
        return;
    const QString output = AskOutputFile(form->outputName(int(number.ToInt()), document.ToText()));
    if (output.isEmpty()) return;
    QJsonObject job{{"Configuration",
        QJsonObject{{"command", "fill"}, {"input_pdf", form->templateFile}, {"output_pdf", output}, {"log_debug_messages", false}}}};
    try {
        job["FieldValues"] = InsurerFormValues(*form, kdaId, document);
    } catch (const Error& error) {
        FwMessageDlg(QStringLiteral("Chyba v přípravě šablony: %1").arg(error.Text()), DialogType::Error);
        return;
    }
    RunFiller(job);
}
