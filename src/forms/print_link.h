// How a list is printed: the paper that the user chose in its preview. Kept with the layout.
#pragma once
#include "controls/named_properties.h"
#include <QObject>

class QPageLayout;
class QWidget;

class TfwPrintLink : public QObject, public PropertyOwner {
public:
    explicit TfwPrintLink(QWidget& list);
    Property<QString> PrinterPage{this, "PrinterPage"}; // paper, orientation, margins in millimetres: "A4;0;10;10;10;10"
    QPageLayout GetPage() const; // A4 until somebody chose another
    void SetPage(const QPageLayout& page);
};

TfwPrintLink& GetPrintLink(QWidget& list); // its name is that of the list and "Preview"
