// The tools object.
#include "base/ini_file.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include "core/select_parser.h"
#include "core/server_job.h"
#include <QDate>

namespace {

struct BuiltInMacro {
    const char* name;
    Variant (*value)();
};
QString OfOrganisation(const char* column)
{
    return GetDB().Value(QStringLiteral("SELECT TOP 1 %1 FROM sysOrganiz").arg(QLatin1StringView(column))).ToText();
}

const BuiltInMacro kBuiltInMacros[] = {
    {":Date", [] { return Variant(GetDB().DateToSQL(DateTime::Now())); }},
    {":Date+1", [] { return Variant(GetDB().DateToSQL(DateTime(QDate::currentDate().addDays(1)))); }},
    {":Now", [] { return Variant(GetDB().DateTimeToSQL(DateTime::Now())); }},
    {":UserID", [] { return Variant(VarToQuotedStr(GetApp().GetUserID())); }},
    {":UserName", [] { return Variant(VarToSQLStr(GetApp().GetUserLogin())); }},
    {":UserFullName", [] { return Variant(VarToSQLStr(GetApp().GetUserName())); }},
    {":Lang", [] { return Variant(GetApp().GetLanguageID()); }},
    {":OrgName", [] { return Variant(VarToSQLStr(OfOrganisation("orgNazev"))); }},
    {":OrgShortName", [] { return Variant(VarToSQLStr(OfOrganisation("orgZkracNazev"))); }},
    {":OrgID", [] { return Variant(VarToQuotedStr(GetApp().GetObjectGroupID())); }},
    {"OrgID", [] { return Variant(GetApp().GetObjectGroupID()); }},
    {"ActualDB", [] { return Variant(GetDB().GetDatabaseName()); }},
    {":ActualDB", [] { return Variant(VarToSQLStr(GetDB().GetDatabaseName())); }},
    {"ActualDBHost", [] { return Variant(GetDB().GetServerName()); }},
    {":ActualDBHost", [] { return Variant(VarToSQLStr(GetDB().GetServerName())); }},
    {"Y", [] { return Variant(QString::number(QDate::currentDate().year() % 10)); }},
    {"YY", [] { return Variant(QDate::currentDate().toString("yy")); }},
    {"YYYY", [] { return Variant(QDate::currentDate().toString("yyyy")); }},
    {":CollatePrefix", [] { return Variant(GetApp().GetCollationWrap(false)); }},
    {":CollatePostfix", [] { return Variant(GetApp().GetCollationWrap(true)); }},
};

QString IniFileName(const QString& file) { return file.isEmpty() ? GetApp().GetUserIniFile() : file; }

}

void IfwTools::RegisterMacroResolver(IfwParamProvider* resolver) { resolvers_.push_back(resolver); }
void IfwTools::UnregisterMacroResolver(IfwParamProvider* resolver) { std::erase(resolvers_, resolver); }

bool IfwTools::GetMacroValue(const QString& name, Variant& value, IfwParamProvider* extra)
{
    if (extra && extra->GetParamValue(name, value)) return true;
    for (IfwParamProvider* resolver : std::vector(resolvers_))
        if (resolver->GetParamValue(name, value)) return true;
    for (const BuiltInMacro& macro : kBuiltInMacros)
        if (name.compare(QLatin1StringView(macro.name), Qt::CaseInsensitive) == 0) {
            value = macro.value();
            return true;
        }
    value = '#' + (name.startsWith(':') ? name.mid(1) : name) + '#';
    return false;
}

QString IfwTools::ReplaceMacros(const QString& text, bool withColon, IfwParamProvider* extra)
{
    std::vector<std::pair<QString, QString>> known; // each name is asked once
    return ::ReplaceMacros(withColon ? ParametersToMacros(text) : text, [&](const QString& name, QString& value) {
        for (const auto& [asked, answer] : known)
            if (asked.compare(name, Qt::CaseInsensitive) == 0) {
                value = answer;
                return true;
            }
        Variant found;
        GetMacroValue(withColon ? ':' + name : name, found, extra);
        value = found.ToText();
        known.emplace_back(name, value);
        return true;
    });
}

Variant IfwTools::ReadIniValue(const QString& section, const QString& key, const Variant& fallback, const QString& file)
{
    const QString value = IniFile(IniFileName(file)).ReadString(section, key);
    return value.isEmpty() ? fallback : Variant(value);
}

void IfwTools::WriteIniValue(const QString& section, const QString& key, const Variant& value, IniErrors errors, const QString& file)
{
    WriteIniValues(section, {{key, value}}, errors, file);
}

void IfwTools::WriteIniValues(
    const QString& section, const std::vector<std::pair<QString, Variant>>& values, IniErrors errors, const QString& file)
{
    try {
        IniFile::Change(IniFileName(file), [&](IniFile& ini) {
            for (const auto& [key, value] : values) ini.WriteString(section, key, value.ToText());
        });
    } catch (const Error& error) {
        if (errors == IniErrors::Throw) throw;
        if (errors == IniErrors::Show) FwMessageDlg(error.Text(), DialogType::Information);
    }
}

QString IfwTools::SelectIniFile(bool save)
{
    QString file = GetObserver().AskFile({.save = save, .filter = QStringLiteral("Ini soubor (*.ini)|*.ini")});
    if (save && !file.isEmpty() && !file.endsWith(QLatin1StringView(".ini"), Qt::CaseInsensitive)) file += ".ini";
    return file;
}

void IfwTools::RefreshLookupDataSet(Field& lookup)
{
    if (IfwDS* list = GetDSIntf(lookup.LookupDataSet, true)) list->Reopen(true);
}

void IfwTools::ReloadLookupList(Field& lookup)
{
    if (lookup.LookupDataSet) lookup.LookupDataSet->Close();
}

void IfwTools::RunJob(const QString& connectionCode, const QString& job, int limitInMinutes, bool wait)
{
    RunServerJob(connectionCode, job, limitInMinutes, wait);
}

IfwTools& GetTools()
{
    static IfwTools tools;
    return tools;
}
