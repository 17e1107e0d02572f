/*
 * Drives a filings screen with two lists: records built for the authority and announcements of
 * employments not yet begun. MakeCommands turns the authority's list of actions into commands;
 * those that build or announce first ask for employments in ChooseEmployments, then pass them to
 * SestavitRegZec or AnnounceStarts. RecordShown opens the pages that the current record's action
 * needs, and FieldChanged follows the edits. Picking on another screen takes two steps:
 * PrepareCalledForm narrows the offer, AcceptLookupValue copies the choice into the row. The
 * tables at the top tie coded columns to lists, and MakeColumns and MakeLists both read them.
 */
#include "efiling/screens/report_registrations.h"
#include "controls/grid.h"
#include "controls/page_control.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/employer_report/announcements.h"
#include "exports/screens/parts.h"
#include "forms/lookups.h"
#include "payroll/registers/shared_data.h"
#include "payroll/registers/unemployment.h"
#include "payroll/registers/visible_people.h"
#include "shell/guard.h"
#include <QAbstractButton>

namespace {

// StyleOf returns a pointer to this, so it has to outlive that call; a local object there would
// leave the caller with a dangling pointer.
const TfwStyle kUnknownAction{.Color = QColor(Qt::yellow), .TextColor = QColor(Qt::black), .Bold = {}};

// Columns that hold codes, and the lists that tell them: of the authority's elements, or shared ones.
constexpr char kCountries[] = "countries", kEducation[] = "education";
// The code itself is kept in column, while look is the column in which the user picks it by its
// text. In kCodes look is the name of column with "Look" added, and AddressGroup forms its names
// by the same rule.
struct CodeColumn {
    const char *look, *column, *list;
};
// The list's name also selects its query in MakeLists: one starting with "10" is the number of an
// element, one with a capital O a set of unemployment codes, and the rest need a row of their own
// in kOtherLists. A new name that fits none of these gets no list.
constexpr CodeColumn kCodes[] = {{"jmhr10239Look", "jmhr10239", "activities"}, {"jmhr10502Look", "jmhr10502", "10502"},
    {"jmhr10065Look", "jmhr10065", kCountries}, {"jmhr10067Look", "jmhr10067", kCountries}, {"jmhr10068Look", "jmhr10068", kCountries},
    {"jmhr10083Look", "jmhr10083", kCountries}, {"jmhr10511Look", "jmhr10511", kCountries}, {"jmhr10524Look", "jmhr10524", kCountries},
    {"jmhr10099Look", "jmhr10099", kCountries}, {"jmhr10072Look", "jmhr10072", kCountries}, {"jmhr10428Look", "jmhr10428", kCountries},
    {"jmhr10091Look", "jmhr10091", kEducation}, {"jmhr10248Look", "jmhr10248", kEducation}, {"jmhr10113Look", "jmhr10113", "10113"},
    {"jmhr10085Look", "jmhr10085", "10085"}, {"jmhr10234Look", "jmhr10234", "occupations"}, {"jmhr10249Look", "jmhr10249", "statuses"},
    {"jmhr10255Look", "jmhr10255", "10255"}, {"jmhr10258Look", "jmhr10258", "10258"}, {"jmhr10092Look", "jmhr10092", "10092"},
    {"jmhr10101Look", "jmhr10101", "10101"}, {"jmhr10102Look", "jmhr10102", "insurers"}, {"jmhr10061Look", "jmhr10061", "10061"},
    {"jmhr10069Look", "jmhr10069", "10069"}, {"jmhr10105Look", "jmhr10105", "10105"}, {"jmhr10106Look", "jmhr10106", "10106"},
    {"jmhr10107Look", "jmhr10107", "10107"}, {"jmhr10376Look", "jmhr10376", "O1"}, {"jmhr10525Look", "jmhr10525", "O2"},
    {"jmhr10380Look", "jmhr10380", "O3"}, {"jmhr10534Look", "jmhr10534", "10534"}};

// Kod, Text; %1 is the list's name
constexpr char kOfElement[] = "SELECT cisKod AS Kod, cisKod+' - '+cisPopis AS Text FROM cisCisel WHERE cis_tcId=450 AND cisUsrKod='%1' "
                              "ORDER BY cisNumKod";
// Here cisNumKod is the code and %1 is compared with cisKod, unlike kOfElement, where cisKod is
// the code. The CONVERT before ' - ' is needed: SQL Server would otherwise take + as addition and
// try to turn the text into a number.
constexpr char kOfUnemployment[] = "SELECT CONVERT(varchar(10), cisNumKod) AS Kod, CONVERT(varchar(10), cisNumKod)+' - '+cisPopis AS Text "
                                   "FROM cisCisel WHERE cis_tcId=441 AND cisKod='%1' ORDER BY cisNumKod";
// Each of these is added once, though countries and education serve several columns of kCodes. In
// insurers the ORDER BY applies to the whole union, so the added 999 is sorted in by its code.
constexpr std::pair<const char*, const char*> kOtherLists[] = {
    {"activities",
        "SELECT cisKod AS Kod, cisKod+' - '+cisPopis AS Text FROM cisCisel WHERE cis_tcId=431 AND cisObdobiDo>201200 ORDER BY "
        "cisKod"},
    {kCountries, "SELECT czemKod AS Kod, czemKod+' - '+czemNazev AS Text FROM cisZem ORDER BY czemKod"},
    {kEducation, "SELECT cisKod AS Kod, cisKod+' - '+cisPopis AS Text FROM cisCisel WHERE cis_tcId=190 ORDER BY cisNumKod"},
    {"occupations", "SELECT kzamKod AS Kod, kzamKod+' - '+kzamNazev AS Text FROM cisKzam WHERE kzamUroven=0 ORDER BY kzamKod"},
    {"statuses",
        "SELECT CONVERT(varchar(10), icseKod) AS Kod, CONVERT(varchar(10), icseKod)+' - '+icseNazev AS Text FROM cisIcse ORDER BY icseKod"},
    {"insurers",
        "SELECT subPojKod AS Kod, subPojKod+' - '+subNazev AS Text FROM cisSubject WHERE sub_tsId=10 AND subPojKod IS NOT NULL "
        "UNION ALL SELECT '999', '999 - bez pojišťovny' ORDER BY Kod"}};

constexpr int kForeignInsurers = 15; // kind of subjects
// Compared with the end of a control's name, so a prefix in front does no harm. None of them may
// be the ending of another, or AcceptLookupValue would take one pick for two kinds.
constexpr char kPicksInsurer[] = "btnCiziPoj", kPicksDocument[] = "btnDoklad", kPicksPermit[] = "btnPracOpravneni";

// Akce is read-only because it is no column of the table: the CASE in GetSQL works it out from
// jmhp10008.
constexpr EditColumn kAnnouncementColumns[] = {Band("Předběžná registrace"), EditColumn{"Akce", "Akce", 170}.ReadOnly(),
    {"jmhp10012", "GUID formuláře", 240}, {"jmhp10005", "Dt.vyplnění", 115}, {"jmhp10223", "Dt.nástupu", 85},
    {"jmhp10053", "Příjmení", 110}, {"jmhp10054", "Jméno", 90}, {"jmhp10057", "RČ/EČP", 85}, {"jmhp10063", "Rodné příjmení", 110},
    {"jmhp10066", "Místo narození", 120}, {"jmhp10067", "St.občan.", 65}};

Node AddressGroup(int number, const RegisteredAddress& place)
{
    std::vector<Node> nodes{Text(place.street, "Ulice"), Text(place.house, "Číslo domu"), Text(place.orientation, "Číslo orientační"),
        Text(place.town, "Obec"), Text(place.postcode, "PSČ")};
    // Country and address point are optional: a null name leaves the field out of the group. A
    // country is shown through its "Look" column, so its plain column should have a row in kCodes.
    if (place.country) nodes.push_back(Lookup(place.country + QStringLiteral("Look"), "Stát", kCountries, "Kod", "Text"));
    if (place.point) nodes.push_back(Text(place.point, "Kód adresního místa"));
    return Group(QStringLiteral("grpAdresa%1").arg(number), QStringLiteral("%1 - %2").arg(number).arg(place.caption), std::move(nodes));
}

}

