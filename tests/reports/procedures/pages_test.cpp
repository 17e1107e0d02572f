// What stands on the pages themselves, beyond the rows that a report hands over.
#include "../manager/report_test.h"
#include <algorithm>
#include <set>

namespace {

// Each item ends with a line break, so a search for a name plus "\n" finds it only at the end of
// an item. Hard spaces become plain ones, and the tests can write their texts with the usual
// space.
QStringList TextsOf(const Report& report) // one for each page
{
    QStringList texts;
    const ReportPages pages = report.Pages();
    for (const ReportPage& page : pages.pages) {
        QString& text = texts.emplace_back();
        for (const PageItem& item : page.items) text += item.text + '\n';
    }
    return texts.replaceInStrings(QString(QChar(0xA0)), " ");
}

}

TEST_F(ReportTest, APageBeginsWithEachCentreElseWithEachPerson)
{
    // Only centres where somebody is employed; the others can't be expected on any page.
    const QStringList centres = Rows("SELECT hsNazev FROM cisStred WHERE hsId IN (SELECT kdaHs_hsId FROM kdaPracPom)");
    const QStringList people = Rows("SELECT kdoInternalName FROM kdOsoba");
    // Values of P70, the order of the report. Those by centre are tested with the names of
    // centres, the one by number with those of people.
    constexpr int kByNumber = 1, kByCentre = 3, kByCentreAndProfession = 20;
    for (const auto& [code, order, names] : {std::tuple("pam790", kByCentre, &centres), {"pam790", kByNumber, &people},
             {"pam7932", kByCentre, &centres}, {"pam7932", kByNumber, &people}, {"pam733", kByCentreAndProfession, &centres}}) {
        const auto report = manager.MakeReport({.code = code, .parameters = {{"OBDOBI", 202604}, {"P70", order}, {"P130", true}}});
        qsizetype found = 0;
        for (const QString& page : TextsOf(*report)) {
            // A name counts if a comma follows it or if it ends an item.
            const auto named =
                std::ranges::count_if(*names, [&](const QString& name) { return page.contains(name + ",") || page.contains(name + "\n"); });
            // Two names on one page would mean that no new page was begun between them.
            EXPECT_LE(named, 1) << code << ' ' << order << '\n' << page.toStdString();
            found += named;
        }
        // Proves that the pages do carry names, as the limit above also holds for pages without
        // one. One name may be missing.
        EXPECT_GE(found, names->size() - 1) << code << ' ' << order;
    }
}

TEST_F(ReportTest, EachPageOfAWageSheetSaysWhoseItIs)
{
    const QStringList people = Rows("SELECT kdoInternalName FROM kdOsoba");
    const QStringList pages = TextsOf(*manager.MakeReport({.code = "pam8971", .parameters = {{"OBDOBI_DO", 202604}}}));
    // Somebody needs more than one page, so the loop also sees pages that continue a sheet.
    EXPECT_GT(pages.size(), people.size());
    for (const QString& page : pages)
        EXPECT_EQ(std::ranges::count_if(people, [&](const QString& name) { return page.contains(name + '\n'); }), 1) << page.toStdString();
}

