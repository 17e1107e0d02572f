// What the screens of this folder are put together from.
#pragma once
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "core/db.h"
#include "core/observer.h"
#include "payroll/screens/sheets.h"

// What is being typed counts; false: an editor refuses it.
inline bool PostEditors(const QWidget& place)
{
    return std::ranges::all_of(
        DescendantsOf<CustomEdit>(place), [](CustomEdit* edit) { return !edit->isEnabled() || edit->PostEditValue(); });
}

inline bool Asks(const QString& question) { return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes; }

// What was built before its month was closed may have missed the last changes.
inline bool ConfirmBuiltEarly(const char* what, int period)
{
    const bool isClosed = GetDB().GetInt(QStringLiteral("SELECT obdStav FROM cisObdobi WHERE obdId=%1").arg(period)) == 2;
    return Asks(isClosed ? QStringLiteral("%1 byly sestaveny přes uzávěrkou. Použít ?").arg(QString::fromUtf8(what))
                         : QStringLiteral("Provést export před uzávěrkou období ?"));
}
