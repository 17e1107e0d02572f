#include "reports/manager/report_definitions.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/copy_rows.h"
#include "core/query_rows.h"
#include "core/right_keys.h"
#include "reports/manager/catalogue.h"
#include "reports/manager/file_report.h"
#include "reports/manager/import_workbook.h"
#include "reports/manager/layout_storage.h"
#include "reports/manager/packed_template.h"
#include "reports/manager/sort_groups.h"
#include "reports/templates/document.h"
#include "reports/templates/fill_workbook.h"
#include <QRegularExpression>

namespace {

using Parameters = std::vector<SqlParameter>;
constexpr int kLongestName = 128;

template <typename Work> auto AllOrNothing(Work work)
{
    decltype(work()) result{};
    GetDB().RunInTransaction([&] {
        result = work();
        return true;
    });
    return result;
}

// What the database object refused, it has told.
void MustSucceed(bool done)
{
    if (!done) throw SilentAbort();
}

ResultSet Select(const QString& sql, const Parameters& parameters) { return std::move(GetDB().Run(sql, parameters).sets.at(0)); }

QStringList SelectKeys(const QString& sql, const QString& id)
{
    const ResultSet rows = Select(sql, {{"id", id}});
    QStringList keys;
    for (int row = 0; row < rows.Rows(); ++row) keys.append(rows.At(row, 0).ToText().trimmed());
    return keys;
}

struct CatalogueRow {
    QString name, frmID, objectGroup, copied;
    Variant command;
    int kind = 0;
    bool needsEverybody = false;
};
CatalogueRow ReadReport(const QString& repID)
{
    const ResultSet rows = Select("SELECT frmName,rep_frmID,rep_otgID,COALESCE(NULLIF(frmExtInfo,''),frmName),rep_sqcID,rep_rptID,"
                                  "frmEverybody FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID WHERE repID=@id AND repValid<>0",
        {{"id", repID}});
    if (rows.Rows() == 0) throw Error(QStringLiteral("Sestava už neexistuje."));
    const auto text = [&](int column) { return rows.At(0, column).ToText().trimmed(); };
    return {text(0), text(1), text(2), text(3), rows.At(0, 4), int(rows.At(0, 5).ToInt()), rows.At(0, 6).ToBool()};
}

void RequireGroup(const QString& objectGroup)
{
    if (!GetApp().CanEditObjectGroup(objectGroup)) throw Error(QStringLiteral("Nemáte právo upravovat aktuální sestavu."));
}

// After its owner is gone
void DeleteCommand(const Variant& command)
{
    if (command.IsEmpty()) return;
    GetDB().Run("DELETE FROM _SqlCommands WHERE sqcID=@id AND sqcList=0 AND NOT EXISTS (SELECT * FROM _Reports WHERE rep_sqcID=@id) AND NOT"
                " EXISTS (SELECT * FROM _DataSets WHERE dst_sqcID=@id)",
        {{"id", command}});
}

QString FirstFree(const QString& name, int longest, bool (*isFree)(const QString&, const QString&))
{
    for (int number = 1;; ++number) {
        const QString digits = QString::number(number), free = name.left(longest - int(digits.size())) + digits;
        if (isFree(free, {})) return free;
    }
}

void SetLink(const QString& repID, const QString& dstID, ReportLink link)
{
    GetDB().Run(link == ReportLink::None
            ? "DELETE FROM _Reports2DataSets WHERE rep2dst_repID=@report AND rep2dst_dstID=@set"
            : "IF NOT EXISTS (SELECT * FROM _Reports2DataSets WHERE rep2dst_repID=@report AND rep2dst_dstID=@set) INSERT INTO"
              " _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstDefault,rep2dstValid,rep2dstLastUpdated) VALUES"
              " (@report,@set,@default,1,GETDATE()) ELSE UPDATE _Reports2DataSets SET rep2dstDefault=@default,rep2dstValid=1,"
              "rep2dstLastUpdated=GETDATE() WHERE rep2dst_repID=@report AND rep2dst_dstID=@set AND (rep2dstValid=0 OR"
              " rep2dstDefault<>@default)",
        link == ReportLink::None ? Parameters{{"report", repID}, {"set", dstID}}
                                 : Parameters{{"report", repID}, {"set", dstID}, {"default", link == ReportLink::Default}});
}

void SetLinks(const QString& repID, const ReportDefinition& definition)
{
    for (const auto& [dstID, link] : definition.links) SetLink(repID, dstID, link);
}

void CheckDefinition(const ReportDefinition& definition, const QString& repID)
{
    RequireGroup(definition.objectGroup);
    if (!IsReportNameFree(definition.name, repID)) throw Error(QStringLiteral("Interní jméno sestavy není jedinečné."));
}

QString AddReportForm(const QString& name, const CatalogueRow& from = {})
{
    const QString id = CreateGuidID();
    GetDB().Run("INSERT INTO _Forms (frmID,frmName,frmExtInfo,frmEverybody,frmType,frmValid,frmLastUpdated,frm_otgID) VALUES"
                " (@id,@name,NULLIF(@copied,''),@everybody,1,1,GETDATE(),@group)"
                " INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvValid,frvLastUpdated) VALUES (@id,@id,@group,1,GETDATE())",
        {{"id", id}, {"name", name}, {"copied", from.copied}, {"everybody", from.needsEverybody},
            {"group", GetApp().GetUserObjectGroupID()}});
    return id;
}

void AddReportRight(const QString& repID) { MustSucceed(GetDB().AddRightObject(CreateGuidID(), rights::kReports, obt::kReport, repID)); }

void CopyTextItems(const QString& from, const QString& to)
{
    CopyOwnedRows({"_FormControls", "frc", "frc_frvID"}, from, to, [](const QString& item, const QString& copy) {
        CopyLangTexts(obt::kFormControl, item, copy);
        CopyOwnedRows({"_ReportTextsLang", "rtl", "rtl_frcID"}, item, copy);
    });
}

void CopyChoices(const QString& from, const QString& to)
{
    CopyRows("_Dsp2Object", "dspoObjectID=@from AND dspoValid<>0", {{"dspoObjectID", "@to"}}, {{"from", from}, {"to", to}});
    CopyObjectFilters(from, to, FilterPlace::Copied);
    CopyOwnedRows({"_OrderByGroup", "obg", "obgObjectID"}, from, to, [](const QString& group, const QString& copy) {
        CopyLangTexts(obt::kSortGroup, group, copy);
        CopyOwnedRows({"_OrderByItems", "obi", "obi_obgID"}, group, copy);
    });
}

// Each report set of the report is replaced by a copy, and details follow the copies of their masters.
void GiveOwnDataSets(const QString& repID)
{
    QHash<QString, QString> copies;
    for (const QString& set : SelectKeys("SELECT dstID FROM _DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE"
                                         " rep2dst_repID=@id AND rep2dstValid<>0 AND dstType=2 AND dstValid<>0 ORDER BY dstName",
             repID)) {
        const QString name = SelectKeys("SELECT dstName FROM _DataSets WHERE dstID=@id", set).value(0);
        const QString copy = ReplaceDataSetByCopy(set, repID);
        RenameDataSetInReport(copy, FreeDataSetName(name), repID);
        copies.insert(set, copy);
    }
    for (const QString& copy : std::as_const(copies)) {
        const QString master = copies.value(SelectKeys("SELECT dstParent_dstID FROM _DataSets WHERE dstID=@id", copy).value(0));
        if (!master.isEmpty())
            GetDB().Run("UPDATE _DataSets SET dstParent_dstID=@master,dstLastUpdated=GETDATE() WHERE dstID=@id",
                {{"master", master}, {"id", copy}});
    }
}

// Where a layout refers to a data set: lists by its name, texts by [Set.Field], scripts by Set.Field. Words that look alike stay.
class SetReferences {
public:
    SetReferences(const QString& from, const QString& to)
        : from_(from)
        , to_(to)
        , script_("'(?:\\\\.|[^'\\\\])*'|\"(?:\\\\.|[^\"\\\\])*\"|`[^`]*`|(?<![\\w$.])" + QRegularExpression::escape(from) + "(?![\\w$])")
    {
    }

