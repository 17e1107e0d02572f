// "Přehled plateb pojistného zaměstnavatele": what each health insurer is told of a month, from building it to sending it.
#pragma once
#include "forms/edit_list.h"

class QAction;
class QLabel;
class TfwButton;

class TfrmZdrPojPPZ final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void DeleteRecord() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CheckBeforePost(DataSet& row) override;
    void ApplyRowRules() override;
    void AfterPostHook(DataSet&) override { TellOutdated(); }
    bool CanAdd() const override { return false; } // they are only built

private:
    void MakeBar();
    void RefreshFromMaster() override;
    void ChooseFirstPeriod();
    bool HasFocusedRow() const;
    void ReadAgain();
    void Build();
    void Correct();
    void Export();
    void TellOutdated();

    CustomEdit* cboObdobi_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr;
    QAction* correct_ = nullptr;
    QLabel* outdated_ = nullptr; // names those that are to be corrected
    int from_ = 0; // the first period shown
};
