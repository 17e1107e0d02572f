// Months from which the averages for sickness benefits are computed. Those that weren't calculated here are entered by hand.
#pragma once
#include "forms/edit_list.h"

class TfrmPracPomerPodklPV final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool CheckPendingChanges(bool) override { return PostPending(); } // without a question

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& base) override { base.SetValue("vkp_kdaId", MasterValue("kdaId")); }
    bool CheckBeforePost(DataSet& base) override;
};
