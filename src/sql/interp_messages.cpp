// PRINT, RAISERROR and THROW.
#include "sql/interp_impl.h"
#include <algorithm>

namespace sql {

namespace {

constexpr SqlType kMessageText{Kind::NVarChar, kMaxLength};
constexpr SqlType kWholeNumber{Kind::Int};
constexpr int kMildSeverity = 10; // up to here a message, no error

std::string TextOr(const Value& value, std::string_view missing) { return value.IsText() ? value.Text() : std::string(missing); }
int NumberOr(const Value& value, int missing) { return value.IsInteger() ? static_cast<int>(value.Integer()) : missing; }

// %s, %d, %5d, %-20s, %%..: the next argument takes the place.
std::string FormatMessage(std::string_view pattern, const std::vector<std::string>& arguments)
{
    std::string text;
    size_t next = 0;
    for (size_t i = 0; i < pattern.size(); ++i) {
        if (pattern[i] != '%' || i + 1 == pattern.size()) {
            text += pattern[i];
            continue;
        }
        if (pattern[++i] == '%') {
            text += '%';
            continue;
        }
        const bool left = pattern[i] == '-';
        size_t width = 0;
        for (i += left; i < pattern.size() && pattern[i] >= '0' && pattern[i] <= '9'; ++i)
            width = std::min<size_t>(width * 10 + (pattern[i] - '0'), 400);
        const std::string argument = next < arguments.size() ? arguments[next] : "(null)";
        ++next;
        const std::string blanks(width > argument.size() ? width - argument.size() : 0, ' ');
        text += left ? argument + blanks : blanks + argument;
    }
    return text;
}

}

void Interpreter::Implementation::Print(const PrintStatement& print, Activation& activation)
{
    const Value text = executor.Evaluate(*print.text, activation.frame, &kMessageText);
    if (activation.result) activation.result->messages.push_back(TextOr(text, ""));
}

// Outside TRY the program goes on behind RAISERROR, usually to a ROLLBACK or RETURN; the caller gets the error at the end.
void Interpreter::Implementation::RaiseError(const RaisErrorStatement& raise, Activation& activation)
{
    Frame& frame = activation.frame;
    std::vector<std::string> arguments;
    for (const ExprPtr& argument : raise.arguments)
        arguments.push_back(TextOr(executor.Evaluate(*argument, frame, &kMessageText), "(null)"));
    const std::string text = FormatMessage(TextOr(executor.Evaluate(*raise.message, frame, &kMessageText), ""), arguments);
    const int severity = raise.severity ? NumberOr(executor.Evaluate(*raise.severity, frame, &kWholeNumber), 16) : 16;
    const int errorState = raise.state ? NumberOr(executor.Evaluate(*raise.state, frame, &kWholeNumber), 1) : 1;
    if (severity <= kMildSeverity) {
        if (activation.result) activation.result->messages.push_back(text);
        state.error = 0;
        return;
    }
    SqlError error(kUserError, text);
    error.WithSeverity(severity, errorState);
    state.error = kUserError;
    if (tries > 0) throw error;
    if (raised) return;
    Explain(error, raise, frame);
    raised = std::move(error);
}

void Interpreter::Implementation::Throw(const ThrowStatement& thrown, Frame& frame)
{
    if (!thrown.number) {
        if (caught.empty()) Fail(kSyntaxError, {"THROW", "mimo CATCH"});
        throw SqlError(caught.back());
    }
    const int number = NumberOr(executor.Evaluate(*thrown.number, frame, &kWholeNumber), kUserError);
    SqlError error(number, TextOr(executor.Evaluate(*thrown.text, frame, &kMessageText), ""));
    throw error.WithSeverity(16, thrown.state ? NumberOr(executor.Evaluate(*thrown.state, frame, &kWholeNumber), 1) : 1);
}

} // namespace sql
