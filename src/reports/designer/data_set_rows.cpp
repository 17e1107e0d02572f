#include "reports/designer/data_set_rows.h"
#include "base/formats.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/db.h"
#include "forms/input_dialogs.h"
#include "reports/designer/designer.h"
#include "reports/manager/report_definitions.h"

namespace {

// The query's connection is only shown.
QString SelectSets(DataSetRows::Of whose)
{
    const char* const connection = " LEFT JOIN _SqlCommands S ON dst_sqcID=sqcID LEFT JOIN _Connections C ON sqc_conID=conID";
    if (whose == DataSetRows::Of::All)
        return QStringLiteral("SELECT D.*,C.conCode FROM [_DataSets] D%1 WHERE dstValid<>0 AND dstType=2").arg(connection);
    return QStringLiteral("SELECT R.*,DS.*,C.conCode FROM [_DataSets] DS INNER JOIN [_Reports2DataSets] R ON R.rep2dst_dstID=DS.dstID%1 "
                          "WHERE DS.dstType=2 AND rep2dst_repID=#repID# AND DS.dstValid=1 AND R.rep2dstValid=1")
        .arg(connection);
}

std::unique_ptr<TfwDataSet> MakeRows(DataSetRows::Of whose)
{
    auto rows = std::make_unique<TfwDataSet>(SelectSets(whose), TfwDataSetOptions{.table = "_DataSets", .keyField = "dstID"});
    rows->AddAutoFill("dstLastUpdated", AutoFill::AlwaysNow);
    if (whose == DataSetRows::Of::Report) {
        rows->GetDataSet().SetMacro("repID", "NULL");
        rows->InsertForbidden = rows->DeleteForbidden = true;
        return rows;
    }
    rows->AddAutoFill("dstID", AutoFill::NewKey);
    rows->AddAutoFill("dstType", AutoFill::Value, false, 2);
    rows->AddAutoFill("dstValid", AutoFill::Value, false, true);
    rows->AddAutoFill("dst_otgID", AutoFill::Value, true, GetApp().GetUserObjectGroupID());
    return rows;
}

// Nothing of such a set would be printed.
bool StandsBelowItself(const QString& dstID, QString above)
{
    for (QStringList known; !above.isEmpty() && !known.contains(above);) {
        if (above == dstID) return true;
        known.append(above);
        GetDB().GetStr("SELECT dstParent_dstID FROM _DataSets WHERE dstID=" + GetDB().FormatString(known.last()), above);
    }
    return false;
}

// Names have letters of the alphabet, digits and "_": told when another one had to be found.
QString NameMended(const QString& name)
{
    return QStringLiteral("Požadovaný název datové množiny není platný. Můžete použít např. název \"%1\".").arg(name);
}

QString NameTaken(const QString& name) { return QStringLiteral("Jméno datové množiny \"%1\" již existuje.").arg(name); }

}

QString AskDataSetName(const QString& proposed)
{
    const QString question = InLanguage("Jméno nové datové množiny", "Name of the new data set");
    QString name = proposed;
    if (!InputTextDlg(question, question, name, kRequired | kConfirmsWithEnter)) return {};
    const QString valid = TextToIdentifier(name);
    if (valid != name) FwMessageDlg(NameMended(valid), DialogType::Warning);
    if (IsDataSetNameFree(valid)) return valid;
    FwMessageDlg(NameTaken(valid), DialogType::Warning);
    return {};
}

DataSetRows::DataSetRows(Of whose)
    : LevelRows{.data = MakeRows(whose)}
    , command_(Rows(), "dstID", "dst_sqcID", "dst_otgID", qdKeyOptional | qdConnection | qdForOthers | qdOfReport)
    , whose_(whose)
{
    data->PrepareFields();
    source.SetDataSet(&Rows());
    Rows().setObjectName(whose == Of::Report ? "dstDataSetsOfReport" : "dstReportDataSets");
    Rows().BeforeEdit = [](DataSet& row) { return ReadToEdit(row, "dst_otgID"); };
    Rows().BeforeDelete = [](DataSet& row) { return MayChange(row, "dst_otgID"); };
    data->BeforePostHook = [this](DataSet& row) { return BeforePost(row); };
    Rows().AfterPost = [](DataSet& row) { StampReportsOfDataSet(row.Value("dstID").ToText()); };
    Rows().AfterTransaction = [this, before = Rows().AfterTransaction](bool done) {
        if (before) before(done);
        const auto [from, to] = std::exchange(renamed_, {});
        if (done && from != to) FollowRenamedSet(from, to);
        if (done && OnSaved) OnSaved();
    };
}

void DataSetRows::SetUp(TfwGridView& shown, CatalogueLists& lists)
{
    view = &shown;
    AddColumns(shown,
        {{"dstName", "Název", "Name", 200}, {"dstParent_dstID", "Nadřazená", "Parent", 170},
            {"dstRelationKeys", "Klíče vazby", "Relation keys", 170}, {"dst_sqcID", "Příkaz SQL", "SQL Command", 100},
            {"conCode", "Spojení", "Connection", 110}, {"dst_otgID", "Skupina", "Group", 110}});
    shown.GetColumnByFieldName("dstName")->SetSortOrder(SortOrder::Ascending);
    SetLookup(*shown.GetColumnByFieldName("dstParent_dstID"), lists.dataSets.source, "dstID", "dstName");
    SetLookup(*shown.GetColumnByFieldName("dst_otgID"), lists.objectGroups.source, "otgID", "otgName");
    shown.GetColumnByFieldName("conCode")->Options.Editing = false;
    shown.GetColumnByFieldName("dst_otgID")->Options.Editing = whose_ == Of::All && MayChangeGroups();
    shown.OnGetCellUse = [this](TfwGridView&, TfwGridColumn& cell, int record) {
        return cell.FieldName() == "dst_sqcID" || MayChange(Rows(), "dst_otgID", record) ? CellUse::Typed : CellUse::Passed;
    };
    shown.DataController.SetDataSource(&source);
    ShowCommandButtons();
}

// Sets that came with workbooks keep their names, whatever these are.
bool DataSetRows::CheckName(DataSet& row) const
{
    const QString name = row.Value("dstName").ToText();
    if (row.State() != DataSetState::Insert && name == row.FieldByName("dstName").OldValue().ToText()) return true;
    const QString valid = TextToIdentifier(name);
    if (!IsDataSetNameFree(valid, row.Value("dstID").ToText())) {
        row.FieldByName("dstName").FocusControl();
        Rows().Refusal = NameTaken(valid);
        return false;
    }
    if (valid != name) {
        row.SetValue("dstName", valid);
        Rows().Notice = NameMended(valid);
    }
    return true;
}

bool DataSetRows::BeforePost(DataSet& row)
{
    if (!CheckName(row)) return false;
    if (StandsBelowItself(row.Value("dstID").ToText(), row.Value("dstParent_dstID").ToText())) {
        row.FieldByName("dstParent_dstID").FocusControl();
        Rows().Refusal = InLanguage("Datová množina nemůže být nadřazená sama sobě.", "A data set can't stand below itself.");
        return false;
    }
    const QString name = row.Value("dstName").ToText(), before = row.FieldByName("dstName").OldValue().ToText();
    renamed_ = row.State() == DataSetState::Insert ? decltype(renamed_)() : std::pair(before, name);
    if (row.State() != DataSetState::Insert && name != before && FollowRenamedDataSet(row.Value("dstID").ToText(), before, name))
        Rows().Notice = (Rows().Notice + "\r\n" + kCheckTemplate).trimmed();
    command_.Save();
    return true;
}
