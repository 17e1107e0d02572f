/*
 * Lists the open number series of a table and works out the next document number from those
 * already used there. Filters and defaults share one builder, FilteredSQL, which finds the table's
 * register and narrows its series: Show opens that text for browsing, Default takes its first row.
 * GetItem reads how a series makes its numbers and caches it for NextNumber and IsReadOnly, so a
 * changed series is noticed only after ClearCache. Last numbers are not cached: they are read from
 * the numbered table at each draw.
 */
#include "core/doc_num_reg.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/query_rows.h"

namespace {

// Ends inside the WHERE clause, so callers append " AND ..." directly. The inner join drops series
// that have no text in the current language.
QString AllSeries()
{
    return "SELECT N.*, [_LangText].* FROM _NumReg N INNER JOIN _LangText ON N.nrgID=[_LangText].lntObjectID WHERE "
           "[_LangText].lnt_obtID=23 AND "
           "[_LangText].lnt_lngID="
        + QString::number(GetApp().GetLanguageID()) + " AND nrgClosed=0";
}

// The names go in as parameters, but the condition is pasted in as SQL and has to begin with "
// AND".
bool HasColumn(const QString& table, const QString& column, const QString& condition = {})
{
    return GetDB().Exists(
        "INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=@table AND COLUMN_NAME=@column" + condition, {{"table", table}, {"column", column}});
}

}

// Reuses one data set for all filters, so a reference from GetSeries stays good and shows the new
// rows.
void IfwDocNumReg::Show(const QString& sql)
{
    const CursorGuard cursor;
    if (!series_) series_ = GetDB().CreateDS();
    series_->SetSQL(sql);
    series_->Open();
}

DataSet& IfwDocNumReg::GetSeries()
{
    // The first reader gets all open series if no filter was set before.
    if (!series_) ResetFilter();
    return *series_;
}

void IfwDocNumReg::ResetFilter() { Show(AllSeries()); }

QString IfwDocNumReg::FilteredSQL(const QString& table, const DecidingValue& value, const QString& extInfo) const
{
    QueryRows found("SELECT nrdID,nrdType,nrdDVFieldName FROM [_NumRegDefinition] INNER JOIN [_Tables] ON tblID=nrd_tblID WHERE "
                    "tblName=@table",
        {{"table", table}});
    // A table without a register gives a condition that is never true: the list opens empty but
    // with its usual columns, and Default finds nothing.
    if (!found.Next()) return AllSeries() + " AND 0<>0";
    QString sql = AllSeries() + " AND nrg_nrdID=" + VarToQuotedStr(found["nrdID"]);

    const QString column = found.Text("nrdDVFieldName");
    // Only such a register is split by a value; for others the callback is not called. A null
    // value matches no series. A whole-number or bit column is compared with nrgDecompValInt,
    // anything else as text with nrgDecompValChar: 3 in an integer column adds
    // "nrgDecompValInt=3".
    if (found.Int("nrdType") == 1 && !column.isEmpty()) {
        const Variant decides = value(column);
        if (decides.IsNull())
            sql += " AND 0<>0";
        else if (HasColumn(table, column, " AND ((NUMERIC_PRECISION IS NOT NULL AND NUMERIC_SCALE=0) OR DATA_TYPE='bit')"))
            sql += " AND nrgDecompValInt=" + QString::number(decides.ToInt());
        else
            sql += " AND nrgDecompValChar=" + VarToSQLStr(decides);
    }
    if (extInfo == u"NULL")
        sql += " AND nrgExtInfo IS NULL";
    else if (!extInfo.isEmpty())
        sql += " AND nrgExtInfo=" + VarToSQLStr(extInfo);
    // Series marked as default come first, then by name. Default() relies on this order: with none
    // marked it gives the first by name.
    return sql + " ORDER BY nrgDefault DESC," + GetApp().GetCollationWrap(false) + "lntShortText" + GetApp().GetCollationWrap(true)
        + " ASC";
}

void IfwDocNumReg::FilterByValue(const QString& table, const Variant& value, const QString& extInfo)
{
    Show(FilteredSQL(
        table, [&](const QString&) { return value; }, extInfo));
}

// The row is read only when the register names a deciding column, so otherwise it needs no such
// field.
void IfwDocNumReg::FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo)
{
    Show(FilteredSQL(
        table, [&](const QString& column) { return row.Value(column); }, extInfo));
}

Variant IfwDocNumReg::Default(const QString& sql) const
{
    QueryRows found(sql);
    return found.Next() ? found["nrgID"] : Variant();
}

Variant IfwDocNumReg::DefaultByValue(const QString& table, const Variant& value, const QString& extInfo)
{
    return Default(FilteredSQL(
        table, [&](const QString&) { return value; }, extInfo));
}

