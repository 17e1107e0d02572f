/*
 * Shows and edits the levels of a stored list, rows of _ViewerStructure that form a tree through
 * vws_vwsID and belong to the form in the master record. The list viewer lets them be changed only
 * by those who may edit the form's object group. The edit form keeps the level in a data set and
 * its two SQL commands in helpers beside it. Choosing a command changes only the helper and the
 * key in the level; MayPost, called before the level is posted, checks everything and then saves
 * the commands. PossibleParents serves both the choice of a parent and that check.
 */
#include "admin/viewer_levels.h"
#include "admin/admin_lists.h"
#include "admin/form_records.h"
#include "admin/select_params.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/form_container.h"
#include "shell/guard.h"
#include <QSet>
#include <algorithm>

namespace {

constexpr char kObjectGroup[] = "frm_otgID", kParent[] = "vws_vwsID", kSelectParams[] = "actRepSelectParams";

// The number of the kind is the value and the text only its label, so the list's column and the
// edit form's combo show the same stored vwsType alike.
std::vector<ImageComboItem> ViewerKinds()
{
    const auto item = [](ViewerKind kind, const char* czech, const char* english) {
        return ImageComboItem{int(kind), InLanguage(czech, english)};
    };
    return {item(ViewerKind::Table, "Tabulka", "Grid TableView"), item(ViewerKind::Banded, "Tabulka s pásy", "Grid BandTableView"),
        item(ViewerKind::GridChart, "Graf v tabulce", "Grid ChartView"), item(ViewerKind::Tree, "Strom", "TreeList"),
        item(ViewerKind::Pivot, "Kontingenční tabulka", "PivotTable"), item(ViewerKind::Chart, "Graf", "TeeChart"),
        item(ViewerKind::Card, "Karty", "Grid CardView"), item(ViewerKind::Gantt, "Události v čase", "Gantt")};
}

// The other kinds, such as a chart or a pivot table, can neither be chosen as a parent nor be set
// on a level that already has some below it.
bool CanHaveLevelsBelow(ViewerKind kind) { return kind == ViewerKind::Table || kind == ViewerKind::Banded || kind == ViewerKind::Card; }

bool HasLevelsBelow(const Variant& level)
{
    return GetDB().Exists("_ViewerStructure WHERE vws_vwsID=@id AND vwsValid<>0", {{"id", level}});
}

}

std::vector<std::pair<QString, QString>> PossibleParents(const QString& form, const QString& level)
{
    const ResultSet levels = GetDB()
                                 .Run("SELECT vwsID,vws_vwsID,vwsType,vwsName FROM _ViewerStructure WHERE vws_frmID=@form AND vwsValid<>0 "
                                      "ORDER BY vwsOrder",
                                     {{"form", form}})
                                 .sets.at(0);
    // Starts with the level itself, so it can't become its own parent, and grows to everything
    // below it. Choosing any of these as the parent would close a circle.
    QSet<QString> below{level};
    // Rows come by vwsOrder, so a child may stand before its parent and one pass may not do. With
    // rows C (below B) and B (below A), asked for A: the first pass adds B, the second C, the
    // third nothing, and the loop ends because the size stayed the same.
    for (qsizetype before = 0; before < below.size();) {
        before = below.size();
        for (int row = 0; row < levels.Rows(); ++row)
            if (below.contains(levels.At(row, 1).ToText())) below.insert(levels.At(row, 0).ToText());
    }
    std::vector<std::pair<QString, QString>> parents;
    for (int row = 0; row < levels.Rows(); ++row)
        if (const QString id = levels.At(row, 0).ToText(); !below.contains(id) && CanHaveLevelsBelow(ViewerKind(levels.At(row, 2).ToInt())))
            parents.emplace_back(id, levels.At(row, 3).ToText());
    return parents;
}

// The list

bool TfrmViewerStructureViewer::InitForm(const TfwParams& params)
{
    // The order matters: the container is asked for its master field only once it is known that
    // there is one. Without the form's object group MayChange could not decide, so the list
    // doesn't open at all.
    if (!IsInDetailContainer() || !Container()->MasterFieldExists(kObjectGroup) || !TfwViewer::InitForm(params)) return false;
    // The column depends on the stored view, which need not contain it.
    if (TfwGridColumn* const kind = RootLevel().View() ? RootLevel().View()->GetColumnByFieldName("vwsType") : nullptr)
        SetChoices(*kind, ViewerKinds());
    return true;
}

