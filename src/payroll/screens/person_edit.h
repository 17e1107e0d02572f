// One person: the edit page of the list of persons.
#pragma once
#include "controls/label_edit.h"
#include "forms/record_form.h"
#include "payroll/registers/entities.h"

class ChipReader;

class TfrmOsobaEdit : public TfwRecordForm {
public:
    explicit TfrmOsobaEdit(TfwMDIForm& host);
    ~TfrmOsobaEdit() override;

    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    void CancelRecord() override;
    bool DeleteRecord(const TfwParams&) override { return false; } // the list deletes persons itself
    QString GetRecordCaption() const override;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    int Entity() const override { return entity::kPerson; }
    DataSource* FindSource(const QString& name) override;
    void FillNewRecord(const TfwParams& params) override;
    QStringList SharedFields() const override;

private:
    void HookFields(DataSet& person);
    Node LookupOf(const char* name, const char* caption);
    static Node PayslipAddress(); // whoever changes it gets them
    Node BirthNumber(const char* field);
    Node LearnedText(const char* field, const char* caption);
    void CheckTypedNumber(const QString& field, Variant& value, QString& text, bool& error);
    void ShowRecord(); // what the record decides: the head, and what can be edited
    QString CaptionOf(const QString& field) const;
    bool PostEditors();
    bool BeginChange(const char* control); // false: the user may not change what stands there
    bool StoreChip(const QString& chip);
    void ConvertPhoto();

    std::unique_ptr<ChipReader> reader_; // for those who give out cards
    bool isSurnameCorrected_ = false; // in the record that is being posted
    TfwLabel *ident_ = nullptr, *status_ = nullptr;
};
