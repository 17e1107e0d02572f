// Workbooks are read back by the reader that imports use; a sheet, a query and a pivot come from one small template.
#include "base/workbook.h"
#include "reports/templates/fill_workbook.h"
#include "reports/templates/package.h"
#include "reports/templates/workbook_queries.h"
#include <QTemporaryDir>
#include <testkit.h>

namespace {

constexpr char kMain[] = "xmlns='http://schemas.openxmlformats.org/spreadsheetml/2006/main' "
                         "xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'";
constexpr char kSheetType[] = "application/vnd.openxmlformats-officedocument.spreadsheetml.";

// The relations are numbered r1, r2 and so on in the order given, and the r:id values in the parts
// depend on that order. Putting a new one anywhere but at the end renumbers those after it.
QByteArray Relations(const std::vector<std::pair<QByteArray, QByteArray>>& typesAndTargets)
{
    QByteArray text = "<Relationships xmlns='http://schemas.openxmlformats.org/package/2006/relationships'>";
    int number = 0;
    for (const auto& [type, target] : typesAndTargets)
        text += "<Relationship Id='r" + QByteArray::number(++number)
            + "' Type='http://schemas.openxmlformats.org/officeDocument/2006/relationships/" + type + "' Target='" + target + "'/>";
    return text + "</Relationships>";
}

// Sheet "Mzdy": the table Osoby (A1:D4, two rows and a totals row) filled by a query, beside it Deti (F1:F2) and sums. Sheet "Přehled":
// a pivot of the outside source "Osoby 2024".
OfficePackage Template()
{
    OfficePackage book;
    QByteArray types = "<Types xmlns='http://schemas.openxmlformats.org/package/2006/content-types'>"
                       "<Default Extension='rels' ContentType='application/vnd.openxmlformats-package.relationships+xml'/>"
                       "<Default Extension='xml' ContentType='application/xml'/>";
    for (const auto& [part, type] : std::vector<std::pair<QByteArray, QByteArray>>{{"workbook", "sheet.main"},
             {"worksheets/sheet1", "worksheet"}, {"worksheets/sheet2", "worksheet"}, {"styles", "styles"},
             {"sharedStrings", "sharedStrings"}, {"connections", "connections"}, {"tables/table1", "table"}, {"tables/table2", "table"},
             {"queryTables/queryTable1", "queryTable"}, {"pivotTables/pivotTable1", "pivotTable"},
             {"pivotCache/pivotCacheDefinition1", "pivotCacheDefinition"}, {"pivotCache/pivotCacheRecords1", "pivotCacheRecords"}})
        types += "<Override PartName='/xl/" + part + ".xml' ContentType='" + kSheetType + type + "+xml'/>";
    book.Write("[Content_Types].xml",
        types
            + "<Override PartName='/xl/drawings/drawing1.xml' ContentType='application/vnd.openxmlformats-officedocument.drawing+xml'/>"
              "<Override PartName='/xl/charts/chart1.xml' ContentType='application/vnd.openxmlformats-officedocument.drawingml.chart+xml'/>"
              "</Types>");
    book.Write("_rels/.rels", Relations({{"officeDocument", "xl/workbook.xml"}}));
    // The active tab is counted from 0, so 1 means Přehled, though Mzdy says in its own part that
    // it is selected. The pivot cache is r5 because it is the fifth relation written below.
    book.Write("xl/workbook.xml",
        QByteArray("<workbook ") + kMain
            + "><bookViews><workbookView activeTab='1'/></bookViews><sheets><sheet name='Mzdy' sheetId='1' r:id='r1'/><sheet "
              "name='Přehled' sheetId='2' r:id='r2'/></sheets>"
              "<definedNames><definedName name='Vse'>Mzdy!$B$2:$B$3</definedName></definedNames>"
              "<pivotCaches><pivotCache cacheId='1' r:id='r5'/></pivotCaches></workbook>");
    book.Write("xl/_rels/workbook.xml.rels",
        Relations({{"worksheet", "worksheets/sheet1.xml"}, {"worksheet", "worksheets/sheet2.xml"}, {"styles", "styles.xml"},
            {"connections", "connections.xml"}, {"pivotCacheDefinition", "pivotCache/pivotCacheDefinition1.xml"},
            {"sharedStrings", "sharedStrings.xml"}}));
    // Entry 0 is used by A2, inside the rows that get replaced; entry 1 is the label in A4, cut
    // into two runs that read together as Celkem.
    book.Write("xl/sharedStrings.xml",
        QByteArray("<sst ") + kMain + "><si><t>Jiná osoba</t></si><si><r><t>Cel</t></r><r><t>kem</t></r></si></sst>");
    book.Write("xl/connections.xml",
        QByteArray("<connections ") + kMain
            + "><connection id='1' name='Mzdy' type='5'><dbPr connection='Data Source=srv;Password=tajne' command='SELECT 1'/>"
              "</connection></connections>");
    // Neither of the two cell formats is one for dates, so a filled Nastup needs a format that is
    // not here yet. Format 1 is bold and used by B2 and C2.
    book.Write("xl/styles.xml",
        QByteArray("<styleSheet ") + kMain
            + "><fonts count='2'><font/><font><b/></font></fonts><fills count='1'><fill/></fills><borders count='1'><border/></borders>"
              "<cellStyleXfs count='1'><xf/></cellStyleXfs><cellXfs count='2'><xf numFmtId='0' fontId='0'/><xf numFmtId='0' fontId='1'/>"
              "</cellXfs></styleSheet>");
    const auto text = [](const char* place, const char* words) {
        return QByteArray("<c r='") + place + "' t='inlineStr'><is><t>" + words + "</t></is></c>";
    };
    // Rows 2 and 3 are the data of Osoby and row 4 its totals. H1 sums the data from outside the
    // table and H4 points at the total, so one has to stretch and the other to move when rows are
    // added. The 7 they hold is 3 + 4 from the template's own rows and is stale after filling.
    book.Write("xl/worksheets/sheet1.xml",
        QByteArray("<worksheet ") + kMain
            + "><dimension ref='A1:H4'/><sheetViews><sheetView tabSelected='1' workbookViewId='0'/></sheetViews><sheetData><row r='1'>"
            + text("A1", "Jmeno") + text("B1", "Mzda") + text("C1", "Nastup") + text("D1", "Rocne") + text("F1", "Dite")
            + "<c r='H1'><f>SUM(B2:B3)</f><v>7</v></c></row><row r='2'>"
            + "<c r='A2' t='s'><v>0</v></c>"
              "<c r='B2' s='1'><v>3</v></c><c r='C2' s='1'/><c r='D2'><f>B2*12</f><v>36</v></c>"
            + text("F2", "Staré")
            + "</row><row r='3'><c r='B3'><v>4</v></c></row><row r='4'><c r='A4' t='s'><v>1</v></c><c "
              "r='B4'><f>SUBTOTAL(109,Osoby[Mzda])</f><v>7</v></c><c r='H4'><f>B4</f><v>7</v></c></row></sheetData>"
              "<conditionalFormatting sqref='B2:B3'><cfRule type='cellIs' priority='1' operator='lessThan'><formula>0</formula></cfRule>"
              "</conditionalFormatting><hyperlinks><hyperlink ref='A2' location='Mzdy!H1'/><hyperlink ref='H1' "
              "location='Mzdy!A1'/></hyperlinks><drawing r:id='r3'/><tableParts count='2'><tablePart r:id='r1'/><tablePart "
              "r:id='r2'/></tableParts>"
              "</worksheet>");
    book.Write("xl/worksheets/_rels/sheet1.xml.rels",
        Relations({{"table", "../tables/table1.xml"}, {"table", "../tables/table2.xml"}, {"drawing", "../drawings/drawing1.xml"}}));
    // The table reaches to the totals row, D4, but its filter only to the last data row, D3, and
    // both ends must move together. Rocne has no query field: it is calculated, with a formula
    // written for the first data row.
    book.Write("xl/tables/table1.xml",
        QByteArray("<table ") + kMain
            + " id='1' name='Osoby' displayName='Osoby' ref='A1:D4' tableType='queryTable' totalsRowCount='1' connectionId='1'>"
              "<autoFilter ref='A1:D3'/><tableColumns count='4'><tableColumn id='1' name='Jmeno' queryTableFieldId='1' "
              "totalsRowLabel='Celkem'/><tableColumn id='2' name='Mzda' queryTableFieldId='2' totalsRowFunction='sum'/>"
              "<tableColumn id='3' name='Nastup' queryTableFieldId='3'/><tableColumn id='4' name='Rocne'><calculatedColumnFormula>B2*12"
              "</calculatedColumnFormula></tableColumn></tableColumns></table>");
    book.Write("xl/tables/_rels/table1.xml.rels", Relations({{"queryTable", "../queryTables/queryTable1.xml"}}));
    // Deti has neither a query nor a totals row; it is filled because a set has its name.
    book.Write("xl/tables/table2.xml",
        QByteArray("<table ") + kMain
            + " id='2' name='Deti' displayName='Deti' ref='F1:F2'><tableColumns count='1'><tableColumn id='1' name='Dite'/></tableColumns>"
              "</table>");
    book.Write("xl/queryTables/queryTable1.xml",
        QByteArray("<queryTable ") + kMain
            + " name='Osoby' connectionId='1'><queryTableRefresh nextId='4'><queryTableFields count='3'>"
              "<queryTableField id='1' name='Jmeno' tableColumnId='1'/><queryTableField id='2' name='Mzda' tableColumnId='2'/>"
              "<queryTableField id='3' name='Nastup' tableColumnId='3'/></queryTableFields></queryTableRefresh></queryTable>");
    book.Write("xl/drawings/drawing1.xml",
        "<xdr:wsDr xmlns:xdr='http://schemas.openxmlformats.org/drawingml/2006/spreadsheetDrawing' "
        "xmlns:a='http://schemas.openxmlformats.org/drawingml/2006/main'><xdr:twoCellAnchor><xdr:from><xdr:col>9</xdr:col><xdr:colOff>0"
        "</xdr:colOff><xdr:row>1</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:from><xdr:to><xdr:col>15</xdr:col><xdr:colOff>0</xdr:colOff>"
        "<xdr:row>15</xdr:row><xdr:rowOff>0</xdr:rowOff></xdr:to><xdr:graphicFrame macro=''><xdr:nvGraphicFramePr><xdr:cNvPr id='2' "
        "name='Graf'/><xdr:cNvGraphicFramePr/></xdr:nvGraphicFramePr><xdr:xfrm><a:off x='0' y='0'/><a:ext cx='0' cy='0'/></xdr:xfrm>"
        "<a:graphic><a:graphicData uri='http://schemas.openxmlformats.org/drawingml/2006/chart'><c:chart "
        "xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart' "
        "xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships' r:id='r1'/></a:graphicData></a:graphic>"
        "</xdr:graphicFrame><xdr:clientData/></xdr:twoCellAnchor></xdr:wsDr>");
    book.Write("xl/drawings/_rels/drawing1.xml.rels", Relations({{"chart", "../charts/chart1.xml"}}));
    // The series has two references, the values in c:f and the data labels in the c15 extension,
    // each beside a cache of what it showed. The cached label must be gone once any set is given,
    // even one that fits nothing.
    book.Write("xl/charts/chart1.xml",
        "<c:chartSpace xmlns:c='http://schemas.openxmlformats.org/drawingml/2006/chart'><c:chart><c:plotArea><c:barChart>"
        "<c:barDir val='col'/><c:ser><c:idx val='0'/><c:order val='0'/><c:val><c:numRef><c:f>Mzdy!$B$2:$B$3</c:f><c:numCache>"
        "<c:ptCount val='2'/><c:pt idx='0'><c:v>3</c:v></c:pt></c:numCache></c:numRef></c:val><c:extLst><c:ext>"
        "<c15:datalabelsRange xmlns:c15='http://schemas.microsoft.com/office/drawing/2012/chart'><c15:f>Mzdy!$A$2:$A$3</c15:f>"
        "<c15:dlblRangeCache><c:ptCount val='1'/><c:pt idx='0'><c:v>Starý</c:v></c:pt></c15:dlblRangeCache></c15:datalabelsRange></c:ext>"
        "</c:extLst></c:ser><c:axId val='1'/><c:axId val='2'/>"
        "</c:barChart><c:catAx><c:axId val='1'/><c:scaling/><c:axPos val='b'/><c:crossAx val='2'/></c:catAx><c:valAx><c:axId val='2'/>"
        "<c:scaling/><c:axPos val='l'/><c:crossAx val='1'/></c:valAx></c:plotArea></c:chart></c:chartSpace>");
    book.Write("xl/worksheets/sheet2.xml",
        QByteArray("<worksheet ") + kMain + "><sheetData><row r='1'><c r='F1'><f>SUM(Mzdy!B2:B3)</f><v>7</v></c></row><row r='3'>"
            + text("A3", "Jmeno") + text("B3", "Součet z Mzda") + "</row><row r='4'>" + text("A4", "Starý")
            + "<c r='B4'><v>7</v></c></row></sheetData></worksheet>");
    book.Write("xl/worksheets/_rels/sheet2.xml.rels", Relations({{"pivotTable", "../pivotTables/pivotTable1.xml"}}));
    book.Write("xl/pivotTables/pivotTable1.xml",
        QByteArray("<pivotTableDefinition ") + kMain
            + " name='Osoby 2024' cacheId='1' dataCaption='Hodnoty' rowGrandTotals='1'><location ref='A3:B5' firstHeaderRow='1' "
              "firstDataRow='1' firstDataCol='1'/><pivotFields count='2'><pivotField dataField='1'/><pivotField axis='axisRow' "
              "showAll='0'><items count='2'><item x='0'/><item t='default'/></items></pivotField></pivotFields><rowFields count='1'>"
              "<field x='1'/></rowFields><rowItems count='2'><i><x/></i><i t='grand'><x/></i></rowItems><colItems count='1'><i/></colItems>"
              "<dataFields count='1'><dataField name='Součet z Mzda' fld='0'/></dataFields></pivotTableDefinition>");
    book.Write(
        "xl/pivotTables/_rels/pivotTable1.xml.rels", Relations({{"pivotCacheDefinition", "../pivotCache/pivotCacheDefinition1.xml"}}));
    // The fields stand in another order than in the set, Mzda before Jmeno, and the source sheet
    // made for the pivot must follow this one. The source is the outside connection, so there are
    // no cells to read it from.
    book.Write("xl/pivotCache/pivotCacheDefinition1.xml",
        QByteArray("<pivotCacheDefinition ") + kMain
            + " r:id='r1' recordCount='1'><cacheSource type='external' connectionId='1'/><cacheFields count='2'><cacheField name='Mzda'>"
              "<sharedItems containsSemiMixedTypes='0' containsString='0' containsNumber='1' minValue='7' maxValue='7'/></cacheField>"
              "<cacheField name='Jmeno'><sharedItems count='1'><s "
              "v='Starý'/></sharedItems></cacheField></cacheFields></pivotCacheDefinition>");
    book.Write("xl/pivotCache/_rels/pivotCacheDefinition1.xml.rels", Relations({{"pivotCacheRecords", "pivotCacheRecords1.xml"}}));
    // The one record reads 7 and Starý: the number is stored as it is, the name as index 0 into
    // the shared items of Jmeno. With no sets, the pivot's source is expected to show this record.
    book.Write("xl/pivotCache/pivotCacheRecords1.xml",
        QByteArray("<pivotCacheRecords ") + kMain + " count='1'><r><n v='7'/><x v='0'/></r></pivotCacheRecords>");
    return book;
}

// Sets hands out pointers to the two tables held here, so a People must outlive the sets and stay
// in place while they are used.
struct People {
    MemTable table, children;
    explicit People(int count)
    {
        table.Define({{.name = "Jmeno", .type = FieldType::String}, {.name = "Mzda", .type = FieldType::Float},
            {.name = "Nastup", .type = FieldType::DateTime}});
        table.Open();
        // Row 1 is the odd one: its name has characters XML must escape and its date is null. The
        // others follow their number, so row 2 is Osoba 2 with 1002.5 and 3 May 2026.
        for (int i = 0; i < count; ++i)
            table.AppendRow({i == 1 ? QString("Malý & <syn>") : QString("Osoba %1").arg(i), 1000.5 + i,
                i == 1 ? Variant() : Variant(QDate(2026, 5, 1).addDays(i))});
        children.Define({{.name = "Dite", .type = FieldType::String}});
        children.Open();
        // There are three children whatever the count, so Deti grows on its own beside Osoby. In a
        // workbook _x0041_ stands for the letter A, so the text must be escaped on writing to be
        // read back as it was.
        for (int i = 0; i < 3; ++i) children.AppendRow({QString("_x0041_ %1").arg(i)});
    }
    std::vector<ReportSet> Sets() const
    {
        return {{.name = "dstOsoby", .data = &table}, {.name = "Deti", .data = &children}, {.name = "Osoby2024", .data = &table}};
    }
};

// To look at them in other programs: KEEP_WORKBOOKS=FOLDER
void Keep(const QByteArray& file, const QString& name)
{
    if (!qEnvironmentVariableIsSet("KEEP_WORKBOOKS")) return;
    QFile kept(qEnvironmentVariable("KEEP_WORKBOOKS") + '/' + name + ".xlsx");
    EXPECT_TRUE(kept.open(QIODevice::WriteOnly) && kept.write(file) == file.size());
}

Workbook::Rows ReadBack(const QByteArray& file, const QString& sheet)
{
    // The reader takes a path, so the bytes go through a file. It must be closed first, or part of
    // it could still sit in the buffer. The folder is deleted on return, after the rows have been
    // read.
    const QTemporaryDir folder;
    QFile stored(folder.filePath("a.xlsx"));
    if (!stored.open(QIODevice::WriteOnly)) ADD_FAILURE();
    stored.write(file);
    stored.close();
    return Workbook(stored.fileName()).ReadSheet(sheet);
}

// Row and column count from 1, as in cell addresses, and must not be 0. A cell past the end reads
// as empty text, so an expected empty text does not tell a blank cell from an absent one.
QString At(const Workbook::Rows& rows, size_t row, size_t column)
{
    return row <= rows.size() && column <= rows[row - 1].size() ? rows[row - 1][column - 1].ToText() : QString();
}

}

