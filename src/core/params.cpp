// Settings and versions that the database keeps.
#include "base/sql_literals.h"
#include "core/app_impl.h"

namespace {

// Names the column that holds a value and the type by which SetParam formats a new one for it.
struct TypedColumn {
    const char* name;
    FieldType type;
};
// By paramValType, from 1.
constexpr TypedColumn kValueColumns[] = {{"paramValText", FieldType::String}, {"paramValDate", FieldType::DateTime},
    {"paramValBool", FieldType::Boolean}, {"paramValNum", FieldType::Float}, {"paramValFkId", FieldType::String},
    {"paramValFkKod", FieldType::String}};

// Types count from 1, so the number is lowered by one to index the table: 4 gives index 3,
// paramValNum. Zero, a negative number or one above 6 gives null, which callers have to test for.
const TypedColumn* ValueColumn(const Variant& type)
{
    const qint64 index = type.ToInt() - 1;
    return index >= 0 && index < qint64(std::size(kValueColumns)) ? &kValueColumns[index] : nullptr;
}

// The row that holds on the day; of overlapping ones the latest. Throws.
ResultSet FindParam(IfwDBBase& connection, int group, int code, DateTime date)
{
    // BETWEEN includes both ends of the validity. With one row valid from 2000 and another from
    // 2020, both holding today, the descending order puts that of 2020 first and TOP 1 takes it.
    const QString sql =
        QStringLiteral("SELECT TOP 1 * FROM [_Params] WHERE %1 BETWEEN paramValidityFrom AND paramValidityTo AND paramGroup=%2 "
                       "AND paramCode=%3 ORDER BY paramValidityFrom DESC")
            .arg(connection.DateToSQL(date))
            .arg(group)
            .arg(code);
    return connection.Run(sql).sets.at(0);
}

// An empty Variant comes back both when no row holds on the day and when the row's type has no
// column in the table. An Error passes through to the caller.
Variant ReadParam(IfwDBBase& connection, int group, int code, DateTime date)
{
    const ResultSet row = FindParam(connection, group, code, date);
    if (row.Rows() == 0) return {};
    const TypedColumn* column = ValueColumn(row.At(0, row.Find("paramValType")));
    return column ? row.At(0, row.Find(column->name)) : Variant();
}

}

// After an Error the user sees its text and the caller gets the same empty value as for a missing
// setting, so callers cannot tell the two apart.
Variant TfwAppImpl::GetParam(int group, int code, DateTime date) const
{
    try {
        return ReadParam(GetDB(), group, code, date);
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return {};
    }
}

// Reads group 0 as of now over the connection it is given, not over GetDB(). Unlike GetParam it
// catches nothing, so the caller has to be ready for an Error.
Variant TfwAppImpl::GetSystemParam(int code, IfwDBBase& connection) const { return ReadParam(connection, 0, code, DateTime::Now()); }

// Changes the row that holds on the date and never adds one. The row keeps its validity, so the
// new value counts for its whole period and not just from `date` on. False comes without a message
// when there is no such row or its type is unknown, and with one after an Error.
bool TfwAppImpl::SetParam(int group, int code, const Variant& value, DateTime date)
{
    IfwDB& db = GetDB();
    try {
        const ResultSet row = FindParam(db, group, code, date);
        const TypedColumn* column = row.Rows() > 0 ? ValueColumn(row.At(0, row.Find("paramValType"))) : nullptr;
        if (!column) return false;
        // The literal follows the type of the column, not that of `value`, because the row decides
        // where its value is kept.
        const QString literal = value.IsEmpty() ? QStringLiteral("NULL") : db.FormatValue(value, column->type);
        // The row's own paramId limits the change to the one that FindParam chose, even where
        // others overlap it.
        db.Run("UPDATE [_Params] SET " + QLatin1StringView(column->name) + '=' + literal
            + " WHERE paramId=" + VarToQuotedStr(row.At(0, row.Find("paramId"))));
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

QString TfwAppImpl::GetVersion(const QString& id) const
{
    QString version;
    GetDB().GetStr("SELECT verValue FROM [_Versions] WHERE verID=" + VarToSQLStr(id), version);
    return version;
}

// True means that the program may go on: either the versions agree, whatever their case and the
// blanks round the stored one, or the user was asked whether to close and did not answer Yes.
bool TfwAppImpl::AskVersion(const QString& id, const QString& expected, const QString& question) const
{
    const QString found = GetVersion(id).trimmed();
    if (found.compare(expected, Qt::CaseInsensitive) == 0) return true;
    const QString text = question.arg(found.isEmpty() ? QStringLiteral("?") : found, expected);
    return FwMessageDlg(text, DialogType::Confirmation, mbYesNo) != DialogResult::Yes;
}

bool TfwAppImpl::CheckCoreVersion()
{
    return AskVersion(QStringLiteral("CORE"), GetCoreVersion(),
        QStringLiteral("Očekávaná verze jádra je %1.\r\nSoučasná verze jádra je %2.\r\nAplikace nemusí pracovat správně, může dojít k "
                       "poškození dat!\r\nPřejete si zavřít aplikaci?"));
}

bool TfwAppImpl::CheckVersion(const QString& id, const QString& expected)
{
    return AskVersion(id, expected,
        QStringLiteral("Očekávana verze aplikace %1.\r\nAktuální verze aplikace je %2.\r\nAplikace nemusí fungovat korektně, mohou být "
                       "poškozena data!\r\nPřejete si zavřít aplikaci?"));
}
