#include "efiling/screens/benefit_claims.h"
#include "base/texts.h"
#include "controls/check_box.h"
#include "controls/label_edit.h"
#include "controls/lists.h"
#include "core/db.h"
#include "efiling/documents/benefit_claims.h"
#include "efiling/documents/filing_types.h"
#include "efiling/screens/benefit_choice.h"
#include "exports/screens/parts.h"
#include "forms/caller_form.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/shared_lists.h"
#include "payroll/registers/sickness_work.h"
#include "payroll/registers/visible_people.h"
#include "payroll/screens/month_detail.h"
#include "payroll/screens/sickness_work_days.h"
#include "shell/guard.h"
#include <QHeaderView>
#include <QScopedValueRollback>
#include <QScrollBar>

// The notice's page is one table: a field stands there for the benefits whose document holds it.
enum ClaimPart { kConfirmed, kClaimed, kPaid };
enum ClaimEditor { kHeading, kTicked, kDerived, kHours, kMoney, kDay, kText, kPicked, kDays, kReason, kPerson };
struct ClaimField {
    const char *column, *caption;
    ClaimPart part = kConfirmed;
    ClaimEditor editor = kTicked;
    const char* letters = nullptr; // for what is no column of the document, or has another caption for each benefit
    const char* control = nullptr; // picks the column's value
};

