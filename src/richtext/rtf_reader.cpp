// Reads RTF into a document. Damaged or cut texts give what can be read of them.
#include "base/code_pages.h"
#include "richtext/rtf.h"
#include <QHash>
#include <QTextCursor>
#include <QTextDocument>
#include <QTextList>
#include <algorithm>
#include <vector>

namespace {
// RTF measures margins and indents in twentieths of a point, so \li720 becomes a left margin of 36
// points.
constexpr int kTwipsOfPoint = 20;
constexpr int kDefaultCodePage = 1250;
// Bounds outer_, so that a text full of opening braces can't make it grow without end.
constexpr int kDeepestGroup = 1000;

// One entry of the font table. A codePage of 0 means that its charset gave none, and the page
// already in force stays.
struct RtfFont {
    QString family;
    int codePage = 0;
};

// What a closing brace undoes: Group saves a copy at "{" and brings it back at "}". Anything that
// must outlive its group, such as the font and colour tables, belongs to RtfReader instead.
struct RtfState {
    QTextCharFormat letters;
    QTextBlockFormat paragraph;
    int codePage = kDefaultCodePage;
    int unicodeSkip = 1; // letters behind \u that older readers see
    bool bullet = false;
    enum { Text, Fonts, Colors, Bullet, Nothing } destination = Text;
};

// The result 0 stands for "no page known", which Byte and Format test for before they use a font's
// page.
int CodePageOfCharset(int charset)
{
    switch (charset) {
    case 238: return 1250;
    case 204: return 1251;
    case 161: return 1253;
    case 162: return 1254;
    case 186: return 1257;
    case 0: return 1252;
    default: return 0;
    }
}

class RtfReader {
public:
    RtfReader(const QString& source, QTextDocument& document)
        : source_(source)
        , cursor_(&document)
    {
    }
    void Read();

private:
    void Group(bool opens);
    void Control();
    void Word(const QString& word, int number, bool hasNumber);
    void Format(const QString& word, int number, bool on);
    void Letter(QChar letter);
    void Byte(int byte);
    void Flush();
    void EndParagraph();
    void BeginPending();

