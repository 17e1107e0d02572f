// Who must pass which examinations and trainings by when; how results are recorded, archived and imported; the tree of competences.
#include "payroll/registers/entities.h"
#include "personnel/activities.h"
#include "personnel/competence_orders.h"
#include "personnel/competence_records.h"
#include "personnel/competence_tree.h"
#include "personnel/competences.h"
#include "personnel/imported_lines.h"
#include "personnel_test.h"

struct CompetenceTest : PersonnelTest {
    const QDate today = GetDB().GetServerDay().Date();
    static constexpr char kTraining[] = "Školení BOZP a požární ochrany", kExamination[] = "Lékařská prohlídka";

    static QString Lowest(const char* competence) // of one without specifications
    {
        return Value("SELECT E3306Guid FROM acvZpusTreeGuid WHERE Zpusob='" + QString(competence) + "'").ToText();
    }
    static void Forget(int person) { GetDB().Run("DELETE FROM pZpusobEvid WHERE zpe_kdoId=@id", {{"id", person}}); }
    static void Add(
        int person, const char* competence, const char* state, const Variant& day, const Variant& until = {}, const Variant& from = {})
    {
        GetDB().Run("INSERT INTO pZpusobEvid (zpe_kdoId,zpeKdo_eitId,zpeZpu_eitId,zpeStav,zpeDate1,zpeDate2,zpeDate3) SELECT "
                    "kdoId,kdoEntityID,@competence,@state,@day,@until,@from FROM kdOsoba WHERE kdoId=@person",
            {{"person", person}, {"competence", Lowest(competence)}, {"state", state}, {"day", day}, {"until", until}, {"from", from}});
    }
    // When it is due, and what asks for it
    static QString Plan(int person, const char* competence)
    {
        return Rows(QStringLiteral("SELECT ISNULL(CONVERT(varchar(10),DtPriste,120),'nikdy'),VazbaText FROM (%1) P")
                        .arg(CompetencePlanSQL(QStringLiteral(" AND P.kdoId=%1 AND Zpusob='%2'").arg(person).arg(competence))))
            .join(' ');
    }
    // State, as of, limit, counts from, took place, whether nobody asked for it
    static QStringList Records(int person, const char* competence)
    {
        return Rows(QStringLiteral("SELECT zpeStav,CONVERT(varchar(10),zpeDate1,120),CONVERT(varchar(10),zpeDate2,120),CONVERT(varchar(10),"
                                   "zpeDate3,120),CONVERT(varchar(10),zpeDtAkce,120),CONVERT(int,zpeBezPozadavku) FROM pZpusobEvid WHERE "
                                   "zpe_kdoId=%1 AND zpeZpu_eitId='%2' ORDER BY zpeId")
                        .arg(person)
                        .arg(Lowest(competence)));
    }
};

// 1010 was born in 1988 and came in July 2024, 1001 in 1974.
TEST_F(CompetenceTest, ADueDayFollowsFromTheLatestRecord)
{
    const struct {
        const char *period, *state, *day, *until, *from, *due;
    } cases[] = {
        {"1R", nullptr, nullptr, nullptr, nullptr, "2024-07-01"}, // since the activity asks for it
        {"1R", "N", "2026-02-01", nullptr, nullptr, "2026-02-01"},
        {"1R", "P", "2026-02-01", nullptr, nullptr, "nikdy"},
        {"1R", "P", "2026-02-01", "2026-05-05", nullptr, "2026-05-05"},
        {"1R", "S", "2026-03-10", nullptr, nullptr, "2027-03-10"},
        {"1R", "S", "2026-03-10", "2026-12-01", nullptr, "2026-12-01"},
        {"1R", "S", "2026-03-10", "2028-01-01", nullptr, "2027-03-10"}, // a limit only shortens
        {"1R", "S", "2026-03-10", nullptr, "2026-04-01", "2027-04-01"},
        {"T", "S", "2026-03-10", nullptr, nullptr, "nikdy"},
        {"T", "S", "2026-03-10", "2029-03-10", nullptr, "2029-03-10"},
        {"4R2", "S", "2026-03-10", nullptr, nullptr, "2030-03-10"},
    };
    for (const auto& one : cases) {
        Forget(1010);
        GetDB().Run("UPDATE EI2EI SET e2eParent_eitID=(SELECT prdID FROM pPeriod WHERE prdCode=@period) WHERE e2e_esuID=5304 AND "
                    "e2e_eitID=(SELECT E3304Guid FROM acvZpusTreeGuid WHERE E3306Guid=@competence)",
            {{"period", one.period}, {"competence", Lowest(kTraining)}});
        const auto value = [](const char* text) { return text ? Variant(text) : Variant(); };
        if (one.state) Add(1010, kTraining, one.state, one.day, value(one.until), value(one.from));
        EXPECT_EQ(Plan(1010, kTraining), QString(one.due) + "|PrPoz(Sk)") << one.period << ' ' << (one.state ? one.state : "-") << one.due;
    }
    Add(1001, kExamination, "S", "2026-03-10");
    EXPECT_EQ(Plan(1001, kExamination).left(10), "2028-03-10") << "from the age of 50 on every two years";
    Add(1001, kExamination, "S", "2025-03-10"); // entered later, but older
    Add(1001, kExamination, "N", "2026-03-10", {}, "2026-03-11"); // of one day, the one that counts later
    EXPECT_EQ(Plan(1001, kExamination).left(10), "2026-03-10");
}

