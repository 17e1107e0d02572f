// Removes stored screens, data sets, filters and sort groups with all that hangs on them.
#include "base/sql_literals.h"
#include "core/db_impl.h"

namespace {

// Statements in which @id stands for the object's key.
using Statements = std::initializer_list<const char*>;

Variant KeyOf(const QString& id)
{
    const Variant key = VarToGuidID(id);
    // A null key would match no row in the statements, and the deletion would seem to succeed
    // without doing anything.
    if (key.IsNull()) throw Error(QStringLiteral("Chybný parametr %1!").arg(id));
    return key;
}

void RunFor(IfwDBBase& db, const QString& id, Statements statements)
{
    // The key is checked once, before the first statement runs. The statements run in the order
    // given, which matters where a later one removes rows that an earlier one looks up.
    const Variant key = KeyOf(id);
    for (const char* statement : statements) db.Run(QString::fromLatin1(statement), {{"id", key}});
}

// Returns the first column of all rows as a finished list, so callers may delete the very rows it
// was read from while they go through it.
QStringList KeysFor(IfwDBBase& db, const QString& id, const char* select)
{
    QStringList keys;
    const ResultSet found = db.Run(QString::fromLatin1(select), {{"id", KeyOf(id)}}).sets.at(0);
    for (int row = 0; row < found.Rows(); ++row) keys.append(found.At(row, 0).ToText());
    return keys;
}

// One kind of object that has texts in _LangText: its type number there, its table and the column
// of its key.
struct TextOwner {
    int objectType;
    const char* table;
    const char* key;
};
constexpr TextOwner kTextOwners[] = {
    {obt::kRightObject, "_RightObjects", "rigID"},
    {obt::kForm, "_Forms", "frmID"},
    {obt::kFormControl, "_FormControls", "frcID"},
    {obt::kAction, "_Actions", "actID"},
    {obt::kFilter, "_Filters", "fltID"},
    {obt::kFormView, "_FormView", "frvID"},
};

}

bool TfwDBImpl::DeleteOrphanLangTexts()
{
    return WriteAll([&] {
        // A text is an orphan when its type is listed but no row of the owner's table has its key;
        // for forms that is NOT IN (SELECT frmID FROM [_Forms]). Texts of types that aren't listed
        // stay.
        for (const TextOwner& owner : kTextOwners)
            Run(QStringLiteral("DELETE FROM [_LangText] WHERE lnt_obtID=%1 AND lntObjectID NOT IN (SELECT %2 FROM [%3])")
                    .arg(QString::number(owner.objectType), owner.key, owner.table));
    });
}

bool TfwDBImpl::DeleteObjectFilters(const QString& object)
{
    return WriteAll([&] {
        // The texts, columns and extensions are found through _Filters, so its rows must go last;
        // deleted earlier, they would leave the others behind with nothing to find them by.
        RunFor(*this, object,
            {"DELETE FROM [_LangText] WHERE lnt_obtID=16 AND lntObjectID IN (SELECT fltID FROM [_Filters] WHERE fltObjectID=@id)",
                "DELETE FROM _FiltersColumn WHERE flc_fltID IN (SELECT fltID FROM [_Filters] WHERE fltObjectID=@id)",
                "DELETE FROM _FilterExt WHERE fleID IN (SELECT fltID FROM [_Filters] WHERE fltObjectID=@id)",
                "DELETE FROM [_Filters] WHERE fltObjectID=@id"});
    });
}

bool TfwDBImpl::DeleteSortGroups(const QString& object)
{
    return WriteAll([&] {
        // Texts may hang on the object itself or on one of its groups. The groups go last, since
        // both the texts and the items are looked up through them.
        RunFor(*this, object,
            {"DELETE FROM [_LangText] WHERE lnt_obtID=19 AND (lntObjectID=@id OR lntObjectID IN (SELECT obgID FROM _OrderByGroup WHERE "
             "obgObjectID=@id))",
                "DELETE FROM _OrderByItems WHERE obi_obgID IN (SELECT obgID FROM _OrderByGroup WHERE obgObjectID=@id)",
                "DELETE FROM _OrderByGroup WHERE obgObjectID=@id"});
    });
}