    void RenameIn(LayoutNode& node) const
    {
        for (auto value = node.values.begin(); value != node.values.end(); ++value) {
            if (value.key() == "Data") {
                if (IsIt(*value)) *value = to_;
            } else if (value.key() == "If" || value.key() == "NewPage")
                *value = InScript(*value);
            else if (value.key() == "Text" || value.key() == "Offset")
                *value = InText(*value);
        }
        for (LayoutNode& child : node.children) RenameIn(child);
    }

    QString InText(const QString& text) const
    {
        static const QRegularExpression place("\\[([^\\]]+)\\]"), field("^(sum\\()?(\\w+)(\\.\\w+\\)?)$");
        return Replace(text, place, [&](const QRegularExpressionMatch& found) {
            const auto name = field.match(found.captured(1));
            if (!name.hasMatch()) return '[' + InScript(found.captured(1)) + ']';
            return IsIt(name.captured(2)) ? '[' + name.captured(1) + to_ + name.captured(3) + ']' : found.captured();
        });
    }

private:
    bool IsIt(const QString& name) const { return name.compare(from_, Qt::CaseInsensitive) == 0; }

    QString InScript(const QString& script) const
    {
        static const QRegularExpression inserted("\\$\\{[^}]*\\}");
        return Replace(script, script_, [&](const QRegularExpressionMatch& found) {
            const QString part = found.captured();
            if (part.startsWith('`'))
                return Replace(part, inserted, [&](const QRegularExpressionMatch& inner) { return InScript(inner.captured()); });
            return part == from_ ? to_ : part;
        });
    }

