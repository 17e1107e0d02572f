/*
 * Edits the records of _Actions in a grid that shows one of three groups at a time. InitForm
 * builds the data set, hands it to the base form and then adds the rules for rows, columns and the
 * choice of group. The current group decides which rows are loaded, which types and columns are
 * offered and what a new row gets. Posting checks the name and the key before the write, and a new
 * action gets its right after it. An event filter turns pressed keys into the text of the hot key
 * column.
 */
#include "admin/actions_editor.h"
#include "admin/action_rules.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/forms.h"
#include "shell/guard.h"
#include <QKeyEvent>

namespace {

// Stored in actType, so the numbers can't change without the records.
enum ActionType { kSubmenu = 1, kStandard = 2, kStandardMDI = 3, kForm = 5, kExternal = 6 };
constexpr int kToolbarAction = 2, kSpecialAction = 3; // actGroup
// The toolbar choice shows two stored groups, 2 and 3, but a row added there begins as 2.
constexpr struct {
    const char *czech, *english;
    const char* shown; // actGroup of its rows
    int added; // and of a new one
} kGroups[] = {
    {"Nabídka", "Menu", "1", 1}, {"Kontextová nabídka", "Context menu", "4", 4}, {"Panel nástrojů", "Toolbar", "2,3", kToolbarAction}};
// Places in kGroups and values of group_, not of actGroup: the context menu has place 1 but stores
// 4.
constexpr int kMenu = 0, kToolbar = 2;

// The lookup takes the names from `objectGroups`, so the caller must keep that set as long as the
// result is in use.
std::unique_ptr<TfwDataSet> BuildDataSet(DataSet& objectGroups)
{
    auto data = RecordsWithTexts("_Actions", "act", obt::kAction,
        "actName,lntShortText,lntLongText,actType,actExtInfo,actHotKey,actIcon16,actFavorities,actLastUpdated,actSystem,actGroup,actID,"
        "act_otgID,actValid",
        "AND actGroup IN (#Groups#) ORDER BY actName");
    // The text takes the place of #Groups#, so the first load asks for IN (1). ShowGroup later
    // puts in another list, such as 2,3.
    data->GetDataSet().SetMacro("Groups", kGroups[kMenu].shown);
    AddRecordRules(*data, "act", true);
    data->AddAutoFill("act_otgID", AutoFill::Value, false, GetApp().GetObjectGroupID());
    for (const char* const flag : {"actFavorities", "actSystem"}) data->AddAutoFill(flag, AutoFill::Value, true, false);
    data->AddLangText(obt::kAction, "actID", true, true);
    data->AddLookup("act_otgLook", "act_otgID", "otgName", objectGroups);
    return data;
}

// A submenu and a standard action of a window take nothing in actExtInfo, so UseOf closes their
// cell.
bool HasExtInfo(const Variant& type)
{
    const qint64 number = type.ToInt();
    return number == kStandard || number == kForm || number == kExternal;
}

// This is a notice, not a refusal: BeforePostRecord passes it to the rows and saves the record all
// the same. An empty name gets just the first sentence, an unknown one also the second, with the
// name in it.
QString WhyNothingOpens(const QString& form) // empty: it opens
{
    // A lambda, so that the database is asked only when no form has the name.
    const auto isNewContainer = [&] { return GetDB().Exists("_Containers WHERE cnsValid<>0 AND cnsName=@form", {{"form", form}}); };
    if (!form.isEmpty() && (GetForms()->HasForm(form) || isNewContainer())) return {};
    return InLanguage("Akce nic neotevře: do sloupce Doplněk patří název z okna Formuláře nebo Kontejnery.",
               "The action opens nothing: the column ExtInfo takes a name from the window Forms or Containers.")
        + (form.isEmpty() ? QString()
                          : InLanguage("\r\n„%1“ mezi nimi není, a tak akce po příštím spuštění v nabídce nebude.",
                              "\r\n\"%1\" is none of them, so the action won't be in the menu after the next start.")
                                .arg(form));
}

}

