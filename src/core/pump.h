// Keeps the program alive during long runs on the windowing thread.
#pragma once
#include <QObject>
#include <functional>

// Call it between two items of a long run. Painting, the window with the interrupt button and the session's heartbeat go on;
// all other input, timers and calls made by Later wait until the run is over. Nested calls do nothing.
void Pump();

// This object (a window, or a timer) and its children are served by Pump too, as long as it lives.
void ServeInPump(QObject* object);

// Runs `call` after the present event, and never inside a long run. Dropped when `context` goes first. Use it in place of
// queued connections and timers of 0 ms, which a long run would let in.
void Later(QObject* context, std::function<void()> call);
