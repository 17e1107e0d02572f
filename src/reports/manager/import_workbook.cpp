#include "reports/manager/import_workbook.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/factory.h"
#include "core/secrets.h"
#include "reports/manager/report_definitions.h"
#include "reports/templates/fill_workbook.h"
#include "reports/templates/workbook_queries.h"
#include <QFile>
#include <QFileInfo>

namespace {

constexpr char kReportRights[] = "F3DCF73B9DC5429EA1EBF408F0C59C41";

QByteArray ReadFile(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly)) throw Error(QStringLiteral("Soubor %1 nelze přečíst: %2").arg(name, file.errorString()));
    return file.readAll();
}

// The beginning of the name, with a number when it is taken. `taken` counts those called @name.
QString FreeName(const QString& name, int length, const QString& taken)
{
    QString free = name.left(length);
    for (int number = 1; GetDB().Run(taken, {{"name", free}}).sets.at(0).At(0, 0).ToInt() > 0; ++number) {
        const QString end = QString::number(number);
        free = name.left(length - end.size()) + end;
    }
    return free;
}

bool IsOpenDatabase(const ConnectionParts& parts)
{
    const auto server = [](const QString& host) { return host.compare("file", Qt::CaseInsensitive) == 0 ? QString() : host; };
    return !parts.database.isEmpty() && parts.database.compare(GetDB().GetDatabaseName(), Qt::CaseInsensitive) == 0
        && server(parts.host).compare(server(GetDB().GetServerName()), Qt::CaseInsensitive) == 0;
}

QString HideLogin(const QString& text) { return ReplaceLogin(text.trimmed(), "#LOGIN#", "#PASS#"); }

bool IsConnection(const QString& conID, const QString& text)
{
    try {
        const QString stored = GetDB().OpenConnectionByID(conID);
        const ConnectionParts known = ConnectionParts::Read(stored), wanted = ConnectionParts::Read(text);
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
    constexpr int kLongestCode = 30;
    const bool isOleDb = text.startsWith(kOleDb, Qt::CaseInsensitive);
    if (isOleDb) text.remove(0, kOleDb.size());
    const ConnectionParts parts = ConnectionParts::Read(text);
    if (IsOpenDatabase(parts)) return {};
    if (parts.login.isEmpty()) text = ReplaceLogin(text, {}, {}); // #PASS# alone would send the password of this program's own database
    const SqlResult known = GetDB().Run("SELECT conID FROM _Connections WHERE conValid<>0");
    for (int row = 0; row < known.sets.at(0).Rows(); ++row)
        if (const QString conID = known.sets[0].At(row, 0).ToText(); IsConnection(conID, text)) return conID;

    const QString conID = CreateGuidID();
    const auto secret = [](const QString& value) { return value.isEmpty() ? Variant() : Variant(ScrambleHex(value)); };
    GetDB().Run("INSERT INTO _Connections (conID,conCode,conConnection,conType,conLogin,conPass,conLastUpdated) VALUES "
                "(@id,@code,@text,@type,@login,@password,GETDATE())",
        {{"id", conID}, {"code", FreeName(workbook, kLongestCode, "SELECT COUNT(*) FROM _Connections WHERE conCode=@name")}, 
            {"text", HideLogin(text)}, {"type", isOleDb ? Variant("12") : Variant()}, {"login", secret(parts.login)},
            {"password", parts.login.isEmpty() ? Variant() : secret(parts.password)}});
    return conID;
}

QString AddDataSource(const Variant& conID, const WorkbookQuery& query)
{
    const QString dstID = CreateGuidID();
    GetDB().Run("INSERT INTO _SqlCommands (sqcID,sqcCommand,sqc_conID,sqcLastUpdated) VALUES (@command,@sql,@connection,GETDATE())"
                " INSERT INTO _DataSets (dstID,dstType,dstName,dstLastUpdated,dstValid,dst_sqcID,dst_otgID) VALUES "
                "(@id,2,@name,GETDATE(),1,@command,@group)",
        {{"id", dstID}, {"command", CreateGuidID()}, {"sql", query.command}, {"connection", conID}, {"name", query.name},
            {"group", GetApp().GetUserObjectGroupID()}});
    return dstID;
}

QString CreateReport(const QString& workbook, const QStringList& dataSets)
{
    constexpr int kLongestCode = 50;
    const QString repID = CreateGuidID(), frmID = CreateGuidID();
    GetDB().Run("INSERT INTO _Forms (frmID,frmName,frmType,frmValid,frmLastUpdated,frm_otgID) VALUES (@form,@code,1,1,GETDATE(),@group)"
                " INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvValid,frvLastUpdated) VALUES (@form,@form,@group,1,GETDATE())"
                " INSERT INTO _Reports (repID,rep_otgID,rep_rptID,rep_frmID,repCreated,repCrtUser,repModified,repModUser,repValid,"
                "repLastUpdated,repAvoidEditExport) VALUES (@id,@group,4,@form,GETDATE(),@user,GETDATE(),@user,1,GETDATE(),0)",
        {{"id", repID}, {"form", frmID}, {"group", GetApp().GetUserObjectGroupID()}, {"user", GetApp().GetUserName()},
            // Screens are found by the same names.
            {"code", FreeName(workbook, kLongestCode, "SELECT COUNT(*) FROM _Forms WHERE frmName=@name AND frmValid<>0")}});
    if (!GetDB().AddRightObject(CreateGuidID(), kReportRights, obt::kReport, repID)
        || !GetDB().GetLangTexts(obt::kForm, frmID, false, {{GetApp().GetLanguageID(), {}, workbook, {}}}))
        throw SilentAbort();
    for (const QString& dstID : dataSets)
        GetDB().Run("INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstDefault,rep2dstLastUpdated,rep2dstValid) VALUES "
                    "(@report,@set,@isFirst,GETDATE(),1)",
            {{"report", repID}, {"set", dstID}, {"isFirst", dstID == dataSets.first()}});
    return repID;
}

}

void CheckWorkbook(const QString& file)
{
    const QByteArray content = ReadFile(file);
    QStringList names;
    for (const WorkbookQuery& query : ReadWorkbookQueries(content)) {
        if (names.contains(query.name, Qt::CaseInsensitive))
            throw Error(
                InLanguage("Obsahuje dva zdroje dat stejného jména (%1).", "It contains duplicated name of datasource (%1).").arg(query.name));
        names.append(query.name);
    }
    CheckWorkbookTemplate(content, names);
}

QString ImportWorkbook(const QString& file)
{
    const QByteArray content = ReadFile(file);
    const QString workbook = QFileInfo(file).completeBaseName();
    QStringList dataSets;
    for (const WorkbookQuery& query : ReadWorkbookQueries(content))
        dataSets.append(AddDataSource(GetConnection(workbook, query.connection), query));
    const QString repID = CreateReport(workbook, dataSets);
    SaveTemplateFile(repID, QFileInfo(file).fileName(), content);
    return repID;
}
