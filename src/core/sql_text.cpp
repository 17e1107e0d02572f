/*
 * Builds the SQL that a data set sends: the given SELECT becomes a derived table, and an outer
 * query adds conditions, order and a TOP. SetSQL reads the tags and macros of the text; the other
 * setters only change state, from which GetSQL puts the statement together anew at each call, with
 * Condition for the WHERE and OrderClause for the ORDER BY. A text that is no SELECT goes out as
 * it is, and one that already uses the outer name gets its own clauses extended. GetExpandedSQL
 * fills in the macros last. A changed filter forgets the kept rows and returns to the first block.
 */
#include "core/sql_text.h"
#include "base/sql_literals.h"
#include "sql/keywords.h"
#include "sql/lexer.h"
#include <algorithm>

namespace {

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

// A comment up to the end of the line must not swallow what follows.
QString Closed(const QString& text) { return text.contains(QLatin1StringView("--")) ? text + "\r\n" : text; }

QString And(const QString& a, const QString& b)
{
    // Only the left side gets brackets: "x=1 OR y=2" and "z=3" give (x=1 OR y=2) AND z=3. A right
    // side with an OR must bring its own.
    if (a.isEmpty() || b.isEmpty()) return a + b;
    return '(' + Closed(a) + ") AND " + b;
}

// Whether a SELECT clause gives a column of this name: it ends an item or stands before "=".
bool GivesColumn(const QString& select, const QString& column)
{
    // For Price, "a.Price, b" and "[Price]=x*2" match; "Price*2" and "Price AS Cost" don't,
    // because the result has no column Price then.
    const QRegularExpression name("(?<!\\w)" + QRegularExpression::escape(column) + R"((?!\w)[\]"']?\s*(?:[,=]|--|/\*|$))",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return select.contains(name);
}

QStringList ColumnsIn(const QString& expression)
{
    const std::string text = expression.toStdString();
    sql::Lexer lexer(text);
    QStringList columns;
    for (sql::Token token = lexer.Next(), next; token.kind != sql::TokenKind::End; token = next) {
        // One token is read ahead, since only a following "(" tells a function from a column:
        // "LEN(Name), [Order]" gives Name and Order.
        next = lexer.Next();
        const bool isWord = token.kind == sql::TokenKind::Word && sql::FindWord(token.text) == sql::Word::None && next.text != "(";
        if (isWord || token.kind == sql::TokenKind::QuotedName) columns.append(QString::fromStdString(sql::Undouble(token.text, ']')));
    }
    return columns;
}

// "[a]]b] DESC" gives the column a]b, descending, and "InterParse.Name" gives Name. Anything more,
// such as LEN(Name) or t.Name, gives an empty column.
OrderByItem ReadOrderByItem(const QString& text)
{
    static const QRegularExpression plain(
        QStringLiteral(R"(^(?:InterParse\s*\.\s*)?(?:\[((?:[^\]]|\]\])+)\]|([^\W\d]\w*))(?:\s+(?:ASC|(DESC)))?$)"),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    const QRegularExpressionMatch match = plain.match(text);
    if (!match.hasMatch()) return {};
    // At most one of the first two groups has matched, so joining them gives the name, bracketed
    // or plain.
    return {match.captured(1).replace("]]", "]") + match.captured(2), match.capturedStart(3) >= 0};
}

}

void TfwSQL::SetSQL(const QString& sql)
{
    // The host closes before any member changes, and does so even when the same text is set again.
    host_.CloseForNewText();
    if (sql != base_) ForgetKeptRows();
    base_ = sql;
    const TfwSelectParser base(sql);
    static const QRegularExpression outerName(QStringLiteral("\\bInterParse\\b"));
    // A whole word in exactly this case; it decides whether GetSQL extends the text or wraps it.
    wrappedAlready_ = base.IsSelect() && sql.contains(outerName);
    // A text with a TOP of its own says how many rows it wants.
    inBlocks_ =
        base.IsSelect() && !wrappedAlready_ && base.GetTop().isEmpty() && (HasTag(sql, "/*INCLOAD*/") || HasTag(sql, "/*INCLOAD_NET*/"));
    // A limit that has grown survives a new text that loads in blocks: 4096 stays 4096. Only a
    // text that follows an unlimited one starts with the first block.
    if (!inBlocks_)
        rowLimit_ = kNoRowLimit;
    else if (rowLimit_ == kNoRowLimit)
        rowLimit_ = profile_.firstBlock;
    askPoint_ = ReadAskPoint(sql);
    noKeepIDInOrder_ = HasTag(sql, "/*NO_KEEPIDVALUE_IN_ORDER*/");

    // The values of all macros are lost here, so they have to be set after the text. Those of the
    // filter come second, because names of the text go first.
    macros_.clear();
    for (const QString& name : CollectMacroNames(sql)) macros_.push_back({name, {}, false});
    ReadFilterMacros();
}

void TfwSQL::ReadFilterMacros()
{
    // Macros of the text keep their values. A name that stands in both has one entry, that of the
    // text, so one value serves both places.
    std::erase_if(macros_, [](const Macro& macro) { return macro.ofFilter; });
    for (const QString& name : CollectMacroNames(filter_))
        if (std::none_of(macros_.begin(), macros_.end(), [&](const Macro& m) { return m.name.compare(name, Qt::CaseInsensitive) == 0; }))
            macros_.push_back({name, {}, true});
}

void TfwSQL::SetFilter(const QString& condition)
{
    // Kept rows go even when the filter is the same; the block and the macro values then stay.
    ForgetKeptRows();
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
    ForgetKeptRows();
    QStringList conditions;
    // The brackets hold an OR of the filter together: "a=1 OR b=2" with an item's condition c=3
    // gives (a=1 OR b=2) AND c=3.
    if (!filter_.isEmpty()) conditions.append('(' + Closed(filter_) + ')');
    for (const TfwPopupFilterItem& item : filterItems_)
        if (!item.IsClientSide()) conditions.append(item.GetCondition());
    condition_ = conditions.join(QLatin1StringView(" AND "));
    // Another condition gives another set of rows, so reading starts with the first block again.
    ResetBlock();
}

void TfwSQL::ResetBlock()
{
    if (inBlocks_) rowLimit_ = profile_.firstBlock;
}

bool TfwSQL::IsWrapped(const TfwSelectParser& base) const
{
    // One of these is enough for an outer query. With none of them the text goes out with its own
    // TOP and ORDER BY untouched.
    return base.IsSelect()
        && (!order_.isEmpty() || !condition_.isEmpty() || fieldsOnly_ || !recordKey_.IsNull() || rowLimit_ != kNoRowLimit
            || (KeepsRow() && !noKeepIDInOrder_) || !masterCondition_.isEmpty() || !part_.isEmpty());
}

// As it was given; in brackets when it is no plain name.
QString TfwSQL::KeyName() const
{
    // ID, t.ID and [My ID] stay as they are; My ID has a space and becomes [My ID].
    static const QRegularExpression plain(QStringLiteral(R"(^[\w.]+$|\[)"), QRegularExpression::UseUnicodePropertiesOption);
    return keyField_.contains(plain) ? keyField_ : host_.Formatter().QuoteName(keyField_);
}

QString TfwSQL::KeepLiteral() const
{
    return keepID_.GetType() == Variant::Type::Integer ? QString::number(keepID_.ToInt()) : VarToQuotedStr(keepID_);
}

QString TfwSQL::WithKeptRow(const QString& condition) const
{
    // An empty condition lets the row through anyway. The OR has no brackets round it, so the
    // result may only be the left side of And, which adds them.
    if (condition.isEmpty() || !KeepsRow()) return condition;
    return '(' + Closed(condition) + ") OR " + kOuterName + '.' + KeyName() + '=' + KeepLiteral();
}

QString TfwSQL::WithKeptRows(const QString& condition) const
{
    // The keys are literals already. Condition a=1 with the keys 5 and 7 gives ((a=1) OR ID IN
    // (5,7)); the outer brackets are needed because this is the right side of And.
    const QStringList keys = QStringList(newRows_.begin(), newRows_.end()) + QStringList(changedRows_.begin(), changedRows_.end());
    if (condition.isEmpty() || keys.isEmpty()) return condition;
    return "((" + Closed(condition) + ") OR " + KeyName() + " IN (" + keys.join(',') + "))";
}

bool TfwSQL::IsKeptRow(const DataSet& record) const
{
    const Field* const key = newRows_.empty() && changedRows_.empty() ? nullptr : record.FindField(keyField_);
    if (!key) return false;
    // Has to be formatted just as KeepNewRow and KeepChangedRow did it, as the sets compare texts.
    const QString text = host_.Formatter().FormatVariant(key->Value());
    return newRows_.contains(text) || changedRows_.contains(text);
}

// What the outer query asks of its rows; `baseCondition` comes from a text that is wrapped already.
QString TfwSQL::Condition(const QString& baseCondition) const
{
    // Never true, so the database returns the columns and no row. This goes before a record key.
    if (fieldsOnly_) return And(baseCondition, QStringLiteral("0<>0"));
    // A single record is found by its key alone: filter, master and part don't count.
    if (!recordKey_.IsNull()) return And(baseCondition, KeyName() + '=' + host_.Formatter().FormatVariant(recordKey_));
    const QString own = And(baseCondition, WithKeptRows(condition_));
    // A kept row that stands first was read with the first rows.
    const bool keepsRow = part_.isEmpty() || noKeepIDInOrder_;
    // The kept row is let in before the master's condition is added, so it can pass the filter but
    // not appear under another master.
    return And(And(keepsRow ? WithKeptRow(own) : own, masterCondition_), part_);
}

bool TfwSQL::HasKeyColumn(const TfwSelectParser& base) const
{
    // A key of several columns or with a qualifier is not used to settle the order. A * in the
    // clause is taken to include the key.
    if (keyField_.isEmpty() || keyField_.contains(';') || keyField_.contains('.')) return false;
    const QRegularExpression name("\\b" + QRegularExpression::escape(keyField_) + "\\b",
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::UseUnicodePropertiesOption);
    return base.GetSelect().contains('*') || base.GetSelect().contains(name);
}

// The outer query knows no table of the inner one, and no column that the inner one doesn't give it.
bool TfwSQL::KnowsOrder(const TfwSelectParser& base) const
{
    // A text wrapped already sorts in its own scope. An order with a macro can't be judged before
    // its value is known, so it counts as known.
    if (wrappedAlready_ || base.GetOrderBy().contains('#')) return true;
    if (base.GetOrderBy().contains('.')) return false;
    static const QRegularExpression unlisted("[*#]");
    // Without a * or a macro the clause names all its columns, and the host need not be asked. An
    // empty order list passes too, as all_of is true for no columns.
    const bool isListed = !base.GetSelect().contains(unlisted);
    const QStringList columns = ColumnsIn(base.GetOrderByList());
    return std::ranges::all_of(
        columns, [&](const QString& column) { return GivesColumn(base.GetSelect(), column) || (!isListed && host_.HasColumn(column)); });
}

QString TfwSQL::OrderList(const TfwSelectParser& base) const
{
    // The user's order replaces that of the text, which is used only if the outer query can read
    // it; otherwise there is none.
    const QString list = !order_.isEmpty() ? order_ : KnowsOrder(base) ? base.GetOrderByList().trimmed() : QString();
    if (!inBlocks_ || !HasKeyColumn(base)) return list;
    // SQL Server refuses a column that stands twice in ORDER BY, so the key is added only when
    // missing: Name with the key ID gives Name,InterParse.[ID].
    for (const QString& item : TfwSelectParser::SplitList(list))
        if (ReadOrderByItem(item).column.compare(keyField_, Qt::CaseInsensitive) == 0) return list;
    return list.isEmpty() ? ColumnName(keyField_) : Closed(list) + ',' + ColumnName(keyField_);
}

std::vector<OrderByItem> TfwSQL::GetOrder() const
{
    std::vector<OrderByItem> order;
    // Leaves out the CASE that OrderClause may put in front, so the kept row's first place isn't
    // told here.
    for (const QString& item : TfwSelectParser::SplitList(OrderList(TfwSelectParser(base_)))) order.push_back(ReadOrderByItem(item));
    return order;
}

QString TfwSQL::OrderClause(const TfwSelectParser& base) const
{
    if (fieldsOnly_ || !recordKey_.IsNull()) return {};
    QString list = OrderList(base);
    if (KeepsRow() && !noKeepIDInOrder_ && part_.isEmpty()) {
        // The kept row gets 0 and the others 1, so it comes with the first block even if its place
        // in the order lies far behind.
        const QString keptFirst =
            QStringLiteral("(CASE WHEN ") + kOuterName + '.' + KeyName() + '=' + KeepLiteral() + " THEN 0 ELSE 1 END)";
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
        // The WHERE of a text that is wrapped already is written anew below, so its old condition
        // has to go into the new one. A derived table keeps its own inside.
        const QString condition = Condition(wrappedAlready_ ? base.GetWhereCondition() : QString());
        const QString where = condition.isEmpty() ? condition : "\r\nWHERE " + condition;
        const QString order = OrderClause(base);
        QString body;
        if (wrappedAlready_)
            body = base.GetSelect() + base.GetFrom() + where + "\r\n" + base.GetGroupBy() + "\r\n" + order;
        else {
            // SQL Server allows no ORDER BY in a derived table without TOP, so the order is left
            // out here and its TOP moves to the outer query.
            QString top, rowsOfBase = base.GetSelectWithoutTop() + base.GetFrom() + base.GetWhere() + base.GetGroupBy();
            // The row beyond the limit shows whether more follow: 1024 asks for TOP 1025. A part
            // asks for exactly its count.
            const qint64 rows = !part_.isEmpty() ? partRows_ : rowLimit_ == kNoRowLimit ? rowLimit_ : qint64(rowLimit_) + 1;
            // For a single record no TOP is written at all, so it is found even when it lies
            // outside the first rows of the text.
            if (!fieldsOnly_ && recordKey_.IsNull()) {
                top = rows == kNoRowLimit ? base.GetTop() : QStringLiteral("TOP %1").arg(rows);
                if (!base.GetTop().isEmpty() && !KnowsOrder(base)) { // it says which rows are the first ones
                    top.clear();
                    // TOP and ORDER BY stay together inside, because the outer query couldn't sort
                    // by that order to pick the same rows.
                    rowsOfBase = base.GetSelect() + base.GetFrom() + base.GetWhere() + base.GetGroupBy() + base.GetOrderBy();
                }
            }
            body = "SELECT " + top + "\r\n * FROM (" + rowsOfBase + "\r\n) " + kOuterName + ' ' + where
                + (order.isEmpty() ? order : "\r\n" + order);
        }
        sql = base.GetPrefix() + "\r\n" + body + "\r\n" + base.GetTail();
    }
    // Reaches a SELECT that needed no wrapping as well; a text that is no SELECT has returned
    // above with the macro still in it.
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
    return expression.isEmpty() ? ColumnName(field) : expression;
}

bool TfwSQL::AddFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& value)
{
    try {
        filterItems_.emplace_back(kind, field, caption, value, ColumnExpression(field.Name()), host_.Formatter());
    } catch (const Error& error) {
        // The constructor of the item threw, so the list is as before, and the condition, the kept
        // rows and the block stay untouched.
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
    // With nothing to remove, the kept rows and the grown block are spared.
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
    // The collation goes round the bare expression, before DESC is added, and only for text
    // fields.
    if (const QString prefix = host_.CollationWrap(false); !prefix.isEmpty() && host_.IsTextField(field))
        expression = prefix + expression + host_.CollationWrap(true);
    // Each call adds a lesser sort key behind the earlier ones; ClearOrder has to come first to
    // replace the order.
    if (!order_.isEmpty()) order_ += ',';
    order_ += expression;
    if (direction == SortDirection::Descending) order_ += QLatin1StringView(" DESC");
    ResetBlock();
}

void TfwSQL::Reset()
{
    recordKey_ = {};
    FilterID.clear();
    ClearOrder();
    filterItems_.clear();
    SetFilter({});
    // SetFilter returns early if the filter was empty already, and condition_ would still hold the
    // items cleared above.
    RebuildCondition();
}
