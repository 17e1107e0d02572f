// Average earnings for compensations, and the months that sickness benefits are averaged over.
#pragma once
#include "payroll/calc/inputs.h"
#include "payroll/calc/log.h"

namespace payroll {

// Who asks for the average: it decides whether the average is stored and what is logged.
enum class AverageFor {
    Check, // monthly data check
    Closing, // a new quarter
    Run, // absence days and hours
    Preview // nothing stored, nothing logged
};

struct AverageRequest {
    int obdId = 0;
    AverageFor purpose = AverageFor::Run;
    bool useProbable = false;
};
// Crowns an hour for labour-law purposes.
double PrumernyVydelekPPU(Employment& employment, const AverageRequest& request, RunLog& log);

// Monthly amount of an hourly average.
double MesicniPrumerZHodinoveho(int obdId, double hourly, double weeklyHours);

struct DecisivePeriod {
    int from = 0; // YYYYMM; 0 no bases at all, -1 none decisive
    int to = 0;
};
// lastMonth above 0: the last month of the first window, else the window ends before obdId.
DecisivePeriod RozhodneObdobiND(std::span<const AverageBase> bases, int obdId, int lastMonth = 0);

} // namespace payroll
