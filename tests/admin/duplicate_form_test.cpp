// A copy of a form works like the form itself, and neither knows of the other.
#include "admin/duplicate_form.h"
#include "admin_test.h"
#include "core/copy_rows.h"
#include "forms/viewer.h"

// Furnishes a stored form with rows of its own in the tables around it, duplicates it and compares
// the two through the database. PartsOf describes one form without the keys a copy must change, so
// original and copy can be compared as text, while RowsPerTable counts whole tables and so finds
// rows that no form reaches any more. Both are read before DuplicateForm runs and again
// afterwards. The tests also open a copy as a window, delete copies, break the copying half way
// and check who may use the result.
struct DuplicateFormTest : AdminTest {
    DuplicateFormTest()
    {
        OpenMainWindow();
        source = IDOf("frmOsobaViewer");
    }
    static QString IDOf(const QString& form) { return Value("SELECT dbo.FormName2FormID('" + form + "')").ToText(); }
    // A view of its own, layouts, filters and a right on an action, as administrators leave them
    void Furnish() const
    {
        // The same three made-up keys serve in many tables: @view is a view, a grid view, an SQL
        // command, a context view and a report at once. Their captions therefore differ only by
        // lnt_obtID (27, 29, 33), and a query on _LangText without it would mix them up. The grid
        // view is attached to the view whose key equals the form's. The right on actDelete is
        // placed below the form's own right, found by rig_obtID=3, so that copying has a nested
        // right to carry over.
        GetDB().Run(
            "INSERT INTO _FormView (frvID,frv_frmID,frv_otgID) VALUES (@view,@form,@group)"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (27,1029,@view,'Mzdová')"
            " INSERT INTO _PropertyStore (pseID,pseObjectID,pse_otgID,pseCondition,pseStore,pseDefault) SELECT "
            "'own',@form,@group,vwsID,0x01,1"
            " FROM _ViewerStructure WHERE vws_frmID=@form"
            " INSERT INTO _PropertyStore (pseID,pseObjectID,pse_otgID,pseCondition,pseStore,pseDefault) SELECT "
            "'shipped',@form,@base,vwsID,0x02,1"
            " FROM _ViewerStructure WHERE vws_frmID=@form"
            " INSERT INTO _Filters (fltID,fltObjectID,fltType,fltPublic,fltFilter,flt_otgID) SELECT @filter,dstID,1,1,'kdoId=1',@group FROM"
            " _DataSets WHERE dst_frmID=@form"
            " INSERT INTO _FilterExt (fleID,fleOrder) VALUES (@filter,7)"
            " INSERT INTO _FiltersColumn (flcID,flc_fltID,flcRow,flcColumn) VALUES ('row',@filter,1,'kdoId')"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (16,1029,@filter,'První')"
            " INSERT INTO _GridView (grwID,grw_frvID,grw_sqcID,grwDefault) VALUES (@view,@form,@view,1)"
            " INSERT INTO _SqlCommands (sqcID,sqcCommand) VALUES (@view,'SELECT 1 AS a')"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (29,1029,@view,'Přehled')"
            " INSERT INTO _ContextViews (cxvID,cxv_frmID,cxv_fltID) VALUES (@view,@form,@filter)"
            " INSERT INTO _LangText (lnt_obtID,lnt_lngID,lntObjectID,lntShortText) VALUES (33,1029,@view,'Mzdy')"
            " INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID) SELECT @view,dstID FROM _DataSets WHERE dst_frmID=@form"
            " INSERT INTO _RightObjects (rigID,rigParent_rigID,rig_obtID,rigObjectID) SELECT @action,rigID,6,(SELECT actID FROM _Actions "
            "WHERE"
            " actName='actDelete') FROM _RightObjects WHERE rig_obtID=3 AND rigObjectID=@form"
            " INSERT INTO _UsrGrpRights (ugr_rigID,ugr_usgID) VALUES (@action,@admins)",
            {{"form", source}, {"group", GetApp().GetObjectGroupID()}, {"base", kBaseObjectGroupID}, {"admins", kAdminGroupID},
                {"view", QString(32, 'A')}, {"filter", QString(32, 'B')}, {"action", QString(32, 'C')}});
    }
    // Everything that belongs to a form, without keys
    static QStringList PartsOf(const QString& form)
    {
        QStringList parts;
        // Each @ is replaced by the quoted key of the form, so a query must not contain that
        // character for anything else. New keys are left out of the columns because they would
        // differ in a copy; the default view is recognised by frvID=frv_frmID and reported as the
        // word 'default' instead.
        for (const char* const query : {
                 "SELECT frmType,frm_pkgID,frmExtInfo FROM _Forms WHERE frmID=@",
                 "SELECT lnt_lngID,lntShortText FROM _LangText WHERE lnt_obtID=3 AND lntObjectID=@",
                 "SELECT vwsName,vwsType,vwsEditForm,sqcCommand,sqcKeyField FROM _ViewerStructure INNER JOIN _SqlCommands ON "
                 "sqcID=vws_sqcID WHERE"
                 " vws_frmID=@",
                 "SELECT CASE WHEN frvID=frv_frmID THEN 'default' END,lnt_lngID,lntShortText FROM _FormView INNER JOIN _LangText ON "
                 "lnt_obtID=27"
                 " AND lntObjectID=frvID WHERE frv_frmID=@",
                 "SELECT frcFieldName,lnt_lngID,lntShortText FROM _FormControls LEFT JOIN _LangText ON lnt_obtID=4 AND lntObjectID=frcID "
                 "WHERE"
                 " frc_frvID=@",
                 "SELECT cxvContextView,cxvCtxFilter,cxv_fltID,lnt_lngID,lntShortText FROM _ContextViews INNER JOIN _LangText ON "
                 "lnt_obtID=33 AND"
                 " lntObjectID=cxvID WHERE cxv_frmID=@",
                 "SELECT dstType,fltFilter,flcColumn,lntShortText FROM _DataSets LEFT JOIN _Filters ON fltObjectID=dstID LEFT JOIN "
                 "_FiltersColumn"
                 " ON flc_fltID=fltID LEFT JOIN _LangText ON lnt_obtID=16 AND lntObjectID=fltID WHERE dst_frmID=@",
                 "SELECT rep2dst_repID,rep2dstDefault FROM _Reports2DataSets INNER JOIN _DataSets ON dstID=rep2dst_dstID WHERE dst_frmID=@",
                 "SELECT grwDefault,sqcCommand,lntShortText FROM _GridView INNER JOIN _SqlCommands ON sqcID=grw_sqcID INNER JOIN _LangText "
                 "ON"
                 " lnt_obtID=29 AND lntObjectID=grwID WHERE grw_frvID=@",
                 "SELECT R.rigAdmin,ugr_usgID,A.rigObjectID FROM _RightObjects R INNER JOIN _UsrGrpRights ON ugr_rigID=R.rigID LEFT JOIN"
                 " _RightObjects A ON A.rigParent_rigID=R.rigID WHERE R.rig_obtID=3 AND R.rigObjectID=@",
             }) {
            QStringList rows = Rows(QString(query).replace("@", "'" + form + "'"));
            // A part that is missing in both forms would compare as equal and prove nothing, so
            // each query has to return something.
            EXPECT_FALSE(rows.isEmpty()) << query;
            // The queries have no ORDER BY, and a copy with other keys may come back in another
            // order. Sorting happens per query, before the rows are appended, so the parts stay in
            // the sequence of the queries.
            rows.sort();
            parts += rows;
        }
        return parts;
    }
    // Counts see rows added or left behind but not rows changed in place, which is why the test of
    // the whole copy also compares PartsOf for the original.
    static QStringList RowsPerTable()
    {
        QStringList counts;
        for (const char* const table : {"_Forms", "_FormView", "_FormControls", "_LangText", "_DataSets", "_Filters", "_FilterExt",
                 "_FiltersColumn", "_ViewerStructure", "_SqlCommands", "_ContextViews", "_PropertyStore", "_GridView", "_RightObjects",
                 "_UsrGrpRights", "_Reports2DataSets"})
            counts += QString(table) + ' ' + Value("SELECT COUNT(*) FROM " + QString(table)).ToText();
        return counts;
    }
    QString source;
};

