// The reserved words of T-SQL: they are no names unless they stand in brackets.
#pragma once
#include <cstdint>
#include <string_view>

namespace sql {

// clang-format off
#define KORVAT_SQL_WORDS(X) \
    X(Add) X(All) X(Alter) X(And) X(Any) X(As) X(Asc) X(Authorization) X(Backup) X(Begin) X(Between) X(Break) X(Browse) X(Bulk) X(By) \
    X(Cascade) X(Case) X(Check) X(Checkpoint) X(Close) X(Clustered) X(Coalesce) X(Collate) X(Column) X(Commit) X(Compute) X(Constraint) \
    X(Contains) X(ContainsTable) X(Continue) X(Convert) X(Create) X(Cross) X(Current) X(Current_Date) X(Current_Time) \
    X(Current_Timestamp) X(Current_User) X(Cursor) X(Database) X(Dbcc) X(Deallocate) X(Declare) X(Default) X(Delete) X(Deny) X(Desc) \
    X(Disk) X(Distinct) X(Distributed) X(Double) X(Drop) X(Dump) X(Else) X(End) X(ErrLvl) X(Escape) X(Except) X(Exec) X(Execute) \
    X(Exists) X(Exit) X(External) X(Fetch) X(File) X(FillFactor) X(For) X(Foreign) X(FreeText) X(FreeTextTable) X(From) X(Full) \
    X(Function) X(Goto) X(Grant) X(Group) X(Having) X(HoldLock) X(Identity) X(Identity_Insert) X(IdentityCol) X(If) X(In) X(Index) \
    X(Inner) X(Insert) X(Intersect) X(Into) X(Is) X(Join) X(Key) X(Kill) X(Left) X(Like) X(LineNo) X(Load) X(Merge) X(National) \
    X(NoCheck) X(NonClustered) X(Not) X(Null) X(NullIf) X(Of) X(Off) X(Offsets) X(On) X(Open) X(OpenDataSource) X(OpenQuery) \
    X(OpenRowset) X(OpenXml) X(Option) X(Or) X(Order) X(Outer) X(Over) X(Percent) X(Pivot) X(Plan) X(Primary) X(Print) X(Proc) \
    X(Procedure) X(Public) X(RaisError) X(Read) X(ReadText) X(Reconfigure) X(References) X(Replication) X(Restore) X(Restrict) X(Return) \
    X(Revert) X(Revoke) X(Right) X(Rollback) X(RowCount) X(RowGuidCol) X(Rule) X(Save) X(Schema) X(SecurityAudit) X(Select) \
    X(Session_User) X(Set) X(SetUser) X(Shutdown) X(Some) X(Statistics) X(System_User) X(Table) X(TableSample) X(TextSize) X(Then) X(To) \
    X(Top) X(Tran) X(Transaction) X(Trigger) X(Truncate) X(Try_Convert) X(TsEqual) X(Union) X(Unique) X(Unpivot) X(Update) X(UpdateText) \
    X(Use) X(User) X(Values) X(Varying) X(View) X(WaitFor) X(When) X(Where) X(While) X(With) X(WriteText)
// clang-format on

enum class Word : uint8_t {
    None, // an ordinary name
#define KORVAT_SQL_WORD(name) name,
    KORVAT_SQL_WORDS(KORVAT_SQL_WORD)
#undef KORVAT_SQL_WORD
};

// Any letter case.
Word FindWord(std::string_view text);
std::string_view WordText(Word word); // in capitals

} // namespace sql
