/*
 * Tests the yearly pension insurance records on two levels. The fixture tests calculate May 2026
 * in the database, let BuildPensionRecords store rows, and read them back as text through SQL or
 * as the written XML. The plain tests need no database: Course assembles months of one employment
 * by hand and prints what MakePensionRecord derives from them, and the last test hands single
 * spoilt lines to FindPensionFaults. Expected values are compact strings, so a change in how days,
 * bases or marks are counted shows up as a readable difference.
 */
#include "../exports/calculated_month.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/pension_records.h"
#include "filing_session.h"

struct PensionRecordsTest : FilingSession {
    const FilingType& type = LookupFilingType("RELDP");
    static QStringList Offered(PensionRecordKind kind)
    {
        // The query is wrapped as a derived table, which can't carry a sort of its own, so
        // section() cuts it at its last " ORDER BY " and the outer query sorts by kdaId. Were that
        // separator missing from the text, section() would return an empty string and the SQL
        // would break.
        return Rows("SELECT kdaId FROM (" + EmploymentsWithoutRecordSQL(kind, 202605).section(" ORDER BY ", 0, -2) + ") E ORDER BY kdaId");
    }
    static QString Lines(const char* condition)
    {
        // One text row per stored line, in the order in which the lines were inserted. The marks
        // of the first five months are read with ISNULL because a single NULL would turn the whole
        // concatenation into NULL; an unmarked month shows as '-'.
        return Rows(
            QStringLiteral("SELECT relTyp, relpKod1+relpKod2+relpKod3, relpDatumOd, relpDatumDo, relpDnyCinn, relpDobyVylouc, "
                           "relpDobyOdecet, relpVymerZaklad, ISNULL(relpM1,'-')+ISNULL(relpM2,'-')+ISNULL(relpM3,'-')+ISNULL(relpM4,"
                           "'-')+ISNULL(relpM5,'-') FROM relDP INNER JOIN relPrubehPoj ON relp_relId=relId WHERE %1 ORDER BY relpId")
                .arg(condition))
            .join('\n');
    }
};

TEST_F(PensionRecordsTest, TheYearOfWhoLeft)
{
    CalculateMonth();
    // 1059 leaves on 15 May 2026 and is the only one due a standard record; the remaining
    // employments are offered as extraordinary ones.
    EXPECT_EQ(Offered(PensionRecordKind::Standard), QStringList{"1059"});
    const QStringList others = Offered(PensionRecordKind::Extraordinary);
    EXPECT_EQ(others.size(), 56);
    EXPECT_EQ(
        Rows("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaPPVDruh_cisId=14007 AND kdaId IN (" + others.join(',') + ')'), QStringList("1057"))
        << "the pay of no month has insured the other four agreements";
    const std::vector<int> left = BuildPensionRecords(202605, {"1059"});
    // The days are those of the employment up to its end: 31+28+31+30+15 = 135.
    EXPECT_EQ(Lines("1=1"), "02|1++|01.01.2026|15.05.2026|135|0|0|146068|-----");
    // A stored record takes the employment off the offer, and a second build for it throws instead
    // of adding a duplicate.
    EXPECT_EQ(Offered(PensionRecordKind::Standard), QStringList());
    EXPECT_THROW(BuildPensionRecords(202605, {"1059"}), Error) << "a colleague was faster";
    BuildPensionRecords(202605, others);
    // Marked months don't count as days. 1006 has X in March, April and May, which leaves 31+28 =
    // 59; the other two keep the full 151 days from January to May.
    EXPECT_EQ(Lines("rel_kdaId IN (1006,1031,1049)"),
        "01|1++|01.01.2026|31.05.2026|59|39|0|12409|--XXX\n"
        "01|1++|01.01.2026|31.05.2026|151|24|0|129046|-----\n"
        "01|AD+|01.01.2026|31.05.2026|151|0|0|53200|-----");
    EXPECT_EQ(Rows("SELECT relId FROM relDP WHERE relCorrect=0"), QStringList());

    // A corrective one has the lines of the other, and names its day; it can be corrected, too.
    const int correction = CorrectPensionRecord(CorrectPensionRecord(left[0]));
    EXPECT_EQ(Rows("SELECT relTyp FROM relDP WHERE rel_kdaId=1059 ORDER BY relId"), (QStringList{"02", "52", "52"}));
    FilingRecords records(type, {correction});
    XmlText xml;
    type.write(xml, records, "ELDP09");
    const QString document = xml.Text();
    // Only the start of the attribute is compared, not the day in it.
    EXPECT_TRUE(document.contains("typ=\"52\" dre=\"")) << document.toStdString();
    EXPECT_TRUE(document.contains("<items coun=\"1\" sinc=\"146068\">")
        && document.contains("<t1 row=\"1\" cod=\"1++\" sre=\"N\" fro=\"2026-01-01\" to=\"2026-05-15\" din=\"135\" inc=\"146068\"/>"))
        << document.toStdString();
}

