// Apart from testkit.cpp, whose main some tests replace, and the only place that knows where the sources lie.
#include "testkit.h"

QString kit::source(const QString& path) { return QStringLiteral(SOURCE_DIR) + '/' + path; }
