#include "forms/query_def.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/query_editor.h"
#include <tuple>

bool TfwSqlCommand::operator==(const TfwSqlCommand& other) const
{
    const auto texts = [](const TfwSqlCommand& c) {
        return std::tie(c.Command, c.DefParams, c.KeyField, c.MasterPart, c.DetailPart, c.ListFields, c.ListWidths);
    };
    return texts(*this) == texts(other) && ConnectionID.IsSame(other.ConnectionID);
}

bool ReadCommand(const Variant& id, TfwSqlCommand& command)
{
    if (id.IsNull()) return false;
    const SqlResult result = GetDB().Run("SELECT sqcCommand,sqcDefParams,sqcKeyField,sqcMasterPart,sqcDetailPart,sqc_conID,sqcListFields,"
                                         "sqcListWidths FROM _SqlCommands WHERE sqcID=@id",
        {{"id", id}});
    const ResultSet& row = result.sets.at(0);
    if (row.Rows() == 0) return false;
    const auto text = [&](int column) { return row.At(0, column).ToText(); };
    command = {text(0), text(1), text(2), text(3), text(4), row.At(0, 5), text(6), text(7)};
    return true;
}

void WriteCommand(const QString& id, const TfwSqlCommand& command, bool shared)
{
    const auto orNull = [](const QString& text) { return text.trimmed().isEmpty() ? Variant() : Variant(text.trimmed()); };
    GetDB().Run("IF NOT EXISTS (SELECT * FROM _SqlCommands WHERE sqcID=@id) INSERT INTO _SqlCommands (sqcID,sqcList) VALUES (@id,@shared)"
                " UPDATE _SqlCommands SET sqcCommand=@command,sqcDefParams=@params,sqcKeyField=@key,sqcMasterPart=@master,"
                "sqcDetailPart=@detail,sqc_conID=@connection,sqcListFields=@fields,sqcListWidths=@widths,sqcLastUpdated=GETDATE()"
                " WHERE sqcID=@id",
        {{"id", id}, {"shared", shared}, {"command", orNull(command.Command)}, {"params", orNull(command.DefParams)},
            {"key", orNull(command.KeyField)}, {"master", orNull(command.MasterPart)}, {"detail", orNull(command.DetailPart)},
            {"connection", command.ConnectionID}, {"fields", orNull(command.ListFields)}, {"widths", orNull(command.ListWidths)}});
}

QString SharedCommands()
{
    return QStringLiteral("SELECT sqcID,COALESCE(dbo.ObjectText(%1,sqcID,%2),sqcID) AS name FROM _SqlCommands WHERE sqcList=1 AND "
                          "sqcValid<>0 ORDER BY name")
        .arg(obt::kSqlCommand)
        .arg(GetApp().GetLanguageID());
}

QString CountUses(const QString& keyColumn, const QString& key)
{
    const SqlResult found = GetDB().Run("SELECT C.TABLE_NAME,COLUMN_NAME FROM INFORMATION_SCHEMA.COLUMNS C INNER JOIN "
                                        "INFORMATION_SCHEMA.TABLES T ON T.TABLE_NAME=C.TABLE_NAME AND TABLE_TYPE='BASE TABLE' WHERE "
                                        "COLUMN_NAME LIKE '%[_]'+@column",
        {{"column", keyColumn}});
    const ResultSet& columns = found.sets.at(0);
    QStringList counts{"0"};
    for (int row = 0; row < columns.Rows(); ++row)
        counts += "(SELECT COUNT(*) FROM " + GetDB().QuoteName(columns.At(row, 0).ToText()) + " WHERE "
            + GetDB().QuoteName(columns.At(row, 1).ToText()) + '=' + key + ')';
    return '(' + counts.join('+') + ')';
}

void TfwQueryDefHelper::Clear(bool full)
{
    static_cast<TfwSqlCommand&>(*this) = {};
    if (full) *this = {};
}

void TfwQueryDefHelper::Load(const Variant& command, const Variant& owner)
{
    const bool isSameOwner = !owner.IsNull() && owner.IsSame(OwnerKey); // what he cleared still waits for Delete
    Clear(!isSameOwner);
    OwnerKey = owner;
    CommandID = command;
    Modified = false;
    if (ReadCommand(command, *this)) { // the owner was given up, and refers to it as before
        DeletePending = false;
        DeletedID.clear();
    }
}

bool TfwQueryDefHelper::Edit(unsigned flags) { return TfrmQueryDefinition(*this, flags).Execute(); }

void TfwQueryDefHelper::Save()
{
    if (!CommandID.IsNull() && !DeletePending && Modified) WriteCommand(CommandID.ToText(), *this, false);
}

void TfwQueryDefHelper::MarkDeleted(bool deleted)
{
    DeletePending = deleted;
    if (!deleted) return;
    Clear(false);
    TfwSqlCommand stored;
    if (DeletedID.isEmpty() && ReadCommand(CommandID, stored)) DeletedID = CommandID.ToText();
    CommandID = {};
}

void TfwQueryDefHelper::Delete()
{
    if (DeletePending && !DeletedID.isEmpty()) GetDB().Run("DELETE FROM _SqlCommands WHERE sqcID=@id", {{"id", DeletedID}});
    DeletePending = false;
    DeletedID.clear();
    Modified = false; // the owner's post has succeeded, and with it what Save wrote
}