// Announcements

EditedGrid::Setup TfrmJMHZRegZec::AnnouncementList::GetSetup() const
{
    // Static, so the two column tables are joined on the first call and reused by later ones.
    static const std::vector<EditColumn> columns = JoinColumns(kAnnouncementColumns, kStateColumns);
    return {"PreZec", kAnnouncements.table, "jmhpId", columns};
}

QString TfrmJMHZRegZec::AnnouncementList::GetSQL() const
{
    // The left join keeps announcements that are in no batch yet. All three texts go into one arg
    // call, which fills the places in a single pass; with chained calls a percent sign and digit
    // inside an inserted fragment could be taken for a place. The newest period comes first.
    return QStringLiteral("SELECT t.*, CASE jmhp10008 WHEN 9 THEN 'Předpokladaný nástup' ELSE 'Oznámení o nenastoupení' END AS Akce, %1 "
                          "FROM jmhPreZec t LEFT JOIN eiParams ON eipId=jmhp_eipId WHERE jmhp_obdId>=%2%3 ORDER BY jmhp_obdId DESC, jmhpId")
        .arg(QString::fromUtf8(kBatchOfRecord), QString::number(screen_.FirstPeriod()), OfVisibleEmployments("jmhp_kdaId"));
}

FieldUse TfrmJMHZRegZec::AnnouncementList::UseOf(const QString&, int record) const
{
    // The row decides for all its columns alike, hence the unused field name. The value comes from
    // the loaded row, so CheckBeforePost asks again by key when the row is to be saved.
    return ValueAt(record, "Editable").ToBool() ? FieldUse::Edited : FieldUse::Shown;
}

