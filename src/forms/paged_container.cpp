#include "forms/paged_container.h"
#include "controls/look.h"
#include "shell/guard.h"
#include <QHBoxLayout>
#include <algorithm>

PageContainer::PageContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : TfwFormContainer(info, std::move(context))
    , pages_(new TfwPageControl(this))
{
    pages_->setObjectName("pgcForm");
    auto* const rows = new QVBoxLayout(this);
    rows->setContentsMargins(0, 0, 0, 0);
    rows->setSpacing(0);
    rows->addWidget(pages_, 1);
}

void PageContainer::AddPages()
{
    for (int i = 0; i < int(InnerForms().size()); ++i)
        if (CanShowInnerForm(*InnerForms()[size_t(i)])) AddSheet(*pages_, i);
}

void PageContainer::FollowPages()
{
    pages_->OnPageChanging = [this](TfwPageControl&, TfwTabSheet& next) {
        bool opened = false;
        Guarded([&] { opened = OpenPage(InnerFormOf(next)); });
        return opened;
    };
    pages_->OnChange = [this](TfwPageControl&) {
        PageShown();
        if (isVisible()) FocusForm(GetActiveForm());
    };
}

void PageContainer::Enter(TfwMDIForm* form)
{
    entered_ = form;
    SetActiveForm(form);
}

bool PageContainer::OpenPage(TfwIFInfo& next)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    TfwMDIForm* const left = entered_;
    SetActiveForm(left);
    if (left && !left->CheckPendingChanges(true)) return false;
    const bool existed = next.form;
    if ((!existed && !CreateInnerForm(next)) || !InitializeInnerForm(next, false)) return false; // its data were closed when it was left
    if (!existed && isVisible()) { // the first one is told when the window is shown
        next.form->DoBeforeShow();
        next.form->DoAfterShow();
    }
    if (left) left->FormClosing();
    Enter(next.form);
    return true;
}

bool PageContainer::RefreshShown()
{
    const CursorGuard cursor(CursorKind::Hourglass);
    return GetActiveForm()->CheckPendingChanges(true) && InitializeInnerForm(InnerFormOf(*pages_->GetActivePage()), true);
}

// Pages with tabs

TfrmPaginalContainer::TfrmPaginalContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : PageContainer(info, std::move(context))
{
}

bool TfrmPaginalContainer::PrepareInnerForms()
{
    pages_->SetTabWidth(int(Params().GetValue(QStringLiteral("_FixedTabWidth_")).ToInt()));
    AddPages();
    if (pages_->PageCount() == 0) {
        TellNoRight();
        return false;
    }
    TfwIFInfo* first = FirstToShow();
    if (!first || !first->host) first = &InnerFormOf(*pages_->GetPage(0));
    if (!CreateInnerForm(*first)) return false;
    pages_->setCurrentWidget(first->host);
    FollowPages();
    return true;
}

bool TfrmPaginalContainer::InitializeInnerForms(bool repeated)
{
    if (!repeated) {
        TfwIFInfo& first = InnerFormOf(*pages_->GetActivePage());
        if (!InitializeInnerForm(first, false)) return false;
        Enter(first.form);
        return true;
    }
    const TfwIFInfo* const wanted = FirstToShow();
    if (!wanted || !wanted->host || wanted->host == pages_->GetActivePage()) return RefreshShown();
    pages_->GoToPage(pages_->indexOf(wanted->host));
    return wanted->host == pages_->GetActivePage();
}

// A combo box

TfrmComboContainer::TfrmComboContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : PageContainer(info, std::move(context))
{
    auto* const top = new QWidget(this);
    top->setObjectName("pnlTop");
    forms_ = new TfwComboBox(top);
    forms_->setObjectName("edForms");
    constexpr int kComboWidth = 260;
    forms_->setFixedWidth(ForLetters(kComboWidth));
    TfwComboBoxProperties& list = forms_->GetProperties();
    list.DropDownListStyle = DropDownStyle::FixedList;
    list.ImmediatePost = true;
    list.ClearKey = 0;
    auto* const topRow = new QHBoxLayout(top);
    topRow->setContentsMargins(4, 3, 4, 3);
    topRow->addWidget(forms_);
    topRow->addStretch();
    static_cast<QVBoxLayout*>(layout())->insertWidget(0, top);
    auto* const placeholder = new TfwTabSheet;
    placeholder->setObjectName("tabDummy");
    placeholder->SetPageControl(pages_);
    pages_->SetHideTabs(true);
}

bool TfrmComboContainer::PrepareInnerForms()
{
    AddPages();
    std::vector<ComboItem> items;
    for (int page = 1; page < pages_->PageCount(); ++page) items.emplace_back(pages_->GetPage(page)->Caption(), pages_->GetPage(page)->Tag);
    forms_->GetProperties().Items = items;
    forms_->GetProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { Choose(); }); };
    FollowPages();
    return true;
}

bool TfrmComboContainer::InitializeInnerForms(bool)
{
    if (pages_->PageCount() == 1) return true; // it opens empty
    const TfwIFInfo* const wanted = FirstToShow();
    const int page = wanted && wanted->host ? pages_->indexOf(wanted->host) : std::max(1, pages_->currentIndex());
    if (page == pages_->currentIndex())
        RefreshShown();
    else
        pages_->GoToPage(page);
    return true;
}

void TfrmComboContainer::Choose()
{
    const int page = forms_->ItemIndex() + 1;
    if (page > 0) pages_->GoToPage(page);
    PageShown(); // when the present screen didn't let go
}

void TfrmComboContainer::PageShown() { forms_->SetItemIndex(pages_->currentIndex() - 1); }

void TfrmComboContainer::GoToOtherPart()
{
    if (forms_->isAncestorOf(focusWidget()) || forms_->hasFocus())
        FocusForm(GetActiveForm());
    else
        forms_->setFocus();
}
