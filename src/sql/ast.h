// The syntax tree of T-SQL as the parser makes it: names are unresolved, types unchecked. Nobody changes a tree once it is parsed.
#pragma once
#include "sql/ast_expression.h"
#include "sql/ast_query.h"
#include "sql/ast_statement.h"
