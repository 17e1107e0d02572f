// Jobs that a scheduler beside the database runs: the program asks through the table Scheduler.
#pragma once
#include <QString>

void RunServerJob(const QString& connectionCode, const QString& job, int limitInMinutes, bool wait);
