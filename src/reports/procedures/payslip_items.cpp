// Payslips of items: what was earned, beside it the deductions, and beside both what the month adds up to.
#include "base/formats.h"
#include "core/app.h"
#include "core/observer.h"
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/shared_data.h"
#include "reports/procedures/procedures.h"
#include <cmath>
#include <set>

namespace {

namespace codes = payroll::codes;

// The defaults are those of two payslips on a page; ShapeOf names just what differs from them.
struct Shape {
    int layout = 2; // what the header says of it: 2 for two on a page
    bool twoColumns = true;
    int limit = 28; // rows that a payslip has room for
    bool isFilled = true; // with empty rows, so that all are equally long
};
// Stands for no limit in AddSlip. ShapeOf gives it together with isFilled = false, or FillUp would
// add rows up to 999.
constexpr int kAnyNumber = 999;
constexpr const char *kSlipsOnPage = "P250", *kMainFirst = "idx4PDF"; // an order: the main employment stands first

// The three codes have fixed shapes; pam792 keeps the layout 2 and both columns of the defaults.
// For other codes the setting decides: 2 gives 28 rows, filled up, and another number gives
// payslips as long as their items. ChooseRun must have replaced a zero setting before.
Shape ShapeOf(const TacContainer& r)
{
    const auto is = [&](const char* code) { return r.RepCode.compare(QLatin1StringView(code), Qt::CaseInsensitive) == 0; };
    if (is("pam792")) return {.limit = 27, .isFilled = false};
    if (is("pam7934")) return {.layout = 1, .twoColumns = false, .limit = 45};
    if (is("pam7935")) return {.layout = 1, .twoColumns = false, .limit = 35};
    const int slips = int(r.Value(kSlipsOnPage).ToInt());
    return {.layout = slips, .limit = slips == 2 ? 28 : kAnyNumber, .isFilled = slips == 2};
}

// What AddTotals does with a total of zero. InMainEmployment shows it for the main employment and
// hides it for the others.
enum ShownWhenZero { Never, Always, InMainEmployment };
struct Total {
    // A column of the query for people. AddTotals passes over a total whose column the query
    // doesn't have.
    const char* column;
    const char* caption;
    int decimals; // 0: only when there are some
    ShownWhenZero whenZero;
};
// The order is that of the payslip. The 26 rows are fewer than the smallest limit of 27, so
// AddSlip needs to check the items alone. kTestPeople has just vkdPlat and Kvyplate of these
// columns, so a test payslip gets at most two totals.
constexpr Total kTotals[] = {
    {"vkdPlat", "Měsíční mzda", 0, Never},
    {"vkdTarif", "Osobní tarif", 2, Never},
    {"vkdDovNevyb", "Zbývá dovolené", 0, Always},
    {"vkdDovNevybPd", "      ve dnech", 2, Never},
    {"vkdRekVolnoNevyb", "Zbývá rek.volna", 0, Never},
    {"vkdFlexiFond", "FlexiFond", 2, Always},
    {"vkdNormoHodSkut", "Měsíční fond hod", 2, Never},
    {"sumHodOdprac", "Odpracované hod", 2, Always},
    {"vkdPdOdprac", "Odpracované dny", 0, Never},
    {"vkdPrumerPPU", "Průměr/hod", 2, Never},
    {"vkdZaklSOZ", "Základ soc.poj.", 0, Always},
    {"vkdZaklVZP", "Základ zdr.poj.", 0, Always},
    {"vkdZaklTab", "Základ daně zal.", 0, InMainEmployment},
    {"vkdZaklSraz3", "Základ daně DPP", 0, Never},
    {"vkdZaklSraz4", "Základ daně pauš", 0, Never},
    {"vkdZaklSraz5", "Základ daně ost", 0, Never},
    {"vkdZaklSraz6", "Základ daně stat", 0, Never},
    {"sumPrijZdan", "Příjmy zdaněné", 0, Never},
    {"vkdPrijNezd", "Příjmy nezdaněné", 0, Never},
    {"sumPrijCelk", "Příjmy celkem", 0, InMainEmployment},
    {"sumDanPojistne", "Daň a pojistné", 0, Never},
    {"sumCistaMzda", "Čistá mzda", 0, InMainEmployment},
    {"vkdPrijNemDav", "Nemocenské dávky", 0, Never},
    {"sumCistyPrijem", "Čisty příjem", 0, Always},
    {"sumSrazky", "Srážky celkem", 0, Never},
    {"Kvyplate", "K výplatě", 0, InMainEmployment},
};
// As string views these compare by content with the column names in kTotals, where plain pointers
// would compare addresses.
constexpr QLatin1StringView kFlexiFund("vkdFlexiFond"), kUntaxedIncome("vkdPrijNezd"), kPaidOut("Kvyplate");

// The inner select works out PrijZdan and Odvody, because SQL can't use an alias in the list that
// defines it. With 30000 taxed, 1000 untaxed, 500 sickness benefits and 5000 for Odvody, the net
// wage is 25000 and the net income 26500. If somebody is paid in several ways, MIN picks the
// lowest code as ZpusobVyplaty. The main employment comes first, which payslips sent by e-mail
// rely on.
constexpr const char* kSlipPeople = R"(
    SELECT S.*, PrijZdan AS sumPrijZdan, PrijZdan+vkdPrijNezd AS sumPrijCelk, Odvody AS sumDanPojistne,
      PrijZdan-Odvody AS sumCistaMzda, PrijZdan+vkdPrijNezd+vkdPrijNemDav-Odvody AS sumCistyPrijem
    FROM (
      SELECT #Identity#, subPojKod AS KodZP, subZkracNazev AS ZkratkaZP, ISNULL(vkdPlat,0) AS vkdPlat,
        CASE WHEN ISNULL(vkdPlat,0)=0 THEN vkdTarif END AS vkdTarif, vkdDovNevyb, vkdDovNevybPd, vkdRekVolnoNevyb, vkdFlexiFond,
        vkdNormoHodSkut, ISNULL(vkdHodOdprac,0)+ISNULL(vkdHodProstoj,0) AS sumHodOdprac, vkdPdOdprac, vkdPrumerPPU, vkdZaklSOZ, vkdZaklVZP,
        CEILING(vkdZaklTab/100)*100 AS vkdZaklTab, vkdZaklSraz3, vkdZaklSraz4, vkdZaklSraz5, vkdZaklSraz6,
        ISNULL(vkdPrijDanTab,0)+ISNULL(vkdPrijDanZal,0)+ISNULL(vkdPrijDanSraz,0) AS PrijZdan, ISNULL(vkdPrijNezd,0) AS vkdPrijNezd,
        ISNULL(vkdPrijNemDav,0) AS vkdPrijNemDav, sumSrazky, Kvyplate, ZpusobVyplaty, ISNULL(vkdPojistne,0)+ISNULL(vkdPojistneSr,0)+ISNULL(vkdDanTab,0)+ISNULL(vkdDanZal,0)
          +ISNULL(vkdDanSolid,0)+ISNULL(vkdDanSleva,0)+ISNULL(vkdDanSlevaDeti,0)+ISNULL(vkdDanBonus,0)+ISNULL(vkdDanSraz,0) AS Odvody
      FROM vkdMzdList JOIN zkdaPracPom ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId JOIN zkdOsoba ON kdo_obdId=vkd_obdId AND kdoId=kda_kdoId
      LEFT JOIN cisStred ON hsId=kdaHs_hsId LEFT JOIN cisSubject ON subId=vkdCisloZP_subId
      LEFT JOIN (SELECT vpa_kdaId, SUM(CASE WHEN #Taken# THEN vpaPen END) AS sumSrazky,
          SUM(CASE WHEN #PaidOut# THEN vpaPen END) AS Kvyplate, MIN(CASE WHEN #PaidOut# THEN vpa_mdkodId END) AS ZpusobVyplaty
        FROM vpaVyplPaska WHERE vpa_obdId=#Period# #WantedLines# GROUP BY vpa_kdaId) D ON vpa_kdaId=vkd_kdaId
      WHERE vkd_obdId=#Period# AND vkd_kdaId IN (SELECT vpa_kdaId FROM vpaVyplPaska WHERE #Counted# #WantedLines#) #Wanted#) S
    ORDER BY kdaPrimarniPP DESC, CisPrac)";
struct NamedCodes {
    const char* name;
    CodeList list;
};
// Fill turns each list into an SQL condition that the queries name as #OnPayslip#, #Income# and so
// on.
constexpr NamedCodes kNamedCodes[] = {{"OnPayslip", codes::kPayslip}, {"Income", codes::kIncome}, {"Taken", codes::kTakenFromPay},
    {"PaidOut", codes::kPaidOut}, {"FundLoans", codes::kFundLoans}, {"ByProfession", "131 140 141"}};
// Shared by the real and the test query, so that AddHeading finds the same columns in both. A NULL
// title makes ' '+kdoTitul NULL as well, so its space disappears with it.
constexpr const char* kSlipIdentity = R"(
    kdaId, kdoId, kdaPrimarniPP, kdaCisPrac AS CisPrac, kdoPrijmeni, hsCislo, hsNazev, kdaVS,
    RTRIM(ISNULL(kdoPrijmeni,'')+' '+ISNULL(kdoJmeno,'')+ISNULL(' '+kdoTitul,'')+ISNULL(' '+kdoTitulZa,'')) AS JmenoSlozene)";
// Pay-outs are left out as items, since they appear among the totals as Kvyplate. Who has nothing
// but a pay-out gets no payslip.
constexpr const char* kSlipCounted = R"(
    vpa_obdId=#Period# AND #OnPayslip# AND NOT #PaidOut# AND (vpaDnyKd<>0 OR vpaDny<>0 OR vpaHod<>0 OR vpaPen<>0))";

// Lines alike in code and the other grouping columns become one item. Rate and percentage survive
// in a group of one line: 10 hours at 100 and 5 at 120 become 15 hours and 1600 without a rate.
// Sums that cancel out to zero in days, hours and amount are dropped. Benefits belong to a person,
// so they join the main employment and aren't repeated on the others.
constexpr const char* kSlipLines = R"(
    SELECT L.*, mdkodKod, mdkodNazev, CASE WHEN ISNULL(mdkod_zpzId,1) IN (0,50) THEN 1 ELSE 0 END AS NeDan
    FROM (
      SELECT vpa_kdaId, vpa_mdkodId AS Kod, Profese, SUM(vpaDnyKd) AS KD, SUM(vpaDny) AS PD, SUM(vpaHod) AS Hod, SUM(vpaPen) AS Pen,
        CASE WHEN COUNT(*)=1 THEN MAX(vpaSazba) END AS Sazba, CASE WHEN COUNT(*)=1 THEN MAX(vpaProcento) END AS Procento,
        CASE WHEN #FundLoans# THEN SUM(ISNULL(vpaDluh,0)-ISNULL(vpaPen,0)) END AS Dluh,
        CASE WHEN #Income# THEN 0 ELSE 1 END AS JeSrazka
      FROM (SELECT P.*, #Profession# AS Profese FROM vpaVyplPaska P
        WHERE #Counted# AND vpa_kdaId IN (#Employments#)) P
      GROUP BY vpa_kdaId, vpa_mdkodId, vpa_subId, vpa_cucId, Profese #Split#
      UNION ALL
      SELECT kdaId, rdnb_mdkodId, NULL, 0, 0, 0, SUM(rdnbPen), NULL, NULL, NULL, 1
      FROM rdnBenefity JOIN zkdaPracPom ON kda_obdId=rdnb_obdId AND kda_kdoId=rdnb_kdoId AND kdaPrimarniPP=1
      WHERE rdnb_obdId=#Period# AND rdnbPen<>0 AND kdaId IN (#Employments#) GROUP BY kdaId, rdnb_mdkodId) L
    JOIN mdkodZVP ON mdkodId=Kod
    WHERE (KD<>0 OR PD<>0 OR Hod<>0 OR Pen<>0)
    ORDER BY vpa_kdaId, #Kinds# Kod, Pen DESC)";

// Who wants to see how payslips look by e-mail gets one without wages: his number stands for every amount.
constexpr const char* kTestPeople = R"(
    SELECT #Identity#, '000' AS KodZP, 'Zdravotní pojišťovna' AS ZkratkaZP, kdaCisPrac AS vkdPlat, kdaCisPrac AS Kvyplate, NULL AS ZpusobVyplaty
    FROM zkdaPracPom JOIN zkdOsoba ON kdo_obdId=kda_obdId AND kdoId=kda_kdoId LEFT JOIN cisStred ON hsId=kdaHs_hsId
    WHERE kda_obdId=#Period# #Wanted# ORDER BY kdaPrimarniPP DESC, kdaCisPrac)";
// Has the columns of kSlipLines under the same names, so AddSlip treats it like real lines.
// JeSrazka is 0, which puts the line among the earnings.
constexpr const char* kTestLines = R"(
    SELECT kdaId AS vpa_kdaId, 0 AS Kod, kdaCisPrac AS mdkodKod, 'Testovací výplatní páska' AS mdkodNazev, kdaCisPrac AS Pen, 0 AS JeSrazka,
      NULL AS Profese, 0 AS KD, 0 AS PD, 0 AS Hod, NULL AS Sazba, NULL AS Procento, NULL AS Dluh, 0 AS NeDan
    FROM zkdaPracPom WHERE kda_obdId=#Period# AND kdaId IN (#Employments#))";

// Profese is also a grouping column, so naming professions parts the sums by them. The space at
// the end separates the number from the name of the item in SetEarning.
constexpr const char* kProfession = R"(
    CASE WHEN #ByProfession#
      THEN CONVERT(varchar, (SELECT saaProfCis FROM zsaaProfese WHERE saa_obdId=vpa_obdId AND saaId=vpa_saaId))+' ' END)";

constexpr const char* kSlipNotes = R"(
    SELECT zpr_kdaId, zprZprava, zprCode, zprValue FROM infProtokol
    WHERE zprUloha='TEXT_VP' AND zpr_obdId=#Period# AND zpr_kdaId IN (#Employments#) ORDER BY zprId)";
// The aliases are those of kSlipNotes, because both go into the same table. #Inputs# is a table or
// a subquery, as Fill decides by the period.
constexpr const char* kNotesOfInputs = R"(
    SELECT mda_kdaId AS zpr_kdaId, mdaPoznamka AS zprZprava, mda_mdkodId AS zprCode, mdaPenRuc AS zprValue FROM #Inputs#
    WHERE mdaPoznamka IS NOT NULL AND mda_kdaId IN (#Employments#) ORDER BY mda_mdkodId)";

QString ShortNumber(double value) { return Formats::Current().FormatNumber(value, "0.####"); }

// A code that reads as a number is stored as one, to suit the column; another stays as it is.
Variant CodeOf(const ReportRow& line)
{
    qint64 number = 0;
    return line["mdkodKod"].ReadInt(number) ? Variant(int(number)) : line["mdkodKod"];
}

// Just for premiums, and just when exactly one of rate and percentage is set: 25 and 0 gives " (25
// Kč/hod)", while two values or none give nothing. Items added up from several lines have neither.
QString RateOf(const ReportRow& line)
{
    const double rate = line.Number("Sazba"), percent = line.Number("Procento");
    if (!codes::kPremiums.Has(line.Int("Kod")) || (rate != 0) == (percent != 0)) return {};
    return rate != 0 ? " (" + ShortNumber(rate) + " Kč/hod)" : " (" + ShortNumber(percent) + " %)";
}

// A fraction is shown even where the total asks for no decimals, so nothing is rounded away
// unseen: 1234 stays whole, 1234.5 gets two places. Padding to nine characters lines the numbers
// up on the right; longer ones aren't cut.
QString TotalText(const Total& total, double value)
{
    const bool hasDecimals = total.decimals > 0 || value != std::floor(value);
    return Formats::Current().FormatNumber(value, hasDecimals ? "#,##0.00" : "#,##0").rightJustified(9);
}

// Fills the payslips of one run.
class Payslips {
public:
    explicit Payslips(TacContainer& run)
        : r_(run)
        , customer_(ShdGlob().Customer())
        , withNotes_(customer_.payslipsWithNotes || GetApp().IsBuiltInAdmin())
    {
    }
    void Fill();

private:
    void ChooseRun();
    void ReadLines();
    void AddSlip(const ReportRow& person);
    void AddHeading(const ReportRow& person);
    ReportRow Row(int number); // of the current payslip, from 0; made when it is missing
    void SetEarning(const ReportRow& row, const ReportRow& line) const;
    void SetDeduction(const ReportRow& row, const ReportRow& line) const;
    void AddTotals(const ReportRow& person);
    void FillUp(const ReportRow& person);

    TacContainer& r_;
    // A reference, so the customer's rules must outlive the run.
    const payroll::CustomerRules& customer_;
    const bool withNotes_;
    Shape shape_;
    // Set by ChooseRun; it swaps both main queries for the ones without wages.
    bool isTest_ = false;
    ReportTable *slips_ = nullptr, *rows_ = nullptr, *notes_ = nullptr;
    // The lines of all people of the run, read at once; AddSlip picks out those of its employment.
    ReportRows lines_;
    Variant employment_; // of the current payslip
    // The rows of one payslip lie together in the table, from first_ on. AddSlip resets both
    // before the first row.
    int first_ = 0, count_ = 0; // its rows
};

// A screen means the payslip of its record in the current month, the window that sends payslips the one that it is about to send.
void Payslips::ChooseRun()
{
    int period = r_.PeriodTo;
    // Goes into an IN list as text: an identifier or, for a screen, a whole subquery. "0" means
    // everybody.
    QString people = "0";
    if (r_.FromVP2EMail) {
        period = int(r_.Value("OBDOBI").ToInt());
        people = r_.Value("RECID").ToText();
        if (people.isEmpty() || people == "0") people = "-1"; // nobody: one person must never get the payslips of all
        isTest_ = r_.Value("TESTVP").ToBool();
        r_.SortIndex = kMainFirst;
    } else if (r_.Standalone) {
        // The filter names employments, but a payslip goes to a person, so the person of one of
        // them is looked up.
        const QString employments = r_.Value(":FILTER").ToText();
        if (!employments.isEmpty()) people = "SELECT TOP 1 kda_kdoId FROM kdaPracPom WHERE kdaId IN (" + employments + ")";
    }
    const bool isForAll = people.isEmpty() || people == "0";
    if (!isForAll) r_.SelectPersons = false;
    r_.ForPeriod(period ? period : r_.CurrentPeriod);
    // The 0 also keeps the list from being empty when the person has no employment in the period;
    // IN () would be an SQL error.
    QStringList employments{"0"}; // as numbers: who sends a thousand payslips doesn't want the whole month read for each
    // Goes by person, so each of the person's employments in the period is included. ForPeriod has
    // to come before it, since the query names the period.
    if (!isForAll)
        for (const ReportRow& one : r_.Rows("SELECT kdaId FROM zkdaPracPom WHERE kda_obdId=#Period# AND kdaId IN (SELECT kdaId FROM "
                                            "kdaPracPom WHERE kda_kdoId IN ("
                 + people + "))"))
            employments.append(one.Text("kdaId"));
    // Both texts begin with AND because they are appended to a condition; for everybody they are
    // empty.
    r_.Let("Wanted", isForAll ? "" : "AND kdaId IN (" + employments.join(',') + ")");
    r_.Let("WantedLines", isForAll ? "" : "AND vpa_kdaId IN (" + employments.join(',') + ")");
    // ShapeOf reads this setting a few lines below, and a zero would give payslips without a
    // limit.
    if (r_.Value(kSlipsOnPage).ToInt() == 0) r_.SetValue(kSlipsOnPage, 2);
    r_.PeriodStateText = "*";
    shape_ = ShapeOf(r_);
    r_.SetValue("P901", shape_.layout);
    r_.SetValue("P911", !r_.FromSelection);
    r_.SetValue("P912", withNotes_);
}

// Called after the people are known, because the lines are limited to their employments. The
// placeholders are punctuated to fit: Split begins with a comma behind a list, Kinds ends with one
// before Kod.
void Payslips::ReadLines()
{
    r_.Let("Profession", customer_.payslipsNameProfessions ? kProfession : "NULL");
    r_.Let("Split", customer_.payslipsByCentre ? ", vpa_hsId, vpa_saaId" : "");
    r_.Let("Kinds", customer_.payslipsByKind ? "mdkodTyp, mdkodTrid," : "");
    lines_ = r_.Rows(isTest_ ? kTestLines : kSlipLines);
}

// The order counts: the run is chosen and the placeholders are filled before the people are read,
// and the notes are in their table before the first payslip, because FillUp counts them.
void Payslips::Fill()
{
    ChooseRun();
    r_.Let("Identity", kSlipIdentity);
    for (const auto& [name, list] : kNamedCodes) r_.Let(name, list.In());
    r_.Let("Counted", kSlipCounted);
    ReportTable& offered = r_.Query({}, isTest_ ? kTestPeople : kSlipPeople);
    const ReportRows people = offered.Persons(MarkServedPeople(r_, offered));
    ReadLines();
    // The columns ending in Trid hold plain values to sort by, since the printed ones may carry
    // captions such as "HS: ".
    slips_ = &r_.Table("VKD",
        "kdaId:i Obdobi:t CisPrac:t JmenoSlozene:t EvidStav:t HS:t VS:t ZP:t Poznamka:t Prijmeni:t CPTrid:i HSTrid:t VSTrid:i PrimPP:b");
    // With the main employment first no order is set, and the payslips stay as the query sorted
    // them.
    if (r_.SortIndex != kMainFirst) slips_->Order("CPTrid").Order("Prijmeni", "JMENO").Order("HSTrid", "IDXHS").Order("VSTrid", "IDXVS");
    rows_ = &r_.Table("VPA",
        "vpa_kdaId:i RowId:i NeDan_P:b vpaKod:i vpaNaz:t vpaKD vpaPD vpaHod vpaPen vpaPoc:t NeDan_S:b vpaKod_S:i vpaNaz_S:t vpaHod_S "
        "vpaPen_S "
        "vpaPoc_S:t NeDan_R:b RekapText:t RekapHodn:t JeVyplata:b");
    rows_->Detail("VKD", "vpa_kdaId", "kdaId");
    notes_ = &r_.Table("ZPR", "zpr_kdaId:i zprZprava:t zprCode:i zprValue").Detail("VKD", "zpr_kdaId", "kdaId");
    if (withNotes_) {
        // The current month has its inputs in the live table, an earlier one in the table by
        // periods. A subquery in FROM needs a name, hence the Z.
        r_.Let("Inputs", r_.Period == r_.CurrentPeriod ? "mdaMesData" : "(SELECT * FROM zmdaMesData WHERE mda_obdId=#Period#) Z");
        if (customer_.payslipsWithInputNotes)
            for (const ReportRow& note : r_.Rows(kNotesOfInputs)) notes_->Add(note);
        for (const ReportRow& note : r_.Rows(kSlipNotes)) notes_->Add(note);
    }
    for (const ReportRow& person : people) AddSlip(person);
}

// Counts the items before it writes anything, so a payslip that is too long leaves no heading or
// rows behind.
void Payslips::AddSlip(const ReportRow& person)
{
    employment_ = person["kdaId"];
    const ReportRows lines = lines_.Where({{"vpa_kdaId", employment_}});
    // With one column the deductions stand below the earnings, and both count towards the same
    // limit.
    const auto columnOf = [&](const ReportRow& line) { return shape_.twoColumns && line.Int("JeSrazka") ? 1 : 0; };
    int used[2] = {};
    for (const ReportRow& line : lines) ++used[columnOf(line)];
    // Earnings and deductions share rows, so the longer column decides: 20 and 28 fit into 28, 20
    // and 29 don't.
    if (std::max(used[0], used[1]) > shape_.limit) {
        FwMessageDlg(person.Text("CisPrac") + ' ' + person.Text("JmenoSlozene") + "\r\nPásku nelze vytisknout - příliš mnoho položek !!!",
            DialogType::Warning);
        return;
    }
    AddHeading(person);
    first_ = rows_->Count();
    count_ = 0;
    int next[2] = {};
    std::set<int> thousands;
    for (const ReportRow& line : lines) {
        const int column = columnOf(line), thousand = line.Int("Kod") / 1000;
        // An empty row goes before the first code of the eight thousands, and in one column also
        // before the first of the seven thousands. The insertion comes first in the condition, so
        // each group is noted the first time it is met.
        const bool isParted = thousands.insert(thousand).second && (thousand == 8 || (thousand == 7 && !shape_.twoColumns));
        // The gap is counted as a used row. With 44 of 45 rows used there is room for one gap; the
        // next is left out rather than push an item past the limit.
        if (isParted && used[column] < shape_.limit) {
            ++used[column];
            ++next[column];
        }
        const ReportRow row = Row(next[column]++);
        column == 0 ? SetEarning(row, line) : SetDeduction(row, line);
    }
    // The totals start again at the top row, beside the items. FillUp comes last because it needs
    // the rows of both.
    AddTotals(person);
    FillUp(person);
}

// The insurer is left out here if the customer has it at the end, where FillUp writes it. Prijmeni
// gets the whole composed name, so sorting by it also takes in first names.
void Payslips::AddHeading(const ReportRow& person)
{
    const int payCentre = person.Int("kdaVS");
    const QString centre = "HS: " + person.Text("hsCislo") + ' ' + person.Text("hsNazev");
    const QString number = person.Text("CisPrac"), insurer = person.Text("KodZP");
    slips_->Add({{"kdaId", employment_}, {"Obdobi", QString::number(r_.Period)},
        {"CisPrac", customer_.payslipsEndWithInsurer ? "Osobní číslo: " + number : number}, {"JmenoSlozene", person["JmenoSlozene"]},
        {"HS", payCentre > 0 ? centre.trimmed() + ";  VS: " + QString::number(payCentre) : centre},
        {"ZP", insurer.isEmpty() || customer_.payslipsEndWithInsurer ? QString() : "ZP: " + insurer + ' ' + person.Text("ZkratkaZP")},
        {"Prijmeni", person["JmenoSlozene"]}, {"CPTrid", person["CisPrac"]}, {"HSTrid", person["hsCislo"]}, {"VSTrid", payCentre},
        {"PrimPP", person["kdaPrimarniPP"]}});
}

// Earnings, deductions and totals each count their own rows and meet here. With two rows present,
// Row(4) adds three, with RowId 3 to 5. This works while the payslip is the last in the table,
// since new rows go to its end.
ReportRow Payslips::Row(int number)
{
    for (; count_ <= number; ++count_) rows_->Add({{"vpa_kdaId", employment_}, {"RowId", count_ + 1}});
    return rows_->At(first_ + number);
}

// In one column it also writes the deductions. The mark for untaxed items needs an amount, so an
// item with hours alone doesn't get it.
void Payslips::SetEarning(const ReportRow& row, const ReportRow& line) const
{
    QString name = line.Text("Profese") + line.Text("mdkodNazev") + RateOf(line);
    if (customer_.payslipsShowLoans && line.Number("Dluh") != 0) name += " (dluh " + ShortNumber(line.Number("Dluh")) + ')';
    row.Set({{"vpaKod", CodeOf(line)}, {"vpaNaz", name}, {"vpaKD", line["KD"]}, {"vpaPD", line["PD"]}, {"vpaHod", line["Hod"]},
        {"vpaPen", line["Pen"]}, {"NeDan_P", customer_.payslipsMarkUntaxed && line.Int("NeDan") && line.Number("Pen") != 0}});
}

void Payslips::SetDeduction(const ReportRow& row, const ReportRow& line) const
{
    QString name = line.Text("mdkodNazev");
    // Hours go into the name in brackets, so 2 hours add " (2)".
    if (line.Number("Hod") != 0) name += " (" + ShortNumber(line.Number("Hod")) + ')';
    row.Set({{"vpaKod_S", CodeOf(line)}, {"vpaNaz_S", name}, {"vpaHod_S", line["Hod"]}, {"vpaPen_S", line["Pen"]},
        {"NeDan_S", customer_.payslipsMarkUntaxed && line.Int("NeDan") && line.Number("Pen") != 0}});
}

void Payslips::AddTotals(const ReportRow& person)
{
    // Counts the totals shown, so those left out leave no empty row.
    int number = 0;
    const bool isMain = person["kdaPrimarniPP"].ToBool();
    for (const Total& total : kTotals) {
        if (!person.Has(total.column) || (total.column == kFlexiFund && !customer_.flexibleFund)) continue;
        const double value = person.Number(total.column);
        // A zero Kvyplate is shown in the main employment and left out in the others, while a zero
        // Základ soc.poj. appears in both.
        if (value == 0 && total.whenZero != Always && !(total.whenZero == InMainEmployment && isMain)) continue;
        QString caption = total.caption;
        if (total.column == kPaidOut && person.Int("ZpusobVyplaty") == codes::kPayOutToAccount) caption += " na účet";
        if (total.column == kPaidOut && person.Int("ZpusobVyplaty") == codes::kPayOutInCash) caption += " hotově";
        Row(number++).Set({{"RekapText", caption}, {"RekapHodn", TotalText(total, value)},
            {"NeDan_R", customer_.payslipsMarkUntaxed && total.column == kUntaxedIncome}, {"JeVyplata", total.column == kPaidOut}});
    }
}

// Equally long payslips stand in the same places of every page. Notes take the place of empty rows.
void Payslips::FillUp(const ReportRow& person)
{
    if (!shape_.isFilled || customer_.payslipsWithInputNotes) return;
    const int notes = notes_->Where({{"zpr_kdaId", employment_}}).Count();
    // With a limit of 28, three notes leave 25 rows. A customer with notes has room kept for at
    // least one, so without any there are 27.
    const int rows = shape_.limit - (customer_.payslipsWithNotes ? std::max(notes, 1) : notes);
    // Adds rows up to this number and takes none away, so a payslip with more items keeps them.
    if (rows > 0) Row(rows - 1);
    if (!customer_.payslipsEndWithInsurer) return;
    // Asking for the last row also creates the ones before it, so here the payslip has its full
    // length whatever the notes. With a limit of 28 the insurer stands in row 28, or in row 29 if
    // an earning is already there.
    const bool isFull = !Row(shape_.limit - 1)["vpaNaz"].IsEmpty(); // then a row more, so that no item is lost
    Row(isFull ? shape_.limit : shape_.limit - 1)["vpaNaz"] =
        "Zdravotní pojišťovna: " + person.Text("KodZP") + ' ' + person.Text("ZkratkaZP");
}

}

void Pam7931Data(TacContainer& r) { Payslips(r).Fill(); }
