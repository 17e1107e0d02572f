/*
 * Shows and builds the monthly overviews of social insurance premiums. The record page gets groups
 * of figures for every version that has a page of its own, and RecordShown then leaves visible
 * just those that fit the record's version, month and type. One table of figures drives the page
 * as well as the rules of what can be edited. A change of a figure or of the reduction box goes
 * through Normalize, which has the dependent values completed. Below the record stands a grid of
 * employees with a discount, reread when another record is shown.
 */
#include "efiling/screens/premium_overview.h"
#include "controls/grid.h"
#include "core/db.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/premium_overview.h"
#include "exports/screens/parts.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include <QAbstractButton>
#include <QBoxLayout>

namespace {

constexpr char kOverviewCountry[] = "AdrStatLook", kReduction[] = "pvpojSazba";
constexpr int kFirstReduction = 202006; // the first month that could be reduced

// What the versions hold, in the order of the page.
enum class Part { Premiums, TakenOff };
// One row gives a column its caption and its group on the page. Versions that hold the column take
// both from here.
struct Figure {
    const char *column, *caption;
    Part part = Part::Premiums;
};
// The order here is the order on the page. A caption can repeat, as with the two amounts to pay,
// where FiguresOf picks by the columns that the version holds.
constexpr Figure kFigures[] = {
    {"pvpojUhrnVZNem", "Úhrn vyměřovacích základů"},
    {"pvpojUhrnVZDuch", "Snížený základ zaměstnavatele"},
    {"pvpojUhrnPojNemPbezDS", "Pojistné zaměstnanců"},
    {"pvpojUhrnPojNem", "Pojistné zaměstnavatele"},
    {"pvpojUhrnPojDuch", "Pojistné zam-tele po snížení"},
    {"pvpojUhrnVZFirmaA", "Základ a) bez rizika"},
    {"pvpojUhrnPojFirmaA", "Pojistné a)"},
    {"pvpojUhrnVZFirmaB", "Základ b) hasič/záchranář"},
    {"pvpojUhrnPojFirmaB", "Pojistné b)"},
    {"pvpojUhrnVZFirmaC", "Základ c) rizikové"},
    {"pvpojUhrnPojFirmaC", "Pojistné c)"},
    {"pvpojUhrnPojFirmaCelk", "Pojistné zaměstnavatele celkem"},
    {"pvpojUhrnPojZamestnanec", "Pojistné zaměstnanců"},
    {"pvpojUhrnPojCelk", "Pojistné celkem"},
    {"pvpojRozdilPojNahr", "K úhradě"},
    {"pvpojUhrnPojKUhrade", "K úhradě"},
    {"pvpojPocZam", "Počet zaměstnanců", Part::TakenOff},
    {"pvpojUhrnNahrad", "Karanténní příspěvky", Part::TakenOff},
    {"pvpojUhrnVZSleva", "Základy pro slevu zam-tele", Part::TakenOff},
    {"pvpojUhrnPojSleva", "Sleva zaměstnavatele", Part::TakenOff},
    {"pvpojPocZamSlevaDuch", "Počet pracujících důchodců", Part::TakenOff},
    {"pvpojUhrnVZSlevaDuch", "Základy pro slevu zam-nců", Part::TakenOff},
    {"pvpojUhrnPojSlevaDuch", "Sleva zaměstnanců", Part::TakenOff},
};
constexpr char kPensionAlone[] = "2012.0", kSavings[] = "2015.0"; // no document holds them any more

// The version on whose page its figures stand
QString PageOf(const QString& version, int period)
{
    // Version 2010.0 borrows the page of 2012.0, and 2013.0 that of 2015.0.
    if (version == "2010.0") return kPensionAlone;
    if (version == "2013.0") return kSavings;
    // The month decides for 2019.0: period 202005 stays on its own page, 202006 moves to the page
    // of 2020.0. A period of 0 is below the limit, so MakeRecordPage can ask with it whether a
    // version has its own page.
    return version == "2019.0" && period >= kFirstReduction ? "2020.0" : version; // it can be claimed there
}

const Figure* FindFigure(const QString& column)
{
    // Gives null for a column that isn't in the table; callers use this as the test whether a
    // field is a figure at all.
    const auto found = std::ranges::find_if(kFigures, [&](const Figure& figure) { return column == figure.column; });
    return found == std::end(kFigures) ? nullptr : found;
}

// Version "2023.0" gives "grpPoj2023" or "grpSlevy2023". Only the year is kept, so two pages of
// the same year would get the same name. RecordShown finds the groups by these names, and also
// uses them as the beginning of field names.
QString GroupOf(const QString& version, Part part) { return (part == Part::Premiums ? "grpPoj" : "grpSlevy") + version.left(4); }

std::vector<Node> EarlierFigures(const QString& version)
{
    // The page without savings. Whatever other version comes here gets the longer page below,
    // which splits the employees' bases and premiums by pension savings.
    if (version == kPensionAlone)
        return {Money("pvpojUhrnVZNem", "Základy na nem. a důch. pojištění"), Money("pvpojUhrnPojNem", "Pojistné"),
            Money("pvpojUhrnVZDuch", "Základy jen na důch. pojištění"), Money("pvpojUhrnPojDuch", "Pojistné jen na důch. pojištění"),
            Money("pvpojUhrnPojCelk", "Pojistné celkem")};
    return {Money("pvpojUhrnVZNemPbezDS", "Základy zam. bez důch. spoření"),
        Money("pvpojUhrnPojNemPbezDS", "Pojistné zam. bez důch. spoření"), Money("pvpojUhrnVZNemPsDS", "Základy zam. s důch. spořením"),
        Money("pvpojUhrnPojNemPsDS", "Pojistné zam. s důch. spořením"), Money("pvpojUhrnVZNem", "Úhrn vyměřovacích základů"),
        Money("pvpojUhrnPojNem", "Pojistné zaměstnavatele"), Money("pvpojUhrnPojCelk", "Pojistné celkem")};
}

std::vector<Node> FiguresOf(const QString& version, Part part)
{
    // Comparing texts works because versions begin with a four-digit year: "2015.0" sorts before
    // "2016.0". These older versions have no second group, and the empty result keeps it off the
    // page.
    if (version < "2016.0") return part == Part::Premiums ? EarlierFigures(version) : std::vector<Node>();
    std::vector<Node> nodes;
    // The columns that the version's document holds decide which figures of the table appear.
    QStringList held = ColumnsOfOverview(version, "N");
    if (version == "2020.0") held += ColumnsOfOverview("2019.0", "N"); // those who don't claim the reduction have this page, too
    for (const Figure& figure : kFigures) {
        // The total of bases is shown even where the version doesn't hold it, unless its bases are
        // split into a), b) and c).
        const bool isBase = QLatin1StringView(figure.column) == "pvpojUhrnVZNem" && !held.contains("pvpojUhrnVZFirmaA"); // to compare with
        if (figure.part != part || (!isBase && !held.contains(figure.column))) continue;
        // The prefix tells counts of people from amounts: pvpojPocZam becomes a whole number,
        // pvpojUhrnNahrad stays money.
        const bool isCount = QString(figure.column).startsWith("pvpojPoc");
        nodes.push_back(isCount ? Whole(figure.column, figure.caption) : Money(figure.column, figure.caption));
    }
    // The box exists just on this page, for the premiums. ImmediatePost is set because a tick
    // leads through FieldChanged to Normalize, and the figures beside it depend on that.
    if (version == "2020.0" && part == Part::Premiums)
        nodes.push_back(Check(kReduction, "Uplatňuji snížení") // a text; "1" equals the usual True, and wouldn't replace it
                            .Set("ValueChecked", "-")
                            .Set("ValueChecked", "1")
                            .Set("ValueUnchecked", "-")
                            .Set("ValueUnchecked", "0")
                            .Set("ImmediatePost", true));
    return nodes;
}

constexpr EditColumn kEmployeeColumns[] = {Band("Seznam zaměstnanců se slevou na pojistném"), {"pvpojzsJmeno", "Jméno", 90},
    {"pvpojzsPrijmeni", "Příjmení", 120}, {"pvpojzsRodCislo", "Rodné číslo", 90}, {"pvpojzsDtNarozeni", "Datum narození", 100},
    {"pvpojzsVymZaklad", "Vyměřovací základ", 110}, {"pvpojzsDuvodSlevy", "Kód slevy", 70}, {"pvpojzsPDTyden", "Týdenní PD", 80}};

}

