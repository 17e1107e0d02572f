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

struct RpvColumns { // of one customer's files, from 1
    int employee = 3, minutes = 19, operation = 28, change = 31;
};

struct ImportSource {
    QString name = {}; // of the file, the staged batch or the procedure
    int firstRow = 1, lastRow = 1; // of a workbook
    QString chosenRows = {}; // of staged ones: a condition on eiDataLine, instead of a batch
    RpvColumns rpv = {};
};

struct StagedRows {
    std::vector<ImportRow> rows;
    int read = 0; // lines, rows of a sheet or of the staging table
};

// Null for an empty value. False: it is none of the field's type. Numbers and dates are written the Czech way, whatever language the user
// has; hours may be a time, too: "7:30" is 7.5.
bool ConvertFieldValue(const ImportField& field, const Variant& value, Variant& out);

// Fill the rows, or throw Error.
void ReadTextFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);
void ReadXlsFile(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);
void ReadStagedRows(const ImportSchema& schema, const ImportSource& source, StagedRows& staged, ImportProtocol& protocol);

// For imports that read a source themselves
Variant RequireValue(QChar type, const Variant& value); // null for an empty one; throws Error when it is none of the type
struct LineRefused { // why nothing comes of a line; the others go on
    QString reason;
};
class LineFields {
public:
    explicit LineFields(const QString& text, QChar separator = ';', int line = 0)
        : line_(line)
        , fields_(text.trimmed().split(separator))
    {
    }
    int Line() const { return line_; } // of the file, from 1
    bool Has(int column) const { return column > 0 && column <= fields_.size(); }
    QString Text(int column) const; // from 1; throws LineRefused when the line ends before it
    QString TextOrNone(int column) const { return Has(column) ? Text(column) : QString(); }
    Variant Number(int column) const { return RequireValue('F', Text(column)); }
    Variant Whole(int column) const { return RequireValue('I', Text(column)); }
    int WholeOrZero(int column) const; // for anything else

private:
    int line_;
    QStringList fields_;
};
QStringList ReadLines(const QString& file);
int ColumnOfLetters(const QString& letters); // "A" is 1; 0: no column
class SheetRows { // of a workbook's first sheet
public:
    explicit SheetRows(const QString& file);
    int Count() const { return int(rows_.size()); }
    const Variant& At(int row, const QString& letters) const; // row from 1; null outside of the sheet
    const Variant& At(int row, int column) const; // both from 1

private:
    std::vector<std::vector<Variant>> rows_;
};
// Of a workbook with a column for each wage code: a row for each code that an employee has.
void ReadCodeColumns(const ImportSchema& schema, const std::vector<ImportColumn>& columns, const ImportSource& source, StagedRows& staged,
    ImportProtocol& protocol);

// Batches of the current month that other programs prepared and nobody imported yet: Davka, PocRad
QString StagedBatchesSQL(const ImportSchema& schema);