TfrmActions::~TfrmActions() { View().ClearItems(); } // they read the list of object groups

bool TfrmActions::InitForm(const TfwParams& params)
{
    objectGroups_ = std::make_unique<TfwDataSet>(kObjectGroupsToChoose, TfwDataSetOptions{.keyField = "otgID", .editable = false});
    TfwParams withData = params;
    // release() ends the ownership here: the data set goes to the base form as a parameter, and
    // this class doesn't delete it.
    withData.SetObject("_SingleGridFormDataSet_", BuildDataSet(objectGroups_->GetDataSet()).release());
    // The steps below work on the rows and the grid of the base form, so they have to come after
    // this.
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    // What was filled in for the old type means nothing to the new one, for example a form's name
    // in a submenu. Outside of editing the field is left alone.
    Rows().FieldByName("actType").OnChange = [](Field& type) {
        if (type.GetDataSet().IsEditing()) type.GetDataSet().SetValue("actExtInfo", {});
    };
    KeepSystemRecords(Rows(), "act_otgID", "actSystem");
    SetUpColumns();
    SetColumnsForGroup();
    QStringList groups;
    for (const auto& group : kGroups) groups += InLanguage(group.czech, group.english);
    // The choice starts at its first part without calling ShowGroup. That fits, since group_ is 0
    // and the data set was built with the rows of the menu.
    AddPartChoice(Client(), groups, [this](int group) { return ShowGroup(group); });
    Grid().Site()->installEventFilter(this);
    return true;
}

// Columns

void TfrmActions::SetUpColumns()
{
    View().GetColumnByFieldName("act_otgLook")->SetIndex(View().GetColumnByFieldName("actHotKey")->Index());
    for (const char* const line : {"lntLongText", "actExtInfo"}) // Enter ends them
        View().GetColumnByFieldName(line)->SetPropertiesClass("TfwMaskEditProperties");
    ShowChangeTime(*View().GetColumnByFieldName("actLastUpdated"));
    View().GetColumnByFieldName("actIcon16")->SetPropertiesClass("TfwImageProperties");
    TfwGridColumn& hotKey = *View().GetColumnByFieldName("actHotKey");
    hotKey.SetPropertiesClass("TfwComboBoxProperties");
    std::vector<ComboItem> keys;
    // These are suggestions. Keys that aren't among them can be pressed in the cell, as
    // eventFilter stores whatever HotKeyText accepts.
    for (const QString& key : UsualHotKeys()) keys.emplace_back(key);
    dynamic_cast<TfwComboBoxProperties&>(hotKey.GetProperties()).Items = keys;
    SetChoices(*View().GetColumnByFieldName("actGroup"),
        {{kToolbarAction, InLanguage("Panel nástrojů okna", "MDI toolbar")}, {kSpecialAction, InLanguage("Zvláštní !", "Special !")}});
    View().OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) { return UseOf(cell, record); };
    // While an editor is open the keys go to its input and not to the grid, so the filter that
    // InitForm set on the grid is needed here too. Qt doesn't call a filter twice when it is
    // installed again on the same object.
    View().OnInitEdit = [this](TfwGridView&, TfwGridColumn& cell, CustomEdit& editor) {
        if (cell.FieldName() == "actHotKey" && editor.Input()) editor.Input()->installEventFilter(this);
    };
    constexpr std::pair<const char*, int> kWidths[] = {{"actName", 170}, {"lntShortText", 180}, {"lntLongText", 150}, {"actType", 130},
        {"actExtInfo", 170}, {"act_otgLook", 100}, {"actHotKey", 100}, {"actIcon16", 50}, {"actFavorities", 65}, {"actGroup", 130}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
}

