// Type rules of T-SQL: what operators give and which values change their type by themselves.
#pragma once
#include "sql/ast_query.h"

namespace sql {

// Digits and scale that a number has where it meets a decimal.
SqlType AsDecimal(const SqlType& type);

// The type of `left op right`; raises 402, 206 or 8117 where T-SQL does. Two texts give a text only for Add.
SqlType OperatorType(BinaryOp op, const SqlType& left, const SqlType& right);
SqlType NegatedType(const SqlType& type);

std::string_view OperatorText(BinaryOp op);
std::string_view OperatorText(CompareOp op);

// text, ntext and image: they can hardly be computed with.
bool IsLongObject(const SqlType& type);

// Raises 206 or 257 if `from` does not become `to` by itself.
void CheckImplicitConversion(const SqlType& from, const SqlType& to);
// Raises 206 or 529 if not even CONVERT can do it.
void CheckExplicitConversion(const SqlType& from, const SqlType& to);

// The type that both sides of a comparison get; raises 402, 206 or 306.
SqlType ComparisonType(std::string_view operatorText, const SqlType& left, const SqlType& right);

} // namespace sql
