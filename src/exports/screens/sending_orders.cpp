// Which payment orders go to the bank, and their way there.
#include "controls/grid.h"
#include "core/db.h"
#include "core/ds.h"
#include "exports/accounting_interface.h"
#include "exports/export.h"
#include "exports/screens/choose_orders.h"
#include "exports/screens/parts.h"
#include "exports/screens/payment_orders.h"
#include "forms/input_dialogs.h"
#include "payroll/registers/periods.h"
#include "payroll/registers/shared_data.h"
#include "shell/guard.h"
#include <QMenu>

namespace {

constexpr char kNothingMarked[] = "Není vybrán žádný záznam!";

bool ConfirmPayees(const QString& warning, const QStringList& payees)
{
    return payees.isEmpty() || ConfirmRisk(warning + "\r\r" + ListPayees(payees) + "\r\rPřesto odeslat?");
}

// Orders keep the account that they were built with. Building again changes neither those of a closed month nor what came back.
bool ConfirmOtherAccounts(const QStringList& payees, bool canBuild)
{
    return ConfirmPayees(
        QStringLiteral("Tito příjemci mají teď uvedený jiný účet, než na který jde příkaz. Pokud se od sestavení změnil, %1.")
            .arg(canBuild ? QStringLiteral("sestavte příkazy znovu") : QStringLiteral("opravte ho v seznamu příkazů")),
        payees);
}

}

// Marks

QMenu* TfrmPrikazyBase::MakeMarkingMenu(QWidget& parent)
{
    auto* const menu = new QMenu(&parent);
    for (const auto& [caption, how] :
        {std::pair("Vše", Marking::All), {"Nic", Marking::None}, {"Inverze", Marking::Inverse}, {"Výběr", Marking::Chosen}})
        menu->addAction(QString::fromUtf8(caption), this, [this, how = how] { Guarded([this, how] { MarkToSend(how); }); });
    return menu;
}

// The shown ones as they are stored by now: others may have sent some, or advances were sent and took the marks.
PaymentList* TfrmPrikazyBase::SaveOrders()
{
    if (!CheckPendingChanges(true) || !CurrentOrders()) return nullptr;
    OrdersChanged();
    return CurrentOrders();
}

void TfrmPrikazyBase::MarkToSend(Marking how)
{
    PaymentList* const orders = SaveOrders();
    if (!orders || orders->Rows().IsEmpty()) return;
    if (how == Marking::All && totals_.toSend.count == totals_.built.count) return;
    if (how == Marking::None && totals_.toSend.count == 0) return;
    QString column;
    QStringList values;
    if (how == Marking::Chosen) {
        const char* const centre = "vhpKmenHS";
        const bool withCentres = !shown_.set.central && orders->FindItem(centre)->Visible()
            && GetDB().GetInt(QStringLiteral("SELECT COUNT(*) FROM (%1) t WHERE NOT vhpKmenHS IS NULL").arg(orders->GetPlainSQL())) > 0;
        TfrmPrikazyVybKOdes dialog(orders->GetPlainSQL(), shown_.set.central, withCentres, this);
        if (!dialog.Execute() || dialog.Values.isEmpty()) return;
        column = dialog.Column;
        values = dialog.Values;
    }
    const CursorGuard busy(CursorKind::Hourglass);
    MarkOrders(shown_.set, orders->AllKeys(), how, column, values);
    OrdersChanged();
    orders->GetGrid()->setFocus(); // these are in hand now, not what waits below
}

bool TfrmPrikazyBase::AskSendingDay(Variant& day, qsizetype waiting) const
{
    const QDate today = GetDB().GetServerDay().Date();
    const QString which = waiting ? QStringLiteral(" nezařazených položek (%1)").arg(waiting) : QString(); // not of the ticked orders
    day = today;
    while (true) {
        if (!InputDateDlg(QStringLiteral("Nastavení data odeslání vybraných položek"), "Zadejte datum odeslání" + which, day)) return false;
        if (day.IsNull()) {
            if (ConfirmRisk(QStringLiteral("Zrušit datum odeslaní?"))) return true; // they could be paid again
        } else if (day.ToDate() > today) {
            FwMessageDlg(QStringLiteral("Nelze zadat datum vyšší než dnešní!"), DialogType::Warning);
        } else if (DateToObdobi(day) < shown_.set.period) {
            FwMessageDlg(QStringLiteral("Nesoulad zadaného data a vybraného období!"), DialogType::Warning);
        } else {
            return true;
        }
    }
}

// Of those that wait the selected ones: they are paid by other means, such as an order to a foreign account.
void TfrmPrikazyBase::MarkSent()
{
    if (!CheckPendingChanges(true)) return; // a new item has no key before
    const PaymentList& waiting = List(PaymentList::Part::Waiting);
    const bool isWaiting = GetMainGrid() == waiting.GetGrid();
    const QStringList selected = isWaiting ? waiting.SelectedKeys() : QStringList();
    PaymentList* const orders = SaveOrders();
    if (!orders) return;
    if (isWaiting ? selected.isEmpty() : totals_.toSend.count < 1) {
        FwMessageDlg(QString::fromUtf8(kNothingMarked), DialogType::Information);
        return;
    }
    if (isWaiting && GetDB().Exists(shown_.set.Table() + " WHERE vhpCastka<=0 AND vhpId IN (" + selected.join(',') + ')')) {
        FwMessageDlg(QStringLiteral("Částka musí být > 0"), DialogType::Information); // it was paid too much
        return;
    }
    Variant day;
    if (!AskSendingDay(day, selected.size())) return;
    const CursorGuard busy(CursorKind::Hourglass);
    MarkOrdersSent(shown_.set, isWaiting ? selected : orders->AllKeys(), day);
    OrdersChanged();
}