// Runs at the start, after a change of group and after a change of language, since the choices
// depend on both.
void TfrmActions::SetColumnsForGroup()
{
    std::vector<ImageComboItem> types{{kStandard, InLanguage("Standardní", "Standard")},
        {kStandardMDI, InLanguage("Standardní pro okno", "Standard MDI")}, {kSubmenu, InLanguage("Podnabídka", "Submenu")},
        {kExternal, InLanguage("Externí", "External")}};
    // The place before the last entry: Form comes fourth of five, and External stays at the end.
    if (group_ == kMenu) types.insert(types.end() - 1, {kForm, InLanguage("Formulář", "Form")});
    SetChoices(*View().GetColumnByFieldName("actType"), types);
    const bool isBuiltIn = GetApp().IsBuiltInAdmin();
    // Each pair tells whether a column is offered. actGroup, for example, needs both the built-in
    // administrator and the toolbar group, as the other groups have one stored value and nothing
    // to choose.
    for (const auto& [field, offered] :
        {std::pair("actSystem", isBuiltIn), {"actGroup", isBuiltIn && group_ == kToolbar}, {"actFavorities", group_ == kMenu}}) {
        TfwGridColumn& column = *View().GetColumnByFieldName(field);
        column.SetHidden(!offered);
        column.SetVisible(offered);
    }
}

void TfrmActions::ActionNotify(const QString& name, const std::any& data)
{
    // The captions of the choices were made in the old language, so they are built again.
    if (name.compare(QLatin1StringView("can_AfterLocalize"), Qt::CaseInsensitive) == 0) SetColumnsForGroup();
    TfrmSingleGrid::ActionNotify(name, data);
}

// On false the combo box of AddPartChoice goes back to the group shown before. Pending changes are
// settled first, because Refresh loads other rows. group_ is set before the columns, which are
// chosen by it.
bool TfrmActions::ShowGroup(int group)
{
    if (!CheckPendingChanges(true)) return false;
    group_ = group;
    SetColumnsForGroup();
    Rows().SetMacro("Groups", kGroups[group].shown);
    FormDataSet().Refresh();
    View().Controller.GoToFirst();
    return true;
}

// What came with the program is found by its name.
CellUse TfrmActions::UseOf(const TfwGridColumn& cell, int record) const
{
    if (cell.FieldName() == "actExtInfo") {
        // The type comes from the row that is asked about, which need not be the current one.
        const bool isRow = record >= 0 && record < Rows().RecordCount();
        const Variant type = isRow ? Rows().ValueAt(record, Rows().FieldByName("actType").Index()) : Variant();
        return HasExtInfo(type) ? CellUse::Typed : CellUse::Closed;
    }
    const bool identifies = cell.FieldName() == "actName" || cell.FieldName() == "act_otgLook";
    // Only the name and the object group are restricted. They are passed over when the user can't
    // modify the group that the record belongs to.
    return !identifies || MayIdentify(Rows(), record, "act_otgID") ? CellUse::Typed : CellUse::Passed;
}

// Records

void TfrmActions::AfterInsertRecord(DataSet& row)
{
    // The value must be one that the current #Groups# lets through, or the new row would be gone
    // after the next refresh.
    row.SetValue("actGroup", kGroups[group_].added);
    TfrmSingleGrid::AfterInsertRecord(row);
}

bool TfrmActions::BeforePostRecord(DataSet& row)
{
    RequireIdentity(row, "actName", "act_otgID");
    Field& name = row.FieldByName("actName");
    // Caught just to put the focus on the name that needs correcting; the same error then goes on
    // and stops the post.
    try {
        CheckActionName(row.Value("actID").ToText(), name.Value().ToText());
    } catch (const Error&) {
        name.FocusControl();
        throw;
    }
    Field& key = row.FieldByName("actHotKey");
    // An empty key isn't looked up, since many actions may have none. The record itself is
    // excepted, or a row with a key could not be saved a second time.
    if (const QString other = key.AsString().isEmpty() ? QString() : FindActionOfKey(key.AsString(), row.Value("actID").ToText());
        !other.isEmpty()) {
        key.FocusControl();
        throw Error(InLanguage("Klávesu %1 už má akce %2.", "The key %1 belongs to the action %2.").arg(key.AsString(), other));
    }
    // A special action becomes a system one, and KeepSystemRecords then keeps it from being
    // deleted.
    if (row.Value("actGroup").ToInt() == kSpecialAction) row.SetValue("actSystem", true);
    if (row.Value("actType").ToInt() == kForm) Rows().Notice = WhyNothingOpens(row.Value("actExtInfo").ToText());
    return TfrmSingleGrid::BeforePostRecord(row);
}