namespace {

constexpr char kClaimActivity[] = "DruhCinnLook", kClaimPension[] = "DruhDuchLook", kRelation[] = "KodRodVztahLook",
               kChildReason[] = "DuvodZadostiLook", kFatherReason[] = "DuvodOtcovskeLook", kWay[] = "VyplataLook", kAccount[] = "UcetLook",
               kAddress[] = "AdresaLook",
               kContact[] = "KontaktJmenoLook"; // picked from lists
constexpr char kNoticeMonths[] = "noticeMonths"; // the office takes notices since 2025
constexpr char kWorked[] = "LHod1Den", kHasPension[] = "LDuchod", kHadLeave[] = "LNeplVolno"; // follow from others
constexpr char kIncome[] = "grdPrijmy", kReasons[] = "rbtDuvod", kChoosePerson[] = "btnVybrat";

constexpr ClaimField kClaimFields[] = {
    {kWorked, "pracoval", kConfirmed, kDerived, "NVPMOD"},
    {"nempriHod1Den", "Hodiny první den", kConfirmed, kHours},
    {"nempriSmena1Den", "Směna první den", kConfirmed, kHours},
    {"nempriPrijZMR", "Příjem z malého rozsahu", kConfirmed, kMoney},
    {kHasPension, "pobírá důchod", kConfirmed, kDerived, "NVM"},
    {"nempriDruhDuch25", "Druh důchodu", kConfirmed, kPicked, nullptr, kClaimPension},
    {"nempriStudent", "je žákem/studentem"},
    {"nempriPrazdniny", "je zaměstnán o prázdninách"},
    {"nempriDovolena", "je zaměstnán po dobu volna v jiném zaměstnání"},
    {kHadLeave, "má volno bez náhrady příjmu", kConfirmed, kDerived, "NOD"},
    {"nempriNeplVolnoOd", "Neplacené volno od", kConfirmed, kDay},
    {"nempriNeplVolnoDo", "do", kConfirmed, kDay},
    {"nempriPrevedena", "převedena na jinou práci"},
    {"nempriDtPrevedena", "ode dne", kConfirmed, kDay},
    {"nempriNastupPPM", "Nástup na PPM do čtyř let věku předchozího dítěte"},
    {"nempriDiteDtNaroz", "narozeného dne", kConfirmed, kDay},
    {"nempriExekuce", "Zaměstnanci je prováděna exekuční srážka ze mzdy"},
    {"nempriInsolvence", "Zaměstnanec je v insolvenci"},

    {kReasons, "Důvod péče", kClaimed, kReason, "O"},
    {"nempriZSkolaNazev", "Název školy / zařízení", kClaimed, kText},
    {"nempriZSkolaICO", "IČ školy / zařízení", kClaimed, kText},
    {"nempriZOsobaPrijmeni", "Příjmení", kClaimed, kText},
    {"nempriZOsobaJmeno", "Jméno", kClaimed, kText},
    {"nempriZOsobaRodCislo", "Rodné číslo (EČP)", kClaimed, kText},
    {"nempriZOsobaDatNaroz", "Datum narození", kClaimed, kDay},
    {"nempriZKodRodVztah", "Příbuzenský vztah", kClaimed, kPicked, nullptr, kRelation},
    {kChoosePerson, "Vybrat", kClaimed, kPerson, "PMOD"},
    {"nempriZSpolDom", "žije s ní ve společné domácnosti", kClaimed},
    {"nempriZOsamely", "je osamělý/á", kClaimed},
    {"nempriZPeceDiteDo16", "má v péči dítě do věku 16 let", kClaimed},
    {"nempriZStridani", "se bude v péči střídat s dalšími osobami", kClaimed},
    {"nempriZPecovalOsobne", "ošetřoval osobně po celou dobu", kClaimed},
    {"nempriZDuvodZadosti", "z důvodu péče o dítě", kClaimed, kPicked, "M", kChildReason},
    {"nempriZDuvodZadosti", "z důvodu", kClaimed, kPicked, "P", kFatherReason},
    {"nempriZDavkaOd", "nastupuje na PPM dne", kClaimed, kDay, "M"},
    {"nempriZDavkaOd", "nastupuje na OPP dne", kClaimed, kDay, "P"},
    {"pnlDavka", "žádá o výplatu ošetřovného", kClaimed, kHeading, "O"},
    {"pnlDavka", "žádá o výplatu dl.ošetřovného", kClaimed, kHeading, "D"},
    {"nempriZDavkaOd", "od", kClaimed, kDay, "OD"},
    {"nempriZDavkaDo", "do", kClaimed, kDay},
    {"pnlDny", "ošetřoval osobně ve dnech", kClaimed, kHeading, "OD"},
    {"O", "", kClaimed, kDays, "OD"},
    {"pnlJina", "Jiná fyzická osoba", kClaimed, kHeading, "OD"},
    {"nempriZJinaNarokNaPPM", "má nárok na peněžitou pomoc v mateřství nebo rodičovský příspěvek", kClaimed},
    {"nempriZJinaNarokNaRPaOSVC", "je zaměstnána a nečerpá volno, nebo je OSVČ", kClaimed},
    {"nempriZJinaParagraf57", "nemůže o dítě pečovat (§ 57)", kClaimed},

    {"nempriVPracovalPoslDen", "poslední den trvání SU pracoval", kPaid},
    {"nempriVPoslDenOdprHod", "Hodiny poslední den", kPaid, kHours},
    {"nempriVPoslDenSmenaHod", "Směna poslední den", kPaid, kHours},
    {"pnlNavrat", "opětovně zahájil výkon zaměstnání", kPaid, kHeading, "PD"},
    {"nempriVDatumNavratu", "dne", kPaid, kDay},
    {"nempriVPlanovaneSmeny", "měl v období SU naplánované směny", kPaid},
    {"nempriVOdpracovalVsechnySmeny", "odpracoval všechna naplánované směny", kPaid},
    {"pnlPrace", "v období SU vykonával práci ve dnech", kPaid, kHeading, "POD"},
    {"P", "", kPaid, kDays, "POD"},
    {"pnlSmeny", "rozvrh doby výkonu zaměstnání/ plán směn", kPaid, kHeading, "D"},
    {"R", "", kPaid, kDays, "D"},
    {"nempriVNeplVolno", "v průběhu SU čerpal pracovní volno", kPaid},
    {"V", "ve dnech", kPaid, kDays, "D"},
};
constexpr char kBenefitLetters[] = "NVPMOD";

struct PartOfPage {
    ClaimPart part;
    const char *group, *caption;
};
constexpr PartOfPage kParts[] = {{kConfirmed, "grpPotvrzeni", "Potvrzení zaměstnavatele"}, {kClaimed, "grpZadost", "Žádost"},
    {kPaid, "grpPodklady", "Podklady pro výplatu"}};

struct CareReason { // one of them
    const char *column, *caption;
};
constexpr CareReason kCareReasons[] = {{"nempriZDuvodOSE1Onemocnela", "ošetřování nemocné osoby"},
    {"nempriZDuvodOSE2Karantena", "karanténa dítěte do 10 let"}, {"nempriZDuvodOSE3ZavrenaSkola", "uzavření zařízení / školy"},
    {"nempriZDuvodOSE4NemuzePecovat", "pečující osoba onemocněla"}};

struct OnlyWith { // another column, or one of two values of nempriVyplatitZpusob
    const char *column, *needed;
};
constexpr OnlyWith kOnlyWith[] = {{"nempriDiteDtNaroz", "nempriNastupPPM"}, {"nempriPrumPPM", "nempriNastupPPM"},
    {"nempriDtPrevedena", "nempriPrevedena"}, {"nempriZSkolaNazev", "nempriZDuvodOSE3ZavrenaSkola"},
    {"nempriZSkolaICO", "nempriZDuvodOSE3ZavrenaSkola"}, {"nempriZJinaNarokNaRPaOSVC", "nempriZJinaNarokNaPPM"},
    {"nempriZJinaParagraf57", "nempriZJinaNarokNaPPM"}, {"nempriVOdpracovalVsechnySmeny", "nempriVPlanovaneSmeny"}};

enum { kCare = 1, kLongCare, kMaternity = 8 }; // nempriTypDavky
enum { kCash = 1, kToAddress, kToAccount, kAbroad }; // nempriVyplatitZpusob

constexpr const char* kPersonFields[][2] = {{"nempriZOsobaPrijmeni", "kddPrijmeni"}, {"nempriZOsobaJmeno", "kddJmeno"},
    {"nempriZOsobaRodCislo", "kddRC"}, {"nempriZOsobaDatNaroz", "kddDatNar"}};

QString CodesOf(const QString& condition)
{
    return "SELECT * FROM (" + CodeListSQL(441).section(" ORDER BY ", 0, -2) + ") L WHERE " + condition + " ORDER BY cisId";
}

QString GroupOf(const char* group, char letter) { return QString(group) + QLatin1Char(letter); }

}

