// Screens and menu entries of earlier versions that nobody needs any more, or that are something else now.
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "core/right_keys.h"
#include "payroll/corrections/adjustment.h"

namespace adjustments {

namespace {

struct Obsolete {
    const char* form;
    const char* action;
};
constexpr Obsolete kObsolete[] = {
    {"frmKzam2Isco", "actKzam2Isco"},
    {"frmPerCatalogItem", "actPerCatalogItem"},
    {"frmPerTranAccept", "actPerTranAccept"},
    {"frmPerTranOrder", "actPerTranOrder"},
    {"frmPerTranQlfRec", "actPerTranQlfRec"},
    {"frmPerTranQlfReq", "actPerTranQlfReq"},
    {"frmPerConfigRZP", nullptr},
    {"frmPerUom", "actPerUom"},
    {nullptr, "actViewerMenu"},
    {nullptr, "actPrehledyBrusmet1"},
    {nullptr, "actPrehledyBrusmet2"},
    {nullptr, "actPrehledyBrusmetOE"},
    {nullptr, "actPrehledyBrusmetRZ"},
    {nullptr, "actPerConfig1"},
    {nullptr, "actAcceptGenerDoc"},
    {nullptr, "actGenerAllQlf"},
    {nullptr, "actGenerPersonQlf"},
    {nullptr, "actGenerQlfRec"},
    {nullptr, "actGenerQlfRecDupl"},
    {nullptr, "actGenerQlfReq"},
    {nullptr, "actNesplneniPoz"},
    {nullptr, "actOrderGenerDoc"},
    {nullptr, "actPozadavkyPlan"},
    {nullptr, "actProminutiPoz"},
    {nullptr, "actQlfReqGenerDoc"},
    {"frmPracPomerRodPrislCall", nullptr},
    {"frmPracPomerPrukazyCall", nullptr},
    {"frmCallAdresy", nullptr},
    {"frmCallBankaUcty", nullptr},
};

// What removes stored screens has told its error already.
void Need(bool done)
{
    if (!done) throw Error({});
}

void DeleteFormByName(const char* name)
{
    const Variant form = GetDB().Value("SELECT frmID FROM _Forms WHERE UPPER(frmName)=UPPER(@name)", {{"name", name}});
    if (!form.IsNull()) Need(GetDBSys().DeleteForm(form.ToText()));
}

void DeleteActionByName(const QString& name)
{
    const Variant id = GetDB().Value("SELECT actID FROM _Actions WHERE UPPER(actName)=UPPER(@name)", {{"name", name}});
    if (id.IsNull()) return;
    GetDB().Run("DELETE FROM _ActionStruct WHERE acs_actID=@id", {{"id", id}});
    Need(GetDB().DeleteRightObjects(obt::kAction, id.ToText()));
    GetDB().Run("DELETE FROM _LangText WHERE lnt_obtID=@type AND lntObjectID=@id", {{"type", obt::kAction}, {"id", id}});
    GetDB().Run("DELETE FROM _Actions WHERE actID=@id", {{"id", id}});
}

}

void FormDelete(Adjustment& adjustment)
{
    for (const Obsolete& one : kObsolete) {
        if (one.form) DeleteFormByName(one.form);
        if (one.action) DeleteActionByName(QString::fromLatin1(one.action));
    }
    const ResultSet overviews = adjustment.Rows("SELECT actName FROM _Actions WHERE actType=4");
    for (int row = 0; row < overviews.Rows(); ++row) DeleteActionByName(overviews.At(row, 0).ToText());
}

// Reports with rows of their own that nobody could be given a right on.
void ContextReportRights(Adjustment& adjustment)
{
    const ResultSet reports = adjustment.Rows("SELECT DISTINCT repID FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID INNER JOIN "
                                              "_Reports2DataSets ON rep2dst_repID=repID INNER "
                                              "JOIN _DataSets ON dstID=rep2dst_dstID WHERE frmName LIKE 'pam%' AND dstName<>'dstDummy' AND "
                                              "NOT EXISTS (SELECT 1 FROM _RightObjects "
                                              "WHERE rigObjectID=repID)");
    for (int row = 0; row < reports.Rows(); ++row)
        GetDB().AddRightObject(CreateGuidID(), rights::kReports, obt::kReport, reports.At(row, 0).ToText());
}

namespace {

constexpr char kOverviews[] = "actPrehledyBrusmet2", kOwnOverviews[] = "actPrehledyBrusmet1"; // menus

// Its reports stand in the folder that is called like the menu.
Variant FolderOf(const QString& action, const QString& menu)
{
    constexpr std::pair<const char*, const char*> kFolders[] = {{kOverviews, "1D351160A5D34EE5BF9F43B49844FF49"},
        {"actViewerMenu", "79CC8031C6814E63B08E69BE4B2E441C"}, {kOwnOverviews, "0D456B3082874FCC8FBAE279709E6E6D"}};
    const bool keepsMenu = menu == kOwnOverviews || action == "actInfoPracPomMS" || action == "actInfoRozborNakl";
    const QString name = keepsMenu ? menu : kOverviews;
    for (const auto& [folder, id] : kFolders)
        if (name == folder) return id;
    return {};
}

// A group saw the menu entry when it had a right on each menu above it.
bool SeesMenus(const Adjustment& adjustment, const Variant& group, Variant right)
{
    constexpr int kDeepest = 50;
    for (int level = 0; level < kDeepest; ++level) {
        const ResultSet above = adjustment.Rows(
            "SELECT P.rigID,P.rigParent_rigID FROM _RightObjects R INNER JOIN _RightObjects P ON P.rigID=R.rigParent_rigID INNER JOIN "
            "_UsrGrpRights ON ugr_rigID=P.rigID AND ugr_usgID=@group AND ugrValid<>0 WHERE R.rigID=@right AND EXISTS (SELECT * FROM "
            "_LangText WHERE lntObjectID IN (P.rigID,P.rigObjectID))",
            {{"group", group}, {"right", right}});
        if (above.Rows() == 0) return false;
        if (above.At(0, 1).ToText() == rights::kActions) return true;
        right = above.At(0, 0);
    }
    return false;
}

void GrantOverview(const Adjustment& adjustment, const QString& form, const Variant& actionRight)
{
    if (!GetDB().Exists("_RightObjects WHERE rig_obtID=3 AND rigValid<>0 AND rigObjectID=@form", {{"form", form}}))
        Need(GetDB().AddRightObject(CreateGuidID(), rights::kOverviews, obt::kForm, form));
    const ResultSet groups = adjustment.Rows("SELECT DISTINCT usgID FROM _UsersGroups INNER JOIN _UsrGrpRights ON ugr_usgID=usgID AND "
                                             "ugrValid<>0 WHERE usgType=2 AND usgID<>@admins AND ugr_rigID=@right",
        {{"admins", kAdminGroupID}, {"right", actionRight}});
    for (int row = 0; row < groups.Rows(); ++row)
        if (const Variant group = groups.At(row, 0); SeesMenus(adjustment, group, actionRight))
            GetDB().Run("INSERT INTO _UsrGrpRights (ugr_usgID,ugr_rigID,ugrReadOnly,ugrValid,ugrLastUpdated) SELECT @group,rigID,0,1,"
                        "GETDATE() FROM _RightObjects WHERE rig_obtID=3 AND rigValid<>0 AND rigObjectID=@form AND NOT EXISTS (SELECT * "
                        "FROM _UsrGrpRights WHERE ugr_usgID=@group AND ugr_rigID=rigID)",
                {{"group", group}, {"form", form}});
}

}

// Overviews that had menu entries of their own become reports.
void Brusmet2Report(Adjustment& adjustment)
{
    const ResultSet overviews = adjustment.Rows(
        "SELECT frmID,grw_sqcID,A.actName,M.actName,rigID FROM _Actions A INNER JOIN _Forms ON A.actExtInfo IN (frmID,frmName) AND "
        "frmType=2 INNER JOIN _GridView ON grw_frvID=frmID AND grwSystem<>0 AND grwValid<>0 LEFT JOIN _ActionStruct S ON "
        "S.acs_actID=A.actID "
        "LEFT JOIN _ActionStruct P ON P.acsID=S.acsParent_acsID LEFT JOIN _Actions M ON M.actID=P.acs_actID LEFT JOIN _RightObjects ON "
        "rigObjectID=A.actID AND rig_obtID=6 AND rigValid<>0 WHERE A.actType=4 AND NOT EXISTS (SELECT * FROM _Reports WHERE repID=frmID) "
        "ORDER BY frmID");
    for (int row = 0; row < overviews.Rows(); ++row) {
        const QString form = overviews.At(row, 0).ToText();
        if (row > 0 && overviews.At(row - 1, 0).ToText() == form) continue; // it stands in several menus
        const std::vector<SqlParameter> values{{"form", form}, {"query", overviews.At(row, 1)},
            {"folder", FolderOf(overviews.At(row, 2).ToText(), overviews.At(row, 3).ToText())}, {"now", DateTime::Now()},
            {"who", QStringLiteral("Systémová úprava")}};
        GetDB().Run(
            "INSERT INTO _Reports (repID,rep_frmID,rep_rptID,rep_otgID,rep_folID,rep_rpgID,repNote,repCreated,repCrtUser,repModified,"
            "repModUser,repLastUpdated) SELECT frmID,frmID,50,frm_otgID,(SELECT folID FROM _Folders WHERE folID=@folder),"
            "'8C73A64C8BDC4AF8B615BD5964813890','Pohledy',@now,@who,@now,@who,@now FROM _Forms WHERE frmID=@form",
            values);
        GetDB().Run("INSERT INTO _DataSets (dstID,dst_frmID,dst_sqcID,dstType,dstName,dstLastUpdated) VALUES "
                    "(@query,@form,@query,2,'dst4rep'+@form,@now)",
            values);
        GetDB().Run("INSERT INTO _Reports2DataSets (rep2dst_repID,rep2dst_dstID,rep2dstLastUpdated) VALUES (@form,@query,@now)", values);
        if (form == "F098860E1E2847748BE552DB4EAACDAC")
            GetDB().Run("INSERT INTO _Dsp2Object (dspo_dspID,dspoObjectID,dspoOrder,dspoLastUpdated) VALUES "
                        "('424C6245C2F449549BBF31437395FB4B',@form,0,@now)",
                values);
        GrantOverview(adjustment, form, overviews.At(row, 4));
    }
}

}
