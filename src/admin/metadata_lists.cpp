#include "admin/metadata_lists.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/forms_sys.h"

namespace {

TfwDataSetOptions Keyed(const char* table, const char* key)
{
    return {.table = QString::fromLatin1(table), .keyField = QString::fromLatin1(key)};
}

QString PublicFilters()
{
    return "SELECT fltID,CASE WHEN fltDefault<>0 THEN '*' ELSE '' END + lntShortText AS lntShortText FROM _Filters INNER JOIN _LangText ON "
           "fltID=lntObjectID AND "
        + TextsOf(obt::kFilter) + " WHERE fltType=1 AND fltPublic<>0 AND fltValid<>0";
}

// A control that was deleted counts too: it may come back.
bool CheckItemUnused(const DataSet& item)
{
    const bool isUsed = GetDB().Exists("_FormControls WHERE frcIryCode=@code", {{"code", item.Value("iryCode")}});
    if (isUsed) FwMessageDlg(InLanguage("Používaný záznam nelze smazat.", "Unable to delete used record."), DialogType::Information);
    return !isUsed;
}

// The form whose lists a context view shows; a container is meant by its master.
QString FormOfContextView(const QString& contextView)
{
    QString container, form;
    if (!GetFormsSys().SplitContainerName(contextView, container, form)) return {};
    if (container.isEmpty() || !form.isEmpty()) return form;
    return GetDB()
        .Value("SELECT TOP 1 ctrFrmName FROM _ContainerRegister WHERE ctrIsMaster=1 AND ctrValid=1 AND ctr_cnsID=(SELECT TOP 1 cnsID FROM "
               "_Containers INNER JOIN _ObjectGroup ON cns_otgID=otgID WHERE cnsValid=1 AND cnsName=@name AND (otgID=(SELECT TOP 1 sogID "
               "FROM _Organization) OR otgLevel>1) ORDER BY otgLevel) ORDER BY ctrOrder",
            {{"name", container}})
        .ToText();
}

}

