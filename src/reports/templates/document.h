// Letters and other text documents (.docx) as templates: the rows of a report go into their content controls.
#pragma once
#include "reports/engine/report_set.h"
#include <QByteArray>

// The title of a control says what it shows: a field ("Prijmeni", or "dstOsobyPrijmeni" for that of one set), in lists and repeated sections
// a set ("dstOsoby" or "Osoby"). Without sets the document stays as it is. Throws Error when it is none.
QByteArray FillDocument(const QByteArray& document, const std::vector<ReportSet>& sets);