TfrmCSSZNemPri::TfrmCSSZNemPri(const FormCreation& creation, const char* document)
    : TfrmFilings(creation, LookupFilingType(document))
{
}

bool TfrmCSSZNemPri::IsNotice() const { return qstrcmp(Type().code, "NEMPRI25") == 0; }

const char* TfrmCSSZNemPri::MonthsList() const { return IsNotice() ? kNoticeMonths : TfrmFilings::MonthsList(); }

QString TfrmCSSZNemPri::Version() const { return IsNotice() ? QStringLiteral("NEMPRI25") : QStringLiteral("NEMPRI20"); }

bool TfrmCSSZNemPri::InitForm(const TfwParams& params)
{
    if (!TfrmFilings::InitForm(params)) return false;
    if (!IsNotice()) return true;
    RequireControl<QAbstractButton>(*this, "btnExport").setText(QStringLiteral("&E-podání"));
    RequireControl<QAbstractButton>(*this, "btnXml").setText("&XML");
    return true;
}

void TfrmCSSZNemPri::RefreshFromMaster()
{
    for (const char* list : {"contacts", "claimAccounts", "claimAddresses", kNoticeMonths}) GetList(list).Refresh(); // of new records, too
    TfrmFilings::RefreshFromMaster();
}

// The list

const char* TfrmCSSZNemPri::MoreFields() const
{
    return ", ISNULL((SELECT TOP 1 mdkodNazev FROM vpnDavkyNP INNER JOIN mdkodZVP ON mdkodId=vpn_mdkodId WHERE vpn_kdaId=nempri_kdaId AND "
           "vpnCisDokl=nempri_vpnCisDokl AND (vpnZV=5 OR (vpnZV=4 AND vpnCSSZDatumOd IS NOT NULL)) ORDER BY vpnId DESC), 'FIKTIVNÍ DÁVKA') "
           "AS "
           "NazevDavky, CONVERT(BIT, CASE WHEN obdVypocetDo>nempriDtSestaveni THEN 1 ELSE 0 END) AS PredVypoctem";
}

const char* TfrmCSSZNemPri::MoreTables() const { return " LEFT JOIN cisObdobi ON obdId=nempri_obdId"; }

std::vector<EditColumn> TfrmCSSZNemPri::MakeColumns() const
{
    std::vector<EditColumn> columns{{"nempriPrijmeni", "Příjmení", 110}, {"nempriJmeno", "Jméno", 80},
        {"nempriRodCislo", "Rodné číslo", 85}, {"hsCislo", "Útvar", 50}, {"NazevDavky", "Druh prac.neschop.", 150},
        {"nempri_vpnCisDokl", "Interní doklad", 90}, {"nempriKodDavky", "Kód dávky", 70}};
    if (IsNotice())
        columns.insert(
            columns.end(), {{"nempriAkceVznik", "Vznik", 50}, {"nempriAkceTrvani", "Trvání", 50}, {"nempriAkceUkonceni", "Ukončení", 65}});
    const std::vector<EditColumn> rest{{"nempriCisRozhod", "Číslo rozhodnutí", 110}, {"nempriDtPredani", "Dt.předání", 80},
        {"nempriOprava", "Oprava", 55}, {"nempri_obdId", "Období", 65}, {"nempriDtSestaveni", "Dt.vyhotovení", 130},
        EditColumn{"PredVypoctem", "", 30}.Hidden(),
        EditColumn{kClaimActivity, "Druh činnosti", 200}.Picks("nempriDruhCinn", "activities431", "cisKodPopis").Hidden(),
        EditColumn{kWay, "Způsob výplaty", 120}.Picks("nempriVyplatitZpusob", "ways", "Popis").Hidden(),
        EditColumn{kAccount, "Účet", 200}.Picks("nempriVyplatit_cucId", "claimAccounts", "Ucet").Hidden(),
        EditColumn{kAddress, "Adresa", 250}.Picks("nempriVyplatit_adrId", "claimAddresses", "Adresa").Hidden(),
        EditColumn{kContact, "Kontaktní pracovník", 150}.Picks("nempriKontaktJmeno", "contacts", "KontaktJmeno").Hidden()};
    columns.insert(columns.end(), rest.begin(), rest.end());
    if (IsNotice())
        columns.insert(columns.end(),
            {EditColumn{kClaimPension, "Druh důchodu", 200}.Picks("nempriDruhDuch25", "N1D", "cisPopis").Hidden(),
                EditColumn{kRelation, "Vztah", 250}.Picks("nempriZKodRodVztah", "relations", "cisPopis").Hidden(),
                EditColumn{kChildReason, "Důvod", 250}.Picks("nempriZDuvodZadosti", "N4M", "cisPopis").Hidden(),
                EditColumn{kFatherReason, "Důvod", 250}.Picks("nempriZDuvodZadosti", "N4P", "cisPopis").Hidden()});
    else
        columns.push_back(EditColumn{kClaimPension, "Druh důchodu", 200}.Picks("nempriDruhDuch", "pensionKinds", "Popis").Hidden());
    return columns;
}

