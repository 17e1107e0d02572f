// Who is over goes to the archive and comes back; whoever still works is paid.
#include "admin/tools/archive.h"
#include "admin/tools/archive_screen.h"
#include "controls/grid.h"
#include "core/factory.h"
#include "payroll/calc/closing.h"
#include "payroll/calc/run.h"
#include "payroll/screens/other_incomes.h"
#include "tools_test.h"
#include <QAbstractButton>

struct ArchiveClerk : payroll::RunObserver {
    bool Ask(const QString&) override { return true; }
};

struct ArchiveTest : ToolsTest {
    static QString Left() { return Value("SELECT kdaId FROM kdaPracPom WHERE kdaCisPrac=2057").ToText(); } // in 2025, by 1057
    static QStringList Offered(Archive of) { return Column(ArchiveListSQL(of, false)); }
    static QStringList Archived(Archive of) { return Column(ArchiveListSQL(of, true)); }
    static QStringList Column(const QString& sql)
    {
        QStringList keys;
        for (const QString& row : Rows(sql)) keys.append(row.section('|', 0, 0));
        return keys;
    }
    // What the payroll of May pays to the person, by employment; and the faults that it finds.
    static QString Paid(int person)
    {
        payroll::RunResult result;
        OnDatabase([&](Database& database) {
            ArchiveClerk clerk;
            result = payroll::Run({.userId = GetApp().GetUserID(), .userName = "x", .sessionId = GetDB().GetFactoryID()}, database, clerk);
        });
        QStringList faults;
        for (const payroll::ProtocolRow& row : result.findings)
            if (row.zprPriznak == QLatin1StringView(payroll::kFault) && QString::number(row.zpr_kdaId) == "1057")
                faults.append(row.zprZprava);
        EXPECT_EQ(faults.join('\n'), "");
        EXPECT_FALSE(result.grossDefects);
        return Rows(QStringLiteral("SELECT kdaCisPrac,SUM(vpaPen) FROM vpaVyplPaska INNER JOIN kdaPracPom ON kdaId=vpa_kdaId WHERE "
                                   "vpa_obdId=202605 AND vpa_mdkodId BETWEEN 7900 AND 7909 AND kda_kdoId=%1 GROUP BY kdaCisPrac")
                        .arg(person))
            .join(' ');
    }
    static QString Primary(int person)
    {
        return Rows("SELECT kdaCisPrac FROM kdaPracPom WHERE kdaPrimarniPP=1 AND kda_kdoId=" + QString::number(person)).join(' ');
    }
};

TEST_F(ArchiveTest, WhoeverStillWorksIsPaid)
{
    EXPECT_EQ(Paid(1057), "2057|9510");
    ASSERT_EQ(Offered(Archive::Employments), QStringList(Left()));
    EXPECT_EQ(MoveToArchive(Archive::Employments, {Left()}), 1);
    EXPECT_EQ(Primary(1057), "1057");
    EXPECT_FALSE(Offered(Archive::Persons).contains("1057")) << "she still works here";
    EXPECT_EQ(Paid(1057), "1057|9510");

    EXPECT_EQ(TakeFromArchive(Archive::Employments, {Left()}), 1);
    EXPECT_EQ(Primary(1057), "1057");
    EXPECT_EQ(Paid(1057), "1057|9510");

    // The month is closed as it was paid, also when the archive was tidied up in between.
    MoveToArchive(Archive::Employments, {Left()});
    OnDatabase([&](Database& database) {
        ArchiveClerk clerk;
        const payroll::RunResult closed =
            payroll::CloseMonth({.userId = GetApp().GetUserID(), .userName = "x", .sessionId = GetDB().GetFactoryID()}, database, clerk);
        EXPECT_EQ(closed.outcome, payroll::RunOutcome::Done) << closed.messages.join('\n').toStdString();
    });
    EXPECT_EQ(Primary(1057), "1057");
    EXPECT_EQ(Archived(Archive::Employments).count(Left()), 1);
}

TEST_F(ArchiveTest, TakesOnlyWhatIsOver)
{
    const QString left = Left();
    for (const char* const input : {"mdaMesData (mda_kdaId)", "mdNemDav (mdn_kdaId)", "mdVydelky (mdv_kdaId)"}) {
        const QString table = QString(input).section(' ', 0, 0);
        GetDB().Run(QStringLiteral("INSERT INTO %1 VALUES (%2)").arg(input, left)); // while it was listed
        EXPECT_EQ(MoveToArchive(Archive::Employments, {left}), 0) << input;
        EXPECT_TRUE(Offered(Archive::Employments).isEmpty()) << input;
        GetDB().Run(QStringLiteral("DELETE FROM %1 WHERE %2=%3").arg(table, QString(input).section('(', 1).chopped(1), left));
    }
    EXPECT_EQ(MoveToArchive(Archive::Employments, {left, "1058"}), 1) << "the other one lasts";
    EXPECT_EQ(MoveToArchive(Archive::Persons, {"1057"}), 0);

    // Whose employments are all in the archive; back again, the person comes along, and has a primary one.
    const QString former = Value("SELECT kdaId FROM kdaPracPom WHERE kda_kdoId=1901").ToText();
    GetDB().Run("INSERT INTO kdaPracPom (kda_kdoId,kdaCisPrac,kdaDatVZPV,kdaArchiv) VALUES (1901,2901,'2010-01-01',1)");
    ASSERT_TRUE(Offered(Archive::Persons).contains("1901"));
    EXPECT_EQ(MoveToArchive(Archive::Persons, {"1901"}), 1);
    EXPECT_TRUE(Archived(Archive::Persons).contains("1901"));
    EXPECT_EQ(TakeFromArchive(Archive::Employments, {Value("SELECT kdaId FROM kdaPracPom WHERE kdaCisPrac=2901").ToText()}), 1);
    EXPECT_FALSE(Archived(Archive::Persons).contains("1901"));
    EXPECT_EQ(Primary(1901), "2901");
    EXPECT_TRUE(Archived(Archive::Employments).contains(former));

    SeeOnlyCentre("200");
    EXPECT_TRUE(Archived(Archive::Employments).contains(former));
    EXPECT_FALSE(Archived(Archive::Employments).contains(left)) << "of another cost centre";
    EXPECT_EQ(TakeFromArchive(Archive::Employments, {left}), 0);
}

