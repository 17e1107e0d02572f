// Payslips for a dot-matrix printer, printed into a file and read as such a printer does.
#include "../manager/report_test.h"
#include "base/code_pages.h"
#include "reports/procedures/matrix_payslips.h"
#include <QFile>
#include <QRegularExpression>
#include <QTemporaryDir>

// Print builds the payslips, prints them all into one file in a temporary folder and hands that
// file back as lines, so the tests compare whole rows and character columns.
struct MatrixTest : ReportTest {
    QTemporaryDir folder;
    // Taken from folder, so it has to be declared after it.
    const QString file = folder.filePath("vp.txt");

    // The bytes are in code page 852. "no file" stands for a file that can't be opened, which is
    // how a test sees that nothing has been written yet.
    QString Written() const
    {
        QFile written(file);
        return written.open(QIODevice::ReadOnly) ? StringToWideCP(written.readAll(), 852) : "no file";
    }
    QStringList Print(const char* code, int margin = 0, bool sample = false) const
    {
        const MatrixPayslips slips({.code = code, .parameters = {{"OBDOBI", 202604}}}, {}, sample);
        TMatrixPrinter printer;
        printer.Open(file);
        for (int i = 0; i < slips.Count(); ++i) slips.Print(i, printer, margin);
        printer.Close(false);
        // The letter switches take no place on paper; left in, they would shift the columns that
        // the tests count.
        return Written().remove(QRegularExpression("[\x0F\x12]")).split("\r\n"); // narrow and usual letters
    }
};

// The first employee is paid to his account, which leaves the least room for the amount.
TEST_F(MatrixTest, ItemsKeepTheirColumns)
{
    const auto give = [](double amount) {
        GetDB().Run("UPDATE vpaVyplPaska SET vpaPen=@amount WHERE vpa_obdId=202604 AND vpa_kdaId=1001 AND (vpaHod>0 OR vpa_mdkodId=7903)",
            {{"amount", amount}});
    };
    // Rows 4 to 30 of the first payslip, cut but not trimmed, so that alignment counts too. Blank
    // cells are dropped, which makes last() the lowest filled one.
    const auto column = [](const QStringList& lines, int from, int width) {
        QStringList found;
        for (const QString& line : lines.mid(4, 27))
            if (const QString text = line.mid(from, width); !text.trimmed().isEmpty()) found.append(text);
        return found;
    };
    // The earned column has 9 places, the paid one 7. An amount first loses its space between
    // thousands, then its decimals, and then turns into crosses: 123456,50 fits 9 places but is
    // rounded to 123457 in 7.
    const std::tuple<double, const char*, const char*> cases[] = {
        {1234.5, " 1 234,50", "K výplatě na účet 1234,50"},
        {123456.5, "123456,50", "K výplatě na účet  123457"},
        {1234567.5, "  1234568", "K výplatě na účet 1234568"},
        {1234567890, "#########", "K výplatě na účet #######"},
    };
    for (const auto& [amount, earned, paid] : cases) {
        give(amount);
        const QStringList lines = Print("pam792");
        EXPECT_EQ(lines[0], "Pechánek Vladimír          HS: 100 Vedení a správa            Ukázková strojírna");
        EXPECT_EQ(lines[1], "1001                       ZP: 111 VZP ČR                                2026/04");
        EXPECT_EQ(column(lines, 51, 9).last(), earned);
        EXPECT_EQ(column(lines, 111, 99).last(), paid);
        EXPECT_TRUE(lines[36].startsWith("Lacinková Klára ")) << lines[36].toStdString();
    }
}

TEST_F(MatrixTest, FormsAreFilledIn)
{
    const QStringList paper = Print("pam7921", 3);
    EXPECT_EQ(paper[5].trimmed(), "Pechánek Vladimír");
    EXPECT_EQ(paper[20].mid(3), "                                   152,0          22      1084,82         122232");
    EXPECT_EQ(paper[36 + 5].trimmed(), "Lacinková Klára                                                     zvýh   1267");
    EXPECT_EQ(Print("pam7922")[24 + 5].left(17), " Lacinková Klára ");
    const QStringList sample = Print("pam7921", 0, true);
    // 36 line breaks and what follows the last of them.
    EXPECT_EQ(sample.size(), 37);
    EXPECT_EQ(sample[2], "  99999             MM/RRRR 999990000#######   999990000   999990000   999990000");
}

TEST_F(MatrixTest, NothingIsPrintedOverAnotherText)
{
    const auto error = [](const std::function<void()>& action) {
        try {
            action();
        } catch (const Error& e) {
            return e.Text();
        }
        return QString("none");
    };
    TMatrixPrinter printer;
    printer.Open(file);
    printer.ResetPrinter();
    // Takes columns 2 to 7: both the hard space and the escape character come out as plain spaces,
    // so column 7 is occupied.
    printer.PrintAt(0, 2, "Žluť\u00A0\x1B");
    EXPECT_EQ(error([&] { printer.PrintAt(0, 7, "x"); }), "Chybná pozice sloupce !!!\rřádek 0, sloupec 7");
    // Column 0 is accepted again after this, and the x lands right behind the text.
    printer.NewLines(0);
    printer.PrintAt(0, 0, "x");
    printer.NewLines(1);
    EXPECT_EQ(error([&] { printer.PrintAt(0, 7, "x"); }), "Chybná pozice řádku !!! \rřádek 0, sloupec 7");
    EXPECT_EQ(Written(), "no file") << "half a file";
    printer.Close(true);
    // Close(true) ends with a form feed. The two refused calls left nothing behind.
    EXPECT_EQ(Written(), "\x1B@  Žluť  x\r\n\x0C");
    EXPECT_NE(error([&] { printer.Open(folder.path()); }), "none");
}