void TfrmCSSZNemPri::MakeLists()
{
    const QString ofClaims = "sub_kdoId IN (SELECT nempri_kdoId FROM sszNemPri)" + OfVisiblePeople("sub_kdoId");
    AddList("activities431", CodeListSQL(431, "cisKod"), "cisKod");
    AddList("pensionKinds", kPensionKinds, "Kod");
    for (const char* codes : {"N1D", "N4M", "N4P"}) AddList(codes, CodesOf(QStringLiteral("cisKod='%1'").arg(codes)), "cisUsrKod");
    AddList("relations", CodesOf("cisKod IN ('N2R', 'N3V')"), "cisUsrKod");
    AddList("ways",
        "SELECT Kod, Popis FROM (VALUES (3, 'na účet v ČR'), (2, 'na adresu'), (1, 'v hotovosti')) Z (Kod, Popis) ORDER BY Kod DESC",
        "Kod");
    AddList("contacts", kContactPersons, "KontaktJmeno");
    AddList(kNoticeMonths,
        "SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdStav>0 AND obdId>=202501 ORDER BY obdId DESC",
        "obdId");
    AddList("claimAccounts",
        QStringLiteral(
            "SELECT cucId, sub_kdoId, dbo.acfGetBankUcet(cucId, 1, 1, 1) AS Ucet FROM cisUcet INNER JOIN cisSubject ON subId=cuc_subId "
            "WHERE %1 ORDER BY ISNULL(cucVlastnik, 0), ISNULL(cucDefault, 0) DESC, cucId")
            .arg(ofClaims),
        "cucId");
    AddList("claimAddresses",
        QStringLiteral(
            "SELECT adrId, sub_kdoId, LTRIM(ISNULL(adrOsoba+' ', '')+ISNULL(adr_pscKod+' ', '')+ISNULL(adrMisto+' ', '')+"
            "ISNULL(adrUlice+' ', '')+ISNULL(adrCislo+' ', '')+ISNULL(adrPopis, '')) AS Adresa FROM cisAdresy INNER JOIN cisSubject ON "
            "subId=adr_subId WHERE %1 ORDER BY ISNULL(adrDefault, 0) DESC, adrId")
            .arg(ofClaims),
        "adrId");
}

std::optional<QString> TfrmCSSZNemPri::GetLookupFilter(const QString& column) const
{
    if (column == kAccount || column == kAddress) return "sub_kdoId=" + KeyText(Rows().Value("nempri_kdoId"));
    if (column == kRelation) return QStringLiteral("cisKod='%1'").arg(Letter(CurrentRecord()) == 'O' ? "N2R" : "N3V");
    if (column == kClaimPension && !IsNotice()) return QStringLiteral("Kod IN ('1', '2', '8')");
    return column == kWay || column == kContact ? std::nullopt : TfrmFilings::GetLookupFilter(column); // these know no validity
}

