// Lets the user pick one of several records.
#pragma once
#include "forms/modal_form.h"

class TfwGrid;

class TfrmRecordList : public TfwModalForm {
public:
    explicit TfrmRecordList(const QString& sql); // its first three columns: key, code, name. Throws.
    int RecordCount() const;
    QString GetSelectedID() const; // empty when there is none
    // Asks only where there is a choice.
    QString Pick();

private:
    TfwGrid* grid_;
};
