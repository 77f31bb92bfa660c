// The service's file, and its daily copy: what is damaged is set aside, and the copy takes its place. So it does when
// the file is gone or empty.
#pragma once

#include <filesystem>
#include <string>

class Database;

namespace Storage {

// Call it before the file is used. Returns the day of the copy if it had to take one, "none" when there was no copy.
std::string Mend(const std::filesystem::path& file);
// The same for single saves, once the file has all its tables.
std::string MendSaves(Database& database, const std::filesystem::path& file);

// Now and then, while the service runs: makes the copy when a day has passed since the last one.
void KeepCopy(const std::filesystem::path& file);

// Ends the service, whose next start mends the file.
void EndDamaged(std::string_view fault);
inline bool isDamaged = false;

} // namespace Storage
