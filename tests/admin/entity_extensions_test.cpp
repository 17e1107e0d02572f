// Fields of one's own: what an administrator defines gets its table, and new persons have it.
#include "admin/entity_extensions.h"
#include "admin_test.h"
#include "forms/entity_extender.h"
#include "forms/forms.h"

// Drives the form frmEntityExtMan through the data sets behind its two grids, one for pages and
// one for the fields of the selected page, and compares what was saved with the real columns in
// the database. Open has to come first, because View and Records look up grids that are on screen.
// Save reports a refusal by false but lets an Error through with the record still being edited, so
// tests that expect one cancel before they go on.
struct EntityExtensionsTest : AdminTest {
    // Table names that also name the grids: View puts "grd" in front of them.
    static constexpr char kPages[] = "EntityExtenders", kFields[] = "EntityExtenderItems";

    void Open()
    {
        OpenMainWindow();
        ASSERT_TRUE(kit::shown(main.get()));
        GetForms()->OpenForm("frmEntityExtMan");
        Work();
    }
    static TfwGridView& View(const char* table) { return *Shown<TfwGrid>("grd" + QString(table))->ActiveView(); }
    static DataSet& Records(const char* table) { return *View(table).DataController.GetDataSource()->GetDataSet(); }
    using Values = std::vector<std::pair<const char*, Variant>>;
    static bool Save(const char* table, const Values& values, bool isNew = true)
    {
        DataSet& rows = Records(table);
        // A data set that refuses to append or edit ends the attempt here, before any value is
        // set.
        if (!(isNew ? rows.Append() : rows.Edit())) return false;
        for (const auto& [field, value] : values) rows.SetValue(field, value);
        return rows.Post();
    }
    static QString EditorOf(const char* column) // in the current field's row
    {
        const TfwGridView& view = View(kFields);
        // The editor depends on the row as well as the column, since a default value is entered
        // according to the type of its field.
        return view.GetColumnByFieldName(column)->PropertiesOf(view.DataController.FocusedRecord()).ClassName();
    }
    QStringList Columns(const QString& table)
    {
        return Rows(
            "SELECT COLUMN_NAME,DATA_TYPE FROM INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME='" + table + "' ORDER BY ORDINAL_POSITION");
    }
};

TEST_F(EntityExtensionsTest, ANewPersonHasTheFieldsThatWereDefined)
{
    Open();
    ASSERT_EQ(Records(kPages).RecordCount(), 1); // of the sample
    ASSERT_TRUE(Save(kPages, {{"eexIntName", "Sport"}, {"eexTableName", "OsobaSport"}, {"eex_entID", 3312}, {"lntShortText", "Sport"}}));
    // The grid of fields follows the page just added, which has none yet.
    EXPECT_TRUE(Records(kFields).IsEmpty());
    // One field of each type from 1 to 6, with its default as stored, the editor expected for that
    // default and the column type expected in the new table. Only type 5 needs a list, so only
    // that row fills the last member.
    const struct {
        int type;
        const char *field, *usual, *editor, *column;
        const char* list = nullptr;
    } fields[] = {{1, "spKlub", "Sokol", "TfwMaskEditProperties", "varchar"}, {2, "spVaha", "72.5", "TfwNumberEditProperties", "float"},
        {3, "spClen", "1", "TfwCheckBoxProperties", "bit"}, {4, "spOd", "46023", "TfwDateEditProperties", "datetime"},
        {5, "sp_hsId", "2", "TfwLookupComboBoxProperties", "varchar", "94000000000000000000000000000005"},
        {6, "spPozn", "nic", "TfwMaskEditProperties", "varchar"}};
    // The key column is there before any field is defined; each saved field then adds one column
    // behind it.
    QStringList columns{"ID|varchar"};
    for (const auto& [type, field, usual, editor, column, list] : fields) {
        ASSERT_TRUE(Save(kFields,
            {{"eeiOrder", type}, {"eeiType", type}, {"eeiIntName", field}, {"lntShortText", field},
                {"eei_sqcID", list ? Variant(list) : Variant()}, {"eeiDefValue", usual}}));
        EXPECT_EQ(EditorOf("eeiDefValue"), editor) << field;
        columns.append(QString(field) + '|' + column);
    }
    EXPECT_EQ(Columns("OsobaSport"), columns);

    TfwDataSet persons("SELECT * FROM kdOsoba", {.table = "kdOsoba", .keyField = "kdoEntityID"});
    QWidget page;
    const TfwEntityExtender* const sport = GetForms()->CreateEntityExtender(page, persons, "Sport");
    ASSERT_TRUE(sport);
    persons.Refresh();
    persons.GetDataSet().Append();
    QStringList shown;
    for (const auto& field : fields) shown.append(sport->GetControl(field.field)->Text());
    // Defaults are stored as plain text and shown by type: "72.5" gets a decimal comma, "1"
    // becomes Ano, day 46023 becomes 01.01.2026, and key "2" is shown as its text in the list.
    EXPECT_EQ(shown.join('|'), "Sokol|72,5|Ano|01.01.2026|Vedení a správa|nic");
    // The person was appended only to see the defaults and is never stored.
    persons.GetDataSet().Cancel();
}

