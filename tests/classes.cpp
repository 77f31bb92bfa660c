#include "core/core.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

// Each test may run in a process of its own, and templates of a battle name classes of every layer.
class Classes : public testing::Environment
{
public:
    void SetUp() override
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
    }
};
[[maybe_unused]] const testing::Environment* const classes = testing::AddGlobalTestEnvironment(new Classes);

} // namespace
