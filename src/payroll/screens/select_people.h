// Employments or persons chosen from a list that the caller brings, to work with all of them at once.
//
//   TfrmHromVybOsob dialog;
//   dialog.srcVyber.SetDataSet(&people.GetDataSet());
//   if (dialog.Execute()) Enter(dialog.CollectSelected());
#pragma once
#include "forms/select_grid.h"

class TfrmHromVybOsob : public TfrmShdSelectGrid {
public:
    explicit TfrmHromVybOsob(const QString& formName = QStringLiteral("frmHromVybOsob"), QWidget* parent = nullptr);

    QString KeyFieldName = QStringLiteral("ID");
    // What the list's column Kod says of its first row: "P" employments, "O" persons, "B" persons with their primary employment.
    // "X" without that column.
    QString Kind() const;
    QStringList CollectSelected() const; // their keys, in the order shown; the user is told when the grid has no key

protected:
    void showEvent(QShowEvent* event) override;

private:
    void InitColumns();
    bool prepared_ = false;
};

QStringList ChoosePeople(const QString& offered); // from a query with such columns; nobody when the user cancels
