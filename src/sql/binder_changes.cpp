// INSERT, UPDATE, DELETE, and the SELECTs that write: INTO and variables.
#include "sql/binder_types.h"
#include "sql/binding.h"
#include "sql/error.h"
#include "sql/parser.h"
#include <algorithm>

namespace sql {

namespace {

const SelectCore& FirstCore(const QueryBody& body) { return body.core ? *body.core : FirstCore(*body.left); }

int FindChangedColumn(const Table& table, const std::string& name)
{
    const int column = table.FindColumn(name);
    if (column < 0) Fail(kUnknownColumn, {name});
    return column;
}

// The columns of the list, or all but the identity.
std::vector<int> InsertedColumns(const std::vector<std::string>& names, const Table& table)
{
    std::vector<int> columns;
    for (const std::string& name : names) {
        const int column = FindChangedColumn(table, name);
        if (std::find(columns.begin(), columns.end(), column) != columns.end()) Fail(kSetTwice, {name});
        columns.push_back(column);
    }
    for (size_t i = 0; names.empty() && i < table.columns.size(); ++i) {
        if (!table.columns[i].identity) columns.push_back(static_cast<int>(i));
    }
    return columns;
}

void CheckInsertCount(const InsertStatement& insert, size_t columns, size_t values)
{
    if (columns == values) return;
    if (insert.columns.empty()) Fail(kColumnCountDiffers, {insert.table.Text()});
    Fail(columns > values ? kMoreInsertColumns : kFewerInsertColumns);
}

BinaryOp OperatorOf(char op)
{
    constexpr std::string_view kOperators = "+-*/%&|^";
    return static_cast<BinaryOp>(kOperators.find(op));
}

// Whether conversions may stand in the query's own select list.
bool TakesConversions(const BoundQuery& query)
{
    if (!query.body->select || query.body->select->distinct || query.xml) return false;
    return std::none_of(query.orderBy.begin(), query.orderBy.end(),
        [](const BoundOrder& order) { return order.expr->input == kResultInput && order.expr->kind == BoundKind::Column; });
}

constexpr SqlType kRowIdType{Kind::BigInt};
BoundExprPtr RowIdOf(const BoundInput& table) { return MakeColumn(table.id, kRowId, MakeResultColumn({}, kRowIdType, false)); }

bool Holds(const BoundExpr& expr, BoundKind kind)
{
    bool holds = false;
    Visit(expr, [&](const BoundExpr& part) {
        holds |= part.kind == kind;
        return !holds && !part.query;
    });
    return holds;
}

BoundExprPtr Assigning(BoundKind kind, int variable, BoundExprPtr value, BoundExprPtr result)
{
    const SqlType type = result->type;
    const bool nullable = result->nullable;
    BoundExprPtr node = MakeNode(kind, type, std::move(value), std::move(result));
    node->source = {ParameterSource::Variable, variable, {}};
    node->nullable = nullable;
    return node;
}

}

// What UPDATE and DELETE have in common.
struct Binding::Change {
    const std::vector<CommonTable>& with;
    const TopClause* top;
    const ObjectName& target;
    const std::vector<TableSourcePtr>& from;
    const Expr* where;
    int whereCurrentOf;
    const std::vector<SelectItem>& output;
    const ObjectName& outputInto;
    const std::vector<Assignment>* set; // nullptr for DELETE
};

// Behind the columns of a cursor stand the rowids of its tables, for WHERE CURRENT OF.
void Binding::AddRowIds(BoundQuery& query)
{
    if (!query.body->select || query.xml) return;
    BoundSelect& select = *query.body->select;
    const bool isRowByRow = !select.distinct && select.groupBy.empty() && !select.having;
    const auto hasAggregate = [](const BoundExprPtr& item) { return Holds(*item, BoundKind::Aggregate); };
    if (!isRowByRow || std::any_of(select.items.begin(), select.items.end(), hasAggregate)) return;
    const std::function<void(const BoundInput&)> add = [&](const BoundInput& input) {
        if (input.kind == InputKind::Join) {
            add(*input.left);
            if (input.join != JoinKind::CrossApply && input.join != JoinKind::OuterApply) add(*input.right);
        }
        if (input.kind != InputKind::Table || !input.table->systemQuery.empty()) return;
        select.items.push_back(RowIdOf(input));
        query.columns.push_back(MakeResultColumn({}, kRowIdType, true));
        query.columns.back().baseTable = input.table->QualifiedName();
    };
    for (const BoundInputPtr& input : select.from) add(*input);
}

void Binding::Select(const Query& query)
{
    const SelectCore& core = FirstCore(*query.body);
    const auto assigns = [](const SelectItem& item) { return item.variable >= 0; };
    const bool assignsAny = std::any_of(core.items.begin(), core.items.end(), assigns);
    if (assignsAny && !std::all_of(core.items.begin(), core.items.end(), assigns)) Fail(kAssignAndRead);
    if (assignsAny && !query.body->core) Fail(kAssignAndRead);

    BoundStatement& statement = bound_.statement;
    statement.kind = BoundStatementKind::Query;
    lengthsMatter_ = !assignsAny;
    statement.query = BindQuery(query, QueryPlace::Result);
    if (assignsAny) AssignVariables(core, statement);
    if (!core.into.Empty()) SelectInto(core, statement);
}

BoundExprPtr Binding::BindSum(int index, char op, const Expr& expr)
{
    VariableExpr variable;
    variable.index = index;
    return Operate(OperatorOf(op), BindVariable(variable), BindValue(expr));
}

// What SET @variable = value, @variable += value.. store.
BoundExprPtr Binding::ForVariable(int index, char op, BoundExprPtr value)
{
    VariableExpr variable;
    variable.index = index;
    BoundExprPtr old = BindVariable(variable);
    const SqlType type = old->type;
    if (op != '=') value = Operate(OperatorOf(op), std::move(old), std::move(value));
    CheckImplicitConversion(value->type, type);
    return Converted(Rounded(std::move(value)), type);
}

void Binding::AssignVariables(const SelectCore& core, BoundStatement& statement)
{
    statement.kind = BoundStatementKind::Assign;
    auto& items = statement.query->body->select->items;
    for (size_t i = 0; i < items.size(); ++i) {
        const SelectItem& item = core.items[i];
        items[i] = ForVariable(item.variable, item.assignOp, std::move(items[i]));
        statement.variables.push_back(item.variable);
    }
    if (core.from.empty() && items.size() < 2) return;
    const auto readsAssigned = [&](const BoundExpr& expr) {
        const bool isVariable = expr.kind == BoundKind::Parameter && expr.source.kind == ParameterSource::Variable;
        const auto& set = statement.variables;
        statement.accumulates |= isVariable && std::find(set.begin(), set.end(), expr.source.index) != set.end();
        return true;
    };
    for (const BoundExprPtr& item : items) Visit(*item, readsAssigned);
}

void Binding::SelectInto(const SelectCore& core, BoundStatement& statement)
{
    statement.kind = BoundStatementKind::SelectInto;
    Table table;
    table.name = core.into.name;
    if (core.into.IsTemporary()) table.file = "temp";
    const bool keepsIdentity = core.from.size() == 1 && core.from[0]->kind == SourceKind::Table;
    for (const ResultColumn& column : statement.query->columns) {
        if (column.name.empty()) Fail(kIntoWithoutName, {std::to_string(table.columns.size() + 1)});
        if (table.FindColumn(column.name) >= 0) Fail(kIntoNameTwice, {column.name});
        TableColumn& added = table.columns.emplace_back();
        added.name = column.name;
        added.type = column.type;
        added.nullable = column.nullable;
        added.identity = keepsIdentity && column.identity && table.IdentityColumn() < 0;
    }
    statement.target = std::make_shared<const Table>(std::move(table));
}

TablePtr Binding::ChangeableTable(const ObjectName& name)
{
    TablePtr table = FindTable(name);
    if (!table) {
        if (catalog_.FindModule(Located(name))) Fail(kNotSupported, {"změna dat přes pohled " + name.Text()});
        Fail(kUnknownObject, {name.Text()});
    }
    if (!table->systemQuery.empty()) Fail(kSystemTableChange);
    return table;
}

BoundExprPtr Binding::DefaultOf(const TableColumn& column)
{
    if (column.defaultText.empty()) return MakeConstant({}, column.type);
    parsed_.push_back(ParseExpression(column.defaultText));
    Environment& own = environments_.emplace_back();
    own.batch = parsed_.back().get();
    own.constantLiterals = true;
    Temporarily<const Environment*> inside(environment_, &own);
    Temporarily<Scope*> alone(scope_, nullptr);
    return Stored(BindValue(*own.batch->statements.at(0)->As<ReturnStatement>().value), column);
}

BoundExprPtr Binding::StoredValue(const Expr& expr, const Table& table, int column)
{
    if (expr.kind == ExprKind::Default) return DefaultOf(table.columns[static_cast<size_t>(column)]);
    return StoredIn(table, column, BindValue(expr));
}

void Binding::Insert(const InsertStatement& insert)
{
    BoundStatement& statement = bound_.statement;
    statement.kind = BoundStatementKind::Insert;
    statement.target = ChangeableTable(insert.table);
    const Table& table = *statement.target;
    const bool onlyDefaults = insert.rows.empty() && !insert.query;
    if (!onlyDefaults) statement.columns = InsertedColumns(insert.columns, table);

    std::vector<int> defaults;
    for (size_t i = 0; i < table.columns.size(); ++i) {
        const int column = static_cast<int>(i);
        const bool given = std::find(statement.columns.begin(), statement.columns.end(), column) != statement.columns.end();
        if (given || table.columns[i].identity) continue;
        if (!table.columns[i].defaultText.empty()) {
            defaults.push_back(column);
        } else if (column == table.RowIdColumn()) {
            Fail(kNullNotAllowed, {table.columns[i].name, table.name});
        }
    }
    if (insert.query) {
        InsertQuery(insert, table, defaults);
    } else {
        InsertRows(insert, table, defaults);
    }
    statement.columns.insert(statement.columns.end(), defaults.begin(), defaults.end());
    BindOutput(insert.output, insert.outputInto, static_cast<int>(TriggerEvent::Insert));
}

void Binding::InsertRows(const InsertStatement& insert, const Table& table, const std::vector<int>& defaults)
{
    if (!insert.with.empty()) Fail(kNotSupported, {"WITH před INSERT .. VALUES"});
    auto& rows = bound_.statement.rows;
    const auto& columns = bound_.statement.columns;
    rows.resize(std::max<size_t>(insert.rows.size(), 1));
    for (size_t r = 0; r < insert.rows.size(); ++r) {
        const auto& values = insert.rows[r];
        CheckInsertCount(insert, columns.size(), values.size());
        for (size_t i = 0; i < values.size(); ++i) rows[r].push_back(StoredValue(*values[i], table, columns[i]));
    }
    for (auto& row : rows) {
        for (int column : defaults) row.push_back(DefaultOf(table.columns[static_cast<size_t>(column)]));
    }
}

void Binding::InsertQuery(const InsertStatement& insert, const Table& table, const std::vector<int>& defaults)
{
    BoundQuery common;
    BindCommonTables(insert.with, common);
    lengthsMatter_ = false;
    auto query = BindQuery(*insert.query, QueryPlace::Result);
    const auto& columns = bound_.statement.columns;
    CheckInsertCount(insert, columns.size(), query->columns.size());
    if (!TakesConversions(*query)) query = QueryOver(std::move(query));
    auto& items = query->body->select->items;
    for (size_t i = 0; i < items.size(); ++i) items[i] = StoredIn(table, columns[i], std::move(items[i]));
    for (int column : defaults) items.push_back(DefaultOf(table.columns[static_cast<size_t>(column)]));
    query->columns.resize(items.size());
    std::move(query->with.begin(), query->with.end(), std::back_inserter(common.with));
    query->with = std::move(common.with);
    bound_.statement.query = std::move(query);
}

// The target is named by its alias in FROM, or by its table; if FROM doesn't have it, it is joined to the others.
ScopeInput Binding::FindTarget(const ObjectName& name, std::vector<BoundInputPtr>& from)
{
    for (const ScopeInput& named : scope_->inputs) {
        if (!IsVisibleAs(named, name)) continue;
        if (named.input->kind != InputKind::Table) Fail(kNotSupported, {"změna dat přes odvozenou tabulku " + name.Text()});
        if (!named.input->table->systemQuery.empty()) Fail(kSystemTableChange);
        return named;
    }
    const auto isNamed = [&](const auto& common) { return name.schema.empty() && SameName(common->name, name.name); };
    if (std::any_of(commons_.begin(), commons_.end(), isNamed)) Fail(kNotSupported, {"změna dat přes WITH " + name.Text()});
    TablePtr table = ChangeableTable(name);
    const auto isTarget = [&](const ScopeInput& named) { return named.input->table == table; };
    const auto found = std::find_if(scope_->inputs.begin(), scope_->inputs.end(), isTarget);
    if (found != scope_->inputs.end()) {
        if (std::find_if(found + 1, scope_->inputs.end(), isTarget) != scope_->inputs.end()) Fail(kAmbiguousTarget, {name.Text()});
        return *found;
    }
    from.push_back(TableInput(std::move(table), name));
    AddToScope(*from.back(), {}, name);
    return scope_->inputs.back();
}

// Variables may be set row by row as well: SET @a = column = value, SET @a = value.
std::vector<BoundAssignment> Binding::BindSet(const std::vector<Assignment>& set, const ScopeInput& target)
{
    std::vector<BoundAssignment> bound;
    std::vector<const Assignment*> onlyVariables;
    const Table& table = *target.input->table;
    for (const Assignment& assignment : set) {
        if (assignment.column.empty()) {
            onlyVariables.push_back(&assignment);
            continue;
        }
        const int index = FindChangedColumn(table, assignment.column);
        const TableColumn& column = table.columns[static_cast<size_t>(index)];
        const auto isSame = [&](const BoundAssignment& other) { return other.column == index; };
        if (std::any_of(bound.begin(), bound.end(), isSame)) Fail(kSetTwice, {column.name});
        if (column.identity) Fail(kIdentityUpdate, {column.name});
        const auto newValue = [&] {
            if (assignment.op == '=') return StoredValue(*assignment.value, table, index);
            return StoredIn(table, index, Operate(OperatorOf(assignment.op), ColumnOf(target, index), BindValue(*assignment.value)));
        };
        BoundExprPtr value = newValue();
        if (assignment.variable >= 0)
            value = Assigning(BoundKind::Assign, assignment.variable, ForVariable(assignment.variable, '=', newValue()), std::move(value));
        bound.push_back({index, std::move(value)});
    }
    if (bound.empty()) {
        const auto isPlain = [&](const TableColumn& column) {
            return !column.identity && &column - table.columns.data() != table.RowIdColumn();
        };
        const auto kept = std::find_if(table.columns.begin(), table.columns.end(), isPlain);
        if (kept == table.columns.end()) Fail(kNotSupported, {"UPDATE, který nemění žádný sloupec"});
        const int index = static_cast<int>(kept - table.columns.begin());
        bound.push_back({index, ColumnOf(target, index)});
    }
    for (auto only = onlyVariables.rbegin(); only != onlyVariables.rend(); ++only) {
        BoundExprPtr value = ForVariable((*only)->variable, (*only)->op, BindValue(*(*only)->value));
        bound[0].value = Assigning(BoundKind::AssignFirst, (*only)->variable, std::move(value), std::move(bound[0].value));
    }
    return bound;
}

bool Binding::Update(const UpdateStatement& update, bool plain)
{
    bound_.statement.kind = BoundStatementKind::Update;
    return BindChange({update.with, update.top.get(), update.target, update.from, update.where.get(), update.whereCurrentOf, update.output,
                          update.outputInto, &update.set},
        plain);
}

bool Binding::Delete(const DeleteStatement& remove, bool plain)
{
    bound_.statement.kind = BoundStatementKind::Delete;
    return BindChange({remove.with, remove.top.get(), remove.target, remove.from, remove.where.get(), remove.whereCurrentOf, remove.output,
                          remove.outputInto, nullptr},
        plain);
}

bool Binding::BindChange(const Change& change, bool plain)
{
    plain = plain && change.from.empty() && change.with.empty() && !change.top;
    BoundStatement& statement = bound_.statement;
    auto query = std::make_unique<BoundQuery>();
    BindCommonTables(change.with, *query);
    query->body = std::make_unique<BoundBody>();
    query->body->select = std::make_unique<BoundSelect>();
    BoundSelect& select = *query->body->select;

    Scope scope;
    scope.depth = ++nextDepth_;
    Temporarily<Scope*> inner(scope_, &scope);
    scope.clause = Clause::From;
    BindFrom(change.from, select.from);
    const ScopeInput target = FindTarget(change.target, select.from);
    if (plain) target.input->id = 0;
    statement.target = target.input->table;
    target_ = statement.target.get();
    readsTarget_ = false;

    scope.clause = Clause::Where;
    if (change.where) select.where = BindCondition(*change.where);
    if (change.whereCurrentOf >= 0) {
        BoundExprPtr row = MakeNode(BoundKind::Parameter, kRowIdType);
        row->source = {ParameterSource::System, static_cast<int>(SystemVariable::CurrentRow), {}};
        select.where = MakeCompare(CompareOp::Equal, RowIdOf(*target.input), std::move(row));
    }
    if (change.set) statement.set = BindSet(*change.set, target);
    // SQLite writes row by row: what reads the table meanwhile would see rows already changed.
    if (plain && (bound_.modulesReadTables || readsTarget_)) return false;

    statement.plain = plain;
    if (plain) {
        statement.where = std::move(select.where);
    } else {
        select.items.push_back(RowIdOf(*target.input));
        for (BoundAssignment& assignment : statement.set) select.items.push_back(std::move(assignment.value));
        if (change.top) BindTop(*change.top, select, query.get());
        for (const BoundExprPtr& item : select.items) query->columns.push_back(MakeResultColumn({}, item->type, item->nullable));
        statement.query = std::move(query);
    }
    BindOutput(change.output, change.outputInto, static_cast<int>(change.set ? TriggerEvent::Update : TriggerEvent::Delete));
    return true;
}

void Binding::BindOutput(const std::vector<SelectItem>& output, const ObjectName& into, int events)
{
    if (output.empty()) return;
    BoundStatement& statement = bound_.statement;
    const auto rowsBehind = [&](int id) {
        BoundInputPtr input = TableInput(statement.target, {});
        input->id = id;
        return input;
    };
    const BoundInputPtr inserted = rowsBehind(kInsertedInput), deleted = rowsBehind(kDeletedInput);
    Scope scope;
    scope.depth = ++nextDepth_;
    Temporarily<Scope*> only(scope_, &scope);
    if (events != static_cast<int>(TriggerEvent::Delete)) AddToScope(*inserted, "inserted", {});
    if (events != static_cast<int>(TriggerEvent::Insert)) AddToScope(*deleted, "deleted", {});

    BoundSelect select;
    BindItems(output, select, statement.outputColumns);
    for (const BoundExprPtr& item : select.items) {
        Visit(*item, [&](const BoundExpr& part) {
            if (events == static_cast<int>(TriggerEvent::Update) && part.input == kDeletedInput)
                Fail(kNotSupported, {"OUTPUT deleted při UPDATE"});
            return true;
        });
    }
    statement.output = std::move(select.items);
    if (into.Empty()) return;
    statement.outputInto = ChangeableTable(into);
    const std::vector<int> columns = InsertedColumns({}, *statement.outputInto);
    if (columns.size() != statement.output.size()) Fail(kColumnCountDiffers, {into.Text()});
    for (size_t i = 0; i < columns.size(); ++i)
        statement.output[i] = Stored(std::move(statement.output[i]), statement.outputInto->columns[static_cast<size_t>(columns[i])]);
}

void Binding::TableCondition(const Expr& condition, const Table& table)
{
    // The caller keeps the table; the input only names it.
    BoundInputPtr input = TableInput(TablePtr(TablePtr(), &table), {});
    input->id = 0;
    Scope scope;
    scope.depth = ++nextDepth_;
    Temporarily<Scope*> only(scope_, &scope);
    AddToScope(*input, table.name, {});
    bound_.statement.kind = BoundStatementKind::Scalar;
    bound_.statement.target = input->table;
    bound_.statement.scalar = BindCondition(condition);
}

} // namespace sql
