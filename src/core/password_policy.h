// What passwords must be like: settings of group 15.
#pragma once
#include "base/variant.h"

struct PasswordPolicy {
    bool enabled = false;
    int minimumLength = 6;
    bool needsCapital = false, needsDigit = false, needsSpecial = false;
    int validDays = 0; // 0: for ever
};

struct PasswordCheck {
    bool length = false, capital = false, digit = false, special = false, expired = false;
    bool valid = false; // everything that the policy asks for, and not expired
};

void EnsureDefaultParams(int code = 0); // makes missing settings: one of them, or 0 for those of the policy
PasswordPolicy ReadPasswordPolicy(); // for the user who works
PasswordCheck CheckPassword(const QString& password, const PasswordPolicy& policy); // without its age
// With the age of the working user's password.
PasswordCheck ValidatePassword(const QString& password, const PasswordPolicy& policy);
void ShowPasswordPolicyError(const PasswordPolicy& policy, const PasswordCheck& check); // the first broken rule; says nothing of the age

// Users of the shipped object group need a password of this length and nothing else.
constexpr int kShortestPassword = 6;
bool IsExemptFromPolicy(const QString& userID, const QString& objectGroup);

// Whether a user may have the password that was typed twice. False: refused, and whoever typed it was told why.
bool AcceptPassword(const QString& userID, const QString& objectGroup, const QString& wanted, const QString& confirmed);

// The working user's password. False: refused, and he was told why.
bool ChangePassword(const QString& old, const QString& wanted, const QString& confirmed);
