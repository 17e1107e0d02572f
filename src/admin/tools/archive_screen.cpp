/*
 * Shows two pages, employments and persons, each with the rows that may be archived on the left,
 * the archived ones on the right and the buttons between them. InitForm builds the pages without
 * reading; ReadLists opens the lists of a page when it first comes to the front. Buttons and
 * double clicks all end in Move, which stores the change, rereads the open lists and puts the
 * focus back in place. On closing, the user is offered to reclassify persons left without an
 * active employment.
 */
#include "admin/tools/archive_screen.h"
#include "controls/button.h"
#include "controls/grid.h"
#include "controls/lists.h"
#include "controls/page_control.h"
#include "core/db.h"
#include "forms/modal_form.h"
#include "forms/screen_controls.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include <QBoxLayout>

namespace {

// Holds for the selection, for moving everything and for Move itself.
constexpr int kMostAtOnce = 50;
constexpr GridColumn kColumns[] = {
    {"xCislo", "číslo", 52, "Zaměstnanec"},
    {"kdoInternalName", "jméno", 150, "Zaměstnanec"},
    {"RokKonPV", "Rok", 44, "Pracovní poměr"},
    {"DruhPPV", "druh", 130, "Pracovní poměr"},
    {"kdaDatVZPV", "dt.vzniku", 80, "Pracovní poměr"},
    {"kdaDatKonPV", "dt.ukončení", 84, "Pracovní poměr"},
};

QString HintOfSelected(int count, bool fromArchive)
{
    // Czech plural: 1 záznam, 2 to 4 záznamy, 0 or from 5 on záznamů. Three rows on the left give
    // "3 záznamy do archivu".
    const char* const ending = count == 1 ? "" : count >= 2 && count <= 4 ? "y" : "ů";
    return QStringLiteral("%1 záznam%2 %3 archivu").arg(count).arg(QString::fromUtf8(ending), fromArchive ? "z" : "do");
}

}

TfrmArchivKD::~TfrmArchivKD()
{
    // The members with the rows are destroyed before the base class deletes its child widgets, so
    // the grids must go first.
    delete pages_; // its grids read the rows
}

// Making it

bool TfrmArchivKD::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    pages_ = new TfwPageControl(&Client());
    rows->addWidget(pages_);
    MakePage(lists_[0], "Pracovní poměry", "actArchivKda");
    MakePage(lists_[1], "Osobní evidence", "actArchivKdo");
    // Set only when both pages are there, so adding the tabs can't start the reading.
    pages_->OnChange = [this](TfwPageControl&) { Guarded([this] { PageShown(); }); };
    return true;
}

void TfrmArchivKD::MakePage(Page& page, const char* caption, const char* action)
{
    auto* const sheet = new TfwTabSheet(pages_);
    sheet->setObjectName(QLatin1StringView(page.of == Archive::Persons ? "tabOsoby" : "tabPomery"));
    sheet->SetCaption(QString::fromUtf8(caption));
    sheet->SetPageControl(pages_);
    auto* const rows = new QVBoxLayout(sheet);
    rows->setContentsMargins(0, 0, 0, 0);
    auto* const halves = new TfwSplitter(sheet);
    rows->addWidget(halves);
    // Kept for each page, as each has its own action; together with IsEditable it decides whether
    // the buttons are shown and whether a double click moves.
    page.mayMove = GetMainFormIntf()->Actions().GetAction(action, true);
    const bool persons = page.of == Archive::Persons;
    MakeList(page, false, persons ? "KdoAktivni" : "KdaAktivni", *halves);
    auto* const right = new QWidget(halves);
    auto* const parts = new QHBoxLayout(right);
    parts->setContentsMargins(0, 0, 0, 0);
    // Made between the two grids because Qt's tab order follows creation: left list, buttons,
    // right list. The buttons look up their grid only when clicked, so the right one may still be
    // missing here.
    parts->addWidget(MakeButtons(page, *right));
    MakeList(page, true, persons ? "KdoArchiv" : "KdaArchiv", *right);
    parts->addWidget(page.lists[1].grid, 1);
    RegisterGrids({page.lists[0].grid, page.lists[1].grid});
    for (const List& list : page.lists) {
        TfwGridView& view = *list.grid->ActiveView();
        view.OptionsData.Editing = false;
        view.OptionsSelection.MultiSelect = true;
        view.OptionsBehavior.FocusCellOnTab = false; // the buttons come next
        view.OptionsView.ColumnAutoWidth = true;
    }
    // The splitter scales these numbers to its width. The right half gets the larger share because
    // it holds the buttons too.
    halves->setSizes({1000, 1000 + right->sizeHint().width() / 2});
    for (const int half : {0, 1}) halves->setStretchFactor(half, 1);
}

