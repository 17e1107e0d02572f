// Workbooks of other programs: prefixes, cells without a place, texts in pieces, dates by their format.
#include "base/error.h"
#include "base/workbook.h"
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
            "formatCode='0.00 &quot;dny&quot;'/></numFmts><cellXfs><xf numFmtId='0'/><xf numFmtId='164'/><xf numFmtId='165'/>"
            "<xf numFmtId='14'/></cellXfs></styleSheet>"},
        {"xl/worksheets/one.xml", "<worksheet><sheetData/></worksheet>"},
        {"xl/worksheets/two.xml",
            "<worksheet><sheetData><row><c t='s'><v>0</v></c><c/><c t='inlineStr'><is><t>a</t></is></c></row>"
            "<row r='3'><c r='A3' t='s'><v>1</v></c><c r='B3' s='1'><v>46143</v></c><c r='C3' s='2'><v>1.5</v></c>"
            "<c r='D3' t='b'><v>1</v></c><c r='AA3' t='str'><v>konec</v></c></row></sheetData></worksheet>"}};
    Pack(file, book);
    const Workbook read(file);
    EXPECT_EQ(read.SheetNames(), QStringList({"Jiný", "Mzdy"}));
    EXPECT_TRUE(read.ReadSheet("Jiný").empty());
    EXPECT_THROW(read.ReadSheet("Není"), Error);
    const Workbook::Rows rows = read.ReadSheet("mzdy");
    ASSERT_EQ(rows.size(), 3u);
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
}
