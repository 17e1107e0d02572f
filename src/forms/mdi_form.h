// The base of every screen in the work area. What a screen overrides is in the order in which it usually needs it; docs/forms.md
// tells when each operation is called.
#pragma once
#include "core/tools.h"
#include "forms/advanced_form.h"
#include "forms/caller_form.h"
#include "forms/forms_sys.h"
#include "forms/toolbar.h"
#include "shell/screens.h"

class IfwFormContainer;
class IfwFormStorage;
class TfrmFilterParams;
class TfwFormStorage;
class TfwToolBarProxy;

// What a screen is made for. Constructors hand it on: `using TfwMDIForm::TfwMDIForm;`
struct FormCreation {
    QString formName;
    TfwFormContainer* container = nullptr; // the screen is one of its inner forms
    TfwFormCreationInfo context;
    bool reusable = false; // there is one window of it at most
};

class TfwMDIForm : public TfwAdvancedForm, public IfwScreen, public IfwCallerForm, public IfwParamProvider, public IfwAbstractData {
public:
    explicit TfwMDIForm(const FormCreation& creation);
    ~TfwMDIForm() override;

    // Opening. False ends it without a message.
    virtual bool InitForm(const TfwParams&) { return true; } // once: make controls and data sets, RegisterGrids
    virtual bool ApplyCallParams(const TfwParams&, bool /*repeated*/) { return true; } // at every opening: open the data
    virtual void DoBeforeShow() { }
    virtual void DoAfterShow() { }
    virtual void FormClosing() { } // data sets are still open

    // Life among others
    void ActionNotify(const QString&, const std::any&) override { } // "can_AfterLocalize", names of actions
    virtual void ActiveChanged(bool /*active*/) { }
    virtual void UpdateActionStates(); // an override calls it first, then shows and enables its actions
    virtual bool HandlesEnterKey() const { return true; } // Enter goes to the next control
    virtual QWidget& FocusPanel() { return Client(); } // whose first editor has the focus where there is no list
    virtual void ViewerHook() { } // a detail follows the master's current record
    virtual bool ViewerFlag() const { return false; } // the record page is in front
    // Saves or gives up what is unsaved, as the user says. `canStay`: he may also go back to it. False: he stays, or it was refused.
    virtual bool CheckPendingChanges(bool canStay);
    virtual bool SettleForRun(); // before the payroll works on everybody's data; false: the user stays
    virtual bool HasUnsavedInput() const; // also what is just being typed

    // Records. The defaults act on the data set of the main grid.
    void NewRecord() override;
    void SaveRecord() override;
    void CancelRecord() override;
    void DeleteRecord() override; // asks, then DeleteCurrentRecord for each selected row, in a transaction
    virtual bool DeleteCurrentRecord();
    void FirstRecord() override { Go(ListControl::Move::First); }
    void PriorRecord() override { Go(ListControl::Move::Prior); }
    void NextRecord() override { Go(ListControl::Move::Next); }
    void LastRecord() override { Go(ListControl::Move::Last); }
    void TreeStateChanged() override; // locks and unlocks editing
    void ExpandAll() override;
    void CollapseAll() override;
    void RefreshForm() override;
    void ShowOthers(); // refreshes for another month: nobody is told that the record shown has gone
    virtual bool RefreshData(bool soft); // soft: only the current record
    virtual void RefreshUnasked(); // by a timer: what is typed or selected, the current row and the scrolling stay
    virtual bool LocateKey(const Variant& key);
    virtual bool IsInserting() const;
    virtual bool IsEditing() const;
    bool IsDataEmpty() const override;
    int GetRecordCount() const override;
    bool FieldExists(const QString& name) const override;
    Variant GetFieldValue(const QString& name) const override; // null when there is no such field
    bool LocateField(const QString& name, const Variant& value) override;
    IfwDEO* GetDataEngine() const override;

    // Values for macros in SQL texts: "MDST_field" and "MINT_name" read the master or the caller.
    bool GetParamValue(const QString& name, Variant& value) override;

