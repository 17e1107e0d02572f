// The column with the button that opens the query of a record. The query is written with its record.
#pragma once
#include "controls/grid_view.h"
#include "core/ds.h"
#include "forms/query_def.h"

class CommandColumn {
public:
    // `field` holds the key of the query, `flags` are those of its editor. Who may not change the record only reads it.
    CommandColumn(IfwDEO& rows, const char* keyField, const char* field, const char* groupField, unsigned flags);
    void SetUp(TfwGridView& view); // also once stored layouts have been laid over it
    void Save() { command_.Save(); } // before the record is posted, in its transaction

private:
    void Edit();
    IfwDEO& rows_;
    const char *const keyField_, *const field_, *const groupField_;
    const unsigned flags_;
    TfwQueryDefHelper command_;
};
