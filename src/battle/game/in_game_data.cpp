/*
 * Keeps the running battle's record: Init builds it from the level chart and the loadout, then the
 * battle adds rewards, merges, experience and mana. Init has to come first, as levels are read
 * from the two tables it fills. Mana and experience are changed first and then announced by event.
 */
#include "battle/game/in_game_data.h"

#include "battle/game/game_manager.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"

#include <fmt/core.h>

#include <algorithm>
#include <limits>
#include <random>

namespace {

// Not from the battle's random numbers: a replayed battle must not repeat the id of the first one.
std::string NewBattleId()
{
    std::random_device device;
    std::string id;
    for (int i = 0; i < 4; ++i)
        id += fmt::format("{:08x}", device());
    return id;
}

} // namespace

void InGameData::Init()
{
    *this = InGameData();
    battleId = NewBattleId();
    int64_t sum = 0;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Lv)) {
        const int need = row.Int("InGame_Exp");
        if (need <= 0) // the chart goes on with levels that only accounts reach
            break;
        l_NeedExp.push_back(need);
        // Running sums: needs of 10, 20 and 30 are stored as 10, 30 and 60, the totals at which
        // levels 0, 1 and 2 end.
        l_StackExp.push_back(sum += l_NeedExp.back());
    }
    _revive_left = 1;

    const OutGameData& loadout = GameManager::outData();
    std::vector<ItemType> items;
    for (const ItemData::Item& item : loadout.l_items)
        items.push_back(item.t);
    life = life_full = GameManager::CalculateLife(items, loadout._hero.t, loadout.l_union);
    seed = MainUiHelper::GetRandom(0, std::numeric_limits<int>::max());
    // Comes last, so that a listener reading the record finds it filled.
    EventManager::Invoke_Event(UEventType::ManaChanged, mana, false);
}

void InGameData::AddReward(RewardType type, int64_t count, int id, int id2, int id3, int id4)
{
    listRewards.push_back(Reward::GetReward(type, count, id, id2, id3, id4));
}

void InGameData::TakeItem(const Reward& chosen)
{
    listRewards.push_back(chosen);
    // Taking one of the offered prizes withdraws the others; any other item leaves the offer
    // standing.
    if (Contains(prizes, chosen))
        prizes.clear();
}

void InGameData::AddMerge(UnitGrade grade)
{
    if (auto* known = FindEntry(_merge, grade, &std::pair<UnitGrade, int>::first))
        ++known->second;
    else
        _merge.emplace_back(grade, 1);
}

int InGameData::AddExp(float ex)
{
    if (l_NeedExp.empty())
        return 0;
    // With needs of 10, 20 and 30, going from 5 to 35 passes 10 and 30: the level rises from 0 to
    // 2, the event carries 5 / 30, and 2 is returned.
    const int before = GetLv(0, exp);
    exp += ex;
    const int now = GetLv(before, exp);

    const float begin = now > 0 ? static_cast<float>(l_StackExp[static_cast<size_t>(now) - 1]) : 0.0f;
    const auto need = static_cast<float>(l_NeedExp[static_cast<size_t>(now)]);
    EventManager::Invoke_Event(UEventType::ExpChanged, now, std::min((exp - begin) / need, 1.0f));
    if (now == before)
        lv = now;
    return now - before;
}

float InGameData::GetNextNeedExp(int level) const
{
    const auto index = static_cast<size_t>(level);
    // Past the end of the table the experience so far is returned.
    return index < l_NeedExp.size() ? static_cast<float>(l_NeedExp[index]) : exp;
}

void InGameData::ChangeMana(int diff)
{
    mana += diff;
    EventManager::Invoke_Event(UEventType::ManaChanged, mana, diff > 0);
}

int InGameData::GetLv(int currentLv, float currentExp) const
{
    // Stopping at the last level keeps the result a valid index for both tables.
    const auto last = static_cast<int>(l_StackExp.size()) - 1;
    while (currentLv < last && currentExp >= static_cast<float>(l_StackExp[static_cast<size_t>(currentLv)]))
        ++currentLv;
    return currentLv;
}