    template <typename Change> static QString Replace(const QString& text, const QRegularExpression& what, Change change)
    {
        QString changed;
        qsizetype end = 0;
        for (auto i = what.globalMatch(text); i.hasNext();) {
            const QRegularExpressionMatch found = i.next();
            changed += text.mid(end, found.capturedStart() - end) + change(found);
            end = found.capturedEnd();
        }
        return changed + text.mid(end);
    }

    QString from_, to_;
    QRegularExpression script_; // names of scripts count with their letter case
};

void RenameInLayout(const QString& repID, const SetReferences& references)
{
    const QString text = StoredLayout(ReadStoredLayout(repID));
    if (text.isEmpty()) return;
    LayoutNode layout = ReadLayout(text);
    references.RenameIn(layout);
    GetDB().Run("UPDATE _Reports SET repTemplate=@layout WHERE repID=@id", {{"layout", WriteLayout(layout).toUtf8()}, {"id", repID}});
}

// What the elements say in other languages
void RenameInTexts(const QString& frmID, const SetReferences& references)
{
    const ResultSet texts = Select("SELECT lntObjectID,lnt_lngID,lntShortText,lntLongText FROM _LangText INNER JOIN _FormControls ON"
                                   " frcID=lntObjectID WHERE lnt_obtID=4 AND frc_frvID=@id",
        {{"id", frmID}});
    const auto renamed = [&](const ResultSet& rows, int row, int column) {
        const Variant& text = rows.At(row, column);
        return text.IsNull() ? text : Variant(references.InText(text.ToText()));
    };
    for (int row = 0; row < texts.Rows(); ++row) {
        const Variant shortText = renamed(texts, row, 2), longText = renamed(texts, row, 3);
        if (!shortText.IsSame(texts.At(row, 2)) || !longText.IsSame(texts.At(row, 3)))
            GetDB().Run("UPDATE _LangText SET lntShortText=@short,lntLongText=@long,lntLastUpdated=GETDATE() WHERE lnt_obtID=4 AND"
                        " lntObjectID=@id AND lnt_lngID=@language",
                {{"short", shortText}, {"long", longText}, {"id", texts.At(row, 0)}, {"language", texts.At(row, 1)}});
    }
    const ResultSet longer = Select("SELECT rtlID,rtlText FROM _ReportTextsLang INNER JOIN _FormControls ON frcID=rtl_frcID WHERE"
                                    " frc_frvID=@id",
        {{"id", frmID}});
    for (int row = 0; row < longer.Rows(); ++row)
        if (const Variant text = renamed(longer, row, 1); !text.IsSame(longer.At(row, 1)))
            GetDB().Run("UPDATE _ReportTextsLang SET rtlText=@text,rtlLastUpdated=GETDATE() WHERE rtlID=@id",
                {{"text", text}, {"id", longer.At(row, 0)}});
}

// False: a workbook or letter, which still looks for the old name.
bool CallSetByName(const QString& repID, const QString& from, const QString& to)
{
    const CatalogueRow report = ReadReport(repID);
    GetDB().Run("UPDATE _OrderByItems SET obiDataSet=@to,obiLastUpdated=GETDATE() WHERE UPPER(obiDataSet)=UPPER(@from) AND obi_obgID IN"
                " (SELECT obgID FROM _OrderByGroup WHERE obgObjectID=@id) UPDATE _Reports SET repModified=GETDATE() WHERE repID=@id",
        {{"from", from}, {"to", to}, {"id", repID}});
    const bool isFile = IsFileReport(report.kind);
    if (!isFile) {
        const SetReferences references(from, to);
        RenameInLayout(repID, references);
        RenameInTexts(report.frmID, references);
    }
    StampReport(repID);
    return !isFile;
}

}

