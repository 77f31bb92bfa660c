#include "core/player_files.h"

#include "engine/storage/user_folder.h"

#include <gtest/gtest.h>
#include <unistd.h>

namespace {

void RemoveStore()
{
    Preferences::Close();
    std::filesystem::remove_all(UserFolder());
}

class OwnFolder : public testing::Environment
{
public:
    void SetUp() override
    {
        SetUserFolder(std::filesystem::temp_directory_path() / ("core-test-" + std::to_string(getpid())));
    }
    void TearDown() override { RemoveStore(); }
};
const testing::Environment* const ownFolder = testing::AddGlobalTestEnvironment(new OwnFolder);

} // namespace

PlayerFiles::PlayerFiles()
{
    RemoveStore();
    SetUserFolder(std::filesystem::path(UserFolder())); // made anew
    LocalSaving::SetNull();
}
