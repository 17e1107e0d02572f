// Writes XML documents. Elements close by themselves; values are escaped, and characters that XML can't hold are left out.
#pragma once
#include <QHash>
#include <QStringList>
#include <functional>
#include <map>
#include <utility>
#include <vector>

class XmlText {
public:
    using Attributes = std::vector<std::pair<QString, QString>>; // those with an empty value aren't written
    // Open for as long as it lives: const XmlText::Element root(xml, "ONZ", {{"version", "1.3"}});
    class Element {
    public:
        Element(XmlText& xml, const QString& name, const Attributes& attributes = {});
        ~Element();
        Element(const Element&) = delete;

    private:
        XmlText& xml_;
        const QString name_;
    };
    void Add(const QString& name, const QString& value = {}, const Attributes& attributes = {}); // as it looks; an empty one: <name/>
    void AddSecret(const QString& name, const QString& value); // each of its characters counts
    void Insert(const QString& xml); // written elsewhere
    void AddAttribute(const QString& name, const QString& value); // of the element that was opened last

    const QString& Text() const { return text_; } // without a declaration, a line for each element
    QString ColumnAt(const QString& place) const { return columns_.value(place); } // which XmlTable wrote at "/ONZ/employee/@dep"
    // Silent: UTF-8 that doesn't say so, which readers take for granted. Letters that a code page lacks become references.
    enum class Coding { Silent, Windows1250, Utf8 };
    QByteArray Bytes(Coding coding) const;

private:
    friend class XmlTable;
    void Close(const QString& name);
    void EndTag(); // of the element that was opened last
    void Note(const QString& name, const QString& column) { columns_.insert(place_ + '/' + name, column); }
    QString text_, place_;
    QHash<QString, QString> columns_; // by their places
    bool inTag_ = false;
};

// The elements of a document as a text; indentation is nesting, two blanks a level:
//
//   zamestnanec
//     @cislo   = ssz_kdaId          an attribute of the element that it stands in; never empty
//     jmeno    = sszJmeno           left out when it is empty
//     titul!   = sszTitul           written even then
//     zmr      = sszZMR :N          in a form that `Values` knows
//     druh     = "1"                always this
//     odeDne   = sszOd [P M] [2025] only when one word of each bracket holds
//     adresa?                       left out when nothing in it is written
//       +Address                    what code writes there
class XmlTable {
public:
    using Values = std::function<QString(const QString& column, const QString& form)>;
    using Words = std::function<bool(const QString& word)>; // whether it holds for the record; it may name a column that is filled
    using Blocks = std::map<QString, std::function<void()>>;
    static Words AnyOf(const QStringList& words);

    explicit XmlTable(const char* text, const QString& prefix = {}); // of all names. Throws Error for a line that can't be read
    void Write(XmlText& xml, const Values& values, const Words& words = {}, const Blocks& blocks = {}) const;
    QStringList Columns(const Words& words) const; // that are written then

private:
    struct Line {
        QString name, column, form;
        QChar mark; // one of @ + ! ?
        bool isConstant = false;
        std::vector<QStringList> words;
        std::vector<Line> inside;
        bool Holds(const Words& known) const;
    };
    struct Run;
    static void Collect(const std::vector<Line>& lines, const Words& words, QStringList& columns);
    std::vector<Line> lines_;
};
