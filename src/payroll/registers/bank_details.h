// Czech accounts, bank codes, payment symbols and IBANs.
#pragma once
#include "data/data_set.h"

// The bank details of a record, in the columns <prefix>Ucet1, Ucet2, _banId, Konstantni, Variabilni and Specificky.
// False at the first fault, which the user was told. Placeholders: "rrrr", "rr", "r" and "mm" stand for the month paid.
bool KontrolaBankSpojeni(DataSet& record, const QString& prefix, bool allowPlaceholders);

// The same for texts, which may have blanks around them.
bool IsAccountPrefix(const QString& prefix);
bool IsAccountNumber(const QString& number);
enum class PaymentSymbol { Variable, Constant, Specific };
bool IsPaymentSymbol(const QString& text, PaymentSymbol kind, bool allowPlaceholders);

bool KontrolaCislaUctu(const Field& account); // ..1: its prefix, which may be empty; ..2: its number
bool KontrolaKoduBanky(const Field& bank, DataSet* banks = nullptr); // nullptr: the shared list
bool KontrolaSymbolu(const Field& symbol, bool allowPlaceholders);

QString MakeIban(const QString& bban, const QString& countryCode);
bool KontrolaIBAN(const QString& iban);
QString SestavIBAN(const QString& accountPrefix, const QString& accountNumber, const QString& bankCode);
