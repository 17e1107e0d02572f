// "Definice uživatelských exportů": queries are written, tried and stored as export formats; free ones are exported here.
#pragma once
#include "core/ds.h"
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class SqlTextEdit;
class TfwButton;
class TfwGrid;

// For the formats of one group ("PODSPOR", "PS") or of several ("PLATBY,UCTO", "HPU").
void OpenUserExportDefinitions(const QString& group, const QString& subgroup);
// A screen's action that opens them: shown to those who may.
constexpr char kDefineExports[] = "actDefiniceUsrSql";
void OfferUserExportDefinitions(IfwToolBar& bar, bool isShown, bool isEnabled);

class TfrmDefiniceUsrSql final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmDefiniceUsrSql() override;

    bool InitForm(const TfwParams& params) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool CheckPendingChanges(bool canStay) override { return AskSaveUserDefinition(canStay); }
    void NewRecord() override;
    void SaveRecord() override;
    void CancelRecord() override;
    void DeleteRecord() override;

    bool IsFor(const QString& group, const QString& subgroup) const { return group == group_ && subgroup == subgroup_; }

private:
    void MakeDefinitions();
    void LayOut();
    void MakeButtons(class QBoxLayout& row);
    void MakeExportPanel(class QBoxLayout& rows);
    void ShowChooser(bool shown);
    void DefinitionChosen();
    void ShowUserDefinition(int id);
    void UpdateUserDefButtons();
    void SaveUserDefinition();
    void CopyUserDefSql(bool toPattern);
    bool EvaluateUserSql(bool show);
    bool OpenResult();
    void CloseResult();
    void ExecuteCommand();
    bool AskSaveUserDefinition(bool canStay);
    void ExportUserResult();
    void ChooseFont();

    QString Query() const;
    bool IsSelect() const;
    bool CanSave() const;
    int GroupIndex() const; // in kUserExportGroups; -1: none

    QString group_, subgroup_; // that it was opened for
    std::vector<int> offered_; // places in kUserExportGroups
    std::unique_ptr<TfwDataSet> definitions_;
    std::unique_ptr<IfwDEO> rows_;
    DataSource definitionSource_, resultSource_;
    int id_ = 0; // of the definition shown; 0: a new one
    QString pattern_;
    bool isEvaluated_ = false, isSaved_ = true, isShowing_ = false;
    CustomEdit *edtFormat_ = nullptr, *cboFormat_ = nullptr, *cboSkupina_ = nullptr, *cboOddelovac_ = nullptr;
    SqlTextEdit* memSql_ = nullptr;
    TfwGrid* grid_ = nullptr;
    TfwButton *btnVyhodnotit_ = nullptr, *btnNacist_ = nullptr, *btnUlozit_ = nullptr, *btnExecSql_ = nullptr, *btnExport_ = nullptr;
};
