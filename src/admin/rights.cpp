/*
 * Answers what the user who works may see or change, and writes memberships, grants, parents and
 * administrator flags of rights. The questions go through IsAmong to table functions in the
 * database. The writers ask them again inside their transaction and throw Error by way of Need,
 * while the checks for deletion and for a new right show a message and return false. Taking
 * something back removes the dependent reports first, because that query still reads the
 * memberships and grants about to go.
 */
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include <array>

namespace {

// `list` is one of the functions that say what somebody may see or change.
bool IsAmong(const char* list, const QString& key)
{
    // A function's name can't be an SQL parameter, so it is put into the text and has to be a
    // literal of this file; the user and the key are bound.
    return GetDB().Exists(
        QStringLiteral("dbo.%1(@user) WHERE ID=@key").arg(QLatin1StringView(list)), {{"user", GetApp().GetUserID()}, {"key", key}});
}

// Stands before the first write of a transaction: the throw leaves the callback, so nothing after
// it runs.
void Need(bool allowed)
{
    if (!allowed) throw Error(QString::fromUtf8(kNoRight));
}

void Tell(const QString& text) { FwMessageDlg(text, DialogType::Information); }

// Both keys go through NormalizeGuidID and case is ignored, so that one key in two spellings still
// counts as the same.
bool SameKey(const QString& a, const QString& b) { return NormalizeGuidID(a).compare(NormalizeGuidID(b), Qt::CaseInsensitive) == 0; }

// True also means that the user was told, so the caller just gives up. The select has to return
// the flag and take the key as @id.
bool IsSystemRow(const char* select, const QString& key)
{
    if (!GetDB().Value(QString::fromLatin1(select), {{"id", key}}).ToBool()) return false;
    Tell(QStringLiteral("Tato hodnota je systémová a nesmí být smazána."));
    return true;
}

// Statements in their order; @id is the user or group.
constexpr std::array kDeletions = {
    "DELETE FROM _UsrGrpRights WHERE ugr_usgID=@id",
    "DELETE FROM _Users2Groups WHERE u2g_usgID=@id",
    "DELETE FROM _Users2Groups WHERE u2gUser_usgID=@id",
    "DELETE FROM _PropertyStore WHERE pse_usgID=@id",
    "DELETE FROM _UserDefValues WHERE udv_usgID=@id",
    "UPDATE _Filters SET flt_usgID=NULL,fltLastUpdated=GETDATE() WHERE flt_usgID=@id AND fltPublic<>0", // others use them
    "DELETE FROM _LangText WHERE lnt_obtID=16 AND lntObjectID IN (SELECT fltID FROM _Filters WHERE flt_usgID=@id)",
    "DELETE FROM _FiltersColumn WHERE flc_fltID IN (SELECT fltID FROM _Filters WHERE flt_usgID=@id)",
    "DELETE FROM _Filters WHERE flt_usgID=@id",
    "DELETE FROM _UsersGroups WHERE usgID=@id",
};
// Rows stay here, so public filters keep their owner and only those with fltPublic=0 are marked.
// kDeletions has to make the public ones ownerless first, since its later statements take whatever
// filter still has this owner.
constexpr std::array kInvalidations = {
    "UPDATE _UsrGrpRights SET ugrValid=0,ugrLastUpdated=GETDATE() WHERE ugr_usgID=@id",
    "UPDATE _Users2Groups SET u2gValid=0,u2gLastUpdated=GETDATE() WHERE u2g_usgID=@id",
    "UPDATE _Users2Groups SET u2gValid=0,u2gLastUpdated=GETDATE() WHERE u2gUser_usgID=@id",
    "UPDATE _PropertyStore SET pseValid=0,pseLastUpdated=GETDATE() WHERE pse_usgID=@id",
    "UPDATE _FiltersColumn SET flcValid=0 WHERE flc_fltID IN (SELECT fltID FROM _Filters WHERE flt_usgID=@id AND fltPublic=0)",
    "UPDATE _Filters SET fltValid=0 WHERE flt_usgID=@id AND fltPublic=0",
    "UPDATE _UsersGroups SET usgValid=0,usgLastUpdated=GETDATE() WHERE usgID=@id",
};

// Before a right is taken back: whoever has it from `holder` alone loses the reports that he was assigned. Of one member and one right, or,
// where that is empty, of all.
void TakeReportsAlong(const QString& holder, const QString& user, const QString& right)
{
    // A report goes when the holder grants its right to the member, unless NOT EXISTS finds
    // another holder who gives him the same right. With groups A and B both granting it, leaving A
    // keeps the report and leaving B afterwards takes it. Run this before the membership or grant
    // is changed, or the joins find nothing.
    GetDB().Run(
        "DELETE FROM sesRepPrava WHERE (@user='' OR srp_usgId=@user) AND EXISTS (SELECT * FROM Reports INNER JOIN _RightObjects ON "
        "rigObjectID=repID AND rig_obtID=10 AND rigValid<>0 INNER JOIN _UsrGrpRights ON ugr_rigID=rigID AND ugrValid<>0 INNER JOIN "
        "_Users2Groups ON u2g_usgID=ugr_usgID AND u2gValid<>0 WHERE repReportName=srp_repId AND u2gUser_usgID=srp_usgId AND "
        "ugr_usgID=@holder AND (@right='' OR rigID=@right) AND NOT EXISTS (SELECT * FROM _UsrGrpRights O INNER JOIN _Users2Groups M ON "
        "M.u2g_usgID=O.ugr_usgID AND M.u2gValid<>0 WHERE O.ugr_rigID=rigID AND O.ugrValid<>0 AND O.ugr_usgID<>@holder AND "
        "M.u2gUser_usgID=srp_usgId))",
        {{"holder", holder}, {"user", user}, {"right", right}});
}

}

