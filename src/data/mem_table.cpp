// Rows in memory only. While the table is open they live in the data set, else here.
#include "data/data_set.h"

namespace {

// Takes over how a field looks and may be edited. Name, type, size, scale and Required aren't
// here, because CopyFrom carries them in the FieldDef it gives to AddField.
void CopyLook(const Field& from, Field& to)
{
    to.ReadOnly = from.ReadOnly;
    to.Visible = from.Visible;
    to.DisplayLabel = from.DisplayLabel;
    to.Alignment = from.Alignment;
    to.DisplayWidth = from.DisplayWidth;
    to.DisplayFormat = from.DisplayFormat;
    to.EditFormat = from.EditFormat;
    to.EditMask = from.EditMask;
    to.Tag = from.Tag;
}

}

void MemTable::Define(std::vector<FieldDef> defs)
{
    if (Active()) throw Error(QStringLiteral("Cannot perform this operation on an open dataset"));
    rows_.clear();
    defs_ = std::move(defs);
    SetFieldDefs(defs_);
}

// Definitions and rows are gathered into locals first, so a refused Close leaves this table as it
// was. Both run over the source's fields in the same order: cell i of a row belongs to defs[i].
void MemTable::CopyFrom(const DataSet& source)
{
    std::vector<FieldDef> defs;
    for (int i = 0; i < source.FieldCount(); ++i) {
        const Field& field = source.GetField(i);
        defs.push_back({field.Name(), field.Type(), field.Size, field.Required, field.Scale});
    }
    std::vector<Row> rows;
    rows.reserve(size_t(source.RecordCount()));
    for (int record = 0; record < source.RecordCount(); ++record) {
        Row row;
        row.reserve(defs.size());
        for (int i = 0; i < source.FieldCount(); ++i) row.push_back(source.ValueAt(record, i));
        rows.push_back(std::move(row));
    }
    if (!Close()) return;
    ClearFields();
    Define(std::move(defs));
    for (int i = 0; i < source.FieldCount(); ++i) CopyLook(source.GetField(i), AddField(defs_[size_t(i)]));
    // Must follow Define, which empties rows_, and come before Open, so that the rows are there to
    // load.
    rows_ = std::move(rows);
    Open();
}

void MemTable::EmptyTable()
{
    rows_.clear();
    if (!Active()) return;
    TakeRows();
    Resync();
}

void MemTable::AppendRow(std::vector<Variant> row)
{
    if (Active())
        AddRow(std::move(row));
    else
        rows_.push_back(std::move(row));
}

void MemTable::LoadFieldDefs()
{
    // Only data fields are taken, since the others have no stored value that a row could bring.
    if (defs_.empty()) // a table made of fields alone
        for (int i = 0; i < FieldCount(); ++i) {
            const Field& field = GetField(i);
            if (field.Kind() == FieldKind::Data) defs_.push_back({field.Name(), field.Type(), field.Size, field.Required, field.Scale});
        }
    SetFieldDefs(defs_);
}

void MemTable::LoadRows()
{
    LoadFieldDefs();
    ReserveRows(int(rows_.size()));
    // Asks for the cells eight rows ahead, one touch per cache line. Of 10 rows, the first two
    // steps fetch rows 8 and 9, and the other steps fetch none. It is a hint to the processor and
    // changes no data.
    constexpr size_t kAhead = 8, kCacheLine = 64;
    for (size_t i = 0; i < rows_.size(); ++i) {
        if (i + kAhead < rows_.size()) { // the rows lie all over the memory
            const Row& next = rows_[i + kAhead];
            const char* from = reinterpret_cast<const char*>(next.data());
            for (size_t at = 0; at < next.size() * sizeof(Variant); at += kCacheLine) __builtin_prefetch(from + at);
        }
        AddRow(std::move(rows_[i]));
    }
    // What is left are moved-from shells. They have to go, or the next load would add them as
    // rows.
    rows_.clear();
}

void MemTable::ReleaseRows()
{
    rows_ = TakeRows();
    defs_ = FieldDefs();
}