void TfrmArchivKD::MakeList(Page& page, bool archived, const char* name, QWidget& parent)
{
    // Index 0 is what may be archived and 1 what is in the archive; the bool serves as the index
    // here and in the other methods.
    List& list = page.lists[archived];
    // Only prepares the query; the rows stay closed until ReadLists refreshes them.
    list.rows = std::make_unique<TfwDataSet>(ArchiveListSQL(page.of, archived), TfwDataSetOptions{.keyField = "xKdId", .editable = false});
    list.rows->GetDataSet().setObjectName(QStringLiteral("dst") + name);
    list.source.SetDataSet(&list.rows->GetDataSet());
    list.grid = new TfwGrid(&parent);
    list.grid->setObjectName(QStringLiteral("grd") + name);
    TfwGridView& view = list.grid->AddView("TfwGridDBBandedTableView", list.grid->objectName() + "View");
    AddGridColumns(view, kColumns);
    view.DataController.SetDataSource(&list.source);
    view.OnSelectionChanged = view.OnFocusedRecordChanged = [this](TfwGridView&) { UpdateButtons(); };
    // Moves just the row that was clicked, whatever else is selected. The page can be captured by
    // reference because it is a member of the form. A negative record is not a row.
    view.OnCellDblClick = [this, &page, archived](TfwGridView&, const GridCell& cell) {
        if (page.mayMove && IsEditable() && cell.record >= 0) Guarded([&] { Move(page, archived, {cell.record}); });
        return true;
    };
    list.grid->OnEnter = [this](TfwGrid& grid) {
        Guarded([&] {
            // The toolbar works on one grid, so it is handed over when another one gets the focus.
            ToolBar().SetGrid(&grid);
            UpdateToolbar();
        });
    };
}

QWidget* TfrmArchivKD::MakeButtons(Page& page, QWidget& parent)
{
    auto* const panel = new QWidget(&parent);
    auto* const rows = new QVBoxLayout(panel);
    rows->setContentsMargins(4, 0, 4, 0);
    const auto add = [&](const char* name, const char* caption, std::function<void()> click) {
        TfwButton* const button = AddButton(*rows, *panel, name, QString::fromLatin1(caption), std::move(click));
        button->setAutoDefault(true); // Enter presses it
        button->setMaximumWidth(fontMetrics().height() * 3);
        return button;
    };
    rows->addStretch(1);
    // The first pass makes the buttons that archive, the second those that bring back. Each pair
    // is kept with the list it takes rows from, so UpdateButtons can judge it by that list alone.
    for (const bool fromArchive : {false, true}) {
        List& list = page.lists[fromArchive];
        const auto moveSelected = [this, &page, fromArchive] {
            // The selection is read at the click, not when the button is made.
            Move(page, fromArchive, page.lists[fromArchive].grid->ActiveView()->DataController.SelectedRecords());
        };
        const auto moveAll = [this, &page, fromArchive] { MoveAll(page, fromArchive); };
        list.some = add(fromArchive ? "btnZArchivu" : "btnDoArchivu", fromArchive ? "<" : ">", moveSelected);
        list.all = add(fromArchive ? "btnVseZArchivu" : "btnVseDoArchivu", fromArchive ? "<<" : ">>", moveAll);
        list.all->setToolTip(QStringLiteral("Všechny záznamy %1 archivu (max.%2)").arg(fromArchive ? "z" : "do").arg(kMostAtOnce));
        rows->addSpacing(fontMetrics().height());
    }
    rows->addStretch(1);
    return panel;
}

// What is shown

bool TfrmArchivKD::ApplyCallParams(const TfwParams&, bool repeated)
{
    // Set again on each call, since IsEditable may answer differently than before.
    for (Page& page : lists_)
        for (const List& list : page.lists)
            for (TfwButton* const button : {list.some, list.all}) button->setVisible(page.mayMove && IsEditable());
    // A repeated call leaves the lists as they are, with their selection and position.
    if (!repeated) ReadLists(true);
    return true;
}

void TfrmArchivKD::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    lists_[0].lists[0].grid->setFocus(); // not the tabs
}

void TfrmArchivKD::PageShown()
{
    // A page seen before isn't read again: its lists are open already.
    ReadLists(true);
    ToolBar().SetGrid(lists_[pages_->currentIndex()].lists[0].grid);
    UpdateToolbar();
}

// The lists of the page in front, when they are seen for the first time; or all that are open.
void TfrmArchivKD::ReadLists(bool onlyClosed)
{
    const CursorGuard busy(CursorKind::Hourglass);
    for (const Page& page : lists_)
        for (const List& list : page.lists) {
            const bool isOpen = list.rows->GetDataSet().Active();
            // With onlyClosed, the closed lists of the page in front; otherwise the open ones of
            // both pages. Moving employments changes which persons may be archived, so the
            // persons' lists are reread too if they have been seen; if not, they wait for their
            // first showing.
            if (onlyClosed ? !isOpen && &page == &lists_[pages_->currentIndex()] : isOpen) list.rows->Refresh();
        }
    UpdateButtons();
}

