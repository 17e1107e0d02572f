// What a plant hands over of a month, and the tables of all plants that take it. Its rows come from its own database, or as lines of a
// file.
#pragma once
#include "core/db.h"
#include <span>

struct PlantTable {
    const char *prefix, *table, *caption;
    const char* query; // run at the plant; @period and @advances
    const char *before, *after; // what else changes when its rows are replaced; @plant, @number, @period. Empty: nothing
    bool mayBeEmpty = false; // a month without them is as it should be; of others it was forgotten to make them

    QString Column(const char* name) const { return QString(prefix) + name; } // "_obdId"
    bool IsOrders() const;
};
std::span<const PlantTable> PlantTables();
const PlantTable* FindPlantTable(const QString& prefix); // nullptr: there is none

struct PlantMonth {
    int plant = 0; // gzzId; 0 at the plant
    QString number = {}; // gzzCislo
    int period = 0;
    bool advances = false; // only payment orders of advances, else everything but them
};
bool IsPlantNumber(const QString& text); // two letters or digits: it names files and databases
bool HandsOverSurvey(int period); // the statisticians ask for half-years

struct PlantRows {
    const PlantTable* table;
    std::vector<ResultColumn> columns; // of the table but its key and the plant; a plant has the same tables
    std::vector<Variant> cells = {}; // of payment orders, and of what came as a file
    std::unique_ptr<RowReader> read = {}; // all others: a month may be too large for memory
    std::vector<int> places = {}; // of the columns in `read`
    size_t taken = 0; // of the cells

    int Count() const { return read ? int(read->Rows()) : columns.empty() ? 0 : int(cells.size() / columns.size()); }
    int Place(const char* column) const; // throws when there is none
    bool TakeNext(std::vector<Variant>& to); // adds the next row's cells; false behind the last one
};
std::vector<ResultColumn> ColumnsOf(const PlantTable& table); // all of them
PlantRows EmptyPlantRows(const PlantTable& table);
PlantRows ReadPlantRows(IfwDBBase& plant, const PlantTable& table, const PlantMonth& month); // throws, also when it lacks a column

// Replaces what the plant handed over before, also by nothing; payment orders only as far as they weren't sent. Within the caller's
// transaction.
void TakeOver(PlantRows rows, const PlantMonth& month);
