#include "payroll/calc/pension_record.h"
#include <algorithm>
#include <utility>

namespace payroll {

namespace {

constexpr int kSicknessOfCare = 61, kMaternity = 68; // wage codes by their hundreds
constexpr int kLastPensionersLeftOut = 2009; // until then people with an old-age pension had no record
constexpr int kLastStatutory = 2013, kStatutoryLimited = 2012;
constexpr int kFirstService = 2009, kLastServiceMonth = 201606;

int Length(const PensionLine& line) { return int(line.from.daysTo(line.to)) + 1; }

// Of the line, within the month that begins then
int DaysInside(const PensionLine& line, const QDate& first)
{
    return std::max(0, int(std::max(first, line.from).daysTo(std::min(first.addMonths(1).addDays(-1), line.to))) + 1);
}

int Counted(const PensionLine& line) // all days but those of marked months
{
    int days = std::max(0, Length(line));
    for (size_t month = 0; month < line.marks.size(); ++month)
        if (line.marks[month]) days -= DaysInside(line, QDate(line.from.year(), int(month) + 1, 1));
    return days;
}

class RecordMaker {
public:
    RecordMaker(const PensionEmployment& employment, const QDate& from, const QDate& until)
        : employment_(employment)
        , year_(until.year())
        , end_(employment.endsOn.isNull() ? until : std::min(until, employment.endsOn))
        , ends_(!employment.endsOn.isNull() && employment.endsOn <= until)
        , lastsIntoYear_(end_ >= from)
    {
        record_.type = !ends_ ? "01" : employment.endsByDeath ? "03" : "02";
        record_.firstMonth = employment.firstMonth;
        if (record_.firstMonth == 0 && !employment.months.empty()) record_.firstMonth = employment.months.front().obdId;
        main_.activity = "0";
        main_.from = std::max(from, employment.insuredFrom);
        if (employment.firstMonth > 0)
            main_.from = std::max(main_.from, QDate(employment.firstMonth / 100, employment.firstMonth % 100, 1));
        main_.to = end_;
        income_.kind = "P";
        if (employment.isStatutory && year_ <= kLastStatutory) main_.group = "S";
        hasAge_ = employment.pensionAge && *employment.pensionAge <= end_;
        if (!hasAge_) return;
        if (*employment.pensionAge <= main_.from) {
            main_.kind = "D";
        } else {
            pension_.emplace(main_);
            pension_->kind = "D";
            pension_->from = *employment.pensionAge;
            main_.to = pension_->from.addDays(-1);
        }
    }

    PensionRecord Make()
    {
        if (year_ <= kLastPensionersLeftOut && employment_.oldAgePension && *employment_.oldAgePension <= end_) return {};
        for (const PensionMonth& month : employment_.months)
            if (month.obdId >= record_.firstMonth) Add(month);
        WriteMain();
        WriteSickness();
        record_.lines.insert(record_.lines.end(), sicknesses_.begin(), sicknesses_.end());
        if (income_.base != 0) record_.lines.push_back(income_);
        if (year_ >= kStatutoryLimited)
            for (PensionLine& line : record_.lines)
                if (QStringLiteral("KMOQR").contains(line.activity.left(1))) line.group.replace('S', '+');
        if (year_ < kActivitiesTold) record_.excluded = ExcludedBefore2009(employment_, end_);
        return record_;
    }

private:
    void Add(const PensionMonth& month)
    {
        first_ = QDate(month.obdId / 100, month.obdId % 100, 1);
        last_ = first_.addMonths(1).addDays(-1);
        if (first_ > end_) isAfterEnd_ = true;
        if (year_ < kActivitiesTold) {
            main_.activity = ActivityBefore2009(employment_, month, main_.activity);
        } else {
            main_.activity = month.activity.trimmed().isEmpty() ? "n" : month.activity.trimmed();
            main_.isSmallScope = month.isSmallScope;
        }
        if (isAfterEnd_)
            AddAfterEnd(month);
        else
            AddInside(month);
        if (month.military > 0 && year_ >= kFirstService && month.obdId <= kLastServiceMonth) main_.kind = "V";
    }

    void AddInside(const PensionMonth& month)
    {
        hasMonths_ = true;
        main_.base += month.base;
        int excluded = month.compensated + month.protectedDays;
        bool isMarked = false;
        if (year_ >= kActivitiesTold && month.paidMaternity > 0 && month.compensated > 0) {
            excluded = std::max(0, ExcludedOfMother(month));
            isMarked = excluded == 0 && month.base == 0;
        }
        if (!isMarked) {
            main_.days += month.insured;
            main_.excluded += excluded;
        }
        isMarked = isMarked || IsMarked(month);
        const size_t place = size_t(first_.month() - 1);
        main_.marks[place] = isMarked;
        if (hasAge_ && (!pension_ || last_ >= pension_->from)) AddBehindAge(month, isMarked, excluded);
        if (ends_ && employment_.endsOn < last_) {
            isAfterEnd_ = true;
            for (const PensionBenefit& benefit : month.benefits)
                if (benefit.to > employment_.endsOn) AddSicknessOverEnd(benefit);
        }
    }

