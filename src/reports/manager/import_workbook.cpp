/*
 * Makes a report of a workbook: its queries are read, their connections are matched with stored
 * ones or added to them, data sets are created on top, and the report is then created with links
 * to these and given the workbook as its template. ImportWorkbook writes in several steps and
 * relies on its caller's transaction to undo them together. CheckWorkbook is a separate step
 * without database writes, and RemovePasswords works on the bytes alone.
 */
#include "reports/manager/import_workbook.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "base/system.h"
#include "core/app.h"
#include "core/factory.h"
#include "core/query_rows.h"
#include "core/secrets.h"
#include "reports/manager/file_report.h"
#include "reports/manager/report_definitions.h"
#include "reports/templates/fill_workbook.h"
#include "reports/templates/package.h"
#include "reports/templates/workbook_queries.h"
#include <QFileInfo>

namespace {

// The beginning of the workbook's name, with a number when it is taken
QString FreeConnectionCode(const QString& workbook)
{
    // The number takes its room from the name, so the code never exceeds 30 characters: a taken
    // name of 30 letters is tried with its first 29 and "1", from the tenth attempt on with 28 and
    // "10". A short "Prodej" simply becomes "Prodej1".
    constexpr int kLongest = 30;
    QString code = workbook.left(kLongest);
    for (int number = 1; GetDB().Exists("_Connections WHERE conCode=@code", {{"code", code}}); ++number) {
        const QString digits = QString::number(number);
        code = workbook.left(kLongest - digits.size()) + digits;
    }
    return code;
}

bool IsOpenDatabase(const ConnectionParts& parts)
{
    // A host called "file" counts as an empty one on both sides, so the two spellings match each
    // other.
    const auto server = [](const QString& host) { return host.compare("file", Qt::CaseInsensitive) == 0 ? QString() : host; };
    return !parts.database.isEmpty() && parts.database.compare(GetDB().GetDatabaseName(), Qt::CaseInsensitive) == 0
        && server(parts.host).compare(server(GetDB().GetServerName()), Qt::CaseInsensitive) == 0;
}

// As _Connections holds it
QString HideLogin(const QString& text)
{
    return ConnectionParts::Replace(
        ConnectionParts::Replace(text.trimmed(), &ConnectionParts::login, "#LOGIN#"), &ConnectionParts::password, "#PASS#");
}

QString WithoutPassword(const QString& text) { return ConnectionParts::Replace(text, &ConnectionParts::password, {}); }

bool IsConnection(const QString& conID, const QString& text)
{
    try {
        const QString stored = GetDB().OpenConnectionByID(conID);
        const ConnectionParts known = ConnectionParts::Read(stored), wanted = ConnectionParts::Read(text);
        // Host, database and the rest are compared without regard to case. Login and password
        // would vanish behind the placeholders in that comparison, so they are compared on their
        // own, and exactly.
        return HideLogin(stored).compare(HideLogin(text), Qt::CaseInsensitive) == 0 && known.login == wanted.login
            && known.password == wanted.password;
    } catch (const Error&) { // its login was stored by another installation
        return false;
    }
}

// Null: the database in which the program works
Variant GetConnection(const QString& workbook, QString text)
{
    constexpr QLatin1StringView kOleDb("OLEDB;");
    // Remembered before the prefix is cut off, as the type of a new connection depends on it. The
    // text is parsed, compared and stored without the prefix.
    const bool isOleDb = text.startsWith(kOleDb, Qt::CaseInsensitive);
    if (isOleDb) text.remove(0, kOleDb.size());
    const ConnectionParts parts = ConnectionParts::Read(text);
    if (IsOpenDatabase(parts)) return {};
    if (parts.login.isEmpty()) text = WithoutPassword(text); // #PASS# alone would send the password of this program's own database
    for (QueryRows known("SELECT conID FROM _Connections WHERE conValid<>0"); known.Next();)
        if (const QString conID = known.Text("conID"); IsConnection(conID, text)) return conID;

    const QString conID = CreateGuidID();
    // What is empty is stored as null instead of being scrambled. Without a login the password is
    // left out as well, in line with the text, which has lost its password above.
    const auto secret = [](const QString& value) { return value.isEmpty() ? Variant() : Variant(ScrambleHex(value)); };
    GetDB().Run("INSERT INTO _Connections (conID,conCode,conConnection,conType,conLogin,conPass,conLastUpdated) VALUES "
                "(@id,@code,@text,@type,@login,@password,GETDATE())",
        {{"id", conID}, {"code", FreeConnectionCode(workbook)}, {"text", HideLogin(text)}, {"type", isOleDb ? Variant("12") : Variant()},
            {"login", secret(parts.login)}, {"password", parts.login.isEmpty() ? Variant() : secret(parts.password)}});
    return conID;
}

QString AddDataSource(const Variant& conID, const WorkbookQuery& query)
{
    const QString dstID = CreateGuidID();
    // The command goes in before the data set that refers to it. A null connection is stored as
    // null and stands for the program's own database.
    GetDB().Run("INSERT INTO _SqlCommands (sqcID,sqcCommand,sqc_conID,sqcLastUpdated) VALUES (@command,@sql,@connection,GETDATE())"
                " INSERT INTO _DataSets (dstID,dstType,dstName,dstLastUpdated,dstValid,dst_sqcID,dst_otgID) VALUES "
                "(@id,2,@name,GETDATE(),1,@command,@group)",
        {{"id", dstID}, {"command", CreateGuidID()}, {"sql", query.command}, {"connection", conID}, {"name", query.name},
            {"group", GetApp().GetUserObjectGroupID()}});
    return dstID;
}

}

