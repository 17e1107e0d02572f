// Loading and writing the records of a database's data set.
#include "core/data_set_impl.h"
#include "core/app.h"
#include <algorithm>

namespace {

// Stands in the leading statements for "1" when only the columns are wanted, or "0" when the query
// itself is to run.
constexpr QLatin1StringView kForFieldsMacro("#ForFields#");
constexpr QLatin1StringView kListEnd("/*END_STMT_LIST*/");

std::vector<FieldDef> FieldDefsOf(const std::vector<ResultColumn>& columns)
{
    std::vector<FieldDef> defs;
    for (const ResultColumn& column : columns) {
        const bool isComputed = column.baseTable.isEmpty() && IsNumberType(column.type); // "0.0 AS total" takes longer numbers
        // What has to be filled in is known to the database, which also has defaults.
        defs.push_back({column.name, column.type, isComputed ? 0 : column.size, false, column.scale});
    }
    return defs;
}

}

TfwDS::TfwDS(std::shared_ptr<TfwDSFactory> factory, bool editable, bool clientCursor)
    : factory_(std::move(factory))
    , clientCursor_(clientCursor)
    , sql_(*this, factory_->Profile())
{
    ReadOnly = !editable;
}

TfwDS::~TfwDS()
{
    // DoMasterChange returns at once from here on, so dropping the source can't reload the rows of
    // an object that is going away.
    leavingMaster_ = true; // nobody wants its details any more
    masterSource_.reset();
}

QString TfwDS::GetExpandedSQL()
{
    // The resolver knows macros by their name with a colon in front. False leaves value untouched
    // and tells the SQL text that nobody here knows the macro.
    return sql_.GetExpandedSQL([this](const QString& name, QString& value) {
        Variant found;
        if (!MacroResolver || !GetTools().GetMacroValue(':' + name, found, MacroResolver)) return false;
        value = found.ToText();
        return true;
    });
}

QString TfwDS::TextToSend()
{
    const QString text = GetExpandedSQL();
    // The hint makes the server plan for the first 64 rows; it doesn't limit their number. A text
    // with the opt-out mark, one that is no select, or one with a tail goes out unchanged.
    const bool wantsFirstRows = factory_->Profile().fastHint && ReadOnly && !clientCursor_ && !sql_.GetFieldsOnly();
    if (!wantsFirstRows || text.contains(QLatin1StringView("/*NO_OPTION_FAST*/"), Qt::CaseInsensitive)) return text;
    const TfwSelectParser parsed(text);
    return parsed.IsSelect() && !parsed.HasTail() ? text + " OPTION(FAST 64)" : text;
}

void TfwDS::RunStatements(const QString& forFields)
{
    // The replacement works on a copy, so the stored statement keeps its macro for the next run,
    // which may need the other value.
    for (int i = 0; i < statements_.StatementCount(); ++i)
        factory_->Run(QString(statements_.StatementAt(i)).replace(kForFieldsMacro, forFields, Qt::CaseInsensitive));
}

QString TfwDS::SplitStatements(const QString& text)
{
    const qsizetype end = text.indexOf(kListEnd);
    if (end < 0) return text;
    statements_.SplitStatementBatch(text.left(end));
    return text.mid(end + kListEnd.size());
}

void TfwDS::TakeColumns(const std::vector<ResultColumn>& columns)
{
    columns_ = columns;
    // The writer was built from the old columns; a reference obtained from Writer() ends here too.
    writer_.reset();
    SetFieldDefs(FieldDefsOf(columns_));
}

void TfwDS::LoadRows()
{
    if (GetBaseSQL().trimmed().isEmpty()) throw Error(QStringLiteral("Empty SQL query"));
    // Looking at the fields can lead to Describe, which runs the statements with "1". The text is
    // therefore finished before they run for the rows, or the query would follow the wrong run.
    rowsText_ = TextToSend(); // it may have to look at the fields first
    RunStatements(sql_.GetFieldsOnly() ? QStringLiteral("1") : QStringLiteral("0"));
    SqlResult result = factory_->Run(rowsText_);
    if (result.sets.empty()) throw Error(QStringLiteral("The statement gives no rows"));
    ResultSet& set = result.sets.front();
    TakeColumns(set.columns);
    // Has to come before the loop below, which moves the cells away: the last row and the keys are
    // copied from them.
    NoteFirstBlock(set);
    const int rows = set.Rows();
    ReserveRows(rows);
    auto cell = std::make_move_iterator(set.cells.begin());
    const auto width = std::ptrdiff_t(set.columns.size());
    // Cells lie row after row: with 3 columns, row 1 takes cells 3 to 5.
    for (int row = 0; row < rows; ++row, cell += width) AddRow(Row(cell, cell + width));
}

void TfwDS::CloseForNewText()
{
    Close();
    // Empty columns make FindColumn describe the new text when it is next asked.
    columns_.clear();
    writer_.reset();
}

