// Payment orders: what the employer pays for a month, one row of vhpPriBanka for each payment. They are built from payslip lines, or for
// advances from the standing deductions.
#pragma once
#include "payroll/registers/bank_details.h"
#include <QString>

class DataSet;

// Types of orders (vhpTyp). From 10 to 99 they stand in the list for the bank.
namespace order {
constexpr int kBuiltOpen = 1, kBuiltClosed = 2; // the head of a build, by the state of its month
constexpr int kOffice = 10; // a sum for an office or an insurer
constexpr int kForPerson = 11; // to a payee, for one person
constexpr int kToPerson = 12; // to somebody's own account
constexpr int kCollected = 20, kCollectedFees = 21; // to the collecting bank
constexpr int kEmployersPension = 30, kPension = 31, kBulk = 50; // one sum for many people
constexpr int kReleased = 90; // a deduction that was held back
constexpr int kTyped = 99;
constexpr int kCollectedItem = 120; // the people behind a sum
constexpr int kEmployersPensionItem = 130, kPensionItem = 131, kBulkItem = 150;
constexpr int kBehindSum = 100; // so much more than their sum's type is theirs
}

struct OrderSet { // what is built at once
    int period = 0;
    bool advances = false;
    int advanceCode = 0; // wage code, with advances
    bool central = false; // of all plants: these are never built here

    QString Table() const { return central ? QStringLiteral("GvhpPriBanka") : QStringLiteral("vhpPriBanka"); }
};

struct PaymentParams { // payroll parameters 49, 52 and 53 of the period
    double fee = 0; // for each item of a collected payment
    QString variable, constant; // symbols of payments that have none
};
PaymentParams LoadPaymentParams(int period);

// Replaces the orders that weren't sent. Asks first what has to be asked; throws, and the old ones stay.
void BuildPaymentOrders(const OrderSet& set);

// The collecting bank gets more, for one more item. Within the caller's transaction.
void PayToCollectingBank(const OrderSet& set, int payee, qint64 hellers);

// Checks and completes the bank details of a row in edit state. True when they can be used.
bool ValidatePaymentRow(DataSet& row, const PaymentParams& params);

// A symbol with its default and the placeholders of dates: big letters are the order's month, small ones today.
QString ExpandSymbolPlaceholders(const QString& symbol, PaymentSymbol kind, int period, const PaymentParams& params);
