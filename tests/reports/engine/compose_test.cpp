/*
 * Checks how reports are composed: what is printed, in which order and on which page. Tables in
 * memory become report sets; MakeLayout builds a layout from them or a test writes one by hand,
 * and Compose fills it and breaks it into pages. Some checks read the text of the PDF made of
 * these pages, others the placed items themselves. The sets hold bare pointers to their tables, so
 * a table has to live until the last Compose that uses it.
 */
#include "kit.h"
#include "reports/engine/made_layout.h"
#include <QElapsedTimer>
#include <QRegularExpression>

namespace {

QStringList Found(const QString& text, const QString& pattern)
{
    QStringList all;
    for (auto i = QRegularExpression(pattern).globalMatch(text); i.hasNext();) all += i.next().captured();
    return all;
}

// With the header that every run hands over
QStringList PrintMade(std::vector<ReportSet> sets)
{
    // One row serves both sets below, Sestava and Organizace. It belongs to this function, which
    // is enough because the PDF is made before it returns; the caller's sets are copies and don't
    // get the two.
    const auto header = MakeTable({{"Nazev"}, {"ObdobiPopis"}, {"ParamS_1"}, {"ParamS_2"}, {"Cislo"}, {"orgNazev"}, {"adrUlice"},
                                      {"adrCislo"}, {"adrMisto"}, {"orgICO"}, {"CisloPlatceZP"}, {"odpInternalName"}, {"odpJobPhone"}},
        {{"Přehled", "5 / 2026", {}, {}, "pam1", "Firma", "Tovární", "12", "Lhota", "123", "12300", "Nováková Jana", "555"}});
    for (const char* name : {"Sestava", "Organizace"}) sets.push_back({.name = name, .data = header.get()});
    return PagesOfPdf(Compose(MakeLayout(sets), sets));
}

// One text, filled from a set "Lide" of one row
QString Filled(const QString& text)
{
    // Tel and Nic are null, Do and Konec the same day: the script tests need both cases.
    const auto data = MakeTable({{"Jmeno"}, {"Tel"}, {"Nic", FieldType::Integer}, {"Castka", FieldType::Float}, {"Od", FieldType::DateTime},
                                    {"Do", FieldType::DateTime}, {"Konec", FieldType::DateTime}},
        {{"Žižkář", {}, {}, 1234.5, DateTime(QDate(2026, 5, 31)), DateTime(QDate(2026, 6, 1)), DateTime(QDate(2026, 6, 1))}});
    const LayoutNode element{"Pole", "Text", {{"At", "0 0 19000 400"}, {"Text", text}}, {}};
    const LayoutNode layout{"Test", "FwReport", {}, {{"Hlava", "Title", {{"Height", "500"}}, {element}}}};
    ReportPages pages = Compose(layout, {{.name = "Lide", .data = data.get()}}, false, {{"fwGetOrgName", "Firma"}});
    // A page without an item counts as an empty text. The hard spaces between thousands become
    // plain ones, so that expected texts can be typed.
    return pages.pages[0].items.empty() ? QString() : pages.pages[0].items[0].text.replace(QChar(0xA0), ' ');
}

QString ErrorOf(const QString& text)
{
    try {
        // The prefix lets a text that fails to raise an error be seen in the check, instead of
        // passing for the error's text.
        return "no error: " + Filled(text);
    } catch (const Error& error) {
        return error.Text();
    }
}

}