// Employees

void TfrmCSSZPVPoj::EmployeeList::Show(int record, bool hasDiscount)
{
    // The new key is stored before Read, because GetSQL builds its condition from record_. Showing
    // the same record again keeps the rows without a query.
    if (std::exchange(record_, record) != record) Read();
    // An empty grid is hidden too, so records without such employees keep the space free.
    GetGrid()->setVisible(hasDiscount && !Rows().IsEmpty());
}

EditedGrid::Setup TfrmCSSZPVPoj::EmployeeList::GetSetup() const { return {"ZamSleva", "sszPVPojZamSleva", "pvpojzsId", kEmployeeColumns}; }

QString TfrmCSSZPVPoj::EmployeeList::GetSQL() const
{
    // Takes just the rows marked as valid with pvpojzsPlati=1; others stay in the table unseen.
    return QStringLiteral("SELECT * FROM sszPVPojZamSleva WHERE pvpojzs_pvpojId=%1 AND pvpojzsPlati=1 ORDER BY pvpojzsId").arg(record_);
}

// The screen

TfrmCSSZPVPoj::TfrmCSSZPVPoj(const FormCreation& creation)
    : TfrmFilings(creation, LookupFilingType("PVPOJ"))
{
}

bool TfrmCSSZPVPoj::InitForm(const TfwParams& params)
{
    if (!TfrmFilings::InitForm(params)) return false;
    // The base must have made the items by now, otherwise FindItem would have nothing to return.
    FindItem("pvpojDtVyhotoveni")->GetProperties().Find("ShowTime")->Set(false); // only its day is known
    RequireControl<QAbstractButton>(*this, "btnExport").setText(QStringLiteral("&E-podání"));
    RequireControl<QAbstractButton>(*this, "btnXml").setText("&XML");
    // The employees' rows go before their overview is deleted, so none are left without an owner.
    // Unlike the grid's query this has no condition on pvpojzsPlati, so the rows not shown go as
    // well.
    FwRows().AddSubDataSet(TfwDataSet::SubKind::BeforeDelete, "DELETE FROM sszPVPojZamSleva WHERE pvpojzs_pvpojId=#pvpojId#");
    return true;
}

