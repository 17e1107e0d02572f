// What the toolbar offers to do with the main grid as a whole.
#include "controls/grid_print.h"
#include "forms/mdi_form.h"
#include "shell/guard.h"
#include <QPrintPreviewDialog>
#include <QPrinter>

void TfwMDIForm::ShowGridConfig()
{
    if (auto* const grid = dynamic_cast<TfwGrid*>(GetMainGrid()); grid && grid->ActiveView()) grid->ActiveView()->Customize(true);
}

void TfwMDIForm::PreviewGrid()
{
    auto* const grid = dynamic_cast<TfwGrid*>(GetPrintControl());
    if (!grid || !grid->ActiveView()) return;
    if (IfwDEO* const engine = GetDataEngine(); engine && engine->Active()) engine->FetchMore(true);
    QPrinter printer(QPrinter::HighResolution);
    printer.setPageSize(QPageSize(QPageSize::A4));
    QPrintPreviewDialog preview(&printer, this);
    preview.setWindowTitle(windowTitle());
    connect(&preview, &QPrintPreviewDialog::paintRequested, &preview,
        [&](QPrinter* target) { Guarded([&] { PrintGrid(*grid->ActiveView(), *target, {.title = windowTitle()}); }); });
    preview.exec();
}

void TfwMDIForm::ExportGrid(int, bool) { FwMessageDlg(QStringLiteral("Export tabulky zatím není k dispozici."), DialogType::Information); }
