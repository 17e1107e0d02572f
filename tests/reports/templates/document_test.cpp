// Letters filled from rows: what each kind of control shows afterwards.
#include "../engine/kit.h"
#include "reports/templates/document.h"
#include "reports/templates/package.h"
#include <pugixml.hpp>

namespace {

// The prefixes are declared once on the root of each part, so the builders below can use w:, w14:
// and w15: freely. They quote attributes with apostrophes, while the checks of a filled part look
// for double quotes, as FillDocument's output has them.
const QByteArray kNamespaces = " xmlns:w='http://schemas.openxmlformats.org/wordprocessingml/2006/main'"
                               " xmlns:w14='http://schemas.microsoft.com/office/word/2010/wordml'"
                               " xmlns:w15='http://schemas.microsoft.com/office/word/2012/wordml'";

QByteArray Line(const QByteArray& inside) { return "<w:p><w:pPr><w:jc w:val='both'/></w:pPr>" + inside + "</w:p>"; }
// The text goes into the XML as it is, so a caller must not pass a bare < or &.
QByteArray Words(const QByteArray& text) { return "<w:r><w:rPr><w:b/></w:rPr><w:t xml:space='preserve'>" + text + "</w:t></w:r>"; }
QByteArray Control(const QByteArray& title, const QByteArray& kind, const QByteArray& content)
{
    // Every control built here has the number 7, and its kind follows the number directly; the
    // check for the lock relies on this order.
    return "<w:sdt><w:sdtPr><w:alias w:val='" + title + "'/><w:id w:val='7'/>" + kind + "</w:sdtPr><w:sdtContent>" + content
        + "</w:sdtContent></w:sdt>";
}
// The question mark is what a control shows until it is filled, so a ? in an expected text means
// that it was left alone.
QByteArray Shows(const QByteArray& title, const QByteArray& kind = "<w:text/>") { return Control(title, kind, Words("?")); }
QByteArray Section(const QByteArray& set, const QByteArray& content)
{
    // Two equal items with the same number 8 let a test tell a section cut down to one item (one
    // ?) from one that was not touched (two), and see whether copies still share a number.
    const QByteArray item =
        "<w:sdt><w:sdtPr><w:id w:val='8'/><w15:repeatingSectionItem/></w:sdtPr><w:sdtContent>" + content + "</w:sdtContent></w:sdt>";
    return Control(set, "<w15:repeatingSection/>", item + item);
}

QByteArray Letter(const QByteArray& body, const QByteArray& header = {})
{
    OfficePackage package;
    package.Write("[Content_Types].xml",
        "<Types xmlns='http://schemas.openxmlformats.org/package/2006/content-types'>"
        "<Default Extension='rels' ContentType='application/vnd.openxmlformats-package.relationships+xml'/>"
        "<Override PartName='/word/document.xml'"
        " ContentType='application/vnd.openxmlformats-officedocument.wordprocessingml.document.main+xml'/>"
        "<Override PartName='/word/header1.xml'"
        " ContentType='application/vnd.openxmlformats-officedocument.wordprocessingml.header+xml'/></Types>");
    // This stops in the middle of the Type attribute; each use below adds the last word of the
    // type, the target and the closing tags.
    const QByteArray relations = "<Relationships xmlns='http://schemas.openxmlformats.org/package/2006/relationships'><Relationship Id='r1'"
                                 " Type='http://schemas.openxmlformats.org/officeDocument/2006/relationships/";
    package.Write("_rels/.rels", relations + "officeDocument' Target='word/document.xml'/></Relationships>");
    package.Write("word/_rels/document.xml.rels", relations + "header' Target='header1.xml'/></Relationships>");
    package.Write("word/document.xml",
        "<w:document" + kNamespaces + " xmlns:r='http://schemas.openxmlformats.org/officeDocument/2006/relationships'><w:body>" + body
            + "<w:sectPr><w:headerReference w:type='default' r:id='r1'/></w:sectPr></w:body></w:document>");
    package.Write("word/header1.xml", "<w:hdr" + kNamespaces + ">" + Line(header) + "</w:hdr>");
    return package.Save();
}

// Each paragraph's text on a line
QString TextOf(const QByteArray& letter, const char* part = "word/document.xml")
{
    struct Reader : pugi::xml_tree_walker {
        QString text;
        bool for_each(pugi::xml_node& node) override
        {
            // The bar goes in front of a paragraph only once there is text, so leading empty
            // paragraphs leave no trace, but an empty one after text does: Petr and then nothing
            // reads as Petr|.
            if (!strcmp(node.name(), "w:p") && !text.isEmpty()) text += '|';
            if (!strcmp(node.name(), "w:t")) text += QString::fromUtf8(node.child_value());
            // A line feed inside a field is expected back as w:br, so the third person reads as
            // Černá/Pavla.
            if (!strcmp(node.name(), "w:br")) text += '/';
            return true;
        }
    } reader;
    pugi::xml_document xml;
    // Without parse_ws_pcdata pugixml drops text that is only whitespace, and the single space
    // expected for an empty field would be lost.
    EXPECT_TRUE(xml.load_string(OfficePackage(letter).Read(part).constData(), pugi::parse_default | pugi::parse_ws_pcdata));
    xml.traverse(reader);
    return reader.text;
}

}

