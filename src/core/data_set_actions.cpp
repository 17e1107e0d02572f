// What a data set offers to forms: macros, reopening, loading in blocks, questions, hooks.
#include "core/data_set_impl.h"
#include "core/date_pairs.h"
#include "core/pump.h"
#include "core/select_parser.h"
#include "data/missed_row.h"
#include <QScopeGuard>

namespace {

using BeforeHook = DataSet::Before IfwDEO::*;
using AfterHook = DataSet::After IfwDEO::*;
// The hooks that run before and after the data set's own step. They are pointers to members, so
// one table serves all data sets.
template <typename Hook> struct HookPair {
    Hook first = nullptr, last = nullptr;
};

bool RunHook(IfwDEO& dataSet, BeforeHook hook)
{
    // No hook, or an empty one, counts as consent. The call goes through a copy, since a hook may
    // replace itself.
    const DataSet::Before call = hook ? dataSet.*hook : nullptr; // copied, since a hook may replace itself
    return !call || call(dataSet);
}

void RunHook(IfwDEO& dataSet, AfterHook hook)
{
    const DataSet::After call = hook ? dataSet.*hook : nullptr;
    if (call) call(dataSet);
}

}

bool TfwDS::DoBefore(Event event)
{
    // Events that aren't listed, such as Cancel, have no pair of hooks and go straight to the base
    // class.
    static const std::map<Event, HookPair<BeforeHook>> hooks = {
        {Event::Open, {&IfwDEO::BeforeOpenFirst, &IfwDEO::BeforeOpenLast}},
        {Event::Insert, {&IfwDEO::BeforeInsertFirst, &IfwDEO::BeforeInsertLast}},
        {Event::Post, {&IfwDEO::BeforePostFirst, &IfwDEO::BeforePostLast}},
        {Event::Delete, {&IfwDEO::BeforeDeleteFirst, &IfwDEO::BeforeDeleteLast}},
        {Event::Close, {&IfwDEO::BeforeCloseFirst, &IfwDEO::BeforeCloseLast}},
    };
    if (event == Event::Open) {
        RunHook(*this, &IfwDEO::OnActivate);
        // Good for one opening: the flag is cleared as it is read, and all rows are fetched this
        // time.
        if (std::exchange(fetchAllAtOpen_, false)) sql_.SetRowLimit(kNoRowLimit);
    }
    // Noted now, because after the cancel the state no longer tells whether the record was new.
    // DoAfter clears it, and so does a refusal below.
    if (event == Event::Cancel) postingNew_ = State() == DataSetState::Insert;
    // A reason to keep the record is thrown before any hook for deleting runs.
    if (const QString reason = event == Event::Delete && WhyKept ? WhyKept() : QString(); !reason.isEmpty()) throw Error(reason);
    const auto found = hooks.find(event);
    const HookPair<BeforeHook> pair = found == hooks.end() ? HookPair<BeforeHook>() : found->second;
    // The first refusal ends the chain, and later hooks aren't called. Dates are checked last,
    // since the hooks before may still fill or correct them.
    const bool agreed =
        RunHook(*this, pair.first) && IfwDEO::DoBefore(event) && RunHook(*this, pair.last) && (event != Event::Post || AreDatesInOrder());
    if (event == Event::Cancel && !agreed) postingNew_ = false;
    return agreed;
}

bool TfwDS::AreDatesInOrder()
{
    // Refuses a post when an end lies before its start: the field with the end gets the focus and
    // Refusal the text to show.
    const ReversedDates reversed = FindReversedDates(*this);
    if (!reversed) return true;
    reversed.end->FocusControl();
    Refusal = reversed.text;
    return false;
}

