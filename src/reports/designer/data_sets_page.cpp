#include "reports/designer/data_sets_page.h"
#include "base/formats.h"
#include "core/app.h"
#include "core/db.h"
#include "reports/manager/report_definitions.h"

DataSetsPage::DataSetsPage(TfwMDIForm& form, CatalogueLists& lists)
    : CataloguePage("tabReportDataset", InLanguage("Datové množiny sestav", "Report Datasets"), form, lists)
    , grid_(new TfwGrid(this))
{
    grid_->setObjectName("grdReportDataSets");
    layout()->addWidget(grid_);
    dataSets_.SetUp(grid_->AddView("TfwGridDBTableView", "grdReportDataSetsView"), lists_);
    dataSets_.OnSaved = [this] { lists_.dataSets.data->Refresh(); };
    dataSets_.view->OnDetailExpanding = [this](TfwGridView&, int) { return ShowReports(); };
    FollowMasters(*dataSets_.view);
    MakeReports();
}

DataSetsPage::~DataSetsPage()
{
    delete grid_; // before the rows that it shows
}

void DataSetsPage::MakeReports()
{
    const QString name = GetApp().GetCollationWrap(false) + "L.lntShortText" + GetApp().GetCollationWrap(true);
    reports_.data = std::make_unique<TfwDataSet>(
        QStringLiteral("SELECT R.*,L.*,F.*,RT.rptName,RD.* FROM [_Forms] F INNER JOIN [_Reports] R ON F.frmID=R.rep_frmID INNER JOIN "
                       "[_ReportType] RT ON RT.rptID=R.rep_rptID INNER JOIN [_LangText] L ON F.frmID=L.lntObjectID INNER JOIN "
                       "[_Reports2DataSets] RD ON RD.rep2dst_repID=R.repID WHERE L.lnt_obtID=%1 AND L.lnt_lngID=%2 AND R.repValid<>0 AND "
                       "F.frmValid<>0 AND RD.rep2dstValid=1 AND RD.rep2dst_dstID=#dstID# ORDER BY %3")
            .arg(obt::kForm)
            .arg(GetApp().GetLanguageID())
            .arg(name),
        TfwDataSetOptions{.keyField = "repID", .editable = false});
    reports_.Rows().setObjectName("dstReportsOfDataSet");
    reports_.source.SetDataSet(&reports_.Rows());
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdReportDataSetsReports", grid_->ActiveLevel());
    reports_.view = &view;
    view.Level()->Caption = InLanguage("Sestavy", "Reports");
    AddColumns(view,
        {{"frmName", "Interní název", "Internal name", 120}, {"lntShortText", "Název", "User name", 270},
            {"rptName", "Druh", "Report type", 90}, {"rep_otgID", "Skupina", "Group", 80}, {"repCreated", "Vytvořeno", "Created date", 120},
            {"repCrtUser", "Vytvořil", "Created by user", 130}, {"repModified", "Změněno", "Modified date", 120},
            {"repModUser", "Změnil", "Modified by user", 130}, {"repNote", "Poznámka", "Note", 150}});
    SetLookup(*view.GetColumnByFieldName("rep_otgID"), lists_.objectGroups.source, "otgID", "otgName");
    for (int i = 0; i < view.ItemCount(); ++i) view.Items(i).Options.Editing = false;
    view.DataController.SetDataSource(&reports_.source);
}

bool DataSetsPage::ShowReports()
{
    if (!Settle(true) || !dataSets_.HasRecord()) return false;
    reports_.Rows().SetMacro("dstID", GetDB().FormatVariant(dataSets_.Rows().Value("dstID")));
    reports_.data->Refresh(false);
    return true;
}

void DataSetsPage::Enter()
{
    dataSets_.view->DataController.CloseDetail();
    dataSets_.data->Refresh();
}

void DataSetsPage::Reload(const Variant& dstID)
{
    const std::unique_ptr<ListControl> list = MakeListControl(grid_);
    const std::function<void()> restorePosition = list->SavePosition();
    lists_.dataSets.data->Refresh();
    Enter();
    restorePosition();
    if (!dstID.IsNull()) dataSets_.Rows().Locate("dstID", {dstID});
    FocusGrid();
    form_.UpdateToolbar();
}

void DataSetsPage::UpdateActions()
{
    const bool mayChange = dataSets_.MayChangeCurrent();
    Offer("actNew", true);
    Offer("actSave", mayChange);
    Offer("actCancel", IsEditing());
    Offer("actDelete", mayChange);
    Offer("actCopyDataset", dataSets_.HasRecord());
}

bool DataSetsPage::Run(const QString& action)
{
    if (action.compare(QLatin1StringView("actCopyDataset"), Qt::CaseInsensitive) != 0) return false;
    Copy();
    return true;
}

void DataSetsPage::NewRecord()
{
    dataSets_.view->DataController.CloseDetail();
    grid_->setFocus();
    if (Settle(true)) dataSets_.Rows().AppendRecord();
}

void DataSetsPage::DeleteRecord()
{
    IfwDEO& rows = dataSets_.Rows();
    if (rows.State() == DataSetState::Insert) return void(rows.AskCancel(true));
    if (!Settle(true) || !dataSets_.MayChangeCurrent()) return;
    const QStringList reports = dataSets_.HasRecord() ? ReportsOfDataSet(rows.Value("dstID").ToText()) : QStringList();
    const QString question =
        InLanguage("Datovou množinu %1 používají sestavy, které bez ní nebudou správné:\r\n%2\r\n\r\nPřesto ji smazat?",
            "Reports use the data set %1 and will be wrong without it:\r\n%2\r\n\r\nDelete it all the same?")
            .arg(rows.Value("dstName").ToText(), reports.join("\r\n"));
    if (reports.isEmpty() ? !GetDB().AskDelete(&rows) : !ConfirmRisk(question, DialogType::Warning)) return;
    const Variant next = dataSets_.KeyBeside();
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        DeleteReportDataSet(rows.Value("dstID").ToText());
    }
    Reload(next);
}

void DataSetsPage::Copy()
{
    if (!Settle(true) || !dataSets_.HasRecord()) return;
    const QString set = dataSets_.Rows().Value("dstID").ToText(), name = dataSets_.Rows().Value("dstName").ToText();
    QString copy;
    GetDB().RunInTransaction([&] {
        copy = CopyDataSet(set, GetApp().GetUserObjectGroupID());
        RenameDataSet(copy, FreeDataSetName(name));
        return true;
    });
    Reload(copy);
}
