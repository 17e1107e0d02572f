// "Měsíční data" of one employment: what is entered for the open month, and what the payroll run makes of it.
#pragma once
#include "payroll/monthly/monthly_rows.h"
#include "payroll/monthly/piece_work.h"
#include "payroll/registers/unplanned_absences.h"
#include "payroll/screens/month_detail.h"

class CustomEdit;

class TfrmPracPomerMesData final : public TfrmUVPDetailBase {
public:
    explicit TfrmPracPomerMesData(const FormCreation& creation);

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool CheckPendingChanges(bool canStay) override;
    void OpenMesic() override;
    void UpdateActionStates() override;

    void Check(); // the monthly check, of this person
    void Calculate(); // the payroll run, of this person
    void TopUpHours();
    void ShowHistory();
    void ShowProtocol();
    void OpenNotes(); // that his payslips print

protected:
    MonthKeys GetMonthKeys() const override;
    void MakeInputPages() override;
    void PageShown() override;

private:
    void MakeButtons();
    QWidget& MakeAbsencePanel();
    void TakeDefaults(Variant&);
    void ShowAbsence();
    bool SaveAbsence();
    std::vector<int> Person() const; // kdoId
    void Answer(ResultKind kind); // of a button: on its page, until another employee comes

    MonthlyRows inputs_;
    PieceWorkRows pieceWork_;
    bool hasPieceWork_ = false, hasAbsencePanel_ = false, isAnswerShown_ = false;
    int employment_ = 0;
    UnplannedAbsence absence_; // as it is stored
    CustomEdit *chkAbsence_ = nullptr, *edtReason_ = nullptr;
};
