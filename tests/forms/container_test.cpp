// A master list with its details in one window.
#include "forms/master_detail.h"
#include "viewer_test.h"
#include <QApplication>
#include <QBoxLayout>
#include <QEvent>
#include <QFile>
#include <QScrollArea>
#include <testkit.h>

namespace {

// Shared by the details and the listeners, so it shows their order among each other. It outlives a
// test and has to be cleared before each step.
QStringList heard; // by everybody in the container, in order

// Tells the container what it does, as forms with details do.
class TfrmTellingEdit : public TfrmItemEdit {
public:
    using TfrmItemEdit::TfrmItemEdit;
    bool LoadRecord(const TfwParams& params) override
    {
        const bool loaded = TfrmItemEdit::LoadRecord(params);
        // Only after the record is loaded, because those who are called read the master's new
        // values at once.
        if (Host().Container()) Host().Container()->FireCallbacks("fc_AfterMasterSeek");
        return loaded;
    }
    bool SaveRecord(TfwSaveInfo& info) override
    {
        // A save that was refused changes nothing, so nobody is told.
        if (!TfrmItemEdit::SaveRecord(info)) return false;
        if (Host().Container()) Host().Container()->FireCallbacks("AfterMasterChange");
        return true;
    }
};

// Stands for a form below the master: it remembers whose rows it would show and reports when it is
// opened, reloaded, locked, unlocked and closed.
class TfrmFollower : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    Variant master; // whose rows it shows
    bool ApplyCallParams(const TfwParams&, bool) override
    {
        heard.append("details open");
        master = Container()->GetMasterFieldValue("id");
        Container()->Params().AddCallback("fc_AfterMasterSeek", this, &TfrmFollower::Reload);
        return true;
    }
    void FormClosing() override
    {
        heard.append("details close");
        // Takes back exactly what opening added: the same name, object and method. Otherwise the
        // container would go on calling a form that is gone.
        Container()->Params().RemoveCallback("fc_AfterMasterSeek", this, &TfrmFollower::Reload);
    }
    void Reload(Variant&)
    {
        heard.append("details reload");
        master = Container()->GetMasterFieldValue("id");
    }
    void changeEvent(QEvent* event) override
    {
        // Qt sends this also when a parent is enabled or disabled, so locking the whole area of
        // details is heard here too.
        if (event->type() == QEvent::EnabledChange) heard.append(isEnabled() ? "details unlocked" : "details locked");
        TfwMDIForm::changeEvent(event);
    }
};

// The name is both the callback it waits for and the word it leaves in the list.
struct Listener {
    QString name;
    void Hear(Variant&) { heard.append(name); }
};

// Listens before the container does.
class TfrmTellingViewer : public TfwViewer {
public:
    using TfwViewer::TfwViewer;
    bool InitForm(const TfwParams& params) override
    {
        // The same class serves lists among the details as well; without the condition they would
        // report too. The listeners are members, so the addresses handed over stay valid as long
        // as the form.
        if (Container() && Container()->IsMasterForm(*this))
            for (Listener& listener : listeners_) Container()->Params().AddCallback(listener.name, &listener, &Listener::Hear);
        return TfwViewer::InitForm(params);
    }

private:
    Listener listeners_[4] = {{"_SysEditSheetOpening_"}, {"_SysEditSheetOpened_"}, {"_SysSeekSheetOpened_"}, {"AfterMasterChange"}};
};

// From docs/forms.md: "| saves | details unlocked, `AfterMasterChange`, details reload |"
QStringList Promised(const QString& what)
{
    // The documentation is the expected value, so the table and the program can't drift apart
    // unnoticed. A row splits into four cells, the outer two empty. An action missing there yields
    // a text that nobody ever reports, so the comparison fails.
    QFile docs(kit::source("docs/forms.md"));
    if (!docs.open(QIODevice::ReadOnly)) return {};
    for (const QString& line : QString::fromUtf8(docs.readAll()).split('\n'))
        if (const QStringList cells = QString(line).remove('`').split('|'); cells.size() == 4 && cells[1].trimmed() == what)
            return cells[2].trimmed().split(", ");
    return {"not in the table"};
}

}

