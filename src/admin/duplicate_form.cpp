/*
 * Writes a second set of rows for one stored form, table by table, inside a single transaction.
 * DuplicateForm makes a FormCopy, which draws the new key at once; Write then reads the source and
 * runs the steps in a fixed order. Later steps lean on earlier ones: layouts need the pairs of top
 * levels, data sets need the copied right as their parent, and the test for an own query looks at
 * the levels of the copy. New keys are kept in members or handed down as arguments, so that child
 * rows point at the copy.
 */
#include "admin/duplicate_form.h"
#include "admin/form_records.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/copy_rows.h"
#include "core/query_rows.h"
#include "core/right_keys.h"
#include "forms/forms_sys.h"
#include <QRegularExpression>

namespace {

// One object serves one copy: topLevels_ only grows, and Name() is empty until Write has run,
// while ID() is known from the start.
class FormCopy {
public:
    explicit FormCopy(const QString& source)
        : source_(source)
        , copy_(CreateGuidID())
        , group_(GetApp().GetObjectGroupID())
    {
    }
    void Write();
    const QString& ID() const { return copy_; }
    const QString& Name() const { return newName_; }

private:
    void CopyLevels(const Variant& parent, const Variant& newParent);
    void CopyViews();
    void CopyLayouts(const QString& view, const QString& newView);
    void CopyOverviews(const QString& view, const QString& newView);
    void CopyDataSets(const QString& formRight);
    bool IsOwnQuery() const;
    void KeepForAdministrators() const;
    static QString CopyRight(const QString& right, const Variant& newObject, const QString& parent);
    static QString CopyRights(int objectType, const QString& object, const QString& newObject, const QString& parent);

