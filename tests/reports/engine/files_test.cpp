/*
 * Exports small reports to a temporary folder and checks the files, partly from their bytes and
 * partly through programs such as unzip, pdftotext and qpdf. The fixture composes pages from its
 * current sets on every call, so a test changes the sets first and exports afterwards. The
 * exporter receives a callback instead of finished pages, and tells it whether the pages are to be
 * endless. Tests of long or unusual PDFs bring their own layout or pages instead. The external
 * programs must be installed, because their output is what gets compared.
 */
#include "kit.h"
#include "reports/engine/codes.h"
#include "reports/engine/made_layout.h"
#include <QDir>
#include <QImage>
#include <QJsonArray>
#include <QJsonDocument>
#include <QPainter>
#include <QRegularExpression>
#include <csignal>
#include <sys/resource.h>

// The sets keep raw pointers to the two tables, so the tables must live as long as the sets do.
// Members are destroyed in reverse order of declaration, which is why the sets stand last.
class ReportFiles : public testing::Test {
protected:
    ReportFiles()
    {
        // The rows carry the awkward cases: letters outside Latin-1, angle brackets that markup
        // must escape, and an empty date in the second row. The amounts add up to 1244.75, which
        // the tests look for as the total.
        table_ = MakeTable({{"Jmeno", FieldType::String}, {"Castka", FieldType::Float}, {"Od", FieldType::DateTime}},
            {{"Žižkář <Jan>", 1234.5, DateTime(QDate(2026, 5, 1))}, {"Čech", 10.25, {}}});
        sets_ = {{.name = "Lide", .data = table_.get(), .columns = {{"Jmeno", "Jméno"}, {"Castka", "Částka", Summed}, {"Od", "Od"}}}};
        header_ = MakeTable({{"Nazev", FieldType::String}, {"ObdobiPopis", FieldType::String}, {"ParamS_1", FieldType::String},
                                {"ParamS_2", FieldType::String}, {"Cislo", FieldType::String}, {"orgNazev", FieldType::String}},
            {{"Přehled", "5 / 2026", {}, {}, "pam1", "Firma"}});
        // Both names share one table with a single row. Its "Firma" lets a test count how often
        // the heading is printed.
        for (const char* name : {"Sestava", "Organizace"}) sets_.push_back({.name = name, .data = header_.get()});
    }
    ReportPages Pages(bool endless) const { return Compose(MakeLayout(sets_), sets_, endless); }
    // Returns the path of the written file, or of the first one when there is a picture per page.
    // The type is a number: 0 gives a PDF, 1 HTML, 2 RTF, 3 a workbook, 5 JPG pictures.
    QString Export(const QString& name, int type) const
    {
        return ExportReportToFile([&](bool endless) { return Pages(endless); }, name, type, folder_.path());
    }
    // A file that can't be opened reads as empty, so a failed export shows up as a missing text.
    QByteArray Read(const QString& file) const
    {
        QFile opened(file);
        return opened.open(QIODevice::ReadOnly) ? opened.readAll() : QByteArray();
    }
    QTemporaryDir folder_;
    std::unique_ptr<MemTable> table_, header_;
    std::vector<ReportSet> sets_;
};

