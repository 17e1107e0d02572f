#include "data/sessions.h"

// A clock that was set ahead has written times that won't come for months: they don't count, either.
QString IsSessionAliveSQL()
{
    return QStringLiteral("aseLastActivityTime BETWEEN DATEADD(second,-%1,GETDATE()) AND DATEADD(second,%1,GETDATE())")
        .arg(kLiveSessionSeconds);
}

QString SessionsAtWorkSQL()
{
    return "SELECT RTRIM(ISNULL(aseHostInfo,''))+'='+RTRIM(ISNULL(aseUser,'')) AS Who FROM _AppSessions WHERE aseID<>@own AND "
        + IsSessionAliveSQL();
}

void RequireNobodyAtWork(Database& database, const QString& why)
{
    if (database.Execute("SELECT OBJECT_ID('_AppSessions')").Value().IsNull()) return; // made with the first session
    QStringList others;
    const ResultSet found = database.Execute(SessionsAtWorkSQL(), {{"own", ""}}).sets.at(0);
    for (int row = 0; row < found.Rows(); ++row) others.append(found.At(row, 0).ToText());
    if (others.isEmpty()) return;
    throw Error(why
        + QStringLiteral("V databázi pracuje %1. Ukončete program u všech uživatelů a zkuste to za minutu znovu.").arg(others.join(", ")));
}
