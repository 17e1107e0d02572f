#include "efiling/employer_report/identifiers.h"
#include "base/code_pages.h"
#include "base/error.h"
#include "base/system.h"
#include "base/texts.h"
#include "base/xml_nodes.h"
#include "core/progress.h"
#include "core/query_rows.h"
#include "payroll/registers/visible_people.h"
#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <map>
#include <set>

namespace {

// Both kinds, and what is said of them
struct IdentifierKind {
    const char *table, *key, *column, *month; // the last: of their copies by months
    const char* digits; // how many
    const char *missing, *malformed, *different, *taken;
};
constexpr IdentifierKind kOfPersons{"kdOsoba", "kdoId", "kdoOsobaID", "kdo_obdId", "10", "%s - OIČ není uvedeno",
    "%s - Chybný formát OIČ (%s)", "%s - Nesoulad v OIČ (%s/%s)", "%s - OIČ %s už má jiná osoba"};
constexpr IdentifierKind kOfEmployments{"kdaPracPom", "kdaId", "kdaPpvID", "kda_obdId", "1,22", "%s - ID zaměstnání není uvedeno",
    "%s - Chybný formát ID zaměstnání (%s)", "%s - Nesoulad v ID zaměstnance (%s/%s)", "%s - ID zaměstnání %s už má jiný pracovní poměr"};
constexpr int kBeforeReport = 202600; // months up to there keep what they had

class IdentifierImport {
public:
    IdentifierImport(const IdentifierKind& kind, const IdentifierChoice& choice, const QString& visible)
        : kind_(kind)
        , choice_(choice)
        , visible_(visible)
        , format_(QStringLiteral("^(?=.*[1-9])\\d{%1}$").arg(kind.digits))
    {
        QueryRows rows(
            QStringLiteral("SELECT %1 AS Id, %2 AS Number FROM %3 WHERE ISNULL(%2, '')<>''").arg(kind.key, kind.column, kind.table));
        while (rows.Next()) known_[rows.Int("Id")] = rows.Text("Number");
    }
    // Whose are known is forgotten first.
    void Clear()
    {
        if (!choice_.isWanted || !choice_.clears) return;
        QueryRows rows(QStringLiteral("SELECT %1 AS Id FROM %2 WHERE %3 IS NOT NULL").arg(kind_.key, kind_.table, kind_.column) + visible_);
        while (rows.Next()) {
            known_.erase(rows.Int("Id"));
            cleared_.insert(rows.Int("Id"));
        }
    }
    bool Knows(int owner, const QString& number) const
    {
        const auto known = known_.find(owner);
        return known != known_.end() && known->second == number;
    }
    // Answers what speaks against the field's text; `who` is its owner's label.
    QString Take(int owner, const QString& number, const QString& who)
    {
        if (number.isEmpty()) return FillText(kind_.missing, {who});
        if (!format_.match(number).hasMatch()) return FillText(kind_.malformed, {who, number});
        const auto before = known_.find(owner);
        if (before != known_.end() && before->second == number) return {};
        if (before != known_.end() && (!choice_.replaces || taken_.contains(owner)))
            return FillText(kind_.different, {who, number, before->second});
        taken_[owner] = {number, before == known_.end() ? QString() : before->second, who};
        known_[owner] = number;
        return {};
    }
    // Nobody gets a number that somebody else keeps or gets too: nobody knows whose it is. Answers who would have.
    QStringList GiveBackOthers()
    {
        QStringList findings;
        for (size_t before = taken_.size() + 1; before > taken_.size();) { // what is given back may be somebody else's by now
            before = taken_.size();
            std::map<QString, int> owners;
            for (const auto& [owner, number] : known_) ++owners[number];
            std::erase_if(taken_, [&](const auto& one) {
                const auto& [owner, taken] = one;
                if (owners[taken.number] == 1) return false;
                findings.append(FillText(kind_.taken, {taken.who, taken.number}));
                if (taken.before.isEmpty())
                    known_.erase(owner);
                else
                    known_[owner] = taken.before;
                return true;
            });
        }
        return findings;
    }
    int Count() const { return int(taken_.size()); }
    void Write() const
    {
        std::vector<Variant> cells;
        for (const int owner : cleared_)
            if (!taken_.contains(owner)) cells.insert(cells.end(), {owner, Variant()});
        for (const auto& [owner, taken] : taken_) cells.insert(cells.end(), {owner, taken.number});
        if (cells.empty()) return;
        GetDB().Run("CREATE TABLE #identifiers (owner int NOT NULL PRIMARY KEY, number varchar(50) COLLATE DATABASE_DEFAULT)");
        GetDB().InsertRows("#identifiers", {"owner", "number"}, cells);
        const QString update = QStringLiteral("UPDATE T SET %1=number FROM %2 T INNER JOIN #identifiers ON owner=%3");
        GetDB().Run(update.arg(kind_.column, kind_.table, kind_.key));
        GetDB().Run(update.arg(kind_.column, QStringLiteral("z%1").arg(kind_.table), kind_.key)
            + QStringLiteral(" WHERE %1>%2").arg(kind_.month).arg(kBeforeReport));
        GetDB().Run("DROP TABLE #identifiers");
    }

private:
    struct Taken {
        QString number, before, who;
    };
    const IdentifierKind& kind_;
    const IdentifierChoice& choice_;
    const QString visible_;
    const QRegularExpression format_;
    std::map<int, QString> known_; // as it will be
    std::map<int, Taken> taken_;
    std::set<int> cleared_;
};

// Who works here, as the file names them
struct Register {
    std::map<QString, int> persons; // by number of birth, else of insurance
    std::map<std::pair<int, QString>, std::vector<int>> employments; // of a person and an activity, the latest first
    std::set<QString> activities;