struct ContainerTest : ViewerTest {
    // Returns nullptr when the newest window is no container, as after a refusal. The classes are
    // registered once for each main window, before the first container is built from them; a test
    // that drops the main window gets them registered again.
    TfrmMasterDetailContainer* OpenContainer(const TfwParams& params = {})
    {
        if (!main) {
            OpenMainWindow();
            GetForms()->RegisterEditForm<TfrmTellingEdit>("frmItemEdit");
            GetForms()->RegisterMDIForm<TfrmFollower>("frmFollower");
            GetForms()->RegisterViewerClass<TfrmTellingViewer>("TfrmViewer");
        }
        const CreationContext click({.NewWindow = false});
        GetForms()->OpenContainer("frmAll", {}, params);
        Settle();
        return LastContainer();
    }
    TfrmMasterDetailContainer* OpenOnPage() // of the first record, above a form that follows it
    {
        StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
        StoreForm("frmFollower", "Podřízené");
        StoreContainer({"frmFollower"});
        TfrmMasterDetailContainer* const container = OpenContainer();
        Master(*container).SwitchPage(1);
        Settle();
        return container;
    }
    static TfrmMasterDetailContainer* LastContainer() // the newest window, when it is one
    {
        const auto& open = GetFormsSys().GetOpenForms();
        return open.empty() ? nullptr : dynamic_cast<TfrmMasterDetailContainer*>(open.back());
    }
    // Only for masters that are viewers; any other makes the cast throw.
    static TfwViewer& Master(TfrmMasterDetailContainer& container) { return dynamic_cast<TfwViewer&>(*container.GetMasterForm()); }
};

TEST_F(ContainerTest, MasterAndDetailsHearOfEachOtherInTheOrderOfTheTable)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreForm("frmFollower", "Podřízené");
    StoreContainer({"frmFollower"});
    TfrmMasterDetailContainer* const container = OpenContainer();
    ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
    EXPECT_EQ(container->windowTitle(), "Vše");
    TfwViewer& master = Master(*container);

    // The steps build on each other: each starts from the state the previous one left. A new
    // record has no id yet, so the details then belong to nobody.
    const struct {
        const char* what;
        std::function<void()> act;
        Variant shown; // whose details there are then
    } steps[] = {
        {"opens its record page", [&] { master.SwitchPage(1); }, 1},
        {"moves to another record", [&] { master.NextRecord(); }, 2},
        {"is being edited", [&] { Type(master, "jiné"); }, 2},
        {"saves", [&] { master.SaveRecord(); }, 2},
        {"is read again", [&] { master.RefreshForm(); }, 2},
        {"adds a record", [&] { master.NewRecord(); }, {}},
        {"gives it up", [&] { master.CancelRecord(); }, 2},
        {"returns to its list", [&] { master.SwitchPage(0); }, 2},
    };
    // Giving up the new record asks first.
    observer.answer = DialogResult::Yes;
    for (const auto& step : steps) {
        heard.clear();
        step.act();
        Settle();
        EXPECT_EQ(heard.join(", ").toStdString(), Promised(step.what).join(", ").toStdString()) << step.what;
        const auto* const details = container->findChild<TfrmFollower*>("frmFollower");
        ASSERT_TRUE(details);
        EXPECT_EQ(details->master, step.shown) << step.what;
        // Details are seen only while the master shows a record page, not its list.
        EXPECT_EQ(container->GetDetailVisible(), master.ViewerFlag());
    }
}