    // A reference, so the source must outlive the reader.
    const QString& source_;
    QTextCursor cursor_;
    qsizetype at_ = 0;
    RtfState now_;
    std::vector<RtfState> outer_;
    QHash<int, RtfFont> fonts_;
    // In the order of the table, as \cf and \highlight count them. An entry without components is
    // an invalid colour and means the usual one.
    std::vector<QColor> colors_;
    QColor color_;
    // The font table entry being read, to which \fcharset and the letters of the name go.
    int font_ = 0;
    int skip_ = 0;
    QString text_; // not yet in the document
    bool pendingParagraph_ = false; // the last paragraph's end begins no further one
    bool ignorable_ = false; // behind \*
};

void RtfReader::Read()
{
    while (at_ < source_.size()) {
        const QChar c = source_[at_++];
        if (c == '{' || c == '}')
            Group(c == '{');
        else if (c == '\\')
            Control();
        else if (c != '\r' && c != '\n' && c != QChar(0)) {
            // Line ends of the source are no text. A raw character from 0x80 to 0xFF counts as a
            // byte of the code page, a higher one as the letter itself.
            if (skip_ > 0)
                --skip_;
            else if (c.unicode() >= 0x80 && c.unicode() <= 0xFF)
                Byte(c.unicode());
            else
                Letter(c);
        }
    }
    // A text cut off before its last \par or brace still has letters waiting here.
    Flush();
}

void RtfReader::Group(bool opens)
{
    // The waiting letters belong to the look before the brace, so they go out before now_ changes.
    Flush();
    skip_ = 0;
    if (opens && outer_.size() < kDeepestGroup)
        outer_.push_back(now_);
    else if (!opens && !outer_.empty()) {
        // The bullet is set inside {\*\pn\pnlvlblt...} but is meant for the paragraph around it.
        // So it is carried over when a Bullet group closes, while the rest of the state goes back.
        const bool bullet = now_.bullet;
        const bool wasBullet = now_.destination == RtfState::Bullet;
        now_ = outer_.back();
        outer_.pop_back();
        if (wasBullet) now_.bullet = bullet;
    }
}

void RtfReader::Control()
{
    if (at_ >= source_.size()) return;
    const QChar c = source_[at_];
    // A sign instead of a word: it is a single character, takes no number and swallows no blank
    // behind it.
    if (!(c >= 'a' && c <= 'z') && !(c >= 'A' && c <= 'Z')) {
        ++at_;
        if (c == '\'') {
            bool ok = false;
            // Two hex digits, so \'B7 is byte 183. If they are no number, both places are passed
            // over. In a cut text at_ may end up beyond the size, which ends the loop in Read too.
            const int byte = source_.mid(at_, 2).toInt(&ok, 16);
            at_ += 2;
            if (skip_ > 0)
                --skip_;
            else if (ok)
                Byte(byte);
        } else if (c == '*')
            ignorable_ = true;
        else if (c == '~')
            Letter(QChar(0xA0));
        else if (c == '_')
            Letter(QChar(0x2011));
        else if (c == '\r' || c == '\n')
            EndParagraph();
        else if (c == '\\' || c == '{' || c == '}') {
            if (skip_ > 0)
                --skip_;
            else
                Letter(c);
        }
        return;
    }
    qsizetype end = at_;
    while (end < source_.size() && source_[end].unicode() < 0x80 && source_[end].isLetter()) ++end;
    const QString word = source_.mid(at_, end - at_);
    qsizetype digits = end;
    if (digits < source_.size() && source_[digits] == '-') ++digits;
    while (digits < source_.size() && source_[digits] >= '0' && source_[digits] <= '9') ++digits;
    // A minus without digits is text: in "\b-x" the word is b without a number, and "-x" is read
    // as letters.
    const bool hasNumber = digits > end && source_[digits - 1] != '-';
    // Digits too many for an int give 0.
    const int number = hasNumber ? source_.mid(end, digits - end).toInt() : 0;
    at_ = hasNumber ? digits : end;
    // One blank ends the word and is swallowed; a second one is a letter of the text.
    if (at_ < source_.size() && source_[at_] == ' ') ++at_;
    Word(word, number, hasNumber);
}

void RtfReader::Word(const QString& word, int number, bool hasNumber)
{
    // \* holds for the next word alone, so it is taken back whatever that word is.
    const bool unknownMayGo = std::exchange(ignorable_, false);
    // \b and \b1 switch on, \b0 switches off.
    const bool on = !hasNumber || number != 0;
    if (word == "fonttbl")
        now_.destination = RtfState::Fonts;
    else if (word == "colortbl")
        now_.destination = RtfState::Colors;
    else if (word == "pntext" || word == "listtext")
        now_.destination = RtfState::Nothing;
    else if (word == "pn")
        now_.destination = RtfState::Bullet;
    else if (word == "pnlvlblt")
        now_.bullet = true;
    else if (word == "ansicpg")
        now_.codePage = number;
    else if (word == "uc")
        now_.unicodeSkip = number;
    else if (word == "fcharset")
        fonts_[font_].codePage = CodePageOfCharset(number);
    else if (word == "red")
        color_.setRed(std::clamp(number, 0, 255));
    else if (word == "green")
        color_.setGreen(std::clamp(number, 0, 255));
    else if (word == "blue")
        color_.setBlue(std::clamp(number, 0, 255));
    else if (word == "f" && now_.destination == RtfState::Fonts)
        font_ = number;
    else if (word == "u") {
        // Numbers above 32767 are written as negative ones; the cast brings them back, so -3913
        // becomes 0xF0B7. Letters beyond 16 bits come as two such words, whose halves meet in
        // text_.
        Letter(QChar(char16_t(number)));
        skip_ = now_.unicodeSkip;
    } else if (word == "par" || word == "sect" || word == "page" || word == "row")
        EndParagraph();
    else if (word == "tab" || word == "cell")
        Letter('\t');
    else if (word == "line")
        Letter(QChar::LineSeparator);
    else if (word == "emdash")
        Letter(QChar(0x2014));
    else if (word == "endash")
        Letter(QChar(0x2013));
    else if (word == "bullet")
        Letter(QChar(0x2022));
    else if (word == "lquote" || word == "rquote")
        Letter(QChar(word == "lquote" ? 0x2018 : 0x2019));
    else if (word == "ldblquote" || word == "rdblquote")
        Letter(QChar(word == "ldblquote" ? 0x201C : 0x201D));
    else if (unknownMayGo
        || QStringList{"stylesheet", "info", "pict", "object", "header", "footer", "footnote", "fldinst"}.contains(word)) {
        // Groups inside inherit this, and the closing brace of the group ends it.
        now_.destination = RtfState::Nothing;
    } else if (now_.destination == RtfState::Text) {
        // What was read so far keeps its old look.
        Flush();
        Format(word, number, on);
    }
}

// Word calls this for destination Text alone, with text_ already flushed, so now_.letters may
// change freely.
void RtfReader::Format(const QString& word, int number, bool on)
{
    QTextCharFormat& letters = now_.letters;
    QTextBlockFormat& paragraph = now_.paragraph;
    // Colour 0, a number outside the table and an empty entry all fail here, and the callers then
    // clear the colour.
    const auto colored = [&] { return number > 0 && number < int(colors_.size()) && colors_[number].isValid(); };
    if (word == "plain")
        letters = {};
    else if (word == "b")
        letters.setFontWeight(on ? QFont::Bold : QFont::Normal);
    else if (word == "i")
        letters.setFontItalic(on);
    else if (word == "ul")
        letters.setFontUnderline(on);
    else if (word == "ulnone")
        letters.setFontUnderline(false);
    else if (word == "strike")
        letters.setFontStrikeOut(on);
    else if (word == "super")
        letters.setVerticalAlignment(QTextCharFormat::AlignSuperScript);
    else if (word == "sub")
        letters.setVerticalAlignment(QTextCharFormat::AlignSubScript);
    else if (word == "nosupersub")
        letters.setVerticalAlignment(QTextCharFormat::AlignNormal);
    else if (word == "fs" && number > 0)
        letters.setFontPointSize(number / 2.0);
    else if (word == "f") {
        // value() adds no entry for an unknown number. The font's page goes into the state, so the
        // bytes behind \f are decoded by its charset.
        const RtfFont font = fonts_.value(number);
        if (!font.family.isEmpty()) letters.setFontFamilies({font.family});
        if (font.codePage) now_.codePage = font.codePage;
    } else if (word == "cf" && colored())
        letters.setForeground(colors_[number]);
    else if (word == "cf")
        letters.clearForeground();
    else if ((word == "highlight" || word == "cb") && colored())
        letters.setBackground(colors_[number]);
    else if (word == "highlight" || word == "cb")
        letters.clearBackground();
    else if (word == "pard") {
        // Without \pard the format and the bullet carry on into the next paragraph.
        paragraph = {};
        now_.bullet = false;
    } else if (word == "ql")
        paragraph.setAlignment(Qt::AlignLeft);
    else if (word == "qr")
        paragraph.setAlignment(Qt::AlignRight);
    else if (word == "qc")
        paragraph.setAlignment(Qt::AlignHCenter);
    else if (word == "qj")
        paragraph.setAlignment(Qt::AlignJustify);
    else if (word == "li")
        paragraph.setLeftMargin(number / double(kTwipsOfPoint));
    else if (word == "fi")
        paragraph.setTextIndent(number / double(kTwipsOfPoint));
}

// Bytes are converted one at a time, so just single-byte pages are let through; any other falls
// back to 1250. Inside the font table the entry's own page decodes its name.
void RtfReader::Byte(int byte)
{
    const int page = now_.destination == RtfState::Fonts && fonts_[font_].codePage ? fonts_[font_].codePage : now_.codePage;
    const bool known = page == 852 || (page >= 1250 && page <= 1257);
    for (const QChar c : StringToWideCP(QByteArray(1, char(byte)), known ? page : kDefaultCodePage, '?')) Letter(c);
}

// In the colour table a semicolon closes an entry: "{\colortbl ;\red255\green0\blue0;}" gives an
// invalid colour 0 and red as colour 1. Resetting color_ keeps components from leaking into the
// next entry.
void RtfReader::Letter(QChar letter)
{
    switch (now_.destination) {
    case RtfState::Text: text_ += letter; break;
    case RtfState::Fonts:
        if (letter != ';') fonts_[font_].family += letter;
        break;
    case RtfState::Colors:
        if (letter != ';') break;
        colors_.push_back(color_);
        color_ = {};
        break;
    case RtfState::Bullet:
    case RtfState::Nothing: break;
    }
}

// A new block is opened when something follows, not at \par itself. So "a\par b\par" gives two
// blocks and no empty third one.
void RtfReader::BeginPending()
{
    if (!pendingParagraph_) return;
    pendingParagraph_ = false;
    cursor_.insertBlock(QTextBlockFormat(), now_.letters);
    // The new block may still be in the list of the one before; EndParagraph decides whether it
    // gets a bullet.
    if (QTextList* list = cursor_.currentList()) list->remove(cursor_.block());
}

void RtfReader::Flush()
{
    if (text_.isEmpty()) return;
    BeginPending();
    cursor_.insertText(text_, now_.letters);
    text_.clear();
}

void RtfReader::EndParagraph()
{
    if (now_.destination != RtfState::Text) return;
    Flush();
    // After a Flush with letters this does nothing. For an empty paragraph it opens the block, so
    // "\par\par" gives two.
    BeginPending();
    if (now_.bullet) {
        QTextListFormat bullets;
        bullets.setStyle(QTextListFormat::ListDisc);
        // Neighbouring bullet paragraphs share one list; a new one starts when the block before
        // has none.
        const QTextBlock before = cursor_.block().previous();
        if (before.isValid() && before.textList())
            before.textList()->add(cursor_.block());
        else
            cursor_.createList(bullets);
    } else
        cursor_.setBlockFormat(now_.paragraph);
    pendingParagraph_ = true;
}
}

bool IsRtf(const QString& text) { return QStringView(text).trimmed().startsWith(QLatin1String("{\\rtf")); }

// Text that is no RTF goes in as plain text, so older or foreign values can be shown as well.
void ReadRtf(const QString& rtf, QTextDocument& document)
{
    document.clear();
    if (IsRtf(rtf))
        RtfReader(rtf, document).Read();
    else
        document.setPlainText(rtf);
}

QString PlainTextOfRtf(const QString& rtf)
{
    if (!IsRtf(rtf)) return rtf;
    QTextDocument document;
    ReadRtf(rtf, document);
    return document.toPlainText();
}
