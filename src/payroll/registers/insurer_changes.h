// Changes that health insurers are told of: who is insured where, since when, and under which number.
#pragma once
#include "data/data_set.h"

struct InsuredPerson {
    Variant insurer; // subId
    QString number; // as the insurer knows it; without one of its own the birth number, else sex and date of birth
    QString birthNumber;
};
InsuredPerson GetInsuredPerson(const Variant& kdoId); // throws

bool IsCompleteChange(const DataSet& change); // a row of kdZmenyPoj

// What a change of the current month says otherwise than the person's record.
struct InsuredPersonUpdate {
    bool insurer = false, number = false;
    explicit operator bool() const { return insurer || number; }
};
InsuredPersonUpdate FindInsuredPersonUpdate(const DataSet& change);
void UpdateInsuredPerson(const DataSet& change, InsuredPersonUpdate what); // throws
