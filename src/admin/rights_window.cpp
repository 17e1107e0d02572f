/*
 * Shows groups, users and rights in three trees, one of which is the subject: its focused record
 * decides what the ticks in the other two mean. A click or a move of the focus goes through Choose
 * to FocusMoved, which sets subject_ and has ReadMarks fetch the marks. A click on a box ends in
 * Mark, which writes the change and reads the marks again. While loading_ is set FocusMoved does
 * nothing, so datasets can be refreshed or closed without queries for passing records. Dialogs and
 * deletions finish in Reload.
 */
#include "admin/rights_window.h"
#include "admin/holder_dialogs.h"
#include "admin/right_dialog.h"
#include "admin/rights.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/lists.h"
#include "core/db.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include "shell/main_form.h"
#include "shell/start_panel_config.h"
#include <QApplication>
#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

// Indexed by What, like kTexts below: groups, users, rights. The second dimension is the longest
// name with its closing zero, 5+1 here and 12+1 there, and has to grow with a longer one.
constexpr char kKeys[][6] = {"usgID", "usgID", "rigID"};
constexpr char kTexts[][13] = {"usgName", "FullName", "lntShortText"};

// Each query returns a ParentID, since AddList binds all three lists as trees. Groups and users
// have none, so NULL makes them flat lists.
QString ListSQL(int what)
{
    const QString user = VarToQuotedStr(GetApp().GetUserID());
    const auto ordered = [](const char* column) {
        return " ORDER BY " + GetApp().GetCollationWrap(false) + QLatin1StringView(column) + GetApp().GetCollationWrap(true);
    };
    switch (what) {
    case 0:
        return "SELECT usgID,usgName,CAST(NULL AS char(32)) AS ParentID FROM _UsersGroups WHERE usgType=2 AND usgValid<>0"
            + ordered("usgName");
    case 1:
        // FullName adds the code of the user's language: "Eva" with the code EN becomes "Eva
        // (EN)". Without a language the sum is NULL and ISNULL leaves just "Eva".
        return "SELECT usgID,usgName,usgName+ISNULL(' ('+lngLangCode+')','') AS FullName,CAST(NULL AS char(32)) AS ParentID FROM "
               "_UsersGroups LEFT JOIN _Language ON lngID=usg_lngID WHERE usgID IN (SELECT ID FROM dbo.VisibleUsers("
            + user + "))" + ordered("usgName");
    default:
        return "SELECT rigID,rigParent_rigID AS ParentID,lntShortText,rig_obtID,rigAdmin FROM dbo.RightNames("
            + QString::number(GetApp().GetLanguageID()) + ") WHERE rigID IN (SELECT ID FROM dbo.VisibleRights(" + user + "))"
            + ordered("lntShortText");
    }
}

constexpr const char* kActions[] = {"actGroup", "actUser", "actRight", "actAddGroup", "actEditGroup", "actDelGroup", "actStartPanelGroup",
    "actAddUser", "actEditUser", "actDelUser", "actStartPanelUser", "actAddRight", "actEditRight", "actDelRight", "actComplexRights"};

}

TfrmRights::~TfrmRights()
{
    // The datasets are members and would go before the child widgets do, so the trees have to be
    // deleted by hand while their data still exists.
    for (List& list : lists_) delete list.tree; // it reads the data
}

bool TfrmRights::InitForm(const TfwParams&)
{
    auto* const rows = new QVBoxLayout(&Client());
    rows->setContentsMargins(0, 0, 0, 0);
    told_ = new QLabel(&Client());
    told_->setTextFormat(Qt::PlainText);
    told_->setMargin(fontMetrics().height() / 3);
    rows->addWidget(told_);
    auto* const parts = new TfwSplitter(&Client());
    parts->setObjectName("splLists");
    rows->addWidget(parts, 1);
    AddList(Groups, "vtrGroups", InLanguage("Skupiny", "Groups"), *parts);
    AddList(Users, "vtrUsers", InLanguage("Uživatelé", "Users"), *parts);
    AddList(Rights, "vtrRights", InLanguage("Práva", "Rights"), *parts);
    parts->setSizes({200, 240, 420});
    RegisterGrids({lists_[Groups].tree, lists_[Users].tree, lists_[Rights].tree});
    for (const List& list : lists_) {
        list.tree->View().OptionsView.ColumnAutoWidth = true;
        list.tree->View().OptionsBehavior.IncSearch = true;
    }
    ToolBar().SetFilterVisible(false);
    // A single root alone would show one line, so it is opened; with several roots the tree stays
    // as it is.
    if (const auto roots = lists_[Rights].tree->TopNodes(); roots.size() == 1) roots.front().SetExpanded(true);
    // Only now do moves of the focus count; those made while the lists were being filled are
    // ignored by FocusMoved.
    loading_ = false;
    return true;
}

