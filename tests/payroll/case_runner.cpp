/*
 * Plays payroll cases against a real database and reports every difference as a line of text with
 * file and line number. Run opens a transaction, RunMonth fills in the month's rows, runs the
 * monthly check, the payroll or both, and hands the result to a Judge, which compares it with the
 * expectations. Later months go through Close first and stay in the same transaction, so they
 * build on what the month before left. An empty list means that all came out, and the first month
 * with faults ends the case.
 */
#include "case_runner.h"
#include "core/new_database.h"
#include "payroll/calc/rounding.h"
#include "payroll/calc/run.h"
#include <cmath>
#include <testkit.h>

namespace cases {

namespace {
struct Observer : payroll::RunObserver {
    // The start question must match in full, the closing one only by its beginning, so the rest of
    // its text may vary. Any other question is answered with no.
    bool Ask(const QString& question) override
    {
        return question == QString::fromUtf8(payroll::kStartQuestion)
            || question.startsWith(QStringLiteral("Opravdu chcete provést uzávěrku"));
    }
    bool AskWarning(const QString&) override { return true; } // a month that isn't over yet
};

// A total over payslip lines: the codes from..to of each range, added or taken off.
struct TotalRange {
    // Both ends belong to the range, as SumOf puts them into a BETWEEN.
    int from, to, sign;
};
struct Total {
    const char* name;
    std::vector<TotalRange> ranges;
};

// The signs follow how lines are stored: a line of -500 under 7106 counts as a bonus of 500. As
// "net" takes off 7000..7199, the same line raises it: 30000 under 1310, 2130 under 7000 and -500
// under 7106 give 28370.
const std::vector<Total>& Totals()
{
    static const std::vector<Total> totals{
        {"gross", {{1100, 3099, 1}, {3500, 4999, 1}}}, // without compensation in sickness
        {"sick-pay", {{3100, 3199, 1}}},
        {"social", {{7000, 7009, 1}}},
        {"health", {{7010, 7019, 1}}},
        {"tax", {{7100, 7105, 1}, {7110, 7119, 1}}}, // after reliefs
        {"bonus", {{7106, 7106, -1}}},
        {"net", {{1100, 5279, 1}, {5281, 5999, 1}, {7000, 7199, -1}}},
        {"deductions", {{7200, 7899, 1}}},
        {"pay", {{7900, 7909, 1}}},
        {"employer-social", {{8500, 8509, 1}}},
        {"employer-health", {{8510, 8519, 1}}},
    };
    return totals;
}

// The values are SQL literals already, so they are joined into the statement without quoting. A
// row that the database refuses ends the case with an exception, not with an entry in the list of
// faults.
void Insert(Database& database, const CaseRow& row, const QString& file)
{
    QString text;
    // A key turns the row into a change: key a with a=1 and b=2 gives "SET b=2 WHERE a=1". At
    // least one column besides the key is needed, or the SET list stays empty.
    if (!row.key.isEmpty()) {
        QStringList changes;
        for (auto value = row.values.begin(); value != row.values.end(); ++value)
            if (value.key() != row.key) changes.append(value.key() + '=' + value.value());
        // One call with all four strings fills the places in a single pass, so a "%1" inside a
        // value is left alone.
        text = QStringLiteral("UPDATE %1 SET %2 WHERE %3=%4").arg(row.table, changes.join(','), row.key, row.values[row.key]);
    } else {
        // QMap returns keys and values in the same order, so each column meets its own value.
        text = QStringLiteral("INSERT INTO %1 (%2) VALUES (%3)").arg(row.table, row.values.keys().join(','), row.values.values().join(','));
        // These tables number their rows themselves and take a given number only while
        // IDENTITY_INSERT is on. It goes off in the same batch, because a session can have it on
        // for one table at a time.
        const bool isNumbered = row.values.contains("kdaId") || row.values.contains("kddId") || row.values.contains("saaId");
        if (isNumbered) text = QStringLiteral("SET IDENTITY_INSERT %1 ON\n%2\nSET IDENTITY_INSERT %1 OFF").arg(row.table, text);
    }
    try {
        database.Execute(text);
    } catch (const DatabaseError& error) {
        throw CaseError(QStringLiteral("%1:%2: %3").arg(file).arg(row.line).arg(error.Text()));
    }
}

// The months come first, then the mark of the current one, then the case's rows in their order.
void Prepare(Database& database, const Case& wanted)
{
    // Months are written as year and month: 202503 gives 202502, and January 202501 less 89 gives
    // 202412.
    const int previous = wanted.obdId % 100 == 1 ? wanted.obdId - 89 : wanted.obdId - 1;
    database.Execute(QStringLiteral("EXEC acpObdobi_Insert %1\nEXEC acpObdobi_Insert %2").arg(previous).arg(wanted.obdId));
    database.Execute("UPDATE cisObdobi SET obdAktualni=CASE WHEN obdId=@obdId THEN 1 ELSE 0 END", {{"obdId", wanted.obdId}});
    for (const CaseRow& row : wanted.rows) Insert(database, row, wanted.file);
}

// Compares the results of one case with what it expects.
class Judge {
public:
    // Only references are kept, so the database, the case and the result must outlive the Judge.
    Judge(Database& database, const Case& judged, const payroll::RunResult& result)
        : database_(database)
        , case_(judged)
        , result_(result)
    {
    }

