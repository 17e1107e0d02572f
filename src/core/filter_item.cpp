/*
 * Makes one filter condition out of a field, a kind and a value, once as SQL and once as readable
 * text. The constructor does all the work: it picks the value, then takes either the date path
 * through DateFilter or the general path through its build lambda, which is run twice with
 * different ways of writing literals. Kinds tested on loaded rows get a regular expression as
 * well, which Accepts applies to each record.
 */
#include "core/filter_item.h"
#include "core/filter_date.h"

namespace {

bool IsNegative(FilterKind kind)
{
    return kind == FilterKind::NotEqual || kind == FilterKind::NotMatchLoaded || kind == FilterKind::NotMatch;
}

// These two kinds compare with the field's current value; the others use what was typed.
bool TakesFieldValue(FilterKind kind) { return kind == FilterKind::Equal || kind == FilterKind::NotEqual; }

// Memo fields can be filtered only in the TSql dialect.
bool CanFilterBy(FieldType type, const IfwSQLFormatter& formatter)
{
    if (type == FieldType::Memo) return formatter.GetDialect() == SqlDialect::TSql;
    return IsTextType(type) || IsNumberType(type) || IsDateType(type) || type == FieldType::Boolean || type == FieldType::Guid;
}

// Doesn't double quotes inside the text. Into SQL it therefore puts only DateFilter's mask, which
// is built from numbers, separators and percent signs; other values go through the formatter.
QString PlainText(const QString& text) { return '\'' + text + '\''; }

// A null counts as false, so asking for false also finds rows without a value.
QString BooleanCondition(const QString& column, bool wanted)
{
    return wanted ? column + " = 1" : column + " = 0 OR " + column + " IS NULL";
}

// The same condition once with SQL literals and once as people read it.
QString DateCondition(
    const QString& column, const DateFilter& filter, bool negative, const std::function<QString(const QDateTime&)>& literal)
{
    // The end is excluded, so the negative form takes in exactly `to` and what follows it.
    const QString from = literal(filter.from), to = literal(filter.to);
    return negative ? column + " < " + from + " OR " + column + " >= " + to : column + " >= " + from + " AND " + column + " < " + to;
}

QString MaskToLike(QString mask) { return mask.replace('*', '%').replace('?', '_'); }

// Gives * and % the sense of any text, ? that of one character, and escapes the rest. The pattern
// is anchored, so "a*" fits "abc" but not "bac".
QRegularExpression WildcardPattern(const QString& text)
{
    QString pattern;
    for (QChar c : text)
        pattern += c == '*' || c == '%' ? QStringLiteral(".*") : c == '?' ? QStringLiteral(".") : QRegularExpression::escape(c);
    return QRegularExpression(QRegularExpression::anchoredPattern(pattern),
        QRegularExpression::CaseInsensitiveOption | QRegularExpression::DotMatchesEverythingOption
            | QRegularExpression::UseUnicodePropertiesOption);
}

}

TfwPopupFilterItem::TfwPopupFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& typed,
    const QString& column, const IfwSQLFormatter& formatter)
    : kind_(kind)
    , field_(field.Name())
{
    const FieldType type = field.Type();
    if (!CanFilterBy(type, formatter)) throw Error(QStringLiteral("Podle tohoto typu nelze zatím filtrovat."));

    const Variant value = TakesFieldValue(kind) ? field.Value() : typed;
    const QString text = value.ToText();
    const bool negative = IsNegative(kind);
    const bool isTyped = !TakesFieldValue(kind);
    wantsNull_ = text.isEmpty();
    if (!wantsNull_ && IsClientSide()) pattern_ = WildcardPattern(text);

    const QString shown = '[' + caption + ']';
    // Both texts are put together from parts: a value may hold whatever it likes.
    const auto build = [&](const QString& name, const auto& literal) {
        // Two negatives cancel out: "not true" asks for false, "not false" for true.
        if (type == FieldType::Boolean) return BooleanCondition(name, value.ToBool() != negative);
        if (wantsNull_) return name + (negative ? " IS NOT NULL" : " IS NULL");
        // In SQL a comparison with null is neither true nor false, so without this addition a
        // negative filter would lose the rows that have no value.
        const QString orNull = negative ? " OR " + name + " IS NULL" : QString();
        // Wildcards count only in typed text; a field's own value "50%" is compared literally.
        if (isTyped && text.contains(QRegularExpression(QStringLiteral("[%_*?]"))))
            return name + (negative ? " NOT LIKE " : " LIKE ") + literal(MaskToLike(text), true) + orNull;
        return name + (negative ? " <> " : " = ") + literal(text, false) + orNull;
    };

    // Only typed filters tested by the server are read as dates; Equal and the kinds for loaded
    // rows go through build.
    if (IsDateType(type) && !wantsNull_ && (kind == FilterKind::Match || kind == FilterKind::NotMatch)) {
        const DateFilter filter = DateFilter::Read(text);
        if (filter.IsRange()) {
            condition_ = DateCondition(column, filter, negative, [&](const QDateTime& t) { return formatter.DateTimeToSQL(DateTime(t)); });
            description_ = DateCondition(shown, filter, negative, [](const QDateTime& t) { return PlainText(Variant(t).ToText()); });
        } else {
            const QString like = negative ? " NOT LIKE " : " LIKE ";
            // Style 121 writes yyyy-mm-dd hh:mm:ss.zzz in 23 characters, the form that Mask is
            // made for.
            condition_ = "CONVERT(varchar(23)," + column + ",121)" + like + PlainText(filter.Mask());
            description_ = shown + like + PlainText(MaskToLike(text));
        }
        if (negative) condition_ = column + " IS NULL OR (" + condition_ + ')';
    } else {
        // A mask is always written as a string, while a plain value is written according to the
        // field's type.
        condition_ = build(
            column, [&](const QString& t, bool mask) { return mask ? formatter.FormatString(t) : formatter.FormatValue(value, type); });
        description_ = build(shown, [](const QString& t, bool) { return PlainText(t); });
    }
    // Keeps an OR inside from mixing with whatever the condition is joined to.
    condition_ = '(' + condition_ + ')';
}

bool TfwPopupFilterItem::Accepts(const DataSet& record) const
{
    const Field* field = record.FindField(field_);
    // A record without the field, or a kind that the server tests, is never turned away here.
    if (!field || !IsClientSide()) return true;
    const bool matches = wantsNull_ ? field->IsNull() : pattern_.match(field->AsString()).hasMatch();
    // Equality with the kind reverses the answer: "abc" fits "a*", so MatchLoaded accepts it and
    // NotMatchLoaded refuses it.
    return matches == (kind_ == FilterKind::MatchLoaded);
}
