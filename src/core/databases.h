// The databases that DB.ini offers at the login.
#pragma once
#include <QString>
#include <functional>
#include <vector>

struct TDbInfo {
    QString host, database, login, password; // the last two as stored, encrypted
    int number = 0; // of its section in DB.ini, from 1
    QString caption;

    QString ConnectionText() const; // throws Error when login or password can't be read
};

struct DatabaseList {
    std::vector<TDbInfo> entries;
    int selected = -1; // -1 without entries
    bool remembersLast = false;

    static DatabaseList Read(int wantedNumber); // -1: the usual one
    static void CheckName(const QString& database); // of one that is to be offered: "Korvat" or "Korvat_…". Throws Error
    void Remember(const TDbInfo& used) const; // as the usual one on this machine
    // Offers a database, or replaces its entry; login and password are given in the clear. The entry's number. Throws Error. A new one that
    // was moved from a file, or is called like one, becomes the usual one: work mustn't go on in the file.
    static int Add(const TDbInfo& added, bool wasMoved = false);
};

// What belongs to names under which this machine keeps something for the open company alone. Empty while DB.ini offers no other one and
// nothing is kept under the longer name: whoever remains alone goes on with his own.
QString CompanySuffix(const std::function<bool(const QString& suffix)>& isKept);

// For commands: opens a database file, or the entry of DB.ini that has this number. Throws Error.
void ConnectTo(const QString& database);

// What the program keeps for the user on this machine.
constexpr char kRegistryKey[] = "Korvat";
