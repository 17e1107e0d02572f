#include "sql/triggers.h"
#include "sql/functions_impl.h"
#include "sql/native.h"
#include <map>

namespace sql {

namespace {

constexpr int kNotCaptured = -1;

std::string CaptureName(const Table& table, int level)
{
    return "capture " + table.file + ' ' + std::to_string(table.id) + ' ' + std::to_string(level);
}

std::string RowOf(const Table& table, std::string_view prefix)
{
    std::string row;
    for (const TableColumn& column : table.columns) row += (row.empty() ? "" : ",") + std::string(prefix) + QuoteName(column.name);
    return row;
}

bool Handles(const Module& trigger, TriggerEvent event) { return trigger.Definition().events & static_cast<int>(event); }

}

struct Triggers::Implementation {
    // The rows of one table that a statement changes, before and after. A trigger may change its own table again by way of another one:
    // then each level has a pair of its own.
    struct ChangedRows {
        TablePtr inserted, deleted;
        uint64_t generation = 0; // of the catalogue
    };

    explicit Implementation(Interpreter& interpreter)
        : interpreter(interpreter)
        , executor(interpreter.GetExecutor())
    {
    }

    void Before(const Table& table, TriggerEvent event);
    void After(const Table& table, TriggerEvent event, Frame& frame, Result* result);
    std::vector<ModulePtr> TriggersFor(const Table& table, TriggerEvent event) const;
    ChangedRows& RowsOf(const Table& table, int level);
    TablePtr CreateCopy(const Table& table, const char* name);
    void Capture(const Table& table, int level, const ChangedRows& rows);
    void Clear(const ChangedRows& rows);

    struct Change {
        const Table* table;
        int level; // among the running changes of this table
        std::vector<ModulePtr> triggers;
    };

