#include "reports/manager/report_offer.h"
#include "core/app.h"
#include "core/query_rows.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/report_settings.h"
#include "payroll/registers/shared_data.h"
#include <algorithm>

namespace {

constexpr int kPayrollGroup = 20, kPlantsGroup = 50; // skId
enum ParameterId { PeriodFromId = 40, YearFromId = 41, PeriodToId = 50, YearToId = 51, CopiesId = 250 };
constexpr char kMissingText[] = "<neuvádět>";

// Which periods a report offers, and which one stands there at first. Without a line of its own it is the last line.
enum class LastPeriod { OfReport, Current, Next, Today };
enum class FirstChoice { Newest, Current, Next, Calculated, LastClosed, EndOfClosedYear };
struct PeriodRule {
    const char* reports; // "pam610*": all that begin so
    const char* condition; // nullptr: all periods that there are
    LastPeriod last = LastPeriod::OfReport;
    FirstChoice first = FirstChoice::Calculated;
};
constexpr PeriodRule kPeriodRules[] = {
    {"pam601", nullptr, LastPeriod::OfReport, FirstChoice::Current},
    {"pam610*", "", LastPeriod::OfReport, FirstChoice::Next},
    {"pam611*", "", LastPeriod::Current},
    {"pam6191", "", LastPeriod::Today, FirstChoice::Newest},
    {"pam619*", "", LastPeriod::OfReport, FirstChoice::Newest},
    {"pam602 pam603 pam650 pam700", " AND obdStav=2 OR obdAktualni=1", LastPeriod::OfReport, FirstChoice::Newest},
    {"pam682*", " AND obdStav=2", LastPeriod::OfReport, FirstChoice::Newest},
    {"pam7295", "", LastPeriod::Next, FirstChoice::Current},
    {"pam871 pam8701", " AND obdStav>0", LastPeriod::OfReport, FirstChoice::EndOfClosedYear},
    {"pam873", " AND obdStav>0", LastPeriod::OfReport, FirstChoice::LastClosed},
    {"*", " AND obdStav>0"},
};

const PeriodRule& FindPeriodRule(const QString& report)
{
    return *std::ranges::find_if(kPeriodRules, [&](const PeriodRule& rule) {
        const QStringList codes = QString::fromLatin1(rule.reports).split(' ');
        return std::ranges::any_of(codes, [&](const QString& code) {
            return code.endsWith('*') ? report.startsWith(code.chopped(1), Qt::CaseInsensitive)
                                      : report.compare(code, Qt::CaseInsensitive) == 0;
        });
    });
}

std::vector<ReportOption> ReadOptions(const QString& sql, const std::vector<SqlParameter>& parameters = {})
{
    const SqlResult found = GetDB().Run(sql, parameters);
    std::vector<ReportOption> options;
    for (int row = 0; row < found.sets.at(0).Rows(); ++row)
        options.push_back({found.sets[0].At(row, 0).ToInt(), found.sets[0].At(row, 1).ToText()});
    return options;
}

int ReadNumber(const char* sql) { return int(GetDB().Value(sql).ToInt()); }

// Makes the parameters of one report as they are before anybody has chosen anything.
class ParameterMaker {
public:
    explicit ParameterMaker(const QString& report);
    ReportParameters Make();

private:
    void Fill(ReportParameter& parameter);
    void FillNumber(ReportParameter& parameter) const;
    void FillPeriod(ReportParameter& parameter);
    void OfferFirst(ReportParameter& parameter, std::vector<ReportOption> options) const;
    void ReadPeriods();
    int WantedPeriod() const;
    int To(int fallback) const { return to_ ? to_ : fallback; }

