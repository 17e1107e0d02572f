#include "core/key_lists.h"
#include "core/db.h"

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
    for (const QString& key : keys) places.append(QStringLiteral("(%1,%2)").arg(places.size()).arg(key.toInt()));
    return "(VALUES " + places.join(',') + ") N (place, chosen)";
}

qint64 RunInParts(const QStringList& keys, const std::function<QString(const QStringList& part)>& statement)
{
    constexpr int kKeysInStatement = 500;
    qint64 changed = 0;
    for (qsizetype from = 0; from < keys.size(); from += kKeysInStatement)
        changed += GetDB().Run(statement(keys.mid(from, kKeysInStatement))).affected;
    return changed;
}
