// Untaxed benefits by month. Whose rows are shown, and what else of them, each list says.
#pragma once
#include "forms/edit_list.h"

class TfrmContainerBenefityBase : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

protected:
    Setup GetSetup() const override;
    void MakeLists() override;
    bool CheckBeforePost(DataSet& benefit) override;
};

class TfrmOsobaBenefity final : public TfrmContainerBenefityBase {
public:
    using TfrmContainerBenefityBase::TfrmContainerBenefityBase;

protected:
    QString GetSQL() const override;
    void InitNewRow(DataSet& benefit) override;
};
