#include "payroll/screens/minimum_wages.h"
#include "controls/grid.h"
#include "controls/look.h"
#include "core/query_rows.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "payroll/screens/month_detail.h"
#include "shell/guard.h"
#include <QBoxLayout>
#include <QLabel>
#include <QScopedValueRollback>

namespace {

constexpr EditColumn kMinimumWageColumns[] = {
    EditColumn{"Sazba", "Kč/hod při PD", 110}.ReadOnly(),
    {"minMzda1", "základní sazba", 100},
    {"minMzda2", "90 %"},
    {"minMzda3", "80 %"},
    {"minMzda4", "75 %"},
    {"minMzda5", "50 %"},
};
constexpr const char* kReducedColumns[] = {"minMzda2", "minMzda3", "minMzda4"};
constexpr char kLastRate[] = "minMzda5", kUserKind[] = "U";

const TfwStyle kStatutoryRow{.Color = QColor(Qt::lightGray), .TextColor = {}, .Bold = {}};

const char* TextOf(MinimumWageRules rules)
{
    switch (rules) {
    case MinimumWageRules::Reduced:
        return " 90 % základní sazby: první pracovní poměr zaměstnance ve věku 18 - 21 let po dobu 6 měsíců ode dne vzniku\n"
               " 80 % základní sazby: mladistvý zaměstnanec\n"
               " 75 % základní sazby: poživatel invalidního důchodu 1. a 2. stupně (do 12/2009 částečného ID)\n"
               " 50 % základní sazby: poživatel invalidního důchodu 3. stupně (do 12/2009 plného ID)";
    case MinimumWageRules::OneRate: return " Od 1.1.2013 do 31.7.2013 platí základní sazba pro všechny kategorie";
    case MinimumWageRules::Invalidity: return " Od 1.8.2013 platí základní sazba a sazba pro poživatele invalidního důchodu";
    case MinimumWageRules::OneRateAgain: break;
    }
    return " Od 1.1.2017 platí základní sazba pro všechny kategorie";
}

}

bool TfrmMinMzda::InitForm(const TfwParams& params)
{
    ReadIntervals();
    if (!TfrmEditList::InitForm(params)) return false;
    View().OptionsData.Appending = false; // a new row begins with its weekly hours
    View().OptionsData.Inserting = false;
    Rows().BeforeInsertLast = [this](DataSet&) { return adding_; };

    auto* const choice = new QHBoxLayout;
    choice->setContentsMargins(8, 8, 8, 8);
    cboPlatnost_ = new TfwComboBox(&Client());
    cboPlatnost_->setObjectName("cboPlatnost");
    cboPlatnost_->setFixedWidth(ForLetters(190));
    cboPlatnost_->GetProperties().DropDownListStyle = DropDownStyle::FixedList;
    cboPlatnost_->GetProperties().ImmediatePost = true;
    cboPlatnost_->GetProperties().OnEditValueChanged = [this](CustomEdit&) { Guarded([this] { FollowChoice(); }); };
    choice->addWidget(new QLabel(QStringLiteral("Platnost"), &Client()));
    choice->addWidget(cboPlatnost_);
    choice->addStretch(1);
    lblPravidla_ = new QLabel(&Client());
    lblPravidla_->setObjectName("lblPravidla");
    lblPravidla_->setMargin(8);
    auto& client = dynamic_cast<QBoxLayout&>(*Client().layout());
    client.insertLayout(0, choice);
    client.addWidget(lblPravidla_);
    return true;
}

bool TfrmMinMzda::ApplyCallParams(const TfwParams& params, bool repeated)
{
    if (repeated) return true; // the window comes forward as it is
    OfferIntervals();
    return TfrmEditList::ApplyCallParams(params, repeated);
}

// Intervals of validity

void TfrmMinMzda::ReadIntervals()
{
    intervals_.clear();
    for (QueryRows row(
             "SELECT minDatumOd, minDatumDo, ISNULL(minDatumOd,'2000-01-01') AS Od, ISNULL(minDatumDo,'2100-01-01') AS Do, "
             "MAX(CASE WHEN minTydenPrDoba=0 THEN minMzda1 END) AS monthly, MAX(CASE WHEN minTydenPrDoba>0 THEN minMzda1 END) AS hourly, "
             "MAX(CASE WHEN minTydenPrDoba=0 THEN minMzda5 END) AS monthlyInvalidity, MAX(CASE WHEN minTydenPrDoba>0 THEN minMzda5 END) AS "
             "hourlyInvalidity, "
             "CONVERT(VARCHAR(10), ISNULL(minDatumOd,'2000-01-01'), 104)+' - '+CONVERT(VARCHAR(10), ISNULL(minDatumDo,'2100-01-01'), 104) "
             "AS "
             "name FROM parMinMzda WHERE minKodVety='Z' GROUP BY minDatumOd, minDatumDo ORDER BY Od DESC");
         row.Next();)
        intervals_.push_back({.wage = {DateToObdobi(row["Od"]), row.Number("monthly"), row.Number("hourly"),
                                  row.Number("monthlyInvalidity"), row.Number("hourlyInvalidity")},
            .from = row["minDatumOd"],
            .to = row["minDatumDo"],
            .lastPeriod = DateToObdobi(row["Do"]),
            .text = row.Text("name")});
}

void TfrmMinMzda::OfferIntervals()
{
    std::vector<ComboItem> items;
    for (const Interval& interval : intervals_) items.emplace_back(interval.text);
    cboPlatnost_->GetProperties().Items = items;
    const auto current = std::ranges::find_if(intervals_, [now = ShdGlob().CurrentPeriod().obdId](const Interval& interval) {
        return interval.wage.period <= now && now <= interval.lastPeriod;
    });
    if (intervals_.empty()) return;
    const Interval& chosen = current == intervals_.end() ? intervals_.front() : *current;
    cboPlatnost_->SetItemIndex(int(&chosen - intervals_.data()));
    ShowInterval(chosen);
}