// The way to the bank

bool TfrmPrikazyBase::ConfirmOrderExport() const
{
    if (shown_.set.period < ShdGlob().LastClosedPeriod().obdId
        && !ConfirmRisk(
            QStringLiteral("Export obdobi %1 ?").arg(periods_->GetDataSet().LookupValue("obdId", {shown_.set.period}, "Obdobi").ToText())))
        return false;
    const QString head = "SELECT COUNT(*) FROM " + shown_.set.Table() + " WHERE " + OrdersOf(shown_.set) + " AND vhpTyp=";
    return shown_.set.central || GetDB().GetInt(head + QString::number(order::kBuiltClosed)) > 0
        || ConfirmBuiltEarly("Platební příkazy", shown_.set.period);
}

QString TfrmPrikazyBase::OrdersSentAgain() const
{
    return " WHERE " + OrdersOf(shown_.set) + CurrentOrders()->GetCondition() + " AND vhpKOdeslani=1 AND vhpOdeslano=1";
}

// A few clicks would pay all wages again. "No", which Enter presses, sends the others: the second part of a month.
bool TfrmPrikazyBase::ConfirmSentAgain()
{
    const QString table = shown_.set.Table(), sent = OrdersSentAgain();
    const qint64 again = GetDB().GetInt("SELECT COUNT(*) FROM " + table + sent);
    if (again == 0) return true;
    const bool hasOthers = again < totals_.toSend.count;
    const DialogResult answer =
        FwMessageDlgOpt(QStringLiteral("Z vybraných příkazů jich %1 již bylo odesláno (vybráno celkem %2). Odeslat je znovu?")
                            .arg(again)
                            .arg(totals_.toSend.count)
                + (hasOthers ? QStringLiteral("\r\r\"Ne\" odešle jen ostatní.") : QString()),
            DialogType::Confirmation, hasOthers ? mbYesNoCancel : mbYesNo, -1, kFocusNo);
    if (answer != DialogResult::No || !hasOthers) return answer == DialogResult::Yes;
    GetDB().Run("UPDATE " + table + " SET vhpKOdeslani=0" + sent);
    OrdersChanged();
    return true;
}

// 'B' to the bank, 'H' lists of people for their fund, 'U' for accounting
void TfrmPrikazyBase::ExportOrders(char letter)
{
    PaymentList* const orders = SaveOrders();
    if (!orders) return;
    if (letter == 'B') {
        const char* const problem = IsDataSetFiltered(orders->Rows()) ? "Export nelze provést. Zrušte filtr!"
            : totals_.toSend.count == 0                               ? kNothingMarked
                                                                      : nullptr;
        if (problem) {
            FwMessageDlg(QString::fromUtf8(problem), DialogType::Information);
            return;
        }
        if (!ConfirmSentAgain()) return;
        if (!ConfirmPayees(QStringLiteral("Příkazy těchto příjemců už byly odeslány a teď mají dostat méně. Sestavte příkazy znovu, jinak "
                                          "odejdou staré částky."),
                PayeesOfOldAmounts(shown_.set, orders->GetCondition())))
            return;
        if (const QString problem = DescribeMissingSymbols(shown_.set, orders->GetCondition());
            !problem.isEmpty() && !ConfirmRisk(problem + "\r\rPřesto odeslat?"))
            return;
        const bool canBuild =
            shown_.set.period > ShdGlob().LastClosedPeriod().obdId && !GetDB().Exists(shown_.set.Table() + OrdersSentAgain());
        if (!ConfirmOtherAccounts(PayeesOfOtherAccounts(shown_.set, orders->GetCondition()), canBuild)) return;
    }
    if (!shown_.set.advances && !ConfirmOrderExport()) return;
    if (letter == 'B' && CurrentTab() == kPayments && goesToIfs_) {
        ExportToIfs(shown_.set, "P");
        OrdersChanged();
        return;
    }
    constexpr std::pair<const char*, const char*> kGroups[] = {{"PLATBY", "HPU"}, {"PLATBY", "CS"}, {"POJIST", "PRISP"}};
    const auto& [group, subgroup] = letter == 'U' ? std::pair("UCTO", "HPU") : kGroups[CurrentTab()];
    OrderSet others = shown_.set; // of the other kind: the export takes what is marked in the month
    others.advances = !others.advances;
    RunFormatExport({.group = group,
        .subgroup = subgroup,
        .period = shown_.set.period,
        .central = shown_.set.central,
        .fkId = letter == 'H' ? shown_.fund : 0,
        .prepare =
            [others] {
                // Lists of people keep theirs: nobody could mark them again.
                GetDB().Run(
                    "UPDATE " + others.Table() + " SET vhpKOdeslani=0 WHERE " + OrdersOf(others) + " AND vhpKOdeslani=1 AND vhpTyp<130");
            },
        .addendum = letter == 'B' ? DescribeUnsent(shown_.set, orders->GetCondition()) : QString()});
    OrdersChanged();
}
