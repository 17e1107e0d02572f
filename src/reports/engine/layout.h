// The text of a layout: what stands where on the pages of a report. docs/reports.md describes it.
#pragma once
#include <QHash>
#include <QMap>
#include <QSizeF>
#include <QString>
#include <vector>

// The stored form: "object Name: Class", "Key = 'text'", "end". Line breaks stand outside the quotes: 'one'#10'two'.
struct LayoutNode {
    QString name, kind;
    QMap<QString, QString> values;
    std::vector<LayoutNode> children;
    bool operator==(const LayoutNode&) const = default;
};
constexpr char kNoRows[] = "Žádná data k zobrazení"; // in place of a list
using ElementNames = QHash<QString, QString>; // in small letters: the name now, and an earlier one
LayoutNode ReadLayout(const QString& text); // throws Error with the line
QString WriteLayout(const LayoutNode& layout);

constexpr double kPageMargin = 1000; // bands begin behind it; hundredths of a millimetre, as all lengths
double MarginOf(const LayoutNode& layout); // its own: 0 for sheets of labels
QSizeF PaperSize(const QString& paper); // "A5", "Landscape", "A5 Landscape"
