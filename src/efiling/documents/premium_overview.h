// "Přehled o výši pojistného": what the employer owes to social security for a month. Records of sszPVPoj, and of sszPVPojZamSleva with
// the employees for whom it pays less.
#pragma once
#include "efiling/filing.h"
#include <span>

constexpr char kPremiumOverviews[] =
    "SELECT *, CASE WHEN pvpojSazba='1' THEN 'A' ELSE 'N' END AS UplatSnizVZ FROM sszPVPoj WHERE #RECORDS#";

struct OverviewVersion { // all that a further one needs, besides the elements of its document
    const char *version, *schema, *code; // without a schema it can't be filed any more
    int last; // the last month of those that are built with it
    const char* totals; // figures that follow from others, a line each, in this order
};
std::span<const OverviewVersion> OverviewVersions();
bool IsOverviewTotal(const QString& version, const QString& column);
QString FindOverviewSchema(const QString& version); // "PVPOJ25" for "2025.0"; throws Error for one that can't be filed
// What an overview of that version and type ("N", "Z" or "S") holds: the only place that knows is its document.
QStringList ColumnsOfOverview(const QString& version, const QString& type);
bool HasEmployersDiscount(int period); // whether the employer may pay less for some then

QString MonthsWithoutOverviewSQL(int from); // obdId, Obdobi: calculated ones, newest first
int BuildPremiumOverview(int period); // the regular one. Answers the new record; throws Error
// Corrects ("Z") or cancels ("S") one that the office has accepted.
int BuildFurtherOverview(int record, const QString& type);

void CompletePremiumOverview(
    const RecordValues& record, const SetRecordValue& set); // zeros and totals; throws Error for an unknown version

void WritePremiumOverview(XmlText& xml, FilingRecords& records, const QString& version);
void CheckPremiumOverview(const RecordValues& record, FilingFindings& findings);
