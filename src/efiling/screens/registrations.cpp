/*
 * Handles registrations of employees with social security: starts, ends, changes and transfers of
 * employment. Records are built for employments picked from a list, and the page then shows the
 * action, the person, addresses, the job and data for unemployment support. Many fields are stored
 * as codes and shown through hidden lookup columns, whose lists come from MakeLists. A change of
 * the action runs ChangeAction over the record, and a button fills in the unemployment data.
 * Records of an older version, or ones that can't be changed, are just shown.
 */
#include "efiling/screens/registrations.h"
#include "controls/grid.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/registrations.h"
#include "payroll/registers/shared_lists.h"
#include "payroll/registers/unemployment.h"
#include "shell/guard.h"

namespace {

// Marks a record whose action hasn't been decided; colours left empty keep the usual look.
const TfwStyle kUndecided{.Color = QColor(Qt::yellow), .TextColor = {}, .Bold = {}};

// Picked from lists
constexpr char kAction[] = "sszAkceLook", kActivity[] = "sszDruhCinn2Look", kWorkCountry[] = "MistoCinnLook", kCitizen[] = "StObcanLook",
               kHomeCountry[] = "AdrStatLook", kLetterCountry[] = "AdrStatKLook", kInsurerCountry[] = "CiziPojAdrStatLook",
               kPension[] = "sszDuchDruhLook", kHealthInsurer[] = "sszJinePojKodZPLook", kNoData[] = "sszNezamProcNeLook",
               kJobKind[] = "sszNezamDruhZamLook", kEndReason[] = "sszNezamDuvodRPVLook";
// Not a column of the record: the text is worked out in RecordShown, and its field is therefore
// free and read-only.
constexpr char kActivityText[] = "PopisCinn";

std::vector<Node> InsuredPeriods()
{
    std::vector<Node> nodes;
    // Numbers start at 1 because they are part of the column names: the first pair is
    // sszNezamDuchPoj1Od and sszNezamDuchPoj1Do. The table needs such a pair for every number up
    // to kToldTimes.
    for (int i = 1; i <= kToldTimes; ++i) {
        nodes.push_back(Date(QStringLiteral("sszNezamDuchPoj%1Od").arg(i), QStringLiteral("Doba pojištění %1 od").arg(i)));
        nodes.push_back(Date(QStringLiteral("sszNezamDuchPoj%1Do").arg(i), "do"));
    }
    return nodes;
}

}

TfrmZmenySocPoj::TfrmZmenySocPoj(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("ONZ"))
{
}

bool TfrmZmenySocPoj::GetParamValue(const QString& name, Variant& value)
{
    // The record's own date answers for this one name, in upper or lower case; other names go to
    // the base. Without a record the answer is an empty value, but still true, so the name counts
    // as known.
    if (name.compare(QLatin1StringView("sszDtAkce"), Qt::CaseInsensitive) != 0) return TfrmFilings::GetParamValue(name, value);
    value = Rows().IsEmpty() ? Variant() : Rows().Value("sszDtAkce");
    return true;
}

const char* TfrmZmenySocPoj::MoreFields() const { return ", CASE WHEN sszAkce IS NULL THEN '?????????\?' ELSE A.cisPopis END AS TypAkce"; }

// The alias A is used by MoreFields, so the two must change together. A left join keeps the
// records that have no action yet.
const char* TfrmZmenySocPoj::MoreTables() const { return " LEFT JOIN cisCisel A ON A.cis_tcId=440 AND A.cisNumKod=sszAkce"; }