bool TfrmViewerStructureViewer::MayChange() const
{
    return GetApp().CanEditObjectGroup(Container()->GetMasterFieldValue(kObjectGroup).ToText());
}

bool TfrmViewerStructureViewer::ApplyCallParams(const TfwParams& params, bool repeated)
{
    // Set before the inherited call, so that call already finds the right state.
    SetEditable(MayChange());
    if (!TfwViewer::ApplyCallParams(params, repeated)) return false;
    // CanAskForParams reads the parent to recognise a first level. The list still opens without
    // it; the user is only told what to add.
    if (!FieldExists(kParent))
        FwMessageDlg(InLanguage("Přidejte do pohledu 'frmViewerStructure' pole 'vws_vwsID'.",
                         "Please add field 'vws_vwsID' into 'frmViewerStructure' view."),
            DialogType::Information);
    return true;
}

void TfrmViewerStructureViewer::ViewerHook()
{
    SetEditable(MayChange()); // it may be another form now
    TfwViewer::ViewerHook();
}

// Whoever opens a list is asked for the parameters of its first level.
bool TfrmViewerStructureViewer::CanAskForParams() const
{
    // The parent is read last, when there is surely a current row that isn't being edited. A NULL
    // parent marks a first level.
    return MayChange() && !IsDataEmpty() && !IsEditing() && !IsInserting() && GetFieldValue(kParent).IsNull();
}

void TfrmViewerStructureViewer::UpdateActionStates()
{
    TfwViewer::UpdateActionStates();
    IfwAction& params = ToolBar().GetAction(kSelectParams);
    // Set after the inherited update, so that these states are the ones that stay. The button is
    // shown even where it can't be used, and then is only disabled.
    params.SetVisible(true);
    params.SetEnabled(CanAskForParams());
}

bool TfrmViewerStructureViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name.compare(QLatin1StringView(kSelectParams), Qt::CaseInsensitive) != 0) return TfwViewer::HandleNotification(name, data);
    // The condition is asked again here, as the notification doesn't depend on the button's state.
    // True is returned either way: the name belongs to this list and isn't passed on.
    if (CanAskForParams()) SelectParams(RootLevel().GetKeyValue().ToText());
    return true;
}

// One level

TfrmViewerStructureEdit::~TfrmViewerStructureEdit() { parentSource_.SetDataSet(nullptr); }

std::unique_ptr<TfwDataSet> TfrmViewerStructureEdit::MakeDataSet()
{
    // Without what an opened list writes: a level can be changed while its list is open.
    auto data = std::make_unique<TfwDataSet>(
        "SELECT vwsID,vws_frmID,vws_vwsID,vws_sqcID,vwsDMS_sqcID,vwsName,vwsType,vwsOrder,vwsEntityItemField,vwsMultiEdit,vwsEditForm,"
        "vwsEditFields,vwsExtInfo,vwsEditReadOnly,vwsEditDisableInsert,vwsEditDisableDelete,vwsFullModeDataSetM,vwsFullModeDataSetD,"
        "vwsValid FROM _ViewerStructure WHERE vwsID=#ID#",
        TfwDataSetOptions{.table = "_ViewerStructure", .keyField = "vwsID"});
    // "vwsID=NULL" is true for no row, so the fields can be prepared before any level is chosen.
    data->GetDataSet().SetMacro("ID", "NULL");
    data->AddAutoFill("vwsID", AutoFill::NewKey);
    data->AddAutoFill("vwsType", AutoFill::Value, true, int(ViewerKind::Table));
    data->AddAutoFill("vwsValid", AutoFill::Value, false, true);
    // A new level starts with these boxes at false, not at NULL.
    for (const char* const box :
        {"vwsMultiEdit", "vwsFullModeDataSetM", "vwsFullModeDataSetD", "vwsEditReadOnly", "vwsEditDisableInsert", "vwsEditDisableDelete"})
        data->AddAutoFill(box, AutoFill::Value, true, false);
    data->PrepareFields();
    // Ticking read-only also forbids inserting. Unticking only enables that box again and leaves
    // its value as it is.
    data->GetDataSet().FieldByName("vwsEditReadOnly").OnChange = [this](Field& readOnly) {
        if (readOnly.Value().ToBool()) Data().SetValue("vwsEditDisableInsert", true);
        ShowReadOnlyForm();
    };
    data->BeforePostHook = [this](DataSet& level) { return MayPost(level); };
    // Neither column is in the data set's SELECT, so they are written by a statement of their own
    // once the level is stored. The cache of fields is emptied only when the query was modified,
    // since it may no longer fit the new one.
    data->GetDataSet().AfterPost = [this](DataSet& level) {
        GetDB().Run("UPDATE _ViewerStructure SET vwsLastUpdated=GETDATE()" + QString(query_.query.Modified ? ",vwsFieldsCache=NULL" : "")
                + " WHERE vwsID=@id",
            {{"id", level.Value("vwsID")}});
    };
    return data;
}

