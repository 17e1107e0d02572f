/*
 * A window that shows the folders of reports as a tree and lets the user add, rename, order and
 * delete them. A row joins a folder with its name in the user's language, and edits in the tree
 * are posted through the data set. Adding and deleting bypass it with their own SQL in a
 * transaction and then call Reload to read the rows again. Therefore an edit in progress is posted
 * or cancelled before either of them. ShowStates keeps the buttons in step with the current row
 * and its edit state.
 */
#include "reports/designer/report_folders.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "controls/button.h"
#include "controls/tree_list.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "forms/forms.h"
#include "forms/text_dialogs.h"
#include "shell/guard.h"
#include "shell/image_list.h"
#include <QBoxLayout>

namespace {

// It is called the same in languages for which nobody gave a name: without one it wouldn't be shown there.
QString InsertFolder(const Variant& parent, const std::vector<TfwLangText>& names)
{
    // Made here rather than by the database, as the names are stored under it and the caller moves
    // to the new folder by it.
    const QString id = CreateGuidID();
    GetDB().RunInTransaction([&] {
        GetDB().Run(
            "INSERT INTO _Folders (folID,folParent_folID,folLastUpdated) VALUES (@id,@parent,GETDATE())", {{"id", id}, {"parent", parent}});
        for (TfwLangText name : names) {
            // A name of spaces alone counts as missing. With "Wages" first and an empty second
            // name, both languages get "Wages". The loop works on copies, so the caller's list
            // stays as it was.
            if (name.shortText.trimmed().isEmpty()) name.shortText = names.front().shortText;
            if (!GetDB().SetLangText(obt::kReportFolder, id, name)) throw SilentAbort();
        }
        return true;
    });
    return id;
}

// With all below it. The reports stay, in no folder; those of other object groups are not changed by anybody else.
void DeleteFolder(const QString& id)
{
    // Checked again for each folder further down, as the method calls itself. By then the folders
    // above are already deleted, so a refusal there needs the transaction that DeleteCurrent puts
    // around the whole.
    RequireUnused("SELECT COUNT(*) FROM _Forms WHERE frmNote=@key AND frmType=3 AND frm_pkgID='BRMT' AND frmValid<>0", id,
        InLanguage("Ve složce jsou pohledy, nelze ji odstranit.", "The folder holds views and cannot be deleted."));
    // Asked for before the folder goes, and walked through only after its own rows are deleted.
    QueryRows inner("SELECT folID FROM _Folders WHERE folParent_folID=@id", {{"id", id}});
    // One row for each object group is enough: a single group that the user may not edit stops the
    // deletion.
    for (QueryRows report("SELECT DISTINCT rep_otgID FROM _Reports WHERE rep_folID=@id", {{"id", id}}); report.Next();)
        if (!GetApp().CanEditObjectGroup(report.Text("rep_otgID")))
            throw Error(
                InLanguage("Ve složce jsou sestavy, které nemáte právo upravovat.", "The folder holds reports that you may not change."));
    // Reports are detached first, then the names in all languages go, then the folder itself.
    GetDB().Run("UPDATE [_Reports] SET rep_folID=NULL WHERE rep_folID=@id DELETE FROM [_LangText] WHERE lnt_obtID=12 AND lntObjectID=@id"
                " DELETE FROM _Folders WHERE folID=@id",
        {{"id", id}});
    while (inner.Next()) DeleteFolder(inner.Text("folID"));
}

}

QString SelectReportFolders()
{
    // The inner join leaves out folders without a name in the current language. Names in other
    // languages aren't part of the rows and are reached through EditNames.
    return QStringLiteral("SELECT * FROM [_Folders] F INNER JOIN [_LangText] L ON F.folID=L.lntObjectID WHERE L.lnt_obtID=%1 AND "
                          "L.lnt_lngID=%2 ORDER BY L.lntShortText")
        .arg(obt::kReportFolder)
        .arg(GetApp().GetLanguageID());
}

