/*
 * Writes, checks, archives and shifts records of competences. RecordPlanned and RecordOrdered read
 * their rows in batches within one transaction and pass each to Write, which turns the user's
 * common answer into one record and hands it to AddRecord. A record has up to three days: zpeDate1
 * as of which it holds, zpeDate3 from which it counts if that differs, and zpeDtAkce when the
 * examination took place. Refusal of a single row only leaves it out of the count. CheckRecord
 * applies similar rules to a row being edited.
 */
#include "personnel/competence_records.h"
#include "base/texts.h"
#include "core/app.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "payroll/calc/log.h"
#include "payroll/registers/visible_people.h"
#include "personnel/competences.h"
#include <QSet>
#include <map>

namespace {

constexpr char kIsRecorded[] = "Způsobilost k zadanému datu je již zaevidována";
constexpr int kEarlierPlan = 90; // days before it is due that keep the cycle
constexpr int kRowsAtOnce = 500; // keys in one query

// The day of the database server, so a wrong clock on a workstation doesn't matter.
QDate Today() { return GetDB().GetServerDay().Date(); }

// Two records are the same if person, competence, zpeDate1 and the day they count from agree; a
// missing zpeDate3 stands for zpeDate1. A record as of 10 March without zpeDate3 thus equals one
// with 10 March there, but not one that counts from 1 April. `own` is the key of the record being
// checked, so that it doesn't find itself; a new one leaves it at 0.
bool IsRecorded(const Variant& person, const Variant& competence, const Variant& day, const Variant& countsFrom, const Variant& own = 0)
{
    return GetDB().Exists("pZpusobEvid WHERE zpe_kdoId=@person AND zpeZpu_eitId=@competence AND zpeDate1=@day AND "
                          "ISNULL(zpeDate3, zpeDate1)=ISNULL(@from, @day) AND zpeId<>@own",
        {{"person", person}, {"competence", competence}, {"day", day}, {"from", countsFrom}, {"own", own.ToInt()}});
}

}

// One record

QString AddRecord(const CompetenceRecord& record)
{
    // An empty optional and a null inside it differ: the first has the day worked out by
    // CountsFrom, the second is an answer, that the record counts from its own day.
    const Variant from = record.countsFrom ? *record.countsFrom : CountsFrom(record.person, record.competence, record.day);
    // Who keeps his cycle has another due day afterwards: chosen again, the same examination would count for the next one.
    const bool isDone = GetDB().Exists("pZpusobEvid WHERE zpe_kdoId=@person AND zpeZpu_eitId=@competence AND zpeDtAkce=@happened",
        {{"person", record.person}, {"competence", record.competence}, {"happened", record.happened}});
    // isDone can hold only where `happened` is given, as a comparison with null is never true in
    // SQL.
    if (isDone || IsRecorded(record.person, record.competence, record.day, from)) return QString::fromUtf8(kIsRecorded);
    // Whether it is asked for is judged on the day the record counts from, not on the day of the
    // examination, when the person may not have been employed yet.
    const bool isAsked = IsCompetenceAsked(record.person, record.competence, from.IsNull() ? record.day : from);
    // Selecting from kdOsoba fills in the entity key and tests visibility in the same step: a
    // person who is gone or hidden gives no row, and the count of affected rows below tells it.
    // Empty texts are stored as null.
    const SqlResult written = GetDB().Run(
        "INSERT INTO pZpusobEvid (zpeZpu_eitId, zpeKdo_eitId, zpe_kdoId, zpe_zpoId, zpeStav, zpeBezPozadavku, zpeDate1, zpeDate2, "
        "zpeDate3, zpeDtAkce, zpeText1, zpeText2, zpeZkForma_cisId, zpeZkouska_cisId, zpeZnamka, zpeWhoCreated, zpeWhenCreated) SELECT "
        "@competence, kdoEntityID, kdoId, @participant, @state, @unasked, @day, @until, @from, @happened, NULLIF(LEFT(@text1,255),''), "
        "NULLIF(LEFT(@text2,255),''), @form, @certificate, @grade, LEFT(@author,50), GETDATE() FROM kdOsoba WHERE kdoId=@person"
            + VisiblePersonsCondition(),
        {{"competence", record.competence}, {"participant", record.participant}, {"state", record.state}, {"unasked", !isAsked},
            {"day", record.day}, {"until", record.until}, {"from", from}, {"happened", record.happened}, {"text1", record.text1},
            {"text2", record.text2}, {"form", record.examForm}, {"certificate", record.certificate}, {"grade", record.grade},
            {"author", record.author.isEmpty() ? GetApp().GetUserName() : record.author}, {"person", record.person}});
    return written.affected == 1 ? QString() : QStringLiteral("Osoba nebyla nalezena.");
}

