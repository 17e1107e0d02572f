/*
 * Lets events through in the middle of a long run and holds back those that could start other
 * work. Pump puts a filter on the application for one round of events; served objects and the
 * system's own windows are exempt from it. `pumping` marks that round: it turns nested pumps away
 * and keeps LaterQueue from running its calls, and Pump wakes the queue afterwards. This shared
 * state has no lock, so it belongs to the windowing thread alone.
 */
#include "core/pump.h"
#include <QCoreApplication>
#include <QElapsedTimer>
#include <QEvent>
#include <QPointer>
#include <algorithm>
#include <deque>
#include <vector>

namespace {

constexpr int kMillisecondsBetweenPumps = 20; // often enough for people, seldom enough for the run

bool pumping = false;

// A QPointer turns null when its object is destroyed, and each call first clears those out, so
// callers find no null in the list. The list owns nothing.
std::vector<QPointer<QObject>>& Served()
{
    static std::vector<QPointer<QObject>> objects;
    std::erase(objects, nullptr);
    return objects;
}

// Climbs through the parents, so a button inside a served window is served as well.
bool IsServed(const QObject* object)
{
    const auto& served = Served();
    for (; object; object = object->parent())
        if (std::find(served.begin(), served.end(), object) != served.end()) return true;
    return false;
}

bool IsInput(QEvent::Type type)
{
    switch (type) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonRelease:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::Wheel:
    case QEvent::KeyPress:
    case QEvent::KeyRelease:
    case QEvent::Shortcut:
    case QEvent::ShortcutOverride:
    case QEvent::ContextMenu:
    case QEvent::Close:
    case QEvent::TouchBegin:
    case QEvent::TouchUpdate:
    case QEvent::TouchEnd:
    case QEvent::DragEnter:
    case QEvent::DragMove:
    case QEvent::Drop: return true;
    default: return false;
    }
}

// Holds back what would start something else in the middle of a run.
class PumpFilter : public QObject {
    bool eventFilter(QObject* receiver, QEvent* event) override
    {
        // Windows of the system paint by timers and hand input on to what stands in them.
        if (receiver->isWindowType() || !(event->type() == QEvent::Timer || IsInput(event->type())) || IsServed(receiver)) return false;
        if (event->type() == QEvent::Close) event->ignore(); // or its window would be gone
        return true;
    }
};

class LaterQueue : public QObject {
public:
    void Add(QObject* context, std::function<void()> call)
    {
        calls_.push_back({context, std::move(call)});
        Wake();
    }
    void Wake()
    {
        if (!calls_.empty()) QCoreApplication::postEvent(this, new QEvent(QEvent::User));
    }

private:
    bool event(QEvent* event) override
    {
        if (event->type() != QEvent::User) return QObject::event(event);
        if (pumping || calls_.empty()) return true; // the end of the run wakes it again
        // The call leaves the queue and the next one is woken before it runs, so a call that opens
        // an event loop of its own does not hold up the rest. One event runs one call at most.
        const Call call = std::move(calls_.front());
        calls_.pop_front();
        Wake();
        if (call.context) call.run();
        return true;
    }

    struct Call {
        QPointer<QObject> context;
        std::function<void()> run;
    };
    std::deque<Call> calls_;
};

LaterQueue& Queue()
{
    static LaterQueue queue;
    return queue;
}

}

void Pump()
{
    static QElapsedTimer last;
    // The first call goes through at once, since `last` is not valid yet. It is started again
    // after the events were handled, so the 20 ms are counted from the end of a round and slow
    // painting does not eat them up.
    if (pumping || !QCoreApplication::instance() || (last.isValid() && last.elapsed() < kMillisecondsBetweenPumps)) return;
    const auto& served = Served();
    // Input is let in only while a widget or window is served; a served timer alone is no reason
    // for it. Otherwise Qt keeps the input queued until the run is over, whereas the filter would
    // swallow it.
    const bool canBeInterrupted =
        std::any_of(served.begin(), served.end(), [](const QObject* o) { return o->isWidgetType() || o->isWindowType(); });
    PumpFilter filter;
    // Qt takes a filter off when it is destroyed, so it goes with the local variable.
    QCoreApplication::instance()->installEventFilter(&filter);
    pumping = true;
    QCoreApplication::processEvents(canBeInterrupted ? QEventLoop::AllEvents : QEventLoop::ExcludeUserInputEvents);
    pumping = false;
    last.start();
    Queue().Wake();
}

void ServeInPump(QObject* object) { Served().emplace_back(object); }

void Later(QObject* context, std::function<void()> call) { Queue().Add(context, std::move(call)); }