TfrmFolders::TfrmFolders()
    : TfwModalForm("frmFolders")
    , folders_(SelectReportFolders(), {.table = "_Folders", .keyField = "folID"})
    , treFolders(new TfwDBTreeList(this))
{
    setWindowTitle(InLanguage("Složky sestav", "Report folders"));
    resize(fontMetrics().height() * 40, fontMetrics().height() * 28);
    // A row spans two tables, so the time of change is filled in for both the folder and its name.
    folders_.AddAutoFill("folLastUpdated", AutoFill::AlwaysNow);
    folders_.AddAutoFill("lntLastUpdated", AutoFill::AlwaysNow);
    folders_.GetDataSet().AfterPost = [this](DataSet&) { changed_ = true; };
    folders_.GetDataSet().OnEditStateChange = [this](DataSet&) { ShowStates(); };
    source_.SetDataSet(&folders_.GetDataSet());

    treFolders->setObjectName("treFolders");
    treFolders->setFrameShape(QFrame::StyledPanel);
    AddColumns(treFolders->View(), {{"lntShortText", "Název", "Name", 320}, {"folOrder", "Pořadí", "Order", 70}});
    treFolders->GetColumnByFieldName("folOrder")->SetSortOrder(SortOrder::Ascending);
    treFolders->GetColumnByFieldName("lntShortText")->SetSortOrder(SortOrder::Ascending);
    GetForms()->SetupEditGrid(*treFolders);
    treFolders->View().OptionsView.ColumnAutoWidth = true;
    // The tree itself neither inserts nor deletes: a new folder needs its names, and deletion
    // needs the checks of DeleteFolder. Both are left to the buttons.
    treFolders->View().OptionsData.Inserting = false;
    treFolders->View().OptionsData.Deleting = false;
    // The second field holds the "folID" of the folder above, from which the tree is built.
    treFolders->Bind(&source_, "folID", "folParent_folID");
    treFolders->OnFocusedNodeChanged = [this](TfwCustomTreeList&) { ShowStates(); };

    auto* const parts = new QHBoxLayout(this);
    parts->addWidget(treFolders, 1);
    auto* const buttons = new QVBoxLayout;
    parts->addLayout(buttons);
    const auto add = [&](const char* name, const QString& caption, const char* picture, std::function<void()> run) {
        TfwButton* const button = AddButton(*buttons, *this, name, caption, std::move(run));
        button->SetPngImage(GetPicture(picture));
        return button;
    };
    add("btnAdd", InLanguage("&Nová složka", "Create &new"), "actNew", [this] { AddFolder(false); });
    btnAddChild = add("btnAddChild", InLanguage("Nová &podsložka", "Create ne&w below"), "actNewChild", [this] { AddFolder(true); });
    btnDelete = add("btnDelete", InLanguage("&Smazat", "&Delete current"), "actDelete", [this] { DeleteCurrent(); });
    btnLangs = add("btnLangs", InLanguage("Názvy v &jazycích", "Edit other &languages"), "actEditLangText", [this] { EditNames(); });
    btnSave = add("btnSave", InLanguage("&Uložit", "&Save"), "actSave", [this] { Post(); });
    // The open cell editor is closed without taking its text before the row is reset, so that the
    // typed text doesn't come back into it.
    btnCancel = add("btnCancel", InLanguage("Zrušit z&měny", "Cancel chan&ges"), "actCancel", [this] {
        treFolders->CloseEditor(false);
        folders_.GetDataSet().Cancel();
    });
    buttons->addStretch(1);
    AddButton(*buttons, *this, "btnClose", InLanguage("&Zavřít", "&Close"), [this] { reject(); });

    // Loaded only now, since the handlers set above call ShowStates, which needs all the buttons.
    folders_.Refresh();
    treFolders->ExpandAll(true);
    ShowStates();
    treFolders->setFocus();
}

TfrmFolders::~TfrmFolders()
{
    delete treFolders; // before the rows that it shows
}

