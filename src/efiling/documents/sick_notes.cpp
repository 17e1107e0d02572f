/*
 * Reads the office's notifications, finds whose they are, lists them and carries single ones over
 * into sickness documents (mdNemDav). ReadNotifications turns XML into maps keyed by column name;
 * ImportSickNotes converts the values, looks up the employment and stores versions in sszDZDPN and
 * the outcome for each number in sszDPNPolozka, in one transaction. SickNotesSQL shows the newest
 * version of each notification with its document or benefit. FindSickNoteAction judges such a row,
 * and TransferSickNote asks it again inside its transaction before it writes.
 */
#include "efiling/documents/sick_notes.h"
#include "base/code_pages.h"
#include "base/xml_nodes.h"
#include "core/app.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/sickness_documents.h"
#include "payroll/registers/visible_people.h"
#include <QMultiHash>

namespace codes = payroll::codes;

namespace {

// The office's names. An element counts wherever it stands, and whatever its namespace.
struct NoteKind {
    const char* element;
    SickNoteKind kind;
};
constexpr NoteKind kNoteKinds[] = {{"VznikDpnInfo", SickNoteKind::Begin}, {"TrvaniDpnInfo", SickNoteKind::Duration},
    {"UkonceniDpnInfo", SickNoteKind::End}, {"ZmenaDpnInfo", SickNoteKind::Change}, {"StornoDpnInfo", SickNoteKind::Cancellation}};

enum class NoteValue { Text, LongText, Date, Flag };
struct NoteField {
    const char *element, *column;
    NoteValue value = NoteValue::Text;
};
// The column is the key in a Notification and also the column in both sszDZDPN and sszDPNPolozka,
// so a new field needs it in both tables.
constexpr NoteField kNoteFields[] = {{"IdNotifikace", "dpnIdNotifikace"}, {"CisloRozhodnuti", "dpnCisloRozhodnuti"},
    {"DatumVznikuNotifikace", "dpnDatumVznikuNotifikace", NoteValue::Date}, {"IdPripadu", "dpnIdPripadu"},
    {"Vystaveno", "dpnVystaveno", NoteValue::Date}, {"NeschopenOd", "dpnNeschopenOd", NoteValue::Date},
    {"NeschopenDo", "dpnNeschopenDo", NoteValue::Date}, {"Jmeno", "dpnZamJmeno"}, {"Prijmeni", "dpnZamPrijmeni"},
    {"DatumNarozeni", "dpnZamNarozeni", NoteValue::Date}, {"RodneCislo", "dpnZamRC"}, {"DruhCinnosti", "dpnDruhCinn"},
    {"PracovniUraz", "dpnPracUraz", NoteValue::Flag}, {"UrazZavinenyOsobou", "dpnPracUrazOsobou", NoteValue::Flag},
    {"AlkoholDrogy", "dpnDrogy", NoteValue::Flag}, {"LekarNazev", "dpnLekarNazev"}, {"LekarJmeno", "dpnLekarJmeno"},
    {"LekarAdresa", "dpnLekarAdresa"}, {"AdresaPobytu", "dpnZamAdresa"}, {"Vychazky", "dpnVychazky"},
    {"Poznamka", "dpnPoznamka", NoteValue::LongText}, {"Zmena", "dpnZmena", NoteValue::LongText}};

// Walks the tree in document order. A kind's element at depth 2 sets level to 2, and what lies
// deeper belongs to it; the next node at depth 2 or above that is no kind ends it, and everything
// is passed over until another kind comes.
struct NotificationReader : pugi::xml_tree_walker {
    std::vector<Notification> found;
    int level = 0; // of the present one

