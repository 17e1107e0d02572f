// "Způsobilosti": who needs which examinations, trainings and certificates by when, what is ordered, and what is recorded. The same screen
// is a page below a person, without orders. Its own list are the records.
#pragma once
#include "forms/edit_list.h"
#include "personnel/screens/competence_lists.h"

class TfwButton;

class TfrmPerZpusob final : public TfrmEditList {
public:
    using TfrmEditList::TfrmEditList;
    ~TfrmPerZpusob() override;
    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void DoAfterShow() override;
    void FormClosing() override;
    void RefreshFromMaster() override;
    void RefreshForm() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    bool GetParamValue(const QString& name, Variant& value) override;
    void NewRecord() override;
    void DeleteRecord() override;
    void SwitchPage(int page) override;
    void MapLookupField(QObject* control, QString& keyField, QString& fieldName) override;
    bool PrepareCalledForm(FormCall& call) override;
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;

protected:
    Setup GetSetup() const override;
    QString GetSQL() const override;
    void MakeLists() override;
    std::vector<Node> MakeRecordPage() override;
    void InitNewRow(DataSet& record) override;
    std::optional<QString> GetLookupFilter(const QString& column) const override;
    bool CheckBeforePost(DataSet& record) override;
    void AfterPostHook(DataSet&) override { Changed(kRecords); }
    bool CanAdd() const override { return Rows().Active() && TfrmEditList::CanAdd(); }
    bool ShowOnlyOpenByDefault() const override { return false; }

private:
    enum Page { kPlan, kOrders, kRecords, kPages };
    struct Choice { // above a list
        CustomEdit *day = nullptr, *competence = nullptr, *archived = nullptr;
        Variant node; // of the tree
    };

    // Making it
    void MakePage(Page page, const char* name, const char* caption, QWidget& content, const char* dayCaption);
    QWidget* MakeOrders();
    void MakeStatusChoice(class ChoiceBar& bar);
    void HidePerson();
    void SetUpPrint();

    // What is shown
    bool OfPerson() const { return IsInDetailContainer(); }
    Page CurrentPage() const;
    EditedGrid& ListOf(Page page);
    EditedGrid& CurrentList();
    bool IsInParticipants() const; // they have the focus
    Variant CurrentPerson() const;
    QString StatusCondition() const; // on kdo_ppsId; empty: whatever it is
    QString ConditionsOf(Page page);
    void Load(Page page);
    void ShowToday();
    void PageChanged();
    void ReadAgain(EditedGrid& list); // near the row where the user was
    void Changed(Page page); // the other pages may show something else now
    QStringList SelectedNumbers(const EditedGrid& list, const char* field) const;

    // Choosing a competence
    Choice* ChoiceOf(const QObject* editor);
    void CallTree(CustomEdit& editor, int button);
    bool TakeCompetence(const Variant& node);

    // Actions: competence_actions.cpp
    void RecordResult();
    void ShowHistory();
    void MoveToArchive();
    void CheckRecords();
    void ChooseColours();
    void AddSameCompetence();
    void OrderFromPlan();
    void AddFreely();
    void AddToOrder(const QString& candidates, const Variant& competence); // null: the plan's
    void CopyCurrentOrder();
    void ParticipantsChanged();

    CompetencePlanList plan_{*this};
    CompetenceOrderList orders_{*this};
    ParticipantList participants_{*this, orders_};
    IfwToolBar* participantsBar_ = nullptr;
    TfwPageControl* pages_ = nullptr;
    Choice choices_[kPages];
    CustomEdit* statuses_ = nullptr;
    QString recordConditions_ = QStringLiteral(" AND 1=0");
    bool isLoaded_[kPages] = {}, isOutdated_[kPages] = {};
};