void TfrmRights::AddList(What what, const char* name, const QString& caption, QWidget& parent)
{
    List& list = lists_[what];
    list.data =
        std::make_unique<TfwDataSet>(ListSQL(what), TfwDataSetOptions{.keyField = QString::fromLatin1(kKeys[what]), .editable = false});
    list.data->Refresh();
    list.data->GetDataSet().Locate("ParentID", {Variant()}); // a tree opens down to its current record
    list.source.SetDataSet(&list.data->GetDataSet());
    list.tree = new TfwDBTreeList(&parent);
    list.tree->setObjectName(name);
    list.tree->Bind(&list.source, QString::fromLatin1(kKeys[what]), "ParentID");
    TfwGridColumn& text = list.tree->CreateColumn(QString::fromLatin1(kTexts[what]));
    text.Caption = caption;
    text.Width = what == Rights ? 360 : 200;
    // The column exists for administrators only, and with it the click that leads to
    // ToggleAdminFlag.
    if (what == Rights && GetApp().IsAdmin()) {
        TfwGridColumn& flag = list.tree->CreateColumn("rigAdmin");
        flag.Caption = InLanguage("Správci", "Admin");
        flag.Width = 75;
        flag.SetPropertiesClass("TfwCheckBoxProperties");
    }
    // A click on the row that is already current moves no focus, so OnFocusedNodeChanged stays
    // silent. This handler then makes its list the subject.
    list.tree->View().OnCellClick = [this, what](TfwGridView&, const GridCell& cell) {
        Guarded([&] {
            if (cell.item->FieldName() == "rigAdmin")
                ToggleAdminFlag(lists_[what].tree->NodeOf(cell.record));
            else if (subject_ != what) // it was the current row already
                Choose(what);
        });
        return true;
    };
    // The tree asks for each mark when it paints and keeps none itself. Grayed stands for
    // read-only.
    list.tree->SetMarks(
        [this, what](TfwTreeListNode node) {
            const Right mark = MarkOf(what, node);
            return mark == Right::None ? CheckState::Unchecked : mark == Right::Full ? CheckState::Checked : CheckState::Grayed;
        },
        [this, what](TfwTreeListNode node) { Guarded([&] { Mark(what, node); }); });
    list.tree->OnFocusedNodeChanged = [this, what](TfwCustomTreeList&) { Guarded([this, what] { Choose(what); }); };
}

void TfrmRights::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    lists_[Groups].tree->setFocus();
    // Setting the keyboard focus needn't move the focused node, so the first subject is chosen
    // here if none is yet.
    if (subject_ == Nothing) FocusMoved(Groups);
}

void TfrmRights::FormClosing()
{
    // Has to be set before the datasets close, or a focus that moves because of it would start
    // reading marks.
    loading_ = true;
    for (List& list : lists_) list.data->Close();
}

// What the marks speak of

QString TfrmRights::KeyOf(What what, TfwTreeListNode node) const
{
    // Empty without a node or after the data was closed; callers take an empty key for no record.
    const DataSet& data = lists_[what].data->GetDataSet();
    return node && data.Active() ? data.ValueAt(node.Record(), data.FieldByName(kKeys[what]).Index()).ToText() : QString();
}