MetadataLists::MetadataLists()
    : objectGroups_(kObjectGroupsToChoose, {.keyField = "otgID", .editable = false})
    , formats_("SELECT fryID,fryCode FROM _FormatRepository", {.keyField = "fryID", .editable = false})
    , publicFilters_(PublicFilters(), {.keyField = "fltID", .editable = false})
{
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildFormDataSet(const QString& form)
{
    constexpr std::pair<const char*, std::unique_ptr<TfwDataSet> (MetadataLists::*)()> kLists[] = {
        {"frmItemRepository", &MetadataLists::BuildItemRepository},
        {"frmContainerRegister", &MetadataLists::BuildContainerRegister},
        {"frmContextViews", &MetadataLists::BuildContextViews},
        {"frmEntity", &MetadataLists::BuildEntities},
        {"frmFormFilters", &MetadataLists::BuildFormFilters},
        {"frmFormCallRegister", &MetadataLists::BuildFormCallRegister},
    };
    for (const auto& [name, build] : kLists)
        if (form.compare(QLatin1StringView(name), Qt::CaseInsensitive) == 0) return (this->*build)();
    return nullptr;
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildItemRepository()
{
    auto data = std::make_unique<TfwDataSet>("SELECT * FROM _ItemRepository INNER JOIN _LangText ON iryID=lntObjectID AND "
            + TextsOf(obt::kRepositoryItem) + " WHERE iryValid=1 ORDER BY iryCode",
        Keyed("_ItemRepository", "iryID"));
    AddRecordRules(*data, "iry");
    data->AddAutoFill("iry_otgID", AutoFill::Value, false, GetApp().GetObjectGroupID());
    const Variant plain = GetDB().Value("SELECT TOP 1 fryID FROM _FormatRepository WHERE fryType='PLAIN'");
    if (!plain.IsNull()) data->AddAutoFill("iry_fryID", AutoFill::Value, false, plain);
    data->AddLangText(obt::kRepositoryItem, "iryID", true, true);
    data->AddLookup("iry_fryLook", "iry_fryID", "fryCode", formats_.GetDataSet());
    data->AddLookup("iry_otgLook", "iry_otgID", "otgName", objectGroups_.GetDataSet());
    data->HiddenFields = "lntLongText";
    data->GetDataSet().BeforeDelete = [](DataSet& item) { return CheckItemUnused(item); };
    return data;
}

// Whoever caches a container hears that its pages have changed by the container's own time.
std::unique_ptr<TfwDataSet> MetadataLists::BuildContainerRegister()
{
    auto data = std::make_unique<TfwDataSet>(
        "SELECT * FROM _ContainerRegister WHERE ctrValid<>0 ORDER BY ctrIsMaster DESC,ctrOrder", Keyed("_ContainerRegister", "ctrID"));
    AddRecordRules(*data, "ctr");
    data->AddAutoFill("ctrIsMaster", AutoFill::Value, true, false);
    data->GetDataSet().AfterPost = [](DataSet& page) {
        GetDB().ExecSQL("UPDATE _Containers SET cnsLastUpdated=GETDATE() WHERE cnsID=" + VarToQuotedStr(page.Value("ctr_cnsID")));
    };
    data->AddSubDataSet(TfwDataSet::SubKind::AfterDelete, "UPDATE _Containers SET cnsLastUpdated=GETDATE() WHERE cnsID=#ctr_cnsID#");
    return data;
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildContextViews()
{
    auto data = std::make_unique<TfwDataSet>("SELECT * FROM _ContextViews INNER JOIN _LangText ON cxvID=lntObjectID AND "
            + TextsOf(obt::kContextView) + " WHERE cxvValid<>0 ORDER BY cxvOrder",
        Keyed("_ContextViews", "cxvID"));
    AddRecordRules(*data, "cxv");
    data->AddAutoFill("cxvNoDefaultFilter", AutoFill::Value, true, false);
    data->AddLangText(obt::kContextView, "cxvID", true, true);
    data->AddLookup("cxv_fltLook", "cxv_fltID", "lntShortText", publicFilters_.GetDataSet());
    data->HiddenFields = "lntShortcut;lntLongText;cxvLastGenID;cxv_frmID";
    data->PrepareFields();
    IfwDEO& rows = data->GetDataSet();
    rows.FieldByName("cxvContextView").OnChange = [](Field& view) { // another view, other filters
        if (view.GetDataSet().IsEditing()) view.GetDataSet().SetValue("cxv_fltID", {});
    };
    data->PrepareLookup = [this, &rows](const QString& lookup, bool opens) {
        if (lookup == "cxv_fltLook") PrepareFilterLookup(rows.Value("cxvContextView").ToText(), opens);
    };
    return data;
}

// Offered are the filters of the lists that the context view shows; the names in all rows come from the whole list.
void MetadataLists::PrepareFilterLookup(const QString& contextView, bool opens)
{
    QString filters = PublicFilters();
    if (opens)
        filters += " AND fltObjectID IN (SELECT dstID FROM _DataSets WHERE dst_frmID=dbo.FormName2FormID("
            + VarToSQLStr(FormOfContextView(contextView)) + "))";
    publicFilters_.SetSQL(filters);
    publicFilters_.Refresh();
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildEntities()
{
    auto data = std::make_unique<TfwDataSet>(
        "SELECT * FROM Entity INNER JOIN _LangText ON entLangTextID=lntObjectID AND " + TextsOf(obt::kEntity) + " ORDER BY entID",
        Keyed("Entity", "entID"));
    data->HideKeyField = false;
    data->AddAutoFill("entLangTextID", AutoFill::NewKey);
    data->AddLangText(obt::kEntity, "entLangTextID", true, true);
    data->HiddenFields = "lntShortcut;lntLongText";
    data->GetDataSet().BeforeDelete = [](DataSet& entity) {
        RequireUnused("SELECT (SELECT COUNT(*) FROM EntityItem WHERE eit_entID=@key)+(SELECT COUNT(*) FROM EntityExtenders WHERE"
                      " eex_entID=@key)+(SELECT COUNT(*) FROM pZpusobStruct WHERE zps_entID=@key)",
            entity.Value("entID"),
            InLanguage(
                "Druh má záznamy nebo vlastní pole, nelze jej odstranit.", "The kind has records or own fields and cannot be deleted."));
        return true;
    };
    return data;
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildFormFilters()
{
    auto data = std::make_unique<TfwDataSet>(
        "SELECT FLE.*,lntShortText,fltID,fltFilter,fltDefault,fltPublic,flt_otgID,fltObjectID,fltLastUpdated,dstName,frmID FROM _FilterExt "
        "FLE INNER "
        "JOIN _Filters ON fltID=fleID INNER JOIN _LangText ON fltID=lntObjectID AND "
            + TextsOf(obt::kFilter)
            + " INNER JOIN _DataSets ON fltObjectID=dstID INNER JOIN _Forms ON dst_frmID=frmID WHERE fltType=1 AND frmValid<>0 AND "
              "dstValid<>0 AND fltValid<>0 ORDER BY dstName,fleOrder,lntShortText",
        Keyed("_FilterExt", "fleID"));
    for (const char* const stamp : {"fleLastUpdated", "fltLastUpdated"}) data->AddAutoFill(stamp, AutoFill::AlwaysNow);
    data->HiddenFields = "fltID;flt_otgID;fltObjectID";
    data->InsertForbidden = data->DeleteForbidden = true; // filters are made where they are used
    return data;
}

std::unique_ptr<TfwDataSet> MetadataLists::BuildFormCallRegister()
{
    auto data = std::make_unique<TfwDataSet>(
        "SELECT * FROM _FormCallRegister WHERE fcrValid=1 ORDER BY fcrFieldNameEnd", Keyed("_FormCallRegister", "fcrID"));
    AddRecordRules(*data, "fcr");
    data->HiddenFields = "fcrLastGenID";
    return data;
}