TEST_F(CompetenceTest, RequirementsLastAsLongAsTheEmploymentThatBringsThem)
{
    const auto set = [](const char* column, const Variant& day) {
        GetDB().Run(QStringLiteral("UPDATE kdaPracPom SET %1=@day WHERE kdaId=1010").arg(column), {{"day", day}});
    };
    Forget(1010);
    const QString activity = Value("SELECT eitID FROM EntityItem WHERE eit_entID=3309 AND eitCode='ZAM'").ToText();
    GetDB().Run("INSERT INTO EI2EI (e2eID,e2eParent_eitID,e2e_eitID,e2e_esuID,e2eFrom,e2eTo) SELECT 'own',kdoEntityID,@activity,5327,"
                "'2000-01-01','2100-01-01' FROM kdOsoba WHERE kdoId=1010",
        {{"activity", activity}});
    EXPECT_EQ(Plan(1010, kTraining), "2024-07-01|Osoba") << "asked for twice, it stands there once";
    set("kdaDatVZPV", today.addDays(20));
    EXPECT_EQ(Plan(1010, kTraining).left(10), today.addDays(20).toString(Qt::ISODate));
    set("kdaDatVZPV", "2024-07-01");
    set("kdaDatKonPV", today);
    EXPECT_NE(Plan(1010, kTraining), "") << "its last day";
    set("kdaDatKonPV", today.addDays(-1));
    EXPECT_EQ(Plan(1010, kTraining), "") << "his own activity ends with the employment, too";
    EXPECT_FALSE(IsCompetenceAsked(1010, Lowest(kTraining), today));
    EXPECT_TRUE(IsCompetenceAsked(1010, Lowest(kTraining), today.addDays(-2)));
}

