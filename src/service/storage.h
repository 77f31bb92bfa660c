// The service's file, and its daily copy: what is damaged is set aside, and the copy takes its place. So it does when
// the file is gone or empty.
#pragma once

#include <filesystem>
#include <string>

class Database;

namespace Storage {

// Before the file is used. Gives the day of the copy that it had to take, "none" when there was no copy, else nothing.
std::string Mend(const std::filesystem::path& file);
// The same for single saves, once the file has all its tables.
std::string MendSaves(Database& database, const std::filesystem::path& file);

// Now and then, while the service runs: makes the copy when a day has passed since the last one.
void KeepCopy(const std::filesystem::path& file);

} // namespace Storage
