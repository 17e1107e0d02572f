// Fields: what they can hold, calculated and lookup values, masters and details, and what controls hear and hand over.
#include "base/formats.h"
#include "data/data_source.h"
#include "testkit.h"

namespace {

// Fills a table in one call. The cells of a row follow the order of defs, and the callers open the
// table afterwards.
void Define(MemTable& table, std::vector<FieldDef> defs, std::vector<std::vector<Variant>> rows)
{
    table.Define(std::move(defs));
    for (auto& row : rows) table.AppendRow(std::move(row));
}

// Joins one column over the visible records without moving the current one. A NULL adds an empty
// text, so "Účtárna Sklad " with its blank at the end means three records, the last without a
// value.
QString Column(const DataSet& dataSet, const char* name)
{
    QStringList texts;
    int field = dataSet.FieldByName(name).Index();
    for (int i = 0; i < dataSet.RecordCount(); ++i) texts << dataSet.ValueAt(i, field).ToText();
    return texts.join(' ');
}

// A one-line editor.
struct Editor {
    // The handlers are set before the source, so that a notice sent while attaching already finds
    // them. They hold this, so an Editor must not be copied or moved.
    explicit Editor(DataSource& source, const char* field)
    {
        link.OnDataChange = [this] { text = link.GetField() ? link.GetField()->EditText() : QString(); };
        link.OnUpdateData = [this] { link.GetField()->SetText(text); };
        link.SetFieldName(field);
        link.SetSource(&source);
    }
    // Puts text into the editor as a user would. Edit comes first, because a data change reported
    // during it would overwrite text; Modify then marks the link as having something to hand over.
    // The field itself sees nothing until OnUpdateData runs.
    void Type(const QString& typed)
    {
        ASSERT_TRUE(link.Edit());
        link.Modify();
        text = typed;
    }
    QString text;
    FieldDataLink link;
};

}

TEST(Field, HoldsWhatItsTypeCanAndRefusesTheRest)
{
    // The current formats are shared by the whole program, and the expected texts below need the
    // decimal comma and the day before the month.
    Formats::SetCurrent(Formats::ForLanguage(1029));
    struct Case {
        FieldType type;
        Variant value;
        const char* text; // nullptr: refused
        int size = 0;
        int scale = -1;
    };
    // Limits and roundings: 32768 is one too many for SmallInt, and 9007199254740993 is 2^53 + 1,
    // which a double cannot hold. 1.005 is stored slightly below its written value and must still
    // give 1,01. A text over its size is refused if letters would be lost, while surplus blanks
    // are cut, so "abc   " becomes "abc " at size 4.
    const Case cases[] = {
        {FieldType::Integer, "12", "12"},
        {FieldType::Integer, 12.5, "12"}, // halves go to the even number
        {FieldType::Integer, "12,5", nullptr},
        {FieldType::Integer, qint64(3000000000), nullptr},
        {FieldType::SmallInt, 32768, nullptr},
        {FieldType::Word, -1, nullptr},
        {FieldType::LargeInt, qint64(9007199254740993), "9007199254740993"},
        {FieldType::Float, "1 234,5", "1234,5"},
        {FieldType::Float, "x", nullptr},
        {FieldType::Float, "", ""},
        {FieldType::Bcd, 1.005, "1,01", 0, 2},
        {FieldType::Bcd, -2.345, "-2,35", 0, 2},
        {FieldType::Bcd, 12.344, "12,34", 0, 2},
        {FieldType::String, "abcde", nullptr, 4},
        {FieldType::String, "abc   ", "abc ", 4},
        {FieldType::String, "", ""},
        {FieldType::Boolean, "Ano", "True"},
        {FieldType::Boolean, "0", "False"},
        {FieldType::Boolean, "snad", nullptr},
        {FieldType::Date, "29.2.2024 13:00", "29.02.2024"},
        {FieldType::Date, "30.2.2024", nullptr},
    };
    for (const Case& c : cases) {
        SCOPED_TRACE(std::to_string(int(c.type)) + " " + c.value.ToText().toStdString());
        if (c.text)
            EXPECT_EQ(ConvertTo(c.type, c.value, c.size, c.scale).ToText(), c.text);
        else
            EXPECT_THROW(ConvertTo(c.type, c.value, c.size, c.scale), Error);
    }
    // The cases above compare texts, and there NULL and an empty text look alike. For a number an
    // empty text means NULL, for a String it stays a value.
    EXPECT_TRUE(ConvertTo(FieldType::Float, "").IsNull());
    EXPECT_FALSE(ConvertTo(FieldType::String, "").IsNull());
}

