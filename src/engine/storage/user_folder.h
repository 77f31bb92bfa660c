// Where this player's own files are kept: "game" in the user's data directory, unless the command line or a test names
// another folder (a second client needs one). It is created when it is first asked for.
#pragma once

#include <filesystem>

const std::filesystem::path& UserFolder();
void SetUserFolder(std::filesystem::path folder);

// Two programs that write to the same records would undo each other's. This makes the folder that of this program,
// however that ends; false when another one still has it after so many seconds.
bool TakeUserFolder(double patience = 0);
bool IsUserFolderOurs(); // nobody else was found in it

// Both try it, since rights alone don't tell. A file that this makes is gone again; the folder stays.
bool CanWrite(const std::filesystem::path& file);
bool CanStoreIn(const std::filesystem::path& folder);

bool IsDiskFull(); // where it lies: nothing can be stored until there is room again

// For a database, before it is opened: what proves who a player is lies in it, so only its owner may read it.
void MakePrivate(const std::filesystem::path& file);
