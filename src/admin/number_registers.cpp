/*
 * The screen for number registers works with two linked lists: the upper one defines how a column
 * of a table is numbered, the lower one holds the series of the register in hand. InitForm builds
 * both with their rules, ApplyCallParams refills them, and FollowRegister fits the offered columns
 * and the series' deciding column to the current register whenever it moves or changes. Checks
 * hang on the hooks before a post or a delete and stop it by throwing. The offered columns and the
 * checks read the same catalogue query, so they agree on what a table has.
 */
#include "admin/number_registers.h"
#include "base/formats.h"
#include "controls/combo_edit.h"
#include "core/doc_num_reg.h"
#include "core/query_rows.h"
#include "forms/forms.h"
#include "shell/guard.h"

namespace {

// The cast to a reference throws std::bad_cast for other properties, so call it just for columns
// that were added with "TfwComboBoxProperties".
TfwComboBoxProperties& ColumnChoice(const TfwGridView& view, const char* field)
{
    return dynamic_cast<TfwComboBoxProperties&>(view.GetColumnByFieldName(field)->GetProperties());
}

constexpr int kDividedRegister = 1; // its series are for one value each of the deciding column
// The numbers 0, 1 and 2 come straight out of the CASE in ColumnsOfTable; the order here must
// match it.
enum class ColumnKind { Other, Text, Whole };

struct TableColumn {
    QString name;
    ColumnKind kind;
};

// Empty when the table is null or not listed in _Tables. A type outside both lists, such as
// decimal or nvarchar, comes back as Other.
std::vector<TableColumn> ColumnsOfTable(const Variant& table)
{
    std::vector<TableColumn> columns;
    for (QueryRows row("SELECT COLUMN_NAME,CASE WHEN DATA_TYPE IN ('int','bit','tinyint','bigint','smallint') THEN 2 WHEN DATA_TYPE IN "
                       "('varchar','char') THEN 1 ELSE 0 END AS DataType FROM INFORMATION_SCHEMA.COLUMNS INNER JOIN _Tables ON "
                       "tblName=TABLE_NAME WHERE tblID=@table ORDER BY COLUMN_NAME",
             {{"table", table}});
         row.Next();)
        columns.push_back({row.Text("COLUMN_NAME"), ColumnKind(row.Int("DataType"))});
    return columns;
}

// An empty name, or one that the table doesn't have, gives Other. The checks below therefore
// refuse a missing column together with one of a wrong type.
ColumnKind KindOf(const DataSet& numbering, const char* field)
{
    const QString name = numbering.Value(field).ToText();
    for (const TableColumn& column : ColumnsOfTable(numbering.Value("nrd_tblID")))
        if (column.name.compare(name, Qt::CaseInsensitive) == 0) return column.kind;
    return ColumnKind::Other;
}

bool IsDivided(const DataSet& numbering) { return numbering.Value("nrdType").ToInt() == kDividedRegister; }

// The focus goes to the field first, because nothing after the throw runs. The texts are UTF-8 for
// their Czech letters.
[[noreturn]] void Refuse(const DataSet& row, const char* field, const char* why)
{
    row.FieldByName(field).FocusControl();
    throw Error(QString::fromUtf8(why));
}

void CheckRegister(const DataSet& numbering)
{
    if (KindOf(numbering, "nrdNRFieldName") != ColumnKind::Text)
        Refuse(numbering, "nrdNRFieldName", "Číslovaný sloupec musí být typu dtString!");
    // For the types 0 and 2 the deciding fields don't matter and are left unexamined.
    if (!IsDivided(numbering)) return;
    const QString deciding = numbering.Value("nrdDVFieldName").ToText();
    // An empty name would also fail the test of the kind further down; asked here, it gets a
    // message of its own.
    if (deciding.isEmpty()) Refuse(numbering, "nrdDVFieldName", "Není vyplněn rozhodovací sloupec!");
    if (deciding.compare(numbering.Value("nrdNRFieldName").ToText(), Qt::CaseInsensitive) == 0)
        Refuse(numbering, "nrdDVFieldName", "Číslovaný a rozhodovací sloupec nesmí být shodný!");
    if (KindOf(numbering, "nrdDVFieldName") == ColumnKind::Other)
        Refuse(numbering, "nrdDVFieldName", "Rozhodovací sloupec musí být typu dtString nebo dtInteger!");
    if (numbering.Value("nrdDV_sqcID").IsNull()) Refuse(numbering, "nrdDV_sqcID", "Není definován SQL dotaz pro rozhodovací hodnotu!");
}

// The column of a series that says for which value it is; nullptr: for all.
const char* DecidingField(const DataSet& numbering)
{
    // Without a current register, or with one that isn't divided, no series is asked for a value.
    // The same holds while the deciding column is not yet chosen or has an unfit type.
    if (numbering.IsEmpty() || !IsDivided(numbering)) return nullptr;
    switch (KindOf(numbering, "nrdDVFieldName")) {
    case ColumnKind::Text: return "nrgDecompValChar";
    case ColumnKind::Whole: return "nrgDecompValInt";
    default: return nullptr;
    }
}

void CheckSeries(const DataSet& series, const char* decidingField)
{
    // The prefix counts with the length it has after its macros are replaced. With length 8 and a
    // prefix of 5 characters 3 remain: 999 passes as the first number, 1000 needs 4 and is
    // refused.
    const qsizetype prefix = GetTools().ReplaceMacros(series.Value("nrgPrefix").ToText().trimmed(), false).size();
    if (series.Value("nrgLenght").ToInt() - prefix < series.Value("nrgMinValue").ToText().size())
        Refuse(series, "nrgLenght", "Délka čísla neodpovídá počáteční hodnotě!");
    if (decidingField && series.Value(decidingField).IsNull()) Refuse(series, decidingField, "Není vyplněna rozhodovací hodnota!");
}

// Also rows that are marked invalid: their numbers stand on paper.
void RequireWithoutNumbers(const Variant& series)
{
    // A series that the numbering doesn't know has no table to search, so its deletion goes on.
    const TfwDNRItem* const item = GetDB().GetDocNumReg().GetItem(series.ToText());
    if (!item) return;
    // The key field is only a name in the definition. The count below would fail with an SQL error
    // if the table had no such column.
    const bool hasKey = GetDB().Exists("INFORMATION_SCHEMA.COLUMNS WHERE TABLE_NAME=@table AND COLUMN_NAME=@column",
        {{"table", item->tableName}, {"column", item->keyField}});
    // Names of tables and columns can't be passed as SQL parameters, so they are quoted into the
    // text; the key itself stays a parameter.
    if (hasKey)
        RequireUnused(
            "SELECT COUNT(*) FROM " + GetDB().QuoteName(item->tableName) + " WHERE " + GetDB().QuoteName(item->keyField) + "=@key", series,
            InLanguage("Z řady už jsou vydaná čísla, nelze ji odstranit.", "Numbers of the series are in use, it cannot be deleted."));
}

}

