// "Platební příkazy": what a month pays, from building the orders to sending them.
#pragma once
#include "exports/order_changes.h"
#include "exports/screens/order_lists.h"
#include "forms/mdi_form.h"

class QLabel;
class QMenu;
class TfwButton;
class TfwPageControl;
class TfwTabSheet;

class TfrmPrikazyBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmPrikazyBase() override;
    // 'Z' final pay, 'S' advances, 'P' of all plants
    virtual char GetOrderMode() const = 0;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoBeforeShow() override;
    void DoAfterShow() override;
    void FormClosing() override;
    void ActiveChanged(bool active) override;
    void UpdateActionStates() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool GetParamValue(const QString& name, Variant& value) override;
    void DeleteRecord() override;
    void RefreshForm() override;

private:
    enum Tab { kPayments, kSavingsBank, kOthers, kDeposits };
    struct Total {
        QWidget* panel = nullptr;
        QLabel* value = nullptr;
        TfwButton* mark = nullptr;
    };
    using Lower = std::vector<std::tuple<const char*, const char*, EditedGrid*>>; // name and caption of a page

    // Making it
    bool OfferPeriods();
    void FollowPeriods(); // another one may be offered now
    void MakePeriodPanel();
    void MakeTotals();
    void MakePages();
    TfwPageControl* AddTab(const char* name, const char* caption, EditedGrid& upper, const Lower& lower);
    void AddGridButton(EditedGrid& list, const char* name, const char* caption, void (TfrmPrikazyBase::*click)());
    std::vector<EditedGrid*> Lists() const;
    PaymentList& List(PaymentList::Part part) const { return *lists_[int(part)]; }
    TfwTabSheet& Page(int tab) const;
    Tab CurrentTab() const;
    PaymentList* CurrentOrders() const; // of the tab; nullptr: deposits

    // Which orders
    void ChoosePeriod();
    void LoadPeriodOrders(int period, bool force);
    void FillFunds();
    void ChooseFund();
    void ShowFund();
    void TabChanged();
    void OrdersChanged(); // rows came or went: all lists are read again
    void UpdateOrderPanels();

    // Steps
    bool MayBuild() const;
    void Build();
    void ReleaseDeposit();
    void AssignContribution();

    // sending_orders.cpp
    void MarkToSend(Marking how);
    PaymentList* SaveOrders(); // nullptr: there are none, or what was typed can't be saved
    void MarkSent();
    bool AskSendingDay(Variant& day, qsizetype waiting) const;
    bool ConfirmOrderExport() const;
    QString OrdersSentAgain() const; // a condition
    bool ConfirmSentAgain();
    void ExportOrders(char letter);
    QMenu* MakeMarkingMenu(QWidget& parent);

    OrderList::Shown shown_;
    std::vector<IfwToolBar*> lowerBars_;
    std::vector<std::unique_ptr<PaymentList>> lists_;
    std::unique_ptr<DeductionList> deposits_, contributions_;
    std::unique_ptr<TfwDataSet> periods_, funds_;
    DataSource periodSource_, fundSource_;
    TfwPageControl *pages_ = nullptr, *lowerOthers_ = nullptr;
    CustomEdit *cboObdobi_ = nullptr, *cboDruh_ = nullptr, *cboFond_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr;
    QMenu* exportMenu_ = nullptr;
    Total built_, toSend_, sent_;
    QLabel* unbuilt_ = nullptr; // says that some may be missing
    QLabel* unfinished_ = nullptr; // names earlier months with some that wait
    OrderTotals totals_;
    bool hasOrders_ = false, goesToIfs_ = false, isLoading_ = false;
};

class TfrmPrikazy final : public TfrmPrikazyBase {
public:
    using TfrmPrikazyBase::TfrmPrikazyBase;
    char GetOrderMode() const override { return 'Z'; }
};

class TfrmPrikazyZal final : public TfrmPrikazyBase {
public:
    using TfrmPrikazyBase::TfrmPrikazyBase;
    char GetOrderMode() const override { return 'S'; }
};