TEST_F(ArchiveTest, OfSeveralTheOneThatLastsBecomesThePrimary)
{
    GetDB().Run("INSERT INTO kdaPracPom (kda_kdoId,kdaCisPrac,kdaDatVZPV,kdaDatKonPV,kdaBezPPV) VALUES "
                "(1057,2,'2026-02-01','2026-03-31',0),(1057,3,'2026-04-01',NULL,1),(1057,4,'2026-07-01',NULL,0)"); // over, unpaid, to come
    MoveToArchive(Archive::Employments, {Left()});
    EXPECT_EQ(Primary(1057), "1057");
}

TEST_F(ArchiveTest, FiftyMoveAtOnceByKeys)
{
    GetDB().Run("INSERT INTO kdaPracPom (kda_kdoId,kdaCisPrac,kdaDatVZPV,kdaDatKonPV,kdaHs_hsId) SELECT kdoId,5000+kdoId,'2020-01-01',"
                "'2024-12-31',1 FROM kdOsoba WHERE kdoId BETWEEN 1001 AND 1050");
    OpenMainWindow();
    ASSERT_TRUE(kit::shown(main.get()));
    main->RunAction("actArchivaceKD");
    Work();
    auto* const screen = dynamic_cast<TfrmArchivKD*>(GetActiveMDIForm());
    ASSERT_TRUE(screen);
    const auto* const some = Shown<QAbstractButton>("btnDoArchivu");
    const auto* const all = Shown<QAbstractButton>("btnVseDoArchivu");
    ASSERT_TRUE(some && all);
    EXPECT_FALSE(all->isEnabled()) << "51";
    EXPECT_EQ(some->toolTip(), "1 záznam do archivu");
    Keys({Qt::Key_A}, Qt::ControlModifier);
    Work();
    EXPECT_FALSE(some->isEnabled());
    Keys({Qt::Key_Home}, Qt::ControlModifier);
    Keys({Qt::Key_Down}, Qt::ShiftModifier);
    Work();
    EXPECT_EQ(some->toolTip(), "2 záznamy do archivu");
    const QString moved = Offered(Archive::Employments).value(0);
    Keys({Qt::Key_Home}, Qt::ControlModifier);
    Shown<QWidget>("btnDoArchivu")->setFocus();
    Keys({Qt::Key_Space});
    Work();
    EXPECT_TRUE(Archived(Archive::Employments).contains(moved));
    ASSERT_TRUE(all->isEnabled()) << "50";
    {
        const Steps user({[] { return Answer("Opravdu chcete přesunou všechny záznamy?", "Yes"); }});
        Press("btnVseDoArchivu");
        Work();
    }
    EXPECT_TRUE(Offered(Archive::Employments).isEmpty());

    // Nobody has lost his other employment; who has none left is asked about.
    EXPECT_EQ(Value("SELECT COUNT(*) FROM kdOsoba O WHERE kdoId BETWEEN 1001 AND 1059 AND NOT EXISTS (SELECT * FROM kdaPracPom WHERE "
                    "kda_kdoId=kdoId AND kdaPrimarniPP=1 AND kdaArchiv=0)"),
        0);
    GetDB().Run("UPDATE kdOsoba SET kdo_ppsId=CASE kdoId WHEN 1003 THEN 5 WHEN 1004 THEN 6 ELSE kdo_ppsId END "
                "UPDATE kdaPracPom SET kdaArchiv=1 WHERE kda_kdoId IN (1002,1003,1004)");
    const auto close = [&](const char* answer) {
        const Steps user({[=] { return Answer("Chcete přeřadit osoby bez aktivního pracovního poměru", answer); }});
        return screen->CloseForm();
    };
    EXPECT_FALSE(close("Cancel"));
    EXPECT_EQ(CountFormerPersons(), 3);
    EXPECT_TRUE(close("Yes"));
    EXPECT_EQ(Rows("SELECT kdo_ppsId FROM kdOsoba WHERE kdoId BETWEEN 1002 AND 1004 ORDER BY kdoId"), QStringList({"2", "7", "8"}));
}