TEST_F(ContainerTest, ADetailListShowsWhatBelongsToTheMastersRecord)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreViewer({"SELECT id,name,kind FROM t WHERE id<#MDST_id# ORDER BY id"}, "frmLower");
    StoreContainer({"frmLower"});
    TfrmMasterDetailContainer& container = *OpenContainer();
    TfwViewer& master = Master(container);
    EXPECT_FALSE(container.GetDetailVisible());
    // Counted from zero: the record with the id 4, which has three lower ones. The next has four.
    View(master).DataController.FocusRecord(3);
    master.SwitchPage(1);
    Settle();
    ASSERT_TRUE(container.GetDetailVisible());
    auto* const lower = container.findChild<TfwViewer*>("frmLower");
    ASSERT_TRUE(lower);
    EXPECT_EQ(lower->GetRecordCount(), 3);
    EXPECT_TRUE(lower->ToolBar().GetNewAction().GetEnabled());
    master.NextRecord();
    Settle();
    EXPECT_EQ(lower->GetRecordCount(), 4);

    master.NewRecord(); // nothing can belong to it yet
    Settle();
    EXPECT_EQ(lower->GetRecordCount(), 0);
    EXPECT_FALSE(lower->ToolBar().GetNewAction().GetEnabled());
    EXPECT_FALSE(container.GetDetailEnabled());
    observer.answer = DialogResult::Yes;
    master.CancelRecord();
    Settle();
    EXPECT_EQ(lower->GetRecordCount(), 4);
    EXPECT_TRUE(container.GetDetailEnabled());

    // What is refused below keeps the master where it is.
    lower->SwitchPage(1);
    // From here on the typed text can't be saved. The observer still answers Yes, so each way out
    // tries to save, fails and must leave both forms on their record pages with the text intact.
    TfrmItemEdit::refused = "špatně";
    Type(*lower, "špatně");
    const std::function<void()> leave[] = {[&] { master.NextRecord(); }, [&] { master.SwitchPage(0); }, [&] { master.RefreshForm(); },
        [&] { master.NewRecord(); }, [&] { container.CloseForm(); }};
    for (const auto& way : leave) {
        way();
        Settle();
        EXPECT_EQ(master.GetFieldValue("id"), 5);
        ASSERT_TRUE(master.ViewerFlag() && lower->ViewerFlag());
        EXPECT_EQ(Form(*lower).GetFieldValue("name"), "špatně");
    }
    TfrmItemEdit::refused.clear();
    // With nothing refused any more, closing saves the text that was held all along into the first
    // record of the lower list.
    EXPECT_TRUE(container.CloseForm());
    EXPECT_EQ(NameOf(1), "špatně");
}

TEST_F(ContainerTest, KeysLeadFromARecordToItsListsAndToTheNextOne)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreViewer({"SELECT id,name,kind FROM t WHERE id<=#MDST_id# ORDER BY id"}, "frmLower");
    StoreViewer({"SELECT id,name,kind FROM t WHERE id>#MDST_id# ORDER BY id"}, "frmHigher");
    StoreContainer({"frmLower", "frmHigher"});
    TfrmMasterDetailContainer& container = *OpenContainer();
    ASSERT_TRUE(kit::shown(main.get()));
    TfwViewer& master = Master(container);
    master.SwitchPage(1);
    // Goes to whatever has the focus, as a real key would, and tells which form is active
    // afterwards. Settling before and after lets delayed changes of focus finish.
    const auto press = [&](int key, int modifiers = Qt::ControlModifier) {
        Settle();
        kit::key(QApplication::focusWidget() ? QApplication::focusWidget() : main.get(), key, modifiers);
        Settle();
        return GetActiveMDIForm()->GetFormName();
    };
    const auto isMarked = [](const TfwMDIForm& form) { // where Ctrl+N and Ctrl+S go
        QWidget* const mark = form.findChild<QWidget*>("KeysMark");
        // The mark is known by its colour alone, so it is painted and one pixel inside its edge is
        // compared.
        return mark->grab().toImage().pixelColor(1, 1) == mark->palette().color(QPalette::Highlight);
    };
    EXPECT_TRUE(isMarked(master));
    EXPECT_EQ(press(Qt::Key_F6), "frmLower");
    EXPECT_TRUE(isMarked(*GetActiveMDIForm()) && !isMarked(master));
    EXPECT_EQ(press(Qt::Key_Tab), "frmHigher");
    TfwGridView& higher = View(dynamic_cast<TfwViewer&>(*GetActiveMDIForm()));
    // Not the first column, so that coming back can be told from starting afresh.
    higher.Controller.SetFocusedItem(higher.GetColumnByFieldName("kind"));
    EXPECT_EQ(press(Qt::Key_F6), "frmList");
    EXPECT_EQ(press(Qt::Key_PageDown), "frmList");
    EXPECT_EQ(Form(master).GetKeyValue(), 2);
    // Back to the list that was left, not to the first one. Its rows now belong to record 2, so
    // the first id is 3, while the column is still the chosen one.
    EXPECT_EQ(press(Qt::Key_F6), "frmHigher");
    EXPECT_EQ(GetActiveMDIForm()->GetFieldValue("id"), 3);
    EXPECT_EQ(higher.Controller.FocusedItem()->FieldName(), "kind");
    EXPECT_EQ(press(Qt::Key_Tab), "frmLower"); // round
    EXPECT_EQ(press(Qt::Key_Backtab, Qt::ControlModifier | Qt::ShiftModifier), "frmHigher");
}

