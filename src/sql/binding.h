// One statement while it is being bound: scopes, expressions, queries and changes. The methods stand in binder_*.cpp by topic.
#pragma once
#include "sql/binder.h"
#include "sql/binder_tree.h"
#include <deque>
#include <map>
#include <set>
#include <span>
#include <utility>

namespace sql {

// Sets a member for as long as a part of the text is being bound.
template <typename T> class Temporarily {
public:
    Temporarily(T& member, T value)
        : member_(member)
        , old_(std::exchange(member, std::move(value)))
    {
    }
    ~Temporarily() { member_ = std::move(old_); }
    Temporarily(const Temporarily&) = delete;
    Temporarily& operator=(const Temporarily&) = delete;

private:
    T& member_;
    T old_;
};

enum class Clause : uint8_t { Value, Select, From, Where, GroupBy, Having, OrderBy };

// A table, view or subquery as the columns beside it can name it.
struct ScopeInput {
    std::string name; // alias, or the table's own name
    ObjectName object; // without alias: as FROM writes it
    BoundInput* input = nullptr;
};

// The names of one SELECT; `parent` is the query round it.
struct Scope {
    Scope* parent = nullptr;
    std::vector<ScopeInput> inputs;
    size_t visibleFrom = 0; // an ON sees only the tables of its own join
    bool lateral = false; // on the right of an APPLY, what stands in FROM sees its left
    Clause clause = Clause::Value;
    bool aggregates = false; // has an aggregate, so all rows become groups
    int depth = 0; // greater than that of every scope round it
};

struct Environment;

// What a parameter or variable of an expanded function stands for, with the place where that was written.
struct Closure {
    const Expr* expr = nullptr;
    SqlType type;
    Scope* scope = nullptr;
    const Environment* environment = nullptr;
};

// The text whose names are being resolved: the batch, or a view, function or default that is expanded inside it.
struct Environment {
    const Batch* batch = nullptr;
    ModulePtr module;
    std::string database; // where names without one are looked up
    bool constantLiterals = false;
    size_t commonsFrom = 0; // a view doesn't see the WITH of the query that uses it
    std::map<int, Closure> variables;
};

// A WITH query, also while it is being bound.
struct CommonEntry {
    std::string name;
    int id = 0;
    const CommonTable* definition = nullptr;
    std::vector<ResultColumn> columns; // known once the first part is bound
    bool ready = false, finished = false, recursive = false;
};

// How a query is used: decides about ORDER BY, names and the select list.
enum class QueryPlace : uint8_t { Result, Derived, Value, Exists };

class Binding {
public:
    Binding(const Catalog& catalog, const Frame& frame, Bound& bound);

    // binder_changes.cpp
    void Select(const Query& query);
    void AddRowIds(BoundQuery& query);
    void Insert(const InsertStatement& insert);
    // False if the statement has to read all its rows before it writes: then bind it again with plain = false.
    bool Update(const UpdateStatement& update, bool plain);
    bool Delete(const DeleteStatement& remove, bool plain);
    void TableCondition(const Expr& condition, const Table& table);

    // binder_query.cpp
    std::unique_ptr<BoundQuery> BindQuery(const Query& query, QueryPlace place, CommonEntry* pending = nullptr);

    // binder_expression.cpp
    BoundExprPtr BindValue(const Expr& expr);
    BoundExprPtr BindCondition(const Expr& expr);
    BoundExprPtr BindSum(int variable, char op, const Expr& expr); // @variable op expr

private:
    // binder_names.cpp
    BoundExprPtr BindColumn(const ColumnExpr& column);
    void AddToScope(BoundInput& input, const std::string& alias, const ObjectName& object);
    BoundExprPtr ColumnOf(const ScopeInput& named, int column) const;
    bool IsVisibleAs(const ScopeInput& named, const ObjectName& qualifier) const;
    const Value& LiteralValueOf(const LiteralExpr& literal) const;
    const SqlType& LiteralTypeOf(const LiteralExpr& literal) const;
    void Pin(const LiteralExpr& literal);
    void PinSlot(int slot);
    void PinDigits(int slot, int digits);
    void PinLengths(const BoundExpr& expr);
    bool IsOne(const BoundExpr& count);
    bool IsConstant(const LiteralExpr& literal) const;
    const Environment* AddEnvironment(const ModulePtr& module, std::map<int, Closure> variables, const std::string& database);

