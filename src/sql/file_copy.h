// Copies of a database, each one complete in a single file, and the way back.
#pragma once
#include <functional>
#include <string>

namespace sql {

// Lets `fill` write into an empty file beside `path` and gives it that name once it is whole and on the disk. Raises if `path` exists.
void MakeCopy(const std::string& path, const std::string& group, const std::function<void(const std::string& fresh)>& fill);

// Replaces the database by a copy that was saved before; raises while anybody has one of them open. The replaced database stays beside
// it: the answer is its name, empty if there was none.
std::string PutBack(const std::string& copy, const std::string& database);

} // namespace sql
