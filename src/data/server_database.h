// A T-SQL server as the program's database.
#pragma once
#include "data/database.h"

struct ServerOptions {
    QString host; // "mzdy.firma.cz", "mzdy.firma.cz,1433" or "mzdy.firma.cz\instance"
    QString database, login, password;
    QString application = {}; // what the server's administrator sees
    QString certificates = {}; // a file with those who may have signed the server's; empty: whom this machine trusts
    QString scripts = {}; // the folder with the database's scripts; empty: it isn't one of the program's
    bool forSession = false; // the heartbeat's connection: waits for nobody's transaction
    // Called several times a second while the server doesn't answer, with the seconds so far; false gives up. 0: it has answered.
    std::function<bool(double seconds)> onSilence = {};
};
// Throws DatabaseError.
std::unique_ptr<Database> OpenServerDatabase(const ServerOptions& options);
