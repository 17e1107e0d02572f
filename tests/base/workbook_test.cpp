// Workbooks of other programs: prefixes, cells without a place, texts in pieces, dates by their format.
#include "base/error.h"
#include "base/old_workbook.h"
#include "base/workbook.h"
#include <QFile>
#include <QTemporaryDir>
#include <minizip/zip.h>
#include <testkit.h>

namespace {

void Pack(const QString& file, const std::vector<std::pair<const char*, QByteArray>>& parts)
{
    const zipFile zip = zipOpen(file.toUtf8().constData(), APPEND_STATUS_CREATE);
    for (const auto& [name, content] : parts) {
        zipOpenNewFileInZip(zip, name, nullptr, nullptr, 0, nullptr, 0, nullptr, Z_DEFLATED, Z_DEFAULT_COMPRESSION);
        zipWriteInFileInZip(zip, content.constData(), unsigned(content.size()));
        zipCloseFileInZip(zip);
    }
    zipClose(zip, nullptr);
}

// Numbers as files keep them, each as long as its type
template <typename... Number> QByteArray Bytes(Number... numbers)
{
    QByteArray bytes;
    (bytes.append(reinterpret_cast<const char*>(&numbers), sizeof numbers), ...);
    return bytes;
}
using Byte = quint8;
using Short = quint16;
using Long = quint32;

QByteArray Record(Short kind, const QByteArray& content = {}) { return Bytes(kind, Short(content.size())) + content; }

// A workbook of the old kind is a small disk: sectors in chains, and a directory. This one holds another workbook, too.
QByteArray OldFile(QByteArray stream)
{
    constexpr Long kSector = 512, kEnd = 0xFFFFFFFE, kNone = 0xFFFFFFFF, kSectors = 8;
    stream.resize(kSectors * kSector);
    QByteArray header("\xD0\xCF\x11\xE0\xA1\xB1\x1A\xE1", 8), chains = Bytes(kEnd, kEnd), directory;
    header += QByteArray(16, 0) + Bytes(Short(0x3E), Short(3), Short(0xFFFE), Short(9), Short(6)) + QByteArray(10, 0)
        + Bytes(Long(1), Long(1), Long(0), Long(4096), kEnd, Long(0), kEnd, Long(0), Long(0)) + QByteArray(108 * 4, '\xFF');
    for (Long sector = 0; sector < kSectors; ++sector) chains += Bytes(sector + 1 == kSectors ? kEnd : sector + 3);
    const auto add = [&](const QString& name, Byte type, Long next, Long below, Long first) {
        QByteArray letters(reinterpret_cast<const char*>(name.utf16()), name.size() * 2);
        letters.resize(64);
        directory += letters + Bytes(Short(name.size() * 2 + 2), type, Byte(1), kNone, next, below) + QByteArray(36, 0)
            + Bytes(first, Long(type == 2 ? kSectors * kSector : 0), Long(0));
    };
    add("Root Entry", 5, kNone, 1, kEnd);
    add("Workbook", 2, 2, kNone, 2);
    add("Vložený", 1, kNone, 3, 0);
    add("Workbook", 2, kNone, kNone, 0);
    return header + chains + QByteArray(kSector - chains.size(), '\xFF') + directory + stream;
}

QByteArray OldBook()
{
    const QByteArray begin = Record(0x809, Bytes(Short(0x600), Short(5), Long(0), Long(0), Long(0))), end = Record(0x0A);
    const auto styled = [](Short format) { return Record(0xE0, Bytes(Short(0), format) + QByteArray(16, 0)); };
    const auto globals = [&](Long sheet) { // a text that goes on in another record, with wider letters from there on
        return begin + styled(0) + styled(14) + Record(0x85, Bytes(sheet, Byte(0), Byte(0), Byte(4), Byte(0)) + "Mzdy")
            + Record(0xFC, Bytes(Long(2), Long(2), Short(3), Byte(0)) + "abc" + Bytes(Short(6), Byte(0)) + "Dvo")
            + Record(0x3C, Bytes(Byte(1), Short(0x159), Short('k'), Short('a'))) + end;
    };
    const auto cell = [](Short row, Short column, Short style) { return Bytes(row, column, style); };
    return OldFile(globals(Long(globals(0).size())) + begin + Record(0xFD, cell(0, 0, 0) + Bytes(Long(1)))
        + Record(0x203, cell(0, 2, 1) + Bytes(46143.0))
        + Record(0xBD, Bytes(Short(2), Short(0), Short(0), Long(42 << 2 | 2), Short(0), Long(150 << 2 | 3), Short(1)))
        + Record(0x06, cell(2, 3, 0) + Bytes(7.5) + QByteArray(8, 0))
        + Record(0x06, cell(2, 4, 0) + Bytes(Long(0), Short(0), Short(0xFFFF)) + QByteArray(8, 0))
        + Record(0x207, Bytes(Short(2), Byte(0)) + "ok") + Record(0x205, cell(3, 1, 0) + Bytes(Byte(7), Byte(1))) + end);
}

QString TextOf(const Workbook::Rows& rows)
{
    QStringList lines;
    for (const std::vector<Variant>& row : rows) {
        QStringList cells;
        for (const Variant& cell : row) cells += cell.ToText();
        lines += cells.join('|');
    }
    return lines.join('\n');
}

}