TEST_F(EntityExtensionsTest, AFieldGetsAnotherType)
{
    Open();
    DataSet& fields = Records(kFields);
    fields.Locate("eeiIntName", {"doVydej_hsId"});
    ASSERT_TRUE(Save(kFields, {{"eeiDefValue", "2"}, {"eeiType", 1}}, false));
    EXPECT_EQ(fields.Value("eeiDefValue"), "2");
    ASSERT_TRUE(Save(kFields, {{"eeiDefValue", "žádné"}, {"eeiType", 5}}, false));
    EXPECT_TRUE(fields.Value("eeiDefValue").IsNull()); // no key of the list: nobody could enter a person

    fields.Locate("eeiIntName", {"doObuv"});
    // Type 6 is a varchar column, so the numbers people already have must survive as text.
    ASSERT_TRUE(Save(kFields, {{"eeiType", 6}}, false));
    EXPECT_EQ(Rows("SELECT doObuv FROM OsobaDoplnky ORDER BY 1"), QStringList({"38.0", "43.5", "45.0"}));

    ASSERT_TRUE(Save(kFields, {{"eeiIntName", "doBoty"}}, false));
    EXPECT_EQ(Rows("SELECT doBoty FROM OsobaDoplnky ORDER BY 1"), QStringList({"38.0", "43.5", "45.0"}));

    // Differs from doSkrinka only in case, which is enough to be refused.
    EXPECT_THROW(Save(kFields, {{"eeiIntName", "DOSKRINKA"}}, false), Error); // another field's: one would overwrite the other
    fields.Cancel();
    ASSERT_TRUE(Save(kPages, {{"eexTableName", "OsobaVybaveni"}}, false));
    EXPECT_EQ(Rows("SELECT doBoty FROM OsobaVybaveni ORDER BY 1"), QStringList({"38.0", "43.5", "45.0"}));
    // The former name is restored because the last check reads the columns of OsobaDoplnky.
    ASSERT_TRUE(Save(kPages, {{"eexTableName", "OsobaDoplnky"}}, false));

    fields.Locate("eeiIntName", {"doSkrinka"}); // "A 12" is no number
    EXPECT_THROW(Save(kFields, {{"eeiType", 2}}, false), Error);
    // The refused record stays open with its input. Neither the stored type nor the column may
    // have changed, which is checked after the cancel on both sides.
    EXPECT_TRUE(fields.IsEditing());
    fields.Cancel();
    EXPECT_EQ(Rows("SELECT eeiType FROM EntityExtenderItems WHERE eeiIntName='doSkrinka'"), QStringList("1"));
    EXPECT_EQ(Columns("OsobaDoplnky").at(1), "doSkrinka|varchar");
}

TEST_F(EntityExtensionsTest, TablesOfTheProgramAndValuesOfPeopleStayAsTheyAre)
{
    Open();
    const QStringList before = Columns("kdOsoba");
    // The table already exists and belongs to the program, so a page must not take it over.
    EXPECT_THROW(Save(kPages, {{"eexIntName", "Cizi"}, {"eexTableName", "kdOsoba"}, {"eex_entID", 3312}}), Error);
    Records(kPages).Cancel();
    EXPECT_THROW(Save(kFields, {{"eeiType", 2}, {"eeiIntName", "id"}}), Error); // the record's key
    Records(kFields).Cancel();
    EXPECT_EQ(Columns("kdOsoba"), before);

    ASSERT_TRUE(Records(kPages).Delete());
    // Deleting a page removes its definition, while the table with the values of three people
    // remains.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM OsobaDoplnky"), 3);
}
