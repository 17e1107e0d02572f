#include "payroll/monthly/monthly_rows.h"
#include "controls/combo_edit.h"
#include "controls/grid.h"
#include "core/db.h"
#include "forms/screen_controls.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/monthly/input_cells.h"
#include "payroll/registers/monthly_inputs.h"
#include "payroll/registers/payroll_parameters.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kCode[] = "mda_mdkodId", kCodeNumber[] = "CisMdkodLook", kCodeName[] = "NazMdkodLook", kRowOrder[] = "mdaZakazka";
constexpr PlaceFields kRowPlace = {"mda_hsId", "mda_saaId", kRowOrder};
constexpr int kFirstTypedCode = 500; // below it codes are imported, and nothing is typed in their rows

constexpr EditColumn kEmploymentRowColumns[] = {
    Band("Položka"),
    EditColumn{kCodeNumber, "Kód", 55}.Picks(kCode, "monthlyCodes", "mdkodKod;mdkodNazev"),
    EditColumn{kCodeName, "Název", 190}.Picks(kCode, "monthlyCodes", "mdkodNazev;mdkodKod").Beside(),
    Band("Hodnota"),
    {"mdaOd", "Od", 85},
    {"mdaDo", "Do", 85},
    {"mdaDny", "Dny", 50},
    {"mdaHod", "Hodiny", 60},
    {"mdaPenRuc", "Kč", 80},
    Band("Pracovní zařazení"),
    EditColumn{"HsCisloLook", "HS", 50}.Picks("mda_hsId", "costCentres", "hsCislo;hsNazev"),
    EditColumn{"HsNazevLook", "Název HS", 110}.Picks("mda_hsId", "costCentres", "hsNazev").Beside(),
    EditColumn{"ProfCisloLook", "Profese", 60}.Picks("mda_saaId", "professions", "saaProfCis;saaProfNazev"),
    EditColumn{"ProfNazevLook", "Název profese", 110}.Picks("mda_saaId", "professions", "saaProfNazev").Beside(),
    EditColumn{kRowOrder, "Zakázka", 80}.Learns(),
    Band(""),
    {"mdaZaloha", "Vyplaceno hotově", 120},
    {"mdaStala", "Stálá položka", 90},
    {"mdaSpocit", "Nepočítat", 70},
    {"mdaPoznamka", "Poznámka", 140},
    EditColumn{"mdaCisDavky", "Dávka", 55}.ReadOnly(),
};

const TfwStyle kLapsedCode{.Color = {}, .TextColor = QColor(Qt::red), .Bold = {}};
const TfwStyle kNothingTyped{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

}

EditedGrid::Setup MonthlyRows::GetSetup() const
{
    return {.name = "MDA", .table = "mdaMesData", .keyField = "mdaId", .columns = kEmploymentRowColumns};
}

QString MonthlyRows::GetSQL() const { return EmploymentRowsSQL(employment_); }

void MonthlyRows::MakeLists() { AddList("monthlyCodes", EmploymentWageCodesSQL(), "mdkodId"); }

void MonthlyRows::FitColumns()
{
    GoOnBehind("mdaCisDavky");
    FillComboItemsSQL(dynamic_cast<TfwComboBoxProperties&>(FindItem(kRowOrder)->GetProperties()), OrderCodesSQL());
    HideColumns({kRowOrder}, !HasOrders());
    TfwGridColumn& hours = *FindItem("mdaHod");
    if (!ShdGlob().Customer().premiumCriteria || hoursWithZero_) return;
    hoursWithZero_ = hours.GetProperties().Clone();
    hoursWithZero_->Find("DisplayFormat")->Set(QString(",0.##;-,0.##"));
    hours.OnGetProperties = [this](TfwGridColumn&, int record) {
        return payroll::codes::kPremiumKinds.Has(CodeAt(record).code) ? hoursWithZero_.get() : nullptr;
    };
}

void MonthlyRows::ShowEmployment(int kdaId)
{
    employment_ = kdaId;
    hasAgreedAmount_ = GetDB().Exists("kdaPracPom WHERE kdaId=@id AND " + AgreedAmountCondition(), {{"id", kdaId}});
    TakeDefaults();
    codes_.clear();
    Read();
    ApplyRowRules();
}

const WageCodeInputs& MonthlyRows::CodeOf(const Variant& mdkodId) const
{
    const int code = int(mdkodId.ToInt());
    const auto known = codes_.find(code);
    return known != codes_.end() ? known->second : codes_.emplace(code, InputsOfWageCode(code)).first->second;
}

FieldUse MonthlyRows::UseOf(const QString& field, int record) const
{
    const WageCodeInputs& code = CodeAt(record);
    return field == kCode ? FieldUse::Edited
                          : UseOfInput(code.valid && code.TakesFlags() ? code : WageCodeInputs(), field, hasAgreedAmount_);
}

const TfwStyle* MonthlyRows::StyleOf(int record, const TfwGridColumn& column) const
{
    const WageCodeInputs& code = CodeAt(record);
    const QString& field = column.FieldName();
    if (field == kCodeNumber || field == kCodeName) return code.IsKnown() && !code.valid ? &kLapsedCode : nullptr;
    return code.IsKnown() && code.code < kFirstTypedCode ? &kNothingTyped : nullptr;
}

void MonthlyRows::ApplyRowRules() { FindItem("mdaHod")->Caption = CodeAt(CurrentRecord()).HoursCaption(); }

void MonthlyRows::InitNewRow(DataSet& row) { row.SetValue("mda_kdaId", employment_); }

// Another code: what it takes and the row lacks is that of the row before.
void MonthlyRows::FieldChanged(Field& field)
{
    if (field.Name().compare(QLatin1StringView(kCode), Qt::CaseInsensitive) != 0) return;
    DataSet& row = Rows();
    const WageCodeInputs& code = CodeOf(field.Value());
    if (!code.valid || !code.TakesFlags()) return;
    FillEmpty(row, kRowPlace.costCentre, defaults_.costCentre);
    if (code.byProfession) FillEmpty(row, kRowPlace.profession, defaults_.profession);
    if (code.byOrder) FillEmpty(row, kRowPlace.order, defaults_.order);
}

bool MonthlyRows::IsWorthless(const DataSet& row) const { return row.Value(kCode).ToInt() == 0; }

bool MonthlyRows::CheckBeforePost(DataSet& row)
{
    if (const QString reason = CodeOf(row.Value(kCode)).WhyNotHours(row.Value("mdaHod")); !reason.isEmpty())
        return Refuse(reason, "mdaHod");
    const bool lacksCentre = row.Value(kCode).ToInt() > kFirstTypedCode && row.Value(kRowPlace.costCentre).ToInt() == 0;
    return !lacksCentre || Refuse(QStringLiteral("Není vyplněn povinný údaj (%1)").arg("HS"), kRowPlace.costCentre);
}

void MonthlyRows::AfterPostHook(DataSet& row) { LearnDefaults(defaults_, row, kRowPlace); }
