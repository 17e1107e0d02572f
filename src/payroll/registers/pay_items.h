// Lines of payslips chosen by months, wage codes and employees. Keys are joined by ",".
#pragma once
#include <QString>

struct PayItemChoice {
    QString periods, codes; // the latest period first
    QString employments; // empty: everybody's; "0": nobody's
    bool operator==(const PayItemChoice&) const = default;
};

QString PayItemsSQL(const PayItemChoice& choice);
QString PayItemCodesSQL(); // mdkodId, mdkodKod and KodNazev of all that may be chosen
QString EmploymentsWithItemsSQL(const PayItemChoice& choice); // whoever has any, as he was in the latest period

// What lines of these codes say: columns for the rest would stay empty.
struct PayItemValues {
    bool money = false, counts = false; // of employees
    bool profession = false, order = false, dates = false, days = false, hours = false;
    bool deductions = false, payee = false;
    bool operator==(const PayItemValues&) const = default;
};
PayItemValues ValuesOfCodes(const QString& codes);
