// How the engine's functions talk to SQLite: arguments in, one result out, errors packed. For functions_*.cpp only.
#pragma once
#include "sql/error.h"
#include "sql/functions.h"
#include <sqlite3.h>
#include <string>

namespace sql {

Value ValueOf(sqlite3_value* value);
std::string_view TextOf(sqlite3_value* value);
void ReturnText(sqlite3_context* context, std::string_view text);

class FunctionCall {
public:
    FunctionCall(sqlite3_context* context, int count, sqlite3_value** values)
        : context_(context)
        , count_(count)
        , values_(values)
    {
    }

    int Count() const { return count_; }
    bool Has(int index) const { return index < count_; }
    bool IsNull(int index) const { return sqlite3_value_type(values_[index]) == SQLITE_NULL; }
    bool IsInteger(int index) const { return sqlite3_value_type(values_[index]) == SQLITE_INTEGER; }
    bool IsText(int index) const { return sqlite3_value_type(values_[index]) == SQLITE_TEXT; }
    int64_t Integer(int index) const { return sqlite3_value_int64(values_[index]); }
    double Number(int index) const { return sqlite3_value_double(values_[index]); }
    std::string_view Text(int index) const { return TextOf(values_[index]); }
    Value Get(int index) const { return ValueOf(values_[index]); }
    SqlType Type(int index) const { return UnpackType(Integer(index)); }

    void Return(int64_t number) { sqlite3_result_int64(context_, number); }
    void Return(double number) { sqlite3_result_double(context_, number); }
    void Return(std::string_view text) { ReturnText(context_, text); }
    void Return(const Value& value);
    void ReturnArgument(int index) { sqlite3_result_value(context_, values_[index]); }

    // Something made from an argument that is worth keeping while that argument stays the same.
    template <typename T, typename Make> const T& Kept(int index, const Make& make)
    {
        if (void* kept = sqlite3_get_auxdata(context_, index)) return *static_cast<T*>(kept);
        T* made = new T(make(Text(index)));
        sqlite3_set_auxdata(context_, index, made, [](void* old) { delete static_cast<T*>(old); });
        if (void* kept = sqlite3_get_auxdata(context_, index)) return *static_cast<T*>(kept);
        throw std::bad_alloc(); // SQLite has deleted it
    }

    sqlite3_context* Context() const { return context_; }

private:
    sqlite3_context* context_;
    int count_;
    sqlite3_value** values_;
};

struct NativeFunction {
    enum Trait : uint8_t { Plain, TakesNull, Varies }; // Plain gives NULL as soon as an argument is NULL
    const char* name;
    int arguments; // -1 = any number
    void (*code)(FunctionCall&);
    Trait trait = Plain;
};

// Each is defined beside its code.
std::span<const NativeFunction> TextFunctions();
std::span<const NativeFunction> PatternFunctions();
std::span<const NativeFunction> NumberFunctions();
std::span<const NativeFunction> DateFunctions();
std::span<const NativeFunction> ConversionFunctions();
std::span<const NativeFunction> FormatFunctions();
void RegisterAggregates(sqlite3* db);

void RegisterNative(sqlite3* db, std::span<const NativeFunction> functions);
// Raises what SQLite says if `code` is an error.
void CheckRegistered(sqlite3* db, int code);

// Runs a function's code and hands its error to SQLite.
template <typename Code> void Guarded(sqlite3_context* context, const Code& code)
{
    try {
        code();
    } catch (const SqlError& error) {
        const std::string packed = PackError(error);
        sqlite3_result_error(context, packed.data(), static_cast<int>(packed.size()));
    } catch (const std::bad_alloc&) {
        sqlite3_result_error_nomem(context);
    }
}

} // namespace sql
