// Corrections of stored data that wait in this database, with a window for those that take long.
#pragma once

void RunPendingAdjustments();
