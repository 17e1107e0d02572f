// The list of a lookup editor that an SQL command brings. It is read again whenever the editor opens it.
#pragma once
#include "core/db.h"
#include "core/ds.h"
#include "data/data_source.h"

class LookupProperties;

class StoredList {
public:
    struct Query {
        QString sql, connection, keyField, fields, widths; // an empty connection: this database
    };
    // `macros` is asked for the query's macros: one list may depend on what was chosen in another. Throw.
    void Open(const Query& query, IfwParamProvider* macros = nullptr);
    bool OpenCommand(const Variant& command, IfwParamProvider* macros = nullptr); // a shared one; false: there is none
    void SetUp(LookupProperties& editor); // which must not outlive it
    IfwDEO* Data() const { return data_.get(); } // nullptr: not opened

private:
    Query query_;
    std::shared_ptr<IfwDSFactory> factory_;
    std::unique_ptr<IfwDEO> data_;
    DataSource source_;
};

// The list that a lookup field has itself, read anew.
void SetUpFieldList(const Field& field, DataSource& source, LookupProperties& editor);
