// Connections of the database object.
#include "core/db_impl.h"
#include "base/sql_literals.h"
#include "core/doc_num_reg.h"
#include "core/secrets.h"
#include <algorithm>

namespace {

// A function-local static: built on the first call and shared from then on, so GetDB and GetDBSys
// hand out two interfaces of one object with one state.
TfwDBImpl& DB()
{
    static TfwDBImpl db;
    return db;
}

// Ties a stored conType to a driver and the SQL dialect spoken over it. The two are separate
// because one driver serves several dialects: "12" and "13" both use driver kind 1, yet one gets
// TSql and the other Oracle.
struct ConnectionType {
    const char* type; // conType
    int driverKind;
    SqlDialect dialect;
};
constexpr ConnectionType kConnectionTypes[] = {
    {"1", 1, SqlDialect::Access},
    {"12", 1, SqlDialect::TSql},
    {"13", 1, SqlDialect::Oracle},
    {"14", 1, SqlDialect::Ansi},
    {"2", 2, SqlDialect::TSql},
};

// Reads the first row without looking whether there is one, so callers test Rows() before.
Variant Column(const ResultSet& row, const char* name) { return row.At(0, row.Find(QLatin1StringView(name))); }

// Doubles quotes inside the value before it adds the outer ones: a"b becomes "a""b".
QString QuotedPart(QString value) { return '"' + value.replace('"', QLatin1StringView("\"\"")) + '"'; }

}

IfwDB& GetDB() { return DB(); }
IfwDBSys& GetDBSys() { return DB(); }
const TfwDSFactory* DefaultConnection() { return DB().Default(); }

TfwDSFactory& TfwDBImpl::Factory() const
{
    if (!default_) throw Error(QStringLiteral("Db connection is closed"));
    return *default_;
}

// May be called again. The factory object is then kept and connected anew, so those who hold it
// from GetDefaultFactory follow to the new connection. The hook for a lost connection is set on a
// new factory only, so it is not set twice on the same one.
void TfwDBImpl::Connect(const QString& connectionText)
{
    const auto factory = default_ ? default_ : std::make_shared<TfwDSFactory>(2);
    factory->ConnectOwn(connectionText);
    if (!default_) factory->HookConnectionLost();
    // Stored only once ConnectOwn has returned: when a first connection throws, default_ stays
    // empty and Factory() goes on reporting a closed connection. It has to be set before the code
    // below, which works over the default connection.
    default_ = factory;

    // The old ones serve until the new ones stand.
    auto languages = CreateDS(QStringLiteral("SELECT * FROM [_Language] WHERE lngActive<>0"));
    languages->Open();
    languages_ = std::move(languages);
    // A fresh register, because the old one may hold series and cached items read over the former
    // connection.
    docNumReg_ = std::make_unique<IfwDocNumReg>();
}

DataSet& TfwDBImpl::GetLanguages()
{
    if (!languages_) throw Error(QStringLiteral("Db connection is closed"));
    return *languages_;
}

IfwDocNumReg& TfwDBImpl::GetDocNumReg()
{
    if (!docNumReg_) throw Error(QStringLiteral("Db connection is closed"));
    return *docNumReg_;
}

// Macros come first, so that nothing in a login or a password is taken for one; quoted, neither can end its part of the text.
QString TfwDBImpl::ConnectionText(const ResultSet& row) const
{
    if (row.Rows() == 0) return {};
    const QString text = Column(row, "conConnection").ToText().trimmed();
    const QString storedLogin = Column(row, "conLogin").ToText().trimmed();
    // The stored login decides for both: when it is blank, login and password come from the
    // default connection, and a password stored in the row is not looked at.
    const QString login = storedLogin.isEmpty() ? Factory().GetLogin() : UnscrambleHex(storedLogin);
    const QString password = storedLogin.isEmpty() ? Factory().GetPassword() : UnscrambleHex(Column(row, "conPass").ToText().trimmed());
    return ReplaceMacros(text, [&](const QString& name, QString& value) {
        const bool isLogin = name.compare(QLatin1StringView("LOGIN"), Qt::CaseInsensitive) == 0;
        if (isLogin || name.compare(QLatin1StringView("PASS"), Qt::CaseInsensitive) == 0) {
            value = QuotedPart(isLogin ? login : password);
            return true;
        }
        Variant found;
        // A name is tried as written first, then with a colon before it: X, then :X.
        if (!GetTools().GetMacroValue(name, found) && !GetTools().GetMacroValue(':' + name, found)) return false;
        value = found.ToText();
        return true;
    });
}

std::shared_ptr<IfwDSFactory> TfwDBImpl::ConnectFactoryByID(const QString& connection)
{
    // An unknown ID gives no row, so the type stays empty, matches nothing in the table, and the
    // call ends in the error about an unsupported type. The message then shows the ID, as there is
    // no conCode to show.
    const ResultSet row = Run("SELECT * FROM _Connections WHERE conID=" + VarToQuotedStr(connection)).sets.at(0);
    const QString type = row.Rows() ? Column(row, "conType").ToText().trimmed() : QString();
    const QString code = row.Rows() ? Column(row, "conCode").ToText() : connection;
    const auto known = std::find_if(std::begin(kConnectionTypes), std::end(kConnectionTypes),
        [&](const ConnectionType& t) { return type == QLatin1StringView(t.type); });
    if (known == std::end(kConnectionTypes))
        throw Error(QStringLiteral("Spojení %1 nelze použít. Využívá nepodporovaný typ DB.").arg(code));
    const QString text = ConnectionText(row);
    if (text.isEmpty()) throw Error(QStringLiteral("Prazdný řetězec spojení \"%1\".").arg(code));
    auto factory = GetFactory(known->driverKind);
    factory->SetDialect(known->dialect);
    factory->Connect(text);
    return factory;
}

// Answers the connection text, not a factory. Only rows with conValid=1 count, whereas the lookups
// by conID take a row whatever its conValid; no match gives an empty text.
QString TfwDBImpl::GetFactoryByCode(const QString& code)
{
    return ConnectionText(Run("SELECT * FROM [_Connections] WHERE conCode=" + VarToSQLStr(code) + " AND conValid=1").sets.at(0));
}

QString TfwDBImpl::OpenConnectionByID(const QString& connection)
{
    return ConnectionText(Run("SELECT * FROM _Connections WHERE conID=" + VarToQuotedStr(connection)).sets.at(0));
}

// An empty code means the default connection. Other codes are connected at their first use and
// then served from factories_.
std::unique_ptr<IfwDEO> TfwDSFactoryPool::CreateDS(const QString& connectionCode)
{
    if (connectionCode.isEmpty()) return GetDB().CreateDS();
    for (const auto& [code, factory] : factories_)
        if (code == connectionCode) return factory->CreateDS();
    const QString text = GetDB().GetFactoryByCode(connectionCode);
    if (text.isEmpty()) throw Error(QStringLiteral("Prazdný řetězec spojení \"%1\".").arg(connectionCode));
    auto factory = GetDB().GetFactory();
    factory->Connect(text);
    // Added only after Connect succeeded, so a failed connection leaves no entry and is tried
    // again at the next call.
    return factories_.emplace_back(connectionCode, factory).second->CreateDS();
}
