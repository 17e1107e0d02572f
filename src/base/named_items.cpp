#include "base/named_items.h"
#include <QStringList>
#include <algorithm>

NamedItems::NamedItems(const QString& text, Separator separator)
    : separator_(separator)
{
    QString written, plain;
    bool quoted = false;
    const auto finish = [&] {
        const qsizetype equals = plain.indexOf('=');
        const QString name = plain.left(equals).trimmed();
        if (quoted) written += '"'; // else it would swallow what comes to stand behind it
        if (!name.isEmpty()) items_.push_back({name, equals < 0 ? QString() : plain.mid(equals + 1), written});
        written.clear();
        plain.clear();
    };
    for (qsizetype i = 0; i < text.size(); ++i) {
        const QChar c = text[i];
        if (!quoted && (c == ';' || (separator == Separator::SemicolonOrBlank && c.isSpace()))) {
            finish();
            continue;
        }
        written += c;
        if (c != '"' || separator == Separator::SemicolonInQuotesToo)
            plain += c;
        else if (quoted && text.mid(i + 1, 1) == "\"") // doubled: a quote itself
            written += text[++i], plain += c;
        else
            quoted = !quoted;
    }
    finish();
}

QString NamedItems::operator[](const QString& name) const
{
    for (const Item& item : items_)
        if (item.name.compare(name, Qt::CaseInsensitive) == 0) return item.value;
    return {};
}

void NamedItems::Set(const QString& name, const QString& value)
{
    auto item = std::ranges::find_if(items_, [&](const Item& known) { return known.name.compare(name, Qt::CaseInsensitive) == 0; });
    if (item == items_.end()) item = items_.insert(item, {name, {}, {}});
    item->value = value;
    item->written = item->name + '=' + Written(value);
}

QString NamedItems::Written(const QString& value) const
{
    const bool isPlain = std::ranges::none_of(value, [](QChar c) { return c == ';' || c == '"' || c.isSpace(); });
    return isPlain || separator_ == Separator::SemicolonInQuotesToo ? value : '"' + QString(value).replace('"', "\"\"") + '"';
}

QString NamedItems::ToText() const
{
    QStringList items;
    for (const Item& item : items_) items += item.written;
    return items.join(';');
}
