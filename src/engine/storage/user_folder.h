// Where this player's own files are kept: "game" in the user's data directory, unless the command line or a test names
// another folder (a second client needs one). It is created when it is first asked for.
#pragma once

#include <filesystem>

const std::filesystem::path& UserFolder();
void SetUserFolder(std::filesystem::path folder);