TEST_F(CompetenceTest, AResultIsWrittenWithItsDates)
{
    using Lasts = CompetenceResult::Lasts;
    const auto iso = [](const QDate& day) { return day.toString(Qt::ISODate); };
    const QDate soon = today.addDays(60), late = today.addDays(120), past = today.addDays(-30), longAgo = today.addYears(-3);
    const struct {
        const char* name;
        QDate due; // by a record of a year before; invalid: none
        CompetenceResult result;
        QString written; // empty: nothing
    } cases[] = {
        {"a little early: the cycle stays", soon, {"S", today}, "S|" + iso(soon) + "|||" + iso(today) + "|0"},
        {"much too early", late, {"S", today}, "S|" + iso(today) + "|||" + iso(today) + "|0"},
        {"a little late", past, {"S", today}, "S|" + iso(past) + "|||" + iso(today) + "|0"},
        {"years late: he would be due again at once", longAgo, {"S", today}, "S|" + iso(today) + "|||" + iso(today) + "|0"},
        {"never examined", {}, {"S", today}, "S|" + iso(today) + "|||" + iso(today) + "|0"},
        {"a little early, and counted anew", soon, {"S", today, Lasts::Anew}, "S|" + iso(today) + "||||0"},
        {"limited", soon, {"S", today, Lasts::Till, late}, "S|" + iso(today) + '|' + iso(late) + "|||0"},
        {"limited till the same day", soon, {"S", today, Lasts::Till, today}, ""},
        {"waived for good", past, {"P", today, Lasts::Forever}, "P|" + iso(today) + "||||0"},
        {"waived once", past, {"P", today, Lasts::OnePeriod}, "P|" + iso(today) + '|' + iso(today.addDays(-1).addYears(1)) + "|||0"},
        {"failed", past, {"N", past}, "N|" + iso(past) + "||||0"},
        {"before he came", {}, {"S", QDate(2024, 5, 5)}, "S|2024-05-05||2024-07-01|2024-05-05|0"},
    };
    for (const auto& one : cases) {
        Forget(1010);
        if (one.due.isValid()) Add(1010, kTraining, "S", one.due.addYears(-1));
        const std::vector<PlannedCompetence> chosen{{1010, Lowest(kTraining), 1010}};
        const QStringList before = Records(1010, kTraining);
        EXPECT_EQ(RecordPlanned(chosen, one.result), one.written.isEmpty() ? 0 : 1) << one.name;
        EXPECT_EQ(Records(1010, kTraining), before + (one.written.isEmpty() ? QStringList() : QStringList(one.written))) << one.name;
    }
    EXPECT_EQ(RecordPlanned({{1010, Lowest(kTraining), 1010}}, {"S", QDate(2024, 5, 5)}), 0) << "twice on one day";
    Forget(1010);
    Add(1010, kTraining, "S", past.addYears(-1));
    for (const int written : {1, 0}) // the first one has moved his due day
        EXPECT_EQ(RecordPlanned({{1010, Lowest(kTraining), 1010}}, {"S", today}), written);
}

TEST_F(CompetenceTest, OrderedPeopleAreRecordedByTheirOrder)
{
    GetDB().Run("INSERT INTO pZpusobObj (zpoCisObj,zpoZpu_eitId) SELECT 1,E3304Guid FROM acvZpusTreeGuid WHERE Zpusob=@name",
        {{"name", kTraining}});
    const Variant order = Value("SELECT MAX(zpoId) FROM pZpusobObj");
    const auto offered = [&] { return Rows("SELECT kdoId FROM (" + OrderCandidatesSQL(order, " AND DtPriste<='2026-12-31'") + ") P"); };
    std::vector<Participant> people;
    for (const QString& person : offered()) people.push_back({person.toInt(), Lowest(kTraining)});
    ASSERT_EQ(people.size(), 9u);
    for (int time = 0; time < 2; ++time) AddParticipants(order, people);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM pZpusobObj WHERE zpo_zpoId>0"), 9);
    EXPECT_EQ(offered(), QStringList());
    EXPECT_EQ(Rows(FreeCandidatesSQL(order)).filter("Pechánek"), QStringList()) << "nor freely";
    EXPECT_NE(WhyOrderIsKept({order.ToText()}), "");

    EXPECT_EQ(RecordPlanned({{1001, Lowest(kTraining), 1001}}, {"S", today}), 0) << "who is ordered waits for his order";
    const QStringList participants = Rows("SELECT zpoId FROM pZpusobObj WHERE zpo_zpoId>0 ORDER BY zpoId");
    GetDB().Run("CREATE TRIGGER refuse ON pZpusobEvid AFTER INSERT AS IF EXISTS (SELECT * FROM inserted WHERE zpe_kdoId=1053) THROW 50001, "
                "'nejde', 1");
    const int before = int(Value("SELECT COUNT(*) FROM pZpusobEvid").ToInt());
    EXPECT_THROW(RecordOrdered(participants, {"S", today}), Error);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM pZpusobEvid"), before) << "all or nothing";
    GetDB().Run("DROP TRIGGER refuse");
    EXPECT_EQ(RecordOrdered(participants, {"S", today}), 9);
    EXPECT_EQ(RecordOrdered(participants, {"S", today}), 0);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM acvZpusobPlan WHERE DtPriste<='2026-12-31'"), 11);
}

