// All employments of one person, below the person or below one of them; and positions without an employment.
#pragma once
#include "core/fw_data_set.h"
#include "forms/mdi_form.h"

class TfrmContainerPrimarniPPBase : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmContainerPrimarniPPBase() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void FormClosing() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    bool PrepareCalledForm(FormCall& call) override;

    virtual bool EditsPositions() const = 0; // those without an employment are kept here
    virtual void ReloadList();
    void ToggleCurrentOnly(); // lists ended ones too, or no more

protected:
    virtual Variant GetPersonKey() const = 0;
    virtual QString GetExtraCondition() const { return {}; }
    virtual void RowButtonPressed() = 0; // "PP"
    virtual bool BeforePostRow(DataSet& row); // false: refused
    virtual void AfterPostRow() { }
    virtual bool CanEditField(const QString& field) const; // of the current row

    IfwDEO& Rows() const { return dstPrimarniPP_->GetDataSet(); }
    TfwGridView& View() const;
    bool IsPosition() const { return !Rows().IsEmpty() && Rows().Value("kdaBezPPV").ToBool(); }
    bool choosingPosition_ = false;

private:
    void BuildGrid();
    void PressButton(const QString& name);
    void FollowMaster(Variant&) { ReloadList(); }
    void RefreshList(Variant&);
    void ShowFilter();

    std::unique_ptr<TfwDataSet> dstPrimarniPP_;
    DataSource srcPrimarniPP_;
    TfwGrid* grdPrimarniPP_ = nullptr;
    bool currentOnly_ = true;
};

// Of the person in hand; positions are kept here.
class TfrmOsobaPrimarniPP final : public TfrmContainerPrimarniPPBase {
public:
    using TfrmContainerPrimarniPPBase::TfrmContainerPrimarniPPBase;
    bool InitForm(const TfwParams& params) override;
    void UpdateActionStates() override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    void DeleteRecord() override;
    bool EditsPositions() const override { return true; }

protected:
    Variant GetPersonKey() const override;
    void RowButtonPressed() override;
    bool BeforePostRow(DataSet& row) override;
    bool CanEditField(const QString& field) const override;

private:
    void StartPosition(DataSet& position);
};

// Of the person whose employment is in hand.
class TfrmPracPomerPrimarniPP final : public TfrmContainerPrimarniPPBase {
public:
    using TfrmContainerPrimarniPPBase::TfrmContainerPrimarniPPBase;
    void UpdateActionStates() override;
    void ReloadList() override;
    bool EditsPositions() const override { return false; }

protected:
    Variant GetPersonKey() const override;
    QString GetExtraCondition() const override { return QStringLiteral(" AND ISNULL(kdaBezPPV,0)=0"); }
    void RowButtonPressed() override;
    bool BeforePostRow(DataSet& row) override;
    void AfterPostRow() override;

private:
    bool tellsMaster_ = false; // what it shows too was changed
};
