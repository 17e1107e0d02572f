// Parses T-SQL. What is no T-SQL raises 102 with the offending word; what this engine leaves out is refused by its name.
#pragma once
#include "sql/ast.h"
#include <memory>

namespace sql {

// `variables` are known before the text starts: the named parameters, in the order in which Batch::variables begins.
std::shared_ptr<const Batch> ParseBatch(std::string_view source, const std::vector<std::string>& variables = {});

// The expression of a stored default or CHECK; it is the condition or value of the only statement: RETURN expr.
std::shared_ptr<const Batch> ParseExpression(std::string_view source);
std::shared_ptr<const Batch> ParseCondition(std::string_view source);

// The parts of a script between the lines that say only GO.
std::vector<std::string> SplitBatches(std::string_view script);

} // namespace sql
