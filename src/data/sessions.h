// Who works with a database: programs keep their rows of _AppSessions alive by a heartbeat every 40 seconds.
#pragma once
#include "data/database.h"

constexpr int kLiveSessionSeconds = 70; // without one for longer a session is dead
QString IsSessionAliveSQL(); // a condition on its row

QString SessionsAtWorkSQL(); // Who, "computer=user": all but @own
void RequireNobodyAtWork(Database& database, const QString& why = {}); // throws Error, which names them
