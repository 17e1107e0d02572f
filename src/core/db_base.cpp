// Scalar queries, statements and transactions of a connection.
#include "core/data_set_impl.h"

namespace {

// Errors are shown; SilentAbort is none and passes.
template <typename Work> bool Shown(const Work& work)
{
    try {
        work();
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

// Takes off blanks only, such as the padding of fixed-length columns; tabs and line breaks stay.
QString TrimEnd(QString text)
{
    while (text.endsWith(' ')) text.chop(1);
    return text;
}

}

// Value, Exists and the scalar queries below all end here. Nothing is caught at this level, so
// each caller decides whether an error is shown or passed on.
SqlResult IfwDBBase::Run(const QString& sql, const std::vector<SqlParameter>& parameters)
{
    return Factory().With([&](Database& database) { return database.Execute(sql, parameters); });
}

Variant IfwDBBase::Value(const QString& select, const std::vector<SqlParameter>& parameters) { return Run(select, parameters).Value(); }

bool IfwDBBase::Exists(const QString& from, const std::vector<SqlParameter>& parameters)
{
    // Selects the constant 1 and no column, so null can only mean that no row was found.
    return !Value("SELECT TOP 1 1 FROM " + from, parameters).IsNull();
}

std::unique_ptr<RowReader> IfwDBBase::Read(const QString& select, const std::vector<SqlParameter>& parameters)
{
    return Factory().With([&](Database& database) { return database.Read(select, parameters); });
}

void IfwDBBase::InsertRows(const QString& table, const QStringList& columns, const std::vector<Variant>& cells)
{
    Factory().With([&](Database& database) { database.InsertRows(table, columns, cells); });
}

std::unique_ptr<IfwDEO> IfwDBBase::CreateDS(const QString& sql, bool editable, bool clientCursor)
{
    // The data set shares ownership of the connection. This requires that the factory is itself
    // held by a shared_ptr.
    auto dataSet = std::make_unique<TfwDS>(Factory().shared_from_this(), editable, clientCursor);
    if (!sql.isEmpty()) dataSet->SetSQL(sql);
    return dataSet;
}

void IfwDBBase::BeginTrans() { Factory().BeginTrans(); }
void IfwDBBase::CommitTrans() { Factory().CommitTrans(); }
void IfwDBBase::RollbackTrans() { Factory().RollbackTrans(); }

bool IfwDBBase::RunInTransaction(const std::function<bool()>& work)
{
    // Stands before the try: when beginning fails, there is no level to roll back.
    BeginTrans();
    try {
        if (work()) {
            // Inside the try, so an error while committing also leads to the rollback below.
            CommitTrans();
            return true;
        }
    } catch (...) {
        RollbackTrans();
        throw;
    }
    // Reached only when work answered false; an exception has already left through the catch.
    RollbackTrans();
    return false;
}

bool IfwDBBase::GetValue(const QString& sql, Variant& value)
{
    // Cleared first, so that after an error the caller doesn't go on with the value from an
    // earlier query.
    value = {};
    return Shown([&] { value = Value(sql); });
}

bool IfwDBBase::GetIntEx(const QString& sql, qint64& value, bool& isNull)
{
    Variant found;
    const bool done = GetValue(sql, found);
    // After an error found is still null, so isNull is true as well. Only the returned value tells
    // a failed query from a null.
    isNull = found.IsNull();
    value = found.ToInt();
    return done;
}

qint64 IfwDBBase::GetInt(const QString& sql)
{
    Variant found;
    return GetValue(sql, found) ? found.ToInt() : -1;
}

bool IfwDBBase::GetBool(const QString& sql)
{
    Variant found;
    if (!GetValue(sql, found) || found.IsEmpty()) return false;
    // For texts the first character decides: "0", "No" and "false" are false, "1" and "Yes" are
    // true. Empty values have returned above, so there is a first character to look at.
    return found.GetType() == Variant::Type::Text ? !QStringView(u"0FNfn").contains(found.ToText()[0]) : found.ToBool();
}

bool IfwDBBase::GetStr(const QString& sql, QString& text)
{
    Variant found;
    const bool done = GetValue(sql, found);
    text = TrimEnd(found.ToText());
    return done;
}

bool IfwDBBase::GetDate(const QString& sql, DateTime& date)
{
    Variant found;
    // After an error the caller holds the workstation's time together with the answer false.
    date = DateTime::Now();
    if (!GetValue(sql, found)) return false;
    date = found.ToDateTime();
    return true;
}

bool IfwDBBase::GetFloat(const QString& sql, double& number)
{
    Variant found;
    const bool done = GetValue(sql, found);
    number = found.ToDouble();
    return done;
}

bool IfwDBBase::ExecSQL(const QString& sql, bool silent, bool reraise)
{
    try {
        Run(sql);
        return true;
    } catch (const Error& error) {
        // Goes before silent: with both set, the error passes on and no message appears.
        if (reraise) throw;
        if (!silent) FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

qint64 IfwDBBase::GetMaxInt(const QString& table, const QString& field)
{
    return Value("SELECT MAX(" + QuoteName(field) + ") FROM " + QuoteName(table)).ToInt();
}

QString IfwDBBase::GetKeyFields(const QString& table)
{
    // A name with a bracket or a dot is taken as already complete. Quoting dbo.Mzdy would make it
    // [dbo.Mzdy], a single name with a dot in it.
    const QString name = table.contains('[') || table.contains('.') ? table : QuoteName(table);
    return Factory().With([&](Database& database) { return database.KeyColumns(name).join(';'); });
}

QStringList IfwDBBase::GetTableNames()
{
    return Factory().With([](Database& database) { return database.Tables(); });
}

DateTime IfwDBBase::GetServerDate()
{
    DateTime now = DateTime::Now();
    // Overwrites now only when the query succeeds. An error is shown, and the workstation's time
    // set above remains.
    Shown([&] { now = Factory().With([](Database& database) { return database.Now(); }); });
    return now;
}

// Drops the time of day: 2024-03-05 07:04 becomes the beginning of 2024-03-05.
DateTime IfwDBBase::GetServerDay() { return DateTime(GetServerDate().Date()); }

// This and the next getters run no query, but Factory() throws while there is no connection, and
// nothing here catches that.
QString IfwDBBase::GetFactoryID() const { return Factory().Id(); }
int IfwDBBase::GetDriverKind() const { return Factory().DriverKind(); }
QString IfwDBBase::GetServerName() const { return Factory().Parts().host; }
QString IfwDBBase::GetDatabaseName() const { return Factory().Parts().database; }

QString IfwDBBase::GetConnectionInfo() const
{
    const ConnectionParts& parts = Factory().Parts();
    return parts.host.isEmpty() ? parts.database : parts.host + '/' + parts.database;
}
