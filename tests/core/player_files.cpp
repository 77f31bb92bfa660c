/*
 * Points the program's storage at a temporary folder named after the process id, which is emptied
 * before the first test, after the last one and whenever a PlayerFiles is constructed.
 */
#include "core/player_files.h"

#include "engine/storage/user_folder.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

std::filesystem::path RemoveStore()
{
    // The store is closed before its folder is deleted.
    Preferences::Close();
    const auto folder = std::filesystem::temp_directory_path() / ("core-test-" + std::to_string(getpid()));
    std::filesystem::remove_all(folder);
    return folder;
}

class OwnFolder : public testing::Environment
{
public:
    void SetUp() override { SetUserFolder(RemoveStore()); }
    void TearDown() override { RemoveStore(); }
};
const testing::Environment* const ownFolder = testing::AddGlobalTestEnvironment(new OwnFolder);

} // namespace

PlayerFiles::PlayerFiles()
{
    SetUserFolder(RemoveStore()); // a program of its own that uses this has no test environment
    LocalSaving::SetNull();
}
