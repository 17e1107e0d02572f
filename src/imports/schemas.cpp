/*
 * Loads an import schema from the database into one ImportSchema and answers what an import has to
 * ask the user. ReadImportSchema takes the schema's own row, then the catalogue's fields for its
 * kind of data, then the columns that place them in the source. That order matters: columns refer
 * to fields by index and mark them as imported, and the last step needs those marks to drop a wage
 * code or period that the source gives itself.
 */
#include "imports/schemas.h"
#include "core/query_rows.h"
#include "imports/data_types.h"
#include <algorithm>

namespace {

constexpr char kTab = 'T', kNoQuote = '0'; // as they are stored

// Text of any length but one gives a null character, which stands for none.
QChar StoredSign(const QString& stored) { return stored.size() == 1 ? stored.front() : QChar(); }

void ReadFields(ImportSchema& schema)
{
    for (QueryRows row("SELECT * FROM importStruct WHERE isTyp=@type ORDER BY isId", {{"type", schema.dataType}}); row.Next();)
        schema.fields.push_back({.id = row.Int("isId"),
            .name = row.Text("isFieldName"),
            .caption = row.Text("isFieldCaption"),
            .type = StoredSign(row.Text("isFieldType")),
            .size = row.Int("isFieldSize")});
}

void ReadColumns(ImportSchema& schema)
{
    // The join admits only fields of the schema's own kind, which ReadFields has loaded, so the
    // search below finds each of them. Columns without a wage code sort first, as ISNULL turns
    // their code into 0.
    QueryRows row("SELECT D.* FROM importUsrDef D INNER JOIN importStruct ON isId=isu_isId WHERE isu_isaId=@schema AND isTyp=@type AND "
                  "isuImport=1 ORDER BY ISNULL(isu_mdkodId,0), isu_isId, isuId",
        {{"schema", schema.id}, {"type", schema.dataType}});
    while (row.Next()) {
        const auto field = std::ranges::find(schema.fields, row.Int("isu_isId"), &ImportField::id);
        field->isImported = true;
        // The index stays valid only while the fields keep their order. Several columns may share
        // one field and differ in wageCode.
        schema.columns.push_back({.field = int(field - schema.fields.begin()),
            .position = row.Int("isuFieldPos"),
            .start = row.Int("isuFieldStart"),
            .length = row.Int("isuFieldLen"),
            .name = row.Text(schema.format == ImportFormat::Staged ? "isuDbfField" : "isuXlsColumn"),
            .wageCode = row.Bool("isuMdKodContain") ? row.Int("isu_mdkodId") : 0});
    }
}

}

const TTypDat& ImportSchema::Type() const { return TypeOfData(dataType); }

int ImportSchema::Find(const char* field) const
{
    const auto found = std::ranges::find_if(
        fields, [&](const ImportField& one) { return one.name.compare(QLatin1StringView(field), Qt::CaseInsensitive) == 0; });
    return found == fields.end() ? -1 : int(found - fields.begin());
}

// With a prefix "mda", the end "_mdkodId" would look for "mda_mdkodId". The joined name lives
// until Find returns.
int ImportSchema::FindOwn(const char* end) const { return Find((QByteArray(Type().prefix) + end).constData()); }

bool ImportSchema::HasCodeColumns() const { return std::ranges::any_of(columns, &ImportColumn::wageCode); }

bool ImportSchema::AsksForWageCode() const
{
    // Below 0 when this kind of data has no wage code; then there is nothing to ask for.
    const int code = FindOwn("_mdkodId");
    return format != ImportFormat::Procedure && code >= 0 && !HasCodeColumns() && !Imports(code);
}

bool ImportSchema::AsksForPeriod() const
{
    const int period = FindOwn("_obdId");
    return period >= 0 && !Imports(period);
}

ImportSchema ReadImportSchema(int id)
{
    QueryRows row("SELECT * FROM importSchema WHERE isaId=@id", {{"id", id}});
    if (!row.Next()) throw Error(QStringLiteral("Schéma importu mezitím někdo zrušil."));
    ImportSchema schema{.id = id,
        .name = row.Text("isaNazev"),
        .dataType = row.Int("isaTypDat"),
        .format = ImportFormat(row.Int("isaFormat")),
        .separator = StoredSign(row["isaTxdOddelovac"].ToText()),
        .quote = StoredSign(row.Text("isaTxdUvozovac")),
        .headerLines = row.Int("isaTxdZahlavi"),
        .numbers = EmployeeNumber(row.Int("isaKdoKda")),
        .wageCode = row.Int("isa_mdkodId"),
        .period = row.Int("isa_obdId"),
        .param1 = row.Text("isaParam1"),
        .param2 = row.Text("isaParam2"),
        .source = row.Text("isaFileName"),
        .procedure = row.Text("isaLicProc"),
        .fields = {},
        .columns = {}};
    // A tab is stored as a letter and a missing quote as a digit; readers get the real sign or
    // null.
    if (schema.separator == kTab) schema.separator = '\t';
    if (schema.quote == kNoQuote) schema.quote = {};
    ReadFields(schema);
    ReadColumns(schema);
    // Must follow ReadColumns. A code left from an earlier setting would otherwise compete with
    // the one in the source.
    if (!schema.AsksForWageCode()) schema.wageCode = 0;
    if (!schema.AsksForPeriod()) schema.period = 0;
    return schema;
}
