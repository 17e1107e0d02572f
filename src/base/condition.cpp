/*
 * Computes the value of an expression while reading it, by recursive descent, without building a
 * tree. The reader looks one token ahead: each level asks Take whether that token is its own
 * operator, and otherwise hands its value back to the weaker level that called it. From weakest to
 * strongest the levels are or and xor, and, comparison, sum, product, factor. A name is offered to
 * the caller's callback first and looked up in the function table after that. Since nothing is put
 * off, both sides of an operator are always evaluated, even when the left one already decides the
 * result.
 */
#include "base/condition.h"
#include "base/error.h"
#include "base/lists.h"
#include <cmath>

namespace {

using Arguments = std::vector<Variant>;
struct Function {
    const char* name;
    size_t arguments;
    Variant (*call)(const Arguments&);
};
// ReadName compares the number of arguments with the table before it calls, so the functions index
// them unchecked. Places in texts count from 1: pos('b', 'abc') gives 2, and 0 means not found.
const Function kFunctions[] = {
    {"length", 1, [](const Arguments& a) { return Variant(qint64(a[0].ToText().size())); }},
    {"pos", 2, [](const Arguments& a) { return Variant(qint64(a[1].ToText().indexOf(a[0].ToText()) + 1)); }},
    {"copy", 3,
        [](const Arguments& a) {
            // A start below 1 counts as 1 and a negative length as 0; copy('abcdef', 2, 3) gives
            // 'bcd'.
            return Variant(a[0].ToText().mid(std::max(a[1].ToInt(1), qint64(1)) - 1, std::max(a[2].ToInt(), qint64(0))));
        }},
    {"trim", 1, [](const Arguments& a) { return Variant(a[0].ToText().trimmed()); }},
    {"uppercase", 1, [](const Arguments& a) { return Variant(a[0].ToText().toUpper()); }},
    {"lowercase", 1, [](const Arguments& a) { return Variant(a[0].ToText().toLower()); }},
    {"vartostr", 1, [](const Arguments& a) { return Variant(a[0].ToText()); }},
    {"varisnull", 1, [](const Arguments& a) { return Variant(a[0].IsNull()); }},
    {"abs", 1, [](const Arguments& a) { return Variant(std::fabs(a[0].ToDouble())); }},
    {"trunc", 1, [](const Arguments& a) { return Variant(std::trunc(a[0].ToDouble())); }},
    {"frac", 1, [](const Arguments& a) { return Variant(a[0].ToDouble() - std::trunc(a[0].ToDouble())); }},
    {"round", 1, [](const Arguments& a) { return Variant(std::nearbyint(a[0].ToDouble())); }},
    {"strtodate", 1, [](const Arguments& a) { return Variant(a[0].ToDate()); }},
    {"date", 0, [](const Arguments&) { return Variant(QDate::currentDate()); }},
    {"now", 0, [](const Arguments&) { return Variant(DateTime::Now()); }},
};

// Serves one expression only, as the position never goes back to the start. It keeps references to
// the text and the callback, which must outlive it.
class ExpressionReader {
public:
    ExpressionReader(const QString& text, const std::function<bool(const QString&, Variant&)>& read)
        : text_(text)
        , read_(read)
    {
        // Every Read method expects token_ to hold the first token not yet used, so the first one
        // is fetched here.
        Next();
    }

    Variant ReadAll()
    {
        Variant value = ReadOr();
        // A token left over means that the text goes on behind a complete expression, as in "1 2".
        if (!token_.isEmpty()) Fail();
        return value;
    }

private:
    static constexpr int kMaxDepth = 200;

    [[noreturn]] void Fail() const { throw Error(QStringLiteral("Podmínce \"%1\" nelze rozumět od znaku %2.").arg(text_).arg(start_ + 1)); }

