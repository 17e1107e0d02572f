// The small windows of long runs: a text, a text with a progress bar; and notices, a text with a button.
// Everybody calls GetStatusWin, GetProgressWin and GetSpecDialogWin of core/observer.h.
#pragma once
#include "core/observer.h"
#include <QElapsedTimer>
#include <QPointer>
#include <memory>

class QWidget;
class TInProgFrm;

// One status or progress window is open at a time: calls through the interface of the other kind do nothing meanwhile. Notices
// have a window of their own.
class TWinHandler {
public:
    TWinHandler();
    ~TWinHandler();
    IfwStatusWin& Status();
    IfwProgressWin& Progress();
    IfwSpecDialogWin& Notice();

private:
    struct Slot {
        QPointer<TInProgFrm> window;
        QElapsedTimer shownSince; // the present text
        int minimumMilliseconds = 0;
    };
    template <typename Interface> class Window;
    class ProgressWindow;
    class NoticeWindow;
    Slot run_, notice_;
    std::unique_ptr<IfwStatusWin> status_;
    std::unique_ptr<IfwProgressWin> progress_;
    std::unique_ptr<IfwSpecDialogWin> noticeWindow_;
};

// For windows that tell of a long run: painted even if the run lets nothing else through.
void PaintAtOnce(QWidget& window);