std::vector<ResultColumn> TfwDS::Describe()
{
    const bool fieldsOnly = sql_.GetFieldsOnly();
    // The flag is needed only while the text is composed, and gets its former value back before
    // anything runs.
    sql_.SetFieldsOnly(true);
    const QString text = GetExpandedSQL();
    sql_.SetFieldsOnly(fieldsOnly);
    RunStatements(QStringLiteral("1"));
    return factory_->With([&](Database& database) { return database.Describe(text); });
}

void TfwDS::LoadFieldDefs() { TakeColumns(Describe()); }

bool TfwDS::IsTextField(const QString& name)
{
    // Existing fields answer without the database; otherwise FindColumn may have to describe the
    // query. An unknown name is not text.
    if (FieldCount() > 0) {
        const Field* field = FindField(name);
        return field && field->Type() == FieldType::String;
    }
    const ResultColumn* const column = FindColumn(name);
    return column && column->type == FieldType::String;
}

// FindColumn goes first because it may fill the columns. If they are still empty afterwards,
// nothing is known, and any name counts as present.
bool TfwDS::HasColumn(const QString& name) { return FindColumn(name) || columns_.empty(); }

// The pointer leads into columns_ and holds only until they are replaced or cleared. After a
// failed description they stay empty, so the next call tries again.
const ResultColumn* TfwDS::FindColumn(const QString& name)
{
    try {
        if (columns_.empty()) columns_ = Describe();
    } catch (const Error&) { // the opening will tell
    }
    const auto column =
        std::ranges::find_if(columns_, [&](const ResultColumn& c) { return c.name.compare(name, Qt::CaseInsensitive) == 0; });
    return column == columns_.end() ? nullptr : &*column;
}

QString TfwDS::CollationWrap(bool suffix) const { return GetApp().GetCollationWrap(suffix); }

// A server's rows don't say which tables they come from.
std::vector<ResultColumn> TfwDS::ColumnsOfTables() const
{
    std::vector<ResultColumn> columns = columns_;
    const auto hasTable = [](const ResultColumn& column) { return !column.baseTable.isEmpty(); };
    if (rowsText_.isEmpty() || std::any_of(columns.begin(), columns.end(), hasTable)) return columns;
    for (const ResultColumn& known : factory_->With([&](Database& database) { return database.Describe(rowsText_); })) {
        // Of two columns with the same name, the first description takes the first one; once that
        // has a table it is passed over, and the second description takes the other.
        const auto column =
            std::find_if(columns.begin(), columns.end(), [&](const ResultColumn& c) { return !hasTable(c) && c.name == known.name; });
        if (column != columns.end()) *column = known;
    }
    return columns;
}

RowWriter& TfwDS::Writer() const
{
    if (!writer_) {
        std::vector<ResultColumn> columns = ColumnsOfTables();
        // Relies on TakeColumns, which makes the field definitions from columns_ in the same
        // order.
        for (size_t i = 0; i < columns.size(); ++i) columns[i].name = FieldDefs()[i].name; // may differ where a name came twice
        writer_ = std::make_unique<RowWriter>(*factory_, columns, sql_.GetKeyField());
    }
    return *writer_;
}

QString TfwDS::KeyFields() const
{
    const QString key = sql_.GetKeyField();
    // A key with a table prefix, such as "t.ID", is no field name; the writer's keys are used
    // instead, joined by semicolons.
    if (!key.isEmpty() && !key.contains('.') && FindField(key)) return key;
    return columns_.empty() ? QString() : Writer().KeyFields().join(';');
}

// The record as the query gives it now. False when the query's key field is not known or no longer brings exactly one row.
bool TfwDS::ReadRecord(Row& row)
{
    const QString keyField = sql_.GetKeyField();
    const auto column = std::find_if(
        columns_.begin(), columns_.end(), [&](const ResultColumn& c) { return c.name.compare(keyField, Qt::CaseInsensitive) == 0; });
    if (keyField.isEmpty() || column == columns_.end()) return false;
    const Variant& key = row[size_t(column - columns_.begin())];
    if (key.IsNull()) return false;

    // The record key narrows the query to one record just for this text; the former key is back
    // before the query runs.
    const Variant before = sql_.GetRecordKey();
    sql_.SetRecordKey(key);
    const QString text = GetExpandedSQL();
    sql_.SetRecordKey(before);
    SqlResult result = factory_->Run(text);
    // On failure the row stays as it was, so WriteInsert and WriteUpdate, which ignore the result,
    // go on with the values they wrote.
    if (result.sets.empty() || result.sets[0].Rows() != 1 || result.sets[0].columns.size() != columns_.size()) return false;
    row = std::move(result.sets[0].cells);
    return true;
}

namespace {

// The database names a missing value by its column, users know its caption.
void WriteNamed(DataSet& rows, const std::function<void()>& write)
{
    try {
        write();
    } catch (const DatabaseError& error) {
        constexpr int kNullNotAllowed = 515;
        // Any other error number skips the loop and is thrown on unchanged. So is a missing value
        // whose column, in the quotes used here, matches no field with a caption.
        for (int i = 0; error.number == kNullNotAllowed && i < rows.FieldCount(); ++i) {
            Field& field = rows.GetField(i);
            if (field.DisplayLabel.isEmpty() || !error.Text().contains(QStringLiteral("„%1“").arg(field.Name()))) continue;
            field.FocusControl();
            throw Error(QStringLiteral("Pole „%1“ musí být vyplněno.").arg(field.Label()));
        }
        throw;
    }
}

}

