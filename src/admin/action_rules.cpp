/*
 * Holds the rules that a stored action has to meet. A name must be an identifier that no other
 * valid action has, and a hot key must be one that neither types text nor leads through a list.
 * The checks ask the database and throw when a rule is broken, so callers run them before they
 * write. HotKeyText gives the text form in which keys are stored, and FindActionOfKey searches for
 * that very form.
 */
#include "admin/action_rules.h"
#include "admin/menu_nodes.h"
#include "base/sql_literals.h"
#include "base/texts.h"
#include "core/right_keys.h"
#include <algorithm>
#include <span>

namespace {

// They move through the list, correct the cell or end its editor.
constexpr Qt::Key kOfTheCell[] = {Qt::Key_Backspace, Qt::Key_Delete, Qt::Key_Return, Qt::Key_Enter, Qt::Key_Up, Qt::Key_Down, Qt::Key_Left,
    Qt::Key_Right, Qt::Key_PageUp, Qt::Key_PageDown, Qt::Key_Home, Qt::Key_End};
// These are refused with any modifiers, the keys above only without one: Ctrl+Del can be a hot
// key, Ctrl+Tab can't.
constexpr Qt::Key kNever[] = {Qt::Key_Tab, Qt::Key_Backtab, Qt::Key_Escape, Qt::Key_Shift, Qt::Key_Control, Qt::Key_Alt, Qt::Key_AltGr,
    Qt::Key_Meta, Qt::Key_Super_L, Qt::Key_Super_R, Qt::Key_CapsLock, Qt::Key_NumLock, Qt::Key_ScrollLock, Qt::Key_unknown, Qt::Key(0)};

bool IsOneOf(std::span<const Qt::Key> keys, Qt::Key key) { return std::ranges::find(keys, key) != keys.end(); }

}

void CheckActionName(const QString& action, const QString& name)
{
    // A name that the conversion would change is refused, not corrected.
    if (TextToIdentifier(name) != name) throw Error(QStringLiteral("Chybné actName!"));
    // UPPER on both sides makes "Print" and "PRINT" duplicates. The action's own ID is left out,
    // or it couldn't be saved again under its name.
    if (GetDB().Exists(
            "_Actions WHERE actValid<>0 AND UPPER(actName)=UPPER(@name) AND actID<>@action", {{"name", name}, {"action", action}}))
        throw Error(QStringLiteral("Duplikované actName!"));
}

void AddActionRight(const QString& action)
{
    if (!GetDB().AddRightObject(CreateGuidID(), rights::kActions, obt::kAction, action)) throw SilentAbort(); // it was told
}

void DeleteActionUses(const QString& action)
{
    GetDB().RunInTransaction([&] {
        DeleteActionNodes(action);
        if (!GetDB().DeleteRightObjects(obt::kAction, action)) throw SilentAbort();
        return true;
    });
}

bool TypesText(QKeyCombination key)
{
    // Qt numbers the keys with a character below Key_Escape, so a letter types text alone or with
    // Shift, while Ctrl, Alt or Meta makes a command of it.
    return key.key() < Qt::Key_Escape && !(key.keyboardModifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
}

QString HotKeyText(QKeyCombination key)
{
    // Without the keypad flag a key of the numeric pad gives the same text as its twin on the main
    // block.
    const Qt::KeyboardModifiers modifiers = key.keyboardModifiers() & ~Qt::KeypadModifier;
    const bool opensList = key.key() == Qt::Key_Down && modifiers == Qt::AltModifier; // in every cell of the program
    if (TypesText(key) || IsOneOf(kNever, key.key()) || opensList || (modifiers == Qt::NoModifier && IsOneOf(kOfTheCell, key.key())))
        return {};
    return QKeySequence(QKeyCombination(modifiers, key.key())).toString(QKeySequence::PortableText);
}

QString FindActionOfKey(const QString& hotKey, const QString& except)
{
    return GetDB()
        .Value("SELECT TOP 1 actName FROM _Actions WHERE actValid<>0 AND actHotKey=@key AND actID<>@except",
            {{"key", hotKey}, {"except", except}})
        .ToText();
}

QStringList UsualHotKeys()
{
    QStringList keys;
    const auto add = [&](const char* modifiers, int first, int last) {
        for (int key = first; key <= last; ++key)
            keys += QString::fromLatin1(modifiers) + QKeySequence(key).toString(QKeySequence::PortableText);
    };
    for (const char* const modifiers : {"Ctrl+", "Ctrl+Alt+"}) add(modifiers, Qt::Key_A, Qt::Key_Z);
    for (const char* const modifiers : {"", "Ctrl+", "Shift+", "Ctrl+Shift+"}) add(modifiers, Qt::Key_F1, Qt::Key_F12);
    return keys + QStringList{"Ins", "Shift+Ins", "Ctrl+Ins", "Del", "Shift+Del", "Ctrl+Del", "Alt+Backspace", "Alt+Shift+Backspace"};
}