TEST(Field, TextsFollowFormatsMasksAndHandlers)
{
    Formats::SetCurrent(Formats::ForLanguage(1029));
    MemTable table;
    Define(table, {{"Wage", FieldType::Float}, {"Birth", FieldType::String}, {"Day", FieldType::Date}},
        {{12345.5, "7502030016", QDate(2024, 5, 1)}});
    table.Open();
    Field &wage = table.FieldByName("wage"), &birth = table.FieldByName("Birth"), &day = table.FieldByName("Day");
    // The display format shapes DisplayText alone. EditText gives the plain number without
    // grouping, so 12345,5 rather than 12 345,50.
    wage.DisplayFormat = ",0.00";
    // The stored text has ten digits and no slash; the mask adds it for display.
    birth.EditMask = "000000\\/0000;0";
    day.DisplayFormat = "mm/yyyy";
    EXPECT_EQ(wage.DisplayText(), QString("12") + QChar(0xA0) + "345,50");
    EXPECT_EQ(wage.EditText(), "12345,5");
    EXPECT_EQ(birth.DisplayText(), "750203/0016");
    EXPECT_EQ(day.DisplayText(), "05.2024");
    // The handler gets the finished text and may replace it. The flag tells display from editing,
    // so the shortening does not reach the editor.
    birth.OnGetText = [](const Field&, const Variant&, QString& text, bool display) { text = display ? text.left(6) + "…" : text; };
    EXPECT_EQ(birth.DisplayText(), "750203…");
    EXPECT_EQ(ApplyMask(">LL-00", "ab-12"), "AB-12"); // the text holds the mask's characters already
    table.Edit();
    // Grouping blanks of the kind that DisplayText writes are accepted back as input.
    EXPECT_TRUE(wage.SetText("1" + QString(QChar(0xA0)) + "000,25"));
    EXPECT_EQ(wage.AsFloat(), 1000.25);
    // The old value is the one from before Edit, whatever has been set since.
    EXPECT_EQ(wage.OldValue().ToDouble(), 12345.5);
    EXPECT_THROW(wage.SetText("tisíc"), Error);
    // A handler that throws after the change must leave the field as it was: the 1 is taken back
    // and 1000.25 stays.
    wage.OnChange = [](Field&) { throw Error("no"); };
    EXPECT_THROW(wage.SetValue(1), Error);
    EXPECT_EQ(wage.AsFloat(), 1000.25);
}

