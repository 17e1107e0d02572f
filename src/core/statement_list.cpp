/*
 * Cuts a batch into trimmed statements at each tag, dropping blank ones, and joins them with the
 * same tag again.
 */
#include "core/statement_list.h"

namespace {
constexpr QLatin1StringView kStatementTag("/*STMT*/");
}

QString TfwStatementList::GetText() const { return statements_.join(kStatementTag); }

void TfwStatementList::SplitStatementBatch(const QString& text)
{
    statements_.clear();
    for (const QString& part : text.split(kStatementTag))
        if (QString statement = part.trimmed(); !statement.isEmpty()) statements_.append(statement);
}
