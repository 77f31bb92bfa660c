// The growth page: abilities are learned outward from its middle, for points of the account's level and gold.
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "service/actions/action.h"

namespace {

struct Learn
{
    struct Entry
    {
        int id = 0;
        int type = 0;
        RECORD(id, type);
    };
    std::vector<Entry> list;
    RECORD(list);
};

bool IsReached(const HeroData& heroes, int cell)
{
    return AbilityGrid::AreNeighbours(cell, AbilityGrid::kStart) ||
           std::ranges::any_of(heroes.l_ab2, [cell](const HeroData::Ability& ability) {
               return AbilityGrid::AreNeighbours(cell, ability.id);
           });
}

void LearnAbility(Player& player, const Learn& body)
{
    player.Require(!body.list.empty() && body.list.size() < AbilityGrid::kCells);
    HeroData& heroes = player.save.HeroData;
    const int count = static_cast<int>(body.list.size());
    player.Require(heroes.GetAbilityLeftCount() >= AbilityHelper::GetPrice(count));
    player.Charge(RewardType::Gold, AbilityHelper::GetNeedGold(count));

    const AbilityGrid grid(heroes.seed);
    for (const auto& [id, type] : body.list) {
        player.Require(AbilityGrid::IsCell(id) && id != AbilityGrid::kStart && !heroes.IsActive(id) &&
                       IsReached(heroes, id) && type == grid.KindOf(id));
        heroes.LearnAbility(id, type);
    }
    player.Count(Act::LearnAbility, count);
}
const Action learnAbility{"learnability", &LearnAbility};

void ResetAbility(Player& player, const NoBody&)
{
    HeroData& heroes = player.save.HeroData;
    const bool isForced = !heroes.v_p; // by new rules, so it is free
    player.Charge(RewardType::Gold, isForced ? 0 : AbilityHelper::GetResetGold());
    player.GiveBackGold(AbilityHelper::GetTotalNeedGold());
    heroes.ResetAbility();
}
const Action resetAbility{"resetability", &ResetAbility};

} // namespace