    // Calling other forms, and being called
    void ReturnValue() override; // hands the current record to the caller and closes
    bool AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check) override;
    virtual void ApplyCalledFormState(); // called to choose: nothing is edited here
    virtual std::unique_ptr<IfwAbstractData> CreateAbstractData(DataSet* dataSet, QString& keyField);
    QObject* GetLookupColumn() const override { return lookupColumn_; }
    void SetLookupColumn(QObject* column) override;
    QString GetCallerCaption() const override;
    void SetCalledForm(TfwAdvancedForm* form) override { calledForm_ = form; }
    void ClearCalledForm(TfwAdvancedForm* form) override;
    IfwAbstractData* GetAbstractData() override { return this; }

    // Layouts and tools of the main grid
    virtual void LoadStoredLayouts();
    virtual QString GetStoreItem(int /*store*/) const { return {}; } // the condition under which a store is kept
    virtual QString GetStoreCondition() const { return {}; }
    void SaveLayout() override;
    void SaveLayoutTo() override;
    void LoadLayout() override;
    void DeleteLayout() override;
    void ShowGridConfig() override;
    void PreviewGrid() override;
    virtual void ExportGrid(int kind, bool openDirectly); // 0 workbook, 1 HTML, 2 XML, 3 text
    virtual QWidget* GetPrintControl() const { return GetMainGrid(); }
    virtual bool GridOptionEnabled() const { return false; }
    virtual bool ControlsGridEditing(const QWidget&) const { return true; } // the lock switches the grid's editing
    virtual bool HasMainGrid() const;
    void ClearGridFilter();

    // For screens
    void RegisterGrids(std::initializer_list<QWidget*> grids); // looks, layouts; the first becomes the main grid
    QWidget* GetMainGrid() const; // on which the active toolbar works; nullptr: none
    DataSet* GetDataSet() const; // behind it
    virtual DataSet* GetGridDataSet() const { return GetDataSet(); }
    virtual QString GetMainDataSetName() const;
    IfwToolBar& ToolBar() const; // its own
    IfwToolBar& ActiveToolBar() const; // its own, or that of a part of the screen
    IfwToolBar& AddToolBar(QWidget& part); // a further one
    QMenu* GetContextViewsMenu() const; // nullptr: it has none
    QWidget& Client() const { return *client_; } // below the toolbar: put the controls here
    IfwFormStorage& Storage() const;
    TfrmFilterParams& FilterParams(); // asks for what narrows the lists; made when it is first needed
    TfrmFilterParams* AskedParams() const; // nullptr while its queries have no questions
    void LoadStoreItems(const std::vector<int>& stores);
    void ApplySQLMacros(); // the stored condition with the values of now
    void UpdateToolbar() override;
    void TellContext(bool closing = false); // another of its lists is in front, or none any more
    void SuspendToolbarUpdate(bool suspend) { toolbarUpdateSuspended_ = suspend; }
    bool IsToolbarUpdateSuspended() const override { return toolbarUpdateSuspended_; }

    QString GetFormName() const override { return creation_.formName; }
    QString GetStoredName() const
    {
        return storedName_.isEmpty() ? GetFormName() : storedName_;
    } // whose description, filters and layouts it has
    const QString& GetFormID() const { return formID_; }
    const QString& GetFormViewID() const { return formViewID_; } // under which layouts are kept
    bool IsEditable() const { return editable_; } // by the user's right on the form
    bool IsCalledForm() const { return creation_.context.CallingForField; }
    bool IsContextFilterActive() const { return IsCalledForm() && creation_.context.ContextView; }
    bool IsInDetailContainer() const; // hosted, and not as the master
    TfwFormContainer* Container() const { return creation_.container; }
    IfwCallerForm* Caller() const;
    const Variant& CallFilterID() const { return ctxDefaultFilter_; } // the filter that the context view asks for
    bool SkipsDefaultFilter() const { return ctxNoDefaultFilter_; }

    // For the framework
    bool StoresPosition() const override { return !creation_.container; }
    TfwAdvancedForm& GetFrontForm() override;
    void CallInitialization(const TfwParams& params) override; // stays on its record
    bool SetActiveToolBar(IfwToolBar* toolbar); // false: unsaved changes of the one before
    bool Activate(); // it became the active screen; false: input in the one before keeps the user there
    // The grid round it gets its toolbar. False: unsaved changes of the one before refuse that.
    virtual bool FocusEntered(QWidget& control);
    void FocusContent(); // where the user was, else its list, else its first editor
    QWidget* WhereUserWas() const; // while its window comes forward: the control that had the focus there; nullptr: none, or it is in front
    // The steps of docs/forms.md. False: the form is gone.
    static bool CreateFormInstance(const MDIFormClass& create, const FormCreation& creation, const TfwParams& params);
    static TfwMDIForm* CreateInnerForm(const MDIFormClass& create, const FormCreation& creation, QWidget& host, const TfwParams& params);
    bool ActivateInnerForm(const TfwParams& params, bool repeated);

    bool CloseQuery() override;