std::vector<EditColumn> TfrmZmenySocPoj::MakeColumns() const
{
    // The hidden columns serve the pickers on the record page, which refer to them by name. Five
    // of them share the list of countries, each storing into its own column.
    return {{"kdoInternalName", "Příjmení a jméno, titul", 170}, {"hsCislo", "HS", 50}, {"hsNazev", "Název HS", 120},
        {"TypAkce", "Typ akce", 190}, {"sszDtAkce", "Vyplněno", 85}, {"ssz_obdId", "Období", 65},
        EditColumn{kAction, "Typ akce", 200}.Picks("sszAkce", "actions", "cisKodPopis").Hidden(),
        EditColumn{kActivity, "Druh činnosti", 200}.Picks("sszDruhCinn", "activities431", "cisKodPopis").Hidden(),
        EditColumn{kWorkCountry, "Místo činnosti", 150}.Picks("sszMistoCinn", "countries", "czemKodNazev").Hidden(),
        EditColumn{kCitizen, "Státní občanství", 150}.Picks("sszStObcan", "countries", "czemKodNazev").Hidden(),
        EditColumn{kHomeCountry, "Stát", 150}.Picks("sszAdrStat", "countries", "czemKodNazev").Hidden(),
        EditColumn{kLetterCountry, "Stát", 150}.Picks("sszAdrStatK", "countries", "czemKodNazev").Hidden(),
        EditColumn{kInsurerCountry, "Stát", 150}.Picks("sszCiziPojAdrStat", "countries", "czemKodNazev").Hidden(),
        EditColumn{kPension, "Druh důchodu", 150}.Picks("sszDuchDruh", "pensionKinds", "Popis").Hidden(),
        EditColumn{kHealthInsurer, "Zdravotní pojišťovna", 150}.Picks("sszJinePojKodZP", "insurersByCode", "CisNazPoj").Hidden(),
        EditColumn{kNoData, "Důvod neuvedení", 150}.Picks("sszNezamProcNe", "O1", "cisNumKodPopis").Hidden(),
        EditColumn{kJobKind, "Druh zaměstnání", 150}.Picks("sszNezamDruhZam", "O2", "cisNumKodPopis").Hidden(),
        EditColumn{kEndReason, "Důvod skončení", 150}.Picks("sszNezamDuvodRPV", "O3", "cisNumKodPopis").Hidden()};
}

void TfrmZmenySocPoj::MakeLists()
{
    // Narrows a list of codes by a condition. SQL Server allows no plain ORDER BY inside a
    // subquery, so the part behind the last one is cut off and a new order is added outside:
    // "SELECT a FROM t ORDER BY a" becomes "SELECT a FROM t". A list without any ORDER BY would
    // come out of section as an empty text.
    const auto part = [](int type, const QString& condition) {
        return "SELECT * FROM (" + CodeListSQL(type).section(" ORDER BY ", 0, -2) + ") L WHERE " + condition
            + " ORDER BY cisNumKod, cisKod";
    };
    AddList("actions", part(440, "cisNumKod>0"), "cisNumKod");
    // The condition 1=1 takes the list whole; it goes through the same function to get the same
    // order.
    AddList("activities431", part(431, "1=1"), "cisKod");
    AddList("pensionKinds", kPensionKinds, "Kod");
    // Code 999, for no insurer, isn't taken from the table, so the union adds it. The order stands
    // at the very end because it applies to both halves.
    AddList("insurersByCode",
        "SELECT subPojKod, subPojKod+' '+subNazev AS CisNazPoj FROM cisSubject WHERE sub_tsId=10 AND subPojKod IS NOT NULL UNION ALL "
        "SELECT '999', '999 bez pojišťovny' ORDER BY subPojKod",
        "subPojKod");
    // One code type holds three lists, told apart by cisKod. The value stored is therefore
    // cisNumKod, which has to be unique just within its group.
    for (const char* group : {"O1", "O2", "O3"}) AddList(group, part(441, QStringLiteral("cisKod='%1'").arg(group)), "cisNumKod");
}

std::optional<QString> TfrmZmenySocPoj::GetLookupFilter(const QString& column) const
{
    // These five columns pick from code lists, where the base supplies the filter. A new picker of
    // that kind has to be added here, or it would get no filter.
    const bool isCode = column == kAction || column == kActivity || column == kNoData || column == kJobKind || column == kEndReason;
    return isCode ? TfrmFilings::GetLookupFilter(column) : std::nullopt; // the others know no validity
}