TEST(ReportComposing, GroupsAndSumsGoOnOverPages)
{
    std::vector<std::vector<Variant>> rows;
    // 70 rows of Sklad and 80 of Výroba; numbers such as r007 have a fixed width and are unlike
    // each other, so a lost or repeated row is noticed.
    for (int i = 0; i < 150; ++i) rows.push_back({QString("r%1").arg(i, 3, 10, QChar('0')), i < 70 ? "Sklad" : "Výroba", 100.25});
    const auto data = MakeTable({{"Jmeno"}, {"Stredisko"}, {"Castka", FieldType::Float}}, rows);
    const QStringList pages = PrintMade(
        {{.name = "Lide", .data = data.get(), .columns = {{"Jmeno", "Jméno"}, {"Castka", "Částka", Summed}}, .group = "Stredisko"}});
    ASSERT_EQ(pages.size(), 3);
    for (int i = 0; i < pages.size(); ++i) {
        EXPECT_TRUE(pages[i].contains("Jméno") && QString(pages[i]).remove(' ').contains(QString("%1/3").arg(i + 1)))
            << pages[i].toStdString();
        // The last line but one is looked at, behind which just the page's last line follows; a
        // group heading there would have its rows on the next page.
        EXPECT_FALSE(pages[i].trimmed().section('\n', -2, -2).contains("Výroba")) << "a heading stands alone";
    }
    const QString all = pages.join(' ').replace(QChar(0xA0), ' ');
    const QStringList printed = Found(all, "r\\d{3}");
    EXPECT_EQ(printed.size(), 150);
    EXPECT_EQ(QSet<QString>(printed.begin(), printed.end()).size(), 150);
    // 70 × 100.25 = 7017.50 and 80 × 100.25 = 8020.00 for the groups, together 15037.50. A sum
    // started anew on each page would differ.
    EXPECT_EQ(Found(all, "\\d+ \\d{3},\\d\\d").join('|'), "7 017,50|8 020,00|15 037,50");
}

TEST(ReportComposing, SumsNeverStandAloneOnAPage)
{
    std::vector<std::vector<Variant>> rows;
    for (int i = 0; i < 145; ++i) {
        rows.push_back({QString("r%1").arg(i), i < 66 ? "Sklad" : "Výroba", 1.});
        // Prints with 131 up to 145 rows, so that the end of the list passes the foot of a page
        // row by row.
        if (i < 130) continue; // the second page becomes full
        const auto data = MakeTable({{"Jmeno"}, {"Stredisko"}, {"Castka", FieldType::Float}}, rows);
        // The first row or sum found on a page has to be a row. A page with neither gives an empty
        // string and fails as well.
        for (const QString& page : PrintMade({{.name = "Lide",
                                   .data = data.get(),
                                   .columns = {{"Jmeno", "Jméno"}, {"Castka", "Částka", Summed}},
                                   .group = "Stredisko"}}))
            EXPECT_TRUE(Found(page, "(r\\d+|Celkem)").value(0).startsWith('r')) << i << page.toStdString();
    }
}

TEST(ReportComposing, DetailsAndLongTextsGoOnOverPages)
{
    QStringList words;
    for (int i = 1000; i < 4000; ++i) words += QString("w%1").arg(i);
    const auto masters = MakeTable({{"Id", FieldType::Integer}, {"Text"}}, {{1, "první"}, {2, words.join(' ')}, {3, "třetí"}});
    std::vector<std::vector<Variant>> rows;
    for (int i = 0; i < 200; ++i) rows.push_back({i % 2 ? 3 : 1, QString("d%1").arg(i, 3, 10, QChar('0'))});
    const auto details = MakeTable({{"Master", FieldType::Integer}, {"Polozka"}}, rows);
    const QString all = PrintMade({{.name = "Lide", .data = masters.get(), .columns = {{"Text", "Text"}}},
                                      {.name = "Polozky",
                                          .data = details.get(),
                                          .master = "Lide",
                                          .masterFields = "Id",
                                          .detailFields = "Master",
                                          .columns = {{"Polozka", "Položka"}}}})
                            .join(' ');
    EXPECT_EQ(Found(all, "w\\d{4}").join(' '), words.join(' '));
    const QStringList printed = Found(all, "d\\d{3}|první|třetí");
    ASSERT_EQ(printed.size(), 202);
    // Even numbers belong to master 1, odd ones to master 3. První stands at 0 and its 100 details
    // at 1 to 100, d000 to d198; třetí at 101 and its own at 102 to 201. With both masters these
    // are 202 matches.
    EXPECT_EQ(printed[0] + printed[1] + printed[100] + printed[101] + printed[102] + printed[201], "prvníd000d198třetíd001d199");
}