protected:
    void DoClose() override;
    void keyPressEvent(QKeyEvent* event) override;
    // Runs DeleteCurrentRecord in a transaction. False: nothing was deleted; `problem` is what to tell the user afterwards.
    bool DeleteInTransaction(QString& problem);
    ListControl* MainList() const; // of the main grid; nullptr: none
    // For a screen that shows one stored form after another: its lists are deleted, the next ones are those of `name`. Empty: of its own.
    void ShowStoredForm(const QString& name);
    void ApplyGridEditing(bool readOnly);
    static bool TellWhenGone(const Variant& shown, const Variant& now); // keys of the current record before and after it was read again
    bool HasStoredLayout() const; // of the user, or a default one
    bool PostPending(); // without a question: for CheckPendingChanges of screens that save so what is typed
    std::function<void()> SavePosition() const; // puts focus and scrolling of the main grid back

private:
    struct ContextView;
    Variant KeyOfRecord() const; // null without one
    bool Prepare(const TfwParams& params);
    bool Show(const TfwParams& params);
    void Discard();
    bool InitContext(const TfwParams& params);
    bool OpenData(const TfwParams& params, bool repeated);
    QString LayoutKey() const;
    QString ListTitle() const; // of what is printed and exported
    std::vector<TfwToolBarProxy*> ToolBars() const;
    void SetReadOnlyAccess();
    void BindCaller();
    bool ChooseRow();
    void SetUpCaption(const TfwParams& params);
    bool MasterParam(const QString& name, Variant& value) const;
    bool CallerParam(const QString& name, Variant& value) const;
    QString ContextFilter();
    void LoadContextViews();
    void ShowFittingContextViews();
    void OpenContextView(const ContextView& view);
    void Go(ListControl::Move move);
    bool FocusMainGrid(); // false: the editor in a cell holds something that was refused
    void UpdateReturnValueAction();

    FormCreation creation_;
    QWidget* client_;
    std::unique_ptr<TfwToolBarProxy> ownToolbar_;
    std::vector<std::unique_ptr<TfwToolBarProxy>> childToolbars_;
    TfwToolBarProxy* activeToolbar_;
    std::unique_ptr<TfwFormStorage> storage_;
    TfrmFilterParams* filterParams_ = nullptr;
    std::vector<QPointer<QWidget>> grids_;
    QString formID_, formViewID_, storedName_;
    int instance_ = 0;
    bool editable_ = true, initialized_ = false, created_ = false, shownOnce_ = false, toolbarUpdateSuspended_ = false;
    bool waits_ = false; // for a called form
    bool followsFocus_ = false;
    bool showsOthers_ = false;
    QPointer<QWidget> lastFocus_;
    QPointer<QObject> lookupColumn_;
    QObject contextViewSentinel_; // waits in place of a column while a context view is open
    QPointer<TfwAdvancedForm> calledForm_;
    std::unique_ptr<IfwAbstractData> ownData_; // what a caller reads
    QString returnKeyField_;
    Variant ctxDefaultFilter_;
    QString ctxFilterText_;
    bool ctxNoDefaultFilter_ = false;
    std::vector<std::shared_ptr<ContextView>> contextViews_;
};

TfwMDIForm* GetActiveMDIForm(); // inside a container its active inner form; nullptr when there is none
TfwMDIForm* FindMDIForm(QWidget* control); // the screen on which it stands; nullptr in dialogs and panels
IfwFormContainer* GetFormContainer(const TfwMDIForm& form); // nullptr for a screen of its own
// "Pracovní poměry -> Osoby", cut to what fits into the main window's title beside its own text.
QString CaptionPath(const QString& left, const QString& right);
// The title of a window that was made for `context`; `instance`: its number among those of its name.
QString OpeningCaption(const QString& own, int instance, const TfwFormCreationInfo& context, const TfwParams& params);
