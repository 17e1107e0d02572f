#include "reports/printing/preview_window.h"
#include "base/formats.h"
#include "base/temp_folder.h"
#include "base/texts.h"
#include "controls/look.h"
#include "core/app.h"
#include "core/pump.h"
#include "forms/open_file.h"
#include "reports/engine/files.h"
#include "reports/printing/printers.h"
#include "shell/guard.h"
#include "shell/help.h"
#include "shell/image_list.h"
#include <QActionGroup>
#include <QApplication>
#include <QBoxLayout>
#include <QClipboard>
#include <QCloseEvent>
#include <QElapsedTimer>
#include <QFileInfo>
#include <QLabel>
#include <QLineEdit>
#include <QMenu>
#include <QPrintDialog>
#include <QPrinter>
#include <QPrinterInfo>
#include <QScreen>
#include <QShortcut>
#include <QSpinBox>
#include <QSplitter>
#include <QStatusBar>
#include <QToolBar>
#include <QToolButton>
#include <QTreeWidget>

namespace {

constexpr int kMinZoom = 20, kMaxZoom = 270, kZoomStep = 10, kClickStep = 20;
constexpr int kPatienceMs = 300; // a report that takes longer shows that it is being made

enum ExportType { Html = 1, Rtf, Workbook, Bmp, Jpg, Tif, Wmf, Pdf };

}

TfrmPrintPreview::TfrmPrintPreview(Reports reports, bool modal)
    : reports_(std::move(reports))
    , report_(*reports_.at(0))
{
    setObjectName("frmPrintPreview");
    SetFormClass(*this, "TfrmPrintPreview");
    setAttribute(Qt::WA_DeleteOnClose);
    setAttribute(Qt::WA_QuitOnClose, false); // the main window ends the program
    if (modal) {
        setWindowModality(Qt::ApplicationModal);
        setWindowFlag(Qt::WindowStaysOnTopHint);
    }
    setWindowIcon(GetPicture("korvat"));
    setWindowTitle(InLanguage("Náhled tisku", "Print Preview"));
    resize(QSize(1100, 900).boundedTo(screen()->availableSize() * 9 / 10));

    bar_ = addToolBar(QString());
    bar_->setMovable(false);
    bar_->setContextMenuPolicy(Qt::PreventContextMenu);
    sides_ = new QSplitter(this);
    sides_->setHandleWidth(2);
    sides_->setChildrenCollapsible(false);
    setCentralWidget(sides_);
    AddSidePanel();
    view_ = new TfwPageView;
    sides_->addWidget(view_);
    sides_->setSizes({125, 2000});
    sides_->setStretchFactor(1, 1);
    status_ = new QLabel;
    statusBar()->addWidget(status_);

    QAction* const print = Add("btnPrint", InLanguage("Tisk...", "Print..."), "actPrint", [this] { Print(); });
    print->setIconText(print->text()); // with its dots
    print->setShortcut(QKeySequence::Print);
    quickPrint_ = Add("btnQuickPrint", {}, "quickPrint", [this] { QuickPrint(); });
    AddExportMenu();
    showSearch_ = Add("btnSearch", {}, "findText", [this] { ShowSearch(search_->isHidden()); });
    showSearch_->setCheckable(true);
    showSearch_->setShortcut(QKeySequence::Find);
    AddZoom();
    AddPaging();
    bar_->addSeparator();
    close_ = Add("btnClose", InLanguage("Zavřít", "Close"), "actExit", [this] { close(); });
    close_->setShortcut(Qt::Key_Escape);
    for (QAction* action : {print, close_})
        static_cast<QToolButton*>(bar_->widgetForAction(action))->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);

    view_->OnChange = [this] { PageOrZoomChanged(); };
    view_->OnClick = [this](Qt::MouseButton button) { Clicked(button); };
    ShowSearch(false);
    ShowQuickPrinter(GetSystemPrinter());
    view_->setFocus();
}

QAction* TfrmPrintPreview::Add(const char* name, const QString& text, const char* picture, std::function<void()> run)
{
    QAction* const action = bar_->addAction(GetPicture(picture), text);
    action->setObjectName(name);
    connect(action, &QAction::triggered, this, [run = std::move(run)] { Guarded(run); });
    if (QWidget* const button = bar_->widgetForAction(action)) button->setObjectName(name);
    return action;
}

