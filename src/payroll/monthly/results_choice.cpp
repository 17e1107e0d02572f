/*
 * Keeps a choice of months, wage codes and people between dialogs and reports which part the user
 * changed. Ask() ticks the kept choice, runs the dialog and stores months and codes first, because
 * the list of people on offer is built from them. People are kept as a key list that
 * PeopleCondition() turns into SQL, where an empty list sets no limit.
 */
#include "payroll/monthly/results_choice.h"
#include "core/fw_data_set.h"
#include "core/observer.h"
#include "payroll/core/select_people.h"
#include "payroll/registers/shared_data.h"

namespace {

constexpr char kNobody[] = "0";

}

ResultsChoice::ResultsChoice()
{
    ShdGlob().Lists().Refresh("usedPeriods");
    const DataSet& periods = ShdGlob().Lists().Get("usedPeriods").GetDataSet();
    if (periods.IsEmpty()) throw Error(QStringLiteral("Nebylo zpracováno žádné období"));
    const int key = periods.FieldByName("obdId").Index(), text = periods.FieldByName("Obdobi").Index();
    for (int row = 0; row < periods.RecordCount(); ++row)
        Dialog.AddPeriod(int(periods.ValueAt(row, key).ToInt()), periods.ValueAt(row, text).ToText());
}

ResultsChoice::Changes ResultsChoice::Ask(const std::function<QString(const ResultsChoice&)>& offered)
{
    Dialog.SetCheckedFromList(CheckedKind::Periods, periods_.ids); // what was ticked before somebody gave it up
    Dialog.SetCheckedFromList(CheckedKind::Codes, codes_.ids);
    Dialog.OfferChosenPersons(!people_.isEmpty() && people_ != kNobody);
    if (!Dialog.Execute()) return {};
    // Must run before PickPeople(): offered(*this) reads periods_ and codes_, which Take()
    // overwrites here.
    Changes changes{.periods = Take(periods_, CheckedKind::Periods), .codes = Take(codes_, CheckedKind::Codes)};
    QString people = people_;
    if (Dialog.GetPersonChoice() == PersonChoice::All) people.clear();
    if (Dialog.GetPersonChoice() == PersonChoice::ChooseNow) people = PickPeople(offered(*this));
    changes.people = people != people_;
    people_ = people;
    return changes;
}

bool ResultsChoice::Take(Checked& kept, CheckedKind kind)
{
    const Checked now = Dialog.GetCheckedLists(kind);
    const bool isNew = now.ids != kept.ids;
    kept = now;
    return isNew;
}

QString ResultsChoice::PickPeople(const QString& offered) const
{
    TfwDataSet people(offered, {.keyField = "Id", .editable = false});
    people.HideKeyField = false;
    {
        const CursorGuard cursor(CursorKind::Hourglass);
        people.Refresh();
    }
    TfrmHromVybOsob dialog;
    dialog.srcVyber.SetDataSet(&people.GetDataSet());
    // Cancelling keeps the earlier people, yet the newly ticked months and codes stay stored.
    if (!dialog.Execute()) return people_;
    const QStringList chosen = dialog.CollectSelected();
    // Picking everyone drops the condition altogether. Of five people offered, picking 4, 7 and 9
    // gives "4,7,9", picking all five gives "", and picking none gives "0".
    if (chosen.size() == people.GetDataSet().RecordCount()) return {};
    return chosen.isEmpty() ? QString(kNobody) : chosen.join(',');
}

QString ResultsChoice::PeopleCondition() const { return people_.isEmpty() ? QString() : " AND vpa_kdaId IN (" + people_ + ')'; }