TEST(Workbook, PatternsShowTheSameThere)
{
    const struct {
        const char* pattern;
        double value;
        const char* written;
    } cases[] = {
        {",0.00", 5, "#,##0.00"},
        {",0.##;-,0.##; ", 7.5, "#,##0.##;\"-\"#,##0.##;\" \""},
        {",0.##;-,0.##; ", 8, "#,##0;\"-\"#,##0;\" \""}, // else "8,"
        {"0000/00", 202605, "0000\"/\"00"},
        {"#,##0.0#;;#", 1, "#,##0.0#;-#,##0.0#;#"},
        {"0.00 'Kč'", 1, "0.00\" Kč\""},
        {"dd.mm.yyyy", 1, ""},
        {"", 1, ""},
    };
    for (const auto& c : cases) EXPECT_EQ(WorkbookPattern(c.pattern, c.value), c.written) << c.pattern;
}

TEST(Workbook, ReadsWhatOtherProgramsWrite)
{
    const QTemporaryDir folder;
    const QString file = folder.filePath("sešit.xlsx");
    const std::vector<std::pair<const char*, QByteArray>> book{
        {"xl/workbook.xml",
            "<x:workbook xmlns:x='m' xmlns:r='r'><x:sheets><x:sheet name='Jiný' sheetId='1' r:id='a'/>"
            "<x:sheet name='Mzdy' sheetId='2' r:id='b'/></x:sheets></x:workbook>"},
        {"xl/_rels/workbook.xml.rels",
            "<Relationships><Relationship Id='b' Target='/xl/worksheets/two.xml'/>"
            "<Relationship Id='a' Target='worksheets/one.xml'/></Relationships>"},
        {"xl/sharedStrings.xml",
            "<sst><si><t>Nov\xC3\xA1k</t></si><si><r><t xml:space='preserve'>dva </t></r><r><t>kusy_x000D_</t></r></si></sst>"},
        {"xl/styles.xml",
            "<styleSheet><numFmts><numFmt numFmtId='164' formatCode='d. mmmm yyyy'/><numFmt numFmtId='165' "
            "formatCode='0.00 &quot;dny&quot;'/><numFmt numFmtId='166' formatCode='[hh]:mm'/></numFmts><cellXfs><xf numFmtId='0'/><xf "
            "numFmtId='164'/><xf numFmtId='165'/>"
            "<xf numFmtId='14'/><xf numFmtId='20'/><xf numFmtId='166'/></cellXfs></styleSheet>"},
        {"xl/worksheets/one.xml", "<worksheet><sheetData/></worksheet>"},
        {"xl/worksheets/two.xml",
            "<worksheet><sheetData><row><c t='s'><v>0</v></c><c/><c t='inlineStr'><is><t>a</t></is></c></row>"
            "<row r='3'><c r='A3' t='s'><v>1</v></c><c r='B3' s='1'><v>46143</v></c><c r='C3' s='2'><v>1.5</v></c>"
            "<c r='D3' t='b'><v>1</v></c><c r='AA3' t='str'><v>konec</v></c></row><row><c s='4'><v>0.3125</v></c>"
            "<c s='5'><v>1.51041666666667</v></c><c s='5'><v>-0.0625</v></c><c s='4'><v>46143.3125</v></c><c t='e'><v>#N/A</v></c>"
            "<c><f>A1*2</f><v/></c><c t='str'><f>IF(1,\"\")</f><v></v></c></row></sheetData></worksheet>"}};
    Pack(file, book);
    const Workbook read(file);
    EXPECT_EQ(read.SheetNames(), QStringList({"Jiný", "Mzdy"}));
    EXPECT_TRUE(read.ReadSheet("Jiný").empty());
    EXPECT_THROW(read.ReadSheet("Není"), Error);
    const Workbook::Rows rows = read.ReadSheet("mzdy");
    ASSERT_EQ(rows.size(), 4u);
    ASSERT_EQ(rows[0].size(), 3u);
    EXPECT_EQ(rows[0][0].ToText(), "Novák");
    EXPECT_TRUE(rows[0][1].IsNull());
    EXPECT_EQ(rows[0][2].ToText(), "a");
    EXPECT_TRUE(rows[1].empty());
    ASSERT_EQ(rows[2].size(), 27u);
    EXPECT_EQ(rows[2][0].ToText(), "dva kusy\r");
    EXPECT_EQ(rows[2][1].ToDate(), QDate(2026, 5, 1));
    EXPECT_EQ(rows[2][2].ToDouble(), 1.5);
    EXPECT_EQ(rows[2][3].GetType(), Variant::Type::Boolean);
    EXPECT_EQ(rows[2][26].ToText(), "konec");
    EXPECT_EQ(TextOf({rows[3]}), "7:30:00|36:15:00|-1:30:00|01.05.2026 07:30:00|#N/A|=A1*2") << "nothing that stands there is lost";

    // What is damaged is refused, never read in part.
    const std::pair<const char*, QByteArray> damaged[] = {{"xl/workbook.xml", "<workbook><sheets"}, {"xl/worksheets/two.xml", "<worksheet"},
        {"xl/worksheets/two.xml", "<worksheet><sheetData><row r='9999999'/></sheetData></worksheet>"},
        {"xl/worksheets/two.xml", "<worksheet><sheetData><row><c t='s'><v>7</v></c></row></sheetData></worksheet>"}};
    for (const auto& [name, content] : damaged) {
        auto other = book;
        for (auto& part : other)
            if (QByteArrayView(part.first) == name) part.second = content;
        Pack(file, other);
        EXPECT_THROW(Workbook(file).ReadSheet("Mzdy"), Error) << content.constData();
    }
    EXPECT_THROW(Workbook(folder.path()), Error);

    // A small file may hold more cells than there is memory.
    for (const auto& [rows, columns] : {std::pair(100'000, 10), {500, 16'384}}) {
        auto large = book;
        const QByteArray row = "<row>" + QByteArray("<c><v>1</v></c>").repeated(columns) + "</row>";
        large.back().second = "<worksheet><sheetData>" + row.repeated(rows) + "</sheetData></worksheet>";
        Pack(file, large);
        if (columns == 10)
            EXPECT_EQ(Workbook(file).ReadSheet("Mzdy").size(), size_t(rows));
        else
            EXPECT_THROW(Workbook(file).ReadSheet("Mzdy"), Error);
    }
}