// The grids use srcTables_, and their handlers use this form and its members. Those members are
// gone before the base class's destructor runs, so the grids have to go here.
TfrmNumReg::~TfrmNumReg() { DeleteGrids(); }

// Making it

bool TfrmNumReg::InitForm(const TfwParams&)
{
    tables_ = std::make_unique<TfwDataSet>(
        "SELECT * FROM _Tables WHERE tblValid<>0 ORDER BY tblName", TfwDataSetOptions{.keyField = "tblID", .editable = false});
    srcTables_.SetDataSet(&tables_->GetDataSet());
    MakeList(registers_, "NumRegDef", "_NumRegDefinition", "nrd", obt::kNumberRegister, "lntShortText");
    MakeList(series_, "NumReg", "_NumReg", "nrg", obt::kNumberSeries, "lntShortText");
    for (const auto& [list, stamp] : {std::pair(&registers_, "nrdLastUpdated"), std::pair(&series_, "nrgLastUpdated")}) {
        list->data->AddAutoFill(stamp, AutoFill::AlwaysNow);
        list->data->PrepareFields();
        // Set before MakeRegisters, which keeps this AfterPost and calls it from its own. In the
        // other order this assignment would drop the wrapper and its FollowRegister.
        list->Rows().AfterPost = list->Rows().AfterDelete = [](DataSet&) { GetDB().GetDocNumReg().ClearCache(); }; // of the old definition
    }
    MakeRegisters();
    MakeSeries();
    translated_ = TranslatedTexts::All;
    LayOut("nrg_nrdID");
    return true;
}

