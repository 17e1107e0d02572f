/*
 * Keeps the rows that hang on a stored form in step with it: data set names, views, the controls
 * and texts of views, and rights objects. Functions that write several rows do so inside
 * RunInTransaction, and AddFormView calls CopyControls from within its own transaction, so the two
 * are nested there. Texts live apart from the rows they name and are tied to them by object type
 * and key, which is why a new view or control needs its key before its texts are written. Keys are
 * made here with CreateGuidID, except for the default view, which shares the key of its form.
 */
#include "admin/form_records.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/copy_rows.h"
#include "core/query_rows.h"
#include "forms/forms_sys.h"
#include "forms/lang_text_grid.h"

// Upper and lower case count as the same name. Forms that are no longer valid and forms of type 1
// do not block a name, nor do forms of another object group.
bool IsFormNameTaken(const QString& name, const QString& objectGroup, const QString& except)
{
    return GetDB().Exists("_Forms WHERE UPPER(frmName)=UPPER(@name) AND frmValid<>0 AND frmType<>1 AND frm_otgID=@group AND "
                          "frmID<>@except",
        {{"name", name}, {"group", objectGroup}, {"except", except}});
}

// Matches by key alone, so a shipped form is still recognised after it has been renamed.
bool IsShippedForm(const QString& formID) { return GetDB().Exists("_Shipped WHERE shpTable='_Forms' AND shpID=@id", {{"id", formID}}); }

QString RenamedDataSet(const QString& dataSet, const QString& form, const QString& newForm)
{
    // With form "Orders" and new form "Bills", "dstOrdersLines" becomes "dstBillsLines". The case
    // of the old start does not matter: "DSTordersLines" gives the same result, because the start
    // is replaced as a whole and the rest is kept as written.
    const QString start = "dst" + form;
    return dataSet.startsWith(start, Qt::CaseInsensitive) ? "dst" + newForm + dataSet.mid(start.size()) : dataSet;
}

void RenameDataSets(const QString& formID, const QString& form, const QString& newForm)
{
    GetDB().RunInTransaction([&] {
        // A data set whose name does not begin with the form's name is written back under its old
        // name, but its dstLastUpdated moves on as well.
        for (QueryRows list("SELECT dstID,dstName FROM _DataSets WHERE dst_frmID=@form", {{"form", formID}}); list.Next();)
            GetDB().Run("UPDATE _DataSets SET dstName=@name,dstLastUpdated=GETDATE() WHERE dstID=@id",
                {{"name", RenamedDataSet(list.Text("dstName"), form, newForm)}, {"id", list["dstID"]}});
        return true;
    });
}

// Only whole names are matched, so renaming level "Item" leaves the controls and the data set of
// level "Items" alone.
void RenameLevel(const QString& formID, const QString& level, const QString& newLevel)
{
    const std::vector<SqlParameter> names{{"form", formID}, {"old", level}, {"new", newLevel}};
    GetDB().RunInTransaction([&] {
        // From "Items" to "Lines", frcParentGrid 'grdItemsView' becomes 'grdLinesView' and
        // frcFieldName 'grdItemsLevel' becomes 'grdLinesLevel'. Column names cannot be SQL
        // parameters and are put into the text; the level names go as parameters.
        for (const auto& [column, part] : {std::pair("frcParentGrid", "View"), {"frcFieldName", "Level"}})
            GetDB().Run(QStringLiteral("UPDATE _FormControls SET %1='grd'+@new+'%2',frcLastUpdated=GETDATE() WHERE %1='grd'+@old+'%2' AND "
                                       "frc_frvID IN (SELECT frvID FROM _FormView WHERE frv_frmID=@form)")
                            .arg(QLatin1StringView(column), QLatin1StringView(part)),
                names);
        // The old name is built from frmName as it is stored at this moment. A data set that still
        // carries another form name is therefore not found.
        GetDB().Run("UPDATE _DataSets SET dstName='dst'+frmName+@new,dstLastUpdated=GETDATE() FROM _DataSets INNER JOIN _Forms ON "
                    "frmID=dst_frmID WHERE frmID=@form AND dstName='dst'+frmName+@old",
            names);
        return true;
    });
}

void AddDefaultView(const QString& formID)
{
    GetDB().RunInTransaction([&] {
        // The form's key serves as the key of the view too. TfrmFormViewEdit recognises the
        // default view by this equality and locks its object group.
        GetDB().Run("INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvValid,frvLastUpdated) VALUES (@form,@form,@group,1,GETDATE())",
            {{"form", formID}, {"group", GetApp().GetObjectGroupID()}});
        if (!GetDB().GetLangTexts(obt::kFormView, formID, false, {{GetApp().GetLanguageID(), {}, "(1) Default", {}}})) throw SilentAbort();
        return true;
    });
}

void TouchForm(const QString& formID)
{
    // Stamped before the registry is reset, so that what is read again already has the new time.
    // The registry goes by name, hence the lookup of frmName.
    GetDB().Run("UPDATE _Forms SET frmLastUpdated=GETDATE() WHERE frmID=@form", {{"form", formID}});
    GetFormsSys().ResetFormRegInfo(GetDB().Value("SELECT frmName FROM _Forms WHERE frmID=@form", {{"form", formID}}).ToText());
}