    bool for_each(pugi::xml_node& node) override
    {
        const QLatin1StringView name(LocalName(node.name()));
        const auto kind = std::ranges::find_if(kNoteKinds, [&](const NoteKind& one) { return name == QLatin1StringView(one.element); });
        if (kind != std::end(kNoteKinds)) {
            // The enum's value is itself the letter kept in dpnTyp; the CASE in SickNotesSQL and
            // the comparisons with "S" and "N" rely on these letters.
            found.push_back({{"dpnTyp", QString(QLatin1Char(char(kind->kind)))}});
            level = depth();
        } else if (depth() <= level) {
            level = std::numeric_limits<int>::max(); // behind it
        } else if (level < std::numeric_limits<int>::max() && !found.empty()) {
            // Nested elements count at any depth below the kind; if a name comes twice, the later
            // text replaces the earlier.
            for (const NoteField& field : kNoteFields)
                if (name == QLatin1StringView(field.element)) found.back()[field.column] = QString::fromUtf8(node.text().get()).trimmed();
        }
        return true;
    }
};

// As its column takes it; throws Error for a date that is none.
Variant ValueOf(const NoteField& field, const Notification& note)
{
    constexpr int kLongest = 255;
    const auto given = note.find(field.column);
    // A missing element and an empty one are both null. That matters for flags: no answer stays
    // null, while any text outside the list below is false.
    if (given == note.end() || given->second.isEmpty()) return {};
    const QString& text = given->second;
    switch (field.value) {
    case NoteValue::Text: return text.left(kLongest);
    case NoteValue::LongText: return text;
    case NoteValue::Flag: return QStringList{"1", "true", "a", "ano"}.contains(text.toLower());
    case NoteValue::Date: break;
    }
    const QDate date = QDate::fromString(text.left(10), Qt::ISODate); // a time may follow
    if (!date.isValid()) throw Error(QStringLiteral("%1: \"%2\" není datum").arg(field.element, text));
    return date;
}

// Whose they are: persons and employments, read once

struct Employed {
    int person = 0, employment = 0; // 0: none that could be meant
    QString activity;
    QDate from, to;
};

// The comparison is exact, so another spelling or letter case of a name finds nobody.
QString IdentityKey(const QDate& born, const QString& surname, const QString& name)
{
    return born.toString(Qt::ISODate) + '|' + surname + '|' + name;
}

class Employees {
public:
    Employees()
    {
        // The left join keeps people without a suitable employment; they come with employment 0,
        // so that a note can at least be given its person. The insurance number goes before the
        // birth number when it is filled in.
        QueryRows rows(
            "SELECT kdoId, kdoPrijmeni, kdoJmeno, kdoDatNar, ISNULL(NULLIF(kdoCisloPojSZ, ''), kdoRodCislo) AS Cislo, kdaId, cisKod, "
            "kdaDatVzPV, kdaDatKonPV FROM kdOsoba LEFT JOIN kdaPracPom ON kda_kdoId=kdoId AND ISNULL(kdaArchiv, 0)=0 AND "
            "ISNULL(kdaBezPPV, 0)=0 LEFT JOIN cisCisel ON cisId=kdaDruhCinSoz_cisId ORDER BY kdaDatVzPV, kdaId");
        while (rows.Next()) {
            const Employed one{
                rows.Int("kdoId"), rows.Int("kdaId"), rows.Text("cisKod"), rows["kdaDatVzPV"].ToDate(), rows["kdaDatKonPV"].ToDate()};
            // QMultiHash gives back the values of a key with the last inserted first. With the
            // rows ordered by the beginning of employment, Find therefore meets the latest
            // employment first; another order in the query would change its choice.
            byNumber_.insert(rows.Text("Cislo"), one);
            byIdentity_.insert(IdentityKey(rows["kdoDatNar"].ToDate(), rows.Text("kdoPrijmeni"), rows.Text("kdoJmeno")), one);
        }
    }
    // The employment that lasted on the day or had ended a week before at most; of several the one that began last.
    Employed Find(const std::map<QString, Variant>& note) const
    {
        constexpr int kDaysAfter = 7;
        // at() throws for a column that is not there, so the row must hold every field, null or
        // not, before Find is called.
        const auto text = [&](const char* column) { return note.at(column).ToText(); };
        const QString number = text("dpnZamRC"), told = text("dpnDruhCinn"), activity = told == "0" ? "1" : told;
        // A cancellation is judged by the first day of the illness, the others by the day when the
        // notification arose.
        const QDate day = note.at(text("dpnTyp") == "N" ? "dpnNeschopenOd" : "dpnDatumVznikuNotifikace").ToDate();
        const auto meant = number.isEmpty()
            ? byIdentity_.values(IdentityKey(note.at("dpnZamNarozeni").ToDate(), text("dpnZamPrijmeni"), text("dpnZamJmeno")))
            : byNumber_.values(number);
        Employed found{};
        for (const Employed& one : meant) { // the last one first
            // The person of the first candidate is kept even if no employment fits; the note is
            // then stored with a person but without an employment.
            if (found.person == 0) found.person = one.person;
            // Employment ended on the 10th: a day up to the 17th still fits, the 18th does not.
            // Without a valid day or a known beginning nothing fits.
            const bool lasted =
                day.isValid() && one.from.isValid() && one.from <= day && (!one.to.isValid() || day <= one.to.addDays(kDaysAfter));
            if (one.employment > 0 && lasted && one.activity == activity) return one;
        }
        return found;
    }

private:
    QMultiHash<QString, Employed> byNumber_, byIdentity_; // the latest value of a key comes first
};

// Rows for one insert, laid end to end in cells. The column names come from the first row, in the
// map's sorted order, so each later row must have exactly the same keys, or its values would slip
// under other columns.
struct StoredNotes {
    std::vector<Variant> cells;
    QStringList columns;
    void Add(const std::map<QString, Variant>& row)
    {
        if (columns.isEmpty())
            for (const auto& [column, value] : row) columns.append(column);
        for (const auto& [column, value] : row) cells.push_back(value);
    }
    void Store(const char* table) const
    {
        if (!cells.empty()) GetDB().InsertRows(table, columns, cells);
    }
};

QStringList Quoted(const std::vector<Notification>& notes)
{
    QStringList ids;
    // Notes without a number are left out. The cut to 255 is the one ValueOf makes, so that the
    // ids agree with those in the tables.
    for (const Notification& note : notes)
        if (const auto id = note.find("dpnIdNotifikace"); id != note.end()) ids.append(GetDB().FormatString(id->second.left(255)));
    return ids;
}

// Somebody may have said by hand whose an earlier version is, and transferred it.
std::map<QString, std::array<Variant, 3>> ReadEarlier(const std::vector<Notification>& notes)
{
    std::map<QString, std::array<Variant, 3>> earlier;
    const QStringList ids = Quoted(notes);
    constexpr int kAtOnce = 500;
    for (int i = 0; i < ids.size(); i += kAtOnce) {
        // Sorted by dpnId, a later version overwrites an earlier one, so the newest assignment and
        // mark remain. 1200 ids take three queries: 500, 500 and 200.
        QueryRows rows("SELECT dpnIdNotifikace, dpn_kdoId, dpn_kdaId, dpnPrevedeno FROM sszDZDPN WHERE dpnIdNotifikace IN ("
            + ids.mid(i, kAtOnce).join(',') + ") ORDER BY dpnId");
        while (rows.Next()) earlier[rows.Text("dpnIdNotifikace")] = {rows["dpn_kdoId"], rows["dpn_kdaId"], rows["dpnPrevedeno"]};
    }
    return earlier;
}

Variant KeyOrNull(int key) { return key > 0 ? Variant(key) : Variant(); }

}

