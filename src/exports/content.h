// What an export writes: built-in formats and queries of the users make it, the engine numbers, counts, converts and writes it.
#pragma once
#include "data/database.h"
#include "exports/batch.h"
#include "exports/file_text.h"
#include <QStringList>

struct ExportRow { // usually one payment, one entry
    // In their order; blank ones aren't written. They may hold counters of the lines that hold them, "PORADOVE_CISLO_VETY_3" (the digit
    // says how many digits at least) and "PORADOVE_CISLO_SKUPINY_3", which begins anew with each group.
    QStringList lines;
    int count = 1; // records for which the row stands: 0 for heads and tails
    std::optional<qint64> hellers = {}; // in all rows or in none; what was written is compared with what counts as sent
    std::optional<QString> group = {}; // in all rows or in none
};

struct ExportContent {
    std::vector<ExportRow> rows;
    FileCoding coding = FileCoding::Windows;
    std::optional<QByteArray> document = {}; // the whole file, for those that aren't made of lines; the rows are only counted then
};

// Reads the data of its batch and makes the lines, within the export's transaction. `ids` are the rows that the user chose, if the
// screen lets him. What can't be written is an Error that names the payment: nothing is sent then.
using ContentMaker = ExportContent (*)(const ExportBatch& batch, const std::vector<int>& ids);

// Lines by patterns, see built_in_formats.cpp; `name` is the pattern that tells the user which row can't be written.
ExportContent FillLines(const ResultSet& batch, const ResultSet& rows, const char* lines, const char* name);
ContentMaker FindBuiltInFormat(const QString& code); // eifFormat; nullptr when it has none. built_in_formats.cpp
