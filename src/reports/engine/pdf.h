// Pages as a PDF, with an outline if the layout wants one. Several threads write the pages of long ones.
#pragma once
#include "reports/engine/pages.h"
#include <functional>

using TakesBytes = std::function<void(const char* bytes, qsizetype count)>; // may throw
// With a password it is encrypted by AES-256.
void WritePdf(ReportPages pages, const QString& title, const QString& password, const TakesBytes& file);
QByteArray MakePdf(const ReportPages& pages, const QString& title, const QString& password = {});
