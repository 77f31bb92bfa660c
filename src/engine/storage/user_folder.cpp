#include "engine/storage/user_folder.h"

#include "engine/device/log.h"

#include <fcntl.h>
#include <unistd.h>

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

void MakePrivate(const fs::path& file)
{
    // Closing one that is there would end the locks that this process has on it.
    if (const int made = open(file.c_str(), O_WRONLY | O_CREAT | O_EXCL | O_CLOEXEC, S_IRUSR | S_IWUSR); made >= 0)
        close(made);
    for (const char* part : {"", "-wal", "-shm"}) { // new ones of these get the file's own rights
        std::error_code missing;
        fs::permissions(file.string() + part, fs::perms::owner_read | fs::perms::owner_write, missing);
    }
}
