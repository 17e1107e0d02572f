// The usual list that is edited in its grid, mostly below the record that its rows belong to. A query, a table of columns and its
// rules are all that a screen adds; docs/forms.md has an example to copy. What belongs to a person or a subject and opens on its
// own too: payroll/screens/owned_list.h.
#pragma once
#include "forms/edited_grid.h"
#include "forms/mdi_form.h"

class TfwPageControl;
class TfwTabSheet;

class TfrmEditList : public TfwMDIForm, protected EditedGrid {
public:
    explicit TfrmEditList(const FormCreation& creation)
        : TfwMDIForm(creation)
        , EditedGrid(static_cast<TfwMDIForm&>(*this))
    {
    }
    ~TfrmEditList() override;

    bool InitForm(const TfwParams& params) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    void CallInitialization(const TfwParams& params) override; // a row that is being typed stays
    void FormClosing() override;
    void RefreshForm() override;
    void ActionNotify(const QString& name, const std::any& data) override;
    void UpdateActionStates() override;
    void NewRecord() override;
    void DeleteRecord() override;
    void SwitchPage(int page) override;
    bool PrepareCalledForm(FormCall& call) override; // code lists: the one that the column picks from

    virtual void RefreshFromMaster(); // another record is current there: its rows, from the first one
    void ToggleNotEnded();

protected:
    virtual std::vector<Node> MakeRecordPage() { return {}; } // the current row, on a page of its own
    bool CanAdd() const override { return HasMaster(); }
    virtual bool ShowOnlyOpenByDefault() const { return true; }
    virtual const char* NotEndedText() const { return "neukončené"; }
    // Columns and captions that depend on whose rows they are: fitted when the owner's kind changes, else users arrange them.
    virtual int GetOwnerKind() const { return 0; }
    virtual void FitColumns(int /*ownerKind*/) { }

    // For them
    Variant MasterValue(const char* field) const; // null while the master has no record
    bool HasMaster() const; // it has a record that is stored
    void RefreshMaster(); // it shows what was written with the row; once the present event is over
    bool IsOnlyNotEnded() const { return onlyNotEnded_; }
    QString ValidityCondition() const; // " AND Platnost > 0" then
    Node Picker(const char* column, const QString& caption) const; // on the record page: as in the grid, where it may be hidden
    void PostOnLeaving(); // the grid: for lists whose CheckPendingChanges asks nothing
    bool IsRecordPage() const; // it is in front
    void Enable(const char* control, bool enabled); // on the record page
    void TypeIntoNew(int first, int key = 0); // ShowNewRows, and one types there

private:
    void BuildRecordPage(std::vector<Node> page, const Setup& setup);
    void ShowPage(bool ofRecord);
    void FocusPage(); // where one types first
    void FollowMaster(Variant&) { RefreshFromMaster(); }
    void ShowSwitch();
    void OpenInputs() override;
    void ApplyRules() override;
    void FitToOwner(bool again = false);

    TfwPageControl* pages_ = nullptr;
    std::optional<int> ownerKind_;
    bool onlyNotEnded_ = true, hasSwitch_ = false;
};
