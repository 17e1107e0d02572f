// What each health insurer is told of a month: how many of its insured the employer had, their bases and the premium. Rows of ppzZdrPoj.
#pragma once
#include <QStringList>

// For the insurers that have none in that month yet. Answers how many were made.
int BuildInsurerOverviews(int period);
// Corrects one that may have been sent: a further one for its insurer and month, with the figures of now. They are 0 when nobody was
// insured there after all. Answers 0 when the corrected one is gone.
int CorrectInsurerOverview(int id);
// Those of some months that tell other wages than were calculated since, as "2026/05 VZP ČR (111)"
QStringList OverviewsToCorrect(int from, int to);
