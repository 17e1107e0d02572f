/*
 * Counts the steps of two bars and hands their positions to the window of GetProgressWin(). The
 * detail bar is painted at intervals, the master bar at each step. The positions are shared by the
 * whole program, so there is one progress at a time, and StartDetail has to come before StepDetail
 * because it starts the clock.
 */
#include "core/progress.h"
#include "core/observer.h"
#include <QElapsedTimer>
#include <algorithm>

namespace {

constexpr int kPaintEvery = 50; // milliseconds

struct Bar {
    int position = 0, maximum = 0;
    // Surplus steps stay at the maximum: 10 of 10 remains 10.
    void Step() { position = std::min(position + 1, maximum); }
};
Bar detail, master;
QElapsedTimer painted;

void ShowDetail()
{
    GetProgressWin().SetPosition(detail.position);
    painted.start();
}

}

void ShowProgressForm(const QString& text)
{
    detail = master = {};
    GetProgressWin().Show(text);
    GetProgressWin().SetMaster(0, 0);
    StartDetail(0);
}

void CloseProgressForm() { GetProgressWin().Close(); }

void StartDetail(int maximum)
{
    detail = {0, maximum};
    GetProgressWin().SetRange(std::max(1, maximum)); // of a range without an end the window would show a moving bar
    ShowDetail();
}

void StepDetail()
{
    detail.Step();
    // The last step is painted whatever the time; otherwise 100 rows done within 50 ms would leave
    // the bar empty.
    if (detail.position == detail.maximum || painted.elapsed() >= kPaintEvery) ShowDetail();
}

void StartMaster(int maximum)
{
    master = {0, maximum};
    GetProgressWin().SetMaster(0, maximum);
}

void StepMaster()
{
    master.Step();
    GetProgressWin().SetMaster(master.position, master.maximum);
}
