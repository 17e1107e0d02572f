// A database file of our own engine behind the program's interface.
#include "data/engine_file.h"
#include "data/engine_values.h"
#include "data/upgrade.h"
#include "sql/session.h"
#include <QSysInfo>
#include <unordered_map>

namespace {

QString TextOf(const std::string& utf8) { return QString::fromStdString(utf8); }

FieldType FieldTypeOf(const sql::SqlType& type)
{
    const bool isLong = type.length == sql::kMaxLength;
    switch (type.kind) {
    case sql::Kind::Binary: return FieldType::Bytes;
    case sql::Kind::VarBinary: return isLong ? FieldType::Blob : FieldType::VarBytes;
    case sql::Kind::Image: return FieldType::Blob;
    case sql::Kind::Char: return FieldType::FixedChar;
    case sql::Kind::VarChar: return isLong ? FieldType::Memo : FieldType::String;
    case sql::Kind::Text:
    case sql::Kind::NText: return FieldType::Memo;
    case sql::Kind::NChar:
    case sql::Kind::NVarChar: return isLong ? FieldType::Memo : FieldType::WideString;
    case sql::Kind::UniqueIdentifier: return FieldType::Guid;
    case sql::Kind::Bit: return FieldType::Boolean;
    case sql::Kind::TinyInt: return FieldType::Word;
    case sql::Kind::SmallInt: return FieldType::SmallInt;
    case sql::Kind::Null:
    case sql::Kind::Int: return FieldType::Integer;
    case sql::Kind::BigInt: return FieldType::LargeInt;
    case sql::Kind::SmallMoney:
    case sql::Kind::Money: return FieldType::Currency;
    case sql::Kind::Decimal: return FieldType::Bcd;
    case sql::Kind::Real:
    case sql::Kind::Float: return FieldType::Float;
    case sql::Kind::Time: return FieldType::Time;
    case sql::Kind::Date: return FieldType::Date;
    case sql::Kind::SmallDateTime:
    case sql::Kind::DateTime: return FieldType::DateTime;
    default: return FieldType::Unknown;
    }
}

ResultColumn ColumnOf(const sql::ResultColumn& column)
{
    ResultColumn described;
    described.name = TextOf(column.name);
    described.type = FieldTypeOf(column.type);
    described.size = column.type.precision ? column.type.precision : std::max(column.type.length, 0);
    described.scale = column.type.scale;
    described.nullable = column.nullable;
    described.baseTable = TextOf(column.baseTable);
    described.baseColumn = TextOf(column.baseColumn);
    described.tableAlias = TextOf(column.tableAlias);
    described.key = column.key;
    described.identity = column.identity;
    return described;
}

std::vector<ResultColumn> ColumnsOf(const std::vector<sql::ResultColumn>& columns)
{
    std::vector<ResultColumn> described;
    for (const sql::ResultColumn& column : columns) described.push_back(ColumnOf(column));
    return described;
}

// A null has no type: the engine then takes it for the word NULL.
sql::NamedValue ParameterOf(const SqlParameter& parameter)
{
    sql::NamedValue named{'@' + parameter.name.toStdString(), ToEngine(parameter.value), {}};
    if (parameter.value.GetType() == Variant::Type::Boolean) named.type = {sql::Kind::Bit};
    if (parameter.value.GetType() == Variant::Type::DateTime) named.type = {sql::Kind::DateTime};
    return named;
}

std::vector<sql::NamedValue> ParametersOf(const std::vector<SqlParameter>& parameters)
{
    std::vector<sql::NamedValue> named;
    for (const SqlParameter& parameter : parameters) named.push_back(ParameterOf(parameter));
    return named;
}

sql::SessionOptions SessionOptionsOf(const QString& file, const EmbeddedOptions& options)
{
    sql::SessionOptions session;
    session.path = file.toStdString();
    session.create = options.create;
    session.group = options.group.toStdString();
    sql::UseLiveFile(session);
    session.writesLiveFile = options.sessions;
    session.hostName = QSysInfo::machineHostName().toStdString();
    session.loginName = qEnvironmentVariable("USER").toStdString();
    session.applicationName = "Korvat";
    return session;
}

QStringList TextsOf(const std::vector<std::string>& texts)
{
    QStringList list;
    for (const std::string& text : texts) list.append(TextOf(text));
    return list;
}

class EmbeddedDatabase : public Database {
public:
    EmbeddedDatabase(const QString& file, const EmbeddedOptions& options)
        : file_(file)
        , options_(options)
    {
        Translated([&] { session_ = std::make_unique<sql::Session>(SessionOptionsOf(file, options)); });
        session_->OnBusy([this](std::chrono::milliseconds waited) { return !onWait || onWait(double(waited.count()) / 1000); });
    }

