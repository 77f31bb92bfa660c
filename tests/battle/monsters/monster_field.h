// A battlefield with a map and the player's hero, who stands in the middle, stunned, and can take anything.
#pragma once

#include "battle/battlefield.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/tables.h"
#include "characters/heroes/hero.h"
#include "characters/monsters/monster.h"
#include "core/local/local_saving.h"
#include "engine/templates/template.h"
#include "field/effects/ef_tr.h"

class MonsterField : public Battlefield
{
protected:
    static constexpr float kPlenty = 1e7f;

    MonsterField()
    {
        // Table, template, option and hero type are set before MapManager is added and time runs.
        // The factors turn a monster placed with 1000 and 10 into one with 2000 hit points and an
        // attack of 30.
        Tables::Change(Chart::Chart_MapManager, 11, {{"Prefab", "TestMap"}, {"HP", "2"}, {"ATK", "3"}});
        Templates::Define("TestMap", R"(<Object>
            <Map/> <EfTr efTrType="World"/>
            <Object name="surface"> <NavSurface areas="-30,-30,60,60"/> </Object>
            <Object name="LD" position="-9,-9"/> <Object name="LU" position="-9,9"/>
            <Object name="RU" position="9,9"/> <Object name="RD" position="9,-9"/> <Object name="TrHero"/>
        </Object>)");
        LocalSaving::GetOption().heroSelf = true;
        UnitManager::e_hero = UnitType::Hero_101;
        NewObject("projectiles").Add<ProjectTileManager>();
        NewObject("map").Add<MapManager>();
        Run(kArrival);
        Strengthen(hero());
        hero().AddCC(CC::Stun(1000));
    }

    static BattleEntity& hero() { return *UnitManager::GetHero(); }
    static void Strengthen(BattleEntity& fighter)
    {
        // The maximum goes first, so the hit points don't exceed it in between.
        fighter.SetFullHp(kPlenty);
        fighter.SetHp(kPlenty);
    }
    static float Lost(const BattleEntity& fighter) { return fighter.GetFullHp() - fighter.GetHp(); }

    static Monster& PlaceMonster(int type, Vec2 position, float hp = 1000, float att = 10)
    {
        // Casting to a reference throws if the type isn't a Monster, so a wrong number fails here
        // and not later through a null pointer.
        return dynamic_cast<Monster&>(Place(type, Team::B, position, {.hp = hp, .att = att}));
    }
    // A unit to be struck, the player's by default: it neither falls nor moves nor strikes.
    static Unit& PlaceDummy(Vec2 position, Team team = Team::A)
    {
        Unit& dummy = Place(201, team, position, {.hp = 1});
        // Time passes for the whole field, so place whatever should not act yet after the dummies.
        Run(kArrival);
        dummy.AddCC(CC::Stun(1000));
        Strengthen(dummy);
        return dummy;
    }
    // Enough to fell even a strengthened fighter. It goes through GetDamage, so unlike Dead() it
    // can be refused.
    static void Kill(BattleEntity& fighter) { fighter.GetDamage({&hero(), 2 * kPlenty}); }

    Tables tables;
};
