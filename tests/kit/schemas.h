#pragma once
#include <QString>

namespace kit {
// What the office's own schema ("zp/2025-v8/x.xsd") says against the document; empty: nothing. The schemas aren't part of the program:
// where they are missing, the test says that it was skipped.
QString SchemaProblem(const QByteArray& document, const QString& schema);
bool HasSchema(const QString& schema); // for a test that expects a problem
}
