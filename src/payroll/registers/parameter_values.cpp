/*
 * Keeps the dated values of a payroll parameter following one another, and packs and reads values
 * that hold several items in one text. CompleteParameterValue checks and rounds a row before it is
 * posted. After a new row EndFormerValue shortens the one before it; before a deletion
 * ContinueFormerValue stretches that one over the freed time. An edit and a deletion know the
 * former value by its end, the day before the start, so ends have to be exact.
 */
#include "payroll/registers/parameter_values.h"
#include "core/db.h"
#include "payroll/calc/parameters.h"
#include <QDate>

namespace {

const QDate kOpenEnd(2100, 1, 1);
constexpr VacationOrder kUsualVacationOrder = {3, 4, 2, 1};

QDate FirstOfMonth(QDate day) { return QDate(day.year(), day.month(), 1); }

// The day before the next value of the parameter begins. Throws.
QDate EndBeforeNext(const DataSet& value)
{
    // MIN over no rows is null, which makes no valid date and so gives kOpenEnd. With a next start
    // of 1 July the end is 30 June.
    const Variant next = GetDB().Value("SELECT MIN(parPlatiOd) FROM mzdParams WHERE par_tpId=@type AND parPlatiOd>@from",
        {{"type", value.Value("par_tpId")}, {"from", value.Value("parPlatiOd")}});
    const QDate begins = next.ToDate();
    return begins.isValid() ? begins.addDays(-1) : kOpenEnd;
}

// The value that this one ended holds until the corrected start.
void MoveFormerValuesEnd(const DataSet& value)
{
    const Field& start = value.FieldByName("parPlatiOd");
    if (!start.IsChanged() || value.Value("par_tpId").ToInt() == payroll::parameter::wageReduction) return;
    // The former value is recognised by its end: when a start moves from 1 April to 1 June, the
    // value that ended on 31 March now ends on 31 May. The last condition keeps a value from
    // ending before it begins.
    GetDB().Run("UPDATE mzdParams SET parPlatiDo=DATEADD(day, -1, @new) WHERE par_tpId=@type AND parPlatiDo=DATEADD(day, -1, @old) AND "
                "parPlatiOd<@new",
        {{"type", value.Value("par_tpId")}, {"old", start.OldValue()}, {"new", start.Value()}});
}

bool IsStartTaken(const DataSet& value)
{
    return GetDB().Exists(
        "mzdParams WHERE par_tpId=@type AND parPlatiOd=@from", {{"type", value.Value("par_tpId")}, {"from", value.Value("parPlatiOd")}});
}

}

const char* ValueField(ParameterKind kind)
{
    switch (kind) {
    case ParameterKind::Text: return "parValText";
    case ParameterKind::Date: return "parValDate";
    case ParameterKind::YesNo: return "parValBool";
    case ParameterKind::Number: return "parValNum";
    case ParameterKind::Entry: return "parValFkId";
    }
    throw Error(QStringLiteral("Neznámý druh hodnoty parametru (%1).").arg(int(kind)));
}

bool CompleteParameterValue(IfwDEO& value, ParameterKind kind)
{
    const bool isNew = value.State() == DataSetState::Insert;
    const auto refuse = [&](const QString& why) {
        value.Refusal = why;
        return false;
    };
    QStringList missing;
    // The fields run backwards: the last focus set is then that of the first empty field, and
    // prepend builds the list as Od, Do, Hodnota.
    for (const auto& [field, caption] : {std::pair(ValueField(kind), "Hodnota"), {"parPlatiDo", "Do"}, {"parPlatiOd", "Od"}}) {
        if (!value.Value(field).IsEmpty() || (isNew && caption == QLatin1StringView("Do"))) continue; // a new one's end is worked out
        value.FieldByName(field).FocusControl(); // the first in the row
        missing.prepend(QString::fromUtf8(caption));
    }
    if (!missing.isEmpty()) return refuse("Chybí povinné údaje (" + missing.join(", ") + ')');
    // Rounded before the steps below, which compare starts exactly: 15 May becomes 1 May.
    value.SetValue("parPlatiOd", FirstOfMonth(value.Value("parPlatiOd").ToDate()));
    if (isNew) {
        if (IsStartTaken(value)) return refuse("Překrývající se období");
        value.SetValue("parPlatiDo", EndBeforeNext(value));
        return true;
    }
    // Goes to the month's last day: 10 February 2024, 1 February, 1 March, 29 February. kOpenEnd
    // is left alone, as it would turn into 31 January 2100.
    if (const QDate end = value.Value("parPlatiDo").ToDate(); end != kOpenEnd)
        value.SetValue("parPlatiDo", FirstOfMonth(end).addMonths(1).addDays(-1));
    MoveFormerValuesEnd(value);
    return true;
}