TEST_F(ContainerTest, AClickBelowARecordThatIsBeingEditedSavesItFirst)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    for (const char* name : {"frmLower", "frmHigher"}) StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"}, name);
    StoreContainer({"frmLower", "frmHigher"});
    TfrmMasterDetailContainer& container = *OpenContainer();
    ASSERT_TRUE(kit::shown(main.get()));
    TfwViewer& master = Master(container);
    master.SwitchPage(1);
    Settle();
    Type(master, "jinak");
    // The details are locked during the edit, yet a click on their tab must not be lost.
    ASSERT_FALSE(container.GetDetailEnabled());
    QTabBar* const tabs = container.findChild<TfwPageControl*>("pgcDetail")->tabBar();
    // Cancel comes first, since it must leave the text unsaved and the tab unchanged for the
    // second round. Yes then saves and goes on to the tab clicked.
    for (const DialogResult answer : {DialogResult::Cancel, DialogResult::Yes}) {
        observer.answer = answer;
        kit::click(tabs, tabs->tabRect(1).center().x(), tabs->tabRect(1).center().y());
        Settle();
        EXPECT_EQ(NameOf(1) == "jinak", answer == DialogResult::Yes);
        EXPECT_EQ(container.GetActiveDetailName(), answer == DialogResult::Yes ? "frmHigher" : "frmLower");
    }

    // Into the list itself: what is typed then isn't for the record above.
    Type(master, "znovu");
    auto* const higher = container.findChild<TfwViewer*>("frmHigher");
    kit::click(View(*higher).Site()->viewport(), 20, 50);
    Settle();
    // The answer is still Yes from the last round.
    EXPECT_EQ(NameOf(1), "znovu");
    EXPECT_TRUE(higher->isAncestorOf(QApplication::focusWidget()));
}

TEST_F(ContainerTest, KeysOnATabMeanTheListBelowIt)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    for (const char* name : {"frmLower", "frmHigher"}) StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"}, name);
    StoreContainer({"frmLower", "frmHigher"});
    TfrmMasterDetailContainer& container = *OpenContainer();
    ASSERT_TRUE(kit::shown(main.get()));
    Master(container).SwitchPage(1);
    // The first list comes twice, so returning to a page that was already shown is covered too.
    for (const char* name : {"frmLower", "frmHigher", "frmLower"}) {
        container.ShowInnerForm(name);
        Settle();
        auto& list = *container.findChild<TfwViewer*>(name);
        QWidget* above = list.parentWidget();
        while (!dynamic_cast<TfwPageControl*>(above)) above = above->parentWidget();
        // With the focus on the tabs, the key reaches neither list directly. It has to be passed
        // to the list on the current page instead of the master.
        QTabBar* const tabs = dynamic_cast<TfwPageControl*>(above)->tabBar();
        tabs->setFocus();
        kit::key(tabs, Qt::Key_N, Qt::ControlModifier);
        Settle();
        EXPECT_TRUE(list.IsInserting()) << name;
    }
}

