#include "efiling/screens/agreement_incomes.h"
#include "efiling/documents/filing_types.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/shared_data.h"

namespace {
constexpr char kKind[] = "TypPodani", kCitizenship[] = "ObcanstviLook"; // picked from lists
}

TfrmCSSZVPDPP::TfrmCSSZVPDPP(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("VPDPP"))
{
}

std::vector<EditColumn> TfrmCSSZVPDPP::MakeColumns() const
{
    return {{"vpdppPrijmeni", "Příjmení", 110}, {"vpdppJmeno", "Jméno", 80}, {"vpdppRodCislo", "Rodné číslo", 85}, {"hsCislo", "Útvar", 50},
        EditColumn{kKind, "Typ podání", 230}.Picks("vpdppTypAkce", "kinds", "TypKodPopis"), {"vpdppZamestOd", "Zaměstnání od", 105},
        {"vpdppZamestDo", "Zaměstnání do", 105}, {"vpdppPrijmyZuctovane", "Příjmy", 80}, {"vpdpp_obdId", "Období", 65},
        {"vpdppDtVyhotoveni", "Dt.vyhotovení", 130},
        EditColumn{kCitizenship, "St.občanství", 170}.Picks("vpdppStObcan", "countries", "czemKodNazev").Hidden()};
}

void TfrmCSSZVPDPP::MakeLists() { AddList("kinds", AgreementStatementsSQL(), "TypKod"); }

std::optional<QString> TfrmCSSZVPDPP::GetLookupFilter(const QString& column) const
{
    return column == kKind ? std::nullopt : TfrmFilings::GetLookupFilter(column); // kinds know no validity
}

std::vector<Node> TfrmCSSZVPDPP::MakeRecordPage()
{
    return {Group("grpPodani", "Podání",
                {Picker(kKind, "Typ podání"), Text("vpdppKodOSSZ", "Kód OSSZ"), Text("vpdppNazevOSSZ", "Název OSSZ").Wide()}),
        Group("grpA", "A. Zaměstnavatel", {Text("vpdppOrgNazev", "Název").Wide(), Text("vpdppOrgIC", "IČO"), Text("vpdppOrgVS", "VS")}),
        Group("grpB", "B. Zaměstnanec",
            {Text("vpdppPrijmeni", "Příjmení"), Text("vpdppJmeno", "Jméno"), Text("vpdppRodCislo", "Rodné číslo / EČP"),
                Date("vpdppDtNarozeni", "Datum narození"), Text("vpdppRodMisto", "Místo narození"), Text("vpdppPohlavi", "Pohlaví").Max(1),
                Text("vpdppRodJmeno", "Rodné příjmení"), Text("vpdppKodZP", "Kód ZP"), Picker(kCitizenship, "St.občanství"),
                Date("vpdppZamestOd", "Zaměstnán od"), Date("vpdppZamestDo", "Zaměstnán do"), Text("vpdppDruhCinn", "Kód DPP"),
                Check("vpdppZMR", "ZMR"), Money("vpdppPrijmyZuctovane", "Zúčtované příjmy"),
                Check("vpdppPrijemPoSkonceni", "Příjem po skončení zaměstnání")}),
        Group("grpC", "C. Kontaktní pracovník zaměstnavatele",
            {Text("vpdppKontJmeno", "Jméno"), Text("vpdppKontPrijmeni", "Příjmení"), Text("vpdppKontTelefon", "Telefon"),
                Text("vpdppKontEmail", "E-mail")})};
}

std::vector<TfrmFilings::Command> TfrmCSSZVPDPP::MakeCommands()
{
    const auto copy = [this](AgreementStatement kind) { return [this, kind] { return CopyAgreementStatement(CurrentKey(), kind); }; };
    return {{"Příjem", [this] { return Build(AgreementStatement::Income); }},
        {"Nástup", [this] { return Build(AgreementStatement::Beginning); }},
        {"Skončení", [this] { return Build(AgreementStatement::End); }}, {"Oprava", copy(AgreementStatement::Correction), true},
        {"Storno", copy(AgreementStatement::Cancellation), true}};
}

int TfrmCSSZVPDPP::Build(AgreementStatement kind)
{
    const QString name = GetList("kinds").GetDataSet().LookupValue("TypKod", {int(kind)}, "TypPopis").ToText();
    const QString caption = QStringLiteral("Typ podání - \"%1\"").arg(name);
    const PayrollPeriod& usual = kind == AgreementStatement::Income ? ShdGlob().LastClosedPeriod() : ShdGlob().CurrentPeriod();
    Variant period = usual.obdId;
    const QString periods =
        QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdId >= %1 AND "
                       "(obdStav > 0 OR obdAktualni = 1) ORDER BY obdId DESC")
            .arg(kFirstStatementPeriod);
    if (!InputSelectDlg(caption, QStringLiteral("Výběr období"), periods, "obdId", "Obdobi", period)) return 0;
    const QStringList employments = Choose(caption, MissingStatementsSQL(kind, int(period.ToInt())) + " ORDER BY kdoInternalName",
        {{"kdaId", {}, true}, {"kdaCisPrac", QStringLiteral("Číslo PPV")}, {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")},
            {"hsCislo", "HS"}, {"DatNastup", "Dt.vzniku PV"}, {"DatVystup", QStringLiteral("Dt.ukončení PV")},
            {"KodDruhCinn", QStringLiteral("Kód DPP")}, {"PenDPP", QStringLiteral("Příjem DPP")}});
    if (employments.isEmpty()) return 0;
    const CursorGuard busy;
    return BuildAgreementStatements(kind, int(period.ToInt()), employments).front();
}