void TfrmCSSZNemPri::AddFields(TfwDataSet& rows)
{
    for (const char* field : {kWorked, kHasPension, kHadLeave}) rows.AddField(FieldType::Boolean, field);
    Rows().OnCalcFields = [pension = IsNotice() ? "nempriDruhDuch25" : "nempriDruhDuch"](DataSet& row) {
        row.SetValue(kWorked, row.Value("nempriHod1Den").ToDouble() > 0 && row.Value("nempriSmena1Den").ToDouble() > 0);
        row.SetValue(kHasPension, !row.Value(pension).IsEmpty() && row.Value(pension).ToText() != QLatin1StringView("N"));
        row.SetValue(kHadLeave, !row.Value("nempriNeplVolnoOd").IsNull() && !row.Value("nempriNeplVolnoDo").IsNull());
    };
}

char TfrmCSSZNemPri::Letter(int record) const
{
    const BenefitKind* const kind = FindBenefitKind(ValueAt(record, "nempriKodDavky").ToText());
    return kind ? kind->letter : 'X';
}

// The record's page

void TfrmCSSZNemPri::AddClaimField(std::vector<Node>& nodes, const ClaimField& field, char letter)
{
    constexpr int kLongest = 20; // letters of a box that stands beside another
    const char* const name = field.column;
    const QString caption = QString::fromUtf8(field.caption);
    const auto node = [&]() -> Node {
        switch (field.editor) {
        case kHeading:
            return Control("TfwLabel", name, {}).Wide().With([caption](QWidget& label) {
                dynamic_cast<TfwCustomLabel&>(label).SetCaption(caption);
            });
        case kTicked: return Check(name, caption).Set("ImmediatePost", true);
        case kDerived: return Check(name, caption).ReadOnly();
        case kHours: return Number(name, caption);
        case kMoney: return Money(name, caption);
        case kDay: return Date(name, caption);
        case kText: return Text(name, caption);
        case kPicked: return Picker(field.control, caption);
        case kPerson:
            return Button(name, caption, [this, letter] {
                Guarded([&] {
                    GetForms()->CallForm(*this, &RequireControl(*this, GroupOf("grpZadost", letter) + kChoosePerson), true, "kddId", "KDD");
                });
            });
        case kReason:
            return Edit("TfwRadioGroupProperties", name, caption).Free().Wide().With([this](QWidget& control) {
                auto& group = dynamic_cast<TfwCustomRadioGroup&>(control);
                std::vector<RadioItem> items;
                for (const CareReason& reason : kCareReasons) items.push_back({QString::fromUtf8(reason.caption), int(items.size())});
                group.GetProperties().Items = items;
                group.GetProperties().Columns = 2;
                group.GetProperties().ImmediatePost = true;
                group.OwnProperties().OnEditValueChanged = [this, &group](
                                                               CustomEdit&) { Guarded([&] { ChooseReason(group.ItemIndex()); }); };
            });
        case kDays: break;
        }
        return Edit("TfwButtonEditProperties", name, caption).Free().Wide().With([this, type = *name](QWidget& control) {
            EditProperties& settings = dynamic_cast<CustomEdit&>(control).OwnProperties();
            settings.ReadOnly = true;
            settings.OnButtonClick = [this, type](CustomEdit&, int) { Guarded([this, type] { EditDayRanges(type); }); };
        });
    }();
    const bool isBox = field.editor == kTicked || field.editor == kDerived;
    nodes.push_back(isBox && caption.size() > kLongest ? node.Wide() : node);
}

