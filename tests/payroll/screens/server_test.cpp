// What clerks notice of a database on a server: nothing, until others write or it goes away.
#include "controls/custom_edit.h"
#include "core/app_status_controller.h"
#include "core/factory.h"
#include "core/pump.h"
#include "forms/viewer.h"
#include <QLabel>
#include <QTimer>
#include <payroll_test.h>
#include <sql_server.h>

// Runs the main window against a database server set up over the test's own folder, to see what a
// clerk meets when others write or the connection breaks. The constructor connects, opens the
// persons and stands on the record of person 1002, from which both tests start. They type into
// that record, disturb the save from another connection or by taking the server away, and compare
// the notice on the screen with what the database file holds.
struct ServerTest : PayrollTest {
    kit::SqlServer server;
    TfwViewer* persons = nullptr;

    ServerTest()
        : server({.folder = folder.path()})
    {
        GetDBSys().Connect("Host=" + server.Host() + "\nDatabase=Korvat\nLogin=" + server.Settings().login + "\nPswd=\""
            + server.Settings().password + '"');
        OpenMainWindow();
        kit::shown(main.get());
        main->RunAction("actOsoby");
        persons = dynamic_cast<TfwViewer*>(GetActiveMDIForm());
        EXPECT_TRUE(persons && persons->LocateField("kdoId", 1002));
        persons->SwitchPage(1);
        Work();
    }
    // This body runs before the server member is destroyed and before the base class cleans up, so
    // the windows closed there still find a database.
    ~ServerTest() override { GetDBSys().Connect("Host=file\nDatabase=Korvat"); } // windows store their places when they go

    // An empty text means that no notice is shown, which lets callers compare without looking for
    // the window first.
    static QString Notice()
    {
        const auto* const window = Shown("InProg");
        return window ? window->findChild<QLabel*>("Message")->text() : QString();
    }
    // As the file has it, past the server
    QStringList Stored(const QString& query) const
    {
        // Cells are lined up row after row in one flat list, so a query of one column gives one
        // entry for each row.
        const ResultSet rows = OpenEmbeddedDatabase(folder.filePath("Korvat.db"))->Execute(query).sets.at(0);
        QStringList cells;
        for (const Variant& cell : rows.cells) cells.append(cell.ToText());
        return cells;
    }
};

TEST_F(ServerTest, OneWritesAndTheOthersReadOrWait)
{
    // The clone is a second connection. Its transaction stays open with person 1003 changed, and
    // reading the employments has to work meanwhile.
    const auto other = GetDBSys().GetDefaultFactory()->Clone();
    other->BeginTrans();
    other->Run("UPDATE kdOsoba SET kdoRodJmeno='Malá' WHERE kdoId=1003");
    main->RunAction("actPracPomery");
    EXPECT_GT(dynamic_cast<TfwViewer*>(GetActiveMDIForm())->GetDataSet()->RecordCount(), 50);

    main->RunAction("actOsoby");
    ASSERT_TRUE(TypeInto("grpZaklUdajekdoRodJmeno", "Dvořáková"));
    QString said;
    QTimer looking;
    // SaveRecord doesn't return until the other transaction ends, so the commit has to come from
    // inside that wait. The timer is served by the pump, sees the notice and commits; otherwise
    // the save would have nobody to release it.
    ServeInPump(&looking);
    looking.callOnTimeout([&] {
        said = Notice();
        if (said.isEmpty()) return;
        looking.stop();
        other->CommitTrans();
    });
    looking.start(50);
    persons->SaveRecord();
    EXPECT_EQ(said, "Čekám, až jiný uživatel dokončí zápis...");
    EXPECT_EQ(Notice(), "");
    EXPECT_EQ(Stored("SELECT kdoRodJmeno FROM kdOsoba WHERE kdoId IN (1002,1003) ORDER BY kdoId"), QStringList({"Dvořáková", "Malá"}));
}

TEST_F(ServerTest, NothingIsLostWhenTheServerGoesAway)
{
    const auto loses = [&](const char* at, const std::function<void()>& work) {
        // The server goes away as soon as a statement containing the given text reaches it, in the
        // middle of the work.
        server.OnText([&, at](const QString& text) {
            if (text.contains(at)) server.GoAway();
        });
        work();
        Work();
        EXPECT_EQ(Notice(), "Došlo k přerušení spojení s db serverem") << at;
        EXPECT_EQ(Shown<CustomEdit>("grpZaklUdajekdoRodJmeno")->Text(), "Dvořáková") << at;
        // The trigger is removed before the server returns, or the same statement sent again would
        // take it down once more.
        server.OnText({});
        server.ComeBack();
        EXPECT_TRUE(kit::becomes([] { return Notice().isEmpty(); })) << at; // it tries by itself
    };
    const QString name = "SELECT kdoRodJmeno FROM kdOsoba WHERE kdoId=1002";
    const QStringList before = Stored(name);
    ASSERT_TRUE(TypeInto("grpZaklUdajekdoRodJmeno", "Dvořáková"));
    loses("UPDATE [kdOsoba]", [&] { persons->SaveRecord(); });
    EXPECT_EQ(Stored(name), before);
    // The typed name survived in the window, so saving again is enough and nothing has to be typed
    // twice.
    persons->SaveRecord();
    EXPECT_EQ(Stored(name), QStringList("Dvořáková"));

    const auto calculate = [&](std::vector<std::function<bool()>> then) {
        // The question comes first in every run. The steps have to exist before the action starts,
        // because it waits for the answers.
        then.insert(then.begin(), [] { return Answer("Chcete spustit výpočet mezd", "Yes"); });
        const Steps user(std::move(then));
        main->RunAction("actVypocetDoplatkuMzdy");
    };
    const QString lines = "SELECT COUNT(*) FROM vpaVyplPaska WHERE vpa_obdId=202605";
    calculate({SaidOK});
    const QStringList whole = Stored(lines);
    loses("INSERT INTO vpaVyplPaska", [&] { calculate({}); });
    // The broken run must leave the old lines whole, neither removed nor mixed with new ones.
    EXPECT_EQ(Stored(lines), whole) << "those of the last run stand";
    const QString lock = "SELECT obdAkceSession FROM cisObdobi WHERE obdAktualni=1";
    // The interrupted run leaves its session id on the current period, which keeps others out
    // until the heartbeat clears it.
    EXPECT_EQ(Stored(lock), QStringList(GetDB().GetFactoryID()));
    GetApp().NotifyPackages({}, kHeartbeat);
    EXPECT_EQ(Stored(lock), QStringList("")) << "others may calculate";
    calculate({SaidOK});
    EXPECT_EQ(Stored(lines), whole);

    loses("kdaPracPom", [&] { main->RunAction("actPracPomery"); });
    EXPECT_TRUE(main->RunAction("actPracPomery"));
}
