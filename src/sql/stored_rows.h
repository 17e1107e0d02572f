// Rows of any number, stored once and then read one after another. Memory holds a block of them, a temporary file the others.
#pragma once
#include "sql/result.h"
#include <cstdio>

namespace sql {

class StoredRows {
public:
    ResultColumns columns;

    void Add(const std::vector<Value>& row); // not after Next
    bool Next(std::vector<Value>& row); // false behind the last one
    int64_t Count() const { return count_; }

private:
    void WriteBlock();
    bool ReadBlock();

    struct Close {
        void operator()(std::FILE* file) const { std::fclose(file); }
    };
    std::unique_ptr<std::FILE, Close> file_; // has no name: it goes with the program, however that ends
    std::string block_; // whole rows
    size_t at_ = 0; // the next one in the block
    int64_t count_ = 0;
    bool reading_ = false;
};

} // namespace sql
