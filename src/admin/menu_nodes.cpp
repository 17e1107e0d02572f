#include "admin/menu_nodes.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include <algorithm>

namespace {

struct MenuNode {
    QString id;
    int stored, position;
};
using MenuLevel = std::vector<MenuNode>; // those below the same node, in their order

struct MenuPlace {
    int structure;
    Variant parent;
};

MenuPlace PlaceOf(const QString& node)
{
    QueryRows found("SELECT acsGroup,acsParent_acsID FROM _ActionStruct WHERE acsID=@id AND acsValid<>0", {{"id", node}});
    if (!found.Next()) throw Error(InLanguage("Položka mezitím zmizela. Obnovte seznam.", "The item is gone meanwhile. Refresh the list."));
    return {found.Int("acsGroup"), found["acsParent_acsID"]};
}

// Positions grow from node to node, with gaps. Where two are alike the second one moves on.
MenuLevel ReadLevel(const MenuPlace& place)
{
    MenuLevel level;
    for (QueryRows row("SELECT acsID,acsPosition FROM _ActionStruct WHERE acsValid<>0 AND acsGroup=@structure AND "
                       "ISNULL(acsParent_acsID,'')=ISNULL(@parent,'') ORDER BY acsPosition",
             {{"structure", place.structure}, {"parent", place.parent}});
         row.Next();) {
        const int stored = row.Int("acsPosition");
        level.push_back({row.Text("acsID"), stored, level.empty() ? stored : std::max(stored, level.back().position + 1)});
    }
    return level;
}

void WriteLevel(const MenuLevel& level)
{
    for (const MenuNode& node : level)
        if (node.position != node.stored)
            GetDB().Run("UPDATE _ActionStruct SET acsPosition=@position WHERE acsID=@id", {{"position", node.position}, {"id", node.id}});
}

MenuLevel::iterator FindNode(MenuLevel& level, const QString& id) { return std::ranges::find(level, id, &MenuNode::id); }

void NumberNodes(MenuLevel::iterator node, MenuLevel::iterator end, int position)
{
    for (; node != end; ++node) node->position = position++;
}

// Those between the two close up to where the moved one stood.
void TakePlace(MenuLevel::iterator moved, MenuLevel::iterator target)
{
    const int position = target->position;
    if (target < moved)
        NumberNodes(target, moved, position + 1);
    else
        NumberNodes(moved + 1, target + 1, position - int(target - moved));
    moved->position = position;
}

int BehindLast(const MenuPlace& place)
{
    const MenuLevel level = ReadLevel(place);
    return level.empty() ? 1 : level.back().position + 1;
}

void HangNode(const QString& node, const MenuPlace& place, int position)
{
    MenuLevel left = ReadLevel(PlaceOf(node));
    const auto gone = FindNode(left, node);
    NumberNodes(gone + 1, left.end(), gone->position);
    gone->position = position;
    WriteLevel(left);
    GetDB().Run("UPDATE _ActionStruct SET acsParent_acsID=@parent WHERE acsID=@id", {{"parent", place.parent}, {"id", node}});
}

void RequireOutside(const QString& node, const QString& target)
{
    for (Variant above = target; !above.IsNull(); above = PlaceOf(above.ToText()).parent)
        if (above.ToText() == node)
            throw Error(InLanguage("Položku nelze přesunout pod sebe samu.", "An item cannot be moved below itself."));
}

QStringList MenuNodeKeys(const char* condition, const QString& id)
{
    QStringList keys;
    for (QueryRows row("SELECT acsID FROM _ActionStruct WHERE " + QString::fromLatin1(condition), {{"id", id}}); row.Next();)
        keys += row.Text("acsID");
    return keys;
}

void RemoveNodes(QStringList nodes, bool physically, bool withAllBelow)
{
    for (qsizetype i = 0; withAllBelow && i < nodes.size(); ++i)
        for (const QString& child : MenuNodeKeys("acsParent_acsID=@id", nodes.at(i)))
            if (!nodes.contains(child)) nodes += child;
    for (const QString& node : nodes)
        GetDB().Run(physically ? "DELETE FROM _ActionStruct WHERE acsID=@id"
                               : "UPDATE _ActionStruct SET acsValid=0,acsLastUpdated=GETDATE() WHERE acsID=@id",
            {{"id", node}});
}

}

QString AddMenuNode(int structure, const Variant& parent, const Variant& action)
{
    const QString id = CreateGuidID();
    GetDB().RunInTransaction([&] {
        if (!parent.IsNull()) PlaceOf(parent.ToText()); // is still there
        GetDB().Run("INSERT INTO _ActionStruct (acsID,acsParent_acsID,acs_actID,acsGroup,acsPosition,acsLastUpdated) VALUES "
                    "(@id,@parent,@action,@structure,@position,GETDATE())",
            {{"id", id}, {"parent", parent}, {"action", action}, {"structure", structure}, {"position", BehindLast({structure, parent})}});
        return true;
    });
    return id;
}

void MoveMenuNode(const QString& node, const QString& target)
{
    GetDB().RunInTransaction([&] {
        RequireOutside(node, target);
        const MenuPlace place = PlaceOf(target);
        MenuLevel level = ReadLevel(place);
        const auto there = FindNode(level, target);
        if (const auto moved = FindNode(level, node); moved != level.end()) {
            TakePlace(moved, there);
            WriteLevel(level);
            return true;
        }
        const int position = there->position + 1;
        NumberNodes(there + 1, level.end(), position + 1);
        WriteLevel(level);
        HangNode(node, place, position);
        return true;
    });
}

void MoveMenuNodeInto(const QString& node, const QString& submenu)
{
    GetDB().RunInTransaction([&] {
        RequireOutside(node, submenu);
        const MenuPlace place{PlaceOf(submenu).structure, submenu};
        HangNode(node, place, BehindLast(place));
        return true;
    });
}

void DeleteMenuNode(const QString& node, bool physically)
{
    GetDB().RunInTransaction([&] {
        RemoveNodes({node}, physically, true);
        return true;
    });
}

// Marked as deleted, the nodes of a submenu take those below them out of sight.
void DeleteActionNodes(const QString& action, bool physically)
{
    GetDB().RunInTransaction([&] {
        RemoveNodes(MenuNodeKeys("acs_actID=@id", action), physically, physically);
        return true;
    });
}