void TfrmCSSZPVPoj::FormClosing()
{
    TfrmFilings::FormClosing();
    // The grid comes into being in AddBelowRecord; a form closed before that has no rows to close.
    if (employees_.GetGrid()) employees_.FwRows().Close();
}

// One is sent at a time, and its version goes with it.
QString TfrmCSSZPVPoj::Version() const { return FindOverviewSchema(Rows().Value("pvpojVerze").ToText()); }

int TfrmCSSZPVPoj::PeriodOfExport() const { return int(Rows().Value("pvpoj_obdId").ToInt()); }

const char* TfrmCSSZPVPoj::MoreFields() const
{
    // The leading comma lets this follow other selected columns. A type other than N, Z or S gives
    // NULL, as there is no ELSE. TypTxt is computed, so UseOf never lets it be edited.
    return ", CASE pvpojTyp WHEN 'N' THEN '\"N\" (řádný)' WHEN 'Z' THEN '\"Z\" (oprava)' WHEN 'S' THEN '\"S\" (storno)' END AS TypTxt";
}

std::vector<EditColumn> TfrmCSSZPVPoj::MakeColumns() const
{
    // The last column is hidden in the list. It is there for the picker of the same name on the
    // record page, which shows the country's name and stores its code in pvpojOrgAdrStat.
    return {{"pvpoj_obdId", "Období", 65}, {"TypTxt", "Typ podání", 100}, {"pvpojVerze", "Verze", 55},
        {"pvpojDtVyhotoveni", "Dt.vyhotovení", 95}, {"pvpojUhrnVZNem", "Vyměřovací základy", 120},
        {"pvpojUhrnPojCelk", "Pojistné celkem", 110}, {"pvpojUhrnPojSleva", "Sleva zam-tele", 95},
        {"pvpojUhrnPojSlevaDuch", "Sleva zam-nců", 95}, {"pvpojCorrId", "Identifikátor původního podání", 190},
        {"CorrId", "Identifikátor podání", 190},
        EditColumn{kOverviewCountry, "Stát", 120}.Picks("pvpojOrgAdrStat", "countries", "czemKodNazev").Hidden()};
}

