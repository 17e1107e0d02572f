/*
 * Adapts and takes apart SQL texts, runs them for a first column or for parts of a long key list,
 * and writes them to a file for the administrator. The functions share no state, and GetIdList
 * only joins what ReadFirstColumn reads.
 */
#include "payroll/registers/sql_texts.h"
#include "core/app.h"
#include "core/db.h"
#include "core/ds.h"
#include <QDir>
#include <QFile>

QString ConvertSQLToMSSQL(const QString& sql)
{
    static constexpr const char* kReplacements[][2] = {
        {"NVL", "ISNULL"}, {"SYSDATE", "GETDATE()"}, {"||", "+"}, {"LENGTH", "LEN"}, {"FROM DUAL", ""}};
    QString text = sql;
    // The pairs work one after another on the same text: "NVL(a, 0) || b" becomes "ISNULL(a, 0) +
    // b".
    for (const auto& [from, to] : kReplacements) text.replace(QLatin1StringView(from), QLatin1StringView(to), Qt::CaseInsensitive);
    return text;
}

QString GetSQLWithoutOrderBy(const QString& select)
{
    const TfwSelectParser parts = GetDB().ParseSelect(select);
    if (!parts.IsSelect()) return select;
    QStringList clauses;
    for (const QString& clause :
        {parts.GetPrefix(), parts.GetSelect(), parts.GetFrom(), parts.GetWhere(), parts.GetGroupBy(), parts.GetTail()})
        if (!clause.trimmed().isEmpty()) clauses.append(clause.trimmed());
    return clauses.join(' ');
}

QStringList ReadFirstColumn(const QString& sql)
{
    const SqlResult result = GetDB().Run(sql);
    QStringList values;
    for (int row = 0; row < result.sets.at(0).Rows(); ++row) values.append(result.sets[0].At(row, 0).ToText());
    return values;
}

QString GetIdList(const QString& sql) { return ReadFirstColumn(sql).join(','); }

QString NumberedKeys(const QStringList& keys)
{
    QStringList places;
    // The size before the append is the place, counted from 0: keys 12 and 7 give (0,12),(1,7).
    // There must be at least one key, as VALUES can't be empty.
    for (const QString& key : keys) places.append(QStringLiteral("(%1,%2)").arg(places.size()).arg(key.toInt()));
    return "(VALUES " + places.join(',') + ") N (place, chosen)";
}

qint64 RunInParts(const QStringList& keys, const std::function<QString(const QStringList& part)>& statement)
{
    constexpr int kKeysInStatement = 500;
    qint64 changed = 0;
    // 1200 keys run as 500, 500 and 200; no keys run nothing and answer 0. No transaction is
    // opened here, so the caller has to hold one if a failing part is to undo those before it.
    for (qsizetype from = 0; from < keys.size(); from += kKeysInStatement)
        changed += GetDB().Run(statement(keys.mid(from, kKeysInStatement))).affected;
    return changed;
}

void SaveSQLToFile(const QString& sql, const QString& fileName)
{
    if (!GetApp().IsBuiltInAdmin()) return;
    const QString path = QDir::cleanPath(GetApp().GetAppPath() + "../sql-mssql/" + fileName);
    QFile file(path);
    // flush() brings a failed write to light while its error can still be shown.
    if (file.open(QIODevice::WriteOnly | QIODevice::Truncate) && file.write(sql.toUtf8() + '\n') >= 0 && file.flush()) return;
    FwMessageDlg(QStringLiteral("%1\r\n(Zápis SQL do \"%2\")").arg(file.errorString(), path), DialogType::Information);
}
