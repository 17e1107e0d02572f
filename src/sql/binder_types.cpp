/*
 * Works out the type that an operator gives for its operands, and refuses types that don't go
 * together. OperatorType sorts out NULL, long objects, unique identifiers and dates before text
 * and bytes, and numbers come last, with decimals going on to DecimalResult for their precision
 * and scale. Comparisons take the common type of both sides and check that each converts to it
 * without a CAST. The implicit check builds on the explicit one and adds its own refusals. A
 * refusal is raised through Fail, so callers have no error value to test.
 */
#include "sql/binder_types.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

namespace {

constexpr int kMaxDigits = 38;
constexpr int kLeastQuotientScale = 6;
constexpr int kMaxTextLength = 8000, kMaxWideTextLength = 4000;

struct Digits {
    int precision, scale;
};

// Sums keep the whole digits of their operands and lose decimals when there is no room for both. The digit that is carried over counts only
// while there is room, or each further operand would cost a decimal.
Digits FitSum(int whole, int scale, int carried)
{
    // Adding decimal(10,2) and decimal(8,4) gives 8 whole digits, 4 decimals and 1 carried, so
    // decimal(13,4).
    if (whole + scale + carried <= kMaxDigits) return {whole + scale + carried, scale};
    // With 30 whole digits and 10 decimals, 8 decimals are left. With 28 and 10 just the carried
    // digit is dropped, and the decimals stay.
    return {kMaxDigits, std::min(scale, kMaxDigits - whole)};
}

// Products and quotients keep at least six decimals.
Digits FitProduct(int precision, int scale)
{
    if (precision <= kMaxDigits) return {precision, scale};
    // Decimals get the room that the whole digits leave, but at least six, or the full scale if
    // that is smaller. Precision 41 with scale 20 has 21 whole digits and becomes (38,17);
    // precision 77 with scale 20 has 57 and becomes (38,6).
    return {kMaxDigits, std::max(kMaxDigits - (precision - scale), std::min(scale, kLeastQuotientScale))};
}

SqlType DecimalResult(BinaryOp op, const SqlType& left, const SqlType& right)
{
    // Integer operands get the digits their kind can need, so the rules below see decimals on both
    // sides.
    const SqlType a = AsDecimal(left), b = AsDecimal(right);
    const int wholeA = a.precision - a.scale, wholeB = b.precision - b.scale;
    const int scale = std::max(a.scale, b.scale);
    Digits digits{};
    switch (op) {
    case BinaryOp::Multiply: digits = FitProduct(a.precision + b.precision + 1, a.scale + b.scale); break;
    case BinaryOp::Divide: {
        // For decimal(10,2) / decimal(5,1) the scale is 2 + 5 + 1 = 8. With 8 whole digits on the
        // left and the divisor's 1 decimal, the result is decimal(17,8).
        const int quotientScale = std::max(kLeastQuotientScale, a.scale + b.precision + 1);
        digits = FitProduct(wholeA + b.scale + quotientScale, quotientScale);
        break;
    }
    // A remainder is smaller than both operands, so the lesser count of whole digits is enough and
    // nothing is carried.
    case BinaryOp::Modulo: digits = FitSum(std::min(wholeA, wholeB), scale, 0); break;
    // Reached by sums and differences; OperatorType refuses bitwise operators on decimals before
    // this.
    default: digits = FitSum(std::max(wholeA, wholeB), scale, 1); break;
    }
    return {Kind::Decimal, 0, digits.precision, digits.scale};
}

bool IsWide(Kind kind) { return kind == Kind::NChar || kind == Kind::NVarChar; }

SqlType JoinedText(const SqlType& left, const SqlType& right)
{
    SqlType type = CommonType(left, right);
    // Char stays only when both sides have the same kind.
    if (type.kind == Kind::Char && left.kind != right.kind) type.kind = Kind::VarChar;
    // NULL adds no length, so the common type is already the answer.
    if (left.kind == Kind::Null || right.kind == Kind::Null) return type;
    const int limit = IsWide(type.kind) ? kMaxWideTextLength : kMaxTextLength;
    // Lengths add up to a limit: varchar(5000) twice gives varchar(8000), and nvarchar(3000) with
    // nvarchar(2000) gives nvarchar(4000). One side of kMaxLength makes the result kMaxLength.
    type.length = left.length == kMaxLength || right.length == kMaxLength ? kMaxLength : std::min(limit, left.length + right.length);
    return type;
}

bool IsBitwise(BinaryOp op) { return op == BinaryOp::BitAnd || op == BinaryOp::BitOr || op == BinaryOp::BitXor; }
bool IsSumOrDifference(BinaryOp op) { return op == BinaryOp::Add || op == BinaryOp::Subtract; }
bool TakesDays(Kind kind) { return kind == Kind::DateTime || kind == Kind::SmallDateTime; }

[[noreturn]] void RefuseOperands(BinaryOp op, const SqlType& left, const SqlType& right)
{
    Fail(kOperandsDiffer, {TypeName(left.kind), TypeName(right.kind), OperatorText(op)});
}

[[noreturn]] void RefuseOperand(const SqlType& type, std::string_view operatorText)
{
    Fail(kWrongOperandType, {TypeName(type.kind), std::string("operátor ") + std::string(operatorText)});
}

// The order of the checks decides which error is raised: the operator first, then a number beside
// a kind that takes no days, then the kinds themselves.
SqlType DateResult(BinaryOp op, const SqlType& left, const SqlType& right)
{
    const SqlType& date = IsDate(left) ? left : right;
    const SqlType& other = IsDate(left) ? right : left;
    if (!IsSumOrDifference(op)) RefuseOperand(date, OperatorText(op));
    if (IsNumber(other) && !TakesDays(date.kind)) Fail(kIncompatibleTypes, {TypeName(other.kind), TypeName(date.kind)});
    if (!TakesDays(date.kind)) RefuseOperand(date, OperatorText(op));
    if (IsDate(other) && !TakesDays(other.kind)) RefuseOperands(op, left, right);
    // Beside a number or a text the date keeps its own type; two dates get their common one.
    return CommonType(date, IsDate(other) ? other : date);
}

}

