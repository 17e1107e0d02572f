// The edit page of the lists of rights: what the right guards, how it is called, and who holds it.
#pragma once
#include "admin/admin_lists.h"
#include "forms/record_form.h"

class TfrmRightObjectEdit final : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    ~TfrmRightObjectEdit() override;
    bool LoadRecord(const TfwParams& params) override;
    void CloseRecord() override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    bool PrepareDelete(const TfwParams& params) override;
    bool DeleteRecord(const TfwParams& params) override;
    void SetReadOnly(bool readOnly) override;
    QWidget& FocusPanel() override; // of a known right its names

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    QWidget* MakeDetails() override;
    DataSource* FindSource(const QString& name) override;

private:
    QWidget* MakeTexts();
    int Type() const { return int(Data().Value("rig_obtID").ToInt()); } // 0: none is chosen
    void ShowParent();
    void ShowType();
    void ReadTexts();
    void CopyText(bool onlyToBlank);
    bool MaySave();
    bool Write(const QString& right);

    TfwDataSet types_{"SELECT obtID,obtName,obtDescription FROM _ObjectType WHERE obtRights<>0 ORDER BY obtName",
        {.keyField = "obtID", .editable = false}};
    std::unique_ptr<TfwDataSet> objects_;
    MemTable texts_;
    DataSource typeSource_, objectSource_, textSource_;
    TfwGrid* grid_ = nullptr;
    QWidget* textPanel_ = nullptr;
    AdminDetails* details_ = nullptr;
    QString parent_;
};
