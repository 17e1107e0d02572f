/*
 * Reads the description of stored lists from the database and keeps the field cache of their
 * levels. ReadRootLevels and ReadDetailLevels share one query and differ only in its condition; a
 * caller gets the root by form and then descends with the id of each level. FieldsToCache and
 * FieldsFromCache are a pair whose text format must stay the same on both sides, since
 * WriteFieldsCache stores it for later openings. ReadTypedLiteral stands apart and turns marked
 * texts into typed values.
 */
#include "forms/viewer_structure.h"
#include "core/factory.h"
#include "core/query_rows.h"
#include <QRegularExpression>

namespace {

// The text ends in AND because ReadLevels appends a condition with @key. The left join keeps a
// level that has no command; its query columns are then null.
constexpr char kLevelQuery[] = "SELECT V.*,S.sqcCommand,S.sqcKeyField,S.sqcMasterPart,S.sqcDetailPart,S.sqc_conID FROM _ViewerStructure V"
                               " LEFT JOIN _SqlCommands S ON S.sqcID=V.vws_sqcID WHERE V.vwsValid<>0 AND ";

std::vector<StoredLevel> ReadLevels(const char* condition, const QString& key)
{
    std::vector<StoredLevel> levels;
    for (QueryRows row(QLatin1StringView(kLevelQuery) + QLatin1StringView(condition) + " ORDER BY V.vwsOrder", {{"key", key}});
         row.Next();) {
        const auto text = [&](const char* column) { return row[column].ToText(); };
        StoredLevel level;
        level.id = text("vwsID");
        level.name = text("vwsName");
        level.kind = ViewerKind(row.Int("vwsType"));
        // "itmID;12" gives the field itmID and the text object 12, while "itmID" or "itmID;0"
        // leaves the object unset. Splitting an empty text still yields one empty part, so
        // entity[0] exists.
        const QStringList entity = text("vwsEntityItemField").split(';');
        level.entityItemField = entity[0].trimmed();
        if (entity.size() > 1 && entity[1].trimmed().toInt() > 0) level.langTextObject = entity[1].trimmed().toInt();
        // The documents query is asked by the entity item's key, so without that field the command
        // is not taken over.
        if (!level.entityItemField.isEmpty()) level.documentsCommand = text("vwsDMS_sqcID");
        level.editForm = text("vwsEditForm").trimmed();
        level.editFields = NamedItems(text("vwsEditFields"), NamedItems::Separator::SemicolonInQuotesToo);
        level.extInfo = NamedItems(text("vwsExtInfo"), NamedItems::Separator::SemicolonOrBlank);
        // A tree does not get this flag, whatever is stored; kind must be set before this line.
        level.multiEdit = row.Bool("vwsMultiEdit") && !level.IsTree();
        level.readOnly = row.Bool("vwsEditReadOnly");
        level.disableInsert = row.Bool("vwsEditDisableInsert");
        level.disableDelete = row.Bool("vwsEditDisableDelete");
        level.allRowsAsMaster = row.Bool("vwsFullModeDataSetM");
        level.allRowsAsDetail = row.Bool("vwsFullModeDataSetD");
        level.fieldsCache = text("vwsFieldsCache");
        level.sql = text("sqcCommand");
        level.keyField = text("sqcKeyField").trimmed();
        level.masterPart = text("sqcMasterPart");
        level.detailPart = text("sqcDetailPart");
        level.connection = text("sqc_conID");
        levels.push_back(std::move(level));
    }
    return levels;
}

}

std::vector<StoredLevel> ReadRootLevels(const QString& formID) { return ReadLevels("V.vws_frmID=@key AND V.vws_vwsID IS NULL", formID); }
std::vector<StoredLevel> ReadDetailLevels(const QString& levelID) { return ReadLevels("V.vws_vwsID=@key", levelID); }

QString ReadSqlCommand(const QString& id)
{
    return GetDB().Value("SELECT sqcCommand FROM _SqlCommands WHERE sqcID=@id", {{"id", id}}).ToText();
}

// Fields

QString FieldsToCache(const std::vector<FieldDef>& fields)
{
    QStringList items;
    // A required field Name of type number 3 and size 50 becomes "3|Name|50|1".
    for (const FieldDef& field : fields)
        items.append(QStringLiteral("%1|%2|%3|%4").arg(int(field.type)).arg(field.name).arg(field.size).arg(field.required ? 1 : 0));
    return items.join(';');
}

std::vector<FieldDef> FieldsFromCache(const QString& cache)
{
    std::vector<FieldDef> fields;
    for (const QString& item : cache.split(';', Qt::SkipEmptyParts)) {
        const QStringList parts = item.split('|');
        if (parts.size() < 2 || parts[1].isEmpty()) return {}; // damaged: the query is asked again
        // Missing parts at the end are tolerated: without them the size is 0 and the field is not
        // required.
        fields.push_back({parts[1], FieldType(parts[0].toInt()), parts.value(2).toInt(), parts.value(3) == "1"});
    }
    return fields;
}

void WriteFieldsCache(const QString& levelID, const QString& cache)
{
    constexpr int kWrittenByViewer = 999999999;
    RunUnlessOthersWrite("UPDATE _ViewerStructure SET vwsFieldsCache=@cache,vwsLastUpdated=@now,vwsLastGenID=@generation WHERE vwsID=@id",
        {{"cache", cache}, {"now", DateTime::Now()}, {"generation", kWrittenByViewer}, {"id", levelID}});
}

bool ReadTypedLiteral(const QString& text, Variant& value)
{
    static const QRegularExpression literal(
        QStringLiteral("^\\(([nsd])\\)(.*)$"), QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption);
    // The mark must open the text, so " (n)5" with a leading blank is no literal. On false the
    // value is left untouched, and the caller can treat the text as something else.
    const QRegularExpressionMatch match = literal.match(text);
    if (!match.hasMatch()) return false;
    const QString rest = match.captured(2);
    const QChar type = match.captured(1)[0].toLower();
    DateTime date;
    // "(n)3.5" and "(n)3,5" are read as a double, "(n)3" as an integer. A date that cannot be read
    // gives null but still returns true, because the mark alone makes it a literal.
    if (type == 's')
        value = rest;
    else if (type == 'd')
        value = Variant(rest).ReadDateTime(date) ? Variant(date) : Variant();
    else if (rest.contains('.') || rest.contains(','))
        value = Variant(rest).ToDouble();
    else
        value = Variant(rest).ToInt();
    return true;
}
