/*
 * Reads and replaces the day ranges of one document and turns them into text or into the day flags
 * of a month. Reading a month clips what ReadDayRanges finds with ClipToMonth. Saving goes the
 * other way: it cuts the month out of the stored ranges and puts the new days in, inside one
 * transaction. Throughout, a range that ends before it begins stands for no days, so clipping
 * needs no special result.
 */
#include "payroll/registers/sickness_work.h"
#include "core/db.h"
#include "payroll/registers/periods.h"
#include <QStringList>

namespace {

// Expects the three parameters of DocumentParameters. Rows without a type count as P.
constexpr char kOfDocument[] = " FROM SSZPracePriND WHERE ISNULL(pndTyp, 'P')=@type AND pnd_kdaId=@employment AND pndCisDokl=@document";

DayRange MonthOf(int obdId) { return {FirstDayOf(obdId), LastDayOf(obdId)}; }

std::vector<SqlParameter> DocumentParameters(const SicknessWork& work)
{
    return {{"type", QString(work.type)}, {"employment", work.kdaId}, {"document", work.document}};
}

// A month's days are stored apart from those round it, and yet told as one range.
std::vector<DayRange> JoinTouching(const std::vector<DayRange>& ranges)
{
    std::vector<DayRange> joined;
    // Needs the ranges in the order ReadDayRanges gives them, as only the last joined one is
    // compared. 28.-30.4. and 1.-5.5. become 28.4.-5.5., since 1.5. is the day after 30.4.; max()
    // keeps the longer end when one range lies within another.
    for (const DayRange& range : ranges)
        if (!joined.empty() && range.from <= joined.back().to.addDays(1))
            joined.back().to = std::max(joined.back().to, range.to);
        else
            joined.push_back(range);
    return joined;
}

bool IsEmpty(const DayRange& range) { return range.to < range.from; }

void Insert(const SicknessWork& work, const DayRange& range)
{
    std::vector<SqlParameter> values = DocumentParameters(work);
    values.push_back({"from", range.from});
    values.push_back({"to", range.to});
    GetDB().Run("INSERT INTO SSZPracePriND (pndTyp, pnd_kdaId, pndCisDokl, pndDtPraceOd, pndDtPraceDo) VALUES (@type, @employment, "
                "@document, @from, @to)",
        values);
}

}

std::vector<DayRange> ReadDayRanges(const SicknessWork& work)
{
    const SqlResult found = GetDB().Run(
        "SELECT pndDtPraceOd, ISNULL(pndDtPraceDo, pndDtPraceOd)" + QString(kOfDocument) + " AND pndDtPraceOd IS NOT NULL ORDER BY 1, 2",
        DocumentParameters(work));
    const ResultSet& rows = found.sets.at(0);
    std::vector<DayRange> ranges;
    for (int row = 0; row < rows.Rows(); ++row) ranges.push_back({rows.At(row, 0).ToDate(), rows.At(row, 1).ToDate()});
    return ranges;
}

QString RangesSQL(const SicknessWork& work)
{
    const QString month =
        work.obdId > 0 ? QStringLiteral(" AND dbo.acfPlati4Obdobi(pndDtPraceOd, pndDtPraceDo, %1)=1").arg(work.obdId) : "";
    return QStringLiteral("SELECT * FROM SSZPracePriND WHERE pndTyp=%1 AND pnd_kdaId=%2 AND pndCisDokl=%3%4 ORDER BY pndDtPraceOd")
        .arg(GetDB().FormatString(work.type), QString::number(work.kdaId), QString::number(work.document), month);
}

QString DayRangesText(const std::vector<DayRange>& ranges)
{
    QStringList texts;
    for (const auto& [from, to] : ranges) {
        QString text = QStringLiteral("%1.%2.").arg(to.day()).arg(to.month());
        if (from != to) {
            const QString month = from.month() != to.month() ? QStringLiteral("%1.").arg(from.month()) : QString();
            text.prepend(QStringLiteral("%1.%2-").arg(from.day()).arg(month));
        }
        texts.append(text);
    }
    return texts.join(';');
}

QString GetDnyText(const SicknessWork& work)
{
    try {
        // Joined before the month is picked out, so a range that runs on into the next month is
        // told whole: for April, 28.-30.4. and 1.-5.5. read "28.4.-5.5.".
        std::vector<DayRange> ranges = JoinTouching(ReadDayRanges(work));
        if (work.obdId > 0) std::erase_if(ranges, [&](const DayRange& range) { return IsEmpty(ClipToMonth(range, work.obdId)); });
        if (!ranges.empty()) return DayRangesText(ranges);
        return work.type == u'O' ? QStringLiteral("Zadejte dny ošetřování !!!") : QStringLiteral("Ne");
    } catch (const Error&) {
        return QStringLiteral("Error!!!");
    }
}

DayRange ClipToMonth(DayRange range, int obdId)
{
    const DayRange month = MonthOf(obdId);
    // For May, 28.4.-2.5. becomes 1.5. to 2.5., while 3.-5.4. becomes 1.5. to 5.4. and so counts
    // as empty.
    return {std::max(range.from, month.from), std::min(range.to, month.to)};
}

MonthDays ReadWorkedDays(const SicknessWork& work)
{
    MonthDays days{};
    for (const DayRange& range : ReadDayRanges(work)) {
        const DayRange here = ClipToMonth(range, work.obdId);
        // The flags are indexed by the day itself, so element 0 stays unused. An empty clip
        // doesn't enter the loop.
        for (QDate day = here.from; day <= here.to; day = day.addDays(1)) days[size_t(day.day())] = true;
    }
    return days;
}

void SaveWorkedDays(const SicknessWork& work, const MonthDays& days)
{
    const DayRange month = MonthOf(work.obdId);
    GetDB().RunInTransaction([&] {
        std::vector<DayRange> ranges;
        for (const DayRange& range : ReadDayRanges(work)) {
            if (IsEmpty(ClipToMonth(range, work.obdId))) continue;
            // What lies before and after the month survives as ranges of its own. Of 28.4.-3.5.,
            // saved for May, 28.4. to 30.4. remains; the second remainder, 1.6. to 3.5., is empty
            // and is dropped at the insert.
            ranges.push_back({range.from, std::min(range.to, month.from.addDays(-1))});
            ranges.push_back({std::max(range.from, month.to.addDays(1)), range.to});
        }
        for (QDate day = month.from; day <= month.to; day = day.addDays(1)) {
            if (!days[size_t(day.day())]) continue;
            // A set day extends the range of the day before it. The first of the month starts a
            // new range, so it can't lengthen a remainder from the loop above.
            if (day > month.from && days[size_t(day.day()) - 1])
                ranges.back().to = day;
            else
                ranges.push_back({day, day});
        }
        std::vector<SqlParameter> touching = DocumentParameters(work);
        touching.push_back({"first", month.from});
        touching.push_back({"last", month.to});
        // Meets the rows that were cut up above, so they have to be read by now. It also has to
        // run before the inserts, or it would take the new ranges with it.
        GetDB().Run("DELETE" + QString(kOfDocument) + " AND pndDtPraceOd<=@last AND ISNULL(pndDtPraceDo, pndDtPraceOd)>=@first", touching);
        for (const DayRange& range : ranges)
            if (!IsEmpty(range)) Insert(work, range);
        return true;
    });
}