// With Shift or Ctrl a list is walked without choosing from it: that is how its boxes are reached by keys.
void TfrmRights::Choose(What what)
{
    const bool walks = QApplication::keyboardModifiers() & (Qt::ShiftModifier | Qt::ControlModifier);
    // With users as the subject, Ctrl and an arrow key in the rights only moves there, and the
    // ticks still speak of the user. Within the subject's own list the marks follow even so.
    if (!walks || subject_ == Nothing || subject_ == what) FocusMoved(what);
}

void TfrmRights::FocusMoved(What what)
{
    if (loading_) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    // Comes before ReadMarks, which takes both the queries and the key from the subject.
    subject_ = what;
    ReadMarks();
    UpdateToolbar();
}

// The query returns a key and a read-only flag, in this order. A key that it doesn't return has no
// entry, and MarkOf reads that as Right::None.
void TfrmRights::ReadMarks(What what, const QString& sql)
{
    lists_[what].marks.clear();
    const ResultSet rows = GetDB().Run(sql, {{"key", FocusedKey(subject_)}}).sets.at(0);
    for (int row = 0; row < rows.Rows(); ++row)
        lists_[what].marks[rows.At(row, 0).ToText()] = rows.At(row, 1).ToBool() ? Right::ReadOnly : Right::Full;
}

void TfrmRights::ReadMarks()
{
    for (List& list : lists_) list.marks.clear();
    // The constant 0 makes each holder Full, so with a right as the subject a box is either ticked
    // or clear.
    const QString holders = QStringLiteral("SELECT ugr_usgID,0 FROM _UsrGrpRights WHERE ugr_rigID=@key AND ugrValid<>0");
    // Rights that come from groups are asked for only when the subject is a user; for a group the
    // second argument stays 0.
    const QString rights = QStringLiteral("SELECT ID,IsRO FROM dbo.RightGrants(@key,%1)").arg(subject_ == Users && showsAllRights_ ? 1 : 0);
    switch (subject_) {
    case Groups:
        ReadMarks(Users, "SELECT u2gUser_usgID,0 FROM _Users2Groups WHERE u2g_usgID=@key AND u2gValid<>0");
        ReadMarks(Rights, rights);
        break;
    case Users:
        ReadMarks(Groups, "SELECT u2g_usgID,0 FROM _Users2Groups WHERE u2gUser_usgID=@key AND u2gValid<>0");
        ReadMarks(Rights, rights);
        break;
    case Rights:
        ReadMarks(Groups, holders);
        ReadMarks(Users, holders);
        break;
    case Nothing: break;
    }
    // The marks aren't part of the datasets, so the trees don't notice the change and have to be
    // repainted.
    for (const List& list : lists_) list.tree->viewport()->update();
    TellSubject();
}

void TfrmRights::TellSubject()
{
    const TfwTreeListNode node = subject_ == Nothing ? TfwTreeListNode() : lists_[subject_].tree->FocusedNode();
    const QString name = node ? node.Value(lists_[subject_].tree->View().Items(0)).ToText() : QString();
    const QString told[] = {InLanguage("Zaškrtnutí ukazují členy a práva skupiny: ", "Ticks show the members and rights of the group: "),
        showsAllRights_
            ? InLanguage("Zaškrtnutí ukazují skupiny a všechna práva uživatele, i ze skupin: ",
                "Ticks show the groups and all rights, those of groups too, of the user: ")
            : InLanguage("Zaškrtnutí ukazují skupiny a vlastní práva uživatele: ", "Ticks show the groups and own rights of the user: "),
        InLanguage("Zaškrtnutí ukazují, kdo má právo: ", "Ticks show who has the right: ")};
    // told has no entry for Nothing. The name is empty then, which keeps subject_ from being used
    // as an index.
    told_->setText(name.isEmpty() ? QString() : told[subject_] + name);
}

Right TfrmRights::MarkOf(What what, TfwTreeListNode node) const { return lists_[what].marks.value(KeyOf(what, node), Right::None); }

// Changing them

bool TfrmRights::MayMark(What what, TfwTreeListNode node) const
{
    // While all rights of a user are shown a tick may come from one of his groups, so nothing can
    // be marked. Nor can the subject's own list.
    return node && IsEditable() && !showsAllRights_ && subject_ != Nothing && what != subject_ && !FocusedKey(subject_).isEmpty();
}

