#include "exports/stored_query.h"
#include "core/db.h"
#include "exports/amounts.h"
#include "sql/error.h"
#include "sql/parser.h"
#include <QRegularExpression>

namespace {

bool OnlyReads(const sql::QueryBody& body)
{
    if (!body.core) return OnlyReads(*body.left) && OnlyReads(*body.right);
    return body.core->into.name.empty()
        && std::none_of(body.core->items.begin(), body.core->items.end(), [](const sql::SelectItem& item) { return item.variable >= 0; });
}

bool IsOneSelect(const QString& sql)
{
    try {
        const auto batch = sql::ParseBatch(sql.toStdString());
        return batch->statements.size() == 1 && batch->statements[0]->kind == sql::StatementKind::Select
            && OnlyReads(*batch->statements[0]->As<sql::SelectStatement>().query->body);
    } catch (const sql::SqlError& error) {
        throw Error(QString::fromUtf8(error.what()));
    }
}

}

void CheckStoredQuery(const QString& sql)
{
    if (!IsOneSelect(sql)) throw Error(QStringLiteral("Dotaz musí být jediný příkaz SELECT, který nic nemění."));
}

QString FillStoredQuery(QString sql, const ExportBatch& batch)
{
    sql.replace(QLatin1StringView("#EIPID#"), QString::number(batch.id), Qt::CaseInsensitive);
    sql.replace(QLatin1StringView("#OBDOBI#"), QString::number(batch.period), Qt::CaseInsensitive);
    static const QRegularExpression kOrders(QStringLiteral("\\bvhpPriBanka\\b"), QRegularExpression::CaseInsensitiveOption);
    return batch.central ? sql.replace(kOrders, batch.OrderTable()) : sql;
}

ExportContent MakeStoredContent(const ExportBatch& batch, const QString& sql)
{
    const QString query = FillStoredQuery(sql, batch);
    CheckStoredQuery(query);
    const SqlResult result = GetDB().Run(query);
    const ResultSet& rows = result.sets.at(0);
    std::vector<int> lines;
    for (int place; (place = rows.Find(QStringLiteral("Veta%1").arg(lines.size() + 1))) >= 0;) lines.push_back(place);
    const int count = rows.Find("Pocet"), amount = rows.Find("Castka"), group = rows.Find("Skupina");
    ExportContent content;
    for (int row = 0; row < rows.Rows(); ++row) {
        ExportRow made;
        for (const int place : lines) made.lines.append(rows.At(row, place).ToText());
        if (count >= 0) made.count = int(rows.At(row, count).ToInt());
        if (amount >= 0) made.hellers = Hellers(rows.At(row, amount));
        if (group >= 0) made.group = rows.At(row, group).ToText();
        content.rows.push_back(std::move(made));
    }
    return content;
}