void TfwDS::DoAfter(Event event)
{
    static const std::map<Event, HookPair<AfterHook>> hooks = {
        {Event::Open, {&IfwDEO::AfterOpenFirst, &IfwDEO::AfterOpenLast}},
        {Event::Insert, {&IfwDEO::AfterInsertFirst, &IfwDEO::AfterInsertLast}},
        {Event::Post, {&IfwDEO::AfterPostFirst, &IfwDEO::AfterPostLast}},
        {Event::Delete, {&IfwDEO::AfterDeleteFirst, &IfwDEO::AfterDeleteLast}},
        {Event::Close, {&IfwDEO::AfterCloseFirst, &IfwDEO::AfterCloseLast}},
        {Event::Cancel, {&IfwDEO::AfterCancelFirst, &IfwDEO::AfterCancelLast}},
        {Event::Scroll, {&IfwDEO::AfterScrollFirst, &IfwDEO::AfterScrollLast}},
    };
    if (event == Event::Scroll) {
        // Inside an atomic step the event is only noted, so that whoever ends the step can tell
        // that the record has changed.
        if (atomic_) scrolledMeanwhile_ = true;
        // The last condition stops a hook that moves the record itself from calling the scroll
        // hooks again without end.
        if (atomic_ || scrollSuspended_ > 0 || inScroll_) return;
        inScroll_ = true;
    }
    const auto found = hooks.find(event);
    const HookPair<AfterHook> pair = found == hooks.end() ? HookPair<AfterHook>() : found->second;
    try {
        RunHook(*this, pair.first);
        IfwDEO::DoAfter(event);
        RunHook(*this, pair.last);
    } catch (...) {
        // Without this an exception in a hook would leave the flag set, and no scroll event would
        // ever get through again.
        if (event == Event::Scroll) inScroll_ = false;
        throw;
    }
    if (event == Event::Scroll) inScroll_ = false;
    if (event == Event::Cancel) postingNew_ = false;
}

void TfwDS::DoNewRecord()
{
    RunHook(*this, &IfwDEO::NewRecordFirst);
    IfwDEO::DoNewRecord();
}

void TfwDS::DoFieldChange(Field& field)
{
    IfwDEO::DoFieldChange(field);
    // While a search key is being typed the fields hold what is sought, not data, so the form
    // isn't told.
    if (State() != DataSetState::SetKey && OnFieldChange) OnFieldChange(field);
}

void TfwDS::DoStateChange()
{
    IfwDEO::DoStateChange();
    // Compares the old answer with the new one while storing it. The hook runs when editing begins
    // or ends, but not on a change from one editing state to another.
    if (std::exchange(wasEditing_, IsEditing()) != IsEditing()) RunHook(*this, &IfwDEO::OnEditStateChange);
}

// Calls nest: after two suspensions only the second release sends the event, once for all moves in
// between. A release too many is ignored.
void TfwDS::SuspendScroll(bool suspend)
{
    if (suspend)
        ++scrollSuspended_;
    else if (scrollSuspended_ > 0 && --scrollSuspended_ == 0 && Active())
        DoAfter(Event::Scroll);
}

void TfwDS::Reopen(bool keepPosition)
{
    // Without a position to keep, an open data set is left as it is; only a closed one is opened.
    if (Active() && !keepPosition) return;
    const CursorGuard cursor;
    ScrollGuard scroll(*this);
    if (!Active()) {
        // Where the data set stood when SetMacro closed it. It is taken out, so it serves one
        // opening; if that record is gone, the first one is shown.
        const RecordMark left = std::exchange(left_, {});
        if (Open() && (left.key.empty() || !GotoMark(left))) First();
        return;
    }
    factory_->With([](Database&) {}); // without a connection the records stay, and what is being typed
    const RecordMark mark = GetMark();
    // Controls would otherwise show the closed data set and the first record on the way. They must
    // be enabled again on both ways out.
    DisableControls();
    try {
        if (Close() && Open() && !GotoMark(mark)) First();
    } catch (...) {
        EnableControls();
        throw;
    }
    EnableControls();
}

bool TfwDS::ReopenChecked(bool keepPosition)
{
    try {
        Reopen(keepPosition);
        return true;
    } catch (const Error& error) {
        FwMessageDlg(error.Text(), DialogType::Error);
        return false;
    }
}

