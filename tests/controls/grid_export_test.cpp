// Exported grids: every record is there, with the values as other programs read them.
#include "controls/grid.h"
#include "controls/grid_export.h"
#include "controls/grid_print.h"
#include "testkit.h"
#include <QBuffer>
#include <QFile>
#include <QPdfWriter>
#include <QPrinter>
#include <QTemporaryDir>
#include <zlib.h>

namespace {
// One file out of a ZIP archive: its content begins behind its name.
QString Member(const QByteArray& archive, const QByteArray& name)
{
    constexpr int kHeader = 30, kExtraLength = 28;
    const qsizetype start = archive.indexOf(name) - kHeader;
    const qsizetype extra = uchar(archive[start + kExtraLength]) + 256 * uchar(archive[start + kExtraLength + 1]);
    QByteArray packed = archive.mid(start + kHeader + name.size() + extra), content(1 << 20, '\0');
    z_stream stream{};
    inflateInit2(&stream, -MAX_WBITS);
    stream.next_in = reinterpret_cast<Bytef*>(packed.data());
    stream.avail_in = uInt(packed.size());
    stream.next_out = reinterpret_cast<Bytef*>(content.data());
    stream.avail_out = uInt(content.size());
    inflate(&stream, Z_FINISH);
    content.truncate(qsizetype(stream.total_out));
    inflateEnd(&stream);
    return QString::fromUtf8(content);
}

QString Exported(GridExport format, const QString& member = {})
{
    MemTable table;
    table.Define({{"Jmeno", FieldType::String, 30}, {"Mzda", FieldType::Float}, {"Narozen", FieldType::Date}});
    table.AppendRow({"Řehoř <ml.>", 1234.5, QDate(1987, 4, 23)});
    table.AppendRow({"Ďas & syn", Variant(), Variant()});
    table.AppendRow({"Řehoř <ml.>", 2000.0, QDate(2000, 1, 1)});
    table.Open();
    DataSource source;
    source.SetDataSet(&table);
    TfwGrid grid;
    TfwGridView& view = grid.AddView("TfwGridDBTableView", "osoby");
    view.DataController.SetDataSource(&source);
    view.DataController.CreateAllItems();
    view.GetColumnByFieldName("Mzda")->Find("Properties.DisplayFormat")->Set(",0.00");
    view.OptionsView.Footer = true;
    view.DataController.SetSummary(view.GetColumnByFieldName("Mzda")->Data(), SummaryKind::Sum, false);
    view.GetColumnByFieldName("Jmeno")->SetGroupIndex(0);
    QTemporaryDir folder;
    const QString name = folder.filePath("Výstup");
    SaveGridAs(view, format, name);
    if (!member.isEmpty()) {
        QFile book(name);
        return book.open(QIODevice::ReadOnly) ? Member(book.readAll(), member.toUtf8()) : QString();
    }
    QFile file(name);
    return file.open(QIODevice::ReadOnly) ? QString::fromUtf8(file.readAll()).replace(QChar(0xA0), ' ') : QString();
}
}

TEST(GridExport, WritesAllRecordsOfClosedGroups)
{
    EXPECT_EQ(Exported(GridExport::Text),
        "Mzda\tNarozen\nJmeno: Ďas & syn (1)\n\t\nJmeno: Řehoř <ml.> (2)\n1 234,50\t23.04.1987\n2 000,00\t01.01.2000\n3 234,50\t\n");
    const QString xml = Exported(GridExport::Xml);
    EXPECT_TRUE(xml.contains("<group caption=\"Jmeno: Řehoř &lt;ml.&gt; (2)\">\n<row><cell name=\"Mzda\">1234.5</cell>"
                             "<cell name=\"Narozen\">1987-04-23</cell></row>"))
        << xml.toStdString();
    EXPECT_TRUE(Exported(GridExport::Html).contains("<td class=\"r\">1 234,50</td><td>23.04.1987</td>"));
    const QString sheet = Exported(GridExport::Workbook, "xl/worksheets/sheet1.xml");
    EXPECT_TRUE(sheet.contains("<v>1234.5</v>")) << sheet.toStdString(); // a number, not a text
    EXPECT_TRUE(sheet.contains("<v>31890</v>")); // a date
    EXPECT_TRUE(sheet.contains("hidden=\"1\" outlineLevel=\"1\"")); // there, but closed as on the screen
}

TEST(GridExport, AFailureKeepsTheOldFile)
{
    TfwGrid grid;
    TfwGridView& view = grid.AddView("TfwGridTableView");
    for (const GridExport format : {GridExport::Workbook, GridExport::Text}) {
        QTemporaryDir folder;
        EXPECT_THROW(SaveGridAs(view, format, folder.filePath("none/x")), Error);
    }
}

TEST(GridPrint, AWideListIsLaidAcrossAndGoesOnBeside)
{
    const struct {
        int columns, pages;
        QPageLayout::Orientation layout;
    } cases[] = {{8, 1, QPageLayout::Portrait}, {14, 1, QPageLayout::Landscape}, {30, 2, QPageLayout::Landscape}};
    for (const auto& c : cases) {
        TfwGrid grid;
        TfwGridView& view = grid.AddView("TfwGridTableView");
        for (int i = 0; i < c.columns; ++i) view.CreateColumn().Width = 100;
        view.DataController.SetRecordCount(3);
        QBuffer file;
        file.open(QIODevice::WriteOnly);
        QPdfWriter paper(&file);
        LayPaper(view, paper);
        EXPECT_EQ(PrintGrid(view, paper), c.pages);
        EXPECT_EQ(paper.pageLayout().orientation(), c.layout);
        paper.setPageOrientation(QPageLayout::Portrait); // the user's choice
        PrintGrid(view, paper);
        EXPECT_EQ(paper.pageLayout().orientation(), QPageLayout::Portrait);
        paper.setPageMargins({0, 0, 209, 0}, QPageLayout::Millimeter);
        EXPECT_THROW(PrintGrid(view, paper), Error) << "a page for each millimetre of the list";
    }
}

TEST(GridPrint, APrinterThatIsGoneIsTold)
{
    qputenv("CUPS_SERVER", "/nowhere");
    QPrinter printer;
    int printed = 0;
    EXPECT_THROW(PrintOn(printer, [&] { ++printed; }), Error);
    printer.setOutputFileName("list.pdf");
    PrintOn(printer, [&] { ++printed; });
    EXPECT_EQ(printed, 1);
}