TEST_F(DuplicateFormTest, HasAllPartsAndLeavesTheOriginalWhole)
{
    Furnish();
    // Taken after Furnish, so that its rows count as part of the original and not as something the
    // copy left behind.
    const QStringList parts = PartsOf(source), before = RowsPerTable();
    const QString copy = DuplicateForm(source);
    EXPECT_EQ(PartsOf(copy), parts);
    // The list is renamed along with its form: the form's name inside it is replaced, and "dst" in
    // front and "Osoby" behind stay.
    EXPECT_EQ(Rows("SELECT frmName,dstName FROM _Forms INNER JOIN _DataSets ON dst_frmID=frmID WHERE frmID='" + copy + "'"),
        QStringList("Copy1OffrmOsobaViewer|dstCopy1OffrmOsobaViewerOsoby"));
    // Furnish stored two layouts for the source, one for the installation's group and one for the
    // base group, and the copy gets a single one. The join also demands that pseCondition names a
    // structure row of the copy itself; a condition still pointing at the source's row would give
    // no result.
    EXPECT_EQ(Rows("SELECT pseStore FROM _PropertyStore INNER JOIN _ViewerStructure ON vwsID=pseCondition AND vws_frmID=pseObjectID WHERE "
                   "pseObjectID='"
                  + copy + "'")
                  .size(),
        1)
        << "the installation's own layout hides the shipped one, and the copy's level finds it";
    // A copy of a copy counts on from the first form's name instead of becoming
    // Copy1OfCopy1OffrmOsobaViewer.
    const QString second = DuplicateForm(copy);
    EXPECT_EQ(Value("SELECT frmName FROM _Forms WHERE frmID='" + second + "'"), "Copy2OffrmOsobaViewer");

    GetForms()->OpenForm("Copy2OffrmOsobaViewer");
    Work();
    const auto* const list = dynamic_cast<TfwViewer*>(GetActiveMDIForm());
    // The cast gives null when another kind of window is active, and the next lines use the
    // pointer, so the test must stop here.
    ASSERT_TRUE(list && list->GetFormName() == "Copy2OffrmOsobaViewer");
    EXPECT_GT(list->GetRecordCount(), 3);
    EXPECT_EQ(list->RootLevel().View()->GetColumnByFieldName("kdoInternalName")->DisplayCaption(), "Jméno");

    // With both copies gone the counts must equal those from before the first one, so a row that
    // deletion overlooks in any of the counted tables shows up here.
    for (const QString& form : {second, copy}) ASSERT_TRUE(GetDBSys().DeleteForm(form));
    EXPECT_EQ(RowsPerTable(), before);
    EXPECT_EQ(PartsOf(source), parts);
}

