/*
 * Stores an edited report layout together with its words in several languages. SaveLayout runs in
 * one transaction: it makes sure that the stored layout is still the one that was edited, writes
 * the new one, renames the text items whose elements were renamed, and lets TextItemsOfLayout save
 * the words that changed. Words typed in a language other than the main one go to the text items,
 * while KeepWords leaves the former words in the layout itself.
 */
#include "reports/manager/layout_storage.h"
#include "base/sql_literals.h"
#include "core/ds.h"
#include "core/query_rows.h"
#include "reports/engine/elements.h"
#include "reports/manager/catalogue.h"
#include "reports/manager/report_definitions.h"
#include "reports/manager/report_texts.h"

namespace {

constexpr int kLongestCaption = 100;

// Visits a node before its children. Elements without a name are passed over, because texts are
// found by name. The node is handed over as changeable, which is why callers who only read pass a
// copy of their layout.
template <typename Work> void ForWords(LayoutNode& node, const Work& work)
{
    if (HasWords(node) && !node.name.isEmpty()) work(node);
    for (LayoutNode& child : node.children) ForWords(child, work);
}

// The text items of a report. What isn't a caption (rich texts and those of several lines) has texts of its own in every language.
class TextItemsOfLayout {
public:
    // Takes a snapshot: texts by language and items by name in small letters, as they are in the
    // database at this moment. Items therefore have to be renamed before the object is created.
    // `renamed` is kept by reference and must outlive it.
    TextItemsOfLayout(QString frmID, int language, const ElementNames& renamed)
        : frmID_(std::move(frmID))
        , language_(language)
        , renamed_(renamed)
    {
        const DataSet& languages = GetDB().GetLanguages();
        for (int row = 0; row < languages.RecordCount(); ++row) {
            const int id = int(languages.ValueAt(row, languages.FieldByName("lngID").Index()).ToInt());
            texts_.insert(id, ReadReportTexts(frmID_, id));
        }
        // The edited language may be missing from the list of languages; Save needs its texts all
        // the same.
        if (!texts_.contains(language)) texts_.insert(language, ReadReportTexts(frmID_, language));
        const SqlResult found =
            GetDB().Run("SELECT frcID,frcFieldName,frcIryCode,(SELECT COUNT(*) FROM _ReportTextsLang WHERE rtl_frcID=frcID)"
                        " FROM _FormControls WHERE frc_frvID=@form AND frcValid<>0",
                {{"form", frmID_}});
        const ResultSet& rows = found.sets.at(0);
        for (int row = 0; row < rows.Rows(); ++row)
            items_.insert(rows.At(row, 1).ToText().toLower(),
                {rows.At(row, 0).ToText().trimmed(), !rows.At(row, 2).IsEmpty(), rows.At(row, 3).ToInt() > 0});
    }

    // `usual`: what languages without a text print
    void Save(const LayoutNode& element, const QString& usual)
    {
        const QString name = element.name.toLower(), text = element.values.value("Text");
        const bool isNew = !items_.contains(name);
        const QString before = renamed_.value(name), heading = before.startsWith("lbl") ? before : name;
        // Nothing to do when the language prints this text already. A new element gets an item
        // even then, unless its text is empty.
        if (texts_[language_].value(name) == text && (!isNew || text.isEmpty())) return;
        if (isNew) items_.insert(name, {Append(element.name), false, false});
        const Item& item = items_[name];
        if (item.isShared) // from now on it says something of its own
            GetDB().Run("UPDATE _FormControls SET frcIryCode=NULL,frcLastUpdated=GETDATE() WHERE frcID=@item", {{"item", item.id}});
        const bool isRich = element.kind == "Rich", isLong = isRich || item.isLong || text.contains('\n');
        if (isLong)
            GetDB().Run("UPDATE _FormControls SET frcValidation=@rich WHERE frcID=@item",
                {{"item", item.id}, {"rich", isRich ? Variant("True") : Variant()}});
        // The edited language gets the new text. Others are written too, since an item that has
        // just been created or detached has no texts of its own there: a new "lblAmount" takes
        // over what "amount" is called in them. A caption without such a text is left out, a long
        // text falls back to `usual`.
        for (auto language = texts_.cbegin(); language != texts_.cend(); ++language) {
            const bool isOwn = language.key() == language_;
            // What it was called there till now; a new heading is called like its column.
            const QString said = language->value(isNew && heading.startsWith("lbl") ? heading.mid(3) : name);
            if (isLong)
                SaveLongText(item.id, language.key(), isOwn ? text : said.isEmpty() ? usual : said, isOwn);
            else if (isOwn || !said.isEmpty())
                SaveCaption(item.id, language.key(), isOwn ? text : said);
        }
    }

private:
    struct Item {
        QString id;
        bool isShared = false; // its texts are those of the repository
        bool isLong = false;
    };

