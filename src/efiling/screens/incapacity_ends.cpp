/*
 * Fills the general filing screen with what is particular to HZUPN documents: extra query fields,
 * columns, the record's groups and the commands that make records. The extra fields NemocOd,
 * NemocDo and mdkodNazev come from the benefits with the same kdaId and document number, and feed
 * the list, the record's title and the choice of days worked. Those days are no field of the
 * record: RecordShown() writes them into a free editor as a text, and EditWork() opens a dialog
 * for them.
 */
#include "efiling/screens/incapacity_ends.h"
#include "base/texts.h"
#include "controls/check_box.h"
#include "core/db.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/incapacity_ends.h"
#include "efiling/screens/benefit_choice.h"
#include "payroll/registers/sickness_work.h"
#include "payroll/screens/sickness_work_days.h"
#include "shell/guard.h"

namespace {
// The second name is that of the group "grpPrace" followed by that of its editor "Dny", both given
// in MakeRecordPage(); RecordShown() finds the editor by it.
constexpr char kReturned[] = "hzupnNavrat", kWorkDays[] = "grpPraceDny"; // the days worked, as a text
constexpr const char* kLastHours[] = {"hzupnNavratOdprHod", "hzupnNavratSmenaHod"};
}

TfrmCSSZHZUPN::TfrmCSSZHZUPN(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("HZUPN"))
{
}

// Several benefits can share one document: the name is taken from the one with the highest vpnId
// that fits, the dates span them all. Benefits from the 3rd to the 10th and from the 11th to the
// 20th give NemocOd the 3rd and NemocDo the 20th. MAX passes over a missing end, so NemocDo is the
// latest end known. PredVypoctem is 1 when the document was made before the period's obdVypocetDo.
const char* TfrmCSSZHZUPN::MoreFields() const
{
    return ", (SELECT TOP 1 mdkodNazev FROM vpnDavkyNP INNER JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE vpn_kdaId=hzupn_kdaId AND "
           "vpnCisDokl=hzupn_vpnCisDokl AND (vpnZV=5 OR (vpnZV=4 AND vpnCSSZDatumOd IS NOT NULL)) ORDER BY vpnId DESC) AS mdkodNazev, "
           "(SELECT MIN(ISNULL(vpnDatumOd, vpnNemocenOd)) FROM vpnDavkyNP WHERE vpn_kdaId=hzupn_kdaId AND vpnCisDokl=hzupn_vpnCisDokl) "
           "AS NemocOd, (SELECT MAX(vpnNemocDo) FROM vpnDavkyNP WHERE vpn_kdaId=hzupn_kdaId AND vpnCisDokl=hzupn_vpnCisDokl) AS NemocDo, "
           "CONVERT(BIT, CASE WHEN obdVypocetDo>hzupnDtVyhotoveni THEN 1 ELSE 0 END) AS PredVypoctem";
}

// A left join keeps documents without a matching period in the list; their PredVypoctem is 0, as a
// comparison with NULL falls to ELSE.
const char* TfrmCSSZHZUPN::MoreTables() const { return " LEFT JOIN cisObdobi ON obdId=hzupn_obdId"; }

std::vector<EditColumn> TfrmCSSZHZUPN::MakeColumns() const
{
    return {{"hzupnPrijmeni", "Příjmení", 110}, {"hzupnJmeno", "Jméno", 80}, {"hzupnRodCislo", "Rodné číslo", 85}, {"hsCislo", "Útvar", 50},
        {"mdkodNazev", "Dávka", 130}, {"NemocOd", "Od", 80}, {"NemocDo", "Do", 80}, {"hzupn_vpnCisDokl", "Interní doklad", 90},
        {"hzupnCisRozhod", "Číslo rozhodnutí", 110}, {"hzupn_obdId", "Období", 65}, {"hzupnOprava", "Oprava", 55},
        {"hzupnDtVyhotoveni", "Dt.vyhotovení", 130}, {"PredVypoctem", " ", 30}};
}