bool MayEditUser(const QString& user) { return IsAmong("VisibleUsers", user); }
// A holder may be of either kind: a group is found among the changeable groups, a user among the
// visible users.
bool MayChangeHolder(const QString& holder) { return IsAmong("ChangeableGroups", holder) || IsAmong("VisibleUsers", holder); }
bool MaySeeRight(const QString& right) { return IsAmong("VisibleRights", right); }

// Counts the reports, makes the change, counts again and returns false from the transaction to
// undo it. With 12 rows before and 9 after, lost is 3 and the question names 3; with 0 nothing is
// asked. The change isn't in force afterwards: the caller has to make it once this returns true.
bool ConfirmLostReports(const std::function<void()>& change)
{
    const auto count = [] { return GetDB().Value("SELECT COUNT(*) FROM sesRepPrava").ToInt(); };
    qint64 lost = 0;
    GetDB().RunInTransaction([&] {
        lost = count();
        change();
        lost -= count();
        return false;
    });
    const QString question = InLanguage("Kdo tím právo ztratí, přijde i o přiřazené sestavy (%1). Vrácením práva se nevrátí. Pokračovat?",
        "Assigned reports (%1) will be taken away, too, and don't come back with the right. Continue?");
    return lost == 0 || ConfirmRisk(question.arg(lost));
}

