// "Číselné řady": the registers that number the records of a table, and below the series of the current one.
#pragma once
#include "admin/admin_lists.h"
#include "forms/mdi_form.h"
#include "forms/stored_list.h"

class TfrmNumReg final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmNumReg() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void EditLangText() override;
    void TranslatePanel() override;

private:
    struct List {
        std::unique_ptr<TfwDataSet> data;
        DataSource source;
        TfwGrid* grid = nullptr;
        IfwToolBar* toolbar = nullptr;
        IfwDEO& Rows() const { return data->GetDataSet(); }
        TfwGridView& View() const { return *grid->ActiveView(); }
    };
    void MakeList(List& list, const char* name, const QString& sql, const char* table, const QString& prefix, int objectType);
    void MakeRegisters();
    void MakeSeries();
    void LayOut();
    void FollowRegister(); // what the current one offers, and what its series are asked for
    void ChooseCommand();
    bool InSeries() const { return &ActiveToolBar() == series_.toolbar; }

    List registers_, series_;
    std::unique_ptr<TfwDataSet> tables_, commands_; // to choose from
    DataSource srcTables_, srcCommands_;
    StoredList decidingValues_;
};