TEST_F(CompetenceTest, AClerkOrdersAndRecordsOnlyHisPeople)
{
    const QString competence = Lowest(kTraining);
    GetDB().Run("INSERT INTO pZpusobObj (zpoCisObj,zpoZpu_eitId) VALUES (1,@competence)", {{"competence", competence}});
    const Variant order = Value("SELECT MAX(zpoId) FROM pZpusobObj");
    AddParticipants(order, {{1001, competence}, {1026, competence}}); // of the centres 100 and 200
    SeeOnlyCentre("200");
    AddParticipants(order, {{1053, competence}, {1027, competence}});
    EXPECT_EQ(Rows("SELECT zpo_kdoId FROM pZpusobObj WHERE zpo_zpoId>0 ORDER BY 1"), QStringList({"1001", "1026", "1027"}));
    EXPECT_EQ(
        Rows("SELECT zpo_kdoId FROM (" + ParticipantsSQL().section(" ORDER BY zpoId", 0, 0) + ") P ORDER BY 1"), QStringList({"1026", "1027"}));
    for (const QString& offered : {OrderCandidatesSQL(order, {}), FreeCandidatesSQL(order).section(" ORDER BY", 0, 0)})
        EXPECT_EQ(Rows("SELECT DISTINCT hsCislo FROM (" + offered + ") P WHERE hsCislo>''"), QStringList("200"));
    EXPECT_EQ(RecordOrdered(Rows("SELECT zpoId FROM pZpusobObj WHERE zpo_zpoId>0"), {"S", today}), 2);
    EXPECT_EQ(RecordPlanned({{1053, competence, 1053}, {1014, competence, 1014}}, {"S", today}), 1);
}

// Of the three records the latest one stays, also when another one has become it since the question.
TEST_F(CompetenceTest, TheLatestRecordIsNeverArchived)
{
    Forget(1010);
    for (const char* const day : {"2024-01-01", "2025-01-01", "2026-01-01"}) Add(1010, kTraining, "S", day);
    const QStringList all = Rows("SELECT zpeId FROM pZpusobEvid WHERE zpe_kdoId=1010 ORDER BY zpeId");
    const auto archived = [] {
        return Rows("SELECT YEAR(zpeDate1) FROM pZpusobEvid WHERE zpe_kdoId=1010 AND zpeArchiv=1 ORDER BY zpeDate1").join(' ');
    };
    ArchiveMove move = PlanArchiveMove(all);
    EXPECT_EQ(move.latest, 1);
    EXPECT_EQ(move.records, all.mid(0, 2));
    GetDB().Run("DELETE FROM pZpusobEvid WHERE zpeId=" + all[2]);
    ApplyArchiveMove(move);
    EXPECT_EQ(archived(), "2024");
    EXPECT_EQ(move.latest, 2);
    EXPECT_TRUE(PlanArchiveMove({all[1]}).records.isEmpty());
    ArchiveMove back = PlanArchiveMove(all);
    EXPECT_FALSE(back.putsIn);
    ApplyArchiveMove(back);
    EXPECT_EQ(archived(), "");
}

