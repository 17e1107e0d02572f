#include "imports/data_types.h"
#include "base/error.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/deductions.h"
#include "payroll/registers/shared_data.h"

namespace {

namespace codes = payroll::codes;

const QString kOnlyZeros = QStringLiteral("Řádek obsahuje pouze nulové hodnoty.");

void Copy(const ImportRow& from, ImportRow& into, std::initializer_list<const char*> fields)
{
    for (const char* name : fields)
        if (const int field = from.schema.Find(name); from.schema.Imports(field)) into.Set(field, from.Get(field));
}

bool AreZero(const ImportRow& row, std::initializer_list<const char*> fields)
{
    return std::ranges::all_of(fields, [&](const char* field) { return row.Get(field).ToDouble() == 0; });
}

QString WritePieceWork(const ImportRow& from, const WageCodeInputs&, ImportRow& into)
{
    Copy(from, into, {"mdvSazba", "mdvVykon"});
    if (AreZero(into, {"mdvVykon"})) return QStringLiteral("Řádek obsahuje nulový výkon.");
    if (AreZero(into, {"mdvSazba"})) into.Set("mdvSazba", 1);
    return {};
}

QString WriteMonthlyData(const ImportRow& from, const WageCodeInputs& code, ImportRow& into)
{
    for (const char* field : {"mdaDny", "mdaHod", "mdaPenRuc", "mdaOd", "mdaDo", "mdaSpocit", "mdaPoznamka"})
        if (code.Takes(field)) Copy(from, into, {field});
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    if (customer.importsByCategory && code.code == codes::kOtherWork) into.Set("mdaSpocit", true);
    if (customer.importsEmptyPremiums && codes::kPremiumKinds.Has(code.code)) return {};
    const bool isEmpty = AreZero(into, {"mdaDny", "mdaHod", "mdaPenRuc"}) && into.Get("mdaOd").IsNull() && into.Get("mdaDo").IsNull();
    return isEmpty ? kOnlyZeros : QString();
}

// By the rule of deductions that are typed.
QString CheckDeduction(const ImportRow& row)
{
    MemTable deduction;
    deduction.Define({{"kds_mdkodId", FieldType::Integer}, {"kdsDatZac", FieldType::DateTime}, {"kdsDatKonec", FieldType::DateTime},
        {"kdsZvPrisp_cisId", FieldType::Integer}, {"kdsSplatka", FieldType::Float}, {"kdsSplatkaM", FieldType::Float}});
    deduction.Open();
    deduction.Append();
    for (int field = 0; field < deduction.FieldCount(); ++field) {
        Field& one = deduction.GetField(field);
        one.SetValue(row.Get(one.Name().toLatin1().constData()));
    }
    QString refusal;
    return KontrolaSrazky(deduction, refusal) ? QString() : refusal;
}

QString WriteDeduction(const ImportRow& from, const WageCodeInputs& code, ImportRow& into)
{
    if (code.hours) Copy(from, into, {"kdsPocet"});
    Copy(from, into, {"kdsSplatka", "kdsSplatkaM", "kdsDatZac", "kdsDatKonec"});
    return AreZero(into, {"kdsSplatka", "kdsSplatkaM", "kdsPocet"}) ? kOnlyZeros : CheckDeduction(into);
}

QString WriteBenefit(const ImportRow& from, const WageCodeInputs&, ImportRow& into)
{
    Copy(from, into, {"rdnbPocet", "rdnbSazba", "rdnbPen"});
    const double amount = into.Get("rdnbPocet").ToDouble() * into.Get("rdnbSazba").ToDouble();
    if (amount != 0) into.Set("rdnbPen", amount);
    return AreZero(into, {"rdnbPocet", "rdnbSazba", "rdnbPen"}) ? kOnlyZeros : QString();
}

QString WriteAddition(const ImportRow& from, const WageCodeInputs&, ImportRow& into)
{
    Copy(from, into, {"kdsSplatka", "kdsDatZac", "kdsDatKonec"});
    return AreZero(into, {"kdsSplatka"}) ? kOnlyZeros : CheckDeduction(into);
}

constexpr char kChange[] = ", kdsZmeKdo, kdsZmeKdy", kChangedNow[] = ", @user, GETDATE()";

constexpr TTypDat kTypes[kDataTypes] = {
    {"mdv", "mdVydelky", "mdv_kdaId", "mdvCisDavky", 0, false, ", mdvTyp", ", 1", WritePieceWork},
    {"mda", "mdaMesData", "mda_kdaId", "mdaCisDavky", 1, false, "", "", WriteMonthlyData},
    {"kds", "kdSrazky", "kds_kdoId", "kdsCisloDavky", 3, true, kChange, kChangedNow, WriteDeduction},
    {"rdnb", "rdnBenefity", "rdnb_kdoId", "rdnbCisDavky", 5, true, "", "", WriteBenefit},
    {"kds", "kdSrazky", "kds_kdoId", "kdsCisloDavky", 4, true, kChange, kChangedNow, WriteAddition},
};

}

const TTypDat& TypeOfData(int dataType)
{
    if (dataType < 0 || dataType >= kDataTypes) throw Error(QStringLiteral("Neznámý typ dat \"%1\"").arg(dataType));
    return kTypes[dataType];
}
