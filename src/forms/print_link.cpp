#include "forms/print_link.h"
#include <QPageLayout>
#include <QWidget>

TfwPrintLink::TfwPrintLink(QWidget& list)
    : QObject(&list)
{
    setObjectName(list.objectName() + "Preview");
}

QPageLayout TfwPrintLink::GetPage() const
{
    constexpr double kMargin = 10;
    QPageLayout page(QPageSize(QPageSize::A4), QPageLayout::Portrait, {kMargin, kMargin, kMargin, kMargin}, QPageLayout::Millimeter);
    const QStringList parts = PrinterPage().split(';');
    if (parts.size() != 6) return page;
    for (int id = 0; id <= QPageSize::LastPageSize; ++id)
        if (QPageSize::key(QPageSize::PageSizeId(id)) == parts[0]) page.setPageSize(QPageSize(QPageSize::PageSizeId(id)));
    page.setOrientation(parts[1].toInt() ? QPageLayout::Landscape : QPageLayout::Portrait);
    page.setMargins({parts[2].toDouble(), parts[3].toDouble(), parts[4].toDouble(), parts[5].toDouble()});
    return page;
}

void TfwPrintLink::SetPage(const QPageLayout& page)
{
    const QMarginsF margins = page.margins(QPageLayout::Millimeter);
    QStringList parts{page.pageSize().key(), QString::number(page.orientation() == QPageLayout::Landscape)};
    for (const double margin : {margins.left(), margins.top(), margins.right(), margins.bottom()}) parts.append(QString::number(margin));
    PrinterPage = parts.join(';');
}

TfwPrintLink& GetPrintLink(QWidget& list)
{
    for (QObject* child : list.children())
        if (auto* const link = dynamic_cast<TfwPrintLink*>(child)) return *link;
    return *new TfwPrintLink(list);
}
