// The rows of kdSrazky by their wage codes, of all people whom the user may see: what one register shows and changes at once.
#pragma once
#include "data/data_set.h"
#include <QStringList>
#include <vector>

struct DeductionGroup {
    const char* name;
    QStringList codes; // mdkodId: in use, or with rows
};
std::vector<DeductionGroup> ReadDeductionGroups(); // as the user chooses from them; throws

QString DeductionsOfCodeSQL(int code, bool onlyNotEnded);
QString PeopleWithDeductionSQL(int code); // kdoId

// Which details of its payment a row keeps: by the numbers of its way of sending (code list 340) and of its payee's kind (310); 0: none.
bool KeepsPaymentDetail(const QString& field, int way, int payeeKind);

// Each of these does it for all rows or for none, and throws.
int EnterDeductions(int code, const QStringList& persons); // empty rows; answers the first one's kdsId
void DeleteDeductions(const QStringList& rows);
int CountEmptyDeductions(int code); // of rows that were entered and never filled in
void DeleteEmptyDeductions(int code);
int CopyPayOutAccounts(const QStringList& advances); // from the account to which the rest of the pay goes; answers how many got one
int GetCodeForRisk(int code); // a contribution's other code, for people whose work is a risk; 0: none
int CopyContributions(const QStringList& rows, int toCode); // without their dates; answers how many
bool HasAdvancesToAccounts(int code);
