#include "admin/menu_structure.h"
#include "admin/admin_lists.h"
#include "admin/menu_nodes.h"
#include "base/formats.h"
#include "controls/button.h"
#include "forms/forms.h"
#include "forms/modal_form.h"
#include "shell/guard.h"
#include <QAction>
#include <QBoxLayout>
#include <QMenu>
#include <QSet>
#include <algorithm>

namespace {

constexpr int kSubmenu = 1; // actType
constexpr char kSeparator[] = "----------";

// In the order of acsGroup, from 1.
constexpr struct {
    const char *czech, *english;
    int actions; // actGroup of those that can stand there
} kStructures[] = {{"Menu Moduly", "Modules menu", 1}, {"Administrátorské menu", "Administration menu", 1}, {"Menu Pomoc", "Help menu", 1},
    {"Panel nástrojů", "Toolbar", 2}, {"Funkce", "Functions", 2}, {"Kontextová nabídka", "Context menu", 4},
    {"Hlavní panel nástrojů", "Main toolbar", 1}};

// Captions without the letters that are underlined in menus: lists are searched by typing.
QString JoinedTexts() { return "_LangText ON lntObjectID=actID AND " + TextsOf(obt::kAction); }
constexpr char kCaption[] = "REPLACE(lntShortText,'&','') AS Caption";

// Execute() is true when an action was chosen, or a separator.
class TfrmActionAdd final : public TfwModalForm {
public:
    explicit TfrmActionAdd(int actGroup)
        : TfwModalForm("frmActionAdd")
        , actions_(QStringLiteral("SELECT actID,%1,actName,otgName FROM _Actions INNER JOIN %2 LEFT JOIN _ObjectGroup ON otgID=act_otgID "
                                  "WHERE actGroup=%3 AND actValid<>0 AND actSystem=0 ORDER BY Caption")
                       .arg(QLatin1StringView(kCaption), JoinedTexts())
                       .arg(actGroup),
              {.keyField = "actID", .editable = false})
    {
        setWindowTitle(InLanguage("Výběr akce", "Select action"));
        actions_.Refresh();
        source_.SetDataSet(&actions_.GetDataSet());
        auto* const rows = new QVBoxLayout(this);
        grid_ = new TfwGrid(this);
        grid_->setObjectName("grdActions");
        TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdActionsView");
        AddColumns(view,
            {{"Caption", "Název", "Name", 260}, {"actName", "Vnitřní název", "Internal name", 220}, {"otgName", "Vlastník", "Owner", 120}});
        view.DataController.SetDataSource(&source_);
        GetForms()->SetupBrowseGrid(*grid_);
        view.OptionsSelection.MultiSelect = false;
        view.OptionsView.ColumnAutoWidth = true;
        view.OnCellDblClick = [this](TfwGridView&, const GridCell&) { return Choose(), true; };
        rows->addWidget(grid_, 1);
        auto* const buttons = new QHBoxLayout;
        AddButton(*buttons, *this, "btnSeparator", InLanguage("Přidat &oddělovač", "Add &separator"), [this] { accept(); });
        buttons->addStretch(1);
        TfwButton* const add = AddButton(*buttons, *this, "btnAdd", InLanguage("&Přidat", "&Add"), [this] { Choose(); });
        add->setDefault(true);
        add->setEnabled(!actions_.IsEmpty());
        AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });
        rows->addLayout(buttons);
        resize(fontMetrics().height() * 40, fontMetrics().height() * 30);
        view.Controller.GoToFirst();
        view.Controller.SetFocusedItem(&view.Items(0));
        grid_->Site()->setFocus();
    }
    ~TfrmActionAdd() override { delete grid_; } // before the data

    Variant Action; // null: a separator

private:
    void Choose()
    {
        if (actions_.IsEmpty()) return;
        Action = actions_.GetDataSet().Value("actID");
        accept();
    }
    TfwDataSet actions_;
    DataSource source_;
    TfwGrid* grid_;
};

std::vector<TfwTreeListNode> Siblings(const TfwTreeList& tree, TfwTreeListNode node)
{
    return node.Parent() ? node.Parent().Children() : tree.TopNodes();
}

TfwTreeListNode Neighbour(const TfwTreeList& tree, TfwTreeListNode node, int steps)
{
    const std::vector<TfwTreeListNode> all = Siblings(tree, node);
    const qsizetype place = std::ranges::find(all, node) - all.begin() + steps;
    return node && place >= 0 && place < qsizetype(all.size()) ? all[size_t(place)] : TfwTreeListNode();
}

}

// Making it

