// A report as it will be printed: to read, search, print, save and send.
#pragma once
#include "reports/manager/report_manager.h"
#include "reports/printing/page_view.h"
#include "reports/printing/report_email.h"
#include <QMainWindow>

class QAction;
class QLabel;
class QLineEdit;
class QPrinter;
class QSpinBox;
class QSplitter;
class QToolBar;
class QTreeWidget;

class TfrmPrintPreview : public QMainWindow {
public:
    // The first report is shown; its companions are printed behind it.
    TfrmPrintPreview(Reports reports, bool modal);
    // Makes the pages. One that takes long shows the window, with a button to give up. Throws.
    void PreparePreview();

private:
    QAction* Add(const char* name, const QString& text, const char* picture, std::function<void()> run);
    QAction* AddExport(QMenu& menu, const QString& text, std::function<void()> run, bool canBeEdited);
    void AddExportMenu();
    void AddZoom();
    void AddPaging();
    void AddSidePanel();

    void PageOrZoomChanged();
    void SetZoom(int percentage);
    void Clicked(Qt::MouseButton button);
    void ShowSearch(bool shown);
    void Find(int step);
    void ShowSidePanel();
    void FillOutline();

    QString Printer(const QString& fallback = {}) const; // remembered for this report
    void ShowQuickPrinter(const QString& fallback);
    void Print();
    void QuickPrint();
    void PrintCompanions(const QString& file);
    void Export(int type);
    void ExportPdf();
    void Send(MailedAs form);
    void closeEvent(QCloseEvent* event) override;

    Reports reports_;
    Report& report_;
    ReportPages pages_;
    bool isBusy_ = false;

    QToolBar* bar_;
    QSplitter* sides_;
    QWidget *left_, *search_;
    QTreeWidget* outline_;
    TfwPageView* view_;
    QLineEdit *page_, *searched_;
    QLabel *foundCount_, *status_;
    QSpinBox* percentage_;
    QAction *quickPrint_, *showSearch_, *first_, *prior_, *next_, *last_, *close_;
    std::vector<QAction*> zooms_; // in the order of TfwPageView::Zoom
    std::vector<FoundText> found_;
    QString foundText_;
    int currentFound_ = -1;
};
