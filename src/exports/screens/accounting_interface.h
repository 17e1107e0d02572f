// The interface to an outside accounting system: which of its columns gets which payroll value, the batches that left, and what is asked
// before payment orders leave.
#pragma once
#include "exports/accounting_interface.h"
#include "exports/interface_definition.h"
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"
#include "forms/modal_form.h"

class TfwButton;
class TfwPageControl;
class TfwTabControl;

// An empty optional carries no parameters, so a caller has to test the result before it reads a
// payment from it.
std::optional<IfsPayment> ShowIfsPaymentParams();

class TfrmIfsPlatby final : public TfwModalForm {
public:
    TfrmIfsPlatby();
    IfsPayment Payment() const;

    void accept() override;

private:
    CustomEdit *edtSplatnost_ = nullptr, *cboZpusob_ = nullptr;
};

class InterfaceItems final : public EditedGrid { // of one type
public:
    using EditedGrid::EditedGrid;
    // Starts with the first entry of IfsDefinitions(), so that list has to hold at least one entry
    // before a grid is made.
    QString type = QString::fromUtf8(IfsDefinitions()[0].type);

    void FitToType();
    void FinishGrid(); // once it is registered
    // Goes by the type alone: with D or P rows can be added, with any other type they can't, so a
    // change of `type` changes the answer at once.
    bool CanAdd() const override { return IsTypedHere(); }
    QString WhyKept() const override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet& row) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;

private:
    bool IsTypedHere() const { return type == "D" || type == "P"; } // the others are what the program knows
    bool IsHeader(int record) const;
    bool IsSwitch(int record) const; // its content is a tick
};

class InterfaceBatches final : public EditedGrid {
public:
    using EditedGrid::EditedGrid;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    // No batch is added by hand, and UseOf() gives Shown for every field and record, so this grid
    // offers nothing to type into.
    bool CanAdd() const override { return false; }
    FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
};

class TfrmIfsParams final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmIfsParams() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void UpdateActionStates() override;

private:
    bool ShowsBatches() const;
    void PageChanged();
    void ChooseType(int index);
    void RunFunction();
    void CreateDefinition();
    void MoveNumbering();

    // Both grids are given the form that they are members of. As members they are destroyed before
    // its base class is, batches_ first because it is declared last.
    InterfaceItems items_{*this};
    InterfaceBatches batches_{*this};
    TfwPageControl* pages_ = nullptr;
    TfwTabControl* types_ = nullptr;
    TfwButton* btnFunkce_ = nullptr;
};
