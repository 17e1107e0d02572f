/*
 * Moves stored layouts between the database and files, and lets an administrator say which one is
 * the default. The viewer works on the record chosen in its root level: saving reads that row and
 * writes it to a file, loading overwrites it with the store of the same number. The record form
 * posts through its data set, after which SettleDefaults puts the marks of the same store in
 * order, and SaveRecord reads the record again to show the outcome.
 */
#include "admin/property_store.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "forms/form_storage.h"
#include "forms/toolbar.h"
#include "shell/guard.h"

namespace {

constexpr char kSave[] = "actSavePropertyStore", kLoad[] = "actLoadPropertyStore";

struct StoredLayout {
    int store = 0;
    QByteArray image;
};

// Throws when the row is gone; both callers turn that into their own message.
StoredLayout ReadLayout(const Variant& id)
{
    QueryRows found("SELECT pseStoreID,pseStore FROM _PropertyStore WHERE pseID=@id", {{"id", id}});
    if (!found.Next()) throw Error(InLanguage("Záznam nebyl nalezen.", "Editing record not found."));
    return {found.Int("pseStoreID"), found["pseStore"].ToBytes()};
}

// There is one default for the same store: the one before `layout` loses its mark. What isn't a default any more is its user's own layout
// again, unless he has stored another one since; then it is nobody's.
void SettleDefaults(const Variant& layout)
{
    // Two layouts are for the same store when object, store, condition and owning group agree.
    // ISNULL makes null and empty text equal, as a plain comparison with NULL is not true in SQL.
    // The aliases are parameters because the query compares two pairs.
    const auto isSame = [](const char* a, const char* b) {
        return QStringLiteral("%1.pseObjectID=%2.pseObjectID AND %1.pseStoreID=%2.pseStoreID AND ISNULL(%1.pseCondition,'')="
                              "ISNULL(%2.pseCondition,'') AND ISNULL(%1.pse_otgID,'')=ISNULL(%2.pse_otgID,'')")
            .arg(QLatin1StringView(a), QLatin1StringView(b));
    };
    // N is the layout just stored, F a row to release: N itself if it isn't a default, otherwise
    // the other valid defaults of its store. The second column counts the valid layouts that F's
    // user has there besides F. Say 7 becomes the default instead of 3: if the user of 3 also has
    // layout 9, the count is 1 and 3 loses its user; with 0 it stays his.
    const ResultSet released =
        GetDB()
            .Run("SELECT F.pseID,(SELECT COUNT(*) FROM _PropertyStore O WHERE " + isSame("O", "F")
                    + " AND O.pseValid<>0 AND O.pseDefault=0 AND O.pse_usgID=F.pse_usgID AND O.pseID<>F.pseID) FROM _PropertyStore F INNER "
                      "JOIN _PropertyStore N ON "
                    + isSame("F", "N")
                    + " WHERE N.pseID=@id AND F.pseValid<>0 AND (N.pseDefault=0 AND F.pseID=N.pseID OR N.pseDefault<>0 AND F.pseDefault<>0 "
                      "AND F.pseID<>N.pseID)",
                {{"id", layout}})
            .sets.at(0);
    for (int row = 0; row < released.Rows(); ++row)
        GetDB().Run("UPDATE _PropertyStore SET pseDefault=0,pse_usgID=CASE WHEN @others>0 THEN NULL ELSE pse_usgID END,pseLastNodeID=@node,"
                    "pseLastUpdated=GETDATE() WHERE pseID=@id",
            {{"id", released.At(row, 0)}, {"others", released.At(row, 1)}, {"node", GetApp().GetNodeID()}});
}

}

// The list

void TfrmPropertyStoreViewer::UpdateActionStates()
{
    // The base class goes first, so that what is set here for the two actions has the last word.
    // Neither is offered without a record or while one is being edited.
    TfwViewer::UpdateActionStates();
    for (const char* const name : {kSave, kLoad})
        if (IfwAction* const action = ToolBar().FindAction(QString::fromLatin1(name))) {
            action->SetVisible(true);
            action->SetEnabled(!IsDataEmpty() && !IsEditing());
        }
}

bool TfrmPropertyStoreViewer::HandleNotification(const QString& name, const std::any& data)
{
    if (name == kSave)
        SaveToFile();
    else if (name == kLoad)
        LoadFromFile();
    else
        return TfwViewer::HandleNotification(name, data);
    return true;
}

