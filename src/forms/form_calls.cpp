// Forms called from a field, to pick its value there.
#include "controls/control_data.h"
#include "controls/lookup_edit.h"
#include "forms/forms_impl.h"
#include "forms/mdi_form.h"
#include <QGuiApplication>

namespace {

// Gathers the parameters for forms about to be opened, one set per form, with masters apart from
// details. Whoever prepares the call fills it by form name or by role, and GetParamSets hands the
// sets over for opening.
class FormParamsHandler final : public IfwFormParamsHandler {
public:
    FormParamsHandler(const QString& container, const QString& form)
    {
        // A known container wins, and the form argument is then not looked at. A single form
        // counts as a master, so that SetMasterValue and SetLocateID reach it too; one that isn't
        // registered or can't be opened gets no set.
        if (const ContainerInfo* info = GetFormsSys().FindContainer(container)) {
            for (const InnerFormInfo& inner : info->forms) Add(inner.isMaster ? masters_ : details_, inner.formName);
        } else if (const IfwFormRegInfo& info = GetFormsSys().GetFormRegInfo(form); info.GetKind() != FormKind::None && info.IsAvailable())
            Add(masters_, info.GetFormName());
    }
    void SetFormValue(const QString& formName, const QString& name, const Variant& value) override
    {
        // The same form may stand in several sets, and each of them takes the value. A name that
        // matches none is passed over silently.
        for (Sets* sets : {&masters_, &details_})
            for (TfwParams& params : *sets)
                if (params.Text.compare(formName, Qt::CaseInsensitive) == 0) params.SetValue(name, value);
    }
    void SetMasterValue(const QString& name, const Variant& value) override { SetAll(masters_, name, value); }
    void SetDetailValue(const QString& name, const Variant& value) override { SetAll(details_, name, value); }
    void SetLocateID(const Variant& value) override
    {
        // A LocateID that was set before stays: CallForm offers the field's present value only
        // after PrepareCall has let others choose theirs.
        for (TfwParams& params : masters_)
            if (params.GetValue(QStringLiteral("LocateID")).IsNull()) params.SetValue(QStringLiteral("LocateID"), value);
    }
    Sets GetParamSets() const override
    {
        // Masters go first: CallForm gives a form that opens alone just the front set.
        Sets all = masters_;
        all.insert(all.end(), details_.begin(), details_.end());
        return all;
    }

private:
    static void Add(Sets& sets, const QString& formName)
    {
        sets.emplace_back();
        sets.back().Text = formName;
    }
    static void SetAll(Sets& sets, const QString& name, const Variant& value)
    {
        for (TfwParams& params : sets) params.SetValue(name, value);
    }
    Sets masters_, details_;
};

}

std::unique_ptr<IfwFormParamsHandler> TfwFormsImpl::CreateParamsHandler(const QString& formName)
{
    QString container, form;
    if (!SplitContainerName(formName, container, form)) container = form = QString();
    return std::make_unique<FormParamsHandler>(container, form);
}

std::vector<const TfwFormToCallItem*> TfwFormsImpl::CallsFor(const QString& fieldName)
{
    // The pointers lead into the catalog's own list and hold until that is loaded again. The items
    // collected here always have endings of one length, so the first one tells the length to beat.
    std::vector<const TfwFormToCallItem*> calls;
    for (const TfwFormToCallItem& item : catalog_.CallItems()) {
        if (item.fieldNameEnd.isEmpty() || !fieldName.endsWith(item.fieldNameEnd, Qt::CaseInsensitive)) continue;
        // A form that can't be opened is dropped before the lengths are compared, else its longer
        // ending would push out a shorter one that works. Where a whole container is named, there
        // is no form to check.
        const TfwFormRegInfo* const form = item.form.isEmpty() ? nullptr : &catalog_.Find(item.form);
        if (form && (form->kind == FormKind::None || !form->IsAvailable())) continue;
        const qsizetype longest = calls.empty() ? 0 : calls.front()->fieldNameEnd.size();
        if (item.fieldNameEnd.size() > longest) calls.clear(); // "Pracoviste_adrId" says more than "_adrId"
        if (item.fieldNameEnd.size() >= longest) calls.push_back(&item);
    }
    return calls;
}

namespace {

struct SuppliedField {
    QString name;
    QString keyField; // of the called form, whose value it takes
};

// A lookup field only shows a text: what is supplied is the key behind it.
SuppliedField SuppliedFieldOf(QObject* control)
{
    if (const Field* const field = GetControlField(control); field && field->Kind() == FieldKind::Lookup)
        return {field->KeyFields, field->LookupKeyFields};
    const QString name = GetControlFieldName(control);
    // An editor with a lookup list of its own says which key of the called form it needs;
    // otherwise the field of the same name is taken.
    const auto* const lookup = dynamic_cast<LookupProperties*>(GetControlProperties(control));
    return {name, lookup && !lookup->KeyFieldNames().isEmpty() ? lookup->KeyFieldNames() : name};
}

}