    // Of the monthly check: each finding is named with its kind and mark, each named one is there.
    QStringList FaultsOfCheck()
    {
        // Findings that no expectation has claimed yet. The pointers lead into result_.findings,
        // which must not change meanwhile.
        std::vector<const payroll::ProtocolRow*> left;
        for (const payroll::ProtocolRow& row : result_.findings)
            if (!row.zprCode) left.push_back(&row); // hours that the run composes are no news
        for (const Expectation& expected : case_.expected) {
            // "nothing" asks for no finding, but it still makes RunMonth run the check, and
            // whatever is found then stays in the list and is reported.
            if (expected.what != QLatin1String("check") || expected.value == QLatin1String("nothing")) continue;
            // A match is taken off the list, so two equal findings need two expectations. The
            // first finding that begins with the text is taken; where one text is the start of
            // another, the longer one should stand first.
            const auto found = std::ranges::find_if(left, [&](const payroll::ProtocolRow* row) { return IsFinding(*row, expected); });
            if (found == left.end())
                Add(expected, QStringLiteral("the check does not find \"%1\"").arg(expected.value));
            else
                left.erase(found);
        }
        // No expectation belongs to these, so they carry the line of the case itself.
        for (const payroll::ProtocolRow* row : left)
            faults_.append(QStringLiteral("%1:%2: the check also finds, for employment %3: %4")
                               .arg(case_.file)
                               .arg(case_.line)
                               .arg(row->zpr_kdaId)
                               .arg(TextOf(*row)));
        return faults_;
    }

    QStringList Faults()
    {
        bool allowsDefects = false;
        for (const Expectation& expected : case_.expected) {
            if (expected.what == QLatin1String("check")) continue;
            // Any "defects" expectation switches off the general report below, even "no", because
            // Compare then judges the value itself.
            allowsDefects |= expected.what == QLatin1String("defects");
            Compare(expected);
        }
        if (result_.grossDefects && !allowsDefects)
            faults_.append(QStringLiteral("%1:%2: the run reports gross defects (\"expect defects yes\" allows them)")
                               .arg(case_.file)
                               .arg(case_.line));
        // Explain adds to the same list, so it may run only after a fault; otherwise a case that
        // came out would look failed.
        if (!faults_.isEmpty()) Explain();
        return faults_;
    }

private:
    static QString TextOf(const payroll::ProtocolRow& row) // "K** není uveden..."
    {
        // Runs of white space become one space and double quotes vanish, so expected texts must be
        // written that way to match.
        return (row.zprZnak + row.zprPriznak + ' ' + row.zprZprava).simplified().remove('"');
    }
    static bool IsFinding(const payroll::ProtocolRow& row, const Expectation& expected)
    {
        // An employment's number is the person's with one more digit: person 12, employment 3 is
        // 123, and 123 / 10 leads back to 12. Without an employment, all of the person's match.
        const bool isTheirs =
            expected.employment > 0 ? row.zpr_kdaId == expected.person * 10 + expected.employment : row.zpr_kdaId / 10 == expected.person;
        return isTheirs && TextOf(row).startsWith(expected.value);
    }

    // "vpa" or "vkd" rows that an expectation speaks of
    QString Where(const Expectation& expected, const QString& prefix) const
    {
        // Person 12, employment 3 in 202503 gives " WHERE vpa_obdId=202503 AND vpa_kdoId=12 AND
        // vpa_kdaId=123". The WHERE is there even for the whole company, so callers can append
        // further conditions with AND.
        QString where = QStringLiteral(" WHERE %1_obdId=%2").arg(prefix).arg(case_.obdId);
        if (expected.person > 0) where += QStringLiteral(" AND %1_kdoId=%2").arg(prefix).arg(expected.person);
        if (expected.employment > 0)
            where += QStringLiteral(" AND %1_kdaId=%2").arg(prefix).arg(expected.person * 10 + expected.employment);
        return where;
    }

