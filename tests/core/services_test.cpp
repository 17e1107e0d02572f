/*
 * Tests four services of the core, each through something observable: a log, a queue or a message.
 * Packages are registered under a code and hear notices, and one that throws is dropped. An action
 * proxy holds a change back while updates run, and the pump lets through nothing but the timer
 * named to it. The last test splits a batch of statements. The helpers share no state beyond the
 * lists and pointers that a test hands them, so those must outlive them.
 */
#include "core/actions.h"
#include "core/packages.h"
#include "core/pump.h"
#include "core/statement_list.h"
#include <QCoreApplication>
#include <QTimer>
#include <test_session.h>

namespace {

// Writes each notice into a list owned by the test. With fails set it throws after logging, so the
// notice was delivered before the error arises.
struct NotedPackage : IfwActionNotify {
    explicit NotedPackage(QStringList& log, bool fails = false)
        : log(log)
        , fails(fails)
    {
    }
    void ActionNotify(const QString& name, const std::any&) override
    {
        log.append(name);
        if (fails) throw Error("broken");
    }
    QStringList& log;
    bool fails;
};

// Stands for the collector of action changes. The queue holds plain pointers, so
// ForgetActionUpdate removes every entry of an action that must not be called any more.
struct Updates : ActionUpdates {
    bool updating = false;
    std::vector<IfwActionSys*> queue;
    bool IsActionUpdating() const override { return updating; }
    void QueueActionUpdate(IfwActionSys& action) override { queue.push_back(&action); }
    void ForgetActionUpdate(IfwActionSys& action) override { std::erase(queue, &action); }
};

}

TEST(Packages, HearOfTheMainWindowAndOfEachOther)
{
    TestObserver observer;
    QStringList first, second;
    TfwPackages packages;
    // Three letters are refused as a code, and "mzdl" below collides with "MZDL", so codes are
    // compared without regard to letter case.
    EXPECT_THROW(packages.Register(std::make_shared<NotedPackage>(first), "ABC"), Error);
    packages.Register(std::make_shared<NotedPackage>(first), "MZDL");
    EXPECT_THROW(packages.Register(std::make_shared<NotedPackage>(first), "mzdl"), Error);
    EXPECT_TRUE(packages.Command("_MainFrmCreated_"));
    packages.Register(std::make_shared<NotedPackage>(second, true), "PERL"); // late, and fails: it does not stay
    // Register doesn't pass this error on. It becomes a message to the user, and the start goes on
    // without the package.
    EXPECT_EQ(observer.messages, QStringList("Chyba v načítání aplikace:\nbroken"));
    EXPECT_EQ(packages.Find("PERL"), nullptr);
    packages.Notify("none", "to all", {});
    // Two entries prove that the two refused registrations left nothing behind, as they were given
    // the same list.
    EXPECT_EQ(first, (QStringList{"can_MainFrmCreated", "to all"}));
}

TEST(ActionProxy, AppliesWhatAnUpdateCollectedAtItsEnd)
{
    Updates updates;
    SetActionUpdates(&updates);
    QObject action;
    action.setProperty("enabled", true);
    TfwActionProxy proxy(&action);
    updates.updating = true;
    // The action is enabled already, so setting the same value queues nothing.
    proxy.SetEnabled(true);
    EXPECT_TRUE(updates.queue.empty());
    // The proxy answers with the new value at once, while the property of the action keeps the old
    // one until ApplyDeferredState.
    proxy.SetEnabled(false);
    EXPECT_FALSE(proxy.GetEnabled());
    EXPECT_TRUE(action.property("enabled").toBool());
    ASSERT_EQ(updates.queue.size(), 1u);
    updates.queue[0]->ApplyDeferredState();
    EXPECT_FALSE(action.property("enabled").toBool());
    // The pointer leads to a local object, so it has to be taken back before the test ends.
    SetActionUpdates(nullptr);
}

TEST(Pump, HoldsBackAllButWhatItServes)
{
    QStringList log;
    QTimer other, heartbeat;
    other.callOnTimeout([&] { log.append("other"); });
    heartbeat.callOnTimeout([&] { log.append("heartbeat"); });
    other.start(0);
    heartbeat.start(0);
    ServeInPump(&heartbeat);
    Later(&other, [&] { log.append("later"); });
    // Both timers and the Later call are due now, but just the heartbeat may run.
    Pump();
    EXPECT_EQ(log, QStringList("heartbeat"));
    // With both timers stopped, the call that was held back is the last thing to reach the log.
    heartbeat.stop();
    other.stop();
    QCoreApplication::processEvents();
    EXPECT_EQ(log.last(), "later");
}

TEST(StatementList, DropsEmptyStatements)
{
    TfwStatementList list;
    // The middle piece is a single space, so three pieces shrink to two and one separator is left.
    list.SplitStatementBatch("A /*STMT*/ /*STMT*/\nB");
    EXPECT_EQ(list.GetText(), "A/*STMT*/B");
}
