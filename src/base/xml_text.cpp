#include "base/xml_text.h"
#include "base/code_pages.h"
#include "base/error.h"
#include "base/texts.h"
#include <QRegularExpression>
#include <algorithm>

XmlText::Element::Element(XmlText& xml, const QString& name, const Attributes& attributes)
    : xml_(xml)
    , name_(name)
{
    xml.EndTag();
    xml.text_ += '<' + name;
    xml.place_ += '/' + name;
    xml.inTag_ = true;
    for (const auto& [attribute, value] : attributes) xml.AddAttribute(attribute, value);
}

XmlText::Element::~Element() { xml_.Close(name_); }

void XmlText::EndTag()
{
    if (std::exchange(inTag_, false)) text_ += QLatin1StringView(">\r\n");
}

void XmlText::Close(const QString& name)
{
    text_ += std::exchange(inTag_, false) ? QStringLiteral("/>\r\n") : "</" + name + ">\r\n";
    place_.chop(name.size() + 1);
}

void XmlText::AddAttribute(const QString& name, const QString& value)
{
    if (!value.isEmpty()) text_ += ' ' + name + "=\"" + XmlEscape(VisibleText(value)) + '"';
}

void XmlText::Add(const QString& name, const QString& value, const Attributes& attributes)
{
    const Element element(*this, name, attributes);
    if (value.isEmpty()) return;
    inTag_ = false;
    text_ += '>' + XmlEscape(VisibleText(value, true));
}

void XmlText::AddSecret(const QString& name, const QString& value)
{
    const Element element(*this, name);
    inTag_ = false;
    text_ += '>' + XmlEscape(value);
}

void XmlText::Insert(const QString& xml)
{
    EndTag();
    text_ += xml;
}

QByteArray XmlText::Bytes(Coding coding) const
{
    const QByteArray declaration = "<?xml version=\"1.0\"";
    if (coding == Coding::Silent) return declaration + "?>\r\n" + text_.toUtf8();
    if (coding == Coding::Utf8) return declaration + " encoding=\"UTF-8\"?>\r\n" + text_.toUtf8();
    constexpr char kLacking = '\x1A'; // stands in no document
    const QList<uint> letters = text_.normalized(QString::NormalizationForm_C).toUcs4(); // one byte each
    const QByteArray encoded = WideToStringCP(text_, 1250, kLacking);
    QByteArray bytes = declaration + " encoding=\"Windows-1250\"?>\r\n";
    bytes.reserve(bytes.size() + encoded.size());
    for (qsizetype i = 0; i < encoded.size(); ++i)
        if (encoded[i] == kLacking)
            bytes += "&#" + QByteArray::number(letters[i]) + ';';
        else
            bytes += encoded[i];
    return bytes;
}

XmlTable::Words XmlTable::AnyOf(const QStringList& words)
{
    return [words](const QString& word) { return words.contains(word); };
}

XmlTable::XmlTable(const char* text, const QString& prefix)
{
    static const QRegularExpression kLine(
        R"x(^( *)([@+]?)([\w:]+)([!?]?)(?: *= *(?:"([^"]+)"|(\w+)))?(?: +:(\w+))?((?: *\[[^\]]+\])*) *$)x");
    static const QRegularExpression kWords(R"(\[([^\]]+)\])");
    std::vector<std::vector<Line>*> levels{&lines_};
    for (const QString& line : QString::fromUtf8(text).split('\n', Qt::SkipEmptyParts)) {
        const auto found = kLine.match(line);
        const size_t level = size_t(found.capturedLength(1)) / 2;
        if (!found.hasMatch() || level >= levels.size()) throw Error("XmlTable: " + line);
        const QString mark = found.captured(2) + found.captured(4);
        Line read{.name = found.captured(3),
            .column = found.captured(5) + found.captured(6),
            .form = found.captured(7),
            .mark = mark.isEmpty() ? QChar() : mark[0],
            .isConstant = found.capturedLength(5) > 0,
            .words = {},
            .inside = {}};
        if (!prefix.isEmpty() && read.mark != '@' && read.mark != '+') read.name.prepend(prefix + ':');
        for (auto it = kWords.globalMatch(found.captured(8)); it.hasNext();) read.words.push_back(it.next().captured(1).split(' '));
        levels.resize(level + 1);
        levels.back()->push_back(std::move(read));
        levels.push_back(&levels.back()->back().inside);
    }
}

bool XmlTable::Line::Holds(const Words& known) const
{
    return std::ranges::all_of(words, [&](const QStringList& any) { return known && std::ranges::any_of(any, known); });
}

struct XmlTable::Run {
    XmlText& xml;
    const Values& values;
    const Words& words;
    const Blocks& blocks;

    QString ValueOf(const Line& line) const { return line.isConstant ? line.column : values(line.column, line.form); }
    void Write(const std::vector<Line>& lines) const
    {
        for (const Line& line : lines)
            if (line.Holds(words)) Write(line);
    }
    void Write(const Line& line) const
    {
        if (line.mark == '+') return blocks.at(line.name)();
        if (!line.column.isEmpty() && !line.isConstant) xml.Note(line.mark == '@' ? '@' + line.name : line.name, line.column);
        if (line.mark == '@') return xml.AddAttribute(line.name, ValueOf(line));
        if (!line.column.isEmpty()) {
            const QString value = ValueOf(line);
            if (!value.isEmpty() || line.mark == '!') xml.Add(line.name, value);
            return;
        }
        const qsizetype before = xml.text_.size();
        const bool wasInTag = xml.inTag_;
        bool isEmpty = false;
        {
            const XmlText::Element element(xml, line.name);
            const qsizetype opened = xml.text_.size();
            Write(line.inside);
            isEmpty = xml.text_.size() == opened;
        }
        if (line.mark != '?' || !isEmpty) return;
        xml.text_.truncate(before);
        xml.inTag_ = wasInTag;
    }
};

void XmlTable::Write(XmlText& xml, const Values& values, const Words& words, const Blocks& blocks) const
{
    Run{xml, values, words, blocks}.Write(lines_);
}

void XmlTable::Collect(const std::vector<Line>& lines, const Words& words, QStringList& columns)
{
    for (const Line& line : lines) {
        if (!line.Holds(words)) continue;
        if (!line.column.isEmpty() && !line.isConstant) columns.append(line.column);
        Collect(line.inside, words, columns);
    }
}

QStringList XmlTable::Columns(const Words& words) const
{
    QStringList columns;
    Collect(lines_, words, columns);
    return columns;
}
