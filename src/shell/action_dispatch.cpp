// What running an action does, by its type.
#include "base/properties.h"
#include "core/app.h"
#include "core/observer.h"
#include "core/tools.h"
#include "shell/action_commands.h"
#include "shell/action_store.h"
#include "shell/screens.h"
#include "shell/standard_actions.h"
#include <QGuiApplication>

namespace {

constexpr int kReuseWindowsParam = 4; // of group 0
constexpr char kActionLog[] = "50B6F62C6777484EA8D19A875D509EDF";

// Without further text the packages get an empty any. Otherwise it holds a TfwParams pointer to a
// local variable, valid just until NotifyPackages returns.
void CallPackage(const QString& name, const QString& extInfo)
{
    const PackageCall call = PackageCall::Read(extInfo);
    TfwParams params;
    params.SetValue("ExtInfo", call.rest);
    GetApp().NotifyPackages(call.code, name, call.rest.isEmpty() ? std::any() : std::any(static_cast<TfwParams*>(&params)));
}

// Without a leading colon macros give bare values, not SQL literals.
QString BareMacros(const QString& piece) { return GetTools().ReplaceMacros(piece, false); }

}

// The only way to a main action, from menus, shortcuts, favourites and the command line: the right is checked here.
void TfwActionStore::Dispatch(TfwActionInfoEx& info)
{
    if (IsRestricted(info)) return;
    const QString name = info.action->objectName();
    // A system action with a standard command runs that, even if a built-in function is set; the
    // stored type counts last.
    if (const StandardAction* standard = info.system ? FindStandardAction(name) : nullptr) {
        standard->run(area_);
    } else if (info.builtIn) {
        info.builtIn();
    } else {
        RunType(info.type, name, info.extInfo);
    }
}

void TfwActionStore::RunType(int type, const QString& name, const QString& extInfo)
{
    // Unknown types do nothing and leave no trace in the log.
    if (type != kCallsPackage && type != kTellsScreen && type != kOpensForm && type != kStartsFile) return;
    GetApp().WriteLog(kActionLog, QStringLiteral("Action %1 executed.").arg(name));
    switch (type) {
    case kCallsPackage: CallPackage(name, extInfo); break;
    case kTellsScreen:
        if (IfwScreen* screen = Screens().GetActiveMDIForm()) screen->ActionNotify(name, {});
        break;
    case kOpensForm: OpenForm(extInfo); break;
    case kStartsFile: RunFile(extInfo); break;
    }
}

// By default a form already open may be reused; holding Shift, or the parameter being off, asks
// for a new window.
void TfwActionStore::OpenForm(const QString& extInfo)
{
    if (extInfo.isEmpty()) return;
    const bool newWindow = !GetApp().GetParam(0, kReuseWindowsParam).ToBool() || (QGuiApplication::keyboardModifiers() & Qt::ShiftModifier);
    // "abc.Form" gives "Form"; without a dot indexOf returns -1, so the text is taken from 0 and
    // stays whole. The bare name serves for containers, while OpenForm gets the full one.
    const QString bareName = extInfo.mid(extInfo.indexOf('.') + 1);
    if (Screens().IsContainer(bareName))
        Screens().OpenContainer(bareName, newWindow);
    else
        Screens().OpenForm(extInfo, newWindow);
}

void TfwActionStore::RunFile(const QString& extInfo)
{
    if (extInfo.isEmpty()) return;
    // The macros are passed as a function, so they are replaced after the text has been split.
    const FileCommand command = FileCommand::Read(extInfo, BareMacros);
    if (command.Start()) return;
    FwMessageDlg(
        QStringLiteral("Chyba při spuštění souboru.\r\nSoubor: %1\r\nParametry: %2").arg(command.file, command.arguments.join(' ')),
        DialogType::Information);
}

// The screen that runs it has hidden what its user may not do.
void TfwActionStore::RunChild(const Pattern& pattern)
{
    // A command known for the name comes before the stored type, which then isn't looked at.
    const ScreenCommand* command = FindScreenCommand(pattern.name);
    if (!command) {
        RunType(pattern.type, pattern.name, pattern.extInfo);
        return;
    }
    IfwScreen* screen = Screens().GetActiveMDIForm();
    if (!screen) return;
    // Has to be told before the command runs.
    if (pattern.name.compare(QLatin1StringView("actTreeState"), Qt::CaseInsensitive) == 0) Screens().TreeStateChanges();
    command->run(*screen);
}

// Until screens_ is set, callers get one shared empty object, so they needn't test for null
// themselves.
IfwScreens& TfwActionStore::Screens() const
{
    static IfwScreens none;
    return screens_ ? *screens_ : none;
}
