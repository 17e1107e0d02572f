/*
 * Builds and compares the digests kept for a password: one of the password alone and, for some
 * users, one that mixes in the normalised user ID. Matches works them out through Of, so both
 * follow the same rules.
 */
#include "core/password.h"
#include "base/coding.h"
#include "base/sql_literals.h"
#include "core/app.h"

StoredPassword StoredPassword::Of(const QString& userID, const QString& password, bool isAdmin, bool mayBind)
{
    const QString id = NormalizeGuidID(userID);
    StoredPassword stored{MD5Hex(password), {}};
    if (id == QLatin1StringView(kSystemUserID))
        stored.internal = MD5Hex(id + password);
    else if (isAdmin && mayBind)
        stored.internal = MD5Hex(password + id);
    return stored;
}

bool StoredPassword::Matches(const QString& userID, const QString& password, bool isAdmin) const
{
    const StoredPassword right = Of(userID, password, isAdmin);
    // When Of gives no `internal`, the stored one is not looked at, so a value left there does no
    // harm to the comparison.
    return pass == right.pass && (right.internal.isEmpty() || internal == right.internal);
}
