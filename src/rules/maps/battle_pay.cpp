#include "rules/maps/battle_pay.h"

#include "engine/lists.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

int64_t ToWhole(double value)
{
    return static_cast<int64_t>(std::nearbyint(value)); // halves to the even neighbour
}

} // namespace

void BattlePay::Add(RewardType type, int64_t count, int id, int e, int e2)
{
    list.push_back(Reward::GetReward(type, count, id, e, e2, 0));
}

float BattlePay::GetWorth() const
{
    switch (battle.mode) {
    case MapType::Rank_Ghost: // pays only those who last until the end
        return battle.clear ? 1 : 0;
    case MapType::Crocodile: // has a single wave, which pays for the part of it that the player has stood
        return battle.clear ? 1 : std::min(static_cast<float>(battle.seconds) / kTimedField, 1.0f);
    default:
        return static_cast<float>(battle.wave);
    }
}

void BattlePay::AddWaves()
{
    const auto waves = static_cast<float>(battle.wave);
    const float factor = GetWorth();

    int64_t exp = ToWhole(battle.exp * factor);
    constexpr MapType kAtLeastPartOfStage[] = {MapType::Rank_Infinity, MapType::Rank_Jelly, MapType::Rank_Pigeon,
                                               MapType::Multi};
    if (Contains(kAtLeastPartOfStage, battle.mode))
        exp = std::max(exp, ToWhole(battle.bestStageExp * 0.15f * waves));
    if (exp > 0)
        Add(RewardType::Exp, exp);

    const int64_t gold = ToWhole(battle.gold * factor);
    if (gold <= 0)
        return;
    Add(RewardType::Gold, gold);
    if (battle.moreGold > 0)
        Add(RewardType::Gold, ToWhole(battle.moreGold * 0.01f * static_cast<float>(gold)));
}

void BattlePay::AddGifts()
{
    struct Gift
    {
        int played;
        RewardType type;
        int id, e, e2;
    };
    constexpr Gift kFirstBattles[] = {
        {0, RewardType::Unit, 207, 1, 0}, {1, RewardType::Item, 141, 0, 1},       {2, RewardType::ItemKeyA, 0, 0, 0},
        {2, RewardType::Item, 121, 0, 1}, {3, RewardType::HeroUnitKeyA, 0, 0, 0},
    };
    const int played = battle.played;
    for (const Gift& gift : kFirstBattles)
        if (gift.played == played)
            Add(gift.type, 1, gift.id, gift.e, gift.e2);

    if (battle.mode != MapType::Tuto) {
        const int keyEvery = played < 100 ? 4 : played < 200 ? 6 : 8;
        if (played >= 4 && played % keyEvery == 0)
            Add(RewardType::ItemKeyA, 1);
        if (played % 2 == 0)
            Add(RewardType::RandScroll, 2);
    }
    constexpr int kLastTutorial = 2;
    if (battle.clear && battle.mapId == kLastTutorial) {
        Add(RewardType::Dia, 25);
        Add(RewardType::Gold, 100);
    }
}

void BattlePay::Cap()
{
    if (!Counts(battle.mode, battle.clear))
        list.clear();
    constexpr std::pair<RewardType, int64_t> kMost[] = {
        {RewardType::Gold, 1'000'000}, {RewardType::Exp, 2'000'000}, {RewardType::Dia, 10'000}};
    for (Reward& reward : list)
        for (const auto& [type, most] : kMost)
            if (reward.t == type)
                reward.c = std::min(reward.c, most);
}
