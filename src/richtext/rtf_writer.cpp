// Writes a document as RTF.
#include "richtext/rtf.h"
#include <QTextBlock>
#include <QTextDocument>
#include <QTextList>
#include <vector>

QString EscapeRtf(const QString& text)
{
    QString out;
    for (const QChar c : text) {
        if (c == '\\' || c == '{' || c == '}')
            out += QString("\\") + c;
        else if (c == '\t')
            out += "\\tab ";
        else if (c == QChar::LineSeparator || c == '\n')
            out += "\\line ";
        else if (c.unicode() < 0x80)
            out += c;
        else
            out += QString("\\u%1?").arg(qint16(c.unicode()));
    }
    return out;
}

namespace {
constexpr int kTwips = 20; // of a point

// The paragraphs are written first, and on the way they fill the font and colour tables; the head
// with these tables is put before them at the end. The tables and body_ are never emptied, so a
// writer serves for one document.
class RtfWriter {
public:
    QString Write(const QTextDocument& document);

private:
    void Paragraph(const QTextBlock& block);
    void Letters(const QString& text, const QTextCharFormat& format);
    int FontNumber(const QTextCharFormat& format);
    int ColorNumber(const QBrush& brush); // 0: the usual one

    QStringList fonts_;
    std::vector<QColor> colors_;
    QString body_;
};

// The number is the position in fonts_, which therefore may only grow at its end. Of several
// families the first is kept; -1 means that none is set, since 0 is a valid font.
int RtfWriter::FontNumber(const QTextCharFormat& format)
{
    const QStringList families = format.fontFamilies().toStringList();
    if (families.isEmpty()) return -1;
    if (!fonts_.contains(families.first())) fonts_ += families.first();
    return int(fonts_.indexOf(families.first()));
}

// Numbers start at 1, because the table begins with an empty entry 0 for the usual colour: the
// first colour stored returns 1.
int RtfWriter::ColorNumber(const QBrush& brush)
{
    if (brush.style() == Qt::NoBrush) return 0;
    const auto known = std::find(colors_.begin(), colors_.end(), brush.color());
    if (known != colors_.end()) return int(known - colors_.begin()) + 1;
    colors_.push_back(brush.color());
    return int(colors_.size());
}

void RtfWriter::Letters(const QString& text, const QTextCharFormat& format)
{
    QString look;
    if (const int font = FontNumber(format); font >= 0) look += QString("\\f%1").arg(font);
    // RTF counts sizes in half points, so 10.5 becomes \fs21.
    if (format.fontPointSize() > 0) look += QString("\\fs%1").arg(qRound(format.fontPointSize() * 2));
    // RTF knows just bold or not; from DemiBold up it is bold.
    if (format.fontWeight() >= QFont::DemiBold) look += "\\b";
    if (format.fontItalic()) look += "\\i";
    if (format.fontUnderline()) look += "\\ul";
    if (format.fontStrikeOut()) look += "\\strike";
    if (format.verticalAlignment() == QTextCharFormat::AlignSuperScript) look += "\\super";
    if (format.verticalAlignment() == QTextCharFormat::AlignSubScript) look += "\\sub";
    if (const int color = ColorNumber(format.foreground())) look += QString("\\cf%1").arg(color);
    if (const int color = ColorNumber(format.background())) look += QString("\\highlight%1").arg(color);
    // The braces end the look with its letters, so nothing has to be switched off afterwards.
    body_ += look.isEmpty() ? EscapeRtf(text) : "{" + look + " " + EscapeRtf(text) + "}";
}

void RtfWriter::Paragraph(const QTextBlock& block)
{
    const QTextBlockFormat format = block.blockFormat();
    // Resets what the paragraph before has set; left alignment then needs no word of its own.
    body_ += "\\pard";
    if (format.alignment() & Qt::AlignRight)
        body_ += "\\qr";
    else if (format.alignment() & Qt::AlignHCenter)
        body_ += "\\qc";
    else if (format.alignment() & Qt::AlignJustify)
        body_ += "\\qj";
    // A margin of 36 points becomes \li720.
    if (format.leftMargin() > 0) body_ += QString("\\li%1").arg(qRound(format.leftMargin() * kTwips));
    if (format.textIndent() != 0) body_ += QString("\\fi%1").arg(qRound(format.textIndent() * kTwips));
    // Behind a word a blank ends it, behind a bracket it would be a letter of the text.
    body_ += block.textList() ? "{\\pntext\\'B7\\tab}{\\*\\pn\\pnlvlblt{\\pntxtb\\'B7}}" : " ";
    // A fragment is a run of letters with one format. An empty block has none and leaves just its
    // \par.
    for (auto it = block.begin(); !it.atEnd(); ++it) Letters(it.fragment().text(), it.fragment().charFormat());
    body_ += "\\par\r\n";
}

QString RtfWriter::Write(const QTextDocument& document)
{
    // Has to come before the head, which lists the fonts and colours met here.
    for (QTextBlock block = document.begin(); block.isValid(); block = block.next()) Paragraph(block);
    QString head = "{\\rtf1\\ansi\\ansicpg1250\\uc1";
    if (!fonts_.isEmpty()) {
        head += "{\\fonttbl";
        // Charset 238 stands for code page 1250, the one the head names.
        for (int i = 0; i < fonts_.size(); ++i) head += QString("{\\f%1\\fnil\\fcharset238 %2;}").arg(i).arg(EscapeRtf(fonts_[i]));
        head += "}";
    }
    if (!colors_.empty()) {
        // The lone semicolon is the empty colour 0, which ColorNumber counts on.
        head += "{\\colortbl ;";
        for (const QColor& c : colors_) head += QString("\\red%1\\green%2\\blue%3;").arg(c.red()).arg(c.green()).arg(c.blue());
        head += "}";
    }
    return head + "\r\n" + body_ + "}";
}
}

QString WriteRtf(const QTextDocument& document) { return RtfWriter().Write(document); }