TEST(FillWorkbook, TablesGrowAndShrinkWithAllThatMeansThem)
{
    const QByteArray file = Template().Save();
    for (const int count : {0, 1, 2, 40}) {
        SCOPED_TRACE(count);
        const People people(count);
        const QByteArray filled = FillWorkbook(file, people.Sets());
        Keep(filled, QString("filled%1").arg(count));
        // This is the last data row on the sheet. A table needs at least one, so no people still
        // leave a blank row: 0 and 1 both give 2, while 2 gives 3 and 40 gives 41. The totals
        // follow one below.
        const int last = 1 + std::max(1, count);
        const auto rows = ReadBack(filled, "Mzdy");
        EXPECT_EQ(At(rows, 2, 1), count > 0 ? "Osoba 0" : "");
        EXPECT_EQ(At(rows, 2, 2).isEmpty(), count == 0);
        if (count > 1) {
            EXPECT_EQ(At(rows, 3, 1), "Malý & <syn>");
            EXPECT_TRUE(rows[2][2].IsNull());
            EXPECT_EQ(rows[1][2].ToDate(), QDate(2026, 5, 1));
            EXPECT_EQ(rows[1][2].GetType(), Variant::Type::DateTime); // the template had no format for it
            EXPECT_EQ(rows[2][1].ToDouble(), 1001.5);
        }
        EXPECT_EQ(At(rows, size_t(last) + 1, 1), "Celkem");
        EXPECT_EQ(At(rows, 4, 6), "_x0041_ 2"); // beside it, one row down or past its end

        const OfficePackage book(filled);
        const QByteArray sheet = book.Read("xl/worksheets/sheet1.xml"), end = QByteArray::number(last);
        // The link on A2 lay over a cell that was refilled, so it goes; the one on H1, outside the
        // tables, stays.
        EXPECT_TRUE(!sheet.contains("hyperlink ref=\"A2\"") && sheet.contains("hyperlink ref=\"H1\""));
        EXPECT_FALSE(book.Read("xl/sharedStrings.xml").contains("Jiná osoba")); // stood in a row that is filled
        EXPECT_FALSE(sheet.contains("tabSelected")); // the other one is active
        // The end of the cell right after the formula shows that the old result 7 was dropped and
        // has to be calculated again. For 40 people the range is B2:B41.
        EXPECT_TRUE(sheet.contains("<f>SUM(B2:B" + end + ")</f></c>"));
        EXPECT_TRUE(sheet.contains("<f>B" + QByteArray::number(last + 1) + "</f>"));
        EXPECT_TRUE(sheet.contains("<f>B" + end + "*12</f>"));
        EXPECT_TRUE(sheet.contains("sqref=\"B2:B" + end + "\""));
        EXPECT_TRUE(book.Read("xl/tables/table1.xml").contains("ref=\"A1:D" + QByteArray::number(last + 1) + "\""));
        EXPECT_TRUE(book.Read("xl/tables/table1.xml").contains("autoFilter ref=\"A1:D" + end + "\""));
        EXPECT_TRUE(book.Read("xl/workbook.xml").contains("Mzdy!$B$2:$B$" + end));
        EXPECT_TRUE(book.Read("xl/charts/chart1.xml").contains("Mzdy!$B$2:$B$" + end));
        EXPECT_TRUE(book.Read("xl/worksheets/sheet2.xml").contains("SUM(Mzdy!B2:B" + end + ")"));

        // The pivot's source, in the order of its columns
        const auto source = ReadBack(filled, "Data1");
        // Data1 is not in the template; it is added to hold the rows for the pivot, which had only
        // the outside source.
        EXPECT_EQ(At(source, 1, 1) + At(source, 1, 2), "MzdaJmeno");
        EXPECT_EQ(At(source, 2, 2), count > 0 ? "Osoba 0" : "");
        // The range counts the heading and at least one row, so with no people it is still A1:B2.
        EXPECT_TRUE(book.Read("xl/pivotCache/pivotCacheDefinition1.xml").contains("ref=\"A1:B" + end + "\""));
        EXPECT_FALSE(book.Has("xl/pivotCache/pivotCacheRecords1.xml"));
    }
}