    QString Append(const QString& name) const
    {
        const QString id = CreateGuidID();
        GetDB().Run("INSERT INTO _FormControls (frcID,frc_frvID,frcDefault,frcFieldName,frcVisible,frcEditable,frcLastUpdated,frcValid)"
                    " VALUES (@item,@form,1,@name,1,0,GETDATE(),1)",
            {{"item", id}, {"form", frmID_}, {"name", name}});
        return id;
    }
    static void SaveCaption(const QString& item, int language, const QString& text)
    {
        // 100 characters still go into the short column, 101 into the long one. The other column
        // is set to null, so that no former text stays beside the new one.
        const bool isShort = text.size() <= kLongestCaption;
        const std::vector<SqlParameter> values{{"item", item}, {"language", language}, {"short", isShort ? Variant(text) : Variant()},
            {"long", isShort ? Variant() : Variant(text)}};
        GetDB().Run("IF EXISTS(SELECT * FROM _LangText WHERE lnt_obtID=4 AND lnt_lngID=@language AND lntObjectID=@item)"
                    " UPDATE _LangText SET lntShortText=@short,lntLongText=@long,lntLastUpdated=GETDATE()"
                    " WHERE lnt_obtID=4 AND lnt_lngID=@language AND lntObjectID=@item"
                    " ELSE INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText,lntLongText,lntLastUpdated)"
                    " VALUES (4,@language,@item,@short,@long,GETDATE())",
            values);
    }
    static void SaveLongText(const QString& item, int language, const QString& text, bool replaces)
    {
        // In the edited language the caption is emptied and the long text replaced. In the others
        // a long text that exists already is left as it is; only a missing one is added.
        if (replaces) SaveCaption(item, language, {});
        if (replaces || !ReadLongTexts(item).contains(language)) SaveLongTexts(item, {{language, text}});
    }

    QString frmID_;
    int language_;
    const ElementNames& renamed_;
    QMap<int, QHash<QString, QString>> texts_; // what is printed in each language now
    QHash<QString, Item> items_;
};

bool IsMainLanguage(int language)
{
    return GetDB().GetBool("SELECT lngDefaultLang FROM _Language WHERE lngID=" + QString::number(language));
}

// The layout's own words are printed wherever a language has none. So they stay in the main one.
void KeepWords(LayoutNode& layout, LayoutNode old, const ElementNames& renamed)
{
    QHash<QString, QString> before;
    ForWords(old, [&](const LayoutNode& element) { before.insert(element.name.toLower(), element.values.value("Text")); });
    ForWords(layout, [&](LayoutNode& element) {
        const QString name = element.name.toLower();
        // The old layout knows a renamed element by its former name. An element that it doesn't
        // have at all keeps its new words, as there are no others to print.
        const auto said = before.constFind(renamed.value(name, name));
        if (said != before.cend()) element.values["Text"] = *said;
    });
}

// Names may have been exchanged: so all items are found before the first one is changed.
void RenameTextItems(const QString& frmID, LayoutNode layout, const ElementNames& renamed)
{
    if (renamed.isEmpty()) return;
    ElementNames names; // by those that they had
    // Turns the map round. When "a" and "b" have changed places, `renamed` holds b→a and a→b, and
    // the item stored as "a" has to find "b". The keys are in small letters, so the next step puts
    // in the spelling of the layout where the element has words.
    for (const auto& [name, before] : renamed.asKeyValueRange()) names.insert(before, name);
    ForWords(layout, [&](const LayoutNode& element) { // in its own letters
        const auto before = renamed.constFind(element.name.toLower());
        if (before != renamed.cend()) names[*before] = element.name;
    });
    for (QueryRows item("SELECT frcID,frcFieldName FROM _FormControls WHERE frc_frvID=@form AND frcValid<>0", {{"form", frmID}});
         item.Next();)
        if (const auto name = names.constFind(item.Text("frcFieldName").toLower()); name != names.cend())
            GetDB().Run("UPDATE _FormControls SET frcFieldName=@name,frcLastUpdated=GETDATE() WHERE frcID=@item",
                {{"name", *name}, {"item", item["frcID"]}});
}

}

QByteArray ReadStoredLayout(const QString& repID)
{
    QueryRows report("SELECT repTemplate FROM _Reports WHERE repID=@report AND repValid<>0", {{"report", repID}});
    if (!report.Next()) throw Error(QStringLiteral("Sestava už neexistuje."));
    return report["repTemplate"].ToBytes();
}

void SaveLayout(const QString& repID, const LayoutNode& layout, int language, const QByteArray& replaced, const LayoutNode& original,
    const ElementNames& renamed)
{
    GetDB().RunInTransaction([&] {
        // Compares the stored bytes with those that the editing began from. Reading and comparing
        // inside the transaction, before the first write, keeps a layout saved by somebody else in
        // the meantime from being overwritten.
        if (ReadStoredLayout(repID) != replaced) throw Error(QStringLiteral("Sestavu mezitím uložil někdo jiný."));
        LayoutNode stored = layout;
        const QString before = StoredLayout(replaced);
        // Where the replaced bytes give no stored layout, the words come from `original` instead.
        if (!IsMainLanguage(language)) KeepWords(stored, before.isEmpty() ? original : ReadLayout(before), renamed);
        GetDB().Run("UPDATE _Reports SET repTemplate=@layout,repModified=GETDATE() WHERE repID=@report",
            {{"layout", WriteLayout(stored).toUtf8()}, {"report", repID}});
        StampReport(repID);
        QString frmID;
        GetDB().GetStr("SELECT rep_frmID FROM _Reports WHERE repID=" + GetDB().FormatString(repID), frmID);
        // Has to precede TextItemsOfLayout, which would otherwise find a renamed element under its
        // old name only and append a second item for it.
        RenameTextItems(frmID, layout, renamed);
        TextItemsOfLayout items(frmID, language, renamed);
        QHash<QString, QString> usual;
        // Taken from `stored`, not from `layout`: after an edit in another language these are
        // still the words of the main one, and they are what languages without a long text
        // receive.
        ForWords(stored, [&](const LayoutNode& element) { usual.insert(element.name, element.values.value("Text")); });
        LayoutNode words = layout;
        // Here it is the words as typed that count, so they come from `layout`, where KeepWords
        // has changed nothing.
        ForWords(words, [&](const LayoutNode& element) { items.Save(element, usual.value(element.name)); });
        return true;
    });
}
