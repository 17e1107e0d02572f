/*
 * Puts one fault at a time into a valid filing for one employee and compares the reported path and
 * wording, then compares the stored facts with the schemas. The first test needs nothing but the
 * text below. The second looks for the schema folder, lets a Python script turn the schemas into
 * facts and expects its output to equal document_facts.def byte for byte; it is skipped where
 * there are no schemas.
 */
#include "exports/document_facts.h"
#include <QDir>
#include <QFile>
#include <QProcess>
#include <gtest/gtest.h>
#include <schemas.h>
#include <testkit.h>

namespace {

constexpr char kRegistration[] = R"(<ONZ xmlns="http://office/ONZ2022"><VENDOR/>
<employee sqnr="1" dep="778" act="1" dat="2026-05-31">
<client bno="8001011238"><name sur="Novák" fir="Jan"/><birth dat="1980-01-01" nam="Novák"/>
<fdr str="U Lípy 2" num="12" pnu="58601" cit="Jihlava" pos="Jihla"/></client>
<comp vs="1234567890" nam="Řezbář &amp; syn"/><job fro="2026-05-01" rel="1" sme="N"/></employee></ONZ>)";

}

TEST(DocumentFactsTest, EachFaultIsToldWithItsPlace)
{
    // Were the document faulty by itself, its own problem would come up in the cases below.
    ASSERT_EQ(kit::SchemaProblem(kRegistration), "");
    // A problem is relative to /ONZ/employee/ unless it starts with '!', which marks a full path.
    // The prefix goes before the first line alone, so the second fault of the missing birth
    // carries its own.
    constexpr struct {
        const char *right, *wrong, *problem;
    } kCases[] = {
        {"cit=\"Jihlava\"", "cit=\"Jihlava (střed)\"", "client/fdr/@cit: Nepovolený znak '()' v položce '@cit'"},
        {"pnu=\"58601\"", "pnu=\"586 01\"", "client/fdr/@pnu: Chybný tvar údaje '@pnu'"},
        {"sur=\"Novák\"", "sur=\"\"", "client/name/@sur: Není uveden povinný údaj '@sur'"},
        {" dep=\"778\"", "", "@dep: Není uveden povinný údaj '@dep'"},
        {"num=\"12\"", "num=\"1234567890123\"", "client/fdr/@num: Údaj '@num' může mít nejvýše 12 znaků"},
        {"dat=\"2026-05-31\"", "dat=\"2026-02-30\"", "@dat: Chybný tvar údaje '@dat'"},
        {"act=\"1\"", "act=\"100\"", "@act: Chybný tvar údaje '@act'"},
        {"sme=\"N\"", "sme=\"X\"", "job/@sme: Chybný tvar údaje '@sme'"},
        {"<birth dat=\"1980-01-01\" nam=\"Novák\"/>", "",
            "client/birth/@dat: Není uveden povinný údaj '@dat'\n/ONZ/employee/client/birth/@nam: Není uveden povinný údaj '@nam'"},
        {"<VENDOR/>", "<VENDOR/><VENDOR/>", "!/ONZ/VENDOR: Údaj 'VENDOR' do podání nepatří"},
        {"</ONZ>", "<other/></ONZ>", "!/ONZ/other: Údaj 'other' do podání nepatří"},
    };
    for (const auto& [right, wrong, problem] : kCases) {
        QByteArray document(kRegistration);
        // A text that isn't found would leave the document valid and the case without meaning.
        ASSERT_TRUE(document.contains(right)) << right;
        const QString expected = QString::fromUtf8(problem);
        const QString told = kit::SchemaProblem(document.replace(right, wrong)).trimmed();
        EXPECT_EQ(told, expected.startsWith('!') ? expected.mid(1) : "/ONZ/employee/" + expected);
    }
    EXPECT_FALSE(CheckDocument("<a xmlns=\"http://office/elsewhere\"/>")) << "nothing is known of it";
}

// The schemas aren't part of the program. Whoever has them beside it sees whether the facts are still theirs.
TEST(DocumentFactsTest, TheyAreThoseOfTheSchemas)
{
    QDir folder(kit::source({}));
    // Climbs from the source folder towards the root; cdUp fails there and the test is skipped.
    while (!folder.exists("shared/design/efiling/schemas"))
        if (!folder.cdUp()) GTEST_SKIP() << "there are no schemas";
    QProcess script;
    script.start("python3", {kit::source("tests/kit/document_facts.py"), folder.filePath("shared/design/efiling/schemas")});
    ASSERT_TRUE(script.waitForFinished() && script.exitCode() == 0) << script.readAllStandardError().toStdString();
    QFile facts(kit::source("src/exports/document_facts.def"));
    ASSERT_TRUE(facts.open(QIODevice::ReadOnly));
    EXPECT_TRUE(script.readAllStandardOutput() == facts.readAll()) << "tests/kit/document_facts.py writes other facts";
}
