// How numbers, dates and times read and are written. The language setting decides, never the machine's locale.
#pragma once
#include "base/variant.h"
#include <array>
#include <vector>

// Which year a day means that is given without one: the clock's; as typed, that of the month on which the user works, or the next one's
// where it would lie more than eight months before that month ("1.1" in December); among days that are past, also last year's ("28.12" in
// January).
enum class MissingYear { OfClock, Typed, TypedPast };

struct Formats {
    int language = 1029; // 1029 Czech, 1033 English
    QString decimal, group, dateSeparator, timeSeparator, currency;
    QString shortDate, longDate, shortTime, longTime;
    QString am, pm;
    std::array<QString, 12> months, shortMonths;
    std::array<QString, 12> monthsOfDay; // as they stand behind a day's number: "1. ledna"
    std::array<QString, 7> days, shortDays; // from Monday

    static Formats ForLanguage(int language); // an unknown one gets the English forms
    static const Formats& Current();
    static void SetCurrent(Formats formats);

    // Patterns of # and 0, with "," for grouping, quoted texts, and ";" between the forms for positive, negative and zero.
    // Halves round away from zero. Without a pattern: all digits, no grouping.
    QString FormatNumber(double value, const QString& pattern = {}) const;
    // Decimal comma or point, with or without grouping by the language's separator or any blank.
    bool ReadNumber(const QString& text, double& out, int* decimals = nullptr) const; // decimals: as they stand there, with zeros

    // Patterns of d m y h n s z, "ddddd" short date, "dddddd" long date, "t" and "tt" times, "ampm", "am/pm", "a/p",
    // "/" and ":" for the separators, quoted texts. "m" behind "h" means minutes. Without a pattern: the short date, and the
    // time unless it is midnight.
    QString FormatDateTime(DateTime value, const QString& pattern = {}) const;
    // Without a pattern: the short date in the language's order, an ISO date, a time, or a date and a time.
    bool ReadDateTime(
        const QString& text, DateTime& out, const QString& pattern = {}, MissingYear missingYear = MissingYear::OfClock) const;
};

void SetMonthOfWork(QDate month); // none: typed days mean the clock's year, too
int FullYear(int year); // of two digits: from 1950 to 2049; others stay

// For texts of the program itself: Czech, or English in every other language.
QString InLanguage(const char* czech, const char* english);

// %s %d %u %x %f %n %m %g with %0:s for the argument's place, %-10s, %10.2f and %%. Numbers follow the current formats.
// Throws Error for a missing argument or one of the wrong kind.
QString FormatText(const QString& pattern, const std::vector<Variant>& arguments);
