// What the toolbar offers to do with the main grid as a whole.
#include "base/formats.h"
#include "controls/chart_view.h"
#include "controls/grid_config.h"
#include "controls/grid_print.h"
#include "controls/pivot_config.h"
#include "forms/export_grid.h"
#include "forms/mdi_form.h"
#include "forms/print_link.h"
#include "shell/guard.h"
#include <QPrintPreviewDialog>
#include <QPrinter>
#include <QScreen>

// The kinds are tried in turn, and each has its own dialog. Without a main grid every cast gives
// nullptr and nothing happens.
void TfwMDIForm::ShowGridConfig()
{
    if (auto* const chart = dynamic_cast<TfwDBChart*>(GetMainGrid())) return EditChart(*chart);
    if (auto* const pivot = dynamic_cast<TfwDBPivotGrid*>(GetMainGrid())) {
        TfrmPivotConfigForm dialog(this);
        dialog.SetPivotGrid(pivot);
        dialog.Execute();
        return;
    }
    auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid());
    if (!grid) return;
    TfwGridConfig config;
    config.Grid = grid;
    config.View = grid->ActiveView();
    config.Execute();
}

// Best fit may widen a column but not narrow it, and widens to 420 at most. A width of 100 stays
// 100 for a best fit of 60, becomes 300 for 300 and 420 for 900, while a column already at 500
// keeps its 500.
void WidenColumns(TfwGridView& view, bool isTree)
{
    constexpr int kWidest = 420;
    const std::vector<TfwGridColumn*> columns = view.VisibleItems();
    for (TfwGridColumn* column : columns) {
        const int usual = column->Width();
        view.ApplyBestFit(column);
        column->Width = std::max(usual, std::min(column->Width(), kWidest));
    }
    if (isTree && !columns.empty()) columns.front()->Width = kWidest; // what lies deeper isn't shown yet
}

QString TfwMDIForm::ListTitle() const
{
    return windowTitle().isEmpty() ? GetForms()->GetFormCaption(GetFormName()) : windowTitle(); // inside a container
}

void TfwMDIForm::PreviewGrid()
{
    const std::unique_ptr<ListControl> list = MakeListControl(GetPrintControl());
    if (!list) return;
    // The remaining rows are fetched first, so that the whole list is printed and not just the
    // part seen so far.
    if (IfwDEO* const engine = GetDataEngine(); engine && engine->Active()) engine->FetchMore(true);
    QPrinter printer(QPrinter::HighResolution);
    TfwPrintLink& link = GetPrintLink(list->Widget());
    printer.setPageLayout(link.GetPage());
    if (link.PrinterPage().isEmpty()) list->LayPaper(printer);
    // Taken after the stored page and LayPaper have had their say, so that the comparison at the
    // end finds only what the user changed.
    const QPageLayout offered = printer.pageLayout();
    QPrintPreviewDialog preview(&printer, this);
    const QString title = ListTitle();
    preview.setWindowTitle(title);
    preview.setWindowFlag(Qt::WindowMaximizeButtonHint);
    preview.resize(screen()->availableSize() * 9 / 10);
    Variant company;
    const QString today = Formats::Current().FormatDateTime(DateTime(QDate::currentDate()));
    const QString origin = GetTools().GetMacroValue(":Company", company) ? company.ToText() + ", " + today : today;
    // The preview asks for painting again whenever its layout changes. Capturing locals by
    // reference works because exec() doesn't return before the preview is closed.
    connect(&preview, &QPrintPreviewDialog::paintRequested, &preview,
        [&](QPrinter* target) { Guarded([&] { PrintOn(*target, [&] { list->Print(*target, title, origin); }); }); });
    preview.exec();
    if (printer.pageLayout() != offered) link.SetPage(printer.pageLayout()); // users choose their paper in the preview
}

// The number in kind has to be that of a GridExport value. The leading :: in the last call is
// needed, as the plain name would find this method.
void TfwMDIForm::ExportGrid(int kind, bool openDirectly)
{
    auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid());
    if (!grid) {
        FwMessageDlg(QStringLiteral("Exportovat lze jen tabulky."), DialogType::Information);
        return;
    }
    if (IfwDEO* const engine = GetDataEngine(); engine && engine->Active()) engine->FetchMore(true);
    ::ExportGrid(*grid, GridExport(kind), openDirectly, ListTitle());
}
