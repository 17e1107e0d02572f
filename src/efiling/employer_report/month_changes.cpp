#include "efiling/employer_report/month_changes.h"
#include "core/query_rows.h"
#include "efiling/employer_report/monthly_report.h"
#include "payroll/calc/inputs.h"
#include <QRegularExpression>
#include <cmath>

using payroll::InsuredPeriod;
using payroll::MonthlyForm;
using payroll::ReportedDependant;

namespace {

constexpr QLatin1Char kBetween('\x1f'), kBetweenRows('\x1e'); // nobody types them

// Elements as clerks call them; others are called by their numbers, which the screen shows as well.
constexpr std::pair<const char*, const char*> kNames[] = {{"10477", "vyměřovací základ"}, {"10535", "zdanitelný příjem"},
    {"10297", "zdanitelný příjem"}, {"10307", "zdanitelný příjem"}, {"10053", "jméno"}, {"10054", "jméno"}, {"10056", "datum narození"},
    {"10223", "datum nástupu"}, {"10355", "datum ukončení"}, {"10366", "vyloučené dny"}, {"jmhvo", "vyživované osoby"}};

struct AsText { // the same before and after the database; most are 0
    static QString Whole(qint64 value) { return value == 0 ? QString() : QString::number(value); }
    QString operator()(int value) const { return Whole(value); }
    QString operator()(bool value) const { return Whole(value); }
    QString operator()(double value) const { return Whole(std::llround(value * 100)); }
    QString operator()(const QString& value) const { return value; }
    QString operator()(const auto& day) const { return day.toString(Qt::ISODate); }
    template <typename T> QString operator()(const std::optional<T>& value) const { return value ? (*this)(*value) : QString(); }
};

template <typename Row> const auto& Elements()
{
    static const std::vector<const payroll::Column<Row>*> elements = [] {
        static const QRegularExpression element("[0-9]{5}|^jmhvo[A-Z]"); // other columns are ours
        std::vector<const payroll::Column<Row>*> found;
        for (const payroll::Column<Row>& column : payroll::RowInfo<Row>::columns)
            if (column.source != payroll::ColumnSource::Identity && QString(column.name).contains(element) && !IsTyped(column.name))
                found.push_back(&column);
        return found;
    }();
    return elements;
}

// "jmhza10477=2500000": each element that isn't empty. A later version of the program may know more of them.
template <typename Row> void Add(QStringList& contents, std::span<const Row> rows)
{
    for (const payroll::Column<Row>* const element : Elements<Row>()) {
        QStringList values;
        for (const Row& row : rows) values.append(element->Visit(row, AsText{}));
        if (!values.join(QString()).isEmpty()) contents.append(element->name + ('=' + values.join(kBetweenRows)));
    }
}

std::map<QString, QString> ValuesIn(const QString& contents)
{
    std::map<QString, QString> values;
    for (const QString& element : contents.split(kBetween)) values[element.section('=', 0, 0)] = element.section('=', 1);
    return values;
}

QString NameOf(const QString& column)
{
    const auto* const known = std::ranges::find_if(kNames, [&](const auto& name) { return column.contains(name.first); });
    return known == std::end(kNames) ? column.mid(column.indexOf('1'), 5) : QString::fromUtf8(known->second);
}

struct StoredReport {
    const QString which;
    std::vector<MonthlyForm> forms;
    payroll::Table<InsuredPeriod, &InsuredPeriod::jmhe_jmhzId> periods;
    payroll::Table<ReportedDependant, &ReportedDependant::jmhvo_kdoId> dependants;

    explicit StoredReport(int period, int form = 0) // or only this one
        : which("jmhz_obdId=@period" + (form > 0 ? QStringLiteral(" AND jmhzId=%1").arg(form) : QString()))
        , forms(ReadRows<MonthlyForm>(which, period))
        , periods(ReadRows<InsuredPeriod>("jmhe_jmhzId IN (SELECT jmhzId FROM jmhMesZec WHERE " + which + ") ORDER BY jmheId", period))
        , dependants(ReadRows<ReportedDependant>("jmhvo_obdId=@period ORDER BY jmhvoId", period))
    {
    }
    QString Contents(const MonthlyForm& form) const { return ContentsOf(form, periods.Of(form.jmhzId), dependants.Of(form.jmhz_kdoId)); }
};

}

bool IsTyped(const QString& column)
{
    return column.startsWith("jmhzr") ? column != "jmhzr10454" : column == "jmhza10263" || column == "jmhza10264" || column == "jmhza10410";
}

QString ContentsOf(const MonthlyForm& form, std::span<const InsuredPeriod> periods, std::span<const ReportedDependant> dependants)
{
    QStringList contents;
    Add(contents, std::span(&form, 1));
    Add(contents, periods);
    Add(contents, form.jmhza10495 ? dependants : std::span<const ReportedDependant>());
    return contents.join(kBetween);
}

std::map<int, QStringList> FindOutdated(int period, int form)
{
    const StoredReport stored(period, form);
    const int person = form > 0 && !stored.forms.empty() ? stored.forms.front().jmhz_kdoId : 0;
    std::map<int, QString> contents; // by employment, as the month is now
    for (const MadeForm& made : MakeReport(period, {}, person).forms) contents[made.form.jmhz_kdaId] = made.form.jmhzSestaveno;
    std::map<int, QStringList> outdated;
    for (const MonthlyForm& one : stored.forms) {
        const auto made = contents.find(one.jmhz_kdaId);
        if (made == contents.end()) outdated[one.jmhzId] = {QStringLiteral("zaměstnanec se už nehlásí")};
        if (made == contents.end() || made->second == one.jmhzSestaveno) continue;
        std::map<QString, QString> now = ValuesIn(made->second), then = ValuesIn(one.jmhzSestaveno), told = ValuesIn(stored.Contents(one));
        for (const auto& [column, value] : then) now.try_emplace(column);
        QStringList named, numbers;
        for (const auto& [column, value] : now) {
            if (value == then[column] || value == told[column]) continue;
            const QString name = NameOf(column);
            (name[0].isDigit() ? numbers : named).append(name);
        }
        named.removeDuplicates();
        if (!named.isEmpty() || !numbers.isEmpty()) outdated[one.jmhzId] = named.isEmpty() ? numbers : named;
    }
    return outdated;
}

bool IsSummaryCorrected(int period)
{
    QueryRows summary("SELECT * FROM jmhSouhrn WHERE jmhs_obdId=@period", {{"period", period}});
    if (!summary.Next()) return false;
    std::map<QString, Variant> sums = ComputeSummary(period);
    for (auto& [column, sum] : sums) sum = summary[column.toStdString()];
    return SumsAsText(sums) != summary.Text("jmhsZMesice");
}

std::vector<int> FindCorrected(int period)
{
    const StoredReport stored(period);
    std::vector<int> corrected;
    for (const MonthlyForm& form : stored.forms)
        if (stored.Contents(form) != form.jmhzSestaveno) corrected.push_back(form.jmhzId);
    return corrected;
}
