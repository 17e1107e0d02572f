// What the screens of this folder are put together from.
#pragma once
#include "controls/page_control.h"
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

inline bool Asks(const QString& question) { return FwMessageDlg(question, DialogType::Confirmation, mbYesNo) == DialogResult::Yes; }