    QString report_;
    int group_ = 0, from_ = 0, to_ = 0;
    std::vector<ReportOption> periods_; // the newest first
    int period_ = 0;
};

ParameterMaker::ParameterMaker(const QString& report)
    : report_(report)
{
    QueryRows row("SELECT ses_skId,sesObdobiOd,sesObdobiDo FROM sesSestavy WHERE ses_repId=@report", {{"report", report}});
    if (!row.Next()) return;
    group_ = row.Int("ses_skId");
    from_ = row.Int("sesObdobiOd");
    to_ = row.Int("sesObdobiDo");
}

void ParameterMaker::ReadPeriods()
{
    const PeriodRule& rule = FindPeriodRule(report_);
    const int current = ShdGlob().CurrentPeriod().obdId;
    int last = To(kLastObdobi);
    if (rule.last == LastPeriod::Current) last = std::min(last, current);
    if (rule.last == LastPeriod::Next) last = std::min(last, IncObdobi(current, 1));
    if (rule.last == LastPeriod::Today) last = std::min(last, DateToObdobi(QDate::currentDate()));
    const bool isOfPlants = group_ == kPlantsGroup;
    QString sql = isOfPlants ? "FROM (SELECT DISTINCT vkd_obdId AS obdId FROM Gvkdmzdlist) T" : "FROM cisObdobi";
    if (rule.condition)
        sql += QStringLiteral(" WHERE obdId BETWEEN %1 AND %2%3")
                   .arg(from_ ? from_ : kFirstObdobi)
                   .arg(last)
                   .arg(QLatin1StringView(isOfPlants ? "" : rule.condition));
    periods_ = ReadOptions("SELECT obdId, RIGHT(obdId,2)+' / '+LEFT(obdId,4) AS Obdobi " + sql + " ORDER BY obdId DESC");
    if (periods_.empty()) return;
    const int wanted = WantedPeriod();
    const bool isOffered = std::ranges::any_of(periods_, [&](const ReportOption& one) { return one.value.ToInt() == wanted; });
    period_ = isOffered ? wanted : int(periods_.front().value.ToInt());
}

int ParameterMaker::WantedPeriod() const
{
    switch (FindPeriodRule(report_).first) {
    case FirstChoice::Newest: return 0;
    case FirstChoice::Current: return ShdGlob().CurrentPeriod().obdId;
    case FirstChoice::Next: return IncObdobi(ShdGlob().CurrentPeriod().obdId, 1);
    case FirstChoice::LastClosed: return ShdGlob().LastClosedPeriod().obdId;
    case FirstChoice::EndOfClosedYear:
        return ReadNumber("SELECT MAX(obdId) FROM cisObdobi WHERE obd_rokId=(SELECT MAX(rokId) FROM cisRok WHERE rokUzavreno=1)");
    case FirstChoice::Calculated: break;
    }
    if (GetApp().IsBuiltInAdmin()) return 0;
    return ReadNumber("SELECT MAX(obdId) FROM cisObdobi WHERE obdStav>0 AND (obdVypocetOd<obdVypocetDo OR GETDATE()>obdDatKon)");
}

void ParameterMaker::OfferFirst(ReportParameter& parameter, std::vector<ReportOption> options) const
{
    parameter.options = std::move(options);
    if (!parameter.options.empty()) parameter.value = parameter.options.front().value;
}

void ParameterMaker::FillNumber(ReportParameter& parameter) const
{
    parameter.value = 0;
    if (parameter.id == YearFromId || parameter.id == YearToId) parameter.value = ShdGlob().CurrentPeriod().year;
    if (parameter.id == CopiesId) {
        parameter.value = 2;
        parameter.least = 1;
    }
}

void ParameterMaker::FillPeriod(ReportParameter& parameter)
{
    if (periods_.empty()) ReadPeriods();
    parameter.options = periods_;
    if (periods_.empty()) return;
    parameter.value = period_;
    if (group_ != kPayrollGroup || parameter.id != PeriodFromId) return;
    for (const ReportOption& one : periods_) // from the year's first month that is offered
        if (one.value.ToInt() / 100 == period_ / 100) parameter.value = one.value;
}

void ParameterMaker::Fill(ReportParameter& parameter)
{
    switch (parameter.type.toLatin1()) {
    case 'C': parameter.value = report_.compare("pam7552", Qt::CaseInsensitive) == 0 ? "100" : "111"; break;
    case 'D': parameter.value = QDate::currentDate(); break;
    case 'G': OfferFirst(parameter, {{"<vše>", "<vše>"}, {"Dělníci", "Dělníci"}, {"THP", "THP"}}); break;
    case 'L': parameter.value = false; break;
    case 'N': FillNumber(parameter); break;
    case 'O': FillPeriod(parameter); break;
    case 'R':
        OfferFirst(parameter,
            ReadOptions("SELECT srId,srPopis FROM sesRazeni INNER JOIN sesRepRazeni ON ses_srId=srId WHERE ses_repId=@report ORDER BY CASE "
                        "WHEN LOWER(srRadit) LIKE 'idxhs%' THEN 1 WHEN LOWER(srRadit) LIKE 'idxvs%' THEN 2 WHEN LOWER(srRadit) LIKE "
                        "'idxcisloprac%' OR LOWER(srRadit) LIKE 'idxjmeno%' THEN 3 ELSE 4 END,srId",
                {{"report", report_}}));
        break;
    case 'U':
        OfferFirst(parameter,
            ReadOptions("SELECT rokId,CONVERT(varchar(4),rokId) FROM cisRok WHERE rokUzavreno=1 AND rokId BETWEEN @from AND @to ORDER BY "
                        "rokId DESC",
                {{"from", from_ ? from_ : kFirstObdobi / 100}, {"to", To(kLastObdobi / 100)}}));
        break;
    case 'Z':
        parameter.options = ReadOptions("SELECT kdoId,kdoInternalName FROM kdOsoba WHERE kdoKontOsoba=1 ORDER BY kdoInternalName");
        parameter.value = parameter.options.size() == 1 ? parameter.options.front().value : Variant(0);
        parameter.options.insert(parameter.options.begin(), {0, QString::fromUtf8(kMissingText)});
        break;
    default: parameter.value = QString(); break;
    }
}

ReportParameters ParameterMaker::Make()
{
    ReportParameters made{.report = report_};
    for (QueryRows row("SELECT spId,spKod,spNazev,spTyp,spUkladat FROM sesParametry INNER JOIN sesRepParams ON "
                       "ses_paramId=spId WHERE ses_repId=@report ORDER BY spId",
             {{"report", report_}});
         row.Next();) {
        ReportParameter parameter{.id = row.Int("spId"),
            .code = row.Text("spKod"),
            .name = row.Text("spNazev"),
            .type = row.Text("spTyp").at(0),
            .isStorable = row.Bool("spUkladat")};
        Fill(parameter);
        parameter.first = parameter.value;
        if ((parameter.type == 'O' || parameter.type == 'U') && parameter.options.empty()) made.canRun = false;
        made.all.push_back(std::move(parameter));
    }
    return made;
}

// What was stored, as the parameter's type. Null: it can't be used any more.
Variant ReadStored(const ReportParameter& parameter, const QString& text)
{
    const Variant stored(text);
    DateTime date;
    qint64 number = 0;
    switch (parameter.type.toLatin1()) {
    case 'D': return stored.ReadDateTime(date) ? Variant(date) : Variant();
    case 'L': return stored.ToBool();
    case 'C':
    case 'G':
    case 'K': return stored;
    case 'Z':
        if (!stored.ReadInt(number)) return 0;
        break;
    default:
        if (!stored.ReadInt(number)) return {};
    }
    const bool isList = parameter.type != 'N';
    const auto isIt = [&](const ReportOption& one) { return one.value.ToInt() == number; };
    return isList && std::ranges::none_of(parameter.options, isIt) ? Variant() : Variant(number);
}

}

