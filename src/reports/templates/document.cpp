/*
 * Fills the content controls of a .docx from report sets, which it finds by the controls' titles.
 * FillDocument opens the package and gives each part that holds such controls to one
 * DocumentFiller, which walks the XML tree and changes it in place before the part is written
 * back. Single values replace a control's content by one new run, lists get new entries, and
 * repeated sections are copied once per record. Sections and the controls in them share the
 * current record of a set: a section moves it before it fills an item and puts it back at the end.
 */
#include "reports/templates/document.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include "reports/templates/package.h"
#include "reports/templates/set_places.h"
#include <QRegularExpression>
#include <algorithm>
#include <array>
#include <cstring>

namespace {

using pugi::xml_node;

// Compares without the namespace prefix, so it doesn't matter which one a document uses.
bool Is(const xml_node& node, const char* name) { return std::strcmp(LocalName(node.name()), name) == 0; }

// A name with the prefix that the document uses for its own elements
std::string NameLike(const xml_node& node, const char* name) { return std::string(node.name(), LocalName(node.name())) + name; }

xml_node AddChild(xml_node parent, const char* name) { return parent.append_child(NameLike(parent, name).c_str()); }

// The attribute gets the prefix of its element. That's why "val" comes out right both for the
// usual properties and for check boxes, whose elements belong to another namespace.
void SetAttribute(xml_node node, const char* name, const QString& value)
{
    const std::string full = NameLike(node, name);
    pugi::xml_attribute attribute = node.attribute(full.c_str());
    if (!attribute) attribute = node.append_attribute(full.c_str());
    attribute.set_value(value.toUtf8().constData());
}

void RemoveChildren(xml_node parent, const char* name)
{
    // Children returns a list of its own, so removing nodes doesn't disturb the loop.
    for (const xml_node& child : Children(parent, name)) parent.remove_child(child);
}

xml_node FindBelow(const xml_node& node, const char* name)
{
    return node.find_node([&](const xml_node& below) { return Is(below, name); });
}

enum class ControlKind { Text, List, ComboBox, Date, CheckBox, RepeatedSection, Other };
// The names are elements in a control's properties. A control with none of them stays Text.
constexpr std::pair<const char*, ControlKind> kKinds[] = {{"richText", ControlKind::Text}, {"text", ControlKind::Text},
    {"dropDownList", ControlKind::List}, {"comboBox", ControlKind::ComboBox}, {"date", ControlKind::Date},
    {"checkbox", ControlKind::CheckBox}, {"repeatingSection", ControlKind::RepeatedSection}, {"picture", ControlKind::Other},
    {"group", ControlKind::Other}, {"docPartObj", ControlKind::Other}, {"docPartList", ControlKind::Other},
    {"equation", ControlKind::Other}, {"citation", ControlKind::Other}, {"bibliography", ControlKind::Other}};

// A content control ("sdt"): its properties, and what it holds
struct Control {
    // The node must be declared first, because the initial values after it read it.
    xml_node node, properties = Child(node, "sdtPr"), content = Child(node, "sdtContent");
    xml_node settings = {}; // those of its kind
    ControlKind kind = ControlKind::Text;

    explicit Control(const xml_node& sdt)
        : node(sdt)
    {
        for (const auto& [name, known] : kKinds)
            if (const xml_node found = Child(properties, name)) settings = found, kind = known;
    }
    QString Title() const { return QString::fromUtf8(Attribute(Child(properties, "alias"), "val")); }
    // While this is set, the content is only an invitation to type and doesn't count as a value.
    // ReplaceWithRun removes the mark, so ask before calling it.
    bool ShowsPlaceholder() const { return Child(properties, "showingPlcHdr"); }
    bool IsSectionItem() const { return Child(properties, "repeatingSectionItem"); }

    // Word would put the old value back from where it is bound to.
    void Unbind() { RemoveChildren(properties, "dataBinding"); }

