// Standing monthly rates (kdMesSazby) of one wage code, of all employees: what screens read of them, and how many get a new one at once.
// Whoever may see only some cost centres reads and writes only the rates of their people.
#pragma once
#include "payroll/registers/shared_data.h"
#include <QStringList>

// With the employment's number, name and places, and ZVPlat: paid by the month (1), else by time (0).
QString RatesInPeriodSQL(int mdkodId, const PayrollPeriod& period); // those that hold on some day of it
QString RatesSinceSQL(int mdkodId, const PayrollPeriod& period); // those that begin in it or later
QString RateHistorySQL(int mdkodId, int kdaId); // the newest first

QString OfferedForNewRateSQL(int mdkodId, const PayrollPeriod& period); // employments without a rate that begins in it; their last tariff

// The next two do it for all or for none, and throw.
// A new rate from that day on for each employment; the one that held ends the day before. Who has a later one keeps what he has.
struct NewRates {
    int first = 0; // kdmId; 0: none
    qint64 count = 0;
};
NewRates EnterRates(int mdkodId, QDate from, const QStringList& employments);
void DeleteRates(const QStringList& rates); // what they ended holds on
void LetFormerRateHold(const Variant& kdmId); // before a single one is deleted
void MoveFormerRatesEnd(const DataSet& rate, const Variant& kdmId); // before a corrected start is posted

QString PaidWageCodesSQL(); // for work, to any employee in any month
// What a premium in per cent makes of the amounts that people were paid: by Zaklad, the sum of those codes in those periods, each a list
// of ids joined by ",".
QString PremiumProposalsSQL(const QString& rates, const QString& periods, const QString& codes);