    Register()
    {
        QueryRows people("SELECT kdoId, ISNULL(NULLIF(kdoRodCislo, ''), kdoCisloPojSZ) AS Number FROM kdOsoba WHERE 1=1"
            + VisiblePersonsCondition() + " ORDER BY kdoId");
        while (people.Next()) persons.try_emplace(people.Text("Number"), people.Int("kdoId"));
        persons.erase(QString());
        QueryRows jobs("SELECT kdaId, kda_kdoId, cisKod FROM kdaPracPom INNER JOIN cisCisel ON cisId=kdaDruhCinSoz_cisId WHERE 1=1"
            + VisibleEmploymentsCondition() + " ORDER BY kdaDatVZPV DESC, kdaId DESC");
        while (jobs.Next()) employments[{jobs.Int("kda_kdoId"), jobs.Text("cisKod")}].push_back(jobs.Int("kdaId"));
        QueryRows codes("SELECT cisKod FROM cisCisel WHERE cis_tcId=431");
        while (codes.Next()) activities.insert(codes.Text("cisKod"));
    }
};

}

QString IdentifierColumns::FindFault() const
{
    if (birthNumber == 0 || surname == 0 || firstName == 0) return QStringLiteral("Není uvedena pozice povinné položky *");
    if (!persons.isWanted && !employments.isWanted) return QStringLiteral("Není zaškrtnuta žádné položka k importu");
    for (const IdentifierChoice& choice : {persons, employments})
        if (choice.isWanted && choice.place == 0) return QStringLiteral("Není uvedena pozice importované položky");
    return {};
}