bool TfrmJMHZRegZec::AnnouncementList::CheckBeforePost(DataSet&)
{
    // The return value is always true, so a refusal can stop the post only as an exception out of
    // RequireChangeable.
    RequireChangeable(kAnnouncements, CurrentKey());
    return true;
}

QString TfrmJMHZRegZec::AnnouncementList::WhyKept() const { return WhyFilingKept(kAnnouncements, CurrentKey(), screen_.ConfirmedStates()); }

// The screen

TfrmJMHZRegZec::TfrmJMHZRegZec(const FormCreation& creation)
    : TfrmFilings(creation, kRegistrations)
{
}

bool TfrmJMHZRegZec::InitForm(const TfwParams& params)
{
    // The organisation is checked before the base class starts its own work, and a failure of
    // either leaves the method before the announcement grid and the buttons are touched.
    if (!CheckOrganizace(true) || !TfrmFilings::InitForm(params)) return false;
    announcements_.View().OptionsSelection.MultiSelect = true;
    // Both options go together: the time of filling in is to be kept as well as seen. The other
    // date in kAnnouncementColumns, jmhp10223, is a plain day and is left alone.
    for (const char* const withTime : {"SaveTime", "ShowTime"})
        announcements_.FindItem("jmhp10005")->GetProperties().Find(withTime)->Set(true);
    RequireControl<QAbstractButton>(*this, "btnExport").setText(QStringLiteral("&E-podání"));
    RequireControl<QAbstractButton>(*this, "btnXml").setText("&XML");
    return true;
}

std::optional<TfrmFilings::SecondList> TfrmJMHZRegZec::Second()
{
    return SecondList{kAnnouncements, announcements_, kAnnouncementVersion, "PREZEC"};
}

// Counts the months back from the current period, but not past January 2026. March 2026 gives
// min(3, 0*12+3-1) = 2, which reaches January; February 2027 gives min(3, 12+1) = 3. The test of
// the year keeps the result from going negative: December 2025 would come to -12+11 = -1.
int TfrmJMHZRegZec::MonthsBack() const // nothing is older than the report
{
    constexpr int kUsual = 3, kFirstYear = 2026;
    const PayrollPeriod& now = ShdGlob().CurrentPeriod();
    return now.year < kFirstYear ? 0 : std::min(kUsual, (now.year - kFirstYear) * 12 + now.month - 1);
}

const char* TfrmJMHZRegZec::MoreFields() const
{
    return ", ISNULL(NULLIF(kdoRodCislo, ''), kdoCisloPojSZ) AS CisPojSZ, kdo_czemKod, ISNULL(NULLIF(kdoDanRez_czemkod, ''), 'CZ') AS "
           "DanRezCzemKod, ISNULL(A.cisKod+' - '+A.cisPopis, '?????????\?') AS TypAkce";
}

const char* TfrmJMHZRegZec::MoreTables() const
{
    // An inner join would drop the records whose action is not in the list, and those are the ones
    // StyleOf is to mark. The join counts on one row per code; a second one would show the record
    // twice.
    return " LEFT JOIN cisCisel A ON A.cis_tcId=450 AND A.cisUsrKod='10008' AND A.cisNumKod=jmhr10008";
}

std::vector<EditColumn> TfrmJMHZRegZec::MakeColumns() const
{
    std::vector<EditColumn> columns{{"kdoInternalName", "Příjmení a jméno, titul", 170}, {"CisPojSZ", "RČ/EČP", 85},
        {"kdo_czemKod", "St.občan.", 60}, {"DanRezCzemKod", "St.daň.rez.", 70}, {"hsCislo", "Útvar", 50}, {"hsNazev", "Název útvaru", 120},
        Band("Pracovní poměr"), {"jmhr10227", "dt.vzniku PP", 85}, {"jmhr10223", "dt.vzniku poj.", 85}, {"jmhr10224", "dt.ukončení PP", 95},
        Band("Parametry podání"), EditColumn{"TypAkce", "Typ akce", 200}.ReadOnly(), {"jmhr10005", "Dt.vyhotovení", 90},
        {"jmhr_obdId", "Období", 60}};
    // These stay hidden in the grid; the Pickers of the record page refer to them by the same
    // names. Each shows the text from its list and stores the code in its plain column.
    for (const CodeColumn& code : kCodes)
        columns.push_back(EditColumn{code.look, code.column, 150}.Picks(code.column, code.list, "Text").Hidden());
    return columns;
}

