// A battlefield with the player's hero on it. He stands in the middle and does nothing by himself.
#pragma once

#include "battle/battlefield.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/tables.h"
#include "characters/heroes/hero.h"
#include "core/local/local_saving.h"
#include "engine/templates/template.h"
#include "field/effects/ef_tr.h"

class HeroField : public Battlefield
{
protected:
    HeroField() { Furnish(); }

    static void Furnish()
    {
        Object& things = NewObject("things");
        things.Add<ProjectTileManager>();
        things.Add<MapObjManager>();
        Instantiate(*Templates::Define("World", "<Object> <EfTr efTrType=\"World\"/> </Object>"));
        GameManager::Indata().Init();
        Play(false);
    }

    // The hero is set up anew: of this kind, with this weapon, past the time in which nothing can hurt him.
    Hero& Summon(UnitType type = UnitType::Hero_101, int weapon = 111)
    {
        ItemData::Item item;
        item.t = static_cast<ItemType>(weapon);
        GameManager::outData().l_items = {item};
        UnitManager::e_hero = type;
        UnitManager::ReviveHero(1);
        Run(1.6f);
        return *Hero::Get();
    }
    static void Play(bool byItself) // switches the automatic play of heroes
    {
        LocalSaving::GetOption().heroSelf = !byItself;
        EventManager::Invoke_Event(UEventType::OptionChanged, OptionType::HeroSelf, !byItself);
    }
    // An enemy that neither falls nor strikes.
    static Unit& Dummy(Vec2 position)
    {
        Unit& dummy = Place(201, B, position);
        Run(kArrival);
        dummy.AddCC(CC::Stun(1000));
        dummy.SetFullHp(1e6f);
        dummy.SetHp(1e6f);
        return dummy;
    }
    static void BreakBarrel()
    {
        auto* barrel = MapObjManager::CreateMapObj<OakBarrel>(MapObjType::OakBarrel, {5, 5});
        EventManager::Invoke_Event(UEventType::OakBarrel_Broken, barrel);
        barrel->Hide();
    }
    static void Eat(MapObjType type)
    {
        MapObj* eaten = MapObjManager::CreateMapObj(type, {});
        EventManager::Invoke_Event(UEventType::EatMapObj, eaten, UnitManager::GetHero());
        eaten->Hide();
    }
    static float Lost(const BattleEntity& fighter) { return fighter.GetFullHp() - fighter.GetHp(); }

    Tables tables;
};
