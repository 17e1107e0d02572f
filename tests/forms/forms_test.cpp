/*
 * Sets up what the form tests share: a database with table t and a stored form, the main window
 * over it, and a screen built in code. The constructor stores frmItems, and OpenMainWindow
 * registers TfrmItems under the same name, so that a test can then open it by name. Stored forms
 * and granted rights are plain rows that meet in one ID.
 */
#include "forms_test.h"
#include "base/sql_literals.h"
#include <QApplication>
#include <QThread>
#include <QVBoxLayout>

bool TfrmItems::InitForm(const TfwParams&)
{
    items = new TfwDataSet("SELECT id,name,amount,kind FROM t ORDER BY id", {.table = "t", .keyField = "id"}, this);
    items->HideKeyField = false;
    Data().setObjectName("dstItems");
    source = new DataSource(this);
    source->SetDataSet(&Data());
    grid = new TfwGrid(&Client());
    grid->setObjectName("grdItems");
    TfwGridView& view = grid->AddView("TfwGridDBTableView", "grdItemsView");
    view.DataController.SetDataSource(source);
    edName = new TfwDBMaskEdit(&Client());
    edName->setObjectName("edName");
    edName->BindTo(source, "name");
    auto* rows = new QVBoxLayout(&Client());
    rows->addWidget(grid);
    rows->addWidget(edName);
    Data().Open();
    view.DataController.CreateAllItems();
    RegisterGrids({grid});
    return true;
}

bool TfrmItems::ApplyCallParams(const TfwParams& params, bool)
{
    ++openings;
    // The position moves just when the caller names a record, and any value of Refuse makes the
    // call fail.
    if (const Variant id = params.GetValue("LocateID"); !id.IsNull()) LocateKey(id);
    return params.GetValue("Refuse").IsNull();
}

FormsTest::FormsTest()
{
    SetObserver(&observer);
    MakeTable(kRows);
    StoreForm("frmItems", "Položky");
}

FormsTest::~FormsTest()
{
    // Forms go before their main window. The loop runs over a copy, so that the list may change
    // while forms are deleted. A test that opened no window has nothing to close.
    if (main && GetForms())
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
    main.reset();
    SetObserver(&observer);
}

void FormsTest::OpenMainWindow()
{
    main = std::make_unique<TfrmKorvatMain>(ProgramParts{.screens = CreateFormRegistry, .reportManager = {}}, shell);
    // Set anew once the window object exists, so that messages of InitMainWindow reach the test.
    SetObserver(&observer);
    ASSERT_TRUE(main->InitMainWindow([](const QString&) {}));
    main->resize(1280, 800);
    main->ShowFirst();
    GetForms()->RegisterMDIForm<TfrmItems>("frmItems");
}

void FormsTest::Settle()
{
    constexpr int kPasses = 3, kToolbarsFollowMs = 12, kPatienceMs = 5000;
    for (int pass = 0; pass < kPasses; ++pass) { // until nothing is left to do: however busy the machine, toolbars have followed then
        QThread::msleep(kToolbarsFollowMs);
        QApplication::processEvents(QEventLoop::AllEvents, kPatienceMs);
        // Objects given to deleteLater aren't reliably removed by processEvents, so their deletion
        // is asked for explicitly. Work done in one pass may queue more, hence several passes.
        QApplication::sendPostedEvents(nullptr, QEvent::DeferredDelete);
    }
}

QString FormsTest::StoreForm(const QString& name, const QString& caption, bool guarded)
{
    // One ID serves the form, its view and its right object, which lets GrantForm take the frmID
    // as the right's ID.
    const QString id = CreateGuidID();
    GetDB().Run("INSERT INTO _Forms (frmID,frmName,frm_otgID) VALUES (@id,@name,@group)"
                " INSERT INTO _FormView (frvID,frv_frmID,frv_otgID) VALUES (@id,@id,@group)"
                " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (3,1029,@id,@caption)",
        {{"id", id}, {"name", name}, {"group", kBaseObjectGroupID}, {"caption", caption}});
    if (guarded) GetDB().Run("INSERT INTO _RightObjects (rigID,rig_obtID,rigObjectID) VALUES (@id,3,@id)", {{"id", id}});
    return id;
}

void FormsTest::GrantForm(const QString& formID, Grant grant)
{
    // No row at all is what having no right means.
    if (grant == Grant::None) return;
    GetDB().Run("INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly) VALUES (@user,@right,@readOnly)",
        {{"user", GetApp().GetUserID()}, {"right", formID}, {"readOnly", grant == Grant::ReadOnly}});
}
