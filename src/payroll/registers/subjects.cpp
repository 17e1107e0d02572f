#include "payroll/registers/subjects.h"
#include "base/sql_literals.h"
#include "core/fw_data_set.h"
#include "core/query_rows.h"
#include "payroll/registers/bank_details.h"
#include "payroll/registers/person_rules.h"
#include "payroll/registers/references.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr int kUnionFees = 400, kPayeeKinds = 310; // code lists
constexpr char kHomeIban[] = "CZ";

constexpr std::pair<int, const char*> kListsOfTypes[] = {{kHealthInsurer, "insurers"}, {kUnion, "unions"}, {1004, "agencies"}};

// Tables whose rows belong to one subject
constexpr struct {
    const char *table, *key, *subject;
} kParts[] = {{"cisAdresy", "adrId", "adr_subId"}, {"cisUcet", "cucId", "cuc_subId"}};

}

SubjectKind GetSubjectKind(const Variant& subId)
{
    QueryRows row("SELECT sub_tsId, cisNumKod FROM cisSubject LEFT JOIN cisCisel ON cisId=sub_cisId WHERE subId=@id", {{"id", subId}});
    return row.Next() ? SubjectKind{row.Int("sub_tsId"), row.Int("cisNumKod")} : SubjectKind();
}

QString VisibleSubjectsCondition()
{
    const QString persons = VisiblePersonsCondition();
    if (persons.isEmpty()) return {};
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
        subject.SetValue("subZkracNazev", subject.Value("subNazev").ToText().left(shortName.Size));
    }
    if (subject.Value("sub_tsId").ToInt() >= kOutsideSubject && subject.Value("sub_pperId").IsEmpty())
        subject.SetValue("sub_pperId", CreateGuidID());
}

void SubjectSaved(const DataSet& subject)
{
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

void CompleteAccount(DataSet& account)
{
    const auto isChanged = [&](const char* field) { return account.FieldByName(field).IsChanged(); };
    if (IsForeignAccount(account) || std::ranges::none_of(std::array{"cucUcet1", "cucUcet2", "cuc_banId", "cucIBAN"}, isChanged)) return;
    const QString bank = ShdGlob().Lists().Get("banks").GetDataSet().LookupValue("banId", {account.Value("cuc_banId")}, "banKod").ToText();
    const auto text = [&](const char* field) { return account.Value(field).ToText().trimmed(); };
    account.SetValue("cucIBAN", SestavIBAN(text("cucUcet1"), text("cucUcet2"), bank));
}

QString PaymentKindsOf(int payee)
{
    switch (payee) {
    case 0: return QStringLiteral("(cisNumKod < 100)");
    case 10: return QStringLiteral("(cisNumKod > 100) and (cisNumKod < 103)");
    case 20: return QStringLiteral("(cisNumKod > 200) and (cisNumKod < 300)");
    default: return QStringLiteral("(cisNumKod < 0)"); // none
    }
}
