// Rows of kdSrazky: deductions, advances, ways of paying out, and standing additions to the bases of insurance and tax.
#pragma once
#include "base/variant.h"

class DataSet;

enum class DeductionKind { Deduction, Addition };

// A person's rows with Platnost and Plati, and with PrijemceLook: who gets the money, or where. A condition may follow.
QString DeductionsSQL(DeductionKind kind, const QString& kdoId);
QString DeductionCodesSQL(DeductionKind kind); // that they may have, with KodNazev and Plati
// What persons' rows may name or do name, with the text to choose by: Ucet, Adresa. Own ones have the person's sub_kdoId. `kdoIds` are
// joined by "," or a query.
QString DeductionAccountsSQL(const QString& kdoIds);
QString DeductionAddressesSQL(const QString& kdoIds);
extern const char* const kDeductionPayeesSQL; // subjects with their kind, cisNumKod

namespace dispatch { // ways of sending, code list 340
constexpr int kByPost = 2, kToAccount = 3, kToSavings = 4, kRestToSavings = 5;
}
bool HasAccountOfItsOwn(int payeeKind); // a payment to an account; without it goes to the payee's. The kind: code list 310, 0: no payee

// What decides about the inputs of a deduction
struct DeductionChoices {
    int code = 0; // mdkodId
    int method = 0, dispatch = 0, payee = 0; // cisNumKod of kdsZvPrisp_cisId, kdsZpOdes_cisId and of the payee's kind; 0: none
};
bool IsKnownDeduction(const DeductionChoices& deduction);
bool TakesInput(const DeductionChoices& deduction, const QString& field); // true for fields that nothing decides about

struct DeductionCaptions {
    const char *monthly, *once, *paused, *delivered; // kdsSplatka, kdsSplatkaM, kdsNesrazet, kdsDatDoruc
};
DeductionCaptions CaptionsOf(const DeductionChoices& deduction);

// Conditions on the code lists 350 and 340
QString MethodsOfCode(int mdkodId);
QString DispatchesOfCode(int mdkodId); // empty: all

// By the rules of its wage code. False: `message` says what is wrong, and the field to mend gets the focus.
bool KontrolaSrazky(DataSet& deduction, QString& message);
// In the post's transaction: what still goes to the account that somebody's pay went to before. Empty: nothing.
QString TellOfFormerAccount(const DataSet& deduction);