void EndFormerValue(const DataSet& value)
{
    // TOP 1 by falling start finds the nearest earlier value. It is shortened only if it is open
    // or reaches the new start, so one that ended sooner keeps its end.
    GetDB().Run("UPDATE mzdParams SET parPlatiDo=DATEADD(day, -1, @from) WHERE ISNULL(parPlatiDo, @from)>=@from AND parId=(SELECT TOP 1 "
                "parId FROM mzdParams WHERE par_tpId=@type AND parPlatiOd<@from ORDER BY parPlatiOd DESC)",
        {{"type", value.Value("par_tpId")}, {"from", value.Value("parPlatiOd")}});
}

void ContinueFormerValue(const DataSet& value)
{
    if (value.Value("par_tpId").ToInt() == payroll::parameter::wageReduction) return; // each of its values is of one year
    GetDB().Run("UPDATE mzdParams SET parPlatiDo=@to WHERE par_tpId=@type AND parPlatiDo=DATEADD(day, -1, @from)",
        {{"type", value.Value("par_tpId")}, {"from", value.Value("parPlatiOd")}, {"to", value.Value("parPlatiDo")}});
}

bool HaveValuesOverlap(int tpId)
{
    // Each pair is looked at once, A being the one that starts sooner or, with equal starts, has
    // the lower parId. They overlap when A hasn't ended before B starts.
    return GetDB().Exists("mzdParams A INNER JOIN mzdParams B ON B.par_tpId=A.par_tpId AND "
                          "(A.parPlatiOd<B.parPlatiOd OR A.parPlatiOd=B.parPlatiOd AND A.parId<B.parId) AND "
                          "(A.parPlatiDo>=B.parPlatiOd OR A.parPlatiDo IS NULL) WHERE A.par_tpId=@type",
        {{"type", tpId}});
}

// Packed values

QString PackNumbers(const std::vector<Variant>& values)
{
    QStringList items;
    for (const Variant& value : values)
        items.append(value.IsNull() ? QString() : QString::number(value.ToDouble(), 'g', 15).replace('.', ','));
    return items.join(';');
}

VacationOrder ReadVacationOrder(const QString& packed)
{
    const QStringList kinds = packed.trimmed().split(';');
    VacationOrder places;
    // A kind that isn't in the text gets -1 + 1 = 0, a place PackVacationOrder doesn't look for,
    // so its empty answer rejects the text. DOD;DAL;MIN;BEZ gives 3, 4, 2, 1.
    for (size_t i = 0; i < places.size(); ++i) places[i] = int(kinds.indexOf(QLatin1StringView(kVacationKinds[i]))) + 1;
    return kinds.size() == int(places.size()) && !PackVacationOrder(places).isEmpty() ? places : kUsualVacationOrder;
}

QString PackVacationOrder(const VacationOrder& places)
{
    QStringList kinds;
    for (int place = 1; place <= int(places.size()); ++place) {
        const auto found = std::ranges::find(places, place);
        if (found == places.end()) return {};
        kinds.append(kVacationKinds[found - places.begin()]);
    }
    return kinds.join(';');
}

WageReduction WageReduction::Read(const QString& packed)
{
    const QStringList items = packed.split(';');
    const auto number = [&](int index) { return payroll::PackedNumber(items, index); };
    return {int(number(0)), number(1), int(number(2)), number(3), int(number(4)), number(5)};
}

QString WageReduction::Pack() const
{
    // Zero is packed as an empty item, so the six places stay: month 3, 10 per cent and last
    // payment month 12 alone give "3;10;;;12;".
    const auto given = [](double value) { return value == 0 ? Variant() : Variant(value); };
    return PackNumbers(
        {given(month), given(percent), given(firstPaymentMonth), given(firstPaymentPercent), given(lastPaymentMonth), given(interest)});
}

bool WageReduction::IsValid() const
{
    return month > 0 && percent != 0 && (firstPaymentMonth > 0) == (firstPaymentPercent != 0) && lastPaymentMonth > 0;
}
