// "Evidenční list důchodového pojištění": what a year of an employment counts for a pension. Records of relDP with their lines
// (relPrubehPoj) and, for years before 2009, excluded periods (relVynetiES); relOrganiz holds the employer of each month.
#pragma once
#include "efiling/filing.h"
#include "payroll/registers/pension_employments.h"

constexpr char kPensionRecords[] = "SELECT * FROM relDP LEFT JOIN relOrganiz ON relOrgObdId=rel_obdId WHERE #RECORDS#";

// Answers the new records, which are checked; throws Error.
std::vector<int> BuildPensionRecords(int period, const QStringList& employments);
void WorkOutPensionRecords(std::vector<NewFiling>& records); // addresses
void StorePensionEmployer(int period); // as it is now
int CorrectPensionRecord(int record); // a further one like it, with its lines

// A record with what belongs to it, as its check needs it
struct StoredPensionLine {
    QString activity, kind, group; // as they stand
    bool isSmallScope = false;
    QDate from, to;
    int days = 0, excluded = 0, deducted = 0;
    double base = 0;
    std::array<QString, 13> marks{};
};
struct PensionFinding {
    QString place, text; // "L" the record, "V" excluded periods, else the line's codes
};
std::vector<PensionFinding> FindPensionFaults(
    const RecordValues& record, const std::vector<StoredPensionLine>& lines, const std::vector<payroll::ExcludedPeriod>& excluded);
void CheckPensionRecords(const std::vector<int>& records); // many at once
constexpr char kEmployerIncomplete[] = "Není uveden některý povinný údaj (název, VS, číslo, obec, PSČ)";
bool IsEmployerComplete(const RecordValues& employer); // of relOrganiz

void WritePensionRecords(XmlText& xml, FilingRecords& records, const QString& version);
void CheckPensionRecord(const RecordValues& record, FilingFindings& findings);
