#include "core/trace_sql.h"
#include "core/app.h"
#include "core/observer.h"
#include <QDir>
#include <QFile>

void SaveSQLToFile(const QString& sql, const QString& fileName)
{
    if (!GetApp().IsBuiltInAdmin()) return;
    const QString path = QDir::cleanPath(GetApp().GetAppPath() + "../sql-mssql/" + fileName);
    QFile file(path);
    if (file.open(QIODevice::WriteOnly | QIODevice::Truncate) && file.write(sql.toUtf8() + '\n') >= 0 && file.flush()) return;
    FwMessageDlg(QStringLiteral("%1\r\n(Zápis SQL do \"%2\")").arg(file.errorString(), path), DialogType::Information);
}
