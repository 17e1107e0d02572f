// Who may see and change which user, group and right; memberships and grants. Without windows: every screen asks here, and what it writes
// is tested here again. Lists are narrowed by dbo.VisibleUsers, dbo.VisibleRights and dbo.ChangeableGroups.
#pragma once
#include "core/app.h"

// What the user who works may do. A holder of rights is a user or a group.
bool MayEditUser(const QString& user);
bool MayChangeHolder(const QString& holder); // a group's name, members and rights; a user's groups and rights
bool MaySeeRight(const QString& right); // and grant it, change it, delete it

constexpr char kNoRight[] = "K této změně nemáte právo.";

// What becomes of a membership or grant that is taken back.
enum class Revoked { Deleted, MarkedInvalid };

// Both throw Error when that isn't allowed. A row that is there already is used again. Whoever loses the last right to a report loses it
// from his list of reports as well.
void SetMembership(const QString& group, const QString& user, bool member, Revoked revoked);
void SetGrant(const QString& holder, const QString& right, Right level, Revoked revoked);

// Asks when assigned reports would go with the change, which is tried and undone: they don't come back with the right.
bool ConfirmLostReports(const std::function<void()>& change);

// Hides a right from everybody but administrators, with all below it, or shows it again, with all that it hangs below.
void ToggleAdministratorsRight(const QString& right);
int CountToggledRights(const QString& right); // itself and those that would change with it

// What stands in the way of deleting it: a system row, the user himself, somebody he may not change. False: he was told.
bool CheckHolderDeletion(const QString& holder);
bool CheckRightDeletion(const QString& right);
// With all that belongs to it, or nothing; false after an error, which was shown. `physically`: else its rows are marked invalid.
bool DeleteUserOrGroup(const QString& holder, bool physically);
bool DeleteUserOrGroup(const QString& holder);

// Whether the object may get a right below that parent: one is enough, but an action can have one on each screen. False: he was told.
bool CheckNewRight(int objectType, const QString& object, const QString& parent);
// Below another one, or to the top. Throws Error when that isn't allowed, or when it would hang below itself.
void MoveRight(const QString& right, const QString& parent);
