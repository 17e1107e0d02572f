/*
 * Edits the months from which one employment's averages are computed, for the kdaId of the master
 * row, newest month first. Before a row is saved, its month is checked and empty numbers are
 * filled in.
 */
#include "payroll/screens/average_bases.h"
#include "payroll/registers/average_bases.h"

namespace {

constexpr char kMonth[] = "vkp_obdId";
constexpr const char* kNumbers[] = {"vkpPenSOZ", "vkpKdVylouc", "vkpKdProPrum", "vkpPdOdprac", "vkpPdPlacNahr"};

constexpr EditColumn kBaseColumns[] = {
    {kMonth, "Obdobi"},
    {"vkpKlNe", "Vyloučit"},
    {"vkpPenSOZ", "Započitatelný výdělek", 150},
    {"vkpKdVylouc", "Vyloučené dny", 105},
    {"vkpKdProPrum", "Kalendářní dny", 105},
    {"vkpPdOdprac", "Odpracované dny", 115},
    {"vkpPdPlacNahr", "Dny placených náhrad", 145},
};

}

TfrmEditList::Setup TfrmPracPomerPodklPV::GetSetup() const { return {"PodklPV", "vkpPodklPrum", "vkpId", kBaseColumns}; }

QString TfrmPracPomerPodklPV::GetSQL() const
{
    return "SELECT * FROM vkpPodklPrum WHERE vkp_kdaId=" + KeyText(MasterValue("kdaId")) + " ORDER BY vkp_obdId DESC";
}

bool TfrmPracPomerPodklPV::CheckBeforePost(DataSet& base)
{
    const Variant month = base.Value(kMonth);
    if (month.IsNull()) return Refuse(QStringLiteral("Není uvedeno období"), kMonth);
    // The month is checked for a new row or a changed month. Other numbers of an existing row can
    // thus be corrected without its month being judged again.
    if (base.State() == DataSetState::Insert || month != base.FieldByName(kMonth).OldValue())
        if (const QString problem = CheckMonthOfBase(base); !problem.isEmpty()) return Refuse(problem, kMonth);
    // Numbers left empty are stored as 0, not as null.
    for (const char* number : kNumbers)
        if (base.Value(number).IsNull()) base.SetValue(number, 0);
    return true;
}
