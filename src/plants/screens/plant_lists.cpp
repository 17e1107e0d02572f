/*
 * Supplies the setup, SQL and rules of three grids: an editable register of plants, a view of what
 * the plants' own databases have ready for a month, and a list of transfers taken in. The second
 * grid joins two sources: its SQL gives the plants with their latest import, while AskPlants fills
 * a map from the plants' databases, from which calculated fields complete the rows. AskPlants
 * therefore has to run before the rows are read, or the closed month stays blank and the plant
 * counts as late.
 */
#include "plants/screens/plant_lists.h"
#include "base/texts.h"
#include "controls/grid.h"
#include "core/query_rows.h"
#include "forms/screen_controls.h"
#include "payroll/registers/references.h"
#include "plants/plant_transfers.h"

namespace {

constexpr EditColumn kPlantColumns[] = {
    {"gzzCislo", "Číslo", 60},
    {"gzzNazev", "Název", 300},
    {"gzzPlatnostOd", "Platnost od", 90},
    {"gzzPlatnostDo", "Platnost do", 90},
    {"gzzDBName", "DBName", 160},
};

constexpr EditColumn kReadyColumns[] = {
    EditColumn{"gzzCislo", "Číslo", 60}.ReadOnly(),
    EditColumn{"gzzNazev", "Název", 260}.ReadOnly(),
    EditColumn{"ZZObdU", "Posl.uzavř.", 80}.ReadOnly().Format(kYearMonth),
    EditColumn{"ObdImp", "Importováno", 85}.ReadOnly(),
    EditColumn{"eipDatExp", "Kdy", 130}.ReadOnly(),
    EditColumn{"Problem", "Databáze závodu", 420}.ReadOnly(),
};

constexpr EditColumn kTransferColumns[] = {
    EditColumn{"Zavod", "Závod", 200}.ReadOnly(),
    EditColumn{"Obdobi", "Období", 70}.ReadOnly(),
    EditColumn{"Zaloha", "Záloha", 60}.ReadOnly(),
    EditColumn{"eipDatExp", "Datum importu", 130}.ReadOnly(),
    EditColumn{"eipFileName", "Zdrojový soubor", 360}.ReadOnly(),
    EditColumn{"eipHodnS3", "Přenesené tabulky", 240}.ReadOnly(),
};

const TfwStyle kLate{.Color = QColor(0xFF, 0xB0, 0xB0), .TextColor = {}, .Bold = {}},
    kTaken{.Color = QColor(0xB8, 0xE8, 0xB8), .TextColor = {}, .Bold = {}};

}

// The plants

EditedGrid::Setup PlantList::GetSetup() const { return {"Zavody", "GSeznamZZ", "gzzId", kPlantColumns}; }

// The tests go from empty to malformed to duplicate. The row's own gzzId is left out of the search
// for duplicates, so a plant can be saved again under an unchanged number. The trimmed text is
// what gets stored: " 01 " ends up as "01".
bool PlantList::CheckBeforePost(DataSet& plant)
{
    const QString number = plant.Value("gzzCislo").ToText().trimmed();
    if (number.isEmpty()) return Refuse(QStringLiteral("Není vyplněno číslo závodu !"), "gzzCislo");
    if (!IsPlantNumber(number)) return Refuse(QStringLiteral("Číslo závodu musí mít dva znaky, písmena nebo číslice."), "gzzCislo");
    if (GetDB().Exists("GSeznamZZ WHERE gzzCislo=@number AND gzzId<>@id", {{"number", number}, {"id", plant.Value("gzzId").ToInt()}}))
        return Refuse(FillText("Zadané %s již existuje v seznamu", {QStringLiteral("číslo závodu")}), "gzzCislo");
    plant.SetValue("gzzCislo", number);
    return true;
}

QString PlantList::WhyKept() const { return IsReferenced("gzzId", Rows().Value("gzzId")) ? QString::fromUtf8(kIsReferenced) : QString(); }

// Their databases

EditedGrid::Setup ReadyPlantList::GetSetup() const { return {"ImportDB", "GSeznamZZ", "gzzId", kReadyColumns}; }

