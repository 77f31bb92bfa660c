/*
 * Works out what a finished battle pays. GetPay takes experience and gold from GetPayOfWaves,
 * appends what was found and the gifts due at the player's count of battles, caps the entries and
 * finally multiplies some of them for watched ads. The order matters: found things and gifts are
 * capped and multiplied too, and the multiplied amount may exceed the cap.
 */
#include "rules/maps/battle_pay.h"

#include "engine/lists.h"
#include "rules/maps/map_helper.h"
#include "rules/save/game_result.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

using Rewards = std::vector<Reward>;

int64_t ToWhole(double value)
{
    // 2.5 becomes 2 and 3.5 becomes 4 in the default rounding mode.
    return static_cast<int64_t>(std::nearbyint(value)); // halves to the even neighbour
}

// How many times the map's pay.
float GetWorth(const GameResult& battle, ModeRules::Pay pay)
{
    switch (pay) {
    case ModeRules::Pay::Waves:
    case ModeRules::Pay::WavesOrStage:
        return static_cast<float>(battle.wave);
    case ModeRules::Pay::Time:
        // A battle that was not cleared earns the share of kTimedField that it lasted, at most one
        // full pay.
        return battle.clear ? 1 : std::min(static_cast<float>(battle.time) / BattlePay::kTimedField, 1.0f);
    case ModeRules::Pay::TimeOver:
        return battle.clear ? 1 : 0;
    }
    return 0;
}

// In some modes a player keeps found gear only if he wins.
void AddFound(Rewards& pay, const GameResult& battle, const ModeRules& mode)
{
    const bool isGearLost = mode.isGearLost && !battle.clear;
    std::ranges::copy_if(battle.found, std::back_inserter(pay),
                         [isGearLost](const Reward& found) { return !isGearLost || found.t != RewardType::Item; });
}

void AddGifts(Rewards& pay, const GameResult& battle, const ModeRules& mode, int played)
{
    const std::pair<int, Reward> kFirstBattles[] = {
        {0, {.t = RewardType::Unit, .id = 207, .e = 1, .c = 1}},
        {1, {.t = RewardType::Item, .id = 141, .e2 = 1, .c = 1}},
        {2, {.t = RewardType::ItemKeyA, .c = 1}},
        {2, {.t = RewardType::Item, .id = 121, .e2 = 1, .c = 1}},
        {3, {.t = RewardType::HeroUnitKeyA, .c = 1}},
    };
    // Both gifts for a count of 2 are given together.
    for (const auto& [after, gift] : kFirstBattles)
        if (after == played)
            pay.push_back(gift);

    if (!mode.isLesson) {
        // Keys start at a count of 4. From 100 on the count must divide by 6, so after 96 the next
        // key comes at 102; from 200 on it must divide by 8.
        const int keyEvery = played < 100 ? 4 : played < 200 ? 6 : 8;
        if (played >= 4 && played % keyEvery == 0)
            pay.push_back({.t = RewardType::ItemKeyA, .c = 1});
        if (played % 2 == 0)
            pay.push_back({.t = RewardType::RandScroll, .c = 2});
    }
    constexpr int kLastTutorial = 2;
    if (battle.clear && battle.mapID == kLastTutorial) {
        pay.push_back({.t = RewardType::Dia, .c = 25});
        pay.push_back({.t = RewardType::Gold, .c = 100});
    }
}

void Cap(Rewards& pay)
{
    constexpr std::pair<RewardType, int64_t> kMost[] = {
        {RewardType::Gold, 1'000'000}, {RewardType::Exp, 2'000'000}, {RewardType::Dia, 10'000}};
    // The limit holds for each entry, not for their sum: the map's gold and the bonus gold are
    // separate entries and may each reach 1,000,000.
    for (Reward& reward : pay)
        for (const auto& [type, most] : kMost)
            if (reward.t == type)
                reward.c = std::min(reward.c, most);
}

} // namespace

Rewards BattlePay::GetPayOfWaves(const GameResult& battle, float bestStageExp)
{
    const MapHelper::Data& map = MapHelper::GetData(battle.mapID);
    Rewards pay;
    const ModeRules::Pay kind = map.mode().pay;
    const float factor = GetWorth(battle, kind);
    int64_t exp = ToWhole(map.AccountExp * factor);
    // The better of two values counts: with a best stage of 1,000 and 10 waves, the map's
    // experience is raised to at least 1,500.
    if (kind == ModeRules::Pay::WavesOrStage)
        exp = std::max(exp, ToWhole(bestStageExp * 0.15f * static_cast<float>(battle.wave)));
    if (exp > 0)
        pay.push_back({.t = RewardType::Exp, .c = exp});

    const int64_t gold = ToWhole(map.Gold * factor);
    // Without gold from the map there is no bonus either, since the bonus is a percentage of it:
    // 10 percent more on 250 adds an entry of 25.
    if (gold <= 0)
        return pay;
    pay.push_back({.t = RewardType::Gold, .c = gold});
    if (const int64_t more = ToWhole(battle.moreGold * 0.01f * static_cast<float>(gold)); more > 0)
        pay.push_back({.t = RewardType::Gold, .c = more});
    return pay;
}

// A lesson costs nothing and can be lost over and over.
bool BattlePay::Counts(const GameResult& battle)
{
    return battle.clear || !MapHelper::GetData(battle.mapID).mode().isLesson;
}

Rewards BattlePay::GetPay(const GameResult& battle, const Player& player)
{
    const ModeRules& mode = MapHelper::GetData(battle.mapID).mode();
    if (!Counts(battle))
        return {};
    Rewards pay = GetPayOfWaves(battle, player.bestStageExp);
    AddFound(pay, battle, mode);
    AddGifts(pay, battle, mode, player.played);
    Cap(pay);
    for (Reward& reward : pay)
        if (IsDoubled(reward))
            reward.c <<= battle.ads;
    return pay;
}

bool BattlePay::IsDoubled(const Reward& reward)
{
    constexpr RewardType kDoubled[] = {RewardType::Exp,     RewardType::Gold,   RewardType::Dia,
                                       RewardType::Ticket,  RewardType::Sotang, RewardType::RandScroll,
                                       RewardType::ItemKeyA};
    return reward.c > 0 && Contains(kDoubled, reward.t);
}