std::vector<Node> TfrmCSSZPVPoj::MakeRecordPage()
{
    std::vector<Node> page{Group("grpTyp", "Typ",
                               {Date("pvpojDtVyhotoveni", "Datum vyhotovení"), Text("TypTxt", "Typ"), Text("pvpojKodOSSZ", "Kód OSSZ"),
                                   Text("pvpojNazevOSSZ", "Název OSSZ"), Text("pvpojCorrId", "Identifikátor původního podání").Wide()}),
        Group("grpOrg", "Základní identifikace",
            {Text("pvpojOrgNazev", "Název").Wide(), Text("pvpojOrgIC", "IČ"), Text("pvpojOrgVS", "Variabilní symbol"),
                Text("pvpojOrgAdrUlice", "Ulice"), Text("pvpojOrgAdrCislo", "Číslo domu"), Text("pvpojOrgAdrMisto", "Obec"),
                Text("pvpojOrgAdrPsc", "PSČ"), Picker(kOverviewCountry, "Stát"), Text("pvpojUcetBanka", "Bankovní účet")})};
    // Groups for all the pages are made once, in advance. Which of them is seen is decided in
    // RecordShown for each record.
    for (const OverviewVersion& known : OverviewVersions()) {
        const QString version = known.version;
        // Versions 2010.0 and 2013.0 are skipped here, since their figures stand on the page of
        // another version.
        if (PageOf(version, 0) != version) continue;
        page.push_back(
            Group(GroupOf(version, Part::Premiums), "Vyměřovací základy a vypočtené pojistné", FiguresOf(version, Part::Premiums)));
        // Versions before 2016.0 have no discounts, and an empty group would show as a bare frame.
        if (std::vector<Node> takenOff = FiguresOf(version, Part::TakenOff); !takenOff.empty())
            page.push_back(Group(GroupOf(version, Part::TakenOff), "Slevy a odečty", std::move(takenOff)));
    }
    page.push_back(Group("grpKont", "Kontaktní osoba, Poznámka (povinná pro opravu nebo storno)",
        {Text("pvpojKontJmeno", "Jméno"), Text("pvpojKontPrijmeni", "Příjmení"), Text("pvpojKontTelefon", "Telefon"),
            Text("pvpojKontEmail", "E-mail"), Text("pvpojPoznamka", "Poznámka").Wide()}));
    return page;
}

std::vector<TfrmFilings::Command> TfrmCSSZPVPoj::MakeCommands()
{
    // CurrentKey is read when the command runs, not when the menu is made, so the correction or
    // cancellation belongs to the record then selected. Keeping the bare pointer is fine for the
    // literals passed below, which live as long as the program.
    const auto further = [this](const char* type) { return [this, type] { return BuildFurtherOverview(CurrentKey(), type); }; };
    return {{"Řádný", [this] { return BuildRegular(); }}, {"Oprava", further("Z"), true, true}, {"Storno", further("S"), true, true}};
}

int TfrmCSSZPVPoj::BuildRegular()
{
    const QString months = MonthsWithoutOverviewSQL(FirstPeriod());
    // Presets the first month of the same query: "SELECT obdId ..." turns into "SELECT TOP 1 obdId
    // ...". This cuts off six characters, so the query must begin with SELECT and can't have a
    // DISTINCT or TOP of its own.
    Variant period = GetDB().Value("SELECT TOP 1" + months.mid(int(strlen("SELECT"))));
    if (!InputSelectDlg(QStringLiteral("Výběr parametru"), QStringLiteral("Období"), months, "obdId", "Obdobi", period)) return 0;
    // Nothing is preset when no month is without an overview, and the dialog can then end without
    // a choice. Returning 0 says that nothing was built.
    if (period.IsNull()) return 0;
    // The current month isn't closed yet and its figures can still change, hence the question.
    if (period.ToInt() == ShdGlob().CurrentPeriod().obdId && !Asks(QStringLiteral("Sestavit za neuzavřené období?"))) return 0;
    // Comes after the questions, so the busy cursor doesn't cover the dialogs.
    const CursorGuard busy;
    return BuildPremiumOverview(int(period.ToInt()));
}