bool TfwDBImpl::DeleteFormView(const QString& formView)
{
    return WriteAll([&] {
        // Controls and grids go after what is found through them: texts, user settings and
        // commands. Of the commands only those with sqcList=0 are removed. The row in _FormView
        // itself stays for the caller.
        RunFor(*this, formView,
            {"DELETE FROM [_LangText] WHERE lnt_obtID=4 AND lntObjectID IN (SELECT frcID FROM [_FormControls] WHERE frc_frvID=@id)",
                "DELETE FROM _FormControls WHERE frc_frvID=@id", "DELETE FROM _PropertyStore WHERE pseObjectID=@id",
                "DELETE FROM _UserDefValues WHERE udv_frvID=@id", "DELETE FROM [_LangText] WHERE lnt_obtID=27 AND lntObjectID=@id",
                "DELETE FROM [_LangText] WHERE lnt_obtID=29 AND lntObjectID IN (SELECT grwID FROM _GridView WHERE grw_frvID=@id)",
                "DELETE FROM _User2GridView WHERE ugv_grwID IN (SELECT grwID FROM _GridView WHERE grw_frvID=@id)",
                "DELETE FROM _SqlCommands WHERE sqcList=0 AND sqcID IN (SELECT grw_sqcID FROM _GridView WHERE grw_frvID=@id)",
                "DELETE FROM _GridView WHERE grw_frvID=@id"});
        DeleteRightObjects(obt::kFormView, formView);
    });
}

// With the rights on actions that hold only there
bool TfwDBImpl::DeleteScreenRights(int objectType, const QString& object)
{
    return WriteAll([&] {
        // These rights are found through the parent rights of the object, so their keys must be
        // read before DeleteRightObjects removes the parents.
        const QStringList actions = KeysFor(*this, object,
            "SELECT rigID FROM [_RightObjects] WHERE rig_obtID=6 AND rigValid<>0 AND rigParent_rigID IN (SELECT rigID FROM [_RightObjects] "
            "WHERE rig_obtID IN (3,28) AND rigValid<>0 AND rigObjectID=@id)");
        for (const QString& rightObject : actions) DeleteRightObject(rightObject);
        DeleteRightObjects(objectType, object);
    });
}

bool TfwDBImpl::DeleteDataSet(const QString& dataSet)
{
    return WriteAll([&] {
        DeleteScreenRights(obt::kDataSet, dataSet);
        DeleteObjectFilters(dataSet);
        // Data sets below this one are not deleted but lose their parent, and get a new
        // dstLastUpdated. The row in _DataSets stays; DeleteFormParts removes it.
        RunFor(*this, dataSet,
            {"DELETE FROM _Reports2DataSets WHERE rep2dst_dstID=@id",
                "UPDATE _DataSets SET dstParent_dstID=NULL,dstLastUpdated=GETDATE() WHERE dstParent_dstID=@id"});
    });
}

bool TfwDBImpl::DeleteFormParts(const QString& form)
{
    return WriteAll([&] {
        RunFor(*this, form,
            {"DELETE FROM [_LangText] WHERE lnt_obtID=33 AND lntObjectID IN (SELECT cxvID FROM _ContextViews WHERE cxv_frmID=@id)",
                "DELETE FROM _ContextViews WHERE cxv_frmID=@id"});
        // Only valid data sets are cleared one by one; the statement after the loop then removes
        // the rows of all, valid or not.
        for (const QString& dataSet : KeysFor(*this, form, "SELECT dstID FROM [_DataSets] WHERE dst_frmID=@id AND dstValid<>0"))
            DeleteDataSet(dataSet);
        RunFor(*this, form, {"DELETE FROM [_DataSets] WHERE dst_frmID=@id"});

        // Views marked as not valid are passed over and keep their rows. For the others the parts
        // go first, then the row.
        for (const QString& view : KeysFor(*this, form, "SELECT frvID FROM _FormView WHERE frv_frmID=@id AND frvValid<>0")) {
            DeleteFormView(view);
            RunFor(*this, view, {"DELETE FROM _FormView WHERE frvID=@id"});
        }

        // The keys of the commands stand only in the rows deleted next, so they are read now. The
        // commands themselves go after those rows, when nothing here points to them any more.
        const QStringList commands =
            KeysFor(*this, form, "SELECT vws_sqcID FROM _ViewerStructure WHERE vws_frmID=@id AND vwsValid<>0 AND vws_sqcID IS NOT NULL");
        RunFor(*this, form,
            {"DELETE FROM _Dsp2Object WHERE dspoObjectID IN (SELECT vwsID FROM _ViewerStructure WHERE vws_frmID=@id)",
                "DELETE FROM _ViewerStructure WHERE vws_frmID=@id"});
        for (const QString& command : commands) RunFor(*this, command, {"DELETE FROM [_SqlCommands] WHERE sqcID=@id"});

        // Comes after the loop over the data sets, each of which has removed its own rights
        // already; this takes those of the form itself.
        DeleteScreenRights(obt::kForm, form);
        RunFor(*this, form, {"DELETE FROM [_LangText] WHERE lnt_obtID=3 AND lntObjectID=@id"});
    });
}

bool TfwDBImpl::DeleteForm(const QString& form)
{
    return WriteAll([&] {
        // Leaves the row in _Forms, which goes last, after the data sets, views and rights that
        // refer to its key.
        DeleteFormParts(form);
        RunFor(*this, form, {"DELETE FROM _Forms WHERE frmID=@id"});
    });
}