QAction* TfrmPrintPreview::AddExport(QMenu& menu, const QString& text, std::function<void()> run, bool canBeEdited)
{
    QAction* const action = menu.addAction(GetPicture(text.startsWith("Odeslat") ? "sendFile" : "exportFile"), text);
    action->setEnabled(!canBeEdited || !report_.avoidsEditing);
    connect(action, &QAction::triggered, this, [run = std::move(run)] { Guarded(run); });
    return action;
}

void TfrmPrintPreview::AddExportMenu()
{
    auto* const menu = new QMenu(this);
    QAction* const pdf = AddExport(
        *menu, QStringLiteral("Exportovat do PDF"), [this] { ExportPdf(); }, false);
    constexpr std::tuple<const char*, int, bool> kFiles[] = {
        {"RTF", Rtf, true}, {"HTML", Html, true}, {"XLS", Workbook, true}, {"BMP", Bmp, false}, {"JPG", Jpg, false}, {"WMF", Wmf, false}};
    for (const auto& [name, type, canBeEdited] : kFiles)
        AddExport(
            *menu, QStringLiteral("Exportovat do %1").arg(name), [this, type = type] { Export(type); }, canBeEdited);
    menu->addSeparator();
    AddExport(
        *menu, QStringLiteral("Odeslat jako HTML"), [this] { Send(MailedAs::Html); }, true);
    QAction* const mail = AddExport(
        *menu, QStringLiteral("Odeslat jako PDF přílohu"), [this] { Send(MailedAs::Pdf); }, false);
    AddExport(
        *menu, QStringLiteral("Odeslat jako RTF přílohu"), [this] { Send(MailedAs::Rtf); }, true);

    auto* const button = new QToolButton;
    button->setObjectName("btnExport");
    button->setPopupMode(QToolButton::MenuButtonPopup);
    button->setMenu(menu);
    button->setDefaultAction(SendsReportsBySmtp() ? mail : pdf);
    auto* const open = new QShortcut(Qt::ALT | Qt::Key_Down, button, nullptr, nullptr, Qt::WidgetShortcut);
    connect(open, &QShortcut::activated, button, &QToolButton::showMenu);
    bar_->addWidget(button);
}

void TfrmPrintPreview::AddZoom()
{
    bar_->addSeparator();
    percentage_ = new QSpinBox;
    percentage_->setObjectName("edtZoom");
    percentage_->setRange(kMinZoom, kMaxZoom);
    percentage_->setSingleStep(kZoomStep);
    percentage_->setSuffix(" %");
    percentage_->setValue(100);
    percentage_->setKeyboardTracking(false);
    percentage_->setMinimumWidth(60);
    connect(percentage_, &QSpinBox::valueChanged, this, [this](int value) { SetZoom(value); });
    bar_->addWidget(percentage_);
    const std::tuple<const char*, QString, const char*> kinds[] = {{"btnWholePage", InLanguage("Celá stránka", "Whole Page"), "wholePage"},
        {"btnPageWidth", InLanguage("Šířka stránky", "Page Width"), "pageWidth"}, {"btn100Percent", "100 %", "fullSize"}};
    for (const auto& [name, text, picture] : kinds) {
        const auto zoom = TfwPageView::Zoom(zooms_.size());
        zooms_.push_back(Add(name, text, picture, [this, zoom] {
            view_->SetZoomSetting(zoom);
            view_->setFocus();
        }));
        zooms_.back()->setCheckable(true);
    }
}

