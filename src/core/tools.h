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
    virtual ~IfwTools() = default;

    // Resolvers are asked in the order of their registration, an extra one before them, the built-in names last.
    virtual void RegisterMacroResolver(IfwParamProvider* resolver) = 0; // not owned
    virtual void UnregisterMacroResolver(IfwParamProvider* resolver) = 0;
    virtual bool GetMacroValue(const QString& name, Variant& value, IfwParamProvider* extra = nullptr) = 0;
    // Replaces every #name#; an unknown one stays. `withColon` asks for the value of ":name".
    virtual QString ReplaceMacros(const QString& text, bool withColon = true, IfwParamProvider* extra = nullptr) = 0;

    // An empty file name means the user's settings file.
    virtual Variant ReadIniValue(const QString& section, const QString& key, const Variant& fallback = {}, const QString& file = {}) = 0;
    virtual void WriteIniValue(const QString& section, const QString& key, const Variant& value, IniErrors errors = IniErrors::Ignore,
        const QString& file = {}) = 0;
    virtual void WriteIniValues(const QString& section, const std::vector<std::pair<QString, Variant>>& values,
        IniErrors errors = IniErrors::Ignore, const QString& file = {}) = 0;
    virtual QString SelectIniFile(bool save) = 0; // asks the user; empty when refused

    virtual void RefreshLookupDataSet(Field& lookup) = 0; // reads its list again
    virtual void ReloadLookupList(Field& lookup) = 0; // closes the list; it is read when it next opens

    // Asks the job scheduler of a stored connection to run a job. With `wait` it comes back when the job is done or the time is up.
    virtual void RunJob(const QString& connectionCode, const QString& job, int limitInMinutes, bool wait) = 0;
};

IfwTools& GetTools();

// The name #x# with what stands for it, in one pass over the text: a value that holds #y# itself is left alone.
// `value` answers false to leave the macro as it is.
QString ReplaceMacros(const QString& text, const std::function<bool(const QString& name, QString& value)>& value);
QStringList CollectMacroNames(const QString& text); // each once, in the order of the text