// Both limits are inclusive: on 10 March a record as of 10 March that ends on 10 March passes, one
// as of 11 March doesn't. A null `until` means no end.
QString CheckRecordDates(const Variant& day, const Variant& until)
{
    const QDate today = Today();
    if (day.ToDate() > today) return FillText("Datum \"Ke dni\" nesmí být větší než %s", {payroll::DateText(today)});
    if (!until.IsNull() && until.ToDate() < day.ToDate()) return QStringLiteral("Datum \"Ke dni\" je větší než \"Omezeno do\"");
    return {};
}

QString CheckRecord(DataSet& record)
{
    const Variant person = record.Value("zpe_kdoId"), competence = record.Value("zpeZpu_eitId"), day = record.Value("zpeDate1");
    if (const QString fault = CheckRecordDates(day, record.Value("zpeDate2")); !fault.isEmpty()) return fault;
    const Variant entity =
        GetDB().Value("SELECT kdoEntityID FROM kdOsoba WHERE kdoId=@person" + VisiblePersonsCondition(), {{"person", person}});
    if (entity.IsNull()) return QStringLiteral("Osoba nebyla nalezena.");
    if (record.Value("zpeKdo_eitId") != entity) record.SetValue("zpeKdo_eitId", entity);
    // Only a new record has zpeDate3 worked out; an edited one keeps what it has, so that a start
    // set by CountFromEmployment isn't lost.
    if (record.State() == DataSetState::Insert) {
        const Variant from = CountsFrom(person, competence, day);
        record.SetValue("zpeDate3", from);
        // Only a fulfilled record is marked as asked for or not; for the other states the field is
        // left as it came.
        if (record.Value("zpeStav") == record::kFulfilled)
            record.SetValue("zpeBezPozadavku", !IsCompetenceAsked(person, competence, from.IsNull() ? day : from));
    }
    // Has to come after zpeDate3 is set, because that is part of the comparison.
    const bool isRecorded = IsRecorded(person, competence, day, record.Value("zpeDate3"), record.Value("zpeId"));
    return isRecorded ? QString::fromUtf8(kIsRecorded) : QString();
}

// Many at once