Variant IfwDocNumReg::DefaultByDataSet(const QString& table, const DataSet& row, const QString& extInfo)
{
    return Default(FilteredSQL(
        table, [&](const QString& column) { return row.Value(column); }, extInfo));
}

// The pointer leads into the map, whose elements don't move when others are added; it is good
// until ClearCache. Failed lookups are not cached and ask the database again.
const TfwDNRItem* IfwDocNumReg::GetItem(const QString& seriesID)
{
    if (const auto known = items_.find(seriesID); known != items_.end()) return &known->second;
    QueryRows found("SELECT tblName,tblPrefix,nrdNRFieldName,nrgPrefix,nrgLenght,nrgMinValue,nrgIsReadOnly FROM _NumReg "
                    "INNER JOIN _NumRegDefinition ON nrdID=nrg_nrdID INNER JOIN _Tables ON tblID=nrd_tblID WHERE nrgID="
        + VarToQuotedStr(seriesID));
    if (!found.Next() || found["tblName"].IsNull() || found["tblPrefix"].IsNull() || found["nrdNRFieldName"].IsNull()) return nullptr;

    const QString columnPrefix = found.Text("tblPrefix");
    TfwDNRItem item;
    item.seriesID = seriesID;
    item.tableName = found.Text("tblName");
    // Column names are built from the table's prefix: "abc" gives abc_nrgID and abcValid.
    item.keyField = columnPrefix + "_nrgID";
    item.numberField = found.Text("nrdNRFieldName");
    item.prefix = found.Text("nrgPrefix");
    item.length = found.Int("nrgLenght");
    item.minValue = found["nrgMinValue"].ToInt();
    item.readOnly = found.Bool("nrgIsReadOnly");
    if (HasColumn(item.tableName, columnPrefix + "Valid")) item.validField = columnPrefix + "Valid";
    return &items_.emplace(seriesID, item).first->second;
}

bool IfwDocNumReg::IsReadOnly(const QString& seriesID)
{
    const TfwDNRItem* item = GetItem(seriesID);
    return item && item->readOnly;
}

QString IfwDocNumReg::GetExtInfo(const QString& seriesID)
{
    QString info;
    GetDB().GetStr("SELECT nrgExtInfo FROM [_NumReg] WHERE nrgID=" + VarToQuotedStr(seriesID), info);
    return info;
}

QString IfwDocNumReg::NextNumber(const QString& seriesID)
{
    const CursorGuard cursor;
    const TfwDNRItem* item = seriesID.isEmpty() ? nullptr : GetItem(seriesID);
    if (!item) return QStringLiteral("UNK");

    IfwDB& db = GetDB();
    const std::vector<SqlParameter> key = {{"series", VarToGuidID(seriesID)}};
    // Writing the series's row keeps others from drawing a number until this transaction ends.
    db.Run("UPDATE _NumReg SET nrgPrefix=nrgPrefix WHERE nrgID=@series", key);

    // The cached item keeps the prefix with its macros, so they are replaced at each draw and the
    // result may differ between two numbers of one series.
    const QString prefix = GetTools().ReplaceMacros(item->prefix, false);
    const QString column = db.QuoteName(item->numberField);
    QString number = column, where = " WHERE " + db.QuoteName(item->keyField) + "=@series";
    // SUBSTRING counts from 1, so behind a prefix of 3 characters the digits start at 4. Only
    // numbers with the present prefix are compared, so when a macro changes it, counting starts
    // over.
    if (!prefix.isEmpty()) {
        number = "SUBSTRING(" + column + ',' + QString::number(prefix.size() + 1) + ",100)";
        where += " AND LEFT(" + column + ',' + QString::number(prefix.size()) + ")=" + VarToSQLStr(prefix);
    }
    if (!item->validField.isEmpty()) where += " AND " + db.QuoteName(item->validField) + "<>0";
    // The cast makes MAX compare numbers: as text, 9 would beat 10. Without matching rows the
    // result is null.
    const Variant last = db.Value("SELECT MAX(CAST(" + number + " AS bigint)) FROM " + db.QuoteName(item->tableName) + where, key);

    // Without a last number the series starts at minValue, or at 1 when that is 0. With minValue
    // 100, a last number of 57 gives 100 and one of 120 gives 121.
    const qint64 first = last.IsNull() && item->minValue == 0 ? 1 : item->minValue;
    const qint64 next = last.IsNull() || last.ToInt() < item->minValue ? first : last.ToInt() + 1;
    // The length includes the prefix: length 8, prefix "AB" and 42 give AB000042. A number too
    // long for it is not cut, the result just grows.
    return prefix + QString::number(next).rightJustified(item->length - prefix.size(), '0');
}
