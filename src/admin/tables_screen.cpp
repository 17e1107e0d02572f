#include "admin/tables_screen.h"
#include "admin/assignment_dialogs.h"
#include "admin/registered_tables.h"
#include "base/sql_literals.h"
#include "core/db.h"
#include "core/doc_num_reg.h"
#include "shell/guard.h"

namespace {

class TfrmTablesGener final : public AssignmentDialog {
public:
    TfrmTablesGener()
        : AssignmentDialog({.form = "frmTablesGener",
            .title = InLanguage("Registrace tabulek", "Table metadata generator"),
            .sql =
                "SELECT TABLE_NAME AS ID,TABLE_NAME,CAST(0 AS bit) AS Checked,CAST(1 AS bit) AS MayChange FROM INFORMATION_SCHEMA.TABLES "
                "WHERE TABLE_TYPE='BASE TABLE' AND TABLE_NAME NOT IN (SELECT tblName FROM _Tables WHERE tblValid<>0) ORDER BY TABLE_NAME",
            .columns = {{"TABLE_NAME", "Tabulka", "Table", 320}},
            .filters = {{"TABLE_NAME", "&Tabulka", "&Table"}},
            .checkedCaption = InLanguage("Vybrat", "Selected"),
            .okCaption = InLanguage("&Registrovat", "&Generate"),
            .cancelCaption = InLanguage("&Zavřít", "&Close"),
            .write = [this](const QString& table, const Variant&) { selected.append(table); }})
    {
    }
    QStringList selected;
};

}

std::unique_ptr<TfwDataSet> TfrmTablesFields::BuildDataSet()
{
    auto data = RecordsWithTexts("_Tables", "tbl", obt::kTable,
        "tblID,tblName,lntShortcut,lntShortText,tblLog,tblCnt,tblNote,tblReplicTypeUp,tblReplicTypeDown,tblPrefix,tblKeys,tblLinkTable,"
        "tblLinkKey,tblOrder,tblExcludedFields,tblVisible,tblSalesNoSync,tblLastUpdated",
        "ORDER BY tblName");
    data->AddAutoFill("tblLastUpdated", AutoFill::AlwaysNow, true);
    data->AddLangText(obt::kTable, "tblID", false, true);
    data->BeforePostHook = [](DataSet& table) {
        const bool isRenamed = table.FieldByName("tblName").IsChanged();
        const bool wasLogged = table.FieldByName("tblLog").OldValue().ToBool();
        if (table.Value("tblLog").ToBool() && (isRenamed || !wasLogged)) StartChangeLog(table.Value("tblName").ToText());
        return true;
    };
    data->GetDataSet().AfterPost = [](DataSet&) { GetDB().GetDocNumReg().ClearCache(); }; // it knows columns by the table's prefix
    data->GetDataSet().BeforeDelete = [](DataSet& table) {
        RequireUnused("SELECT COUNT(*) FROM _NumRegDefinition WHERE nrd_tblID=@key", table.Value("tblID"),
            InLanguage("Tabulka má číselný registr, nelze ji odstranit.", "The table has a number register and cannot be deleted."));
        return true;
    };
    return data;
}

bool TfrmTablesFields::InitForm(const TfwParams& params)
{
    TfwParams withData = params;
    withData.SetObject("_SingleGridFormDataSet_", BuildDataSet().release());
    if (!TfrmSingleGrid::InitForm(withData)) return false;
    Translated = TranslatedTexts::ShortcutAndName;
    View().OptionsData.Appending = false; // new tables are chosen, not typed
    View().GetColumnByFieldName("tblLastUpdated")->Options.Editing = false;
    constexpr std::pair<const char*, int> kWidths[] = {{"tblName", 170}, {"lntShortcut", 80}, {"lntShortText", 190}, {"tblLog", 75}};
    for (const auto& [field, width] : kWidths) View().GetColumnByFieldName(field)->Width = width;
    return true;
}

bool TfrmTablesFields::GetParamValue(const QString& name, Variant& value)
{
    if (name.compare(QLatin1StringView(":tblID"), Qt::CaseInsensitive) != 0) return TfrmSingleGrid::GetParamValue(name, value);
    value = VarToQuotedStr(GetFieldValue("tblID"));
    return true;
}

void TfrmTablesFields::NewRecord()
{
    if (!CheckPendingChanges(true)) return;
    TfrmTablesGener dialog;
    if (!dialog.Execute()) return;
    const CursorGuard cursor;
    for (const QString& table : dialog.selected) Guarded([&] { RegisterTable(table); });
    FormDataSet().Refresh();
}
