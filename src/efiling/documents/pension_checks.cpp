// What an office would refuse in a pension record.
#include "core/db.h"
#include "core/key_lists.h"
#include "core/query_rows.h"
#include "efiling/checks.h"
#include "efiling/documents/filing_types.h"
#include "efiling/documents/pension_records.h"

namespace {

struct AllowedCodes {
    int until;
    const char *activities, *kinds, *groups;
};
constexpr char kDigits[] = "123456789", kAllLetters[] = "ABCDEFGHIJKLMNOPQRSTUVWXYZ";
constexpr AllowedCodes kAllowedCodes[] = {
    {2011, "123456ABCDEFGHIJKLMNOPQRS", "+DMNPRV", "+S"}, {2013, nullptr, "+DMNPRV", "+S"}, {9999, nullptr, "+DPV", "+"}};

bool Has(const char* set, const QString& code) { return !code.isEmpty() && QString(set).contains(code[0]); }
bool IsBlank(const QString& text) { return text.trimmed().isEmpty(); }

class PensionCheck {
public:
    PensionCheck(const RecordValues& record, const std::vector<StoredPensionLine>& lines)
        : record_(record)
        , lines_(lines)
        , year_(int(record("relZaRok").ToInt()))
        , hasAge_(record("relDuchodVek").ToBool())
    {
    }

    std::vector<PensionFinding> Find(const std::vector<payroll::ExcludedPeriod>& excluded)
    {
        CheckHeader();
        if (year_ == 0) return found_;
        place_.clear();
        const size_t before = found_.size();
        for (const StoredPensionLine& line : lines_) {
            place_ = (year_ < payroll::kActivitiesTold ? "P  " : "") + line.activity + line.kind + line.group;
            if (line.kind.startsWith('P'))
                CheckIncomeAfterEnd(line);
            else
                CheckCourse(line, [&] { return found_.size() == before; });
            CheckCodes(line);
        }
        CheckExcluded(excluded);
        return found_;
    }

private:
    void Add(const char* text) { found_.push_back({place_, QString::fromUtf8(text)}); }
    bool Lacks(const char* column) const { return IsBlank(record_(column).ToText()); }

    void CheckHeader()
    {
        place_ = "L";
        if (Lacks("relDatNar")) Add("Neuvedeno datum narození");
        if (record_("relTyp").ToText().startsWith('5') && Lacks("relOpravaELzeDne")) Add("Neuvedeno datum opravovaného RELDP");
        if (Lacks("relRodJmeno")) Add("Neuvedeno rodné příjmení");
        if (Lacks("relRodMisto")) Add("Neuvedeno místo narození");
        if (Lacks("relAdrMisto") || Lacks("relAdrCislo")) Add("Neni uveden některý povinný údaj adresy (obec, číslo, pošta, PSČ)");
        const bool tellsCountry = year_ >= payroll::kActivitiesTold;
        if (tellsCountry && Lacks("relAdrStat")) Add("Neni uveden stát");
        if (Lacks("relAdrPSC") && (!tellsCountry || record_("relAdrStat").ToText() == "CZ")) Add("PSČ není uvedeno nebo má nesprávný tvar");
        if (year_ == 0) Add("Neni uveden rok, za který je EL sestaven");
    }

    // What was paid after the end has no dates.
    void CheckIncomeAfterEnd(const StoredPensionLine& line)
    {
        if (!line.from.isNull() || !line.to.isNull()) Add("Chybně vyplněný časový údaj - zúčtování příjmů (průběh činnosti)");
        if (line.base == 0) Add("Neuveden povinný údaj u příjmů (Vyměřovací základ)");
        if (line.days != 0 || line.excluded != 0 || line.deducted != 0 || !std::ranges::all_of(line.marks, IsBlank))
            Add("Vyplněny povinně prázdné údaje");
    }

    // Each step runs only while no line has a fault.
    void CheckCourse(const StoredPensionLine& line, const std::function<bool()>& isClean)
    {
        if (line.from.isNull() && line.to.isNull())
            Add("Nevyplněn časový údaj (průběh činnosti)");
        else if (line.from.isNull() || line.to.isNull())
            Add("Neúplně vyplněný časový interval (průběh činnosti)");
        if (isClean() && line.to < line.from) Add("Chybně vyplněný časový interval (průběh činnosti)");
        if (!isClean()) return;
        if (!first_)
            first_ = &line;
        else if (line.from < first_->to)
            Add("Doby se překrývají (průběh činnosti)");
        if (!isClean()) return;
        const int length = int(line.from.daysTo(line.to)) + 1;
        if (line.days > length) Add("Počet započtených dnů je vyšší než počet dnů v intervalu");
        if (!isClean()) return;
        const int marked = CheckMarks(line);
        if (isClean() && marked > 0) CheckDays(line, length - marked, length);
        CheckExcludedDays(line, length);
    }