void TfrmJMHZRegZec::MakeLists()
{
    for (const auto& [name, sql] : kOtherLists) AddList(name, QString::fromUtf8(sql), "Kod");
    // Only lists named by a number or a capital O are made here, the others came from kOtherLists
    // above. The comparison minds the case, so "occupations" is not taken for a set of
    // unemployment codes. No such name occurs twice in kCodes, so none is added twice.
    for (const CodeColumn& code : kCodes) {
        const QString name = code.list;
        if (name.startsWith("10")) AddList(name, QString::fromUtf8(kOfElement).arg(name), "Kod");
        if (name.startsWith('O')) AddList(name, QString::fromUtf8(kOfUnemployment).arg(name), "Kod");
    }
}

std::optional<QString> TfrmJMHZRegZec::GetLookupFilter(const QString&) const { return {}; } // the authority's codes know no validity

const TfwStyle* TfrmJMHZRegZec::StyleOf(int record, const TfwGridColumn& column) const
{
    // Only the cell of TypAkce is painted, not the row. The leading question mark comes from the
    // replacement text in MoreFields, so the two have to change together.
    if (column.FieldName() == "TypAkce" && ValueAt(record, "TypAkce").ToText().startsWith('?')) return &kUnknownAction;
    return TfrmFilings::StyleOf(record, column);
}

// The record's pages