void AddFormCall(IfwCallerForm& caller, QObject& control, const QString& fieldName)
{
    if (!GetForms()->HasFormCallForField(fieldName)) return;
    auto* const column = dynamic_cast<TfwGridColumn*>(&control);
    if (column) column->SetPropertiesClass(column->GetProperties().ClassName()); // of its own: others share the usual ones
    // The cast to a reference throws std::bad_cast for a control that is neither a grid column nor
    // a CustomEdit.
    EditProperties& settings = column ? column->GetProperties() : dynamic_cast<CustomEdit&>(control).OwnProperties();
    settings.Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
    // The handler keeps a reference to the caller, which must therefore outlive the control.
    // CallFormFromControl takes the true back where the column or editor can't be changed.
    settings.OnButtonClick = [&caller](CustomEdit& edit, int) { GetForms()->CallFormFromControl(caller, &edit, true); };
}

bool TfwFormsImpl::HasFormCallForControl(QObject* control)
{
    const QString field = SuppliedFieldOf(control).name;
    return !field.isEmpty() && HasFormCallForField(field);
}

void TfwFormsImpl::CallFormFromControl(IfwCallerForm& caller, QObject* control, bool editable)
{
    if (TfwGridColumn* const column = GetControlColumn(control)) { // the editor in its cell won't be there when the value comes
        control = column;
        editable = editable && column->CanEdit();
    } else if (const auto* edit = dynamic_cast<CustomEdit*>(control))
        editable = editable && edit->CanModify();
    SuppliedField supplied = SuppliedFieldOf(control);
    caller.MapLookupField(control, supplied.keyField, supplied.name);
    if (!supplied.keyField.isEmpty() && !supplied.name.isEmpty()) CallForm(caller, control, editable, supplied.keyField, supplied.name);
}

// Which of the calls is meant; -1: none.
int TfwFormsImpl::ChooseCall(
    IfwCallerForm& caller, QObject* control, const QString& fieldName, const std::vector<const TfwFormToCallItem*>& calls)
{
    if (calls.empty()) return -1;
    FormChoice choice{control, fieldName, {}};
    for (const TfwFormToCallItem* call : calls) choice.formNames.append(call->formName);
    // The caller is asked first, then the handlers in turn until the choice is marked as handled.
    // An index past the list counts as no choice, as does a negative one.
    caller.ChooseCalledForm(choice);
    for (size_t i = 0; i < callHandlers_.size() && !choice.handled; ++i) callHandlers_[i]->ChooseCall(choice);
    return choice.index < int(calls.size()) ? choice.index : -1;
}

bool TfwFormsImpl::PrepareCall(IfwCallerForm& caller, FormCall& call)
{
    if (!caller.PrepareCalledForm(call)) return false;
    // Marking the call as handled only ends the asking, while false from anybody cancels the call.
    for (size_t i = 0; i < callHandlers_.size() && !call.handled; ++i)
        if (!callHandlers_[i]->PrepareCall(call)) return false;
    return true;
}

void TfwFormsImpl::CallForm(IfwCallerForm& caller, QObject* control, bool editable, const QString& keyFieldName, const QString& fieldName)
{
    const std::vector<const TfwFormToCallItem*> calls = CallsFor(fieldName);
    const int chosen = ChooseCall(caller, control, fieldName, calls);
    if (chosen < 0) return;
    const TfwFormToCallItem& item = *calls[size_t(chosen)];

    TfwParams params;
    const std::unique_ptr<IfwFormParamsHandler> handler = CreateParamsHandler(item.formName);
    FormCall call{item.formName, item.fieldNameEnd, fieldName, control, *handler, params};
    if (!PrepareCall(caller, call)) return;
    if (const Field* field = GetControlField(control)) {
        const bool isLookup = field->Kind() == FieldKind::Lookup; // it shows a text: the list stands on the key behind it
        handler->SetLocateID(isLookup ? field->GetDataSet().Value(field->KeyFields) : field->Value());
        if (!field->ReadOnly && QGuiApplication::keyboardModifiers() & Qt::ShiftModifier)
            handler->SetMasterValue(QStringLiteral("_ShiftKeyPressed_"), true);
    }
    // A stored name such as "K.F" opens container K, and this value makes it begin with its form
    // F.
    if (!item.form.isEmpty()) params.SetValue(QStringLiteral("cp_ActiveInnerForm"), item.form);

    // A new record into which nobody has typed anything is dropped as soon as its list loses the focus: this one is still to get its value.
    DataSet* const record = editable ? GetControlDataSet(control) : nullptr;
    const bool isUntouched = record && record->IsUntouched();
    if (isUntouched) record->SetModified();
    // Puts the mark back on every way out, also when opening throws. A record that was already
    // changed is left alone.
    const auto asBefore = qScopeGuard([&] {
        if (isUntouched) record->SetUntouched();
    });

    // The sets are returned by value, so everything meant for the handler must be in it by now.
    const std::vector<TfwParams> sets = handler->GetParamSets();
    QObject* const callerObject = editable ? dynamic_cast<QObject*>(&caller) : nullptr;
    bool opened;
    {
        // The block ends the context as soon as the form is open, so that it doesn't cover what
        // runs afterwards.
        const CreationContext context({.CallingForField = true, .CallerFieldName = keyFieldName, .Caller = callerObject});
        opened = item.container.isEmpty() ? OpenForm(item.form, sets.empty() ? params : sets.front())
                                          : OpenContainer(item.container, {}, params, sets);
    }
    // Noted only after a successful opening: a container that fails to open has already called
    // SetLookupColumn(nullptr) from its DoClose.
    if (opened && editable) caller.SetLookupColumn(control);
}
