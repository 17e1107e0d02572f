// What the toolbar offers to do with the main grid as a whole.
#include "controls/grid_print.h"
#include "forms/mdi_form.h"
#include "forms/print_link.h"
#include "shell/guard.h"
#include <QPrintPreviewDialog>
#include <QPrinter>

void TfwMDIForm::ShowGridConfig()
{
    if (auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid()); grid && grid->ActiveView()) grid->ActiveView()->Customize(true);
}

void TfwMDIForm::PreviewGrid()
{
    const std::unique_ptr<ListControl> list = MakeListControl(GetPrintControl());
    TfwGridView* const view = list ? list->GetView() : nullptr;
    if (!view) return;
    if (IfwDEO* const engine = GetDataEngine(); engine && engine->Active()) engine->FetchMore(true);
    QPrinter printer(QPrinter::HighResolution);
    TfwPrintLink& link = GetPrintLink(list->Widget());
    printer.setPageLayout(link.GetPage());
    QPrintPreviewDialog preview(&printer, this);
    preview.setWindowTitle(windowTitle());
    connect(&preview, &QPrintPreviewDialog::paintRequested, &preview,
        [&](QPrinter* target) { Guarded([&] { PrintGrid(*view, *target, {.title = windowTitle()}); }); });
    preview.exec();
    link.SetPage(printer.pageLayout()); // users choose their paper in the preview
}

void TfwMDIForm::ExportGrid(int, bool) { FwMessageDlg(QStringLiteral("Export tabulky zatím není k dispozici."), DialogType::Information); }
