// What belongs to a person or a subject: a list below its owner's record, which opens on its own too, with his name above it.
#pragma once
#include "forms/edit_list.h"

class TfrmOwnedList : public TfrmEditList {
protected:
    using TfrmEditList::TfrmEditList;

    bool TakePerson(const TfwParams& params); // that of "WhereValue"; false: there is none whom the user may see, and he was told
    bool TakeSubject(const TfwParams& params);
    Variant GetPersonKey() const; // of the master's record, else the one taken
    Variant GetSubjectKey() const;

private:
    bool TakeOwner(const TfwParams& params, const QString& sql, const char* where);
    void ShowOwner(const QString& number, const QString& name);

    Variant owner_; // of a list that opened on its own
};