void StampReport(const QString& repID)
{
    GetDB().Run("UPDATE _Reports SET repLastUpdated=GETDATE(),repModUser=@user,repLastGenID=999999999 WHERE repID=@report",
        {{"user", GetApp().GetUserName()}, {"report", repID}});
}

void StampReportsOfDataSet(const QString& dstID)
{
    GetDB().Run(
        "UPDATE _Reports SET repLastUpdated=GETDATE(),repModUser=@user,repLastGenID=999999999 WHERE repValid<>0 AND repID IN (SELECT"
        " rep2dst_repID FROM _Reports2DataSets WHERE rep2dst_dstID=@set AND rep2dstValid=1)",
        {{"user", GetApp().GetUserName()}, {"set", dstID}});
}

ReportDefinition ReadReportDefinition(const QString& repID)
{
    const CatalogueRow report = ReadReport(repID);
    ReportDefinition definition{report.name, report.kind, report.objectGroup};
    for (QueryRows link(
             "SELECT rep2dst_dstID,rep2dstDefault FROM _Reports2DataSets WHERE rep2dst_repID=@id AND rep2dstValid<>0", {{"id", repID}});
         link.Next();)
        definition.links.emplace_back(link.Text("rep2dst_dstID"), link.Bool("rep2dstDefault") ? ReportLink::Default : ReportLink::Linked);
    return definition;
}

bool IsReportNameFree(const QString& name, const QString& repID)
{
    return Select(
               "SELECT frmID FROM _Forms WHERE UPPER(frmName)=UPPER(@name) AND frmValid<>0 AND frmID NOT IN (SELECT rep_frmID FROM _Reports"
               " WHERE repID=@id)",
               {{"name", name}, {"id", repID}})
               .Rows()
        == 0;
}

QString FreeReportName(const QString& name, int longest) { return FirstFree(name, longest, IsReportNameFree); }

QString CreateReport(const ReportDefinition& definition, const QString& title)
{
    return AllOrNothing([&] {
        CheckDefinition(definition, {});
        const QString repID = CreateGuidID(), frmID = AddReportForm(definition.name);
        AddReportRight(repID);
        GetDB().Run("INSERT INTO _Reports (repID,rep_otgID,rep_rptID,rep_frmID,repCreated,repCrtUser,repModified,repModUser,repLastGenID,"
                    "repLastUpdated) VALUES (@id,@group,@kind,@form,GETDATE(),@user,GETDATE(),@user,999999999,GETDATE())",
            {{"id", repID}, {"group", definition.objectGroup}, {"kind", definition.kind}, {"form", frmID},
                {"user", GetApp().GetUserName()}});
        const TfwLangText name{GetApp().GetLanguageID(), {}, title.isEmpty() ? definition.name : title, {}};
        MustSucceed(GetDB().GetLangTexts(obt::kForm, frmID, false, {name}));
        SetLinks(repID, definition);
        return repID;
    });
}

QString CopyReport(const QString& source, const ReportDefinition& definition, bool copyDataSets)
{
    return AllOrNothing([&] {
        CheckDefinition(definition, {});
        const CatalogueRow from = ReadReport(source);
        const QString repID = CreateGuidID(), frmID = AddReportForm(definition.name, from);
        AddReportRight(repID);
        CopyRows("_Reports", "repID=@from",
            {{"repID", "@id"}, {"rep_frmID", "@form"}, {"rep_otgID", "@group"}, {"rep_sqcID", "@command"}, {"rep_pkgID", "NULL"},
                {"repCreated", "GETDATE()"}, {"repCrtUser", "@user"}, {"repModified", "GETDATE()"}, {"repModUser", "@user"},
                {"repDelUser", "NULL"}, {"repLastGenID", "999999999"}},
            {{"from", source}, {"id", repID}, {"form", frmID}, {"group", definition.objectGroup}, {"command", CopySqlCommand(from.command)},
                {"user", GetApp().GetUserName()}});
        CopyLangTexts(obt::kForm, from.frmID, frmID, " Copy");
        CopyTextItems(from.frmID, frmID);
        CopyChoices(source, repID);
        SetLinks(repID, definition);
        if (copyDataSets) GiveOwnDataSets(repID);
        return repID;
    });
}

