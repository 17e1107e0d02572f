// The one exception of the engine: an error number of T-SQL with a Czech text.
#pragma once
#include <exception>
#include <initializer_list>
#include <string>
#include <string_view>
#include <utility>

namespace sql {

enum ErrorNumber : int {
    kSyntaxError = 102,
    kUnclosedQuote = 105,
    kMustBeFirst = 111,
    kTooComplex = 191,
    kUnknownType = 2715,
    kBadOption = 155,
    kNotSupported = 40000, // a construct that this engine leaves out
    kFileError = 40001, // the database file cannot be opened, read or written
    kCancelled = 40002,
    kUnreplacedMacro = 40003,
    kTooLongRun = 40004,
    kInternalError = 40005, // SQLite refused what the engine wrote
    kComputedProgram = 40006, // the next ones are what a server refuses or would not find, with words that say what to write instead
    kCollationNeeded = 40007,
    kTemporaryTwice = 40008,
    kStillReferenced = 3726,
    kColumnExists = 2705,
    kColumnNotGrouped = 8120,
    kAggregateNotAllowed = 147,
    kUnknownColumn = 207,
    kUnknownObject = 208,
    kAmbiguousColumn = 209,
    kUnknownVariable = 137,
    kVariableExists = 134,
    kColumnCountDiffers = 213,
    kUnionColumnCount = 205,
    kOverflow = 220,
    kTextToNumber = 245,
    kTextToDate = 241,
    kDateOverflow = 242,
    kWrongOperandType = 8117,
    kIncompatibleTypes = 206,
    kConvertFailed = 8114,
    kArgumentCount = 174,
    kUnknownFunction = 195,
    kUnknownQualifier = 4104,
    kSubqueryColumns = 116,
    kSubqueryRows = 512,
    kNullNotAllowed = 515,
    kConstraintFailed = 547,
    kReferencedColumn = 1770,
    kReferencedKey = 1776,
    kDuplicateKey = 2627,
    kDuplicateIndexKey = 2601,
    kDivisionByZero = 8134,
    kTextTooLong = 8152,
    kLockTimeout = 1222,
    kIdentityInsertOff = 544,
    kEndedInTrigger = 3609,
    kTransactionLost = 3930,
    kFetchColumns = 16924,
    kHasDependents = 5074,
    kTruncateReferenced = 4712,
    kFunctionReturnsData = 444,
    kObjectExists = 2714,
    kCannotDrop = 3701,
    kOrderByInDerived = 1033,
    kDuplicateColumnName = 8156,
    kColumnWithoutName = 8155,
    kNotACondition = 4145,
    kUnknownProcedure = 2812,
    kMissingParameter = 201,
    kTooManyArguments = 8144,
    kNestingTooDeep = 217,
    kUnknownCursor = 16916,
    kCursorNotOpen = 16917,
    kCursorReadOnly = 16929,
    kNoCurrentRow = 16931,
    kCursorExists = 16915,
    kNoTransaction = 3902,
    kNoTransactionToRollBack = 3903,
    kCollationConflict = 468,
    kOperandsDiffer = 402,
    kNeedsConvert = 257,
    kAggregateInside = 130,
    kGroupBySubquery = 144,
    kGroupByConstant = 164,
    kOrderByDistinct = 145,
    kOrderByUnion = 104,
    kOrderByPosition = 108,
    kOrderByConstant = 408,
    kAliasTwice = 1011,
    kTableTwice = 1013,
    kUnknownPrefix = 107,
    kSetTwice = 264,
    kAmbiguousTarget = 8154,
    kIdentityUpdate = 8102,
    kSystemTableChange = 259,
    kIntoWithoutName = 1038,
    kIntoNameTwice = 2705,
    kMoreColumns = 8158,
    kFewerColumns = 8159,
    kLongTextCompared = 306,
    kLongTextDistinct = 421,
    kWrongArgumentType = 8116,
    kWindowNotAllowed = 4108,
    kWindowNeeded = 10753,
    kUnknownUserFunction = 4121,
    kTooFewArguments = 313,
    kRecursiveTypes = 240,
    kNoAnchor = 246,
    kMoreInsertColumns = 109,
    kFewerInsertColumns = 110,
    kValuesDiffer = 10709,
    kAssignAndRead = 141,
    kCaseOnlyNull = 8133,
    kInvalidLength = 537,
    kTranslateLengths = 9828,
    kInvalidMath = 3623,
    kInvalidDateParts = 289,
    kNamedBefore = 119,
    kNotEnded = 319,
    kSideEffect = 443,
    kLastIsReturn = 455,
    kIdentityMissing = 545,
    kReferencedType = 1778,
    kKeyTooLong = 1919,
    kNoIdentity = 8106,
    kIdentityInsertOn = 8107,
    kNullableKey = 8111,
    kTooManyRows = 10738,
    kTopWithOffset = 10741,
    kUserError = 50000, // RAISERROR with a text
};

class SqlError : public std::exception {
public:
    SqlError(int number, std::string text)
        : number_(number)
        , text_(std::move(text))
    {
    }

    int Number() const { return number_; }
    const std::string& Text() const { return text_; } // Czech, UTF-8
    const std::string& Statement() const { return statement_; } // the T-SQL text that failed; may be empty
    int Severity() const { return severity_; }
    int State() const { return state_; }
    int Line() const { return line_; } // 1-based, in the batch or module; 0 = unknown
    const std::string& Module() const { return module_; } // the procedure, function or trigger it happened in

    // Each fills its member only if it is still empty: the innermost place knows best.
    SqlError& InStatement(std::string_view statement);
    SqlError& InModule(std::string_view module);
    SqlError& AtLine(int line);
    SqlError& WithSeverity(int severity, int state);

    const char* what() const noexcept override { return text_.c_str(); }

private:
    int number_;
    std::string text_;
    std::string statement_;
    std::string module_;
    int severity_ = 16;
    int state_ = 1;
    int line_ = 0;
};

// The error `number` with its standing text, whose %1, %2 are replaced by `details`.
SqlError MakeError(ErrorNumber number, std::initializer_list<std::string_view> details = {});
[[noreturn]] void Fail(ErrorNumber number, std::initializer_list<std::string_view> details = {});

// Functions called by SQLite can hand back only a text: these two carry an SqlError through it.
std::string PackError(const SqlError& error);
// False if `message` was not made by PackError.
bool UnpackError(std::string_view message, SqlError& error);

} // namespace sql
