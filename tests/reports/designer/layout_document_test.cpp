/*
 * Checks the text format of layouts and the document in which they are edited. The text is read
 * into a tree of named nodes with values, written back and read again; the document then works on
 * such a tree through paths, a selection and steps that can be undone. Edits such as moving,
 * renaming or adding sums act on the selection, so it has to be set first.
 */
#include "base/error.h"
#include "reports/designer/layout_document.h"
#include <testkit.h>

namespace {

// With keys and parts that this version doesn't know
constexpr char kLayout[] = R"(object Lide: FwReport
  Barva = 'modrá'
  object PageHeader: PageHeader
    Height = 1000
    object Nadpis: Text
      At = 0 0 9000 500
      Text = 'Lidé'#10'z ''Prahy''#10 '
    end
    object Nadpis: Gauge
      At = 12000 0 3000 500
      Range = '0 100'
    end
  end
  object Seznam: List
    Data = Lide
    Group = Stredisko
    object Header: Header
      Height = 400
      object lblMzda: Text
        At = 5000 50 2000 336
        Text = Mzda
      end
    end
    object Row: Row
      Height = 336
      object Mzda: Text
        At = 5000 0 2000 336
        Align = Right
        Format = '#,##0'
        Text = '[Lide.Mzda]'
      end
      object Jmeno: Text
        At = 0 0 3000 336
        Text = '[Lide.Jmeno]'
      end
    end
  end
end
)";
// A path gives child indexes from the root down: {1, 1, 0} is the list, its Row and there the
// first element, Mzda. The numbers follow the order in kLayout and have to change with it.
const NodePath kHeading{0, 0}, kHeader{1, 0}, kRow{1, 1}, kWage{1, 1, 0}, kName{1, 1, 1};

QString Text(const LayoutDocument& document, const NodePath& path) { return document.At(path).values.value("Text"); }

}

TEST(LayoutDocument, WhatIsReadIsWrittenAndReadAgain)
{
    const LayoutNode read = ReadLayout(QString::fromUtf8(kLayout));
    // Outside quotes #10 is a line feed; inside them it stays as three characters, and a doubled
    // quote is a single one.
    EXPECT_EQ(read.children[0].children[0].values.value("Text"), "Lidé\nz 'Prahy'#10 ");
    EXPECT_TRUE(ReadLayout(WriteLayout(read)) == read);
    for (const char* text : {"", "'", "''", "#10", "'#10", "\n", "\r\n\n'", "a'\n'b", " konec "}) {
        const LayoutNode node{"A", "Text", {{"Text", QString(text)}}, {}};
        EXPECT_EQ(ReadLayout(WriteLayout(node)).values.value("Text"), text);
    }
    const LayoutDocument document(read);
    EXPECT_EQ(document.At({0, 1}).name, "Nadpis2"); // texts are kept by the name
    EXPECT_EQ(
        document.At({0, 1}).kind + document.At({0, 1}).values.value("Range") + document.Layout().values.value("Barva"), "Gauge0 100modrá");
}

TEST(LayoutDocument, EveryStepCanBeUndone)
{
    using Edge = LayoutDocument::Edge;
    // Each step starts with the wage selected. The four numbers move the left, top, right and
    // bottom edges: 500 on both sides shifts the element, 300 on the right one alone widens it.
    const std::vector<std::pair<const char*, std::function<void(LayoutDocument&)>>> steps{
        {"move",
            [](auto& d) {
                d.MoveSelected({{500, 0, 500, 0}, true});
            }},
        {"into another band",
            [](auto& d) {
                d.MoveSelected({{0, -900, 0, -900}, true});
            }},
        {"resize",
            [](auto& d) {
                d.MoveSelected({{0, 0, 300, 0}, false});
            }},
        {"value", [](auto& d) { d.SetValue("Bold", "True"); }},
        {"place", [](auto& d) { d.SetPlaces([](QRectF& place) { place.moveLeft(700); }); }},
        {"rename", [](auto& d) { d.Rename("Plat"); }},
        {"delete", [](auto& d) { d.DeleteSelected(); }},
        {"paste", [](auto& d) { d.Paste(d.CopySelected()); }},
        {"element",
            [](auto& d) {
                d.Insert({"Cara", "Line", {}, {}}, kHeader, {0, 0, 900, 0});
            }},
        {"field",
            [](auto& d) {
                d.InsertField("Lide.Vek", "Věk", true, kRow, {9000, 0});
            }},
        {"sum", [](auto& d) { d.AddSums(); }},
        {"band", [](auto& d) { d.AddBand("Empty"); }},
        {"list", [](auto& d) { d.AddList("Deti"); }},
        {"height", [](auto& d) { d.SetBandHeight(kRow, 900); }},
        {"order", [](auto& d) { d.Select({kName}), d.MoveInOrder(-1); }},
        {"align",
            [](auto& d) {
                d.Select({kWage, kName}), d.Align(Edge::Width);
            }},
    };
    for (const auto& [name, step] : steps) {
        SCOPED_TRACE(name);
        LayoutDocument document(ReadLayout(QString::fromUtf8(kLayout)));
        const LayoutNode before = document.Layout();
        document.Select({kWage});
        step(document);
        const LayoutNode after = document.Layout();
        // Otherwise a step that does nothing would pass the checks of undoing.
        EXPECT_FALSE(before == after);
        EXPECT_TRUE(document.IsModified());
        document.Undo();
        EXPECT_TRUE(document.Layout() == before);
        // One Undo has to take back the whole step. Selecting leaves nothing to undo, or the
        // document would still offer it here.
        EXPECT_FALSE(document.CanUndo() || document.IsModified());
        document.Redo();
        EXPECT_TRUE(document.Layout() == after);
    }
}

