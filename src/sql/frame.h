// What a running batch or module call holds: its variables, its literals and the tables that only it can see.
#pragma once
#include "sql/catalog.h"
#include "sql/lexer.h"

namespace sql {

struct VariableCell {
    SqlType type; // Kind::Null until it is declared
    Value value;
    TablePtr table; // of a table variable: its temporary table
    bool untyped = false; // a parameter that is NULL and has no type: it stands for the word NULL
};

struct BatchPlans;

struct Frame {
    std::shared_ptr<const Batch> batch;
    BatchPlans* plans = nullptr; // what the executor has compiled for `batch`
    std::string_view text; // that runs now: like Batch::source, but perhaps with other literals; empty for modules
    std::vector<VariableCell> variables; // beside Batch::variables
    // The literals of the text that runs now; empty for modules, whose trees carry their own.
    std::vector<LiteralValue> literals;
    NameMap<TablePtr> localTables; // inserted and deleted of a trigger
    ModulePtr module; // what runs; empty for a batch
    Frame* caller = nullptr;
    int depth = 0;
    int64_t now = 0; // GETDATE() of the outermost batch
};

// The types of all variables that a batch or module declares, beside Batch::variables; table variables have none.
std::vector<SqlType> DeclaredTypes(const Batch& batch);

} // namespace sql
