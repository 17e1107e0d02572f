// What stands on the pages of an employment.
#include "controls/label_edit.h"
#include "forms/lookups.h"
#include "forms/screen_controls.h"
#include "payroll/registers/employment_record.h"
#include "payroll/registers/employment_rules.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/employment_edit.h"
#include "shell/guard.h"

namespace {

// The limit itself is allowed: 40 passes and 40.5 is refused. The message in WeeklyAverage spells
// the number out, so the two have to be changed together.
constexpr double kMostWeeklyHours = 40;

// Returns a node in both cases, so a control without its right or setting keeps its place in the
// tree and is merely hidden.
Node ShownOnlyIf(bool shown, const Node& node) { return shown ? node : node.Hidden(); }
Node Hours(const char* field, const char* caption) { return Number(field, QString::fromUtf8(caption)); }
// The number of days stands beside a field in hours and can't be typed into.
Node Days(const char* field) { return Number(field, QStringLiteral("dny")).ReadOnly(); }
// A null in the record shows as an unchecked box and not as a third state.
Node Flag(const char* field, const char* caption) { return Check(field, QString::fromUtf8(caption)).Set("NullStyle", "nssUnchecked"); }
Node Relief(const char* field, const char* caption) // only the setting makes a box look locked
{
    // The hint tells the user on which tab the relief is changed, since the box here doesn't
    // react.
    return Flag(field, caption).ReadOnly().Set("ReadOnly", true).Hint("Mění se na záložce „Slevy na dani“");
}
// The cast is to a reference, so a control of another kind throws std::bad_cast instead of giving
// a null pointer. Use it just for nodes that create an editor.
CustomEdit& EditOfNode(QWidget& control) { return dynamic_cast<CustomEdit&>(control); }

}

// Offers what holds today; the second button opens the list's own form.
Node TfrmPracPomerEdit::LookupOf(const char* name, const char* caption, std::function<QString()> condition, const QString& orderBy)
{
    // The name of the control is also the key to its description, which supplies the shared list,
    // the stored field and the texts shown. A new lookup on a page therefore needs an entry there
    // too.
    const EmploymentLookup& lookup = FindEmploymentLookup(name);
    // A description may name a key of its own; without one, the key field of the shared list is
    // used.
    const QString listKey = lookup.listKey ? QString(lookup.listKey) : ShdGlob().Lists().Get(lookup.list).GetKeyField();
    // The condition is handed on as a function and not as finished text, so it can depend on the
    // record that is in hand when it is called.
    return Lookup(name, QString::fromUtf8(caption), lookup.list, listKey, lookup.shown)
        .With(OnlyValidRows(std::move(condition), orderBy))
        .With([this, field = QString(lookup.keyField)](QWidget& control) {
            // Leaves before the buttons are touched, so a field without a registered form keeps
            // its usual ones.
            if (!GetForms()->HasFormCallForField(field)) return;
            EditProperties& settings = EditOfNode(control).OwnProperties();
            // Replaces the whole set of buttons, which is why the drop-down has to be named again
            // beside the ellipsis.
            settings.Buttons = {EditButton(EditButton::Kind::DropDown), EditButton(EditButton::Kind::Ellipsis)};
            // The field name is captured by value, because the handler runs long after the node
            // has been built.
            settings.OnButtonClick = [this, field](CustomEdit& edit, int) { // a new employment chooses its person from the list
                // The last argument asks for a choice, in contrast to the double click on PPIdent,
                // which merely opens the person.
                if (!IsInserting() || field != "kda_kdoId") GetForms()->CallFormFromControl(*this, &edit, true);
            };
        });
}

Node TfrmPracPomerEdit::EmploymentNumber()
{
    // Numbers start at 1, so the sign keys are of no use and are ignored in the editor.
    return Whole("kdaCisPrac", "Číslo PPV").Set("MinValue", 1).Mandatory().With([this](QWidget& control) {
        IgnoreSignKeys(control);
        EditOfNode(control).OwnProperties().OnValidate = [this](CustomEdit&, Variant& value, QString& text, bool& error) {
            // The check gets the key of the record in hand along with the number. An error keeps
            // the value from being accepted and replaces the text with the message that the number
            // is taken.
            error = !IsEmploymentNumberFree(value, Data().Value("kdaId"));
            if (error) text = NumberIsTaken(QStringLiteral("číslo zaměstnance"));
        };
    });
}

Node TfrmPracPomerEdit::WeeklyAverage()
{
    return Hours("kdaPrumTPDQ", "Průměrná týdenní pracovní doba").With([](QWidget& control) {
        // Only the upper bound is checked here. The handler needs nothing from the form, so it
        // captures nothing.
        EditOfNode(control).OwnProperties().OnValidate = [](CustomEdit&, Variant& value, QString& text, bool& error) {
            error = value.ToDouble() > kMostWeeklyHours;
            if (error) text = QStringLiteral("Maximální povolená hodnota je 40 hodin!");
        };
    });
}

