// What clerks do with payment orders between building and sending them. Everything that writes is one transaction.
#pragma once
#include "exports/payment_orders.h"
#include <QStringList>

class PostingRules;

QString OrdersOf(const OrderSet& set); // the condition, "vhp_obdId=202605 AND ..."
QString OrdersBuiltBy(const OrderSet& set); // those of one building: there may be advances under several wage codes in a month

struct OrderTotals {
    struct Part {
        int count = 0;
        double amount = 0;
    };
    Part built, toSend, sent;
};
OrderTotals ReadOrderTotals(const OrderSet& set, const QString& condition); // " AND vhpTyp=120"

// Earlier ones of the last year of which orders wait or have to be built, though some of them, or of a month before, were sent. The newest
// first.
QStringList UnfinishedMonths(const OrderSet& set);

// What an export of the marked ones leaves behind, for its closing message: "\r\r..", empty when nothing stays.
QString DescribeUnsent(const OrderSet& set, const QString& condition);

// Who gets, or got, an order, as a part of a query. One for a single person bears his name: what it takes from him is somebody else's.
QString PayeeOfOrder();

// Whose marked orders don't go to the account that is named now: it was changed after they were built, or in their list.
QStringList PayeesOfOtherAccounts(const OrderSet& set, const QString& condition);
// Whose marked orders were taken back after less was owed: what was too much waits beside them, and building again takes it off.
QStringList PayeesOfOldAmounts(const OrderSet& set, const QString& condition);
// Whose marked orders bear the general symbol, though only one of his own says whose money it is. Empty: nobody's.
QString DescribeMissingSymbols(const OrderSet& set, const QString& condition);
QString ListPayees(const QStringList& payees); // for messages: the first ones, and how many there are

enum class Marking { All, None, Inverse, Chosen };
// For rows of the list (vhpId). Chosen: exactly those whose column holds one of the values.
void MarkOrders(const OrderSet& set, const QStringList& rows, Marking how, const QString& column = {}, const QStringList& values = {});
// The marked ones, and those without a usable account, count as sent on that day; null: they wait again.
void MarkOrdersSent(const OrderSet& set, const QStringList& rows, const Variant& day);
void ReturnToWaiting(const OrderSet& set, const QStringList& ids); // out of the list for the bank

// The account in the books says what entries on it are told apart by.
void SetAccountAnalytics(const OrderSet& set, DataSet& order, const PostingRules& rules);
// Raises the order for everybody to a payee, or adds a second one when it was sent. False: there is none.
bool RaiseOrder(const OrderSet& set, int type, int payee, qint64 hellers, bool isBuilt = true);
// So much more was typed into a row of the list behind such an order. It isn't built: built again, the orders are as before.
bool RaiseSumOf(const OrderSet& set, const DataSet& listed, double more);

// Deductions that were taken from somebody's pay and held back, of all months
QString DepositsSQL();
// Makes an order of one. Answers why not; empty when it did.
QString ReleaseDeposit(const OrderSet& set, const DataSet& deposit);

// Contributions to a pension company that weren't deducted, though owed
QString ContributionsSQL(const OrderSet& set, int payee);
void AssignContribution(const OrderSet& set, const DataSet& contribution); // to the payee's list of people