// Well-formed XML without notifications gives an empty list and no error; whether that is
// acceptable is up to the caller. Empty text is not XML and throws.
std::vector<Notification> ReadNotifications(const QString& answer)
{
    pugi::xml_document document;
    const QByteArray text = answer.toUtf8(); // whatever its declaration says
    if (!document.load_buffer(text.constData(), size_t(text.size()), pugi::parse_default, pugi::encoding_utf8))
        throw Error(QStringLiteral("Odpověď není v XML."));
    NotificationReader reader;
    document.traverse(reader);
    return reader.found;
}

ImportedNotes ImportSickNotes(int run)
{
    ImportedNotes result;
    GetDB().RunInTransaction([&] {
        const QString answer = GetDB().Value("SELECT dpnOdpXML1 FROM sszDPNLog WHERE dpnId=@run", {{"run", run}}).ToText();
        const std::vector<Notification> notes = ReadNotifications(answer);
        const Employees employees;
        // Must be read before the DELETE below, which removes this run's own versions together
        // with what was assigned to them by hand.
        const std::map<QString, std::array<Variant, 3>> earlier = ReadEarlier(notes);
        StoredNotes brought, items;
        std::map<QString, std::map<QString, Variant>> itemsById; // a notification may come twice
        for (const Notification& note : notes) {
            std::map<QString, Variant> row{{"dpnTyp", note.at("dpnTyp")}, {"dpn_kdoId", {}}, {"dpn_kdaId", {}}};
            QString problem;
            for (const NoteField& field : kNoteFields) {
                // The null goes in first, so that a value that cannot be read still leaves its
                // column in the row; StoredNotes needs the same columns everywhere.
                row[field.column] = {};
                try {
                    row[field.column] = ValueOf(field, note);
                } catch (const Error& error) {
                    // One bad date does not stop the import: the other fields are still read, and
                    // the note goes among the items with this text but not into sszDZDPN. Of
                    // several problems the last one is kept.
                    problem = error.Text();
                }
            }
            const QString id = row["dpnIdNotifikace"].ToText();
            if (id.isEmpty() && problem.isEmpty()) problem = QStringLiteral("Notifikace nemá číslo");
            if (problem.isEmpty()) {
                const Employed found = employees.Find(row);
                row["dpn_kdoId"] = KeyOrNull(found.person);
                row["dpn_kdaId"] = KeyOrNull(found.employment);
                // Copied before the polo columns join the row, as these belong to the items alone.
                std::map<QString, Variant> version = row;
                version["dpnLog_dpnId"] = run;
                version["dpnPrevedeno"] = {};
                if (const auto known = earlier.find(id); known != earlier.end()) {
                    version["dpnPrevedeno"] = known->second[2];
                    // An employment found now wins over an earlier one; the earlier assignment,
                    // with its person, steps in only when the search found none. The mark of
                    // transfer is taken over in both cases.
                    if (found.employment == 0 && !known->second[1].IsNull()) {
                        version["dpn_kdoId"] = known->second[0];
                        version["dpn_kdaId"] = known->second[1];
                    }
                }
                brought.Add(version);
            }
            row["polo_dpnLogId"] = run;
            row["poloNaimportovano"] = problem.isEmpty();
            row["poloChybaPopis"] = problem.isEmpty() ? Variant() : Variant(problem);
            row["poloDatumImport"] = DateTime::Now();
            // A note without a number gets a key from the present size, such as "3?", so that
            // several of them do not replace each other. With a number, the last of several stays.
            itemsById[id.isEmpty() ? QString::number(itemsById.size()) + '?' : id] = row;
            // Counts notifications, not items: the same number twice in one answer gives two
            // imported and one item.
            ++(problem.isEmpty() ? result.imported : result.failed);
        }
        for (const auto& [id, row] : itemsById) items.Add(row);
        // Clears what an earlier import of this run left, so that it can be repeated. Items
        // without a number are known only by their run; the numbered ones go in the next step.
        GetDB().Run(
            "DELETE FROM sszDZDPN WHERE dpnLog_dpnId=@run; DELETE FROM sszDPNPolozka WHERE polo_dpnLogId=@run AND dpnIdNotifikace IS NULL",
            {{"run", run}});
        // Items with these numbers go whatever run they came from. A failed item of an older run
        // thus disappears once a newer answer brings the same notification.
        RunInParts(Quoted(notes),
            [](const QStringList& part) { return "DELETE FROM sszDPNPolozka WHERE dpnIdNotifikace IN (" + part.join(',') + ')'; });
        brought.Store("sszDZDPN");
        items.Store("sszDPNPolozka");
        // State 9 takes the run off UnfinishedRunsSQL, unless some of its items failed.
        GetDB().Run("UPDATE sszDPNLog SET dpnTyp=0, dpnDatHotovo=GETDATE(), dpnStav=9 WHERE dpnId=@run", {{"run", run}});
        return true;
    });
    return result;
}

