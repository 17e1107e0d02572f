#include "core/doc_num_reg.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"

namespace {

QString AllSeries()
{
    return "SELECT N.*, [_LangText].* FROM _NumReg N INNER JOIN _LangText ON N.nrgID=[_LangText].lntObjectID WHERE "
           "[_LangText].lnt_obtID=23 AND "
           "[_LangText].lnt_lngID="
        + QString::number(GetApp().GetLanguageID()) + " AND nrgClosed=0";
}

bool HasColumn(const QString& table, const QString& column, const QString& condition = {})
{
    const QString sql = "SELECT COUNT(*) FROM INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=@table AND COLUMN_NAME=@column" + condition;
    return GetDB().Run(sql, {{"table", table}, {"column", column}}).sets.at(0).At(0, 0).ToInt() > 0;
}

}

void IfwDocNumReg::Show(const QString& sql)
{
    const CursorGuard cursor;
    if (!series_) series_ = GetDB().CreateDS();
    series_->SetSQL(sql);
    series_->Open();
}

DataSet& IfwDocNumReg::GetSeries()
{
    if (!series_) ResetFilter();
    return *series_;
}

void IfwDocNumReg::ResetFilter() { Show(AllSeries()); }

QString IfwDocNumReg::FilteredSQL(const QString& table, const DecidingValue& value, const QString& extInfo) const
{
    const ResultSet found =
        GetDB()
            .Run("SELECT nrdID,nrdType,nrdDVFieldName FROM [_NumRegDefinition] INNER JOIN [_Tables] ON tblID=nrd_tblID WHERE "
                 "tblName=@table",
                {{"table", table}})
            .sets.at(0);
    if (found.Rows() == 0) return AllSeries() + " AND 0<>0";
    QString sql = AllSeries() + " AND nrg_nrdID=" + VarToQuotedStr(found.At(0, 0));

    const QString column = found.At(0, 2).ToText();
    if (found.At(0, 1).ToInt() == 1 && !column.isEmpty()) {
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
    return sql + " ORDER BY nrgDefault DESC," + GetApp().GetCollationWrap(false) + "lntShortText" + GetApp().GetCollationWrap(true)
        + " ASC";
}

void IfwDocNumReg::FilterByValue(const QString& table, const Variant& value, const QString& extInfo)
{
    Show(FilteredSQL(
        table, [&](const QString&) { return value; }, extInfo));
}

void IfwDocNumReg::FilterByDataSet(const QString& table, const DataSet& row, const QString& extInfo)
{
    Show(FilteredSQL(
        table, [&](const QString& column) { return row.Value(column); }, extInfo));
}

Variant IfwDocNumReg::Default(const QString& sql) const
{
    const ResultSet found = GetDB().Run(sql).sets.at(0);
    return found.Rows() ? found.At(0, found.Find("nrgID")) : Variant();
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

const TfwDNRItem* IfwDocNumReg::GetItem(const QString& seriesID)
{
    if (const auto known = items_.find(seriesID); known != items_.end()) return &known->second;
    const ResultSet found = GetDB()
                                .Run("SELECT tblName,tblPrefix,nrdNRFieldName,nrgPrefix,nrgLenght,nrgMinValue,nrgIsReadOnly FROM _NumReg "
                                     "INNER JOIN _NumRegDefinition ON nrdID=nrg_nrdID INNER JOIN _Tables ON tblID=nrd_tblID WHERE nrgID="
                                    + VarToQuotedStr(seriesID))
                                .sets.at(0);
    if (found.Rows() == 0 || found.At(0, 0).IsNull() || found.At(0, 1).IsNull() || found.At(0, 2).IsNull()) return nullptr;

    const QString columnPrefix = found.At(0, 1).ToText();
    TfwDNRItem item;
    item.seriesID = seriesID;
    item.tableName = found.At(0, 0).ToText();
    item.keyField = columnPrefix + "_nrgID";
    item.numberField = found.At(0, 2).ToText();
    item.prefix = found.At(0, 3).ToText().trimmed();
    item.length = int(found.At(0, 4).ToInt());
    item.minValue = found.At(0, 5).ToInt();
    item.readOnly = found.At(0, 6).ToBool();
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

    const QString prefix = GetTools().ReplaceMacros(item->prefix, false);
    const QString column = db.QuoteName(item->numberField);
    QString number = column, where = " WHERE " + db.QuoteName(item->keyField) + "=@series";
    if (!prefix.isEmpty()) {
        number = "SUBSTRING(" + column + ',' + QString::number(prefix.size() + 1) + ",100)";
        where += " AND LEFT(" + column + ',' + QString::number(prefix.size()) + ")=" + VarToSQLStr(prefix);
    }
    if (!item->validField.isEmpty()) where += " AND " + db.QuoteName(item->validField) + "<>0";
    const Variant last =
        db.Run("SELECT MAX(CAST(" + number + " AS bigint)) FROM " + db.QuoteName(item->tableName) + where, key).sets.at(0).At(0, 0);

    const qint64 first = last.IsNull() && item->minValue == 0 ? 1 : item->minValue;
    const qint64 next = last.IsNull() || last.ToInt() < item->minValue ? first : last.ToInt() + 1;
    return prefix + QString::number(next).rightJustified(item->length - prefix.size(), '0');
}