void TfrmPrintPreview::AddPaging()
{
    const auto go = [this](auto page) { return [this, page] { view_->GoToPage(page()); }; };
    bar_->addSeparator();
    first_ = Add("btnFirst", InLanguage("První stránka", "First Page"), "actFirst", go([] { return 1; }));
    prior_ = Add("btnPrior", InLanguage("Předchozí stránka", "Previous Page"), "actPrior", go([this] { return view_->CurrentPage() - 1; }));
    page_ = new QLineEdit;
    page_->setObjectName("edtPage");
    page_->setFixedWidth(ForLetters(40));
    page_->setAlignment(Qt::AlignHCenter);
    connect(page_, &QLineEdit::returnPressed, this, [this] {
        bool isNumber;
        const int page = page_->text().trimmed().toInt(&isNumber);
        view_->GoToPage(isNumber ? page : 1);
        PageOrZoomChanged();
        page_->selectAll();
    });
    bar_->addWidget(page_);
    next_ = Add("btnNext", InLanguage("Další stránka", "Next Page"), "actNext", go([this] { return view_->CurrentPage() + 1; }));
    last_ = Add("btnLast", InLanguage("Poslední stránka", "Last Page"), "actLast", go([this] { return view_->PageCount(); }));
}

void TfrmPrintPreview::AddSidePanel()
{
    left_ = new QWidget;
    auto* const rows = new QVBoxLayout(left_);
    rows->setContentsMargins(0, 0, 0, 0);
    search_ = new QWidget;
    search_->setObjectName("pnlSearch");
    auto* const column = new QVBoxLayout(search_);
    searched_ = new QLineEdit;
    searched_->setObjectName("edtSearch");
    searched_->setPlaceholderText(InLanguage("Hledaný text", "Text to find"));
    connect(searched_, &QLineEdit::returnPressed, this, [this] { Find(1); });
    column->addWidget(searched_);
    auto* const steps = new QHBoxLayout;
    for (const auto& [name, picture, step, hint, key] :
        {std::tuple("btnFindPrior", "actPrior", -1, InLanguage("Předchozí výskyt", "Previous match"), QKeySequence("Shift+F3")),
            {"btnFindNext", "actNext", 1, InLanguage("Další výskyt", "Next match"), QKeySequence("F3")}}) {
        auto* const button = new QToolButton;
        button->setObjectName(name);
        button->setIcon(GetPicture(picture));
        button->setToolTip(QStringLiteral("%1 (%2)").arg(hint, key.toString(QKeySequence::NativeText)));
        button->setShortcut(key);
        connect(button, &QToolButton::clicked, this, [this, step = step] { Find(step); });
        steps->addWidget(button);
    }
    foundCount_ = new QLabel;
    foundCount_->setObjectName("lblFound");
    steps->addStretch(1);
    column->addLayout(steps);
    column->addWidget(foundCount_);
    rows->addWidget(search_);
    outline_ = new QTreeWidget;
    outline_->setObjectName("treOutline");
    outline_->setHeaderHidden(true);
    outline_->setFrameShape(QFrame::NoFrame);
    connect(outline_, &QTreeWidget::itemClicked, this,
        [this](const QTreeWidgetItem* item) { view_->GoToPage(item->data(0, Qt::UserRole).toInt()); });
    rows->addWidget(outline_, 1);
    rows->addStretch();
    left_->setMinimumWidth(125);
    sides_->addWidget(left_);
}

// Pages

void TfrmPrintPreview::PreparePreview()
{
    isBusy_ = true;
    const CursorGuard busy(CursorKind::Hourglass);
    for (QAction* action : bar_->actions()) action->setEnabled(false);
    close_->setVisible(false);
    auto* const cancel = new QToolButton(bar_); // the only one that works meanwhile
    cancel->setObjectName("btnCancel");
    cancel->setText(InLanguage("Zrušit", "Cancel"));
    cancel->setIcon(GetPicture("actExit"));
    cancel->setToolButtonStyle(Qt::ToolButtonTextBesideIcon);
    bool isCancelled = false;
    connect(cancel, &QToolButton::clicked, this, [&] { isCancelled = true; });
    QAction* const place = bar_->addWidget(cancel);
    ServeInPump(cancel);

    QElapsedTimer time;
    time.start();
    pages_ = report_.Pages(false, [&](int page) {
        if (time.elapsed() < kPatienceMs) return;
        if (!isVisible()) show();
        status_->setText(InLanguage("Připravuje se strana %1", "Preparing page %1").arg(page));
        Pump();
        if (isCancelled) throw SilentAbort();
    });
    delete place;
    close_->setVisible(true);
    for (QAction* action : bar_->actions()) action->setEnabled(true);
    isBusy_ = false;

    if (!pages_.documentName.isEmpty()) report_.documentName = pages_.documentName;
    if (!report_.documentName.isEmpty()) setWindowTitle(windowTitle() + " [" + report_.documentName + ']');
    FillOutline();
    view_->SetPages(&pages_);
}

