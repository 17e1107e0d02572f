#include "admin/connections.h"
#include "admin/admin_lists.h"
#include "controls/blob_edit.h"
#include "core/db.h"
#include "forms/connection_edit.h"
#include "forms/query_def.h"

namespace {

// A connection text may hold a password: that there is one has to do.
QString ShowThatItIsThere(const Variant& text)
{
    TfwBlobEditProperties blob;
    blob.BlobEditKind = BlobKind::Blob;
    return blob.DisplayText(text);
}

}

bool TfrmConnMan::InitForm(const TfwParams& params)
{
    auto data = std::make_unique<TfwDataSet>("SELECT conCode,conConnection,conType,conLogin,conPass,conID,conValid,conLastUpdated FROM "
                                             "_Connections WHERE conValid<>0 ORDER BY conCode",
        TfwDataSetOptions{.table = "_Connections", .keyField = "conID"});
    AddRecordRules(*data, "con");
    data->HiddenFields = "conLogin;conPass";
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_", data.release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;

    SetChoices(*View().GetColumnByFieldName("conType"),
        {{{}, ""}, {"1", "ADO-ACCESS"}, {"12", "ADO-MSSQL"}, {"13", "ADO-ORACLE"}, {"14", "ADO-FIREBIRD"}, {"2", "MSSQL"}});
    SetEditButton(*View().GetColumnByFieldName("conConnection"), *this, [this] { EditConnectionRecord(Rows()); });
    Rows().FieldByName("conConnection").OnGetText = [](const Field&, const Variant& value, QString& text, bool) {
        text = ShowThatItIsThere(value);
    };
    constexpr std::pair<const char*, int> kWidths[] = {{"conCode", 200}, {"conType", 140}, {"conConnection", 120}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    return true;
}

// Commands go on working with a connection that isn't offered any more.
bool TfrmConnMan::DeleteCurrentRecord()
{
    const Variant connection = Rows().Value("conID");
    const std::vector<SqlParameter> key{{"id", connection}};
    const bool isStored = Rows().State() != DataSetState::Insert;
    if (!isStored || GetDB().Value("SELECT " + CountUses("conID", "@id"), key).ToInt() == 0) return TfrmSingleGrid::DeleteCurrentRecord();
    if (Rows().IsEditing() && !Rows().Cancel()) return false;
    GetDB().Run("UPDATE _Connections SET conValid=0,conLastUpdated=GETDATE() WHERE conID=@id", key);
    FormDataSet().Refresh();
    return true;
}
