/*
 * Shows a report's data sets in a grid instead of on paper. ShowReportDataPreview makes the data
 * in a TfrmRepTemplateDst and passes it to the form as a parameter; the form copies one set into
 * its own table and builds the grid's columns from the report's description. ShowXDataPreview is
 * the plain variant: a modal window over a table of the caller's, with a column for whatever the
 * table holds.
 */
#include "reports/printing/data_preview.h"
#include "controls/grid.h"
#include "core/app.h"
#include "forms/forms.h"
#include <QVBoxLayout>

// Has to run before the other methods, which dereference report_ without a check.
bool TfrmRepTemplateDst::LoadDataSets()
{
    report_ = GetApp().GetReportManager()->MakeData(run_, nullptr);
    return !report_->sets.empty();
}

// Names are compared without regard to case, so "sestava" finds "Sestava"; of two equal names the
// first one wins.
const DataSet* TfrmRepTemplateDst::DataSetByName(const QString& name) const
{
    for (const ReportSet& set : report_->sets)
        if (set.name.compare(name, Qt::CaseInsensitive) == 0) return set.data;
    return nullptr;
}

void ShowReportDataPreview(const ReportRun& run)
{
    TfrmRepTemplateDst rows(run);
    if (!rows.LoadDataSets()) throw Error(QStringLiteral("Žádný dataset pro %1").arg(run.code));
    // A report with this code carries a message instead of rows: the text is in the first row of
    // "Sestava", and no preview window opens.
    if (rows.GetReport().code == "xNoData") {
        const DataSet& header = *rows.DataSetByName("Sestava");
        FwMessageDlg(header.ValueAt(0, header.FieldByName("ParamS_1").Index()).ToText(), DialogType::Information);
        return;
    }
    // The form gets a pointer to a local object that is gone when this function returns, hence the
    // copies made in Build.
    TfwParams params;
    params.SetObject("frmRepTemp", &rows);
    GetForms()->OpenForm("frmRepDataPreview", params);
}

// Members are destroyed before the base class deletes its child widgets, so without this the grid
// would outlive rows_ and source_ that it works on. The source is detached first, then the grid
// goes.
TfrmRepDataPreview::~TfrmRepDataPreview()
{
    source_.SetDataSet(nullptr);
    delete grid_; // it reads the rows
}

// An Error from Build ends here as a message and false, so the caller doesn't have to catch it.
bool TfrmRepDataPreview::InitForm(const TfwParams& params)
{
    try {
        if (params.IsEmpty()) throw Error(QStringLiteral("Nepředán žádný parametr"));
        Build(params.GetObject("frmRepTemp"));
        return true;
    } catch (const Error& error) {
        FwMessageDlg(QStringLiteral("Chyba při vytváření formuláře !\n\n%1").arg(error.Text()), DialogType::Error);
        return false;
    }
}

void TfrmRepDataPreview::Build(QObject* rows)
{
    const auto* const made = dynamic_cast<const TfrmRepTemplateDst*>(rows);
    if (!made) throw Error(QStringLiteral("TfrmRepTemplateDst.Create - wrong ATemplateForm"));
    const Report& report = made->GetReport();
    if (report.sets.empty()) throw Error(QStringLiteral("Nepředán dataset pro náhled"));
    // The first set that has columns is shown, even if others stand before it. When no set has
    // any, the first one is taken and the loop below creates no columns.
    const auto described = std::ranges::find_if(report.sets, [](const ReportSet& set) { return !set.columns.empty(); });
    const auto shown = described == report.sets.end() ? report.sets.begin() : described;
    // A copy, since the report belongs to the object in the parameters and this window stays open
    // longer.
    rows_.CopyFrom(*shown->data);
    rows_.setObjectName(shown->name);
    rows_.ReadOnly = true;
    source_.SetDataSet(&rows_);

    grid_ = new TfwGrid(&Client());
    grid_->setObjectName("grdNahledMain");
    auto* const whole = new QVBoxLayout(&Client());
    whole->setContentsMargins(0, 0, 0, 0);
    whole->addWidget(grid_);
    TfwGridView& view = grid_->AddView("TfwGridDBTableView", "grdNahled");
    view.DataController.SetDataSource(&source_);
    for (const TRepColumnsRec& column : shown->columns) {
        TfwGridColumn& item = view.CreateColumn(column.Name);
        item.setObjectName("grdNahled" + column.Name);
        item.Caption = column.Caption;
        // Hidden columns are still created, just not visible, and one that is also Summed gets its
        // sums like the others.
        item.SetVisible(!(column.Marks & (Hidden | ToSign)));
        if (!(column.Marks & Summed)) continue;
        // Two sums for the column: one over the whole table, one for each group's footer.
        for (const bool ofGroups : {false, true}) view.DataController.SetSummary(item.Data(), SummaryKind::Sum, ofGroups);
    }
    RegisterGrids({grid_});
    view.OptionsData.Editing = false;
    view.OptionsSelection.MultiSelect = true;
    view.OptionsView.Footer = true;
    view.OptionsView.GroupFooters = GroupFooters::AlwaysVisible;
    view.OptionsView.Indicator = true;
    view.ApplyBestFit();
    // GetStoreItem returns this code, which keeps the grid settings of different reports apart.
    report_ = report.code;
    caption_ = (report.code + ' ' + report.title).trimmed();
}

void TfrmRepDataPreview::DoAfterShow()
{
    TfwMDIForm::DoAfterShow();
    // Set after the base class has done its part, so that this title is the one that stays.
    setWindowTitle(caption_.isEmpty() ? QStringLiteral("Náhled dat") : caption_);
}

// The base class goes first, otherwise it could show again the actions hidden here: the preview
// can't be edited or refreshed.
void TfrmRepDataPreview::UpdateActionStates()
{
    TfwMDIForm::UpdateActionStates();
    for (const char* name : {"actNew", "actSave", "actCancel", "actDelete", "actTreeState", "actRefresh"})
        ToolBar().GetAction(name).SetVisible(false);
}

void ShowXDataPreview(MemTable& table)
{
    TfwModalForm window("frmXDataPreview");
    window.setWindowTitle(QStringLiteral("Náhled dat pro tiskovou sestavu"));
    window.resize(700, 450);
    DataSource source;
    source.SetDataSet(&table);
    auto* const grid = new TfwGrid(&window);
    auto* const whole = new QVBoxLayout(&window);
    whole->addWidget(grid);
    TfwGridView& view = grid->AddView("TfwGridDBTableView", "grdData");
    // The source has to be connected before CreateAllItems, which takes the columns from its data
    // set.
    view.DataController.SetDataSource(&source);
    view.DataController.CreateAllItems();
    window.Execute();
    view.DataController.SetDataSource(nullptr); // gone before the window is
}