// Forms, and what is named below them, can be open for reading only.
Right TfrmRights::NextMark(What what, TfwTreeListNode node) const
{
    const DataSet& data = lists_[what].data->GetDataSet();
    const auto typeOf = [&](TfwTreeListNode right) {
        return right ? int(data.ValueAt(right.Record(), data.FieldByName("rig_obtID").Index()).ToInt()) : 0;
    };
    // The test of what comes first because only the list of rights has the column rig_obtID. A
    // form goes from none to full to read-only and back to none; an action only from none to full
    // and back.
    const bool reads =
        what == Rights && (typeOf(node) == obt::kForm || (typeOf(node) == obt::kRightObject && typeOf(node.Parent()) == obt::kForm));
    switch (MarkOf(what, node)) {
    case Right::None: return Right::Full;
    case Right::Full: return reads ? Right::ReadOnly : Right::None;
    default: return Right::None;
    }
}

void TfrmRights::Mark(What what, TfwTreeListNode node)
{
    if (!MayMark(what, node)) return;
    const QString subject = FocusedKey(subject_), key = KeyOf(what, node);
    const Right next = NextMark(what, node);
    // Used twice: ConfirmLostReports tries it and undoes it, then it runs for good. Both runs use
    // the keys and the level fixed above.
    const auto write = [&] {
        if (what == Rights)
            SetGrant(subject, key, next, Revoked::Deleted);
        else if (subject_ == Rights)
            SetGrant(key, subject, next, Revoked::Deleted);
        else
            SetMembership(what == Groups ? key : subject, what == Groups ? subject : key, next != Right::None, Revoked::Deleted);
    };
    // Only taking something back can cost reports, so a new tick or a change to read-only asks
    // nothing.
    if (next == Right::None && !ConfirmLostReports(write)) return;
    write();
    ReadMarks();
}

void TfrmRights::ToggleAdminFlag(TfwTreeListNode node)
{
    if (!IsEditable() || !node) return;
    const QString key = KeyOf(Rights, node);
    const QString question = InLanguage("Změní se práv: %1. Pokračovat?", "Rights that will change: %1. Continue?");
    // The count includes the right itself, so 1 means that nothing else changes and no question is
    // needed.
    if (const int count = CountToggledRights(key);
        count > 1 && FwMessageDlg(question.arg(count), DialogType::Confirmation, mbYesNo) != DialogResult::Yes)
        return;
    ToggleAdministratorsRight(key);
    // The flags of other rights may have changed too, so the whole list is read again and not just
    // this row.
    Reload(Rights, key);
}

// Actions

void TfrmRights::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    IfwToolBar& bar = ToolBar();
    for (const char* const unused : {"actNew", "actNewChild", "actEdit", "actSave", "actCancel", "actDelete", "actTreeState"})
        bar.GetAction(unused).SetVisible(false);
    for (const char* const name : kActions) {
        bar.GetAction(name).SetVisible(true);
        bar.GetAction(name).SetEnabled(true);
    }
    // Works after the loop above has enabled all actions, and narrows those that need a record:
    // they stay enabled only in the subject's list and with a focused key.
    const auto enable = [&](What what, std::initializer_list<const char*> names, bool enabled) {
        for (const char* const name : names) bar.GetAction(name).SetEnabled(enabled && subject_ == what && !FocusedKey(what).isEmpty());
    };
    enable(Groups, {"actEditGroup", "actDelGroup", "actStartPanelGroup"}, true);
    enable(Users, {"actEditUser", "actStartPanelUser"}, true); // the list holds no others
    // Neither the user himself nor the system user can be deleted. Delete asks CheckHolderDeletion
    // all the same.
    enable(Users, {"actDelUser"}, FocusedKey(Users) != GetApp().GetUserID() && FocusedKey(Users) != QLatin1StringView(kSystemUserID));
    enable(Rights, {"actEditRight", "actDelRight"}, true);
    bar.GetAction("actComplexRights").SetChecked(showsAllRights_);
}

