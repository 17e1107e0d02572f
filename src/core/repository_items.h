// Captions and formats that controls and reports share by a code.
#pragma once
#include "core/db.h"

// An SQL expression: the key of the item that this code, an expression too, means for this installation.
inline QString RepositoryItemOf(const QString& code)
{
    return QStringLiteral("(SELECT TOP 1 W.iryID FROM _ItemRepository W INNER JOIN _ObjectGroup O ON W.iry_otgID=O.otgID WHERE "
                          "W.iryValid<>0 AND W.iryCode=%1 AND %2 ORDER BY O.otgLevel)")
        .arg(code, QLatin1StringView(kCountedGroup));
}