const char* OfferField(ReportOffer offer) { return offer == ReportOffer::Own ? "srpVyber" : "sesVyber"; }

QString OfferedReportsSQL(ReportOffer offer)
{
    const bool isOwn = offer == ReportOffer::Own;
    return QStringLiteral("SELECT sesID,ses_repId,ses_skId,skNazev,DocName,sesObdobiText,%1 FROM sesSestavy INNER JOIN Reports ON "
                          "repReportName=ses_repId INNER JOIN sesSkupiny ON skId=ses_skId%2 WHERE sesValid<>0 AND ses_skId%3%4 ORDER BY "
                          "ses_skId,ses_repId")
        .arg(isOwn ? "srp_repId,srp_usgId,srpVyber" : "sesVyber",
            isOwn ? " INNER JOIN sesRepPrava ON srp_repId=ses_repId AND srp_usgId=" + GetDB().FormatString(GetApp().GetUserID())
                  : QString(),
            offer == ReportOffer::Plants ? "=" : "<>", QString::number(kPlantsGroup));
}

ReportParameters ReadReportParameters(const QString& report) { return ParameterMaker(report).Make(); }

bool ReportParameter::IsTime() const { return QStringView(u"DOU").contains(type) || id == YearFromId || id == YearToId; }

const ReportParameter* ReportParameters::Find(int id) const
{
    const auto found = std::ranges::find(all, id, &ReportParameter::id);
    return found == all.end() ? nullptr : &*found;
}