std::vector<Node> TfrmCSSZNemPri::MakeRecordPage()
{
    std::vector<Node> page{Group("grpDoklad", "Doklad",
        {Text("nempriCisRozhod", "Číslo rozhodnutí").Set("CharCase", "ecUpperCase"), Date("nempriDtPredani", "Datum předání"),
            Text("nempriKodOSSZ", "Kód OSSZ"), Text("nempriNazevOSSZ", "Název OSSZ"), Check("nempriZahranicni", "Zahraniční")})};
    if (IsNotice()) {
        const auto action = [](const char* column, const char* caption) { return Check(column, caption).Set("ImmediatePost", true); };
        page.push_back(Group("grpAkce", "Akce",
            {action("nempriAkceVznik", "Vznik"), action("nempriAkceTrvani", "Trvání"), action("nempriAkceUkonceni", "Ukončení")}));
        for (const char* letter = kBenefitLetters; *letter; ++letter) {
            const QStringList held = ColumnsOfNotice(*letter);
            for (const PartOfPage& part : kParts) {
                std::vector<Node> nodes;
                for (const ClaimField& field : kClaimFields)
                    if (field.part == part.part
                        && (field.letters ? strchr(field.letters, *letter) != nullptr : held.contains(field.column)))
                        AddClaimField(nodes, field, *letter);
                if (!nodes.empty()) page.push_back(Group(GroupOf(part.group, *letter), part.caption, std::move(nodes)));
            }
        }
    } else {
        std::vector<Node> nodes;
        for (const ClaimField& field : kClaimFields)
            if (field.part == kConfirmed) AddClaimField(nodes, field, 'N');
        page.push_back(Group("grpPotvrzeni", "Potvrzení zaměstnavatele", std::move(nodes)));
    }
    page.push_back(Group("grpRO", "Rozhodné období",
        {Date("nempriRODatumOd", "Od"), Date("nempriRODatumDo", "Do"), Money("nempriROPravPrij", "Pravděpodobný příjem"),
            Button("btnPrepocitat", "Přepočítat", [this] { Guarded([this] { Recalculate(); }); }),
            Control("TfwAdvStringGrid", kIncome, {}).Wide()}));
    page.push_back(Group("grpVyplata", "Způsob výplaty",
        {Picker(kWay, "Vyplatit").Set("ImmediatePost", true), Picker(kAccount, "Účet"), Picker(kAddress, "Adresa").Wide()}));
    page.push_back(Group("grpZam", "Zaměstnanec",
        {Text("nempriPrijmeni", "Příjmení"), Text("nempriJmeno", "Jméno"), Text("nempriRodCislo", "Rodné číslo"),
            Picker(kClaimActivity, "Druh činnosti"), Date("nempriDatVznikPoj", "Zaměstnán od"), Date("nempriDatKonPV", "Zaměstnán do")}));
    if (IsNotice())
        page.push_back(Group(
            "grpKontakt", "Kontakt na zaměstnance", {Text("nempriPojistenecTelef", "Telefon"), Text("nempriPojistenecEmail", "E-mail")}));
    page.push_back(Group("grpOrg", "Zaměstnavatel",
        {Text("nempriOrgNazev", "Název").Wide(), Text("nempriOrgIC", "IČO"), Text("nempriOrgVS", "Variabilní symbol"),
            Picker(kContact, "Kontaktní pracovník"), Text("nempriKontaktTelef", "Telefon"), Text("nempriKontaktEmail", "E-mail")}));
    page.push_back(Group("grpSdeleni", "Další sdělení", {Notes("nempriDalsiSdeleni", "Sdělení", 2)}));
    return page;
}

QString TfrmCSSZNemPri::RecordName() const
{
    const auto text = [this](const char* column) { return Rows().Value(column).ToText(); };
    const QString name =
        QStringLiteral("%1     %2 (%3)").arg(TfrmFilings::RecordName(), UpperFirst(text("NazevDavky")), text("nempriKodDavky"));
    if (!IsNotice()) return name;
    const QString from = text("nempriZDavkaOd"),
                  days = from.isEmpty() ? from : QStringLiteral("     %1 - %2").arg(from, text("nempriZDavkaDo"));
    return QStringLiteral("%1     Doklad č. %2%3").arg(name, text("nempri_vpnCisDokl"), days);
}

FieldUse TfrmCSSZNemPri::UseOf(const QString& field, int record) const
{
    if (!IsChangeable(record)) return FieldUse::Shown;
    const auto has = [&](const char* column) { return ValueAt(record, column).ToBool(); };
    const int kind = int(ValueAt(record, "nempriTypDavky").ToInt()), way = int(ValueAt(record, "nempriVyplatitZpusob").ToInt());
    if (!IsNotice()) {
        const bool isOfMaternity = field.startsWith("nempriNastup") || field.startsWith("nempriDite") || field.endsWith("Prevedena");
        const bool isFirstDay = field.endsWith("1Den"), isPayment = field.startsWith("nempriVyplatit");
        if ((isFirstDay && kind > kLongCare) || (isOfMaternity && kind != kMaternity) || (isPayment && Letter(record) != 'N'))
            return FieldUse::Shown;
    }
    for (const OnlyWith& one : kOnlyWith)
        if (field == one.column && !has(one.needed)) return FieldUse::None;
    if (field == "nempriVyplatit_adrId") return way == kToAddress ? FieldUse::Edited : FieldUse::None;
    if (field == "nempriVyplatit_cucId") return way == kToAccount || way == kAbroad ? FieldUse::Edited : FieldUse::None;
    return FieldUse::Edited;
}

void TfrmCSSZNemPri::FieldChanged(Field& field)
{
    if (field.Name() != "nempriKontaktJmeno" || field.IsNull()) return;
    DataSet& contacts = GetList("contacts").GetDataSet();
    for (const auto& [column, source] : {std::pair("nempriKontaktTelef", "KontaktTelef"), {"nempriKontaktEmail", "KontaktEmail"}})
        Rows().SetValue(column, contacts.LookupValue("KontaktJmeno", {field.Value()}, source));
}

