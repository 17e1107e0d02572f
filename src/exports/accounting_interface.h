// Hands a month to an outside accounting system: as batches of lines in tables of this database, which that system reads by itself. Rows
// of ifsParams say which payroll value each column of a line gets (interface_definition.h).
#pragma once
#include "exports/payment_orders.h"
#include <QDate>
#include <QStringList>
#include <functional>
#include <optional>

// "D" accounting entries, "P" payment orders that are marked for sending, "B" bonuses that were kept back. Asks before anything is
// written. Orders count as sent with the batch. False: it failed, and the user knows.
bool ExportToIfs(const OrderSet& of, const QString& kind);

struct IfsPayment {
    QString way; // as the outside system calls it
    QDate due;
};
// The dialog belongs to the screens: their package hands it over. Nothing: the user cancelled.
void SetIfsPaymentDialog(std::function<std::optional<IfsPayment>()> ask);
QStringList IfsPaymentWays(); // that the outside system knows
QString LastIfsPaymentWay();

QString GetIfsCompany(); // as the other system calls the employer; throws Error until it has said so
QString GetIfsSystemId(); // what it calls the payroll
int NextIfsBatchId(); // within the transaction that adds the batch
// The other system stores the lines that it understands, else all or none.
void AddIfsBatch(int id, const QString& description, int nextLine, bool storesSingleLines = false);