// The record

QString TfrmCSSZPVPoj::RecordName() const
{
    const QString type = Rows().Value("pvpojTyp").ToText();
    // Whatever is neither N nor Z is named a cancellation, whereas the list leaves an unknown type
    // blank.
    const char* const word = type == "N" ? "Řádné" : type == "Z" ? "Opravné" : "Storno";
    return QStringLiteral("%1 podání za období %2").arg(word, FormatObdobi(int(Rows().Value("pvpoj_obdId").ToInt()), true, '/'));
}

void TfrmCSSZPVPoj::AddBelowRecord(QWidget& page, QBoxLayout& rows)
{
    // MakeGrid has to come first; the layout and the registration both need the grid it creates.
    employees_.MakeGrid(page);
    rows.addWidget(employees_.GetGrid(), 1);
    RegisterGrids({employees_.GetGrid()});
}

void TfrmCSSZPVPoj::RecordShown()
{
    const int period = int(Rows().Value("pvpoj_obdId").ToInt());
    // The month, not the version, decides about the employer's discount. It governs the employees'
    // grid as well as three fields on the 2023 page.
    const bool hasDiscount = HasEmployersDiscount(period);
    employees_.Show(CurrentKey(), hasDiscount);
    // The names join the group's name from GroupOf with the column, so a renamed group or a change
    // of the year there must be repeated here.
    if (!hasDiscount)
        for (const char* field : {"grpSlevy2023pvpojPocZam", "grpSlevy2023pvpojUhrnVZSleva", "grpSlevy2023pvpojUhrnPojSleva"})
            Enable(field, false);
    const QString type = Rows().Value("pvpojTyp").ToText();
    // A record of version 2019.0 for 202007 shows grpPoj2020, one for 202003 shows grpPoj2019. A
    // cancellation matches no group, so its figures stay hidden. Versions without a page of their
    // own have no group to find, which is why a missing control is passed over.
    const QString shown = PageOf(Rows().Value("pvpojVerze").ToText(), period);
    for (const OverviewVersion& known : OverviewVersions())
        for (const Part part : {Part::Premiums, Part::TakenOff})
            if (QWidget* const group = FindControl(*this, GroupOf(known.version, part)))
                group->setVisible(shown == QLatin1StringView(known.version) && type != "S");
}

FieldUse TfrmCSSZPVPoj::UseOf(const QString& field, int record) const
{
    if (field == "TypTxt") return FieldUse::Shown;
    const QString version = ValueAt(record, "pvpojVerze").ToText();
    // Totals are results of Normalize, so typing into them would be pointless: the next change of
    // a figure would replace them. What counts as a total depends on the record's version.
    if (field == "pvpojUhrnPojDuch" || (FindFigure(field) && IsOverviewTotal(version, field))) return FieldUse::Shown;
    if (field == "pvpojUhrnVZDuch" && version != "2020.0") return FieldUse::Shown; // the box comes first
    // A regular overview follows no earlier one, so it has no original identifier to enter.
    if (field == "pvpojCorrId" && ValueAt(record, "pvpojTyp").ToText() == "N") return FieldUse::Shown;
    // The rules above only take editing away; a field they let through still needs a record that
    // can be changed.
    return IsChangeable(record) ? FieldUse::Edited : FieldUse::Shown;
}

void TfrmCSSZPVPoj::FieldChanged(Field& field)
{
    // Other fields, such as addresses or the contact person, don't enter the calculation and start
    // none.
    if (FindFigure(field.Name()) || field.Name() == kReduction) Normalize(Rows());
}

void TfrmCSSZPVPoj::Normalize(DataSet& record)
{
    // The calculation gets two functions, one to read and one to write a column, so it needn't
    // know about data sets. Both hold the record by reference and are good just for the duration
    // of this call.
    CompletePremiumOverview([&](const char* column) { return record.Value(column); },
        [&](const char* column, const Variant& value) { record.SetValue(column, value); });
}
