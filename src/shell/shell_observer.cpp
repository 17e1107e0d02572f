#include "shell/shell_observer.h"
#include "shell/main_form.h"
#include "shell/message_dialog.h"
#include "shell/question.h"
#include <QApplication>
#include <QFileDialog>
#include <QMdiArea>
#include <QRegularExpression>
#include <QStandardPaths>

namespace {

// Between two dialogs none may be active: then it is still the one that the first stood above.
QWidget* WindowInUse()
{
    static QPointer<QWidget> last;
    if (QWidget* active = QApplication::activeWindow()) last = active;
    if (last && last->isVisible()) return last;
    QWidget* main = GetMainFormIntf() ? GetMainFormIntf()->GetWorkArea().window() : nullptr;
    return main && main->isVisible() ? main : nullptr;
}

// Files are chosen and questions answered with the usual cursor.
class UsualCursor {
public:
    UsualCursor() { QApplication::setOverrideCursor(Qt::ArrowCursor); }
    ~UsualCursor() { QApplication::restoreOverrideCursor(); }

private:
    QuestionGuard question_;
};

// ".xlsx" for a name that was typed without: the proposed name's ending if `kind` lists it, else the first that is listed there. A
// number behind a dot ("Mzdy 05.2026") is an ending only where any file is.
QString MissingEnding(const QString& file, const QString& kind, const QString& proposed)
{
    const QStringList patterns = kind.section('(', -1).chopped(1).split(' ');
    const QString name = QFileInfo(file).fileName(), ending = QFileInfo(name).suffix();
    static const QRegularExpression letter(QStringLiteral("\\pL"));
    if (ending.contains(letter) || (!ending.isEmpty() && QDir::match(patterns, name))) return {};
    const QString offered = QFileInfo(proposed).fileName();
    const QString usual = QFileInfo(QDir::match(patterns, offered) ? offered : patterns.first()).suffix();
    return usual.isEmpty() ? QString() : '.' + usual;
}

}

bool MayReplace(const QString& file)
{
    const QString question = QStringLiteral("Soubor %1 již existuje. Přejete si jej přepsat?").arg(file);
    return !QFileInfo::exists(file) || ConfirmRisk(question);
}

DialogResult ShellObserver::ShowMessage(const Message& message)
{
    const UsualCursor cursor;
    const QPointer<TMessageForm> dialog = new TMessageForm(message, WindowInUse()); // goes with its window
    dialog->exec();
    const DialogResult result = dialog ? dialog->Result() : DialogResult::Cancel;
    delete dialog;
    return result;
}

QString ShellObserver::AskFile(const FileQuestion& question)
{
    const UsualCursor cursor;
    if (question.isFolder) return QFileDialog::getExistingDirectory(WindowInUse(), question.title, question.folder);
    const QStringList filters = question.filter.split('|');
    QStringList shown;
    static const QRegularExpression patternsInCaption(QStringLiteral("\\s*\\([^()]*\\*[^()]*\\)\\s*$"));
    for (int i = 0; i + 1 < filters.size(); i += 2) // it is the patterns behind that count
        shown.append(QString(filters[i]).remove(patternsInCaption) + " (" + QString(filters[i + 1]).replace(';', ' ') + ')');
    const QString filter = shown.join(";;").replace("*.*", "*"); // files without a dot too
    if (question.several) return QFileDialog::getOpenFileNames(WindowInUse(), question.title, question.folder, filter).join('\n');
    if (!question.save) return QFileDialog::getOpenFileName(WindowInUse(), question.title, question.folder, filter);
    static QString folder = QStandardPaths::writableLocation(QStandardPaths::DocumentsLocation); // later where the user last saved
    if (!QFileInfo(folder).isDir()) folder = QDir::homePath();
    QString proposed = QDir(folder).filePath(question.folder);
    for (QString kind;;) {
        const QString file = QFileDialog::getSaveFileName(WindowInUse(), question.title, proposed, filter, &kind);
        if (file.isEmpty()) return {};
        folder = QFileInfo(file).path();
        const QString whole = file + MissingEnding(file, kind, question.folder);
        if (whole == file || MayReplace(whole)) return whole;
        proposed = whole;
    }
}

void ShellObserver::SetCursor(CursorKind cursor)
{
    if (cursor == CursorKind::Normal) {
        while (QApplication::overrideCursor()) QApplication::restoreOverrideCursor();
        return;
    }
    const QCursor shape(cursor == CursorKind::Hourglass ? Qt::WaitCursor : Qt::BusyCursor);
    if (QApplication::overrideCursor())
        QApplication::changeOverrideCursor(shape);
    else
        QApplication::setOverrideCursor(shape);
}

void ShellObserver::ConnectionLost()
{
    if (OnConnectionLost) OnConnectionLost();
}
