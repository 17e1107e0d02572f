// Days on which somebody worked while a sickness benefit ran: ranges in SSZPracePriND, which a month shows as single days.
#pragma once
#include <QDate>
#include <array>
#include <vector>

struct SicknessWork { // whose days
    QChar type = u'P'; // P: work during the sickness, O: days of care
    int kdaId = 0, document = 0; // mdnCisDok
    QDate from = {}, to = {}; // the document's first and last day
    int obdId = 0; // the month in hand; 0: all of them
};

struct DayRange {
    QDate from, to;
};
using MonthDays = std::array<bool, 32>; // by day of the month

std::vector<DayRange> ReadDayRanges(const SicknessWork& work); // of the document, by their first day. Without an end it is one day
QString RangesSQL(const SicknessWork& work); // those that touch the month, as rows to edit
QString DayRangesText(const std::vector<DayRange>& ranges); // "3.-5.4.;28.4.-2.5."
QString GetDnyText(const SicknessWork& work); // of the ranges that touch the month; "Ne" without any, "Error!!!" when they can't be read

DayRange ClipToMonth(DayRange range, int obdId); // ends before it begins: nothing of it lies there
MonthDays ReadWorkedDays(const SicknessWork& work);
// Replaces the month's days; those of other months stay. Throws, and then nothing is changed.
void SaveWorkedDays(const SicknessWork& work, const MonthDays& days);