    // Fixed words and totals are tried first, then wage codes, then columns of the wage sheet.
    // What fits none of them is a fault, so a misspelt word can't pass unnoticed.
    void Compare(const Expectation& expected)
    {
        if (expected.what == QLatin1String("log") || expected.what == QLatin1String("no-log")) return CompareLog(expected);
        if (expected.what == QLatin1String("defects")) return CompareText(expected, result_.grossDefects ? "yes" : "no");
        for (const Total& total : Totals())
            if (expected.what == QLatin1String(total.name)) return CompareNumber(expected, SumOf(total, expected));
        bool isCode = false;
        const int code = expected.what.section(' ', 0, 0).toInt(&isCode);
        if (isCode) return CompareNumber(expected, SumOfCode(code, expected));
        if (expected.what == QLatin1String("other-columns")) return CompareOtherColumns(expected);
        if (expected.what.startsWith(QLatin1String("vkd"), Qt::CaseInsensitive)) return CompareSheet(expected);
        QStringList known{"defects", "log", "no-log", "other-columns"};
        for (const Total& total : Totals()) known.append(total.name);
        Add(expected,
            QStringLiteral("\"%1\" can't be expected. Known are %2, wage codes and columns of the wage sheet (vkd...)")
                .arg(expected.what, known.join(QStringLiteral(", "))));
    }

    // For queries that return at least one row. SUM does so even when no line matches: the row
    // then holds NULL.
    double Scalar(const QString& query) { return database_.Execute(query).sets.at(0).At(0, 0).ToDouble(); }

    double SumOf(const Total& total, const Expectation& expected)
    {
        double sum = 0;
        for (const TotalRange& range : total.ranges)
            sum += range.sign
                * Scalar("SELECT SUM(vpaPen) FROM vpaVyplPaska" + Where(expected, "vpa")
                    + QStringLiteral(" AND vpa_mdkodId BETWEEN %1 AND %2").arg(range.from).arg(range.to));
        return sum;
    }

    // "1200 hours" sums vpaHod and "1200 days" vpaDny. Without a unit, or with an unknown one, the
    // amount in vpaPen is summed.
    double SumOfCode(int code, const Expectation& expected)
    {
        const QString unit = expected.what.section(' ', 1, 1);
        const QString ofCode = QStringLiteral(" AND vpa_mdkodId=%1").arg(code);
        if (unit == QLatin1String("debt")) { // after the deduction, as screens show it
            const QString lines = QStringLiteral("(SELECT vpaId FROM vpaVyplPaska") + Where(expected, "vpa") + ofCode + ')';
            return Scalar("SELECT SUM(DluhPoSr) FROM acvMzdovePolozky WHERE vpaId IN " + lines);
        }
        const char* column = unit == QLatin1String("hours") ? "vpaHod" : unit == QLatin1String("days") ? "vpaDny" : "vpaPen";
        return Scalar(QStringLiteral("SELECT SUM(%1) FROM vpaVyplPaska").arg(column) + Where(expected, "vpa") + ofCode);
    }

    // The expected name goes into the SELECT as it stands, so a database error is taken to mean
    // that there is no such column.
    void CompareSheet(const Expectation& expected)
    {
        SqlResult result;
        try {
            result = database_.Execute("SELECT " + expected.what + " FROM vkdMzdList" + Where(expected, "vkd"));
        } catch (const DatabaseError&) {
            return Add(expected, QStringLiteral("the wage sheet has no column %1").arg(expected.what));
        }
        const ResultSet& rows = result.sets.at(0);
        if (rows.Rows() == 0) return Add(expected, QStringLiteral("%1 is expected, but there is no wage sheet").arg(expected.what));
        double number = 0;
        // The expected value decides the comparison: a number is held against the sum over all
        // sheets found, a date or text against the first sheet only.
        if (!ReadNumber(expected.value, number)) {
            const Variant& value = rows.At(0, 0);
            // A date without a year gets that of the month, 202503 / 100 = 2025. Equal dates pass
            // the expected text on as the actual one, so its spelling doesn't matter.
            if (const QDate date = ReadDate(expected.value, case_.obdId / 100); date.isValid())
                return CompareText(expected, value.ToDate() == date ? expected.value : value.ToDate().toString(Qt::ISODate));
            return CompareText(expected, value.ToText().trimmed());
        }
        double sum = 0;
        for (int i = 0; i < rows.Rows(); ++i) sum += rows.At(i, 0).ToDouble();
        CompareNumber(expected, sum);
    }