void TfrmNumReg::MakeRegisters()
{
    registers_.data->AddAutoFill("nrdType", AutoFill::Value, true, 0);
    registers_.data->BeforePostHook = [](DataSet& row) {
        CheckRegister(row);
        return true;
    };
    IfwDEO& rows = registers_.Rows();
    // Makes a handler that empties what the changed field has made meaningless. A new table
    // empties both column names, since they belong to the old one. A new type empties the deciding
    // fields unless it is the divided one: from 1 to 0 they are cleared, from 0 to 1 they stay.
    const auto clear = [this](std::initializer_list<const char*> fields) {
        // An initializer_list doesn't own its elements, and the handler outlives this call, so the
        // names are copied into a vector.
        return [this, fields = std::vector(fields)](Field& changed) {
            DataSet& row = changed.GetDataSet();
            if (!row.IsEditing()) return;
            if (changed.Name() != "nrdType" || !IsDivided(row))
                for (const char* const field : fields) row.SetValue(field, {});
            FollowRegister();
        };
    };
    rows.FieldByName("nrdType").OnChange = clear({"nrdDVFieldName", "nrdDV_sqcID"});
    rows.FieldByName("nrd_tblID").OnChange = clear({"nrdNRFieldName", "nrdDVFieldName"});
    rows.FieldByName("nrdDVFieldName").OnChange = rows.FieldByName("nrdDV_sqcID").OnChange = [this](Field&) { FollowRegister(); };
    // Giving up changes brings back the old table and type, so the choices have to follow as they
    // do after a move.
    rows.AfterScroll = rows.AfterCancel = [this](DataSet&) { FollowRegister(); };
    // The saved handler clears the numbering cache; it has to run as well, not be replaced.
    rows.AfterPost = [this, saved = rows.AfterPost](DataSet& row) {
        saved(row);
        FollowRegister();
    };
    rows.BeforeDelete = [](DataSet& row) {
        RequireUnused("SELECT COUNT(*) FROM _NumReg WHERE nrg_nrdID=@key", row.Value("nrdID"),
            InLanguage("Registr má číselné řady, nelze jej odstranit.", "The register has number series and cannot be deleted."));
        return true;
    };

    TfwGridView& view = registers_.View();
    AddColumns(view,
        {{"lntShortcut", "Zkratka", "Shortcut", 90}, {"lntShortText", "Název", "Name", 200}, {"nrd_tblID", "Tabulka", "Table", 160},
            {"nrdNRFieldName", "Číslovaný sloupec", "NR Field", 140, "TfwComboBoxProperties"}, {"nrdType", "Typ", "Type", 150},
            {"nrdDVFieldName", "Rozhodovací sloupec", "DV Field", 150, "TfwComboBoxProperties"},
            {"nrdDV_sqcID", "Rozhodovací hodnoty", "DV Filter", 170}});

    SetLookup(*view.GetColumnByFieldName("nrd_tblID"), srcTables_, "tblID", "tblName");
    for (const char* const field : {"nrdNRFieldName", "nrdDVFieldName"})
        ColumnChoice(view, field).DropDownListStyle = DropDownStyle::EditFixedList;
    SetChoices(
        *view.GetColumnByFieldName("nrdType"), {{0, "řada bez členění"}, {kDividedRegister, "řada se členěním"}, {2, "uživatelský typ"}});
    commands_.SetUp(*view.GetColumnByFieldName("nrdDV_sqcID"), rows);
    commands_.edited = [this] { FollowRegister(); };
    // Decides for the row of the cell, not for the current one: the columns that start with
    // "nrdDV" are open only where that row's type is 1. A negative record has no row to ask and
    // counts as closed.
    view.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        const bool isForDivided = cell.FieldName().startsWith("nrdDV");
        const int type = registers_.Rows().FieldByName("nrdType").Index();
        return !isForDivided || (record >= 0 && registers_.Rows().ValueAt(record, type).ToInt() == kDividedRegister) ? CellUse::Typed
                                                                                                                     : CellUse::Closed;
    };
}

