/*
 * Answers the named actions sent to the package: it registers the forms once the main window is
 * created, imports photos from a chosen folder and opens the document address of a record. That
 * address is kept in shownDocument, which PrepareDocumentLink() has to set before "actMFiles" has
 * anything to open.
 */
#include "payroll/screens/shared_package.h"
#include "core/app.h"
#include "core/services.h"
#include "payroll/screens/package.h"
#include "shell/main_form.h"
#include <QDesktopServices>
#include <QFileDialog>
#include <QMdiArea>
#include <QUrl>

namespace {

constexpr int kDocumentLinks = 12; // setting group

QUrl shownDocument; // what "actMFiles" opens

// Null while there is no main form; the caption is then left alone and the folder dialog has no
// parent.
QWidget* MainWidget() { return GetMainFormIntf() ? GetMainFormIntf()->GetWorkArea().window() : nullptr; }

void AskForPhotos()
{
    const QString folder = QFileDialog::getExistingDirectory(MainWidget(), QStringLiteral("Složka s fotografiemi"));
    if (folder.isEmpty()) return;
    const CursorGuard busy(CursorKind::Hourglass);
    ImportPersonPhotos(folder);
}

}

void UpdateAppCaption()
{
    if (QWidget* window = MainWidget()) window->setWindowTitle(ShdGlob().AppCaption());
}

void ReloadEmployer()
{
    ShdGlob().LoadOrganizace();
    UpdateAppCaption();
}

// An address, never a shell's text: the template comes from the settings, the key from a record.
void PrepareDocumentLink(int settingCode, const Variant& objectId)
{
    IfwMainForm* window = GetMainFormIntf();
    IfwAction* action = window ? window->Actions().GetAction("actMFiles", true) : nullptr;
    if (!action) return;
    QString address = GetApp().GetParam(kDocumentLinks, settingCode).ToText();
    // The key is percent-encoded, so it can't add parts to the address: "12/5 a" goes in as
    // "12%2F5%20a". An empty setting gives an empty address, and the action is then visible but
    // disabled.
    shownDocument = QUrl::fromUserInput(address.replace("%%", QString::fromLatin1(QUrl::toPercentEncoding(objectId.ToText()))));
    action->SetVisible(true);
    action->SetEnabled(!shownDocument.isEmpty());
}

void SharedPackage::ActionNotify(const QString& name, const std::any&)
{
    const auto is = [&](const char* known) { return name.compare(QLatin1StringView(known), Qt::CaseInsensitive) == 0; };
    if (is("can_MainFrmCreated")) RegisterSharedForms();
    if (is("actImportPersonFoto")) AskForPhotos();
    if (is("actMFiles") && !shownDocument.isEmpty()) QDesktopServices::openUrl(shownDocument);
}
