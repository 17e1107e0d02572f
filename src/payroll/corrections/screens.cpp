// Screens and menu entries of earlier versions that nobody needs any more.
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

}
