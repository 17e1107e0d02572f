// Fields of one's own, as an administrator defines them below the list of kinds of records, and as a new person then has them.
#include "admin/entity_extensions.h"
#include "admin_test.h"
#include "forms/entity_extender.h"
#include "forms/form_container.h"
#include "forms/forms.h"

struct EntityExtensionsTest : AdminTest {
    static constexpr char kPages[] = "EntityExtenders", kFields[] = "EntityExtenderItems";

    void Open(int entity)
    {
        OpenMainWindow();
        ASSERT_TRUE(kit::shown(main.get()));
        GetForms()->OpenContainer("frmEntityContainer", {}, {});
        Work();
        Entities().Locate("entID", {entity});
        Work();
    }
    static DataSet& Entities() { return *GetActiveMDIForm()->Container()->GetMasterForm()->GetDataSet(); }
    static TfwGridView& View(const char* table) { return *Shown<TfwGrid>("grd" + QString(table))->ActiveView(); }
    static DataSet& Records(const char* table) { return *View(table).DataController.GetDataSource()->GetDataSet(); }
    using Values = std::vector<std::pair<const char*, Variant>>;
    static bool Save(const char* table, const Values& values, bool isNew = true)
    {
        DataSet& rows = Records(table);
        if (!(isNew ? rows.Append() : rows.Edit())) return false;
        for (const auto& [field, value] : values) rows.SetValue(field, value);
        return rows.Post();
    }
    static QString EditorOf(const char* column) // in the current field's row
    {
        const TfwGridView& view = View(kFields);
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
    Open(3312);
    ASSERT_EQ(Records(kPages).RecordCount(), 1); // of the sample
    ASSERT_TRUE(Save(kPages, {{"eexIntName", "Sport"}, {"eexTableName", "OsobaSport"}, {"lntShortText", "Sport"}}));
    EXPECT_TRUE(Records(kFields).IsEmpty());
    const struct {
        int type;
        const char *field, *usual, *editor, *column;
        const char* list = nullptr;
    } fields[] = {{1, "spKlub", "Sokol", "TfwMaskEditProperties", "varchar"}, {2, "spVaha", "72.5", "TfwNumberEditProperties", "float"},
        {3, "spClen", "1", "TfwCheckBoxProperties", "bit"}, {4, "spOd", "46023", "TfwDateEditProperties", "datetime"},
        {5, "sp_hsId", "2", "TfwLookupComboBoxProperties", "varchar", "94000000000000000000000000000005"},
        {6, "spPozn", "nic", "TfwMaskEditProperties", "varchar"}};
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
    EXPECT_EQ(shown.join('|'), "Sokol|72,5|Ano|01.01.2026|Vedení a správa|nic");
    persons.GetDataSet().Cancel();
}

TEST_F(EntityExtensionsTest, AFieldGetsAnotherType)
{
    Open(3312);
    DataSet& fields = Records(kFields);
    const TfwGridView& view = View(kFields);
    const auto useOfCommand = [&] {
        return view.OnGetCellUse(View(kFields), *view.GetColumnByFieldName("eei_sqcID"), view.DataController.FocusedRecord());
    };
    fields.Locate("eeiIntName", {"doVydej_hsId"});
    EXPECT_EQ(useOfCommand(), CellUse::Typed);
    ASSERT_TRUE(Save(kFields, {{"eeiDefValue", "2"}, {"eeiType", 1}}, false));
    EXPECT_EQ(useOfCommand(), CellUse::Closed);
    EXPECT_EQ(EditorOf("eeiDefValue"), "TfwMaskEditProperties");
    EXPECT_TRUE(fields.Value("eeiDefValue").IsNull()); // it was a key

    fields.Locate("eeiIntName", {"doObuv"});
    ASSERT_TRUE(Save(kFields, {{"eeiType", 6}}, false));
    EXPECT_EQ(Rows("SELECT doObuv FROM OsobaDoplnky ORDER BY 1"), QStringList({"38.0", "43.5", "45.0"}));

    fields.Locate("eeiIntName", {"doSkrinka"}); // "A 12" is no number
    EXPECT_THROW(Save(kFields, {{"eeiType", 2}}, false), Error);
    EXPECT_TRUE(fields.IsEditing());
    fields.Cancel();
    EXPECT_EQ(Rows("SELECT eeiType FROM EntityExtenderItems WHERE eeiIntName='doSkrinka'"), QStringList("1"));
    EXPECT_EQ(Columns("OsobaDoplnky").at(1), "doSkrinka|varchar");
}

TEST_F(EntityExtensionsTest, PagesBelongToTheKindInHand)
{
    Open(3313);
    EXPECT_TRUE(Records(kPages).IsEmpty());
    EXPECT_FALSE(Records(kFields).Append());
    EXPECT_FALSE(View(kPages).GetColumnByFieldName("eex_entID")->Visible());
    EXPECT_THROW(Save(kPages, {{"eexIntName", "Cizi"}, {"eexTableName", "kdOsoba"}}), Error); // would put its columns there
    Records(kPages).Cancel();
    ASSERT_TRUE(Save(kPages, {{"eexIntName", "Auto"}, {"eexTableName", "PomerAuto"}, {"lntShortText", "Auto"}}));
    for (const char* const field : {"paSpz", "paTyp", "paRok"}) ASSERT_TRUE(Save(kFields, {{"eeiType", 1}, {"eeiIntName", field}}));
    EXPECT_EQ(Rows("SELECT eexIntName,eex_entID FROM EntityExtenders ORDER BY 1"), QStringList({"Auto|3313", "OsobaDoplnky|3312"}));

    const QString left = "SELECT (SELECT COUNT(*) FROM EntityExtenders),(SELECT COUNT(*) FROM EntityExtenderItems),(SELECT COUNT(*) FROM "
                         "_LangText WHERE lnt_obtID IN (94,95))";
    EXPECT_EQ(Rows(left), QStringList("2|9|22"));
    ASSERT_TRUE(Records(kPages).Delete());
    EXPECT_EQ(Rows(left), QStringList("1|6|14"));
    EXPECT_EQ(Columns("PomerAuto").size(), 4); // what people have typed isn't lost by a click

    while (!Entities().IsEmpty()) Entities().Delete();
    Work();
    EXPECT_FALSE(Records(kPages).Append());
}

TEST_F(EntityExtensionsTest, AloneItShowsThoseOfAllKinds)
{
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    GetForms()->OpenForm("frmEntityExtMan");
    Work();
    EXPECT_EQ(View(kPages).GetColumnByFieldName("eex_entID")->TextOf(0), "Osoba");
    EXPECT_EQ(Records(kFields).RecordCount(), 6);
    ASSERT_TRUE(Save(kPages, {{"eexIntName", "Auto"}, {"eexTableName", "PomerAuto"}, {"eex_entID", 3313}}));
}
