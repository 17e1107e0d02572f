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
    bool GetParamValue(const QString& name, Variant& value) override; // ":Filter": ChosenKeys()
    void SwitchPage(int page) override;
    void DeleteRecord() override;

protected:
    struct Command {
        QString caption;
        std::function<int()> run; // answers the first new record: it gets the focus; 0: none
        bool ofRecord = false; // works on the current one
        bool ofAccepted = false; // which the office has accepted
        std::function<bool()> fits = {}; // the current one, besides
        bool ofSecond = false; // makes records of the second list: offered while that is in front
    };
    // Records of another kind, on a page before the others. They are built, sent and accepted by the same buttons, and share the batches.
    struct SecondList {
        const FilingType& type;
        EditedGrid& list;
        const char *version, *pageName;
    };
    virtual QString Version() const = 0; // "VPDPP24": of what is sent now
    virtual std::vector<EditColumn> MakeColumns() const = 0; // between "OK" and the batch's
    virtual std::vector<Command> MakeCommands() = 0; // of "Sestavit"
    virtual QString PageName() const { return type_.code; } // "Záznamy ONZ"
    virtual int MonthsBack() const { return 0; } // "Od období" at first
    virtual int FirstShown() const; // the month, or January of the year, that the list begins with
    virtual const char* MoreFields() const { return ""; } // of the list's query: ", a AS b"; ofRecords joins what they need
    virtual const char* MoreTables() const { return ""; }
    virtual void Normalize(DataSet& /*record*/) { } // before each check
    virtual bool HasAttachments() const { return false; }
    virtual std::optional<SecondList> Second() { return {}; }
    virtual void AddPages(TfwPageControl& /*pages*/) { } // further lists, such as the employer's data of a year
    virtual QString RecordName() const; // above the record: the employee
    virtual void AddBelowRecord(QWidget& /*page*/, QBoxLayout& /*rows*/) { } // lists of what belongs to it
    void AddLowerList(QWidget& part, EditedGrid& list); // one of them, which has its grid there: edited like the record
    virtual void RecordShown() { } // or changed, while its page is in front
    virtual int PeriodOfExport() const; // noted with the batch
    virtual bool ShowsArchived() const { return true; } // also records of employments in the archive
    virtual void RecordsBuilt() { } // and shown
    virtual bool ChoosesYear() const { return false; } // in place of "Od období"
    virtual bool ChoosesMonth() const { return false; } // and shows no other
    virtual const char* MonthsList() const { return ChoosesMonth() ? "months" : "periods"; } // "months" is the screen's own
    virtual void AddBelowBar(QWidget& /*place*/) { } // further choices
    virtual bool ConfirmExport(const std::vector<int>& records); // asks when some are faulty
    virtual bool HasFaulty(const std::vector<int>& records); // also unchecked ones
    virtual void Export(bool toFile);
    virtual void Accept();
    virtual bool DeletesSent() const { return type_.IsOfReport(); } // after a question
    const TfwStyle* StyleOf(int record, const TfwGridColumn& column) const override; // "OK" is red

    void RowSaved() override;

    // For them
    const FilingType& Type() const { return type_; }
    int FirstPeriod() const { return from_; }
    int CurrentKey() const; // 0: there is no record
    bool IsChangeable(int record) const { return ValueAt(record, "Editable").ToBool(); }
    void CheckRecordAgain(); // what belongs to it has changed
    void ReadAgain(bool staysSelected = false); // all lists
    std::vector<int> ChosenRecords(); // none: the user was told. Throws when some are gone
    FindingList& Findings() { return findings_; }
    BatchList& Batches() { return batches_; }
    const BatchList& Batches() const { return batches_; }
    Node PickButton(const char* name, const char* keyField, const char* call); // takes values from a record of another screen
    QString ChosenKeys() const; // for reports: of the record's page, else of the list; "0": none
    const QStringList& ConfirmedStates() const { return confirmed_; } // in which the user wants a record to be deleted
    // The user picks from a query whose first column is hidden and answers.
    static QStringList Choose(const QString& caption, const QString& sql, const std::vector<TfrmShdSelectGrid::Column>& columns);

private:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    QString CaptionOf(const QString& column) const;
    FieldUse UseOf(const QString& field, int record) const override;
    QString WhyKept() const override;
    bool CanAdd() const override { return false; } // they are built
    bool CheckBeforePost(DataSet& row) override;
    void AfterPostHook(DataSet& row) override;
    void ApplyRowRules() override;
    void MakeBar();
    void MakePages();
    bool ShowsRecords() const; // the list or one of them, not a further page
    bool ShowsSecond() const;
    const FilingType& ShownType() { return ofSecond_ ? Second()->type : type_; } // of the list that is, or was last, in front
    EditedGrid& ShownList() { return ofSecond_ ? Second()->list : *this; }
    bool ConfirmDeletion();
    void PageChanged();
    void Build(const Command& command);
    int ChosenPeriod() const;
    void ChooseFirstPeriod();
    void ShowFrom(int period);
    void ReadLists(); // again: their batches changed
    void ReadBelowRecord(); // the register, too, changes what belongs to it
    void TellReplaced();
    void ShowBatchOfRecord();
    QWidget& OwnPage(char letter) const; // 'G' the list, 'F' the record

    const FilingType& type_;
    mutable std::vector<EditColumn> columns_;
    const QByteArray key_;
    FindingList findings_;
    AttachmentList attachments_;
    BatchList batches_;
    TfwPageControl* outer_ = nullptr;
    class TfwTabSheet* records_ = nullptr; // its page with the list and the record
    bool ofSecond_ = false;
    QStringList confirmed_;
    QStringList replaced_; // by the register, in records that came back
    CustomEdit* title_ = nullptr; // the record's name and state
    CustomEdit* cboObdobi_ = nullptr;
    TfwButton *btnSestavit_ = nullptr, *btnExport_ = nullptr, *btnXml_ = nullptr, *btnPrijato_ = nullptr;
    std::vector<std::pair<QAction*, Command>> commands_;
    std::vector<std::pair<EditedGrid*, IfwToolBar*>> lower_; // lists below the record
    int from_ = 0;
};