    // An empty token_ stands for the end of the text. Quoted texts keep their quotes in token_, so
    // even '' is not mistaken for the end.
    void Next()
    {
        while (position_ < text_.size() && text_[position_].isSpace()) ++position_;
        start_ = position_;
        isText_ = false;
        token_.clear();
        if (position_ == text_.size()) return;
        QChar c = text_[position_++];
        auto takeWhile = [&](auto accepts) {
            while (position_ < text_.size() && accepts(text_[position_])) ++position_;
        };
        if (c == '\'') {
            isText_ = true;
            // The position already stands behind the quote and steps back, so that TakeQuoted
            // starts on it.
            if (!TakeQuoted(text_, --position_, content_)) Fail();
        } else if (c.isLetter() || c == '_')
            takeWhile([](QChar n) { return n.isLetterOrNumber() || n == '_' || n == '.'; });
        else if (c.isDigit())
            takeWhile([](QChar n) { return n.isDigit() || n == '.'; });
        else if ((c == '<' || c == '>') && position_ < text_.size() && (text_[position_] == '=' || (c == '<' && text_[position_] == '>')))
            ++position_;
        // A sign that no branch has widened stays a token of one character. Unknown signs get
        // through here too and fail once no Read method can use them.
        token_ = text_.mid(start_, position_ - start_);
    }

    // Compares the whole token, so "order" is not taken for "or". A refusal changes nothing, which
    // lets callers try one word after another.
    bool Take(const char* word)
    {
        if (isText_ || token_.compare(QLatin1StringView(word), Qt::CaseInsensitive) != 0) return false;
        Next();
        return true;
    }

    Variant ReadOr()
    {
        Variant left = ReadAnd();
        for (;;) {
            // Both words share one level and group from the left: "true or true xor true" is (true
            // or true) xor true, thus false.
            bool exclusive = Take("xor");
            if (!exclusive && !Take("or")) return left;
            // Read into a variable before combining: inside the || below, a true left side would
            // skip the reading and leave its tokens behind. ReadAnd does the same for &&.
            bool right = ReadAnd().ToBool();
            left = exclusive ? left.ToBool() != right : left.ToBool() || right;
        }
    }

    Variant ReadAnd()
    {
        Variant left = ReadComparison();
        while (Take("and")) {
            bool right = ReadComparison().ToBool();
            left = left.ToBool() && right;
        }
        return left;
    }

    Variant ReadComparison()
    {
        Variant left = ReadSum();
        // Each case below returns, so one comparison is taken at most: "1<2<3" leaves its second
        // sign unread and fails.
        for (const char* sign : {"=", "<>", "<=", ">=", "<", ">"}) {
            if (!Take(sign)) continue;
            Variant right = ReadSum();
            int order = Variant::Compare(left, right);
            bool texts = left.GetType() == Variant::Type::Text && right.GetType() == Variant::Type::Text;
            // Only breaks a tie; the order that Compare finds between different texts stays.
            if (texts && order == 0) order = left.ToText().compare(right.ToText()); // between texts letter case counts
            bool equal = order == 0;
            switch (sign[0]) {
            case '=': return equal;
            case '<': return sign[1] == '>' ? !equal : order < 0 || (sign[1] == '=' && equal);
            default: return order > 0 || (sign[1] == '=' && equal);
            }
        }
        return left;
    }

    // Null on either side gives Null. Two texts are joined by "+", while any other pair is counted
    // as numbers, with dates as days.
    static Variant Add(const Variant& a, const Variant& b, int sign)
    {
        using Type = Variant::Type;
        if (a.IsNull() || b.IsNull()) return {};
        if (sign > 0 && a.GetType() == Type::Text && b.GetType() == Type::Text) return a.ToText() + b.ToText();
        double sum = a.ToDouble() + sign * b.ToDouble();
        bool aDate = a.GetType() == Type::DateTime, bDate = b.GetType() == Type::DateTime;
        return aDate != bDate ? Variant(DateTime(sum)) : Variant(sum); // two dates give days
    }

    Variant ReadSum()
    {
        Variant left = ReadProduct();
        for (;;) {
            if (Take("+"))
                left = Add(left, ReadProduct(), 1);
            else if (Take("-"))
                left = Add(left, ReadProduct(), -1);
            else
                return left;
        }
    }

