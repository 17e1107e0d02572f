// Runs payroll cases on a real database and compares what comes out.
#pragma once
#include "case_file.h"
#include <QTemporaryDir>

namespace cases {

// One database for all cases. Each runs inside a transaction that is rolled back.
class Runner {
public:
    Runner();
    const Columns& KnownColumns() const { return *columns_; }
    Database& Db() { return *database_; }
    // What is wrong, line by line; empty when all came out.
    QStringList Run(const Case& payrollCase);

private:
    QStringList RunMonth(const Case& month);
    QStringList Close(const Case& next); // the month before it

    QTemporaryDir folder_;
    std::unique_ptr<Database> database_;
    std::unique_ptr<Columns> columns_;
};

} // namespace cases