void TfrmPropertyStoreViewer::SaveToFile()
{
    const QString name = AskLayoutFile(true);
    if (name.isEmpty()) return;
    const CursorGuard cursor;
    bool isSaved = false;
    // isSaved stays false on an exception as well as on a failed write, so both end in the one
    // message.
    try {
        const StoredLayout layout = ReadLayout(RootLevel().GetKeyValue());
        isSaved = WriteLayoutFile(name, {{layout.store, layout.image}});
    } catch (const Error&) { // told below
    }
    if (!isSaved) FwMessageDlg(QStringLiteral("Chyba v ukládání nastavení."), DialogType::Information);
}

// Of a file with other stores nothing is taken.
void TfrmPropertyStoreViewer::LoadFromFile()
{
    const QString name = AskLayoutFile(false);
    if (name.isEmpty()) return;
    const CursorGuard cursor;
    const Variant id = RootLevel().GetKeyValue();
    const LayoutFile layouts = ReadLayoutFile(name);
    // A file that couldn't be read whole changes nothing, even if the wanted store was among what
    // was read.
    bool isLoaded = layouts.isWhole;
    try {
        // Also proves that the row still exists: the UPDATE alone would not complain about a
        // missing one.
        const int wanted = ReadLayout(id).store;
        for (const auto& [store, image] : layouts.stores)
            if (isLoaded && store == wanted)
                GetDB().Run("UPDATE _PropertyStore SET pseStore=@image,pseLastNodeID=@node,pseLastUpdated=GETDATE() WHERE pseID=@id",
                    {{"image", image.isEmpty() ? Variant() : Variant(image)}, {"node", GetApp().GetNodeID()}, {"id", id}});
    } catch (const Error&) {
        isLoaded = false;
    }
    if (isLoaded)
        RefreshForm();
    else
        FwMessageDlg(QStringLiteral("Chyba v načítání nastavení."), DialogType::Information);
}

// A record

std::unique_ptr<TfwDataSet> TfrmPropertyStoreEdit::MakeDataSet()
{
    // The joins are LEFT ones, so a layout without a user, a group or a viewer is still found.
    // Condition shows the viewer's name when there is one, else the raw text. The query spans four
    // tables, hence the option that names the one to write to.
    auto data = std::make_unique<TfwDataSet>(
        "SELECT pseID,usgLoginName,pseStoreID,ISNULL(vwsName,pseCondition) AS Condition,pseLastUpdated,otgName,pseDefault FROM "
        "_PropertyStore LEFT JOIN _ObjectGroup ON otgID=pse_otgID LEFT JOIN _UsersGroups ON usgID=pse_usgID LEFT JOIN _ViewerStructure ON "
        "vwsID=pseCondition WHERE pseID=#ID#",
        TfwDataSetOptions{.table = "_PropertyStore", .keyField = "pseID"});
    data->AddAutoFill("pseLastUpdated", AutoFill::AlwaysNow, true);
    data->InsertForbidden = true;
    // Has to wait for the post: SettleDefaults reads the new mark from the database, not from this
    // row.
    data->GetDataSet().AfterPost = [](DataSet& layout) { SettleDefaults(layout.Value("pseID")); };
    return data;
}

// Only the mark of the default can be changed; the rest tells the administrator which layout he
// has before him.
std::vector<Node> TfrmPropertyStoreEdit::MakePages()
{
    return {Page("tabLayout", InLanguage("Uložené rozložení", "Stored layout"),
        {Group("grpLayout", InLanguage("Uložené rozložení", "Stored layout"),
            {Whole("pseStoreID", InLanguage("Číslo", "ID")).ReadOnly(), ::Text("Condition", InLanguage("Podmínka", "Condition")).ReadOnly(),
                ::Text("usgLoginName", InLanguage("Uživatel", "User")).ReadOnly(),
                Date("pseLastUpdated", InLanguage("Poslední změna", "Last updated")).Set("ShowTime", true).ReadOnly(),
                ::Text("otgName", InLanguage("Vlastník", "Owner")).ReadOnly(), Check("pseDefault", InLanguage("Výchozí", "Default"))})})};
}

bool TfrmPropertyStoreEdit::LoadRecord(const TfwParams& params)
{
    if (TfwRecordForm::LoadRecord(params)) return true;
    FwMessageDlg(InLanguage("Záznam nebyl nalezen.", "Editing record not found."), DialogType::Information);
    return false;
}

bool TfrmPropertyStoreEdit::SaveRecord(TfwSaveInfo& info)
{
    if (!TfwRecordForm::SaveRecord(info)) return false;
    info.reload = true; // another one may have lost its mark
    // The form reads its own record again too, since SettleDefaults may have taken its user away
    // after the post.
    TfwParams saved;
    saved.SetValue("ID", GetKeyValue());
    return LoadRecord(saved);
}
