/*
 * Prepares, checks, completes and deletes the records of persons. A new record gets its defaults
 * from StartPerson; on a post CompletePerson checks the unique numbers, tidies the fields, draws
 * the key, hands the changes on and fills the columns of the joined tables. The checks return
 * texts for the user and write nothing. Deletion takes two steps: PreparePersonDeletion lists what
 * would go, and DeletePerson compares that list with a fresh one before it deletes. kdOsobaId
 * holds the last key given out, which DrawPersonId raises and DeletePerson keeps from falling
 * back.
 */
#include "payroll/registers/person_rules.h"
#include "base/sql_literals.h"
#include "core/query_rows.h"
#include "payroll/registers/birth_numbers.h"
#include "payroll/registers/entities.h"
#include "payroll/registers/repeated_values.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/stored_documents.h"
#include "payroll/registers/visible_people.h"
#include <algorithm>

namespace {

constexpr int kPersonSubject = 1; // sub_tsId
constexpr const char* kMandatory[] = {"kdoOsCis", "kdoPrijmeni", "kdoJmeno", "kdoDatNar", "kdoPohlavi"};
constexpr const char* kNameParts[] = {"kdoPrijmeni", "kdoJmeno", "kdoTitul", "kdoTitulZa"};

struct UniqueNumber {
    const char* field;
    const char* condition;
    const char* problem;
};
// Each condition expects @value in the form that CheckPersonNumber gives it: a whole number for
// kdoOsCis, lower case for kdoNickName. CheckPerson reports the first clash in this order.
constexpr UniqueNumber kUnique[] = {
    {"kdoOsCis", "kdoOsCis=@value", "Zadané osobní číslo již existuje v seznamu"},
    {"kdoRodCislo", "kdoRodCislo=@value", "Osoba s uvedeným rodným číslem je již zařazena v seznamu osob !"},
    {"kdoNickName", "LOWER(kdoNickName)=@value", "Zadaná přezdívka již existuje v seznamu"},
};

// Column of the subject or the entity, and whose value it repeats.
constexpr const char* kCopies[][2] = {{"sub_kdoId", "kdoId"}, {"sub_pperId", "kdoEntityID"}, {"subPojKod", "kdoOsCis"},
    {"subNazev", "kdoInternalName"}, {"eitID", "kdoEntityID"}, {"eitCode", "kdoRodCislo"}, {"eitName", "kdoInternalName"}};

// In this order: what others refer to comes last. @id is the kdoId, @entity the kdoEntityID.
struct Dependent {
    const char* table;
    const char* condition;
    const char* label; // nullptr: nothing to tell the user
};
#define OF_SUBJECT " IN (SELECT subId FROM cisSubject WHERE sub_kdoId=@id)"
// Conditions that look through another table need its rows to be there still: pEtchMesSazby goes
// before pEmtChanges, addresses and accounts before cisSubject. Otherwise the subquery would find
// nothing and the rows would stay behind.
constexpr Dependent kDependents[] = {
    {"ei2ei", "e2eParent_eitId=@entity AND e2e_esuid=5327", "Činnosti osoby"},
    {"pZpusobEvid", "zpe_kdoId=@id", "Způsobilosti (evidence)"},
    {"pZpusobObj", "zpo_kdoId=@id", "Způsobilosti (objednávky)"},
    {"kdcKdZmeny", "kdc_kdoId=@id", "Důchod/ZPS/Daňové slevy"},
    {"kddRodPrisl", "kdd_kdoId=@id", "Vyživované děti"},
    {"kdZmenyPoj", "kdzp_kdoId=@id", "Hlášení zdrav.poj."},
    {"kdSrazky", "kds_kdoId=@id", "Srážky/Přípočty"},
    {"cisAdresy", "adr_subId" OF_SUBJECT, "Adresy"},
    {"cisUcet", "cuc_subId" OF_SUBJECT, "Bankovní účty"},
    {"rdaRokVyrDan", "rda_kdoId=@id", "Příjmy z jiných zaměstnání"},
    {"pHistory", "pph_kdoId=@id", "Průběh zaměstnání"},
    {"kduUkonceni", "kdu_kdoId=@id", nullptr},
    {"pInfo2Entity", "pie_kdoId=@id", "Osobní evidence (Výhody/Závazky..."},
    {"pEtchMesSazby", "etms_etchId IN (SELECT etchId FROM pEmtChanges WHERE etch_kdoId=@id)", nullptr},
    {"pEmtChanges", "etch_kdoId=@id", "Řízení pracovních poměrů"},
    {"EntityItem", "eitId=@entity AND eit_entId=3312", nullptr},
    {"cisSubject", "sub_kdoId=@id", nullptr},
    {"kdOsoba", "kdoId=@id", nullptr},
};
#undef OF_SUBJECT

QString Trimmed(const DataSet& record, const char* field) { return record.Value(field).ToText().trimmed(); }

// A new person has none yet: one drawn by a post that failed may belong to somebody else by now.
Variant SavedId(const DataSet& person) { return person.State() == DataSetState::Insert ? 0 : person.Value("kdoId").ToInt(); }

void Set(DataSet& record, const char* field, const Variant& value)
{
    if (!record.Value(field).IsSame(value)) record.SetValue(field, value);
}

// The row that keeps the last key holds off everybody else who wants one.
int DrawPersonId()
{
    // One above both the last key given out and the highest in use: with kdiLast 500 and
    // MAX(kdoId) 498 the new key is 501. Reading kdOsoba as well covers a counter that lags
    // behind.
    GetDB().Run("UPDATE kdOsobaId SET kdiLast=1+(SELECT MAX(used) FROM (SELECT kdiLast AS used FROM kdOsobaId UNION ALL"
                " SELECT MAX(kdoId) FROM kdOsoba) Ids)");
    return int(GetDB().Value("SELECT kdiLast FROM kdOsobaId").ToInt());
}

}