// Makes a run whose answer is there from the start, ready for ImportSickNotes. It has no interval,
// so FirstDayToAskFor passes over it. Of a long name the end is kept.
int AddSickNoteFile(const QString& name, const QByteArray& file)
{
    const QString text = DecodeText(file);
    if (ReadNotifications(text).empty()) throw Error(QStringLiteral("V souboru %1 nejsou žádné neschopenky.").arg(name));
    int run = 0;
    GetDB().RunInTransaction([&] {
        GetDB().Run("INSERT INTO sszDPNLog (dpnVrepId, dpnDatum, dpnWho, dpnTyp, dpnOdpXML1) VALUES (@name, GETDATE(), @user, 0, @file)",
            {{"name", name.right(255)}, {"user", GetApp().GetUserLogin()}, {"file", text}});
        run = int(GetDB().GetMaxInt("sszDPNLog", "dpnId"));
        return true;
    });
    return run;
}

// What the user sees of them

namespace {

// A finished document goes when its month is closed; what it paid stays, and shows that it was there.
constexpr char kPaidBenefit[] = "(SELECT MAX(vpnId) FROM vpnDavkyNP WHERE vpn_kdaId=dpn_kdaId AND REPLACE(vpnCisRozhod, ' ', '')="
                                "REPLACE(dpnCisloRozhodnuti, ' ', '') AND %1 AND vpnCisDokl>2000000)";
// Spaces are ignored on both sides, so "A 123" meets "A123". Of several documents the one with the
// highest id counts.
constexpr char kNoteDocument[] = "(SELECT MAX(mdnId) FROM mdNemDav WHERE mdn_kdaId=dpn_kdaId AND REPLACE(mdnCisRozhod, ' ', '')="
                                 "REPLACE(dpnCisloRozhodnuti, ' ', ''))";

// SickNotesSQL looks for the same two words with LIKE; both places must change together.
struct Quarantine { // what a note's text says of it
    bool isQuarantine = false, isIsolation = false;
    explicit Quarantine(const QString& text)
        : isQuarantine(text.contains(QStringLiteral("karanténa"), Qt::CaseInsensitive))
        , isIsolation(text.contains(QStringLiteral("izolace"), Qt::CaseInsensitive))
    {
    }
};

}