void TfrmPrintPreview::PageOrZoomChanged()
{
    const int page = view_->CurrentPage(), count = view_->PageCount();
    page_->setText(QString::number(page));
    status_->setText(InLanguage("Strana %1 z %2", "Page %1 of %2").arg(page).arg(count));
    for (QAction* back : {first_, prior_}) back->setEnabled(page > 1);
    for (QAction* on : {next_, last_}) on->setEnabled(page < count);
    {
        const QSignalBlocker quiet(percentage_);
        percentage_->setValue(view_->ZoomPercentage());
    }
    for (size_t i = 0; i < zooms_.size(); ++i) zooms_[i]->setChecked(view_->ZoomSetting() == TfwPageView::Zoom(i));
    if (QTreeWidgetItem* const node = outline_->topLevelItem(page - 1)) outline_->setCurrentItem(node);
}

void TfrmPrintPreview::SetZoom(int percentage) { view_->SetZoomPercentage(percentage); }

void TfrmPrintPreview::Clicked(Qt::MouseButton button)
{
    const int now = percentage_->value();
    if (button == Qt::LeftButton && now <= kMaxZoom - kClickStep) SetZoom(now + kClickStep);
    if (button == Qt::RightButton && now >= kMinZoom + kClickStep) SetZoom(now - kClickStep);
}

// Search and outline

void TfrmPrintPreview::ShowSidePanel() { left_->setVisible(!search_->isHidden() || !outline_->isHidden()); }

void TfrmPrintPreview::ShowSearch(bool shown)
{
    search_->setVisible(shown);
    showSearch_->setChecked(shown);
    showSearch_->setToolTip(shown ? InLanguage("Skrýt hledání", "Hide search") : InLanguage("Hledat text", "Find text"));
    ShowSidePanel();
    if (shown) {
        searched_->setFocus();
        searched_->selectAll();
    } else
        view_->ShowFound({}, -1);
}

void TfrmPrintPreview::Find(int step)
{
    if (searched_->text() != foundText_ || found_.empty()) {
        foundText_ = searched_->text();
        found_ = FindInPages(pages_, foundText_);
        const auto here =
            std::find_if(found_.begin(), found_.end(), [&](const FoundText& one) { return one.page >= view_->CurrentPage(); });
        currentFound_ = here == found_.end() ? 0 : int(here - found_.begin());
    } else
        currentFound_ = (currentFound_ + step + int(found_.size())) % int(found_.size());
    foundCount_->setText(
        found_.empty() ? InLanguage("Nenalezeno", "Not found") : QStringLiteral("%1 / %2").arg(currentFound_ + 1).arg(found_.size()));
    view_->ShowFound(found_, found_.empty() ? -1 : currentFound_);
}

// A node for each page, and below it the groups that begin there
void TfrmPrintPreview::FillOutline()
{
    outline_->clear();
    const auto node = [](const QString& text, int page) {
        auto* const item = new QTreeWidgetItem({text});
        item->setData(0, Qt::UserRole, page);
        return item;
    };
    for (int page = 1; pages_.hasOutline && page <= int(pages_.pages.size()); ++page)
        outline_->addTopLevelItem(node(InLanguage("Strana %1", "Page %1").arg(page), page));
    for (const OutlineNode& group : pages_.outline) outline_->topLevelItem(group.page - 1)->addChild(node(group.text, group.page));
    outline_->expandAll();
    outline_->setVisible(pages_.hasOutline);
    ShowSidePanel();
}

// Paper

QString TfrmPrintPreview::Printer(const QString& fallback) const { return GetLastPrinter(report_.code, fallback); }

void TfrmPrintPreview::ShowQuickPrinter(const QString& fallback)
{
    quickPrint_->setToolTip(QStringLiteral("Rychlý tisk (%1)").arg(Printer(fallback)));
}

