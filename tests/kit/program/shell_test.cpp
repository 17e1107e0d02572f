#include "shell_test.h"
#include "controls/custom_edit.h"
#include <QAbstractButton>
#include <QScopedValueRollback>

Steps::Steps(std::vector<std::function<bool()>> steps)
    : steps_(std::move(steps))
{
    QTimer::singleShot(0, &owner_, [this] { Try(); });
}

namespace {
QWidget* InFront() { return QApplication::activePopupWidget() ? QApplication::activePopupWidget() : QApplication::activeModalWidget(); }
}

// A step that opens a dialog comes back late: the next one works in it. Otherwise a step that lets the program work is waited for.
void Steps::Try()
{
    if (steps_.empty()) return;
    QTimer::singleShot(10, &owner_, [this] { Try(); });
    if (isWorking_ && InFront() == workedIn_) return;
    const QScopedValueRollback working(isWorking_, true);
    const QScopedValueRollback window(workedIn_, QPointer(InFront()));
    const auto step = steps_.front();
    steps_.erase(steps_.begin());
    if (!step()) steps_.insert(steps_.begin(), step);
}

bool TypeInto(const QString& editor, const QString& text)
{
    auto* edit = Shown<CustomEdit>(editor);
    if (!edit || (QApplication::activeModalWidget() && !QApplication::activeModalWidget()->isAncestorOf(edit))) return false;
    edit->Input()->setFocus();
    edit->SelectAll();
    kit::type(edit->Input(), text);
    return true;
}

bool Press(const QString& button)
{
    auto* found = Shown<QAbstractButton>(button);
    if (found) found->click();
    return found;
}

bool Answer(const QString& text, const QString& button)
{
    const QWidget* dialog = QApplication::activeModalWidget();
    if (!dialog || !dialog->property("messageText").toString().contains(text)) return false;
    auto* found = dialog->findChild<QAbstractButton*>(button);
    if (found) found->click();
    return found;
}

QStringList MenuEntries(const QWidget& menuOrBar)
{
    QStringList entries;
    for (const QAction* action : menuOrBar.actions())
        if (action->isVisible() && !(action->isSeparator() && entries.isEmpty()))
            entries.append(action->isSeparator() ? "-" : action->text().remove('&'));
    return entries;
}
