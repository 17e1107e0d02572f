// Claims for benefits in both versions: the annex of 2020, and the notice of 2025 with what the insured claims and what the office pays by.
#pragma once
#include "efiling/screens/filing_screen.h"

// One class carries the behaviour of both versions; they differ in the document name handed to the
// protected constructor, so a change here affects both forms.
class TfrmCSSZNemPri : public TfrmFilings {
public:
    // Delegates with the name fixed to "NEMPRI", so a caller outside the class can't choose
    // another document.
    explicit TfrmCSSZNemPri(const FormCreation& creation)
        : TfrmCSSZNemPri(creation, "NEMPRI")
    {
    }
    bool InitForm(const TfwParams& params) override;
    void RefreshFromMaster() override;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    void ActionNotify(const QString& name, const std::any& data) override;

protected:
    TfrmCSSZNemPri(const FormCreation& creation, const char* document);

private:
    // These overrides stay reachable by virtual dispatch though private here, but not while the
    // base constructor runs, when the overrides of this class aren't yet in effect.
    QString Version() const override;
    int MonthsBack() const override { return 3; }
    bool ShowsArchived() const override { return false; }
    const char* MonthsList() const override;
    bool HasAttachments() const override { return true; }
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    void AddFields(TfwDataSet& rows) override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    QString RecordName() const override;
    void RecordShown() override;
    FieldUse UseOf(const QString& field, int record) const override;
    void FieldChanged(Field& field) override;
    void Normalize(DataSet& record) override;

    char Letter(int record) const; // of the benefit; 'X': unknown
    bool IsNotice() const;
    // Naming the struct in the parameter also declares it, so this header needs no definition; the
    // function body does.
    void AddClaimField(std::vector<Node>& nodes, const struct ClaimField& field, char letter);
    void SetupBenefitPages();
    void ShowIncomeGrid();
    void Recalculate();
    int CopyRecord(); // for another month
    // Returned by value: the definition and each caller need the complete struct, though this
    // declaration doesn't.
    struct SicknessWork DaysOf(char type) const;
    void EditDayRanges(char type);
    void ChooseReason(int reason);

    bool showsReason_ = false;
};

// Overrides nothing, so what differs for "NEMPRI25" has to be decided at run time in the parent.
class TfrmCSSZNemPri25 final : public TfrmCSSZNemPri {
public:
    explicit TfrmCSSZNemPri25(const FormCreation& creation)
        : TfrmCSSZNemPri(creation, "NEMPRI25")
    {
    }
};