void SetMembership(const QString& group, const QString& user, bool member, Revoked revoked)
{
    const std::vector<SqlParameter> keys = {{"group", group}, {"user", user}};
    const QString row = QStringLiteral(" WHERE u2g_usgID=@group AND u2gUser_usgID=@user");
    GetDB().RunInTransaction([&] {
        Need(IsAmong("ChangeableGroups", group) && IsAmong("VisibleUsers", user));
        // The membership must still be valid here, or the query wouldn't see what the group gave
        // this user. The empty right stands for all rights of the group.
        if (!member) TakeReportsAlong(group, user, {});
        // The insert runs only when the update hit no row, so a membership once marked invalid is
        // revived and not doubled. @@ROWCOUNT speaks of the statement just before it; nothing may
        // come between the two.
        if (member)
            GetDB().Run("UPDATE _Users2Groups SET u2gValid=1,u2gLastUpdated=GETDATE()" + row
                    + " IF @@ROWCOUNT=0 INSERT INTO _Users2Groups (u2g_usgID,u2gUser_usgID,u2gLastUpdated) VALUES (@group,@user,GETDATE())",
                keys);
        else if (revoked == Revoked::Deleted)
            GetDB().Run("DELETE FROM _Users2Groups" + row, keys);
        else
            GetDB().Run("UPDATE _Users2Groups SET u2gValid=0,u2gLastUpdated=GETDATE()" + row, keys);
        return true;
    });
}

void SetGrant(const QString& holder, const QString& right, Right level, Revoked revoked)
{
    const std::vector<SqlParameter> values = {{"holder", holder}, {"right", right}, {"readOnly", level == Right::ReadOnly ? 1 : 0}};
    const QString row = QStringLiteral(" WHERE ugr_usgID=@holder AND ugr_rigID=@right");
    GetDB().RunInTransaction([&] {
        Need(MayChangeHolder(holder) && MaySeeRight(right));
        // Only Right::None costs reports; a step from Full to ReadOnly leaves them. The empty user
        // stands for all members of the holder.
        if (level == Right::None) TakeReportsAlong(holder, {}, right);
        if (level != Right::None)
            GetDB().Run("UPDATE _UsrGrpRights SET ugrValid=1,ugrReadOnly=@readOnly,ugrLastUpdated=GETDATE()" + row
                    + " IF @@ROWCOUNT=0 INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly,ugrLastUpdated) VALUES "
                      "(@holder,@right,@readOnly,GETDATE())",
                values);
        else if (revoked == Revoked::Deleted)
            GetDB().Run("DELETE FROM _UsrGrpRights" + row, values);
        else
            GetDB().Run("UPDATE _UsrGrpRights SET ugrValid=0,ugrLastUpdated=GETDATE()" + row, values);
        return true;
    });
}

// All below it that are still open when it becomes the administrators', all above it that aren't when it no longer is.
static QString ToggledWith(const QString& right)
{
    // The right's own flag picks both the direction and the rows. With C below B below A, clearing
    // a set C also clears B and A where they are set, and setting A also sets B and C where they
    // aren't.
    const bool isSet = GetDB().GetBool("SELECT rigAdmin FROM _RightObjects WHERE rigID=" + VarToQuotedStr(right));
    return QStringLiteral(" WHERE ISNULL(rigAdmin,0)=%1 AND (rigID=@right OR rigID IN (SELECT ID FROM dbo.%2(@right)))")
        .arg(isSet ? "1" : "0", isSet ? "RightObjectGetParents" : "RightObjectGetChildren");
}

int CountToggledRights(const QString& right)
{
    return int(GetDB().Value("SELECT COUNT(*) FROM _RightObjects" + ToggledWith(right), {{"right", right}}).ToInt());
}

void ToggleAdministratorsRight(const QString& right)
{
    GetDB().RunInTransaction([&] {
        Need(GetApp().IsAdmin());
        // 1-ISNULL(rigAdmin,0) makes 1 of NULL and 0, and 0 of 1. The condition lets through rows
        // of one state only, so they all end up alike.
        GetDB().Run(
            "UPDATE _RightObjects SET rigAdmin=1-ISNULL(rigAdmin,0),rigLastUpdated=GETDATE()" + ToggledWith(right), {{"right", right}});
        return true;
    });
}

bool CheckHolderDeletion(const QString& holder)
{
    // Comes first because a system row has a message of its own; the other refusals share
    // kNoRight.
    if (IsSystemRow("SELECT usgSystem FROM _UsersGroups WHERE usgID=@id", holder)) return false;
    if (MayChangeHolder(holder) && !SameKey(holder, GetApp().GetUserID())) return true;
    Tell(QString::fromUtf8(kNoRight));
    return false;
}

