// Captions and formats that controls and reports share by a code.
#pragma once
#include "core/db.h"

// An SQL expression: the key of the item that a code means for an object group, both given as expressions too. Without a group it is the
// installation's own.
inline QString RepositoryItemOf(const QString& code, const QString& group = QStringLiteral("(SELECT TOP 1 sogID FROM _Organization)"))
{
    return QStringLiteral("(SELECT TOP 1 W.iryID FROM _ItemRepository W INNER JOIN _ObjectGroup O ON W.iry_otgID=O.otgID WHERE "
                          "W.iryValid<>0 AND W.iryCode=%1 AND (O.otgLevel>1 OR O.otgID=%2) ORDER BY O.otgLevel)")
        .arg(code, group);
}
