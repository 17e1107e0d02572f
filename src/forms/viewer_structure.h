// Stored lists as the database describes them: their levels, the queries behind these and their fields.
#pragma once
#include "base/named_items.h"
#include "data/field.h"
#include <QStringList>
#include <optional>
#include <vector>

// vwsType
enum class ViewerKind { Table = 1, Banded = 2, GridChart = 3, Tree = 4, Pivot = 5, Chart = 6, Card = 7, Gantt = 8 };

// One row of _ViewerStructure with its row of _SqlCommands.
struct StoredLevel {
    QString id, name;
    ViewerKind kind = ViewerKind::Table;
    QString entityItemField; // holds the key of the row's entity item
    std::optional<int> langTextObject; // under which the row's texts in languages are kept
    QString documentsCommand; // finds out whether a row has documents
    QString editForm;
    NamedItems editFields, extInfo;
    bool multiEdit = false, readOnly = false, disableInsert = false, disableDelete = false;
    bool allRowsAsMaster = false, allRowsAsDetail = false; // not in grid mode
    QString fieldsCache;
    QString sql, keyField, masterPart, detailPart, connection;

    bool IsTree() const { return kind == ViewerKind::Tree; }
    bool IsGantt() const { return kind == ViewerKind::Gantt; }
    bool IsGrid() const
    {
        return kind == ViewerKind::Table || kind == ViewerKind::Banded || kind == ViewerKind::GridChart || kind == ViewerKind::Card;
    }
};

// In their order; the root first, when several could be it. Throw.
std::vector<StoredLevel> ReadRootLevels(const QString& formID);
std::vector<StoredLevel> ReadDetailLevels(const QString& levelID);
QString ReadSqlCommand(const QString& id); // empty when there is none

// The fields of a level's query are kept, so that the next opening need not ask for them: "type|name|size|required;..."
QString FieldsToCache(const std::vector<FieldDef>& fields);
std::vector<FieldDef> FieldsFromCache(const QString& cache);
void WriteFieldsCache(const QString& levelID, const QString& cache);

// "(n)3.5", "(s)text" and "(d)1.5.2026" are values of that type. False for any other text.
bool ReadTypedLiteral(const QString& text, Variant& value);
