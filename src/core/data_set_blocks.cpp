// Loading in blocks: the first rows at once, the next ones when somebody comes to the end or looks for them.
#include "core/data_set_impl.h"
#include <QScopeGuard>
#include <QScopedValueRollback>
#include <algorithm>

namespace {
constexpr int kRowsWithoutWait = 8192; // are there before somebody who scrolls notices

bool IsColumn(const QString& a, const QString& b) { return a.compare(b, Qt::CaseInsensitive) == 0; }
}

bool TfwDS::AllRowsLoaded() const { return sql_.RowLimit() == kNoRowLimit || !moreRows_; }

bool TfwDS::HasMoreRows() const { return Active() && !AllRowsLoaded() && !IsEditing() && RecNo() > 0 && RecNo() == RecordCount(); }

bool TfwDS::AskPointReached() const { return Active() && !AllRowsLoaded() && RecordCount() >= sql_.AskPoint(); }

QString TfwDS::TextOfPart(const QString& condition, int rows)
{
    sql_.SetPart(condition, rows);
    const auto whole = qScopeGuard([this] { sql_.SetPart({}); });
    return TextToSend();
}

QString TfwDS::TextWithoutBlocks() { return TextOfPart(QStringLiteral("1=1"), kNoRowLimit); }

// Remembers where the rows end, and which they are.
void TfwDS::NoteBlock(const ResultSet& rows)
{
    const auto width = std::ptrdiff_t(rows.columns.size());
    if (rows.Rows() > 0) lastRow_.assign(rows.cells.end() - width, rows.cells.end());
    for (int row = 0; keyColumn_ >= 0 && row < rows.Rows(); ++row) keys_.insert(rows.At(row, keyColumn_).ToText());
}

void TfwDS::NoteFirstBlock(const ResultSet& rows)
{
    keys_.clear();
    moreRows_ = sql_.RowLimit() != kNoRowLimit && rows.Rows() > sql_.RowLimit();
    if (!moreRows_) return;
    keyColumn_ = rows.Find(sql_.GetKeyField());
    NoteBlock(rows);
    if (keys_.size() < rows.Rows()) keyColumn_ = -1; // not a key of these rows
    loadedText_ = TextWithoutBlocks();
}

// The condition of the last row and those that follow it; empty when their order is not that of columns, or leaves it open.
QString TfwDS::RowsFromLast(std::vector<SqlParameter>& parameters)
{
    if (keyColumn_ < 0 || TextWithoutBlocks() != loadedText_) return {};
    std::vector<OrderByItem> order = sql_.GetOrder();
    const auto key =
        std::find_if(order.begin(), order.end(), [&](const OrderByItem& item) { return IsColumn(item.column, sql_.GetKeyField()); });
    if (key == order.end()) return {};
    order.erase(key + 1, order.end()); // no two rows are equal up to here

    QString from; // by the items that follow, for rows that are equal by this one
    for (auto item = order.rbegin(); item != order.rend(); ++item) {
        const auto column =
            std::find_if(columns_.begin(), columns_.end(), [&](const ResultColumn& c) { return IsColumn(c.name, item->column); });
        if (item->column.isEmpty() || column == columns_.end()) return {};
        const QString name = sql_.ColumnName(column->name);
        const Variant& last = lastRow_[size_t(column - columns_.begin())];
        if (last.IsNull()) { // nulls come first, or last when falling
            from = item->descending ? name + " IS NULL AND (" + from + ')' : name + " IS NOT NULL OR (" + from + ')';
            continue;
        }
        const QString value = QStringLiteral("@last%1").arg(parameters.size() + 1);
        parameters.push_back({value.mid(1), last});
        const QString beyond = name + (item->descending ? '<' : '>');
        const QString orNull = item->descending ? " OR " + name + " IS NULL" : QString();
        // The first part alone says where an index has to begin.
        const QString bound = beyond + '=' + value + orNull;
        from = from.isEmpty() ? bound : '(' + bound + ") AND (" + beyond + value + orNull + " OR (" + from + "))";
    }
    return from;
}

