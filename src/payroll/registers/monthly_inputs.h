// Rows of mdaMesData, a month's inputs: what screens read of them, and what is done to many at once. Whoever may see only some cost
// centres reads and writes only the rows of their people.
#pragma once
#include "payroll/calc/wage_codes.h"
#include "payroll/registers/wage_code_inputs.h"
#include <QStringList>
#include <span>

struct WageCodeGroup {
    const char* name;
    CodeList codes;
};
std::span<const WageCodeGroup> WageCodeGroups(); // the last one holds all

QString MonthlyWageCodesSQL(); // those that rows may be given
QString WageCodesWithRowsSQL(const WageCodeGroup& group); // besides these, codes that hold no longer but have rows
// With the employment's number, name and profession, as they were entered. AgreedAmount: see below.
QString MonthlyRowsSQL(int mdkodId);
QString EmploymentRowsSQL(int kdaId); // of all codes
// Who agreed on an amount, not on working time: members of bodies, partners, people without a calendar. Of kdaPracPom.
QString AgreedAmountCondition();
QString EmploymentWageCodesSQL(); // all codes; Plati: rows of an employment may be given it
QString OfferedEmploymentsSQL(); // who can be given rows
// The same for others: "'P' AS Kod, kdaId AS Id, kdaCisPrac AS Cislo", and a further condition.
QString OfferedPeopleSQL(const QString& keys, const QString& condition);
QString OrderCodesSQL(); // in use

// The next two do it for all or for none, and throw.
// A row of the code for each employment, in their order, with its cost centre and what else the code takes. Answers the first one's mdaId.
int EnterMonthlyRows(const WageCodeInputs& code, const QStringList& employments);
void DeleteMonthlyRows(const QStringList& rows);
// Moves rows to another code. What that doesn't take is cleared; a profession and an order that it wants and the row lacks are those of the
// employment. A row that the database refuses stays as it is, and the user is told.
void ChangeWageCode(const QStringList& rows, const WageCodeInputs& code);