QString SickNotesSQL(SickNotesShown shown)
{
    const QString visible = OfVisibleEmployments("dpn_kdaId"); // notes of nobody are for those who see everybody
    // A note without any benefit counts as active, since its missing vpnZlikvid is taken as 0.
    // Each piece begins with AND because it is appended to the WHERE below.
    const char* const settled = shown == SickNotesShown::Active ? " AND ISNULL(vpnZlikvid, 0)=0"
        : shown == SickNotesShown::Settled                      ? " AND vpnZlikvid=1"
                                                                : "";
    return QStringLiteral(R"(SELECT N.*, mdnId, ISNULL(mdnCisDok, vpnCisDokl) AS CisDokl, vpnId, vpnZlikvid,
  CASE dpnTyp WHEN 'S' THEN 'Vznik' WHEN 'C' THEN 'Trvani' WHEN 'E' THEN 'Ukončení' WHEN 'G' THEN 'Změna' WHEN 'N' THEN 'Storno' END AS TypText,
  CASE WHEN LOWER(dpnPoznamka) LIKE '%karanténa%' THEN 'Karanténa' WHEN LOWER(dpnPoznamka) LIKE '%izolace%' THEN 'Izolace' END AS Poznamka
FROM sszDZDPN N LEFT JOIN mdNemDav ON mdnId=%1 LEFT JOIN vpnDavkyNP ON vpnId=%2
WHERE dpnId IN (SELECT MAX(dpnId) FROM sszDZDPN GROUP BY dpnIdNotifikace)%3%4 ORDER BY dpnZamPrijmeni, dpnZamJmeno, dpnCisloRozhodnuti,
  dpnDatumVznikuNotifikace, dpnId)")
        .arg(QString::fromUtf8(kNoteDocument), QString(kPaidBenefit).arg(codes::kSickness.In("vpn_mdkodId")), QString::fromUtf8(settled),
            visible);
}

