// What the columns of a standing monthly rate mean: each wage code uses some of them, under captions of its own.
#pragma once
#include "data/data_set.h"

class RateType {
public:
    explicit RateType(const QString& stored); // mdkodKl_kdmTyp: five digits; anything else uses no column
    // Fields go by their names in the table, or in EmploymentRatesSQL.
    bool Uses(const QString& field) const; // true for fields that every rate has
    QString CaptionOf(const QString& field) const; // of the per cent, the two amounts and the parameter; else empty

private:
    QString digits_;
};

// Wage codes that can be a standing rate; NazevKod is what users choose by.
QString RateCodesSQL(bool onlyValid = false);
// The rates of employments, with Platnost and Plati in that period. Add a condition on kdm_kdaId.
QString EmploymentRatesSQL(int obdId);
