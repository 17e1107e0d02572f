// Actions that need nobody else: they work on the focused editor or on the windows of the work area.
#pragma once
#include <QString>

class QFocusEvent;
class QMdiArea;
class QObject;
class TfwAction;

struct StandardAction {
    const char* name;
    void (*run)(QMdiArea& area);
    bool (*isEnabled)(QMdiArea& area);
    bool (*isChecked)(); // nullptr: it has no tick
};
const StandardAction* FindStandardAction(const QString& name);

// The menu bar takes the focus while keys work it. Given every FocusOut, this leaves the editor its selection, and the actions go
// on meaning it. True: the event is dealt with.
bool KeepForMenuBar(QObject* receiver, const QFocusEvent& event);

class IfwScreen;
// The child actions that every screen knows, with the operation that each calls.
struct ScreenCommand {
    const char* name;
    void (*run)(IfwScreen& screen);
};
const ScreenCommand* FindScreenCommand(const QString& name);

// Screens can't open without these child actions.
extern const char* const kNeededChildActions;
