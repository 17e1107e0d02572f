/*
 * Does arithmetic on YYYYMM numbers by splitting them with / and % 100, and converts them to dates
 * and text.
 */
#include "payroll/registers/periods.h"
#include "payroll/calc/formulas.h"

int IncObdobi(int obdId, int months) { return payroll::ShiftPeriod(obdId, months); }

int ShiftObdobi(int obdId, int step)
{
    const int year = obdId / 100, month = obdId % 100 + step;
    // Only one year is crossed, however long the step: 202402 with -5 gives month -3 and so
    // 202312; 202411 with 3 gives 14 and so 202501.
    if (month <= 0) return (year - 1) * 100 + 12;
    if (month > 12) return (year + 1) * 100 + 1;
    return year * 100 + month;
}

QDate FirstDayOf(int obdId) { return QDate(obdId / 100, obdId % 100, 1); }

QDate LastDayOf(int obdId) { return FirstDayOf(obdId).addMonths(1).addDays(-1); }

int DateToObdobi(const Variant& date, int fallback)
{
    const QDate day = date.ToDate();
    return day.isValid() ? day.year() * 100 + day.month() : fallback;
}

QString FormatObdobi(int obdId, bool yearFirst, QChar separator)
{
    const QString year = QString::number(obdId / 100), month = QString::number(obdId % 100);
    return yearFirst ? year + separator + month : month + separator + year;
}
