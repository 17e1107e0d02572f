/*
 * Lists and edits the rows of kdSrazky that are additions, for one person. GetMasterValue, which
 * the derived classes answer from different sources, feeds both the query and each new row, so a
 * row belongs to the list it was entered in. The chosen code decides whether an amount or a
 * percentage is filled in.
 */
#include "payroll/screens/additions.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/deductions.h"

namespace {

constexpr EditColumn kAdditionColumns[] = {
    Band("Položka"),
    EditColumn{"KodNazLook", "Kód", 300}.Picks("kds_mdkodId", "additionCodes", "KodNazev"),
    {"kdsSplatka", "Částka"},
    {"kdsPocet", "Procento"},
    ValidityBand(),
    {"kdsDatZac", "Datum od"},
    {"kdsDatKonec", "Datum do"},
    EditColumn{"Plati", "Platí"}.ReadOnly(),
    Band("Identifikace / popis"),
    {"kdsEvidCis1", "evid.č.1", 110},
    {"kdsEvidCis2", "evid.č.2", 110},
    {"kdsDoklad", "Doklad / popis", 180},
};

}

TfrmOwnedList::Setup TfrmContainerPripoctyBase::GetSetup() const { return {"Pripocty", "kdSrazky", "kdsId", kAdditionColumns}; }

QString TfrmContainerPripoctyBase::GetSQL() const
{
    return DeductionsSQL(DeductionKind::Addition, KeyText(GetMasterValue())) + ValidityCondition();
}

void TfrmContainerPripoctyBase::MakeLists() { AddList("additionCodes", DeductionCodesSQL(DeductionKind::Addition), "mdkodId"); }

bool TfrmContainerPripoctyBase::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    FwRows().SetAutoCreateUpdateUser({}, {}, "kdsZmeKdo", "kdsZmeKdy");
    return true;
}

FieldUse TfrmContainerPripoctyBase::UseOf(const QString& field, int record) const
{
    if (field != "kdsSplatka" && field != "kdsPocet") return FieldUse::Edited;
    const bool isShare = ValueAt(record, "kds_mdkodId").ToInt() == payroll::codes::kForeignInsuranceByShare;
    // Exactly one of the two is open: kdsPocet for kForeignInsuranceByShare, kdsSplatka for other
    // codes.
    return isShare == (field == "kdsPocet") ? FieldUse::Edited : FieldUse::None;
}

bool TfrmContainerPripoctyBase::CheckBeforePost(DataSet& addition)
{
    // The code is required first, so KontrolaSrazky doesn't run on a row without one.
    return RequireValues({"kds_mdkodId"}) && KontrolaSrazky(addition, Rows().Refusal);
}
