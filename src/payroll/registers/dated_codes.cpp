#include "payroll/registers/dated_codes.h"
#include "payroll/registers/periods.h"

namespace {

constexpr int kTaxReliefs = 300, kLastOwnRelief = 10; // those behind it are for a child

}

QString CheckDatedCode(const DataSet& row, DataSet& codes)
{
    const std::vector<Variant> code = codes.Lookup("cisId", {row.Value("kdc_cisId")}, "cisNumKod;cisObdobiOd;cisObdobiDo");
    if (row.Value("kdc_tcId").ToInt() == kTaxReliefs && code.at(0).ToInt() > kLastOwnRelief && row.Value("kdc_kddId").IsNull())
        return QStringLiteral("Není uvedeno vyživované dítě");

    const Variant from = row.Value("kdcDatumOd"), to = row.Value("kdcDatumDo");
    const int first = std::max(kFirstObdobi, DateToObdobi(from, kFirstObdobi)), last = std::min(kLastObdobi, DateToObdobi(to, kLastObdobi));
    if (last < first) return QStringLiteral("Chybný interval od - do");
    const bool isOffered = code.at(1).ToInt() <= first && last <= code.at(2).ToInt();
    return isOffered ? QString() : QStringLiteral("Chybný druh pro zadané období");
}
