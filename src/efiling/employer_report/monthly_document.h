// The document of the monthly report, as the authority's schema has it: a header, the month's sums and premiums, a form for each
// employment. Reads only.
#pragma once
#include "base/xml_text.h"
#include "data/database.h"
#include "exports/export.h"

namespace filing_kind { // of a monthly report (jmhzTypPodani)
constexpr char kRegular = 'R', kNewRegular = 'N', kCorrection = 'O', kFormsCancelled = 'S', kReportCancelled = 'Z', kToLookAt = 'X';
}

struct TJMHZParams { // what leaves in one document
    char kind = filing_kind::kRegular;
    int period = 0;
    QString identifier = {}; // of the report: it stays through all corrections
    bool hasPremiums = true, hasSums = true, hasForms = true;
    std::vector<int> forms = {}; // jmhzId; empty: all of the month
    bool givesNewIdentifiers = false; // to the forms
    ReportBundle bundle = {}; // of a report that is too large for one document
    bool isOnlyChecked = false; // also forms that the user doesn't see
};

QString FormsOf(const TJMHZParams& params); // "jmhMesZec WHERE ..": those that leave with it

struct FiledForm {
    int id = 0; // jmhzId
    QString identifier; // in this document
};

constexpr int kMostForms = 1500; // in one document

// Answers the forms that stand in it. Throws Error: then nothing may leave.
std::vector<FiledForm> CreateXMLMesZec(XmlText& xml, const TJMHZParams& params);
void CreateXMLMesZecStorno(XmlText& xml, const TJMHZParams& params); // cancels the whole report
