// The kinds of data that can be imported: where each goes, and what of a source's row is written there.
#pragma once
#include "imports/schemas.h"
#include "payroll/registers/wage_code_inputs.h"

struct ImportRow { // a value for each of the schema's fields
    const ImportSchema& schema;
    int line = 0; // of the source: of its text or its sheet, or the key of a staged row
    std::vector<Variant> cells = std::vector<Variant>(schema.fields.size());

    Variant Get(int field) const { return field < 0 ? Variant() : cells[size_t(field)]; }
    Variant Get(const char* field) const { return Get(schema.Find(field)); }
    void Set(int field, const Variant& value)
    {
        if (field >= 0) cells[size_t(field)] = value;
    }
    void Set(const char* field, const Variant& value) { Set(schema.Find(field), value); }
};

// Fills the row that is to be written, which has its person and its code already. Answers why there is none to write; else nothing.
using ImportWriter = QString (*)(const ImportRow& from, const WageCodeInputs& code, ImportRow& into);

struct TTypDat {
    const char* prefix; // of its columns
    const char* table;
    const char *person, *batch; // columns
    int wageCodes; // mdkodTyp of those that its rows may have; 0: they have none
    bool isOfPersons; // else of employments
    const char *stamps, *stampedWith; // columns that each new row has besides, and their values in SQL
    ImportWriter write;
};
constexpr int kDataTypes = 5;
const TTypDat& TypeOfData(int dataType); // code list 50; throws Error
