// An open field on which fighters of the shipped tables fight, with nothing else of a battle scene.
#pragma once

#include "battle/fighters/battle_helper.h"
#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/core.h"
#include "core/events/event_manager.h"
#include "core/player_files.h"
#include "engine/assets/asset_root.h"
#include "engine/engine.h"
#include "engine/navigation/nav_surface.h"
#include "engine/physics/collider.h"
#include "engine/random/random.h"
#include "engine/time/loop.h"
#include "field/effects/effect_manager.h"
#include "field/records/statistics_manager.h"
#include "paths.h"
#include "rules/units/unit_helper.h"

#include <gtest/gtest.h>

// A test gets a fixture of its own, so the field is built in the constructor and taken down in the
// destructor. Derived fixtures can place fighters in their member initializers, as those run after
// this constructor.
class Battlefield : public testing::Test
{
protected:
    static constexpr Team A = Team::A, B = Team::B;

    // Runs once, before the first fixture of a suite is constructed, since the constructor already
    // creates objects.
    static void SetUpTestSuite()
    {
        SetAssetRoot(GAME_ASSETS);
        RegisterEngineTypes();
        StartCore();
    }
    Battlefield() { Begin(1); }
    ~Battlefield() override { End(); }

    static void Begin(uint32_t seed)
    {
        // Seeded before anything is built, so that whatever draws random numbers afterwards draws
        // the same ones for the same seed.
        Random::Seed(seed);
        GameManager::SetOutData({});
        GameManager::outData().mapId = 11;
        Object& field = NewObject("field");
        auto& ground = field.Add<NavSurface>();
        // One square of 60 by 60 about the origin, set before Build is called.
        ground.areas = {{{-30, -30}, {30, 30}}};
        ground.Build();
        field.Add<StatisticsManager>();
        field.Add<StatManager>();
        field.Add<EffectManager>();
        field.Add<UnitManager>();
        MapManager::Begin();
        Loop::Step();
    }
    static void End()
    {
        Loop::Reset();
        EventManager::Initialize();
        MapManager::Begin(); // first, as a battle that is over enters no other phase
        MapManager::Prepare();
    }

    static Unit& Place(int type, Team team, Vec2 position, ExtraData extra = {})
    {
        const FieldUnitData card{.t = static_cast<UnitType>(type), .m = team, .p = position};
        // The cast is to a reference, so a fighter that is no Unit throws here and not somewhere
        // later in the test.
        return dynamic_cast<Unit&>(*UnitManager::Create(card, extra));
    }
    static void Run(float seconds)
    {
        // Time is rounded to whole frames at 60 a second: kArrival becomes 42 steps, 0.05 seconds
        // become 3.
        for (int frames = Round(seconds * 60); frames > 0; --frames)
            Loop::Step();
    }
    static constexpr float kArrival = 0.7f; // until a placed unit is awake

    static void Give(Team team, StatType type, std::vector<float> values, int id = Stat::STAT_GLOBAL)
    {
        StatManager::AddStat(type, team, Stat(type, id, std::move(values)));
    }
    static void Give(const BattleEntity& fighter, StatType type, std::vector<float> values)
    {
        // The id is the fighter's type, so the stat reaches its whole kind in that team and not
        // this fighter alone.
        Give(fighter.team, type, std::move(values), static_cast<int>(fighter.unitType));
    }
};
