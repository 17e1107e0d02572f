// The levels of a stored list, each with its query: a page below the record of its form.
#pragma once
#include "forms/query_def.h"
#include "forms/record_form.h"
#include "forms/viewer.h"

class TfrmViewerStructureViewer final : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override; // only below a form's record
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void ViewerHook() override;
    void UpdateActionStates() override;
    bool HandleNotification(const QString& name, const std::any& data) override;

private:
    bool MayChange() const;
    bool CanAskForParams() const;
};

class TfrmViewerStructureEdit final : public TfwRecordForm {
public:
    using TfwRecordForm::TfwRecordForm;
    ~TfrmViewerStructureEdit() override;
    bool LoadRecord(const TfwParams& params) override;
    bool NewRecord(const TfwParams& params) override;
    bool SaveRecord(TfwSaveInfo& info) override;
    bool PrepareDelete(const TfwParams& params) override;
    bool DeleteRecord(const TfwParams& params) override;
    void SetReadOnly(bool readOnly) override;

protected:
    std::unique_ptr<TfwDataSet> MakeDataSet() override;
    std::vector<Node> MakePages() override;
    DataSource* FindSource(const QString& name) override;
    void FillNewRecord(const TfwParams& params) override;

private:
    struct Command {
        const char *field, *memo;
        TfwQueryDefHelper query = {};
    };
    void ShowLevel();
    void ShowCommand(const Command& command);
    void ShowReadOnlyForm();
    void ChooseCommand(Command& command);
    bool MayPost(DataSet& level);

    Command query_{"vws_sqcID", "grpLevelQuery"}, documents_{"vwsDMS_sqcID", "grpLevelDocuments"};
    MemTable parents_;
    DataSource parentSource_;
    bool readOnly_ = false;
};

// Below which levels of its form one may stand: shown by grids, and not below it themselves. Their keys and names, in their order.
std::vector<std::pair<QString, QString>> PossibleParents(const QString& form, const QString& level);