namespace {

// What both queries below bring: whose competence it is, and when it would be due again after one period.
constexpr char kPeriodColumns[] =
    "prdID, CASE WHEN prdPeriod=1 THEN dbo.acfGetNextDate(kdoDatNar, NULL, DATEADD(day, -1, @day), NULL, NULL, prdAge1, prdAge2, prdM1, "
    "prdM2, prdM3) END AS PeriodEnd";

// Null: until the next examination. False: the row is left out.
bool FindLimit(QueryRows& row, const CompetenceResult& result, Variant& until)
{
    using Lasts = CompetenceResult::Lasts;
    // Cycle, Anew and Forever touch nothing here and leave the limit null.
    if (result.lasts == Lasts::Till) until = result.until;
    if (result.lasts == Lasts::OnePeriod) {
        // One period can't be counted for a competence that has none, so the row is left out
        // rather than written without an end.
        if (row["prdID"].IsNull()) return false;
        until = row["PeriodEnd"];
    }
    // The limit has to lie after the day of the result: Till 10 March with a result of 10 March
    // writes nothing. This is stricter than CheckRecordDates, which lets the two be equal.
    return until.IsNull() || until.ToDate() > result.day;
}

// `record` comes with what only the caller knows: the participant, or the kept due day and the
// start of counting. The rest is filled in from the row and the common result. True means that one
// record was written.
bool Write(QueryRows& row, const CompetenceResult& result, CompetenceRecord record)
{
    if (!FindLimit(row, result, record.until)) return false;
    record.person = row["kdoId"];
    record.competence = row["Competence"];
    record.state = result.state;
    // A day that is set already is the due day kept by KeepsDueDay and mustn't be overwritten.
    if (record.day.IsNull()) record.day = result.day;
    // With a kept due day, zpeDate1 no longer shows when the examination was; AddRecord knows by
    // this day that it has been counted. The other choices leave it null.
    if (result.state == record::kFulfilled && result.lasts == CompetenceResult::Lasts::Cycle) record.happened = result.day;
    // Puts a null into the optional, it doesn't empty it: a failure gets no zpeDate3 and
    // CountsFrom isn't asked.
    if (result.state == record::kFailed) record.countsFrom = Variant();
    // The fields are paired by position, so both lists must keep the same order.
    std::tie(record.examForm, record.certificate, record.grade, record.text1, record.text2) =
        std::tie(result.examForm, result.certificate, result.grade, result.text1, result.text2);
    return AddRecord(record).isEmpty();
}

// Has to give the same text for a chosen row and for the row read from the plan, so an employment
// that is null there must come out as 0, as in PlannedCompetence. The set compares exactly, upper
// and lower case of the competence included.
QString KeyOf(const Variant& person, const Variant& competence, const Variant& employment)
{
    return QStringLiteral("%1/%2/%3").arg(person.ToInt()).arg(competence.ToText()).arg(employment.ToInt());
}

// Whoever comes a little earlier keeps his day; one that lies so far back that he would be due again at once doesn't help him.
bool KeepsDueDay(QueryRows& row, const CompetenceResult& result)
{
    // Examined on 10 March, the limit is 8 June: who is due on 1 June keeps that day, who is due
    // on 8 June or later starts anew from 10 March. A due day in the past is kept too, as long as
    // the one after it is still ahead: due on 1 February 2023 and next on 1 February 2024, an
    // examination on 10 March 2024 counts from itself.
    const QDate due = row["DtPriste"].ToDate(), next = row["NextAfter"].ToDate();
    return result.state == record::kFulfilled && result.lasts == CompetenceResult::Lasts::Cycle && due.isValid()
        && due < result.day.addDays(kEarlierPlan) && row.Bool("IsRenewed") && (!next.isValid() || next > result.day);
}

}

// The query can be narrowed only by person, so it reads the whole current plan of the people
// concerned and `wanted` picks the chosen rows. What has left the plan or been ordered since the
// user chose doesn't come back from it, and so isn't written.
int RecordPlanned(const std::vector<PlannedCompetence>& chosen, const CompetenceResult& result)
{
    QSet<QString> wanted;
    QStringList people;
    for (const PlannedCompetence& row : chosen) {
        wanted.insert(KeyOf(row.person, row.competence, row.employment));
        people.append(QString::number(row.person));
    }
    // A person can be chosen with several competences; repeated, he could fall into two batches
    // and have his plan read twice.
    people.removeDuplicates();
    int written = 0;
    GetDB().RunInTransaction([&] {
        // kPeriodColumns begins with prdID, so the text before it ends with "E3307Guid AS" to give
        // that column its name.
        for (qsizetype from = 0; from < people.size(); from += kRowsAtOnce)
            for (QueryRows row(
                     "SELECT P.kdoId, ZpusGuid AS Competence, PP_kdaId, kdaDatVZPV, DtPriste, CASE WHEN zpeStav IN ('S','P') THEN "
                     "1 ELSE 0 END AS IsRenewed, CASE WHEN P.prdPeriod=1 THEN dbo.acfGetNextDate(kdoDatNar, NULL, DtPriste, NULL, "
                     "NULL, prdAge1, prdAge2, prdM1, prdM2, prdM3) END AS NextAfter, E3307Guid AS "
                         + QString(kPeriodColumns)
                         + " FROM acvZpusobPlan P INNER JOIN kdOsoba O ON O.kdoId=P.kdoId LEFT JOIN kdaPracPom ON kdaId=PP_kdaId WHERE "
                           "P.kdoId "
                           "IN ("
                         + people.mid(from, kRowsAtOnce).join(',') + ") AND NOT " + kIsOrdered + VisibleEmploymentsCondition(),
                     {{"day", result.day}});
                 row.Next();) {
                if (!wanted.contains(KeyOf(row["kdoId"], row["Competence"], row["PP_kdaId"]))) continue;
                const QDate began = row["kdaDatVZPV"].ToDate();
                // Examined on 10 March for an employment from 1 April, the record counts from 1
                // April. Once the employment has begun, the answer is null and the record counts
                // from its own day. Without a starting day the optional stays empty and AddRecord
                // works it out.
                written += Write(row, result,
                    {.day = KeepsDueDay(row, result) ? row["DtPriste"] : Variant(),
                        .countsFrom = began.isValid() ? std::optional(result.day < began ? Variant(began) : Variant()) : std::nullopt});
            }
        return true;
    });
    return written;
}

