#include "base/lists.h"
#include "base/error.h"
#include "base/variant.h"
#include <algorithm>

bool TakeQuoted(const QString& text, qsizetype& position, QString& content)
{
    const QChar quote = text[position++];
    content.clear();
    while (position < text.size()) {
        if (text[position] == quote && (++position == text.size() || text[position] != quote)) return true;
        content += text[position++];
    }
    return false;
}

QStringList SplitDelimited(const QString& text, QChar delimiter, QChar quote, bool strict)
{
    QStringList items;
    qsizetype i = 0, size = text.size();
    auto skipBlanks = [&] {
        while (!strict && i < size && text[i] <= ' ' && text[i] != delimiter) ++i;
    };
    skipBlanks();
    while (i < size) {
        QString item;
        if (!quote.isNull() && text[i] == quote)
            TakeQuoted(text, i, item);
        else
            while (i < size && text[i] != delimiter && (strict || text[i] > ' ')) item += text[i++];
        items += item;
        skipBlanks();
        if (i < size && text[i] == delimiter) {
            ++i;
            skipBlanks();
            if (i >= size) items += QString(); // behind the last delimiter
        }
    }
    return items;
}

QString JoinDelimited(const QStringList& items, QChar delimiter, QChar quote, bool strict)
{
    QStringList written;
    for (const QString& item : items) {
        bool needsQuotes = (item.isEmpty() && items.size() == 1)
            || std::any_of(item.begin(), item.end(), [&](QChar c) { return c == delimiter || c == quote || (!strict && c <= ' '); });
        written += needsQuotes && !quote.isNull() ? quote + QString(item).replace(quote, QString(2, quote)) + quote : item;
    }
    return written.join(delimiter);
}

TfwStringList::TfwStringList(const QStringList& items)
{
    for (const QString& item : items) Add(item);
}

QStringList TfwStringList::Items() const
{
    QStringList texts;
    for (const Item& item : items_) texts += item.text;
    return texts;
}

int TfwStringList::IndexOf(const QString& text) const
{
    for (int i = 0; i < Count(); ++i)
        if (At(i).compare(text, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

void TfwStringList::Sort()
{
    std::stable_sort(items_.begin(), items_.end(), [](const Item& a, const Item& b) { return Variant::Compare(a.text, b.text) < 0; });
}

int TfwStringList::IndexOfName(const QString& name) const
{
    for (int i = 0; i < Count(); ++i)
        if (At(i).contains('=') && Name(i).compare(name, Qt::CaseInsensitive) == 0) return i;
    return -1;
}

QString TfwStringList::Name(int index) const { return At(index).left(std::max<qsizetype>(At(index).indexOf('='), 0)); }

QString TfwStringList::Value(const QString& name) const
{
    int index = IndexOfName(name);
    return index < 0 ? QString() : At(index).mid(At(index).indexOf('=') + 1);
}

void TfwStringList::SetValue(const QString& name, const QString& value)
{
    int index = IndexOfName(name);
    if (index < 0) index = Add(QString());
    items_[index].text = name + '=' + value;
}
