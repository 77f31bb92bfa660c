// Combined units: one of the player's cards of each material becomes one card of the result.
#include "battle/fighters/battle_helper.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "rules/text/lan.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

constexpr Team kPlayer = BattleHelper::GetMyTeam();

// Cards whose members are missing go first, then those on the stage, then the weakest.
float KeyForRemoval(const FieldUnitData& card)
{
    float key = 0;
    for (const int id : card.l_id) {
        const BattleEntity* member = UnitManager::GetUnit(kPlayer, id);
        key += !member ? -1 : member->IsDead() ? 0 : member->GetHpRatio();
    }
    return card.onStage ? 0 : key;
}

bool IsRuneFull()
{
    constexpr UnitType kRune = UnitType::SUnit_Rune;
    const int most =
        static_cast<int>(UnitManager::GetData(kRune).GetValue(1)) +
        static_cast<int>(StatManager::GetStatValueWithID(StatType::SUnit_43_1, kPlayer, static_cast<int>(kRune)));
    return std::ranges::count(UnitManager::GetMyCards(), kRune, [](const auto& card) { return card->t; }) >= most;
}

} // namespace

std::vector<UnitType> UnitManager::GetNeedForMix(UnitType type)
{
    std::vector<UnitType> missing = UnitHelper::GetMergeUnits(type);
    std::erase_if(missing, [](UnitType material) { return IsMyCard(material); });
    return missing;
}

UnitManager::Card UnitManager::FindForRemoval(UnitType type)
{
    Card found;
    float lowest = 0;
    for (const Card& card : GetMyCards()) {
        if (card->t != type)
            continue;
        if (const float key = KeyForRemoval(*card); !found || key < lowest) {
            found = card;
            lowest = key;
        }
    }
    return found;
}

void UnitManager::Mix(UnitType type)
{
    if (!instance)
        return;
    if (type == UnitType::SUnit_Rune && IsRuneFull()) {
        ToastManager::SetText(Lan::Get("Str_Mix_Max"));
        return;
    }
    for (const UnitType material : UnitHelper::GetMergeUnits(type))
        if (const Card card = FindForRemoval(material))
            RemoveMyUnitCard(card);
    AddMyUnitCard(type);
    Sound_Manager::Play_Sound(GetData(type).Sound_Put);
    EventManager::Invoke_Event(UEventType::UnitCombined, type);
}

// Two combined units may be offered when the player's merge lines hold all that they are made of.
void UnitManager::RegisterCombinableUnitAppearStats()
{
    constexpr int kChance = 3; // index of the value
    const std::vector<UnitType> lines = GetAllEquippedNormalMergeUnits();
    for (const UnitType type : {UnitType::SUnit_41, UnitType::SUnit_46}) {
        const std::vector<UnitType>& materials = UnitHelper::GetMergeUnits(type);
        const bool isInLines = !materials.empty() && std::ranges::all_of(materials, [&lines](UnitType material) {
            return std::ranges::find(lines, material) != lines.end();
        });
        if (const float chance = GetData(type).GetValue(kChance); isInLines && chance > 0)
            StatManager::AddStat(StatType::Combinable_Unit_Appear_Per, kPlayer,
                                 Stat(StatType::Combinable_Unit_Appear_Per, static_cast<int>(type), {chance}));
    }
}
