// Makes the nodes of bound trees, with the conversions that their types need.
#pragma once
#include "sql/bound.h"

namespace sql {

// A node over up to three arguments; it may be NULL, and compares byte by byte, if one of them does.
BoundExprPtr MakeNode(BoundKind kind, const SqlType& type, BoundExprPtr a = nullptr, BoundExprPtr b = nullptr, BoundExprPtr c = nullptr);
void AddArgument(BoundExpr& node, BoundExprPtr argument);
ResultColumn MakeResultColumn(std::string name, const SqlType& type, bool nullable);
BoundExprPtr MakeConstant(Value value, const SqlType& type);
BoundExprPtr MakeColumn(int input, int column, const ResultColumn& described);
BoundExprPtr MakeCompare(CompareOp op, BoundExprPtr left, BoundExprPtr right);
// A condition that is neither true nor false.
BoundExprPtr MakeUnknown();

bool IsCondition(const BoundExpr& expr);

// As a value of `type` beside others of it (CASE, UNION, ISNULL): nothing is cut. Raises 206 or 257.
BoundExprPtr Unified(BoundExprPtr expr, const SqlType& type);
// As one side of a comparison; indexes stay usable, so numbers of different kinds are left as they are.
BoundExprPtr Comparable(BoundExprPtr expr, const SqlType& type);
// As CAST and assignments to variables do it: cuts what is too long.
BoundExprPtr Converted(BoundExprPtr expr, const SqlType& type, int style = 0);
// As stored in a column; raises 206 or 257, and 8152 when it runs.
BoundExprPtr Stored(BoundExprPtr expr, const TableColumn& column);
// The same for a value of `table`, whose key SQLite must not number by itself.
BoundExprPtr StoredIn(const Table& table, int column, BoundExprPtr expr);
// A computed decimal rounded to its scale, everything else as it is.
BoundExprPtr Rounded(BoundExprPtr expr);
BoundExprPtr AsText(BoundExprPtr expr);

} // namespace sql