std::vector<Node> TfrmJMHZRegZec::MakeRecordPage()
{
    std::vector<Node> times, addresses;
    for (int i = 1; i <= kToldTimes; ++i) {
        // The number is padded to two digits to match the column names: i = 1 gives jmhr1038601
        // for the start and jmhr1038701 for the end. Without the zero the name would be another
        // one.
        const QString place = QStringLiteral("%1").arg(i, 2, 10, QChar('0'));
        times.push_back(Date("jmhr10386" + place, QStringLiteral("%1. od").arg(i)));
        times.push_back(Date("jmhr10387" + place, "do"));
    }
    std::vector<Node> personal{
        Group("grpOsoba", "Osobní identifikace",
            {Text("jmhr10053", "Příjmení"), Text("jmhr10054", "Jméno"), Text("jmhr10055", "Titul"), Date("jmhr10056", "Datum narození"),
                Text("jmhr10063", "Rodné příjmení"), Text("jmhr10064", "Další příjmení"), Text("jmhr10066", "Místo narození"),
                Picker("jmhr10065Look", "Stát narození"), Text("jmhr10059", "Pohlaví (M, Ž, 0, 1, 2)").Max(1),
                Picker("jmhr10067Look", "Státní občanství"), Picker("jmhr10068Look", "Stát daňové rezidence"),
                Picker("jmhr10091Look", "Nejvyšší dosažené vzdělání"), Text("jmhr10060", "Číslo plátce daně (FÚ)"),
                Date("jmhr10459", "Daňová rezidence od")}),
        Group("grpOstatni", "Ostatní skutečnosti (Důchod / ZPS)",
            {Picker("jmhr10113Look", "Druh důchodu"), Date("jmhr10114", "Pobíraný od"),
                Check("jmhr10115", "Předčasný starobní důchod").Wide(), Check("jmhr10504", "Starobní důchod se sníženým věkem").Wide(),
                Picker("jmhr10085Look", "Zdravotní omezení"), Check("jmhr10090", "ZTP/P"), Date("jmhr10086", "Přiznáno od"),
                Date("jmhr10087", "Přiznáno do")})};
    // Addresses are numbered from 1 in the order of kRegisteredAddresses, and the number goes into
    // the group's name as well as its caption, so reordering that table renames the groups.
    int number = 0;
    for (const RegisteredAddress& place : kRegisteredAddresses) personal.push_back(AddressGroup(++number, place));

    // RecordShown finds the pages and the fields of grpAkce by the names given here, so a renaming
    // has to be done in both places. jmhr10068Look stands in both grpOsoba and grpRezidence and
    // edits one and the same column.
    return {Group("grpAkce", "Akce",
                {Text("TypAkce", "Typ akce").ReadOnly(), Date("jmhr10005", "Datum vyplnění"), Date("jmhr10009", "Datum opravy/změny"),
                    Text("jmhr10222", "Nový VS (pro akci 5)")}),
        Page("tabPovinne", "Povinné údaje",
            {Group("grpPovinne", "Povinné údaje společné pro všechny typy akcí ",
                {Text("jmhr10051", "Osobní identifikační číslo (OIČ)"), Text("jmhr10228", "ID zaměstnání"),
                    Picker("jmhr10239Look", "Druh výdělečné činnosti"), Picker("jmhr10502Look", "Bližší určení PPV"),
                    Date("jmhr10227", "Datum vzniku PPV"), Date("jmhr10223", "Datum vstupu do zaměstnání"),
                    Date("jmhr10224", "Datum ukončení PPV"), Text("jmhr10057", "Rodné číslo"),
                    Text("jmhr10058", "Evidenční číslo pojištěnce"), Check("jmhr10226", "Zaměstnanec nenastoupil").Wide(),
                    Check("jmhr10225", "Zaměstnání ukončeno smrtí").Wide()})}),
        Page("tabOsobni", "Osobní údaje zaměstnance", std::move(personal)),
        Page("tabPozice", "Vykonávaná pozice",
            {Group("grpPozice", "Pozice",
                 {Picker("jmhr10234Look", "Profese (ISCO)").Wide(), Text("jmhr10235", "Název pozice"),
                     Picker("jmhr10248Look", "Požadované vzdělání"), Check("jmhr10238", "Vedoucí zaměstnanec")}),
                Group("grpPPV", "Pracovněprávní vztah",
                    {Picker("jmhr10249Look", "Postavení v zaměstnání (ICSE)").Wide(),
                        Check("jmhr10243", "Zaměstnání malého rozsahu").Wide(), Check("jmhr10407", "Nepřetržitý provoz"),
                        Picker("jmhr10255Look", "Pracovní režim"), Picker("jmhr10258Look", "Převažující místo práce"),
                        Text("jmhr10528", "Místo výkonu zaměstnání"), Text("jmhr10529", "Kód obce"),
                        Text("jmhr10527", "Místo výkonu práce podle smlouvy").Wide(),
                        Text("jmhr10526", "Předpokládané místo práce").Wide()})}),
        Page("tabPojisteni", "Zdravotní a nemocenské pojištění",
            {Group("grpCizi", "Poslední (současný) cizozemský nositel pojištění",
                 {Text("jmhr10093", "Název"), PickButton(kPicksInsurer, "subId", "_subId"), Picker("jmhr10092Look", "Specifikace"),
                     Picker("jmhr10101Look", "Sektor"), Text("jmhr10094", "Ulice"), Text("jmhr10095", "Číslo domu"),
                     Text("jmhr10096", "Číslo orientační"), Text("jmhr10097", "Obec"), Text("jmhr10098", "PSČ"),
                     Picker("jmhr10099Look", "Stát"), Text("jmhr10100", "Cizozemské číslo pojištění")}),
                Group("grpPojisteni", "Pojištění v ČR",
                    {Picker("jmhr10102Look", "Zdravotní pojišťovna").Wide(), Text("jmhr10103", "Předchozí orgán NP"),
                        Text("jmhr10104", "Současný orgán NP")})}),
        Page("tabCizinci", "Cizinci / Nerezidenti",
            {Group("grpRezidence", "Daňová identifikace",
                 {Picker("jmhr10068Look", "Stát daňové rezidence"), Picker("jmhr10061Look", "Typ daňové identifikace"),
                     Text("jmhr10062", "Identifikátor ve státě rezidence")}),
                Group("grpDoklad", "Průkaz totožnosti",
                    {Text("jmhr10070", "Číslo dokladu"), PickButton(kPicksDocument, "pieID", "_pieId"),
                        Picker("jmhr10069Look", "Typ dokladu"), Text("jmhr10071", "Vydal"), Picker("jmhr10072Look", "Vydal stát"),
                        Date("jmhr10073", "Platí od"), Date("jmhr10074", "Platí do")}),
                Group("grpOpravneni", "Pracovní oprávnění",
                    {Check("jmhr10414", "Volný přístup na trh práce").Wide(), Picker("jmhr10105Look", "Důvod volného přístupu"),
                        Text("jmhr10108", "Identifikátor oprávnění"), PickButton(kPicksPermit, "pieID", "_pieId"),
                        Picker("jmhr10106Look", "Druh oprávnění"), Picker("jmhr10107Look", "Vydala krajská pobočka ÚP"),
                        Date("jmhr10109", "Platí od"), Date("jmhr10110", "Platí do")}),
                Group("grpPredpisy", "Cizí právní předpisy",
                    {Check("jmhr10427", "Příslušnost k cizím předpisům").Wide(), Picker("jmhr10428Look", "Stát")})}),
        Page("tabNezam", "Informace pro podporu v nezaměstnanosti",
            {Group("grpDuvody", "Důvody ukončení",
                 {Picker("jmhr10376Look", "Důvod neuvedení").Wide(), Picker("jmhr10525Look", "Druh zaměstnání").Wide(),
                     Picker("jmhr10380Look", "Důvod skončení").Wide(), Picker("jmhr10534Look", "Důvod předčasného ukončení").Wide()}),
                Group("grpVydelek", "Výdělek / Odstupné",
                    {Money("jmhr10377", "Průměrný čistý měsíční výdělek"), Check("jmhr10378", "Odstupné náleží").Wide(),
                        Check("jmhr10379", "Odstupné vyplaceno v plné výši").Wide(), Money("jmhr10531", "Odstupné podle § 67 odst. 1"),
                        Money("jmhr10530", "Jednorázová náhrada podle § 271ca"),
                        Button("btnSestavitNezam", "Sestavit informace", [this] { Guarded([this] { FillForLabourOffice(); }); })}),
                Group("grpDoby", "Doba důchodového pojištění", std::move(times))})};
}