    int CheckMarks(const StoredPensionLine& line) // answers the days of the marked months
    {
        int marked = 0;
        for (int month = 1; month <= 12; ++month) {
            const QString& mark = line.marks[size_t(month - 1)];
            if (IsBlank(mark)) continue;
            const QDate first(year_, month, 1), last = first.addMonths(1).addDays(-1);
            const int inside = int(std::max(first, line.from).daysTo(std::min(last, line.to))) + 1;
            if (mark != "X")
                Add("Odečtený měsíc má jiný znak než písmeno X");
            else if (inside <= 0)
                Add("Odečtený měsíc mimo časový interval");
            else
                marked += inside;
        }
        const QString& whole = line.marks[12];
        if (!IsBlank(whole) && whole != "X") Add("Odečtený měsíc má jiný znak než písmeno X");
        if (whole == "X" && (line.from.month() != 1 || line.to.month() != 12)) // the first and the last one may be begun
            Add("Odečtený měsíc mimo časový interval");
        if (whole == "X" && line.days != 0) Add("Chybný počet započtených dnů");
        return marked;
    }

    void CheckDays(const StoredPensionLine& line, int counted, int length)
    {
        const bool isOther = (line.activity > "2" && line.activity != "9") || line.group.startsWith('S');
        const bool isWrong = (isOther && line.excluded == 0 && line.days != counted)
            || (isOther && line.deducted != 0 && length - line.deducted != line.days) || (line.deducted == 0 && line.days != counted);
        if (isWrong) Add("Chybný počet započtených dnů");
    }

    void CheckExcludedDays(const StoredPensionLine& line, int length)
    {
        const bool isBehindAge = line.kind.startsWith('D'), isWholeYear = line.marks[12] == "X";
        if (line.excluded > line.days && !isBehindAge && !(line.group.startsWith('S') && isWholeYear))
            Add("Počet vyloučených dnů je vyšší než počet započtených dnů");
        const StoredPensionLine* const next = &line == &lines_.back() ? nullptr : &line + 1;
        const bool isBeforeAge = hasAge_ && !isBehindAge && next && next->kind.startsWith('D') && next->days > 0;
        const bool isAllExcluded = !hasAge_ && !isBehindAge && line.days > 0 && line.days == line.excluded;
        const bool isAllDeducted = isBehindAge && line.days == 0 && line.deducted == line.excluded;
        if (line.base != 0 && (isBeforeAge || isAllExcluded || isAllDeducted)) Add("Uveden vyměřovací základ");
        if (!isBehindAge && line.deducted != 0)
            Add("Chyba ve dnech odečtených po důchodovém věku");
        else if (isBehindAge && line.deducted < line.excluded)
            Add("Dny odečtu po důchodovém věku jsou nižší než vyloučené dny");
        else if (isBehindAge && line.days > length)
            Add("Chyba v započtených dnech po dosažení důch. věku");
    }

    void CheckCodes(const StoredPensionLine& line)
    {
        if (line.group.size() > 1) Add("Počet dnů neodpovídá intervalu (kód 3 s otazníkem)");
        if (year_ < payroll::kActivitiesTold) {
            if (line.group.startsWith('S') && Has("489", line.activity)) Add("Nepovolená kombinace kod1 a kod3='S' ");
            return;
        }
        const AllowedCodes& allowed = *std::ranges::find_if(kAllowedCodes, [&](const AllowedCodes& codes) { return year_ <= codes.until; });
        const bool knowsActivity =
            allowed.activities ? Has(allowed.activities, line.activity) : Has(kDigits, line.activity) || Has(kAllLetters, line.activity);
        const auto refuse = [&](const char* text, const QString& code) { Add((text + code).toUtf8()); };
        if (!knowsActivity) refuse("nepovolený kod 1 - ", line.activity);
        if (!Has(allowed.kinds, line.kind)) refuse("nepovolený kod 2 - ", line.kind);
        if (!Has(allowed.groups, line.group)) refuse("nepovolený kod 3 - ", line.group);
        const bool isPRS = Has("PRS", line.activity);
        if ((isPRS && line.kind == "P") || ((isPRS || Has("ABCDEFGHIJKL", line.activity)) && line.kind == "R"))
            Add("nepovolená kombinace kodu 1 a kodu 2  ");
        if (year_ < 2014 && isPRS && !line.group.startsWith('S')) Add("nepovolená kombinace kodu 1 a kodu 3  ");
    }