TEST(Field, CalculatedAndLookupFieldsFollowEdits)
{
    MemTable departments, persons;
    Define(departments, {{"Code", FieldType::String}, {"Title", FieldType::String}}, {{"A", "Sklad"}, {"B", "Účtárna"}});
    departments.Open();
    // Jan's "b" is to find the code "B", so the lookup ignores case. Ota's "X" has no department,
    // and his title is NULL.
    Define(persons, {{"Name", FieldType::String}, {"Dept", FieldType::String}, {"Wage", FieldType::Float}},
        {{"Jan", "b", 10.0}, {"Eva", "A", 20.0}, {"Ota", "X", 30.0}});
    Field& title = persons.AddField({"Title", FieldType::String}, FieldKind::Lookup);
    title.LookupDataSet = &departments;
    title.KeyFields = "Dept";
    title.LookupKeyFields = "Code";
    title.ResultField = "Title";
    persons.AddField({"Year", FieldType::Float}, FieldKind::Calculated);
    // Counts the calls, to show that results are kept: reading two columns of three records may
    // calculate three times, not six.
    int calculated = 0;
    persons.OnCalcFields = [&](DataSet& record) {
        ++calculated;
        record.SetValue("Year", record.Value("Wage").ToDouble() * 12);
    };
    persons.Open();
    EXPECT_EQ(Column(persons, "Title"), "Účtárna Sklad ");
    EXPECT_EQ(Column(persons, "Year"), "120 240 360");
    EXPECT_EQ(calculated, 3); // each record once

    persons.Edit();
    persons.SetValue("Dept", "A");
    persons.SetValue("Wage", 1);
    // Both derived fields follow before anything is posted: the title of "A" and 1 * 12. Cancel
    // then brings back the old ones.
    EXPECT_EQ(persons.Value("Title").ToText() + persons.Value("Year").ToText(), "Sklad12");
    persons.Cancel();
    EXPECT_EQ(Column(persons, "Title"), "Účtárna Sklad ");
    EXPECT_THROW(persons.SetValue("Year", 1), Error);

    departments.Edit();
    departments.SetValue("Title", "Dílna");
    EXPECT_EQ(Column(persons, "Title"), "Účtárna Sklad "); // not before it is posted
    // Posting in the lookup table must reach persons, which has kept the old title and is not
    // reopened.
    departments.Post();
    EXPECT_EQ(Column(persons, "Title"), "Účtárna Dílna ");
    // Sorts by a lookup and a calculated field. NULL comes first, then Dílna, then Účtárna.
    persons.SetIndexFieldNames("Title;Year DESC");
    EXPECT_EQ(Column(persons, "Name"), "Ota Eva Jan");
}

TEST(DataLink, NothingIsPostedWhileAMasterIsDestroyed)
{
    MemTable persons, children;
    Define(persons, {{"Id", FieldType::Integer}}, {{1}});
    Define(children, {{"Person", FieldType::Integer}, {"Name", FieldType::String}}, {{1, "Eva"}});
    // Held by pointer so that the source can go before the tables that use it.
    auto source = std::make_unique<DataSource>();
    source->SetDataSet(&persons);
    children.SetMasterLink(source.get(), "Id", "Person");
    persons.Open();
    children.Open();
    children.Edit();
    children.SetValue("Name", "Ema");
    // Records a failure if a post is tried at all, then lets it proceed. The comma is there to do
    // both in one return.
    children.BeforePost = [](DataSet&) { return ADD_FAILURE(), true; };
    // Losing the source must not count as the master moving on, which would post the open edit.
    source.reset();
    EXPECT_TRUE(children.IsEditing());
}

