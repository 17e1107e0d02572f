// The tools object: macros in SQL texts, settings files, lists of lookup fields, jobs of the server.
#pragma once
#include "base/variant.h"
#include <QStringList>
#include <functional>
#include <utility>
#include <vector>

class Field;

// Gives macros their values: forms, packages and the report manager implement it. A name with a leading ":" wants an SQL literal,
// one without it the bare value.
class IfwParamProvider {
public:
    virtual ~IfwParamProvider() = default;
    virtual bool GetParamValue(const QString& name, Variant& value) = 0; // false: not known here
};

enum class IniErrors { Ignore, Show, Throw };

class IfwTools {
public:
    // Resolvers are asked in the order of their registration, an extra one before them, the built-in names last.
    void RegisterMacroResolver(IfwParamProvider* resolver); // not owned
    void UnregisterMacroResolver(IfwParamProvider* resolver);
    bool GetMacroValue(const QString& name, Variant& value, IfwParamProvider* extra = nullptr);
    // Replaces every #name#; an unknown one stays. `withColon` is for SQL: it asks for the value of ":name", which may stand there, too.
    QString ReplaceMacros(const QString& text, bool withColon = true, IfwParamProvider* extra = nullptr);

    // An empty file name means the user's settings file.
    Variant ReadIniValue(const QString& section, const QString& key, const Variant& fallback = {}, const QString& file = {});
    void WriteIniValue(
        const QString& section, const QString& key, const Variant& value, IniErrors errors = IniErrors::Ignore, const QString& file = {});
    void WriteIniValues(const QString& section, const std::vector<std::pair<QString, Variant>>& values,
        IniErrors errors = IniErrors::Ignore, const QString& file = {});
    QString SelectIniFile(bool save); // asks the user; empty when refused

    void RefreshLookupDataSet(Field& lookup); // reads its list again
    void ReloadLookupList(Field& lookup); // closes the list; it is read when it next opens

    // Asks the job scheduler of a stored connection to run a job. With `wait` it comes back when the job is done or the time is up.
    void RunJob(const QString& connectionCode, const QString& job, int limitInMinutes, bool wait);

private:
    std::vector<IfwParamProvider*> resolvers_;
};

IfwTools& GetTools();

// The name #x# with what stands for it, in one pass over the text: a value that holds #y# itself is left alone.
// `value` answers false to leave the macro as it is.
QString ReplaceMacros(const QString& text, const std::function<bool(const QString& name, QString& value)>& value);
QStringList CollectMacroNames(const QString& text); // each once, in the order of the text

// Throws unless the text is that part of a query and nothing else, whatever its macros stand for.
enum class SqlPart { Condition, Order };
void CheckSqlPart(SqlPart part, const QString& text);
