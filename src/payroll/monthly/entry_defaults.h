// What a new row takes over from the one before it, at first from the employment.
#pragma once
#include "data/data_set.h"

struct EntryDefaults {
    Variant costCentre, profession, order;
};

struct PlaceFields { // of a table
    const char *costCentre, *profession, *order;
};

EntryDefaults DefaultsOfEmployment(int kdaId);
void FillEmpty(DataSet& row, const char* field, const Variant& value);
void LearnDefaults(EntryDefaults& defaults, const DataSet& row, const PlaceFields& fields); // of a posted row; what it lacks stays
