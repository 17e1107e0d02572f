// "Hromadné oznámení zaměstnavatele zdravotním pojišťovnám": whose insurance began, ended or changed, and which insurer was told.
#pragma once
#include "payroll/screens/insurer_changes.h"

class TfwButton;

class TfrmZmenyZdrPoj final : public TfrmZmenyZdrPojBase {
public:
    using TfrmZmenyZdrPojBase::TfrmZmenyZdrPojBase;

    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool GetParamValue(const QString& name, Variant& value) override; // "SEZNAMID": the chosen ones
    void NewRecord() override;
    void NoticeSent(); // on paper

protected:
    QString GetWhereClause() const override;

private:
    QStringList ChosenNotices() const;
    void ReadAgain();
    void ChooseFirstPeriod();
    void AddChangesFromPersons();
    void ExportSelected();

    CustomEdit* cboObdobi_ = nullptr;
    TfwButton* btnExport_ = nullptr;
    int from_ = 0; // changes of earlier months aren't shown
};
