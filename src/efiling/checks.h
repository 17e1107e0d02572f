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
    void AddOf(const char* column, const QString& text); // says all that there is to say of the column
    using IsNeeded = std::function<bool(const CheckedField& field, char digit)>; // for digits between 1 and 9
    void Check(std::span<const CheckedField> fields, int kind, const RecordValues& record, const IsNeeded& isNeeded = {}); // kinds from 0
    bool HasFault() const { return !faulty_.empty() && faulty_.back() == records_.back(); } // the present record
    void Store();
    void MarkRecords(); // says in each whether it is correct (prefixCorrect)

    void CheckDocument(const FilingRecords& records); // what the office's schema refuses in the present one

private:
    void MarkFaulty();
    const FilingType& type_;
    int period_ = 0;
    std::vector<int> records_, faulty_;
    QStringList named_; // columns that a finding of the present record tells of
    std::vector<Variant> cells_;
};

// Checks the records by what their type says, stores the findings and marks the records.
void CheckFilings(const FilingType& type, const std::vector<int>& records);

// What the office's schema refuses, with the record's place in the document, from 1; 0: it belongs to none.
std::vector<std::pair<int, QString>> FindRefused(const FilingType& type, const XmlText& document);
// Throws Error with all of it, and whose it is. `records`: the keys of those that stand in it.
void RequireTakeable(const FilingType& type, const XmlText& document, const std::vector<int>& records = {});

// A alphabetic, H hexadecimal, L slashes, M a blank, N digits, P plus, Z punctuation. Without classes everything is allowed. `offending`
// gets the others in their order.
bool CheckAllowedChars(const QString& value, const char* classes, QString& offending);