void TfrmJMHZRegZec::RecordShown()
{
    using enum ReportedAction;
    const auto action = ReportedAction(Rows().Value("jmhr10008").ToInt());
    // Deregistration, transfer and a start that did not happen need only the identifying data, so
    // the pages with personal details, position and insurance stay closed for them.
    const bool isWhole = action != Deregistration && action != Transfer && action != NotStarted;
    // Both codes have to be CZ for the record to count as domestic: a Czech citizen with tax
    // residence SK is foreign here and gets tabCizinci, provided the action is a whole one.
    const bool isForeign = Rows().Value("jmhr10067").ToText() != "CZ" || Rows().Value("jmhr10068").ToText() != "CZ";
    TfwPageControl& pages = *RequireControl<TfwTabSheet>(*this, "tabPovinne").PageControl();
    // Goes back to the first page only when another record comes up. Showing the same record
    // again, for instance after an edit, leaves the user on the page they were working on.
    if (std::exchange(shown_, CurrentKey()) != CurrentKey()) pages.setCurrentIndex(0);
    // tabPovinne is not in this table, so at least one page stays open whatever the action. A
    // deregistration adds just tabNezam, a transfer adds nothing, and a change opens tabNezam
    // along with the whole set.
    const std::pair<const char*, bool> open[] = {{"tabOsobni", isWhole}, {"tabPozice", isWhole}, {"tabPojisteni", isWhole},
        {"tabCizinci", isWhole && isForeign}, {"tabNezam", action == Deregistration || action == Change || action == Correction}};
    for (const auto& [page, isOpen] : open) pages.setTabEnabled(pages.indexOf(&RequireControl(*this, page)), isOpen);
    const auto show = [this](const QString& field, bool isShown) {
        // The field and its label are separate controls, both named after the group, and have to
        // be hidden together or a lone caption would remain.
        for (const QString& control : {"grpAkce" + field, "lblgrpAkce" + field}) RequireControl(*this, control).setVisible(isShown);
    };
    show("jmhr10009", action != Registration && action != Deregistration && action != NotStarted);
    show("jmhr10222", action == Transfer);
}

void TfrmJMHZRegZec::FieldChanged(Field& field)
{
    // A new action may call for other values in the record, so FollowAction gets a reader and a
    // writer of the current row and needs to know nothing of the screen.
    if (field.Name() == "jmhr10008")
        FollowAction([this](const char* column) { return Rows().Value(column); },
            [this](const char* column, const Variant& value) { Rows().SetValue(column, value); });
    if (field.Name() != "jmhr10059" || field.IsNull()) return;
    // Lets the user type without the caron or in lower case: "z" becomes "Z" and then "Ž", while
    // "x" is not in the set and is cleared. The test looks for a substring, so it counts on the
    // field's Max(1) to keep the text to one character.
    QString sex = field.AsString().toUpper().replace('Z', QChar(u'Ž'));
    if (!QStringLiteral("012MŽ").contains(sex)) sex.clear();
    // Written only if it differs, and a cleared value goes in as null. Should the write call this
    // method again, it ends there: null returns early and "Ž" comes out unchanged.
    if (sex != field.AsString()) Rows().SetValue("jmhr10059", sex.isEmpty() ? Variant() : Variant(sex));
}

void TfrmJMHZRegZec::FillForLabourOffice()
{
    // All three conditions are tested before the row is touched, so an empty list or a record that
    // may no longer change is left as it was.
    if (Rows().IsEmpty() || !IsEditable() || !IsChangeable(CurrentRecord())) return;
    if (!Rows().IsEditing()) Rows().Edit();
    SestavUnemplComp([this](const char* column) { return Rows().Value(column); },
        [this](const char* column, const Variant& value) { Rows().SetValue(column, value); });
    // Saves the row at once, together with whatever the user had typed into it before pressing the
    // button. If SestavUnemplComp throws, this is not reached and the row stays in editing.
    Rows().Post();
}

// Picked on other screens

