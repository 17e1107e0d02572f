// The panel on which a viewer or another screen edits one record.
#pragma once
#include "controls/page_control.h" // FocusFirstEditor
#include "forms/default_values.h"
#include "forms/mdi_form.h"

// What the list has to do after a save.
struct TfwSaveInfo {
    bool reload = false; // all of it: the key changed, or other rows did
    bool expand = false; // in a tree: the record has got children
};

class TfwEditForm : public QWidget, public IfwCallerForm {
public:
    explicit TfwEditForm(TfwMDIForm& host);
    ~TfwEditForm() override;
    TfwMDIForm& Host() const { return host_; }
    QString GetFormName() const;

    // What every edit form does. Parameters hold "ID", for new records also "ParentID" and "ChildNew".
    virtual bool LoadRecord(const TfwParams& params) = 0;
    virtual void CloseRecord() = 0;
    virtual bool NewRecord(const TfwParams& params) = 0;
    virtual bool SaveRecord(TfwSaveInfo& info) = 0; // false: refused, the input stays
    virtual void CancelRecord() = 0;
    virtual bool PrepareDelete(const TfwParams& params) = 0; // asks what is to be asked, before the transaction
    virtual bool DeleteRecord(const TfwParams& params) = 0;
    virtual void SetReadOnly(bool readOnly) = 0;
    virtual bool IsInserting() const = 0;
    virtual bool IsEditing() const = 0;
    virtual Variant GetKeyValue() const = 0;
    virtual Variant GetFieldValue(const QString& name) const = 0;
    virtual bool FieldExists(const QString& name) const = 0;
    virtual void ActionNotify(const QString& name, const std::any& data, bool& handled) = 0;

    virtual bool InitEditForm(); // once; overrides call it last: stored captions, access, rights
    virtual bool IsUntouched() { return false; } // a new record into which nobody has typed anything: it can go without a question
    virtual bool SkipsFormMetadata() const { return false; }
    virtual QString GetRecordCaption() const { return {}; }
    virtual QWidget& FocusPanel() { return *this; } // whose first editor has the focus when a record is shown
    virtual bool HandlesEnterKey() const { return true; }
    virtual void LookupEditing(QObject* /*column*/, bool /*active*/) { } // its list is open, or a called form
    virtual void SaveDefValues() { }
    virtual void SaveLayout();
    virtual void SaveLayoutTo();
    virtual void LoadStoredLayout();
    virtual void LoadLayout();
    virtual void DeleteLayout();

    // The host calls other forms for it.
    QObject* GetLookupColumn() const override { return host_.GetLookupColumn(); }
    void SetLookupColumn(QObject* column) override { host_.SetLookupColumn(column); }
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    QString GetCallerCaption() const override { return host_.GetCallerCaption(); }
    void SetCalledForm(TfwAdvancedForm* form) override { host_.SetCalledForm(form); }
    void ClearCalledForm(TfwAdvancedForm* form) override { host_.ClearCalledForm(form); }
    IfwAbstractData* GetAbstractData() override { return nullptr; }

protected:
    void NotifyEditStateChanged(); // toolbars follow, and the container hears "can_EditStateChanged"
    TfwDefValuesStore& DefValues() { return defValues_; }

private:
    TfwMDIForm& host_;
    std::unique_ptr<TfwFormStorage> storage_;
    TfwDefValuesStore defValues_;
};