std::vector<Node> TfrmCSSZHZUPN::MakeRecordPage()
{
    // Posted at once because UseOf() decides by this answer which of the other fields in the group
    // can be edited.
    const Node returned =
        Edit("TfwRadioGroupProperties", kReturned, "Zaměstnanec začal pracovat").Set("ImmediatePost", true).With([](QWidget& control) {
            auto& properties = dynamic_cast<TfwCustomRadioGroup&>(control).GetProperties();
            properties.Items = std::vector<RadioItem>{{"ANO", true}, {"NE", false}};
            properties.Columns = 2;
        });
    const Node days = Edit("TfwButtonEditProperties", "Dny", {}).Free().Wide().With([this](QWidget& control) {
        EditProperties& settings = dynamic_cast<CustomEdit&>(control).OwnProperties();
        settings.ReadOnly = true;
        settings.OnButtonClick = [this](CustomEdit&, int) { Guarded([this] { EditWork(); }); };
    });
    return {
        Group("grpPodani", "Identifikace podání",
            {Text("hzupnCisRozhod", "Číslo rozhodnutí"), Text("hzupnKodOSSZ", "Kód OSSZ"), Text("hzupnNazevOSSZ", "Název OSSZ").Wide()}),
        Group("grpA", "A. Identifikace pojištěnce",
            {Text("hzupnPrijmeni", "Příjmení"), Text("hzupnJmeno", "Jméno"), Text("hzupnRodCislo", "Rodné číslo"),
                Text("hzupnTitul", "Titul"), Date("hzupnDtNarozeni", "Datum narození")}),
        Group("grpB", "B. Identifikace zaměstnavatele",
            {Text("hzupnOrgNazev", "Název").Wide(), Text("hzupnOrgIC", "IČO"), Text("hzupnOrgVS", "Variabilní symbol")}),
        Group("grpC", "C. Hlášení zaměstnavatele",
            {returned, Date("hzupnNavratDatum", "dne"), Text("hzupnNavratNeDuvod", "Důvod nenastoupení").Wide(),
                Number(kLastHours[0], "Odpracované hodiny poslední den"), Number(kLastHours[1], "Délka směny podle rozvržení")}),
        Group("grpPrace", "Zaměstnanec ve dnech DPN vykonával práci", {days})};
}

QString TfrmCSSZHZUPN::RecordName() const
{
    const auto text = [this](const char* column) { return Rows().Value(column).ToText(); };
    // All parts go into one call of arg(), so a percent sign within a name is not taken for a
    // place to fill.
    return QStringLiteral("%1   ( %2  %3 - %4 )")
        .arg(TfrmFilings::RecordName(), UpperFirst(text("mdkodNazev")), text("NemocOd"), text("NemocDo"));
}

// The answer splits the fields in two: with "ANO" the date and both hours are edited and the
// reason is not used, with "NE" it is the other way round. For the reason isOfReturn is false,
// which equals the answer "NE", hence Edited. While there is no answer, none of the four is used.
FieldUse TfrmCSSZHZUPN::UseOf(const QString& field, int record) const
{
    if (!IsChangeable(record)) return FieldUse::Shown;
    const Variant returned = ValueAt(record, kReturned);
    const bool isOfReturn = field == "hzupnNavratDatum" || field == kLastHours[0] || field == kLastHours[1];
    if (isOfReturn || field == "hzupnNavratNeDuvod")
        return !returned.IsNull() && returned.ToBool() == isOfReturn ? FieldUse::Edited : FieldUse::None;
    return FieldUse::Edited;
}

// Hours left empty count as 0 once the employee has returned; without a return they stay as they
// are.
void TfrmCSSZHZUPN::Normalize(DataSet& record)
{
    for (const char* hours : kLastHours)
        if (record.Value(kReturned).ToBool() && record.Value(hours).IsNull()) record.SetValue(hours, 0.0);
}

void TfrmCSSZHZUPN::RecordShown()
{
    auto& days = RequireControl<CustomEdit>(*this, kWorkDays);
    const QString text = GetDnyText(GetWork());
    days.SetEditValue(text);
    // A changeable record keeps the editor enabled even at "Ne", so that days can be added. The
    // comparison relies on the exact text that GetDnyText() gives.
    days.setEnabled((IsEditable() && IsChangeable(CurrentRecord())) || text != "Ne"); // else there is nothing to look at
}

// Reads the current row, dates included, so it depends on the aliases that MoreFields() adds to
// the query.
SicknessWork TfrmCSSZHZUPN::GetWork() const
{
    return {.kdaId = int(Rows().Value("hzupn_kdaId").ToInt()),
        .document = int(Rows().Value("hzupn_vpnCisDokl").ToInt()),
        .from = Rows().Value("NemocOd").ToDate(),
        .to = Rows().Value("NemocDo").ToDate()};
}

void TfrmCSSZHZUPN::EditWork()
{
    // The last argument is true when the screen is not editable or the document has a locking
    // state, which is looked up here by its key and not taken from the row shown.
    TfrmCSSZPracePriND(GetWork(), QStringLiteral("Práce při DPN"), !IsEditable() || !LockingState(Type(), CurrentKey()).isEmpty())
        .Execute();
    // The text is made anew however the dialog was closed.
    RecordShown();
}

std::vector<TfrmFilings::Command> TfrmCSSZHZUPN::MakeCommands()
{
    const auto correct = [this] { // its date stays that of the first one
        return CopyFiling(Type(), CurrentKey(), {{"hzupnOprava", "1"}, {"hzupnDtVyhotoveni", "hzupnDtVyhotoveni"}});
    };
    // The two flags tie the correction to a current record that the office has accepted; the
    // regular filing needs no record and starts from the first period shown.
    return {{"Řádné podání", [this] { return BuildFromChosenBenefits(Type(), FirstPeriod(), BuildIncapacityEnds); }},
        {"Opravné podání", correct, true, true}};
}
