// Collects the cells of a sheet while a workbook is read.
#pragma once
#include "base/error.h"
#include "base/workbook.h"

constexpr char kWorkbookTooLarge[] = "Sešit je příliš velký.";

class SheetCells {
public:
    void Put(int row, int column, const Variant& value)
    {
        if (value.IsNull()) return;
        if (int(rows_.size()) <= row) rows_.resize(size_t(row) + 1);
        std::vector<Variant>& cells = rows_[size_t(row)];
        if (int(cells.size()) <= column) {
            taken_ += size_t(column) + 1 - cells.size();
            if (taken_ > kMost) throw Error(QString::fromUtf8(kWorkbookTooLarge));
            cells.resize(size_t(column) + 1);
        }
        cells[size_t(column)] = value;
    }
    Workbook::Rows Take() { return std::move(rows_); }

    static constexpr size_t kMost = 8'000'000; // a short file may name far places and so fill the memory

private:
    Workbook::Rows rows_;
    size_t taken_ = 0;
};
