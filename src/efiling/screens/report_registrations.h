// "JMHZ - Registrace zaměstnance": what the authority is told of employments, and those announced before they begin.
#pragma once
#include "efiling/employer_report/registrations.h"
#include "efiling/screens/filing_screen.h"

// Joins two editable lists in one filings screen: the base class runs the records and asks Second
// for the nested list of announcements, whose rows are edited in the grid itself. Commands feed
// both lists, and the nested list turns back to the screen for the period and the confirmed
// states.
class TfrmJMHZRegZec final : public TfrmFilings {
public:
    explicit TfrmJMHZRegZec(const FormCreation& creation);
    bool InitForm(const TfwParams& params) override;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

private:
    class AnnouncementList final : public EditedGrid { // edited in the grid itself
    public:
        explicit AnnouncementList(TfrmJMHZRegZec& form)
            : EditedGrid(static_cast<TfwMDIForm&>(form))
            , screen_(form)
        {
        }
        // Gives 0 for an empty list instead of reading a row that is not there; the commands pass
        // that 0 on.
        int CurrentKey() const { return Rows().IsEmpty() ? 0 : int(Rows().Value("jmhpId").ToInt()); }

    private:
        Setup GetSetup() const override;
        QString GetSQL() const override;
        // Rows come from the Announce command, not from typing into the grid.
        bool CanAdd() const override { return false; }
        FieldUse UseOf(const QString& field, int record) const override;
        bool CheckBeforePost(DataSet& row) override;
        QString WhyKept() const override;
        TfrmJMHZRegZec& screen_;
    };

    QString Version() const override { return QString::fromLatin1(kRegistrationDocument); }
    int MonthsBack() const override;
    bool HasAttachments() const override { return true; }
    std::optional<SecondList> Second() override;
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    void RecordShown() override;
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override;
    void FieldChanged(Field& field) override;
    int Build(ReportedAction action);
    int Announce();
    QStringList ChooseEmployments(ReportedAction action);
    void FillForLabourOffice();
    void TakeInsurer(const IfwAbstractData& subject);

    // Holds a reference to this form, so it must not outlive it; as a member it is destroyed
    // before the base class.
    AnnouncementList announcements_{*this};
    // Starts at 0, so the first record with another key brings up the first page.
    int shown_ = 0; // the record whose pages are in front
};
