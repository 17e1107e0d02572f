#include "efiling/documents/filing_types.h"
#include "base/error.h"
#include "core/key_lists.h"
#include "efiling/checks.h"
#include "efiling/documents/agreement_incomes.h"
#include "efiling/documents/benefit_claims.h"
#include "efiling/documents/discount_notices.h"
#include "efiling/documents/incapacity_ends.h"
#include "efiling/documents/pension_records.h"
#include "efiling/documents/premium_overview.h"
#include "efiling/documents/registrations.h"
#include "efiling/employer_report/announcements.h"
#include "efiling/employer_report/monthly_filing.h"
#include "efiling/employer_report/registrations.h"
#include "payroll/registers/visible_people.h"

namespace {

constexpr FilingType kTypes[] = {
    {"PVPOJ", "sszPVPoj", "pvpoj", "PVPOJ", WritePremiumOverview, CheckPremiumOverview, 1, kPremiumOverviews, false},
    {"RELDP", "relDP", "rel", "RELDP", WritePensionRecords, CheckPensionRecord, 1500, kPensionRecords},
    {"ONZ", "sszPrihlOdhl", "ssz", "ONZ", WriteRegistrations, CheckRegistration, 1500},
    {"NEMPRI", "sszNemPri", "nempri", "NEM_PRI", WriteNempri20Body, CheckAnnex, 0, kClaimRecords, true, "CSSZ", "nempriVerze='NEMPRI20'",
        "DtSestaveni"},
    {"NEMPRI25", "sszNemPri", "nempri", "NEM_PRI", WriteNempri25Body, CheckNotice, 1500, kClaimRecords, true, "CSSZ",
        "nempriVerze='NEMPRI25'", "DtSestaveni"},
    {"HZUPN", "sszHZUPN", "hzupn", "NEM_PRI", WriteHzupnBody, CheckIncapacityEnd},
    {"OZUSPOJ", "sszOZUSPOJ", "ozuspoj", "OZUSPOJ", WriteOzuspojBody, CheckDiscountNotice, 1},
    {"VPDPP", "sszVPDPP", "vpdpp", "VPDPP", WriteAgreementIncomes, CheckAgreementIncomes},
};
constexpr const FilingType* kOfEmployerReport[] = {&kRegistrations, &kAnnouncements, &kMonthlyReport};

}

const FilingType& LookupFilingType(const QString& code)
{
    const auto isIt = [&](const FilingType& type) { return code.compare(type.code, Qt::CaseInsensitive) == 0; };
    for (const FilingType& type : kTypes)
        if (isIt(type)) return type;
    for (const FilingType* const type : kOfEmployerReport)
        if (isIt(*type)) return *type;
    throw Error(QStringLiteral("Chybný parametr \"%1\"").arg(code));
}

void CheckCorrectedFilings(const QString& table, const std::vector<int>& records)
{
    std::vector<const FilingType*> types(std::begin(kOfEmployerReport), std::end(kOfEmployerReport));
    for (const FilingType& type : kTypes) types.push_back(&type);
    for (const FilingType* const type : types) {
        if (table != QLatin1StringView(type->table) || !type->check) continue;
        const QString ofKind = type->rows ? " AND " + QString(type->rows) : QString();
        std::vector<int> seen;
        for (const QString& key :
            ReadFirstColumn(QStringLiteral("SELECT %1 FROM %2 WHERE %1 IN (%3)").arg(type->Column("Id"), table, KeyTexts(records).join(','))
                + ofKind + OfVisibleEmployments(type->Column("_kdaId").toLatin1())))
            seen.push_back(key.toInt());
        if (!seen.empty()) CheckFilings(*type, seen);
    }
}
