#include "reports/engine/script.h"
#include "base/error.h"
#include "base/number_words.h"
#include "base/texts.h"
#include "payroll/calc/rounding.h"
#include <cmath>
#include <condition_variable>
#include <thread>

namespace {

using Arguments = std::vector<Variant>;

Variant RoundTo(const Arguments& a)
{
    const double power = std::pow(10, a[1].ToInt());
    return std::floor(a[0].ToDouble() * power + 0.5) / power;
}

Variant DoubleToWords(const Arguments& a)
{
    QString words;
    NumberToWordsLang(int(a[1].ToInt()), a[3].ToText(), a[2].ToText(), words, a[5].ToBool(), a[4].ToText(), a[0].ToDouble());
    return words;
}

Variant ReplaceStrings(const Arguments& a)
{
    if (a[1].IsEmpty() && a[0].IsEmpty()) return a[2].ToText();
    if (a[1].IsEmpty()) throw Error("Search string cannot be blank");
    return a[0].ToText().replace(a[1].ToText(), a[2].ToText(), Qt::CaseInsensitive);
}

Variant ChangeCase(const Arguments& a)
{
    const QString text = a[0].ToText(), method = a[1].ToText();
    if (method == "UpperCase") return text.toUpper();
    return method == "LowerCase" ? text.toLower() : text.left(1).toUpper() + text.mid(1).toLower();
}

Variant BirthNumber(const Arguments& a)
{
    const QString number = a[0].ToText();
    return number.trimmed().isEmpty() ? QString() : number.left(6) + '/' + number.mid(6, 4);
}

// A digit for each month, January's last: those that have one by their numbers, the others as "x".
Variant MonthsOfKey(const Arguments& a)
{
    constexpr int kMonths = 12;
    const double key = a[0].ToDouble();
    if (key <= 0) return QString();
    const QString digits = QString::number(key, 'f', 0).rightJustified(kMonths, '0');
    QStringList months;
    for (int month = 1; month <= kMonths; ++month) months += digits[kMonths - month] > '0' ? QString::number(month) : QString("x");
    return months.join(' ');
}

Variant JoinInLine(const Arguments& a) { return a[0].IsEmpty() ? a[1].ToText() : a[0].ToText() + "; " + a[1].ToText(); }

constexpr char kGeneral[] = "FW Functions", kMath[] = "acMath", kPageSetup[] = "acPageSetup", kShow[] = "acZobraz";

Variant FromScript(const QJSValue& value)
{
    if (value.isNull() || value.isUndefined()) return {};
    if (value.isBool()) return value.toBool();
    if (value.isDate()) return value.toDateTime();
    if (!value.isNumber()) return value.toString();
    const double number = value.toNumber();
    constexpr double kWhole = 1e15; // beyond it a number has no exact digits
    return number == std::floor(number) && std::abs(number) < kWhole ? Variant(qint64(number)) : Variant(number);
}

}

const std::vector<ScriptFunction>& ScriptFunctions()
{
    static const std::vector<ScriptFunction> functions{
        {"fwRoundTo", kGeneral, "function fwRoundTo(var AValue: Double; var ADigit: Integer): Double;", 2, RoundTo},
        {"fwDoubleToWords", kGeneral,
            "function fwDoubleToWords(var AValue: Double; var ALang: Integer; AWordSepar, AWholeEnd, AFracEnd: string; ADigits: Boolean): "
            "string;",
            6, DoubleToWords},
        {"fwDoubleToWordsRus", kGeneral, "function TfwDoubleToWordsRus(var AValue: Double; AWordSepar: string): string;", 2,
            [](const Arguments& a) { return Variant(AmountToRussianWords(a[0].ToDouble(), a[1].ToText())); }},
        {"fwNumberToWordsCsy", kGeneral, "function fwNumberToWordsCsy(var ANum: Integer): string;", 1,
            [](const Arguments& a) { return Variant(NumberToCzechWords(a[0].ToInt())); }},
        {"fwReplaceStrings", kGeneral, "function fwReplaceStrings(AString, ASearch, AReplace: string): string;", 3, ReplaceStrings},
        {"fwChangeCase", kGeneral, "function fwChangeCase(AString, AMethod: string): string;", 2, ChangeCase},
        {"fwGetOrgShortName", kGeneral, "function fwGetOrgShortName: string;"},
        {"fwGetOrgName", kGeneral, "function fwGetOrgName: string;"},
        {"fwGetCurrUserName", kGeneral, "function fwGetCurrUserName: string;"},
        {"fwGetActiveFilter", kGeneral, "function fwGetActiveFilter: string;"},
        {"acCeil", kMath, "function acCeil(const X: Double): Integer;", 1,
            [](const Arguments& a) { return Variant(payroll::HorniCelaCast(a[0].ToDouble())); }},
        {"acFloor", kMath, "function acFloor(const X: Double): Integer;", 1,
            [](const Arguments& a) { return Variant(payroll::DolniCelaCast(a[0].ToDouble())); }},
        {"acRoundTo", kMath, "function acRoundTo(const AValue: Double; const ADigit: integer): Double;", 2,
            [](const Arguments& a) { return Variant(payroll::ZaokrouhliNa(int8_t(a[1].ToInt()), a[0].ToDouble())); }},
        {"acMarginLeft", kPageSetup, "function acMarginLeft: Single;"},
        {"acMarginTop", kPageSetup, "function acMarginTop: Single;"},
        {"acPageHeight", kPageSetup, "function acPageHeight: Single;"},
        {"acRodneCislo", kShow, "function acRodneCislo(const sValue: String): String;", 1, BirthNumber},
        {"acKlOdpDan", kShow, "function acKlOdpDan(const sValue: Double): String;", 1, MonthsOfKey},
        {"acSpojDoRadku", kShow, "function acSpojDoRadku(const aRadek : String; const aValue: String) : String;", 2, JoinInLine},
    };
    return functions;
}

