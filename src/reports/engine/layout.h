// The text of a layout: what stands where on the pages of a report. docs/reports.md describes it.
#pragma once
#include <QMap>
#include <QString>
#include <vector>

// The stored form: "object Name: Class", "Key = 'text'", "end".
struct LayoutNode {
    QString name, kind;
    QMap<QString, QString> values;
    std::vector<LayoutNode> children;
};
LayoutNode ReadLayout(const QString& text); // throws Error with the line
QString WriteLayout(const LayoutNode& layout);
