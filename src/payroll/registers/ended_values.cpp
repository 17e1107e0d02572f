#include "payroll/registers/ended_values.h"
#include "core/query_rows.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/vacations.h"

namespace {

Variant ReadValue(QueryRows& ended, const char* number, const char* date, const char* text)
{
    for (const char* column : {date, text})
        if (!ended[column].IsNull()) return ended[column];
    const Variant value = ended[number];
    return value.ToDouble() == double(value.ToInt()) && !value.IsNull() ? Variant(value.ToInt()) : value;
}

// A closing writes 0 where nothing stood.
bool IsSameValue(const Variant& a, const Variant& b) { return a == b || ((a.IsNull() || b.IsNull()) && a.ToDouble() == b.ToDouble()); }

// A standing input went altogether.
void FoundInput(QueryRows& ended)
{
    const auto kept = GetDB().CreateDS(
        QStringLiteral("SELECT * FROM zmdaMesData WHERE mda_obdId=%1 AND mdaId=%2").arg(ended.Int("kdu_obdId")).arg(ended.Int("kduKlic")));
    kept->Open();
    if (kept->IsEmpty()) return;
    const auto inputs = GetDB().CreateDS("SELECT * FROM mdaMesData WHERE 1=0", true);
    inputs->Open();
    inputs->Append();
    GetDB().CopyFieldValues(*kept, *inputs, {"mdaId"});
    inputs->Post();
}

void GiveBack(QueryRows& ended, DataSet& employment)
{
    const QString table = ended.Text("kduTabulka"), column = ended.Text("kduSloupec");
    if (table == "mdaMesData") return FoundInput(ended);
    const Variant before = ReadValue(ended, "kduPredCislo", "kduPredDatum", "kduPredText"),
                  after = ReadValue(ended, "kduPoCislo", "kduPoDatum", "kduPoText");
    const bool isInRecord = table == "kdaPracPom" || table == "kdOsoba"; // which is posted with both
    if (Field* const field = isInRecord ? employment.FindField(column) : nullptr; field && field->Kind() == FieldKind::Data) {
        if (IsSameValue(field->Value(), after)) field->SetValue(before);
        return;
    }
    const QString row = table + " WHERE " + ended.Text("kduKlicSloupec") + "=@key";
    const std::vector<SqlParameter> key{{"key", ended["kduKlic"]}};
    if (!GetDB().Exists(row, key) || !IsSameValue(GetDB().Value("SELECT " + column + " FROM " + row, key), after)) return;
    GetDB().Run(QStringLiteral("UPDATE %1 SET %2=@before WHERE %3=@key").arg(table, column, ended.Text("kduKlicSloupec")),
        {{"before", before}, key[0]});
}

}

void GiveBackEndedValues(DataSet& employment)
{
    const Field& end = employment.FieldByName("kdaDatKonPV");
    const QDate former = end.OldValue().ToDate(), last = end.Value().ToDate(), month = ShdGlob().CurrentPeriod().from;
    const bool hadEnded = former.isValid() && former < month;
    if (employment.State() == DataSetState::Insert || !end.IsChanged() || !hadEnded || (last.isValid() && last < month)) return;
    // What was the person's ended with the employments that he had then; a later one has no part in it.
    const QString values = "kduUkonceni WHERE kdu_kdoId=@person AND (kdu_kdaId=@id OR kdu_kdaId IS NULL AND kdu_obdId>=@began)";
    const std::vector<SqlParameter> whose{{"person", employment.Value("kda_kdoId")}, {"id", employment.Value("kdaId")},
        {"began", DateToObdobi(employment.Value("kdaDatVZPV"))}};
    QueryRows ended("SELECT * FROM " + values + " ORDER BY kduId DESC", whose); // the latest closing first
    if (ended.Count() == 0) return;
    while (ended.Next()) GiveBack(ended, employment);
    GetDB().Run("DELETE FROM " + values, whose);
    if (employment.FindField("kdaDovPocTydnu")) KontrolaNarokuDovolene(employment); // its weeks may have come back
}