    SqlResult Execute(const QString& text, const std::vector<SqlParameter>& parameters) override
    {
        const sql::Result read = Translated([&] { return session_->Execute(text.toStdString(), ParametersOf(parameters)); });
        SqlResult result;
        for (const sql::ResultSet& set : read.sets) {
            if (!set.HasRows()) {
                result.affected = set.affected;
                if (!set.identity.IsNull()) result.identity = FromEngine(set.identity, {sql::Kind::BigInt});
                continue;
            }
            ResultSet& rows = result.sets.emplace_back();
            rows.columns = Described(set.columns);
            rows.cells.reserve(set.cells.size());
            for (size_t i = 0; i < set.cells.size(); ++i)
                rows.cells.push_back(FromEngine(set.cells[i], set.columns[i % set.columns.size()].type));
        }
        return result;
    }

    std::unique_ptr<RowReader> Read(const QString& select, const std::vector<SqlParameter>& parameters) override
    {
        sql::StoredRows rows = Translated([&] { return session_->Read(select.toStdString(), ParametersOf(parameters)); });
        std::vector<ResultColumn> columns = ColumnsOf(rows.columns);
        return std::make_unique<StoredReader>(std::move(columns), std::move(rows));
    }

    void InsertRows(const QString& table, const QStringList& columns, const std::vector<Variant>& cells) override
    {
        std::vector<std::string> names;
        for (const QString& column : columns) names.push_back(column.toStdString());
        std::vector<sql::Value> values;
        values.reserve(cells.size());
        for (const Variant& cell : cells) values.push_back(ToEngine(cell));
        Translated([&] { session_->InsertRows(table.toStdString(), names, values); });
    }

    std::vector<ResultColumn> Describe(const QString& select, const std::vector<SqlParameter>& parameters) override
    {
        return Translated([&] { return ColumnsOf(session_->Describe(select.toStdString(), ParametersOf(parameters))); });
    }

    void Begin() override
    {
        Translated([&] { session_->Begin(); });
    }
    void Commit() override
    {
        Translated([&] { session_->Commit(); });
    }
    void Rollback() override
    {
        Translated([&] { session_->Rollback(); });
    }
    bool InTransaction() const override { return session_->TransactionDepth() > 0; }
    void Savepoint(const QString& name) override
    {
        Translated([&] { session_->Savepoint(name.toStdString()); });
    }
    void RollbackTo(const QString& name) override
    {
        Translated([&] { session_->RollbackTo(name.toStdString()); });
    }
    void ReleaseSavepoint(const QString& name) override
    {
        Translated([&] { session_->ReleaseSavepoint(name.toStdString()); });
    }

    QStringList KeyColumns(const QString& table) override
    {
        return Translated([&] { return TextsOf(session_->KeyColumns(table.toStdString())); });
    }
    QStringList Tables() override
    {
        return Translated([&] { return TextsOf(session_->Tables()); });
    }
    DateTime Now() override { return FromEngine(session_->Now(), {sql::Kind::DateTime}).ToDateTime(); }
    void CheckFile() override
    {
        Translated([&] { session_->Check(); });
    }
    void Cancel() override { session_->Cancel(); }

    std::unique_ptr<Database> Clone() override
    {
        EmbeddedOptions options = options_;
        options.create = false;
        return std::make_unique<EmbeddedDatabase>(file_, options);
    }

private:
    // Describing many columns takes longer than reading a row of them, and a statement that runs again shares what it gave before.
    const std::vector<ResultColumn>& Described(const sql::ResultColumns& columns)
    {
        constexpr size_t kMostKept = 500;
        const auto known = described_.find(columns.Identity());
        if (known != described_.end()) return known->second.second;
        if (described_.size() >= kMostKept) described_.clear();
        return described_.emplace(columns.Identity(), std::pair(columns, ColumnsOf(columns))).first->second.second;
    }

    const QString file_;
    const EmbeddedOptions options_;
    std::unordered_map<const void*, std::pair<sql::ResultColumns, std::vector<ResultColumn>>> described_;
    std::unique_ptr<sql::Session> session_;
};

}

std::unique_ptr<Database> OpenEngineFile(const QString& file, const EmbeddedOptions& options)
{
    return std::make_unique<EmbeddedDatabase>(file, options);
}

static EmbeddedOpener& Opener()
{
    static EmbeddedOpener opener = OpenEngineFile;
    return opener;
}

void SetEmbeddedOpener(EmbeddedOpener opener) { Opener() = opener; }
std::unique_ptr<Database> OpenEmbeddedDatabase(const QString& file, const EmbeddedOptions& options) { return Opener()(file, options); }

QStringList UpgradeEmbeddedDatabase(const QString& file, const QString& folder, const EmbeddedOptions& options, bool withSample)
{
    const auto open = [&](bool forSession) {
        EmbeddedOptions own = options;
        own.sessions = forSession;
        return OpenEmbeddedDatabase(file, own);
    };
    return UpgradeFromFolder(open, folder, {.withSample = withSample, .asOne = options.create});
}