void TfrmNumReg::MakeSeries()
{
    for (const char* const flag : {"nrgDefault", "nrgClosed", "nrgIsReadOnly", "nrgUserBit"})
        series_.data->AddAutoFill(flag, AutoFill::Value, true, false);
    for (const char* const number : {"nrgLenght", "nrgMinValue"}) series_.data->AddAutoFill(number, AutoFill::Value, true, 0);
    series_.data->AddAutoFill("nrgValidityDateTo", AutoFill::Value, true, QDate(2100, 1, 1));
    // The deciding field is worked out at each post, because it depends on the register that is
    // current then.
    series_.data->BeforePostHook = [this](DataSet& row) {
        CheckSeries(row, DecidingField(registers_.Rows()));
        return true;
    };
    IfwDEO& rows = series_.Rows();
    // The day comes from the server, so a wrong clock on the workstation doesn't shift the start
    // of validity.
    rows.OnNewRecord = [](DataSet& row) { row.SetValue("nrgValidityDateFrom", GetDB().GetServerDay()); };
    rows.BeforeDelete = [](DataSet& row) {
        RequireWithoutNumbers(row.Value("nrgID"));
        return true;
    };

    TfwGridView& view = series_.View();
    // The two deciding columns share a caption, one for texts and one for whole numbers.
    // FollowRegister shows at most one of them, so the user sees a single column.
    AddColumns(view,
        {{"lntShortcut", "Zkratka", "Shortcut", 70}, {"lntShortText", "Název", "Name", 150}, {"nrgPrefix", "Předpona", "Prefix", 110},
            {"nrgLenght", "Délka", "Lenght", 55}, {"nrgExtInfo", "Doplněk", "Ext Info", 80},
            {"nrgDefault", "Výchozí", "Def.", 60, "TfwCheckBoxProperties"},
            {"nrgClosed", "Uzavřená", "Closed", 65, "TfwCheckBoxProperties"},
            {"nrgIsReadOnly", "Jen ke čtení", "Is ReadOnly", 80, "TfwCheckBoxProperties"},
            {"nrgUserBit", "Příznak", "UserBit", 60, "TfwCheckBoxProperties"},
            {"nrgValidityDateFrom", "Platí od", "Valid From", 85, "TfwDateEditProperties"},
            {"nrgValidityDateTo", "Platí do", "Valid To", 85, "TfwDateEditProperties"},
            {"nrgDecompValChar", "Rozhodovací hodnota", "DVChar", 155, "TfwLookupComboBoxProperties"},
            {"nrgDecompValInt", "Rozhodovací hodnota", "DVInt", 155, "TfwLookupComboBoxProperties"},
            {"nrgMinValue", "První číslo", "Min value", 80}});
}

bool TfrmNumReg::ApplyCallParams(const TfwParams&, bool)
{
    commands_.Refresh();
    // The tables come first, as the registers look their names up there. FollowRegister goes last
    // because it reads the refreshed current register.
    for (TfwDataSet* const data : {tables_.get(), registers_.data.get(), series_.data.get()}) data->Refresh();
    FollowRegister();
    return true;
}

// The register in hand

void TfrmNumReg::FollowRegister()
{
    const DataSet& numbering = registers_.Rows();
    // Handlers can bring control here while the series have no grid or the registers are not open;
    // there is nothing to fit yet.
    if (!series_.grid || !numbering.Active()) return;
    std::vector<ComboItem> columns;
    for (const TableColumn& column : ColumnsOfTable(numbering.Value("nrd_tblID"))) columns.emplace_back(column.name);
    for (const char* const field : {"nrdNRFieldName", "nrdDVFieldName"}) ColumnChoice(registers_.View(), field).Items = columns;

    // fromLatin1 turns nullptr into a null string, which equals neither field name, so both
    // columns are hidden when no value decides.
    const QString deciding = QString::fromLatin1(DecidingField(numbering));
    for (const char* const field : {"nrgDecompValChar", "nrgDecompValInt"}) {
        TfwGridColumn& column = *series_.View().GetColumnByFieldName(field);
        auto& values = dynamic_cast<LookupProperties&>(column.GetProperties());
        column.SetVisible(field == deciding);
        // Dropped before the new list is opened: if that fails, the column must not go on offering
        // the values of the previous register.
        values.ListSource = QPointer<DataSource>();
        if (field != deciding) continue;
        Guarded([&] { // a register whose list fails can still be chosen, and given another one
            if (decidingValues_.OpenCommand(numbering.Value("nrdDV_sqcID"), this)) decidingValues_.SetUp(values);
        });
    }
    UpdateToolbar();
}