Node TfrmPracPomerEdit::InsurerStateField()
{
    // The text can't be typed; the field serves to show a state and to open the changes of the
    // insurer through its button.
    return Edit("TfwButtonEditProperties", "StavZapoctu", QStringLiteral("Stav pro zápočet")).Free().With([this](QWidget& control) {
        EditProperties& settings = EditOfNode(control).OwnProperties();
        settings.ReadOnly = true;
        // Without a form to call, the button is taken away and the handler below has nothing to
        // start it.
        if (!GetForms()->HasFormCallForField("_kdzpId")) settings.Buttons = std::vector<EditButton>();
        settings.OnButtonClick = [this](CustomEdit& edit, int) { ShowInsurerChanges(edit); };
    });
}

std::vector<Node> TfrmPracPomerEdit::MakeHead()
{
    // The head stands apart from the pages, so the marks and the identification of the employment
    // don't depend on the page chosen.
    return {Flag("kdaPrimarniPP", "Primární PPV"), Flag("kdaArchiv", "V archivu"),
        Control("TfwLabel", kLeftToRequests, {}).With([](QWidget& label) {
            // The caption is set on the control itself, because the label is found by the name
            // kLeftToRequests and not by its text.
            dynamic_cast<TfwCustomLabel&>(label).SetCaption(QStringLiteral("Šedé údaje se mění žádostí"));
        }),
        Text("PPIdent", "").ReadOnly().With([this](QWidget& control) {
            EditOfNode(control).OnDoubleClick = [this](CustomEdit& edit) {
                // Opens the person of the employment. When this form was itself called from
                // another one, the double click does nothing, which keeps calls from nesting.
                if (!Host().IsCalledForm()) Guarded([&] { CallForm(&edit, "kdoId", "kda_kdoId", false); });
            };
        })};
}