void TfrmCSSZNemPri::Normalize(DataSet& record)
{
    if (!IsNotice()) return;
    constexpr const char* kLastDay[] = {"nempriVPoslDenOdprHod", "nempriVPoslDenSmenaHod"};
    const bool worked = std::ranges::all_of(kLastDay, [&](const char* column) { return record.Value(column).ToDouble() > 0; });
    record.SetValue("nempriVPracovalPoslDen", worked ? Variant(true) : Variant());
    if (!worked)
        for (const char* column : kLastDay) record.SetValue(column, {});
}

void TfrmCSSZNemPri::ActionNotify(const QString& name, const std::any& data)
{
    TfrmFilings::ActionNotify(name, data);
    if (name == kMonthCalculated && !HasUnsavedInput()) ReadAgain(true); // they were checked again
}

void TfrmCSSZNemPri::RecordShown()
{
    ShowIncomeGrid();
    if (IsNotice()) SetupBenefitPages();
}

void TfrmCSSZNemPri::SetupBenefitPages()
{
    const int record = CurrentRecord();
    const char current = Letter(record);
    const bool isOfCare = current == 'O' || current == 'D', isChangeable = IsEditable() && IsChangeable(record);
    const auto has = [&](const char* column) { return Rows().Value(column).ToBool(); };
    const bool goesOn = has("nempriAkceTrvani") || has("nempriAkceUkonceni");
    RequireControl(*this, "grpAkce").setVisible(isOfCare);
    for (const char* letter = kBenefitLetters; *letter; ++letter)
        for (const PartOfPage& part : kParts) {
            QWidget* const group = FindControl(*this, GroupOf(part.group, *letter));
            const bool isUsed = !isOfCare || part.part == kClaimed || (part.part == kConfirmed ? has("nempriAkceVznik") : goesOn);
            if (group) group->setVisible(*letter == current && isUsed);
        }
    for (const ClaimField& field : kClaimFields) {
        if (field.editor != kDays || !strchr(field.letters, current)) continue;
        auto& days = RequireControl<CustomEdit>(*this, GroupOf(kParts[int(field.part)].group, current) + field.column);
        const QString text = GetDnyText(DaysOf(*field.column));
        days.SetEditValue(text);
        days.setEnabled((*field.column != 'O' || goesOn) && (isChangeable || text != "Ne"));
    }
    if (isOfCare || current == 'P' || current == 'M')
        RequireControl(*this, GroupOf("grpZadost", current) + kChoosePerson).setEnabled(isChangeable);
    if (current != 'O') return;
    const QScopedValueRollback showing(showsReason_, true);
    auto& reasons = RequireControl<TfwCustomRadioGroup>(*this, GroupOf("grpZadost", current) + kReasons);
    const auto chosen = std::ranges::find_if(kCareReasons, [&](const CareReason& reason) { return has(reason.column); });
    reasons.SetEditValue(chosen == std::end(kCareReasons) ? Variant() : Variant(int(chosen - kCareReasons)));
    reasons.setEnabled(isChangeable);
}

void TfrmCSSZNemPri::ShowIncomeGrid()
{
    constexpr const char* kLines[][3] = {{"Období", "nempriROObdobi%1", ""}, {"Příjem", "nempriROPrijem%1", "nempriROPrijemCelk"},
        {"Vylouč", "nempriROVylouc%1", "nempriROVyloucCelk"}};
    constexpr int kMonths = 12, kTotal = 13;
    auto& grid = RequireControl<TfwAdvStringGrid>(*this, QString("grpRO") + kIncome);
    const bool isUpright = IsNotice();
    grid.SetColCount(isUpright ? 4 : kTotal + 1);
    grid.SetRowCount(isUpright ? kTotal + 1 : 4);
    const auto put = [&](int month, int line, const QString& text) {
        isUpright ? grid.SetCell(line, month, text) : grid.SetCell(month, line, text);
    };
    for (int month = 1; month <= kMonths; ++month) put(month, 0, QString::number(month));
    put(kTotal, 0, QStringLiteral("Celkem"));
    for (int line = 1; line <= 3; ++line) {
        const auto& [caption, column, total] = kLines[line - 1];
        put(0, line, QString::fromUtf8(caption));
        for (int month = 1; month <= kMonths; ++month) put(month, line, Rows().Value(QString(column).arg(month)).ToText());
        put(kTotal, line, *total ? Rows().Value(total).ToText() : QString());
    }
    grid.SetFixed(grid.ColCount(), grid.RowCount()); // the payroll's months
    if (!isUpright) grid.resizeColumnsToContents();
    const bool isWider = grid.horizontalHeader()->length() > grid.viewport()->width();
    grid.setFixedHeight(
        grid.verticalHeader()->length() + 2 * grid.frameWidth() + (isWider ? grid.horizontalScrollBar()->sizeHint().height() : 0));
}