std::vector<Node> TfrmZmenySocPoj::MakeRecordPage()
{
    // Builds the same address group for three sets of columns that differ by their ending: the
    // street is sszAdrUlice, sszAdrUliceK or sszAdrUliceCR. A null country leaves the picker out,
    // as for the address in the Czech Republic.
    const auto address = [this](const char* group, const char* caption, const QString& place, const char* country) {
        const auto field = [&](const char* part) { return "sszAdr" + QString(part) + place; };
        std::vector<Node> nodes{Text(field("Ulice"), "Ulice"), Text(field("Cislo"), "Číslo domu"), Text(field("Psc"), "PSČ"),
            Text(field("Misto"), "Obec"), Text(field("Posta"), "Pošta")};
        if (country) nodes.push_back(Picker(country, "Stát"));
        return Group(group, caption, std::move(nodes));
    };
    // Put together ahead of the page, because the periods are added in a loop; the whole is then
    // moved into the last group.
    std::vector<Node> unemployment{Picker(kNoData, "Důvod neuvedení").Wide(), Picker(kJobKind, "Druh zaměstnání").Wide(),
        Picker(kEndReason, "Důvod skončení").Wide(), Money("sszNezamPrumMesC", "Průměrný čistý měsíční výdělek"),
        Check("sszNezamOdstupneAno", "Náleží odstupné"), Number("sszNezamOdstupne1", "Odstupné - násobek (odst. 1)", 0),
        Number("sszNezamOdstupne2", "Odstupné - násobek (odst. 2)", 0), Check("sszNezamOdstupneVse", "Vyplaceno celé")};
    unemployment.push_back(Button("btnNezam", "Sestavit informace pro podporu v nezaměstnanosti", [this] {
        Guarded([this] { FillForLabourOffice(); });
    }).Wide());
    for (Node& node : InsuredPeriods()) unemployment.push_back(std::move(node));
    return {Group("grpAkce", "Akce",
                {Picker(kAction, "Typ akce").Wide(), Date("sszDtAkce", "Datum vyplnění"), Date("sszOpravaDne", "Datum opravy/změny"),
                    Text("sszOkres", "Kód okresu"), Text("sszOkresNazev", "Název OSSZ"), Text("sszOrgVS", "Variabilní symbol"),
                    Text("sszNovyVS", "Nový variabilní symbol"), Text("sszOrgIC", "IČO"), Text("sszOrgNazev", "Zaměstnavatel")}),
        Group("grpOsoba", "Pojištěnec",
            {Text("sszPrijmeni", "Příjmení"), Text("sszJmeno", "Jméno"), Text("sszPrijmeniDalsi", "Další příjmení"),
                Text("sszTitul", "Titul"), Text("sszRodCislo", "Rodné číslo"), Date("sszDatNar", "Datum narození"),
                Text("sszRodJmeno", "Rodné příjmení"), Text("sszRodMisto", "Místo narození"),
                Choice("sszPohlavi", "Pohlaví", {"M", "Ž", "0", "1", "2"}), Picker(kCitizen, "Státní občanství")}),
        address("grpTrvaly", "Adresa trvalého pobytu", "", kHomeCountry), address("grpKontakt", "Kontaktní adresa", "K", kLetterCountry),
        address("grpPobyt", "Adresa pobytu v ČR", "CR", nullptr),
        Group("grpPPV", "Zaměstnání",
            {Date("sszDatVznikPoj", "Datum vstupu do zaměstnání"), Date("sszDatKonPV", "Datum ukončení zaměstnání"),
                Picker(kActivity, "Druh činnosti"), Text(kActivityText, "Popis činnosti").Free().ReadOnly(),
                Picker(kWorkCountry, "Místo činnosti"), Check("sszZMR", "Zaměstnání malého rozsahu")}),
        Group("grpDuchod", "Důchod", {Picker(kPension, "Druh důchodu"), Date("sszDuchDat", "Pobíraný od")}),
        Group("grpCizi", "Poslední cizozemský nositel pojištění",
            {Choice("sszCiziPojSpecif", "Specifikace", {"N", "P", "S"}), Text("sszCiziPojCisPoj", "Cizozemské číslo pojištění"),
                Text("sszCiziPojNazev", "Název").Wide(), Text("sszCiziPojAdrUlice", "Ulice"), Text("sszCiziPojAdrCislo", "Číslo domu"),
                Text("sszCiziPojAdrPsc", "Post code"), Text("sszCiziPojAdrMisto", "Obec"), Picker(kInsurerCountry, "Stát")}),
        Group("grpJine", "Zdravotní pojištění a jiný orgán nemocenského pojištění",
            {Picker(kHealthInsurer, "Zdravotní pojišťovna").Wide(), Text("sszJinePojNazevM", "Předchozí orgán NP"),
                Text("sszJinePojNazevA", "Současný orgán NP")}),
        Group("grpNezam", "Informace pro podporu v nezaměstnanosti", std::move(unemployment))};
}

