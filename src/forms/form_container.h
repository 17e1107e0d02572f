// One window with several screens that work together, and what an inner screen asks of it.
#pragma once
#include "forms/mdi_form.h"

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
    virtual void ShowInnerForm(const QString& formName) = 0;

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
    void CallInitialization(const TfwParams& params) override; // to the master, else to the active inner screen

    TfwMDIForm* GetActiveForm() const { return activeForm_; }
    virtual void SetActiveForm(TfwMDIForm* form);
    virtual void ActionNotify(const QString& name, const std::any& data); // to the active inner screen
    virtual void ContainerActivated(bool /*active*/) { }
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
    void ShowInnerForm(const QString&) override { }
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
    virtual void ShowContainer() { ShowInWorkArea(); }
    void DoClose() override;

    // Inner screens, in the order of their registration
    const std::vector<std::unique_ptr<TfwIFInfo>>& InnerForms() const { return inner_; }
    TfwIFInfo* FindInnerForm(const QString& formName) const; // nullptr when there is none
    TfwIFInfo* FirstToShow() const; // as the opener asks; nullptr: he doesn't
    bool CanShowInnerForm(const TfwIFInfo& inner) const; // by the groups asked for and the user's rights
    bool CreateInnerForm(TfwIFInfo& inner);
    bool InitializeInnerForm(TfwIFInfo& inner, bool repeated);
    bool IsCalledContainer() const { return context_.CallingForField; }

private:
    void TakeParams(const TfwParams& params, const std::vector<TfwParams>& paramSets);
    bool IsGroupIncluded(const QString& group) const;
    bool ActsAsCalledForm(const TfwIFInfo& inner) const;
    IfwCallerForm* Caller() const;

    const ContainerInfo& info_;
    TfwFormCreationInfo context_; // who called the container
    int instance_ = 0;
    std::vector<std::unique_ptr<TfwIFInfo>> inner_;
    QPointer<TfwMDIForm> activeForm_;
    QPointer<DataSet> masterDataSet_;
    TfwProperties params_;
};
