// Earlier benefits of an employment that count into its support period: those that weren't calculated here are entered by hand.
#pragma once
#include "forms/edit_list.h"

class TfrmPracPomerPodklPD final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& benefit) override;
    bool CanAdd() const override;
    bool CheckBeforePost(DataSet& benefit) override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
};
