// What stands in the bands of a layout, and what it leaves on a page.
#pragma once
#include "reports/engine/layout.h"
#include "reports/engine/pages.h"

struct LayoutElement {
    enum Kind { Text, Rich, Line, Box, Check, Image, Code } kind = Text;
    QString name;
    PageItem item; // its place in the band and its look
    bool stretch = false; // a longer text takes more lines
    QString code; // "QR", "Code128", "EAN"
    QByteArray lastBytes = {}; // a logo that returns on each page is read once, and stands once in a PDF
    QImage lastImage = {};
};
LayoutElement ReadElement(const LayoutNode& node); // throws Error for an unknown kind
bool HasWords(const LayoutNode& node); // that each language says in its own way: not of nothing but fields

// Puts it there with this text, and the value that it was made of if it is a single one. Answers how far down it reaches below `origin`.
double DrawElement(LayoutElement& element, QPointF origin, const QString& text, const Variant& value, std::vector<PageItem>& page);
// The same for a table, whose cells need all in one piece.
void DrawCell(LayoutElement& element, QPointF origin, const QString& text, const Variant& value, std::vector<PageItem>& page);
