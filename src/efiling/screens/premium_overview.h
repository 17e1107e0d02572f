// "Přehled o výši pojistného": what the employer owes to social security for a month.
#pragma once
#include "efiling/screens/filing_screen.h"

// Overviews are built from payroll months, either as regular ones or as corrections and
// cancellations of the selected record.
class TfrmCSSZPVPoj final : public TfrmFilings {
public:
    explicit TfrmCSSZPVPoj(const FormCreation& creation);
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;

private:
    class EmployeeList final : public EditedGrid { // for whom the employer pays less
    public:
        using EditedGrid::EditedGrid;
        // RecordShown calls this for every record; hasDiscount can hide the grid even if it has
        // rows.
        void Show(int record, bool hasDiscount);

    private:
        Setup GetSetup() const override;
        QString GetSQL() const override;
        bool CanAdd() const override { return false; }
        // Together with CanAdd this makes the grid read-only: the rows are there to be looked at.
        FieldUse UseOf(const QString&, int) const override { return FieldUse::Shown; }
        // Key of the overview whose employees are loaded. Show compares it to avoid needless
        // reading; 0 makes the first real key cause a read.
        int record_ = 0;
    };

    QString Version() const override;
    int MonthsBack() const override { return 12; }
    int PeriodOfExport() const override;
    const char* MoreFields() const override;
    std::vector<EditColumn> MakeColumns() const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    QString RecordName() const override;
    void AddBelowRecord(QWidget& page, QBoxLayout& rows) override;
    void RecordShown() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    void Normalize(DataSet& record) override;
    int BuildRegular();

    // Gets *this before the form is fully built, so the grid itself is made later, in
    // AddBelowRecord.
    EmployeeList employees_{*this};
};
