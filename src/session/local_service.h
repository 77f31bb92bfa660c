// The game's own service, for a player without a server elsewhere: a child of this program that ends with it, however
// that ends, because it reads from a pipe that only this program holds.
#pragma once

#include <sys/types.h>

#include <filesystem>
#include <string>

class LocalService
{
public:
    // Waits until it answers, a few hundredths of a second. Throws when it doesn't start.
    explicit LocalService(const std::filesystem::path& dataFolder);
    LocalService(const LocalService&) = delete;
    ~LocalService(); // after its last write

    const std::string& Address() const { return address; }
    void Kill(); // at once, as a crash would

private:
    pid_t process = 0;
    int input = -1;
    std::string address;
};
