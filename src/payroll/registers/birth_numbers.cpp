#include "payroll/registers/birth_numbers.h"

namespace {

constexpr int kFirstWithTenDigits = 1954;
constexpr int kLastWithOldCheckDigit = 1985; // a remainder of ten stood as 0
constexpr int kFirstWithSeries = 2004; // twenty more in the month once a day's numbers have run out
constexpr int kFemale = 50, kSeries = 20, kMonths = 12;
constexpr int kShortLength = 9, kLength = 10;

int NumberAt(const QString& text, int place) { return text.mid(place, 2).toInt(); }

bool HasValidCheckDigit(const QString& text, int year)
{
    if (text.toLongLong() % 11 == 0) return true;
    return year <= kLastWithOldCheckDigit && text.left(kShortLength).toLongLong() % 11 == 10 && text.back() == '0';
}

}

bool RodneCisloToDate(const QString& text, QDate& date)
{
    int year = 2000 + NumberAt(text, 0);
    if (text.size() == kShortLength || year > QDate::currentDate().year()) year -= 100;
    int month = NumberAt(text, 2);
    if (month > kFemale) month -= kFemale;
    if (month > kSeries && month <= kSeries + kMonths && year >= kFirstWithSeries) month -= kSeries;
    date = QDate(year, month, NumberAt(text, 4));
    return date.isValid();
}

bool CheckRodneCislo(const QString& text, QString& error)
{
    error.clear();
    if (text.isEmpty()) return true;
    const auto refuse = [&](const char* why) {
        error = QStringLiteral("Chybné rodné číslo (%1)").arg(QString::fromUtf8(why));
        return false;
    };
    if (!std::all_of(text.begin(), text.end(), [](QChar c) { return c >= '0' && c <= '9'; })) return refuse("nepovolený znak");
    if (text.size() < kShortLength) return refuse("délka");
    QDate born;
    if (!RodneCisloToDate(text, born)) return refuse("datum");
    if (born.year() < kFirstWithTenDigits) return text.size() == kShortLength || refuse("délka 9");
    if (text.size() != kLength) return refuse("délka 10");
    return HasValidCheckDigit(text, born.year()) || refuse("mod 11");
}

bool IsFemaleRodneCislo(const QString& text) { return NumberAt(text, 2) > kFemale; }

QString FormatRodneCislo(const QString& digits) { return digits.size() > 6 ? digits.left(6) + '/' + digits.mid(6) : digits; }

QString RodneCisloDigits(const QString& shown) { return QString(shown).remove('/').trimmed(); }
