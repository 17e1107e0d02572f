/*
 * Holds the rules for subjects and their bank accounts: who may see a subject, what is filled in
 * when it is stored, what prevents its deletion, and how an IBAN and a Czech account number are
 * kept in agreement. FollowTypedIban works from the IBAN to the number, CompleteAccount from the
 * number to the IBAN. Both ask which fields are changed, so they have to run while the account
 * still knows its changes.
 */
#include "payroll/registers/subjects.h"
#include "base/sql_literals.h"
#include "core/fw_data_set.h"
#include "core/query_rows.h"
#include "payroll/registers/bank_details.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr int kUnionFees = 400, kPayeeKinds = 310; // code lists
constexpr char kHomeIban[] = "CZ";

constexpr std::pair<int, const char*> kListsOfTypes[] = {{kHealthInsurer, "insurers"}, {kUnion, "unions"}, {1004, "agencies"}};

// Tables whose rows belong to one subject
constexpr struct {
    // WhySubjectKept and DeleteSubjectWithParts both walk this table, so a new entry is checked
    // for references and deleted along with its subject.
    const char *table, *key, *subject;
} kParts[] = {{"cisAdresy", "adrId", "adr_subId"}, {"cisUcet", "cucId", "cuc_subId"}};

}

SubjectKind GetSubjectKind(const Variant& subId)
{
    // The left join still finds a subject without an entry in the code list; an unknown subId
    // gives a default SubjectKind.
    QueryRows row("SELECT sub_tsId, cisNumKod FROM cisSubject LEFT JOIN cisCisel ON cisId=sub_cisId WHERE subId=@id", {{"id", subId}});
    return row.Next() ? SubjectKind{row.Int("sub_tsId"), row.Int("cisNumKod")} : SubjectKind();
}

QString VisibleSubjectsCondition()
{
    const QString persons = VisiblePersonsCondition();
    if (persons.isEmpty()) return {};
    // Only persons are restricted; subjects of other types pass by the first half.
    return QStringLiteral(" AND (sub_tsId<>%1 OR EXISTS (SELECT 1 FROM kdOsoba WHERE kdoId=sub_kdoId%2))").arg(kPerson).arg(persons);
}

bool IsSubjectVisible(const Variant& subId)
{
    return GetDB().Exists("cisSubject WHERE subId=@id" + VisibleSubjectsCondition(), {{"id", subId}});
}

int GetCodeListOfSubjects(int type) { return type == kUnion ? kUnionFees : type == kPayee ? kPayeeKinds : 0; }

void CompleteSubject(DataSet& subject)
{
    if (subject.Value("subZkracNazev").ToText().trimmed().isEmpty()) {
        const Field& shortName = subject.FieldByName("subZkracNazev");
        // The name may be longer than this field takes, so it is cut to the field's size.
        subject.SetValue("subZkracNazev", subject.Value("subNazev").ToText().left(shortName.Size));
    }
    if (subject.Value("sub_tsId").ToInt() >= kOutsideSubject && subject.Value("sub_pperId").IsEmpty())
        subject.SetValue("sub_pperId", CreateGuidID());
}

void SubjectSaved(const DataSet& subject)
{
    // The kind is read back from the database, so the subject has to be stored by now.
    const SubjectKind kind = GetSubjectKind(subject.Value("subId"));
    if (kind.type == kPayee && kind.payee == kOtherPayee)
        GetDB().Run("UPDATE cisUcet SET cucDruhPlatce_cisId=NULL WHERE cuc_subId=@id", {{"id", subject.Value("subId")}});
}

void RefreshSubjectLists(int type)
{
    for (const auto& [ofType, list] : kListsOfTypes)
        if (type == ofType) ShdGlob().Lists().Refresh(list);
}

QString WhySubjectKept(const Variant& subId)
{
    QStringList ownColumns;
    bool isReferenced = false;
    for (const auto& part : kParts) {
        // These columns point to the subject too, but their rows go with it, so the last check
        // leaves them out. A reference to one of its addresses or accounts still keeps the
        // subject.
        ownColumns.append(part.subject);
        QueryRows row(QStringLiteral("SELECT %1 FROM %2 WHERE %3=@id").arg(part.key, part.table, part.subject), {{"id", subId}});
        while (!isReferenced && row.Next()) isReferenced = IsReferenced(part.key, row[part.key]);
    }
    return isReferenced || IsReferenced("subId", subId, ownColumns) ? QString(kIsReferenced) : QString();
}

