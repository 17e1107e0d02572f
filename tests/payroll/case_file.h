// A payroll case: a small text that says who works on what terms in which month, and what must come out. See docs/payroll-cases.md.
#pragma once
#include "data/database.h"
#include <QMap>

namespace cases {

// A file without cases: "file:line: text".
class CaseError : public Error {
    using Error::Error;
};

struct CaseRow {
    QString table;
    int line = 0;
    QMap<QString, QString> values; // column -> SQL literal
    QString key{}; // its column: the row is there already, and is changed
};

struct Expectation {
    int line = 0;
    int person = 0; // 0: the whole company
    int employment = 0; // 0: all of the person's
    QString what;
    QString value;
};

struct Case {
    QString name;
    QString file;
    int line = 0;
    QString fault; // what the author has to correct before it can run
    int obdId = 0;
    int installationType = 0;
    int persons = 0;
    std::vector<CaseRow> rows; // in the order in which they are inserted
    std::vector<Expectation> expected;
    std::vector<Case> later{}; // months that follow the closing of this one
};

// The columns that cases may name, with the tables that have them.
class Columns {
public:
    explicit Columns(Database& database);
    struct Column {
        QString table, name;
        FieldType type;
    };
    const Column* Find(const QString& name) const; // letter case ignored; nullptr when there is none
    static QString Literal(const Column& column, const QString& text, int year); // throws Error when the text can't be read

private:
    QMap<QString, Column> columns_;
};

std::vector<Case> ReadCases(const QString& file, const Columns& columns); // throws CaseError
QDate ReadDate(const QString& text, int year); // 2025-03-15, 15.3.2025 or 15.3.; invalid when it is none
bool ReadNumber(QString text, double& number); // with a decimal comma or point

} // namespace cases