QString ReadyPlantList::GetSQL() const
{
    // ROW_NUMBER leaves one import per plant: the latest month not after the chosen one and,
    // within that month, the highest eipId. With imports of periods 5 and 7 and period 8 chosen,
    // the row has the date of 7 and ObdImp is 0. The left join keeps plants without an import.
    return QStringLiteral(
        "SELECT gzzId, gzzCislo, gzzNazev, CONVERT(bit, CASE WHEN eipObdobi=%1 THEN 1 ELSE 0 END) AS ObdImp, eipDatExp "
        "FROM GSeznamZZ LEFT JOIN (SELECT eipFkId, eipObdobi, eipDatExp, ROW_NUMBER() OVER (PARTITION BY eipFkId ORDER BY eipObdobi DESC, "
        "eipId "
        "DESC) AS place FROM eiParams WHERE eip_eifId=%2 AND eipObdobi<=%1 AND eipHodnS1='I' AND eipHodnS2='DOP') T ON eipFkId=gzzId AND "
        "place=1 ORDER BY gzzCislo")
        .arg(period)
        .arg(GetTransferFormat());
}

void ReadyPlantList::AddFields(TfwDataSet& data)
{
    data.AddField(FieldType::Integer, "ZZObdU");
    data.AddField(FieldType::String, "Problem", 255);
    // A plant that states_ doesn't know, such as one added since the last AskPlants, keeps both
    // fields unset. A closed month of 0 is passed on as an empty value, so that no zero gets
    // formatted as a month.
    data.GetDataSet().OnCalcFields = [this](DataSet& row) {
        const auto state = states_.find(int(row.Value("gzzId").ToInt()));
        if (state == states_.end()) return;
        row.SetValue("ZZObdU", state->second.lastClosed ? Variant(state->second.lastClosed) : Variant());
        row.SetValue("Problem", state->second.problem);
    };
}

void ReadyPlantList::AskPlants()
{
    const CursorGuard busy(CursorKind::Hourglass);
    states_.clear();
    for (QueryRows plant("SELECT gzzId, gzzCislo FROM GSeznamZZ"); plant.Next();) {
        // The entry is made before connecting, so that a failure below has a place for its message
        // while lastClosed stays 0.
        State& state = states_[plant.Int("gzzId")];
        try {
            state.lastClosed =
                int(ConnectToPlant(plant.Text("gzzCislo"))->Value("SELECT MAX(obdId) FROM cisObdobi WHERE obdStav=2").ToInt());
            if (!state.lastClosed) state.problem = QStringLiteral("Žádné uzavřené období");
        } catch (const Error& error) {
            state.problem = error.Text().simplified();
        } catch (const SilentAbort&) {
            state.problem = QStringLiteral("Spojení se přerušilo.");
        }
    }
}

int ReadyPlantList::LastClosed(int record) const { return int(ValueAt(record, "ZZObdU").ToInt()); }

// Late is tested first, so it wins over taken. Plants with no closed month fall here too, because
// 0 is less than the chosen period.
const TfwStyle* ReadyPlantList::StyleOf(int record, const TfwGridColumn&) const
{
    if (LastClosed(record) < period) return &kLate;
    return ValueAt(record, "ObdImp").ToBool() ? &kTaken : nullptr;
}

// What came in

EditedGrid::Setup TransferList::GetSetup() const { return {"ImportTX", "eiParams", "eipId", kTransferColumns}; }

QString TransferList::GetSQL() const
{
    // The left join keeps a transfer whose plant is no longer in GSeznamZZ; its Zavod is then
    // null, as the missing number makes the whole sum null.
    return QStringLiteral(
        "SELECT eipId, gzzCislo+ISNULL(' '+gzzNazev,'') AS Zavod, dbo.acfGetObdText(eipObdobi, 'RRRR/MM') AS Obdobi, CONVERT(bit, CASE "
        "eipHodnS2 WHEN 'ZAL' THEN 1 ELSE 0 END) AS Zaloha, eipDatExp, eipFileName, eipHodnS3 FROM eiParams LEFT JOIN GSeznamZZ ON "
        "gzzId=eipFkId WHERE eip_eifId=%1 AND eipHodnS1='I' ORDER BY eipId DESC")
        .arg(GetTransferFormat());
}
