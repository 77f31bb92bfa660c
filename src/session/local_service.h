// The game's own service, for a player without a server elsewhere: a child of this program that ends with it, however
// that ends, because it reads from a pipe that only this program holds.
#pragma once

#include "engine/time/timer.h"

#include <signal.h>
#include <sys/types.h>

#include <filesystem>
#include <string>

class LocalService
{
public:
    // Starts the service and waits until it is ready: a few hundredths of a second, or many on a slow disk. Throws when
    // it doesn't start. Who doesn't wait calls Serve, and goes on.
    explicit LocalService(const std::filesystem::path& dataFolder, bool waits = true);
    LocalService(const LocalService&) = delete;
    ~LocalService(); // waits for the service's last write

    const std::string& Address() const { return address; } // empty until it is ready
    // Set when the service's file was damaged: the day of the copy that took its place, or "none". Whoever tells the
    // player clears it.
    static inline std::string mended;

    void Kill(int signal = SIGKILL); // by default at once, as a crash would

    // Makes it the service of this program once it is ready, and starts it again whenever it ends before the program
    // does. When it never becomes ready because of a fault, it ends the loop.
    void Serve();
    const std::string& Fault() const { return fault; }

private:
    void Start();
    bool HasStarted();
    void Watch();
    bool HasEnded();

    std::string folder;
    pid_t process = 0;
    int input = -1;
    int output = -1;        // until its first line is read
    std::string said;       // of this line
    std::string port = "0"; // 0: any free one. Later starts keep it, as other windows may have joined
    std::string address, fault;
    Timer watch;
    double nextStart = 0;
};
