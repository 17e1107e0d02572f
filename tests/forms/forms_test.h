// The main window with the form registry over a database of its own, and screens to open in it.
#pragma once
#include "controls/mask_edit.h"
#include "core/fw_data_set.h"
#include "forms/form_container.h"
#include "forms/forms_impl.h"
#include "shell/main_window.h"
#include "shell/shell_observer.h"
#include <test_session.h>

// A list of table t: id, name, amount, kind. The editor edName stands below the grid.
class TfrmItems : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    bool InitForm(const TfwParams&) override;
    bool ApplyCallParams(const TfwParams& params, bool repeated) override;
    TfwDataSet* items = nullptr;
    DataSource* source = nullptr;
    TfwGrid* grid = nullptr;
    TfwDBMaskEdit* edName = nullptr;
    int openings = 0;
    IfwDEO& Data() const { return items->GetDataSet(); }
    TfwGridView& View() const { return *grid->ActiveView(); }
};

struct FormsTest : DatabaseTest {
    static constexpr int kRows = 9;
    ShellObserver shell;
    std::unique_ptr<TfrmKorvatMain> main;

    FormsTest();
    ~FormsTest() override;
    void OpenMainWindow();
    // A form with a caption, a view and, when `guarded`, a right object that nobody has yet. Answers its frmID.
    QString StoreForm(const QString& name, const QString& caption, bool guarded = false);
    enum class Grant { None, ReadOnly, Full };
    void GrantForm(const QString& formID, Grant grant); // to the user logged in

    TfrmItems* Items(const QString& name = "frmItems") const { return dynamic_cast<TfrmItems*>(GetForms()->FindOpenForm(name)); }
    static void Settle(); // queued calls and updates of toolbars
};
