// Keeps the session's row alive and obeys the state that administrators set: asks users to leave, or ends the program.
#pragma once
#include "core/db.h"
#include <QTimer>

constexpr char kHeartbeat[] = "can_Heartbeat"; // packages hear of each, but not in the middle of a long run

class TfwAppStatusController : public QObject {
public:
    // The connection is the session's own, so that it waits for nobody's transaction.
    explicit TfwAppStatusController(std::shared_ptr<IfwDSFactory> connection);

    bool Start(); // false: the state refuses a start, and the user was told why
    void Pause(bool pause);
    void Beat(); // what the timer calls

private:
    struct State {
        int code = 0;
        QString exclusiveUser;
        bool isExclusive = false; // this session's user is the one
        bool isOutdated = false; // a newer version of the program uses the database
    };
    State ReadState();
    void Obey(const State& state);
    void AnnounceShutDown(const QString& why = {});
    void ShutDown();

    std::shared_ptr<IfwDSFactory> connection_;
    QTimer heartbeat_;
    QTimer shutDown_;
    bool paused_ = false, announced_ = false;
};