bool TfrmArchivKD::RefreshData(bool)
{
    ReadLists(false);
    return true;
}

void TfrmArchivKD::UpdateButtons()
{
    for (const Page& page : lists_)
        for (const bool fromArchive : {false, true}) {
            const List& list = page.lists[fromArchive];
            // The grids report changes while the form is still being built, before the buttons
            // exist, and a page not yet seen has no rows to count.
            if (!list.all || !list.rows->GetDataSet().Active()) continue;
            const auto& records = list.grid->ActiveView()->DataController;
            const int selected = records.SelectedCount(), all = int(records.Order().size());
            list.some->setEnabled(selected >= 1 && selected <= kMostAtOnce);
            list.all->setEnabled(all >= 1 && all <= kMostAtOnce);
            list.some->setToolTip(HintOfSelected(selected, fromArchive));
        }
}

void TfrmArchivKD::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    // After the base method, or its own settings could bring the buttons back. Rows are only moved
    // here, not edited.
    for (const char* const name : {"actNew", "actEdit", "actSave", "actCancel", "actDelete", "actTreeState"})
        ToolBar().GetAction(name).SetVisible(false);
}

// Moving

void TfrmArchivKD::MoveAll(Page& page, bool fromArchive)
{
    if (FwMessageDlg(QStringLiteral("Opravdu chcete přesunou všechny záznamy?"), DialogType::Confirmation, mbYesNo) == DialogResult::Yes)
        Move(page, fromArchive, page.lists[fromArchive].grid->ActiveView()->DataController.Order());
}

void TfrmArchivKD::Move(Page& page, bool fromArchive, const std::vector<int>& records)
{
    const List& list = page.lists[fromArchive];
    TfwGridDataController& shown = list.grid->ActiveView()->DataController;
    const DataSet& rows = list.rows->GetDataSet();
    // Noted before the move, because rereading changes what the focused row is.
    const int key = rows.FieldByName("xKdId").Index(), place = shown.FocusedRow();
    QStringList keys;
    // Record numbers hold only until the lists are reread, so they are turned into keys first.
    for (const int record : records) keys.append(QString::number(rows.ValueAt(record, key).ToInt()));
    // The limit is tested here as well, since double clicks and MoveAll don't depend on the state
    // of the buttons alone.
    if (keys.isEmpty() || keys.size() > kMostAtOnce) return;
    const qint64 moved = fromArchive ? TakeFromArchive(page.of, keys) : MoveToArchive(page.of, keys);
    // Asked before ReadLists, which may disable the pressed button; Qt then passes the focus on
    // and the button could no longer be found.
    const QWidget* const pressed = focusWidget();
    ReadLists(false);
    // With 10 rows, the focus on index 9 and two rows moved, 8 remain and the focus goes to index
    // 7. An empty list has no row to go to.
    if (shown.RowCount() > 0) shown.GoToRow(std::clamp(place, 0, shown.RowCount() - 1)); // what followed the moved rows
    UpdateButtons();
    if (pressed && !pressed->isEnabled()) list.grid->setFocus(); // or the next Space would press the one that brings them back
    // The UPDATE skips rows that no longer fit the list, so a smaller count means that some
    // stayed.
    if (moved < keys.size())
        FwMessageDlg(
            QStringLiteral("Počet záznamů, které mezitím někdo změnil, a proto zůstaly na svém místě: %1").arg(keys.size() - moved),
            DialogType::Information);
}

// Closing

bool TfrmArchivKD::CloseQuery()
{
    if (!TfwMDIForm::CloseQuery()) return false;
    const bool mayMove = IsEditable() && (lists_[0].mayMove || lists_[1].mayMove);
    // The count comes last, so the database isn't asked when the user can't move anything or the
    // connection is lost. The -1 after an error lets the window close as well.
    if (!mayMove || GetMainFormIntf()->IsConnectionLost() || CountFormerPersons() <= 0) return true;
    const DialogResult answer =
        FwMessageDlg(QStringLiteral("Chcete přeřadit osoby bez aktivního pracovního poměru do bývalých zaměstnanců ?"),
            DialogType::Confirmation, mbYesNoCancel);
    if (answer == DialogResult::No) return true;
    bool done = false;
    if (answer == DialogResult::Yes)
        Guarded([&] {
            ReclassifyFormerPersons();
            done = true;
        });
    // Yes closes the window only if the change went through; after an error, as after Cancel, it
    // stays open.
    return done;
}

void TfrmArchivKD::FormClosing()
{
    // The rows are missing where InitForm didn't get as far as making them.
    for (const Page& page : lists_)
        for (const List& list : page.lists)
            if (list.rows) list.rows->Close();
}