    Variant ReadProduct()
    {
        Variant left = ReadFactor();
        for (;;) {
            char sign = Take("*") ? '*' : Take("/") ? '/' : Take("div") ? 'd' : Take("mod") ? 'm' : 0;
            if (!sign) return left;
            Variant right = ReadFactor();
            double a = left.ToDouble(), b = right.ToDouble();
            if (sign != '*' && b == 0) throw Error(QStringLiteral("Podmínka \"%1\" dělí nulou.").arg(text_));
            bool known = !left.IsNull() && !right.IsNull();
            // "div" cuts towards zero and "mod" takes the sign of the dividend: -7 div 2 is -3,
            // and -7 mod 2 is -1.
            left = !known ? Variant() : sign == '*' ? a * b : sign == '/' ? a / b : sign == 'd' ? std::trunc(a / b) : std::fmod(a, b);
        }
    }

    Variant ReadFactor()
    {
        // Brackets, "not" and signs all nest through here, so this limit keeps a long run of them
        // from using up the stack. A throw leaves the count raised, which is harmless as the
        // reader ends with it.
        if (++depth_ > kMaxDepth) Fail();
        Variant value = ReadInner();
        --depth_;
        return value;
    }

    Variant ReadInner()
    {
        // Binds to the next factor only: "not a = b" means (not a) = b, so a whole comparison
        // needs brackets.
        if (Take("not")) return !ReadFactor().ToBool();
        if (Take("-")) return Add(0, ReadFactor(), -1);
        if (Take("+")) return ReadFactor();
        if (Take("(")) {
            Variant value = ReadOr();
            if (!Take(")")) Fail();
            return value;
        }
        if (token_.isEmpty()) Fail();
        if (isText_) {
            // Taken before Next, which overwrites content_ when another text follows.
            Variant value = content_;
            Next();
            return value;
        }
        if (token_[0].isDigit()) {
            bool ok = false;
            double number = token_.toDouble(&ok);
            // The tokenizer accepts any run of digits and points, so "1.2.3" is refused only here.
            if (!ok) Fail();
            Next();
            return number;
        }
        if (Take("true")) return true;
        if (Take("false")) return false;
        if (Take("null")) return {};
        return ReadName();
    }

    Variant ReadName()
    {
        if (!token_[0].isLetter() && token_[0] != '_') Fail();
        Variant value;
        // Asked before the table, so a name that the callback knows hides a function of the same
        // name. True, False and Null never get here.
        if (read_(token_, value)) {
            Next();
            return value;
        }
        for (const Function& function : kFunctions) {
            if (token_.compare(QLatin1StringView(function.name), Qt::CaseInsensitive) != 0) continue;
            Next();
            Arguments arguments;
            // A function without arguments may stand with or without brackets: "now" and "now()"
            // both leave the list empty.
            if (Take("(") && !Take(")")) {
                do arguments.push_back(ReadOr());
                while (Take(","));
                if (!Take(")")) Fail();
            }
            if (arguments.size() != function.arguments) Fail();
            return function.call(arguments);
        }
        Fail();
    }

    const QString& text_;
    const std::function<bool(const QString&, Variant&)>& read_;
    qsizetype position_ = 0, start_ = 0; // behind and before the token
    QString token_, content_; // as written; a text without its quotes
    bool isText_ = false;
    int depth_ = 0;
};

}

Variant EvaluateExpression(const QString& expression, const std::function<bool(const QString& name, Variant& value)>& read)
{
    return ExpressionReader(expression, read).ReadAll();
}

bool EvaluateCondition(const QString& condition, const Variant& value)
{
    return EvaluateExpression(condition, [&](const QString& name, Variant& out) {
        // Declining other names lets ReadName go on to the functions, so conditions can use those
        // too.
        if (name.compare(QLatin1StringView("Value"), Qt::CaseInsensitive) != 0) return false;
        out = value;
        return true;
    }).ToBool();
}
