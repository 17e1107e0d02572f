/*
 * Lists and edits the codes that a person or one of his employments holds for a span of time. The
 * derived class names the code list and the owner; these two filter the query, fill a new row and
 * choose which codes can be picked. A row that passes its checks hands its owner to PassOnEntry
 * before it is posted, and a deleted one does so before it goes.
 */
#include "payroll/screens/dated_codes.h"
#include "payroll/registers/dated_codes.h"
#include "payroll/registers/repeated_values.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr EditColumn kCodeColumns[] = {
    Band("Položka"),
    EditColumn{"CisKodLook", "Kód"}.Picks("kdc_cisId", "codes", "cisKod").Hidden(),
    EditColumn{"CisNumKodLook", "Číselný kód"}.Picks("kdc_cisId", "codes", "cisNumKod").Hidden(),
    EditColumn{"CisLook", "Druh", 300}.Picks("kdc_cisId", "codes", "cisPopis"),
    ValidityBand(),
    {"kdcDatumOd", "Platí od"},
    {"kdcDatumDo", "Platí do"},
    EditColumn{"Plati", "Platí"}.ReadOnly(),
    Band("Identifikace / popis"),
    {"kdcPopis", "Komentář", 300},
};

// The inner select renames kdcId to pl_kdcId, so that the join condition stays unambiguous. Plati
// is 1 for Platnost 1 and 0 for another value or null.
constexpr char kDatedCodesSQL[] =
    "SELECT kdc.*, Platnost, CONVERT(BIT, CASE Platnost WHEN 1 THEN 1 ELSE 0 END) AS Plati FROM kdcKdZmeny kdc INNER JOIN (SELECT kdcId AS "
    "pl_kdcId, dbo.acfPlatnost(kdcDatumOd, kdcDatumDo, %1) AS Platnost FROM kdcKdZmeny) pl ON kdcId=pl_kdcId WHERE kdc_tcId=%2 AND "
    "kdc_kdoId=%3";

}

TfrmOwnedList::Setup TfrmKdcZmenyBase::GetSetup() const { return {"KdcZmeny", "kdcKdZmeny", "kdcId", kCodeColumns}; }

QString TfrmKdcZmenyBase::GetSQL() const
{
    const MasterValues master = GetMasterValues();
    // With no employment the condition is left out, so rows tied to the person's employments are
    // listed too.
    const QString ofEmployment = master.employment.IsNull() ? QString() : " AND kdc_kdaId=" + KeyText(master.employment);
    return QString(kDatedCodesSQL).arg(ShdGlob().CurrentPeriod().obdId).arg(GetCodeListType()).arg(KeyText(master.person)) + ofEmployment
        + ValidityCondition();
}

bool TfrmKdcZmenyBase::InitForm(const TfwParams& params)
{
    if (!TfrmOwnedList::InitForm(params)) return false;
    // This has to run before the deletion, while kdc_kdoId can still be read from the row.
    Rows().BeforeDelete = [](DataSet& row) {
        PassOnEntry(row, row.Value("kdc_kdoId"));
        return true;
    };
    return true;
}

void TfrmKdcZmenyBase::MakeLists() { AddList("codes", CodeListSQL(GetCodeListType()), "cisId"); }

void TfrmKdcZmenyBase::InitNewRow(DataSet& row)
{
    const MasterValues master = GetMasterValues();
    row.SetValue("kdc_kdoId", master.person);
    row.SetValue("kdc_kdaId", master.employment);
    row.SetValue("kdc_tcId", GetCodeListType());
}

bool TfrmKdcZmenyBase::PrepareCalledForm(FormCall& call)
{
    if (call.fieldName.compare(QLatin1StringView("kdc_cisId"), Qt::CaseInsensitive) != 0) return TfrmOwnedList::PrepareCalledForm(call);
    call.handler.SetMasterValue("TypCis", GetCodeListType());
    return call.handled = true;
}

void TfrmKdcZmenyBase::FieldChanged(Field& field)
{
    if (field.Name() == "kdc_cisId") CodeChanged(field);
}

bool TfrmKdcZmenyBase::CheckBeforePost(DataSet& row)
{
    DataSet& codes = GetList("codes").GetDataSet();
    // Clearing comes before RequireValues, so a code from another list is refused as a missing
    // one.
    if (codes.Lookup("cisId", {row.Value("kdc_cisId")}, "cisId").empty()) row.SetValue("kdc_cisId", {}); // of another list: none
    if (!RequireValues({"kdc_cisId"})) return false;
    const QString problem = CheckDatedCode(row, codes);
    if (!problem.isEmpty()) return Refuse(problem);
    PassOnEntry(row, row.Value("kdc_kdoId"));
    return true;
}
