// "Evidenční list důchodového pojištění": what each year counts for a pension.
#pragma once
#include "efiling/documents/pension_records.h"
#include "efiling/screens/filing_screen.h"

// The form for these yearly records, with three more grids beside the record: two built from one
// PartList class and one of employers. Years are chosen here, since ChoosesYear answers true.
class TfrmRELDP final : public TfrmFilings {
public:
    explicit TfrmRELDP(const FormCreation& creation);
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void RefreshFromMaster() override;

private:
    // InitNewRow writes the record's key into the column named by owner, while the other members
    // go unchanged into the grid's Setup.
    struct Part { // a table whose rows belong to a record
        const char *name, *table, *keyField, *owner;
        std::span<const EditColumn> columns;
    };
    // PartList keeps a reference to its Part, not a copy, so these must outlive the grids; as
    // static members they do.
    static const Part kCourse, kExcluded;

    class PartList final : public EditedGrid {
    public:
        PartList(TfrmRELDP& form, const Part& part)
            : EditedGrid(static_cast<TfwMDIForm&>(form))
            , screen_(form)
            , part_(part)
        {
        }
        void Show(int record, bool isChangeable);

    private:
        Setup GetSetup() const override { return {part_.name, part_.table, part_.keyField, part_.columns}; }
        QString GetSQL() const override;
        // Adding and editing hang on the same flag, so a record that can't be changed closes both
        // at once.
        bool CanAdd() const override { return isChangeable_; }
        // Ties a new row to the record on display; record_ must hold that record's key before a
        // row is added.
        void InitNewRow(DataSet& row) override { row.SetValue(part_.owner, record_); }
        FieldUse UseOf(const QString&, int) const override { return isChangeable_ ? FieldUse::Edited : FieldUse::Shown; }
        void FieldChanged(Field& field) override;
        bool CheckBeforePost(DataSet& row) override;
        void RowSaved() override;
        QString WhyKept() const override;
        TfrmRELDP& screen_;
        const Part& part_;
        int record_ = 0;
        // False at the start, so the grid offers neither adding nor editing until a record is
        // known to allow it.
        bool isChangeable_ = false;
    };

    class EmployerList final : public EditedGrid { // of the year's months
    public:
        explicit EmployerList(TfrmRELDP& form)
            : EditedGrid(static_cast<TfwMDIForm&>(form))
            , screen_(form)
        {
        }

    private:
        Setup GetSetup() const override;
        QString GetSQL() const override;
        // No rows are added by hand here, though a row that is there still passes CheckBeforePost
        // and RowSaved.
        bool CanAdd() const override { return false; }
        void RowSaved() override;
        bool CheckBeforePost(DataSet& row) override;
        void ButtonPressed(const QString& column) override;
        const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
        TfrmRELDP& screen_;
    };

    QString Version() const override;
    bool ChoosesYear() const override { return true; }
    bool ConfirmExport(const std::vector<int>& records) override;
    bool HasFaulty(const std::vector<int>& records) override;
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    void AddPages(TfwPageControl& pages) override;
    void AddBelowRecord(QWidget& page, QBoxLayout& rows) override;
    void RecordShown() override;
    FieldUse UseOf(const QString& field, int record) const override;
    int BuildChosen(PensionRecordKind kind);
    int Correct();

    // The lists take *this while the form is still being built. That works because the base class
    // is complete before members are made, but their constructors mustn't use the form's own
    // members that come later.
    PartList course_{*this, kCourse}, excluded_{*this, kExcluded};
    EmployerList employers_{*this};
};
