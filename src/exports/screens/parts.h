// What the screens of this folder are put together from.
#pragma once
#include "core/db.h"
#include "payroll/screens/sheets.h"
#include <QLineEdit>

// What was built before its month was closed may have missed the last changes.
inline bool ConfirmBuiltEarly(const char* what, int period)
{
    const bool isClosed = GetDB().GetInt(QStringLiteral("SELECT obdStav FROM cisObdobi WHERE obdId=%1").arg(period)) == 2;
    return Asks(isClosed ? QStringLiteral("%1 byly sestaveny přes uzávěrkou. Použít ?").arg(QString::fromUtf8(what))
                         : QStringLiteral("Provést export před uzávěrkou období ?"));
}

// Says in grey what belongs into it, while it is empty.
inline Node Prompted(const Node& edit, const char* text)
{
    return edit.With([text](QWidget& control) { control.findChild<QLineEdit*>()->setPlaceholderText(QString::fromUtf8(text)); });
}