void ReportParameters::Set(int id, const Variant& value)
{
    for (ReportParameter& parameter : all)
        if (parameter.id == id) parameter.value = value;
}

bool ReportParameters::Renew()
{
    ReportParameters now = ReadReportParameters(report);
    const auto isSame = [](const ReportParameter& one, const ReportParameter& other) {
        return one.options == other.options && one.first.IsSame(other.first);
    };
    if (std::ranges::equal(now.all, all, isSame)) return false;
    for (ReportParameter& parameter : now.all) {
        const ReportParameter* const chosen = Find(parameter.id);
        const auto isIt = [&](const ReportOption& one) { return one.value.IsSame(chosen->value); };
        if (chosen && !chosen->value.IsSame(chosen->first) && (parameter.options.empty() || std::ranges::any_of(parameter.options, isIt)))
            parameter.value = chosen->value;
    }
    *this = std::move(now);
    return true;
}

bool ReportParameters::IsAnyStorable() const { return std::ranges::any_of(all, &ReportParameter::isStorable); }

std::vector<ReportOption> ReportParameters::Options(const ReportParameter& parameter) const
{
    const bool isFrom = parameter.id == PeriodFromId;
    const ReportParameter* const other = isFrom ? Find(PeriodToId) : parameter.id == PeriodToId ? Find(PeriodFromId) : nullptr;
    std::vector<ReportOption> options = parameter.options;
    if (other)
        std::erase_if(options, [&](const ReportOption& one) {
            return isFrom ? one.value.ToInt() > other->value.ToInt() : one.value.ToInt() < other->value.ToInt();
        });
    return options;
}

QString ReportParameters::WhyRefused(const ReportParameter& parameter, const Variant& value) const
{
    if (parameter.type == 'D' && value.IsEmpty()) return QStringLiteral("Chybné datum");
    const ReportParameter* const other = parameter.id == YearFromId ? Find(YearToId)
        : parameter.id == YearToId                                  ? Find(YearFromId)
                                                                    : nullptr;
    if (!other) return {};
    const qint64 year = value.ToInt(), bound = other->value.ToInt();
    if (parameter.id == YearFromId ? year <= bound : year >= bound) return {};
    return QStringLiteral("Mimo povolený rozsah (hodnota nesmí být %1 než %2)!")
        .arg(parameter.id == YearFromId ? QStringLiteral("větší") : QStringLiteral("menší"))
        .arg(bound);
}

void ReportParameters::Load()
{
    const IniFile file = GetReportsIni();
    for (ReportParameter& parameter : all) {
        const QString id = QString::number(parameter.id), key = "spTyp_" + (parameter.type + id);
        const bool isSame =
            file.ReadInteger(report, "spId" + id) == parameter.id && file.ReadString(report, "spTyp" + id) == parameter.type;
        if (!parameter.isStorable || !isSame || !file.ValueExists(report, key)) continue;
        if (const Variant stored = ReadStored(parameter, file.ReadString(report, key)); !stored.IsNull()) parameter.value = stored;
    }
}

void ReportParameters::Save() const
{
    IniFile::Change(GetReportsIni().FileName(), [this](IniFile& file) {
        file.EraseSection(report);
        for (const ReportParameter& parameter : all) {
            if (!parameter.isStorable) continue;
            const QString id = QString::number(parameter.id);
            file.WriteString(report, "spId" + id, id);
            file.WriteString(report, "spTyp" + id, parameter.type);
            file.WriteString(report, "spTyp_" + (parameter.type + id), parameter.value.ToText());
        }
    });
}

void ReportParameters::Forget(const QString& report)
{
    IniFile::Change(GetReportsIni().FileName(), [&](IniFile& file) { file.EraseSection(report); });
}
