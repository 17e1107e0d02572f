// Queries of the syntax tree: SELECT with all that can stand inside.
#pragma once
#include "sql/ast_expression.h"

namespace sql {

enum class SourceKind : uint8_t { Table, Function, Query, Values, Join };
enum class JoinKind : uint8_t { Inner, Left, Right, Full, Cross, CrossApply, OuterApply };

// One thing in FROM. The fields that `kind` doesn't name stay empty.
struct TableSource {
    SourceKind kind = SourceKind::Table;
    uint32_t offset = 0;
    std::string alias; // may be empty
    std::vector<std::string> columnAliases; // (..) AS t (a, b)

    ObjectName name; // Table: table, view, CTE, #temp, @variable, inserted; Function: dbo.f
    std::vector<ExprPtr> arguments; // Function
    std::unique_ptr<Query> query; // Query
    std::vector<std::vector<ExprPtr>> rows; // Values

    JoinKind join = JoinKind::Inner; // Join
    std::unique_ptr<TableSource> left, right;
    ExprPtr on; // missing for CROSS and APPLY
};
using TableSourcePtr = std::unique_ptr<TableSource>;

struct SelectItem {
    ExprPtr expr; // may be a StarExpr
    std::string alias; // may be empty
    int variable = -1; // SELECT @a = expr: index in Batch::variables
    char assignOp = '='; // '+' for @a += expr
};

struct TopClause {
    ExprPtr count;
    bool percent = false;
    bool withTies = false;
};

// SELECT .. FROM .. WHERE .. GROUP BY .. HAVING
struct SelectCore {
    uint32_t offset = 0;
    bool distinct = false;
    std::unique_ptr<TopClause> top;
    std::vector<SelectItem> items;
    ObjectName into; // SELECT .. INTO name; usually empty
    std::vector<TableSourcePtr> from; // comma joins
    ExprPtr where;
    std::vector<ExprPtr> groupBy;
    ExprPtr having;
};

enum class SetOp : uint8_t { Union, UnionAll, Except, Intersect };

// Either one SELECT (core), or a set operation over two.
struct QueryBody {
    std::unique_ptr<SelectCore> core;
    SetOp op = SetOp::Union;
    std::unique_ptr<QueryBody> left, right;
};

struct CommonTable {
    std::string name;
    uint32_t offset = 0;
    std::vector<std::string> columns; // may be empty
    std::unique_ptr<Query> query;
};

// FOR XML PATH('row'): only as a way to join texts
struct XmlClause {
    std::string element; // "" in PATH('')
    bool type = false; // , TYPE
};

struct Query {
    uint32_t offset = 0, end = 0; // in the source
    std::vector<CommonTable> with;
    std::unique_ptr<QueryBody> body;
    std::vector<OrderItem> orderBy;
    ExprPtr skip, fetch; // OFFSET n ROWS FETCH NEXT m ROWS ONLY
    std::unique_ptr<XmlClause> xml;
};
using QueryPtr = std::unique_ptr<Query>;

} // namespace sql
