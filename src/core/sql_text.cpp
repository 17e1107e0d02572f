#include "core/sql_text.h"
#include "base/sql_literals.h"

namespace {

constexpr QLatin1StringView kOuterName("InterParse"); // what stored queries call the text that is wrapped
constexpr QLatin1StringView kForFields("#ForFields#");
constexpr QLatin1StringView kAskPointTag("/*INCSEARCHASKPOINT=");
constexpr int kDefaultAskPoint = 1024;

bool HasTag(const QString& sql, const char* tag) { return sql.contains(QLatin1StringView(tag), Qt::CaseInsensitive); }

int ReadAskPoint(const QString& sql)
{
    const qsizetype tag = sql.indexOf(kAskPointTag, 0, Qt::CaseInsensitive);
    if (tag < 0) return kDefaultAskPoint;
    const qsizetype begin = tag + kAskPointTag.size();
    bool isNumber = false;
    const int rows = sql.mid(begin, sql.indexOf(QLatin1StringView("*/"), begin) - begin).toInt(&isNumber);
    return isNumber ? rows : kDefaultAskPoint;
}

QString And(const QString& a, const QString& b)
{
    if (a.isEmpty() || b.isEmpty()) return a + b;
    return '(' + a + ") AND " + b;
}

}

void TfwSQL::SetSQL(const QString& sql)
{
    host_.CloseForNewText();
    base_ = sql;
    const TfwSelectParser base(sql);
    // A text with a TOP of its own says how many rows it wants.
    inBlocks_ = base.IsSelect() && base.GetTop().isEmpty() && (HasTag(sql, "/*INCLOAD*/") || HasTag(sql, "/*INCLOAD_NET*/"));
    if (!inBlocks_)
        rowLimit_ = kNoRowLimit;
    else if (rowLimit_ == kNoRowLimit)
        rowLimit_ = profile_.firstBlock;
    askPoint_ = ReadAskPoint(sql);
    noKeepIDInOrder_ = HasTag(sql, "/*NO_KEEPIDVALUE_IN_ORDER*/");

    macros_.clear();
    for (const QString& name : CollectMacroNames(sql)) macros_.push_back({name, {}, false});
    ReadFilterMacros();
}

void TfwSQL::ReadFilterMacros()
{
    std::erase_if(macros_, [](const Macro& macro) { return macro.ofFilter; });
    for (const QString& name : CollectMacroNames(filter_))
        if (std::none_of(macros_.begin(), macros_.end(), [&](const Macro& m) { return m.name.compare(name, Qt::CaseInsensitive) == 0; }))
            macros_.push_back({name, {}, true});
}

void TfwSQL::SetFilter(const QString& condition)
{
    if (filter_.compare(condition, Qt::CaseSensitive) == 0) return;
    filter_ = condition;
    RebuildCondition();
    ReadFilterMacros();
}

void TfwSQL::SetKeepID(const Variant& key)
{
    if (!key.IsSame(keepID_)) keepID_ = key;
}

void TfwSQL::RebuildCondition()
{
    QStringList conditions;
    if (!filter_.isEmpty()) conditions.append('(' + filter_ + ')');
    for (const TfwPopupFilterItem& item : filterItems_)
        if (!item.IsClientSide()) conditions.append(item.GetCondition());
    condition_ = conditions.join(QLatin1StringView(" AND "));
    ResetBlock();
}

void TfwSQL::ResetBlock()
{
    if (inBlocks_) rowLimit_ = profile_.firstBlock;
}

bool TfwSQL::IsWrapped(const TfwSelectParser& base) const
{
    return base.IsSelect()
        && (!order_.isEmpty() || !condition_.isEmpty() || fieldsOnly_ || !recordKey_.IsNull() || rowLimit_ != kNoRowLimit
            || (!keepID_.IsNull() && !noKeepIDInOrder_) || !masterCondition_.isEmpty());
}

QString TfwSQL::KeepLiteral() const
{
    return keepID_.GetType() == Variant::Type::Integer ? QString::number(keepID_.ToInt()) : VarToQuotedStr(keepID_);
}

QString TfwSQL::WithKeptRow(const QString& condition) const
{
    if (condition.isEmpty() || keepID_.IsNull()) return condition;
    return '(' + condition + ") OR " + kOuterName + '.' + keyField_ + '=' + KeepLiteral();
}

// What the outer query asks of its rows; `baseCondition` comes from a text that is wrapped already.
QString TfwSQL::Condition(const QString& baseCondition) const
{
    if (fieldsOnly_) return And(baseCondition, QStringLiteral("0<>0"));
    if (!recordKey_.IsNull()) return And(baseCondition, keyField_ + '=' + host_.Formatter().FormatVariant(recordKey_));
    return And(WithKeptRow(And(baseCondition, condition_)), masterCondition_);
}

