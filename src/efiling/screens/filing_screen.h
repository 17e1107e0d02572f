// The screen of one kind of documents for an office: their list from a month on, one of them with its findings, and the batches that
// carried them. What differs between kinds is their type, a table of columns, the record's groups, and how records are made.
#pragma once
#include "efiling/filing.h"
#include "efiling/screens/filing_lists.h"
#include "forms/edit_list.h"
#include "forms/select_grid.h"

class QAction;
class TfwButton;
class TfwPageControl;

class TfrmFilings : public TfrmEditList {
public:
    TfrmFilings(const FormCreation& creation, const FilingType& type);
    ~TfrmFilings() override;
    bool InitForm(const TfwParams& params) override;
    void FormClosing() override;
    void UpdateActionStates() override;
    void SwitchPage(int page) override;
    void DeleteRecord() override;

protected:
    struct Command {
        const char* caption;
        std::function<int()> run; // answers the first new record: it gets the focus; 0: none
        bool ofRecord = false; // works on the current one
        bool ofAccepted = false; // which the office has accepted
        std::function<bool()> fits = {}; // the current one, besides
    };
    virtual QString Version() const = 0; // "VPDPP24": of what is sent now
    virtual std::vector<EditColumn> MakeColumns() const = 0; // between "OK" and the batch's
    virtual std::vector<Command> MakeCommands() = 0; // of "Sestavit"
    virtual QString PageName() const { return type_.code; } // "Záznamy ONZ"
    virtual int MonthsBack() const { return 0; } // "Od období" at first
    virtual const char* MoreFields() const { return ""; } // of the list's query: ", a AS b"; ofRecords joins what they need
    virtual const char* MoreTables() const { return ""; }
    virtual void Normalize(DataSet& /*record*/) { } // before each check
    virtual bool HasAttachments() const { return false; }
    virtual void AddPages(TfwPageControl& /*pages*/) { } // further lists, such as the employer's data of a year
    virtual QString RecordName() const; // above the record: the employee
    virtual void AddBelowRecord(QWidget& /*page*/, QBoxLayout& /*rows*/) { } // lists of what belongs to it
    virtual void RecordShown() { } // or changed, while its page is in front
    virtual int PeriodOfExport() const; // noted with the batch
    virtual bool ChoosesYear() const { return false; } // in place of "Od období"
    virtual bool ConfirmExport(const std::vector<int>& /*records*/) { return true; }
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override; // "OK" is red

    // For them
    const FilingType& Type() const { return type_; }
    int FirstPeriod() const { return from_; }
    int CurrentKey() const; // 0: there is no record
    bool IsChangeable(int record) const { return ValueAt(record, "Editable").ToBool(); }
    void CheckRecordAgain(); // what belongs to it has changed
    // The user picks from a query whose first column is hidden and answers.
    static QStringList Choose(const QString& caption, const QString& sql, const std::vector<TfrmShdSelectGrid::Column>& columns);

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    FieldUse UseOf(const QString& field, int record) const override;
    QString WhyKept() const override;
    bool CanAdd() const override { return false; } // they are built
    bool CheckBeforePost(DataSet& row) override;
    void RowSaved() override;
    void ApplyRowRules() override;
    void MakeBar();
    void MakePages();
    bool ShowsRecords() const; // the list or one of them, not a further page
    void PageChanged();
    void Build(const Command& command);
    int ChosenPeriod() const;
    void ChooseFirstPeriod();
    void ShowFrom(int period);
    void ReadAgain();
    std::vector<int> ChosenRecords() const; // none: the user was told
    void Export(bool toFile);
    void Accept();
    void ShowBatchOfRecord();
    QWidget& Page(char letter) const; // 'G' the list, 'F' the record

    const FilingType& type_;
    mutable std::vector<EditColumn> columns_;
    const QByteArray key_;
    FindingList findings_;
    AttachmentList attachments_;
    BatchList batches_;
    TfwPageControl* outer_ = nullptr;
    CustomEdit* title_ = nullptr; // the record's name and state
    CustomEdit* cboObdobi_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr, *btnXml_ = nullptr, *btnPrijato_ = nullptr;
    std::vector<std::pair<QAction*, Command>> commands_;
    int from_ = 0;
};