// Two stand on a page, each with all lines of its rows. They are cut apart in its middle, also where names take two lines.
TEST_F(ReportTest, PayslipsAreWholeAndNeverParted)
{
    // Longer names of wages and of the company make lines wrap, the case in which a payslip could
    // outgrow its half.
    GetDB().Run("UPDATE mdkodZVP SET mdkodNazev=RTRIM(mdkodNazev)+' podle kolektivní smlouvy'");
    GetDB().Run(
        "UPDATE sysOrganiz SET orgNazev='Základní škola a Mateřská škola Brandýs nad Labem-Stará Boleslav, příspěvková organizace'");
    // The company is kept in memory, so the changed name has to be loaded again.
    shared->LoadOrganizace();
    constexpr double kTop = 1000, kMiddle = 14850;
    // pam7931 puts the second payslip below the first, pam7934 beside it: there both titles have
    // the same top.
    for (const auto& [code, begins] : {std::pair("pam7931", std::set{kTop, kMiddle}), {"pam7934", {kTop}}}) {
        const auto report = manager.MakeReport({.code = code, .parameters = {{"OBDOBI", 202604}}});
        const ReportSet &people = *report->FindSet("VKD"), &lines = *report->FindSet("VPA");
        const QStringList pages = TextsOf(*report);
        // Rounded up: 51 people would need 26 pages, the last one half empty.
        EXPECT_EQ(pages.size(), (people.Count() + 1) / 2) << code;
        // Gathers the tops of all pages, so a single payslip that slipped gives one value too
        // many.
        std::set<double> tops;
        const ReportPages printed = report->Pages();
        for (const ReportPage& page : printed.pages)
            for (const PageItem& item : page.items)
                if (item.text.startsWith("Výplatní páska")) tops.insert(item.at.top());
        EXPECT_EQ(tops, begins) << code;
        const int text = lines.data->FieldByName("RekapText").Index();
        std::map<QString, int> expected;
        // How often each text occurs in the rows; the pages must show it exactly as often, neither
        // lost nor doubled.
        for (int i = 0; i < lines.Count(); ++i) ++expected[lines.At(i, text).ToText()];
        expected.erase(QString());
        // Otherwise the loop below could pass with next to nothing to compare.
        EXPECT_GT(expected.size(), 10u);
        for (const auto& [line, count] : expected) EXPECT_EQ(pages.join("").count(line + '\n'), count) << code << ' ' << line.toStdString();
    }
}

// What somebody earned, and why he left, is the labour office's business.
TEST_F(ReportTest, ACertificateOfEmploymentSaysWhatEmployersMayKnow)
{
    GetDB().Run("UPDATE kdaPracPom SET kdaDatKonPV='2026-04-30' WHERE kdaCisPrac=1015 " // he pays maintenance
                "UPDATE kdSrazky SET kdsDluh=0 WHERE kds_kdoId=1015"); // and owes none
    const auto print = [&](bool isForOffice) {
        return TextsOf(*manager.MakeReport({.code = "pam7295", .parameters = {{"OBDOBI", 202604}, {"PRO_UP", isForOffice}}}));
    };
    // value(0) gives an empty text if there is no page, so the expectations fail instead of the
    // access.
    const QString paper = print(false).value(0);
    // The line break before "0 Kč" ties it to the start of an item; without it "4 500 Kč" would do
    // as well.
    for (const char* const text :
        {"střední odborné vzdělání s výučním listem", "Exekutorský úřad Horní Lhotka", "P 14/2024", "4 500", "\n0 Kč", ": žádné"})
        EXPECT_TRUE(paper.contains(text)) << text << '\n' << paper.toStdString();
    EXPECT_FALSE(paper.contains("průměrný")) << paper.toStdString();
    const QStringList pages = print(true).filter("Volfík Michal");
    // For the office a second page follows, and only that one may speak of average earnings.
    ASSERT_EQ(pages.size(), 2);
    EXPECT_FALSE(pages[0].contains("průměrný")) << pages[0].toStdString();
    EXPECT_TRUE(pages[1].contains("průměrný")) << pages[1].toStdString();
}

TEST_F(ReportTest, HoursStandAmongAmountsButAreNoneOfTheirSum)
{
    const auto report = manager.MakeReport({.code = "pam725", .parameters = {{"OBDOBI", 202604}, {"P270", "1317"}}});
    // The first line behind the last "Celkem" is the sum. Its spaces between thousands go before
    // it is compared with the database, which adds up amounts only.
    const QString text = TextsOf(*report).join(' '), sum = text.section("Celkem\n", -1).section('\n', 0, 0);
    EXPECT_TRUE(text.contains("hodiny"));
    EXPECT_EQ(QString(sum).remove(' '), Value("SELECT SUM(vpaPen) FROM vpaVyplPaska WHERE vpa_obdId=202604 AND vpa_mdkodId=1317").ToText());
}
