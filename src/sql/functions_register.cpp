// Makes the engine's functions and the Czech collation known to a connection.
#include "sql/functions_impl.h"
#include "sql/letters.h"
#include "sql/native.h"
#include "text/czech_order.h"

namespace sql {

namespace {

// Before the whole rules: most texts that are compared differ soon or not at all.
int CollateCzech(void*, int sizeA, const void* a, int sizeB, const void* b)
{
    const std::string_view left(static_cast<const char*>(a), static_cast<size_t>(sizeA));
    const std::string_view right(static_cast<const char*>(b), static_cast<size_t>(sizeB));
    // Equal bytes need no rules. Otherwise blanks at the ends are left out, which makes 'a' and 'a
    // ' equal.
    if (left == right) return 0;
    return text::Compare(WithoutTrailingBlanks(left), WithoutTrailingBlanks(right));
}

void CallFunction(sqlite3_context* context, int count, sqlite3_value** values)
{
    // The user data is the table entry that RegisterNative handed over with the name.
    const auto& function = *static_cast<const NativeFunction*>(sqlite3_user_data(context));
    if (function.trait != NativeFunction::TakesNull) {
        for (int i = 0; i < count; ++i) {
            // Returning without a result gives NULL in SQLite. Functions marked Varies are treated
            // like Plain ones here; only TakesNull gets to see a NULL.
            if (sqlite3_value_type(values[i]) == SQLITE_NULL) return;
        }
    }
    FunctionCall call(context, count, values);
    // SQLite is C code that exceptions must not pass through, so Guarded turns SqlError and
    // bad_alloc into SQLite errors.
    Guarded(context, [&] { function.code(call); });
}

}

Value ValueOf(sqlite3_value* value)
{
    switch (sqlite3_value_type(value)) {
    case SQLITE_INTEGER: return int64_t{sqlite3_value_int64(value)};
    case SQLITE_FLOAT: return sqlite3_value_double(value);
    case SQLITE_TEXT: return TextOf(value);
    case SQLITE_BLOB: {
        const auto* bytes = static_cast<const char*>(sqlite3_value_blob(value));
        // SQLite gives a null pointer for an empty blob, from which a std::string must not be
        // built.
        return Blob{std::string(bytes ? bytes : "", static_cast<size_t>(sqlite3_value_bytes(value)))};
    }
    default: return {};
    }
}

std::string_view TextOf(sqlite3_value* value)
{
    // SQLite may convert the value to text here, so the bytes are counted only afterwards. The
    // view points into SQLite's own memory and lasts until the value is converted again or the
    // function ends. NULL becomes an empty view.
    const auto* text = reinterpret_cast<const char*>(sqlite3_value_text(value));
    return text ? std::string_view(text, static_cast<size_t>(sqlite3_value_bytes(value))) : std::string_view();
}

void ReturnText(sqlite3_context* context, std::string_view text)
{
    // A null pointer would make the result NULL instead of an empty text, and a default
    // string_view has one. SQLITE_TRANSIENT has SQLite copy the text at once, which callers need
    // because they pass views of local strings.
    sqlite3_result_text64(context, text.empty() ? "" : text.data(), text.size(), SQLITE_TRANSIENT, SQLITE_UTF8);
}

void FunctionCall::Return(const Value& value)
{
    if (value.IsInteger()) {
        Return(value.Integer());
    } else if (value.IsDouble()) {
        Return(value.Double());
    } else if (value.IsText()) {
        Return(std::string_view(value.Text()));
    } else if (value.IsBlob()) {
        sqlite3_result_blob64(context_, value.Bytes().data(), value.Bytes().size(), SQLITE_TRANSIENT);
    } else {
        sqlite3_result_null(context_);
    }
}

void CheckRegistered(sqlite3* db, int code)
{
    if (code != SQLITE_OK) throw NativeError(db, code);
}

void RegisterNative(sqlite3* db, std::span<const NativeFunction> functions)
{
    for (const NativeFunction& function : functions) {
        // SQLITE_DETERMINISTIC lets SQLite reuse a result for equal arguments, which functions
        // marked Varies must not allow. SQLITE_INNOCUOUS keeps the functions usable from within
        // views and triggers.
        const int flags = SQLITE_UTF8 | SQLITE_INNOCUOUS | (function.trait == NativeFunction::Varies ? 0 : SQLITE_DETERMINISTIC);
        // SQLite wants a plain void pointer, but CallFunction reads the entry as const again.
        // SQLite keeps only this address, so the table must outlive the connection.
        auto* data = const_cast<NativeFunction*>(&function);
        CheckRegistered(
            db, sqlite3_create_function_v2(db, function.name, function.arguments, flags, data, CallFunction, nullptr, nullptr, nullptr));
    }
}

void RegisterFunctions(sqlite3* db)
{
    CheckRegistered(db, sqlite3_create_collation(db, kCollation, SQLITE_UTF8, nullptr, CollateCzech));
    constexpr int kBloomFilters = 0x80000; // joins would lose equal texts with different blanks at their ends
    // The mask names what to switch off, for this connection only. A Bloom filter goes by hashes,
    // and texts that CollateCzech holds equal, such as 'a' and 'a ', may hash differently.
    sqlite3_test_control(SQLITE_TESTCTRL_OPTIMIZATIONS, db, kBloomFilters);
    for (const auto& functions :
        {TextFunctions(), PatternFunctions(), NumberFunctions(), DateFunctions(), ConversionFunctions(), FormatFunctions()})
        RegisterNative(db, functions);
    RegisterAggregates(db);
}

} // namespace sql
