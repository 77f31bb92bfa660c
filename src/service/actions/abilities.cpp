// The growth page: abilities are learned outward from its middle, for points of the account's level and gold.
#include "rules/abilities/ability_grid.h"
#include "rules/abilities/ability_helper.h"
#include "service/actions/action.h"

namespace {

struct Cell
{
    int id = 0;
    int type = 0;
    RECORD(id, type);
};

bool IsReached(const HeroData& heroes, int cell)
{
    return AbilityGrid::AreNeighbours(cell, AbilityGrid::kStart) ||
           std::ranges::any_of(heroes.l_ab2, [cell](const HeroData::Ability& ability) {
               return AbilityGrid::AreNeighbours(cell, ability.id);
           });
}

void LearnAbility(Player& player, const std::vector<Cell>& cells)
{
    player.Require(!cells.empty() && cells.size() < AbilityGrid::kCells);
    HeroData& heroes = player.save.HeroData;
    const int count = static_cast<int>(cells.size());
    player.Require(heroes.GetAbilityLeftCount() >= AbilityHelper::GetPrice(count));
    player.Charge(RewardType::Gold, AbilityHelper::GetNeedGold(count));

    const AbilityGrid grid(heroes.seed);
    for (const auto& [id, type] : cells) {
        player.Require(AbilityGrid::IsCell(id) && id != AbilityGrid::kStart && !heroes.IsActive(id) &&
                       IsReached(heroes, id) && type == grid.KindOf(id));
        heroes.LearnAbility(id, type);
    }
    player.Count(Act::LearnAbility, count);
}
const Action learnAbility{"learnability", &LearnAbility, "list"};

void ResetAbility(Player& player)
{
    HeroData& heroes = player.save.HeroData;
    const bool isForced = !heroes.v_p;                 // new rules made the reset necessary, so it is free
    player.Require(isForced || !heroes.l_ab2.empty()); // each reset draws a new map
    player.Charge(RewardType::Gold, isForced ? 0 : AbilityHelper::GetResetGold());
    player.GiveBackGold(AbilityHelper::GetTotalNeedGold());
    heroes.ResetAbility();
}
const Action resetAbility{"resetability", &ResetAbility};

} // namespace