    // Person and employment must both agree: a column expected for all of a person's employments
    // doesn't count as named for employment 1.
    bool IsNamed(const QString& column, const Expectation& inWhoseSheet) const
    {
        return std::ranges::any_of(case_.expected, [&](const Expectation& other) {
            return other.person == inWhoseSheet.person && other.employment == inWhoseSheet.employment
                && other.what.compare(column, Qt::CaseInsensitive) == 0;
        });
    }

    // What the case doesn't name holds nothing; keys don't count.
    void CompareOtherColumns(const Expectation& expected)
    {
        // Selecting all columns brings columns added to the table later under this comparison too.
        const SqlResult result = database_.Execute("SELECT * FROM vkdMzdList" + Where(expected, "vkd"));
        const ResultSet& rows = result.sets.at(0);
        if (rows.Rows() != 1) return Add(expected, QStringLiteral("there are %1 wage sheets to compare").arg(rows.Rows()));
        for (int i = 0; i < int(rows.columns.size()); ++i) {
            const QString& column = rows.columns[size_t(i)].name;
            const QString value = rows.At(0, i).ToText().trimmed();
            // Keys are vkdId and names with an underscore, such as vkd_obdId.
            const bool isKey = column == QLatin1String("vkdId") || column.contains('_');
            const bool isEmpty = value.isEmpty() || value == QLatin1String("0") || value == QLatin1String("False");
            if (!isKey && !isEmpty && !IsNamed(column, expected))
                Add(expected, QStringLiteral("%1 is %2, but the case doesn't name it").arg(column, value));
        }
    }

    void CompareNumber(const Expectation& expected, double actual)
    {
        double wanted = 0;
        if (!ReadNumber(expected.value, wanted))
            return Add(expected, QStringLiteral("%1 must be a number, not \"%2\"").arg(expected.what, expected.value));
        // Differences up to half a hundredth pass: 100.004 fits 100, 100.01 does not.
        if (std::abs(actual - wanted) > 0.005)
            Add(expected,
                QStringLiteral("%1 is %2, expected %3")
                    .arg(expected.what, QString::number(payroll::ZaokrouhliNa(-4, actual), 'g', 12), expected.value));
    }

    void CompareText(const Expectation& expected, const QString& actual)
    {
        if (actual.compare(expected.value, Qt::CaseInsensitive) != 0)
            Add(expected, QStringLiteral("%1 is %2, expected %3").arg(expected.what, actual, expected.value));
    }

    // The text may stand anywhere in the finding, unlike in the check, where it must be the
    // beginning. zprZnak is left out here, and white space is compared as it is.
    void CompareLog(const Expectation& expected)
    {
        const bool isLogged = std::ranges::any_of(result_.findings, [&](const payroll::ProtocolRow& row) {
            return (row.zprPriznak + ' ' + row.zprZprava).contains(expected.value, Qt::CaseInsensitive);
        });
        if (isLogged != (expected.what == QLatin1String("log")))
            Add(expected, QStringLiteral("the log %1 \"%2\"").arg(isLogged ? "contains" : "does not contain", expected.value));
    }

    void Add(const Expectation& expected, const QString& text)
    {
        // The text is filled in last, so a "%1" in it is not taken for a place to fill.
        faults_.append(QStringLiteral("%1:%2: %3").arg(case_.file).arg(expected.line).arg(text));
    }

