#include "engine/assets/asset_root.h"
#include "engine/device/application.h"
#include "paths.h"
#include "rules/shared/edition.h"

#include <gtest/gtest.h>

// Players are told by the version that they need a newer game. So the first change of prices after a release raises it;
// those that follow don't.
TEST(Edition, HasAVersionOfItsOwnWhenPricesChange)
{
    // What players have. When a version goes out, write its number here: this test then fails, and names the rest.
    const std::string released = "1.6.8:493f6cec68a7278e1e661958499ec450e776b0661a8b73cebb117f3ff6b839f5";
    SetAssetRoot(GAME_ASSETS);
    const std::string own = Edition::Own();
    EXPECT_TRUE(own == released || !released.starts_with(Application::kVersion + ':'))
        << "Players have this version with other prices: raise kVersion in src/engine/device/application.h\n"
        << own;
}

TEST(Edition, IsServedByItsLikeAndByLaterOnes)
{
    const struct
    {
        const char *game, *service;
        bool isServed;
    } cases[] = {
        {"1.6.10:a", "1.6.10:a", true}, {"1.6.10:a", "1.6.10:b", false}, {"1.6.10:a", "1.6.9:a", false},
        {"1.6.9:a", "1.6.10:b", true},  {"1.6.10:a", "", false}, // a service that names none is older
        {"", "1.6.10:a", true},
    };
    for (const auto& [game, service, isServed] : cases)
        EXPECT_EQ(Edition::IsServed(game, service), isServed) << game << " at " << service;
}
