/*
 * Derives most of what it reports from a few stored values. The account level comes from
 * cumulative experience and the level chart, the ability points from that level less what the
 * learned abilities cost, and the open union slots from the hero levels, so none of these has to
 * be kept in step by hand. Check fills a new record with the first hero and a seed.
 */
#include "rules/save/hero_data.h"

#include "rules/charts/chart_manager.h"
#include "rules/heroes/hero_helper.h"
#include "rules/save/save_observer.h"
#include "rules/save/server_data.h"

#include <algorithm>
#include <random>

namespace {

constexpr int kCheapAbilities = 100; // every further one costs two points

bool CountsForUnion(const HeroData::Hero& hero)
{
    return hero.l >= HeroHelper::UNION_LV;
}

struct LevelStep
{
    int lv;
    int64_t exp; // cumulative, completes the level
};

// Rows are kept in chart order, and GetAccountLvTuple relies on their experience rising from row
// to row.
std::vector<LevelStep> ReadSteps()
{
    std::vector<LevelStep> steps;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Lv))
        steps.push_back({row.id, row.Long("OutGame_Exp")});
    return steps;
}

} // namespace

StatType HeroData::Ability::GetStatType() const
{
    return static_cast<StatType>(ChartManager::GetDataInt(Chart::Chart_AbilityPage, t, "StatType"));
}

float HeroData::Ability::GetValue() const
{
    return ChartManager::GetDataFloat(Chart::Chart_AbilityPage, t, "Value");
}

int HeroData::Ability::GetEtc() const
{
    return ChartManager::GetDataInt(Chart::Chart_AbilityPage, t, "Etc");
}

HeroData& HeroData::info()
{
    return ServerData::Current().HeroData;
}

void HeroData::Check()
{
    if (l_h.empty()) {
        l_h.push_back({HeroHelper::First_Hero, 1, 0, 0});
        v_p = true;
    }
    // Zero stands for a seed not yet made, so an existing layout of the growth page survives later
    // calls.
    if (seed == 0)
        seed = GenerateSeed();
}

void HeroData::AddHero(UnitType t, int cd)
{
    if (Hero* hero = GetHero(t)) {
        hero->c += cd;
        return;
    }
    // The first copy becomes the hero himself: with cd 3 a new hero starts at level 1 with 2 spare
    // copies.
    l_h.push_back({t, 1, cd - 1, 0});
    SaveObserver::Of(this).HeroAdded(t);
}

void HeroData::AddSkin(int skinID)
{
    if (!IsSkin(skinID))
        l_s.push_back({skinID});
}

std::vector<int> HeroData::GetMissingSkins(bool isAny) const
{
    constexpr int kForSale = 2;
    std::vector<int> skins;
    for (const int skin : HeroHelper::GetAllSkins())
        if (!IsSkin(skin) && (isAny || ChartManager::GetDataInt(Chart::Chart_Skin, skin, "Type") == kForSale))
            skins.push_back(skin);
    return skins;
}

bool HeroData::HasAll(const Reward& reward) const
{
    const bool isAny = reward.t == RewardType::RandSkinAll;
    // Any other reward type yields false, so ordinary rewards never count as already owned.
    return reward.t == RewardType::Skin ? IsSkin(reward.id)
                                        : (isAny || reward.t == RewardType::RandSkin) && GetMissingSkins(isAny).empty();
}

void HeroData::AddExp(int64_t amount)
{
    exp += std::max<int64_t>(amount, 0);
}

// Finds the first step whose total is not reached yet. With totals of 100 and 250, 120 experience
// gives the second row's level, a need of 150 and 20 gathered. At the highest level the gathered
// part may exceed the need.
HeroData::AccountLv HeroData::GetAccountLvTuple() const
{
    int64_t previous = 0;
    int highest = 0;
    for (const LevelStep& step : ChartManager::Keep<ReadSteps>()) { // it is asked all the time, and the table is long
        if (exp < step.exp || step.lv == MAX_ACCOUNT_LV)
            return {step.lv, step.exp - previous, exp - previous};
        previous = step.exp;
        highest = std::max(highest, step.lv);
    }
    // Past the last row there is no next step, so 1 of 1 reports a full bar without a division by
    // zero.
    return {highest, 1, 1};
}

int HeroData::GetNeedUnionCount(int idx) const
{
    if (idx < 0 || idx >= HeroHelper::UNION_EQUIP_MAX)
        return 0;
    return std::max(HeroHelper::UNION_REQUIRED[idx] - static_cast<int>(std::ranges::count_if(l_h, CountsForUnion)), 0);
}

bool HeroData::IsUnionEquipableAvailable(const UserEquipped::Preset& preset) const
{
    // Walks the slots until one is still closed. The first open slot that is empty, or beyond the
    // preset's list, settles the answer: some hero must be of union level and not yet placed.
    for (size_t slot = 0; slot < HeroHelper::UNION_EQUIP_MAX && GetNeedUnionCount(static_cast<int>(slot)) == 0; ++slot)
        if (slot >= preset.l_u.size() || preset.l_u[slot] == UnitType::None)
            return std::ranges::any_of(
                l_h, [&](const Hero& hero) { return CountsForUnion(hero) && !preset.IsUnionEquipped(hero.t); });
    return false;
}

int HeroData::GetUnionGlobalDmgPer() const
{
    if (GetNeedUnionCount(0) > 0)
        return 0;
    int percent = 0;
    for (const Hero& hero : l_h)
        if (CountsForUnion(hero))
            percent += HeroHelper::UNION_GLOBAL_DMG[HeroHelper::GetUnionGrade(hero.l)];
    return percent;
}

void HeroData::LearnAbility(int id, int t)
{
    l_ab2.push_back({id, t});
}

int HeroData::GetAbilityLeftCount() const
{
    const int learned = static_cast<int>(l_ab2.size());
    // The second subtraction charges the extra point beyond the cheap ones. At level 110 with 103
    // learned, 110 - 103 - 3 leaves 4.
    return GetAccountLv() - learned - std::max(learned - kCheapAbilities, 0);
}

void HeroData::ResetAbility()
{
    // Nothing has to be refunded, because the points left are computed from the list that is
    // cleared here.
    seed = GenerateSeed();
    l_ab2.clear();
    v_p = true;
    ++r_c;
}

int HeroData::GenerateSeed()
{
    // Not from the game's source of chance: a battle must not depend on it.
    std::random_device device;
    int made = 0;
    // Zero would read as unset in Check and be replaced, so it is drawn again.
    while (made == 0)
        made = static_cast<int>(device());
    return made;
}