bool CheckRightDeletion(const QString& right)
{
    if (IsSystemRow("SELECT rigSystem FROM _RightObjects WHERE rigID=@id", right)) return false;
    // One valid right directly below this one that the user can't see is enough to stop the
    // deletion.
    const bool isPartHidden = GetDB().Exists("_RightObjects WHERE rigValid<>0 AND rigParent_rigID=@right AND rigID NOT IN (SELECT "
                                             "ID FROM dbo.VisibleRights(@user))",
        {{"right", right}, {"user", GetApp().GetUserID()}});
    if (MaySeeRight(right) && !isPartHidden) return true; // what guards parts of a form holds only below the form's right
    Tell(QString::fromUtf8(kNoRight));
    return false;
}

// A failed check returns false from the transaction after the user was told; an Error from a
// statement is caught outside it and shown. Callers get false both times and need no message.
bool DeleteUserOrGroup(const QString& holder, bool physically)
{
    try {
        return GetDB().RunInTransaction([&] {
            if (!CheckHolderDeletion(holder)) return false;
            const auto run = [&](const char* statement) { GetDB().Run(QString::fromLatin1(statement), {{"id", holder}}); };
            TakeReportsAlong(holder, {}, {});
            if (physically)
                for (const char* const statement : kDeletions) run(statement);
            else
                for (const char* const statement : kInvalidations) run(statement);
            return true;
        });
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

bool DeleteUserOrGroup(const QString& holder) { return DeleteUserOrGroup(holder, GetDB().GetPhysicalDelete()); }

bool CheckNewRight(int objectType, const QString& object, const QString& parent)
{
    if (objectType == obt::kRightObject) return true;
    const auto count = [](const QString& condition) {
        return GetDB().GetInt("SELECT COUNT(*) FROM _RightObjects WHERE rigValid<>0 AND " + condition);
    };
    const bool isOnScreen = objectType == obt::kAction
        && count(QStringLiteral("rig_obtID IN (%1,%2) AND rigID=%3").arg(obt::kForm).arg(obt::kDataSet).arg(VarToQuotedStr(parent))) > 0;
    // Normally one valid right of the same type and object is enough to refuse. For an action
    // below a form or dataset only rights hidden from the user count: if he sees the one on
    // another screen, he may add a second here.
    QString known = QStringLiteral("rig_obtID=%1 AND rigObjectID=%2").arg(objectType).arg(VarToQuotedStr(object));
    // Any right to an action opens it: a second one would be a way round the one that somebody may not see.
    if (isOnScreen)
        known += QStringLiteral(" AND rigID NOT IN (SELECT ID FROM dbo.VisibleRights(%1))").arg(VarToQuotedStr(GetApp().GetUserID()));
    if (count(known) == 0) return true;
    Tell(QStringLiteral("Práva k tomuto objektu již existují."));
    return false;
}

void MoveRight(const QString& right, const QString& parent)
{
    GetDB().RunInTransaction([&] {
        Need(MaySeeRight(right) && (parent.isEmpty() || MaySeeRight(parent)));
        const std::vector<SqlParameter> keys = {{"right", right}, {"parent", parent}};
        // Were B below A and A moved below B, the two would hang from each other and no longer
        // from the top. So the new parent may be neither the right itself nor one of its children.
        const bool isBelow = SameKey(right, parent) || GetDB().Exists("dbo.RightObjectGetChildren(@right) WHERE ID=@parent", keys);
        if (isBelow) throw Error(QStringLiteral("Nelze nastavit právo jako podřízené svému podřízenému."));
        GetDB().Run("UPDATE _RightObjects SET rigParent_rigID=NULLIF(@parent,''),rigLastUpdated=GETDATE() WHERE rigID=@right", keys);
        return true;
    });
}