int RecordOrdered(const QStringList& participants, const CompetenceResult& result)
{
    int written = 0;
    GetDB().RunInTransaction([&] {
        for (qsizetype from = 0; from < participants.size(); from += kRowsAtOnce) {
            const QString keys = participants.mid(from, kRowsAtOnce).join(',');
            // zpo_zpoId>0 lets through participants only, should the key of an order be among
            // them. Who has a record from this order already is left out, so a repeated call
            // doesn't write him twice. A participant whose node leads to no lowest node drops out
            // in the join.
            for (QueryRows row("SELECT U.zpoId, kdoId, E3306Guid AS Competence, " + QString(kPeriodColumns)
                         + " FROM pZpusobObj U INNER JOIN kdOsoba ON kdoId=U.zpo_kdoId INNER JOIN acvZpusTreeGuid ON "
                           "E3306Guid=dbo.acfGetE3306Guid(U.zpoZpu_eitId) LEFT JOIN pPeriod ON prdID=E3307Guid WHERE U.zpo_zpoId>0 AND "
                           "U.zpoId IN ("
                         + keys + ") AND NOT EXISTS (SELECT * FROM pZpusobEvid WHERE zpe_zpoId=U.zpoId)" + VisiblePersonsCondition(),
                     {{"day", result.day}});
                 row.Next();) {
                // The participant's key is stored in zpe_zpoId, by which ParticipantsSQL shows the
                // result and the query above knows who is done.
                if (!Write(row, result, {.participant = row["zpoId"]})) continue;
                // Stamps only those whose record was written; one that was refused stays as it
                // was.
                GetDB().Run("UPDATE pZpusobObj SET zpoWhoUpdated=LEFT(@user,50), zpoWhenUpdated=GETDATE() WHERE zpoId=@id",
                    {{"user", GetApp().GetUserName()}, {"id", row["zpoId"]}});
                ++written;
            }
        }
        return true;
    });
    return written;
}

// The archive

ArchiveMove PlanArchiveMove(const QStringList& chosen)
{
    struct Found {
        bool isArchived, isLatest;
    };
    // Collected first and then walked in the order of `chosen`, since the query returns rows in no
    // fixed order and the first one decides the direction.
    std::map<QString, Found> found;
    for (qsizetype from = 0; from < chosen.size(); from += kRowsAtOnce)
        for (QueryRows row("SELECT zpeId, ISNULL(zpeArchiv,0) AS IsArchived, CASE WHEN zpeId=" + QString(kLatestRecord)
                 + " THEN 1 ELSE 0 END AS IsLatest FROM pZpusobEvid E WHERE zpeId IN (" + chosen.mid(from, kRowsAtOnce).join(',') + ')');
             row.Next();)
            found[row.Text("zpeId")] = {row.Bool("IsArchived"), row.Bool("IsLatest")};
    ArchiveMove move;
    for (const QString& record : chosen) {
        const auto known = found.find(record);
        // Deleted since the user chose it.
        if (known == found.end()) continue;
        const auto [isArchived, isLatest] = known->second;
        // The latest record may not go in, but one that is in the archive already may come out.
        if (isLatest && !isArchived) {
            ++move.latest;
            continue;
        }
        // The first record that may move decides for the rest. Of a latest one, one outside and
        // one archived, the latest is counted, putsIn is true and the other two go into the list;
        // the archived one just stays where it is.
        if (move.records.isEmpty()) move.putsIn = !isArchived;
        move.records.append(record);
    }
    return move;
}