// The form has a single lookup, so the name isn't looked at. The table is defined and opened at
// the first call and stays empty until ShowLevel fills it. The destructor takes it off the source
// again.
DataSource* TfrmViewerStructureEdit::FindSource(const QString&)
{
    if (!parents_.Active()) {
        // The length of names is the same as the limit of vwsName in MakePages; change them
        // together.
        constexpr int kKeyLength = 32, kNameLength = 128;
        parents_.Define({{"vwsID", FieldType::String, kKeyLength}, {"vwsName", FieldType::String, kNameLength}});
        parents_.Open();
        parentSource_.SetDataSet(&parents_);
    }
    return &parentSource_;
}

// Other methods find controls by the group's name followed by the control's: "grpLevel" and
// "Query" give the "grpLevelQuery" held in query_, and "grpEdit" with "vwsEditDisableInsert" the
// name used by ShowReadOnlyForm. Renaming a group or a control here means changing those too.
std::vector<Node> TfrmViewerStructureEdit::MakePages()
{
    const Node kind = Edit("TfwImageComboBoxProperties", "vwsType", InLanguage("Zobrazení", "View type")).With([](QWidget& control) {
        auto& settings = dynamic_cast<TfwCustomImageComboBox&>(control).GetProperties();
        settings.Items = ViewerKinds();
        settings.DropDownListStyle = DropDownStyle::EditFixedList;
    });
    // These memos have no field behind them; ShowCommand puts the text in. They are read-only
    // because a command is changed only through its button.
    const auto command = [](const char* name, const char* czech, const char* english, int lines) {
        return Notes(QString::fromLatin1(name), InLanguage(czech, english), lines).Free().ReadOnly();
    };
    // The button keeps a reference to the command, so it must be given a member of the form, not a
    // local copy.
    const auto choose = [this](const char* name, const char* czech, const char* english, Command& chosen) {
        return Button(QString::fromLatin1(name), InLanguage(czech, english), [this, &chosen] { Guarded([&] { ChooseCommand(chosen); }); });
    };
    const auto box = [](const char* field, const char* czech, const char* english) {
        return Check(QString::fromLatin1(field), InLanguage(czech, english)).Set("ImmediatePost", true);
    };
    constexpr int kNameLength = 128, kLines = 3;
    return {Page("tabLevel", InLanguage("Úroveň", "Level"),
                {Group("grpLevel", InLanguage("Úroveň", "Level"),
                    {Text("vwsName", InLanguage("Interní název", "Internal name")).Max(kNameLength),
                        Whole("vwsOrder", InLanguage("Pořadí", "Order")), kind,
                        Lookup(kParent, InLanguage("Nadřazená úroveň", "Parent view"), "parents", "vwsID", "vwsName")
                            .Set("ImmediatePost", true),
                        command("Query", "SQL dotaz", "SQL query", 2 * kLines),
                        choose("btnQuery", "Upravit SQL dotaz...", "Edit SQL query...", query_),
                        command("Documents", "Rychlé DMS", "Quick DMS", kLines),
                        choose("btnDocuments", "Vybrat dotaz...", "Choose query...", documents_)})}),
        Page("tabEditForm", InLanguage("Editace řádků", "Editing of rows"),
            {Group("grpEdit", InLanguage("Editace řádků", "Editing of rows"),
                {Text("vwsEditForm", InLanguage("Interní název editačního formuláře", "Edit form internal name")).Max(kNameLength),
                    Text("vwsEntityItemField", InLanguage("Pole s EntityItem", "EntityItem field name")).Max(kNameLength),
                    Notes("vwsEditFields", InLanguage("Parametry editačního formuláře", "Edit form parameters"), kLines),
                    Notes("vwsExtInfo", InLanguage("Další nastavení", "Extra information"), kLines),
                    box("vwsEditReadOnly", "Editační formulář jen pro čtení", "Edit form is readonly"),
                    box("vwsEditDisableInsert", "Zakázat přidávání", "Disable insert"),
                    box("vwsMultiEdit", "Hromadná editace", "Multi edit"), box("vwsEditDisableDelete", "Zakázat mazání", "Disable delete"),
                    box("vwsFullModeDataSetM", "Načíst vše: samostatný seznam", "FullMode data set - Master"),
                    box("vwsFullModeDataSetD", "Načíst vše: podřízený seznam", "FullMode data set - Detail")})})};
}

