#include "payroll/monthly/piece_work.h"
#include "controls/grid.h"
#include "core/db.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kPieceWorkTotal[] = "UkolCelkem", kPieceWorkOrder[] = "mdvZakazka";
constexpr PlaceFields kPieceWorkPlace = {"mdv_hsId", "mdv_saaId", kPieceWorkOrder};
constexpr int8_t kHundredths = -2;

constexpr EditColumn kPieceWorkColumns[] = {
    Band("Pracovní zařazení"),
    EditColumn{"HsCisloLook", "HS", 50}.Picks("mdv_hsId", "costCentres", "hsCislo;hsNazev"),
    EditColumn{"HsNazevLook", "Název HS", 140}.Picks("mdv_hsId", "costCentres", "hsNazev").Beside(),
    EditColumn{"ProfCisloLook", "Profese", 60}.Picks("mdv_saaId", "professions", "saaProfCis;saaProfNazev"),
    EditColumn{"ProfNazevLook", "Název profese", 140}.Picks("mdv_saaId", "professions", "saaProfNazev").Beside(),
    EditColumn{kPieceWorkOrder, "Zakázka", 90}.Learns(),
    Band("Výdělek"),
    {"mdvSazba", "Sazba", 80},
    {"mdvVykon", "Výkon", 80},
    EditColumn{kPieceWorkTotal, "Celkem", 90}.ReadOnly(),
};

const TfwStyle kWorkedOutTotal{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

}

double PieceWorkTotal(const DataSet& row)
{
    return payroll::ZaokrouhliNa(kHundredths, row.Value("mdvSazba").ToDouble() * row.Value("mdvVykon").ToDouble());
}

void AddPieceWorkTotal(TfwDataSet& rows, const char* field)
{
    rows.AddField(FieldType::Float, field);
    rows.GetDataSet().OnCalcFields = [field](DataSet& row) { row.SetValue(field, PieceWorkTotal(row)); };
}

// Only a new row: whoever sets a stored one to 0 doesn't want its former pay back.
bool IsNewWithoutPieceWork(const DataSet& row) { return row.State() == DataSetState::Insert && row.Value("mdvVykon").ToDouble() == 0; }

bool TakesPieceWorkOrders()
{
    return GetDB().GetInt(QStringLiteral("SELECT mdkodKl_zakazka FROM mdkodZVP WHERE mdkodId=%1").arg(payroll::codes::kBasicWage)) != 0;
}

EditedGrid::Setup PieceWorkRows::GetSetup() const
{
    return {.name = "MDU", .table = "mdVydelky", .keyField = "mdvID", .columns = kPieceWorkColumns};
}

QString PieceWorkRows::GetSQL() const
{
    return QStringLiteral("SELECT * FROM mdVydelky WHERE mdvTyp=%1 AND mdv_kdaId=%2")
        .arg(int(PieceWorkKind::OfEmployment))
        .arg(employment_);
}

void PieceWorkRows::AddFields(TfwDataSet& rows) { AddPieceWorkTotal(rows, kPieceWorkTotal); }

void PieceWorkRows::FitColumns()
{
    GoOnBehind(kPieceWorkTotal);
    HideColumns({kPieceWorkOrder}, !TakesPieceWorkOrders());
}

void PieceWorkRows::ShowEmployment(int kdaId)
{
    employment_ = kdaId;
    TakeDefaults();
    Read();
}

// Professions that are paid by the piece
std::optional<QString> PieceWorkRows::GetLookupFilter(const QString& column) const
{
    return column.startsWith("Prof") ? QStringLiteral("ZVTyp='U'") : QString();
}

void PieceWorkRows::InitNewRow(DataSet& row)
{
    row.SetValue("mdv_kdaId", employment_);
    row.SetValue("mdvTyp", int(PieceWorkKind::OfEmployment));
    row.SetValue(kPieceWorkPlace.costCentre, defaults_.costCentre);
    row.SetValue(kPieceWorkPlace.order, defaults_.order);
    DataSet& professions = ShdGlob().Lists().Get("professions").GetDataSet();
    if (professions.LookupValue("saaId", {defaults_.profession}, "ZVTyp").ToText() == "U")
        row.SetValue(kPieceWorkPlace.profession, defaults_.profession);
}

void PieceWorkRows::AfterPostHook(DataSet& row) { LearnDefaults(defaults_, row, kPieceWorkPlace); }

const TfwStyle* PieceWorkRows::StyleOf(int, const TfwGridColumn& column) const
{
    return column.FieldName() == kPieceWorkTotal ? &kWorkedOutTotal : nullptr;
}