// The same judgement serves the list and the transfer. Possible are only a beginning without
// document and benefit, and a duration or an end with a document; otherwise the hint says why not.
SickNoteAction FindSickNoteAction(const std::function<Variant(const char*)>& note)
{
    const bool hasDocument = !note("mdnId").IsNull();
    const auto day = [&](const char* column) { return note(column).ToText(); };
    if (note("dpn_kdaId").IsNull()) return {"?", QStringLiteral("Nenalezen pracovní poměr")};
    // An empty type becomes a space, which matches no case and ends at the unknown type below.
    switch (const QString kind = note("dpnTyp").ToText(); SickNoteKind(kind.isEmpty() ? ' ' : kind[0].toLatin1())) {
    case SickNoteKind::Begin:
        if (hasDocument || !note("vpnId").IsNull()) return {"Založit", QStringLiteral("Doklad již existuje")};
        return {"Založit", QStringLiteral("Založit nový doklad"), true};
    case SickNoteKind::Duration:
        if (!hasDocument) return {"Upravit", QStringLiteral("Doklad nenalezen")};
        return {"Upravit", QStringLiteral("Nastavit \"Platit do %1\"").arg(day("dpnVystaveno")), true};
    case SickNoteKind::End:
        if (!hasDocument) return {"Ukončit", QStringLiteral("Doklad nenalezen")};
        return {"Ukončit", QStringLiteral("Ukončit doklad k %1").arg(day("dpnNeschopenDo")), true};
    case SickNoteKind::Change: return {"Opravit", QStringLiteral("Nevím co")};
    case SickNoteKind::Cancellation: return {"Zrušit", QStringLiteral("Zrušte si to sami")};
    }
    return {"?", QStringLiteral("Neznámý typ notifikace")};
}

QString SicknessKindsOfNotesSQL()
{
    // A work injury is not among these, as TransferSickNote takes it from the note's own flag.
    return QStringLiteral(
        "SELECT mdkodId, CONVERT(varchar(10), mdkodId)+' '+mdkodNazev AS KodNazev FROM mdkodZVP WHERE mdkodId IN (%1, %2, %3, %4) "
        "ORDER BY mdkodId")
        .arg(codes::kIllness)
        .arg(codes::kOtherInjury)
        .arg(codes::kOccupationalDisease)
        .arg(codes::kQuarantine);
}