    // A lock that already forbids deleting the control is kept and joined with the one on its
    // contents; otherwise only the contents are locked.
    void LockContents()
    {
        xml_node lock = Child(properties, "lock");
        const QByteArray before = Attribute(lock, "val");
        if (!lock) { // they have a fixed order
            xml_node previous;
            // The last one found wins, so the lock goes behind all of these that are there. With
            // rPr, alias and id it follows id; with none it comes first.
            for (const char* name : {"rPr", "alias", "tag", "id"})
                if (const xml_node found = Child(properties, name)) previous = found;
            const std::string name = NameLike(node, "lock");
            lock = previous ? properties.insert_child_after(name.c_str(), previous) : properties.prepend_child(name.c_str());
        }
        SetAttribute(lock, "val", before == "sdtLocked" || before == "sdtContentLocked" ? "sdtContentLocked" : "contentLocked");
    }
};

void KeepOnly(xml_node parent, const xml_node& kept, const char* properties)
{
    for (xml_node child = parent.first_child(), next; child; child = next) {
        // Must be read before the child is removed, since a removed node has no sibling any more.
        next = child.next_sibling();
        if (child != kept && !Is(child, properties)) parent.remove_child(child);
    }
}

// The place for a control's text, emptied. A control stands in a line, or it holds paragraphs, cells or rows: then it's in the first one.
xml_node EmptyLine(const Control& control)
{
    // Controls can be nested, so the first real element around them tells what this one holds:
    // directly in a table it holds rows, directly in a row it holds cells.
    xml_node around = control.node.parent();
    while (Is(around, "sdtContent") || Is(around, "sdt")) around = around.parent();
    const bool holdsCells = Is(around, "tbl") || Is(around, "tr");
    bool isInLine = false;
    // The search ends at a text box, because the box itself is anchored in a paragraph. Without
    // that, a control holding whole paragraphs in the box would seem to stand in a line, and its
    // run would end up outside of any paragraph.
    for (; around && !Is(around, "txbxContent") && !isInLine; around = around.parent()) isInLine = Is(around, "p");

    xml_node line = control.content;
    if (!isInLine) {
        xml_node holder = holdsCells ? FindBelow(control.content, "tc") : control.content;
        line = Child(holder, "p");
        if (!line) line = holder.append_child(NameLike(control.node, "p").c_str());
        // Further paragraphs go, but the properties of a cell stay. Other cells and rows of the
        // control aren't touched.
        KeepOnly(holder, line, "tcPr");
    }
    KeepOnly(line, {}, "pPr");
    return line;
}

// A run with the look of the control's old text. All else that the control held is gone.
xml_node ReplaceWithRun(Control& control)
{
    // The look is copied to a document of its own, because EmptyLine deletes the run it comes
    // from. It has to live until the new run has its copy.
    pugi::xml_document kept;
    xml_node look = Child(FindBelow(control.content, "r"), "rPr");
    // The run of a placeholder has the placeholder's look, so the one set for the control itself
    // is preferred then.
    if (const xml_node ownLook = Child(control.properties, "rPr"); control.ShowsPlaceholder() && ownLook) look = ownLook;
    look = kept.append_copy(look);
    if (control.ShowsPlaceholder()) RemoveChildren(look, "rStyle"); // grey, as an invitation
    RemoveChildren(control.properties, "showingPlcHdr");
    control.Unbind();
    xml_node run = EmptyLine(control).append_child(NameLike(control.node, "r").c_str());
    if (look) run.append_copy(look);
    return run;
}

// Line ends and tabs become elements of their own: "a\tb" gives a text, a tab and a text.
// Characters that XML 1.0 doesn't allow are dropped, since they would make the part unreadable.
void AddText(xml_node run, QString text)
{
    static const QRegularExpression lineEnd("\r\n?"), notInXml("[\\x{0}-\\x{8}\\x{b}\\x{c}\\x{e}-\\x{1f}\\x{fffe}\\x{ffff}]");
    text.replace(lineEnd, "\n").remove(notInXml);
    qsizetype begin = 0;
    // Runs one step past the end, so that the last piece is written, too.
    for (qsizetype i = 0; i <= text.size(); ++i) {
        if (i < text.size() && text[i] != '\n' && text[i] != '\t') continue;
        if (i > begin) {
            xml_node words = AddChild(run, "t");
            // Without it, spaces at the edges of a piece would be lost.
            words.append_attribute("xml:space").set_value("preserve");
            words.text().set(text.mid(begin, i - begin).toUtf8().constData());
        }
        if (i < text.size()) AddChild(run, text[i] == '\n' ? "br" : "tab");
        begin = i + 1;
    }
}

void SetText(Control& control, const QString& text)
{
    // An empty value leaves the invitation for someone to fill in. This concerns dates and combo
    // boxes; for plain text FillControl passes a space instead.
    if (text.isEmpty() && control.ShowsPlaceholder()) return;
    AddText(ReplaceWithRun(control), text);
}

// Only the letters count: breaks and tabs add nothing.
QString TextOf(const xml_node& node)
{
    QString text;
    for (const xml_node& child : node) text += Is(child, "t") ? QString::fromUtf8(child.child_value()) : TextOf(child);
    return text;
}

void SetDate(Control& control, const SetPlaces::Cell& cell)
{
    SetText(control, cell.Text());
    // 12 April 1985 is stored as "1985-04-12T00:00:00Z". For any other value the old date is
    // removed, or the calendar would contradict the text.
    if (cell.value.GetType() == Variant::Type::DateTime) // the control's calendar opens here
        SetAttribute(control.settings, "fullDate", cell.value.ToDate().toString(Qt::ISODate) + "T00:00:00Z");
    else
        control.settings.remove_attribute(NameLike(control.node, "fullDate").c_str());
}

void SetChecked(Control& control, bool isChecked)
{
    // The template may define its own signs, as a font and a hexadecimal code; the fixed ones
    // serve only if it doesn't.
    const xml_node state = Child(control.settings, isChecked ? "checkedState" : "uncheckedState");
    const QString font = state ? QString::fromUtf8(Attribute(state, "font")) : "MS Gothic";
    const char32_t sign = state ? QByteArray(Attribute(state, "val")).toUInt(nullptr, 16) : isChecked ? 0x2612 : 0x2610;
    xml_node checked = Child(control.settings, "checked");
    if (!checked) checked = control.settings.prepend_child(NameLike(control.settings, "checked").c_str());
    SetAttribute(checked, "val", isChecked ? "1" : "0");

    const xml_node run = ReplaceWithRun(control);
    // Such fonts have their signs in the private range from F000, and a sym element names font and
    // code: FE becomes "F0FE".
    if (font.startsWith("Wingdings") || font.startsWith("Webdings") || font == "Symbol") { // their signs aren't letters
        xml_node symbol = AddChild(run, "sym");
        SetAttribute(symbol, "font", font);
        SetAttribute(symbol, "char", QString::number(0xF000 | sign, 16).toUpper());
        return;
    }
    xml_node look = Child(run, "rPr");
    // The run is still empty here, so its properties come before the text, as they must.
    if (!look) look = AddChild(run, "rPr");
    RemoveChildren(look, "rFonts");
    xml_node fonts = look.prepend_child(NameLike(run, "rFonts").c_str());
    // Word picks one of these four fonts by the kind of character, so all are set to be sure that
    // the sign is drawn from the right one.
    for (const char* letters : {"ascii", "hAnsi", "eastAsia", "cs"}) SetAttribute(fonts, letters, font);
    AddText(run, QString::fromUcs4(&sign, 1));
}

// One object serves all parts of a document, so picture numbers go on counting from part to part.
class DocumentFiller {
public:
    explicit DocumentFiller(const std::vector<ReportSet>& sets)
        : sets_(sets)
    {
    }

