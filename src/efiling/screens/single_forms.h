// "Podklady pro ePodaní": forms that the employer owes now and then. Nothing is stored, the user hands over the file himself.
#pragma once
#include "core/fw_data_set.h"
#include "efiling/documents/single_forms.h"
#include "forms/mdi_form.h"

class CustomEdit;

class TfrmCSSZDalsiXML final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmCSSZDalsiXML() override;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;

private:
    CustomEdit& Editor(const char* name) const;
    const SingleForm* Chosen() const; // nullptr: no kind yet
    void ChooseKind();
    void PickFormEmployees();
    void ChooseFile();
    void BuildFile();

    QStringList employments_;
    std::unique_ptr<TfwDataSet> periods_, codes_;
    DataSource srcPeriods_, srcCodes_;
    QWidget* pages_ = nullptr;
};

// What users pick employments from: number, name, centre, beginning and end. Empty: nothing was chosen.
struct PickedEmployments {
    QStringList keys, names;
};
PickedEmployments PickEmployments(const QString& condition, bool several);
