// "Výpočet podílů": a sum shared out among the employees, and the shares handed over to the month's inputs.
#pragma once
#include "forms/edit_list.h"
#include "payroll/registers/profit_shares.h"

class TfrmPodily final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void UpdateActionStates() override;
    void RefreshForm() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override { } // nothing in it depends on others
    bool CanAdd() const override { return false; }
    int GetOwnerKind() const override; // whether there are advances, and what the bases are
    void FitColumns(int) override;

private:
    QWidget* BuildParameters();
    Node Period(const char* name, const char* caption);
    Node StepButton(const char* name, const char* caption, void (TfrmPodily::*step)());
    CustomEdit& Editor(const char* name) const;
    int Chosen(const char* name) const { return int(Editor(name).EditValue().ToInt()); }
    void FollowLastPeriod();
    void FollowAdvances();

    void ShowDistribution(); // as it stands in the database now
    void Change(const std::function<void()>& work);
    ShareRange ReadRange() const;

    void ChooseCodes();
    void Build();
    void Compute();
    void Transfer();
    void Cancel();

    Distribution shown_;
};