TEST_F(ReportFiles, AreNamedByTheirTypeAndHoldTheRows)
{
    // The colon and the slash can't stay in a file name, and each becomes an underscore. The space
    // stays.
    EXPECT_TRUE(Export("Mzdy: 5/2026", 0).endsWith("/Mzdy_ 5_2026.PDF"));
    // A type outside the known ones falls back to PDF.
    EXPECT_TRUE(Export("Mzdy", 9).endsWith("/Mzdy.PDF"));
    // Thousands are parted by a no-break space, which is made a plain one here so that the
    // expected texts stay readable.
    const QString html = QString(Read(Export("Mzdy", 1))).replace(QChar(0xA0), ' ');
    EXPECT_TRUE(html.contains("<td>Žižkář &lt;Jan&gt;</td><td class=\"r\">1 234,50</td><td>01.05.2026</td>")) << html.toStdString();
    EXPECT_TRUE(html.contains("<tr><td class=\"b\">Celkem</td><td class=\"r b\">1 244,75</td></tr>")) << html.toStdString();
    // RTF writes a letter beyond ASCII as its decimal code, with a question mark for readers that
    // don't know Unicode: Ž is U+017D, thus 381. Angle brackets need no escape there.
    EXPECT_TRUE(Read(Export("Mzdy", 2)).contains("\\u381?i\\u382?k\\u225?\\u345? <Jan>"));
    const QString sheet = OutputOf("unzip", {"-p", Export("Mzdy", 3), "xl/worksheets/sheet1.xml"});
    // A workbook must hold values to calculate with, not formatted texts. Its dates are counted in
    // days, and 1 May 2026 is day 46143.
    EXPECT_TRUE(sheet.contains("<v>1234.5</v>") && sheet.contains("<v>46143</v>") && sheet.contains("<v>1244.75</v>"))
        << sheet.toStdString();
    // A picture that can't be loaded has the width 0, so this also proves that the file can be
    // read.
    for (const int type : {4, 5, 6}) EXPECT_GT(QImage(Export("Mzdy", type)).width(), 1000) << type;
    EXPECT_TRUE(Read(Export("Mzdy", 7)).startsWith("\xD7\xCD\xC6\x9A"));
    // Here the type comes from the ending of the name, and an unknown ending is refused.
    EXPECT_THROW(SaveReport([&](bool endless) { return Pages(endless); }, "Mzdy", folder_.filePath("mzdy.doc")), Error);
}

// One person's sheet must not go to another. What has no pages goes on, and says once what it is about.
TEST_F(ReportFiles, ATextBeginsANewPageWhereTheLayoutDoes)
{
    // Two people make two groups and so one break between them. The heading stands on both pages
    // of the text, but only once in the HTML, which has no pages.
    sets_[0].group = "Jmeno";
    sets_[0].newPage = true;
    const QByteArray text = Read(Export("Mzdy", 2)), html = Read(Export("Mzdy", 1));
    EXPECT_EQ(text.count("\\page"), 1);
    EXPECT_EQ(text.count("Firma"), 2);
    EXPECT_EQ(html.count("Firma"), 1);
}

// Several lists for each: the heading of a page without pages says whose they are, so it isn't a repetition.
TEST_F(ReportFiles, ListsWithoutPagesSayWhoseTheyAre)
{
    // Both lists take their rows from the same table as their master, joined by name, so each
    // person has one row in each list.
    for (const char* const name : {"Castky", "Dny"})
        sets_.push_back({.name = name,
            .data = table_.get(),
            .master = "Lide",
            .masterFields = "Jmeno",
            .detailFields = "Jmeno",
            .columns = {{"Castka", name}, {"Od", "Od"}}});
    const QString html = Read(Export("Mzdy", 1));
    EXPECT_TRUE(html.contains("Žižkář") && html.contains("Čech")) << html.toStdString();
}

// Where a heading takes several lines on paper, its cell wraps it; nothing else does.
TEST_F(ReportFiles, HeadingsOfAWorkbookWrapAsOnPaper)
{
    sets_[0].columns[1].Caption = QString("vyplacená částka ").repeated(12).trimmed();
    const QString file = Export("Mzdy", 3);
    const QString sheet = OutputOf("unzip", {"-p", file, "xl/worksheets/sheet1.xml"});
    // Cells refer to the formats in cellXfs. Cutting there leaves out the similar xf elements of
    // cellStyleXfs, which come earlier and would shift the count.
    const QString styles = OutputOf("unzip", {"-p", file, "xl/styles.xml"}).section("<cellXfs", 1);
    const auto isWrapped = [&](const char* cell) {
        // The number in the attribute s is a zero-based index of a format. A cell that isn't found
        // gives 0, the first format.
        const int style = sheet.section(QStringLiteral("<c r=\"%1\" s=\"").arg(cell), 1).section('"', 0, 0).toInt();
        // Section 0 is what precedes the first xf, so format 0 is in section 1, hence the added
        // one.
        return styles.section("<xf ", style + 1, style + 1).contains("wrapText");
    };
    EXPECT_TRUE(isWrapped("B3")) << sheet.toStdString();
    for (const char* const cell : {"A1", "A3", "A4", "B4"}) EXPECT_FALSE(isWrapped(cell)) << cell;
}