// What is shown

void TfrmViewerStructureEdit::ShowLevel()
{
    // Rebuilt for each level shown, because what can be its parent depends on the level itself and
    // on its form.
    parents_.EmptyTable();
    for (const auto& [id, name] : PossibleParents(Data().Value("vws_frmID").ToText(), Data().Value("vwsID").ToText()))
        parents_.AppendRow({id, name});
    parents_.Resync();
    for (Command* command : {&query_, &documents_}) {
        // The helper gets the command's key from the level's field, and the level's key with it. A
        // level without a command simply shows an empty memo.
        command->query.Load(Data().Value(QString::fromLatin1(command->field)), Data().Value("vwsID"));
        ShowCommand(*command);
    }
    ShowReadOnlyForm();
}

void TfrmViewerStructureEdit::ShowCommand(const Command& command)
{
    auto& memo = RequireControl<CustomEdit>(*this, QString::fromLatin1(command.memo));
    memo.SetEditValue(command.query.Command);
    // Qt may take a tooltip for rich text, and SQL is full of "<". The conversion escapes it and
    // keeps the line breaks.
    memo.setToolTip(command.query.Command.isEmpty() ? QString() : Qt::convertFromPlainText(command.query.Command));
}

void TfrmViewerStructureEdit::ShowReadOnlyForm() { Enable("grpEditvwsEditDisableInsert", !GetFieldValue("vwsEditReadOnly").ToBool()); }

bool TfrmViewerStructureEdit::LoadRecord(const TfwParams& params)
{
    if (!TfwRecordForm::LoadRecord(params)) {
        FwMessageDlg(InLanguage("Záznam nebyl nalezen.", "Editing record not found."), DialogType::Information);
        return false;
    }
    // Only after the inherited load, since everything shown is derived from the fields of the
    // current level.
    ShowLevel();
    return true;
}

void TfrmViewerStructureEdit::FillNewRecord(const TfwParams&)
{
    // ShowLevel looks for possible parents by this key, so a new level must have it before it is
    // shown.
    Data().SetValue("vws_frmID", Host().Container()->GetMasterFieldValue("frmID"));
}

bool TfrmViewerStructureEdit::NewRecord(const TfwParams& params)
{
    if (!TfwRecordForm::NewRecord(params)) return false;
    ShowLevel();
    return true;
}

void TfrmViewerStructureEdit::SetReadOnly(bool readOnly)
{
    // Remembered for ChooseCommand, which still opens a command of a read-only level, but only to
    // look at it.
    readOnly_ = readOnly;
    TfwRecordForm::SetReadOnly(readOnly);
}

void TfrmViewerStructureEdit::ChooseCommand(Command& command)
{
    // The two commands are told apart by address. The list's own query may choose a connection,
    // and as a master with details only when it stands on the first level; the documents query is
    // edited in list mode.
    unsigned flags = &command == &query_ ? qdConnection | qdForOthers : qdListMode;
    if (&command == &query_ && Data().Value(kParent).IsNull()) flags |= qdMasterDetail;
    if (readOnly_) flags |= qdReadOnly;
    // Nothing is taken over when the dialog is cancelled or the form is read-only.
    if (!command.query.Edit(flags) || readOnly_) return;
    if (!Data().IsEditing() && !Data().Edit()) return;
    // Only the key goes into the level here. The command itself is stored by MayPost, together
    // with the level.
    Data().SetValue(QString::fromLatin1(command.field), command.query.CommandID);
    ShowCommand(command);
}

// Saving

