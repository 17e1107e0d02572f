// The lists on the screen of payment orders: rows of the same table, and what they show of deductions behind them.
#pragma once
#include "exports/payment_orders.h"
#include "exports/posting_rules.h"
#include "forms/edited_grid.h"

class OrderList : public EditedGrid {
public:
    // What the screen shows; it reads the lists again when that changes.
    struct Shown {
        OrderSet set;
        PaymentParams params;
        std::unique_ptr<PostingRules> rules;
        int fund = 0; // whose lists of people
        std::function<void(bool moved)> changed; // a row was saved; moved: into another list
    };
    OrderList(TfwMDIForm& form, const Shown& shown)
        : EditedGrid(form)
        , shown_(shown)
    {
    }

protected:
    const Shown& shown_;
};

class PaymentList final : public OrderList {
public:
    enum class Part { ForBank, Waiting, Collected, CollectedSum, People, PeoplesSum };
    PaymentList(TfwMDIForm& form, const Shown& shown, Part part);

    QString GetCondition() const; // " AND vhpTyp=120": its rows, whether they wait or not
    QString GetPlainSQL() const; // without an order
    QStringList AllKeys() const; // of the rows shown
    bool IsSent(int record) const;
    bool IsPaid(int record) const;
    bool IsTyped() const; // the current row may be deleted

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void AddFields(TfwDataSet& data) override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    bool AskBeforePost(DataSet& row) override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void RowSaved() override { shown_.changed(std::exchange(wentToBank_, false)); }
    bool CanAdd() const override { return part_ == Part::Waiting && shown_.set.period > 0; }
    QString WhyKept() const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    const Part part_;
    std::vector<EditColumn> columns_;
    bool goesToBank_ = false, wentToBank_ = false; // the row being saved, or just saved, leaves those that wait
    double more_ = 0; // what the row being saved adds to the sum that it is part of
};

// Held-back deductions, and contributions that weren't deducted: only to look at.
class DeductionList final : public OrderList {
public:
    enum class Part { Deposits, Contributions };
    DeductionList(TfwMDIForm& form, const Shown& shown, Part part)
        : OrderList(form, shown)
        , part_(part)
    {
    }

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }

private:
    const Part part_;
};
