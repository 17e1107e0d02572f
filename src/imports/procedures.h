// Customers' own ways of bringing monthly data: each knows the files of one system.
#pragma once
#include "imports/import_run.h"
#include <span>

struct UserProcedure {
    const char* code; // as schemas name it
    int dataType;
    enum Settings { None, HeaderLines, SheetRows, Positions } settings; // what the user says of its file
    void (*read)(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);
    ImportResult (*run)(const ImportSchema& schema); // instead of an import: it needs no source
};
std::vector<const UserProcedure*> OfferedProcedures(); // to this company; all to the built-in administrator
const UserProcedure* FindProcedure(const QString& code);
QString CheckUserProcedure(const QString& code, int dataType); // why it can't run; else empty

// Some companies' databases have a procedure that fills eiDataLine for the month in hand. Throws an Error that names it.
QString RunStagingProcedure(); // answers its name
