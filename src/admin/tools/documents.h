// Stored documents: of one person, of one employment, of everybody.
#pragma once
#include "admin/tools/document_store.h"
#include "forms/edit_list.h"

class TfwButton;
class TfwCustomLabel;

// The pages built on this class differ in GetOwner and in the SELECT they run. GetCondition isn't
// virtual, and both SELECTs in this header append its text, so any column it names must exist in
// FileStoreTab as well as in acvUlozeneDokumenty.
class TfrmFileStoreBase : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void RefreshFromMaster() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;

protected:
    Setup GetSetup() const override;
    // WHERE 1=1 lets GetCondition be empty or start with AND. The fstId at the end gives documents
    // of the same date a fixed order, so that they don't change places between two reads.
    QString GetSQL() const override { return "SELECT * FROM FileStoreTab WHERE 1=1" + GetCondition() + " ORDER BY fstFileDate,fstId"; }
    FieldUse UseOf(const QString& field, int record) const override;
    bool CanAdd() const override { return false; } // rows come with their files
    void ButtonPressed(const QString& column) override;
    virtual DocumentOwner GetOwner() const { return {}; }
    QString GetCondition() const; // " AND .."

private:
    void BuildBar();
    void ReadAgain();
    void UpdateDocumentButtons();

    TfwButton *btnUlozit_ = nullptr, *btnObnova_ = nullptr, *btnMyOpenTest_ = nullptr;
    CustomEdit* ckbDokPlatne_ = nullptr;
    TfwCustomLabel* lblKdoIdKdaId_ = nullptr;
    bool storeAnswers_ = false;
};

class TfrmOsobaFileStore final : public TfrmFileStoreBase {
public:
    using TfrmFileStoreBase::TfrmFileStoreBase;

protected:
    // The employment's half is the fixed key 0, so the owner names a person and no employment.
    DocumentOwner GetOwner() const override { return {KeyText(MasterValue("kdoId")), "0"}; }
};

class TfrmPracPomerFileStore final : public TfrmFileStoreBase {
public:
    using TfrmFileStoreBase::TfrmFileStoreBase;

protected:
    // Both keys come from the employment's row, where the person's key is kda_kdoId and not kdoId.
    DocumentOwner GetOwner() const override { return {KeyText(MasterValue("kda_kdoId")), KeyText(MasterValue("kdaId"))}; }
};

class TfrmFileStoreAll final : public TfrmFileStoreBase {
public:
    using TfrmFileStoreBase::TfrmFileStoreBase;

protected:
    Setup GetSetup() const override;
    // GetOwner stays the inherited empty one here. Rows are sorted by the person's name first,
    // then by fstId.
    QString GetSQL() const override
    {
        return "SELECT * FROM acvUlozeneDokumenty WHERE 1=1" + GetCondition() + " ORDER BY kdoInternalName,fstId";
    }
};

// Asks the store whether it answers; then persons and employments have their pages of documents, from their next opening on.
void FollowDocumentStore(bool showErrors = false);