// The widest number is neither the highest nor the lowest one, or the sum.
TEST(ReportComposing, ColumnsAreAsWideAsTheirNumbers)
{
    // In the first column the widest is 1 234 566,25, below the highest, which has no decimals. In
    // the other it is the sum, 3 × -600000 = -1800000. A number that didn't fit would be printed
    // as ### and miss the check.
    const auto data = MakeTable(
        {{"Castka", FieldType::Float}, {"Vraceno", FieldType::Float}}, {{1234567., -600000.}, {0.5, -600000.}, {1234566.25, -600000.}});
    const QString page = PrintMade({{.name = "Lide", .data = data.get(), .columns = {{"Castka", "A", Mixed}, {"Vraceno", "B", Summed}}}})
                             .join(' ')
                             .replace(QChar(0xA0), ' ');
    EXPECT_TRUE(page.contains("566,25") && page.contains("-1 800 000")) << page.toStdString();
}

// Figures of months stand side by side; of several rows each is printed.
TEST(ReportComposing, LikeListsBelowARowAreWhole)
{
    const auto masters = MakeTable({{"Id", FieldType::Integer}, {"Jmeno"}}, {{1, "Volf"}});
    const auto first = MakeTable({{"Kdo", FieldType::Integer}, {"Castka", FieldType::Integer}}, {{1, 101}, {1, 102}});
    const auto second = MakeTable({{"Kdo", FieldType::Integer}, {"Castka", FieldType::Integer}}, {{1, 201}, {1, 202}});
    std::vector<ReportSet> sets{{.name = "Lide", .data = masters.get(), .columns = {{"Jmeno", "Jméno"}}}};
    for (const auto& [name, rows] : {std::pair("Leden", first.get()), {"Unor", second.get()}})
        sets.push_back({.name = name,
            .data = rows,
            .master = "Lide",
            .masterFields = "Id",
            .detailFields = "Kdo",
            .columns = {{"Castka", "Částka"}},
            .title = name});
    // Each list is whole before the next begins, not 101 201 102 202.
    EXPECT_EQ(Found(PrintMade(sets).join(' '), "\\b[12]0[12]\\b").join(' '), "101 102 201 202");
}

// Outside its own list a detail is that of the master's record; below his records it is all of them.
TEST(ReportComposing, DetailsNamedByTheirMaster)
{
    const auto masters = MakeTable({{"Id", FieldType::Integer}}, {{1}, {2}, {3}});
    const auto details = MakeTable({{"Kdo", FieldType::Integer}, {"Dny", FieldType::Integer}}, {{2, 7}, {1, 10}, {1, 5}});
    const auto band = [](const char* kind, const char* text) {
        return LayoutNode{kind, kind, {{"Height", "500"}}, {{"Pole", "Text", {{"At", "0 0 9000 400"}, {"Text", text}}, {}}}};
    };
    const LayoutNode own{"Volno", "List", {{"Data", "Volno"}}, {band("Row", "[Volno.Dny]")}};
    const LayoutNode list{"Lide", "List", {{"Data", "Lide"}},
        {band("Row", "[Lide.Id]: [Volno.Dny] / [sum(Volno.Dny)]"), own, band("Footer", "[sum(Volno.Dny)]")}};
    const ReportPages pages = Compose({"Test", "FwReport", {}, {band("Title", "[sum(Volno.Dny)]"), list}},
        {{.name = "Lide", .data = masters.get()},
            {.name = "Volno", .data = details.get(), .master = "Lide", .masterFields = "Id", .detailFields = "Kdo"}});
    QStringList texts;
    for (const PageItem& item : pages.pages[0].items) texts.append(item.text);
    // Title: 7 + 10 + 5 = 22. Record 1 prints its first detail 10 and the sum 15, then its own
    // list 10 and 5; record 2 has 7 alone; record 3 has nothing, so the field is empty and the sum
    // 0. The Footer is past all records and gives 22 again.
    EXPECT_EQ(texts.join('|'), "22|1: 10 / 15|10|5|2: 7 / 7|7|3:  / 0|22");
}