    void CheckExcluded(const std::vector<payroll::ExcludedPeriod>& excluded)
    {
        place_ = "V";
        if (std::ranges::any_of(excluded, [](const payroll::ExcludedPeriod& period) { return period.to < period.from; }))
            Add("Chybně vyplněný časový interval (průběh C,V,M)");
        if (excluded.size() > 1 && excluded[1].from < excluded[0].to) Add("Doby se překrývají (průběh C,V,M)");
    }

    const RecordValues& record_;
    const std::vector<StoredPensionLine>& lines_;
    const int year_;
    const bool hasAge_;
    const StoredPensionLine* first_ = nullptr;
    QString place_;
    std::vector<PensionFinding> found_;
};

// What belongs to many records, in one reading of each table
struct Belongings {
    std::vector<StoredPensionLine> lines;
    std::vector<payroll::ExcludedPeriod> excluded;
};

QDate DayOf(const Variant& value) { return value.IsNull() ? QDate() : value.ToDate(); }

std::map<int, Belongings> ReadBelongings(const std::vector<int>& records)
{
    std::map<int, Belongings> all;
    const QString keys = KeyTexts(records).join(',');
    QueryRows rows(
        "SELECT * FROM relPrubehPoj WHERE relp_relId IN (" + keys + ") ORDER BY relp_relId, relpDatumOd, relpKod1, relpKod2, relpKod3");
    constexpr const char* kMarks[] = {"relpM1", "relpM2", "relpM3", "relpM4", "relpM5", "relpM6", "relpM7", "relpM8", "relpM9", "relpM10",
        "relpM11", "relpM12", "relpM13"};
    while (rows.Next()) {
        StoredPensionLine line{rows.Text("relpKod1"), rows.Text("relpKod2"), rows.Text("relpKod3"), rows.Bool("relpZMR"),
            DayOf(rows["relpDatumOd"]), DayOf(rows["relpDatumDo"]), rows.Int("relpDnyCinn"), rows.Int("relpDobyVylouc"),
            rows.Int("relpDobyOdecet"), rows.Number("relpVymerZaklad")};
        for (size_t i = 0; i < line.marks.size(); ++i) line.marks[i] = rows.Text(kMarks[i]);
        all[rows.Int("relp_relId")].lines.push_back(std::move(line));
    }
    QueryRows periods("SELECT * FROM relVynetiES WHERE relv_relId IN (" + keys + ") ORDER BY relvId");
    while (periods.Next()) {
        std::vector<payroll::ExcludedPeriod>& excluded = all[periods.Int("relv_relId")].excluded;
        excluded.push_back({periods.Text("relvDruh1"), DayOf(periods["relvDatumOd1"]), DayOf(periods["relvDatumDo1"])});
        if (!periods["relvDatumOd2"].IsNull())
            excluded.push_back({periods.Text("relvDruh2"), DayOf(periods["relvDatumOd2"]), DayOf(periods["relvDatumDo2"])});
    }
    return all;
}

void AddFindings(FilingFindings& findings, const RecordValues& record, const Belongings& own)
{
    for (const PensionFinding& found : FindPensionFaults(record, own.lines, own.excluded)) findings.Add(found.text, found.place);
}

}

std::vector<PensionFinding> FindPensionFaults(
    const RecordValues& record, const std::vector<StoredPensionLine>& lines, const std::vector<payroll::ExcludedPeriod>& excluded)
{
    return PensionCheck(record, lines).Find(excluded);
}

void CheckPensionRecord(const RecordValues& record, FilingFindings& findings)
{
    const int key = int(record("relId").ToInt());
    AddFindings(findings, record, ReadBelongings({key})[key]);
}

void CheckPensionRecords(const std::vector<int>& records)
{
    const FilingType& type = LookupFilingType("RELDP");
    std::map<int, Belongings> own = ReadBelongings(records);
    FilingFindings findings(type);
    FilingRecords rows(type, records);
    const RecordValues record = [&](const char* column) { return rows[QString::fromLatin1(column)]; };
    while (rows.Next()) {
        findings.Begin(rows.Key(), int(rows["rel_obdId"].ToInt()));
        AddFindings(findings, record, own[rows.Key()]);
    }
    GetDB().RunInTransaction([&] {
        findings.Store();
        findings.MarkRecords();
        return true;
    });
}

bool IsEmployerComplete(const RecordValues& employer)
{
    constexpr const char* kNeeded[] = {"relOrgNazev", "relOrgVariabilni", "relOrgAdrCislo", "relOrgAdrMisto", "relOrgAdrPSC"};
    return std::ranges::none_of(kNeeded, [&](const char* column) { return IsBlank(employer(column).ToText()); });
}