void TfwDS::customEvent(QEvent* event)
{
    if (event->type() != MissedRow::Kind()) return IfwDEO::customEvent(event);
    const auto& missed = static_cast<const MissedRow&>(*event);
    // Known means that this key was asked for before, whether the answer is still due or not.
    const bool isKnown = missed_.contains({missed.keyField, missed.key.ToText()});
    // An asker is remembered while a reading is still to come, even if another one named the key
    // first. Once the key has been read there is nothing to wait for.
    if (missed.found && !(isKnown && newlyMissed_.empty())) askers_[missed.asker] = missed.found;
    if (isKnown) return;
    missed_.insert({missed.keyField, missed.key.ToText()});
    // Must stand before the key is added: the first key of a batch orders the reading, and those
    // that arrive until then join it.
    if (newlyMissed_.empty()) Later(this, [this] { ReadMissed(); });
    newlyMissed_[missed.keyField] += factory_->FormatVariant(missed.key);
}

void TfwDS::ReadMissed()
{
    // One condition for each key field, for example abcID IN (1,2) OR xyzID IN (7). The batch is
    // emptied as it is read, so keys that come meanwhile order a new reading.
    QStringList conditions;
    for (const auto& [field, keys] : std::exchange(newlyMissed_, {}))
        conditions += factory_->QuoteName(field) + " IN (" + keys.join(',') + ')';
    const auto askers = std::exchange(askers_, {});
    // A reopening would lose what is being typed. Forgetting the keys lets them be asked for again
    // later.
    if (!Active() || IsEditing()) return missed_.clear(); // another time
    try {
        // Counts first whether the query would return any of these rows. If not, a reopening would
        // bring nothing; the keys stay known and aren't looked for again.
        if (ReadTotals("COUNT(*)", conditions.join(" OR ")).at(0).ToInt() == 0) return;
        Reopen(true);
        for (const auto& [asker, tell] : askers) tell();
    } catch (const Error&) { // nobody has asked for it, and the rows are still there
    }
}

// Reads only the current record again. A closed, empty or edited data set, or a record that can't
// be read, takes the full refresh.
void TfwDS::RefreshRecords()
{
    if (!Active() || IsEmpty() || IsEditing()) {
        Refresh();
        return;
    }
    Row row;
    // In the order of the columns, with the present values, from which ReadRecord starts.
    for (const ResultColumn& column : columns_) row.push_back(Value(column.name));
    if (!ReadRecord(row)) {
        Refresh();
        return;
    }
    ReplaceRow(std::move(row));
    // The position is the same but the values may not be, so whatever follows the record has to
    // hear of it.
    DoAfter(Event::Scroll);
}

// False also when nothing was being edited.
bool TfwDS::PostIfEditing() { return IsEditing() && Post(); }

bool TfwDS::DeleteRecord(bool ask, bool reopenOnError)
{
    if (!AskDelete(ask)) return false;
    if (IsEditing()) {
        // Read before Cancel, which changes the state. A new record isn't stored yet, so dropping
        // it is the whole deletion; an existing one loses its changes first and is then deleted.
        const bool isNew = State() == DataSetState::Insert;
        if (!Cancel()) return false;
        if (isNew) return true;
    }
    try {
        // Inside the try, so that the guard is gone before a handler reopens the data set or shows
        // a message.
        ScrollGuard scroll(*this);
        return Delete();
    } catch (const SilentAbort&) {
        return false;
    } catch (const DatabaseError&) {
        // Before the message, so the user reads it over records that match the database.
        if (reopenOnError) Reopen(true);
        FwMessageDlg(QStringLiteral("Záznam nelze odstranit, pravděpodobně na něj existuje odkaz."), DialogType::Warning);
    } catch (const Error& error) {
        if (reopenOnError) Reopen(true);
        FwMessageDlg(error.Text(), DialogType::Warning);
    }
    return false;
}

DialogResult TfwDS::AskSave(bool withCancel) { return GetDB().AskSaveChanges(this, withCancel); }
bool TfwDS::AskDelete(bool ask) { return GetDB().AskDelete(this, ask); }
bool TfwDS::AskCancel(bool ask) { return GetDB().AskCancelChanges(this, ask); }

void TfwDS::SetDataSetName(const QString& form, const QString& control)
{
    // A name given before is kept.
    if (objectName().isEmpty()) setObjectName("dst" + form + control);
}