    // binder_sources.cpp
    BoundInputPtr NewInput(InputKind kind);
    void BindFrom(const std::vector<TableSourcePtr>& from, std::vector<BoundInputPtr>& inputs);
    BoundInputPtr BindSource(const TableSource& source);
    BoundInputPtr BindNamed(const TableSource& source);
    BoundInputPtr BindFunctionSource(const TableSource& source);
    BoundInputPtr BindValuesSource(const TableSource& source);
    BoundInputPtr BindJoin(const TableSource& source);
    BoundInputPtr ExpandModule(const ModulePtr& module, std::map<int, Closure> arguments, const std::string& database);
    BoundInputPtr TableInput(TablePtr table, const ObjectName& object);
    TablePtr FindLocalTable(const ObjectName& name);
    TablePtr FindTable(const ObjectName& name); // also local ones; nullptr = none
    ObjectName Located(const ObjectName& name) const;
    std::map<int, Closure> MatchParameters(const ModulePtr& module, const std::vector<ExprPtr>& arguments);
    Scope* ScopeOfSources() const;
    void NameColumns(BoundInput& input, const std::vector<std::string>& names, std::string_view inputName);

    // binder_query.cpp
    void BindCommonTables(const std::vector<CommonTable>& tables, BoundQuery& query);
    std::unique_ptr<BoundBody> BindBody(const QueryBody& body, CommonEntry* pending, std::vector<ResultColumn>& columns);
    void BindSelect(const SelectCore& core, const Query* whole, BoundSelect& select, BoundQuery* query, QueryPlace place,
        std::vector<ResultColumn>& columns);
    void BindItems(const std::vector<SelectItem>& items, BoundSelect& select, std::vector<ResultColumn>& columns);
    void AddStar(const StarExpr& star, BoundSelect& select, std::vector<ResultColumn>& columns);
    void BindOrder(const Query& whole, BoundSelect* select, BoundQuery& query, const std::vector<ResultColumn>& columns);
    BoundExprPtr BindOrderItem(const OrderItem& item, BoundSelect* select, const std::vector<ResultColumn>& columns);
    BoundExprPtr OrderByPosition(const LiteralExpr& literal, const std::vector<ResultColumn>& columns);
    void UnifyBranches(BoundBody& left, BoundBody& right, std::vector<ResultColumn>& columns, const std::vector<ResultColumn>& others);
    void BindXml(const XmlClause& xml, BoundQuery& bound);
    ResultColumn Describe(const BoundExpr& expr) const;
    std::unique_ptr<BoundQuery> QueryOver(std::unique_ptr<BoundQuery> inner);
    void BindTop(const TopClause& top, BoundSelect& select, BoundQuery* query);
    void Publish(CommonEntry& entry, const std::vector<ResultColumn>& columns);
    BoundExprPtr BindCount(const Expr& expr);

    // binder_groups.cpp
    void BindGroups(const SelectCore& core, BoundSelect& select);
    void CheckGroups(const BoundSelect& select, const BoundQuery* query);
    void CheckGrouped(const BoundExpr& expr, const BoundSelect& select);
    bool SameExpr(const BoundExpr& a, const BoundExpr& b);
    bool SameParameter(const ParameterSource& a, const ParameterSource& b);

    // binder_expression.cpp
    BoundExprPtr BindExpr(const Expr& expr);
    BoundExprPtr BindChain(const BinaryExpr& last);
    BoundExprPtr BindLiteral(const LiteralExpr& literal);
    BoundExprPtr BindVariable(const VariableExpr& variable);
    BoundExprPtr BindClosure(const Closure& closure);
    BoundExprPtr BindUnary(const UnaryExpr& unary);
    BoundExprPtr BindCase(const CaseExpr& choice);
    BoundExprPtr BindCast(const CastExpr& cast);
    BoundExprPtr BindCollate(const CollateExpr& collate);
    BoundExprPtr BindScalarQuery(const SubqueryExpr& subquery);
    BoundExprPtr CollationWrapper(const Query& query);
    BoundExprPtr Operate(BinaryOp op, BoundExprPtr left, BoundExprPtr right);
    SqlType TypeBeside(const BoundExpr& operand, const SqlType& other);
    BoundExprPtr FinishCase(BoundExprPtr choice);
    int StyleOf(const Expr& style);

