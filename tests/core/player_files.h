// Gives a test a store of its own instead of the player's, empty at its start.
#pragma once

#include "core/local/local_saving.h"
#include "engine/storage/preferences.h"
#include "engine/storage/user_folder.h"

#include <unistd.h>

#include <filesystem>

class PlayerFiles
{
public:
    const std::filesystem::path folder =
        std::filesystem::temp_directory_path() / ("core-test-" + std::to_string(getpid()));

    PlayerFiles()
    {
        Preferences::Close();
        SetUserFolder(folder);
        LocalSaving::SetNull();
    }
    ~PlayerFiles()
    {
        LocalSaving::SetNull();
        Preferences::Close();
        std::filesystem::remove_all(folder);
    }
};