TEST_F(CompetenceTest, ReplacingACompetenceLeavesNothingBehind)
{
    const Variant from = Lowest("Práce ve výškách"), to = Lowest("Školení řidičů");
    const Variant activity = Value("SELECT eitID FROM EntityItem WHERE eit_entID=3309 AND eitCode='VYS'");
    AddRequirement(activity, to); // asks for both
    GetDB().Run(
        "INSERT INTO pZpusobObj (zpoCisObj,zpoZpu_eitId) SELECT 1,E3304Guid FROM acvZpusTreeGuid WHERE E3306Guid=@from", {{"from", from}});
    const int records = int(Value("SELECT COUNT(*) FROM pZpusobEvid").ToInt());
    const Variant node = Value("SELECT E3304Guid FROM acvZpusTreeGuid WHERE Zpusob='Práce ve výškách'");
    EXPECT_EQ(WhyNodeIsKept(node), "Způsobilost je použita. Nelze ji zrušit");
    ReplaceCompetence(from, to);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM pZpusobEvid"), records);
    EXPECT_EQ(Rows("SELECT e2e_eitID FROM EI2EI WHERE e2e_esuID=5307 AND e2eParent_eitID=" + GetDB().FormatVariant(activity)),
        QStringList(to.ToText()));
    EXPECT_EQ(Value("SELECT zpoZpu_eitId FROM pZpusobObj"), to);
    EXPECT_EQ(WhyNodeIsKept(node), "");
    const int items = int(Value("SELECT COUNT(*) FROM EntityItem").ToInt()), relations = int(Value("SELECT COUNT(*) FROM EI2EI").ToInt());
    DeleteNode(node);
    EXPECT_EQ(Value("SELECT COUNT(*) FROM EntityItem"), items - 3) << "with two placeholders";
    EXPECT_EQ(Value("SELECT COUNT(*) FROM EI2EI"), relations - 4) << "their places, and the period";
    EXPECT_EQ(
        WhyNodeIsKept(Value("SELECT E3302Guid FROM acvZpusTreeGuid WHERE Zpusob='Školení řidičů'")), "Nelze zrušit nadřízenou úroveň");
}

TEST_F(CompetenceTest, LinesOfFilesSayWhyNothingComesOfThem)
{
    GetDB().Run(
        "UPDATE EntityItem SET eitCode='SKOL' WHERE eitName=@name AND eit_entID=3304; UPDATE EntityItem SET eitCode='W' WHERE eitName "
        "IN ('W1','W2')",
        {{"name", kTraining}});
    const QString day = today.addDays(-1).toString("d.M.yyyy"), tomorrow = today.addDays(1).toString("d.M.yyyy");
    const struct {
        ImportedRecord line;
        QStringList faults;
        QString limit;
    } cases[] = {
        {{"1002", "SKOL", day}, {}, ""}, {{"1002", "SKOL", day}, {"Způsobilost k zadanému datu je již zaevidována"}, ""},
        {{"9999", "NIC", "32.1.2026", "zítra"},
            {"Nenalezena způsobilost s kódem \"NIC\"", "Nenalezeno osobní číslo \"9999\"", "Chybný formát data získání \"32.1.2026\"",
                "Chybný formát data omezení \"zítra\""},
            ""},
        {{"1002", "W", day}, {"Kód \"W\" má více způsobilostí nebo jejich specifikací"}, ""},
        {{"1003", "SKOL", tomorrow}, {"Datum \"Ke dni\" nesmí být větší než " + today.toString("dd.MM.yyyy")}, ""},
        {{"1003", "SKOL", day, tomorrow, "výjimka"}, {}, today.addDays(1).toString(Qt::ISODate)},
        {{"1004", "SKOL", "1.2.2026", "31.1.2027"}, {}, ""}, // the regular end
        {{"1004", "Vedení lidí", "1.2.2026", "31.1.2030"}, {}, "2030-01-31"}, // it has none
    };
    for (const auto& one : cases) {
        EXPECT_EQ(ImportRecord(one.line), one.faults) << one.line.number.toStdString() << one.line.code.toStdString();
        if (!one.faults.isEmpty()) continue;
        EXPECT_EQ(
            Value("SELECT CONVERT(varchar(10),zpeDate2,120) FROM pZpusobEvid WHERE zpeWhoCreated='IMPORT' ORDER BY zpeId DESC").ToText(),
            one.limit);
    }
    EXPECT_EQ(ImportActivity({"1002", "P", "SVAR", "1.1.2026", ""}), QStringList());
    EXPECT_EQ(ImportActivity({"1002", "", "SVAR", "", "31.12.2026"}), QStringList("Osoba už tuto činnost má."));
    EXPECT_EQ(ImportActivity({"1002", "X", "SVAR", "", ""}), QStringList("Nenalezena činnost s kódem \"SVAR\""));
    SeeOnlyCentre("200");
    EXPECT_EQ(ImportRecord({"1005", "SKOL", day}), QStringList("Nenalezeno osobní číslo \"1005\"")) << "of another cost centre";
}
