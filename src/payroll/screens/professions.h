// "Sazebník profesí": how a profession is paid, its rates and surcharges, and for some ways of paying a scale of bonuses.
#pragma once
#include "forms/edit_list.h"

class TfrmProfese final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    ~TfrmProfese() override;
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void RefreshFromMaster() override;
    void ApplyCalledFormState() override;
    void UpdateActionStates() override;
    void SaveRecord() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    std::vector<Node> MakeRecordPage() override;
    FieldUse UseOf(const QString& field, int record) const override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& profession) override;
    void RowSaved() override;
    void ApplyRowRules() override;
    QString WhyKept() const override;

private:
    void MakeScale();
    int MethodOf(int record) const; // cisNumKod; -1: none
    bool IsInScale() const; // it has the focus

    std::unique_ptr<TfwDataSet> scale_;
    DataSource srcScale_;
    QPointer<TfwGrid> grdScale_;
    IfwToolBar* scaleBar_ = nullptr;
};