void TfrmFolders::ShowStates()
{
    const IfwDEO& rows = folders_.GetDataSet();
    // These three work on a current folder. "btnAdd" isn't among them, so a first folder can be
    // made in an empty tree.
    for (TfwButton* const button : {btnAddChild, btnDelete, btnLangs}) button->setEnabled(rows.Active() && !rows.IsEmpty());
    for (TfwButton* const button : {btnSave, btnCancel}) button->setEnabled(rows.IsEditing());
}

// Returns whether nothing is left unsaved: true also when no edit was going on, false when the
// input was refused or an error came up. Callers stop on false.
bool TfrmFolders::Post()
{
    bool isPosted = false;
    Guarded([&] {
        IfwDEO& rows = folders_.GetDataSet();
        // Text still in the cell editor must reach the row first, or it would be missing from what
        // is posted.
        isPosted = treFolders->HandOverInput() && (!rows.IsEditing() || rows.Post());
    });
    return isPosted;
}

// Reads the rows again after a change made outside the data set and goes to the given folder.
// Null, as for the parent of a top folder, leaves the position as the refresh set it.
void TfrmFolders::Reload(const Variant& folder)
{
    changed_ = true;
    folders_.Refresh();
    if (!folder.IsNull()) folders_.GetDataSet().Locate("folID", {folder});
    if (const TfwTreeListNode node = treFolders->FocusedNode()) node.MakeVisible();
    ShowStates();
}

void TfrmFolders::AddFolder(bool below)
{
    // Reload reads all rows anew, so an open edit has to be stored before.
    if (!Post()) return;
    const IfwDEO& rows = folders_.GetDataSet();
    // With B inside A as the current folder, a new one below gets B as parent and one beside it
    // gets A. Beside a top folder, or in an empty tree, the parent is null and the new folder is a
    // top one too.
    const Variant parent = rows.IsEmpty() ? Variant() : rows.Value(below ? "folID" : "folParent_folID");
    TfrmMultilangAdd names(InLanguage("Nová složka", "New folder"));
    if (names.Execute()) Reload(InsertFolder(parent, names.GetTexts()));
    treFolders->setFocus();
}

void TfrmFolders::EditNames()
{
    if (!Post() || folders_.IsEmpty()) return;
    // Kept so that Reload can return to the same folder.
    const Variant folder = folders_.GetDataSet().Value("folID");
    if (GetForms()->EditLangTexts(obt::kReportFolder, folder.ToText())) Reload(folder);
}

void TfrmFolders::DeleteCurrent()
{
    const QString question = QStringLiteral("Skutečně si přejete odstranit záznam včetně jeho podstruktury?");
    if (folders_.IsEmpty() || !ConfirmRisk(question)) return;
    // Typed changes are dropped rather than saved, as the row is about to go. If the edit can't be
    // cancelled, nothing is deleted.
    treFolders->CloseEditor(false);
    IfwDEO& rows = folders_.GetDataSet();
    if (rows.IsEditing() && !rows.Cancel()) return;
    const CursorGuard cursor(CursorKind::Hourglass);
    // Both are read before the deletion, while the row still exists; afterwards the parent is the
    // nearest place to return to.
    const QString folder = rows.Value("folID").ToText();
    const Variant parent = rows.Value("folParent_folID");
    // The folder and all below it go in one transaction. If a check throws, Reload isn't reached.
    GetDB().RunInTransaction([&] {
        DeleteFolder(folder);
        return true;
    });
    Reload(parent);
}

// What was typed isn't lost by closing the window.
void TfrmFolders::reject()
{
    // Stays false if the input is refused, saving fails with an error or the user cancels the
    // question, and then the window remains open.
    bool isSettled = false;
    Guarded([&] { isSettled = treFolders->HandOverInput() && folders_.GetDataSet().AskSave(true) != DialogResult::Cancel; });
    if (isSettled) TfwModalForm::reject();
}