SqlType AsDecimal(const SqlType& type)
{
    const auto whole = [](int digits) { return SqlType{Kind::Decimal, 0, digits, 0}; };
    switch (type.kind) {
    case Kind::Null:
    case Kind::Bit: return whole(1);
    case Kind::TinyInt: return whole(3);
    case Kind::SmallInt: return whole(5);
    case Kind::BigInt: return whole(19);
    case Kind::SmallMoney:
    case Kind::Money:
    case Kind::Decimal: return {Kind::Decimal, 0, type.precision, type.scale};
    // An int has up to ten digits.
    default: return whole(10);
    }
}

std::string_view OperatorText(BinaryOp op)
{
    // Indexed by the operator's value, so the order must follow the declaration of BinaryOp. The
    // table for CompareOp below depends on its enum in the same way.
    constexpr std::string_view kOperators[] = {"+", "-", "*", "/", "%", "&", "|", "^"};
    return kOperators[static_cast<size_t>(op)];
}

std::string_view OperatorText(CompareOp op)
{
    constexpr std::string_view kOperators[] = {"=", "<>", "<", "<=", ">", ">="};
    return kOperators[static_cast<size_t>(op)];
}

// Goes by kind alone, so varchar(max) is not a long object and can still be joined and compared.
bool IsLongObject(const SqlType& type) { return type.kind == Kind::Text || type.kind == Kind::NText || type.kind == Kind::Image; }
// The order matters: a date beside a text must reach DateResult before text is looked at, and two
// NULLs are settled first, so that later steps have at least one typed operand.
SqlType OperatorType(BinaryOp op, const SqlType& left, const SqlType& right)
{
    if (left.kind == Kind::Null && right.kind == Kind::Null) return {Kind::Int};
    if (IsLongObject(left) || IsLongObject(right)) RefuseOperands(op, left, right);
    if (left.kind == Kind::UniqueIdentifier || right.kind == Kind::UniqueIdentifier) RefuseOperands(op, left, right);
    if (IsDate(left) || IsDate(right)) return DateResult(op, left, right);

    const Family a = FamilyOf(left), b = FamilyOf(right);
    const bool joinable = (a == Family::Text || a == Family::Null) && (b == Family::Text || b == Family::Null);
    const bool bytes = (a == Family::Binary || a == Family::Null) && (b == Family::Binary || b == Family::Null);
    if (joinable || bytes) {
        if (op == BinaryOp::Add) return JoinedText(left, right);
        // Names the operand that isn't NULL, since NULL has no type worth reporting.
        RefuseOperand(left.kind == Kind::Null ? right : left, OperatorText(op));
    }
    const SqlType type = CommonType(left, right);
    const Family family = FamilyOf(type);
    // Bitwise operators need a common type of the integer family; the others refuse bit.
    if (IsBitwise(op) ? family != Family::Integer : type.kind == Kind::Bit) RefuseOperands(op, left, right);
    if (op == BinaryOp::Modulo && family == Family::Float) RefuseOperands(op, left, right);
    // Other types, money among them, keep the common type without new digits, so dividing two
    // integers gives an integer type.
    if (type.kind != Kind::Decimal) return type;
    // Text beside a decimal becomes that decimal.
    return DecimalResult(op, IsNumber(left) ? left : type, IsNumber(right) ? right : type);
}