std::vector<Node> TfrmPracPomerEdit::MakePages()
{
    const payroll::CustomerRules& customer = ShdGlob().Customer();
    // Joins the general rule for persons with the restriction of what the user may see. Both
    // person lookups on the first page use it, so the number and the name offer the same people.
    const auto employable = [] { return kEmployablePersons + VisiblePersonsCondition(); };
    // Governs the whole page of averages, including the weekly working time that stands among the
    // wages.
    const bool seesWages = GetForms()->HasFormRight("frmPracPomerMesSazby", true); // an average tells them
    // Governs two pages at once, insurance and tax, so they appear and disappear together.
    const bool seesReliefs = GetForms()->HasFormRight("frmPracPomerDanSlevy", true); // and what else decides about tax and insurance
    // Reads the person when it is called and not when the pages are built, so the documents
    // offered follow the record. For kda_kdoId 25 the condition is pie_kdoId=25.
    const auto ownDocuments = [this] { return "pie_kdoId=" + QString::number(Data().Value("kda_kdoId").ToInt()); };

    // Lookups come in pairs, a code with the caption and a name without one. The group is put
    // together before the pages because its buttons depend on settings.
    std::vector<Node> workPlace = {LookupOf("HsCisloLook", "Hospodářské středisko").Mandatory(), LookupOf("HsNazevLook", ""),
        LookupOf("PmCisloLook", "Pracovní pozice"), LookupOf("PmNazevLook", ""), LookupOf("ProfCisloLook", "Kmenová profese"),
        LookupOf("ProfNazevLook", ""), LookupOf("KzamKodLook", "CZ-ISCO"), LookupOf("KzamNazLook", "")};
    // Without work places, neither button is added, and the lookups are left as the way to fill
    // the group.
    if (ShdGlob().HasWorkPlaces()) {
        // The button is found again as the name of its group followed by its own: grpPracMisto and
        // btnCall give grpPracMistobtnCall. Renaming either one without this text would break the
        // search. The call uses the same wpdummy and wplist as the "PM" button of the list.
        const Node choose = Button("btnCall", "Vybrat...", [this] {
            Guarded([this] { CallForm(&RequireControl(*this, "grpPracMistobtnCall"), "wpdummy", "wplist", true); });
        }).Hint("Výběr z tabulky pracovních míst");
        // Choosing needs the form of work places, so the button is hidden without it; the one that
        // clears the position needs no form and is added regardless.
        workPlace.push_back(ShownOnlyIf(GetForms()->HasFormCallForField("wplist"), choose));
        workPlace.push_back(Button("btnDelete", "Zrušit", [this] { Guarded([this] { ClearPosition(); }); }));
    }

    // The order here is the order of the tabs. Customer settings change captions as well as
    // visibility: kdaZakazka is an office number where offices are used and an order otherwise,
    // and kdaPremieSk is either the work slip mark or a bonus group, though the stored field stays
    // the same. Pages without their right are built too and then hidden, so code that looks for
    // their controls must not take their presence as a sign of the right. The vector workPlace is
    // moved into its group and is empty for later use.
    return {
        Page("tabZaklUdaje", "Základní údaje",
            {LookupOf("OsCisloLook", "Osobni číslo", employable, "ORDER BY kdoOsCis").Mandatory(),
                LookupOf("CeleJmenoLook", "Příjmení a jméno", employable, "ORDER BY kdoInternalName, kdoOsCis").Mandatory(),
                Text("RodCisloLook", "Rodné číslo").ReadOnly(), Date("DatNarozLook", "Datum narození").ReadOnly(), EmploymentNumber(),
                Text("kdaCisKarty", "Číslo píchačky"), Text("kdaPozn", "Poznámka").Wide(),
                Group("grpJMHZ", "JMHZ",
                    {Text("kdoOsobaID", "Osobní identifikační číslo (pro JMHZ)"),
                        Text("kdaPpvID", "Identifikátor zaměstnání (pro JMHZ)")})}),
        Page("tabPPV", "Pracovně právní vztah",
            {Date("kdaDatVZPV", "Datum vzniku PPV").Mandatory(), Date("kdaDatVznikPoj", "Datum vzniku pojištění"),
                Date("kdaDatKonZD", "Zkušební doba do"), Flag("kdaPrvniPPV", "První nástup do zaměstnaní"),
                Text("kdaDobaZamp", "Doba zaměstnání"), Text("kdaDobaPraxe", "Doba praxe"),
                LookupOf("PPVDruhLook", "Druh pracovněprávního vztahu").Mandatory(), LookupOf("EsDruhLook", "Mimoevidenční stav"),
                LookupOf("SkupPracLook", "Skupina pracujících"), LookupOf("PPVDobaLook", "Sjednaná doba PPV"),
                LookupOf("IcseKodLook", "Postavení v zaměstnání (ICSE)"), LookupOf("IcseNazLook", ""),
                LookupOf("PracovisteKodZUJLook", "Místo výkonu zaměstnání"), LookupOf("PracovisteMistoLook", ""),
                Date("kdaDatKonPV", "Datum ukončení PPV"), LookupOf("DuvodRPVLook", "Způsob rozvázání pracovně právního vztahu")}),
        Page("tabPracDoba", "Pracovní doba",
            {Group("grpRozvrh", "Pracovní rozvrh",
                 {LookupOf("SmenyLook", "Směnnost"), LookupOf("DruhPdLook", "Rozvržení pracovní doby"),
                     LookupOf("PracKalCisLook", "Typ kalendáře"), LookupOf("PracKalNazLook", ""),
                     Hours("kdaPdRozvrh", "Průměrný počet pracovních dnů v týdnu")}),
                Group("grpPracDoba", "Pracovní doba",
                    {Hours("kdaPdSkut", "Skutečná"), Hours("kdaPdZakon", "Zákonná"), Hours("kdaPrumPracDoba", "Průměrná"),
                        Hours("kdaLimitHod", "Limit přesč.hodin za rok"),
                        ShownOnlyIf(customer.flexibleFund, Hours("kdaFlexiFond", "Flexi fond"))})}),
        Page("tabZarazeni", "Pracovní zařazení",
            {Group("grpPracMisto", "Pracovní místo", std::move(workPlace)), Text("kdaVS", "Výplatní střed."),
                Text("kdaZakazka", customer.hasOffices ? "Kancelář č." : "Kmen.zakázka"),
                Whole("kdaPremieSk", customer.hasWorkSlips ? "Prac.lístky (1=ano)" : "Prémiová skupina"),
                LookupOf("FunkceLook", "Funkce", {}, "ORDER BY cisPopis"), Flag("kdaStatDotace", "Státní dotace"),
                Flag("kdaVedouci", "Vedoucí pracovník"), LookupOf("OrgStruNazevLook", "Pracoviště v rámci organizační struktury").Wide(),
                LookupOf("CkspKodLook", "Kategorie školských zaměstnanců"), LookupOf("CkspNazLook", "")}),
        Page("tabDovolena", "Dovolená",
            {Group("grpNarokDov", "Nárok na dovolenou",
                 {Hours("kdaDovNezkr", "počet hodin / dnů"), Days("CalcDovNezkrPd"), Hours("kdaDovPocTydnu", "počet týdnů"),
                     Button("btnPrepocet", "Přepočitat...", [this] { Guarded([this] { RecountVacation(); }); }),
                     ShownOnlyIf(customer.serviceVacation, Hours("kdaDovNezkrDalsi", "počet dnů další dovolené"))}),
                Group("grpZustatky", "Zůstatky dovolené (hodiny / dny)",
                    {Hours("kdaDovMin", "z minulého roku"), Days("CalcDovMinPd"), Hours("kdaDovBez", "z běžného roku"),
                        Days("CalcDovBezPd"), Hours("kdaDovDodat", "dodatková"), Days("CalcDovDodatPd"), Hours("kdaDovDalsi", "další"),
                        Days("CalcDovDalsiPd"), Hours("kdaRekVolnoBezne", "rekondiční volno"), Days("CalcRekVolnoBeznePd")}),
                Group("grpKraceni", "Krácení dovolené",
                    {Hours("kdaDovKracA", "z důvodu neomluvené absence"), Hours("kdaDovKracD", "krácení dodatkové a další dovolené")}),
                Group("grpUprava", "Hodiny k úpravě nároku od počátku roku",
                    {Hours("kdaDovOdprD", "odpracované plně započítatelné"), Hours("kdaDovNezD", "částečně započítatelné"),
                        Hours("kdaDovAbsH", "neomluvené absence"), Hours("kdaDovKrAbs", "za které již bylo zkráceno"),
                        Number("CalcPrumTydFondPD", "průměrný týdenní fond prac.doby", 3).Format("0.000").ReadOnly()})}),
        ShownOnlyIf(seesWages,
            Page("tabPrumery", "Průměrné výdělky",
                {Group("grpPrumery", "Průměrné výdělky", {Money("kdaPrumerPPU", "pro pracovněprávní účely"), WeeklyAverage()}),
                    Group("grpRozpocet", "Kč rozpočítané do dalších období",
                        {Money("kdaPenQ1", "1 - čtvrtletí"), Money("kdaPenQ2", "2 - čtvrtletí"), Money("kdaPenQ3", "3 - čtvrtletí"),
                            Money("kdaPenQ4", "4 - čtvrtletí")}),
                    Group("grpNoveROND", "Nové rozhodné období pro dávky nemocenského pojištění",
                        {Date("kdaDatZroND", "začátek nového RO"), Money("kdaPravNp", "pravděpodobný příjem")}),
                    Group("grpNoveROPPU", "Nové rozhodné období pro pracovně právní účely",
                        {Date("kdaDatZroPpu", "začátek nového RO"), Money("kdaPravPPU", "pravděpodobný průměr (Kč/hod)")})})),
        ShownOnlyIf(seesReliefs,
            Page("tabPojisteni", "Zákonné pojištění",
                {Group("grpZdravotni", "Zdravotní",
                     {LookupOf("ZdrPojLook", "Zdravotní pojišťovna").Wide(), Text("kdoRodCisZp", "Číslo pojištěnce"),
                         LookupOf("ZvVZPLook", "Způsob výpočtu"), InsurerStateField()}),
                    Group("grpSocialni", "Sociální",
                        {Text("kdoCisloPojSZ", "Číslo pojištěnce"), Text("kdoCisloCiziPoj", "Číslo cizozemského pojištění"),
                            LookupOf("ZvSOZLook", "Způsob výpočtu"), Flag("kdaZMR", "ZMR").Hint("Zaměstnání malého rozsahu"),
                            LookupOf("DruhCinLook", "Druh výdělečné činnosti dle číselníku ČSSZ").Wide(),
                            LookupOf("KodSlevySozLook", "Důvod pro uplatnění slevy na pojistném"),
                            LookupOf("RizikoLook", "Riziková činnost")})})),
        ShownOnlyIf(seesReliefs,
            Page("tabDan", "Daň z příjmů",
                {Group("grpDan", "Způsob výpočtu daně",
                     {LookupOf("VztahPPDLook", "Vztah plátce a poplatníka daně").Wide(), Text("kdoDIC", "Číslo daňové identifikace"),
                         LookupOf("TypDanIdentLook", "Typ daňové identifikace"), LookupOf("StatDanRezLook", "Stát daňové rezidence"),
                         LookupOf("PrukazTotozLook", "Číslo dokladu prokazujícího totožnost", ownDocuments)}),
                    Group("grpSlevy", "Daňové slevy a zvýhodnění v aktuálním období",
                        {Relief("SlevaPopl", "Poplatník"), Relief("SlevaInvC", "Invalidita základní"),
                            Relief("SlevaInvP", "Invalidita rozšířená"), Relief("SlevaInvT", "Držitel průkazu ZTP/P"),
                            Relief("SlevaStud", "Student"), Whole("PocetD", "Vyživované děti").ReadOnly(),
                            Whole("PocetT", "z toho ZTP/P").ReadOnly()})})),
        Page("tabOdbory", "Odbory", {Group("grpOdbory", "Odbory", {Text("kdoUsekOdboru", "Úsek"), LookupOf("OdboryLook", "Organizace")})}),
    };
}