// The sets hold bare pointers to the tables. Members are built in the order they are declared and
// destroyed in reverse, so the tables must stay above the sets.
struct LetterTest : testing::Test {
    std::unique_ptr<MemTable> people =
        MakeTable({{"id", FieldType::Integer}, {"Jmeno"}, {"Nastup", FieldType::Date}, {"Muz", FieldType::Boolean}},
            {{1, "Novák <&> syn", DateTime(QDate(2026, 5, 1)), true}, {2, "Malá", {}, false}, {3, "Černá\nPavla", {}, false}});
    // Person 1 has the first and the last child with another person's between them, so the rows of
    // one master are not one run.
    std::unique_ptr<MemTable> children = MakeTable({{"osoba", FieldType::Integer}, {"Jmeno"}}, {{1, "Petr"}, {3, "Eva"}, {1, "Jan"}});
    std::unique_ptr<MemTable> nobody = MakeTable({{"Jmeno"}}, {});
    std::unique_ptr<MemTable> towns = MakeTable({{"Mesto"}, {"Vychozi", FieldType::Integer}}, {{"Brno", 0}, {"Praha", 1}, {"brno", 0}});
    // The order counts: Jmeno is in three of these sets, and a control that names no set gets it
    // from the later one, Deti. Nikdo is later still but has no rows, so it does not hide Petr.
    std::vector<ReportSet> sets{{.name = "dstOsoby", .data = people.get()},
        {.name = "Deti", .data = children.get(), .master = "dstOsoby", .masterFields = "id", .detailFields = "osoba"},
        {.name = "Nikdo", .data = nobody.get()}, {.name = "Mesta", .data = towns.get()}};

    QString Filled(const QByteArray& body) { return TextOf(FillDocument(Letter(body), sets)); }
};

TEST_F(LetterTest, RepeatSectionsForEachRow)
{
    const QByteArray name = Line(Words("- ") + Shows("dstOsoby Jmeno"));
    EXPECT_EQ(Filled(Section("Osoby", name) + name), "- Novák <&> syn|- Malá|- Černá/Pavla|- Novák <&> syn") << "then the first row again";
    // Nikdo is known but empty, so one of the two items goes; an unknown name, in the next check,
    // leaves both.
    EXPECT_EQ(Filled(Section("Nikdo", name)), "- ?") << "a set without rows leaves the pattern";
    EXPECT_EQ(Filled(Section("Neznámý", name)), "- ?|- ?");
    // Children of each person; who has none keeps the pattern.
    const QByteArray child = Line(Shows("DetiJmeno"));
    EXPECT_EQ(Filled(Section("Osoby", name + Section("Deti", child))), "- Novák <&> syn|Petr|Jan|- Malá|?|- Černá/Pavla|Eva");
    // Rows of a table
    const QByteArray row = "<w:tr><w:tc><w:tcPr/>" + name + "</w:tc></w:tr>";
    EXPECT_EQ(Filled("<w:tbl>" + Section("dstosoby", row) + "</w:tbl>"), "- Novák <&> syn|- Malá|- Černá/Pavla");
}