// The record

void StartPerson(DataSet& person)
{
    const std::pair<const char*, Variant> values[] = {{"kdoEntityID", CreateGuidID()}, {"kdoPohlavi", "M"}, {"kdo_czemKod", "CZ"},
        {"sub_tsId", kPersonSubject}, {"eit_entID", entity::kPerson}, {"eitFrom", kAlwaysFrom}, {"eitTo", kAlwaysTill}, {"eitValid", true}};
    for (const auto& [field, value] : values)
        if (person.Value(field).IsNull()) person.SetValue(field, value);
    constexpr std::pair<const char*, int> kCodes[] = {{"kdoZvVzp_cisId", 410}, {"kdoZvSoz_cisId", 415}, {"kdoVztahPpd_cisId", 240}};
    // An answer of 0 leaves the field empty instead of storing 0 as a key.
    for (const auto& [field, list] : kCodes)
        if (const int usual = ShdGlob().FindCodeListId(list, 1); usual && person.Value(field).IsNull()) person.SetValue(field, usual);
}

QString ComposeInternalName(const DataSet& person)
{
    QString name = Trimmed(person, "kdoPrijmeni");
    if (const QString first = Trimmed(person, "kdoJmeno"); !first.isEmpty()) name += ' ' + first;
    for (const char* field : {"kdoTitul", "kdoTitulZa"})
        if (const QString title = Trimmed(person, field); !title.isEmpty()) name += ", " + title;
    return name;
}

bool NameNeedsUpdate(const DataSet& person)
{
    const auto changed = [&](const char* field) { return person.FieldByName(field).IsChanged(); };
    // An empty internal name is left to TidyPerson, and one changed in the same edit is respected.
    // Otherwise a surname changed from Novák to Dvořák makes "Novák Jan" differ from the composed
    // "Dvořák Jan", and the answer is true.
    return !Trimmed(person, "kdoInternalName").isEmpty() && !changed("kdoInternalName")
        && std::any_of(std::begin(kNameParts), std::end(kNameParts), changed)
        && person.Value("kdoInternalName").ToText() != ComposeInternalName(person);
}

void FollowBirthNumber(DataSet& person, const QString& field)
{
    const bool own = field == QLatin1StringView("kdoRodCislo");
    const QString number = person.Value(field).ToText().trimmed();
    QDate born;
    // Without a readable number the birthday and the sex stay as they were entered.
    if (number.isEmpty() || !RodneCisloToDate(number, born)) return;
    Set(person, own ? "kdoDatNar" : "kdoManDatNar", born);
    if (own) Set(person, "kdoPohlavi", IsFemaleRodneCislo(number) ? "F" : "M");
}

void TidyPerson(DataSet& person)
{
    const auto tidy = [&](const char* field, const QString& text) { Set(person, field, text.isEmpty() ? Variant() : Variant(text)); };
    tidy("kdoRodCislo", Trimmed(person, "kdoRodCislo"));
    // Stored in lower case, the form in which CheckPersonNumber looks for it.
    tidy("kdoNickName", Trimmed(person, "kdoNickName").toLower());
    if (Trimmed(person, "kdoRodJmeno").isEmpty()) tidy("kdoRodJmeno", Trimmed(person, "kdoPrijmeni"));
    if (Trimmed(person, "kdoInternalName").isEmpty()) tidy("kdoInternalName", ComposeInternalName(person));
}

