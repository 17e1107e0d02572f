#include "base/error.h"
#include "base/formats.h"
#include <gtest/gtest.h>

namespace {

const QChar nbsp(0xA0);
std::string Std(const QString& text) { return QString(text).replace(nbsp, '_').toStdString(); }
DateTime At(int y, int m, int d, int h = 0, int n = 0, int s = 0, int z = 0) { return DateTime(QDate(y, m, d), QTime(h, n, s, z)); }

}

TEST(Formats, NumbersByPattern)
{
    struct Case {
        double value;
        const char* pattern;
        const char* text;
    };
    const Case cases[] = {{1234567.5, ",0.00", "1_234_567,50"}, {1234.5, ",0.##", "1_234,5"}, {1234, ",0.##", "1_234"}, {0, ",0.##", "0"},
        {0, "#", ""}, {0.5, "#.00", ",50"}, {999.995, ",0.00", "1_000,00"}, {1.005, "0.00", "1,01"}, {-1.005, "0.00", "-1,01"},
        {-0.004, "0.00", "0,00"}, {-1500, ",0.00;-,0.00", "-1_500,00"}, {-5, "0;(0);nic", "(5)"}, {0, "0;(0);nic", "nic"},
        {7, "000", "007"}, {12, "0 'Kč; 0'", "12 Kč; 0"}, {123456, "00-00", "1234-56"}, {0.1 + 0.2, "", "0,3"}, {-12.25, "", "-12,25"},
        {1e20, "", "1e+20"}, {0.00001, "", "0,00001"}};
    for (const Case& c : cases) EXPECT_EQ(Std(Formats::Current().FormatNumber(c.value, c.pattern)), c.text) << c.value << " " << c.pattern;
}

TEST(Formats, ReadsNumbers)
{
    struct Case {
        int language;
        QString text;
        double value; // -1: no number
    };
    const Case cases[] = {{1029, "1 234,5", 1234.5}, {1029, QString("1") + nbsp + "234,50", 1234.5}, {1029, "1.5", 1.5},
        {1029, "1.234,5", 1234.5}, {1029, "1,234", 1.234}, {1033, "1,234", 1234}, {1033, "1,234.5", 1234.5}, {1033, "1,5", 1.5},
        {1029, "1.234.567", 1234567}, {1029, "12.5.2026", -1}, {1029, "1,5,3", -1}, {1029, "1.2,5", -1}, {1029, "", -1}, {1029, "12a", -1},
        {1029, "nan", -1}, {1029, "1e", -1}, {1029, "-", -1}};
    for (const Case& c : cases) {
        double value = -1;
        Formats::ForLanguage(c.language).ReadNumber(c.text, value);
        EXPECT_EQ(value, c.value) << c.text.toStdString();
    }
}

TEST(Formats, DatesByPatternBothWays)
{
    const DateTime moment = At(2024, 5, 1, 15, 4, 9, 7);
    struct Case {
        const char* pattern;
        const char* text;
        DateTime back;
    };
    const Case cases[] = {{"yyyy-mm-dd hh:nn:ss.zzz", "2024-05-01 15:04:09.007", moment},
        {"", "01.05.2024 15:04:09", At(2024, 5, 1, 15, 4, 9)}, {"ddddd", "01.05.2024", At(2024, 5, 1)},
        {"d. mmmm yyyy", "1. května 2024", At(2024, 5, 1)}, {"mmmm yyyy", "květen 2024", At(2024, 5, 1)},
        {"dddd d.m.yy", "středa 1.5.24", At(2024, 5, 1)}, {"hh:mm ampm", "03:04 odp.", At(1899, 12, 30, 15, 4)},
        {"h'h' m'min'", "15h 4min", At(1899, 12, 30, 15, 4)}, {"yyyymmddhhnnss", "20240501150409", At(2024, 5, 1, 15, 4, 9)},
        {"mm/dd/yyyy tt", "05.01.2024 15:04:09", At(2024, 5, 1, 15, 4, 9)}};
    for (const Case& c : cases) {
        EXPECT_EQ(Formats::Current().FormatDateTime(moment, c.pattern).toStdString(), c.text) << c.pattern;
        DateTime read;
        EXPECT_TRUE(Formats::Current().ReadDateTime(c.text, read, c.pattern)) << c.pattern;
        EXPECT_EQ(read.days, c.back.days) << c.pattern;
    }
}

