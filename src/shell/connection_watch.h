// Brings a lost connection back: tells the user, and tries again until it works or he closes the program.
#pragma once
#include <QTimer>
#include <functional>

class TfwConnectionWatch : public QObject {
public:
    explicit TfwConnectionWatch(std::function<bool()> closeProgram); // false: it goes on
    void Lost();
    bool IsLost() const { return lost_; }
    void Reconnect(); // what the timer calls

private:
    void ShowLoss();
    std::function<bool()> closeProgram_;
    QTimer retry_;
    bool lost_ = false;
};
