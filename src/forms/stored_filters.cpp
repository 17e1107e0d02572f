#include "forms/stored_filters.h"
#include "core/app.h"
#include "core/copy_rows.h"
#include "core/query_rows.h"
#include "core/right_keys.h"
#include <algorithm>

namespace {

const FilterColumn* FindColumn(const std::vector<FilterColumn>& columns, const QString& field)
{
    const auto found =
        std::ranges::find_if(columns, [&](const FilterColumn& column) { return column.field.compare(field, Qt::CaseInsensitive) == 0; });
    return found == columns.end() ? nullptr : &*found;
}

QString SortedName() { return GetApp().GetCollationWrap(false) + "lntShortText" + GetApp().GetCollationWrap(true); }

StoredFilter FilterOf(QueryRows& row)
{
    return {row.Text("fltID"), row.Text("flt_otgID"), row["fltFilter"].ToText(), row.Bool("fltPublic"), row.Bool("fltDefault")};
}

Variant OrNull(const QString& text) { return text.isEmpty() ? Variant() : Variant(text); }

void WriteRow(const QString& filter, const FilterRow& row, const std::vector<FilterColumn>& columns)
{
    const FilterColumn* const column = FindColumn(columns, row.column);
    const QString value = FilterValueToText(row.value, column ? column->type : FieldType::String);
    GetDB().Run("IF NOT EXISTS (SELECT * FROM _FiltersColumn WHERE flcID=@id) INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow) VALUES"
                " (@id,@filter,@row)"
                " UPDATE _FiltersColumn SET flcRow=@row,flcParethOpen=@open,flcColumn=@column,flcOperator=@operation,flcValue=@value,"
                "flcParethClose=@close,flcRowOper=@next,flcAsk=@ask,flcValueType=@type,flc_sqcID=@list,flcDV_sqcID=@default,flcValid=1,"
                "flcLastUpdated=GETDATE() WHERE flcID=@id",
        {{"id", row.id}, {"filter", filter}, {"row", row.number}, {"open", row.open}, {"column", row.column}, {"operation", row.operation},
            {"value", OrNull(value)}, {"close", row.close}, {"next", row.next}, {"ask", row.IsAsked()}, {"type", int(row.valueType)},
            {"list", OrNull(row.list)}, {"default", OrNull(row.defaultList)}});
}

}

QString StoredFilter::ShownName() const
{
    const auto name = std::ranges::find(names, GetApp().GetLanguageID(), &TfwLangText::language);
    return (isDefault ? "*" : "") + (name == names.end() ? QString() : name->shortText);
}

std::vector<StoredFilter> ReadStoredFilters(const QString& object)
{
    const std::vector<SqlParameter> of{{"object", object}, {"user", GetApp().GetUserID()}, {"language", GetApp().GetLanguageID()}};
    const QString visible = " WHERE (flt_usgID=@user OR fltPublic<>0) AND fltObjectID=@object AND fltValid<>0";
    std::vector<StoredFilter> filters;
    for (QueryRows row("SELECT fltID,flt_otgID,fltFilter,fltPublic,fltDefault FROM _Filters INNER JOIN _FilterExt ON"
                       " fleID=fltID INNER JOIN _LangText ON fltID=lntObjectID AND lnt_obtID=16 AND lnt_lngID=@language"
                 + visible + " ORDER BY fleOrder," + SortedName(),
             of);
         row.Next();)
        filters.push_back(FilterOf(row));
    for (QueryRows name(
             "SELECT lntObjectID,lnt_lngID,lntShortText FROM _LangText INNER JOIN _Filters ON fltID=lntObjectID AND lnt_obtID=16" + visible,
             of);
         name.Next();) {
        const auto filter = std::ranges::find(filters, name.Text("lntObjectID"), &StoredFilter::id);
        if (filter != filters.end()) filter->names.push_back({name.Int("lnt_lngID"), {}, name["lntShortText"].ToText(), {}});
    }
    return filters;
}

std::vector<StoredFilter> ReadOfferedFilters(const QString& formID, const QString& dataSet)
{
    const int language = GetApp().GetLanguageID();
    std::vector<StoredFilter> filters;
    for (QueryRows row("SELECT fltID,flt_otgID,fltFilter,fltPublic,fltDefault,lntShortText FROM _Filters INNER JOIN _FilterExt ON "
                       "fleID=fltID INNER JOIN"
                       " _DataSets ON fltObjectID=dstID INNER JOIN _Forms ON dst_frmID=frmID INNER JOIN _LangText ON fltID=lntObjectID AND "
                       "lnt_obtID=16 "
                       "AND"
                       " lnt_lngID=@language WHERE fltType=1 AND (flt_usgID=@user OR fltPublic<>0) AND dstName=@name AND frmID=@form AND "
                       "frmValid<>0 AND"
                       " dstValid<>0 AND fltValid<>0 AND fleHidden=0 ORDER BY fleOrder,fltDefault DESC,"
                 + SortedName(),
             {{"language", language}, {"user", GetApp().GetUserID()}, {"name", dataSet}, {"form", formID}});
         row.Next();) {
        filters.push_back(FilterOf(row));
        filters.back().names = {{language, {}, row["lntShortText"].ToText(), {}}};
    }
    return filters;
}

