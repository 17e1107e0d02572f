// What the columns of a standing monthly rate mean: each wage code uses some of them, under captions of its own.
#pragma once
#include "data/data_set.h"

class RateType {
public:
    explicit RateType(const QString& stored); // mdkodKl_kdmTyp: five digits; anything else uses no column
    bool Uses(const QString& field) const; // true for fields that every rate has
    QString CaptionOf(const QString& field) const; // of xProcento, xSazbaHod, xSazbaMes and xParametr; else empty

private:
    QString digits_;
};

// Wage codes that can be a standing rate; NazevKod is what users choose by.
QString RateCodesSQL();
// The rates of employments, with Platnost and Plati in that period. Add a condition on kdm_kdaId.
QString EmploymentRatesSQL(int obdId);
