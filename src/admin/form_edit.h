// The record page of the list of forms. The pages below it show what belongs to the form.
#pragma once
#include "forms/record_form.h"

class TfrmFormsEdit final : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    ~TfrmFormsEdit() override;
    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    bool PrepareDelete(const TfwParams& params) override;
    bool DeleteRecord(const TfwParams& params) override;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    DataSource* FindSource(const QString& name) override;

private:
    QString Text(const char* field) const { return GetFieldValue(QString::fromLatin1(field)).ToText(); }
    bool MayPost(DataSet& form);
    void ShowState();
    void ShowDetails(); // those that belong to this kind of form
    void DetailsOpened(Variant&) { ShowDetails(); }
    void DetailChanged(Variant&);
    void MakeRight();

    std::unique_ptr<TfwDataSet> objectGroups_;
    DataSource objectGroupSource_;
};