QString AddFormView(const QString& formID, const QString& objectGroup, const std::vector<TfwLangText>& texts, const QString& copyFrom)
{
    // Made ahead of the transaction because the row, its texts and the copied controls all refer
    // to it, and the caller gets it back.
    const QString view = CreateGuidID();
    GetDB().RunInTransaction([&] {
        GetDB().Run("INSERT INTO _FormView (frvID,frv_frmID,frv_otgID,frvValid,frvLastUpdated) VALUES (@view,@form,@group,1,GETDATE())",
            {{"view", view}, {"form", formID}, {"group", objectGroup}});
        // Throwing instead of returning false keeps the function from handing out the key of a
        // view that was not made.
        if (!GetDB().GetLangTexts(obt::kFormView, view, false, texts)) throw SilentAbort();
        if (!copyFrom.isEmpty()) CopyControls(ControlsOf(copyFrom), view, CopiedTexts::Captions);
        return true;
    });
    return view;
}

void ChangeFormView(const QString& view, const QString& objectGroup, const std::vector<TfwLangText>& texts)
{
    // Laid out by view and language, the same shape in which ReadLangTexts delivers the stored
    // texts, so that SaveLangTexts can set the two against each other. If a language occurs twice,
    // the later text wins.
    LangTextsByPlace names;
    for (const TfwLangText& text : texts) names[{view, text.language}] = text;
    GetDB().RunInTransaction([&] {
        GetDB().Run(
            "UPDATE _FormView SET frv_otgID=@group,frvLastUpdated=GETDATE() WHERE frvID=@view", {{"view", view}, {"group", objectGroup}});
        SaveLangTexts(obt::kFormView, ReadLangTexts(obt::kFormView, view), names, LangTextKinds().subspan(1, 1));
        return true;
    });
}

void RemoveFormView(const QString& view)
{
    GetDB().RunInTransaction([&] {
        // What belongs to the view goes first. If that is refused, the view's own row stays.
        if (!GetDBSys().DeleteFormView(view)) return false;
        GetDB().Run("DELETE FROM _FormView WHERE frvID=@view", {{"view", view}});
        return true;
    });
}

QStringList ControlsOf(const QString& view)
{
    QStringList controls;
    for (QueryRows row("SELECT frcID FROM _FormControls WHERE frc_frvID=@view AND frcValid<>0", {{"view", view}}); row.Next();)
        controls += row.Text("frcID");
    return controls;
}

void CopyControls(const QStringList& controls, const QString& view, CopiedTexts texts)
{
    // Maps a column to the SQL expression its copy gets. With Captions, the shortcut and the long
    // text of the copies become NULL, and the other texts are taken over.
    QMap<QString, QString> changedTexts{{"lntObjectID", "@new"}};
    if (texts == CopiedTexts::Captions)
        for (const char* const left : {"lntShortcut", "lntLongText"}) changedTexts.insert(left, "NULL");
    GetDB().RunInTransaction([&] {
        for (const QString& control : controls) {
            // One new key per control, used by both copies below: as frcID of the control and as
            // lntObjectID of its texts. This is what ties the copied texts to the copied control.
            const std::vector<SqlParameter> keys{{"control", control}, {"view", view}, {"new", CreateGuidID()}};
            // The copy is valid even if the control it comes from is not.
            CopyRows("_FormControls", "frcID=@control", {{"frcID", "@new"}, {"frc_frvID", "@view"}, {"frcValid", "1"}}, keys);
            // For a control with an frcIryCode the inner SELECT yields no row, the comparison is
            // with NULL, and no texts are copied.
            CopyRows("_LangText",
                "lnt_obtID=4 AND lntObjectID=(SELECT frcID FROM _FormControls WHERE frcID=@control AND frcIryCode IS NULL)", changedTexts,
                keys);
        }
        return true;
    });
}

// An object with rigValid 0 counts as none, so AddRightOn can make a new one beside it.
Variant RightOn(int objectType, const QString& object)
{
    return GetDB().Value("SELECT rigID FROM _RightObjects WHERE rig_obtID=@type AND rigObjectID=@object AND rigValid<>0",
        {{"type", objectType}, {"object", object}});
}

bool AddRightOn(int objectType, const QString& object, const QString& parent)
{
    if (!RightOn(objectType, object).IsNull()) {
        FwMessageDlg(QStringLiteral("Práva k tomuto objektu již existují."), DialogType::Information);
        return false;
    }
    // A failure here ends without a message from this function; the messages below are for a right
    // that has been made.
    if (!GetDB().AddRightObject(CreateGuidID(), parent, objectType, object)) return false;
    QString told = InLanguage(
        "Právo je vytvořeno. Přidělíte ho v okně Uživatelská práva.", "The right has been made. Grant it in the window User rights.");
    if (objectType == obt::kForm)
        told += "\r\n" + InLanguage("Do té doby otevřou okno jen správci.", "Until then only administrators can open the form.");
    FwMessageDlg(told, DialogType::Information);
    return true;
}
