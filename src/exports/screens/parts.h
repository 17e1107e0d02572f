// What the screens of this folder are put together from.
#pragma once
#include "core/db.h"
#include "payroll/screens/sheets.h"
#include <QLabel>
#include <QLineEdit>

// What was built before its month was closed may have missed the last changes.
inline bool ConfirmBuiltEarly(const char* what, int period)
{
    const bool isClosed = GetDB().GetInt(QStringLiteral("SELECT obdStav FROM cisObdobi WHERE obdId=%1").arg(period)) == 2;
    return Asks(isClosed ? QStringLiteral("%1 byly sestaveny přes uzávěrkou. Použít ?").arg(QString::fromUtf8(what))
                         : QStringLiteral("Provést export před uzávěrkou období ?"));
}

// A survey's rows can be corrected, and are built as a whole.
inline bool ConfirmDataAgain()
{
    return ConfirmRisk(QStringLiteral("Údaje jsou již sestaveny. Sestavit znovu?\r\rCo v nich bylo opraveno, se ztratí."));
}

// Screens open with the newest month: of earlier ones that lack something, the newest first, a red line tells.
inline void TellMonths(QLabel& label, const char* what, const QStringList& months)
{
    constexpr int kShown = 3;
    label.setVisible(!months.isEmpty());
    label.setText(QStringLiteral("<font color='red'>%1 v období: %2</font>")
                      .arg(QString::fromUtf8(what), months.mid(0, kShown).join(", ") + (months.size() > kShown ? " ..." : "")));
}

// Says in grey what belongs into it, while it is empty.
inline Node Prompted(const Node& edit, const char* text)
{
    return edit.With([text](QWidget& control) { control.findChild<QLineEdit*>()->setPlaceholderText(QString::fromUtf8(text)); });
}
