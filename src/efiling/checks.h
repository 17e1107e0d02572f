// What records lack before an office takes them, as rows of infProtokol. Nobody is kept from saving.
#pragma once
#include "efiling/filing.h"
#include <span>

struct CheckedField {
    const char *column, *label;
    const char* classes; // letters of CheckAllowedChars; "": any character
    const char* needed; // a digit for each kind of the document: 0 no, 1 yes, 9 not tested at all; others as the form says
};

// Of one record or of ten thousand: Store deletes the earlier findings of all records named, and writes the new ones at once.
class FilingFindings {
public:
    explicit FilingFindings(const FilingType& type)
        : type_(type)
    {
    }
    bool takesAnyCharacter = false; // what `Check` finds to be forbidden is told, and the record stays correct
    void Begin(int record, int period); // what follows is its
    void Add(const QString& text, const QString& place = {}, bool isFault = true); // the place: where in the record
    using IsNeeded = std::function<bool(const CheckedField& field, char digit)>; // for digits between 1 and 9
    void Check(std::span<const CheckedField> fields, int kind, const RecordValues& record, const IsNeeded& isNeeded = {}); // kinds from 0
    bool HasFault() const { return !faulty_.empty() && faulty_.back() == records_.back(); } // the present record
    void Store();
    void MarkRecords(); // says in each whether it is correct (prefixCorrect)

private:
    const FilingType& type_;
    int period_ = 0;
    std::vector<int> records_, faulty_;
    std::vector<Variant> cells_;
};

// Checks the records by what their type says, stores the findings and marks the records.
void CheckFilings(const FilingType& type, const std::vector<int>& records);

// A alphabetic, H hexadecimal, L slashes, M a blank, N digits, P plus, Z punctuation. Without classes everything is allowed. `offending`
// gets the others in their order.
bool CheckAllowedChars(const QString& value, const char* classes, QString& offending);
