// Pension records on paper: computed from the wages, and as they were stored for the office.
#include "payroll/registers/pension_employments.h"
#include "reports/procedures/yearly/year_papers.h"
#include "reports/procedures/yearly/yearly_reports.h"
#include <array>
#include <map>

using payroll::PensionLine;

namespace {

// Builds the yearly pension record papers in two ways: worked out afresh from the year's wages, or
// read back from the records stored in relDP. In both, the user's period is settled first, because
// the queries take their months from it, and for stored records ChooseRecords then fixes
// #Records#, which the later queries name. Twelve month marks and a thirteenth for the whole year
// run through the tables, and MarkedMonths turns them into short text for the narrower layouts.
// The printed sheet spreads a record's lines over numbered slots, which are read back into plain
// rows for the generic paper. A further list looks for months whose days are all excluded though
// there was a base. The table at the end ties report codes to these procedures.
constexpr int kMarks = 13, kSlots = 3; // twelve months and all of them; lines for which a sheet has room

// Where a line stands among those of an employment
int OrderOf(const PensionLine& line, std::map<QString, int>& counts)
{
    // N, R and M are one family here: they share the starting number 100 and, below, a single
    // counter.
    const bool isSickness = QStringLiteral("NRM").contains(line.kind);
    const int first = isSickness ? 100 : line.kind == "P" ? 1001 : 1;
    // The counter is raised after its use, so the first line of a family gets the starting number
    // itself. Lines of kind P, N, some other kind and P again get 1001, 100, 1 and 1002. Sorting
    // by this number therefore puts ordinary lines first, then sickness, then P. The caller keeps
    // one map for each person, so numbers run on over several employments.
    return first + counts[isSickness ? "N" : line.kind == "P" ? "P" : ""]++;
}

// Writes either the thirteenth mark alone or the marks of single months, never both, so a whole
// year shows one X and not thirteen. Unmarked columns are left untouched.
void SetMarks(const ReportRow& row, const PensionLine& line)
{
    // The thirteenth pass of the loop looks at this value only. That keeps the index into the
    // marks between 0 and 11.
    const bool isWhole = std::ranges::all_of(line.marks, std::identity());
    for (int month = 1; month <= kMarks; ++month)
        if (month == kMarks ? isWhole : !isWhole && line.marks[size_t(month - 1)]) row["M" + QString::number(month)] = "X";
}

// "1-4, 6" of marks in columns like M1 to M13
QString MarkedMonths(const ReportRow& row, const QString& column)
{
    // Each month is a decimal digit, with January as the units: January to April and June give
    // 101111. December stands for 100000000000, which does not fit in 32 bits, hence qint64.
    qint64 flags = 0, flag = 1;
    // Any text in a month's column counts as a mark, and text in the thirteenth column marks all
    // twelve. The loop stops before the thirteenth, which has no digit of its own.
    for (int month = 1; month < kMarks; ++month, flag *= 10)
        if (!row.Text(column.arg(month)).isEmpty() || !row.Text(column.arg(kMarks)).isEmpty()) flags += flag;
    // MonthsText gets these digits and makes the ranges, so this layout of flags must stay the one
    // that it reads.
    return MonthsText(flags);
}

// The column argument is a pattern whose %1 takes the number of the month, as in MarkedMonths.
// Both can thus serve the computed marks (M%1) and the stored ones (relpM%1).
void AddMarkColumns(ReportTable& table, const QString& column)
{
    for (int month = 1; month <= kMarks; ++month) table.Columns({{column.arg(month), month == kMarks ? "1-12" : QString::number(month)}});
}

// A line may lack a beginning or an end. Such a day goes into the table as an empty value and not
// as an invalid date.
Variant DayOrNull(const QDate& day) { return day.isNull() ? Variant() : Variant(day); }

}

