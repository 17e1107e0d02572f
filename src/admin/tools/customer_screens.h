// Lists of single customers. payroll_data.cpp shows their actions by the type of the installation.
#pragma once
#include "forms/edit_list.h"

// Overtime that waits to be paid. Its rows come from the payroll run and the closing.
class TfrmWithheldOvertime : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;

protected:
    FieldUse UseOf(const QString& field, int record) const override;
    bool CanAdd() const override { return false; }
};

class TfrmGribelPrescasy final : public TfrmWithheldOvertime {
public:
    using TfrmWithheldOvertime::TfrmWithheldOvertime;
    bool InitForm(const TfwParams& params) override;
    void DoBeforeShow() override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;

private:
    QString months_; // from the first to the last
};

class TfrmPrescasyTUMEK final : public TfrmWithheldOvertime {
public:
    using TfrmWithheldOvertime::TfrmWithheldOvertime;
    bool InitForm(const TfwParams& params) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void AddFields(TfwDataSet& rows) override;
};

// What an outside accounting system calls the wage codes.
class TfrmMdkodVERBOS final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool event(QEvent* event) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override { return "SELECT * FROM mdkodVERBOS ORDER BY kodUsrId"; }
    void MakeLists() override;
    void AddFields(TfwDataSet& rows) override;
    FieldUse UseOf(const QString& field, int record) const override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    bool CheckBeforePost(DataSet& row) override;
};

// Notes that payslips print: everybody's, or with "LocateID" those of one employment.
class TfrmPelgarZpravyVP final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void CallInitialization(const TfwParams& params) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void InitNewRow(DataSet& row) override;
    FieldUse UseOf(const QString& field, int record) const override;
    bool CheckBeforePost(DataSet&) override { return RequireValues({"zpr_obdId", "zpr_kdaId"}); } // else nobody's payslip has it

private:
    int employment_ = 0; // 0: everybody's
};
