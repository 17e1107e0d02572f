// Rows ticked in a short list: wage codes, kinds.
//
//   TfrmHromVyber dialog(QStringLiteral("Seznam kódů"), "SELECT mdkodId AS Id, ... AS Text FROM mdkodZVP");
//   dialog.Ids = chosenBefore;
//   if (dialog.Execute()) Choose(dialog.Ids);
#pragma once
#include "forms/modal_form.h"

class TfwButton;
class TfwCheckListBox;

class TfrmHromVyber : public TfwModalForm {
public:
    // The rows have Id and Text, and Kod where the caller wants the codes. Without a query the list is empty.
    TfrmHromVyber(const QString& caption, const QString& sql, QWidget* parent = nullptr);

    QStringList Ids; // of the rows ticked: before, and after OK
    QStringList Codes; // after OK

    void accept() override;
    bool HandlesEnterKey() const override { return false; } // Space ticks, Enter is OK

protected:
    void showEvent(QShowEvent* event) override;

private:
    void TickAll(bool ticked);
    void EnableOk();

    QStringList ids_, codes_; // of all rows
    TfwCheckListBox* list_;
    TfwButton* ok_;
};
