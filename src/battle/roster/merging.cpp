// How cards become better ones. Merging turns some cards of one kind into the next unit of its line; combining turns
// one card of each material into a unit of its own.
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "battle/synergies/synergy_manager.h"
#include "core/events/event_manager.h"
#include "core/popups/toast_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

namespace {

// Ordinary kinds need two cards and a mystery three. A rune needs three as well, or two once the
// player has SUnit_43_4. CanMerge and Merge both ask here, so the check and the removal agree.
size_t NeededCards(UnitType type)
{
    if (type == UnitType::SUnit_Rune)
        return StatManager::IsStat(StatType::SUnit_43_4, kPlayer) ? 2 : 3;
    return type == UnitType::SUnit_Mystery ? 3 : 2;
}

// What cards of this kind may become: runes and mysteries something random, the end of a line nothing.
std::vector<UnitType> GetResults(UnitType type)
{
    constexpr UnitGrade kMystic[] = {UnitGrade::Mystic}, kLegend[] = {UnitGrade::Legend};
    if (type == UnitType::SUnit_Rune)
        return UnitHelper::GetAllUnitsByGrade(kMystic);
    if (type == UnitType::SUnit_Mystery) {
        std::vector<UnitType> legends = UnitHelper::GetAllUnitsByGrade(kLegend);
        std::erase(legends, UnitType::SUnit_Rune); // no gain: runes don't fight either, and have to be merged again
        return legends;
    }

    const UnitGrade grade = UnitHelper::GetUnitInGrade(type);
    const UnitType next = UnitHelper::GetNextMergeUnit(type);
    if (grade > UnitGrade::Rare)
        return {};
    // Under this stat the result comes from the equipped merge units exactly one grade higher,
    // whatever this card's own line says. If none is equipped at that grade, the ordinary next
    // unit below still applies.
    if (StatManager::IsStat(StatType::Curse_RandUnit_When_Merge, kPlayer)) {
        std::vector<UnitType> better = UnitManager::GetAllEquippedNormalMergeUnits();
        std::erase_if(better, [grade](UnitType other) {
            return static_cast<int>(UnitHelper::GetUnitInGrade(other)) != static_cast<int>(grade) + 1;
        });
        if (!better.empty())
            return better;
    }
    return next == UnitType::None ? std::vector<UnitType>() : std::vector{next};
}

// Two for a rune whose draw against SUnit_43_3 succeeds, else one. The draw is random, so Merge
// asks just once, as its loop starts.
int CountResults(UnitType type)
{
    const bool isRune = type == UnitType::SUnit_Rune;
    const float twice =
        isRune ? StatManager::GetStatValueWithID(StatType::SUnit_43_3, kPlayer, static_cast<int>(type)) : 0;
    return MainUiHelper::Is_Lotto(twice) ? 2 : 1;
}

size_t CountMyCards(UnitType type)
{
    return static_cast<size_t>(
        std::ranges::count(UnitManager::GetMyCards(), type, [](const auto& card) { return card->t; }));
}

// Cards whose members are missing go first, then those on the stage, then the weakest.
float KeyForRemoval(const FieldUnitData& card)
{
    // A missing member counts -1, a fallen one 0, a living one its share of health. Members at 0.5
    // and 0.8 give 1.3; if the first is missing instead, the card gets -0.2 and goes earlier.
    float key = 0;
    for (const int id : card.l_id) {
        const BattleEntity* member = UnitManager::GetUnit(kPlayer, id);
        key += !member ? -1 : member->IsDead() ? 0 : member->GetHpRatio();
    }
    // The stage overrides the sum: 0 lies ahead of the 1.3 above and behind the -0.2.
    return card.onStage ? 0 : key;
}

// The limit is the rune's own value 1 plus the bonus of SUnit_43_1: with 2 and 1, three runes are
// full.
bool IsRuneFull()
{
    constexpr UnitType kRune = UnitType::SUnit_Rune;
    const int most =
        static_cast<int>(UnitManager::GetData(kRune).GetValue(1)) +
        static_cast<int>(StatManager::GetStatValueWithID(StatType::SUnit_43_1, kPlayer, static_cast<int>(kRune)));
    return std::cmp_greater_equal(CountMyCards(kRune), most);
}

} // namespace

// Enough cards alone don't do: a kind without a result can't merge.
bool UnitManager::CanMerge(UnitType type)
{
    return CountMyCards(type) >= NeededCards(type) && !GetResults(type).empty();
}

void UnitManager::Merge(UnitType type)
{
    if (!CanMerge(type))
        return;
    // Asked before any card goes, so a refusal costs the player nothing.
    if (!CanPlace()) {
        Toast("Warning_Merge");
        return;
    }
    const std::vector<UnitType> results = GetResults(type); // before its cards go
    // Lives until the function returns, so it spans both the removals and the additions.
    const SynergyManager::Exchange exchange;
    // The search runs anew for each card, as every removal changes the list it goes through.
    for (size_t needed = NeededCards(type); needed > 0; --needed)
        RemoveMyUnitCard(FindForRemoval(type));
    for (int left = CountResults(type); left > 0; --left) {
        // Each result is drawn separately, so two of them may be the same unit.
        const UnitType result = PickOne(results);
        AddMyUnitCard(result);
        Sound_Manager::Play_Sound(GetData(result).Sound_Put);
        EventManager::Invoke_Event(UEventType::UnitMerged, result);
    }
    Sound_Manager::Play_Sound("UnitUpgrade");
}

// Starts from a copy of the recipe and strikes out what the player has; an empty answer means
// nothing is lacking.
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
        // Strictly less, so of cards with equal keys the first in the list is taken. Without a
        // card of this kind the result stays empty, which Mix tests for.
        if (const float key = KeyForRemoval(*card); !found || key < lowest) {
            found = card;
            lowest = key;
        }
    }
    return found;
}

// True only once the unit has been added. A refusal comes before any material is removed, so the
// cards stay as they were.
bool UnitManager::Mix(UnitType type)
{
    if (!instance)
        return false;
    const bool isFull = type == UnitType::SUnit_Rune && IsRuneFull();
    if (isFull || !CanPlace()) {
        Toast(isFull ? "Str_Mix_Max" : "Warning_Merge");
        return false;
    }
    const SynergyManager::Exchange exchange;
    for (const UnitType material : UnitHelper::GetMergeUnits(type))
        if (const Card card = FindForRemoval(material))
            RemoveMyUnitCard(card);
    AddMyUnitCard(type);
    Sound_Manager::Play_Sound(GetData(type).Sound_Put);
    EventManager::Invoke_Event(UEventType::UnitCombined, type);
    return true;
}

// Two combined units may be offered when the player's merge lines hold all that they are made of.
void UnitManager::RegisterCombinableUnitAppearStats()
{
    constexpr int kChance = 3; // index of the value
    const std::vector<UnitType> lines = GetAllEquippedNormalMergeUnits();
    for (const UnitType type : {UnitType::SUnit_41, UnitType::SUnit_46}) {
        const std::vector<UnitType>& materials = UnitHelper::GetMergeUnits(type);
        // all_of holds for an empty list, so a unit without materials has to be ruled out first.
        const bool isInLines = !materials.empty() && std::ranges::all_of(materials, [&lines](UnitType material) {
            return Contains(lines, material);
        });
        if (const float chance = GetData(type).GetValue(kChance); isInLines && chance > 0)
            StatManager::AddStat(StatType::Combinable_Unit_Appear_Per, kPlayer,
                                 Stat(StatType::Combinable_Unit_Appear_Per, static_cast<int>(type), {chance}));
    }
}
