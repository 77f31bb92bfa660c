// Badges: the red dots that tell that something waits for the player. Whoever knows of such a thing sets its type in
// one table; each badge shows its dot while any of the types it watches is on.
#pragma once

#include "engine/templates/named_enum.h"

#include <vector>

// The pass of a hero has HeroPass_0 plus his unit type.
NAMED_ENUM(TickerType, None, Storage = 10, Hero_LvUp, Post, NewHero, FirstBuy, StagePass, LvPass, EventPass, HeroPass,
           NewHeroGrowthMission, GuildMission, AdReward, MedusaPass, PenguinPass, DesertPass, GuildDailyMission,
           GuildCollection, GuildDailyCheck, GuildApplicant, Daily = 30, Weekly, Achievement, Attend_0 = 40, Attend_1,
           AccountLink, Union = 50, Growth, SeasonGrowth, NewStructure, NewConsumable, NewBg, Relics = 60,
           NewUnit = 101, NewItem, NewKelmir, NewCreature, NewPipe, Shop_Tower_Key = 201, Shop_Item_Key,
           Shop_Pet_Key = 230, Shop_DailyShop, Goblin_Daily = 301, Goblin_Weekly, Goblin_Monthly, HeroPass_0 = 1000,
           SeasonGrowthShopAD = 6000, SeasonPass = 7000, SeasonPassQuest, BingoMission, BingoExtraReward,
           RouletteMission, BoardMission, EventShopAd, Event2M, EventShop2, EventPassQuest, EventApology,
           PiggyBank = 8100, Friend = 8200, FriendRequest, FriendGift);

class UiTicker : public Component
{
public:
    std::vector<TickerType> l_tickers;
    Ref<Object> oImage; // the dot

    static void Describe(TypeBuilder<UiTicker>& type);

    static void SetTicker(TickerType type, bool on);
    static bool GetTicker(TickerType type);
    static void Clear(); // for another player

    void SetTickerByCode(TickerType t); // watches this one alone from now on

    void OnEnabled() override;

private:
    void Refresh();
};
