#include "reports/engine/layout.h"
#include "base/error.h"
#include "base/variant.h"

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
            QString value = line.section('=', 1).trimmed();
            if (value.startsWith('\'')) value = value.mid(1, value.size() - 2).replace("''", "'");
            open.back().values.insert(line.section('=', 0, 0).trimmed(), value);
        } else if (!line.isEmpty())
            throw Error(QStringLiteral("%1: %2").arg(number).arg(line));
    }
    throw Error(QStringLiteral("%1: end?").arg(number));
}

namespace {

void Write(const LayoutNode& node, const QString& indent, QString& text)
{
    text += indent + "object " + node.name + ": " + node.kind + '\n';
    for (const auto& [name, value] : node.values.asKeyValueRange())
        text += indent + "  " + name + " = '" + QString(value).replace("'", "''") + "'\n";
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