bool TfrmActionStruct::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    tree_ = new TfwTreeList(&Client());
    tree_->setObjectName("grdActionStruct");
    rows->addWidget(tree_);
    AddColumns(
        tree_->View(), {{"Action", "Akce", "Action", 380}, {"Name", "Název", "Name", 320}, {"acsID", "", "", 0}, {"actType", "", "", 0}});
    TfwGridView& view = tree_->View();
    action_ = &view.Items(0);
    name_ = &view.Items(1);
    key_ = &view.Items(2);
    type_ = &view.Items(3);
    for (TfwGridColumn* const inner : {key_, type_}) {
        inner->SetVisible(false);
        inner->SetHidden(true);
    }
    RegisterGrids({tree_});
    GetForms()->SetupBrowseGrid(*tree_);
    view.OptionsSelection.CellSelect = false; // arrows open and close nodes
    view.OptionsSelection.MultiSelect = false;
    view.OptionsCustomize.ColumnSorting = false; // their order is what this is about
    ToolBar().SetFilterVisible(false);
    SetUpDragging();
    SetUpSteps();
    QStringList structures;
    for (const auto& structure : kStructures) structures += InLanguage(structure.czech, structure.english);
    AddPartChoice(Client(), structures, [this](int structure) {
        structure_ = structure + 1;
        Reload({});
        return true;
    });
    return true;
}

bool TfrmActionStruct::ApplyCallParams(const TfwParams&, bool)
{
    RefreshForm();
    return true;
}

// Only what hangs together with the top is shown: nothing else comes into a menu.
void TfrmActionStruct::Reload(const QString& focused)
{
    const CursorGuard cursor(CursorKind::Hourglass);
    const ResultSet rows =
        GetDB()
            .Run(
                QStringLiteral("SELECT acsParent_acsID,acsID,actType,CASE WHEN acs_actID IS NULL THEN @separator ELSE ISNULL(actName,'')+' "
                               "('+ISNULL(otgName,'')+')' END,CASE WHEN acs_actID IS NULL THEN @separator ELSE Caption END FROM "
                               "_ActionStruct LEFT JOIN (SELECT actID,actName,actType,otgName,%1 FROM _Actions LEFT JOIN %2 LEFT JOIN "
                               "_ObjectGroup ON otgID=act_otgID WHERE actValid<>0) A ON actID=acs_actID WHERE acsValid<>0 AND "
                               "acsGroup=@structure ORDER BY acsPosition")
                    .arg(QLatin1StringView(kCaption), JoinedTexts()),
                {{"separator", kSeparator}, {"structure", structure_}})
            .sets.at(0);
    QHash<QString, std::vector<int>> below; // by parent
    for (int row = 0; row < rows.Rows(); ++row) below[rows.At(row, 0).ToText()].push_back(row);

    TfwGridView& view = tree_->View();
    QSet<QString> open;
    for (int record = 0; record < view.DataController.RecordCount(); ++record)
        if (const TfwTreeListNode node = tree_->NodeOf(record); node.Expanded()) open += KeyOf(node);
    TfwTreeListNode current;
    const std::function<void(const QString&, TfwTreeListNode)> add = [&](const QString& parentKey, TfwTreeListNode parent) {
        for (const int row : below.value(parentKey)) {
            const TfwTreeListNode node = tree_->Add(parent);
            const QString key = rows.At(row, 1).ToText();
            for (const auto& [column, cell] : {std::pair(key_, 1), {type_, 2}, {action_, 3}, {name_, 4}})
                node.SetValue(*column, rows.At(row, cell));
            if (key == focused) current = node;
            add(key, node);
            if (open.contains(key)) node.SetExpanded(true);
        }
    };
    view.BeginUpdate();
    tree_->Clear();
    add({}, {});
    view.EndUpdate();
    if (!current.Focus()) view.Controller.GoToFirst();
    UpdateToolbar();
}

bool TfrmActionStruct::IsSubmenu(TfwTreeListNode node) const { return node && node.Value(*type_).ToInt() == kSubmenu; }

void TfrmActionStruct::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    IfwToolBar& bar = ToolBar();
    for (const char* const unused : {"actEdit", "actSave", "actCancel"}) bar.GetAction(unused).SetVisible(false);
    bar.GetNewChildAction().SetVisible(true);
    const TfwTreeListNode node = tree_->FocusedNode();
    const bool isOpen = !bar.IsReadOnly();
    bar.GetNewAction().SetEnabled(isOpen && (node || tree_->TopNodes().empty()));
    bar.GetNewChildAction().SetEnabled(isOpen && IsSubmenu(node));
    bar.GetDeleteAction().SetEnabled(isOpen && node);
    bar.GetRefreshAction().SetEnabled(true);
    for (IfwAction* const move : {&bar.GetFirstAction(), &bar.GetPriorAction(), &bar.GetNextAction(), &bar.GetLastAction()})
        move->SetEnabled(bool(node));
}

