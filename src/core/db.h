// The database object and the connections behind it: queries, statements, transactions, literals, framework rows.
#pragma once
#include "base/variant.h"
#include "core/observer.h"
#include "core/select_parser.h"
#include "data/database.h"
#include <QStringList>
#include <functional>
#include <memory>

class DataSet;
class Field;
class IfwDEO;
class IfwDSFactory;
class IfwDocNumReg;
class TfwDSFactory;

enum class SqlDialect { Access, TSql, Oracle, Ansi };

// Writes values as SQL literals. Every value that a user or a file brings passes through here before it stands in a statement.
class IfwSQLFormatter {
public:
    virtual ~IfwSQLFormatter() = default;
    virtual SqlDialect GetDialect() const = 0;

    QString FormatDate(const Variant& value) const; // NULL unless the value is a date
    QString FormatDateTime(const Variant& value) const;
    QString DateToSQL(DateTime date) const; // '2024-03-05'
    QString DateTimeToSQL(DateTime date) const; // '2024-03-05 07:04:09.000'
    QString FormatString(const QString& text) const; // '' for an empty text
    QString FormatValue(const Variant& value, FieldType type) const; // throws Error when the value is none of the type
    QString FormatVariant(const Variant& value) const; // by the value's own type
    QString QuoteName(const QString& name) const; // [name]; empty for an empty one
};

// What runs on one connection. A scalar query reads the first column of the first row. Unless said otherwise an error is shown
// to the user and answered with false (GetInt: -1); SilentAbort always passes.
class IfwDBBase : public IfwSQLFormatter {
public:
    // Not opened yet; the caller owns it.
    std::unique_ptr<IfwDEO> CreateDS(const QString& sql = {}, bool editable = false, bool clientCursor = true);

    // Transactions nest: each level can be rolled back by itself, the outermost one begins and commits. Both throw.
    void BeginTrans();
    void CommitTrans();
    void RollbackTrans();
    // Commits when `work` answers true, else rolls back; what it throws passes.
    bool RunInTransaction(const std::function<bool()>& work);

    bool GetIntEx(const QString& sql, qint64& value, bool& isNull);
    qint64 GetInt(const QString& sql); // 0 for no row and for null
    bool GetBool(const QString& sql);
    bool GetStr(const QString& sql, QString& text); // without blanks at its end
    bool GetDate(const QString& sql, DateTime& date);
    bool GetFloat(const QString& sql, double& number);
    bool GetValue(const QString& sql, Variant& value);
    bool ExecSQL(const QString& sql, bool silent = false, bool reraise = false);
    qint64 GetMaxInt(const QString& table, const QString& field); // 0 for an empty table; throws

    // For rules, which pass parameters and tell errors from answers: these throw DatabaseError, and SilentAbort once the connection
    // is lost. Several rows read best through QueryRows (query_rows.h).
    SqlResult Run(const QString& sql, const std::vector<SqlParameter>& parameters = {});
    Variant Value(const QString& select, const std::vector<SqlParameter>& parameters = {}); // null without a row
    bool Exists(const QString& from, const std::vector<SqlParameter>& parameters = {}); // "cisBanka WHERE banKod=@code"
    // The same for results that may be too large for memory, such as the payslip lines of a year.
    std::unique_ptr<RowReader> Read(const QString& select, const std::vector<SqlParameter>& parameters = {});
    void InsertRows(const QString& table, const QStringList& columns, const std::vector<Variant>& cells); // see Database

    QString GetKeyFields(const QString& table); // joined by ";"; throws
    QStringList GetTableNames(); // throws
    DateTime GetServerDate(); // the workstation's clock when the query fails
    DateTime GetServerDay();

    QString GetFactoryID() const;
    int GetDriverKind() const; // 1: a foreign database, 2: the program's own
    QString GetServerName() const;
    QString GetDatabaseName() const;
    QString GetConnectionInfo() const; // for people

protected:
    virtual TfwDSFactory& Factory() const = 0; // the connection; throws Error while there is none
};

// One connection. Data sets keep theirs alive.
class IfwDSFactory : public IfwDBBase {
public:
    virtual void SetDialect(SqlDialect dialect) = 0; // only for driver kind 1
    // Lines or parts separated by ";" of the form name=value: Host, Database, Login, Pswd. Throws.
    virtual void Connect(const QString& connectionText) = 0;
    virtual bool GetConnected() const = 0;
    virtual QString GetLogin() const = 0;
    virtual QString GetPassword() const = 0;

    virtual std::shared_ptr<IfwDSFactory> Clone() = 0; // the same database on a connection of its own
    virtual void OpenConnection() = 0; // again, after it was closed or lost; throws
    virtual void CloseConnection() = 0;
    virtual bool IsConnectionLost() const = 0;
    virtual void HookConnectionLost() = 0; // from now on the observer hears when the connection breaks
};

// Object types of texts and right objects.
namespace obt {
constexpr int kRightObject = 2;
constexpr int kForm = 3;
constexpr int kFormControl = 4;
constexpr int kContainer = 5;
constexpr int kAction = 6;
constexpr int kReport = 10;
constexpr int kReportFolder = 12;
constexpr int kTable = 14;
constexpr int kFilter = 16;
constexpr int kRepositoryItem = 17;
constexpr int kSortGroup = 19;
constexpr int kNumberRegister = 22;
constexpr int kNumberSeries = 23;
constexpr int kSqlCommand = 24;
constexpr int kDataSetParam = 25;
constexpr int kFormView = 27;
constexpr int kDataSet = 28;
constexpr int kGridView = 29;
constexpr int kContextView = 33;
constexpr int kEntityExtender = 94;
constexpr int kEntityExtenderItem = 95;
constexpr int kEntity = 99;
}

