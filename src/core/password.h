// What the database keeps of a user's password.
#pragma once
#include <QString>

struct StoredPassword {
    QString pass; // usgPass
    QString internal; // usgInternal: binds an administrator's password to his account; empty for other users

    // `mayBind`: the password is set by the user himself or by the built-in administrator. Otherwise an administrator has to set
    // it again before he can log in.
    static StoredPassword Of(const QString& userID, const QString& password, bool isAdmin, bool mayBind = true);
    bool Matches(const QString& userID, const QString& password, bool isAdmin) const;
};