void DeleteSubjectWithParts(TfwDataSet& subjects)
{
    for (const auto& part : kParts)
        subjects.AddSubDataSet(
            TfwDataSet::SubKind::AfterDelete, QStringLiteral("DELETE FROM %1 WHERE %2=#subId#").arg(part.table, part.subject));
}

// Accounts

bool IsForeignAccount(const DataSet& account)
{
    const QString iban = account.Value("cucIBAN").ToText().trimmed();
    return !iban.isEmpty() && !iban.startsWith(QLatin1StringView(kHomeIban), Qt::CaseInsensitive);
}

namespace {

constexpr const char* kNumberFields[] = {"cucUcet1", "cucUcet2", "cuc_banId"};

QString TextIn(const DataSet& account, const char* field) { return account.Value(field).ToText().trimmed(); }

QString IbanOfNumber(const DataSet& account)
{
    const QString bank = ShdGlob().Lists().Get("banks").GetDataSet().LookupValue("banId", {account.Value("cuc_banId")}, "banKod").ToText();
    return SestavIBAN(TextIn(account, "cucUcet1"), TextIn(account, "cucUcet2"), bank);
}

// False: it isn't one of a Czech account.
bool TakeNumber(DataSet& account, const QString& iban)
{
    // Counted from 0, the bank code stands at 4 to 7, the prefix at 8 to 13 and the number at 14
    // to 23. A prefix "000019" is stored as "19", and "000000" as an empty value.
    constexpr int kBank = 4, kPrefix = 8, kNumber = 14, kLength = 24;
    const Variant bank = ShdGlob().Lists().Get("banks").GetDataSet().LookupValue("banKod", {iban.mid(kBank, kPrefix - kBank)}, "banId");
    // Checked before the first SetValue, so a refused IBAN leaves the account number as it was. A
    // bank that isn't in the list is refused too.
    if (iban.size() != kLength || bank.IsNull()) return false;
    const auto part = [&](int from, int to) { // without the zeros that fill it up
        const qint64 digits = iban.mid(from, to - from).toLongLong();
        return digits == 0 ? Variant() : Variant(QString::number(digits));
    };
    account.SetValue("cucUcet1", part(kPrefix, kNumber));
    account.SetValue("cucUcet2", part(kNumber, kLength));
    account.SetValue("cuc_banId", bank);
    return true;
}

}

QString FollowTypedIban(DataSet& account)
{
    // A number counts as typed only when cucUcet2 is filled and one of the three fields has
    // changed.
    const bool hasTypedNumber = !TextIn(account, "cucUcet2").isEmpty()
        && std::ranges::any_of(kNumberFields, [&](const char* field) { return account.FieldByName(field).IsChanged(); });
    QString iban = TextIn(account, "cucIBAN").remove(' ').toUpper();
    if (!account.FieldByName("cucIBAN").IsChanged() || iban.isEmpty()) {
        if (hasTypedNumber && IsForeignAccount(account)) account.SetValue("cucIBAN", {}); // it is a Czech one now
        return {};
    }
    if (!KontrolaIBAN(iban)) return QStringLiteral("Chybný IBAN!");
    // Stored without spaces and in capitals, and only after the check. IsForeignAccount below
    // reads this new value.
    account.SetValue("cucIBAN", iban);
    // When both were typed neither wins: they have to agree, or the account is refused.
    if (hasTypedNumber) return iban == IbanOfNumber(account) ? QString() : QStringLiteral("IBAN neodpovídá číslu účtu!");
    if (!IsForeignAccount(account)) return TakeNumber(account, iban) ? QString() : QStringLiteral("Chybný IBAN!");
    for (const char* field : kNumberFields) account.SetValue(field, {});
    return {};
}

void CompleteAccount(DataSet& account)
{
    const auto isChanged = [&](const char* field) { return account.FieldByName(field).IsChanged(); };
    // An untouched account keeps its IBAN, and so does a foreign one. When the IBAN was erased and
    // the number left, it is worked out again from the number.
    if (!IsForeignAccount(account) && (isChanged("cucIBAN") || std::ranges::any_of(kNumberFields, isChanged)))
        account.SetValue("cucIBAN", IbanOfNumber(account));
}

QString PaymentKindsOf(int payee)
{
    // The bounds are exclusive: payee 10 gets 101 and 102, payee 20 gets 201 to 299.
    switch (payee) {
    case 0: return QStringLiteral("(cisNumKod < 100)");
    case 10: return QStringLiteral("(cisNumKod > 100) and (cisNumKod < 103)");
    case 20: return QStringLiteral("(cisNumKod > 200) and (cisNumKod < 300)");
    default: return QStringLiteral("(cisNumKod < 0)"); // none
    }
}
