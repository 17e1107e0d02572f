// All employments of one person, below the person or below one of them; and positions without an employment.
#pragma once
#include "payroll/screens/owned_list.h"

class TfrmContainerPrimarniPPBase : public TfrmOwnedList {
public:
    using TfrmOwnedList::TfrmOwnedList;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool PrepareCalledForm(FormCall& call) override;

    virtual bool EditsPositions() const = 0; // those without an employment are kept here

protected:
    virtual QString GetExtraCondition() const { return {}; }
    virtual void RowButtonPressed() = 0; // "PP"

    bool IsOfEmployment() const override { return true; }
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override;
    const char* NotEndedText() const override { return "neukončené/primární"; }
    void ButtonPressed(const QString& column) override;
    bool IsPosition(int record) const { return ValueAt(record, "kdaBezPPV").ToBool(); }
    bool choosingPosition_ = false;

private:
    void RefreshList(Variant&);
};

// Of the person in hand; positions are kept here.
class TfrmOsobaPrimarniPP final : public TfrmContainerPrimarniPPBase {
public:
    using TfrmContainerPrimarniPPBase::TfrmContainerPrimarniPPBase;
    void UpdateActionStates() override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    void DeleteRecord() override;
    bool EditsPositions() const override { return true; }

protected:
    bool CanAdd() const override; // a position
    void RowButtonPressed() override;
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;

private:
    void InitNewRow(DataSet& position) override;
    void FieldChanged(Field& field) override;

    Variant rate_; // of the position that is being saved
};

// Of the person whose employment is in hand.
class TfrmPracPomerPrimarniPP final : public TfrmContainerPrimarniPPBase {
public:
    using TfrmContainerPrimarniPPBase::TfrmContainerPrimarniPPBase;
    void UpdateActionStates() override;
    void RefreshFromMaster() override;
    bool EditsPositions() const override { return false; }

protected:
    QString GetExtraCondition() const override { return QStringLiteral(" AND ISNULL(kdaBezPPV,0)=0"); }
    bool CanAdd() const override { return false; }
    void RowButtonPressed() override;
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override;

private:
    bool tellsMaster_ = false; // what it shows too was changed
};
