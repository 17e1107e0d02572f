#include "reports/procedures/payroll_reports.h"
#include "reports/procedures/procedures.h"

namespace {

// The frame round every procedure: a container before it, its rows handed over behind it.
class TacReportInt final : public IfwReportHandler {
public:
    void RunReport(const QString& code, IfwInitReportParams& destination) override
    {
        const auto run = std::make_shared<TacContainer>(destination.run, destination.windows);
        const ReportProcedure* const procedure = FindReportProcedure(code);
        if (procedure) procedure->fill(*run);
        const bool hasStoredSets = destination.DataSetCount() > 0; // they are printed without a procedure too
        const bool isBlank = run->IsEmpty() && !ShippedLayout(run->RepCode).isEmpty(); // a form with nothing in it
        if (!hasStoredSets && (!procedure || (isBlank && run->RepCode != "xNoData"))) run->NoData("Žádná data k zobrazení");
        for (const ReportSet& set : run->Publish()) destination.AddDataSet(set);
        destination.SetReportObject(run);
        destination.SetAfterOutput(run->AfterOutput);
    }
    QString GetLayout(const QString& code) const override { return ShippedLayout(code); }
};

}

void RegisterPayrollReports(IfwReportManager& manager) { manager.RegisterReportHandler(std::make_shared<TacReportInt>(), ReportCodes()); }