bool TfrmJMHZRegZec::PrepareCalledForm(FormCall& call)
{
    // A call without a control gives an empty name, which matches none of the buttons and so falls
    // to the base class.
    const QString name = call.control ? call.control->objectName() : QString();
    if (name.endsWith(kPicksInsurer)) {
        call.handler.SetMasterValue("TypCis", kForeignInsurers);
    } else if (name.endsWith(kPicksDocument) || name.endsWith(kPicksPermit)) {
        // Documents and permits are offered only for the person of the current record.
        call.handler.SetMasterValue("WhereValue", Rows().Value("jmhr_kdoId"));
    } else {
        return TfrmFilings::PrepareCalledForm(call);
    }
    // An assignment, not a comparison: it marks the call as handled and returns true in one step.
    return call.handled = true;
}

bool TfrmJMHZRegZec::AcceptLookupValue(const IfwAbstractData& data, const QString& keyField, bool check)
{
    const QString name = GetLookupColumn() ? GetLookupColumn()->objectName() : QString();
    const bool isDocument = name.endsWith(kPicksDocument), isPermit = name.endsWith(kPicksPermit), isInsurer = name.endsWith(kPicksInsurer);
    if (!isDocument && !isPermit && !isInsurer) return TfrmFilings::AcceptLookupValue(data, keyField, check);
    // The order matters: the user confirms the item first, and only then is the row put into
    // editing. A refusal at either point returns false before any value is written. The picked
    // values stay in the edited row, as nothing here posts it.
    if (!ConfirmValidItem(data) || (!Rows().IsEditing() && !Rows().Edit())) return false;
    const auto take = [&](std::initializer_list<std::pair<const char*, const char*>> values) {
        for (const auto& [column, source] : values) Rows().SetValue(column, data.GetFieldValue(source));
    };
    if (isInsurer) TakeInsurer(data);
    if (isDocument) {
        take({{"jmhr10070", "pieDocNo"}, {"jmhr10071", "pieName"}, {"jmhr10072", "pie_czemKod"}, {"jmhr10073", "pieDateFrom"},
            {"jmhr10074", "pieDateTo"}});
        // The other values are copied as they are, but the kind of document has to be translated
        // from the picked row's text into the authority's code.
        Rows().SetValue("jmhr10069", IdentityDocumentKind(data.GetFieldValue("TypPrukazuKodLook").ToText()));
    }
    if (isPermit) {
        take({{"jmhr10108", "pieDocNo"}, {"jmhr10109", "pieDateFrom"}, {"jmhr10110", "pieDateTo"}});
        // The issuer is free text, so it matches either as the code itself or by containing the
        // office's description: with an office described as "Brno", the issuer "ÚP Brno" finds its
        // code.
        Rows().SetValue("jmhr10107", // the authority knows the offices by their codes
            GetDB().Value("SELECT cisKod FROM cisCisel WHERE cis_tcId=450 AND cisUsrKod='10107' AND (cisKod=@office OR @office LIKE "
                          "'%'+cisPopis+'%')",
                {{"office", data.GetFieldValue("pieName")}}));
    }
    return true;
}

void TfrmJMHZRegZec::TakeInsurer(const IfwAbstractData& subject)
{
    Rows().SetValue("jmhr10093", subject.GetFieldValue("subNazev"));
    // Prefers the default address and, among equals, the one with the lowest adrId. ISNULL counts
    // an unset mark as 0, the same as not default.
    QueryRows address("SELECT TOP 1 * FROM cisAdresy WHERE adr_subId=@id ORDER BY ISNULL(adrDefault, 0) DESC, adrId",
        {{"id", subject.GetFieldValue("subId")}});
    const bool hasAddress = address.Next();
    // Without an address the six fields are cleared, so that those of a previously picked insurer
    // do not stay beside the new name. The specification, sector and insurance number are not
    // touched.
    for (const auto& [column, source] : {std::pair("jmhr10094", "adrUlice"), {"jmhr10095", "adrCisloPopis"},
             {"jmhr10096", "adrCisloOrient"}, {"jmhr10097", "adrMisto"}, {"jmhr10098", "adr_pscKod"}, {"jmhr10099", "adr_czemKod"}})
        Rows().SetValue(column, hasAddress ? address[source] : Variant());
}

// Building

