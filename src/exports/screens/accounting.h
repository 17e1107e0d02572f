// "Účetní doklady": a calculated month becomes entries for the general ledger, by definitions that are kept on the second page.
#pragma once
#include "exports/screens/accounting_lists.h"
#include "forms/mdi_form.h"
#include "payroll/screens/mass_update.h"

class TfwButton;
class TfwPageControl;
class TfwTabControl;
class TfwTabSheet;

// InitForm has to succeed before the other methods run, since they use the pages and buttons it
// makes without checking for null. The lists refer back to this form.
class TfrmUcto final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmUcto() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool GetParamValue(const QString& name, Variant& value) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void RefreshForm() override;

private:
    // The values are page indexes, in the order InitForm adds the pages.
    enum Page { kAssembly, kDefinitions };
    // The same order is used by MakeDefinitionPages and by the array in UpperList; a new tab has
    // to go into all of them.
    enum Tab { kAccounts, kPairs, kConditions, kOverview };

    // Making it
    void MakeAssemblyPage(TfwTabSheet& page);
    void MakeDefinitionPages(TfwTabSheet& page);
    void AddUpper(QWidget& part, AccountingList& list);
    void AddLower(QWidget& part, AccountingList& list);
    std::vector<AccountingList*> Lists();
    AccountingList* CurrentList(); // on which the active toolbar works
    AccountingList& UpperList(); // of the page in front
    bool IsDefining() const;

    // Pages
    void PageChanged();
    void ReadTab();
    void ShowPairDetails();
    void ChooseKind(int index);

    // The month
    void SetAccountingPeriod(int period);
    void ReadEntries();
    void UpdateAccountingButtons();
    qint64 CountEntries(bool isPosted) const;
    void AssembleEntries();
    void ExportEntries();
    bool ConfirmExport();

    // Wage codes of a pair
    void PickWageCodesForRow();
    void PickFormulaRows();
    void OfferCopying();

    MonthList entries_{*this, true}, unposted_{*this, false};
    AccountList accounts_{*this};
    PairList pairs_{*this};
    PairCodeList codes_{*this};
    FormulaList formulas_{*this};
    ConditionList conditions_{*this};
    ConditionValueList values_{*this};
    PostingOverview overview_{*this};
    TfwPageControl *pages_ = nullptr, *tabs_ = nullptr, *pairPages_ = nullptr;
    CustomEdit* cboObdobi_ = nullptr;
    TfwButton *btnSestav_ = nullptr, *btnExport_ = nullptr;
    // Filled by AddLower; the keys are addresses of the list members.
    std::map<AccountingList*, IfwToolBar*> lowerBars_;
    MassUpdateEntry massUpdate_;
    // Kept after an insert, so the same codes can go into several pairs.
    QStringList copiedCodes_;
    // 0 until a month is chosen; the entry lists hold copies of period_.
    int period_ = 0, newestPeriod_ = 0;
    // The first two are answers from the database, cached for UpdateActionStates. wasDefined_
    // stops the starting tab from being chosen again.
    bool canAssemble_ = false, hasEntries_ = false, wasDefined_ = false;
};
