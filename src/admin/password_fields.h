// Two masked editors for a new password. Until somebody types one they show that there is a password, and the second is closed.
#pragma once
#include "admin/user_account.h"
#include <functional>

class CustomEdit;

class PasswordFields {
public:
    PasswordFields(CustomEdit& password, CustomEdit& confirmation, std::function<void()> typed = {});
    void Reset(); // another user, or his changes were given up
    void ReadInto(UserAccount& account) const; // a password only when one was typed

private:
    void Typed();
    CustomEdit &password_, &confirmation_;
    std::function<void()> typed_;
    bool isResetting_ = false;
};