std::vector<TfrmFilings::Command> TfrmJMHZRegZec::MakeCommands()
{
    std::vector<Command> commands;
    QueryRows actions("SELECT cisNumKod, cisKod, cisPopis FROM cisCisel WHERE cis_tcId=450 AND cisUsrKod='10008' ORDER BY cisNumKod");
    while (actions.Next()) {
        const auto action = ReportedAction(actions.Int("cisNumKod"));
        if (action == ReportedAction::Completion) continue; // it was for employments of earlier years
        // The action is captured by value, since the command runs long after this loop has ended.
        // Build is the usual course; the two kinds of announcement replace it below.
        Command command{
            .caption = actions.Text("cisKod") + " - " + actions.Text("cisPopis"), .run = [this, action] { return Build(action); }};
        // Depends on the order of ReportedAction: whatever has a number from ExpectedStart up
        // belongs to the list of announcements.
        command.ofSecond = action >= ReportedAction::ExpectedStart;
        if (action == ReportedAction::ExpectedStart) command.run = [this] { return Announce(); };
        if (action == ReportedAction::ExpectedNotStarted) {
            command.ofRecord = true;
            // Works on one existing announcement instead of a choice of employments. The key is
            // read when the command is run or tested, not when it is made, and is 0 if the list is
            // empty.
            command.run = [this] { return TellNotStarted(announcements_.CurrentKey()); };
            command.fits = [this] { return CanTellNotStarted(announcements_.CurrentKey()); };
        }
        commands.push_back(std::move(command));
    }
    return commands;
}

QStringList TfrmJMHZRegZec::ChooseEmployments(ReportedAction action)
{
    // The name is only for the title of the choice; if the list does not have the action, its
    // number is shown instead.
    const QString name = GetDB()
                             .Value("SELECT cisPopis FROM cisCisel WHERE cis_tcId=450 AND cisUsrKod='10008' AND cisNumKod=@action",
                                 {{"action", int(action)}})
                             .ToText();
    std::vector<TfrmShdSelectGrid::Column> columns{{"kdaId", {}, true}, {"kdaCisPrac", "Číslo"},
        {"kdoInternalName", "Příjmení a jméno, titul"}, {"hsCislo", "HS"}, {"hsNazev", "Název HS"}, {"kdaDatVZPV", "Dt.vzniku PPP"},
        {"DatNastup", "Dt.nástupu do zam."}};
    // An expected start has no end, registration or earlier announcement to show, so its choice
    // keeps the short set of columns.
    if (action != ReportedAction::ExpectedStart) {
        // Position 3 is right after the hidden key, number and name, which puts Stat in front of
        // hsCislo. It has to be inserted before the loop appends the rest only if the base order
        // above changes with it.
        columns.insert(columns.begin() + 3, {"Stat", "Stát"});
        for (const auto& [field, caption] :
            {std::pair("kdaDatKonPV", "Dt.ukončení PPP"), {"KodDruhCinn", "Kód DČ"}, {"DruhCinn", "Druh činnosti"},
                {"DtPrihlaska", "Přihláška"}, {"DtOdhlaska", "Odhláška"}, {"DtPreRegP", "Dt.PREZEC 1"}, {"DtPreRegO", "Dt.PREZEC 2"}})
            columns.push_back({field, QString::fromUtf8(caption)});
    }
    return Choose(QStringLiteral("Vyběr pro typ akce \"%1\"").arg(name.isEmpty() ? QString::number(int(action)) : name),
        ReportableEmploymentsSQL(action), columns);
}

// Else the list would be empty, and nobody would know why.
static void NameUnansweredLeavers()
{
    // Merely informs: after the message, or with no such leavers, Build goes on to the choice.
    QStringList leavers;
    for (QueryRows row(UnansweredLeaversSQL()); row.Next();) leavers.append(row.Text("kdaCisPrac") + ' ' + row.Text("kdoInternalName"));
    if (leavers.isEmpty()) return;
    FwMessageDlg(QStringLiteral("Odhlásit ještě nelze, chybí čísla pro JMHZ z odpovědi na přihlášku. Doplňte je v okně \"Pracovní "
                                "poměry\", \"Základní údaje\":\r\n\r\n")
            + leavers.join(QStringLiteral("\r\n")),
        DialogType::Information);
}

int TfrmJMHZRegZec::Build(ReportedAction action)
{
    if (action == ReportedAction::Deregistration) NameUnansweredLeavers();
    const QStringList employments = ChooseEmployments(action);
    if (employments.isEmpty()) return 0;
    BuiltRegistrations built;
    {
        // The block ends the busy cursor before the message below opens and waits for the user.
        const CursorGuard busy;
        built = SestavitRegZec(action, employments);
    }
    // Employments left out do not undo the rest: the message is shown even when other records were
    // built, and the first of those is returned. With none built the result is 0, as for an empty
    // choice.
    if (!built.leftOut.isEmpty())
        FwMessageDlg(QStringLiteral("Vynecháno:\r\n\r\n") + built.leftOut.join(QStringLiteral("\r\n")), DialogType::Information);
    return built.records.empty() ? 0 : built.records.front();
}

int TfrmJMHZRegZec::Announce()
{
    // Takes the same path as Build up to the choice, but the result goes to the announcements; an
    // empty choice ends with 0 and announces nothing.
    const QStringList employments = ChooseEmployments(ReportedAction::ExpectedStart);
    return employments.isEmpty() ? 0 : AnnounceStarts(employments).front();
}
