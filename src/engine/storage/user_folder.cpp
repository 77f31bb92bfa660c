#include "engine/storage/user_folder.h"

#include "engine/device/log.h"

#include <fcntl.h>
#include <pwd.h>
#include <sys/file.h>
#include <unistd.h>

#include <chrono>
#include <cstdlib>
#include <fstream>
#include <thread>

namespace fs = std::filesystem;

namespace {

fs::path DataDirectory()
{
    if (const char* data = std::getenv("XDG_DATA_HOME"); data && *data)
        return data;
    const char* home = std::getenv("HOME");
    if (const passwd* user = home && *home ? nullptr : getpwuid(getuid())) // some launchers don't set it
        home = user->pw_dir;
    return home && *home ? fs::path(home) / ".local/share" : fs::temp_directory_path();
}

fs::path userFolder;
bool isOurs = true;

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
    isOurs = true;
    std::error_code error;
    fs::create_directories(userFolder, error);
    if (error)
        Log::Error("Cannot create {}: {}", userFolder.string(), error.message());
}

bool TakeUserFolder(double patience)
{
    // The system drops the lock with the process. Where there are none, as on some network drives, nobody is kept out.
    static int taken = -1;
    close(std::exchange(taken, open(UserFolder().c_str(), O_RDONLY | O_DIRECTORY | O_CLOEXEC)));
    const auto end = std::chrono::steady_clock::now() + std::chrono::duration<double>(patience);
    while (!(isOurs = flock(taken, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK) &&
           std::chrono::steady_clock::now() < end)
        std::this_thread::sleep_for(std::chrono::milliseconds(20));
    return isOurs;
}

bool IsUserFolderOurs()
{
    return isOurs;
}

bool CanWrite(const fs::path& file)
{
    std::error_code ignored;
    const bool isNew = !fs::exists(file, ignored);
    const bool isOpen = std::ofstream(file, std::ios::app).is_open();
    if (isNew && isOpen)
        fs::remove(file, ignored);
    return isOpen;
}

bool CanStoreIn(const fs::path& folder)
{
    std::error_code error;
    fs::create_directories(folder, error);
    return !error && CanWrite(folder / ".probe");
}

bool IsDiskFull()
{
    constexpr uintmax_t kLeast = 1 << 20; // bytes
    std::error_code unknown;
    return fs::space(UserFolder(), unknown).available < kLeast; // unknown is more than that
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
