// One request for a new, changed or ended employment, on pages.
#pragma once
#include "forms/record_form.h"
#include "personnel/request_record.h"

class TfrmPerEmtChangeBaseEdit : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    bool InitEditForm() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    void CancelRecord() override;
    bool DeleteRecord(const TfwParams& params) override;
    QWidget& FocusPanel() override { return *this; } // whose request it is comes first

protected:
    virtual RequestKind GetKind() const = 0;
    virtual std::vector<Node> MakeEvent() { return {}; } // beside the event's date
    virtual std::vector<Node> MakeJob() { return {}; } // the page "Specifikace"
    virtual void ShowRecord(); // what state and values allow

    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakeHead() override;
    std::vector<Node> MakePages() override;
    DataSource* FindSource(const QString& name) override;
    QStringList SharedFields() const override;
    bool IsOpen() const; // in the state in which it can be changed
    void Lock(const char* control, bool locked);

private:
    Node Who(const char* name, const char* caption, const char* shown, const QString& orderBy);
};

// Those that say what the job is like
class TfrmPerEmtChangeSpecBaseEdit : public TfrmPerEmtChangeBaseEdit {
public:
    using TfrmPerEmtChangeBaseEdit::TfrmPerEmtChangeBaseEdit;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

protected:
    std::vector<Node> MakeEvent() override;
    std::vector<Node> MakeJob() override;
    void ShowRecord() override;

private:
    void ClearPosition();
};

class TfrmPerEmtChangeNewEdit final : public TfrmPerEmtChangeSpecBaseEdit {
    using TfrmPerEmtChangeSpecBaseEdit::TfrmPerEmtChangeSpecBaseEdit;
    RequestKind GetKind() const override { return RequestKind::New; }
    std::vector<Node> MakeEvent() override;
    void ShowRecord() override;
};

class TfrmPerEmtChangeUpdEdit final : public TfrmPerEmtChangeSpecBaseEdit {
public:
    using TfrmPerEmtChangeSpecBaseEdit::TfrmPerEmtChangeSpecBaseEdit;
    ~TfrmPerEmtChangeUpdEdit() override;

private:
    RequestKind GetKind() const override { return RequestKind::Change; }
    std::vector<Node> MakeEvent() override;
    std::vector<Node> MakeJob() override;
    void ShowRecord() override;
    DataSource* FindSource(const QString& name) override;
    void Extend();

    std::unique_ptr<TfwDataSet> former_; // how the employment was
    DataSource srcFormer_;
};

class TfrmPerEmtChangeEndEdit final : public TfrmPerEmtChangeBaseEdit {
    using TfrmPerEmtChangeBaseEdit::TfrmPerEmtChangeBaseEdit;
    RequestKind GetKind() const override { return RequestKind::End; }
    std::vector<Node> MakeEvent() override;
};