// False when all has to be read again to get more: others have moved rows, or the key is none.
bool TfwDS::AppendRows(const QString& from, const std::vector<SqlParameter>& parameters)
{
    if (from.isEmpty()) return false;
    const int wanted = sql_.RowLimit() == kNoRowLimit ? kNoRowLimit : qMax(sql_.RowLimit() + 2 - int(keys_.size()), 2); // with the last one
    const QString text = TextOfPart(from, wanted);
    RunStatements(QStringLiteral("0"));
    SqlResult result = factory_->Run(text, parameters);
    if (result.sets.empty() || result.sets[0].columns.size() != columns_.size()) return false;

    ResultSet& set = result.sets[0];
    const QString last = KeyOf(lastRow_), kept = sql_.GetKeepID().ToText();
    QSet<QString> come;
    come.reserve(set.Rows());
    std::vector<int> added;
    for (int row = 0; row < set.Rows(); ++row) {
        const QString key = set.At(row, keyColumn_).ToText();
        const bool known = keys_.contains(key);
        if (come.contains(key) || (known && key != last && key != kept)) return false;
        come.insert(key);
        if (!known) added.push_back(row);
    }
    if (wanted != kNoRowLimit) NoteBlock(set);
    moreRows_ = wanted != kNoRowLimit && set.Rows() >= wanted;
    ReserveRows(int(added.size()));
    const auto width = std::ptrdiff_t(columns_.size());
    for (int row : added) {
        const auto cell = std::make_move_iterator(set.cells.begin() + row * width);
        AddRow(Row(cell, cell + width));
    }
    Resync();
    return true;
}

void TfwDS::FetchMore(bool all)
{
    if (fetching_ || sql_.RowLimit() == kNoRowLimit) return;
    if (!Active()) {
        fetchAllAtOpen_ = fetchAllAtOpen_ || all;
        return;
    }
    if (AllRowsLoaded()) return;
    const CursorGuard cursor;
    const QScopedValueRollback fetching(fetching_, true);
    const int limit = sql_.RowLimit();
    std::vector<SqlParameter> parameters;
    const QString from = RowsFromLast(parameters);
    try {
        if (all)
            sql_.SetRowLimit(kNoRowLimit);
        else
            sql_.GrowBlock(searching_ || from.isEmpty() ? INT_MAX : kRowsWithoutWait);
        if (!AppendRows(from, parameters) && !Refresh()) sql_.SetRowLimit(limit);
    } catch (...) {
        sql_.SetRowLimit(limit);
        throw;
    }
}

// Asks the database, so that a search in vain does not load everything.
bool TfwDS::MayFind(const QString& fields, const std::vector<Variant>& values)
{
    QStringList conditions;
    std::vector<SqlParameter> parameters;
    const QStringList names = fields.split(';');
    for (int i = 0; i < names.size() && i < int(values.size()); ++i) {
        const Field* field = FindField(names[i].trimmed());
        if (!field || field->Kind() != FieldKind::Data) return true;
        const QString column = sql_.ColumnName(field->Name());
        if (values[size_t(i)].IsNull()) {
            conditions.append(column + " IS NULL");
            continue;
        }
        parameters.push_back({QStringLiteral("find%1").arg(i), values[size_t(i)]});
        conditions.append(column + "=@" + parameters.back().name);
    }
    try {
        const SqlResult found = factory_->Run(TextOfPart(conditions.join(QLatin1StringView(" AND ")), 1), parameters);
        return found.sets.empty() || found.sets[0].Rows() > 0;
    } catch (const DatabaseError&) { // values that the column can't be compared with
        return true;
    }
}

bool TfwDS::Locate(const QString& fields, const std::vector<Variant>& values, int options)
{
    ScrollGuard scroll(*this);
    if (IfwDEO::Locate(fields, values, options)) return true;
    if (AllRowsLoaded() || fetching_ || (options == 0 && !MayFind(fields, values))) return false;
    const QScopedValueRollback searching(searching_, true);
    while (!AllRowsLoaded()) {
        const int before = sql_.RowLimit();
        FetchMore(false);
        if (IfwDEO::Locate(fields, values, options)) return true;
        if (sql_.RowLimit() == before) break;
    }
    return false;
}
