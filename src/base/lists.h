// Lists of texts and of whole numbers that carry objects, and lists written in one text.
#pragma once
#include <QObject>
#include <QPointer>
#include <QStringList>
#include <any>
#include <functional>
#include <memory>
#include <vector>

class QIODevice;

// Items between delimiters; quoted ones may hold delimiters and doubled quotes. Blanks outside quotes separate too, unless
// `strict`. A null quote character quotes nothing.
QStringList SplitDelimited(const QString& text, QChar delimiter = ';', QChar quote = '"', bool strict = false);
QString JoinDelimited(const QStringList& items, QChar delimiter = ';', QChar quote = '"', bool strict = false);

// Reads a quoted text whose opening quote stands at `position`, and moves behind the closing one; false when that is missing.
bool TakeQuoted(const QString& text, qsizetype& position, QString& content);

// Texts, often "name=value", that own the objects stored with them. Letter case is ignored in searches.
class TfwStringList {
public:
    TfwStringList() = default;
    explicit TfwStringList(const QStringList& items);
    TfwStringList(TfwStringList&&) = default;
    TfwStringList& operator=(TfwStringList&&) = default;

    int Count() const { return int(items_.size()); }
    const QString& At(int index) const { return items_.at(index).text; }
    QStringList Items() const;
    int Add(const QString& text) { return Add<char>(text, nullptr); }
    template <typename T> int Add(const QString& text, std::unique_ptr<T> object)
    {
        items_.push_back({text, object ? std::any(std::shared_ptr<T>(std::move(object))) : std::any()});
        return Count() - 1;
    }
    // The object stored under exactly this type, else nullptr.
    template <typename T> T* Object(int index) const
    {
        const auto* owned = std::any_cast<std::shared_ptr<T>>(&items_.at(index).object);
        return owned ? owned->get() : nullptr;
    }
    void Delete(int index) { items_.erase(items_.begin() + index); }
    void Clear() { items_.clear(); }
    int IndexOf(const QString& text) const; // -1 when missing
    void Sort(); // in Czech order

    int IndexOfName(const QString& name) const;
    QString Name(int index) const; // empty without "="
    QString Value(const QString& name) const; // empty when missing
    void SetValue(const QString& name, const QString& value); // replaces or appends

private:
    struct Item {
        QString text;
        std::any object;
    };
    std::vector<Item> items_;
};

// Whole numbers with objects that others own.
class TfwIntList {
public:
    enum class Duplicates { Ignore, Accept, Error };
    using Less = std::function<bool(qint64, qint64)>;

    Duplicates DuplicatesMode = Duplicates::Ignore; // of a sorted list
    std::function<void()> OnChanging, OnChange;

    bool Sorted() const { return sorted_; }
    void SetSorted(bool sorted);
    int Count() const { return int(items_.size()); }
    qint64 At(int index) const { return ItemAt(index).value; }
    QObject* Object(int index) const { return ItemAt(index).object; }
    int Add(qint64 value, QObject* object = nullptr); // where it stands
    void Clear();
    int IndexOf(qint64 value) const; // -1 when missing
    bool Find(qint64 value, int& index) const; // in a sorted list; when missing, where it would stand
    void Sort(const Less& less = std::less<qint64>());
    void BeginUpdate();
    void EndUpdate();

    void SaveToStream(QIODevice& stream) const;
    void LoadFromStream(QIODevice& stream); // adds each value by the list's own settings
    void SaveToFile(const QString& file) const;
    void LoadFromFile(const QString& file);

private:
    struct Item {
        qint64 value;
        QPointer<QObject> object;
    };
    const Item& ItemAt(int index) const;
    std::vector<Item> items_;
    bool sorted_ = false;
    int updates_ = 0;
};
