// "Strom způsobilostí": groups, categories, types, competences, specifications and levels. Other screens choose from it.
#pragma once
#include "core/fw_data_set.h"
#include "forms/form_container.h"
#include "forms/mdi_form.h"
#include "personnel/screens/competence_replacement.h"
#include <map>

class TfwDBTreeList;

class TfrmPerQualif final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPerQualif() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActiveChanged(bool active) override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool GetParamValue(const QString& name, Variant& value) override;
    void ReturnValue() override;
    void NewRecord() override;
    void NewChildRecord() override;
    void DeleteRecord() override;
    void RefreshForm() override;

    CompetencePath FocusedPath() const; // for the window in which one is replaced by another
    void Read(); // again: it stays where it is, and what was closed stays closed

private:
    IfwDEO& Nodes() const { return nodes_->GetDataSet(); }
    int FocusedLevel() const; // -1: none
    void Add(int level, const Variant& parent);
    bool CheckNode(DataSet& node);
    bool CanReturn() const;
    const TfwStyle* StyleOf(int record);
    void ShowPath();

    std::unique_ptr<TfwDataSet> nodes_;
    DataSource source_;
    QPointer<TfwDBTreeList> dtrQualif_;
    std::map<qint64, TfwStyle> styles_; // by kind
    int newLevel_ = 0;
    Variant newParent_;
    std::vector<Variant> newPlace_; // from, till
    QString caller_; // "Z" the screen of competences, "C" that of activities
    std::unique_ptr<StatusText> path_;
    QPointer<TfrmPerQualifSys> replacement_;
};