bool TransferSickNote(int note, const std::function<int()>& askCode)
{
    // Relies on the exact beginning of the ORDER BY in SickNotesSQL: if that text changes, nothing
    // is replaced and the query is no longer limited to this note. As it shows newest versions
    // only, an outdated id finds no row.
    const QString query =
        SickNotesSQL(SickNotesShown::All).replace(QStringLiteral(" ORDER BY dpnZam"), QStringLiteral(" AND dpnId=@note ORDER BY dpnZam"));
    const auto read = [&] { return QueryRows(query, {{"note", note}}); };
    QueryRows asked = read();
    if (!asked.Next()) throw Error(QStringLiteral("Neschopenku mezitím někdo zrušil."));
    const Quarantine quarantine(asked.Text("dpnPoznamka"));
    // A work injury goes before quarantine. Isolation chooses no code, so for such a beginning the
    // user is asked. Other types than "S" do not use the code.
    int code = asked.Bool("dpnPracUraz") ? codes::kWorkInjury : quarantine.isQuarantine ? codes::kQuarantine : 0;
    // Asked before the transaction, which so does not stay open while somebody chooses. 0 means
    // that nothing was chosen, and nothing is written.
    if (asked.Text("dpnTyp") == "S" && code == 0) code = askCode();
    if (asked.Text("dpnTyp") == "S" && code == 0) return false;

    GetDB().RunInTransaction([&] {
        QueryRows row = read(); // a colleague may have been faster
        const bool isThere = row.Next();
        // Judged again on the fresh row: if the document has been founded since, this throws
        // "Doklad již existuje" instead of making a second one.
        const SickNoteAction action = isThere ? FindSickNoteAction([&](const char* column) { return row[column]; }) : SickNoteAction{};
        if (!action.isPossible) throw Error(isThere ? action.hint : QStringLiteral("Neschopenku mezitím někdo zrušil."));
        const std::vector<SqlParameter> values{{"document", row["mdnId"]}, {"employment", row["dpn_kdaId"]},
            {"decision", row["dpnCisloRozhodnuti"]}, {"from", row["dpnNeschopenOd"]}, {"to", row["dpnNeschopenDo"]},
            {"who", GetApp().GetUserName().left(40) + " (import)"}};
        // The limit that an earlier note on the duration has set, not one that a clerk has typed
        constexpr char kOwnLimit[] =
            "CASE WHEN mdnOdchNeplOd IN (SELECT DATEADD(day, 1, dpnVystaveno) FROM sszDZDPN WHERE dpnTyp='C' AND "
            "dpnPrevedeno=1 AND dpn_kdaId=@employment AND dpnCisloRozhodnuti=@decision) THEN NULL ELSE mdnOdchNeplOd END";
        switch (SickNoteKind(row.Text("dpnTyp")[0].toLatin1())) {
        case SickNoteKind::Begin: {
            std::vector<SqlParameter> made = values;
            made.insert(made.end(),
                {{"code", code}, {"number", DalsiCisloDokladuND()}, {"alcohol", row["dpnDrogy"]},
                    {"mark", quarantine.isQuarantine || quarantine.isIsolation ? Variant(1) : Variant()}});
            GetDB().Run(
                "INSERT INTO mdNemDav (mdn_kdaId, mdn_mdkodId, mdnCisDok, mdnNemocenOd, mdnNemocenDo, mdnKlVyp, mdnAlkohol, mdnCisRozhod, "
                "mdnZmeKdo, mdnZmeKdy) VALUES (@employment, @code, @number, @from, @to, @mark, @alcohol, LEFT(@decision, 50), @who, "
                "GETDATE())",
                made);
            break;
        }
        case SickNoteKind::Duration: {
            // A note issued on the 14th gives the limit of the 15th. kOwnLimit recognises it by
            // the same added day, so both must be changed together.
            const QDate next = row["dpnVystaveno"].ToDate().addDays(1);
            std::vector<SqlParameter> limited = values;
            limited.push_back({"limit", next});
            // Whoever is well again gets the pay until then, in whatever order the notes are transferred.
            const bool isWithin = next.isValid() && next < ShdGlob().CurrentPeriod().to;
            // In a period ending on the 31st, a note issued on the 20th sets the limit to the 21st
            // while the document has no end, even over a typed one. One issued on the 30th sets
            // none, since the 31st is not before the 31st; it only clears a limit from an earlier
            // note.
            GetDB().Run(
                QStringLiteral("UPDATE mdNemDav SET mdnOdchNeplOd=%1, mdnZmeKdo=@who, mdnZmeKdy=GETDATE() WHERE mdnId=@document")
                    .arg(isWithin ? "CASE WHEN mdnNemocenDo IS NULL THEN @limit ELSE " + QString(kOwnLimit) + " END" : QString(kOwnLimit)),
                isWithin ? limited : values);
            break;
        }
        case SickNoteKind::End:
            // The end makes a limit from a transferred duration note needless: one set to the 15th
            // by a note of the 14th is cleared, a typed 17th stays.
            GetDB().Run(QStringLiteral("UPDATE mdNemDav SET mdnNemocenDo=@to, mdnOdchNeplOd=%1, mdnZmeKdo=@who, mdnZmeKdy=GETDATE() WHERE "
                                       "mdnId=@document")
                            .arg(kOwnLimit),
                values);
            break;
        // Not reached as long as FindSickNoteAction allows just the three kinds above; it catches
        // a kind made possible there without a case here.
        default: throw Error(row.Text("dpnTyp") + QStringLiteral(" - neni hotovo"));
        }
        // In the same transaction as the document, so neither is saved without the other.
        // kOwnLimit looks for this mark, and ReadEarlier hands it on to later versions.
        GetDB().Run("UPDATE sszDZDPN SET dpnPrevedeno=1 WHERE dpnId=@note", {{"note", note}});
        return true;
    });
    return true;
}