TEST_F(ContainerTest, EveryMasterWaitsForWhatIsRefusedBelow)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"}, "frmLower");
    // The master is a plain grid form here, not a viewer, and must ask its details all the same
    // before it moves.
    StoreContainer({"frmLower"}, {"frmItems"});
    TfwMDIForm& master = *OpenContainer()->GetMasterForm();
    TfwViewer& lower = *master.Container()->findChild<TfwViewer*>("frmLower");
    lower.SwitchPage(1);
    TfrmItemEdit::refused = "špatně";
    Type(lower, "špatně");
    master.NextRecord();
    EXPECT_EQ(master.GetFieldValue("id"), 1);
    EXPECT_EQ(Form(lower).GetFieldValue("name"), "špatně");
    TfrmItemEdit::refused.clear();
    master.NextRecord();
    EXPECT_EQ(master.GetFieldValue("id"), 2);
    EXPECT_EQ(NameOf(1), "špatně");
}

TEST_F(ContainerTest, AClickOnAnotherMasterRowAsksOnce)
{
    StoreForm("frmLower", "Podřízené");
    StoreContainer({"frmLower"}, {"frmItems"});
    OpenMainWindow();
    GetForms()->RegisterMDIForm<TfrmItems>("frmLower");
    auto& master = dynamic_cast<TfrmItems&>(*OpenContainer()->GetMasterForm());
    ASSERT_TRUE(kit::shown(main.get()));
    auto& lower = *master.Container()->findChild<TfrmItems*>("frmLower");
    lower.grid->setFocus();
    Settle();
    lower.Data().Edit();
    lower.Data().SetValue("name", "jiné");
    // Holds how many questions had been asked at the first change of focus. It must be 0: the
    // change is announced to all before the question comes. If the focus never changes it stays
    // empty, which fails the comparison too.
    std::optional<qsizetype> askedWithin; // a change of the focus: others hear of it with controls that the answer may delete
    // Ties the connection to this test. Declared after the variable the lambda writes to, it is
    // destroyed before it, so no late change of focus reaches a dead variable.
    const QObject listener;
    QObject::connect(qApp, &QApplication::focusChanged, &listener, [&] { askedWithin = askedWithin.value_or(observer.messages.size()); });
    const auto clickRow = [&](int record, DialogResult answer) {
        observer.answer = answer;
        observer.messages.clear();
        askedWithin.reset();
        TfwGridSite& site = *master.grid->Site();
        const QPoint cell = site.CellRect(record, &master.View().Items(0)).center();
        kit::click(site.viewport(), cell.x(), cell.y());
        Settle();
        EXPECT_EQ(observer.messages.size(), 1) << observer.messages.join('|').toStdString();
        EXPECT_EQ(askedWithin, 0);
        return master.GetFieldValue("id").ToInt();
    };
    // Records count from zero, so this is a click on the second row. Cancel keeps the master on id
    // 1 and the change below unsaved; the next click, on the third row, saves it and arrives at id
    // 3.
    EXPECT_EQ(clickRow(1, DialogResult::Cancel), 1);
    EXPECT_EQ(lower.GetFieldValue("name"), "jiné");
    EXPECT_EQ(clickRow(2, DialogResult::Yes), 3);
    EXPECT_EQ(NameOf(1), "jiné");
}

