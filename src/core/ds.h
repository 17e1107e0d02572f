// Data sets over the database: what they can do besides browsing and editing.
#pragma once
#include "core/observer.h"
#include "core/statement_list.h"
#include "core/tools.h"
#include "data/data_set.h"
#include <any>

class IfwDSFactory;
class IfwSQL;
class TfwDataSet;

// Comes from IfwDBBase::CreateDS. Its SQL text may hold macros: names between hash signs, replaced when it opens.
class IfwDS : public DataSet {
public:
    using DataSet::DataSet;

    virtual QString GetBaseSQL() const = 0; // as it was set
    virtual QString GetComposedSQL() = 0; // with filter, order and row limit
    virtual QString GetExpandedSQL() = 0; // the same with the macros' values: as it is sent
    virtual void SetSQL(const QString& sql) = 0; // closes; all macro values are forgotten
    virtual void ExecSQL() = 0; // runs the text as a statement without rows; throws

    // Statements that run before the query: what stands before /*END_STMT_LIST*/. Answers the query behind it.
    virtual QString SplitStatements(const QString& text) = 0;
    virtual TfwStatementList& GetStatements() = 0;

    // Macros are named without hash signs; an unknown name is passed over. Setting one closes the data set.
    virtual void SetMacro(const QString& name, const QString& value) = 0;
    virtual void SetMacros(const QString& nameValuePairs) = 0; // name=value;name=value
    virtual QString GetMacro(const QString& name) const = 0;
    virtual int GetMacroCount() const = 0;
    virtual QString GetMacroName(int index) const = 0;
    virtual void CopyMacros(const IfwDS& source) = 0;
    virtual void FillMacros(IfwParamProvider* source) = 0; // from the source, else from the tools object

    // Shows only the rows whose detail fields equal the master's; without a master the link ends. Names are joined by ";".
    virtual void SetMaster(DataSet* master, const QString& detailFields, const QString& masterFields) = 0;

    // Opens a closed data set; an open one is read again when the position is to be kept, else left as it is.
    virtual void Reopen(bool keepPosition) = 0;
    virtual bool ReopenChecked(bool keepPosition) = 0; // an error is shown and answered with false
    virtual void RefreshRecords() = 0; // the current record from the database, else all
    virtual bool PostIfEditing() = 0; // true when it posted
    virtual bool AppendRecord() = 0; // posts what was typed first; false when closed or refused
    virtual bool InsertRecord() = 0;
    virtual bool DeleteRecord(bool ask, bool reopenOnError) = 0; // an error is shown and answered with false
    virtual DialogResult AskSave(bool withCancel) = 0;
    virtual bool AskDelete(bool ask) = 0;
    virtual bool AskCancel(bool ask) = 0;

    virtual bool GetScalar(const QString& sql, Variant& value) = 0; // closes; an error is shown and answered with false
    virtual void SetDataSetName(const QString& form, const QString& control) = 0; // only when it has none

    QString Info;
};

struct TfwMandatoryValue {
    QString field;
    QString caption;
};

struct TfwDefValue {
    QString field;
    QString value; // or Date(), Now(), Year(), Copy()
};

struct TfwUserValid {
    QString component;
    QString condition;
    QString caption;
    std::any previous; // the validation that the editor had before
};

// What stands for a field in ORDER BY and in filters: an SQL expression or another field.
struct TfwFieldExpression {
    QString field;
    QString expression;
};

// The framework's side of a data set: loading in blocks, the rules that forms store, and hooks round the data set's own events.
class IfwDEO : public IfwDS {
public:
    using IfwDS::IfwDS;

    virtual IfwSQL& GetSQLIntf() = 0;
    virtual IfwDSFactory& GetFactory() const = 0;
    virtual QStringList GetTableKeys() const = 0; // fields that are keys of the tables that an open one writes to, joined ones too

    // A text with /*INCLOAD*/ is loaded in blocks, ordered by its key last (IfwSQL::SetKeyField): so the next rows are found without the
    // ones before.
    virtual bool HasMoreRows() const = 0; // there are others behind the current record, the last one loaded
    virtual void FetchMore(bool all) = 0; // stays on the record; a closed data set notes `all` for its next opening
    virtual bool AskPointReached() const = 0; // so many rows are loaded that a search in vain should ask before it reads on
    // COUNT(*), SUM([x]), worked out by the database over all rows, loaded or not, or those of a condition. Throws.
    virtual std::vector<Variant> ReadTotals(const QString& columns, const QString& condition = {}) = 0;

    // Nested. While suspended nobody hears of another record; at the end everybody hears once.
    virtual void SuspendScroll(bool suspend) = 0;
    virtual bool GetScrollSuspended() const = 0;
    virtual bool GetPostingNew() const = 0; // the record being posted or cancelled is a new one
    virtual void InstallClientFilter() = 0; // the filter items that are tested on loaded rows, or none

    bool IsMarkedField(const QString& name) const; // is mandatory
    QString GetDefaultValue(const QString& name) const;
    QString FindFieldExpression(const QString& name) const; // empty when there is none

    std::vector<TfwMandatoryValue> MandatoryFields;
    std::vector<TfwDefValue> DefaultValues;
    std::vector<TfwUserValid> ValidationRules;
    std::vector<TfwFieldExpression> FieldExpressions;
    QString MassUpdateFields; // ",#field#" for each
    QString RecordType;
    QString Tag;
    IfwParamProvider* MacroResolver = nullptr; // asked first for macros that have no value
    TfwDataSet* OwnerDataSet = nullptr;

