// The rows of a report in a table, before or instead of printing it.
#pragma once
#include "forms/mdi_form.h"
#include "forms/modal_form.h"
#include "reports/manager/report_manager.h"

class TfwGrid;

// Only a report's rows, for whoever reads them: the preview, screens, exports.
class TfrmRepTemplateDst : public QObject {
public:
    explicit TfrmRepTemplateDst(ReportRun run)
        : run_(std::move(run))
    {
    }
    bool LoadDataSets(); // false: there are none
    const DataSet* DataSetByName(const QString& name) const; // nullptr: none has this very name
    const Report& GetReport() const { return *report_; }

private:
    ReportRun run_;
    std::unique_ptr<Report> report_;
};

void ShowReportDataPreview(const ReportRun& run); // throws Error for a report without data sets

// Shows the set that has columns, with these alone; an empty table when none has. Each preview is a window of its own.
class TfrmRepDataPreview final : public TfwMDIForm {
public:
    using TfwMDIForm::TfwMDIForm;
    ~TfrmRepDataPreview() override;
    bool InitForm(const TfwParams& params) override; // "frmRepTemp": a TfrmRepTemplateDst, which isn't needed afterwards
    void DoAfterShow() override;
    void UpdateActionStates() override;
    QString GetStoreItem(int) const override { return report_; } // every report has columns of its own

private:
    void Build(QObject* rows);
    MemTable rows_;
    DataSource source_;
    TfwGrid* grid_ = nullptr;
    QString report_, caption_;
};

void ShowXDataPreview(MemTable& table); // as it is, until the window is closed
