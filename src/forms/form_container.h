// One window with several screens that work together, and what an inner screen asks of it.
#pragma once
#include "controls/page_control.h"
#include "forms/mdi_form.h"

class QShortcut;

// By the container's name from GetFormContainer(screen).
class IfwFormContainer {
public:
    virtual ~IfwFormContainer() = default;

    // The detail screens below the master
    virtual bool GetDetailEnabled() const = 0;
    virtual void SetDetailEnabled(bool enabled) = 0;
    virtual bool GetDetailVisible() const = 0;
    virtual void SetDetailVisible(bool visible) = 0;
    virtual void RefreshActiveDetail() = 0; // it follows the master's current record
    virtual QString GetActiveDetailName() const = 0; // empty when there is none
    virtual void SetInnerFormEnabled(const QString& formName, bool enabled) = 0;
    virtual void ShowInnerForm(const QString& formName, bool takesFocus = true) = 0;

    // The master screen and its current record
    virtual bool IsMasterForm(const TfwMDIForm& form) const = 0; // every screen, where nothing is master and detail
    virtual DataSet* GetMasterDataSet() const = 0;
    virtual void SetMasterDataSet(DataSet* dataSet) = 0; // by the master, while it initialises
    virtual bool MasterFieldExists(const QString& name) const = 0;
    virtual Variant GetMasterFieldValue(const QString& name) const = 0; // null while it inserts a record
    virtual bool IsMasterInserting() const = 0;
    virtual bool IsMasterEmpty() const = 0;
    virtual bool RefreshMaster(bool soft) = 0;
    virtual int GetMasterHeight() const = 0;
    virtual void SetMasterHeight(int height) = 0;

    // What the screens tell each other: values, and callbacks such as "fc_AfterMasterSeek" and "fc_DetailChanged".
    //   container->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmSrazky::FollowMaster);
    virtual TfwProperties& Params() = 0;
    Variant GetParam(const QString& name) { return Params().GetValue(name); }
    void SetParam(const QString& name, const Variant& value) { Params().SetValue(name, value); }
    virtual void FireCallbacks(const QString& name) { Params().FireCallbacks(name); }
};

// An inner screen and its place.
struct TfwIFInfo {
    const InnerFormInfo& registration;
    TfwParams params; // for its opening
    QWidget* host = nullptr; // made by the container's kind, for those that the user may see
    QPointer<TfwMDIForm> form = {}; // made when it is first shown
};

// The base of all containers. The kinds decide where the inner screens stand and which of them is shown.
class TfwFormContainer : public TfwAdvancedForm, public IfwFormContainer {
public:
    TfwFormContainer(const ContainerInfo& info, TfwFormCreationInfo context);
    ~TfwFormContainer() override;
    bool CloseQuery() override;

    // Opens a container of the class. False: refused, the user was told.
    static bool CreateContainer(const ContainerClass& create, const ContainerInfo& info, const TfwFormCreationInfo& context,
        const TfwParams& params, const std::vector<TfwParams>& paramSets);
    static void TrackActive(TfwAdvancedForm& window); // it is the active window now

    const ContainerInfo& Info() const { return info_; }
    QString GetFormName() const override;
    TfwAdvancedForm& GetFrontForm() override;
    void CallInitialization(const TfwParams& params) override; // the master's data are read again, else those of what is shown

    TfwMDIForm* GetActiveForm() const { return activeForm_; }
    virtual void SetActiveForm(TfwMDIForm* form);
    virtual void ActionNotify(const QString& name, const std::any& data); // to the active inner screen
    virtual void ContainerActivated(bool /*active*/) { }
    virtual void NotifyApplicationActivated(bool active); // to the active inner screen
    void SaveContainerLayout(); // what the kind keeps besides the layouts of its screens
    void DeleteContainerLayout();
    virtual TfwMDIForm* GetMasterForm() const { return nullptr; }
    virtual void RegisterInnerForm(TfwMDIForm& form); // it was made, its data aren't open yet
    virtual void UpdateInnerToolbars();
    virtual bool SettleDetails(bool /*canStay*/) { return true; } // before the master leaves its record; false: something is unsaved there
    virtual bool IsDocking() const { return false; } // screens side by side, each with its own toolbar

