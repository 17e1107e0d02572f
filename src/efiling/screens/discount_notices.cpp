#include "efiling/screens/discount_notices.h"
#include "efiling/documents/discount_notices.h"
#include "efiling/documents/filing_types.h"

namespace {
constexpr char kNoticeKind[] = "TypPodaniLook"; // picked from a list
}

TfrmCSSZOZUSPOJ::TfrmCSSZOZUSPOJ(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("OZUSPOJ"))
{
}

std::vector<EditColumn> TfrmCSSZOZUSPOJ::MakeColumns() const
{
    return {{"ozuspojPrijmeni", "Příjmení", 110}, {"ozuspojJmeno", "Jméno", 80}, {"ozuspojRodCislo", "Rodné číslo", 85},
        {"hsCislo", "Útvar", 50}, EditColumn{kNoticeKind, "Typ podání", 150}.Picks("ozuspojTypPodani", "discountNotices", "TypPopis"),
        {"ozuspojSlevaOd", "Od", 80}, {"ozuspojSlevaDo", "Do", 80}, {"ozuspoj_obdId", "Období", 65},
        {"ozuspojDtVyhotoveni", "Dt.vyhotovení", 130}};
}

void TfrmCSSZOZUSPOJ::MakeLists() { AddList("discountNotices", DiscountNoticesSQL(), "TypKod"); }

std::optional<QString> TfrmCSSZOZUSPOJ::GetLookupFilter(const QString& column) const
{
    return column == kNoticeKind ? std::nullopt : TfrmFilings::GetLookupFilter(column); // kinds know no validity
}

void TfrmCSSZOZUSPOJ::AddFields(TfwDataSet& rows)
{
    for (const char* field : {"SlevaZac", "SlevaKon"}) rows.AddField(FieldType::Boolean, field);
    Rows().OnCalcFields = [](DataSet& row) {
        row.SetValue("SlevaZac", !row.Value("ozuspojSlevaOd").IsNull());
        row.SetValue("SlevaKon", !row.Value("ozuspojSlevaDo").IsNull());
    };
}

std::vector<Node> TfrmCSSZOZUSPOJ::MakeRecordPage()
{
    return {Group("grpPodani", "Podání",
                {Picker(kNoticeKind, "Typ podání").Set("ImmediatePost", true), Text("ozuspojKodOSSZ", "Kód OSSZ"),
                    Text("ozuspojNazevOSSZ", "Název OSSZ").Wide()}),
        Group("grpA", "A. Zaměstnavatel",
            {Text("ozuspojOrgNazev", "Název").Wide(), Text("ozuspojOrgIC", "IČO"), Text("ozuspojOrgVS", "Variabilní symbol"),
                Check("SlevaZac", "záměr uplatňovat slevu na pojistném ode dne").ReadOnly().Wide(), Date("ozuspojSlevaOd", "Sleva od"),
                Check("SlevaKon", "skončení uplatňování slevy na pojistném ke dni").ReadOnly().Wide(), Date("ozuspojSlevaDo", "Sleva do")}),
        Group("grpB", "B. Zaměstnanec",
            {Text("ozuspojPrijmeni", "Příjmení"), Text("ozuspojJmeno", "Jméno"), Text("ozuspojRodCislo", "Rodné číslo"),
                Date("ozuspojDtNarozeni", "Datum narození")}),
        Group("grpC", "C. Kontaktní pracovník zaměstnavatele",
            {Text("ozuspojKontJmeno", "Jméno"), Text("ozuspojKontPrijmeni", "Příjmení"), Text("ozuspojKontTelefon", "Telefon"),
                Text("ozuspojKontEmail", "E-mail")})};
}

void TfrmCSSZOZUSPOJ::Normalize(DataSet& record)
{
    const bool isEnd = record.Value("ozuspojTypPodani") == int(DiscountNotice::End);
    if (isEnd) record.SetValue("ozuspojSlevaOd", {});
    record.SetValue("ozuspojDtAkce", record.Value(isEnd ? "ozuspojSlevaDo" : "ozuspojSlevaOd"));
}

bool TfrmCSSZOZUSPOJ::ConfirmExport(const std::vector<int>& records)
{
    if (records.size() > 1) FwMessageDlg(QStringLiteral("Lze odeslat pouze 1 záznam!"), DialogType::Information);
    return records.size() == 1 && TfrmFilings::ConfirmExport(records);
}

std::vector<TfrmFilings::Command> TfrmCSSZOZUSPOJ::MakeCommands()
{
    return {{"Vybrané zaměstnance…", [this] { return Build(); }}};
}

int TfrmCSSZOZUSPOJ::Build()
{
    const QStringList employments = Choose(QStringLiteral("Výběr"), DiscountableEmploymentsSQL(),
        {{"kdaId", {}, true}, {"kdaCisPrac", QStringLiteral("Číslo PPV")}, {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")},
            {"hsCislo", "HS"}, {"kdaDatVzPV", "Dt.vzniku PV"}, {"kdaDatKonPV", QStringLiteral("Dt.ukončení PV")},
            {"kdoSlevaSozKod", QStringLiteral("Kód slevy")}, {"DuvodSlevy", QStringLiteral("Důvod slevy")},
            {"TypPopis", QStringLiteral("Typ podání")}, {"ozuspojDtAkce", "Ke dni"}});
    if (employments.isEmpty()) return 0;
    const CursorGuard busy;
    return BuildForEmployments(employments).front();
}
