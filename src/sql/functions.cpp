/*
 * Translates the names of T-SQL functions into functions that SQLite can run, and tells how many
 * arguments each takes and what type it gives. All of this stands in one constant table;
 * FindFunction looks names up in an index that is built from the table at its first call and holds
 * pointers into it. Supporting another function here means adding a row, and the compiler refuses
 * a row that takes arguments but doesn't describe them.
 */
#include "sql/functions.h"
#include "sql/names.h"
#include <algorithm>

namespace sql {

namespace {

// Result types that the rows below share. A row with the rule Fixed names its type; rows with
// Text, FirstArgument or Special leave it as {}, because their type depends on the call. The type
// alone can set two rows apart: COUNT and COUNT_BIG both run SQLite's count, but one gives kWhole
// and the other kLong.
constexpr SqlType kWhole{Kind::Int}, kLong{Kind::BigInt}, kReal{Kind::Float}, kDay{Kind::Date}, kMoment{Kind::DateTime};
// The second number is the length. In the rows below, the numbers after the name are the fewest
// and the most arguments, with -1 for no upper limit, as in CONCAT. The letters describing the
// arguments may be fewer than the arguments: REPLACE takes three and has one letter. Of the flags
// behind the native name, the first marks aggregates and the second functions over rows. The third
// is false for NEWID, RAND and those that ask the database or connection, whose answers may change
// between equal calls.
constexpr SqlType kObjectName{Kind::NVarChar, 128}, kMessage{Kind::NVarChar, 4000}, kLongText{Kind::VarChar, 8000};
using enum ResultRule;

// Names that begin with t_ are this engine's own functions inside SQLite; the others are SQLite's.
constexpr FunctionDef kFunctions[] = {
    // texts
    {"LEN", 1, 1, "t", Fixed, kWhole, "t_len"},
    {"DATALENGTH", 1, 1, "x", Fixed, kWhole, "t_datalength", false, false, true, true},
    {"LEFT", 2, 2, "ti", Text, {}, "t_left"},
    {"RIGHT", 2, 2, "ti", Text, {}, "t_right"},
    {"SUBSTRING", 3, 3, "sii", Text, {}, "t_substring"},
    {"LTRIM", 1, 1, "t", Text, {}, "ltrim"},
    {"RTRIM", 1, 1, "t", Text, {}, "rtrim"},
    {"TRIM", 1, 1, "t", Text, {}, "trim"},
    {"UPPER", 1, 1, "t", Text, {}, "t_upper"},
    {"LOWER", 1, 1, "t", Text, {}, "t_lower"},
    {"REPLACE", 3, 3, "t", Special, {}, "t_replace"},
    {"STUFF", 4, 4, "tiit", Special, {}, "t_stuff"},
    {"REPLICATE", 2, 2, "ti", Special, {}, "t_replicate"},
    {"REVERSE", 1, 1, "t", Text, {}, "t_reverse"},
    {"TRANSLATE", 3, 3, "t", Text, {}, "t_translate"},
    {"CONCAT", 2, -1, "T", Special, {}, "t_concat"},
    {"CONCAT_WS", 3, -1, "T", Special, {}, "t_concat_ws"},
    {"CHARINDEX", 2, 3, "tTi", Fixed, kWhole, "t_charindex"},
    {"PATINDEX", 2, 2, "tT", Fixed, kWhole, "t_patindex"},
    {"CHAR", 1, 1, "i", Fixed, {Kind::Char, 1}, "t_char"},
    {"NCHAR", 1, 1, "i", Fixed, {Kind::NChar, 1}, "t_nchar"},
    {"ASCII", 1, 1, "t", Fixed, kWhole, "t_ascii"},
    {"UNICODE", 1, 1, "t", Fixed, kWhole, "unicode"},
    {"SPACE", 1, 1, "i", Fixed, kLongText, "t_space"},
    {"STR", 1, 3, "nii", Fixed, {Kind::VarChar, 10}, "t_str"},
    {"QUOTENAME", 1, 2, "t", Fixed, {Kind::NVarChar, 258}, "t_quotename"},
    {"FORMAT", 2, 3, "xt", Fixed, kMessage, "t_format", false, false, true, true},
    {"ISNUMERIC", 1, 1, "x", Fixed, kWhole, "t_isnumeric", false, false, true, true},
    {"NEWID", 0, 0, "", Fixed, {Kind::UniqueIdentifier, 36}, "t_newid", false, false, false},
    // numbers
    {"ABS", 1, 1, "n", FirstArgument, {}, "abs"},
    {"ROUND", 2, 3, "nii", FirstArgument, {}, "t_round"},
    {"FLOOR", 1, 1, "n", Special, {}, "t_floor"},
    {"CEILING", 1, 1, "n", Special, {}, "t_ceiling"},
    {"SIGN", 1, 1, "n", FirstArgument, {}, "sign"},
    {"POWER", 2, 2, "n", FirstArgument, {}, "t_power"},
    {"SQRT", 1, 1, "n", Fixed, kReal, "t_sqrt"},
    {"SQUARE", 1, 1, "n", Fixed, kReal, "t_square"},
    {"EXP", 1, 1, "n", Fixed, kReal, "t_exp"},
    {"LOG", 1, 2, "n", Fixed, kReal, "t_log"},
    {"LOG10", 1, 1, "n", Fixed, kReal, "t_log10"},
    {"SIN", 1, 1, "n", Fixed, kReal, "sin"},
    {"COS", 1, 1, "n", Fixed, kReal, "cos"},
    {"TAN", 1, 1, "n", Fixed, kReal, "tan"},
    {"PI", 0, 0, "", Fixed, kReal, "t_pi"},
    {"RAND", 0, 1, "i", Fixed, kReal, "t_rand", false, false, false},
    // dates
    {"YEAR", 1, 1, "d", Fixed, kWhole, "t_year"},
    {"MONTH", 1, 1, "d", Fixed, kWhole, "t_month"},
    {"DAY", 1, 1, "d", Fixed, kWhole, "t_day"},
    {"DATEADD", 3, 3, "pid", Special, {}, "t_dateadd"},
    {"DATEDIFF", 3, 3, "pd", Fixed, kWhole, "t_datediff"},
    {"DATEPART", 2, 2, "pd", Fixed, kWhole, "t_datepart"},
    {"DATENAME", 2, 2, "pd", Fixed, {Kind::NVarChar, 30}, "t_datename"},
    {"EOMONTH", 1, 2, "di", Fixed, kDay, "t_eomonth"},
    {"DATEFROMPARTS", 3, 3, "i", Fixed, kDay, "t_datefromparts"},
    {"ISDATE", 1, 1, "t", Fixed, kWhole, "t_isdate"},
    {"GETUTCDATE", 0, 0, "", Fixed, kMoment, "t_getutcdate", false, false, false},
    // the database and the connection
    {"OBJECT_ID", 1, 2, "t", Fixed, kWhole, "t_object_id", false, false, false},
    {"OBJECT_NAME", 1, 2, "i", Fixed, kObjectName, "t_object_name", false, false, false},
    {"INDEX_COL", 3, 3, "tii", Fixed, kObjectName, "t_index_col", false, false, false},
    {"COL_NAME", 2, 2, "i", Fixed, kObjectName, "t_col_name", false, false, false},
    {"COL_LENGTH", 2, 2, "t", Fixed, {Kind::SmallInt}, "t_col_length", false, false, false},
    {"DB_NAME", 0, 1, "x", Fixed, kObjectName, "t_db_name", false, false, false},
    {"HOST_NAME", 0, 0, "", Fixed, kObjectName, "t_host_name", false, false, false},
    {"APP_NAME", 0, 0, "", Fixed, kObjectName, "t_app_name", false, false, false},
    {"SUSER_SNAME", 0, 1, "x", Fixed, kObjectName, "t_suser_sname", false, false, false},
    {"SUSER_NAME", 0, 1, "x", Fixed, kObjectName, "t_suser_sname", false, false, false},
    {"SYSTEM_USER", 0, 0, "", Fixed, kObjectName, "t_suser_sname", false, false, false},
    {"USER_NAME", 0, 1, "x", Fixed, kObjectName, "t_user_name", false, false, false},
    {"SCOPE_IDENTITY", 0, 0, "", Fixed, kLong, "t_scope_identity", false, false, false},
    {"IDENT_CURRENT", 1, 1, "x", Fixed, kLong, "t_ident_current", false, false, false},
    {"ERROR_NUMBER", 0, 0, "", Fixed, kWhole, "t_error_number", false, false, false},
    {"ERROR_MESSAGE", 0, 0, "", Fixed, kMessage, "t_error_message", false, false, false},
    {"ERROR_SEVERITY", 0, 0, "", Fixed, kWhole, "t_error_severity", false, false, false},
    {"ERROR_STATE", 0, 0, "", Fixed, kWhole, "t_error_state", false, false, false},
    {"ERROR_LINE", 0, 0, "", Fixed, kWhole, "t_error_line", false, false, false},
    {"ERROR_PROCEDURE", 0, 0, "", Fixed, kObjectName, "t_error_procedure", false, false, false},
    // aggregates
    {"COUNT", 1, 1, "x", Fixed, kWhole, "count", true},
    {"COUNT_BIG", 1, 1, "x", Fixed, kLong, "count", true},
    {"SUM", 1, 1, "x", Special, {}, "t_sum", true},
    {"AVG", 1, 1, "x", Special, {}, "t_avg", true},
    {"MIN", 1, 1, "x", FirstArgument, {}, "min", true},
    {"MAX", 1, 1, "x", FirstArgument, {}, "max", true},
    {"STDEV", 1, 1, "x", Fixed, kReal, "t_stdev", true},
    {"STRING_AGG", 2, 2, "T", Special, {}, "group_concat", true},
    // over rows
    {"ROW_NUMBER", 0, 0, "", Fixed, kLong, "row_number", false, true},
    {"RANK", 0, 0, "", Fixed, kLong, "rank", false, true},
    {"DENSE_RANK", 0, 0, "", Fixed, kLong, "dense_rank", false, true},
    {"NTILE", 1, 1, "i", Fixed, kLong, "ntile", false, true},
    {"LAG", 1, 3, "xix", FirstArgument, {}, "lag", false, true},
    {"LEAD", 1, 3, "xix", FirstArgument, {}, "lead", false, true},
    {"FIRST_VALUE", 1, 1, "x", FirstArgument, {}, "first_value", false, true},
    {"LAST_VALUE", 1, 1, "x", FirstArgument, {}, "last_value", false, true},
};

// PI, with at most 0 arguments, passes without letters. CONCAT has -1, which isn't 0, so a
// function without an upper limit needs letters as well.
constexpr bool KnowsItsArguments(const FunctionDef& function) { return function.maxArguments == 0 || !function.arguments.empty(); }
// Checked while compiling, so a row with forgotten letters stops the build instead of failing at
// the first query that calls the function. It doesn't look at types or native names.
static_assert(std::all_of(std::begin(kFunctions), std::end(kFunctions), KnowsItsArguments));

NameMap<const FunctionDef*> IndexFunctions()
{
    NameMap<const FunctionDef*> index;
    // The index points at the rows themselves, which live as long as the program. emplace keeps
    // the first entry of a name, so a second row with an equal name would never be found. Several
    // names may share one native function, as SUSER_SNAME, SUSER_NAME and SYSTEM_USER do.
    for (const FunctionDef& function : kFunctions) index.emplace(function.name, &function);
    return index;
}

}

// Null means that the table has no such function, so callers have to test the answer before they
// use it. Whether upper and lower case matter is decided by NameMap, not here.
const FunctionDef* FindFunction(std::string_view name)
{
    // Built once, at the first call; C++ makes other threads wait for that. Afterwards it is only
    // read, so lookups need no lock.
    static const NameMap<const FunctionDef*> kIndex = IndexFunctions();
    const auto found = kIndex.find(name);
    return found == kIndex.end() ? nullptr : found->second;
}

} // namespace sql
