/*
 * Before any test runs, a global GoogleTest environment sets the asset root, registers the
 * engine's types, starts the core and runs AtStart.
 */
#include "core/core.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "paths.h"

#include <gtest/gtest.h>

namespace {

class Classes : public testing::Environment
{
public:
    void SetUp() override
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
        AtStart::RunAll();
    }
};
[[maybe_unused]] const testing::Environment* const classes = testing::AddGlobalTestEnvironment(new Classes);

} // namespace