TEST(ReportComposing, PackedSetsPrintTheSame)
{
    const DateTime day(QDate(2026, 5, 31));
    const auto people = MakeTable({{"Id", FieldType::Integer}, {"Jmeno"}}, {{1, "Volf"}, {2, "Bílík"}});
    const auto lines = MakeTable({{"Kdo", FieldType::Integer}, {"Druh"}, {"Castka", FieldType::Float}, {"Den", FieldType::DateTime}},
        {{2, "mzda", 100.25, day}, {1, {}, -3.5, {}}, {2, "mzda", {}, day}, {1, "prémie", 1e9, day}, {1, "podíl", -1. / 3, day}});
    std::vector<ReportSet> sets{{.name = "Lide", .data = people.get(), .columns = {{"Jmeno", "Jméno"}}, .table = people.get()},
        {.name = "Radky",
            .data = lines.get(),
            .master = "Lide",
            .masterFields = "Id",
            .detailFields = "Kdo",
            .columns = {{"Druh", "Druh"}, {"Castka", "Částka", Summed}, {"Den", "Den"}},
            .table = lines.get()}};
    const LayoutNode layout = MakeLayout(sets, true);
    // Prints each list as a report by itself, first page only. It refers to sets, so the same call
    // shows them before packing, packed and unpacked.
    const auto print = [&] {
        QStringList texts;
        for (const LayoutNode& list : layout.children)
            if (list.kind == "List")
                for (const PageItem& item : Compose({"Test", "FwReport", {}, {list}}, sets).pages[0].items) texts.append(item.text);
        return texts.join('|');
    };
    const QString before = print();
    EXPECT_TRUE(before.contains("100,25") && before.contains("31.05.2026")) << before.toStdString();
    for (ReportSet& set : sets) set.Pack();
    // Packing takes the records out of the table; what is printed next can come only from the
    // packed set.
    EXPECT_EQ(lines->RecordCount(), 0);
    EXPECT_EQ(print(), before);
    EXPECT_EQ(MakeLayout(sets, true), layout);
    for (ReportSet& set : sets) set.Unpack();
    ASSERT_EQ(lines->RecordCount(), 5);
    // Compared without tolerance: packing must not round.
    EXPECT_EQ(lines->ValueAt(4, 2).ToDouble(), -1. / 3);
    EXPECT_EQ(print(), before);
}

TEST(ReportComposing, PapersAndListsToSign)
{
    const auto people = MakeTable({{"Id", FieldType::Integer}, {"Komu"}, {"Castka", FieldType::Float}, {"Podpis"}},
        {{1, "Okresní soud\nLhota", 10., {}}, {2, {}, 20., {}}});
    const QStringList pages = PrintMade({{.name = "Potvrzeni",
                                             .data = people.get(),
                                             .columns = {{"Castka", "Sraženo"}},
                                             .signature = "Razítko",
                                             .isPaper = true,
                                             .addressee = "Komu"},
        {.name = "Prehled",
            .data = people.get(),
            .columns = {{"Id", "Č."}, {"Castka", "Částka", Summed}, {"Podpis", "Převzal", ToSign}},
            .signature = "Vyplatil"}});
    // Each of the two papers has a page, and the list gets its own: 2 + 1.
    ASSERT_EQ(pages.size(), 3); // the list behind the papers is apart from them
    for (const char* text :
        {"Okresní soud", "Tovární 12, Lhota", "IČO 123, číslo plátce pojistného 12300", "Razítko", "Vyřizuje Nováková Jana, tel. 555"})
        EXPECT_TRUE(pages[0].contains(text)) << text << pages[0].toStdString();
    // A paper without an addressee must not show the one before.
    EXPECT_FALSE(pages[1].contains("Okresní soud"));
    for (const char* text : {"Převzal", "Celkem", "Vyplatil"}) EXPECT_TRUE(pages[2].contains(text)) << text << pages[2].toStdString();
}

