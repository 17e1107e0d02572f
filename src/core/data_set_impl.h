// The one implementation of a data set over the database.
#pragma once
#include "core/factory.h"
#include "core/row_writer.h"
#include "data/data_source.h"
#include <QSet>
#include <map>

// Suspends the scroll events while it lives.
class ScrollGuard {
public:
    explicit ScrollGuard(IfwDEO& dataSet)
        : dataSet_(dataSet)
    {
        dataSet_.SuspendScroll(true);
    }
    void Resume()
    {
        if (!std::exchange(resumed_, true)) dataSet_.SuspendScroll(false);
    }
    ~ScrollGuard() noexcept(false)
    {
        if (std::uncaught_exceptions() == 0)
            Resume();
        else
            try { // an error is on its way already
                Resume();
            } catch (...) {
            }
    }

private:
    IfwDEO& dataSet_;
    bool resumed_ = false;
};

class TfwDS final : public IfwDEO, private SqlTextHost {
public:
    TfwDS(std::shared_ptr<TfwDSFactory> factory, bool editable, bool clientCursor);
    ~TfwDS() override;

    QString GetBaseSQL() const override { return sql_.GetBaseSQL(); }
    QString GetComposedSQL() override { return sql_.GetSQL(); }
    QString GetExpandedSQL() override;
    void SetSQL(const QString& sql) override { sql_.SetSQL(sql); }
    void ExecSQL() override;
    QString SplitStatements(const QString& text) override;
    TfwStatementList& GetStatements() override { return statements_; }

    void SetMacro(const QString& name, const QString& value) override;
    void SetMacros(const QString& nameValuePairs) override;
    QString GetMacro(const QString& name) const override;
    int GetMacroCount() const override { return int(sql_.Macros().size()); }
    QString GetMacroName(int index) const override { return sql_.Macros().at(index).name; }
    void CopyMacros(const IfwDS& source) override;
    void FillMacros(IfwParamProvider* source) override;
    void SetMaster(DataSet* master, const QString& detailFields, const QString& masterFields) override;

    void Reopen(bool keepPosition) override;
    bool ReopenChecked(bool keepPosition) override;
    void RefreshRecords() override;
    bool PostIfEditing() override;
    bool AppendRecord() override { return Active() && Append(); }
    bool InsertRecord() override { return Active() && Insert(); }
    bool DeleteRecord(bool ask, bool reopenOnError) override;
    DialogResult AskSave(bool withCancel) override;
    bool AskDelete(bool ask) override;
    bool AskCancel(bool ask) override;
    bool GetScalar(const QString& sql, Variant& value) override;
    void SetDataSetName(const QString& form, const QString& control) override;

    IfwSQL& GetSQLIntf() override { return sql_; }
    IfwDSFactory& GetFactory() const override { return *factory_; }
    QStringList GetTableKeys() const override { return columns_.empty() ? QStringList() : Writer().KeyFields(); }
    bool HasMoreRows() const override;
    void FetchMore(bool all) override;
    bool AskPointReached() const override;
    bool AllRowsLoaded() const override;
    bool IsLoadingMore() const override { return fetching_; }
    std::vector<Variant> ReadTotals(const QString& columns, const QString& condition) override;
    void SuspendScroll(bool suspend) override;
    bool GetScrollSuspended() const override { return scrollSuspended_ > 0; }
    bool GetPostingNew() const override { return postingNew_; }
    void InstallClientFilter() override;
    bool Locate(const QString& fields, const std::vector<Variant>& values, int options = 0) override;

protected:
    void LoadRows() override;
    void LoadFieldDefs() override;
    QString KeyFields() const override;
    void WriteInsert(Row& row) override;
    void WriteUpdate(const Row& old, Row& row) override;
    void WriteDelete(const Row& old) override;
    bool Atomically(const std::function<bool()>& steps) override;
    void DoMasterChange() override;
    bool DoBefore(Event event) override;
    bool AreDatesInOrder();
    void DoAfter(Event event) override;
    void DoNewRecord() override;
    void DoFieldChange(Field& field) override;
    void DoStateChange() override;
    void customEvent(QEvent* event) override;

private:
    RecordMark left_; // where it was when a macro's new value closed it: the same rows may come again
    const IfwSQLFormatter& Formatter() const override { return *factory_; }
    QString FieldExpression(const QString& field) const override { return FindFieldExpression(field); }
    bool IsTextField(const QString& field) override;
    bool HasColumn(const QString& name) override;
    QString CollationWrap(bool suffix) const override;
    void CloseForNewText() override;

    QString TextToSend();
    void RunStatements(const QString& forFields);
    std::vector<ResultColumn> Describe();
    const ResultColumn* FindColumn(const QString& name); // nullptr: none, or the query can't be read yet
    void TakeColumns(const std::vector<ResultColumn>& columns);
    bool ReadRecord(Row& row);
    std::vector<ResultColumn> ColumnsOfTables() const;
    RowWriter& Writer() const;
    QString MasterCondition() const;

    // Loading in blocks
    QString TextOfPart(const QString& condition, int rows);
    QString TextWithoutBlocks();
    void NoteFirstBlock(const ResultSet& rows);
    void NoteBlock(const ResultSet& rows);
    QString KeyOf(const Row& row) const { return row[size_t(keyColumn_)].ToText(); }
    QString RowsFromLast(std::vector<SqlParameter>& parameters);
    bool AppendRows(const QString& from, const std::vector<SqlParameter>& parameters);
    bool MayFind(const QString& fields, const std::vector<Variant>& values);

    std::shared_ptr<TfwDSFactory> factory_;
    const bool clientCursor_;
    TfwSQL sql_;
    TfwStatementList statements_;
    std::unique_ptr<DataSource> masterSource_;
    std::vector<ResultColumn> columns_;
    QString rowsText_; // of the query that gave them
    mutable std::unique_ptr<RowWriter> writer_; // for columns_, made when it is first needed
    bool moreRows_ = false; // than were loaded
    Row lastRow_; // of those that were loaded, as the query gave it
    int keyColumn_ = -1; // -1: the next rows can't be told from the last one
    QSet<QString> keys_; // of the loaded rows, while there are more
    QString loadedText_; // of the query; another one has other rows
    int scrollSuspended_ = 0;
    bool fetching_ = false, searching_ = false, fetchAllAtOpen_ = false;
    bool atomic_ = false, postingNew_ = false, scrolledMeanwhile_ = false, inScroll_ = false;
    bool wasEditing_ = false;
    bool leavingMaster_ = false;

    // Keys that others missed here
    void ReadMissed();
    QSet<std::pair<QString, QString>> missed_; // each is looked for once: deleted rows, and those that the user may not see, stay away
    std::map<QString, QStringList> newlyMissed_; // by key field, as the query names them
    std::map<const void*, std::function<void()>> askers_;
};