    bool GetDetailEnabled() const override { return true; }
    void SetDetailEnabled(bool) override { }
    bool GetDetailVisible() const override { return false; }
    void SetDetailVisible(bool) override { }
    void RefreshActiveDetail() override { }
    QString GetActiveDetailName() const override { return {}; }
    void SetInnerFormEnabled(const QString&, bool) override { }
    void ShowInnerForm(const QString& /*formName*/, bool /*takesFocus*/ = true) override { }
    bool IsMasterForm(const TfwMDIForm&) const override { return true; }
    DataSet* GetMasterDataSet() const override;
    void SetMasterDataSet(DataSet* dataSet) override;
    bool MasterFieldExists(const QString&) const override { return false; }
    Variant GetMasterFieldValue(const QString&) const override { return {}; }
    bool IsMasterInserting() const override { return false; }
    bool IsMasterEmpty() const override { return true; }
    bool RefreshMaster(bool) override { return false; }
    int GetMasterHeight() const override { return 0; }
    void SetMasterHeight(int) override { }
    TfwProperties& Params() override { return params_; }

protected:
    // Opening, in this order
    virtual bool PrepareInnerForms() = 0; // gives them their places and makes the first ones; false ends the opening
    virtual bool InitializeInnerForms(bool repeated) = 0; // those shown
    virtual void ShowContainer();
    virtual std::vector<TfwMDIForm*> FormsToShow() const; // those that hear of it before and after: the master, else the active one
    void DoClose() override;

    // Inner screens, in the order of their registration
    const std::vector<std::unique_ptr<TfwIFInfo>>& InnerForms() const { return inner_; }
    TfwIFInfo* FindInnerForm(const QString& formName) const; // nullptr when there is none
    TfwIFInfo* FirstToShow() const; // as the opener asks; nullptr: he doesn't
    bool CanShowInnerForm(const TfwIFInfo& inner) const; // by the groups asked for and the user's rights
    bool CreateInnerForm(TfwIFInfo& inner);
    bool InitializeInnerForm(TfwIFInfo& inner, bool repeated);
    bool IsCalledContainer() const { return context_.CallingForField; }
    bool IsGroupIncluded(const QString& group) const;
    TfwTabSheet& AddSheet(TfwPageControl& pages, int index); // a page for the screen of that number
    TfwIFInfo& InnerFormOf(const TfwTabSheet& sheet) const { return *inner_.at(size_t(sheet.Tag)); }
    virtual void GoToOtherPart() { } // Ctrl+F6
    static void FocusForm(TfwMDIForm* form); // nothing for none
    static QShortcut* AddKey(QWidget& part, const QKeySequence& keys, std::function<void()> run); // while the focus is in that part
    static void TellNoRight(const QString& name = {}); // none may be shown, or that one
    IfwFormStorage& Storage(); // what is added here is kept with the container

private:
    void TakeParams(const TfwParams& params, const std::vector<TfwParams>& paramSets);
    bool ActsAsCalledForm(const TfwIFInfo& inner) const;
    IfwCallerForm* Caller() const;

    const ContainerInfo& info_;
    TfwFormCreationInfo context_; // who called the container
    int instance_ = 0;
    std::vector<std::unique_ptr<TfwIFInfo>> inner_;
    QPointer<TfwMDIForm> activeForm_;
    QPointer<DataSet> masterDataSet_;
    TfwProperties params_;
    std::unique_ptr<TfwFormStorage> storage_; // none: this kind keeps nothing
};

// A text in the status bar for as long as it lives.
class StatusText {
public:
    explicit StatusText(const QString& text);
    ~StatusText();
    StatusText(const StatusText&) = delete;

private:
    QString before_;
};
