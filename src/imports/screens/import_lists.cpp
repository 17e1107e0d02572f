/*
 * Tells EditedGrid how the three lists of the imports screen look and behave: their columns,
 * queries and lookups, which cells can be edited, and what is checked before a row is stored. The
 * base class drives all this through the overridden methods, while the rules for storing come from
 * CompleteSchema and CheckDefinition. Definitions depend on the schema list: the current schema's
 * format decides which place columns show, and its kind of data filters the fields and wage codes
 * on offer.
 */
#include "imports/screens/import_lists.h"
#include "controls/grid.h"
#include "core/app.h"
#include "core/db.h"
#include "imports/batches.h"
#include "imports/procedures.h"
#include "imports/schema_rules.h"
#include "payroll/registers/wage_code_inputs.h"
#include "payroll/screens/month_detail.h"

namespace {

constexpr int kMonthlyData = 1, kDeductions = 2; // kinds of data
constexpr char kCancelButton[] = "ZrusitDavku";

// Picks names the field that stores the key, the list to choose from and the column of that list
// to show. The list names must match those in MakeLists.
constexpr EditColumn kSchemaColumns[] = {
    {"isaNazev", "Název", 200},
    EditColumn{"TypDat", "Typ dat", 110}.Picks("isaTypDat", "dataTypes", "cisPopis"),
    EditColumn{"FormatDat", "Formát dat", 130}.Picks("isaFormat", "dataFormats", "cisPopis"),
    EditColumn{"LicProcLook", "Uživatelská procedura", 130}.Picks("isaLicProc", "procedures", "LicProc"),
};

// Two columns have the same title, but ShowPlaces never shows both at once. The hidden
// MandatoryLook is there for UseOf, which reads it to keep mandatory fields imported.
constexpr EditColumn kDefinitionColumns[] = {
    EditColumn{"FieldLook", "Název položky", 130}.Picks("isu_isId", "importFields", "isFieldCaption"),
    {"isuFieldPos", "Pořadí", 60},
    {"isuFieldStart", "Pozice", 60},
    {"isuFieldLen", "Délka", 60},
    {"isuDbfField", "Název sloupce", 100},
    {"isuXlsColumn", "Název sloupce", 100},
    {"isuImport", "Importovat", 75},
    EditColumn{"MdKodLook", "Mzdová složka", 180}.Picks("isu_mdkodId", "importCodes", "KodNazev"),
    EditColumn{"MandatoryLook", "Povinná"}.Picks("isu_isId", "importFields", "isMandatory").Hidden(),
    EditColumn{"isuMdKodContain", "Sloupec kódu"}.ReadOnly(),
};

// PocetVet is more than information: HasRows decides by it whether a batch can be cancelled or its
// record deleted.
constexpr EditColumn kBatchColumns[] = {
    {"eipHodnI1", "Dávka", 55},
    {"isaNazev", "Schéma", 150},
    {"TypDat", "Typ dat", 100},
    EditColumn{"FormatDat", "Formát zdrojových dat", 130}.Hidden(),
    EditColumn{"eipObdobi", "Období", 60}.Format("0000/00"),
    {"eipFileName", "Soubor", 220},
    {"eipDatExp", "Datum", 115},
    {"eipUserName", "Uživatel", 90},
    {"eipRetMessage", "Protokol", 90},
    {"PocetVet", "Poč.exist.zázn.", 95},
    ButtonColumn(kCancelButton, "Zrušit dávku"),
    {"eipHodnB1", "Zrušeno", 60},
    {"eipHodnD1", "Datum", 115},
    {"eipHodnS1", "Zrušil", 90},
};

const TfwStyle kFixedCell{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

QString ProceduresSQL()
{
    // Codes A of kind 1 and B of kind 2 give VALUES ('A',1),('B',2). SQL allows no empty VALUES,
    // so without procedures a query with the same columns and no rows takes its place.
    QStringList rows;
    for (const UserProcedure* const one : OfferedProcedures()) rows.append(QStringLiteral("('%1',%2)").arg(one->code).arg(one->dataType));
    return rows.isEmpty() ? QStringLiteral("SELECT '' AS LicProc, 0 AS LicTypDat WHERE 1=0")
                          : "SELECT LicProc, LicTypDat FROM (VALUES " + rows.join(',') + ") P (LicProc, LicTypDat) ORDER BY LicProc";
}

}

// Schemas

EditedGrid::Setup SchemaList::GetSetup() const { return {"Schema", "importSchema", "isaId", kSchemaColumns}; }

QString SchemaList::GetSQL() const { return ImportSchemasSQL(); }

void SchemaList::MakeLists()
{
    for (const auto& [name, list] : {std::pair("dataTypes", 50), {"dataFormats", 51}})
        AddList(
            name, QStringLiteral("SELECT cisNumKod, cisPopis FROM cisCisel WHERE cis_tcId=%1 ORDER BY cisNumKod").arg(list), "cisNumKod");
    AddList("procedures", ProceduresSQL(), "LicProc");
}

int SchemaList::CurrentSchema() const
{
    // A row being inserted counts as none, so no definitions can be added until the schema is
    // stored and has its id.
    return Rows().Active() && !Rows().IsEmpty() && Rows().State() != DataSetState::Insert ? int(Rows().Value("isaId").ToInt()) : 0;
}

ImportFormat SchemaList::Format() const { return ImportFormat(ValueAt(CurrentRecord(), "isaFormat").ToInt()); }

FieldUse SchemaList::UseOf(const QString& field, int record) const
{
    // The kind of data can be chosen only while the schema is new. Its definitions point to
    // catalogue fields of that kind, and ReadColumns would ignore them all after a change.
    if (field == "isaTypDat")
        return Rows().State() == DataSetState::Insert && record == CurrentRecord() ? FieldUse::Edited : FieldUse::Shown;
    if (field != "isaLicProc") return FieldUse::Edited;
    const ImportFormat format = ImportFormat(ValueAt(record, "isaFormat").ToInt());
    if (format == ImportFormat::Procedure) return FieldUse::Edited;
    // Staged rows may come from a customer's system, whose procedure says what they hold.
    return format == ImportFormat::Staged && GetApp().IsDeveloperMode() ? FieldUse::Optional : FieldUse::None;
}

void SchemaList::FieldChanged(Field& field)
{
    // Keeps an old procedure from being stored with a format that has none. Staged rows lose it
    // too, so a developer who wants one picks it after the format.
    if (field.Name() == "isaFormat" && Format() != ImportFormat::Procedure) Rows().SetValue("isaLicProc", Variant());
}

bool SchemaList::CheckBeforePost(DataSet& schema)
{
    // This also fills in values of the row, so it has to run before the post.
    const QString problem = CompleteSchema(schema);
    return problem.isEmpty() || Refuse(problem);
}

// A new schema gets its definition rows here, once its id is known. One stored before gains only
// the fields it lacks.
void SchemaList::AfterPostHook(DataSet& schema) { FillUsrDefFromCatalogue(int(schema.Value("isaId").ToInt())); }

std::optional<QString> SchemaList::GetLookupFilter(const QString& column) const
{
    // Format 9 is a procedure, which is offered only where there is one to choose. Procedures
    // themselves are narrowed to the schema's kind of data.
    if (column == "FormatDat") return OfferedProcedures().empty() ? QStringLiteral("cisNumKod<>9") : QString();
    if (column == "LicProcLook") return "LicTypDat=" + KeyText(ValueAt(CurrentRecord(), "isaTypDat"));
    return QString();
}

// Where their fields stand

EditedGrid::Setup DefinitionList::GetSetup() const { return {"DefVet", "importUsrDef", "isuId", kDefinitionColumns}; }

void DefinitionList::MakeLists()
{
    // isTyp and isMdKodEnabled are here for GetLookupFilter, isMandatory for the hidden column.
    AddList("importFields", "SELECT isId, isTyp, isFieldCaption, isMandatory, isMdKodEnabled FROM importStruct ORDER BY isId", "isId");
    AddList("importCodes", EnteredWageCodesSQL("1=1"), "mdkodId");
}

// A procedure doesn't need places, so its schema takes no rows from the user.
bool DefinitionList::CanAdd() const { return schemas_.CurrentSchema() > 0 && schemas_.Format() != ImportFormat::Procedure; }

bool DefinitionList::IsOfWageCode(int record) const { return ValueAt(record, "isuMdKodContain").ToBool(); }

void DefinitionList::ShowPlaces()
{
    const ImportFormat format = schemas_.Format();
    // A delimited file shows only the order of the field, one of fixed width its start and length.
    // For a procedure all four columns are hidden.
    HideColumns({"isuFieldPos"}, format != ImportFormat::Delimited);
    HideColumns({"isuFieldStart", "isuFieldLen"}, format != ImportFormat::FixedWidth);
    HideColumns({"isuDbfField"}, format != ImportFormat::Staged);
    HideColumns({"isuXlsColumn"}, format != ImportFormat::Workbook);
}

void DefinitionList::InitNewRow(DataSet& definition)
{
    definition.SetValue("isu_isaId", schemas_.CurrentSchema());
    // Rows that the user adds are those of wage codes; the general ones come from the catalogue.
    // As the new row is also marked as imported, CheckDefinition asks for both a wage code and a
    // place.
    definition.SetValue("isuMdKodContain", true);
    definition.SetValue("isuImport", true);
}

FieldUse DefinitionList::UseOf(const QString& field, int record) const
{
    // In a general row the field is given by the catalogue and there is no wage code to choose.
    if (field == "isu_isId" || field == "isu_mdkodId") return IsOfWageCode(record) ? FieldUse::Edited : FieldUse::Shown;
    if (field == "isuImport") return ValueAt(record, "MandatoryLook").ToBool() ? FieldUse::Shown : FieldUse::Edited;
    return FieldUse::Edited;
}

const TfwStyle* DefinitionList::StyleOf(int record, const TfwGridColumn& column) const
{
    const Field* const field = Rows().FindField(column.FieldName());
    // UseOf knows fields by their stored names, so a lookup column is asked about by its key:
    // FieldLook becomes isu_isId. Without this, fixed lookup cells would look editable.
    const QString stored = field && field->Kind() == FieldKind::Lookup ? field->KeyFields : column.FieldName();
    return UseOf(stored, record) == FieldUse::Shown ? &kFixedCell : nullptr;
}

bool DefinitionList::CheckBeforePost(DataSet& definition)
{
    const QString problem = CheckDefinition(definition, schemas_.Format());
    return problem.isEmpty() || Refuse(problem);
}

QString DefinitionList::WhyKept() const
{
    // An empty text lets the row be deleted. A general row would come back with the next
    // completion from the catalogue, so the user is told to switch its import off instead.
    return IsOfWageCode(CurrentRecord()) ? QString() : QStringLiteral("Položku seznamu nelze zrušit, jen neimportovat.");
}

std::optional<QString> DefinitionList::GetLookupFilter(const QString& column) const
{
    const int dataType = int(schemas_.ValueAt(schemas_.CurrentRecord(), "isaTypDat").ToInt());
    // A row added here is for one wage code, so only fields that can be split by codes are
    // offered.
    if (column == "FieldLook") return QStringLiteral("isMdKodEnabled=1 AND isTyp=%1").arg(dataType);
    // Monthly data take wage codes of type 1, deductions those of type 3; other kinds ask for type
    // -1.
    return QStringLiteral("mdkodTyp=%1").arg(dataType == kMonthlyData ? 1 : dataType == kDeductions ? 3 : -1);
}

// Batches

EditedGrid::Setup ImportBatchList::GetSetup() const { return {"Davky", "eiParams", "eipId", kBatchColumns}; }

QString ImportBatchList::GetSQL() const { return ImportBatchesSQL(); }

bool ImportBatchList::HasRows() const { return ValueAt(CurrentRecord(), "PocetVet").ToInt() > 0; }

QString ImportBatchList::WhyKept() const
{
    // The count comes from the list as last read. A batch without rows gives an empty text and may
    // go.
    return HasRows() ? QStringLiteral("Dávku se záznamy nelze smazat. Nejdříve použijte „Zrušit dávku“ v jejím řádku.") : QString();
}

void ImportBatchList::ButtonPressed(const QString&)
{
    // The question comes last, so nobody is asked about a batch that has no rows or can't be
    // cancelled now.
    if (!HasRows() || !canCancel() || !ConfirmRisk(QStringLiteral("Opravdu chcete zrušit vybranou dávku ?"))) return;
    CancelBatch(int(Rows().Value("eipId").ToInt()));
    // The row's count and its marks of cancelling come from the query, so the list has to be read
    // again.
    Rows().Reopen(true);
    ReloadShownMonths();
}
