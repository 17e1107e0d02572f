// One employment: the edit page of the list of employments.
#pragma once
#include "forms/record_form.h"
#include "payroll/registers/entities.h"

class TfrmPracPomerEdit : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;

    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    void CancelRecord() override;
    void SetReadOnly(bool readOnly) override;
    bool DeleteRecord(const TfwParams&) override { return false; } // the list deletes employments itself
    QString GetRecordCaption() const override { return GetFieldValue("PPIdent").ToText(); }

    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

protected:
    int Entity() const override { return entity::kEmployment; }
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakeHead() override;
    std::vector<Node> MakePages() override; // employment_pages.cpp
    DataSource* FindSource(const QString& name) override;
    QStringList SharedFields() const override;

private:
    static constexpr char kLeftToRequests[] = "lblZmenyZadosti"; // shown while they are
    Node LookupOf(const char* name, const char* caption, std::function<QString()> condition = {}, const QString& orderBy = {});
    Node EmploymentNumber();
    Node InsurerStateField();
    Node WeeklyAverage();
    void HookFields();
    void ShowRecord(); // what the record decides: which groups belong to it, who can be chosen
    void LeaveToRequests(bool leave); // what they write is locked
    void LockButtons(); // which write past the editors
    void MakeReadOnly(const char* control, bool readOnly);
    void CallForm(QObject* control, const char* keyField, const char* call, bool choose);
    void ShowInsurerChanges(CustomEdit& edit);
    void ClearPosition();
    void RecountVacation();
    bool LeavePage(QWidget& next);
    void TellContainer();

    bool isReadOnly_ = false;
    bool choosingPosition_ = false; // profession and cost centre come with it
};