TEST(FillWorkbook, LeavesNoWayToTheDatabase)
{
    const People people(2);
    // The three cases are told apart below by their number of sets: 3 that serve both tables and
    // the pivot, 0 with nothing to fill, and 1 that fits no table.
    for (const auto& sets : {people.Sets(), {}, {{.name = "Jina", .data = &people.table}}}) {
        const OfficePackage book(FillWorkbook(Template().Save(), sets));
        Keep(book.Save(), QString("other%1").arg(sets.size()));
        const auto pivotRows = ReadBack(book.Save(), "Data1");
        // With no sets at all the pivot's rows come from the template's cached record, but once
        // there are sets and none fits, the source stays blank rather than show the old people.
        EXPECT_EQ(At(pivotRows, 2, 2), sets.size() == 3 ? "Osoba 0" : sets.empty() ? "Starý" : "");
        // The first column is Mzda: 1000.5 from the set, 7 from the cached record, or nothing. The
        // size is asked first, as indexing a second row that is not there would be undefined.
        EXPECT_EQ(pivotRows.size() > 1 && pivotRows[1][0].IsNumber(), sets.size() != 1);
        for (const QString& part : book.Names()) // what pivots and charts showed was about other people
            EXPECT_TRUE(sets.empty() || !(book.Read(part).contains("Starý") || book.Read(part).contains("\"7\""))) << part.toStdString();
        // This has to hold in all three cases, also when nothing was filled. Only the content of
        // parts is searched, not their names, but a relation or content type left behind would
        // contain one of these words too.
        for (const QString& part : book.Names()) {
            const QByteArray content = book.Read(part);
            for (const char* word : {"tajne", "SELECT", "connection", "queryTable", "external"})
                EXPECT_FALSE(content.contains(word)) << part.toStdString() << ": " << word;
        }
    }
}