TEST_F(PensionRecordsTest, AYearWithExcludedPeriods)
{
    CalculateMonth();
    // The calculated pay of May 2026 is moved to May 2008, and the employment is made to begin
    // that month and to have no end, so that a record of 2008 can be built from real results.
    GetDB().Run("UPDATE vkdMzdList SET vkd_obdId=200805 WHERE vkd_kdaId=1059 AND vkd_obdId=202605");
    GetDB().Run("UPDATE kdaPracPom SET kdaDatVznikPoj='2008-05-01', kdaDatKonPV=NULL WHERE kdaId=1059");
    for (const char* days : {"'2008-05-02','2008-05-03'", "'2008-05-05','2008-05-06'", "'2008-05-08','2008-07-31'"})
        GetDB().Run(
            QStringLiteral("INSERT INTO kdcKdZmeny (kdc_tcId,kdc_cisId,kdc_kdoId,kdc_kdaId,kdcDatumOd,kdcDatumDo) SELECT 170, cisId, "
                           "kda_kdoId, kdaId, %1 FROM cisCisel, kdaPracPom WHERE cis_tcId=170 AND cisNumKod=10 AND kdaId=1059")
                .arg(days));
    BuildPensionRecords(200805, {"1059"});
    // The row has two places for three periods. The first keeps its own; the second and third are
    // joined from 5 May and labelled V2 for the two they hold. The third runs to 31 July, but the
    // record stops at 31 May.
    EXPECT_EQ(Rows("SELECT relvDruh1, relvDatumOd1, relvDatumDo1, relvDruh2, relvDatumOd2, relvDatumDo2 FROM relVynetiES"),
        QStringList{"V|02.05.2008|03.05.2008|V2|05.05.2008|31.05.2008"})
        << "two have room";
}

// The course of insurance alone

