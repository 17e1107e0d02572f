// Exports that users define by queries of their own: rows of eiFormats whose code is USER. The engine runs those of a group; free
// queries are written as text with separators.
#pragma once
#include "exports/batch.h"

class DataSet;

struct UserExportGroup {
    const char *group, *subgroup, *caption;
};
constexpr char kFreeQueries[] = "USER"; // group and subgroup
constexpr UserExportGroup kUserExportGroups[] = {{"UCTO", "UCT", "Účetnictví"}, {"PLATBY", "HPU", "Platební příkazy - banka"},
    {"UCTO", "HPU", "Platební příkazy - párování"}, {"POJIST", "PRISP", "Platební příkazy - hromadné platby"},
    {"PODSPOR", "PS", "Podniková spořitelna"}, {kFreeQueries, kFreeQueries, "Nezařazené dotazy"}};

// Both throw Error: a query has to be one SELECT that only reads, and a format that batches name stays.
int SaveUserExport(const ExportFormat& format); // answers its number; a new one has 0
void DeleteUserExport(int id);

// To try a query: the group's last batch, else the last calculated month.
ExportBatch FindTrialBatch(const QString& group, const QString& subgroup);

int WriteSeparated(DataSet& rows, const QString& separator, const QString& file); // answers how many lines; throws Error
