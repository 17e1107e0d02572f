// "Organizace": the employer's own data. The lists that belong to it stand below, in organisation_lists.h.
#pragma once
#include "forms/record_form.h"

// Its record on pages. Another employer's data may be shown centrally: by the names of the whole enterprise, without its offices.
class TfrmOrganizPages final : public TfwRecordForm {
public:
    TfrmOrganizPages(TfwMDIForm& host, bool isCentral);
    bool SkipsFormMetadata() const override { return true; } // the host has it
    bool PrepareCalledForm(FormCall& call) override;
    IfwDEO& Record() const { return Data(); }
    bool IsCalling() const { return isCalling_; } // another form is being opened from a field

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    DataSource* FindSource(const QString& name) override;

private:
    Node LookupOf(const char* name, const char* caption, const QString& condition = {});
    Node MainPage();
    Node OfficesPage();
    Node SurveysPage();
    const bool isCentral_;
    bool isCalling_ = false;
};

class TfrmOrganizBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActiveChanged(bool active) override;
    void UpdateActionStates() override;
    void NewRecord() override { } // there is one employer
    void DeleteRecord() override { }
    QWidget& FocusPanel() override { return pages_->FocusPanel(); }

protected:
    virtual bool IsCentral() const { return false; }

private:
    TfrmOrganizPages* pages_ = nullptr;
};

class TfrmOrganiz final : public TfrmOrganizBase {
    using TfrmOrganizBase::TfrmOrganizBase;
};
