// A month's payroll, its check and its closing, from the menu or from one employee's screen.
#pragma once
#include "payroll/calc/run.h"
#include <functional>

// With its window it tells how far it is and can be interrupted. Nothing happens while another run is at work.
payroll::RunOutcome VypocetMezd(const std::vector<int>& persons = {}, bool showProgress = true);

// Looks for faults in the inputs of the open month and leaves them in the calculation log: of everybody with the window, of the given
// persons (kdoId) without it. Who shows the log has to refresh it.
payroll::RunOutcome KontrolaMesicnichDat(const std::vector<int>& persons = {});

// Whether the open month's inputs have changed since its run. Closed ones have what they were paid by.
bool AreWagesOutdated(int period);

// Closes the current month. False: it stays open, and the user knows why.
bool UzaverkaMesice();

// Once the server is there again: a connection that broke in a run has left the run's lock, and others would wait for it.
void ReleaseLeftLock();

inline std::function<void(int obdId)> ShowRunProtocol; // what the run found; the package of reports puts it here
