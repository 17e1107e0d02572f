/*
 * Splits and joins delimited texts and holds lists of texts and of whole numbers. JoinDelimited
 * quotes the items that SplitDelimited would otherwise read differently, so with the same signs
 * and mode the two undo each other. The list of numbers brackets its changes with BeginUpdate and
 * EndUpdate, which may be nested and call the handlers once around the outermost pair. While it is
 * sorted, adding and searching rely on the ascending order through Find; loading goes through Add
 * to keep that order.
 */
#include "base/lists.h"
#include "base/error.h"
#include "base/variant.h"
#include <QDataStream>
#include <QFile>
#include <QSaveFile>
#include <QScopeGuard>
#include <algorithm>

// Position must stand on the opening quote and ends behind the closing one. A doubled quote stands
// for one: "a""b" gives a"b. False means that the text ended before the closing quote; content
// then holds all that was there.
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
    // Only the lax mode skips blanks, and never the delimiter, which may itself be a tab or a
    // space.
    auto skipBlanks = [&] {
        while (!strict && i < size && text[i] <= ' ' && text[i] != delimiter) ++i;
    };
    skipBlanks();
    while (i < size) {
        QString item;
        // A quote that is never closed takes the rest of the text as its item. In the lax mode an
        // item without quotes also ends at a blank, so "a b" gives two items.
        if (!quote.isNull() && text[i] == quote)
            TakeQuoted(text, i, item);
        else
            while (i < size && text[i] != delimiter && (strict || text[i] > ' ')) item += text[i++];
        items += item;
        skipBlanks();
        if (i < size && text[i] == delimiter) {
            // "a," gives "a" and an empty item. Without this the loop would end at the delimiter
            // and lose the second one.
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
        // A single empty item is written as two quotes, because an empty text splits into no items
        // at all.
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
    // Texts that compare equal keep their order.
    std::stable_sort(items_.begin(), items_.end(), [](const Item& a, const Item& b) { return Variant::Compare(a.text, b.text) < 0; });
}

int TfwStringList::IndexOfName(const QString& name) const
{
    // Name is empty for a text without "=", so without the first test a search for an empty name
    // would find such texts.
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
    // A missing name is added at the end; an existing item takes over the name as spelled here.
    if (index < 0) index = Add(QString());
    items_[index].text = name + '=' + value;
}

const TfwIntList::Item& TfwIntList::ItemAt(int index) const
{
    if (index < 0 || index >= Count()) throw Error("List index Error");
    return items_[index];
}

void TfwIntList::BeginUpdate()
{
    // Only the outermost call reports; inner ones just count. Each call needs its EndUpdate, or
    // OnChange stays silent from then on.
    if (updates_++ == 0 && OnChanging) OnChanging();
}

void TfwIntList::EndUpdate()
{
    if (--updates_ == 0 && OnChange) OnChange();
}

void TfwIntList::SetSorted(bool sorted)
{
    // The flag is set after sorting, because Sort returns at once for a list that is already
    // marked as sorted.
    if (sorted && !sorted_) Sort();
    sorted_ = sorted;
}

int TfwIntList::Add(qint64 value, QObject* object)
{
    // An unsorted list appends. In a sorted one Find sets index to the place where the value
    // belongs, whether or not it is there.
    int index = Count();
    if (sorted_ && Find(value, index)) {
        // The caller gets the place of the value that is already there, and no handler is called.
        // In the remaining mode the new one goes in front of its equals.
        if (DuplicatesMode == Duplicates::Ignore) return index;
        if (DuplicatesMode == Duplicates::Error) throw Error("Cannot add integer because it already exists");
    }
    BeginUpdate();
    items_.insert(items_.begin() + index, {value, object});
    EndUpdate();
    return index;
}

void TfwIntList::Clear()
{
    // Clearing an empty list changes nothing, so the handlers are not called.
    if (items_.empty()) return;
    BeginUpdate();
    items_.clear();
    EndUpdate();
}

int TfwIntList::IndexOf(qint64 value) const
{
    if (int index = 0; sorted_) return Find(value, index) ? index : -1;
    auto found = std::find_if(items_.begin(), items_.end(), [&](const Item& item) { return item.value == value; });
    return found == items_.end() ? -1 : int(found - items_.begin());
}

// Needs ascending order. Index becomes that of the first value not below the wanted one: in 2, 5,
// 9 a search for 6 sets it to 2 and returns false.
bool TfwIntList::Find(qint64 value, int& index) const
{
    auto found = std::lower_bound(items_.begin(), items_.end(), value, [](const Item& item, qint64 wanted) { return item.value < wanted; });
    index = int(found - items_.begin());
    return found != items_.end() && found->value == value;
}

void TfwIntList::Sort(const Less& less)
{
    // A sorted list stays as it is, whatever order less asks for, since Find depends on the
    // ascending one.
    if (sorted_ || Count() < 2) return;
    BeginUpdate();
    std::stable_sort(items_.begin(), items_.end(), [&](const Item& a, const Item& b) { return less(a.value, b.value); });
    EndUpdate();
}

void TfwIntList::SaveToStream(QIODevice& stream) const
{
    QDataStream out(&stream);
    // QDataStream writes big-endian unless told otherwise; loading sets the same order. A 32-bit
    // count comes first, then the values.
    out.setByteOrder(QDataStream::LittleEndian);
    out << qint32(Count());
    for (const Item& item : items_) out << item.value;
    if (out.status() != QDataStream::Ok) throw Error(stream.errorString());
}

void TfwIntList::LoadFromStream(QIODevice& stream)
{
    QDataStream in(&stream);
    in.setByteOrder(QDataStream::LittleEndian);
    qint32 count = 0;
    in >> count;
    BeginUpdate();
    // Ends the update on every way out, also when Add throws on a duplicate, so the count of
    // updates stays balanced.
    const auto end = qScopeGuard([this] { EndUpdate(); });
    items_.clear();
    for (qint64 value = 0; count > 0; --count) {
        in >> value;
        if (in.status() != QDataStream::Ok) break;
        // Add keeps a sorted list in order and applies the rule for duplicates to the loaded
        // values too.
        Add(value);
    }
    // A negative count skips the loop and is caught here, like a stream that ends too early. The
    // former values are gone by then, and those read before the error stay in the list.
    if (in.status() != QDataStream::Ok || count < 0) throw Error(QStringLiteral("Seznam čísel je poškozen."));
}

void TfwIntList::SaveToFile(const QString& file) const
{
    QSaveFile target(file);
    if (!target.open(QIODevice::WriteOnly)) throw Error(target.errorString());
    // If this throws, commit() is not reached and the existing file stays as it was.
    SaveToStream(target);
    if (!target.commit()) throw Error(target.errorString());
}

void TfwIntList::LoadFromFile(const QString& file)
{
    QFile source(file);
    if (!source.open(QIODevice::ReadOnly)) throw Error(source.errorString());
    LoadFromStream(source);
}