namespace {

constexpr int kYear = 2025;

// An employment since 2000 with no end, whose months are fully insured at a base of 1000 each. The
// base in the printed text therefore tells how many paid months went into a line. Tests change
// single members and print again.
struct Course {
    payroll::PensionEmployment employment;
    explicit Course(int year = kYear, int last = 12)
    {
        employment.insuredFrom = QDate(2000, 1, 1);
        for (int month = 1; month <= last; ++month) {
            const int days = QDate(year, month, 1).daysInMonth();
            employment.months.push_back({.obdId = year * 100 + month, .base = 1000, .days = days, .insured = days, .activity = "1"});
        }
    }
    // Months are numbered from 1, so March is index 2. The month must exist: a Course built with
    // last = 4 has no Month(5).
    payroll::PensionMonth& Month(int month) { return employment.months[size_t(month - 1)]; }
    // "1++ 01.01-31.12 365/0/0 12000", with the numbers of marked months behind it
    QString Text() const
    {
        // The year comes from the first month, so at least one month must be left.
        // MakePensionRecord always gets the whole calendar year and narrows it itself by the end
        // of the employment or by firstMonth.
        const int year = employment.months.front().obdId / 100;
        const payroll::PensionRecord record = payroll::MakePensionRecord(employment, QDate(year, 1, 1), QDate(year, 12, 31));
        // The record type leads the text. A record without type and lines prints as an empty
        // string, which is how "no record" is tested.
        QStringList lines{record.type};
        for (const payroll::PensionLine& line : record.lines) {
            QString text = QStringLiteral("%1%2%3%4 %5-%6 %7/%8/%9")
                               .arg(line.activity, line.kind, line.group, line.isDoubtful ? "?" : "", line.from.toString("dd.MM"),
                                   line.to.toString("dd.MM"), QString::number(line.days), QString::number(line.excluded),
                                   QString::number(line.deducted));
            text += ' ' + QString::number(line.base);
            // Marks are counted from 0 but printed as month numbers, so marks[2] becomes X3.
            for (size_t month = 0; month < line.marks.size(); ++month)
                if (line.marks[month]) text += QStringLiteral(" X%1").arg(month + 1);
            lines.append(text);
        }
        for (const payroll::ExcludedPeriod& period : record.excluded)
            lines.append(period.kind + ' ' + period.from.toString("dd.MM") + '-' + period.to.toString("dd.MM"));
        return lines.join(" | ");
    }
};

TEST(PensionCourseTest, MonthsBecomeLines)
{
    EXPECT_EQ(Course().Text(), "01 | 1++ 01.01-31.12 365/0/0 12000");

    // Reaching the age splits the year in two lines: 181 days up to 30 June, then kind D with 184
    // days less the 10 compensated ones, which are both excluded and deducted. The whole base of
    // 12000 goes to the second line.
    Course age; // reached in the middle of the year
    age.employment.pensionAge = QDate(kYear, 7, 1);
    age.Month(9).compensated = 10;
    EXPECT_EQ(age.Text(), "01 | 1++ 01.01-30.06 181/0/0 0 | 1D+ 01.07-31.12 174/10/10 12000");

    // Both months are replaced as a whole, which also clears their base and the compensated days
    // of September. March is taken off the first line, 181-31 = 150; September off the second,
    // 184-30 = 154, where its 30 days also count as deducted.
    for (const int month : {3, 9}) age.Month(month) = {.obdId = kYear * 100 + month, .days = 31, .unpaid = 31, .activity = "1"};
    age.Month(9).days = 30;
    EXPECT_EQ(age.Text(), "01 | 1++ 01.01-30.06 150/0/0 0 X3 | 1D+ 01.07-31.12 154/0/30 10000 X9");

    // Pay accounted in January for an employment that ended the November before: kind P keeps the
    // base but has no days and no interval, and the null dates print as nothing around the dash.
    Course paidLater; // it ended before the year
    paidLater.employment.endsOn = QDate(kYear - 1, 11, 30);
    paidLater.employment.months.resize(1);
    EXPECT_EQ(paidLater.Text(), "02 | 1P+ - 0/0/0 1000");

    Course unpaid;
    unpaid.Month(3) = {.obdId = kYear * 100 + 3, .days = 31, .unpaid = 31, .activity = "1"};
    EXPECT_EQ(unpaid.Text(), "01 | 1++ 01.01-31.12 334/0/0 11000 X3");

    Course parental;
    for (payroll::PensionMonth& month : parental.employment.months)
        month = {.obdId = month.obdId, .days = month.days, .parental = month.days, .activity = "1"};
    EXPECT_EQ(parental.Text(), "01 | 1++ 01.01-31.12 0/0/0 0 X1 X2 X3 X4 X5 X6 X7 X8 X9 X10 X11 X12");

    // Days 1 to 19 March, before the birth, are the 19 excluded ones; from the birth on they
    // aren't excluded. March still counts as insured, 31+28+31 = 90, while April, wholly after the
    // birth, is marked instead. The interval reaches 31 December because the employment has no
    // end, though no month after April is there.
    Course mother(kYear, 4); // born on 20 March
    mother.employment.children = {{QDate(kYear, 3, 20), QDate(kYear, 3, 1), QDate(kYear, 9, 1)}};
    for (const int month : {3, 4}) {
        mother.Month(month).base = 0;
        mother.Month(month).compensated = mother.Month(month).paidMaternity = mother.Month(month).days;
    }
    EXPECT_EQ(mother.Text(), "01 | 1++ 01.01-31.12 90/19/0 2000 X4");

    // The 16 days of benefit, 10 to 25 May, are split at the end of the employment: 6 are excluded
    // within the line that ends on 15 May, and the other 10 make an N line of their own.
    Course sick(kYear, 5); // over the end of the employment
    sick.employment.endsOn = QDate(kYear, 5, 15);
    sick.Month(5).insured = 15;
    sick.Month(5).compensated = 16;
    sick.Month(5).benefits = {{1, 6000, QDate(kYear, 5, 10), QDate(kYear, 5, 25), 16, 0}};
    EXPECT_EQ(sick.Text(), "02 | 1++ 01.01-15.05 135/6/0 5000 | 1N+ 16.05-25.05 10/10/0 0");
    // A null date isn't the same as leaving the member alone: the whole course now counts as past
    // the age. The 6 excluded days are deducted as well, 135-6 = 129, and the N line stays as it
    // was.
    sick.employment.pensionAge = QDate();
    EXPECT_EQ(sick.Text(), "02 | 1D+ 01.01-15.05 129/6/6 5000 | 1N+ 16.05-25.05 10/10/0 0");

    Course second; // the office has the first half of the year
    second.employment.firstMonth = kYear * 100 + 7;
    EXPECT_EQ(second.Text(), "01 | 1++ 01.07-31.12 184/0/0 6000");
    // The age was reached in April, before the first month that is still to be told, so there is
    // one D line from 1 July and none for April to June.
    second.employment.pensionAge = QDate(kYear, 4, 1);
    EXPECT_EQ(second.Text(), "01 | 1D+ 01.07-31.12 184/0/0 6000") << "no day is told twice";

    // In 2008 the excluded days stay out of the line's numbers and are listed as a period behind
    // it. December alone has kind 4, yet the single line of the year reads 8.
    Course before(2008, 12);
    before.employment.endsOn = QDate(2008, 12, 31);
    before.employment.excluded = {{"V", QDate(2008, 2, 1), QDate(2008, 2, 10)}};
    before.Month(12).kind = 4;
    EXPECT_EQ(before.Text(), "02 | 8++ 01.01-31.12 366/0/0 12000 | V 01.02-10.02");
    before.employment.oldAgePension = QDate();
    EXPECT_EQ(before.Text(), "") << "pensioners had none";
}

// A year with one line; each spoilt value gives one finding.
TEST(PensionCourseTest, EachFaultIsFound)
{
    using Line = StoredPensionLine;
    // Builds a filled header and one faultless line for the year, lets the caller spoil the line,
    // and joins the findings with '|'. Columns missing from the header are answered with an empty
    // Variant, as an empty field would be.
    const auto find = [](int year, const std::function<void(Line&)>& spoil, const char* kind = "+") {
        const std::map<QString, Variant> header{{"relDatNar", "x"}, {"relRodJmeno", "x"}, {"relRodMisto", "x"}, {"relAdrMisto", "x"},
            {"relAdrCislo", "1"}, {"relAdrStat", "CZ"}, {"relAdrPSC", "59999"}, {"relTyp", "01"}, {"relZaRok", year}};
        Line line{"1", kind, "+", false, QDate(year, 1, 1), QDate(year, 12, 31), QDate(year, 1, 1).daysInYear(), 0, 0, 1000};
        spoil(line);
        QStringList texts;
        for (const PensionFinding& found : FindPensionFaults(
                 [&](const char* column) {
                     const auto value = header.find(column);
                     return value == header.end() ? Variant() : value->second;
                 },
                 {line}, {}))
            texts.append(found.text);
        return texts.join('|');
    };
    EXPECT_EQ(find(kYear, [](Line&) {}), "");
    EXPECT_EQ(find(kYear, [](Line& line) { line.days = 366; }), "Počet započtených dnů je vyšší než počet dnů v intervalu");
    // A marked month must be taken off the days: with March marked, 365-31 = 334 is right and 365
    // isn't.
    EXPECT_EQ(find(kYear, [](Line& line) { line.marks[2] = "X"; }), "Chybný počet započtených dnů");
    EXPECT_EQ(find(kYear, [](Line& line) { line.marks[2] = "X", line.days = 334; }), "");
    EXPECT_EQ(find(kYear, [](Line& line) { line.marks[2] = "A"; }), "Odečtený měsíc má jiný znak než písmeno X");
    // Days and base are zeroed so that only the mark of March, beyond the end on 28 February, is
    // reported.
    EXPECT_EQ(find(kYear, [](Line& line) { line.to = QDate(kYear, 2, 28), line.days = 0, line.base = 0, line.marks[2] = "X"; }),
        "Odečtený měsíc mimo časový interval");
    // The thirteenth mark belongs to no single month. With it, a line without days and base
    // passes, even if it begins on 5 January.
    EXPECT_EQ(find(kYear, [](Line& line) { line.marks[12] = "X", line.days = 0, line.base = 0; }), "");
    EXPECT_EQ(find(kYear, [](Line& line) { line.marks[12] = "X", line.from = QDate(kYear, 1, 5), line.days = 0, line.base = 0; }), "");
    EXPECT_EQ(find(kYear, [](Line& line) { line.from = {}; }), "Neúplně vyplněný časový interval (průběh činnosti)");
    EXPECT_EQ(find(kYear, [](Line& line) { std::swap(line.from, line.to); }), "Chybně vyplněný časový interval (průběh činnosti)");
    EXPECT_EQ(find(kYear, [](Line& line) { line.excluded = 365; }), "Uveden vyměřovací základ");
    // Deducted days belong to kind D only; there, as the next case shows, they may not be fewer
    // than the excluded ones.
    EXPECT_EQ(find(kYear, [](Line& line) { line.deducted = 5; }), "Chyba ve dnech odečtených po důchodovém věku");
    EXPECT_EQ(find(
                  kYear, [](Line& line) { line.excluded = 5; }, "D"),
        "Dny odečtu po důchodovém věku jsou nižší než vyloučené dny");
    EXPECT_EQ(find(
                  kYear, [](Line&) {}, "N"),
        "nepovolený kod 2 - N")
        << "sickness isn't told any more";
    EXPECT_EQ(find(
                  2013, [](Line&) {}, "N"),
        "");
    EXPECT_EQ(find(kYear, [](Line& line) { line.group = "+ ?"; }), "Počet dnů neodpovídá intervalu (kód 3 s otazníkem)");
    // A P line must leave interval and days empty, as the course paid later does, so this full
    // line gives two findings.
    EXPECT_EQ(find(
                  kYear, [](Line&) {}, "P"),
        "Chybně vyplněný časový údaj - zúčtování příjmů (průběh činnosti)|Vyplněny povinně prázdné údaje");
    // The two blanks at the end are part of the message.
    EXPECT_EQ(find(2010, [](Line& line) { line.activity = "S"; }), "nepovolená kombinace kodu 1 a kodu 3  ");
}

}