// Without a right of its own an action is open to everybody. One of screens gets its rights below theirs.
void TfrmActions::AfterPostRecord(DataSet& row)
{
    if (Rows().GetPostingNew() && row.Value("actGroup").ToInt() != kToolbarAction) AddActionRight(row.Value("actID").ToText());
    TfrmSingleGrid::AfterPostRecord(row);
}

bool TfrmActions::DeleteCurrentRecord()
{
    // A row still being inserted has no menu nodes or rights. For a stored one they go first, and
    // if that throws, the record stays.
    if (!IsInserting()) DeleteActionUses(Rows().Value("actID").ToText());
    return TfrmSingleGrid::DeleteCurrentRecord();
}

void TfrmActions::EditLangText()
{
    if (!CheckPendingChanges(true) || Rows().IsEmpty()) return;
    const bool isChanged = GetForms()->EditRowLangTexts(View().DataController, obt::kAction, "actID");
    // Nothing in the row itself is new, but posting it lets the rule for actLastUpdated stamp the
    // time.
    if (isChanged && Rows().Edit()) SaveRecord(); // the action has changed with its texts
}

// Hot keys: the column takes them as they are pressed

bool TfrmActions::TakesHotKey() const
{
    const TfwGridColumn* const cell = View().Controller.FocusedItem();
    const CustomEdit* const editor = Grid().Site()->Editor();
    // While the list is dropped down, the keys belong to it, so that a choice can be made from the
    // keyboard.
    return cell && cell->FieldName() == "actHotKey" && cell->CanEdit() && !ToolBar().IsReadOnly() && !Rows().IsEmpty()
        && !(editor && editor->DroppedDown());
}

bool TfrmActions::eventFilter(QObject* watched, QEvent* event)
{
    const bool isPressed = event->type() == QEvent::KeyPress;
    // Qt sends ShortcutOverride before it runs a shortcut, and if that is accepted, the key comes
    // as a normal KeyPress. So one press can pass here twice: it is accepted first and stored at
    // the second time.
    if ((!isPressed && event->type() != QEvent::ShortcutOverride) || !TakesHotKey()) return TfrmSingleGrid::eventFilter(watched, event);
    const QKeyCombination pressed = static_cast<QKeyEvent*>(event)->keyCombination();
    const QString key = HotKeyText(pressed);
    bool saves = false;
    // The key of actSave goes on working in this column instead of being taken as input. If the
    // lookup fails, `saves` stays false.
    Guarded([&] { saves = !key.isEmpty() && FindActionOfKey(key) == "actSave"; });
    // Keys that can't be hot keys, such as the arrows, go on to the grid. A plain letter gives no
    // key text but types, so it gets past this line and is swallowed below. Ctrl+K gets past it
    // too and is stored.
    if (saves || (key.isEmpty() && !TypesText(pressed))) return TfrmSingleGrid::eventFilter(watched, event);
    event->accept(); // else it would run the action that has it now
    if (isPressed && !key.isEmpty()) Guarded([&] { TakeHotKey(key); });
    return true;
}

void TfrmActions::TakeHotKey(const QString& key)
{
    // The editor is closed while the field changes and opened again afterwards, so that it starts
    // from the new key. If the row can't be edited, the field keeps its old one.
    TfwGridSite& site = *Grid().Site();
    const bool wasOpen = site.Editor();
    site.CloseEditor(false);
    if (Rows().IsEditing() || Rows().Edit()) Rows().SetValue("actHotKey", key);
    if (wasOpen) site.OpenEditor();
}