// Stops a script that doesn't end: from a thread of its own, since the script keeps the program's busy.
class LayoutScript::Watch {
public:
    explicit Watch(QJSEngine& engine)
        : thread_([this, &engine](const std::stop_token& stop) {
            constexpr std::chrono::seconds kPatience(2);
            std::unique_lock lock(mutex_);
            int last = 0;
            while (!stop.stop_requested()) {
                if (running_ != 0 && running_ == last) engine.setInterrupted(true);
                last = running_; // before the wait: it must have run all the time
                wake_.wait_for(lock, stop, kPatience, [] { return false; });
            }
        })
    {
    }
    void Begin() { Set(++calls_); }
    void End() { Set(0); }

private:
    void Set(int running)
    {
        const std::lock_guard lock(mutex_);
        running_ = running;
    }
    std::mutex mutex_;
    std::condition_variable_any wake_;
    int calls_ = 0, running_ = 0; // the number of the call that is running
    std::jthread thread_; // ends before the others go
};

LayoutScript::LayoutScript(const QStringList& sets, FieldReader readField, ProgramValues program)
    : readField_(std::move(readField))
    , program_(std::move(program))
{
    QJSEngine::setObjectOwnership(this, QJSEngine::CppOwnership);
    engine_.globalObject().setProperty("korvat", engine_.newQObject(this));
    QString names;
    for (const QString& set : sets) names += QStringLiteral("var %1=new Proxy({},{get:(t,n)=>korvat.field('%1',String(n))});").arg(set);
    for (size_t i = 0; i < ScriptFunctions().size(); ++i) {
        const ScriptFunction& function = ScriptFunctions()[i];
        names += QStringLiteral("function %1(...a){return korvat.call(%2,a)}").arg(function.name).arg(i);
        if (function.arguments == 0) names += QStringLiteral("%1.toString=%1;").arg(function.name); // works without brackets too
    }
    names += "Date.prototype.toString=function(){return korvat.text(this)};";
    engine_.evaluate(names);
    watch_ = std::make_unique<Watch>(engine_);
}

LayoutScript::~LayoutScript() = default;

Variant LayoutScript::Evaluate(const QString& script)
{
    QJSValue& compiled = compiled_[script];
    if (compiled.isUndefined()) compiled = engine_.evaluate("(function(){return (" + script + "\n)})");
    watch_->Begin();
    const QJSValue result = compiled.isError() ? compiled : compiled.call();
    watch_->End();
    if (engine_.isInterrupted()) {
        engine_.setInterrupted(false);
        throw Error(QStringLiteral("Skript neskončil: %1").arg(script));
    }
    if (result.isError()) throw Error(result.toString() + ": " + script);
    return FromScript(result);
}

QJSValue LayoutScript::ToScript(const Variant& value)
{
    if (value.IsNull()) return QJSValue(QJSValue::NullValue); // undefined would count as NaN
    if (value.GetType() == Variant::Type::Boolean) return value.ToBool();
    if (value.GetType() == Variant::Type::DateTime) {
        QJSValue& date = dates_[value.ToDateTime().days];
        if (date.isUndefined()) date = engine_.toScriptValue(value.ToDateTime().ToQDateTime());
        return date;
    }
    return value.IsNumber() ? QJSValue(value.ToDouble()) : QJSValue(value.ToText());
}

QString LayoutScript::text(const QJSValue& date) { return FromScript(date).ToText(); }

// Nothing may be thrown through the script.
template <typename Work> QJSValue LayoutScript::Answer(Work work)
{
    try {
        return ToScript(work());
    } catch (const Error& error) {
        engine_.throwError(error.Text());
        return {};
    }
}

QJSValue LayoutScript::field(const QString& set, const QString& name)
{
    return Answer([&] { return readField_(set, name); });
}

QJSValue LayoutScript::call(int function, const QJSValue& arguments)
{
    return Answer([&] {
        const ScriptFunction& called = ScriptFunctions().at(size_t(function));
        if (!called.call) {
            const auto known = program_.find(called.name);
            if (called.category == kPageSetup) return known != program_.end() ? known->second : Variant(0);
            return Variant(known != program_.end() ? known->second.ToText() : QString());
        }
        Arguments values;
        for (int i = 0; i < arguments.property("length").toInt(); ++i) values.push_back(FromScript(arguments.property(quint32(i))));
        if (int(values.size()) != called.arguments) throw Error(QString(called.signature));
        return called.call(values);
    });
}