// Changing it

// What failed was undone: the tree shows it as it is stored.
void TfrmActionStruct::Change(const std::function<void()>& write, const QString& focused)
{
    try {
        const CursorGuard cursor(CursorKind::Hourglass);
        write();
    } catch (const Error&) {
        RefreshForm();
        throw;
    }
    Reload(focused);
}

void TfrmActionStruct::Add(TfwTreeListNode parent)
{
    TfrmActionAdd dialog(kStructures[structure_ - 1].actions);
    if (!dialog.Execute()) return;
    QString added; // known when the tree is read again
    Change([&] { added = AddMenuNode(structure_, parent ? Variant(KeyOf(parent)) : Variant(), dialog.Action); }, added);
}

void TfrmActionStruct::DeleteRecord()
{
    const TfwTreeListNode node = tree_->FocusedNode();
    if (!node) return;
    if (GetDB().GetConfirmDelete()
        && FwMessageDlg(QStringLiteral("Skutečně si přejete smazat tuto položku?"), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return;
    tree_->setFocus();
    TfwTreeListNode next = Neighbour(*tree_, node, 1);
    if (!next) next = Neighbour(*tree_, node, -1);
    Change([&] { DeleteMenuNode(KeyOf(node)); }, KeyOf(next ? next : node.Parent()));
}

// Moving

void TfrmActionStruct::SetUpDragging()
{
    tree_->DragMode = RowDragMode::Automatic;
    tree_->OnStartDrag = [this](TfwCustomTreeList&) { dragged_ = tree_->FocusedNode(); };
    tree_->OnDragOver = [this](QObject* source, TfwTreeListNode target) {
        const bool isOutside = target && target != dragged_ && !tree_->View().DataController.IsBelow(target.Record(), dragged_.Record());
        return source == tree_ && dragged_ && isOutside && !ToolBar().IsReadOnly();
    };
    tree_->OnDragDrop = [this](QObject*, TfwTreeListNode target, const QPoint&) {
        const QString moved = KeyOf(dragged_);
        Change([&] { MoveMenuNode(moved, KeyOf(target)); }, moved);
        return true;
    };
}

void TfrmActionStruct::SetUpSteps()
{
    constexpr std::tuple<Step, const char*, const char*, const char*> kSteps[] = {{Step::Up, "Alt+Up", "Posunout nahoru", "Move up"},
        {Step::Down, "Alt+Down", "Posunout dolů", "Move down"}, {Step::Out, "Alt+Left", "Vysunout z podnabídky", "Move out of the submenu"},
        {Step::Into, "Alt+Right", "Zasunout do podnabídky nad položkou", "Move into the submenu above"}};
    for (const auto& [step, shortcut, czech, english] : kSteps) {
        auto* const action = new QAction(InLanguage(czech, english), tree_);
        action->setShortcut(QKeySequence(QLatin1StringView(shortcut)));
        action->setShortcutContext(Qt::WidgetShortcut);
        action->setData(int(step));
        tree_->addAction(action);
        connect(action, &QAction::triggered, this, [this, step = step] {
            Guarded([&] {
                if (const auto move = FindStep(step)) Change(move, KeyOf(tree_->FocusedNode()));
            });
        });
    }
    tree_->View().OnPopupMenu = [this](TfwGridView&, QMenu& menu, TfwGridColumn*) {
        for (QAction* const action : tree_->actions())
            if (FindStep(Step(action->data().toInt()))) menu.addAction(action);
    };
}

std::function<void()> TfrmActionStruct::FindStep(Step step) const
{
    const TfwTreeListNode node = tree_->FocusedNode(), above = Neighbour(*tree_, node, -1);
    if (!node || ToolBar().IsReadOnly()) return {};
    const QString moved = KeyOf(node);
    if (step == Step::Into) {
        if (!IsSubmenu(above)) return {};
        return [moved, submenu = KeyOf(above)] { MoveMenuNodeInto(moved, submenu); };
    }
    const TfwTreeListNode target = step == Step::Up ? above : step == Step::Down ? Neighbour(*tree_, node, 1) : node.Parent();
    if (!target) return {};
    return [moved, place = KeyOf(target)] { MoveMenuNode(moved, place); };
}
