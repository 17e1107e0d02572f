// The window in which SQL commands are written and tried, and shared ones named, copied and deleted.
#pragma once
#include "core/fw_data_set.h"
#include "data/data_source.h"
#include "forms/modal_form.h"
#include "forms/query_def.h"

class CustomEdit;
class SqlTextEdit;
class TfwButton;
class TfwGrid;
class TfwPageControl;
class TfwTabSheet;

class TfrmQueryDefinition : public TfwModalForm {
public:
    TfrmQueryDefinition(TfwQueryDefHelper& helper, unsigned flags); // QueryDefFlag
    ~TfrmQueryDefinition() override;
    void reject() override; // asks about unsaved changes

private:
    bool Has(QueryDefFlag flag) const { return flags_ & flag; }
    void BuildEditors(class QVBoxLayout& rows);
    void BuildPages();
    void BuildButtons(class QBoxLayout& row);
    CustomEdit* Editor(const char* column) const; // nullptr: not shown
    void Show(const TfwSqlCommand& command);
    TfwSqlCommand Entered() const;
    bool Changed() const { return !Has(qdReadOnly) && !(Entered() == shown_); }
    bool HasAll(); // what must be filled in; tells what is missing
    bool GivesKey(); // the query, as one of its columns; tells when it doesn't
    bool SettleChanges(); // before another shared command comes; false: the user stays
    void Save();
    void ClearCommand();

    // Shared commands
    QString Chosen() const;
    void LoadCommands(const Variant& chosen);
    void ReloadCommands(); // what was entered is still to be saved
    void CommandChosen();
    void ShowChosen();
    void CreateCommand();
    void RenameCommand();
    void CopyCommand();
    void DeleteCommand();

    // Trying it
    std::unique_ptr<IfwDEO> MakeQuery(bool here);
    bool Run();
    void CopyFilled();

    TfwQueryDefHelper& helper_;
    const unsigned flags_;
    TfwSqlCommand shown_; // as it was stored
    QString chosen_;
    MemTable commands_;
    std::unique_ptr<TfwDataSet> connections_;
    DataSource commandSource_, connectionSource_, resultSource_;
    QWidget* fields_ = nullptr;
    SqlTextEdit* text_ = nullptr;
    TfwPageControl* pages_ = nullptr;
    TfwGrid* result_ = nullptr;
    TfwButton *rename_ = nullptr, *copy_ = nullptr, *delete_ = nullptr;
    std::shared_ptr<IfwDSFactory> outside_; // the connection last used
    QString outsideID_;
    std::unique_ptr<IfwDEO> rows_;
    bool choosing_ = false;
};
