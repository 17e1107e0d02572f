/*
 * Keeps stored import schemas consistent while users define them: it lists the schemas this
 * installation may see, completes their definition rows from the catalogue, judges a row before it
 * is stored and deletes a schema with its batches. The checks return the text to show, empty when
 * nothing is wrong, and leave the refusing to the caller. IsPlaced alone decides whether a field
 * can be found in a source of a given format; the check of one row and the count over a whole
 * schema both rest on it.
 */
#include "imports/schema_rules.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include "data/data_set.h"
#include "imports/batches.h"
#include "imports/procedures.h"

namespace {

// The check and the delete share this condition, so both speak of the same batches. Whoever uses
// it must bind @schema.
constexpr char kBatchesOfSchema[] = "eipFkId=@schema AND eip_eifId IN (SELECT eifId FROM eiFormats WHERE eifSkupina='IMPORT')";

// Looks for imported rows, not for records of batches: a batch whose rows are all gone doesn't
// hold its schema. The table to search depends on the kind of data, and a schema that no longer
// exists has none.
bool HasBatchRows(int schema)
{
    const Variant kind = GetDB().Value("SELECT isaTypDat FROM importSchema WHERE isaId=@schema", {{"schema", schema}});
    if (kind.IsNull()) return false;
    const TTypDat& type = TypeOfData(int(kind.ToInt()));
    return GetDB().Exists(
        QStringLiteral("%1 WHERE %2 IN (SELECT eipHodnI1 FROM eiParams WHERE eipHodnI1>0 AND ").arg(type.table, type.batch)
            + kBatchesOfSchema + ')',
        {{"schema", schema}});
}

bool IsPlaced(ImportFormat format, const ImportColumn& column)
{
    // Places count from 1, so 0 means not given. A workbook's name must also be the letters of a
    // column. A procedure needs no places.
    switch (format) {
    case ImportFormat::Delimited: return column.position > 0;
    case ImportFormat::FixedWidth: return column.start > 0 && column.length > 0;
    case ImportFormat::Staged: return !column.name.isEmpty();
    case ImportFormat::Workbook: return ColumnOfLetters(column.name) > 0;
    default: return true;
    }
}

}

QString ImportSchemasSQL()
{
    // CompleteSchema fills isaLicKod only for schemas with a procedure; the others keep null and
    // show everywhere.
    const QString own = QStringLiteral(" WHERE isaLicKod IS NULL OR isaLicKod='%1'").arg(GetApp().GetInstallationType());
    return "SELECT * FROM importSchema" + (GetApp().IsDeveloperMode() ? QString() : own) + " ORDER BY isaNazev, isaId";
}

void FillUsrDefFromCatalogue(int schema)
{
    // Running it again adds nothing, as NOT EXISTS passes over fields that have their general row.
    // Rows of wage codes don't count there, so a field with only those still gets a general one.
    GetDB().Run(
        "INSERT INTO importUsrDef (isu_isaId, isu_isId, isuImport, isuMdKodContain, isuDbfField) SELECT isaId, isId, isMandatory, 0, "
        "CASE WHEN isaFormat=2 THEN isDBFieldName END FROM importSchema INNER JOIN importStruct ON isTyp=isaTypDat WHERE @schema IN "
        "(0,isaId) AND NOT EXISTS (SELECT 1 FROM importUsrDef WHERE isu_isaId=isaId AND isu_isId=isId AND "
        "ISNULL(isuMdKodContain,0)=0) ORDER BY isaId, isId",
        {{"schema", schema}});
}

QString CompleteSchema(DataSet& schema)
{
    for (const auto& [field, name] : {std::pair("isaNazev", "Název"), {"isaTypDat", "Typ dat"}, {"isaFormat", "Format dat"}})
        if (schema.Value(field).ToText().trimmed().isEmpty()) return FillText("Není vyplněn povinný údaj (%s)", {QString::fromUtf8(name)});
    const int dataType = int(schema.Value("isaTypDat").ToInt());
    const bool isOwn = ImportFormat(schema.Value("isaFormat").ToInt()) == ImportFormat::Procedure;
    if (isOwn)
        if (const QString problem = CheckUserProcedure(schema.Value("isaLicProc").ToText(), dataType); !problem.isEmpty()) return problem;
    schema.SetValue("isaLicKod", isOwn ? Variant(QString::number(GetApp().GetInstallationType())) : Variant());
    constexpr int kDeductions = 2;
    // Only a missing choice is filled in; a stored one stays.
    if (schema.Value("isaKdoKda").IsNull())
        schema.SetValue("isaKdoKda", int(dataType == kDeductions ? EmployeeNumber::OfPerson : EmployeeNumber::OfEmployment));
    return {};
}

QString CheckDefinition(const DataSet& definition, ImportFormat format)
{
    const auto number = [&](const char* field) { return int(definition.Value(field).ToInt()); };
    if (number("isu_isId") == 0) return QStringLiteral("Není uveden název položky importu.");
    if (definition.Value("isuMdKodContain").ToBool() && number("isu_mdkodId") == 0) return QStringLiteral("Není uvedena mzdová složka.");
    const char* const name = format == ImportFormat::Staged ? "isuDbfField" : "isuXlsColumn";
    const ImportColumn column{.position = number("isuFieldPos"),
        .start = number("isuFieldStart"),
        .length = number("isuFieldLen"),
        .name = definition.Value(name).ToText().trimmed()};
    // A field that isn't imported may stay without a place: position 0 in a delimited file is
    // refused only while isuImport is set.
    const bool isMissing = definition.Value("isuImport").ToBool() && !IsPlaced(format, column);
    return isMissing ? QStringLiteral("Chybí lokalizace importované položky.") : QString();
}

int CountUnplaced(const ImportSchema& schema)
{
    return int(std::ranges::count_if(schema.columns, [&](const ImportColumn& column) { return !IsPlaced(schema.format, column); }));
}

bool DeleteSchema(int schema, const std::function<bool()>& isAgreed)
{
    constexpr char kKept[] = "Schema nelze zrušit - existuje dávka";
    if (HasBatchRows(schema)) {
        FwMessageDlg(QString::fromUtf8(kKept), DialogType::Information);
        return false;
    }
    return isAgreed() && GetDB().RunInTransaction([&] {
        // Asked again inside the transaction, because an import may have added rows while the user
        // was answering.
        if (HasBatchRows(schema)) throw Error(QString::fromUtf8(kKept));
        GetDB().Run(
            QStringLiteral("DELETE FROM eiParams WHERE %1; DELETE FROM importUsrDef WHERE isu_isaId=@schema; DELETE FROM importSchema "
                           "WHERE isaId=@schema")
                .arg(kBatchesOfSchema),
            {{"schema", schema}});
        return true;
    });
}
