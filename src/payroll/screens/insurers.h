// The code list of health insurers.
#pragma once
#include "forms/record_form.h"

class TfrmZdravPojEdit : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    QString GetRecordCaption() const override { return GetFieldValue("subNazev").ToText(); }
    bool PrepareDelete(const TfwParams& params) override; // refuses those that somebody has

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
};
