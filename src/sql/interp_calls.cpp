// Procedures, functions, triggers and texts that are run as programs.
#include "sql/convert.h"
#include "sql/interp_impl.h"
#include "sql/parser.h"
#include <algorithm>
#include <iterator>

namespace sql {

namespace {

const CreateModuleStatement& DefinitionOf(const Batch& callee) { return callee.statements[0]->As<CreateModuleStatement>(); }

// The parameter that an argument is for, by its name or place.
size_t ParameterOf(const Argument& argument, size_t place, const Batch& callee)
{
    const CreateModuleStatement& definition = DefinitionOf(callee);
    if (!argument.name.empty()) {
        const auto isIt = [&](const Parameter& parameter) {
            return SameName(callee.variables[static_cast<size_t>(parameter.variable)], argument.name);
        };
        place = static_cast<size_t>(
            std::find_if(definition.parameters.begin(), definition.parameters.end(), isIt) - definition.parameters.begin());
    }
    if (place >= definition.parameters.size()) Fail(kTooManyArguments, {definition.name.name});
    return place;
}

std::string InBrackets(const ObjectName& name)
{
    std::string text = name.database.empty() ? std::string() : '[' + name.database + "].";
    if (!name.schema.empty()) text += '[' + name.schema + ']';
    if (!text.empty()) text += '.';
    return text + '[' + name.name + ']';
}

// The caller keeps the module for as long as it runs.
ModulePtr Running(const Module& module) { return ModulePtr(ModulePtr(), &module); }

const CreateModuleStatement& Prepare(Frame& frame, const Module& function)
{
    frame.batch = function.Tree();
    frame.module = Running(function);
    return DefinitionOf(*frame.batch);
}

void PassValues(const CreateModuleStatement& definition, std::vector<Value>& arguments, Frame& frame)
{
    for (size_t i = 0; i < arguments.size(); ++i)
        frame.variables[static_cast<size_t>(definition.parameters[i].variable)].value = std::move(arguments[i]);
}

void Store(VariableCell& cell, const Value& value, const SqlType& from)
{
    cell.value = value.IsNull() || from == cell.type ? value : Convert(value, from, cell.type);
}

}

Interpreter::Implementation::Given Interpreter::Implementation::PassArguments(
    const ExecuteStatement& execute, size_t first, const Batch& callee, Frame& frame)
{
    const auto& parameters = DefinitionOf(callee).parameters;
    Given given(parameters.size());
    for (size_t i = first; i < execute.arguments.size(); ++i) {
        const Argument& argument = execute.arguments[i];
        const size_t place = ParameterOf(argument, i - first, callee);
        if (argument.value->kind != ExprKind::Default) given[place] = executor.Evaluate(*argument.value, frame, &parameters[place].type);
    }
    return given;
}

void Interpreter::Implementation::TakeOutput(
    const ExecuteStatement& execute, size_t first, const Batch& callee, Frame& frame, const Given& given)
{
    for (size_t i = first; i < execute.arguments.size(); ++i) {
        const Argument& argument = execute.arguments[i];
        if (!argument.output) continue;
        const size_t place = ParameterOf(argument, i - first, callee);
        const Parameter& parameter = DefinitionOf(callee).parameters[place];
        if (parameter.output)
            Store(frame.variables[static_cast<size_t>(argument.value->As<VariableExpr>().index)], *given[place], parameter.type);
    }
}

void Interpreter::Implementation::FillParameters(const Batch& callee, const Given& given, Frame& frame)
{
    const CreateModuleStatement& definition = DefinitionOf(callee);
    for (size_t i = 0; i < definition.parameters.size(); ++i) {
        const Parameter& parameter = definition.parameters[i];
        VariableCell& cell = frame.variables[static_cast<size_t>(parameter.variable)];
        if (given[i]) {
            cell.value = *given[i];
        } else if (parameter.defaultValue) {
            cell.value = executor.Evaluate(*parameter.defaultValue, frame, &parameter.type);
        } else if (!parameter.output) {
            Fail(kMissingParameter, {definition.name.name, callee.variables[static_cast<size_t>(parameter.variable)]});
        }
    }
}

void Interpreter::Implementation::Execute(const ExecuteStatement& execute, Activation& activation)
{
    Frame& frame = activation.frame;
    ObjectName name = execute.procedure;
    if (execute.procedureVariable >= 0) {
        const Value& text = frame.variables[static_cast<size_t>(execute.procedureVariable)].value;
        const std::string called = text.IsText() ? text.Text() : "NULL";
        const auto call = ParseBatch("EXEC " + called);
        if (call->statements.size() != 1 || call->statements[0]->kind != StatementKind::Execute) Fail(kUnknownProcedure, {called});
        name = call->statements[0]->As<ExecuteStatement>().procedure;
    }
    if (SameName(name.name, "sp_executesql")) {
        ExecuteSql(execute, activation);
        return;
    }
    const ModulePtr procedure = executor.GetCatalog().FindModule(name);
    if (!procedure || procedure->kind != ModuleKind::Procedure) Fail(kUnknownProcedure, {name.Text()});
    const std::shared_ptr<const Batch> callee = procedure->Tree();
    Given given = PassArguments(execute, 0, *callee, frame);
    const int64_t returned = Call(*procedure, given, activation.result);
    TakeOutput(execute, 0, *callee, frame, given);
    if (execute.result >= 0) Store(frame.variables[static_cast<size_t>(execute.result)], returned, {Kind::Int});
}

int64_t Interpreter::Implementation::Call(const Module& procedure, Given& given, Result* result)
{
    const CallScope scope(executor.GetCatalog(), state);
    Frame frame;
    frame.batch = procedure.Tree();
    frame.module = Running(procedure);
    const FrameGuard guard(*this, frame);
    FillParameters(*frame.batch, given, frame);
    Activation activation{frame, result, {}};
    const CreateModuleStatement& definition = DefinitionOf(*frame.batch);
    RunAll(definition.body, activation);
    for (size_t i = 0; i < given.size(); ++i) given[i] = frame.variables[static_cast<size_t>(definition.parameters[i].variable)].value;
    return activation.returned.IsInteger() ? activation.returned.Integer() : 0;
}

// sp_executesql text, N'@a int, @b int OUTPUT', values..
void Interpreter::Implementation::ExecuteSql(const ExecuteStatement& execute, Activation& activation)
{
    constexpr SqlType kProgramText{Kind::NVarChar, kMaxLength};
    Frame& frame = activation.frame;
    const auto textOf = [&](size_t index) {
        if (index >= execute.arguments.size()) return std::string();
        const Value value = executor.Evaluate(*execute.arguments[index].value, frame, &kProgramText);
        return value.IsText() ? value.Text() : std::string();
    };
    const CallScope scope(executor.GetCatalog(), state);
    const auto signature = ParseBatch("CREATE PROCEDURE sp_executesql " + textOf(1) + " AS RETURN");
    Frame own;
    own.batch = ParseBatch(textOf(0), signature->variables);
    Given given = PassArguments(execute, std::min<size_t>(2, execute.arguments.size()), *signature, frame);
    const auto& parameters = DefinitionOf(*signature).parameters;
    own.variables.resize(own.batch->variables.size());
    for (const Parameter& parameter : parameters) own.variables[static_cast<size_t>(parameter.variable)].type = parameter.type;
    const FrameGuard guard(*this, own);
    FillParameters(*signature, given, own);
    Activation inner{own, activation.result, {}};
    RunAll(own.batch->statements, inner);
    for (size_t i = 0; i < given.size(); ++i) given[i] = own.variables[static_cast<size_t>(parameters[i].variable)].value;
    if (!given.empty()) TakeOutput(execute, 2, *signature, frame, given);
    if (execute.result >= 0) Store(frame.variables[static_cast<size_t>(execute.result)], 0, {Kind::Int});
}

void Interpreter::Implementation::ExecuteText(std::string text, Activation& activation)
{
    const CallScope scope(executor.GetCatalog(), state);
    Frame frame;
    frame.batch = ParseBatch(text);
    const FrameGuard guard(*this, frame);
    Activation inner{frame, activation.result, {}};
    RunAll(frame.batch->statements, inner);
}

// The rows go through a temporary table, so that the INSERT is one statement with its conversions and triggers.
void Interpreter::Implementation::InsertFromProcedure(const InsertStatement& insert, Activation& activation)
{
    Result read;
    Activation inner{activation.frame, &read, {}};
    Run(*insert.execute, inner);
    int64_t count = 0;
    for (const ResultSet& rows : read.sets) {
        if (!rows.HasRows()) continue;
        Table table;
        table.name = "rows";
        table.file = "temp";
        std::string marks;
        for (size_t i = 0; i < rows.columns.size(); ++i) {
            table.columns.push_back({"c" + std::to_string(i), rows.columns[i].type, true, false, {}, {}, {}});
            marks += i ? ",?" : "?";
        }
        const TablePtr rowsTable = executor.GetCatalog().CreateTable(std::move(table));
        {
            NativeStatement fill(executor.Database(), "INSERT INTO " + rowsTable->QualifiedName() + " VALUES(" + marks + ')');
            for (size_t row = 0; row < rows.RowCount(); ++row) {
                for (size_t i = 0; i < rows.columns.size(); ++i) fill.Bind(static_cast<int>(i) + 1, rows.At(row, i));
                fill.Run();
            }
        }
        const ObjectName& target = insert.table;
        std::string text = "INSERT INTO " + (target.IsTableVariable() ? target.name : InBrackets(target));
        for (size_t i = 0; i < insert.columns.size(); ++i) text += (i ? ",[" : "([") + insert.columns[i] + ']';
        text += (insert.columns.empty() ? "" : ")") + std::string(" SELECT * FROM rows");
        Frame frame;
        frame.batch = ParseBatch(text, target.IsTableVariable() ? std::vector<std::string>{target.name} : std::vector<std::string>());
        frame.localTables = activation.frame.localTables;
        frame.localTables["rows"] = rowsTable;
        executor.Enter(frame);
        for (size_t i = 0; target.IsTableVariable() && i < activation.frame.variables.size(); ++i) {
            if (SameName(activation.frame.batch->variables[i], target.name)) frame.variables[0].table = activation.frame.variables[i].table;
        }
        executor.Run(*frame.batch->statements[0], frame, nullptr);
        count += state.rowCount;
        executor.GetCatalog().DropTable(*rowsTable);
    }
    state.rowCount = count;
    ResultSet changed;
    changed.affected = count;
    if (activation.result) activation.result->sets.push_back(std::move(changed));
}

Value Interpreter::Implementation::CallFunction(const Module& function, std::vector<Value> arguments)
{
    Frame frame;
    const CreateModuleStatement& definition = Prepare(frame, function);
    const FrameGuard guard(*this, frame);
    PassValues(definition, arguments, frame);
    Activation activation{frame, nullptr, {}};
    RunAll(definition.body, activation);
    return std::move(activation.returned);
}

ResultSet Interpreter::Implementation::CallTableFunction(const Module& function, std::vector<Value> arguments)
{
    Frame frame;
    const CreateModuleStatement& definition = Prepare(frame, function);
    const FrameGuard guard(*this, frame);
    PassValues(definition, arguments, frame);
    const TablePtr table = TakeLocalTable(frame, definition.resultTable, definition.resultColumns);
    frame.variables[static_cast<size_t>(definition.resultTable)].table = table;
    Activation activation{frame, nullptr, {}};
    RunAll(definition.body, activation);

    std::vector<ResultColumn> columns;
    for (const TableColumn& column : table->columns) {
        ResultColumn& described = columns.emplace_back();
        described.name = column.name;
        described.type = column.type;
        described.nullable = column.nullable;
    }
    ResultSet rows;
    rows.columns = std::move(columns);
    NativeStatement read(executor.Database(), "SELECT * FROM " + table->QualifiedName());
    for (; read.Step(); ++rows.affected) {
        for (size_t i = 0; i < rows.columns.size(); ++i) rows.cells.push_back(read.Column(static_cast<int>(i)));
    }
    return rows;
}

void Interpreter::Implementation::RunTrigger(const Module& trigger, TablePtr inserted, TablePtr deleted, Result* result)
{
    Frame frame;
    frame.batch = trigger.Tree();
    frame.module = Running(trigger);
    frame.localTables["inserted"] = std::move(inserted);
    frame.localTables["deleted"] = std::move(deleted);
    const FrameGuard guard(*this, frame);
    Result own;
    Activation activation{frame, &own, {}};
    RunAll(DefinitionOf(*frame.batch).body, activation);
    if (!result) return;
    // Whoever changes a row is told of his own change only, not of what the trigger writes beside it.
    std::copy_if(std::make_move_iterator(own.sets.begin()), std::make_move_iterator(own.sets.end()), std::back_inserter(result->sets),
        [](const ResultSet& set) { return set.HasRows(); });
    std::move(own.messages.begin(), own.messages.end(), std::back_inserter(result->messages));
}

} // namespace sql