TEST(DataLink, DetailsFollowTheirMasterAndHoldItWhileTheyCannotPost)
{
    MemTable persons, children;
    Define(persons, {{"Id", FieldType::Integer}}, {{1}, {2}, {3}});
    Define(children, {{"Person", FieldType::Integer}, {"Name", FieldType::String}}, {{2, "Jan"}, {1, "Eva"}, {2, "Ota"}});
    DataSource source, childSource;
    source.SetDataSet(&persons);
    childSource.SetDataSet(&children);
    children.SetMasterLink(&source, "Id", "Person");
    EXPECT_THROW(persons.SetMasterLink(&childSource, "Person", "Id"), Error); // would follow itself
    children.Open();
    EXPECT_EQ(children.RecordCount(), 0); // the master is closed
    persons.Open();
    EXPECT_EQ(Column(children, "Name"), "Eva");
    persons.Next();
    EXPECT_EQ(Column(children, "Name"), "Jan Ota");
    // A new detail takes its key from the master's current record, here 2, without being told.
    children.Append();
    children.SetValue("Name", "Ema");
    EXPECT_EQ(children.Value("Person").ToInt(), 2);
    // With the post vetoed, the master may not move: its Next returns false, and both the position
    // and the half-written detail are kept.
    children.BeforePost = [](DataSet&) { return false; };
    EXPECT_FALSE(persons.Next());
    EXPECT_EQ(persons.Value("Id").ToInt(), 2);
    EXPECT_EQ(children.Value("Name").ToText(), "Ema");
    children.BeforePost = nullptr;
    // Now the move posts "Ema" first. Person 3 has no children, so the list is empty until the
    // master goes back.
    EXPECT_TRUE(persons.Next());
    EXPECT_EQ(children.RecordCount(), 0);
    persons.Prior();
    EXPECT_EQ(Column(children, "Name"), "Jan Ota Ema");
    // Edits Jan, the first detail of person 2. Once posted under person 1 he no longer fits the
    // link and leaves the list.
    children.Edit();
    children.SetValue("Person", 1);
    children.Post();
    EXPECT_EQ(Column(children, "Name"), "Ota Ema"); // it belongs to another master now

    // While controls are disabled the details stay with the old master, and they catch up on
    // EnableControls. Jan precedes Eva because his row stands earlier in the table.
    persons.DisableControls();
    persons.First();
    EXPECT_EQ(Column(children, "Name"), "Ota Ema");
    persons.EnableControls();
    EXPECT_EQ(Column(children, "Name"), "Jan Eva");
    // A new master gets its number only when it is posted; its new detail takes it over.
    persons.Append();
    // Appended while the master has no Id yet. Posting the master must neither drop this record
    // nor leave its Person empty.
    children.Append();
    children.SetValue("Name", "Ivo");
    persons.SetValue("Id", 4);
    persons.Post();
    EXPECT_EQ(children.Value("Name").ToText(), "Ivo");
    EXPECT_TRUE(children.Post());
    EXPECT_EQ(Column(children, "Person"), "4");
    children.Close();
    EXPECT_TRUE(persons.First()); // a closed detail holds nobody
}

TEST(DataLink, TypedTextIsHandedOverOrKept)
{
    MemTable table;
    Define(table, {{"Name", FieldType::String, 5}, {"Wage", FieldType::Float}}, {{"Jan", 1.0}, {"Eva", 2.0}});
    DataSource source;
    Editor name(source, "Name"), wage(source, "Wage");
    source.SetDataSet(&table);
    table.Open();
    EXPECT_EQ(name.text, "Jan");
    name.Type("Janička");
    wage.Type("5");
    // Before moving, the table collects the typed texts. "Janička" has seven letters where five
    // fit, so the move fails, but the error must not keep the wage from arriving.
    EXPECT_THROW(table.Next(), Error); // too long; the other editor's text arrived all the same
    EXPECT_EQ(name.text, "Janička");
    EXPECT_EQ(table.Value("Wage").ToInt(), 5);
    // A refresh must not overwrite text that is typed but not yet accepted.
    table.Resync();
    EXPECT_EQ(name.text, "Janička");
    // A refusal by OnValidate makes Post and Next return false instead of throwing, and the text
    // stays for correction.
    table.FieldByName("Name").OnValidate = [](Field&, const Variant& value) { return value.ToText() != "Jana"; };
    name.Type("Jana");
    EXPECT_FALSE(table.Post());
    EXPECT_FALSE(table.Next());
    EXPECT_EQ(name.text, "Jana");
    name.Type("Janek");
    table.DisableControls(); // code that works on the table must not lose it either
    EXPECT_TRUE(table.Next());
    // The record was posted and the table has moved, but the editor still shows the old text until
    // controls are enabled again.
    EXPECT_EQ(name.text, "Janek");
    table.EnableControls();
    EXPECT_EQ(name.text, "Eva");
    EXPECT_EQ(Column(table, "Name"), "Janek Eva");
    name.Type("x");
    // Cancel is the case where typed text is given up: the editor returns to the stored value.
    table.Cancel();
    EXPECT_EQ(name.text, "Eva");
    table.Close();
    EXPECT_EQ(name.text, "");
    // With the table closed there is nothing to edit, and the link says so by returning false.
    EXPECT_FALSE(name.link.Edit());
}