TEST_F(ContainerTest, RightsAndOptionsDecideWhatIsOffered)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreViewer({"SELECT id,name,kind FROM t WHERE kind=1 ORDER BY id"}, "frmOdd");
    StoreForm("frmFollower", "Podřízené");
    // Puts the form under rights; the clerk who logs in below has none for it.
    GetDB().Run("INSERT INTO _RightObjects (rigID,rig_obtID,rigObjectID) SELECT frmID,3,frmID FROM _Forms WHERE frmName='frmOdd'");
    // A view without the right is left out as long as another remains. It is refused with a
    // message when it is the only one, or when it was asked for by name even though another could
    // be shown.
    const struct {
        QStringList masters, details;
        const char* first; // cp_ActiveInnerForm
        int views; // offered; 0: refused
        const char* message;
    } cases[] = {
        {{"frmList", "frmItems"}, {"frmFollower"}, "", 1, ""}, // only lists can stand in for each other
        {{"frmItems", "frmList"}, {"frmFollower"}, "", 1, ""},
        {{"frmList", "frmOdd"}, {}, "", 1, ""},
        {{"frmOdd"}, {"frmFollower"}, "", 0, "Nemáte právo pro přístup k tomuto formuláři"},
        {{"frmList", "frmOdd"}, {}, "frmOdd", 0, "Nemáte právo pro přístup k tomuto formuláři (frmOdd)"},
        {{}, {}, "", 0, "Kontejner 'frmAll' je prázdný."},
    };
    LogInAs("jana");
    for (const auto& c : cases) {
        StoreContainer(c.details, c.masters, "UsePages=1;HideSinglePage=1");
        TfwParams params;
        if (*c.first) params.SetValue("cp_ActiveInnerForm", c.first);
        observer.messages.clear();
        TfrmMasterDetailContainer* const container = OpenContainer(params);
        EXPECT_EQ(observer.messages.join('|'), c.message);
        ASSERT_EQ(container != nullptr, c.views > 0) << c.message;
        if (container) {
            const auto* const views = container->findChild<TfwPageControl*>("pgcMaster");
            EXPECT_EQ(views->PageCount(), c.views);
            EXPECT_TRUE(views->HideTabs());
            // A plain grid has no record page to switch to, so its details are there from the
            // start. A viewer opens on its list, without them.
            EXPECT_EQ(container->GetDetailVisible(), c.masters.front() == "frmItems");
        }
        // Walks over a copy, as deleting a form may change the list of open ones.
        for (TfwAdvancedForm* form : std::vector(GetFormsSys().GetOpenForms())) delete form;
        // Makes the next case start with a new main window, and so with new registrations.
        main.reset();
    }
}

TEST_F(ContainerTest, AnotherMasterViewTakesOver)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreViewer({"SELECT id,name,kind FROM t WHERE id>5 ORDER BY id"}, "frmHigh");
    StoreForm("frmFollower", "Podřízené");
    StoreContainer({"frmFollower"}, {"frmList", "frmHigh"});
    TfrmMasterDetailContainer& container = *OpenContainer();
    auto* const views = container.findChild<TfwLookupComboBox*>("cboMasterViews");
    ASSERT_TRUE(views->isVisible());
    // The first record of each view: 6 is the lowest above 5, and the full list starts at 1. The
    // dataset and the active form must change along with the view.
    for (const auto& [name, id] : {std::pair("frmHigh", 6), std::pair("frmList", 1)}) {
        container.ShowInnerForm(name);
        Settle();
        EXPECT_EQ(container.GetMasterForm()->GetFormName(), name);
        EXPECT_EQ(container.GetMasterFieldValue("id"), id);
        EXPECT_EQ(container.GetMasterDataSet()->Value("id"), id);
        EXPECT_EQ(GetActiveMDIForm(), container.GetMasterForm());
    }
    Master(container).SwitchPage(1);
    Settle();
    // On a record page the view can't be chosen by hand. The call by name below still tries, and
    // has to ask about the unsaved text.
    EXPECT_FALSE(views->isEnabled());
    Type(Master(container), "jiné");
    observer.answer = DialogResult::Cancel;
    container.ShowInnerForm("frmHigh");
    Settle();
    EXPECT_EQ(container.GetMasterForm()->GetFormName(), "frmList") << "whoever isn't through stays";
    EXPECT_EQ(Form(Master(container)).GetFieldValue("name"), "jiné");
}

