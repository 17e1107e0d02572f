// Resolves names, finds types and refuses what T-SQL forbids.
#pragma once
#include "sql/bound.h"
#include "sql/frame.h"

namespace sql {

// A literal whose value (or, for text, length) has shaped the tree: TOP 5, ORDER BY 2, CONVERT(.., 104). Another text with the same cache
// key may use the result only if this literal is equal.
struct PinnedLiteral {
    int slot = 0;
    Value value;
    int digits = 0; // not 0: a whole number of which only the count of digits matters
    bool Fits(const Value& other) const { return digits ? DigitsOf(other.Integer()) == digits : other == value; }
};

struct Bound {
    BoundStatement statement;
    std::vector<PinnedLiteral> pinned;
    std::vector<TablePtr> localTables; // all temporary ones that it uses: @t, #t, inserted and deleted
    bool callsModules = false; // runs T-SQL functions
    bool modulesReadTables = false; // .. and these read tables: an UPDATE must then read all rows before it writes
};

class Binder {
public:
    // The frame gives variables' types and local tables; their values are not looked at.
    Binder(const Catalog& catalog, const Frame& frame)
        : catalog_(catalog)
        , frame_(frame)
    {
    }

    // SELECT, INSERT, UPDATE, DELETE. INSERT .. EXEC is the interpreter's.
    Bound BindStatement(const Statement& statement);
    // A query by itself: of a cursor, or to describe its columns.
    Bound BindQuery(const Query& query);
    // The same with the rowids of its tables behind the columns that users see; these have no name, and baseTable is SQLite's.
    Bound BindCursor(const Query& query);
    // One value; `target` converts it as an assignment to a variable does.
    Bound BindValue(const Expr& expr, const SqlType* target = nullptr);
    // What SET @variable += expr stores.
    Bound BindSum(int variable, char op, const Expr& expr, const SqlType& target);
    Bound BindCondition(const Expr& condition);
    // A CHECK or filter of a table: its columns are known by their plain names.
    Bound BindTableCondition(const Expr& condition, const Table& table);

private:
    const Catalog& catalog_;
    const Frame& frame_;
};

} // namespace sql
