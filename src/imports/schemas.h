// Import schemas: which kind of data a source carries, how it is laid out, and where each field stands in it.
#pragma once
#include "base/variant.h"
#include <vector>

enum class ImportFormat { Delimited = 0, FixedWidth = 1, Staged = 2, Workbook = 3, Procedure = 9 }; // code list 51
enum class EmployeeNumber { OfPerson = 0, OfEmployment = 1 };

struct TTypDat;

struct ImportField { // of the catalogue. Its name is the column that it goes into
    int id = 0;
    QString name = {}, caption = {};
    QChar type = {}; // B truth value, D date, F decimal, I whole number, S text
    int size = 0; // of a text
    bool isImported = false; // the source has it
    bool IsHours() const { return name.compare(QLatin1StringView("mdaHod"), Qt::CaseInsensitive) == 0; }
};

struct ImportColumn { // where the source has a field
    int field = 0; // its place among the schema's
    int position = 0; // in a delimited line, from 1
    int start = 0, length = 0; // in a line of fixed width, from 1
    QString name; // of the column of staged rows, or the letters of a workbook's
    int wageCode = 0; // the only one whose values it holds; 0: it belongs to all of a row
};

struct ImportSchema { // a row of importSchema, with its definitions
    int id = 0;
    QString name;
    int dataType = 0;
    ImportFormat format = ImportFormat::Delimited;
    QChar separator, quote; // null: none
    int headerLines = 0;
    EmployeeNumber numbers = EmployeeNumber::OfEmployment;
    int wageCode = 0, period = 0; // of all rows; 0: the source says them
    QString param1, param2;
    QString source; // of the last run
    QString procedure; // of ImportFormat::Procedure
    std::vector<ImportField> fields;
    std::vector<ImportColumn> columns; // those of all wage codes first

    const TTypDat& Type() const;
    int Find(const char* field) const; // its place; -1: this kind of data has none such
    int FindOwn(const char* end) const; // the same, by what follows the kind's prefix: "_mdkodId"
    bool Imports(int field) const { return field >= 0 && fields[size_t(field)].isImported; }
    bool HasCodeColumns() const; // a column for each wage code, instead of a line
    bool AsksForWageCode() const; // the source says none: the user chooses one for all rows
    bool AsksForPeriod() const; // the same for benefits' months
};

ImportSchema ReadImportSchema(int id); // throws Error when there is none
