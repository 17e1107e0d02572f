// The progress of a long run, shown by GetProgressWin(): a bar for the rows of the present list, and one for the lists when there are
// several. Steps cost nothing: the window is painted a few times a second.
#pragma once
#include <QString>

void ShowProgressForm(const QString& text);
void CloseProgressForm(); // nothing when none is open

void StartDetail(int maximum); // the next list; its bar is empty
void StepDetail();
void StartMaster(int maximum); // how many lists there will be
void StepMaster();

// Closes the window however the run ends.
struct ProgressForm {
    explicit ProgressForm(const QString& text) { ShowProgressForm(text); }
    ~ProgressForm() { CloseProgressForm(); }
    ProgressForm(const ProgressForm&) = delete;
};
