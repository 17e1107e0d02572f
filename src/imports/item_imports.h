// "Import položky", one column of any table, and "Import dávky", three fixed forms of files.
#pragma once
#include "imports/line_import.h"
#include <span>

enum class ItemSource { Direct, CodeList, Subjects, Positions }; // what the file's value is

struct ItemImport { // a row is found by `key`, and its `item` is written
    QString table, primaryKey, key, item;
    int keyColumn = 0, itemColumn = 0; // of the file, from 1
    ItemSource source = ItemSource::Direct;
    int listType = 0; // of a code list or of subjects
    QString listValue = {}, listKey = {}; // columns of the list: what is written, and what the file has
};
LineImport ImportItem(const ItemImport& item); // throws Error

struct BatchImport {
    const char* name; // as the user chooses it
    LineImport (*prepare)();
};
std::span<const BatchImport> BatchImports();
