// What holds for stored actions, whoever writes them.
#pragma once
#include <QKeySequence>
#include <QString>

void CheckActionName(const QString& action, const QString& name); // throws Error when it is none, or another action's
void AddActionRight(const QString& action); // administrators have it at first
void DeleteActionUses(const QString& action); // its places in menus, and its rights

// As an action stores it. Empty for keys that can't be one: those that lead through a list, and Shift, Ctrl or Alt alone.
QString HotKeyText(QKeyCombination key);
bool TypesText(QKeyCombination key); // as a hot key it would be missing wherever somebody types
QStringList UsualHotKeys();
QString FindActionOfKey(const QString& hotKey, const QString& except = {}); // its name; with two of them the key would do nothing
