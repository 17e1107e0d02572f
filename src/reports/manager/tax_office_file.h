// Statements that the tax office takes as files: tables of sentences over the data sets of their reports.
#pragma once
#include "reports/manager/report.h"

bool HasTaxOfficeFile(const QString& report); // "pam8701"
struct TaxOfficeFile {
    QString name; // proposed
    QByteArray content;
};
TaxOfficeFile WriteEpoXml(const Report& report); // throws Error when it lacks a data set
void RunEpoXmlReport(const Report& report); // asks where to save it, and tells

int FindTaxOffice(int territorialCode); // its number; 0: there is none for that code
