// What belongs to a person or a subject: a list below its owner's record, which opens on its own too, with his name above it.
#pragma once
#include "forms/edit_list.h"

class TfrmOwnedList : public TfrmEditList {
public:
    void RefreshFromMaster() override;

protected:
    using TfrmEditList::TfrmEditList;

    bool TakePerson(const TfwParams& params); // that of "WhereValue"; false: there is none whom the user may see, and he was told
    bool TakeSubject(const TfwParams& params);
    Variant GetPersonKey() const; // of the master's record, else the one taken; null when his own data can't be seen
    Variant GetSubjectKey() const;

    bool CanAdd() const override { return TfrmEditList::CanAdd() && !IsPersonHidden(); }
    virtual bool IsOfEmployment() const { return false; } // the rows belong to the employment in hand, not to its person

private:
    bool TakeOwner(const TfwParams& params, const QString& sql, const char* where);
    void ShowOwner(const QString& number, const QString& name);
    bool IsPersonHidden() const; // the employment in hand is an old one of somebody who works elsewhere by now

    Variant owner_; // of a list that opened on its own
};