// What the year's wages tell of each employment, whatever was filed of it
static void Pam892Data(TacContainer& r)
{
    // Without a chosen end the current period is the last one. Periods are numbers such as 202405,
    // so dividing by 100 gives the year, and last / 100 * 100 + 1 its January, 202401. A start in
    // 202311 is thus moved to 202401, while one in 202403 stays.
    const int last = r.PeriodTo ? r.PeriodTo : r.CurrentPeriod;
    r.ForPeriod(std::max(r.PeriodFrom, last / 100 * 100 + 1), last); // a record is about one year
    const QDate from = r.DateFrom.Date(), until = r.DateTo.Date();
    // The insured person's own number is preferred; an empty or missing one gives way to
    // kdoRodCislo. The expression is named here because the query below cuts it three times, into
    // groups of 3, 3 and 4 characters.
    r.Let("Number", "ISNULL(NULLIF(kdoCisloPojSZ,''),kdoRodCislo)");
    // Personal data are those of the month PeriodTo, while the wage sheet may be of any month in
    // the period. The order by person and employment decides which lines get the lower numbers
    // from OrderOf, so it has to stay fixed.
    ReportTable& employees = r.Query({}, R"(
            SELECT kdaId, kdoId, hsCislo AS CisStred, hsNazev, kdaVS AS VS, kdoOsCis AS OsCis, kdaCisPrac AS CisPrac, kdoPrijmeni AS Prijmeni, kdoJmeno AS Jmeno,
              kdoTitul AS Titul, RTRIM(kdoPrijmeni+' '+kdoJmeno+ISNULL(' '+kdoTitul,'')+ISNULL(' '+kdoTitulZa,'')) AS JmenoSlozene, kdoDatNar AS DatumNarozeni,
              SUBSTRING(#Number#,1,3)+' '+SUBSTRING(#Number#,4,3)+' '+SUBSTRING(#Number#,7,4) AS RodneCislo, kdoRodJmeno AS RodneJmeno, kdoRodMisto AS RodneMisto,
              ISNULL(kdaDatVznikPoj,kdaDatVZPV) AS Vznik
            FROM acvZamestnanci WHERE kda_obdId=#PeriodTo# AND kdaId IN (SELECT vkd_kdaId FROM vkdMzdList WHERE vkd_obdId BETWEEN #PeriodFrom# AND #PeriodTo#)
            ORDER BY kdoId, kdaId)");
    employees.Persons();
    // Default addresses come first and adrId settles ties; the loop below takes just the first row
    // of each person. The town and its part are joined with a dash only when both are filled, so
    // neither leaves a stray dash behind.
    const ReportRows addresses = r.Rows(R"(
            SELECT sub_kdoId, adrUlice AS Ulice, adrCislo AS Cislo, ISNULL(adrMisto,'')+CASE WHEN ISNULL(adrCast,'')='' THEN '' WHEN ISNULL(adrMisto,'')='' THEN adrCast ELSE ' - '+adrCast END AS Obec,
              REPLACE(pscPosta,' ','') AS Posta, SUBSTRING(pscKod,1,3)+' '+SUBSTRING(pscKod,4,2) AS PSC
            FROM acvAdresy WHERE sub_tsId=1 AND ISNULL(adrVlastnik,0)=0 AND sub_kdoId IN (#People#) ORDER BY adrDefault DESC, adrId)");
    // A status counts if it overlaps the period at all: it began by the last day and did not end
    // before the first. DISTINCT leaves one row for a person who has several such entries.
    const ReportRows pensioners = r.Rows(R"(
            SELECT DISTINCT kdc_kdoId FROM kdcKdZmeny JOIN cisCisel ON cisId=kdc_cisId WHERE cis_tcId=200 AND cisNumKod IN (13,23)
              AND dbo.acfGetNull2Date(kdcDatumOd,0)<=#DateTo# AND dbo.acfGetNull2Date(kdcDatumDo,1)>=#DateFrom#)");
    // Each change is cut to the period: a beginning that is missing or earlier becomes DateFrom,
    // and the end also takes account of the employment's own end and DateTo. The WHERE clause
    // admits codes 10, 11 and 21 only, so the ELSE branch, M, stands for 21.
    const ReportRows changes = r.Rows(R"(
            SELECT kdc_kdaId, CASE cisNumKod WHEN 10 THEN 'V' WHEN 11 THEN 'C' ELSE 'M' END AS Druh, CASE WHEN kdcDatumOd>#DateFrom# THEN kdcDatumOd ELSE #DateFrom# END AS Od,
              dbo.acfGetMinDate(dbo.acfGetMinDate(kdcDatumDo,kdaDatKonPV),#DateTo#) AS Do
            FROM kdcKdZmeny JOIN kdaPracPom ON kdaId=kdc_kdaId JOIN cisCisel ON cisId=kdc_cisId WHERE cis_tcId=170 AND cisNumKod IN (10,11,21)
              AND dbo.acfGetNull2Date(kdcDatumOd,0)<=#DateTo# AND dbo.acfGetNull2Date(kdcDatumDo,1)>=#DateFrom# ORDER BY kdc_kdaId, Od)");
    // Keyed by employment, so that each row of the employees' query can find its months. emplace
    // keeps the first entry if an id should come twice.
    std::map<int, payroll::PensionEmployment> insured;
    for (EmploymentOfYear& one : ReadPensionEmployments(last, {})) {
        one.employment.firstMonth = 0; // also what was filed already
        // Months before the chosen start must go before the record is made. An employment that has
        // none left is skipped in the loop below.
        std::erase_if(one.employment.months, [&](const payroll::PensionMonth& month) { return month.obdId < r.PeriodFrom; });
        insured.emplace(one.kdaId, std::move(one.employment));
    }

    // The letter after a colon is the type: i for whole numbers, t for text, d for dates; a name
    // without one holds an amount. M1..13 stands for thirteen columns. Columns named as in the
    // employees' query can be filled from its rows by t.Add.
    ReportTable& t = r.Table("ELDP",
        "Id:i kdoId:i kdaId:i CisStred:t VS:i OsCis:i CisPrac:i Prijmeni:t Jmeno:t Titul:t JmenoSlozene:t DatumNarozeni:d RodneCislo:t "
        "RodneJmeno:t "
        "RodneMisto:t Ulice:t Cislo:t Obec:t Posta:t PSC:t Rok:i TypEL:t Kod:t Druh:t Duchod:t PojistenOd:d PojistenDo:d DatVznikPoj:d "
        "KdDny:i "
        "VyloucDny:i VymerZaklad OdecetDoby:i M1..13:t KodPoradi:i NovyEL:t HS:t Mesice:t");
    // It lives outside the loop because a person with two employments has one run of numbers. If
    // the first employment has two ordinary lines, the first ordinary line of the second gets 3.
    std::map<int, std::map<QString, int>> counts; // of each person's lines
    for (const ReportRow& employee : employees) {
        const auto found = insured.find(employee.Int("kdaId"));
        // This also leaves out the register changes of such an employment, since they are added
        // further down in the same pass.
        if (found == insured.end() || found->second.months.empty()) continue;
        const payroll::PensionRecord record = payroll::MakePensionRecord(found->second, from, until);
        // Makes the part of a row that pension lines and register changes have in common, then
        // hands it back for the caller to fill in the rest. The order number is passed in because
        // the two kinds are numbered differently.
        const auto add = [&](int order) {
            const ReportRow row = t.Add(employee);
            for (const ReportRow& address : addresses.Where({{"sub_kdoId", employee["kdoId"]}})) {
                for (const char* const column : {"Ulice", "Cislo", "Obec", "Posta", "PSC"}) row[column] = address[column];
                break; // the usual one comes first
            }
            if (pensioners.Where({{"kdc_kdoId", employee["kdoId"]}}).Count() > 0) row["Duchod"] = "* Důchodce";
            // VS is read as a number because the table keeps it as one. The year comes from the
            // period: 202405 gives 2024.
            row.Set({{"VS", employee.Int("VS")}, {"Rok", last / 100}, {"KodPoradi", order}});
            return row;
        };
        // One row for each line of the record, so an employment with three lines repeats the
        // personal data and address three times.
        for (const PensionLine& line : record.lines) {
            const ReportRow row = add(OrderOf(line, counts[employee.Int("kdoId")]));
            // The code is put together from three parts, and a question mark is added to lines
            // that the calculation holds doubtful, so that they stand out on paper.
            row.Set({{"TypEL", record.type}, {"Kod", line.activity + line.kind + line.group + (line.isDoubtful ? " ?" : "")},
                {"DatVznikPoj", employee["Vznik"]}, {"PojistenOd", DayOrNull(line.from)}, {"PojistenDo", DayOrNull(line.to)},
                {"KdDny", line.days}, {"VyloucDny", line.excluded}, {"VymerZaklad", line.base}, {"OdecetDoby", line.deducted}});
            // The marks have to be written first, since the text of months is read back from the
            // row and not from the line.
            SetMarks(row, line);
            row["Mesice"] = MarkedMonths(row, "M%1");
        }
        // Changes start at 10001, above the numbers of pension lines, which start at 1, 100 and
        // 1001. Their rows have no code, days or base, only the kind and the two dates.
        for (const ReportRow& change : changes.Where({{"kdc_kdaId", employee["kdaId"]}}))
            add(10001 + counts[employee.Int("kdoId")]["Z"]++) // last: changes in the register
                .Set({{"Druh", change["Druh"]}, {"PojistenOd", change["Od"]}, {"PojistenDo", change["Do"]}});
    }
    // By name, kdoId keeps namesakes apart, and KodPoradi comes before the employment, so all of a
    // person's lines follow one run of numbers. Otherwise each employment keeps its own lines
    // together.
    const QString order = r.SortIndex.contains("JMENO") ? "JmenoSlozene;kdoId;KodPoradi;CisPrac" : "OsCis;CisPrac;KodPoradi";
    // When grouped by CisStred, the rows must be sorted by it first, or one group would be broken
    // into several.
    t.Order(r.SortMode == 1 ? "CisStred;" + order : order);
    if (r.SortMode == 1) t.Group("HS", "CisStred");
    // Only the preview has room for every column. Elsewhere the thirteen marks are replaced by the
    // single text in Mesice, and the base gets a total.
    if (r.Destination != "Preview") {
        t.Columns({{"OsCis", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"TypEL", "Typ EL"}, {"Kod", "Kód"}, {"Druh", "Druh ES"},
            {"PojistenOd", "Od"}, {"PojistenDo", "Do"}, {"KdDny", "Dny"}, {"Mesice", "Vyňaté měsíce"}, {"VyloucDny", "Vyloučené doby"},
            {"VymerZaklad", "Vyměřovací základ", Summed}});
        return;
    }
    t.Columns({{"OsCis", "Osob.číslo"}, {"CisPrac", "Prac.číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"CisStred", "Středisko"},
        {"VS", "VS"}, {"DatumNarozeni", "Datum narození"}, {"RodneCislo", "Rodné číslo"}, {"DatVznikPoj", "Činnost od"},
        {"TypEL", "Typ EL"}, {"Kod", "Kod"}, {"Druh", "Druh ES"}, {"PojistenOd", "Od"}, {"PojistenDo", "Do"}, {"KdDny", "Dny"},
        {"VyloucDny", "Vyloučené doby"}, {"VymerZaklad", "Vyměřovací základ"}, {"OdecetDoby", "Doby odečet"}});
    AddMarkColumns(t, "M%1");
    t.Columns({{"RodneJmeno", "Rodné jméno"}, {"RodneMisto", "Rodné místo"}, {"Ulice", "Adresa - Ulice"}, {"Cislo", "Číslo"},
        {"Obec", "Obec"}, {"Posta", "Pošta"}, {"PSC", "PSČ"}});
}

// #Records# are stored ones: those that the user picks, or the one from which he started.
static void ChooseRecords(TacContainer& r)
{
    // ToInt lets nothing but a number into the text of the query. When not started from a single
    // record, the condition is empty and the query goes by the period and the visible employments
    // alone.
    r.Let("Wanted", r.Standalone ? "AND relId=" + QString::number(r.Value("relId").ToInt()) : QString());
    // The joins are LEFT ones so that a stored record can still be picked when its employment has
    // no row in the month PeriodTo; its number and department are then blank. The choice is kept
    // under the name Records, for queries that follow.
    r.Choose("Records", R"(
            SELECT relId, kdaCisPrac, relPrijmeni+' '+relJmeno AS Jmeno, hsCislo, kdaVS, relTyp, relZaRok, relDatumEL, eipHodnS1
            FROM relDP LEFT JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kdaId=rel_kdaId LEFT JOIN eiParams ON eipId=rel_eipId
            WHERE rel_obdId BETWEEN #PeriodFrom# AND #PeriodTo# AND rel_kdaId IN (#VisibleEmployments#) #Wanted#)",
        {{"kdaCisPrac", "Číslo"}, {"Jmeno", "Jméno"}, {"hsCislo", "HS"}, {"kdaVS", "VS"}, {"relTyp", "Typ EL"}, {"relZaRok", "Za rok"},
            {"relDatumEL", "Ze dne"}, {"eipHodnS1", "Stav"}});
}

static void Pam8921Data(TacContainer& r)
{
    r.ForPeriod();
    ChooseRecords(r);
    // One row for each stored line; a record without lines still gives one row, with empty line
    // columns. Each part of the code goes through ISNULL because in SQL a single missing part
    // would make the whole sum null.
    ReportTable& t = r.Query("ELDP", R"(
            SELECT relDP.*, L.*, CASE relpZMR WHEN 1 THEN 'Ano' END AS ZMR, rel_kdaId AS kdaId, relPrijmeni+' '+relJmeno AS JmenoSlozene, kdaHs_hsId, kdaCisPrac, kdaVS,
              hsCislo, hsNazev, eipHodnD1, eipHodnS1, ISNULL(relpKod1,'')+ISNULL(relpKod2,'')+ISNULL(relpKod3,'') AS Kod
            FROM relDP LEFT JOIN relPrubehPoj L ON relp_relId=relId LEFT JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kdaId=rel_kdaId LEFT JOIN eiParams ON eipId=rel_eipId
            WHERE relId IN (#Records#) ORDER BY relId, relpId)");
    t.Fields("Mesice:t").Persons();
    // The field has been added just above, since the query does not return it. A stored thirteenth
    // mark gives the whole year, even if the single months are blank.
    for (const ReportRow& row : t) row["Mesice"] = MarkedMonths(row, "relpM%1");
    if (r.Destination != "Preview") {
        t.Columns({{"kdaCisPrac", "Číslo"}, {"JmenoSlozene", "Jméno zaměstnance"}, {"relZaRok", "Rok"}, {"eipHodnS1", "Stav"},
            {"relTyp", "Typ EL"}, {"Kod", "Kód"}, {"ZMR", "ZMR"}, {"relpDatumOd", "Od"}, {"relpDatumDo", "Do"}, {"relpDnyCinn", "Dny"},
            {"Mesice", "Vyňaté měsíce"}, {"relpDobyVylouc", "Vyloučené doby"}, {"relpVymerZaklad", "Vyměřovací základ", Summed}});
        return;
    }
    t.Columns({{"relId", "ČísloEL"}, {"relZaRok", "Rok"}, {"eipHodnS1", "Stav"}, {"kdaCisPrac", "Prac.číslo"},
        {"relPrijmeni", "Příjmení zaměstnance"}, {"relJmeno", "Jméno zaměstnance"}, {"hsCislo", "Středisko"}, {"kdaVS", "VS"},
        {"relDatNar", "Datum narození"}, {"relRodCislo", "Rodné číslo"}, {"relRodJmeno", "Rodné jméno"}, {"relRodMisto", "Rodné místo"},
        {"relDatVznikPoj", "Činnost od"}, {"relTyp", "Typ EL"}, {"relpKod1", "Kod1"}, {"relpKod2", "Kod2"}, {"relpKod3", "Kod3"},
        {"relpZMR", "ZMR"}, {"relpDatumOd", "Od"}, {"relpDatumDo", "Do"}, {"relpDnyCinn", "Dny"}, {"relpDobyVylouc", "Vyloučené doby"},
        {"relpVymerZaklad", "Vyměřovací základ"}, {"relpDobyOdecet", "Doby odečet"}});
    AddMarkColumns(t, "relpM%1");
    t.Columns({{"relAdrUlice", "Adresa - Ulice"}, {"relAdrCislo", "Číslo"}, {"relAdrMisto", "Obec"}, {"relAdrPosta", "Pošta"},
        {"relAdrPSC", "PSČ"}, {"relAdrStat", "Stát"}});
}

// A sheet has room for three lines; a record with more goes on on the next one.
static QString SheetFields()
{
    // AddSampleSheet splits this same string, so each entry must stay one name with an optional
    // type, parted by blanks. The columns ending in _C hold the sums that FillSlot adds up.
    QString fields = "Id:i relId:i rel_rokId:i rel_obdId:i relTyp:t relOpravaZeDne:d relPrijmeni:t relJmeno:t relTitul:t relDatNar:d "
                     "relRodCislo:t relRodJmeno:t relRodMisto:t "
                     "relAdrUlice:t relAdrCislo:t relAdrMisto:t relAdrPosta:t relAdrPSC:t relAdrStat:t relDatVznikPoj:d relDatumEL:d "
                     "relpDobyVylouc_C:i relpVymerZaklad_C "
                     "relpDobyOdecet_C:i relvDruh1:t relvDatumOd1:d relvDatumDo1:d relvDruh2:t relvDatumOd2:d relvDatumDo2:d relOrgNazev:t "
                     "relOrgICO:t relOrgVariabilni:t "
                     "relOrgUlice:t relOrgCislo:t relOrgMisto:t relOrgPSC:t relOrgOSSZKod:i relOrgOSSZNazev:t kdaId:i kdaCisPrac:i "
                     "JmenoSlozene:t hsCislo:t hsNazev:t kdaVS:t";
    // The pattern is repeated for each slot with $ replaced by its number, so the second gets
    // relpKod_2 and, for May, relpM5_2. The blank at the start of each piece keeps it apart from
    // the one before.
    for (int slot = 1; slot <= kSlots; ++slot) {
        QString one = " relpKod_$:t relpZMR_$:t relpDatumOd_$:d relpDatumDo_$:d relpDnyCinn_$:i relpDobyVylouc_$:i relpVymerZaklad_$ "
                      "relpDobyOdecet_$:i";
        for (int month = 1; month <= kMarks; ++month) one += " relpM" + QString::number(month) + "_$:t";
        fields += one.replace('$', QString::number(slot));
    }
    return fields;
}

// Spreads one stored line over the columns of the given slot, counted from 1, and adds its amounts
// to the sums of that sheet. It must run once for each line, or the sums would count it twice.
static void FillSlot(const ReportRow& sheet, int slot, const ReportRow& line)
{
    const QString end = '_' + QString::number(slot);
    sheet["relpKod" + end] = line.Text("relpKod1") + line.Text("relpKod2") + line.Text("relpKod3");
    // Anything but 1, an unfilled value included, is printed as N.
    sheet["relpZMR" + end] = line.Int("relpZMR") == 1 ? "A" : "N";
    for (const char* const column : {"relpDatumOd", "relpDatumDo", "relpDnyCinn", "relpDobyVylouc", "relpVymerZaklad", "relpDobyOdecet"})
        sheet[column + end] = line[column];
    for (int month = 1; month <= kMarks; ++month) sheet["relpM" + QString::number(month) + end] = line["relpM" + QString::number(month)];
    // The sums belong to one sheet. Of a record with four lines, the first sheet sums three and
    // the second only the fourth.
    for (const char* const column : {"relpDobyVylouc", "relpVymerZaklad", "relpDobyOdecet"})
        sheet.Add(column + QString("_C"), line.Number(column));
}

static void AddSheets(TacContainer& r, ReportTable& sheets)
{
    // This must come before the queries below, which all name #Records#.
    ChooseRecords(r);
    // Lines are read for all chosen records at once and picked out by relId in the loop. The order
    // by relpId decides which line gets which slot.
    const ReportRows lines = r.Rows("SELECT * FROM relPrubehPoj WHERE relp_relId IN (#Records#) ORDER BY relpId"),
                     excluded = r.Rows("SELECT * FROM relVynetiES WHERE relv_relId IN (#Records#)");
    // Columns are renamed to those of SheetFields, so that sheets.Add can take a whole record
    // over. The employer's data are those stored for the record's own month, not for PeriodTo.
    for (const ReportRow& record : r.Rows(R"(
            SELECT relId AS Id, relZaRok AS rel_rokId, relOpravaELzeDne AS relOpravaZeDne, relDP.*, relOrganiz.*, relOrgAdrUlice AS relOrgUlice, relOrgAdrCislo AS relOrgCislo,
              relOrgAdrMisto AS relOrgMisto, relOrgAdrPSC AS relOrgPSC, rel_kdaId AS kdaId, relPrijmeni+' '+relJmeno AS JmenoSlozene, kdaCisPrac, kdaVS, hsCislo, hsNazev
            FROM relDP LEFT JOIN relOrganiz ON relOrgObdId=rel_obdId LEFT JOIN acvPracPomer ON kda_obdId=#PeriodTo# AND kdaId=rel_kdaId
            WHERE relId IN (#Records#) ORDER BY relId)")) {
        // Not const, because a record with many lines moves on to another sheet. Being added
        // before any line is looked at, a sheet exists even for a record without lines.
        ReportRow sheet = sheets.Add(record);
        for (const ReportRow& period : excluded.Where({{"relv_relId", record["relId"]}}))
            for (const char* const column : {"relvDruh1", "relvDatumOd1", "relvDatumDo1", "relvDruh2", "relvDatumOd2", "relvDatumDo2"})
                sheet[column] = period[column];
        int place = 0;
        for (const ReportRow& line : lines.Where({{"relp_relId", record["relId"]}})) {
            // The test stands before the filling, so a new sheet is begun only when there is a
            // line for it. Three lines take one sheet; with a fourth, a second sheet starts and
            // that line gets slot 1.
            if (place == kSlots) {
                sheet = sheets.Add(record);
                place = 0;
            }
            FillSlot(sheet, ++place, line);
        }
    }
}

// One with something in every place, to set a printer by
static void AddSampleSheet(ReportTable& sheets)
{
    const ReportRow row = sheets.Add();
    // The names and types come from the definition of the table itself, so a field added there
    // appears in the sample, too. An entry without a colon has an empty type and gets the large
    // amount.
    for (const QString& field : SheetFields().split(' ', Qt::SkipEmptyParts)) {
        const QString type = field.section(':', 1);
        row[field.section(':', 0, 0)] = type == "t" ? Variant("XXXXX")
            : type == "i"                           ? Variant(999)
            : type == "d"                           ? Variant(QDate::currentDate())
                                                    : Variant(9999999.);
    }
}

static void Pam893Data(TacContainer& r)
{
    if (r.Standalone) {
        // Started from one stored record, the report takes its month from that record, because
        // ChooseRecords looks for rel_obdId within the period. If no form can be set for it, the
        // procedure ends before any table is made.
        r.ForPeriod(int(r.Value("rel_obdId").ToInt()));
        if (!r.SetReportForPeriod("BFpam893")) return;
    }
    r.ForPeriod();
    // The switch is looked at only when the report comes from the selection. The sample's ids are
    // just the filler 999, so the steps that deal with persons are left out for it.
    const bool isSample = r.FromSelection && r.Value("P180").ToBool();
    ReportTable& sheets = r.Table("RELDP", SheetFields());
    if (isSample)
        AddSampleSheet(sheets);
    else {
        AddSheets(r, sheets);
        sheets.Persons();
    }
    // Turns the slots back into one row for each line, for a paper that is not bound to three
    // places. Reading them from the sheets lets the sample go the same way as real records.
    ReportTable& lines = r.Table("Prubeh", "relId:i Kod:t ZMR:t Od:d Do:d Dny:i Mesice:t Vyloucene:i Zaklad Odectene:i");
    for (const ReportRow& sheet : sheets)
        for (int slot = 1; slot <= kSlots; ++slot) {
            const QString end = '_' + QString::number(slot);
            // Slots that were not filled have no code and are passed over. The slot's ending is
            // put after %1, so for the second one MarkedMonths reads relpM1_2 to relpM13_2.
            if (!sheet.Text("relpKod" + end).isEmpty())
                lines.Add({{"relId", sheet["relId"]}, {"Kod", sheet["relpKod" + end]}, {"ZMR", sheet["relpZMR" + end]},
                    {"Od", sheet["relpDatumOd" + end]}, {"Do", sheet["relpDatumDo" + end]}, {"Dny", sheet["relpDnyCinn" + end]},
                    {"Mesice", MarkedMonths(sheet, "relpM%1" + end)}, {"Vyloucene", sheet["relpDobyVylouc" + end]},
                    {"Zaklad", sheet["relpVymerZaklad" + end]}, {"Odectene", sheet["relpDobyOdecet" + end]}});
        }
    ReportTable& papers = r.Table("Listy", sheets.Distinct("relId")); // a record that takes several sheets is one paper
    if (!isSample) papers.Persons();
    papers.Fields("Bydliste:t").Signed("Razítko a podpis zaměstnavatele");
    // simplified() drops the doubled blanks that missing parts of the address would leave.
    for (const ReportRow& paper : papers)
        paper["Bydliste"] =
            QString("%1 %2, %3 %4")
                .arg(paper.Text("relAdrUlice"), paper.Text("relAdrCislo"), paper.Text("relAdrPSC"), paper.Text("relAdrMisto"))
                .simplified();
    papers.Columns({{"relTyp", "Typ evidenčního listu"}, {"rel_rokId", "Za rok"}, {"relOpravaZeDne", "Opravuje list ze dne"},
        {"JmenoSlozene", "Pojištěnec"}, {"relRodCislo", "Rodné číslo"}, {"relDatNar", "Datum narození"}, {"relRodJmeno", "Rodné příjmení"},
        {"relRodMisto", "Místo narození"}, {"Bydliste", "Bydliště"}, {"relDatVznikPoj", "Pojištění od"},
        {"relOrgVariabilni", "Variabilní symbol zaměstnavatele"}, {"relOrgOSSZNazev", "Správa sociálního zabezpečení"},
        {"relDatumEL", "Vyhotoveno"}});
    // Joined to its paper by relId, so lines from all sheets of a record come together again, with
    // sums over the whole record.
    lines.Detail("Listy", "relId", "relId")
        .Title("Průběh pojištění")
        .Columns({{"Kod", "Kód"}, {"ZMR", "Malý rozsah"}, {"Od", "Od"}, {"Do", "Do"}, {"Dny", "Dny"}, {"Mesice", "Vyňaté měsíce"},
            {"Vyloucene", "Vyloučené doby", Summed}, {"Zaklad", "Vyměřovací základ", Summed}, {"Odectene", "Doby odečtené", Summed}});
}

// Months without a day that counts, though something was earned: somebody ought to look at them
static void Pam894Data(TacContainer& r)
{
    // Each pair holds the day columns to be added up and the words for them. The words end with a
    // semicolon and a blank because several may follow one another.
    static const std::pair<const char*, const char*> kReasons[] = {{"vkdKdNPbez+vkdKdNeplNahr+vkdKdNPhod+vkdKdNPNahrbez", "PN; "},
        {"vkdKdOCRbez", "OČR; "}, {"vkdKdZMD", "mateřská dovolená; "}, {"vkdKdDMD", "rodičovská dovolená; "},
        {"vkdKdVS", "vojenská služba; "}, {"vkdKdNeplac+vkdKdNeplacBezPoj", "neplacené volno; "}};
    QStringList reasons;
    // The words become SQL literals in single quotes, so they must not contain an apostrophe. A
    // month with both sickness and unpaid leave reads "PN; neplacené volno; ".
    for (const auto& [days, text] : kReasons)
        reasons.append("CASE WHEN " + SheetValue(days) + "<>0 THEN '" + QString(text) + "' ELSE '' END");
    r.Let("Reasons", reasons.join('+'));
    r.Let("Base", SheetValue("vkdZaklSOZ+vkdZaklSozNadMax+vkdZaklDuchPoj"));
    // A month is listed when all its insured days are excluded: 31 of 31 is, 30 of 31 is not. The
    // WHERE clause tests the stored column vkdZaklSOZ, whereas the column shown under that name is
    // #Base#, which also adds the two other bases. Whole years are searched, not single months.
    r.Query("ELVD", R"(
            SELECT kdaId, kdaCisPrac, vkd_kdaId, vkd_kdoId, vkd_obdId/100 AS ROK, vkd_obdId%100 AS MES, ISNULL(kdaDatVznikPoj,kdaDatVZPV) AS DatVznikPoj, kdaDatKonPV,
              kdoInternalName, kdoRodCislo, vkdDruhCinSoz, hsCislo, hsNazev, vkd_obdId, #Base# AS vkdZaklSOZ, vkdKdDZ, vkdKdVylouc, vkdKdNPbez, vkdKdNeplNahr, vkdKdNPhod,
              vkdKdNPNahrbez, vkdKdZMD, vkdKdDMD, vkdKdVS, vkdKdOCRbez, vkdKdNeplac, vkdKdNeplacBezPoj, #Reasons# AS Poznamka
            FROM vkdMzdList JOIN acvZamestnanci ON kda_obdId=vkd_obdId AND kdaId=vkd_kdaId
            WHERE vkd_obdId/100 BETWEEN #YearFrom# AND #YearTo# AND ISNULL(vkdZaklSOZ,0)<>0 AND vkdKdDZ>0 AND vkdKdDZ=vkdKdVylouc ORDER BY vkd_obdId)")
        .Persons({{"kdoRodCislo", "Rod.číslo"}})
        .Columns({{"kdaCisPrac", "Číslo"}, {"kdoInternalName", "Jméno zaměstnance"}, {"hsCislo", "Středisko"}, {"hsNazev", "Název HS"},
            {"kdoRodCislo", "Rodné číslo"}, {"ROK", "Rok"}, {"MES", "Měsíc"}, {"vkdZaklSOZ", "Příjem"}, {"vkdKdVylouc", "Vyloučená doba"},
            {"Poznamka", "Poznámka"}});
}

// Codes parted by blanks share one procedure. The sizes and forms of pam893 differ only in their
// layout, since the data are the same.
const ReportProcedures kPensionPapers{
    {"pam892", Pam892Data}, {"pam8921", Pam8921Data}, {"pam893A4 pam893A5 pam8931A4 pam8931A5", Pam893Data}, {"pam894", Pam894Data}};
