// What holds for schemas and batches.
#include "import_test.h"
#include "imports/batches.h"
#include "imports/schema_rules.h"

TEST_F(ImportTest, SchemasAreCompleteBeforeTheyAreStored)
{
    UseInstallation(92);
    const auto data = GetDB().CreateDS("SELECT * FROM importSchema", true);
    data->Open();
    data->Append();
    const struct {
        const char* field;
        Variant value;
        const char* told;
    } steps[] = {{"isaNazev", " ", "Není vyplněn povinný údaj (Název)"}, {"isaNazev", "srážky", "Není vyplněn povinný údaj (Typ dat)"},
        {"isaTypDat", 2, "Není vyplněn povinný údaj (Format dat)"}, {"isaFormat", 9, "Není definována uživatelská procedura"},
        {"isaLicProc", "XY", "Uživatelská procedura \"XY\" není definována"},
        {"isaLicProc", "D1", "Uživatelská procedura \"D1\" je definovná pro jiný typ dat"},
        {"isaTypDat", 1, "Uživatelská procedura \"D1\" nenalezena"}, {"isaFormat", 3, ""}};
    for (const auto& [field, value, told] : steps) {
        data->SetValue(field, value);
        EXPECT_EQ(CompleteSchema(*data), told);
    }
    data->Post();
    EXPECT_EQ(Rows("SELECT isaKdoKda, isaLicKod FROM importSchema"), QStringList("1|"));

    const int schema = int(data->Value("isaId").ToInt());
    FillUsrDefFromCatalogue();
    FillUsrDefFromCatalogue(schema);
    EXPECT_EQ(Rows("SELECT COUNT(*), SUM(CONVERT(int,isuImport)) FROM importUsrDef"), QStringList("12|1"));
    EXPECT_EQ(CountUnplaced(ReadImportSchema(schema)), 1);
    const auto definitions = GetDB().CreateDS("SELECT * FROM importUsrDef ORDER BY isuId", true);
    definitions->Open();
    for (const auto& [column, told] :
        {std::pair("", "Chybí lokalizace importované položky."), {"3", "Chybí lokalizace importované položky."}, {"aB", ""}}) {
        definitions->Edit();
        definitions->SetValue("isuXlsColumn", column);
        EXPECT_EQ(CheckDefinition(*definitions, ImportFormat::Workbook), told);
    }
}

TEST_F(ImportTest, CancellingABatchKeepsTheOthers)
{
    const int schema = MakeSchema(1, ImportFormat::Delimited, {{"mda_kdaId", "1"}, {"mdaHod", "2"}}, "isa_mdkodId=1200");
    const QString typed = "SELECT COUNT(*) FROM mdaMesData WHERE mdaCisDavky IS NULL";
    const Variant before = Value(typed);
    const ImportResult first = Import(schema, {.name = Write("1010;1\n1034;2")}), second = Import(schema, {.name = Write("1010;3")});
    EXPECT_EQ(second.batch, first.batch + 1);
    const auto batches = [] {
        return Rows("SELECT eipHodnI1, PocetVet, eipHodnB1, eipHodnS1 FROM (SELECT TOP 9 * FROM ("
            + ImportBatchesSQL().section(" ORDER BY", 0, 0) + ") B) T ORDER BY eipHodnI1");
    };
    const auto agree = [] { return true; };
    EXPECT_FALSE(DeleteSchema(schema, agree));
    EXPECT_EQ(observer.messages.takeLast(), "Schema nelze zrušit - existuje dávka");

    // A clerk of the first one's cost centre sees not all of it.
    const int eipId = int(Value("SELECT MIN(eipId) FROM eiParams WHERE eipHodnI1>0").ToInt());
    GetDB().Run(
        "INSERT INTO _Params (paramId, paramCode, paramValType, paramType, paramGroup, paramValidityFrom, paramValidityTo, paramValText, "
        "paramValFkKod) SELECT REPLACE(NEWID(),'-',''), 1010, 1, 0, 10, '2000-01-01', '2100-01-01', CONVERT(varchar(9),kdaHs_hsId), @user "
        "FROM kdaPracPom WHERE kdaId=1010",
        {{"user", GetApp().GetUserID()}});
    shared->LoadSettings();
    EXPECT_THROW(CancelBatch(eipId), Error);
    EXPECT_EQ(Findings(Import(schema, {.name = Write("1034;2")})),
        QStringList({"Kódy OK", "Řádek 1: PP 1034: Nenalezeno v pracovních poměrech. Věta nebude importována."}));
    GetDB().Run("DELETE FROM _Params WHERE paramCode=1010");
    shared->LoadSettings();

    CancelBatch(eipId);
    EXPECT_THROW(CancelBatch(eipId), Error) << "it says who did it first";
    EXPECT_EQ(batches(), QStringList({"1|0|True|admin", "2|1||"}));
    EXPECT_EQ(Value(typed), before);
    CancelBatch(eipId + 1);
    EXPECT_TRUE(DeleteSchema(schema, agree));
    EXPECT_EQ(batches(), QStringList());
}