std::vector<TfrmFilings::Command> TfrmZmenySocPoj::MakeCommands()
{
    return {{"Vybrané zaměstnance…", [this] { return BuildChosen(); }}};
}

int TfrmZmenySocPoj::BuildChosen()
{
    // The keys of the chosen employments come back as texts. The first column, kdaId, has no
    // caption, as it is the key rather than something to read.
    const QStringList employments = Choose(QStringLiteral("Výběr"), RegistrableEmploymentsSQL(),
        {{"kdaId", {}, true}, {"kdaCisPrac", QStringLiteral("Číslo")}, {"kdoInternalName", QStringLiteral("Příjmení a jméno, titul")},
            {"hsCislo", "HS"}, {"hsNazev", QStringLiteral("Název HS")}, {"DatVznik", "Dt.vzniku PPP"},
            {"kdaDatKonPV", QStringLiteral("Dt.ukončení PPP")}, {"KodDruhCinn", QStringLiteral("Kód DČ")},
            {"DruhCinn", QStringLiteral("Druh činnosti")}, {"Prihlaska", QStringLiteral("Přihláška")},
            {"Odhlaska", QStringLiteral("Odhláška")}});
    // Returning 0 says that nothing was built. This also keeps front() below from being asked
    // about an empty choice.
    if (employments.isEmpty()) return 0;
    const CursorGuard busy;
    // One call can make several registrations; the first of them is what the screen gets back.
    return BuildRegistrations(employments).front();
}

// The record

void TfrmZmenySocPoj::RecordShown()
{
    // The control's name is that of its group, grpPPV, followed by the field. The text depends on
    // the activity code and the date of the action, and isn't stored, so it is set anew for each
    // record.
    RequireControl<CustomEdit>(*this, "grpPPVPopisCinn")
        .SetEditValue(DescribeActivity(Rows().Value("sszDruhCinn"), Rows().Value("sszDtAkce")));
}

FieldUse TfrmZmenySocPoj::UseOf(const QString& field, int record) const
{
    const bool isTransfer = ValueAt(record, "sszAkce") == int(RegistrationAction::Transfer);
    // The new variable symbol belongs to a transfer. If a record of another action already has
    // one, the field stays open so that it can be corrected or cleared.
    if (field == "sszNovyVS" && !isTransfer && ValueAt(record, "sszNovyVS").IsEmpty()) return FieldUse::Shown;
    // A record written under another version of the form is kept as it was and can't be edited,
    // even if IsChangeable would allow it.
    const bool isOld = ValueAt(record, "sszVerze").ToInt() != kRegistrationVersion;
    return IsChangeable(record) && !isOld ? FieldUse::Edited : FieldUse::Shown;
}

const TfwStyle* TfrmZmenySocPoj::StyleOf(int record, const TfwGridColumn& column) const
{
    // Just the cell with the action is coloured, not the whole row; other cells keep the style of
    // the base class.
    if (column.FieldName() == "TypAkce" && ValueAt(record, "sszAkce").IsNull()) return &kUndecided;
    return TfrmFilings::StyleOf(record, column);
}

void TfrmZmenySocPoj::FieldChanged(Field& field)
{
    // Other fields have no consequences for the rest of the record. ChangeAction reads and writes
    // the current row through the two functions, so its changes join the edit in progress.
    if (field.Name() != "sszAkce") return;
    ChangeAction([this](const char* column) { return Rows().Value(column); },
        [this](const char* column, const Variant& value) { Rows().SetValue(column, value); });
}

void TfrmZmenySocPoj::FillForLabourOffice()
{
    // UseOf is asked without a field name, so the rule for the new variable symbol doesn't apply
    // and the answer is about the record as a whole: changeable and of the current version.
    if (Rows().IsEmpty() || !IsEditable() || UseOf({}, CurrentRecord()) != FieldUse::Edited) return;
    // An edit already begun is continued, so what the user has typed so far is kept and serves as
    // input.
    if (!Rows().IsEditing()) Rows().Edit();
    FillUnemploymentInfo([this](const char* column) { return Rows().Value(column); },
        [this](const char* column, const Variant& value) { Rows().SetValue(column, value); });
    // Saves the filled-in data at once, along with any changes that were in progress before the
    // button was pressed.
    Rows().Post();
}
