// The usual edit form: one record of one query, on pages that are tables. What it shows and checks is all that a form adds:
//
//   class TfrmZdravPojEdit : public TfwRecordForm {
//       std::unique_ptr<TfwDataSet> MakeDataSet() override
//       {
//           return std::make_unique<TfwDataSet>("SELECT * FROM cisSubject WHERE subId=#ID#", TfwDataSetOptions{"cisSubject", "subId"});
//       }
//       std::vector<Node> MakePages() override { return {Page("tabPoj", "Pojišťovna", {...})}; }
//   };
#pragma once
#include "controls/form_builder.h"
#include "core/fw_data_set.h"
#include "forms/edit_form.h"
#include <deque>

class TfwRecordForm : public TfwEditForm {
public:
    using TfwEditForm::TfwEditForm;
    ~TfwRecordForm() override;

    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    void CloseRecord() override { Data().Close(); }
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    void CancelRecord() override { Data().Cancel(); }
    bool PrepareDelete(const TfwParams&) override { return true; }
    bool DeleteRecord(const TfwParams& params) override;
    void SetReadOnly(bool readOnly) override;
    bool IsInserting() const override { return Data().State() == DataSetState::Insert; }
    bool IsEditing() const override { return Data().State() == DataSetState::Edit; }
    bool IsUntouched() override { return Data().IsUntouched(); }
    Variant GetKeyValue() const override { return GetFieldValue(dataSet_->GetKeyField()); }
    Variant GetFieldValue(const QString& name) const override
    {
        return Data().Active() && FieldExists(name) ? Data().Value(name) : Variant();
    }
    bool FieldExists(const QString& name) const override { return Data().FindField(name); }
    void ActionNotify(const QString&, const std::any&, bool&) override { }
    QWidget& FocusPanel() override { return *pages_; }
    void SaveDefValues() override;
    void MapLookupField(QObject* control, QString& keyField, QString& fieldName) override;

protected:
    // The parameters that the list hands over stand in its text: #ID#, and those of vwsEditFields.
    virtual std::unique_ptr<TfwDataSet> MakeDataSet() = 0;
    virtual std::vector<Node> MakePages() = 0; // a single one has no tab
    virtual std::vector<Node> MakeHead() { return {}; } // controls in a row above the pages
    virtual QWidget* MakeDetails() { return nullptr; } // lists below them, which take the rest of the room
    virtual int Entity() const { return 0; } // eit_entID: companies add fields of their own to its records
    virtual DataSource* FindSource(const QString&) { return nullptr; } // lists of lookup editors, by the name that nodes give them
    virtual void FillNewRecord(const TfwParams&) { } // after the default values
    // What many records have alike, where most of a record belongs to one person: only that becomes a default value. None: all but keys.
    virtual QStringList SharedFields() const { return {}; }

    bool PostFocusedEditor(); // checks before a save have to see what is still being typed; false: it was refused
    void Enable(const char* control, bool enabled);
    IfwDEO& Data() const { return dataSet_->GetDataSet(); }
    TfwDataSet& FwData() const { return *dataSet_; }

private:
    // Hears which field a refused record is to be mended in.
    struct RefusedField : DataLink {
        explicit RefusedField(TfwRecordForm& owner)
            : form(owner)
        {
        }
        void FocusField(Field& field) override { form.FocusField(field); }
        TfwRecordForm& form;
    };
    void FocusField(const Field& field); // its editor, on its page
    void AddExtenders(TfwPageControl& pages);
    QString FieldsWithoutDefaults() const;
    bool Open(const TfwParams& params, const Variant& key);
    std::unique_ptr<TfwDataSet> dataSet_;
    DataSource source_{this};
    RefusedField refused_{*this};
    std::vector<TfwEntityExtender*> extenders_; // pages with fields of one's own
    std::deque<RefusedField> refusedOfExtenders_;
    QWidget* pages_ = this; // without the row above them
};