bool TfrmViewerStructureEdit::MayPost(DataSet& level)
{
    // Leaves the reason in Refusal, moves the focus to the field at fault and returns false, which
    // stops the post.
    const auto refuse = [&](const char* field, const char* czech, const char* english) {
        Data().Refusal = InLanguage(czech, english);
        level.FieldByName(QString::fromLatin1(field)).FocusControl();
        return false;
    };
    const QString form = level.Value("vws_frmID").ToText(), id = level.Value("vwsID").ToText();
    const Variant parent = level.Value(kParent);
    // Looks only among the other valid levels of the same form. The column is put straight into
    // the SQL, so it must be a constant from this code; values go as parameters.
    const auto isTaken = [&](const char* column, const Variant& value) {
        const QString others = "_ViewerStructure WHERE vwsValid<>0 AND vws_frmID=@form AND vwsID<>@id AND ";
        const std::vector<SqlParameter> values{{"form", form}, {"id", id}, {"value", value}};
        return GetDB().Exists(others + QString::fromLatin1(column) + "=@value", values);
    };
    if (isTaken("vwsOrder", level.Value("vwsOrder")))
        return refuse("vwsOrder", "Pořadí musí být jedinečné!", "Value 'Order' have to be unique!");
    // ISNULL makes a missing name equal to an empty one, so a form can have just one level without
    // a name. Case doesn't count: "Items" and "ITEMS" collide.
    if (isTaken("UPPER(ISNULL(vwsName,''))", level.Value("vwsName").ToText().toUpper())) // the list would not open
        return refuse("vwsName", "Tento interní název už má jiná úroveň.", "Another level has this internal name.");
    const auto parents = PossibleParents(form, id); // somebody may have moved others meanwhile
    // Asked only when the parent was changed, so an older placement doesn't block other edits.
    // NULL, the first level, is always allowed.
    if (!parent.IsNull() && level.FieldByName(kParent).IsChanged()
        && std::ranges::none_of(parents, [&](const auto& one) { return one.first == parent.ToText(); }))
        return refuse(kParent, "Pod touto úrovní stát nemůže.", "It can't stand below this level.");
    const Field& kind = level.FieldByName("vwsType");
    // Changing a table with levels below it to cards passes, to a pivot table is refused.
    if (kind.IsChanged() && !CanHaveLevelsBelow(ViewerKind(kind.Value().ToInt())) && HasLevelsBelow(id))
        return refuse(
            "vwsType", "Jsou pod ní další úrovně, a ty toto zobrazení neukáže.", "This view type can't show the levels below it.");
    if (query_.query.CommandID.IsNull()) return refuse("vws_sqcID", "Položka SQL dotaz musí být vyplněna!", "Fill in the SQL query.");
    const Field& name = level.FieldByName("vwsName");
    // After all refusals, so a refused level renames nothing, and before the post, while the field
    // still knows its old value. A new level has no old name to replace.
    if (level.State() == DataSetState::Edit && name.IsChanged()) RenameLevel(form, name.OldValue().ToText(), name.AsString());
    // Commands are saved just before the level that names them, and only when nothing above has
    // refused it.
    query_.query.Save();
    documents_.query.Save();
    return true;
}

bool TfrmViewerStructureEdit::SaveRecord(TfwSaveInfo& info)
{
    // What is still being typed in the focused editor has to reach its field first, or it would be
    // missing from the saved level.
    if (!PostFocusedEditor() || !TfwRecordForm::SaveRecord(info)) return false;
    // Only after a successful save, when the stored level already names the commands chosen now.
    for (Command* command : {&query_, &documents_}) command->query.Delete();
    info.reload = true; // its name stands beside those below it
    Host().Container()->FireCallbacks("fc_DetailChanged");
    return true;
}

bool TfrmViewerStructureEdit::PrepareDelete(const TfwParams& params)
{
    // Deleting doesn't touch the levels below, which would be left with a parent that is gone;
    // they have to be deleted first.
    if (!HasLevelsBelow(params.GetValue("ID"))) return true;
    FwMessageDlg(InLanguage("Úroveň nelze smazat: jsou pod ní další.", "Record is used in Viewer Structure and cannot be deleted."),
        DialogType::Information);
    return false;
}

bool TfrmViewerStructureEdit::DeleteRecord(const TfwParams& params)
{
    const std::vector<SqlParameter> key{{"id", params.GetValue("ID")}};
    // Read first, as the key of the query is lost with the row. The query is deleted last and only
    // when nothing uses it: while the level existed it would itself count as a use. One shared
    // with another list still has a count of 1 and stays.
    const Variant query = GetDB().Value("SELECT vws_sqcID FROM _ViewerStructure WHERE vwsID=@id", key);
    GetDB().Run("DELETE FROM _ViewerStructure WHERE vwsID=@id; DELETE FROM _Dsp2Object WHERE dspoObjectID=@id", key);
    // Lists for which filters are kept name the same query.
    GetDB().Run("DELETE FROM _SqlCommands WHERE sqcID=@query AND " + CountUses("sqcID", "@query") + "=0", {{"query", query}});
    return true;
}
