#include "admin/data_set_params.h"
#include "admin/admin_lists.h"
#include "base/formats.h"
#include "core/db.h"
#include "forms/input_dialogs.h"
#include "forms/query_def.h"

namespace {

struct ParamType {
    const char *czech, *english;
    ValueKind kind;
};
constexpr ParamType kTypes[] = {{"Text", "Text", ValueKind::Text}, {"Číslo", "Number", ValueKind::Number},
    {"Ano/ne", "Boolean", ValueKind::Box}, {"Datum", "Date", ValueKind::Day}, {"Výběr", "Lookup", ValueKind::List},
    {"Výběr ze stromu", "TreeList", ValueKind::Tree}, {"Poznámka", "Memo", ValueKind::Text}};

std::unique_ptr<TfwDataSet> BuildDataSet()
{
    auto data = RecordsWithTexts("_DataSetParams", "dsp", obt::kDataSetParam,
        "dspCode,lntShortText,dspType,dspAsk,dsp_sqcID,dspDefValue,dspDV_sqcID,dspID,dspValid,dspLastUpdated", "ORDER BY dspCode");
    AddRecordRules(*data, "dsp");
    data->AddAutoFill("dspAsk", AutoFill::Value, true, 0);
    data->AddLangText(obt::kDataSetParam, "dspID", true, true);
    data->GetDataSet().BeforeDelete = [](DataSet& param) {
        RequireUnused("SELECT COUNT(*) FROM _Dsp2Object WHERE dspo_dspID=@key AND dspoValid<>0", param.Value("dspID"),
            InLanguage("Na parametr se ptají sestavy nebo seznamy, nelze jej odstranit.",
                "Reports or lists ask for the parameter, it cannot be deleted."));
        return true;
    };
    return data;
}

}

TfrmDataSetParams::~TfrmDataSetParams() { View().ClearItems(); } // they read the lists below

bool TfrmDataSetParams::InitForm(const TfwParams& params)
{
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_", BuildDataSet().release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    Translated = TranslatedTexts::ShortcutAndName;
    View().OptionsData.Appending = false; // its type comes first

    std::vector<ImageComboItem> types;
    std::vector<ValueKind> kinds;
    for (const ParamType& type : kTypes) {
        types.push_back({int(types.size()) + 1, InLanguage(type.czech, type.english)});
        kinds.push_back(type.kind);
    }
    SetChoices(*View().GetColumnByFieldName("dspType"), types);
    SetChoices(*View().GetColumnByFieldName("dspAsk"),
        {{-1, InLanguage("Ptát se", "Ask")}, {0, InLanguage("Ptát se vždy", "Strict ask")}, {1, InLanguage("Skrytý", "Hidden")}});
    View().GetColumnByFieldName("dspDefValue")->SetPropertiesClass("TfwMaskEditProperties");
    values_ = std::make_unique<TypedValueColumns>(
        TypedValueColumns::Fields{"dspID", "dspType", "dsp_sqcID", "dspDefValue"}, kinds, qdListMode | qdConnection);
    values_->SetUp(View(), Rows(), *this);
    values_->SetUpCommand(*View().GetColumnByFieldName("dspDV_sqcID"));
    constexpr std::pair<const char*, int> kWidths[] = {{"dspCode", 120}, {"lntShortText", 220}, {"dspType", 110}, {"dspAsk", 100},
        {"dsp_sqcID", 180}, {"dspDefValue", 130}, {"dspDV_sqcID", 180}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    return true;
}

bool TfrmDataSetParams::ApplyCallParams(const TfwParams& params, bool repeated)
{
    values_->Refresh();
    return TfrmSingleGrid::ApplyCallParams(params, repeated);
}

void TfrmDataSetParams::NewRecord()
{
    if (!CheckPendingChanges(true)) return;
    QStringList types;
    for (const ParamType& type : kTypes) types += InLanguage(type.czech, type.english);
    if (InputListIndexDlg(
            InLanguage("Nový záznam", "New record"), InLanguage("Zvolte typ parametru", "Choose the parameter's type"), types, newType_))
        TfrmSingleGrid::NewRecord();
}

void TfrmDataSetParams::AfterInsertRecord(DataSet& row)
{
    row.SetValue("dspType", newType_ + 1);
    if (kTypes[newType_].kind == ValueKind::Box) row.SetValue("dspDefValue", "0");
    TfrmSingleGrid::AfterInsertRecord(row);
}