TEST_F(LetterTest, FillEachKindOfControl)
{
    const QByteArray box = "<w14:checkbox><w14:checked w14:val='0'/><w14:checkedState w14:val='2612' w14:font='MS Gothic'/>"
                           "<w14:uncheckedState w14:val='2610' w14:font='MS Gothic'/></w14:checkbox>";
    const QByteArray placeholder = "<w:showingPlcHdr/>", combo = "<w:comboBox><w:listItem w:value='x'/></w:comboBox>";
    // BRNO matches a row apart from its case and stays as typed, while the same town marked as a
    // placeholder gives way to Praha.
    const struct {
        const char* what;
        QByteArray control;
        QString text;
    } cases[] = {
        {"of two sets the later one", Shows("Jmeno"), "Petr"},
        {"an unknown field", Shows("Plat"), "?"},
        {"a date", Shows("Nastup", "<w:date/>"), "01.05.2026"},
        {"a ticked box", Shows("Muz", box), "☒"},
        {"a list keeps what was chosen", Shows("Mesta", "<w:dropDownList/>"), "?"},
        {"a combo box takes the marked row", Shows("Mesta", combo), "Praha"},
        {"unless it shows an entry", Control("Mesta", combo, Words("BRNO")), "BRNO"},
        {"a placeholder is no entry", Control("Mesta", placeholder + combo, Words("Brno")), "Praha"},
        {"other kinds", Shows("Jmeno", "<w:picture/>"), "?"},
        {"a control inside another", Control("", "", Shows("Jmeno")), "?"},
    };
    for (const auto& each : cases) EXPECT_EQ(Filled(Line(each.control)), each.text) << each.what;
    // Petr without a bar after it shows that the second paragraph is gone, not just emptied.
    EXPECT_EQ(Filled(Control("Jmeno", "", Line(Words("?")) + Line(Words("?")))), "Petr") << "paragraphs";
    const QByteArray cells = "<w:tbl><w:tr>" + Control("Jmeno", "", "<w:tc><w:tcPr/>" + Line(Words("?")) + "</w:tc>") + "</w:tr></w:tbl>";
    EXPECT_EQ(Filled(cells), "Petr");

    people->First();
    sets = {{.name = "Osoby", .data = nobody.get()}, {.name = "Lidé", .data = people.get()}};
    people->Edit();
    people->SetValue("Jmeno", "");
    people->Post();
    EXPECT_EQ(Filled(Line(Control("Jmeno", placeholder, Words("Klikněte sem")))), " ") << "an empty field";
}

TEST_F(LetterTest, FillHeadersAndLockWhatTheyFilled)
{
    const QByteArray bound = "<w:dataBinding w:xpath='/a'/><w:text/>";
    const QByteArray letter = FillDocument(Letter(Line(Shows("Jmeno", bound)), Shows("Mesto")), sets);
    EXPECT_EQ(TextOf(letter, "word/header1.xml"), "Brno");
    const QByteArray body = OfficePackage(letter).Read("word/document.xml");
    // In the template the data binding stood between the number and w:text. Finding only the lock
    // there shows that the binding is gone too.
    EXPECT_TRUE(body.contains("<w:id w:val=\"7\"/><w:lock w:val=\"contentLocked\"/><w:text/>")) << body.constData();
    EXPECT_TRUE(body.contains("<w:pPr><w:jc w:val=\"both\"/></w:pPr>") && body.contains("<w:rPr><w:b/></w:rPr>"));
    // Two controls of one number would make Word repair the letter.
    const QByteArray repeated = OfficePackage(FillDocument(Letter(Section("Osoby", Line(Shows("Jmeno")))), sets)).Read("word/document.xml");
    // Three people make three items from a pattern numbered 8, and only one of them may keep that
    // number.
    EXPECT_EQ(repeated.count("<w:id w:val=\"8\"/>"), 1);

    // This box has no w14:checked, so one must be added. Its mark belongs to a symbol font and is
    // expected as w:sym with the code moved up by F000: 00FE becomes F0FE. TextOf reads only w:t,
    // hence the look at the raw XML.
    const QByteArray crossed = "<w14:checkbox><w14:checkedState w14:val='00FE' w14:font='Wingdings'/></w14:checkbox>";
    const QByteArray checked = OfficePackage(FillDocument(Letter(Line(Shows("Muz", crossed))), sets)).Read("word/document.xml");
    EXPECT_TRUE(checked.contains("<w14:checked w14:val=\"1\"/>") && checked.contains("<w:sym w:font=\"Wingdings\" w:char=\"F0FE\"/>"));

    EXPECT_EQ(FillDocument(letter, {}), letter);
    EXPECT_THROW(FillDocument(QByteArray("\xD0\xCF\x11\xE0 old"), sets), Error);
    OfficePackage other;
    other.Write("[Content_Types].xml", "<Types/>");
    EXPECT_THROW(FillDocument(other.Save(), sets), Error);
}
