// Scripts in layouts: whatever stands in a text's brackets and is no plain field, and conditions of bands. Expressions of JavaScript that
// see each set as an object with its fields, and the functions below. They know neither files nor network.
#pragma once
#include "base/variant.h"
#include <QHash>
#include <QJSEngine>
#include <functional>
#include <map>
#include <memory>

// What functions answer that only the program knows, by their names. Without it they answer nothing, and margins 0.
using ProgramValues = std::map<QString, Variant>;

struct ScriptFunction {
    const char *name, *category, *signature;
    int arguments = 0;
    Variant (*call)(const std::vector<Variant>& arguments) = nullptr; // without one the program is asked
};
const std::vector<ScriptFunction>& ScriptFunctions();

class LayoutScript : public QObject {
    Q_OBJECT
public:
    using FieldReader = std::function<Variant(const QString& set, const QString& field)>; // throws Error
    LayoutScript(const QStringList& sets, FieldReader readField, ProgramValues program);
    ~LayoutScript() override;

    Variant Evaluate(const QString& script); // throws Error, also for one that doesn't end

    // For scripts
    Q_INVOKABLE QJSValue field(const QString& set, const QString& name);
    Q_INVOKABLE QJSValue call(int function, const QJSValue& arguments);
    Q_INVOKABLE QString text(const QJSValue& date);

private:
    class Watch;
    template <typename Work> QJSValue Answer(Work work);
    QJSValue ToScript(const Variant& value);
    FieldReader readField_;
    ProgramValues program_;
    QJSEngine engine_;
    QHash<QString, QJSValue> compiled_;
    QHash<double, QJSValue> dates_; // one object for each, since scripts compare objects by identity
    std::unique_ptr<Watch> watch_;
};