// The texts of an object in one language.
struct TfwLangText {
    int language = 0;
    QString shortcut;
    QString shortText;
    QString longText;
};

class IfwDB : public IfwDBBase {
public:
    // Questions round one record
    virtual bool IsDataSetEmpty(const DataSet* dataSet) const = 0; // missing, closed or without records
    // OK when nothing was pending; Yes posted, No cancelled, Cancel left it as it was.
    virtual DialogResult AskSaveChanges(DataSet* dataSet, bool withCancel) = 0;
    virtual bool AskDelete(DataSet* dataSet, bool ask = true) = 0; // deletes nothing itself; tells why a record is kept
    virtual bool AskCancelChanges(DataSet* dataSet, bool ask = true) = 0; // whether the changes were cancelled
    virtual bool GetPhysicalDelete() const = 0; // always: rows are deleted, not marked
    virtual bool GetConfirmDelete() const = 0;
    virtual bool GetConfirmSave() const = 0;

    // Fields and rows
    virtual QString GetFieldTextDef(const Field& field, const QString& fallback) const = 0;
    virtual void SetFieldValueOrNull(Field& field, const Variant& value) = 0; // an empty text is null
    virtual bool DeleteRecord(DataSet& dataSet) = 0; // without a question
    virtual void CopyFieldValues(const DataSet& source, DataSet& target, const QStringList& excluded = {}) = 0;
    virtual std::vector<Field*> CollectFields(const DataSet& dataSet, const QStringList& names, const QStringList& excluded = {}) = 0;
    virtual QString GetChangedFieldsSQL(const DataSet& dataSet, const QStringList& included = {}, const QStringList& excluded = {}) = 0;
    virtual bool AppendDataSet(DataSet& source, DataSet& target) = 0;
    virtual QString MaskToLike(const QString& mask) const = 0; // * and ? as % and _
    virtual Variant NullToDefault(const Variant& value, FieldType type) const = 0;
    virtual qint64 GetRecordCount(const QString& select) = 0; // -1 after an error, which was shown
    virtual TfwSelectParser ParseSelect(const QString& sql) const = 0;

    // Texts in all languages. False after an error, which was shown; then nothing was written.
    virtual bool LangTextExists(int objectType, const QString& object) = 0;
    virtual bool LangTextExistsForLang(int objectType, const QString& object, int language) = 0;
    virtual bool SetLangText(int objectType, const QString& object, const TfwLangText& text) = 0;
    // Gives a new object a text in every active language: the given one, else the English or the first one.
    virtual bool GetLangTexts(int objectType, const QString& object, bool skipSessionLanguage, const std::vector<TfwLangText>& texts) = 0;
    virtual DataSet& GetLanguages() = 0; // the active ones: rows of _Language

    // Right objects, with a grant for the administrators' group. All or nothing.
    virtual bool AddRightObject(
        const QString& rightObject, const QString& parent, int objectType, const QString& object, bool readOnly = false) = 0;
    virtual bool DeleteRightObject(const QString& rightObject) = 0;
    virtual bool DeleteRightObjects(int objectType, const QString& object) = 0;

    virtual IfwDocNumReg& GetDocNumReg() = 0;

    // Stored connections
    virtual std::shared_ptr<IfwDSFactory> GetFactory(int driverKind = 2) = 0; // new, not connected
    virtual std::shared_ptr<IfwDSFactory> ConnectFactoryByID(const QString& connection) = 0; // throws Error
    // The connection text with login and password in it; empty when there is none.
    virtual QString GetFactoryByCode(const QString& code) = 0;
    virtual QString OpenConnectionByID(const QString& connection) = 0;
};

// What the program's start, its settings page and the designer tools use.
class IfwDBSys {
public:
    virtual ~IfwDBSys() = default;
    virtual void Connect(const QString& connectionText) = 0; // the default connection; also again after it was lost. Throws.
    virtual std::shared_ptr<IfwDSFactory> GetDefaultFactory() = 0;
    // The same on a connection of its own that only writes _AppSessions and waits for nobody.
    virtual std::shared_ptr<IfwDSFactory> CloneForSession() = 0;
    virtual void SetConfirmDelete(bool confirm) = 0;
    virtual void SetConfirmSave(bool confirm) = 0;
    virtual bool GetSQLTrace() const = 0; // screens save the statements that they run
    virtual void SetSQLTrace(bool trace) = 0;

    // Remove stored screens with all that hangs on them. False after an error, which was shown; then nothing is removed.
    virtual bool DeleteOrphanLangTexts() = 0;
    virtual bool DeleteObjectFilters(const QString& object) = 0;
    virtual bool DeleteForm(const QString& form) = 0;
    virtual bool DeleteFormParts(const QString& form) = 0;
    virtual bool DeleteFormView(const QString& formView) = 0; // all but its own row
    virtual bool DeleteDataSet(const QString& dataSet) = 0; // all but its own row
    virtual bool DeleteSortGroups(const QString& object) = 0;
};

// Of a table's rows that count for this installation: joined with _ObjectGroup as O.
constexpr char kCountedGroup[] = "(O.otgLevel>1 OR O.otgID=(SELECT TOP 1 sogID FROM _Organization))";

IfwDB& GetDB();
IfwDBSys& GetDBSys();

// Keeps one connection for each code of a stored connection; an empty code is the default one.
class TfwDSFactoryPool {
public:
    std::unique_ptr<IfwDEO> CreateDS(const QString& connectionCode); // without a text, read-only

private:
    std::vector<std::pair<QString, std::shared_ptr<IfwDSFactory>>> factories_;
};