    QString source_, copy_, group_, name_, newName_;
    std::vector<std::pair<QString, QString>> topLevels_; // and their copies
};

void FormCopy::Write()
{
    // A form marked invalid counts as gone. The throw comes before the first row is written.
    const Variant name = GetDB().Value("SELECT frmName FROM _Forms WHERE frmID=@id AND frmValid<>0", {{"id", source_}});
    if (name.IsNull()) throw Error(QStringLiteral("Formulář už neexistuje."));
    name_ = name.ToText();
    newName_ = FreeCopyName(name_);
    // The first list names the columns that differ from the source's row, each with an SQL
    // expression; the second binds the parameters used in them.
    CopyRows("_Forms", "frmID=@from", {{"frmID", "@to"}, {"frmName", "@name"}, {"frm_otgID", "@group"}, {"frmLastGenID", "NULL"}},
        {{"from", source_}, {"to", copy_}, {"name", newName_}, {"group", group_}});
    CopyLangTexts(obt::kForm, source_, copy_);
    // Two nulls start at the levels without a parent. This has to precede CopyViews, whose layouts
    // are moved over with the help of topLevels_.
    CopyLevels({}, {});
    CopyViews();
    // The argument is worked out first: the form's rights are copied, and the key that comes back
    // becomes the parent of the rights on its data sets.
    CopyDataSets(CopyRights(obt::kForm, source_, copy_, QString::fromLatin1(rights::kForms)));
    if (IsOwnQuery()) KeepForAdministrators();
    CopyOwnedRows({"_ContextViews", "cxv", "cxv_frmID", {{"cxvLastGenID", "NULL"}}}, source_, copy_,
        [](const QString& view, const QString& copy) { CopyLangTexts(obt::kContextView, view, copy); });
}

void FormCopy::CopyLevels(const Variant& parent, const Variant& newParent)
{
    // The IS NULL branch is needed for the first call, because a comparison with NULL is never
    // true in SQL. The form filter keeps the new rows, written under copy_, out of the loop.
    for (QueryRows row("SELECT vwsID,vws_sqcID,vwsDMS_sqcID FROM _ViewerStructure WHERE vws_frmID=@form AND vwsValid<>0 AND "
                       "(vws_vwsID=@parent OR @parent IS NULL AND vws_vwsID IS NULL)",
             {{"form", source_}, {"parent", parent}});
         row.Next();) {
        const QString level = row.Text("vwsID"), copy = CreateGuidID();
        // The row goes in before its children are visited, so that a child's vws_vwsID names a
        // level that exists.
        CopyRows("_ViewerStructure", "vwsID=@from",
            {{"vwsID", "@to"}, {"vws_frmID", "@form"}, {"vws_vwsID", "@parent"}, {"vws_sqcID", "@query"}, {"vwsDMS_sqcID", "@documents"},
                {"vwsFieldsCache", "NULL"}, {"vwsLastGenID", "NULL"}},
            {{"from", level}, {"to", copy}, {"form", copy_}, {"parent", newParent}, {"query", CopySqlCommand(row["vws_sqcID"])},
                {"documents", CopySqlCommand(row["vwsDMS_sqcID"])}});
        CopyRows("_Dsp2Object", "dspoObjectID=@from AND dspoValid<>0", {{"dspoObjectID", "@to"}}, {{"from", level}, {"to", copy}});
        // Only the first call has a null parent. If A has a child B, the pair for A is kept here,
        // and B is copied without being noted.
        if (parent.IsNull()) topLevels_.emplace_back(level, copy);
        CopyLevels(level, copy);
    }
}

// The view with the form's key is the default one, of the copy too.
void FormCopy::CopyViews()
{
    for (QueryRows row("SELECT frvID FROM _FormView WHERE frv_frmID=@form AND frvValid<>0", {{"form", source_}}); row.Next();) {
        const QString view = row.Text("frvID"), copy = view == source_ ? copy_ : CreateGuidID();
        CopyRows("_FormView", "frvID=@from", {{"frvID", "@to"}, {"frv_frmID", "@form"}, {"frv_otgID", "@group"}},
            {{"from", view}, {"to", copy}, {"form", copy_}, {"group", group_}});
        CopyLangTexts(obt::kFormView, view, copy);
        CopyLayouts(view, copy);
        CopyControls(ControlsOf(view), copy, CopiedTexts::All);
        CopyOverviews(view, copy);
    }
}

// All of them are this installation's now: those are left out that its own ones have hidden. A stored list keeps its layouts under the key
// of its first level.
void FormCopy::CopyLayouts(const QString& view, const QString& newView)
{
    // One statement copies many rows, so NEWID() makes the keys inside the query. Every copied row
    // gets @group; a foreign layout that agrees with an own one in pseStoreID, pseCondition,
    // pseDefault and pse_usgID would then stand there twice, so the foreign one is left out.
    // ISNULL lets two missing values count as equal.
    CopyRows("_PropertyStore",
        "pseObjectID=@from AND pseValid<>0 AND pseStore IS NOT NULL AND (pse_otgID=@group OR NOT EXISTS (SELECT * FROM _PropertyStore O "
        "WHERE O.pseObjectID=@from AND O.pseValid<>0 AND O.pseStore IS NOT NULL AND O.pse_otgID=@group AND "
        "O.pseStoreID=_PropertyStore.pseStoreID AND ISNULL(O.pseCondition,'')=ISNULL(_PropertyStore.pseCondition,'') AND "
        "O.pseDefault=_PropertyStore.pseDefault AND ISNULL(O.pse_usgID,'')=ISNULL(_PropertyStore.pse_usgID,'')))",
        {{"pseID", "REPLACE(NEWID(),'-','')"}, {"pseObjectID", "@to"}, {"pse_otgID", "@group"}},
        {{"from", view}, {"to", newView}, {"group", group_}});
    // The copied layouts still name the source's level in pseCondition. This puts the new level's
    // key there, and touches the new view's rows alone.
    for (const auto& [level, copy] : topLevels_)
        GetDB().Run("UPDATE _PropertyStore SET pseCondition=@copy WHERE pseObjectID=@view AND pseCondition=@level",
            {{"view", newView}, {"level", level}, {"copy", copy}});
}

// How an overview shows its query; which one a user looked at last stays his.
void FormCopy::CopyOverviews(const QString& view, const QString& newView)
{
    CopyOwnedRows({"_GridView", "grw", "grw_frvID"}, view, newView, [](const QString& overview, const QString& copy) {
        CopyLangTexts(obt::kGridView, overview, copy);
        // The new row still holds the source's grw_sqcID at this point, so the query is read from
        // the copy and then replaced by what CopySqlCommand answers.
        const Variant query = GetDB().Value("SELECT grw_sqcID FROM _GridView WHERE grwID=@id", {{"id", copy}});
        GetDB().Run("UPDATE _GridView SET grw_sqcID=@query WHERE grwID=@id", {{"query", CopySqlCommand(query)}, {"id", copy}});
    });
}

void FormCopy::CopyDataSets(const QString& formRight)
{
    for (QueryRows row("SELECT dstID,dstName FROM _DataSets WHERE dst_frmID=@form AND dstValid<>0", {{"form", source_}}); row.Next();) {
        const QString list = row.Text("dstID"), copy = CreateGuidID();
        // Columns are listed one by one: the new list starts as valid and with the present time.
        // Its name is worked out from both form names, which Write has set by now.
        GetDB().Run("INSERT INTO _DataSets (dstID,dst_frmID,dstName,dstType,dstValid,dstLastUpdated,dst_otgID) SELECT "
                    "@to,@form,@name,dstType,1,GETDATE(),@group FROM _DataSets WHERE dstID=@from",
            {{"from", list}, {"to", copy}, {"form", copy_}, {"name", RenamedDataSet(row.Text("dstName"), name_, newName_)},
                {"group", group_}});
        CopyRows(
            "_Reports2DataSets", "rep2dst_dstID=@from AND rep2dstValid<>0", {{"rep2dst_dstID", "@to"}}, {{"from", list}, {"to", copy}});
        CopyObjectFilters(list, copy, FilterPlace::Anew);
        CopyRights(obt::kDataSet, list, copy, formRight);
    }
}

// An overview, which has no levels, or a view
bool FormCopy::IsOwnQuery() const
{
    // The inner frmID is that of the outer row, the copy itself. Asked before CopyLevels, every
    // form of type 3 would seem to have no levels.
    return GetDB().Exists(
        "_Forms WHERE frmID=@copy AND frmType=3 AND (frm_pkgID='BRMT' OR NOT EXISTS (SELECT * FROM _ViewerStructure WHERE "
        "vws_frmID=frmID AND vwsValid<>0))",
        {{"copy", copy_}});
}

// Its query will show something else, perhaps what isn't for all who have the original.
void FormCopy::KeepForAdministrators() const
{
    if (RightOn(obt::kForm, copy_).IsNull() && !GetDB().AddRightObject(CreateGuidID(), rights::kForms, obt::kForm, copy_))
        throw SilentAbort(); // it was told
    GetDB().Run("DELETE FROM _UsrGrpRights WHERE ugr_usgID<>@administrators AND ugr_rigID IN (SELECT rigID FROM _RightObjects WHERE "
                "rig_obtID=3 AND rigObjectID=@copy)",
        {{"administrators", QString::fromLatin1(kAdminGroupID)}, {"copy", copy_}});
}

// With the rights on actions below it: whoever may not use one finds it locked in the copy as well. Answers the copy's key.
QString FormCopy::CopyRight(const QString& right, const Variant& newObject, const QString& parent)
{
    const QString copy = CreateGuidID();
    // COALESCE serves both uses: a form or data set passes its new key, an action passes null and
    // goes on naming the same object under the new parent.
    CopyRows("_RightObjects", "rigID=@from",
        {{"rigID", "@to"}, {"rigObjectID", "COALESCE(@object,rigObjectID)"}, {"rigParent_rigID", "@parent"}},
        {{"from", right}, {"to", copy}, {"object", newObject}, {"parent", parent}});
    CopyRows("_UsrGrpRights", "ugr_rigID=@from AND ugrValid<>0", {{"ugr_rigID", "@to"}}, {{"from", right}, {"to", copy}});
    // Actions may have actions below them, hence the recursion. Rights of other types are passed
    // over; CopyDataSets sees to those on data sets.
    for (QueryRows action(
             "SELECT rigID FROM _RightObjects WHERE rigParent_rigID=@right AND rig_obtID=6 AND rigValid<>0", {{"right", right}});
         action.Next();)
        CopyRight(action.Text("rigID"), {}, copy);
    return copy;
}

QString FormCopy::CopyRights(int objectType, const QString& object, const QString& newObject, const QString& parent)
{
    // Without any right on the object the parent itself comes back, so the caller can still hang
    // rights under it. With several, the last copy's key is answered.
    QString copy = parent;
    for (QueryRows row("SELECT rigID FROM _RightObjects WHERE rig_obtID=@type AND rigObjectID=@object AND rigValid<>0",
             {{"type", objectType}, {"object", object}});
         row.Next();)
        copy = CopyRight(row.Text("rigID"), newObject, parent);
    return copy;
}

}

QString FreeCopyName(const QString& name)
{
    // An earlier prefix is taken off first, in capitals or not, so that prefixes don't pile up:
    // "Copy1OffrmOsoba" leaves "frmOsoba", number 1 is taken, and number 2 gives
    // "Copy2OffrmOsoba".
    static const QRegularExpression copied("^copy\\d*(of)?", QRegularExpression::CaseInsensitiveOption);
    const QString base = QString(name).remove(copied), group = GetApp().GetObjectGroupID();
    for (int number = 1;; ++number)
        if (const QString free = QStringLiteral("Copy%1Of%2").arg(number).arg(base); !IsFormNameTaken(free, group)) return free;
}

QString DuplicateForm(const QString& formID)
{
    FormCopy copy(formID);
    // An exception from Write skips everything below, so a key is answered only for a copy that
    // was written. Name() has to be asked after this, too.
    GetDB().RunInTransaction([&] {
        copy.Write();
        return true;
    });
    GetFormsSys().ResetFormRegInfo(copy.Name()); // somebody may have asked for that name before
    return copy.ID();
}
