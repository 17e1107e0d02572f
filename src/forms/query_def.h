// The SQL command behind a record: of a list's level, a report's data set, a parameter. Its editor owns one helper for each command field.
//
//   query.Load(row.Value("dsp_sqcID"), row.Value("dspID"));        whenever a record is shown
//   if (query.Edit(qdListMode)) row.SetValue("dsp_sqcID", query.CommandID);
//   query.Save();                                                   before the record is posted, in its transaction
//   query.Delete();                                                 once it is saved
#pragma once
#include "base/variant.h"

enum QueryDefFlag : unsigned {
    qdMasterDetail = 1, // with the parts for #MDPART#
    qdKeyOptional = 2, // the key field may stay empty
    qdConnection = 4, // may run on an outside connection
    qdListMode = 8, // a shared command is chosen, by its name
    qdReadOnly = 16,
    qdForOthers = 32, // others read what it gives: the editor shows HiddenPeopleHint
    qdOfReport = 64 // may run on the records picked in a list: the editor shows PickedRecordsHint
};
QString HiddenPeopleHint(); // for whoever writes a query that others will read
QString PickedRecordsHint();

// The columns of a row of _SqlCommands.
struct TfwSqlCommand {
    QString Command, DefParams, KeyField, MasterPart, DetailPart; // DefParams: usual values of its macros, "name=value;name=value"
    Variant ConnectionID; // null: this database
    QString ListFields, ListWidths; // of shared commands
    bool operator==(const TfwSqlCommand& other) const;
};

// Shared commands have names in all languages and may be used by many. All of it throws, and then nothing is written.
bool ReadCommand(const Variant& id, TfwSqlCommand& command); // false: there is none
void WriteCommand(const QString& id, const TfwSqlCommand& command, bool shared); // a new one too
QString SharedCommands(); // SQL that lists them: sqcID and name
// SQL that counts the rows of all tables referring to a key by columns named so: ("sqcID", "@id") looks into dsp_sqcID and the like.
QString CountUses(const QString& keyColumn, const QString& key);

class TfwQueryDefHelper : public TfwSqlCommand {
public:
    void Load(const Variant& command, const Variant& owner); // throws
    bool Edit(unsigned flags); // QueryDefFlag; false: cancelled
    void Save(); // throws; when the owner's post fails after it, the next call writes all of it again
    void MarkDeleted(bool deleted);
    void Delete(); // what was marked; throws
    void Clear(bool full); // or only what the command says

    Variant CommandID; // null: the owner has none
    Variant OwnerKey;
    bool DeletePending = false;
    QString DeletedID; // a new command of the same owner takes its key over
    bool Modified = false;
};
