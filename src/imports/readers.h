// What an import reads from its source: rows of typed values. Whatever is wrong with one row is told in the protocol and drops that row
// alone.
#pragma once
#include "imports/data_types.h"
#include <QStringList>

class ImportProtocol {
public:
    void Add(const QString& text) { lines_.append(text); }
    void AddHeading(const QString& text); // below an empty line
    void AddOfRow(int line, const QString& text);
    QString Text() const { return lines_.join(QLatin1StringView("\r\n")); }

private:
    QStringList lines_;
};

struct ImportSource {
    QString name; // of the file, the staged batch or the procedure
    int firstRow = 1, lastRow = 1; // of a workbook
    QString chosenRows = {}; // of staged ones: a condition on eiDataLine, instead of a batch
};

struct StagedRows {
    std::vector<ImportRow> rows;
    int read = 0; // lines, rows of a sheet or of the staging table
};

// Null for an empty value. False: it is none of the field's type. Numbers and dates are written the Czech way, whatever language the user
// has.
bool ConvertFieldValue(const ImportField& field, const Variant& value, Variant& out);

// Fill the rows, or throw Error.
void ReadTextFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);
void ReadXlsFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);
void ReadStagedRows(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);

// For procedures that read a source themselves
QStringList ReadLines(const QString& file);
class SheetRows { // of a workbook's first sheet
public:
    explicit SheetRows(const QString& file);
    int Count() const { return int(rows_.size()); }
    const Variant& At(int row, const QString& letters) const; // row from 1; null outside of the sheet
    const Variant& At(int row, int column) const; // both from 1

private:
    std::vector<std::vector<Variant>> rows_;
};
double NumberIn(const Variant& cell); // 0 when there is none

// Batches of the current month that other programs prepared and nobody imported yet: Davka, PocRad
QString StagedBatchesSQL(const ImportSchema& schema);