void ChangeReport(const QString& repID, const ReportDefinition& definition)
{
    GetDB().RunInTransaction([&] {
        const CatalogueRow report = ReadReport(repID);
        RequireGroup(report.objectGroup);
        CheckDefinition(definition, repID);
        const bool isRenamed = report.name.compare(definition.name, Qt::CaseInsensitive) != 0;
        if (isRenamed && GetDB().Exists("_Shipped WHERE shpTable='_Reports' AND shpID=@id", {{"id", repID}}))
            throw Error(
                QStringLiteral("Sestavu %1 tiskne sám program, její interní jméno nelze změnit. Můžete ji zkopírovat.").arg(report.name));
        GetDB().Run("UPDATE _Reports SET rep_rptID=@kind,rep_otgID=@group,repModified=GETDATE() WHERE repID=@id"
                    " UPDATE _Forms SET frmExtInfo=CASE WHEN UPPER(frmName)=UPPER(@name) THEN frmExtInfo ELSE @copied END,frmName=@name,"
                    "frmLastUpdated=GETDATE() WHERE frmID=@form",
            {{"kind", definition.kind}, {"group", definition.objectGroup}, {"id", repID}, {"name", definition.name},
                {"copied", report.copied}, {"form", report.frmID}});
        StampReport(repID);
        if (SelectKeys("SELECT rigID FROM _RightObjects WHERE rig_obtID=10 AND rigObjectID=@id AND rigValid<>0", repID).isEmpty())
            AddReportRight(repID);
        SetLinks(repID, definition);
        return true;
    });
}

bool IsDataSetNameFree(const QString& name, const QString& dstID)
{
    return Select("SELECT dstID FROM _DataSets WHERE UPPER(dstName)=UPPER(@name) AND dstValid<>0 AND dstID<>@id",
               {{"name", name}, {"id", dstID}})
               .Rows()
        == 0;
}

QString FreeDataSetName(const QString& name) { return FirstFree(name, kLongestName, IsDataSetNameFree); }

QString CopyDataSet(const QString& dstID, const QString& objectGroup)
{
    return AllOrNothing([&] {
        QueryRows set("SELECT dst_sqcID FROM _DataSets WHERE dstID=@id", {{"id", dstID}});
        if (!set.Next()) throw Error(QStringLiteral("Datová množina už neexistuje."));
        const QString copy = CreateGuidID();
        CopyRows("_DataSets", "dstID=@from",
            {{"dstID", "@to"}, {"dst_sqcID", "@command"}, {"dst_otgID", "@group"}, {"dstValid", "1"}, {"dst_tdsID", "NULL"}},
            {{"from", dstID}, {"to", copy}, {"command", CopySqlCommand(set["dst_sqcID"])}, {"group", objectGroup}});
        return copy;
    });
}

void RenameDataSet(const QString& dstID, const QString& name)
{
    GetDB().Run("UPDATE _DataSets SET dstName=@name,dstLastUpdated=GETDATE() WHERE dstID=@id", {{"name", name}, {"id", dstID}});
}

QString ReplaceDataSetByCopy(const QString& dstID, const QString& repID)
{
    return AllOrNothing([&] {
        const QString copy = CopyDataSet(dstID, ReadReport(repID).objectGroup);
        CopyRows("_Reports2DataSets", "rep2dst_repID=@report AND rep2dst_dstID=@from", {{"rep2dst_dstID", "@to"}, {"rep2dstValid", "1"}},
            {{"report", repID}, {"from", dstID}, {"to", copy}});
        SetLink(repID, dstID, ReportLink::None);
        StampReport(repID);
        return copy;
    });
}

void RenameDataSetInReport(const QString& dstID, const QString& name, const QString& repID)
{
    GetDB().RunInTransaction([&] {
        const QString old = SelectKeys("SELECT dstName FROM _DataSets WHERE dstID=@id", dstID).value(0);
        RenameDataSet(dstID, name);
        CallSetByName(repID, old, name);
        return true;
    });
}