TEST(FillWorkbook, HeadersAreCalledInTheReportsLanguage)
{
    const People people(3);
    // The keys are the field names in lower case. Nastup is to be called name, which differs from
    // Name only by case; headings in a table must differ by more, so a 2 is added.
    const OfficePackage book(FillWorkbook(Template().Save(), people.Sets(),
        {.captions = {{"mzda", "Wage [CZK]"}, {"jmeno", "Name"}, {"nastup", "name"}}, .lockSheets = true}));
    const auto rows = ReadBack(book.Save(), "Mzdy");
    EXPECT_EQ(At(rows, 1, 1) + '|' + At(rows, 1, 2) + '|' + At(rows, 1, 3), "Name|Wage [CZK]|name2");
    const QByteArray table = book.Read("xl/tables/table1.xml"), sheet = book.Read("xl/worksheets/sheet1.xml");
    EXPECT_TRUE(table.contains("name=\"Wage [CZK]\"") && table.contains("name=\"name2\""));
    // Inside a column reference brackets are escaped with an apostrophe. The totals formula's
    // Osoby[Mzda] therefore becomes Osoby[Wage '[CZK']], where the last bracket closes the
    // reference.
    EXPECT_TRUE(sheet.contains("Osoby[Wage '[CZK']]"));
    EXPECT_TRUE(book.Read("xl/pivotTables/pivotTable1.xml").contains("name=\"Wage [CZK]\""));
    EXPECT_TRUE(sheet.contains("<sheetProtection "));
    EXPECT_FALSE(book.Read("xl/worksheets/sheet2.xml").contains("<sheetProtection ")); // its pivot is built when it is opened
}