void ApplyArchiveMove(ArchiveMove& move)
{
    GetDB().RunInTransaction([&] {
        // Rows archived already pass the condition on purpose, so that they count as moved. What
        // is missing from the count are then records that became the latest, or vanished, after
        // PlanArchiveMove. Taking out needs no such condition.
        const qint64 moved = RunInParts(move.records, [&](const QStringList& part) {
            return QStringLiteral("UPDATE E SET zpeArchiv=%1 FROM pZpusobEvid E WHERE zpeId IN (%2)")
                       .arg(int(move.putsIn))
                       .arg(part.join(','))
                + (move.putsIn ? QStringLiteral(" AND (zpeArchiv=1 OR zpeId<>%1)").arg(kLatestRecord) : QString());
        });
        // Of 10 records with 9 moved, one more is reported as having to stay. It adds to the
        // earlier count, so a move is to be applied only once.
        move.latest += int(move.records.size() - moved);
        return true;
    });
}

// Fulfilled before the employment

QString EarlyRecordsSQL(int days, const QString& conditions)
{
    // The inner query takes the last fulfilled day of each person and competence, and DoPlanuOd as
    // the latest day those records count from. PocDni is filtered one level further out, because
    // WHERE can't use a column computed in its own SELECT; `conditions` goes inside and can't name
    // it. Counted from 1 March with an employment from 1 April, PocDni is 31: `days` of 31 shows
    // the row, 30 doesn't.
    return "SELECT * FROM (SELECT E.zpeId, kdoId, kdoOsCis, kdoInternalName, kdaDatVZPV, ZpKat, ZpTyp, Zpusob, SpecUrov, E.zpeDate1, "
           "DoPlanuOd, DATEDIFF(day, DoPlanuOd, kdaDatVZPV) AS PocDni, CONVERT(BIT, CASE WHEN EXISTS (SELECT * FROM acvZpusOsoba WHERE "
           "OsobaGuid=kdoEntityID AND ZpusGuid=E.zpeZpu_eitId AND ISNULL(BezPozadavku,0)=0) THEN 1 ELSE 0 END) AS Pozadovano FROM "
           "(SELECT MAX(zpeId) AS zpeId, zpe_kdoId, zpeZpu_eitId, zpeDate1, MAX(ISNULL(zpeDate3, zpeDate1)) AS DoPlanuOd FROM pZpusobEvid "
           "R WHERE zpeStav='S' AND zpeDate1=(SELECT MAX(L.zpeDate1) FROM pZpusobEvid L WHERE L.zpeKdo_eitId=R.zpeKdo_eitId AND "
           "L.zpeZpu_eitId=R.zpeZpu_eitId AND L.zpeStav='S') GROUP BY zpe_kdoId, zpeZpu_eitId, zpeDate1) E INNER JOIN acvOsobaIdent ON "
           "kdoId=zpe_kdoId INNER JOIN acvZpusTreeGuid ON E3306Guid=zpeZpu_eitId WHERE kdaDatVZPV>DoPlanuOd"
        + conditions + VisiblePersonsCondition() + ") R" + (days > 0 ? QStringLiteral(" WHERE PocDni<=%1").arg(days) : QString());
}

// Moves zpeDate3 to the start of the employment, after which the row no longer meets
// kdaDatVZPV>DoPlanuOd and leaves the list of EarlyRecordsSQL. The mark that nobody asked for it
// is cleared with it. Without the test for null, a person with no starting day would lose the
// zpeDate3 he has.
void CountFromEmployment(const QStringList& records)
{
    GetDB().RunInTransaction([&] {
        RunInParts(records, [](const QStringList& part) {
            return "UPDATE E SET zpeDate3=kdaDatVZPV, zpeBezPozadavku=NULL FROM pZpusobEvid E INNER JOIN acvOsobaIdent ON kdoId=zpe_kdoId "
                   "WHERE kdaDatVZPV IS NOT NULL AND zpeId IN ("
                + part.join(',') + ')' + VisiblePersonsCondition();
        });
        return true;
    });
}
