/*
 * Drives the battle's phase through its static calls and checks where each one leads, then that a
 * decided battle cannot be fought or decided again until the next Begin.
 */
#include "battle/maps/map_manager.h"
#include "battle/waves/wave_manager.h"

#include <gtest/gtest.h>

namespace {

TEST(PhaseTest, WhatHappensTellsThePhase)
{
    using Manager = MapManager;
    struct Step
    {
        void (*happens)();
        Phase leadsTo;
    };
    // Each list is one battle and its order matters. WinFight leads to FightWon, Won or ExitWon,
    // depending on the fight that came before it.
    const std::vector<Step> battles[] = {
        {{Manager::Prepare, Phase::Placing},
         {Manager::StandStill, Phase::Standstill},
         {Manager::Fight, Phase::Fight},
         {Manager::WinFight, Phase::FightWon},
         {Manager::FightLast, Phase::LastFight},
         {Manager::WinFight, Phase::Won}},
        {{Manager::OpenDoors, Phase::Open},
         {Manager::FightAtExit, Phase::ExitFight},
         {Manager::WinFight, Phase::ExitWon},
         {Manager::OpenDoors, Phase::ExitOpen},
         {Manager::PassExit, Phase::Open}},
    };
    for (const std::vector<Step>& steps : battles) {
        Manager::Begin();
        for (const auto& [happens, leadsTo] : steps) {
            happens();
            EXPECT_EQ(Manager::GetPhase(), leadsTo);
        }
    }
}

TEST(PhaseTest, WhatIsDecidedStaysSo)
{
    MapManager::Begin();
    EXPECT_TRUE(MapManager::battle() && MapManager::IsFighting());
    MapManager::OpenDoors();
    EXPECT_TRUE(MapManager::battle() && WaveManager::_stopSummoning());
    MapManager::Fight();
    EXPECT_FALSE(WaveManager::_stopSummoning());
    EXPECT_TRUE(MapManager::Win());
    // Comes after the victory and must not reopen the battle, so neither a second win nor a loss
    // is accepted.
    MapManager::Fight();
    EXPECT_FALSE(MapManager::Win() || MapManager::Lose());
    EXPECT_EQ(MapManager::GetPhase(), Phase::Won);
    MapManager::Begin();
    MapManager::Prepare();
    EXPECT_TRUE(MapManager::IsPlacing());
    EXPECT_FALSE(MapManager::battle() || WaveManager::_stopSummoning());
}

} // namespace
