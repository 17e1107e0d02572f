/*
 * Checks the XML writer by itself and as driven by a table, a text whose indented lines give the
 * elements and say where their values come from. The first test fills one row through a callback,
 * twice, with other words and another hook result, so that it shows which elements vanish when
 * they have nothing to hold. The second compares the same text in two codings.
 */
#include "base/error.h"
#include "base/xml_text.h"
#include <gtest/gtest.h>

TEST(XmlTable, WritesWhatHolds)
{
    // A "!" keeps title although the row lacks it, while address? and last? go when nothing is
    // inside. The line since needs a word from each bracket: M and 2025 write it, M alone does
    // not.
    const XmlTable table(R"(
person
  @number  = id
  name     = name
  title!   = title
  kind     = "a<b"
  since    = since :year [P M] [2025]
  address?
    street = street
    +Town
last?
  @cit     = nothing
)");
    // XML 1.0 has no place for the character \x01, so the expected name ends without it.
    const std::map<QString, QString> row{{"id", "7"}, {"name", "Žlutý & \"spol\"\x01"}, {"since", "2025-05"}};
    bool hasTown = true;
    const auto write = [&](const QStringList& words) {
        XmlText xml;
        {
            const XmlText::Element root(xml, "root", {{"xmlns", "a"}, {"empty", ""}});
            table.Write(xml,
                [&](const QString& column, const QString& form) {
                    const auto found = row.find(column);
                    return found == row.end() ? QString() : form == "year" ? found->second.left(4) : found->second;
                },
                XmlTable::AnyOf(words), {{"Town", [&] {
                                              if (hasTown) xml.Add("town", "Brno");
                                          }}});
        }
        return QString(xml.Text()).remove("\r\n");
    };
    const QString person = "<root xmlns=\"a\"><person number=\"7\"><name>Žlutý &amp; &quot;spol&quot;</name><title/><kind>a&lt;b</kind>";
    EXPECT_EQ(write({"M", "2025"}), person + "<since>2025</since><address><town>Brno</town></address></person></root>");
    hasTown = false;
    EXPECT_EQ(write({"M"}), person + "</person></root>");
    EXPECT_EQ(table.Columns(XmlTable::AnyOf({"P"})), (QStringList{"id", "name", "title", "street", "nothing"}));
    // A child under a line with a value, a missing value and a missing "=" are each refused by the
    // constructor.
    for (const char* wrong : {"a\n    b = c", "a = ", "a b"}) EXPECT_THROW(XmlTable{wrong}, Error) << wrong;
}

TEST(XmlText, KeepsLettersThatACodePageLacks)
{
    XmlText xml;
    xml.Add("a", QString::fromUtf8("ž 😀 я"));
    // Windows-1250 has ž as the byte 9E. The other two letters become decimal references: U+1F600
    // is 128512 and U+044F is 1103.
    EXPECT_EQ(
        xml.Bytes(XmlText::Coding::Windows1250), "<?xml version=\"1.0\" encoding=\"Windows-1250\"?>\r\n<a>\x9E &#128512; &#1103;</a>\r\n");
    EXPECT_EQ(xml.Bytes(XmlText::Coding::Silent), "<?xml version=\"1.0\"?>\r\n<a>ž 😀 я</a>\r\n");
}
