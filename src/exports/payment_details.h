// The bank details of one payment, in memory and in a row of orders.
#pragma once
#include "exports/payment_orders.h"
#include <span>

struct PaymentDetails {
    QString iban, prefix, number, bank, variable, constant, specific;
    bool prefixIsValid = true, numberIsValid = false, bankIsValid = false; // as of a payment without an account
    bool variableIsValid = true, constantIsValid = true, specificIsValid = true;
    bool isValid = false; // all of them

    // Checks them; good ones get their IBAN, default symbols, and dates for placeholders.
    void Complete(bool bankIsKnown, int period, const PaymentParams& params);
};

// Their columns in vhpPriBanka
struct DetailText {
    const char* column;
    QString PaymentDetails::*text;
};
struct DetailCheck {
    const char* column;
    bool PaymentDetails::*isValid;
};
std::span<const DetailText> DetailTexts();
std::span<const DetailCheck> DetailChecks();
