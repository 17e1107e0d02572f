/*
 * Edits benefits by month; the base class has the columns, the code list and the checks, and the
 * derived list picks one person's rows by kdoId. Before saving, the mandatory fields are checked
 * together, then the amount is computed from count and rate where that applies.
 */
#include "payroll/screens/benefits.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/wage_code_inputs.h"

namespace {

constexpr EditColumn kBenefitColumns[] = {
    EditColumn{"KodNazevLook", "Benefit", 260}.Picks("rdnb_mdkodId", "benefitCodes", "KodNazev"),
    EditColumn{"ObdobiLook", "Období", 80}.Picks("rdnb_obdId", "periods", "Obdobi"),
    {"rdnbPocet", "Počet"},
    {"rdnbSazba", "Sazba"},
    {"rdnbPen", "Částka"},
    {"rdnbPopis", "Popis"},
    EditColumn{"RokLook", "Rok", 60}.Picks("rdnb_obdId", "periods", "obd_rokId").ReadOnly(),
    {"rdnbCisDavky", "Dávka"},
};
constexpr std::pair<const char*, const char*> kMandatoryInBenefits[] = {
    {"rdnb_kdoId", "Zaměstnanec"}, {"rdnb_mdkodId", "Benefit"}, {"rdnb_obdId", "Období"}};

}

TfrmEditList::Setup TfrmContainerBenefityBase::GetSetup() const { return {"Benefity", "rdnBenefity", "rdnbId", kBenefitColumns}; }

void TfrmContainerBenefityBase::MakeLists() { AddList("benefitCodes", EnteredWageCodesSQL(QStringLiteral("mdkodTyp=5")), "mdkodId"); }

bool TfrmContainerBenefityBase::CheckBeforePost(DataSet& benefit)
{
    QString missing;
    const char* first = nullptr;
    for (const auto& [field, caption] : kMandatoryInBenefits) {
        if (!benefit.Value(field).IsNull()) continue;
        // Focus goes to the first empty field, though the message names all that are empty.
        if (!first) first = field;
        missing += QStringLiteral(", \"%1\"").arg(QString::fromUtf8(caption));
    }
    if (first) return Refuse(QStringLiteral("Položka %1 musí být vyplněna!").arg(missing.mid(1)), first);
    const Field &count = benefit.FieldByName("rdnbPocet"), &rate = benefit.FieldByName("rdnbSazba");
    const double amount = count.Value().ToDouble() * rate.Value().ToDouble();
    // A count of 3 and a rate of 50 give 150. The amount is replaced when one of the two was
    // changed and the product isn't 0, so an amount entered without count or rate survives.
    if (amount != 0 && (count.IsChanged() || rate.IsChanged())) benefit.SetValue("rdnbPen", amount); // another amount may stand there
    return true;
}

QString TfrmOsobaBenefity::GetSQL() const { return "SELECT * FROM rdnBenefity WHERE rdnb_kdoId=" + KeyText(MasterValue("kdoId")); }

void TfrmOsobaBenefity::InitNewRow(DataSet& benefit)
{
    benefit.SetValue("rdnb_kdoId", MasterValue("kdoId"));
    // A new row starts in the current period, and the user may pick another.
    benefit.SetValue("rdnb_obdId", ShdGlob().CurrentPeriod().obdId);
}
