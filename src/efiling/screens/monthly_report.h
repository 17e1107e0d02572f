// "JMHZ - Měsíční hlášení": what the authority is told of each employment in a month, from its building to the authority's answer.
#pragma once
#include "efiling/employer_report/monthly_status.h"
#include "efiling/screens/filing_screen.h"

class QLabel;

class TfrmJMHZMesZec final : public TfrmFilings {
public:
    explicit TfrmJMHZMesZec(const FormCreation& creation);
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void RefreshForm() override;
    void FormClosing() override;
    void UpdateActionStates() override;
    bool GetParamValue(const QString& name, Variant& value) override; // ":Filter": the form to be printed
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

private:
    // What belongs to a form, or to the month: always edited.
    class PartList final : public EditedGrid {
    public:
        PartList(TfrmJMHZMesZec& form, const Setup& setup)
            : EditedGrid(static_cast<TfwMDIForm&>(form))
            , report_(form)
            , setup_(setup)
        {
        }
        void Show(const QString& sql); // its rows
        void MakePage(QWidget& page, const std::vector<Node>& groups); // of the row's fields, below the grid

    private:
        Setup GetSetup() const override { return setup_; }
        QString GetSQL() const override { return sql_; }
        void MakeLists() override;
        std::optional<QString> GetLookupFilter(const QString&) const override { return {}; } // the authority's codes know no validity
        bool CanAdd() const override { return false; }
        QString WhyKept() const override { return QStringLiteral("Řádek patří k hlášení a nelze ho zrušit."); }
        void RowSaved() override;
        TfrmJMHZMesZec& report_;
        const Setup setup_;
        QString sql_;
    };

    QString Version() const override { return {}; }
    QString PageName() const override { return QStringLiteral("MESZEC"); }
    bool ChoosesMonth() const override { return true; }
    int FirstShown() const override;
    bool DeletesSent() const override { return false; }
    const char* MoreFields() const override;
    const char* MoreTables() const override;
    std::vector<EditColumn> MakeColumns() const override;
    void MakeLists() override;
    std::optional<QString> GetLookupFilter(const QString&) const override { return {}; }
    FieldUse UseOf(const QString& field, int record) const override;
    std::vector<Node> MakeRecordPage() override;
    std::vector<Command> MakeCommands() override;
    void AddBelowBar(QWidget& place) override;
    void AddPages(TfwPageControl& pages) override;
    void AddBelowRecord(QWidget& page, QBoxLayout& rows) override;
    void RecordShown() override;
    void RecordsBuilt() override;
    bool CheckBeforePost(DataSet&) override { return true; }
    void AfterPostHook(DataSet& row) override;

    void CheckShown(); // the form whose parts were changed
    int Compile(char kind);
    bool Check(bool asks); // tells the findings; false: they keep the user from going on
    void Send(char kind);
    void Export(bool toFile) override;
    void Accept() override;
    QString BatchButton(const QString& column, int record) const; // its caption; empty: there is none
    void PressBatch(const QString& column);
    void AskState(int batch, const QString& identifier);
    void ShowErrorsOfForm();
    void ShowErrorsOfReport(bool tellsNone);
    void ChooseParts(); // as they are offered at first
    bool IsChosen(const char* part) const;
    void ShowSummary();

    PartList dependants_, periods_, summary_;
    int shown_ = 0; // the form whose parts are read
    QStringList selected_; // employments whose forms were, before they were compiled again
    int shownMonth_ = 0; // whose summary
    QLabel* unreported_ = nullptr; // names earlier months without a report
};
