/*
 * Lists the goods that a choice reward can become: its kind selects the helper to ask, its id is
 * read as a grade, and Add turns the types found into rewards. IsChoice and the switch in Of name
 * the same kinds separately, so a new kind has to be entered in both.
 */
#include "rules/shop/reward_choices.h"

#include "engine/lists.h"
#include "rules/heroes/hero_helper.h"
#include "rules/items/item_helper.h"
#include "rules/kelmir/kelmir_helper.h"
#include "rules/units/unit_helper.h"

namespace {

// The grade goes into e, where items and parts carry it. Heroes and units leave it at 0, as their
// grade follows from their type.
template <class Type>
void Add(std::vector<Reward>& choices, RewardType kind, const std::vector<Type>& types, int grade = 0)
{
    for (const Type type : types)
        choices.push_back({.t = kind, .id = static_cast<int>(type), .e = grade, .c = 1});
}

} // namespace

bool RewardChoices::IsChoice(RewardType type)
{
    constexpr RewardType kChoices[] = {RewardType::SelectHero,     RewardType::SelectUnit,   RewardType::SelectItem,
                                       RewardType::SelectItemAll,  RewardType::SelectKelmir, RewardType::SelectCreature,
                                       RewardType::SelectKelmirAll};
    return Contains(kChoices, type);
}

std::vector<Reward> RewardChoices::Of(const Reward& reward)
{
    std::vector<Reward> choices;
    const int grade = reward.id;
    // The sorts are listed one after the other in the order given, at the reward's grade.
    const auto addParts = [&](std::initializer_list<KelmirSort> sorts) {
        for (const KelmirSort sort : sorts)
            Add(choices, RewardType::Kelmir, KelmirHelper::GetAllKelmirForDraw(sort, grade), grade);
    };
    switch (reward.t) {
    case RewardType::SelectHero:
        Add(choices, RewardType::Hero, HeroHelper::GetGradeHeroes(static_cast<HeroGrade>(grade)));
        break;
    case RewardType::SelectUnit:
        Add(choices, RewardType::Unit, UnitHelper::GetGradeUnits(static_cast<UnitGrade>(grade)));
        break;
    case RewardType::SelectItem:
        Add(choices, RewardType::Item, ItemHelper::GetCandidates(ItemAcquisition::All, static_cast<ItemGrade>(grade)),
            grade);
        break;
    // Here the grade does not filter the items: whatever GetAllItems lists is offered at that
    // grade.
    case RewardType::SelectItemAll:
        Add(choices, RewardType::Item, ItemHelper::GetAllItems(), grade);
        break;
    case RewardType::SelectKelmir:
        addParts({KelmirSort::Kelmir});
        break;
    case RewardType::SelectCreature:
        addParts({KelmirSort::Creature});
        break;
    case RewardType::SelectKelmirAll:
        addParts({KelmirSort::Kelmir, KelmirSort::Creature, KelmirSort::Pipe});
        break;
    default:
        break;
    }
    return choices;
}
