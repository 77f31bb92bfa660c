// A run through rooms that is won by force: the hero leads himself, and nothing hurts him.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "battle/hud/battle_scene.h"
#include "battle/maps/map_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "characters/heroes/hero.h"
#include "core/local/local_saving.h"
#include "modes/kelmir/kelmir_complexity.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"

#include <algorithm>

inline const KelmirWorldData& Progress()
{
    return Kelmir_Complexity::kelmir;
}

class Runs : public BattleScene
{
protected:
    Heard<void(EndResult)> end{UEventType::GameStateChanged};

    // The hero leads himself, also through the doors. Nothing hurts him.
    void Play(int map, int level = 0)
    {
        UserOption& option = LocalSaving::GetOption();
        option.SetHeroSelf(false);
        option.autoKelmir = option.autoBuff = true;
        const auto bring = [level](OutGameData& loadout) {
            loadout.level = level;
            loadout._autoPack = true;
            loadout.Check();
        };
        Begin(bring, map);
        EventManager::Add_Event(UEventType::GameStateChanged, &end, &Heard<void(EndResult)>::Take);
        // Where many bosses aim at him, a whole life can be gone before he is healed.
        constexpr StatType kHp = StatType::Hero_Hp;
        StatManager::AddStat(kHp, Team::A, Stat(kHp, Stat::STAT_GLOBAL, {1e6f}));
        Run(3);
    }
    bool IsOver() const { return end.count > 0; }
    // What the run makes of the map's hit points; red rooms add half.
    static float GetStrength()
    {
        const float red = Progress().currentRoom()->roomType == RoomType::Red ? 1.5f : 1;
        return MapManager::GetMapHpUp() / MapHelper::GetData(GameManager::outData().mapId).HP / red;
    }
    static bool IsOpenRoom() { return MapManager::GetMap()->_isOpen(); }

    static std::vector<BattleEntity*> Bosses()
    {
        std::vector<BattleEntity*> bosses = UnitManager::GetUnits(Team::B);
        std::erase_if(bosses,
                      [](const BattleEntity* enemy) { return enemy->IsDead() || enemy->GetSort() != UnitSort::Boss; });
        return bosses;
    }
    static void Protect()
    {
        if (BattleEntity* hero = UnitManager::GetHero())
            hero->SetHp(hero->GetFullHp());
    }
    void CallBosses() // of the last wave
    {
        WaveManager::instance->GoToWave(WaveManager::finalWave);
        for (int i = 0; i < 20 && Bosses().empty(); ++i) {
            Protect();
            Run(0.5f);
        }
    }
    // Fells the boss of the last wave, whatever its hit points.
    void WinRoom()
    {
        if (IsOpenRoom()) // won before
            return;
        WaveManager::instance->GoToWave(WaveManager::finalWave);
        for (int i = 0; i < 60 && !IsOpenRoom() && !IsOver(); ++i) {
            Protect();
            Run(0.5f);
            if (const auto bosses = Bosses(); !bosses.empty())
                bosses.front()->Dead();
        }
        ASSERT_TRUE(IsOpenRoom() || IsOver()) << "room " << Progress().roomID << " stays shut";
    }
    void WalkOn()
    {
        const int from = Progress().roomID;
        for (int i = 0; i < 60 && Progress().roomID == from && !IsOver(); ++i)
            Run(0.5f);
        ASSERT_TRUE(Progress().roomID != from || IsOver()) << "nobody leaves room " << from;
    }
};