void TfwDS::InstallClientFilter()
{
    if (!sql_.HasClientFilterItems()) return void(SetUserFilter({}));
    // Reads the filter items at each call, so their changed values count without a new filter. A
    // row to be kept passes regardless of them; any other must satisfy all.
    SetUserFilter([this](const DataSet& record) {
        const auto& items = sql_.FilterItems();
        return sql_.IsKeptRow(record)
            || std::all_of(items.begin(), items.end(), [&](const TfwPopupFilterItem& item) { return item.Accepts(record); });
    });
}

std::vector<Variant> TfwDS::ReadTotals(const QString& columns, const QString& condition)
{
    const int limit = sql_.RowLimit();
    // Totals are meant for all rows, not only for the blocks loaded so far. The guard puts the
    // limit back even if the query throws.
    sql_.SetRowLimit(kNoRowLimit);
    const auto inBlocks = qScopeGuard([&] { sql_.SetRowLimit(limit); });
    const TfwSelectParser sql(GetExpandedSQL());
    // A subquery may be ordered only together with TOP, and only there does the order matter.
    const QString rows = sql.GetSelect() + ' ' + sql.GetFrom() + ' ' + sql.GetWhere() + ' ' + sql.GetGroupBy() + ' '
        + (sql.GetTop().isEmpty() ? QString() : sql.GetOrderBy()); // which are the first ones
    RunStatements(QStringLiteral("0"));
    // The line break before the parenthesis ends a line comment that the query may close with;
    // without it the parenthesis would be commented out. With COUNT(*) and a condition this gives
    // SELECT COUNT(*) FROM (...) xInterparse WHERE ...
    const SqlResult result = factory_->Run(sql.GetPrefix() + " SELECT " + columns + " FROM (" + rows + "\r\n) xInterparse"
        + (condition.isEmpty() ? condition : " WHERE " + condition) + ' ' + sql.GetTail());
    const ResultSet& totals = result.sets.at(0);
    return {totals.cells.begin(), totals.cells.end()};
}

void TfwDS::SetMacro(const QString& name, const QString& value)
{
    // A new value changes the query, so the data set is closed and Reopen returns to this mark.
    // When several macros are set in a row, only the first call finds it open, so the mark isn't
    // overwritten.
    if (Active()) left_ = GetMark();
    Close();
    for (TfwSQL::Macro& macro : sql_.Macros())
        if (macro.name.compare(name, Qt::CaseInsensitive) == 0) macro.value = value;
}

void TfwDS::SetMacros(const QString& nameValuePairs)
{
    // Each pair is split at its first equals sign: A=x=y gives A the value x=y. Names are trimmed,
    // values are not. A part without the sign is skipped, and a value can't contain a semicolon.
    for (const QString& pair : nameValuePairs.split(';'))
        if (const qsizetype equals = pair.indexOf('='); equals >= 0) SetMacro(pair.left(equals).trimmed(), pair.mid(equals + 1));
}

QString TfwDS::GetMacro(const QString& name) const
{
    for (const TfwSQL::Macro& macro : sql_.Macros())
        if (macro.name.compare(name, Qt::CaseInsensitive) == 0) return macro.value.ToText();
    // An unknown name and a macro without a value give the same empty text.
    return {};
}

void TfwDS::CopyMacros(const IfwDS& source)
{
    const auto* other = dynamic_cast<const TfwDS*>(&source);
    if (!other) return;
    // Macros without a value in the source leave those here alone, and names that don't exist here
    // are passed over.
    for (const TfwSQL::Macro& macro : other->sql_.Macros())
        if (!macro.value.IsNull()) SetMacro(macro.name, macro.value.ToText());
}

void TfwDS::FillMacros(IfwParamProvider* source)
{
    // Writes the values directly and, unlike SetMacro, doesn't close the data set, so an open one
    // shows them only after it is opened again. A macro that the source doesn't know keeps its
    // value.
    for (TfwSQL::Macro& macro : sql_.Macros())
        if (Variant value; GetTools().GetMacroValue(':' + macro.name, value, source)) macro.value = value;
}
