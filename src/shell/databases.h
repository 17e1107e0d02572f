// The databases that DB.ini offers at the login.
#pragma once
#include <QString>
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
    void Remember(const TDbInfo& used) const; // as the usual one on this machine
};

// What the program keeps for the user on this machine.
inline constexpr char kRegistryKey[] = "Korvat";