SqlType NegatedType(const SqlType& type)
{
    if (type.kind == Kind::Null) return {Kind::Int};
    if (!IsNumber(type) || type.kind == Kind::Bit) RefuseOperand(type, "-");
    // A tinyint has no negative values, so its negation needs the next wider type.
    return type.kind == Kind::TinyInt ? SqlType{Kind::SmallInt} : type;
}

void CheckExplicitConversion(const SqlType& from, const SqlType& to)
{
    const Family a = FamilyOf(from), b = FamilyOf(to);
    // A change of length or precision within one kind is not refused here; cutting and rounding
    // are settled elsewhere.
    if (a == Family::Null || from.kind == to.kind) return;
    const auto refuse = [&] { Fail(kIncompatibleTypes, {TypeName(from.kind), TypeName(to.kind)}); };
    if (a == Family::Table || a == Family::Cursor || b == Family::Table || b == Family::Cursor) refuse();
    // A long object goes to its own family, and one that isn't an image also to any text.
    if (IsLongObject(from) && !(a == b || (from.kind != Kind::Image && b == Family::Text))) refuse();
    if (IsLongObject(to) && a != Family::Text && a != Family::Binary) refuse();
    const auto keyFits = [](const SqlType& other) { return IsText(other) || FamilyOf(other) == Family::Binary; };
    if (from.kind == Kind::UniqueIdentifier && !keyFits(to)) refuse();
    if (to.kind == Kind::UniqueIdentifier && !keyFits(from)) refuse();
    // A date or a time has no numeric form and doesn't turn into the other, while a datetime isn't
    // held back by these two tests.
    const auto isPlainDate = [](const SqlType& type) { return type.kind == Kind::Date || type.kind == Kind::Time; };
    if (isPlainDate(from) && (IsNumber(to) || isPlainDate(to))) refuse();
    if (isPlainDate(to) && IsNumber(from)) refuse();
}

void CheckImplicitConversion(const SqlType& from, const SqlType& to)
{
    if (from.kind == Kind::Null || from.kind == to.kind) return;
    // Comes first, so that a pair even CAST can't handle isn't reported as merely needing CONVERT.
    CheckExplicitConversion(from, to);
    // Just these directions need CONVERT: a datetime doesn't become a number by itself, but a
    // number may become a datetime.
    const bool dateToNumber = IsDate(from) && IsNumber(to);
    const bool textToBytes = IsPlainText(from) && FamilyOf(to) == Family::Binary;
    if (dateToNumber || textToBytes) Fail(kNeedsConvert, {TypeName(from.kind), TypeName(to.kind)});
}

SqlType ComparisonType(std::string_view operatorText, const SqlType& left, const SqlType& right)
{
    if (IsLongObject(left) || IsLongObject(right)) {
        const bool onlyNull = left.kind == Kind::Null || right.kind == Kind::Null;
        // A long object beside NULL has an error of its own, as there is no second type to name.
        if (onlyNull) Fail(kLongTextCompared);
        Fail(kOperandsDiffer, {TypeName(left.kind), TypeName(right.kind), operatorText});
    }
    const SqlType type = CommonType(left, right);
    // Both sides are checked, since the common type may be that of either one.
    CheckImplicitConversion(left, type);
    CheckImplicitConversion(right, type);
    return type;
}

} // namespace sql