    // Controls inside others belong to these. `section` is the title of the repeated section that is being filled.
    void FillControls(const xml_node& parent, const QString& section = {})
    {
        // Filling changes only what is below the control, so the walk over its siblings can go on.
        for (const xml_node& child : parent) {
            if (!Is(child, "sdt")) {
                FillControls(child, section);
                continue;
            }
            Control control(child);
            // A control with the title of the section being filled is passed over, together with
            // what it holds.
            if (section.isEmpty() || control.Title() != section) FillControl(control);
        }
    }

private:
    void FillControl(Control& control)
    {
        // Sections and lists need a whole set, the others a single cell. They return before the
        // lock at the end, so a list can still be used by whoever gets the document.
        if (control.kind == ControlKind::RepeatedSection) return FillSection(control);
        if (control.kind == ControlKind::List || control.kind == ControlKind::ComboBox) return FillList(control);
        const std::optional<SetPlaces::Cell> cell = sets_.FindCell(TextToIdentifier(control.Title()));
        // Without a matching cell the control stays as the template has it, and unlocked.
        if (!cell) return;
        if (control.kind == ControlKind::Text) SetText(control, cell->Text().isEmpty() ? " " : cell->Text()); // no placeholder in a letter
        if (control.kind == ControlKind::Date) SetDate(control, *cell);
        if (control.kind == ControlKind::CheckBox) SetChecked(control, cell->value.ToBool());
        control.LockContents();
    }

    // The first field is what can be chosen, the second one marks what is chosen at first.
    void FillList(Control& control)
    {
        SetPlaces::Place* const place = sets_.Find(control.Title());
        if (!place) return;
        const DataSet& data = *place->set.data;
        RemoveChildren(control.settings, "listItem");
        // The remembered choice belongs to the entries that were just removed.
        control.settings.remove_attribute(NameLike(control.node, "lastValue").c_str());
        QStringList entries;
        std::optional<QString> first;
        for (const int record : SetPlaces::RecordsOf(*place)) {
            const QString text = data.GetField(0).TextOf(data.ValueAt(record, 0), true);
            // Comes before the check for duplicates, so a mark counts even on a record whose text
            // is already in the list. The first marked record wins.
            if (!first && data.FieldCount() > 1 && data.ValueAt(record, 1).ToBool()) first = text;
            if (text.isEmpty() || entries.contains(text, Qt::CaseInsensitive)) continue; // Word wants each but once
            entries.append(text);
            xml_node item = AddChild(control.settings, "listItem");
            for (const char* name : {"displayText", "value"}) SetAttribute(item, name, text);
        }
        // Has to be found out before SetText replaces the content. A text that is still among the
        // entries is kept; otherwise a combo box gets the marked entry, or none.
        const bool isKnown = !control.ShowsPlaceholder() && entries.contains(TextOf(control.content), Qt::CaseInsensitive);
        if (control.kind == ControlKind::ComboBox && !isKnown) SetText(control, first.value_or(QString()));
    }

