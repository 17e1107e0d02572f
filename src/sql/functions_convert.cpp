// CAST, CONVERT and assignments to columns inside SQLite; what depends on an argument's T-SQL type; texts for XML.
#include "sql/convert.h"
#include "sql/functions_impl.h"
#include "sql/letters.h"
#include <algorithm>
#include <charconv>

namespace sql {

namespace {

// Kind takes bits 0 to 7, length 8 to 23, precision 24 to 31 and scale 32 to 39. The number needs
// more than 32 bits.
constexpr int kLengthShift = 8, kPrecisionShift = 24, kScaleShift = 32;

// Spares a text that already fits the whole conversion: the callers then return the argument
// itself.
bool FitsAsIs(const FunctionCall& call, const SqlType& to)
{
    // IsText also covers UniqueIdentifier, which must still go through the conversion.
    if (!call.IsText(0) || !IsText(to) || to.kind == Kind::UniqueIdentifier) return false;
    // Compares bytes with letters. A UTF-8 text never has more letters than bytes, so a yes is
    // right; 'září' has 4 letters in 7 bytes, so for varchar(5) it merely takes the longer way.
    return to.length == kMaxLength || call.Text(0).size() <= static_cast<size_t>(to.length);
}

// value, from, to, style
void ConvertValue(FunctionCall& call)
{
    const SqlType to = call.Type(2);
    if (FitsAsIs(call, to)) return call.ReturnArgument(0);
    call.Return(Convert(call.Get(0), call.Type(1), to, static_cast<int>(call.Integer(3))));
}

// Only an SqlError turns into NULL; other exceptions, such as lack of memory, pass on.
void ConvertOrNull(FunctionCall& call)
{
    try {
        ConvertValue(call);
    } catch (const SqlError&) {
        call.Return(Value());
    }
}

// value, from, to, column
void ConvertToStore(FunctionCall& call)
{
    const SqlType to = call.Type(2);
    if (FitsAsIs(call, to)) return call.ReturnArgument(0);
    call.Return(ConvertForColumn(call.Get(0), call.Type(1), to, call.Text(3)));
}

// Works letter by letter in one pass, so the ampersands it adds are not escaped again. A bare
// carriage return would be turned into a line feed by an XML parser, hence the reference.
void ConvertToXml(FunctionCall& call)
{
    std::string escaped;
    for (char c : call.Text(0)) {
        switch (c) {
        case '&': escaped += "&amp;"; break;
        case '<': escaped += "&lt;"; break;
        case '>': escaped += "&gt;"; break;
        case '\r': escaped += "&#x0D;"; break;
        default: escaped += c;
        }
    }
    call.Return(std::string_view(escaped));
}

// Bytes that the value takes on a server.
void ConvertDataLength(FunctionCall& call)
{
    const SqlType type = call.Type(1);
    const bool isWide = type.kind == Kind::NChar || type.kind == Kind::NVarChar || type.kind == Kind::NText;
    const auto size = [&]() -> int64_t {
        switch (type.kind) {
        case Kind::Bit:
        case Kind::TinyInt: return 1;
        case Kind::SmallInt: return 2;
        case Kind::Null:
        case Kind::Int:
        case Kind::SmallMoney:
        case Kind::SmallDateTime:
        case Kind::Real: return 4;
        case Kind::Date: return 3;
        // Storage grows in steps with the precision: decimal(9,2) takes 5 bytes, decimal(10,2)
        // takes 9.
        case Kind::Decimal: return type.precision <= 9 ? 5 : type.precision <= 19 ? 9 : type.precision <= 28 ? 13 : 17;
        case Kind::UniqueIdentifier: return 16;
        default: return 8;
        }
    };
    if (FamilyOf(type) == Family::Binary) return call.Return(static_cast<int64_t>(call.Get(0).IsBlob() ? call.Get(0).Bytes().size() : 0));
    if (!IsText(type) || type.kind == Kind::UniqueIdentifier) return call.Return(size());
    // Counts letters instead of the UTF-8 bytes held here: 'září' is 4 as varchar and 8 as
    // nvarchar.
    call.Return(static_cast<int64_t>(CountLetters(call.Text(0)) * (isWide ? 2 : 1)));
}

void ConvertIsNumeric(FunctionCall& call)
{
    const SqlType type = call.Type(1);
    // Takes NULL itself and answers 0 for it. A value that is not text is judged by its type
    // alone.
    if (call.IsNull(0) || !IsText(type)) return call.Return(int64_t{!call.IsNull(0) && IsNumber(type)});
    std::string_view text = WithoutTrailingBlanks(call.Text(0));
    // For an empty text the search gives npos, and removing more than the text holds would be
    // undefined; min limits it.
    text.remove_prefix(std::min(text.find_first_not_of(' '), text.size()));
    // from_chars accepts no leading plus, so it is cut off here; a minus it reads itself.
    if (!text.empty() && (text[0] == '+' || text[0] == '$')) text.remove_prefix(1);
    std::string digits(text);
    digits.erase(std::remove(digits.begin(), digits.end(), ','), digits.end()); // money may have them anywhere
    double number = 0;
    const char* end = digits.data() + digits.size();
    const auto read = std::from_chars(digits.data(), end, number);
    // The number must reach the end of the text: '1,234' is read whole as 1234, while '12a' stops
    // at the letter and gives 0.
    call.Return(int64_t{!digits.empty() && read.ec == std::errc() && read.ptr == end});
}

// Gives no value, only the error. Were it taken for deterministic, SQLite could compute it ahead
// of the rows and fail a statement in which nothing is missing.
void RefuseMissing(FunctionCall& call) { Fail(kNullNotAllowed, {call.Text(0), call.Text(1)}); }

constexpr NativeFunction kConversionFunctions[] = {
    {"t_convert", 4, ConvertValue},
    {"t_try_convert", 4, ConvertOrNull},
    {"t_store", 4, ConvertToStore},
    {"t_missing", 2, RefuseMissing, NativeFunction::Varies},
    {"t_xml", 1, ConvertToXml},
    {"t_datalength", 2, ConvertDataLength},
    {"t_isnumeric", 2, ConvertIsNumeric, NativeFunction::TakesNull},
};

}

int64_t PackType(const SqlType& type)
{
    // Length is stored plus one, so -1 becomes 0 instead of setting the bits of all the fields
    // above it.
    return static_cast<int64_t>(type.kind) | static_cast<int64_t>(type.length + 1) << kLengthShift
        | static_cast<int64_t>(type.precision) << kPrecisionShift | static_cast<int64_t>(type.scale) << kScaleShift;
}

SqlType UnpackType(int64_t packed)
{
    // The exact reverse of PackType; shifts, masks and the added one must change in both together.
    return {static_cast<Kind>(packed & 0xFF), static_cast<int>(packed >> kLengthShift & 0xFFFF) - 1,
        static_cast<int>(packed >> kPrecisionShift & 0xFF), static_cast<int>(packed >> kScaleShift & 0xFF)};
}

std::span<const NativeFunction> ConversionFunctions() { return kConversionFunctions; }

} // namespace sql