TEST(Workbook, ReadsTheOldKindAndRefusesDamagedFiles)
{
    const QTemporaryDir folder;
    const auto open = [&](const QByteArray& content) {
        QFile file(folder.filePath("starý.xls"));
        EXPECT_TRUE(file.open(QIODevice::WriteOnly) && file.write(content) == content.size());
        file.close();
        return Workbook(file.fileName());
    };
    const QByteArray whole = OldBook();
    EXPECT_EQ(open(whole).SheetNames(), QStringList("Mzdy"));
    EXPECT_EQ(TextOf(open(whole).ReadSheet("mzdy")), "Dvořka||01.05.2026\n\n42|1,5||7,5|ok\n|#DIV/0!");
    EXPECT_THROW(open(whole.left(whole.size() / 2)), Error);

    // Each byte as it may be damaged: whatever is read then, it ends, and throws nothing else.
    for (qsizetype place = 8; place < whole.size(); ++place)
        for (const char change : {'\x01', '\x80', '\xFF'}) {
            QByteArray damaged = whole;
            damaged[place] = char(damaged[place] ^ change);
            try {
                const OldWorkbook book(damaged);
                for (int sheet = 0; sheet < book.SheetNames().size(); ++sheet) book.ReadSheet(sheet);
            } catch (const Error&) {
            }
        }
}