TEST(Formats, ReadsDatesAsPeopleWriteThem)
{
    struct Case {
        int language;
        const char* text;
        DateTime value;
    };
    const DateTime none;
    const Case cases[] = {{1029, "1. 5. 2024", At(2024, 5, 1)}, {1029, "1.5.24 8:05", At(2024, 5, 1, 8, 5)},
        {1029, "2024-05-01 08:05:00.0000000", At(2024, 5, 1, 8, 5)}, {1033, "5/1/2024 8:05 pm", At(2024, 5, 1, 20, 5)},
        {1029, "20240501", At(2024, 5, 1)}, {1029, "1.5.", At(QDate::currentDate().year(), 5, 1)}, {1029, "30.2.2024", none},
        {1029, "1.13.2024", none}, {1029, "1.5.2024 25:00", none}, {1029, "dnes", none}, {1029, "", none}};
    for (const Case& c : cases) {
        DateTime value;
        Formats::ForLanguage(c.language).ReadDateTime(c.text, value);
        EXPECT_EQ(value.days, c.value.days) << c.text;
    }
}

TEST(Formats, TextsWithArguments)
{
    EXPECT_EQ(Std(FormatText("%s má %d let, %1:d%% a %0:s", {"Řehoř", 42})), "Řehoř má 42 let, 42% a Řehoř");
    EXPECT_EQ(
        Std(FormatText("[%-5s|%5d|%.3d|%8.1f|%n|%x]", {"ab", -7, 7, 1234.56, 1234.5, 255})), "[ab   |   -7|007|  1234,6|1_234,50|FF]");
    EXPECT_THROW(FormatText("%s %s", {"a"}), Error);
    EXPECT_THROW(FormatText("%d", {"a"}), Error);
    EXPECT_THROW(FormatText("100%", {1}), Error);
}

TEST(Variant, DatesLoseNothing)
{
    for (QDate date : {QDate(1753, 1, 1), QDate(1899, 12, 29), QDate(1899, 12, 30), QDate(2024, 2, 29), QDate(9999, 12, 31)})
        for (QTime time : {QTime(0, 0), QTime(0, 0, 0, 1), QTime(12, 30, 15, 997), QTime(23, 59, 59, 999)}) {
            DateTime value(date, time);
            EXPECT_EQ(value.Date(), date);
            EXPECT_EQ(value.Time(), time);
        }
    EXPECT_EQ(DateTime(QDate(1900, 1, 1)).days, 2);
}

TEST(Variant, Converts)
{
    EXPECT_FALSE(Variant("").IsNull());
    EXPECT_TRUE(Variant("").IsEmpty());
    EXPECT_TRUE(Variant(QDate()).IsNull());
    EXPECT_EQ(Variant("1 234,5").ToDouble(), 1234.5);
    EXPECT_EQ(Variant("1,5").ToInt(-1), -1);
    EXPECT_EQ(Variant("9007199254740993").ToInt(), 9007199254740993);
    EXPECT_EQ(Variant(1e300).ToInt(-1), -1);
    EXPECT_EQ(Variant(2.5).ToInt(), 2);
    EXPECT_EQ(Variant("1.5.2024").ToDate(), QDate(2024, 5, 1));
    EXPECT_FALSE(Variant().ToDate().isValid());
    EXPECT_EQ(Variant(0.1).ToText(), "0,1");
    EXPECT_FALSE(Variant("False").ToBool(true));
    EXPECT_TRUE(Variant("").ToBool(true));
    auto object = std::make_unique<QObject>();
    Variant reference(object.get());
    EXPECT_EQ(reference.ToObject(), object.get());
    object.reset();
    EXPECT_EQ(reference.ToObject(), nullptr);
}

TEST(Variant, Compares)
{
    // Each row ascends; values that compare equal stand in pairs below.
    const std::vector<Variant> ascending[] = {{Variant(), "", "a", "á", "b", "č", "d"},
        {Variant(), -1, 0.5, "1", 9007199254740992, 9007199254740993}, {At(2023, 1, 1), "1.2.2023", QDate(2023, 2, 2)},
        {QByteArray("a"), QByteArray("b")}};
    for (const auto& row : ascending)
        for (size_t i = 0; i < row.size(); ++i)
            for (size_t j = 0; j < row.size(); ++j)
                EXPECT_EQ(Variant::Compare(row[i], row[j]), (i > j) - (i < j))
                    << row[i].ToText().toStdString() << " " << row[j].ToText().toStdString();
    EXPECT_EQ(Variant(1), Variant("1"));
    EXPECT_EQ(Variant(1), Variant(1.0));
    EXPECT_EQ(Variant(true), Variant(1));
    EXPECT_EQ(Variant("Novák"), Variant("NOVÁK"));
    EXPECT_FALSE(Variant("Novák").IsSame("NOVÁK"));
    EXPECT_FALSE(Variant() == Variant(""));
}
