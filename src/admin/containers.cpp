#include "admin/containers.h"
#include "admin/admin_lists.h"
#include "admin/settings_dialog.h"
#include "base/formats.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"

namespace {

constexpr int kDocked = 4; // cnsType

std::unique_ptr<TfwDataSet> BuildContainers(DataSet& objectGroups)
{
    auto data = RecordsWithTexts("_Containers", "cns", obt::kContainer,
        "cnsName,lntShortText,cnsType,cnsProperties,cnsLastUpdated,cnsID,cns_otgID,cnsValid", "ORDER BY cnsName");
    AddRecordRules(*data, "cns", true);
    data->AddAutoFill("cns_otgID", AutoFill::Value, false, GetApp().GetObjectGroupID()); // without one it is never loaded
    data->AddLangText(obt::kContainer, "cnsID", true, true);
    data->AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, "DELETE FROM _ContainerRegister WHERE ctr_cnsID=#cnsID#");
    data->AddLookup("cns_otgLook", "cns_otgID", "otgName", objectGroups);
    KeepSystemRecords(data->GetDataSet(), "cns_otgID");
    return data;
}

void CheckContainerName(const DataSet& container)
{
    const QString name = container.Value("cnsName").ToText();
    if (TextToIdentifier(name) != name) throw Error(QStringLiteral("Chybný interní název kontejneru!"));
    if (GetDB().Exists("_Containers WHERE cnsValid<>0 AND UPPER(cnsName)=UPPER(@name) AND cnsID<>@id "
                       "AND cns_otgID=@group",
            {{"name", name}, {"id", container.Value("cnsID")}, {"group", container.Value("cns_otgID")}}))
        throw Error(QStringLiteral("Duplikovaný interní název kontejneru!"));
}

}

TfrmContainers::~TfrmContainers() { View().ClearItems(); } // they read the list of object groups

bool TfrmContainers::InitForm(const TfwParams& params)
{
    objectGroups_ = std::make_unique<TfwDataSet>(kObjectGroupsToChoose, TfwDataSetOptions{.keyField = "otgID", .editable = false});
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_", BuildContainers(objectGroups_->GetDataSet()).release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    Translated = TranslatedTexts::ShortcutAndName;
    SetUpColumns();
    return true;
}

void TfrmContainers::SetUpColumns()
{
    SetChoices(*View().GetColumnByFieldName("cnsType"),
        {{1, InLanguage("Seznam s podrobnostmi", "Master/detail")}, {2, InLanguage("S výběrem formuláře", "Combo")},
            {3, InLanguage("Stránkový", "Paginal")}, {kDocked, InLanguage("Dokovací", "Dock")}});
    SetEditButton(*View().GetColumnByFieldName("cnsProperties"), *this, [this] { EditProperties(); });
    TfwGridColumn& updated = *View().GetColumnByFieldName("cnsLastUpdated");
    ShowChangeTime(updated);
    View().OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        const bool identifies = cell.FieldName() == "cnsName" || cell.FieldName() == "cns_otgLook";
        return !identifies || MayIdentify(Rows(), record, "cns_otgID") ? CellUse::Typed : CellUse::Passed;
    };
    constexpr std::pair<const char*, int> kWidths[] = {
        {"cnsName", 220}, {"lntShortText", 220}, {"cnsType", 170}, {"cnsProperties", 230}, {"cns_otgLook", 120}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    View().GetColumnByFieldName("cns_otgLook")->SetIndex(updated.Index());
}

void TfrmContainers::EditProperties()
{
    const bool isDocked = Rows().Value("cnsType").ToInt() == kDocked;
    using Kind = AskedSetting::Kind;
    const std::vector<AskedSetting> asked{
        {"HideSinglePage", InLanguage("Skrýt záložku jediné stránky", "Hide single page"), Kind::Box, 0, !isDocked},
        {"UsePages", InLanguage("Formuláře na stránkách", "Use pages"), Kind::Box, 0, !isDocked},
        {"FixedTabWidth", InLanguage("Pevná šířka záložky (body)", "Fixed tab width (px)"), Kind::Whole, 1500, !isDocked},
        {"RefreshTimer", InLanguage("Obnovovat po (sekundách)", "Refresh timer (seconds)"), Kind::Whole, 300, isDocked}};
    QString properties = Rows().Value("cnsProperties").ToText();
    if (EditSettings("frmContainerProp", InLanguage("Vlastnosti", "Properties"), asked, properties)
        && (Rows().IsEditing() || Rows().Edit()))
        Rows().SetValue("cnsProperties", properties);
}

bool TfrmContainers::BeforePostRecord(DataSet& row)
{
    RequireIdentity(row, "cnsName", "cns_otgID");
    try {
        CheckContainerName(row);
    } catch (const Error&) {
        row.FieldByName("cnsName").FocusControl();
        throw;
    }
    return TfrmSingleGrid::BeforePostRecord(row);
}

bool TfrmContainerRegister::InitForm(const TfwParams& params)
{
    if (!TfrmSingleGrid::InitForm(params)) return false;
    SetColors(*View().GetColumnByFieldName("ctrTabColor"));
    constexpr std::pair<const char*, int> kWidths[] = {
        {"ctrFrmName", 240}, {"ctrGroup", 140}, {"ctrIsMaster", 80}, {"ctrTabColor", 150}, {"ctrOrder", 70}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    return true;
}

bool TfrmContextViews::InitForm(const TfwParams& params)
{
    if (!TfrmSingleGrid::InitForm(params)) return false;
    View().GetColumnByFieldName("cxvIcon16")->SetPropertiesClass("TfwImageProperties");
    constexpr std::pair<const char*, int> kWidths[] = {{"lntShortText", 180}, {"cxvContextView", 230}, {"cxv_fltLook", 160},
        {"cxvCtxFilter", 180}, {"cxvVisibilityCondition", 160}, {"cxvNoDefaultFilter", 110}, {"cxvIcon16", 50}, {"cxvOrder", 60}};
    int place = 0;
    for (const auto& [field, width] : kWidths) {
        TfwGridColumn& column = *View().GetColumnByFieldName(field);
        column.Width = width;
        column.SetIndex(place++);
    }
    return true;
}
