// Several screens of which one is seen at a time: on pages with tabs, or chosen in a combo box.
#pragma once
#include "controls/combo_edit.h"
#include "forms/form_container.h"

// A screen is made when its page is first shown.
class PageContainer : public TfwFormContainer {
protected:
    PageContainer(const ContainerInfo& info, TfwFormCreationInfo context);
    void AddPages(); // of all that the user may see
    void FollowPages(); // from now on a page opens its screen, once the present one lets go
    bool RefreshShown();
    virtual void PageShown() { }
    void Enter(TfwMDIForm* form);

    TfwPageControl* pages_;

private:
    bool OpenPage(TfwIFInfo& next);
    TfwMDIForm* entered_ = nullptr; // the focus may be in the next one before that has opened
};

class TfrmPaginalContainer final : public PageContainer {
public:
    TfrmPaginalContainer(const ContainerInfo& info, TfwFormCreationInfo context);

protected:
    bool PrepareInnerForms() override;
    bool InitializeInnerForms(bool repeated) override;
};

class TfrmComboContainer final : public PageContainer {
public:
    TfrmComboContainer(const ContainerInfo& info, TfwFormCreationInfo context);

protected:
    bool PrepareInnerForms() override;
    bool InitializeInnerForms(bool repeated) override;
    void PageShown() override;
    void GoToOtherPart() override;

private:
    void Choose();
    TfwComboBox* forms_; // its items are the pages behind the first, which is empty
};
