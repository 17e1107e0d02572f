// What an employer writes into an insurer's PDF forms after an employee's injury: values by the names of the form's fields.
#pragma once
#include "base/variant.h"
#include <QJsonObject>

struct InsurerForm {
    const char *code, *title;
    const char* templateFile;
    QString (*outputName)(int employmentNumber, const QString& document);
    bool ofDocument; // it is about one injury
};
const InsurerForm* FindInsurerForm(const QString& code); // nullptr: none
QString InsurerFormsSQL(); // Kod, Nazev
QString InjuryDocumentsSQL(int kdaId); // vpnCisDokl, Doklad; the newest first

// The quarter before that of a period YYYYMM; no dates when it is none.
struct TPreviousQuartalDates {
    QDate from, to;
    explicit TPreviousQuartalDates(int period);
};

QJsonObject InsurerFormValues(const InsurerForm& form, int kdaId, const Variant& document); // throws