// What is wrong

QStringList MissingInPerson(const DataSet& person)
{
    QStringList missing;
    // A 0 counts as missing too, so it is not accepted as a kdoOsCis.
    for (const char* field : kMandatory)
        if (Trimmed(person, field).isEmpty() || Trimmed(person, field) == "0") missing.append(field);
    return missing;
}

QString CheckPersonNumber(const DataSet& person, const QString& field, const Variant& value)
{
    const QString text = value.ToText().trimmed();
    const auto rule = std::find_if(std::begin(kUnique), std::end(kUnique), [&](const UniqueNumber& one) { return field == one.field; });
    if (text.isEmpty() || rule == std::end(kUnique)) return {};
    // The person's own row is left out by its key, so an unchanged number is no clash. For a new
    // person SavedId gives 0, as there is no row to leave out.
    const bool isTaken = GetDB().Exists(QStringLiteral("kdOsoba WHERE %1 AND kdoId<>@id").arg(rule->condition),
        {{"value", field == "kdoOsCis" ? Variant(value.ToInt()) : Variant(field == "kdoNickName" ? text.toLower() : text)},
            {"id", SavedId(person)}});
    return isTaken ? QString::fromUtf8(rule->problem) : QString();
}

QString CheckPerson(const DataSet& person)
{
    for (const UniqueNumber& rule : kUnique)
        if (const QString problem = CheckPersonNumber(person, rule.field, person.Value(rule.field)); !problem.isEmpty()) return problem;
    return {};
}

QString EmploymentWithNumber(const Variant& number)
{
    return GetDB()
        .Value("SELECT CONVERT(VARCHAR, kdoOsCis)+' '+kdoInternalName FROM kdOsoba, kdaPracPom WHERE "
               "kda_kdoId=kdoId AND kdaCisPrac=@number",
            {{"number", number.ToInt()}})
        .ToText();
}

QString SameBirthday(const DataSet& person)
{
    // The question is asked only without a birth number, which has its own check for repeats, and
    // only when the birthday was touched.
    if (!Trimmed(person, "kdoRodCislo").isEmpty() || !person.FieldByName("kdoDatNar").IsChanged()) return {};
    QStringList people;
    for (QueryRows other("SELECT kdoOsCis, kdoPrijmeni, kdoJmeno FROM kdOsoba WHERE kdoId<>@id AND kdoDatNar=@born",
             {{"id", SavedId(person)}, {"born", person.Value("kdoDatNar")}});
         other.Next();)
        people.append("\r\n " + other.Text("kdoOsCis") + ' ' + other.Text("kdoPrijmeni") + ' ' + other.Text("kdoJmeno"));
    if (people.isEmpty()) return {};
    return QStringLiteral("Nalezeno shodné datum narození u\r\n%1\r\n\r\nPotvrdit ???").arg(people.join(' '));
}

QString IsSurnameCorrected(const DataSet& person)
{
    const QString former = person.FieldByName("kdoPrijmeni").OldValue().ToText().trimmed();
    if (former.isEmpty() || former == Trimmed(person, "kdoPrijmeni")) return {};
    // Old values decide, because the same edit may have altered both names. The question has a
    // point only if the former surname was also the birth surname or stands in zkdOsoba: with both
    // names "Novak" before, a change to "Novák" asks about the birth surname too.
    const bool wasBornSo = person.FieldByName("kdoRodJmeno").OldValue().ToText().trimmed() == former;
    if (!wasBornSo && !GetDB().Exists("zkdOsoba WHERE kdoId=@id AND kdoPrijmeni=@former", {{"id", SavedId(person)}, {"former", former}}))
        return {};
    return QStringLiteral("Bylo příjmení „%1“ zapsáno chybně?\r\n\r\nAno: opraví se i %2uzavřené měsíce.\r\nNe: příjmení se změnilo, třeba "
                          "sňatkem.")
        .arg(former, wasBornSo ? QStringLiteral("rodné příjmení a ") : QString());
}

// Writing

bool CompletePerson(DataSet& person, QString& refusal, bool isSurnameCorrected)
{
    refusal = CheckPerson(person); // others may have been quicker
    if (!refusal.isEmpty()) return false;
    TidyPerson(person); // not before: names worked out for a refused record would outlive their correction
    if (person.State() == DataSetState::Insert) {
        // The key must be there before the loop over kCopies, which passes it on to sub_kdoId. It
        // is drawn in the post's transaction, so a rollback takes the raised counter back as well.
        person.SetValue("kdoId", DrawPersonId());
        person.SetValue("subId", {}); // a row of his own
    }
    PassOnChanges(person, isSurnameCorrected);
    // Last, because the copies repeat what was only just set, such as the drawn kdoId or the
    // kdoInternalName from TidyPerson. Columns that already read the same are not assigned again.
    for (const auto& [copy, field] : kCopies)
        if (const Variant value = person.Value(field); person.Value(copy).ToText() != value.ToText()) person.SetValue(copy, value);
    return true;
}