TEST(FillWorkbook, RefusesWhatItCannotFill)
{
    EXPECT_THROW(CheckWorkbookTemplate("\xD0\xCF\x11\xE0", {}), Error); // of the older format
    OfficePackage book = Template();
    EXPECT_NO_THROW(CheckWorkbookTemplate(book.Save(), {"Osoby", "Deti"}));
    // C9 lies below the table in one of its columns, where growing rows would run into it, so
    // Osoby is refused. Deti stands in column F with nothing below it and still passes.
    book.Write("xl/worksheets/sheet1.xml",
        book.Read("xl/worksheets/sheet1.xml").replace("</sheetData>", "<row r='9'><c r='C9'><v>1</v></c></row></sheetData>"));
    EXPECT_THROW(CheckWorkbookTemplate(book.Save(), {"Osoby"}), Error);
    EXPECT_NO_THROW(CheckWorkbookTemplate(book.Save(), {"Deti"}));
    book.Write("xl/worksheets/sheet2.xml", book.Read("xl/worksheets/sheet2.xml").replace("<row r='4'>", "<row r='2000000000'>"));
    EXPECT_THROW(CheckWorkbookTemplate(book.Save(), {}), Error); // it would be filled for minutes
}

TEST(WorkbookQueries, TellNameConnectionAndCommand)
{
    OfficePackage book = Template();
    // The book is saved anew on each call, so each check sees what was last written to it. Every
    // query gives one line.
    const auto texts = [&] {
        QStringList all;
        for (const WorkbookQuery& query : ReadWorkbookQueries(book.Save()))
            all.append(query.name + '|' + query.connection + '|' + query.command);
        return all.join('\n');
    };
    // Type 5 puts OLEDB; in front of the stored text. The pivot comes after the table and is named
    // without its space.
    EXPECT_EQ(texts(),
        "Osoby|OLEDB;Data Source=srv;Password=tajne|SELECT 1\n" // the table
        "Osoby2024|OLEDB;Data Source=srv;Password=tajne|SELECT 1"); // the pivot
    QByteArray connections = book.Read("xl/connections.xml");
    // Type 1 gives ODBC; instead, and command type 3 means that the command is only a table's
    // name, which has to become a SELECT. Both replacements change connections itself, so the text
    // file case further down starts from the changed text.
    connections.replace("type='5'", "type='1'").replace("command='SELECT 1'", "commandType='3' command='dbo.Osoby'");
    book.Write("xl/connections.xml", connections);
    EXPECT_TRUE(texts().startsWith("Osoby|ODBC;Data Source=srv;Password=tajne|SELECT * FROM dbo.Osoby"));
    book.Write("xl/connections.xml", connections.replace("dbPr", "textPr")); // a text file
    EXPECT_EQ(texts(), "");
    EXPECT_THROW(ReadWorkbookQueries("\xD0\xCF\x11\xE0"), Error);
}