    // binder_conditions.cpp
    BoundExprPtr BindCompareQuery(const CompareQueryExpr& compare);
    BoundExprPtr AnyOf(const CompareQueryExpr& compare, CompareOp op);
    BoundExprPtr BindBetween(const BetweenExpr& between);
    BoundExprPtr BindLike(const LikeExpr& like);
    BoundExprPtr BindInList(const InListExpr& in);
    BoundExprPtr BindInQuery(const Expr& operand, const Query& query, bool negated);
    BoundExprPtr BindExists(const Query& query);
    BoundExprPtr BindLogical(const LogicalExpr& logical);

    // binder_functions.cpp
    BoundExprPtr BindCall(const CallExpr& call);
    BoundExprPtr BindBuiltIn(const CallExpr& call, const FunctionDef& function);
    BoundExprPtr BindRewritten(const CallExpr& call);
    BoundExprPtr BindUpdated(const Expr& column);
    BoundExprPtr BindArgument(const CallExpr& call, size_t index, char rule);
    BoundExprPtr BindAggregate(const CallExpr& call, const FunctionDef& function);
    std::unique_ptr<BoundWindow> BindWindow(const WindowSpec& window);
    std::vector<BoundOrder> BindPlainOrder(const std::vector<OrderItem>& items);

    // binder_modules.cpp
    struct Rest;
    struct NotInlined { };
    BoundExprPtr BindUserFunction(const CallExpr& call);
    BoundExprPtr Inlined(const ModulePtr& module, const std::map<int, Closure>& arguments);
    BoundExprPtr ResultOf(Rest rest, const SqlType& type);
    const Environment* WithVariable(int variable, const Expr* value, const SqlType& type);
    void CountInlined(int size);
    void MarkModuleUse(const Module& module);

    // binder_changes.cpp
    struct Change;
    void AssignVariables(const SelectCore& core, BoundStatement& statement);
    void SelectInto(const SelectCore& core, BoundStatement& statement);
    void InsertRows(const InsertStatement& insert, const Table& table, const std::vector<int>& defaults);
    void InsertQuery(const InsertStatement& insert, const Table& table, const std::vector<int>& defaults);
    BoundExprPtr DefaultOf(const TableColumn& column);
    BoundExprPtr StoredValue(const Expr& expr, const Table& table, int column);
    TablePtr ChangeableTable(const ObjectName& name);
    void BindOutput(const std::vector<SelectItem>& output, const ObjectName& into, int events);
    ScopeInput FindTarget(const ObjectName& name, std::vector<BoundInputPtr>& from);
    BoundExprPtr ForVariable(int index, char op, BoundExprPtr value);
    std::vector<BoundAssignment> BindSet(const std::vector<Assignment>& set, const ScopeInput& target);
    bool BindChange(const Change& change, bool plain);

    const Catalog& catalog_;
    const Frame& frame_;
    Bound& bound_;

    std::deque<Environment> environments_; // closures point at them
    const Environment* environment_;
    Scope* scope_ = nullptr;
    std::vector<std::unique_ptr<CommonEntry>> commons_;
    std::vector<std::shared_ptr<const Batch>> parsed_; // defaults
    int nextInput_ = 1; // 0 is the target of a plain UPDATE or DELETE
    int nextCommon_ = 1;
    int nextDepth_ = 0;
    int exprDepth_ = 0;
    int moduleDepth_ = 0;
    int deepestScope_ = -1; // of the columns seen since it was reset
    bool insideAggregate_ = false;
    bool grouping_ = false;
    const Table* target_ = nullptr; // that an UPDATE or DELETE changes
    bool readsTarget_ = false;
    int inlineDepth_ = 0, inlineSize_ = 0;
    bool lengthsMatter_ = true; // of the texts in select lists: not where they are stored
};

} // namespace sql