void CheckWorkbook(const QString& file)
{
    const QByteArray content = ReadFile(file);
    QStringList names;
    // Names that differ only in case count as duplicates: "Prodej" and "PRODEJ" are refused. The
    // collected names then serve to check the template. ImportWorkbook doesn't call this function,
    // so a caller who wants these checks runs them first.
    for (const WorkbookQuery& query : ReadWorkbookQueries(content)) {
        if (names.contains(query.name, Qt::CaseInsensitive))
            throw Error(InLanguage("Obsahuje dva zdroje dat stejného jména (%1).", "It contains duplicated name of datasource (%1).")
                            .arg(query.name));
        names.append(query.name);
    }
    CheckWorkbookTemplate(content, names);
}

QByteArray RemovePasswords(const QByteArray& workbook)
{
    OfficePackage package(workbook);
    bool isChanged = false;
    for (const PartRelation& relation : package.Relations(kWorkbookPart)) {
        if (relation.type != "connections") continue;
        pugi::xml_document document = ReadXml(package.Read(relation.part));
        // Takes the connection attributes at any depth of the part, whatever element they belong
        // to.
        for (const pugi::xpath_node& found : document.select_nodes("//@connection")) {
            const QString text = QString::fromUtf8(found.attribute().value());
            const QString kept = WithoutPassword(text);
            isChanged |= kept != text;
            found.attribute().set_value(kept.toUtf8().constData());
        }
        package.Write(relation.part, PrintXml(document));
    }
    // When no text changed, the caller gets the very bytes it passed in, not a newly packed file.
    return isChanged ? package.Save() : workbook;
}

QString ImportWorkbook(const QString& file)
{
    constexpr int kLongestName = 50;
    const QByteArray content = ReadFile(file);
    const QString workbook = QFileInfo(file).completeBaseName(), name = workbook.left(kLongestName);
    ReportDefinition definition{.name = IsReportNameFree(name) ? name : FreeReportName(name, kLongestName),
        .kind = kWorkbookReport,
        .objectGroup = GetApp().GetUserObjectGroupID()};
    // The argument is evaluated before the link is added, so the list is still empty for the first
    // query: that one becomes Default, those after it Linked.
    for (const WorkbookQuery& query : ReadWorkbookQueries(content))
        definition.links.emplace_back(AddDataSource(GetConnection(workbook, query.connection), query),
            definition.links.empty() ? ReportLink::Default : ReportLink::Linked);
    const QString repID = CreateReport(definition, workbook);
    SaveTemplateFile(repID, QFileInfo(file).fileName(), content);
    return repID;
}