    // First runs before the data set's own event of that name, Last after it. Before-hooks answer false to refuse.
    Before BeforeOpenFirst, BeforeOpenLast, BeforeInsertFirst, BeforeInsertLast, BeforePostFirst, BeforePostLast, BeforeDeleteFirst,
        BeforeDeleteLast, BeforeCloseFirst, BeforeCloseLast;
    After AfterOpenFirst, AfterOpenLast, AfterInsertFirst, AfterInsertLast, AfterPostFirst, AfterPostLast, AfterDeleteFirst,
        AfterDeleteLast, AfterCloseFirst, AfterCloseLast, AfterCancelFirst, AfterCancelLast, AfterScrollFirst, AfterScrollLast;
    std::function<QString()> WhyKept; // why the current record can't be deleted: told in place of the question
    Before AskBeforePost; // the place for questions: what comes later runs in the post's transaction
    // What a before-hook has to tell when it refuses a post or a delete: shown as a warning once the transaction is over.
    QString Refusal;
    QString Notice; // told once the row is written: what was put right in it
    std::function<void(bool done)> AfterTransaction; // of a post or a delete; not done: it was rolled back
    After NewRecordFirst; // fills a new record; does not count as a change
    After OnActivate; // a closed data set is about to open, its SQL is not composed yet
    After OnEditStateChange; // began or ended editing
    std::function<void(Field&)> OnFieldChange;
};

enum class FilterKind { Equal, NotEqual, MatchLoaded, Match, NotMatchLoaded, NotMatch };

enum class SortDirection { None, Ascending, Descending };

// The SQL text of a data set and what is put round it: conditions, an order, a key. Changes count at the next opening.
class IfwSQL {
public:
    virtual ~IfwSQL() = default;

    virtual QString GetSQL() = 0; // composed, macros not replaced
    virtual void SetSQL(const QString& sql) = 0;
    virtual QString GetFilter() const = 0;
    virtual void SetFilter(const QString& condition) = 0; // may hold macros
    virtual QString GetCondition() const = 0; // the filter and the filter items

    virtual QString GetKeyField() const = 0;
    virtual void SetKeyField(const QString& name) = 0;
    virtual Variant GetKeepID() const = 0;
    virtual void SetKeepID(const Variant& key) = 0; // this row passes every filter and comes first; null: none
    virtual bool GetNoKeepIDInOrder() const = 0;
    virtual void KeepNewRow(const Variant& key) = 0; // it passes the filters until others are set
    virtual void ForgetChangedRows() = 0; // they pass them, too, until somebody wants to read the list anew
    virtual void SetRecordKey(const Variant& key) = 0; // only this row; null: all
    virtual bool GetFieldsOnly() const = 0;
    virtual void SetFieldsOnly(bool fieldsOnly) = 0; // no rows, just the fields

    // Conditions on columns. Adding one may be refused: the user was told why.
    virtual bool AddFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& value = {}) = 0;
    virtual void DeleteFilterItem(int index) = 0;
    virtual void ClearFilterItems() = 0;
    virtual QStringList GetFilterItemTexts() const = 0;
    virtual bool HasFilterItems() const = 0;
    virtual bool HasClientFilterItems() const = 0; // such as are tested on loaded rows

    virtual void ClearOrder() = 0;
    virtual void AddOrderField(const QString& field, SortDirection direction) = 0;
    virtual void Reset() = 0; // key, filter with the stored one's name, filter items and order

    QString FilterID; // the stored filter that made the condition; for callers, not used here
};

// The database side of a data set. nullptr when it has none and `silent` is set; otherwise that throws Error.
IfwDS* GetDSIntf(DataSet* dataSet, bool silent = false);
IfwDEO* GetDEOIntf(DataSet* dataSet, bool silent = false);
bool IsDataSetFiltered(DataSet& dataSet); // the user sees only some of its rows

// A current record among others: of a data set, a screen or a viewer's level.
class IfwAbstractData {
public:
    virtual ~IfwAbstractData() = default;
    virtual bool IsDataEmpty() const = 0;
    virtual int GetRecordCount() const = 0; // of those loaded
    virtual bool FieldExists(const QString& name) const = 0;
    virtual Variant GetFieldValue(const QString& name) const = 0;
    virtual bool LocateField(const QString& name, const Variant& value) = 0;
    virtual IfwDEO* GetDataEngine() const = 0; // nullptr when the records are kept in memory
};

class TfwDSAbstractData : public IfwAbstractData {
public:
    explicit TfwDSAbstractData(DataSet& dataSet)
        : dataSet_(&dataSet)
    {
    }
    bool IsDataEmpty() const override;
    int GetRecordCount() const override { return dataSet_ ? dataSet_->RecordCount() : 0; }
    bool FieldExists(const QString& name) const override { return dataSet_ && dataSet_->FindField(name); }
    Variant GetFieldValue(const QString& name) const override; // throws Error when there is no such field
    bool LocateField(const QString& name, const Variant& value) override { return dataSet_ && dataSet_->Locate(name, {value}); }
    IfwDEO* GetDataEngine() const override { return GetDEOIntf(dataSet_, true); }

private:
    QPointer<DataSet> dataSet_;
};