void TfrmPrintPreview::Print()
{
    QPrinter printer(QPrinter::HighResolution);
    if (QPrinterInfo::availablePrinterNames().contains(Printer())) printer.setPrinterName(Printer());
    SetPaper(printer, pages_);
    QPrintDialog dialog(&printer, this);
    dialog.setOption(QAbstractPrintDialog::PrintCurrentPage);
    dialog.setMinMax(1, int(pages_.pages.size()));
    for (const char* list : {"pagesRadioButton", "pagesLineEdit"}) // Qt 6.4 refuses whatever is typed there
        if (auto* const control = dialog.findChild<QWidget*>(list)) control->setMaximumSize(0, 0);
    if (dialog.exec() != QDialog::Accepted) return;
    if (printer.outputFileName().isEmpty()) {
        KeepLastPrinter(report_.code, printer.printerName());
        ShowQuickPrinter(printer.printerName());
    }
    {
        const CursorGuard busy(CursorKind::Hourglass);
        PrintPages(pages_, report_.documentName, printer, view_->CurrentPage());
    }
    if (report_.afterOutput) report_.afterOutput();
    PrintCompanions(printer.outputFileName());
}

void TfrmPrintPreview::QuickPrint()
{
    {
        const CursorGuard busy(CursorKind::Hourglass);
        const std::unique_ptr<QPrinter> printer = OpenPrinter(Printer());
        SetPaper(*printer, pages_);
        PrintPages(pages_, report_.documentName, *printer);
    }
    if (report_.afterOutput) report_.afterOutput();
    PrintCompanions({});
}

// Behind a report that went into a file they go into files beside it.
void TfrmPrintPreview::PrintCompanions(const QString& file)
{
    for (size_t i = 1; i < reports_.size(); ++i)
        Guarded([&] {
            const CursorGuard busy(CursorKind::Hourglass);
            const Report& companion = *reports_[i];
            const ReportPages pages = companion.Pages();
            const QString name = pages.documentName.isEmpty() ? companion.documentName : pages.documentName;
            std::unique_ptr<QPrinter> printer =
                file.isEmpty() ? OpenPrinter(Printer()) : std::make_unique<QPrinter>(QPrinter::HighResolution);
            if (!file.isEmpty()) {
                const QFileInfo main(file);
                printer->setOutputFileName(main.path() + '/' + main.completeBaseName() + " - " + TextToFileName(name) + ".pdf");
            }
            SetPaper(*printer, pages);
            PrintPages(pages, name, *printer);
            if (companion.afterOutput) companion.afterOutput();
        });
}

// Files

void TfrmPrintPreview::Export(int type)
{
    QString file;
    {
        const CursorGuard busy(CursorKind::Hourglass);
        const auto pages = [this](bool endless) { return endless ? report_.Pages(true) : pages_; };
        file = ExportReportToFile(pages, report_.documentName, type, MakeHandoverFolder());
    }
    if (report_.afterOutput) report_.afterOutput();
    QApplication::clipboard()->setText(report_.documentName);
    OpenFileOutside(file, report_.documentName);
}

void TfrmPrintPreview::ExportPdf()
{
    const QString name = GetTools().ReadIniValue("PDFPrinter", "Name", {}, GetApp().GetGlobalIniFile()).ToText();
    if (name.isEmpty()) return Export(Pdf);
    const CursorGuard busy(CursorKind::Hourglass);
    const std::unique_ptr<QPrinter> printer = OpenPrinter(name);
    SetPaper(*printer, pages_);
    PrintPages(pages_, report_.documentName, *printer); // where the PDF goes is the printer's affair
    if (report_.afterOutput) report_.afterOutput();
}

void TfrmPrintPreview::Send(MailedAs form)
{
    const auto pages = [this](bool endless) { return endless ? report_.Pages(true) : pages_; };
    if (SendReport(pages, report_.documentName, form) && report_.afterOutput) report_.afterOutput();
}

void TfrmPrintPreview::closeEvent(QCloseEvent* event) { event->setAccepted(!isBusy_); }