TEST_F(ContainerTest, TheMastersHeightIsKept)
{
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreForm("frmFollower", "Podřízené");
    StoreContainer({"frmFollower"});
    GetTools().WriteIniValue("frmAll", "MasterHeight", 30);
    // The stored 30 is too low and is raised to 50. The first round then sets 222, which closing
    // must keep for the second.
    for (const int height : {50, 222}) {
        TfrmMasterDetailContainer& container = *OpenContainer();
        Master(container).SwitchPage(1);
        Settle();
        EXPECT_EQ(container.GetMasterHeight(), height);
        EXPECT_EQ(container.findChild<TfwPageControl*>("pgcMaster")->height(), height);
        container.SetMasterHeight(222);
        EXPECT_TRUE(container.CloseForm());
        Settle();
    }
}

TEST_F(ContainerTest, ANewRecordHasItsWholePageInView)
{
    TfrmMasterDetailContainer& container = *OpenOnPage();
    TfwViewer& master = Master(container);
    constexpr int kFields = 400;
    auto* const page = Form(master).findChild<QScrollArea*>();
    ASSERT_TRUE(page);
    // Makes the page taller than the master's usual height, so a new record can be seen whole only
    // if the container gives it more room.
    dynamic_cast<QBoxLayout&>(*page->widget()->layout()).addSpacing(kFields);
    const int usual = container.GetMasterHeight();
    EXPECT_LT(usual, kFields);
    master.NewRecord();
    Settle();
    EXPECT_GT(page->viewport()->height(), kFields);
    observer.answer = DialogResult::Yes;
    master.CancelRecord();
    Settle();
    // The additional height was for the new record only and must not replace the user's own.
    EXPECT_EQ(container.GetMasterHeight(), usual);
}

TEST_F(ContainerTest, ACalledContainerReturnsItsMastersValue)
{
    GetDB().Run("INSERT INTO _FormCallRegister (fcrID,fcrFormName,fcrFieldNameEnd) VALUES ('F','frmAll.frmList','kind')");
    StoreViewer({"SELECT id,name,kind FROM t ORDER BY id"});
    StoreForm("frmFollower", "Podřízené");
    StoreContainer({"frmFollower"});
    // Opened once only for the main window and the registrations that come with it.
    OpenContainer()->CloseForm();
    Settle();
    GetForms()->OpenForm("frmItems");
    TfrmItems* const caller = Items();
    // Closing comes first: the row was moved to 7 there as well, but the caller must not receive
    // it. Only the second round, which returns the value, may change the field.
    for (const bool returns : {false, true}) {
        GetForms()->CallForm(*caller, caller->View().GetColumnByFieldName("kind"), true, "id", "kind");
        Settle();
        TfrmMasterDetailContainer* const container = LastContainer();
        ASSERT_TRUE(container) << observer.messages.join('|').toStdString();
        EXPECT_EQ(container->windowTitle(), "Položky -> Vše");
        EXPECT_FALSE(caller->isEnabled());
        EXPECT_TRUE(container->GetMasterForm()->IsCalledForm());
        container->GetMasterForm()->LocateKey(7);
        if (returns)
            container->GetMasterForm()->ReturnValue();
        else
            container->CloseForm();
        Settle();
        EXPECT_TRUE(caller->isEnabled());
        EXPECT_EQ(caller->GetFieldValue("kind") == 7, returns);
        EXPECT_FALSE(LastContainer());
    }
}

// The user had gone on to the list below when the master's field called it.
TEST_F(ContainerTest, AContainerThatWaitsBringsTheCalledFormForward)
{
    GetDB().Run("INSERT INTO _FormCallRegister (fcrID,fcrFormName,fcrFieldNameEnd) VALUES ('F','frmItems','kind')");
    TfrmMasterDetailContainer& container = *OpenOnPage();
    TfwViewer& master = Master(container);
    // Makes a detail the active form in the container, while the call comes from the master.
    container.findChild<TfrmFollower*>("frmFollower")->Activate();
    GetForms()->CallForm(master, View(master).GetColumnByFieldName("kind"), true, "id", "kind");
    Settle();
    ASSERT_FALSE(container.isEnabled());
    // The waiting container is disabled, so asking it for its front form must lead to the called
    // window, whichever inner form was active.
    EXPECT_EQ(container.GetFrontForm().windowTitle(), "Vše -> Položky");
}
