// What stands in FROM: tables, views, functions, subqueries and joins.
#include "sql/binding.h"
#include "sql/error.h"
#include <algorithm>

namespace sql {

namespace {

// Limits how deep views and inline functions may nest, which also ends a definition that reaches
// itself.
constexpr int kMaxModuleDepth = 32;

std::vector<ResultColumn> DescribeColumns(const Table& table, const std::string& baseTable)
{
    std::vector<ResultColumn> columns;
    columns.reserve(table.columns.size());
    for (const TableColumn& column : table.columns) {
        ResultColumn& added = columns.emplace_back();
        added.name = column.name;
        added.type = column.type;
        added.nullable = column.nullable;
        added.identity = column.identity;
        // A table with a systemQuery gets no base table or column, so its columns aren't described
        // as stored ones.
        if (!table.systemQuery.empty()) continue;
        added.baseTable = baseTable;
        added.baseColumn = column.name;
    }
    if (const Index* key = table.PrimaryKey()) {
        // The index holds positions in table.columns, and the result columns were added in that
        // same order.
        for (int column : key->columns) columns[static_cast<size_t>(column)].key = true;
    }
    return columns;
}

std::vector<ResultColumn> DescribeColumns(const TableDef& definition)
{
    std::vector<ResultColumn> columns;
    // A column whose definition says neither NULL nor NOT NULL counts as nullable.
    for (const ColumnDef& column : definition.columns)
        columns.push_back(MakeResultColumn(column.name, column.type, column.nullable.value_or(true)));
    return columns;
}

// True for a name such as #NAME#, but false for #tmp, for ## and for ##tmp#, where a second #
// follows the first.
bool LooksLikeMacro(std::string_view name) { return name.size() > 2 && name.front() == '#' && name.back() == '#' && name[1] != '#'; }

// Covers the inputs from `from` up to but not including `to`. It changes the inputs themselves, so
// columns bound later see the new flag.
void MakeNullable(Scope& scope, size_t from, size_t to)
{
    for (size_t i = from; i < to; ++i) {
        for (ResultColumn& column : scope.inputs[i].input->columns) column.nullable = true;
    }
}

}

BoundInputPtr Binding::NewInput(InputKind kind)
{
    auto input = std::make_unique<BoundInput>();
    input->kind = kind;
    input->id = nextInput_++;
    return input;
}

// A subquery in FROM can't see its neighbours, so it is bound in the scope outside this query.
// Under APPLY the lateral flag keeps the current scope, where the inputs to the left can be found.
Scope* Binding::ScopeOfSources() const { return scope_->lateral ? scope_ : scope_->parent; }

void Binding::BindFrom(const std::vector<TableSourcePtr>& from, std::vector<BoundInputPtr>& inputs)
{
    for (const TableSourcePtr& source : from) inputs.push_back(BindSource(*source));
}

BoundInputPtr Binding::BindSource(const TableSource& source)
{
    // A join returns early because its leaves enter the scope themselves, through their own calls
    // of BindSource.
    if (source.kind == SourceKind::Join) return BindJoin(source);
    BoundInputPtr input;
    try {
        switch (source.kind) {
        case SourceKind::Table: input = BindNamed(source); break;
        case SourceKind::Function: input = BindFunctionSource(source); break;
        case SourceKind::Values: input = BindValuesSource(source); break;
        default: {
            // The outer scope holds for this case alone. The old one must be back before
            // AddToScope below, which adds the input to the scope of this FROM.
            Temporarily<Scope*> outer(scope_, ScopeOfSources());
            input = NewInput(InputKind::Query);
            input->query = BindQuery(*source.query, QueryPlace::Derived);
            input->columns = input->query->columns;
        }
        }
        // Without an alias list a named source needs no check here: tables and common tables bring
        // their column names along, and a view was checked in ExpandModule.
        if (source.kind != SourceKind::Table || !source.columnAliases.empty()) NameColumns(*input, source.columnAliases, source.alias);
        AddToScope(*input, source.alias, source.name);
    } catch (SqlError& error) {
        if (environment_->batch) error.AtLine(LineOf(environment_->batch->source, source.offset));
        throw;
    }
    return input;
}

ObjectName Binding::Located(const ObjectName& name) const
{
    // Inside a view the environment's database is the one the view was found in, so its
    // unqualified names are looked up there too. A name with a database of its own stays as
    // written.
    if (!name.database.empty() || environment_->database.empty()) return name;
    ObjectName located = name;
    located.database = environment_->database;
    return located;
}

TablePtr Binding::FindLocalTable(const ObjectName& name)
{
    TablePtr table;
    // A variable's position among the batch's names is also its index in frame_.variables. One
    // without a table fails here instead of falling through to the catalogue.
    if (name.IsTableVariable()) {
        const auto& variables = environment_->batch->variables;
        const auto found =
            std::find_if(variables.begin(), variables.end(), [&](const std::string& variable) { return SameName(variable, name.name); });
        const size_t index = static_cast<size_t>(found - variables.begin());
        // The frame belongs to the first environment, so the body of a view or function can't
        // reach its tables.
        if (index < frame_.variables.size() && environment_ == &environments_.front()) table = frame_.variables[index].table;
        if (!table) Fail(kUnknownVariable, {name.name});
    } else if (name.schema.empty() && name.database.empty() && environment_ == &environments_.front()) {
        const auto found = frame_.localTables.find(name.name);
        if (found != frame_.localTables.end()) table = found->second;
    }
    return table;
}

// Local tables come first and hide a catalogue table of the same name. Null is not an error yet,
// since BindNamed still has views to try.
TablePtr Binding::FindTable(const ObjectName& name)
{
    if (LooksLikeMacro(name.name)) Fail(kUnreplacedMacro, {name.name});
    TablePtr table = FindLocalTable(name);
    if (!table) table = catalog_.FindTable(Located(name));
    // The catalogue's generation doesn't tell when a temporary table is made anew.
    auto& local = bound_.localTables;
    if (table && table->file == "temp" && std::find(local.begin(), local.end(), table) == local.end()) local.push_back(table);
    return table;
}

BoundInputPtr Binding::TableInput(TablePtr table, const ObjectName& object)
{
    // Notes that the statement also reads its target. The pointer is moved into the input below,
    // so the test has to come first.
    if (target_ == table.get()) readsTarget_ = true;
    BoundInputPtr input = NewInput(InputKind::Table);
    input->columns = DescribeColumns(*table, object.database.empty() ? table->name : object.Text());
    input->table = std::move(table);
    return input;
}

// Tries common tables, then tables, then views, and takes the first match. A name with a schema
// skips the common tables.
BoundInputPtr Binding::BindNamed(const TableSource& source)
{
    const ObjectName& name = source.name;
    // Runs backwards so that the latest definition hides earlier ones of the same name. Stopping
    // at commonsFrom keeps the entries before it out of this environment's reach.
    for (size_t i = commons_.size(); name.schema.empty() && i > environment_->commonsFrom; --i) {
        CommonEntry& common = *commons_[i - 1];
        if (!SameName(common.name, name.name)) continue;
        // An entry that isn't ready can't be read yet. One that is ready but not finished is being
        // read while its own definition is still bound, which makes it recursive.
        if (!common.ready) Fail(kNoAnchor, {common.name});
        common.recursive |= !common.finished;
        BoundInputPtr input = NewInput(InputKind::CommonTable);
        input->commonTable = common.id;
        input->columns = common.columns;
        return input;
    }
    if (TablePtr table = FindTable(name)) return TableInput(std::move(table), name);
    const ObjectName located = Located(name);
    const ModulePtr module = catalog_.FindModule(located);
    // A missing module and one that isn't a view give the same error, with the name as it was
    // written.
    if (!module || module->kind != ModuleKind::View) Fail(kUnknownObject, {name.Text()});
    return ExpandModule(module, {}, located.database);
}

// Binds the module's query anew for each use, as if it were a derived table written in place.
BoundInputPtr Binding::ExpandModule(const ModulePtr& module, std::map<int, Closure> arguments, const std::string& database)
{
    if (moduleDepth_ >= kMaxModuleDepth) Fail(kNestingTooDeep);
    Temporarily<int> deeper(moduleDepth_, moduleDepth_ + 1);
    BoundInputPtr input = NewInput(InputKind::Query);
    const CreateModuleStatement& definition = module->Definition();
    try {
        Temporarily<const Environment*> inside(environment_, AddEnvironment(module, std::move(arguments), database));
        // Without a scope the body can't see the caller's columns. The arguments still can,
        // because their closures carry the scope they were written in.
        Temporarily<Scope*> alone(scope_, nullptr);
        input->query = BindQuery(*definition.query, QueryPlace::Derived);
    } catch (SqlError& error) {
        error.InModule(module->name);
        throw;
    }
    input->columns = input->query->columns;
    NameColumns(*input, definition.viewColumns, module->name);
    return input;
}

// Pairs arguments with parameters by position. The counts must agree: one argument for two
// parameters fails even if the second has a default, which has to be asked for with DEFAULT.
std::map<int, Closure> Binding::MatchParameters(const ModulePtr& module, const std::vector<ExprPtr>& arguments)
{
    const auto& parameters = module->Definition().parameters;
    if (arguments.size() > parameters.size()) Fail(kTooManyArguments, {module->name});
    if (arguments.size() < parameters.size()) Fail(kTooFewArguments, {module->name});
    std::map<int, Closure> matched;
    for (size_t i = 0; i < arguments.size(); ++i) {
        const Parameter& parameter = parameters[i];
        // The expression is not bound yet and is held by a raw pointer, so the tree it comes from
        // must outlive the closure.
        Closure closure{arguments[i].get(), parameter.type, scope_, environment_};
        if (closure.expr->kind == ExprKind::Default) {
            const std::string& name = module->Tree()->variables[static_cast<size_t>(parameter.variable)];
            if (!parameter.defaultValue) Fail(kMissingParameter, {module->name, name});
            // A default was written in the module, so it gets the module's environment and no
            // scope.
            closure = {parameter.defaultValue.get(), parameter.type, nullptr, AddEnvironment(module, {}, {})};
        }
        matched.emplace(parameter.variable, closure);
    }
    return matched;
}

BoundInputPtr Binding::BindFunctionSource(const TableSource& source)
{
    const ObjectName located = Located(source.name);
    const ModulePtr module = catalog_.FindModule(located);
    const bool givesRows = module && (module->kind == ModuleKind::InlineFunction || module->kind == ModuleKind::TableFunction);
    if (!givesRows) Fail(kUnknownObject, {source.name.Text()});
    // Must come before MatchParameters, which copies scope_ into the closures.
    Temporarily<Scope*> outer(scope_, ScopeOfSources());
    std::map<int, Closure> arguments = MatchParameters(module, source.arguments);
    // An inline function turns into a query. A table function stays a call, with its arguments
    // bound at once in parameter order and its columns taken from the declaration.
    if (module->kind == ModuleKind::InlineFunction) return ExpandModule(module, std::move(arguments), located.database);

    MarkModuleUse(*module);
    BoundInputPtr input = NewInput(InputKind::Function);
    input->function = module;
    for (const Parameter& parameter : module->Definition().parameters)
        input->arguments.push_back(BindClosure(arguments.at(parameter.variable)));
    input->columns = DescribeColumns(module->Definition().resultColumns);
    return input;
}

BoundInputPtr Binding::BindValuesSource(const TableSource& source)
{
    BoundInputPtr input = NewInput(InputKind::Values);
    Temporarily<Scope*> outer(scope_, ScopeOfSources());
    for (const auto& row : source.rows) {
        auto& bound = input->rows.emplace_back();
        for (const ExprPtr& value : row) bound.push_back(Rounded(BindValue(*value)));
        // The first row is compared with itself and so sets the width for the others.
        if (bound.size() != input->rows[0].size()) Fail(kValuesDiffer);
        input->columns.resize(bound.size());
        for (size_t i = 0; i < bound.size(); ++i) {
            ResultColumn& column = input->columns[i];
            column.type = CommonType(column.type, bound[i]->type);
            // The first row ignores the flag that a new column starts with; later rows can only
            // add to it. With (NULL), (1) the column turns nullable in row one and stays so.
            column.nullable = bound[i]->nullable || (input->rows.size() > 1 && column.nullable);
        }
    }
    for (ResultColumn& column : input->columns) {
        // A column that holds nothing but NULL becomes an int.
        if (column.type.kind == Kind::Null) column.type = {Kind::Int};
    }
    // This needs a second pass, because the common type is known only after the last row.
    for (auto& row : input->rows) {
        for (size_t i = 0; i < row.size(); ++i) row[i] = Unified(std::move(row[i]), input->columns[i].type);
    }
    return input;
}

// The scope's input list gives the ranges: the left side fills start to middle, the right side the
// rest. In FROM a, b LEFT JOIN c ON ..., start is 1 and middle is 2, so ON sees b and c but not a,
// and c alone becomes nullable.
BoundInputPtr Binding::BindJoin(const TableSource& source)
{
    BoundInputPtr join = NewInput(InputKind::Join);
    join->join = source.join;
    const size_t start = scope_->inputs.size();
    join->left = BindSource(*source.left);
    const size_t middle = scope_->inputs.size();
    const bool applies = source.join == JoinKind::CrossApply || source.join == JoinKind::OuterApply;
    {
        // APPLY opens the inputs of its left side to the right one. Other joins leave both
        // settings alone, so a join nested in the right side of an APPLY keeps what was opened
        // there.
        Temporarily<size_t> visible(scope_->visibleFrom, applies ? start : scope_->visibleFrom);
        Temporarily<bool> lateral(scope_->lateral, applies || scope_->lateral);
        join->right = BindSource(*source.right);
    }
    if (source.on) {
        Temporarily<size_t> visible(scope_->visibleFrom, start);
        Temporarily<Clause> clause(scope_->clause, Clause::From);
        join->on = BindCondition(*source.on);
    }
    const bool rightMayMiss = source.join == JoinKind::Left || source.join == JoinKind::Full || source.join == JoinKind::OuterApply;
    const bool leftMayMiss = source.join == JoinKind::Right || source.join == JoinKind::Full;
    // Comes after ON is bound, because the condition is tested before missing rows are filled with
    // NULL.
    if (rightMayMiss) MakeNullable(*scope_, middle, scope_->inputs.size());
    if (leftMayMiss) MakeNullable(*scope_, start, middle);
    return join;
}

// Every column of a derived table needs a name of its own, by its query or by the list behind the alias.
void Binding::NameColumns(BoundInput& input, const std::vector<std::string>& names, std::string_view inputName)
{
    auto& columns = input.columns;
    // An empty list keeps the query's own names; any other must match the number of columns
    // exactly.
    if (!names.empty() && names.size() < columns.size()) Fail(kMoreColumns, {inputName});
    if (names.size() > columns.size()) Fail(kFewerColumns, {inputName});
    for (size_t i = 0; i < names.size(); ++i) columns[i].name = names[i];
    // The set holds views into the column names, so the renaming has to be finished before it is
    // filled.
    std::set<std::string_view, NameLess> seen;
    for (size_t i = 0; i < columns.size(); ++i) {
        if (columns[i].name.empty()) Fail(kColumnWithoutName, {std::to_string(i + 1), inputName});
        if (!seen.insert(columns[i].name).second) Fail(kDuplicateColumnName, {columns[i].name, inputName});
    }
}

} // namespace sql