    // The payslips and findings, for whoever looks for the reason.
    void Explain()
    {
        // Lists the whole month, not just the person at fault. The LEFT JOIN keeps lines whose
        // code has no name.
        const SqlResult lines = database_.Execute(QStringLiteral(
            "SELECT vpa_kdaId,vpa_mdkodId,mdkodNazev,vpaPen,vpaHod,vpaDny FROM vpaVyplPaska LEFT JOIN mdkodZVP ON vpa_mdkodId=mdkodId "
            "WHERE vpa_obdId=%1 ORDER BY vpa_kdoId,vpa_kdaId,vpa_mdkodId,vpaId")
                                                      .arg(case_.obdId));
        const ResultSet& rows = lines.sets.at(0);
        faults_.append(QStringLiteral("    employment  code      amount     hours  days"));
        for (int i = 0; i < rows.Rows(); ++i)
            faults_.append(QStringLiteral("    %1  %2  %3  %4  %5  %6")
                               .arg(rows.At(i, 0).ToInt(), 10)
                               .arg(rows.At(i, 1).ToInt(), 4)
                               .arg(rows.At(i, 3).ToDouble(), 10, 'f', 2)
                               .arg(rows.At(i, 4).ToDouble(), 8, 'f', 2)
                               .arg(rows.At(i, 5).ToDouble(), 4, 'f', 0)
                               .arg(rows.At(i, 2).ToText().trimmed()));
        // These include the findings with a zprCode, which FaultsOfCheck skips.
        for (const payroll::ProtocolRow& row : result_.findings)
            faults_.append(
                QStringLiteral("    %1 %2 %3: %4").arg(row.zprZnak, row.zprPriznak).arg(row.zpr_kdaId).arg(row.zprZprava.trimmed()));
        for (const QString& message : result_.messages) faults_.append("    " + message.simplified());
    }

    Database& database_;
    const Case& case_;
    const payroll::RunResult& result_;
    QStringList faults_;
};

// Ties the transaction to a scope: it is rolled back on every way out, also when Insert throws.
struct RolledBack {
    explicit RolledBack(Database& wrapped)
        : database(wrapped)
    {
        database.Begin();
    }
    ~RolledBack() { database.Rollback(); }
    Database& database;
};
}

// The database file lies in folder_, which is declared before database_ and so is destroyed after
// it. The columns are read from the database and must come last.
Runner::Runner()
{
    const QString file = folder_.filePath(QStringLiteral("cases.db"));
    MakeDatabase({file, kit::source("database"), QStringLiteral("heslo")});
    database_ = OpenEmbeddedDatabase(file);
    columns_ = std::make_unique<Columns>(*database_);
}

QStringList Runner::Run(const Case& wanted)
{
    // Such a case can't run, so its fault is returned before a transaction begins.
    if (!wanted.fault.isEmpty()) return {wanted.fault};
    const RolledBack guard(*database_);
    QStringList faults = RunMonth(wanted);
    for (const Case& month : wanted.later) {
        // A later month would only repeat the faults of the one it builds on.
        if (!faults.isEmpty()) return faults;
        faults = Close(month);
        if (faults.isEmpty()) faults = RunMonth(month);
    }
    return faults;
}

// Must run before Prepare marks the next month as the current one. The next case lends its
// installation type and the line for the message.
QStringList Runner::Close(const Case& next)
{
    Observer observer;
    const payroll::RunResult result = payroll::CloseMonth(
        {.installationType = next.installationType, .userId = "1", .sessionId = QStringLiteral("cases")}, *database_, observer);
    if (result.outcome == payroll::RunOutcome::Done) return {};
    return {QStringLiteral("%1:%2: the month before can't be closed: %3").arg(next.file).arg(next.line).arg(result.messages.join('\n'))};
}

QStringList Runner::RunMonth(const Case& wanted)
{
    Prepare(*database_, wanted);
    Observer observer;
    const payroll::RunRequest request{.installationType = wanted.installationType, .userId = "1", .sessionId = QStringLiteral("cases")};
    // Runs one task and passes its result to the given method of a fresh Judge, so the faults of
    // check and payroll don't mix. A task that isn't done yields only its messages, and nothing is
    // compared.
    const auto work = [&](auto task, auto faults) -> QStringList {
        const payroll::RunResult result = task(request, *database_, observer);
        if (result.outcome == payroll::RunOutcome::Done) return (Judge(*database_, wanted, result).*faults)();
        return {QStringLiteral("%1:%2: the run failed: %3").arg(wanted.file).arg(wanted.line).arg(result.messages.join('\n'))};
    };
    const auto isOfCheck = [](const Expectation& expected) { return expected.what == QLatin1String("check"); };
    QStringList faults;
    // Expectations of the check alone skip the payroll, and those without any skip the check. With
    // both kinds the check goes first, and its faults don't stop the payroll. A month that expects
    // nothing is only prepared, as all_of holds for an empty list.
    if (std::ranges::any_of(wanted.expected, isOfCheck)) faults += work(payroll::KontrolaMesicnichDat, &Judge::FaultsOfCheck);
    if (!std::ranges::all_of(wanted.expected, isOfCheck)) faults += work(payroll::Run, &Judge::Faults);
    return faults;
}

} // namespace cases