// Columns of a second list part those of the first. A date that isn't as wide as its column shows as "###".
TEST_F(ReportFiles, DatesOfAWorkbookAreShownWhole)
{
    sets_.push_back({.name = "Castky", .data = table_.get(), .columns = {{"Castka", "Částka"}, {"Od", "Od"}}});
    const QString sheet = OutputOf("unzip", {"-p", Export("Mzdy", 3), "xl/worksheets/sheet1.xml"});
    int dates = 0;
    // Captures the letter of the column for each cell that holds the date. A single letter is
    // enough for so few columns.
    for (auto i = QRegularExpression("r=\"([A-Z])\\d+\" s=\"\\d+\"><v>46143<").globalMatch(sheet); i.hasNext(); ++dates) {
        // Columns are numbered from 1 in the sheet, so A gives 1 and C gives 3.
        const int column = i.next().captured(1)[0].unicode() - 'A' + 1;
        // Finds the width only if a col element begins with this very column. Otherwise the text
        // is empty, converts to 0 and fails the check below.
        const QString width = sheet.section(QStringLiteral("<col min=\"%1\"").arg(column), 1).section("width=\"", 1).section('"', 0, 0);
        EXPECT_GT(width.toDouble(), 11) << column;
    }
    // One date from each list, as the second row has none. Without this count, a pattern that
    // matched nothing would pass.
    EXPECT_EQ(dates, 2);
}

TEST_F(ReportFiles, APicturePerPageReplacesOnlyItsOwnEarlierOnes)
{
    // The first name looks like a page left from a longer export and has to go. The second has no
    // page number and the third belongs to another report, so both must stay.
    for (const char* name : {"Mzdy - 0007.JPG", "Mzdy - souhrn.JPG", "Mzdy 2 - 0001.JPG"}) {
        QFile file(folder_.filePath(name));
        ASSERT_TRUE(file.open(QIODevice::WriteOnly));
    }
    const QString first = ExportReportToFile(
        [&](bool endless) {
            ReportPages pages = Pages(endless);
            // Makes exactly three pages, whatever the layout gives.
            pages.pages.resize(3);
            return pages;
        },
        "Mzdy", 5, folder_.path());
    EXPECT_EQ(first, folder_.filePath("Mzdy - 0001.JPG"));
    // The list is sorted by name and holds every file, so a forgotten temporary one would show
    // too.
    EXPECT_EQ(QDir(folder_.path()).entryList(QDir::Files).join('|'),
        "Mzdy - 0001.JPG|Mzdy - 0002.JPG|Mzdy - 0003.JPG|Mzdy - souhrn.JPG|Mzdy 2 - 0001.JPG");
}

TEST_F(ReportFiles, APasswordLocksThePdf)
{
    const QString file = folder_.filePath("tajne.pdf");
    SaveReport([&](bool endless) { return Pages(endless); }, "Mzdy", file, "heslo č. 1");
    // The complaint comes on the error output, which OutputOf appends to the standard one.
    EXPECT_TRUE(OutputOf("pdftotext", {file, "-"}).contains("Incorrect password"));
    // The password has spaces and a letter outside ASCII, so its encoding must agree with what
    // other programs expect.
    EXPECT_TRUE(OutputOf("pdftotext", {"-upw", "heslo č. 1", file, "-"}).contains("Žižkář"));
    EXPECT_TRUE(OutputOf("qpdf", {"--password=heslo č. 1", "--show-encryption", file}).contains("stream encryption method: AESv3"));
}

