#include "engine/storage/user_folder.h"

#include "engine/device/log.h"

#include <cstdlib>

namespace fs = std::filesystem;

namespace {

fs::path DataDirectory()
{
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return data;
    const char* home = std::getenv("HOME");
    return home ? fs::path(home) / ".local/share" : fs::temp_directory_path();
}

fs::path userFolder;

} // namespace

const fs::path& UserFolder()
{
    if (userFolder.empty())
        SetUserFolder(DataDirectory() / "game");
    return userFolder;
}

void SetUserFolder(fs::path folder)
{
    userFolder = std::move(folder);
    std::error_code error;
    fs::create_directories(userFolder, error);
    if (error)
        Log::Error("Cannot create {}: {}", userFolder.string(), error.message());
}