TEST(LayoutDocument, ElementsStayWhereTheyAreSeen)
{
    LayoutDocument document(ReadLayout(QString::fromUtf8(kLayout)));
    const QRectF wage = document.PlaceOf(kWage);
    EXPECT_EQ(document.ElementAt(wage.center(), 0), kWage);
    EXPECT_EQ(document.ElementsIn(wage.adjusted(10, 10, -10, -10)), std::vector<NodePath>{kWage});

    document.Select({kWage, kName});
    // PlaceOf counts from the top of the layout, PlaceIn from the top of the element's band. The
    // shift brings both elements exactly to the top of the first band; their paths change, but the
    // selection follows them in its order.
    document.MoveSelected({{0, document.Bands()[0].top - wage.top(), 0, document.Bands()[0].top - wage.top()}, true});
    EXPECT_TRUE(document.At(kRow).children.empty());
    ASSERT_EQ(document.Selected().size(), 2U);
    EXPECT_EQ(document.At(document.Selected()[0]).name + document.At(document.Selected()[1]).name, "MzdaJmeno");
    EXPECT_EQ(document.PlaceOf(document.Selected()[0]), QRectF(wage.left(), document.Bands()[0].top, wage.width(), wage.height()));

    document.Select({kHeading});
    for (int i = 0; i < 5; ++i)
        document.MoveSelected({{0, -100, 0, -100}, true}, i ? LayoutDocument::MovedBy::HeldKey : LayoutDocument::MovedBy::Key);
    EXPECT_EQ(PlaceIn(document.At(kHeading)).top(), 0); // not above its band
    // A name that differs from another one in case alone counts as taken, and a colon would end
    // the name in the written text.
    EXPECT_THROW(document.Rename("MZDA"), Error);
    EXPECT_THROW(document.Rename("a: b"), Error);
}

// Sums stand below the column: of each group and of the whole list. A field comes with its heading.
TEST(LayoutDocument, FieldsAndSums)
{
    LayoutDocument document(ReadLayout(QString::fromUtf8(kLayout)));
    document.InsertField("Lide.Vek", "Věk", true, kRow, {9000, 0});
    EXPECT_EQ(Text(document, document.Selected()[0]) + Text(document, {1, 0, 1}), "[Lide.Vek]Věk");
    document.Select({kWage});
    ASSERT_TRUE(document.CanAddSums());
    document.AddSums();
    QStringList sums;
    // AddSums leaves the new sums selected. kLayout has no footers, so both bands were made by
    // this call.
    for (const NodePath& path : document.Selected()) sums += document.At(document.BandOf(path)->path).kind + Text(document, path);
    EXPECT_EQ(sums.join(' '), "GroupFooter[sum(Lide.Mzda)] Footer[sum(Lide.Mzda)]");
    const LayoutNode once = document.Layout();
    document.Select({kWage});
    document.AddSums(); // they are there
    EXPECT_TRUE(document.Layout() == once);
    // {1, 3} is one of the footers just made; there a field comes as its sum, not as its value.
    document.InsertField("Lide.Vek", "Věk", true, {1, 3}, {9000, 0});
    EXPECT_EQ(Text(document, document.Selected()[0]), "[sum(Lide.Vek)]");
}