void TfrmMinMzda::ActionNotify(const QString& name, const std::any& data)
{
    TfrmEditList::ActionNotify(name, data);
    if (name == kMonthChanged) OfferIntervals();
}

void TfrmMinMzda::FollowChoice()
{
    const int index = cboPlatnost_->ItemIndex();
    if (index < 0 || intervals_[size_t(index)].text == interval_.text) return;
    if (!CheckPendingChanges(true)) return cboPlatnost_->SetEditValue(interval_.text);
    ShowInterval(intervals_[size_t(index)]);
    RefreshFromMaster();
}

void TfrmMinMzda::ShowInterval(const Interval& interval)
{
    interval_ = interval;
    const MinimumWageRules rules = MinimumWageRulesOf(interval.wage.period);
    if (shownRules_ == rules) return; // columns stay as the user has arranged them
    shownRules_ = rules;
    const bool isReduced = rules == MinimumWageRules::Reduced, isInvalidity = rules == MinimumWageRules::Invalidity;
    for (const char* column : kReducedColumns) FindItem(column)->SetVisible(isReduced);
    FindItem(kLastRate)->SetVisible(isReduced || isInvalidity);
    FindItem(kLastRate)->Caption = isInvalidity ? QStringLiteral("invalidní") : QStringLiteral("50 %");
    lblPravidla_->setText(QString::fromUtf8(TextOf(rules)));
}

// Rows

TfrmEditList::Setup TfrmMinMzda::GetSetup() const { return {"MinMzda", "parMinMzda", "minId", kMinimumWageColumns}; }

QString TfrmMinMzda::GetSQL() const
{
    return QStringLiteral(
        "SELECT M.*, CASE WHEN minKodVety='Z' AND minTydenPrDoba=0 THEN 'Zákon/měs' WHEN minKodVety='Z' THEN 'Zákon/hod' WHEN "
        "minTydenPrDoba=0 THEN 'Kč/měsíc' ELSE REPLACE(RIGHT('0'+CONVERT(VARCHAR(10), CONVERT(DECIMAL(5,2), minTydenPrDoba)), 5), '.', "
        "',')+'/hod' END AS Sazba FROM parMinMzda M WHERE dbo.acfPlati4Obdobi(minDatumOd, minDatumDo, %1)=1 ORDER BY minKodVety DESC, "
        "minTydenPrDoba DESC")
        .arg(interval_.wage.period);
}

bool TfrmMinMzda::IsOpen() const { return interval_.lastPeriod >= ShdGlob().CurrentPeriod().obdId; }

bool TfrmMinMzda::IsUserRow(int record) const { return ValueAt(record, "minKodVety").ToText() == kUserKind; }

FieldUse TfrmMinMzda::UseOf(const QString& field, int record) const
{
    if (!IsOpen() || !IsUserRow(record)) return FieldUse::Shown;
    const bool isReduced = shownRules_ == MinimumWageRules::Reduced;
    if (field == kLastRate) return isReduced || shownRules_ == MinimumWageRules::Invalidity ? FieldUse::Edited : FieldUse::Shown;
    return isReduced || std::ranges::find(kReducedColumns, field) == std::end(kReducedColumns) ? FieldUse::Edited : FieldUse::Shown;
}

const TfwStyle* TfrmMinMzda::StyleOf(int record, const TfwGridColumn&) const { return IsUserRow(record) ? nullptr : &kStatutoryRow; }

QString TfrmMinMzda::WhyKept() const
{
    return IsUserRow(CurrentRecord()) && IsOpen() ? QString() : QStringLiteral("Smazat lze jen vlastní sazbu, která ještě platí.");
}

void TfrmMinMzda::UpdateActionStates()
{
    TfrmEditList::UpdateActionStates();
    ToolBar().GetNewAction().SetEnabled(IsOpen() && !ToolBar().IsReadOnly());
    if (IsOpen() && Rows().Active() && IsUserRow(CurrentRecord())) return;
    for (const char* action : {"actSave", "actCancel", "actDelete"}) ToolBar().GetAction(action).SetEnabled(false);
}

void TfrmMinMzda::NewRecord()
{
    if (!IsOpen() || !CheckPendingChanges(true)) return;
    constexpr double kMostHours = 99.99; // as they are shown
    double hours = 0;
    if (!InputFloatDlg(
            QStringLiteral("Týdenní pracovní doba"), QStringLiteral("Zadejte požadovanou hodnotu. 0 = Měsíční mzda"), 2, hours, kMostHours))
        return;
    const bool exists = Rows().Locate("minKodVety;minTydenPrDoba", {kUserKind, hours});
    if (exists
        && FwMessageDlg(
               QStringLiteral("Minimální mzda pro zvoleny typ pracovní doby existuje.\r\rPřepočítat ?"), DialogType::Confirmation, mbYesNo)
            != DialogResult::Yes)
        return;
    const QScopedValueRollback adding(adding_, true);
    weeklyHours_ = hours;
    try {
        if (!(exists ? Rows().Edit() : Rows().Append())) return;
        SetMinimumWage(Rows(), interval_.wage, hours);
        if (!Rows().Post()) Rows().Cancel();
    } catch (...) {
        if (Rows().IsEditing()) Rows().Cancel();
        throw;
    }
    Rows().Reopen(true);
}

void TfrmMinMzda::InitNewRow(DataSet& row)
{
    row.SetValue("minKodVety", kUserKind);
    row.SetValue("minTydenPrDoba", weeklyHours_);
    row.SetValue("minDatumOd", interval_.from);
    row.SetValue("minDatumDo", interval_.to);
}
