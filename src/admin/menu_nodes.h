// Where actions stand in menus and toolbars: nodes of _ActionStruct, each below another one or at the top. Every function is one
// transaction; what goes wrong in it throws Error and undoes all of it.
#pragma once
#include "core/db.h"

// Behind those that are there; without a parent at the top, without an action a separator. `structure` is acsGroup. Answers its key.
QString AddMenuNode(int structure, const Variant& parent, const Variant& action);

// Takes the target's place when both stand below the same node, else the one behind it.
void MoveMenuNode(const QString& node, const QString& target);
void MoveMenuNodeInto(const QString& node, const QString& submenu); // as its last one

void DeleteMenuNode(const QString& node, bool physically = GetDB().GetPhysicalDelete()); // with all below it
void DeleteActionNodes(const QString& action, bool physically = GetDB().GetPhysicalDelete()); // wherever the action stands
