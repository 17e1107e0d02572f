// How the ODBC driver finds a server.
#pragma once
#include <QString>
#include <optional>

// The name under which the driver's settings have the server. Everything on the way is encrypted, and the server's certificate is checked
// against the file `certificates`, or whom this machine trusts; on this machine itself neither is needed. Throws DatabaseError.
QString NameInDriverSettings(const QString& host, const QString& certificates);
// Whether somebody listens there, whoever it is. Not known of instances, which have no fixed port.
std::optional<bool> TakesConnections(const QString& host);
