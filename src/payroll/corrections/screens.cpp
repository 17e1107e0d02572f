// Screens and menu entries of earlier versions that nobody needs any more.
#include "base/sql_literals.h"
#include "core/db.h"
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

void DeleteFormByName(const Adjustment& adjustment, const char* name)
{
    const ResultSet found = adjustment.Rows("SELECT frmID FROM _Forms WHERE UPPER(frmName)=UPPER(@name)", {{"name", name}});
    if (found.Rows() > 0) Need(GetDBSys().DeleteForm(found.At(0, 0).ToText()));
}

void DeleteActionByName(const Adjustment& adjustment, const QString& name)
{
    const ResultSet found = adjustment.Rows("SELECT actID FROM _Actions WHERE UPPER(actName)=UPPER(@name)", {{"name", name}});
    if (found.Rows() == 0) return;
    const Variant id = found.At(0, 0);
    GetDB().Run("DELETE FROM _ActionStruct WHERE acs_actID=@id", {{"id", id}});
    Need(GetDB().DeleteRightObjects(obt::kAction, id.ToText()));
    GetDB().Run("DELETE FROM _LangText WHERE lnt_obtID=@type AND lntObjectID=@id", {{"type", obt::kAction}, {"id", id}});
    GetDB().Run("DELETE FROM _Actions WHERE actID=@id", {{"id", id}});
}

}

void FormDelete(Adjustment& adjustment)
{
    for (const Obsolete& one : kObsolete) {
        if (one.form) DeleteFormByName(adjustment, one.form);
        if (one.action) DeleteActionByName(adjustment, QString::fromLatin1(one.action));
    }
    const ResultSet overviews = adjustment.Rows("SELECT actName FROM _Actions WHERE actType=4");
    for (int row = 0; row < overviews.Rows(); ++row) DeleteActionByName(adjustment, overviews.At(row, 0).ToText());
}

// Reports with rows of their own that nobody could be given a right on.
void ContextReportRights(Adjustment& adjustment)
{
    constexpr char kReportRights[] = "F3DCF73B9DC5429EA1EBF408F0C59C41";
    const ResultSet reports = adjustment.Rows("SELECT DISTINCT repID FROM _Reports INNER JOIN _Forms ON frmID=rep_frmID INNER JOIN "
                                              "_Reports2DataSets ON rep2dst_repID=repID INNER "
                                              "JOIN _DataSets ON dstID=rep2dst_dstID WHERE frmName LIKE 'pam%' AND dstName<>'dstDummy' AND "
                                              "NOT EXISTS (SELECT 1 FROM _RightObjects "
                                              "WHERE rigObjectID=repID)");
    for (int row = 0; row < reports.Rows(); ++row)
        GetDB().AddRightObject(CreateGuidID(), kReportRights, obt::kReport, reports.At(row, 0).ToText());
}

}
