// Pages of screens, and places that are filled from the top.
#pragma once
#include "controls/page_control.h"
#include <QBoxLayout>

inline QBoxLayout& Filled(QWidget& place)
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
