#include "payroll/screens/insurers.h"
#include "core/db.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/subjects.h"

namespace {

// What is missing or taken; empty when all is well.
QString CheckInsurer(const DataSet& insurer)
{
    const QString code = insurer.Value("subPojKod").ToText().trimmed();
    if (code.isEmpty() || insurer.Value("subNazev").ToText().trimmed().isEmpty()) return QStringLiteral("Vyplňte kód a název pojišťovny.");
    const bool isTaken = GetDB().Exists("cisSubject WHERE sub_tsId=@type AND subPojKod=@code AND subId<>@id",
        {{"type", kHealthInsurer}, {"code", code}, {"id", insurer.Value("subId").ToInt()}});
    return isTaken ? QStringLiteral("Pojišťovna s kódem %1 již existuje.").arg(code) : QString();
}

}

std::unique_ptr<TfwDataSet> TfrmZdravPojEdit::MakeDataSet()
{
    auto data =
        std::make_unique<TfwDataSet>("SELECT subId,sub_tsId,subPojKod,subNazev,subZkracNazev,subICO FROM cisSubject WHERE subId=#ID#",
            TfwDataSetOptions{.table = "cisSubject", .keyField = "subId"});
    DeleteSubjectWithParts(*data);
    data->AddAutoFill("sub_tsId", AutoFill::Value, false, kHealthInsurer);
    data->BeforePostHook = [this](DataSet& insurer) {
        Data().Refusal = CheckInsurer(insurer);
        return Data().Refusal.isEmpty();
    };
    data->GetDataSet().AfterPostLast = data->GetDataSet().AfterDeleteLast = [](DataSet&) { ShdGlob().Lists().Refresh("insurers"); };
    return data;
}

// Persons and calculated months name their insurer by its key.
bool TfrmZdravPojEdit::PrepareDelete(const TfwParams& params)
{
    if (WhySubjectKept(params.GetValue("ID")).isEmpty()) return true;
    FwMessageDlg(QStringLiteral("Pojišťovnu nelze odstranit: jsou u ní pojištěni zaměstnanci."), DialogType::Warning);
    return false;
}

std::vector<Node> TfrmZdravPojEdit::MakePages()
{
    return {Page("tabZdravPoj", "Zdravotní pojišťovna",
        {Group("grpZdravPoj", "Zdravotní pojišťovna",
            {Text("subPojKod", "Kód").Max(3).Mandatory(), Text("subZkracNazev", "Zkratka").Max(50),
                Text("subNazev", "Název").Max(255).Wide().Mandatory(), Text("subICO", "IČO").Max(8)})})};
}
