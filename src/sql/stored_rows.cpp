#include "sql/stored_rows.h"
#include "sql/error.h"
#include <cerrno>
#include <cstring>

namespace sql {

namespace {

constexpr size_t kBlockSize = 1 << 20;

enum class Tag : char { Null, Integer, Double, Text, Blob };

template <typename Number> void Put(std::string& block, Tag tag, Number number)
{
    block += static_cast<char>(tag);
    block.append(reinterpret_cast<const char*>(&number), sizeof number);
}

void PutBytes(std::string& block, Tag tag, const std::string& bytes)
{
    Put(block, tag, bytes.size());
    block += bytes;
}

template <typename Number> Number Take(const std::string& block, size_t& at)
{
    Number number;
    std::memcpy(&number, block.data() + at, sizeof number);
    at += sizeof number;
    return number;
}

std::string TakeBytes(const std::string& block, size_t& at)
{
    const auto size = Take<size_t>(block, at);
    at += size;
    return block.substr(at - size, size);
}

[[noreturn]] void FailOnTemporaryFile() { Fail(kFileError, {P_tmpdir, errno == ENOSPC ? "na disku není místo" : std::strerror(errno)}); }

}

void StoredRows::Add(const std::vector<Value>& row)
{
    for (const Value& value : row) {
        if (value.IsNull())
            block_ += static_cast<char>(Tag::Null);
        else if (value.IsInteger())
            Put(block_, Tag::Integer, value.Integer());
        else if (value.IsDouble())
            Put(block_, Tag::Double, value.Double());
        else if (value.IsText())
            PutBytes(block_, Tag::Text, value.Text());
        else
            PutBytes(block_, Tag::Blob, value.Bytes());
    }
    ++count_;
    if (block_.size() >= kBlockSize) WriteBlock();
}

void StoredRows::WriteBlock()
{
    if (!file_) file_.reset(std::tmpfile());
    const size_t size = block_.size();
    if (!file_ || std::fwrite(&size, sizeof size, 1, file_.get()) != 1 || std::fwrite(block_.data(), 1, size, file_.get()) != size)
        FailOnTemporaryFile();
    block_.clear();
}

bool StoredRows::ReadBlock()
{
    size_t size = 0;
    if (!file_ || std::fread(&size, sizeof size, 1, file_.get()) != 1) return false;
    block_.resize(size);
    at_ = 0;
    if (std::fread(block_.data(), 1, size, file_.get()) != size) FailOnTemporaryFile();
    return true;
}

bool StoredRows::Next(std::vector<Value>& row)
{
    if (!reading_ && file_) {
        WriteBlock();
        if (std::fflush(file_.get()) != 0) FailOnTemporaryFile();
        std::rewind(file_.get());
    }
    reading_ = true;
    while (at_ == block_.size())
        if (!ReadBlock()) return false;
    row.resize(columns.size());
    for (Value& value : row) {
        switch (static_cast<Tag>(block_[at_++])) {
        case Tag::Null: value = {}; break;
        case Tag::Integer: value = Take<int64_t>(block_, at_); break;
        case Tag::Double: value = Take<double>(block_, at_); break;
        case Tag::Text: value = TakeBytes(block_, at_); break;
        case Tag::Blob: value = Blob{TakeBytes(block_, at_)}; break;
        }
    }
    return true;
}

} // namespace sql
