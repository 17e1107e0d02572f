// "Hromadná změna položky": one value for a column in all selected rows of its grid.
#pragma once
#include <QPointer>
#include <QStringList>

class QWidget;
class TfwGridColumn;

// Without a selection it changes the focused row. False: nothing was entered, or a row refused the value and the user gave up;
// the rows before it have the value.
bool ShowMassUpdate(TfwGridColumn& column);

// The entry of the menu over a screen's grid. The screen hands on what its ActionNotify hears.
class MassUpdateEntry {
public:
    explicit MassUpdateEntry(QStringList fields = {}, QStringList ownFields = {}) // that it changes, none: all; of one person each
        : fields_(std::move(fields))
        , ownFields_(std::move(ownFields))
    {
    }
    void ActionNotify(const QString& name, QWidget* grid);

private:
    void Offer(QWidget* grid);
    QStringList fields_, ownFields_;
    QPointer<TfwGridColumn> column_;
};
