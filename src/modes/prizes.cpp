/*
 * Draws items of different types for the current map and level, notes them all in the game's data
 * and then offers them as a buff choice. If the draw yields nothing, neither happens.
 */
#include "modes/prizes.h"

#include "battle/buffs/buff_manager.h"
#include "battle/game/game_manager.h"
#include "engine/lists.h"
#include "rules/items/item_helper.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/mode_rules.h"
#include "rules/text/lan.h"

#include <algorithm>

namespace {

std::vector<Buff_Select> DrawPrizes(ItemAcquisition from)
{
    constexpr int kAttempts = 100;
    const OutGameData& loadout = GameManager::outData();
    const Loot::Better better = loadout.mode().loot.better;
    std::vector<Buff_Select> prizes;
    // The limit on attempts ends the loop when there are fewer types than prizes; rejected draws
    // use up attempts too.
    for (int i = 0; i < kAttempts && prizes.size() < Loot::kPrizes; ++i) {
        int grade = static_cast<int>(ItemHelper::GetRandItemGrade(loadout.mapId, loadout.level));
        if (MainUiHelper::Is_Lotto(better.chance))
            grade += better.grades;
        grade = std::min(grade, static_cast<int>(ItemGrade::Divine));
        const auto type = static_cast<int>(ItemHelper::GetRandItemType(from, static_cast<ItemGrade>(grade), false));
        // Compares types only, so the same item at a higher grade is still a duplicate.
        if (type == static_cast<int>(ItemType::None) || Contains(prizes, type, &Buff_Select::etc))
            continue;
        Buff_Select prize(BuffType::Get_Item, UnitType::None);
        prize.etc = type;
        prize.etc2 = grade;
        prizes.push_back(prize);
    }
    return prizes;
}

} // namespace

void OfferPrizes(ItemAcquisition from)
{
    const std::vector<Buff_Select> prizes = DrawPrizes(from);
    if (prizes.empty())
        return;
    for (const Buff_Select& prize : prizes)
        GameManager::Indata().prizes.push_back(prize.ToItem());
    BuffManager::AddBuff(1, Lan::Get("Str_BuffByTarkovBoss"), false, prizes);
}
