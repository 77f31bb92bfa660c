// The preference store: whole numbers and texts by key, of this player on this device. All of it is in memory; Flush
// writes what has changed, to two files, as a player may be known by nothing else: when one is damaged or gone, the
// next start takes the other. Asked for the wrong kind of value, or for a key that isn't there, it gives the fallback.
#pragma once

#include <cstdint>
#include <string>
#include <string_view>

namespace Preferences {

int32_t GetInt(std::string_view key, int32_t fallback = 0);
std::string GetText(std::string_view key, std::string_view fallback = "");
bool Has(std::string_view key);

void Set(std::string_view key, int32_t value);
void Set(std::string_view key, std::string_view value);
void Delete(std::string_view key);
void DeleteAll();
void DeleteAllNaming(std::string_view part); // whose keys contain it

// All changes in one transaction; what it wrote survives the end of the process at any moment. False when it could not
// write: the changes are kept for the next time.
bool Flush();
// The same, and it survives a power cut as well. Waits for the disk: for what is paid for or can't be earned again.
bool FlushToDisk();
// The same once, at the end of the frame: for records that are saved many times in one.
void FlushSoon();

// Flushes and forgets everything; the next call reads the store of the present user folder.
void Close();

} // namespace Preferences