// Days that belong to the benefit

SicknessWork TfrmCSSZNemPri::DaysOf(char type) const
{
    const int period = int(Rows().Value("nempri_obdId").ToInt());
    const QDate end = Rows().Value("nempriZDavkaDo").ToDate();
    return {.type = QLatin1Char(type),
        .kdaId = int(Rows().Value("nempri_kdaId").ToInt()),
        .document = int(Rows().Value("nempri_vpnCisDokl").ToInt()),
        .from = Rows().Value("nempriZDavkaOd").ToDate(),
        .to = end.isValid() ? end : LastDayOf(period)};
}

void TfrmCSSZNemPri::EditDayRanges(char type)
{
    constexpr std::pair<char, const char*> kCaptions[] = {
        {'O', "Osobně pečoval"}, {'P', "Práce v průběhu SU"}, {'V', "Dny volna"}, {'R', "Rozvrh směn"}};
    if (Rows().Value("nempriZDavkaOd").IsNull()) {
        FwMessageDlg(QStringLiteral("Není uveden začátek placení dávky"), DialogType::Information);
        return;
    }
    const bool isReadOnly = !IsEditable() || !LockingState(Type(), CurrentKey()).isEmpty();
    const auto caption = std::ranges::find(kCaptions, type, &std::pair<char, const char*>::first);
    TfrmCSSZPracePriND(DaysOf(type), QString::fromUtf8(caption->second), isReadOnly).Execute();
    SetupBenefitPages();
}

void TfrmCSSZNemPri::ChooseReason(int reason)
{
    if (showsReason_ || (!Rows().IsEditing() && !Rows().Edit())) return;
    for (int i = 0; i < int(std::size(kCareReasons)); ++i) Rows().SetValue(kCareReasons[i].column, i == reason);
}

// A child or somebody cared for is chosen from the family

bool TfrmCSSZNemPri::PrepareCalledForm(FormCall& call)
{
    if (call.fieldNameEnd.compare(QLatin1StringView("KDD"), Qt::CaseInsensitive) != 0) return TfrmFilings::PrepareCalledForm(call);
    call.handler.SetMasterValue("WhereValue", Rows().Value("nempri_kdoId"));
    call.handler.SetMasterValue("cp_ExtraFilter", true); // anybody, not only supported children
    call.handled = true;
    return true;
}

bool TfrmCSSZNemPri::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    if (keyField != "kddId") return TfrmFilings::AcceptLookupValue(data, keyField, check);
    if (!Rows().IsEditing() && !Rows().Edit()) return false;
    for (const auto& [column, source] : kPersonFields) Rows().SetValue(column, data.GetFieldValue(source));
    return true;
}

// Making records

void TfrmCSSZNemPri::Recalculate()
{
    if (Rows().IsEditing() && !Rows().Post()) return;
    GetDB().RunInTransaction([&] {
        RequireChangeable(Type(), CurrentKey());
        FillIncomeTable({CurrentKey()});
        return true;
    });
    CheckRecordAgain();
    ShowIncomeGrid();
}

std::vector<TfrmFilings::Command> TfrmCSSZNemPri::MakeCommands()
{
    const Command regular{"Řádné podání", [this] {
                              return BuildFromChosenBenefits(Type(), FirstPeriod(),
                                  [this](const QStringList& benefits) { return BuildFromBenefits(Type(), benefits); });
                          }};
    Command correction{"Opravné podání", [this] { return CorrectClaim(Type(), CurrentKey()); }, true};
    if (!IsNotice()) return {regular, correction};
    correction.ofAccepted = true;
    correction.fits = [this] { return !Rows().Value("nempriOprava").ToBool(); };
    return {regular, correction,
        {"Kopie řádku", [this] { return CopyRecord(); }, true, false, [this] { return strchr("OD", Letter(CurrentRecord())) != nullptr; }}};
}

int TfrmCSSZNemPri::CopyRecord()
{
    const QString months = QStringLiteral("SELECT obdId, dbo.acfGetObdText(obdId, 'RRRR/MM') AS Obdobi FROM cisObdobi WHERE obdId>=%1 AND "
                                          "(obdStav>0 OR obdAktualni=1) ORDER BY obdId DESC")
                               .arg(Rows().Value("nempri_obdId").ToInt());
    Variant period = ShdGlob().CurrentPeriod().obdId;
    if (!InputSelectDlg(QStringLiteral("Kopie řádku pro období"), QStringLiteral("Výběr období"), months, "obdId", "Obdobi", period)
        || period.IsNull())
        return 0;
    return CopyClaim(Type(), CurrentKey(), int(period.ToInt()));
}
