// A user's record and its saving: the same rules on every screen that edits users.
#pragma once
#include <QString>
#include <optional>

struct UserAccount {
    QString id; // empty: a new user, until he is saved
    QString loginName, fullName, domainLogin, signature, barcode;
    QString objectGroup; // counts only in an installation whose own group is the shipped one
    int language = 0;
    bool admin = false; // counts only when the built-in administrator saves it
    std::optional<QString> password = {}; // when a new one was typed
    QString confirmation = {};
};

// What his record offers to choose from, besides object groups.
constexpr char kLanguagesToChoose[] = "SELECT lngID,lngLangCode FROM _Language WHERE lngActive<>0 ORDER BY lngLangCode";

enum class AccountField { None, LoginName, DomainLogin, Password };

UserAccount NewUserAccount(); // with the default language
UserAccount ReadUserAccount(const QString& user); // throws Error when it is gone

// Refuses, asks and writes. False: the user was told why or didn't want it, `where` he can mend it, and nothing was written.
bool SaveUserAccount(UserAccount& account, AccountField& where, const QString& barcodeLabel);
