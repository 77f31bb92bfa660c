// What a battle pays by the tables. The client shows it and the service pays it, so both ask here.
#pragma once

#include "rules/maps/map_types.h"
#include "rules/shop/reward.h"

#include <vector>

class BattlePay
{
public:
    static constexpr int kTimedField = 240; // seconds that a battle against the clock lasts

    struct Battle
    {
        int mapId = 0;
        MapType mode{};
        int wave = 0;    // the last one reached
        int seconds = 0; // that it lasted
        bool clear = false;
        int played = 0;          // battles before this one
        float bestStageExp = 0;  // AccountExp of the highest normal stage that was won
        float moreGold = 0;      // percent, from the player's stats
        float exp = 0, gold = 0; // of one wave
    };

    explicit BattlePay(const Battle& newBattle) : battle(newBattle) {}

    void AddWaves(); // waves pay on defeats too
    void AddGifts(); // of the first battles, and keys and scrolls at times
    void Cap();      // to what one battle may bring

    // A lesson costs nothing and can be lost over and over: only its win pays, and is a battle played.
    static bool Counts(MapType mode, bool clear) { return clear || mode != MapType::Tuto; }

    std::vector<Reward> list;

private:
    float GetWorth() const; // how many times the map's pay
    void Add(RewardType type, int64_t count, int id = 0, int e = 0, int e2 = 0);

    const Battle battle;
};