    void FillSection(Control& section)
    {
        SetPlaces::Place* const place = sets_.Find(section.Title());
        std::vector<xml_node> items = Children(section.content, "sdt");
        std::erase_if(items, [](const xml_node& item) { return !Control(item).IsSectionItem(); });
        if (!place || items.empty()) return;
        section.Unbind();
        // The first item is the pattern. Others in the template would stand among the records
        // without belonging to one.
        for (size_t i = 1; i < items.size(); ++i) section.content.remove_child(items[i]);

        const int before = place->current;
        const std::vector<int> records = SetPlaces::RecordsOf(*place);
        for (size_t i = 0; i < records.size(); ++i) {
            // Copies go directly before the pattern, each behind the earlier ones. With three
            // records the first two fill copies and the third fills the pattern, so the order is
            // right. Filled any earlier, the pattern would pass its values on to the copies.
            // Without records it stays as it was.
            xml_node item = items[0]; // the last record takes the pattern itself
            if (i + 1 < records.size()) {
                item = section.content.insert_copy_before(items[0], items[0]);
                RemoveMarks(item);
            }
            // Controls in the item look up their values in the same set, so this decides which
            // record they show.
            place->current = records[i];
            FillControls(Child(item, "sdtContent"), section.Title());
        }
        // Controls after the section, and a section around it, go on with the record they had.
        place->current = before;
    }

    // What may stand only once in a document
    void RemoveMarks(xml_node node)
    {
        // Called for copies only: the pattern keeps its marks, so each is still there once.
        for (xml_node child = node.first_child(), next; child; child = next) {
            next = child.next_sibling();
            // An "id" is removed only directly in a control's properties, since elsewhere the name
            // can mean something else.
            if (Is(child, "bookmarkStart") || Is(child, "bookmarkEnd") || (Is(child, "id") && Is(node, "sdtPr"))) {
                node.remove_child(child);
                continue;
            }
            // A picture can't go without its number, so it gets a new one, the first being
            // 1000001.
            if (Is(child, "docPr")) child.attribute("id").set_value(++lastPicture_);
            for (pugi::xml_attribute attribute = child.first_attribute(), following; attribute; attribute = following) {
                following = attribute.next_attribute();
                const char* const name = LocalName(attribute.name());
                if (!std::strcmp(name, "paraId") || !std::strcmp(name, "textId")) child.remove_attribute(attribute);
            }
            RemoveMarks(child);
        }
    }

    SetPlaces sets_;
    int lastPicture_ = 1000000; // far above what the document has
};

}

QByteArray FillDocument(const QByteArray& document, const std::vector<ReportSet>& sets)
{
    // A .docx with a password is wrapped in the same container as an old .doc, so one signature
    // finds both. They aren't zip packages, so this comes before the package is opened.
    if (document.startsWith("\xD0\xCF\x11\xE0"))
        throw Error(QStringLiteral("Dokument je ve starém formátu (.doc) nebo chráněný heslem. Uložte ho jako .docx bez hesla."));
    OfficePackage package(document);
    if (!package.Read("[Content_Types].xml").contains("wordprocessingml")) throw Error(QStringLiteral("Šablona není dokument (.docx)."));
    // Comes after the checks, so a wrong template is reported even when there is nothing to fill.
    // The bytes are returned unchanged.
    if (sets.empty()) return document;
    DocumentFiller filler(sets);
    for (const QString& name : package.Names()) {
        const QByteArray part = package.Read(name);
        // A quick look at the bytes spares parsing the parts without controls; these aren't
        // written again either.
        if (!name.endsWith(".xml", Qt::CaseInsensitive) || !part.contains("sdtContent")) continue;
        // The document is const, but its nodes are handles through which the filler still changes
        // the tree.
        const pugi::xml_document xml = ReadWholeXml(part);
        constexpr std::array kWithText{"document", "hdr", "ftr", "footnotes", "endnotes", "comments"};
        const xml_node root = xml.document_element();
        // The root decides, not the file name. A glossary, which holds the placeholders' texts,
        // has another root and is left alone.
        if (std::none_of(kWithText.begin(), kWithText.end(), [&](const char* kind) { return Is(root, kind); })) continue;
        filler.FillControls(root);
        package.Write(name, PrintXml(xml));
    }
    return package.Save();
}