// Without a right, with one that everybody has, and a view.
TEST_F(DuplicateFormTest, OfAnOverviewForOthersIsForAdministrators)
{
    const QString holders = "SELECT usgName FROM _RightObjects INNER JOIN _UsrGrpRights ON ugr_rigID=rigID INNER JOIN _UsersGroups ON "
                            "usgID=ugr_usgID WHERE rig_obtID=3 AND rigObjectID='%1' ORDER BY usgName";
    const QString name = "SELECT lntObjectID FROM _LangText WHERE lnt_obtID=3 AND lntShortText=";
    // Three starting points: a form that nobody holds a right on, one for administrators and all
    // users, and one for administrators and a single department. An empty second value stands for
    // no holders, since joining no rows gives an empty text.
    for (const auto& [original, others] : {std::pair("Lidé ve střediscích", ""), {"Mzdové položky", "Administrátoři Všichni uživatelé"},
             {"Půjčky zaměstnanců", "Administrátoři Mzdová účtárna"}}) {
        // The key is looked up before the copy is made, because the copy carries the same caption
        // and would make the search ambiguous. Captions are searched only among objects that are
        // in _Forms.
        const QString form = Value(name + GetDB().FormatString(original) + " AND lntObjectID IN (SELECT frmID FROM _Forms)").ToText();
        EXPECT_EQ(Rows(holders.arg(DuplicateForm(form))), QStringList("Administrátoři")) << original;
        // Restricting the copy must not take the right from those who had it on the original.
        EXPECT_EQ(Rows(holders.arg(form)).join(' '), others) << original;
    }
}

TEST_F(DuplicateFormTest, ThatFailsHalfWayLeavesNothing)
{
    Furnish();
    const QStringList before = RowsPerTable();
    // Created after Furnish, which itself inserts into _ContextViews and would fail on the
    // trigger. Forms, views or texts written before the error have to be undone for the counts to
    // match.
    GetDB().Run("CREATE TRIGGER diskFull ON _ContextViews FOR INSERT AS RAISERROR('x',16,1)");
    EXPECT_THROW(DuplicateForm(source), Error);
    EXPECT_EQ(RowsPerTable(), before);
}

TEST_F(DuplicateFormTest, IsNamedAfterTheFirstOne)
{
    // An existing prefix is cut off before the new one is put in front, whatever its case and even
    // if its number or "Of" is missing. "COPY12OFfrmOsoby" loses "COPY12OF" and, as no such copy
    // exists, starts again at 1. "Copy3rd" loses "Copy3", which leaves "rd" and gives "Copy1Ofrd".
    const std::pair<const char*, const char*> cases[] = {{"frmOsoby", "Copy1OffrmOsoby"}, {"COPY12OFfrmOsoby", "Copy1OffrmOsoby"},
        {"copyfrmOsoby", "Copy1OffrmOsoby"}, {"Copy3rd", "Copy1Ofrd"}};
    for (const auto& [name, copy] : cases) EXPECT_EQ(FreeCopyName(name), copy) << name;
}
