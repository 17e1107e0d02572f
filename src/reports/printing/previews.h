// Shows reports, each in a window of its own, and writes them to files without one.
#pragma once
#include "reports/manager/report_manager.h"
#include <QPointer>
#include <QWidget>

class TfwReportPreviews : public ReportViewer {
public:
    ~TfwReportPreviews() override;
    void Show(Reports reports, bool modal) override; // a modal one: until it closes
    void Email(std::unique_ptr<Report> report) override;
    QString Export(std::unique_ptr<Report> report, int exportType) override;
    void OpenFile(const QString& file) override;
    void OpenAddress(const QString& link) override;
    void OpenScreen(const QString& code, const TfwParams& chosen) override;

private:
    std::vector<QPointer<QWidget>> open_; // they go before the reports' data do
};