TEST(ReportComposing, AnEmptySetSaysSo)
{
    const auto data = MakeTable({{"Jmeno"}, {"Castka", FieldType::Float}, {"Stredisko"}}, {});
    const QStringList pages = PrintMade(
        {{.name = "Lide", .data = data.get(), .columns = {{"Jmeno", "Jméno"}, {"Castka", "Částka", Summed}}, .group = "Stredisko"}});
    ASSERT_EQ(pages.size(), 1);
    for (const char* text : {"Přehled", "Jméno", "Částka", "Žádná data"}) EXPECT_TRUE(pages[0].contains(text)) << pages[0].toStdString();
}

TEST(ReportScripts, ReadFieldsAndCallFunctions)
{
    // fwRoundTo and acRoundTo differ: of -2.5 the first makes -2, the second -3. Their second
    // argument also counts in opposite directions: 2.345 with 1 gives 2.3, while 1250 with 2 gives
    // 1300. Null prints as nothing and counts as 0 in a sum, so Nic + 1 is 1. A function without
    // its brackets works like a call, even within an expression.
    const std::pair<const char*, const char*> kCases[] = {
        {"Čtyři [Lide.Jmeno]: [Lide.Castka]", "Čtyři Žižkář: 1 234,50"},
        {"[Lide.jmeno.toUpperCase() + ' ščř']", "ŽIŽKÁŘ ščř"},
        {"[Lide.Nic === null ? 'nic' : 'něco'][Lide.Nic]", "nic"},
        {"[Lide.Nic + 1]", "1"},
        {"[Lide.Castka / 2]", "617,25"},
        {"[fwRoundTo(2.5, 0)] [fwRoundTo(-2.5, 0)] [fwRoundTo(-2.4, 0)] [fwRoundTo(-10, 2)] [fwRoundTo(2.345, 1)]", "3 -2 -2 -10 2,30"},
        {"[acRoundTo(2.5, 0)] [acRoundTo(-2.5, 0)] [acRoundTo(1250, 2)] [acCeil(2.0000001)] [acFloor(2.9)]", "3 -3 1300 2 2"},
        {"[fwDoubleToWords(1234.5, 1029, ' ', 'Kč', 'h', false)]", "Jeden tisíc dvěstě třicet čtyři Kč padesát h"},
        {"[fwDoubleToWordsRus(2, '-')]", "Два-рубля"},
        {"[fwNumberToWordsCsy(21)]|[fwNumberToWordsCsy(0)]", "dvacetjedna|"},
        {"[fwReplaceStrings('Kč kč', 'KČ', 'EUR')] [fwReplaceStrings('', '', 'x')]", "EUR EUR x"},
        {"[fwChangeCase('pAYROLL', 'lowercase')] [fwChangeCase('Ěš', 'UpperCase')] [fwChangeCase('Ěš', 'LowerCase')]", "Payroll ĚŠ ěš"},
        {"[acRodneCislo('8001011234')] [acRodneCislo('500101123')][acRodneCislo(' ')]", "800101/1234 500101/123"},
        {"[acKlOdpDan(101)]|[acKlOdpDan(0)]", "1 x 3 x x x x x x x x x|"},
        {"[acSpojDoRadku('', 'a')] [acSpojDoRadku('a', 'b')]", "a a; b"},
        {"[fwGetOrgName()][fwGetActiveFilter()] [acMarginLeft()]", "Firma 0"},
        {"[fwGetOrgName] ['v ' + fwGetOrgName] [acMarginLeft + 1]", "Firma v Firma 1"},
        {"['Tel. ' + Lide.Tel]|['a' + acSpojDoRadku(Lide.Nic, Lide.Nic)]", "Tel. |a"},
        {"[Lide.Od < Lide.Do ? 'dřív' : 'později'] [Lide.Do == Lide.Konec ? 'týž' : 'jiný'] ['od ' + Lide.Od] [(Lide.Od)]",
            "dřív týž od 31.05.2026 31.05.2026"},
        {"[acSpojDoRadku('od', Lide.Od)] [Lide.Do.getMonth() + 1]", "od; 31.05.2026 6"},
    };
    // Do and Konec have to be equal although JavaScript compares two Date objects by identity, and
    // getMonth must still work on them: it counts from 0, so June gives 5 + 1 = 6.
    for (const auto& [text, expected] : kCases) EXPECT_EQ(Filled(text), expected) << text;
}

