// Reports about insurance and disabled employees, and papers for their offices.
#pragma once
#include "reports/manager/report_procedure.h"

extern const ReportProcedures kDisabledQuota, kDisabledCredit, kPremiums, kInsuranceOverviews, kPremiumDiscounts, kSickness, kSupportPeriods,
    kSicknessOverviews, kIncomeCertificates, kEmployersContributions, kNotices, kClaims;

// What the benefits of the header's months add up to by their kind, into columns that start at 0: "NemocKd", "NemocCastka" ... `which`
// narrows them in SQL: "AND vpn_kdaId IN (..)".
void AddBenefits(TacContainer& r, const ReportRow& totals, const QString& which = {});
// Each figure's sum into the column of its name. `from` stands behind FROM.
void PutSums(TacContainer& r, const ReportRow& row, const std::vector<ReportFigure>& figures, const QString& from);