bool FollowRenamedDataSet(const QString& dstID, const QString& from, const QString& to)
{
    return AllOrNothing([&] {
        bool isMissed = false;
        for (const QString& repID : SelectKeys("SELECT repID FROM _Reports INNER JOIN _Reports2DataSets ON rep2dst_repID=repID WHERE"
                                               " rep2dst_dstID=@id AND rep2dstValid<>0 AND repValid<>0",
                 dstID))
            isMissed |= !CallSetByName(repID, from, to);
        return isMissed && from.compare(to, Qt::CaseInsensitive) != 0;
    });
}

void RenameSetInLayout(LayoutNode& layout, const QString& from, const QString& to) { SetReferences(from, to).RenameIn(layout); }

QStringList ReportsOfDataSet(const QString& dstID)
{
    return SelectKeys("SELECT ISNULL(DocName,repReportName) FROM Reports INNER JOIN _Reports2DataSets ON rep2dst_repID=repID WHERE"
                      " rep2dst_dstID=@id AND rep2dstValid<>0 ORDER BY 1",
        dstID);
}

void DeleteReportDataSet(const QString& dstID)
{
    GetDB().RunInTransaction([&] {
        QueryRows set("SELECT dst_sqcID FROM _DataSets WHERE dstID=@id", {{"id", dstID}});
        if (!set.Next()) return true;
        StampReportsOfDataSet(dstID);
        MustSucceed(GetDBSys().DeleteDataSet(dstID));
        GetDB().Run("DELETE FROM _DataSets WHERE dstID=@id", {{"id", dstID}});
        DeleteCommand(set["dst_sqcID"]);
        return true;
    });
}

QStringList ReadOwnDataSets(const QString& repID)
{
    QStringList sets;
    for (QueryRows row("SELECT dstID,dst_otgID FROM _DataSets INNER JOIN _Reports2DataSets ON rep2dst_dstID=dstID WHERE"
                       " rep2dst_repID=@id AND rep2dstValid=1 AND dstType=2 AND dstValid<>0 AND dstID NOT IN (SELECT rep2dst_dstID"
                       " FROM _Reports2DataSets WHERE rep2dst_repID<>@id AND rep2dstValid=1)",
             {{"id", repID}});
         row.Next();)
        if (GetApp().CanEditObjectGroup(row.Text("dst_otgID"))) sets.append(row.Text("dstID"));
    return sets;
}

void DeleteReport(const QString& repID, const QStringList& dataSets)
{
    GetDB().RunInTransaction([&] {
        const CatalogueRow report = ReadReport(repID);
        RequireGroup(report.objectGroup);
        MustSucceed(GetDBSys().DeleteObjectFilters(repID));
        MustSucceed(GetDB().DeleteRightObjects(obt::kReport, repID));
        MustSucceed(GetDBSys().DeleteSortGroups(repID));
        GetDB().Run("DELETE FROM _Reports2DataSets WHERE rep2dst_repID=@id DELETE FROM _Dsp2Object WHERE dspoObjectID=@id"
                    " DELETE FROM _Reports WHERE repID=@id"
                    " DELETE FROM _ReportTextsLang WHERE rtl_frcID IN (SELECT frcID FROM _FormControls WHERE frc_frvID=@form)",
            {{"id", repID}, {"form", report.frmID}});
        DeleteCommand(report.command);
        for (const QString& set : dataSets) DeleteReportDataSet(set);
        MustSucceed(GetDBSys().DeleteForm(report.frmID));
        for (const QString& own : SelectKeys("SELECT frmID FROM _Forms WHERE UPPER(frmName)=UPPER('rep'+@id)", repID))
            MustSucceed(GetDBSys().DeleteForm(own));
        return true;
    });
}

void CheckTemplateFile(const QString& repID, const QByteArray& content)
{
    if (ReadReport(repID).kind == kWorkbookReport)
        CheckWorkbookTemplate(content, ReadSortableSets(repID));
    else
        FillDocument(content, {});
}

void SaveTemplateFile(const QString& repID, const QString& name, const QByteArray& content)
{
    const CatalogueRow report = ReadReport(repID);
    RequireGroup(report.objectGroup);
    CheckTemplateFile(repID, content);
    const QByteArray kept = report.kind == kWorkbookReport ? RemovePasswords(content) : content;
    GetDB().Run("UPDATE _Reports SET repTemplate=@file,repExtInfo=@name,repModified=GETDATE(),repModUser=@user,repLastUpdated=GETDATE(),"
                "repLastGenID=999999999 WHERE repID=@id",
        {{"file", CompressStreamLzh(kept)}, {"name", name}, {"user", GetApp().GetUserName()}, {"id", repID}});
}
