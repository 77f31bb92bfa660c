#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"

#include <gtest/gtest.h>

namespace {

TEST(PhaseTest, WhatIsDecidedStaysSo)
{
    MapManager::Begin();
    EXPECT_TRUE(MapManager::battle() && MapManager::IsFighting());
    EXPECT_TRUE(MapManager::Enter(Phase::Open));
    EXPECT_TRUE(MapManager::battle() && WaveManager::_stopSummoning());
    EXPECT_TRUE(MapManager::Enter(Phase::Fight));
    EXPECT_FALSE(WaveManager::_stopSummoning());
    EXPECT_TRUE(MapManager::Enter(Phase::Won));
    EXPECT_FALSE(MapManager::Enter(Phase::Fight) || MapManager::Enter(Phase::Won));
    EXPECT_EQ(MapManager::GetPhase(), Phase::Won);
    MapManager::Begin(Phase::Placing);
    EXPECT_TRUE(MapManager::IsPlacing());
    EXPECT_FALSE(MapManager::battle() || WaveManager::_stopSummoning());
}

} // namespace