void ChangePersonStatus(const std::vector<Variant>& entityIds, const Variant& status)
{
    QStringList ids;
    for (const Variant& id : entityIds) ids.append(GetDB().FormatVariant(id));
    if (ids.isEmpty()) return;
    // Rows that have the status already are not touched. NULL needs its own test: NULL<>@status is
    // not true in SQL, so people without a status would be skipped.
    GetDB().Run("UPDATE kdOsoba SET kdo_ppsID=@status WHERE kdoEntityID IN (" + ids.join(',')
            + ") AND (kdo_ppsID<>@status OR kdo_ppsID IS NULL)" + VisiblePersonsCondition(),
        {{"status", status}});
}

namespace {
// Gives both keys that the conditions in kDependents use. The entity's stands last, where
// DeletePerson takes it with keys.back(). An unknown person and one whom the user may not see end
// in the same error.
std::vector<SqlParameter> KeysOf(const Variant& kdoId)
{
    QueryRows found("SELECT kdoEntityID FROM kdOsoba WHERE kdoId=@id" + VisiblePersonsCondition(), {{"id", kdoId}});
    if (!found.Next()) throw Error(QStringLiteral("Osoba nebyla nalezena."));
    return {{"id", kdoId}, {"entity", found["kdoEntityID"]}};
}

}

// An extension may still be without its table.
void DeleteOwnFields(int kind, const Variant& key)
{
    for (QueryRows table("SELECT TABLE_NAME FROM INFORMATION_SCHEMA.TABLES WHERE TABLE_NAME IN (SELECT eexTableName FROM "
                         "EntityExtenders WHERE eex_entID=@type)",
             {{"type", kind}});
         table.Next();)
        GetDB().Run("DELETE FROM " + GetDB().QuoteName(table.Text("TABLE_NAME")) + " WHERE ID=@key", {{"key", key}});
}

PersonDeletion PreparePersonDeletion(const Variant& kdoId)
{
    const std::vector<SqlParameter> keys = KeysOf(kdoId);
    PersonDeletion deletion;
    deletion.allowed = !GetDB().Exists("kdaPracPom WHERE kda_kdoId=@id", keys);
    for (const Dependent& dependent : kDependents) {
        // Kinds without a label are deleted all the same, but not counted for the user. An
        // employment forbids the deletion, so then no counting is needed.
        if (!deletion.allowed || !dependent.label) continue;
        const qint64 rows =
            GetDB().Value(QStringLiteral("SELECT COUNT(*) FROM %1 WHERE %2").arg(dependent.table, dependent.condition), keys).ToInt();
        // Each line carries its count, as in "Adresy (2)", so DeletePerson notices a changed
        // number of rows as well as a new kind.
        if (rows > 0) deletion.dependents += QStringLiteral("\r\n%1 (%2)").arg(dependent.label).arg(rows);
    }
    deletion.dependents += ValidDocuments("fstParentId", kdoId);
    return deletion;
}

bool DeletePerson(const Variant& kdoId, const PersonDeletion& confirmed)
{
    return GetDB().RunInTransaction([&] {
        // Listed afresh inside the transaction. If a third address was added after the user
        // confirmed "Adresy (2)", the texts differ and nothing is deleted.
        const PersonDeletion now = PreparePersonDeletion(kdoId);
        if (!now.allowed || now.dependents != confirmed.dependents) return false;
        // Keeps the key from being given out again. If person 520 is the highest and kdiLast is
        // 500, the deletion would let DrawPersonId start again below 520; now the next key is at
        // least 521.
        GetDB().Run("UPDATE kdOsobaId SET kdiLast=@id WHERE kdiLast<@id", {{"id", kdoId}});
        // Read before the loop, whose last statement removes the row of kdOsoba that they come
        // from.
        const std::vector<SqlParameter> keys = KeysOf(kdoId);
        DeleteOwnFields(entity::kPerson, keys.back().value);
        for (const Dependent& dependent : kDependents)
            GetDB().Run(QStringLiteral("DELETE FROM %1 WHERE %2").arg(dependent.table, dependent.condition), keys);
        return true;
    });
}