TEST(ReportScripts, AnErrorNamesItsElementAndAnEndlessOneEnds)
{
    // An unknown field, set and function, a syntax error, a missing argument and an empty text to
    // search for: each error has to begin with the name of the element, Pole.
    for (const char* text :
        {"[Lide.Plat]", "[Nikdo.Jmeno]", "[Lide.Plat + 1]", "[1 +]", "[neznam()]", "[fwRoundTo(1)]", "[fwReplaceStrings('a', '', 'b')]"})
        EXPECT_TRUE(ErrorOf(text).startsWith("Pole: ")) << text << " -> " << ErrorOf(text).toStdString();
    QElapsedTimer timer;
    timer.start();
    EXPECT_TRUE(ErrorOf("[(() => { for (;;); })()]").startsWith("Pole: Skript neskončil"));
    EXPECT_LT(timer.elapsed(), 10000);
    EXPECT_EQ(Filled("[1 + 1]"), "2");
    // Each script is busy for 50 ms, 45 of them for at least 2.25 s together. Being many doesn't
    // count as not ending.
    const QString shortOnes = "[(() => { const end = Date.now() + 50; while (Date.now() < end); return 1; })()]";
    EXPECT_EQ(Filled(shortOnes.repeated(45)), QString(45, '1')) << "a long report isn't an endless one";
}

TEST(ReportComposing, DrawsEveryElement)
{
    // The escapes stand for bytes of code page 1250, where e8 is č; with another one the expected
    // letters would be wrong.
    const QString rtf = "{\\rtf1\\ansi\\ansicpg1250 Smlouva {\\b tu\\'e8n\\'e1} a {\\i\\ul kurz\\'edva}\\par\\qr vpravo\\par}";
    QImage logo(40, 20, QImage::Format_RGB32);
    logo.fill(Qt::darkCyan);
    const auto data = MakeTable({{"Text"}, {"Ano", FieldType::Boolean}, {"Ne", FieldType::Boolean}, {"Logo", FieldType::Blob}},
        {{rtf, true, false, EncodePicture(logo, "PNG")}});
    const LayoutNode layout = ReadLayout(R"(
object Vzor: FwReport
  Offset = '[1 + 1] -1'
  object Hlava: Title
    Height = 6000
    object Ram: Box
      At = 0 0 12000 5500
    end
    object Smlouva: Rich
      At = 200 200 5000 400
      Text = '[Lide.Text]'
    end
    object Ano: Check
      At = 200 2000 300 300
      Text = '[Lide.Ano]'
    end
    object Ne: Check
      At = 700 2000 300 300
      Text = '[Lide.Ne]'
    end
    object Logo: Image
      At = 200 2600 3000 3000
      Text = '[Lide.Logo]'
    end
    object Platba: Code
      At = 6000 200 2500 2500
      Text = 'SPD*1.0*ACC:CZ0000000000000000000000*AM:480.50*MSG:VÝPLATA'
    end
    object Carovy: Code
      At = 6000 3200 5000 1000
      Code = 'Code128'
      Text = 'PAM-1001'
    end
  end
end)");
    const std::vector<ReportSet> sets{{.name = "Lide", .data = data.get()}};
    const ReportPages pages = Compose(layout, sets);
    const std::vector<PageItem>& items = pages.pages[0].items;
    // Offset is computed and read as millimetres, places are hundredths of one: from a margin of
    // 1000, +2 mm gives 1200 and -1 mm gives 900.
    EXPECT_EQ(items[0].at.topLeft(), QPointF(1200, 900));
    const auto count = [&](PageItem::Kind kind) {
        return std::count_if(items.begin(), items.end(), [&](const PageItem& item) { return item.kind == kind; });
    };
    EXPECT_EQ(count(PageItem::Box), 3);
    EXPECT_EQ(count(PageItem::Line), 2); // the cross of "Ano"
    EXPECT_EQ(count(PageItem::Image), 3);
    EXPECT_TRUE(PagesOfPdf(pages).join(' ').simplified().contains("Smlouva tučná a kurzíva vpravo"));
    // With true as the last argument the rich text comes as plain text in a single item, with a
    // line feed between paragraphs, and the box before it isn't there.
    EXPECT_EQ(Compose(layout, sets, true).pages[0].items[0].text, "Smlouva tučná a kurzíva\nvpravo");
}

