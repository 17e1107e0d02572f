/*
 * Common part of the panels that edit one record within a host screen. Calls of other forms are
 * passed on to the host, while the layout and the default values are kept under the panel's own
 * name. InitEditForm has to run before any layout method, because it creates the storage they use.
 */
#include "forms/edit_form.h"
#include "controls/control_data.h"
#include "controls/lookup_edit.h"
#include "forms/form_container.h"
#include "forms/form_storage.h"
#include "shell/main_form.h"
#include <QRegularExpression>

TfwEditForm::TfwEditForm(TfwMDIForm& host)
    : QWidget(&host.Client())
    , host_(host)
{
}

TfwEditForm::~TfwEditForm() = default;

QString TfwEditForm::GetFormName() const
{
    static const QRegularExpression number(QStringLiteral("_\\d+$")); // of a second window
    // "frmItem_2" gives "frmItem", so a second window shares the metadata and layout of the first.
    return objectName().remove(number);
}

bool TfwEditForm::InitEditForm()
{
    storage_ = std::make_unique<TfwFormStorage>(GetFormName());
    defValues_.SetForm(GetFormName());
    for (CustomEdit* edit : DescendantsOf<CustomEdit>(*this)) { // what a lookup's list doesn't offer is made in another form
        const EditProperties& settings = edit->ActiveProperties();
        // Only bound lookups without a button handler of their own get the call, so a handler set
        // earlier is kept.
        if (edit->Binding() && dynamic_cast<const LookupProperties*>(&settings) && !settings.OnButtonClick)
            AddFormCall(*this, *edit, edit->Binding()->FieldName());
    }
    return SkipsFormMetadata() || GetForms()->LocalizeForm(*this, GetFormName());
}

bool TfwEditForm::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    // The destructor ends the editing state even if the host throws. The column is held by a
    // guarded pointer, as it may be destroyed while the value is accepted.
    struct Editing {
        TfwEditForm& form;
        QPointer<QObject> column;
        ~Editing() { form.LookupEditing(column, false); }
    } editing{*this, GetLookupColumn()};
    LookupEditing(editing.column, true);
    return host_.AcceptLookupValue(data, keyField, check);
}

void TfwEditForm::NotifyEditStateChanged()
{
    if (GetMainFormIntf()) GetMainFormIntf()->ActionsSys().UpdateMainActions();
    TfwFormContainer* const container = host_.Container();
    // Only the master's state matters to the container; detail screens change theirs without a
    // notice.
    if (container && container->IsMasterForm(host_)) container->ActionNotify(QStringLiteral("can_EditStateChanged"), {});
}

// One stored layout

void TfwEditForm::SaveLayout()
{
    const QString key = GetForms()->GetFormID(GetFormName());
    // The layout is stored under the form's ID, so an unregistered form can't have one. Saving
    // says so; loading and deleting do nothing.
    if (key.isEmpty())
        FwMessageDlg(QStringLiteral("Aktuální formulář nemá záznam v databázi. Nastavení nelze uložit."), DialogType::Warning);
    else
        storage_->SaveStore(key, 0, {});
}

void TfwEditForm::LoadStoredLayout()
{
    if (const QString key = GetForms()->GetFormID(GetFormName()); !key.isEmpty()) storage_->LoadStore(key, 0, {});
}

void TfwEditForm::DeleteLayout()
{
    if (const QString key = GetForms()->GetFormID(GetFormName()); !key.isEmpty()) storage_->ResetStore(key, 0, {});
}

void TfwEditForm::SaveLayoutTo() { storage_->SaveToFile(); }
void TfwEditForm::LoadLayout() { storage_->LoadFromFile(); }
