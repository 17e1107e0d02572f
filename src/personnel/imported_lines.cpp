/*
 * Turns one line of a file into one row, or into reasons why it can't be. The texts are first
 * looked up or read as days, and each step adds its fault to a common list, so the user learns of
 * several at once. Only with an empty list do the checks that need valid values follow, and the
 * writing comes last.
 */
#include "personnel/imported_lines.h"
#include "base/formats.h"
#include "base/sql_literals.h"
#include "base/texts.h"
#include "core/query_rows.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/visible_people.h"
#include "personnel/competence_records.h"

namespace {

constexpr char kImporter[] = "IMPORT";

// Files are Czech, whatever language the user has.
Variant ReadDay(const QString& text)
{
    static const Formats kCzech = Formats::ForLanguage(1029);
    DateTime day;
    // Text that can't be read gives an empty value as well, which the callers turn into a fault.
    return kCzech.ReadDateTime(text, day) && day.days >= 1 ? Variant(day.Date()) : Variant(); // not a time alone
}

struct FoundCompetence {
    Variant node;
    int months = 0; // until it is due again; 0: never
};

FoundCompetence FindCompetence(const QString& code, QStringList& faults)
{
    // The code may belong to a competence, a specification or a level; each is brought down to its
    // lowest node. An empty code finds nothing, though items without a code exist.
    QueryRows found("SELECT E3306Guid, CASE WHEN prdPeriod=1 THEN prdM1 END AS Months FROM EntityItem INNER JOIN acvZpusTreeGuid ON "
                    "E3306Guid=dbo.acfGetE3306Guid(eitID) LEFT JOIN pPeriod ON prdID=E3307Guid WHERE eit_entID BETWEEN 3304 AND 3306 AND "
                    "eitCode=@code AND @code>''",
        {{"code", code}});
    // Next has to move to the row before its values can be read.
    if (found.Count() == 1 && found.Next()) return {found["E3306Guid"], found.Int("Months")};
    faults.append(FillText(
        found.Count() == 0 ? "Nenalezena způsobilost s kódem \"%s\"" : "Kód \"%s\" má více způsobilostí nebo jejich specifikací", {code}));
    // The empty answer lets the caller go on and collect further faults; it is not used once there
    // is one.
    return {};
}

Variant FindPerson(const QString& number, QStringList& faults)
{
    // MIN always gives a row, null when nobody fits. A person the user may not see is reported as
    // not found.
    const Variant person = GetDB().Value(
        "SELECT MIN(kdoId) FROM kdOsoba WHERE kdoOsCis=@number" + VisiblePersonsCondition(), {{"number", Variant(number).ToInt()}});
    if (person.IsNull()) faults.append(FillText("Nenalezeno osobní číslo \"%s\"", {number}));
    return person;
}

}

QStringList ImportRecord(const ImportedRecord& line)
{
    QStringList faults;
    const FoundCompetence competence = FindCompetence(line.code, faults);
    const Variant person = FindPerson(line.number, faults);
    const Variant gained = ReadDay(line.gained);
    if (gained.IsNull()) faults.append(FillText("Chybný formát data získání \"%s\"", {line.gained}));
    // A line that doesn't tell the end is fine, but one that gives an unreadable end is a fault.
    Variant until = line.until ? ReadDay(*line.until) : Variant();
    if (line.until && until.IsNull()) faults.append(FillText("Chybný formát data omezení \"%s\"", {*line.until}));
    if (!faults.isEmpty()) return faults;

    if (const QString fault = CheckRecordDates(gained, until); !fault.isEmpty()) return {fault};
    // The last day before the competence is due again: 12 months from 15 January 2024 end on 14
    // January 2025. A day missing in the target month becomes its last one, so one month from 31
    // January 2025 ends on 27 February.
    const QDate regularEnd = gained.ToDate().addMonths(competence.months).addDays(-1);
    // A limit is kept only if it cuts the regular time short. In the example above 31 December
    // 2024 stays, while 14 January 2025 or later is dropped. With 0 months there is no regular
    // end, so any limit stays.
    if (competence.months > 0 && until.ToDate() >= regularEnd) until = {};
    const QString fault = AddRecord({.person = person,
        .competence = competence.node,
        .state = record::kFulfilled,
        .day = gained,
        .until = until,
        .text1 = line.note,
        .author = kImporter});
    return fault.isEmpty() ? QStringList() : QStringList(fault);
}

// Activities

QStringList ImportActivity(const ImportedActivity& line)
{
    QStringList faults;
    const Variant person = FindPerson(line.number, faults);
    // An empty type fits any activity, even one without a type, which the left joins keep.
    // Otherwise it may be the code or the name of the type.
    QueryRows activity(
        "SELECT A.eitID FROM EntityItem A LEFT JOIN EI2EI ON e2e_eitID=A.eitID AND e2e_esuID=5311 LEFT JOIN EntityItem T ON "
        "T.eitID=e2eParent_eitID WHERE A.eit_entID=3309 AND A.eitCode=@code AND @code>'' AND @type IN ('', T.eitCode, T.eitName)",
        {{"code", line.code}, {"type", line.type}});
    if (activity.Count() != 1)
        faults.append(FillText(activity.Count() == 0 ? "Nenalezena činnost s kódem \"%s\"" : "Kód \"%s\" má více činností", {line.code}));
    // An empty day means the usual one and is no fault; only text that can't be read is.
    const auto readDay = [&](const QString& text, const QDate& usual) {
        const Variant day = text.isEmpty() ? Variant(usual) : ReadDay(text);
        if (day.IsNull()) faults.append(FillText("Chybný formát data \"%s\"", {text}));
        return day;
    };
    const Variant from = readDay(line.from, kAlwaysFrom), till = readDay(line.till, kAlwaysTill);
    if (!faults.isEmpty()) return faults;
    // Compared only now that both days are known to be valid. A single day, the same from and
    // till, is allowed.
    if (till.ToDate() < from.ToDate()) return {QStringLiteral("Chybný interval od - do")};

    activity.Next();
    const std::vector<SqlParameter> values{{"id", CreateGuidID()}, {"person", person}, {"activity", activity["eitID"]},
        {"kind", relation::kActivityOfPerson}, {"from", from}, {"till", till}};
    // Any shared day counts as having it. If it is held from 1 January to 30 June, a line from 30
    // June is refused and one from 1 July is written.
    const bool hasIt = GetDB().Exists("EI2EI INNER JOIN kdOsoba ON kdoEntityID=e2eParent_eitID WHERE kdoId=@person AND e2e_esuID=@kind AND "
                                      "e2e_eitID=@activity AND e2eFrom<=@till AND e2eTo>=@from",
        values);
    if (hasIt) return {QStringLiteral("Osoba už tuto činnost má.")};
    // Relations name a person by kdoEntityID, but FindPerson gives kdoId, so the SELECT translates
    // it on the way.
    GetDB().Run(
        "INSERT INTO EI2EI (e2eID, e2eParent_eitID, e2e_eitID, e2e_esuID, e2eFrom, e2eTo) SELECT @id, kdoEntityID, @activity, @kind, "
        "@from, @till FROM kdOsoba WHERE kdoId=@person",
        values);
    return {};
}
