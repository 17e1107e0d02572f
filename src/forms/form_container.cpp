#include "forms/form_container.h"
#include "controls/control_data.h"
#include "core/app.h"
#include "shell/guard.h"

TfwFormContainer::TfwFormContainer(const ContainerInfo& info, TfwFormCreationInfo context)
    : context_(std::move(context))
    , info_(info)
    , instance_(SetInstanceName(*this, info.name, context_.NewWindow && GetApp().GetParam(0, 4).ToBool()))
{
    GetFormsSys().AddOpenForm(*this);
}

TfwFormContainer::~TfwFormContainer() = default;

bool TfwFormContainer::CreateContainer(const ContainerClass& create, const ContainerInfo& info, const TfwFormCreationInfo& context,
    const TfwParams& params, const std::vector<TfwParams>& paramSets)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    QPointer<TfwFormContainer> container;
    bool opened = false;
    Guarded([&] {
        container = create(info, context);
        container->params_.Assign(&params);
        opened = container->PrepareInnerForms(paramSets) && container->InitializeInnerForms(false);
        if (!opened) return;
        const WindowLock lock;
        container->ShowInWorkArea();
    });
    if (!opened) delete container;
    return opened;
}

QString TfwFormContainer::GetFormName() const { return info_.name; }

TfwAdvancedForm& TfwFormContainer::GetFrontForm()
{
    if (!activeForm_) return *this;
    TfwAdvancedForm& front = activeForm_->GetFrontForm();
    return front.Frame() ? front : *this;
}

void TfwFormContainer::SetActiveForm(TfwMDIForm* form) { activeForm_ = form; }

void TfwFormContainer::ActionNotify(const QString& name, const std::any& data)
{
    if (activeForm_) activeForm_->ActionNotify(name, data);
}

void TfwFormContainer::UpdateInnerToolbars()
{
    if (activeForm_) activeForm_->UpdateToolbar();
}

DataSet* TfwFormContainer::GetMasterDataSet() const { return masterDataSet_; }
void TfwFormContainer::SetMasterDataSet(DataSet* dataSet) { masterDataSet_ = dataSet; }

bool TfwFormContainer::CloseQuery()
{
    const std::vector<TfwMDIForm*> forms = DescendantsOf<TfwMDIForm>(*this);
    return std::all_of(forms.begin(), forms.end(), [](TfwMDIForm* form) { return form->CloseQuery(); });
}

void TfwFormContainer::DoClose()
{
    for (TfwMDIForm* form : DescendantsOf<TfwMDIForm>(*this)) form->close();
}
