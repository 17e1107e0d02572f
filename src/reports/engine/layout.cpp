#include "reports/engine/layout.h"
#include "base/error.h"
#include "base/variant.h"
#include <QHash>

namespace {

QString ReadValue(const QString& written)
{
    if (!written.startsWith('\'')) return written;
    QString value;
    for (qsizetype i = 1; i < written.size(); ++i) {
        const QChar next = i + 1 < written.size() ? written[i + 1] : QChar();
        if (written[i] != '\'' || (next != '\'' && next != '#' && !next.isNull())) {
            value += written[i];
            continue;
        }
        ++i;
        if (next == '\'') value += next;
        while (next == '#' && i < written.size() && written[i] == '#') { // letters by their numbers, then the next piece
            ushort letter = 0;
            while (++i < written.size() && written[i].isDigit()) letter = ushort(letter * 10 + written[i].digitValue());
            value += QChar(letter);
        }
    }
    return value;
}

QString WriteValue(const QString& value)
{
    QString written("'");
    for (const QChar letter : value) {
        if (letter < ' ')
            written += "'#" + QString::number(letter.unicode()) + '\'';
        else
            written += letter == '\'' ? QString("''") : QString(letter);
    }
    return written + '\'';
}

}

LayoutNode ReadLayout(const QString& text)
{
    std::vector<LayoutNode> open;
    int number = 0;
    for (const QString& raw : text.split('\n')) {
        const QString line = raw.trimmed();
        ++number;
        if (line.startsWith("object ")) {
            open.push_back({line.mid(7).section(':', 0, 0).trimmed(), line.section(':', 1).trimmed(), {}, {}});
        } else if (line == "end" && !open.empty()) {
            LayoutNode done = std::move(open.back());
            open.pop_back();
            if (open.empty()) return done;
            open.back().children.push_back(std::move(done));
        } else if (line.contains('=') && !open.empty()) {
            open.back().values.insert(line.section('=', 0, 0).trimmed(), ReadValue(line.section('=', 1).trimmed()));
        } else if (!line.isEmpty())
            throw Error(QStringLiteral("%1: %2").arg(number).arg(line));
    }
    throw Error(QStringLiteral("%1: end?").arg(number));
}

namespace {

void Write(const LayoutNode& node, const QString& indent, QString& text)
{
    text += indent + "object " + node.name + ": " + node.kind + '\n';
    for (const auto& [name, value] : node.values.asKeyValueRange()) text += indent + "  " + name + " = " + WriteValue(value) + '\n';
    for (const LayoutNode& child : node.children) Write(child, indent + "  ", text);
    text += indent + "end\n";
}

}

QString WriteLayout(const LayoutNode& layout)
{
    QString text;
    Write(layout, {}, text);
    return text;
}

double MarginOf(const LayoutNode& layout) { return layout.values.value("Margin", QString::number(kPageMargin)).toDouble(); }

QSizeF PaperSize(const QString& paper)
{
    static const QHash<QString, QSizeF> kSizes{
        {"A3", {29700, 42000}}, {"A4", {21000, 29700}}, {"A5", {14800, 21000}}, {"A6", {10500, 14800}}};
    const QStringList words = paper.split(' ', Qt::SkipEmptyParts);
    QSizeF size = kSizes["A4"];
    for (const QString& word : words) size = kSizes.value(word, size);
    return words.contains("Landscape") ? size.transposed() : size;
}
