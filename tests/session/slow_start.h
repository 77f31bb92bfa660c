// Holds up each service that starts in the folder, as a slow disk does, until it is released.
#pragma once

#include <sys/stat.h>

#include <filesystem>
#include <fstream>

class SlowStart
{
public:
    explicit SlowStart(const std::filesystem::path& folder) : settings(folder / "service.json")
    {
        mkfifo(settings.c_str(), S_IRUSR | S_IWUSR); // reading it takes until somebody writes
    }
    ~SlowStart() { std::filesystem::remove(settings); }

    void Release() const
    {
        std::ofstream text(settings); // waits until the service has come so far
        std::filesystem::remove(settings);
        text << "{}";
    }

private:
    std::filesystem::path settings;
};