ImportedIdentifiers ImportIdentifiers(const QString& file, const IdentifierColumns& columns)
{
    const QStringList lines = DecodeText(ReadFile(file)).remove('\r').split('\n');
    ImportedIdentifiers imported{.protocol = {FillText("Import %s", {file}), QString()}};
    const auto tell = [&](const QString& finding) {
        if (finding.isEmpty()) return;
        imported.protocol.append(finding);
        ++imported.findings;
    };
    int records = 0;
    GetDB().RunInTransaction([&] {
        const Register known;
        IdentifierImport persons(kOfPersons, columns.persons, VisiblePersonsCondition());
        IdentifierImport employments(kOfEmployments, columns.employments, VisibleEmploymentsCondition());
        persons.Clear();
        employments.Clear();
        StartDetail(int(lines.size()));
        for (int i = columns.headerLines; i < lines.size(); ++i) {
            StepDetail();
            if (lines[i].trimmed().isEmpty()) continue;
            ++records;
            const auto field = [&](int place) { return GetToken(lines[i], place - 1).trimmed(); };
            const QString number = field(columns.birthNumber);
            const QString who = FillText("%s-%s %s", {number, field(columns.firstName), field(columns.surname)});
            const auto person = known.persons.find(QString(number).remove('/'));
            if (person == known.persons.end()) {
                tell(FillText("%s - Rodné číslo nenalezeno v osobách", {who}));
                continue;
            }
            if (columns.persons.isWanted) tell(persons.Take(person->second, field(columns.persons.place), who));
            if (!columns.employments.isWanted) continue;
            const QString identifier = field(columns.employments.place), activity = field(columns.activity);
            const auto jobs = known.employments.find({person->second, activity});
            if (identifier.isEmpty())
                tell(employments.Take(0, identifier, who));
            else if (!known.activities.contains(activity))
                tell(FillText("%s - Nenalezen kód činnosti v číselníku (%s)", {who, activity}));
            else if (jobs == known.employments.end())
                tell(FillText("%s - Kombinace osoby a druhu činnosti nenalezena v pracovních poměrech (%s/%s)", {who, number, activity}));
            else if (std::ranges::none_of(jobs->second, [&](int job) { return employments.Knows(job, identifier); }))
                tell(employments.Take(jobs->second.front(), identifier, who));
        }
        for (IdentifierImport* const kind : {&persons, &employments})
            for (const QString& finding : kind->GiveBackOthers()) tell(finding);
        imported.persons = persons.Count();
        imported.employments = employments.Count();
        if (imported.persons + imported.employments == 0) return false; // what was to be cleared stays, too
        persons.Write();
        employments.Write();
        return true;
    });
    imported.protocol += {QString(),
        FillText(
            "Konec. Počet záznamů k importu %d. Zapsáno OIČ %d, ID zaměstnance %d)", {records, imported.persons, imported.employments})};
    return imported;
}

bool HasIdentifiers(IdentifierOwner owner)
{
    const IdentifierKind& kind = owner == IdentifierOwner::Person ? kOfPersons : kOfEmployments;
    return GetDB().Exists(QStringLiteral("%1 WHERE ISNULL(%2, '')<>''").arg(kind.table, kind.column));
}

QStringList ListIdentifiers(const QString& xmlFile)
{
    constexpr const char* kFields[] = {"RodneCislo", "EvidencniCisloPojistence", "Prijmeni", "Jmeno", "VariabilniSymbol",
        "KodDruhuCinnosti", "NazevDruhuCinnosti", "ZMR", "IdZamestnani", "OIC"};
    const auto isNamed = [](const pugi::xml_node& node, const char* name) { return qstricmp(LocalName(node.name()), name) == 0; };
    const QByteArray bytes = ReadFile(xmlFile);
    pugi::xml_document document;
    if (!document.load_buffer(bytes.constData(), size_t(bytes.size()))) throw Error(QStringLiteral("Soubor %1 není XML.").arg(xmlFile));
    QStringList lines;
    for (const pugi::xml_node& list : document.document_element())
        for (const pugi::xml_node& employee : list) {
            if (!isNamed(list, "Zamestnanci") || !isNamed(employee, "Zamestnanec")) continue;
            QStringList values;
            for (const char* const field : kFields) {
                const pugi::xml_node value = employee.find_child([&](const pugi::xml_node& node) { return isNamed(node, field); });
                values.append(QString::fromUtf8(value.text().get()).trimmed());
            }
            lines.append(values.join(';'));
        }
    return lines;
}

QString SaveIdentifierProtocol(const QStringList& protocol, const QString& file)
{
    const QString name =
        QStringLiteral("%1/ImportIdentifikatoruJMHZ_%2.log").arg(QFileInfo(file).absolutePath(), DateTimeToStamp(DateTime::Now()));
    QFile log(name);
    const QByteArray text = protocol.join("\r\n").toUtf8() + "\r\n";
    if (!log.open(QIODevice::WriteOnly | QIODevice::Truncate, QFile::ReadOwner | QFile::WriteOwner) || log.write(text) != text.size())
        throw Error(QStringLiteral("%1: %2").arg(name, log.errorString()));
    return name;
}
