// The SQL text of a data set and what is wrapped round it before it is sent.
#pragma once
#include "core/filter_item.h"
#include <set>

// How the data sets of a connection load their rows.
struct LoadProfile {
    int firstBlock; // rows read at first
    int growth; // how many times larger the next block is
    bool masterBySql; // details are chosen by the database, not among the loaded rows
    bool fastHint; // the first rows are wanted early
};
constexpr LoadProfile kForeignProfile{64, 2, false, false};
constexpr LoadProfile kOwnProfile{1024, 4, true, true};

// What the text asks of the data set that owns it.
class SqlTextHost {
public:
    virtual ~SqlTextHost() = default;
    virtual const IfwSQLFormatter& Formatter() const = 0;
    virtual QString FieldExpression(const QString& field) const = 0; // empty when none is set
    virtual bool IsTextField(const QString& field) = 0;
    virtual bool HasColumn(const QString& name) = 0; // of the query; true when nobody can tell
    virtual QString CollationWrap(bool suffix) const = 0;
    virtual void CloseForNewText() = 0;
};

constexpr int kNoRowLimit = -1;

// By what the rows of a query are ordered.
struct OrderByItem {
    QString column; // of the result; empty for an expression
    bool descending = false;
};

class TfwSQL final : public IfwSQL {
public:
    TfwSQL(SqlTextHost& host, const LoadProfile& profile)
        : host_(host)
        , profile_(profile)
    {
    }

    const QString& GetBaseSQL() const { return base_; }
    QString GetSQL() override;
    void SetSQL(const QString& sql) override;
    QString GetFilter() const override { return filter_; }
    void SetFilter(const QString& condition) override;
    QString GetCondition() const override { return condition_; }

    QString GetKeyField() const override { return keyField_; }
    void SetKeyField(const QString& name) override { keyField_ = name; }
    Variant GetKeepID() const override { return keepID_; }
    void SetKeepID(const Variant& key) override;
    bool GetNoKeepIDInOrder() const override { return noKeepIDInOrder_; }
    void KeepNewRow(const Variant& key) override { newRows_.insert(host_.Formatter().FormatVariant(key)); }
    void KeepChangedRow(const Variant& key)
    {
        if (!condition_.isEmpty() || !filterItems_.empty()) changedRows_.insert(host_.Formatter().FormatVariant(key));
    }
    void ForgetChangedRows() override { changedRows_.clear(); }
    bool IsKeptRow(const DataSet& record) const; // a new or a changed one
    const Variant& GetRecordKey() const { return recordKey_; }
    void SetRecordKey(const Variant& key) override { recordKey_ = key; }
    bool GetFieldsOnly() const override { return fieldsOnly_; }
    void SetFieldsOnly(bool fieldsOnly) override { fieldsOnly_ = fieldsOnly; }

    bool AddFilterItem(FilterKind kind, const Field& field, const QString& caption, const Variant& value) override;
    void DeleteFilterItem(int index) override;
    void ClearFilterItems() override;
    QStringList GetFilterItemTexts() const override;
    bool HasFilterItems() const override { return !filterItems_.empty(); }
    bool HasClientFilterItems() const override;
    const std::vector<TfwPopupFilterItem>& FilterItems() const { return filterItems_; }

    void ClearOrder() override;
    void AddOrderField(const QString& field, SortDirection direction) override;
    void Reset() override;

    // Macros of the text and of the filter. A null value is none.
    struct Macro {
        QString name;
        Variant value;
        bool ofFilter;
    };
    std::vector<Macro>& Macros() { return macros_; }
    const std::vector<Macro>& Macros() const { return macros_; }
    // With the values in it; a macro without one is asked of `resolver` and stays when nobody knows it.
    QString GetExpandedSQL(const std::function<bool(const QString& name, QString& value)>& resolver = {});

    // Rows of the present block; the query fetches one more.
    int RowLimit() const { return rowLimit_; }
    void SetRowLimit(int limit) { rowLimit_ = limit; }
    void GrowBlock(qint64 mostRows = INT_MAX) // at once
    {
        const qint64 limit = rowLimit_ + qMin(mostRows, qint64(rowLimit_) * (profile_.growth - 1));
        rowLimit_ = limit < INT_MAX ? int(limit) : kNoRowLimit;
    }
    int AskPoint() const { return askPoint_; }
    // The order of the rows that come in blocks: the key is its last item, so that each row has one place.
    std::vector<OrderByItem> GetOrder() const;
    QString ColumnName(const QString& column) const { return kOuterName + ('.' + host_.Formatter().QuoteName(column)); }
    // Until it is set back to an empty one, the text gives only the rows of this condition, at most `count` of them.
    void SetPart(const QString& condition, int count = kNoRowLimit)
    {
        part_ = condition;
        partRows_ = count;
    }
    // The rows that belong to the master's record; empty for all.
    const QString& MasterCondition() const { return masterCondition_; }
    void SetMasterCondition(const QString& condition) { masterCondition_ = condition; }

private:
    static constexpr QLatin1StringView kOuterName{"InterParse"}; // what stored queries call the text that is wrapped

    bool KeepsRow() const { return !keepID_.IsNull() && !keyField_.isEmpty(); }
    QString KeyName() const;
    bool HasKeyColumn(const TfwSelectParser& base) const;
    bool KnowsOrder(const TfwSelectParser& base) const;
    QString OrderList(const TfwSelectParser& base) const;
    bool IsWrapped(const TfwSelectParser& base) const;
    QString KeepLiteral() const;
    QString WithKeptRow(const QString& condition) const;
    QString WithKeptRows(const QString& condition) const;
    void ForgetKeptRows()
    {
        newRows_.clear();
        changedRows_.clear();
    }
    QString Condition(const QString& baseCondition) const;
    QString OrderClause(const TfwSelectParser& base) const;
    QString ColumnExpression(const QString& field) const;
    void RebuildCondition();
    void ReadFilterMacros();
    void ResetBlock();

    SqlTextHost& host_;
    const LoadProfile& profile_;
    QString base_, filter_, condition_, masterCondition_, part_, order_, keyField_;
    int partRows_ = kNoRowLimit;
    Variant keepID_, recordKey_;
    std::set<QString> newRows_, changedRows_; // their keys as they stand in the text
    bool fieldsOnly_ = false, noKeepIDInOrder_ = false, inBlocks_ = false, wrappedAlready_ = false;
    int rowLimit_ = kNoRowLimit;
    int askPoint_ = 0;
    std::vector<TfwPopupFilterItem> filterItems_;
    std::vector<Macro> macros_;
};
