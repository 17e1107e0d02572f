// Forms that call others: to pick the value of a field there, or to show what belongs to the current record.
#pragma once
#include "core/ds.h"
#include "forms/forms.h"

// Prepares the parameters of the forms behind one name: of a single form, or of all in a container.
class IfwFormParamsHandler {
public:
    using Sets = std::vector<TfwParams>;
    virtual ~IfwFormParamsHandler() = default;
    virtual void SetFormValue(const QString& formName, const QString& name, const Variant& value) = 0;
    virtual void SetMasterValue(const QString& name, const Variant& value) = 0; // the form, or all masters of the container
    virtual void SetDetailValue(const QString& name, const Variant& value) = 0;
    virtual void SetLocateID(const Variant& value) = 0; // "LocateID", where nobody has set it
    virtual Sets GetParamSets() const = 0; // masters first
};

// A form that is about to be called from a field.
struct FormCall {
    QString formName; // as registered for the call: "Container.Form" or "Form"
    QString fieldNameEnd; // by which the field was recognised: "_kdoId"
    QString fieldName;
    QObject* control; // the editor or grid column; may be nullptr
    IfwFormParamsHandler& handler;
    TfwParams& params; // of the container, or those for everybody
    bool handled = false; // set it to ask nobody else
};

// Several forms could supply the value.
struct FormChoice {
    QObject* control;
    QString fieldName;
    QStringList formNames;
    int index = 0; // another one chooses; -1 calls none
    bool handled = false;
};

class IfwCallerForm {
public:
    virtual ~IfwCallerForm() = default;

    // The editor or grid column that waits for a value. While there is one the form can't be used.
    virtual QObject* GetLookupColumn() const = 0;
    virtual void SetLookupColumn(QObject* column) = 0;

    virtual void ChooseCalledForm(FormChoice&) { }
    virtual void MapLookupField(QObject* /*control*/, QString& /*keyField*/, QString& /*fieldName*/) { }
    virtual bool PrepareCalledForm(FormCall&) { return true; } // false calls nothing
    // Takes the value of `keyField`; `check`: only one that the editor's own list holds. False: refused, the user was told.
    virtual bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) = 0;

    virtual QString GetCallerCaption() const = 0;
    virtual void SetCalledForm(TfwAdvancedForm* form) = 0;
    virtual void ClearCalledForm(TfwAdvancedForm* form) = 0;
    virtual IfwAbstractData* GetAbstractData() = 0; // values of its current record; nullptr when it has none
};

// Gives an editor or a grid column a second button, which calls the form from which `fieldName` is chosen. Without such a form nothing
// changes.
void AddFormCall(IfwCallerForm& caller, QObject& control, const QString& fieldName);

// What a package knows about calls from its fields.
class IfwFormCallHandler {
public:
    virtual ~IfwFormCallHandler() = default;
    virtual bool PrepareCall(FormCall&) { return true; } // false calls nothing
    virtual void ChooseCall(FormChoice&) { }
};
