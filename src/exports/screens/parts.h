// What the screens of this folder are put together from.
#pragma once
#include "controls/control_data.h"
#include "controls/custom_edit.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "core/observer.h"
#include <QBoxLayout>

inline QBoxLayout& Filled(QWidget& place) // by what is added, from the top
{
    auto* const rows = new QVBoxLayout(&place);
    rows->setContentsMargins(0, 0, 0, 0);
    return *rows;
}

inline TfwTabSheet* AddSheet(TfwPageControl& pages, const char* name, const char* caption)
{
    auto* const page = new TfwTabSheet(&pages);
    page->setObjectName(name);
    page->SetCaption(QString::fromUtf8(caption));
    page->SetPageControl(&pages);
    return page;
}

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