QString TfwSQL::OrderClause(const TfwSelectParser& base) const
{
    if (fieldsOnly_ || !recordKey_.IsNull()) return {};
    // The outer query knows no table of the inner one, so an order by qualified names is dropped.
    QString list = order_.isEmpty() && !base.GetOrderBy().contains('.') ? base.GetOrderByList().trimmed() : order_;
    if (!keepID_.IsNull() && !noKeepIDInOrder_) {
        const QString keptFirst =
            QStringLiteral("(CASE WHEN ") + kOuterName + '.' + keyField_ + '=' + KeepLiteral() + " THEN 0 ELSE 1 END)";
        list = list.isEmpty() ? keptFirst : keptFirst + ',' + list;
    }
    return list.isEmpty() ? list : "ORDER BY " + list;
}

QString TfwSQL::GetSQL()
{
    const TfwSelectParser base(base_);
    if (!base.IsSelect()) return base_;

    QString sql = base_;
    if (IsWrapped(base)) {
        const bool wrappedAlready = base_.contains(kOuterName);
        const QString condition = Condition(wrappedAlready ? base.GetWhereCondition() : QString());
        const QString where = condition.isEmpty() ? condition : "\r\nWHERE " + condition;
        const QString order = OrderClause(base);
        QString body;
        if (wrappedAlready)
            body = base.GetSelect() + base.GetFrom() + where + "\r\n" + base.GetGroupBy() + "\r\n" + order;
        else {
            QString top;
            if (!fieldsOnly_ && recordKey_.IsNull())
                top = rowLimit_ == kNoRowLimit ? base.GetTop() : QStringLiteral("TOP %1").arg(qint64(rowLimit_) + 1);
            body = "SELECT " + top + "\r\n * FROM (" + base.GetSelectWithoutTop() + base.GetFrom() + base.GetWhere() + base.GetGroupBy()
                + "\r\n) " + kOuterName + ' ' + where + (order.isEmpty() ? order : "\r\n" + order);
        }
        sql = base.GetPrefix() + "\r\n" + body + "\r\n" + base.GetTail();
    }
    return sql.replace(kForFields, QLatin1StringView(fieldsOnly_ ? "1" : "0"), Qt::CaseInsensitive);
}

QString TfwSQL::GetExpandedSQL(const std::function<bool(const QString& name, QString& value)>& resolver)
{
    return ReplaceMacros(GetSQL(), [&](const QString& name, QString& value) {
        for (const Macro& macro : macros_)
            if (macro.name.compare(name, Qt::CaseInsensitive) == 0 && !macro.value.IsNull()) {
                value = macro.value.ToText();
                return true;
            }
        return resolver && resolver(name, value);
    });
}

QString TfwSQL::ColumnExpression(const QString& field) const
{
    const QString expression = host_.FieldExpression(field);
    return expression.isEmpty() ? kOuterName + ('.' + host_.Formatter().QuoteName(field)) : expression;
}

bool TfwSQL::AddFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& value)
{
    try {
        filterItems_.emplace_back(kind, field, caption, value, ColumnExpression(field.Name()), host_.Formatter());
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Information);
        return false;
    }
    RebuildCondition();
    return true;
}

void TfwSQL::DeleteFilterItem(int index)
{
    if (index < 0 || index >= int(filterItems_.size())) return;
    filterItems_.erase(filterItems_.begin() + index);
    RebuildCondition();
}

void TfwSQL::ClearFilterItems()
{
    if (filterItems_.empty()) return;
    filterItems_.clear();
    RebuildCondition();
}

QStringList TfwSQL::GetFilterItemTexts() const
{
    QStringList texts;
    for (const TfwPopupFilterItem& item : filterItems_) texts.append(item.GetDescription());
    return texts;
}

bool TfwSQL::HasClientFilterItems() const
{
    return std::any_of(filterItems_.begin(), filterItems_.end(), [](const TfwPopupFilterItem& item) { return item.IsClientSide(); });
}

void TfwSQL::ClearOrder()
{
    if (order_.isEmpty()) return;
    order_.clear();
    ResetBlock();
}

void TfwSQL::AddOrderField(const QString& field, SortDirection direction)
{
    if (direction == SortDirection::None) return;
    QString expression = ColumnExpression(field);
    if (const QString prefix = host_.CollationWrap(false); !prefix.isEmpty() && host_.IsTextField(field))
        expression = prefix + expression + host_.CollationWrap(true);
    if (!order_.isEmpty()) order_ += ',';
    order_ += expression;
    if (direction == SortDirection::Descending) order_ += QLatin1StringView(" DESC");
    ResetBlock();
}

void TfwSQL::Reset()
{
    recordKey_ = {};
    Note.clear();
    Note2.clear();
    ClearOrder();
    filterItems_.clear();
    SetFilter({});
    RebuildCondition();
}