void TfrmRights::ActionNotify(const QString& name, const std::any&)
{
    const std::pair<const char*, std::function<void()>> actions[] = {
        {"actAddGroup", [this] { Edit(Groups, true); }},
        {"actEditGroup", [this] { Edit(Groups, false); }},
        {"actDelGroup", [this] { Delete(Groups); }},
        {"actStartPanelGroup", [this] { ConfigureStart(Groups); }},
        {"actAddUser", [this] { Edit(Users, true); }},
        {"actEditUser", [this] { Edit(Users, false); }},
        {"actDelUser", [this] { Delete(Users); }},
        {"actStartPanelUser", [this] { ConfigureStart(Users); }},
        {"actAddRight", [this] { Edit(Rights, true); }},
        {"actEditRight", [this] { Edit(Rights, false); }},
        {"actDelRight", [this] { Delete(Rights); }},
        {"actComplexRights",
            [this] {
                showsAllRights_ = !showsAllRights_;
                // Only the marks of a user depend on the switch; for other subjects they stay
                // valid.
                if (subject_ == Users) ReadMarks();
                UpdateToolbar();
            }},
    };
    for (const auto& [action, run] : actions)
        if (name.compare(QLatin1StringView(action), Qt::CaseInsensitive) == 0) Guarded(run);
}

bool TfrmRights::RefreshData(bool)
{
    {
        // Keeps each refreshed list from becoming the subject on its way. The marks are then read
        // once, for the subject that was chosen before.
        const QScopedValueRollback loading(loading_, true);
        for (List& list : lists_) list.data->Refresh();
    }
    ReadMarks();
    return true;
}

void TfrmRights::Reload(What what, const QString& key)
{
    {
        const QScopedValueRollback loading(loading_, true);
        // An empty key counts as found and leaves the current record alone. A record that was just
        // added is found only by the second call, after the refresh.
        const auto find = [&] { return key.isEmpty() || lists_[what].data->GetDataSet().Locate(kKeys[what], {key}); };
        find(); // else a tree opens down to whatever follows a deleted record
        lists_[what].data->Refresh();
        find();
    }
    lists_[what].tree->setFocus();
    // Has to stand outside the block above, where loading_ would make it do nothing.
    FocusMoved(what);
}

void TfrmRights::Edit(What what, bool isNew)
{
    const QString focused = FocusedKey(what), edited = isNew ? QString() : focused;
    if (!isNew && focused.isEmpty()) return;
    const auto run = [&](auto&& dialog) {
        // The dialog's own key is used because a new record had none when the dialog opened.
        if (dialog.Execute()) Reload(what, dialog.Key());
    };
    switch (what) {
    case Groups: return run(TfrmGroupEdit(edited));
    case Users: return run(TfrmUserEdit(edited));
    default: return run(TfrmRightsEdit(edited, focused));
    }
}

void TfrmRights::Delete(What what)
{
    // The parent is read while the record still exists, since the focus goes there after the
    // deletion. Groups and users have none, so their key is empty.
    const QString key = FocusedKey(what), parent = KeyOf(what, lists_[what].tree->FocusedNode().Parent());
    if (key.isEmpty() || !(what == Rights ? CheckRightDeletion(key) : CheckHolderDeletion(key))) return;
    if (!GetDB().AskDelete(&lists_[what].data->GetDataSet())) return;
    // Comes after the general question, so a group may bring a second one about its members'
    // reports. The trial is undone; the real deletion follows below.
    if (what == Groups && !ConfirmLostReports([&] { DeleteUserOrGroup(key); })) return;
    if (what == Rights ? GetDB().DeleteRightObject(key) : DeleteUserOrGroup(key)) Reload(what, parent);
}

void TfrmRights::ConfigureStart(What what)
{
    TfrmStartPanelConfig dialog(GetMainFormIntf()->Actions(), FocusedKey(what), this);
    // The button for the default is offered for users only, not for groups.
    dialog.ShowDefaultButton(what == Users);
    dialog.exec();
}