void TfwDS::WriteInsert(Row& row)
{
    WriteNamed(*this, [&] { Writer().Insert(row); });
    // Comes before the key is taken below, since the row read back can hold values that the
    // database filled in.
    ReadRecord(row);
    if (const Field* const key = FindField(sql_.GetKeyField())) sql_.KeepNewRow(row[size_t(key->Index())]);
    // A later block may bring this row again. AppendRows then finds its key among the known ones
    // and doesn't add it twice.
    if (moreRows_ && keyColumn_ >= 0) keys_.insert(KeyOf(row));
}

void TfwDS::WriteUpdate(const Row& old, Row& row)
{
    WriteNamed(*this, [&] { Writer().Update(old, row); });
    ReadRecord(row);
    if (const Field* const key = FindField(sql_.GetKeyField())) sql_.KeepChangedRow(row[size_t(key->Index())]);
}

void TfwDS::WriteDelete(const Row& old) { Writer().Delete(old); }

// Events belong to the transaction: numbers are drawn in it, statements tied to a delete run in it.
bool TfwDS::Atomically(const std::function<bool()>& steps)
{
    // Noted now, because the steps may end the editing, and the scroll event at the end depends on
    // how it began.
    const bool posting = IsEditing();
    if (posting && AskBeforePost && !AskBeforePost(*this)) return false;
    postingNew_ = State() == DataSetState::Insert;
    atomic_ = true;
    scrolledMeanwhile_ = false;
    Refusal.clear();
    Notice.clear();
    // Runs once after the transaction, whether it was committed, refused or failed. The flags are
    // cleared first, so AfterTransaction already sees the data set outside it.
    const auto finish = [this](bool committed) {
        atomic_ = postingNew_ = false;
        if (AfterTransaction) AfterTransaction(committed);
    };
    bool done = false;
    try {
        done = factory_->RunInTransaction(steps);
    } catch (...) {
        finish(false);
        throw;
    }
    finish(done);
    // Shown only when the transaction is over, so that it isn't held open while the user reads.
    if (const QString text = done ? Notice : Refusal; !text.isEmpty()) FwMessageDlg(text, DialogType::Warning);
    // Makes up for the scroll event held back during the steps; a post doesn't get one here.
    if (done && !posting && scrolledMeanwhile_ && Active()) DoAfter(Event::Scroll);
    return done;
}

void TfwDS::ExecSQL()
{
    const QString text = GetExpandedSQL();
    RunStatements(QStringLiteral("0"));
    factory_->Run(text);
}

// Replaces this data set's own query. True with an empty value means that no row came or that it
// held null; an error is shown to the user and gives false.
bool TfwDS::GetScalar(const QString& sql, Variant& value)
{
    value = {};
    try {
        SetSQL(sql);
        Open();
        if (!IsEmpty() && FieldCount() > 0) value = GetField(0).Value();
        Close();
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

QString TfwDS::MasterCondition() const
{
    if (!MasterSource()) return {};
    const auto values = MasterValues();
    // A master without values has no details, so the condition is one that no row meets. An empty
    // condition would mean that there is no master at all.
    if (values.empty()) return QStringLiteral("1<>1");
    QStringList conditions;
    // Values 5 and null for A and B give A=5 AND B IS NULL, with the names quoted by the factory;
    // "=NULL" would match nothing.
    for (const auto& [field, value] : values)
        conditions.append(factory_->QuoteName(field) + (value.IsNull() ? " IS NULL" : '=' + factory_->FormatVariant(value)));
    return conditions.join(QLatin1StringView(" AND "));
}

void TfwDS::DoMasterChange()
{
    if (leavingMaster_) return;
    // Moving between master records with equal values changes no condition and reads nothing. A
    // closed data set just keeps the new condition for its next opening.
    if (factory_->Profile().masterBySql)
        if (const QString condition = MasterCondition(); condition != sql_.MasterCondition()) {
            sql_.SetMasterCondition(condition);
            if (Active()) ReloadRows();
        }
    IfwDEO::DoMasterChange();
}

void TfwDS::SetMaster(DataSet* master, const QString& detailFields, const QString& masterFields)
{
    Close();
    if (!master) {
        // The link holds a plain pointer to the source, so it is taken off before the source is
        // destroyed.
        SetMasterLink(nullptr, {}, {});
        sql_.SetMasterCondition({});
        masterSource_.reset();
        return;
    }
    if (!masterSource_) masterSource_ = std::make_unique<DataSource>();
    masterSource_->SetDataSet(master);
    // Takes the master's fields before the detail's, the other way round than SetMaster.
    SetMasterLink(masterSource_.get(), masterFields, detailFields);
}