std::vector<FilterRow> ReadFilterRows(const QString& filter, const std::vector<FilterColumn>& columns)
{
    std::vector<FilterRow> rows;
    for (QueryRows stored("SELECT flcID,flcRow,flcParethOpen,flcColumn,flcOperator,flcValueType,flcValue,flc_sqcID,flcDV_sqcID,"
                          "flcParethClose,flcRowOper,flcAsk FROM _FiltersColumn WHERE flc_fltID=@id AND flcValid<>0",
             {{"id", filter}});
         stored.Next();) {
        FilterRow row{.id = stored.Text("flcID"),
            .number = stored.Int("flcRow"),
            .open = stored.Text("flcParethOpen"),
            .column = stored.Text("flcColumn"),
            .operation = stored.Text("flcOperator"),
            .valueType = FilterValueType(stored.Int("flcValueType")),
            .list = stored.Text("flc_sqcID"),
            .defaultList = stored.Text("flcDV_sqcID"),
            .close = stored.Text("flcParethClose"),
            .next = stored.Text("flcRowOper"),
            .ask = stored.Bool("flcAsk")};
        const FilterColumn* const column = FindColumn(columns, row.column);
        const bool isValue =
            column && !row.IsMask() && (row.valueType == FilterValueType::Constant || row.valueType == FilterValueType::List);
        row.value = FilterValueFromText(stored["flcValue"].ToText(), isValue ? column->type : FieldType::String);
        rows.push_back(row);
    }
    NumberFilterRows(rows);
    return rows;
}

QString OneDefaultOnly() { return QStringLiteral("Více výchozích filtrů v jedné skupině není povoleno."); }

bool HasPublicDefault(const QString& object, const QString& filter, const QString& group)
{
    return GetDB().Exists("_Filters WHERE fltObjectID=@object AND fltDefault<>0 AND fltPublic<>0 AND fltID<>@filter AND"
                          " fltValid<>0 AND flt_otgID=@group",
        {{"object", object}, {"filter", filter}, {"group", group}});
}

bool MayBePublicDefault(const QString& object, const QString& filter, const QString& group)
{
    return GetApp().GetRight(rights::kPublicDefaults) != Right::None && !HasPublicDefault(object, filter, group);
}

void SaveStoredFilter(FilterObject type, const QString& object, const StoredFilter& filter, const std::vector<FilterRow>& rows,
    const std::vector<FilterColumn>& columns)
{
    GetDB().RunInTransaction([&] {
        if (filter.isPublic && filter.isDefault && HasPublicDefault(object, filter.id, filter.group)) throw Error(OneDefaultOnly());
        GetDB().Run("IF NOT EXISTS (SELECT * FROM _Filters WHERE fltID=@id) BEGIN"
                    " INSERT INTO _Filters (fltID,fltObjectID,fltType,fltValid) VALUES (@id,@object,@type,1)"
                    " INSERT INTO _FilterExt (fleID,fleLastUpdated) VALUES (@id,GETDATE()) END"
                    " UPDATE _Filters SET flt_usgID=@user,fltPublic=@public,fltDefault=@default,fltFilter=@condition,flt_otgID=@group,"
                    "fltLastUpdated=GETDATE() WHERE fltID=@id",
            {{"id", filter.id}, {"object", object}, {"type", int(type)}, {"user", GetApp().GetUserID()}, {"public", filter.isPublic},
                {"default", filter.isDefault}, {"condition", filter.condition}, {"group", filter.group}});
        for (const TfwLangText& name : filter.names)
            if (!GetDB().SetLangText(obt::kFilter, filter.id, {name.language, {}, name.shortText, {}})) throw SilentAbort();
        QStringList kept{"''"};
        for (const FilterRow& row : rows) kept.append(GetDB().FormatString(row.id));
        GetDB().Run("DELETE FROM _FiltersColumn WHERE flc_fltID=@id AND flcID NOT IN (" + kept.join(',') + ')', {{"id", filter.id}});
        for (const FilterRow& row : rows) WriteRow(filter.id, row, columns);
        return true;
    });
}

QString CopyStoredFilter(const QString& filter)
{
    QString copy;
    GetDB().RunInTransaction([&] {
        copy = CopyFilter(filter, {{"fltDefault", "0"}, {"flt_otgID", GetDB().FormatString(GetApp().GetObjectGroupID())}}, " Copy");
        return true;
    });
    return copy;
}

void DeleteStoredFilter(const QString& filter)
{
    GetDB().RunInTransaction([&] {
        GetDB().Run("DELETE FROM _FiltersColumn WHERE flc_fltID=@id DELETE FROM _FilterExt WHERE fleID=@id"
                    " DELETE FROM _Filters WHERE fltID=@id DELETE FROM _LangText WHERE lnt_obtID=16 AND lntObjectID=@id",
            {{"id", filter}});
        return true;
    });
}