    // Days before the birth, and those that the leave doesn't explain
    int ExcludedOfMother(const PensionMonth& month) const
    {
        const auto child = std::ranges::find_if(employment_.children, [&](const PensionChild& one) {
            return one.born <= last_ && one.careFrom <= last_ && (one.careTo.isNull() || one.careTo >= first_);
        });
        if (child == employment_.children.end()) return month.compensated;
        const int others = month.compensated - month.paidMaternity;
        return others == 0 && child->born > first_ ? child->born.day() - 1 : others;
    }

    bool IsMarked(const PensionMonth& month) const
    {
        const bool isUnpaid = month.base == 0 && month.compensated == 0;
        if (month.military > 0) return isUnpaid && month.military != month.insured;
        if (month.parental + month.unpaid + month.unexcused + month.custody > 0) return isUnpaid && month.insured == 0;
        return main_.from < last_ && month.days > 0 && month.insured == 0;
    }

    // Behind the pension age excluded days are deducted, too. Without a line of its own they come back to the main one.
    void AddBehindAge(const PensionMonth& month, bool isMarked, int excluded)
    {
        PensionLine& line = pension_ ? *pension_ : main_;
        if (!isMarked) {
            main_.excluded -= excluded;
            line.excluded += excluded;
            moved_ += excluded + month.absent;
        } else if (month.insured == 0 && month.days > 0) {
            line.marks[size_t(first_.month() - 1)] = true;
            line.deducted += std::min(month.days, DaysInside(line, first_));
            if (pension_ && first_ >= pension_->from) main_.marks[size_t(first_.month() - 1)] = false; // it lies outside that line
        }
    }

    void AddAfterEnd(const PensionMonth& month)
    {
        if (month.base != 0) {
            income_.base += month.base;
            TakeCodes(income_);
        }
        if (month.compensated + month.protectedDays == 0) return;
        for (const PensionBenefit& benefit : month.benefits) {
            OpenSickness(benefit, benefit.from);
            const int days = benefit.days + (benefit.code / 100 == kSicknessOfCare ? 0 : benefit.unpaidDays);
            sickness_->days += days;
            sickness_->excluded += days;
            sickness_->from = std::min(sickness_->from, benefit.from);
            sickness_->to = std::max(sickness_->to, benefit.to);
        }
    }

    void AddSicknessOverEnd(const PensionBenefit& benefit)
    {
        const QDate from = std::max(benefit.from, employment_.endsOn.addDays(1));
        const bool isFurtherRow = sickness_ && document_ == benefit.document;
        OpenSickness(benefit, from);
        sickness_->from = std::min(sickness_->from, from);
        sickness_->to = benefit.to;
        const int before = sickness_->days;
        sickness_->days = isFurtherRow ? before + int(from.daysTo(benefit.to)) + 1 : Length(*sickness_);
        sickness_->excluded = sickness_->days;
        PensionLine& inside = pension_ ? *pension_ : main_;
        const int moved = std::min(inside.excluded, sickness_->days - before);
        inside.excluded -= moved;
        if (hasAge_) moved_ -= moved; // they aren't deducted either
    }

    // Another document goes on with the line when it follows at once and is of the same kind.
    void OpenSickness(const PensionBenefit& benefit, const QDate& from)
    {
        const int hundreds = benefit.code / 100;
        const char* const kind = hundreds == kSicknessOfCare ? "R" : hundreds == kMaternity ? "M" : "N";
        const bool isSame = sickness_ && document_ == benefit.document;
        document_ = benefit.document;
        if (isSame) return;
        const bool follows = sickness_ && sickness_->kind == kind
            && (sickness_->to.addDays(1) == from || (first_ > employment_.endsOn && sickness_->from == from));
        if (follows) return;
        WriteSickness();
        sickness_.emplace();
        sickness_->kind = kind;
        sickness_->from = from;
        sickness_->to = benefit.to;
        TakeCodes(*sickness_);
    }

    void TakeCodes(PensionLine& line) const
    {
        line.activity = main_.activity;
        line.group = main_.group;
        line.isSmallScope = main_.isSmallScope;
    }

    void WriteMain()
    {
        if (!hasMonths_ && !lastsIntoYear_) return;
        if (pension_) {
            TakeCodes(*pension_);
            main_.days = Counted(main_);
            pension_->days = Counted(*pension_);
            pension_->base = std::exchange(main_.base, 0);
        }
        PensionLine& behindAge = pension_ ? *pension_ : main_;
        main_.isDoubtful = main_.days > std::max(0, Length(main_));
        behindAge.days -= moved_;
        behindAge.deducted += moved_;
        if (main_.from <= main_.to || main_.base != 0) record_.lines.push_back(main_);
        if (pension_) record_.lines.push_back(*pension_);
    }

    void WriteSickness()
    {
        if (!sickness_) return;
        sickness_->isDoubtful = sickness_->excluded != Length(*sickness_);
        sicknesses_.push_back(*sickness_);
        sickness_.reset();
    }

    const PensionEmployment& employment_;
    const int year_;
    const QDate end_;
    const bool ends_, lastsIntoYear_;
    PensionRecord record_;
    PensionLine main_, income_;
    std::optional<PensionLine> pension_, sickness_;
    std::vector<PensionLine> sicknesses_;
    QDate first_, last_; // of the month in hand
    int moved_ = 0, document_ = 0;
    bool hasAge_ = false, hasMonths_ = false, isAfterEnd_ = false;
};

}

PensionRecord MakePensionRecord(const PensionEmployment& employment, const QDate& from, const QDate& until)
{
    return RecordMaker(employment, from, until).Make();
}

} // namespace payroll
