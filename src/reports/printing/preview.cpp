#include "reports/printing/preview.h"
#include "core/app.h"
#include "reports/engine/files.h"
#include "shell/help.h"
#include <QPainter>
#include <QScrollArea>
#include <QVBoxLayout>

namespace {

class PageView final : public QWidget {
public:
    PageView(const ReportPage& page, const QSizeF& size)
        : page_(page)
    {
        setFixedSize((size * kScale).toSize());
    }

private:
    static constexpr double kScale = 96 / 2540.;
    void paintEvent(QPaintEvent*) override
    {
        QPainter painter(this);
        painter.fillRect(rect(), Qt::white);
        painter.setRenderHints(QPainter::Antialiasing | QPainter::TextAntialiasing | QPainter::SmoothPixmapTransform);
        painter.scale(kScale, kScale);
        PaintPage(page_, painter);
    }
    const ReportPage& page_;
};

class TfrmPrintPreview final : public QScrollArea {
public:
    explicit TfrmPrintPreview(Reports reports)
        : reports_(std::move(reports))
        , pages_(reports_.at(0)->Pages())
    {
        SetFormClass(*this, "TfrmPrintPreview");
        setAttribute(Qt::WA_DeleteOnClose);
        setAttribute(Qt::WA_QuitOnClose, false); // the main window ends the program
        setWindowTitle(QStringLiteral("Náhled [%1]").arg(reports_[0]->documentName));
        auto* const sheet = new QWidget;
        auto* const column = new QVBoxLayout(sheet);
        for (const ReportPage& page : pages_.pages) column->addWidget(new PageView(page, pages_.size));
        setWidget(sheet);
        resize(sheet->width() + 40, 700);
    }

private:
    Reports reports_;
    ReportPages pages_;
};

}

TfwReportPreviews::~TfwReportPreviews()
{
    for (const QPointer<QWidget>& window : open_) delete window;
}

void TfwReportPreviews::Show(Reports reports, bool modal)
{
    auto* const window = new TfrmPrintPreview(std::move(reports));
    open_.emplace_back(window);
    if (modal) window->setWindowModality(Qt::ApplicationModal);
    window->show();
}

void TfwReportPreviews::Email(std::unique_ptr<Report>) { throw Error(QStringLiteral("Odesílání sestav zatím není k dispozici.")); }

QString TfwReportPreviews::Export(std::unique_ptr<Report> report, int exportType)
{
    const QString file = ExportReportToFile(
        [&](bool onePage) { return report->Pages(onePage); }, report->documentName, exportType, GetApp().GetTempFolder());
    if (report->afterOutput) report->afterOutput();
    return file;
}