TEST(ReportComposing, RecordsOfHalfAPageStandTwoOnAPageAndLongerOnesAlone)
{
    const auto masters = MakeTable({{"Id", FieldType::Integer}}, {{1}, {2}, {3}, {4}});
    const LayoutNode text{"Id", "Text", {{"At", "0 0 1000 400"}, {"Text", "[Lide.Id]"}}, {}};
    const LayoutNode detail{"Radky", "List", {{"Data", "Radky"}}, {{"Radek", "Row", {{"Height", "11850"}}, {text}}}};
    // Both sets use the same table, joined by Id to Id, so every record has exactly one detail.
    const std::vector<ReportSet> sets{{.name = "Lide", .data = masters.get()},
        {.name = "Radky", .data = masters.get(), .master = "Lide", .masterFields = "Id", .detailFields = "Id"}};
    // A record is 1000 + 11850 + 1000 = 13850 high, and two of them, 27700, fit on a page. With an
    // end of 2000 it is 14850, and 29700 for two is too much: four records take four pages.
    for (const auto& [end, pages] : {std::pair("1000", 2u), {"2000", 4u}}) {
        const LayoutNode list{"Lide", "List", {{"Data", "Lide"}, {"Together", "True"}},
            {{"Hlava", "Row", {{"Height", "1000"}}, {text}}, detail, {"Pata", "Row", {{"Height", end}}, {text}}}};
        EXPECT_EQ(Compose({"Pasky", "FwReport", {}, {list}}, sets).pages.size(), pages) << end;
    }
}

// Words lose their end, numbers never: half an amount is a wrong one. More lines move down what is below them.
TEST(ReportComposing, WhatNeedsMoreRoomThanItHas)
{
    const auto text = [](const char* at, const char* text, bool stretches = false) {
        return LayoutNode{"Pole", "Text", {{"At", at}, {"Text", text}, {"Align", "Right"}, {"Stretch", stretches ? "True" : "False"}}, {}};
    };
    const LayoutNode band{"Hlava", "Title", {{"Height", "1800"}},
        {text("0 0 2000 400", "Základní škola Brandýs nad Labem"), text("3000 0 1000 400", "1 234 567,50 Kč"),
            text("0 500 2000 400", "Základní škola Brandýs nad Labem", true), text("3000 500 2000 400", "vedle"),
            text("0 1000 2000 400", "pod ní"), text("3000 1000 1000 400", "[123456789012]", true)}};
    const LayoutNode next{"Dalsi", "Title", {{"Height", "400"}}, {text("0 0 2000 400", "dál")}};
    const ReportPages pages = Compose({"Test", "FwReport", {}, {band, next}}, {});
    QStringList found;
    for (const PageItem& item : pages.pages[0].items) found.append(item.text + ' ' + QString::number(std::lround(item.at.top() / 100)));
    // A text is cut with an ellipsis, a number that doesn't fit becomes ###, even one that may
    // stretch. The stretched name starts at 15 and takes three lines, so pod ní goes from 20 to
    // 26, and so does the number beside it, while vedle stays at 15. The band would end at 10 + 18
    // = 28, but pod ní reaches 26 + 4 = 30, where the next band starts.
    EXPECT_EQ(found.join('|'),
        "Základní škola Bra… 10|### 10|Základní škola 15|Brandýs nad 18|Labem 21|vedle 15|pod ní 26|### 26|dál 30"); // at millimetres
}