// 12 departments of 100 people, two on a page: the third one never fits, and is taken back to begin the next page.
TEST_F(ReportFiles, ALongPdfIsOneFileWithAllPagesAndItsOutline)
{
    constexpr int kDepartments = 12, kPeople = 100, kPages = kDepartments * kPeople / 2;
    std::vector<std::vector<Variant>> rows;
    // The dot ends the number: without it, "č1" would be found in "č12" as well.
    for (int i = 0; i < kDepartments * kPeople; ++i) rows.push_back({QString("č%1.").arg(i), QString("Dílna %1").arg(i / kPeople)});
    const auto people = MakeTable({{"Jmeno"}, {"Dilna"}}, rows);
    const auto band = [](const char* kind, const char* height, const char* text) {
        return LayoutNode{kind, kind, {{"Height", height}}, {{"Pole", "Text", {{"At", "0 0 9000 400"}, {"Text", text}}, {}}}};
    };
    const LayoutNode list{"Lide", "List", {{"Data", "Lide"}, {"Group", "Dilna"}, {"NewPage", "True"}, {"Together", "True"}},
        {band("GroupHeader", "300", "[Lide.Dilna]"), band("Row", "10000", "[Lide.Jmeno]")}};
    const LayoutNode layout{"Test", "FwReport", {{"Outline", "True"}}, {band("PageFooter", "500", "[page]/[pages]"), list}};
    // Composes anew at each call and ignores the flag, since only a PDF is written from it. The
    // table and the layout are captured by reference and must outlive the calls.
    const auto pages = [&](bool) { return Compose(layout, {{.name = "Lide", .data = people.get()}}); };

    const QString file = folder_.filePath("dlouha.pdf");
    SaveReport(pages, "Mzdy", file, "heslo");
    const QStringList texts = OutputOf("pdftotext", {"-upw", "heslo", file, "-"}).split('\f');
    // pdftotext ends each page with a form feed, so 600 pages split into 601 texts, the last one
    // empty. The assertion also guards the indexing below.
    ASSERT_EQ(texts.size(), kPages + 1);
    // Page i holds people 2i and 2i + 1: the first has č0. and č1. with 1/600, the last č1198. and
    // č1199. with 600/600.
    for (int i = 0; i < kPages; ++i)
        for (const QString& text : {QString("č%1.").arg(2 * i), QString("č%1.").arg(2 * i + 1), QString("%1/%2").arg(i + 1).arg(kPages)})
            EXPECT_TRUE(texts[i].contains(text)) << text.toStdString() << " in " << texts[i].toStdString();
    const QString json = OutputOf("qpdf", {"--password=heslo", "--json", "--json-key=outlines", file});
    const QJsonArray outline = QJsonDocument::fromJson(json.toUtf8())["outlines"].toArray();
    ASSERT_EQ(outline.size(), kDepartments);
    EXPECT_EQ(outline[11]["title"].toString(), "Dílna 11");
    // Department 11 begins with person 1100, after 550 full pages, so on page 551 counted from
    // one.
    EXPECT_EQ(outline[11]["destpageposfrom1"].toInt(), 551);

    // A full disk leaves the earlier file as it was.
    const QByteArray earlier = Read(file);
    rlimit usual{};
    getrlimit(RLIMIT_FSIZE, &usual);
    // Exceeding the limit raises this signal, which would end the process by default. When it is
    // ignored, the write merely fails with an error, as on a full disk.
    const auto handler = std::signal(SIGXFSZ, SIG_IGN);
    // Only the soft limit is lowered. An ordinary process couldn't raise the hard one again.
    const rlimit small{100'000, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &small);
    EXPECT_THROW(SaveReport(pages, "Mzdy", file), Error);
    // The limit holds for the whole process, so it must be restored before other tests write.
    // EXPECT_THROW goes on after a failure, so this line is reached either way.
    setrlimit(RLIMIT_FSIZE, &usual);
    std::signal(SIGXFSZ, handler);
    EXPECT_EQ(Read(file), earlier);
    // Nothing half-written may stay beside the earlier file.
    EXPECT_EQ(QDir(folder_.path()).entryList(QDir::Files).join('|'), "dlouha.pdf");
}

// What usual reports don't have: letters that the font lacks, signs that mean something in a PDF, every style and kind of picture
TEST_F(ReportFiles, APdfLooksLikeThePaintedPagesAndHoldsTheirTexts)
{
    // Brackets and backslashes delimit and escape strings in a PDF, the emoji takes two UTF-16
    // units, and the last name has its á composed of a letter and a combining accent.
    const QStringList texts{"(a\\b) )(", "hotovo ✓ č", "漢字 Li", "úsměv 😀!", "Dvořa\u0301k"};
    const TextStyle styles[]{{.size = 14}, {.size = 14, .underline = true}, {.size = 14, .bold = true, .italic = true, .color = 0xFFC00000},
        {.size = 14, .align = Qt::AlignRight, .underline = true, .color = 0xFF0000C0}, {.size = 14, .turned = true}};
    QImage photograph(600, 400, QImage::Format_RGB32), stamp(500, 500, QImage::Format_ARGB32_Premultiplied);
    // The gradients stay within 0 to 255: at x = 599 red is 239 before the xor, which changes just
    // its three lowest bits.
    for (int y = 0; y < photograph.height(); ++y)
        for (int x = 0; x < photograph.width(); ++x)
            photograph.setPixel(x, y, qRgb(x * 2 / 5 ^ (x * y % 7), y * 3 / 5 ^ (x * y % 5), (x + y) / 4));
    // The alpha grows from left to right with a pattern in its four lowest bits. The unsigned
    // product wraps around on purpose, and the format demands premultiplied colours.
    for (int y = 0; y < stamp.height(); ++y)
        for (int x = 0; x < stamp.width(); ++x)
            stamp.setPixel(x, y, qPremultiply(qRgba(0, 100, 0, (x / 2) ^ int((500U * x + y) * 2654435761U >> 28))));

    ReportPage page{{{PageItem::Box, {900, 900, 19000, 15500}, {}}}};
    for (int row = 0; row < texts.size(); ++row)
        for (int column = 0; column < 5; ++column) {
            // Turned text needs a narrow, tall box. Its height of 2800 still fits the distance of
            // 3000 between rows, as 3500 fits the 3900 between columns.
            const QSizeF size = styles[column].turned ? QSizeF(600, 2800) : QSizeF(3500, 600);
            page.items.push_back({PageItem::Text, {{1000. + 3900 * column, 1000. + 3000 * row}, size}, texts[row], styles[column]});
        }
    double left = 1000;
    for (const QImage& picture : {photograph, stamp, DrawCode("PAM-1001", "QR")}) {
        page.items.push_back({PageItem::Image, {left, 18000, 3500, 3500}, {}, {}, {}, {}, picture});
        left += 3800;
    }
    ReportPages pages;
    constexpr int kPages = 130; // several threads write them
    for (int i = 0; i < kPages; ++i) {
        pages.pages.emplace_back();
        pages.pages.back() = page;
    }
    const QString file = SaveReport([&](bool) { return pages; }, "Vše", folder_.filePath("vse.pdf"));
    EXPECT_TRUE(OutputOf("qpdf", {"--check", file}).contains("No syntax or stream encoding errors"));
    // Spread over 130 pages, the limit leaves about 30 kB for each, too tight for repeating the
    // pictures.
    EXPECT_LT(QFileInfo(file).size(), 4'000'000) << "pictures stand there once";
    const QString last = QString::number(kPages);
    // Reads from page 130 to the end, thus the last page alone. Form C joins the letter and its
    // combining accent, so that the name equals the "Dvořák" sought below.
    const QString found = OutputOf("pdftotext", {"-raw", "-f", last, file, "-"}).simplified().normalized(QString::NormalizationForm_C);
    // Five, once for each style. The emoji itself isn't looked for, only the word before it.
    for (const char* text : {"(a\\b) )(", "hotovo ✓ č", "漢字 Li", "úsměv", "Dvořák"})
        EXPECT_EQ(found.count(QString(text)), 5) << text << " in " << found.toStdString();

    QImage painted(827, 1170, QImage::Format_RGB32);
    painted.fill(Qt::white);
    QPainter painter(&painted);
    painter.setRenderHints(QPainter::Antialiasing | QPainter::SmoothPixmapTransform);
    // A page is 21000 units wide and becomes 827 pixels, the same size as pdftoppm draws at 100
    // dots per inch.
    painter.scale(827 / 21000., 827 / 21000.);
    PaintPage(page, painter);
    painter.end();
    OutputOf("pdftoppm", {"-r", "100", "-f", last, "-singlefile", "-png", file, folder_.filePath("vse")});
    // Blocks of about 10 by 10 pixels even out the edges of letters, which two renderers draw
    // differently, and a pixel of difference in size.
    const QSize blocks(83, 117);
    const auto blurred = [&](const QImage& image) { return image.scaled(blocks, Qt::IgnoreAspectRatio, Qt::SmoothTransformation); };
    const QImage expected = blurred(painted), shown = blurred(QImage(folder_.filePath("vse.png")));
    // If pdftoppm wrote no picture, the size is empty and the test stops before reading pixels.
    ASSERT_EQ(shown.size(), blocks);
    int worst = 0;
    for (int y = 0; y < blocks.height(); ++y)
        for (int x = 0; x < blocks.width(); ++x) {
            const QColor one = expected.pixelColor(x, y), other = shown.pixelColor(x, y);
            worst = std::max(
                {worst, std::abs(one.red() - other.red()), std::abs(one.green() - other.green()), std::abs(one.blue() - other.blue())});
        }
    // The worst single block decides, in any colour channel. A white block that turned one fifth
    // black would drop from 255 to 204, a difference of 51, and fail.
    EXPECT_LT(worst, 50);
}
