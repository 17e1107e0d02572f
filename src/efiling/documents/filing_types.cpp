#include "efiling/documents/filing_types.h"
#include "base/error.h"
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