    Interpreter& interpreter;
    Executor& executor;
    std::map<std::pair<std::string, int>, ChangedRows> rows; // by table and level
    std::vector<Change> changes; // the running one last
    std::vector<ModulePtr> running;
    int capturing = kNotCaptured; // the level that SQLite's row triggers write to
};

// A trigger that changes its own table isn't started by that again.
std::vector<ModulePtr> Triggers::Implementation::TriggersFor(const Table& table, TriggerEvent event) const
{
    std::vector<ModulePtr> triggers = executor.GetCatalog().TriggersOf(table);
    std::erase_if(triggers, [&](const ModulePtr& trigger) {
        return !Handles(*trigger, event)
            || (!running.empty() && running.back()->id == trigger->id && running.back()->file == trigger->file);
    });
    return triggers;
}

TablePtr Triggers::Implementation::CreateCopy(const Table& table, const char* name)
{
    Table copy;
    copy.name = name;
    copy.file = "temp";
    copy.columns = table.columns;
    for (TableColumn& column : copy.columns) {
        column.nullable = true;
        column.identity = false;
        column.defaultText.clear();
    }
    return executor.GetCatalog().CreateTable(std::move(copy));
}

Triggers::Implementation::ChangedRows& Triggers::Implementation::RowsOf(const Table& table, int level)
{
    const std::string name = CaptureName(table, level);
    ChangedRows& kept = rows[{table.file + ' ' + std::to_string(table.id), level}];
    NativeStatement exists(executor.Database(), "SELECT 1 FROM temp.sqlite_schema WHERE type='trigger' AND name=?");
    exists.Bind(1, name + " insert"); // gone after a rollback, and with the table
    const bool isThere = exists.Step();
    exists.Reset();
    if (isThere && kept.generation == executor.GetCatalog().Generation()) return kept;
    for (const char* event : {" insert", " update", " delete"})
        executor.RunNative("DROP TRIGGER IF EXISTS temp." + QuoteName(name + event));
    for (const TablePtr& old : {kept.inserted, kept.deleted}) {
        if (old) executor.RunNative("DROP TABLE IF EXISTS " + old->QualifiedName());
    }
    kept = {CreateCopy(table, "inserted"), CreateCopy(table, "deleted"), executor.GetCatalog().Generation()};
    Capture(table, level, kept);
    return kept;
}

void Triggers::Implementation::Capture(const Table& table, int level, const ChangedRows& kept)
{
    const auto keep = [&](const TablePtr& target, std::string_view prefix) {
        return "INSERT INTO " + QuoteName(target->storedName) + " SELECT " + RowOf(table, prefix) + ";";
    };
    const std::string after = keep(kept.inserted, "NEW."), before = keep(kept.deleted, "OLD.");
    const std::pair<const char*, std::string> events[] = {{"INSERT", after}, {"UPDATE", before + after}, {"DELETE", before}};
    for (const auto& [event, body] : events) {
        bool instead = false;
        for (const ModulePtr& trigger : executor.GetCatalog().TriggersOf(table)) {
            const TriggerEvent kind = event[0] == 'I' ? TriggerEvent::Insert
                : event[0] == 'U'                     ? TriggerEvent::Update
                                                      : TriggerEvent::Delete;
            instead = instead || (trigger->Definition().insteadOf && Handles(*trigger, kind));
        }
        const std::string name = CaptureName(table, level) + ' ' + (event[0] == 'I' ? "insert" : event[0] == 'U' ? "update" : "delete");
        executor.RunNative("CREATE TEMP TRIGGER " + QuoteName(name) + (instead ? " BEFORE " : " AFTER ") + event + " ON "
            + table.QualifiedName() + " WHEN t_capturing()=" + std::to_string(level) + " BEGIN " + body
            + (instead ? "SELECT RAISE(IGNORE);" : "") + " END");
    }
}

void Triggers::Implementation::Clear(const ChangedRows& kept)
{
    for (const TablePtr& table : {kept.inserted, kept.deleted}) executor.RunNative("DELETE FROM " + table->QualifiedName());
}

void Triggers::Implementation::Before(const Table& table, TriggerEvent event)
{
    int level = 0;
    for (const Change& outer : changes) level += outer.table->id == table.id && outer.table->file == table.file;
    changes.push_back({&table, level, TriggersFor(table, event)});
    if (changes.back().triggers.empty()) {
        capturing = kNotCaptured;
        return;
    }
    try {
        Clear(RowsOf(table, level));
    } catch (...) {
        changes.pop_back();
        throw;
    }
    capturing = level;
}

void Triggers::Implementation::After(const Table& table, TriggerEvent, Frame& frame, Result* result)
{
    capturing = kNotCaptured;
    const Change change = changes.back();
    if (change.triggers.empty()) return;
    const ChangedRows changed = RowsOf(table, change.level);
    for (const ModulePtr& trigger : change.triggers) {
        running.push_back(trigger);
        struct Leave {
            std::vector<ModulePtr>& running;
            ~Leave() { running.pop_back(); }
        } leave{running};
        interpreter.RunTrigger(*trigger, changed.inserted, changed.deleted, frame, result);
    }
    Clear(changed);
}

Triggers::Triggers(Interpreter& interpreter)
    : implementation_(std::make_unique<Implementation>(interpreter))
{
}

Triggers::~Triggers() = default;

void Triggers::Attach()
{
    Implementation* own = implementation_.get();
    Executor::ChangeHook& hook = own->executor.changes;
    hook.before = [own](const Table& table, TriggerEvent event) { own->Before(table, event); };
    hook.after = [own](const Table& table, TriggerEvent event, Frame& frame, Result* result) { own->After(table, event, frame, result); };
    hook.finished = [own] {
        own->changes.pop_back();
        own->capturing = kNotCaptured;
    };
    const auto level = [](sqlite3_context* context, int, sqlite3_value**) {
        sqlite3_result_int(context, static_cast<const Implementation*>(sqlite3_user_data(context))->capturing);
    };
    sqlite3_create_function_v2(
        own->executor.Database(), "t_capturing", 0, SQLITE_UTF8 | SQLITE_INNOCUOUS, own, level, nullptr, nullptr, nullptr);
}

} // namespace sql
