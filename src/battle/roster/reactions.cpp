// What changes many fighters or cards at once: a taken offer, a stat, a new wave, a broken barrel, the recall, an
// option. All stats here are the player's.
#include "battle/buffs/buff_helper.h"
#include "battle/buffs/buff_manager.h"
#include "battle/fighters/crowd_control.h"
#include "battle/fighters/unit.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/player_stats.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/lists.h"
#include "field/camera/main_camera.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

using namespace PlayerStats;

namespace {

using Fighters = UnitManager::Fighters;
using Card = UnitManager::Card;

std::vector<Stat> Stats(StatType type) // a copy: what follows may change them
{
    return StatManager::GetStats(type, kPlayer);
}

// Naming the base class switches off virtual dispatch, so an override in a derived class isn't
// asked.
bool HasFallen(const BattleEntity& fighter) // false for one that only counts as dead and fights on
{
    return fighter.BattleEntity::IsDead();
}

// Makes fighters read their stats again. The fallen are left out; one that fights on while
// counting as dead is included.
void SetStats(const Fighters& fighters)
{
    for (BattleEntity* fighter : fighters)
        if (!HasFallen(*fighter))
            fighter->SetStats();
}

bool IsMercenary(const BattleEntity& fighter)
{
    return fighter.GetSort() == UnitSort::Unit;
}

// Works on a list of its own, so callers may heal or change the fighters while they go through it.
// With unitsOnly the hero and other sorts are dropped too.
Fighters Living(bool unitsOnly)
{
    Fighters fighters = UnitManager::GetUnits(kPlayer);
    std::erase_if(fighters, [unitsOnly](const BattleEntity* fighter) {
        return HasFallen(*fighter) || (unitsOnly && !IsMercenary(*fighter));
    });
    return fighters;
}

void AddCards(UnitType type, int count)
{
    for (; count > 0; --count)
        UnitManager::AddMyUnitCard(type);
}

// An empty list adds nothing, so callers can filter down to no candidates without checking.
void AddOneOf(const std::vector<UnitType>& types)
{
    if (!types.empty())
        UnitManager::AddMyUnitCard(PickOne(types));
}

// One entry per card, not per kind: two cards of one kind are listed twice and weigh double in a
// draw.
std::vector<UnitType> CardTypes()
{
    std::vector<UnitType> types;
    for (const Card& card : UnitManager::GetMyCards())
        types.push_back(card->t);
    return types;
}

template <class Condition>
void ReviveCards(Condition condition)
{
    // Goes through a copy, because reviving a card may bring further cards into the list. Those
    // newcomers aren't visited.
    for (const Card& card : std::vector(UnitManager::GetMyCards()))
        if (condition(*card))
            UnitManager::ReviveUnit(card, true);
}

// ---- Taken offers

void GiveCards(const Buff_Select& offer)
{
    const UnitType type = offer.GetUnit();
    // Other offers bring no card, and leave before the sound as well.
    if (!offer.mystery && !offer.rune && !BuffManager::IsUnitAdd(offer.buffType))
        return;
    if (offer.mystery || offer.rune)
        AddCards(type, 1);
    else {
        // For these offers etc is the number of cards; Concerned reads the same field as a grade
        // for other offers.
        AddCards(type, offer.etc);
        BuffHelper::SetExplained(type);
    }
    Sound_Manager::Play_Sound(UnitManager::GetData(type).Sound_Put);
}

void StunEnemies(float seconds)
{
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        enemy->AddCC(CC::Stun(seconds));
    MainCamera::Shake(0.4f, 0.8f, 16, 50);
}

void CopyLivingUnit()
{
    // One entry per living fighter, so kinds with many members on the field weigh more: three of
    // one kind and one of another make four entries. What is added is a whole card, not a single
    // fighter.
    std::vector<UnitType> types;
    for (const BattleEntity* unit : Living(true))
        types.push_back(unit->unitType);
    AddOneOf(types);
}

// Fills up cards that have lost some of their members.
void ReviveSomeCards(int count)
{
    std::vector<Card> cards = UnitManager::GetMyCards();
    // Filtered before the draw, so that no pick is spent on a card that can't be refilled. The
    // indices drawn below refer to this shortened list.
    std::erase_if(cards, [](const Card& card) { return !BuffHelper::CanRefill(*card); });
    for (const int i : MainUiHelper::PickRand(static_cast<int>(cards.size()), count))
        UnitManager::ReviveUnit(cards[i], true);
}

// The immediate effect of an offer, apart from its cards and stats. Kinds not listed do nothing
// here. The hero may be absent, so cases that touch him test for it first.
void Apply(const Buff_Select& offer)
{
    const BuffType type = offer.buffType;
    const float amount = BuffManager::GetData(type).l_Normal[0];
    const int count = static_cast<int>(amount);
    BattleEntity* hero = UnitManager::GetHero();
    switch (type) {
    case BuffType::Unit_Max_Add: // there is more room now
        // Only cards marked as exceeding the room are tried again. The list is copied, as in
        // ReviveCards.
        for (const Card& card : std::vector(UnitManager::GetMyCards()))
            if (card->exceed)
                UnitManager::ReviveUnit(card, false);
        break;
    case BuffType::All_Stun:
        StunEnemies(amount);
        break;
    case BuffType::Create_OakBarrel:
        for (int i = 0; i < count; ++i)
            MapObjManager::CreateOakBarrel();
        break;
    case BuffType::Copy_Alive_FieldUnit:
        CopyLivingUnit();
        break;
    case BuffType::All_Unit_Revive:
        ReviveCards([](const FieldUnitData&) { return true; });
        break;
    case BuffType::Many_Unit_Revive:
        ReviveSomeCards(count);
        break;
    case BuffType::Hero_Heal:
    case BuffType::Hero_Heal2:
        // The value is a percentage cut to a whole number before it becomes a ratio: 25.7 turns
        // into 25 and heals 0.25.
        if (hero)
            hero->HealRatio(std::trunc(BuffHelper::GetBuffValue(type, 0)) / 100);
        break;
    case BuffType::Hero_AspdUp:
        if (hero)
            hero->AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdUp_ByAdrenaline, BuffHelper::GetBuffValue(type, 0),
                               BuffHelper::GetBuffValue(type, 1)));
        break;
    case BuffType::GetMana:
        GameManager::Indata().ChangeMana(static_cast<int>(BuffHelper::GetBuffValue(type, 0)));
        break;
    case BuffType::Get_Item:
        GameManager::Indata().TakeItem(offer.ToItem());
        break;
    default:
        break;
    }
}

// Whose numbers an offer's stat changes.
Fighters Concerned(const Buff_Select& offer)
{
    // Three scopes: all of the player's fighters, those of the grade held in etc, or those of the
    // offer's own unit type. A new stat that reaches further than one type needs a case here, or
    // BuffChanged refreshes too few fighters.
    switch (BuffManager::GetData(offer.buffType).StatType) {
    case StatType::InGame_All_Unit_Atk_Per_Up:
    case StatType::InGame_All_Unit_Hp_Per_Up:
    case StatType::InGame_All_Unit_Hero_Atk_Per_Up:
    case StatType::Hero_312_Atk_Mul:
    case StatType::Buff_All_Atk_Mul:
    case StatType::Unit_Grade_Atk_Mul_When_Merge:
    case StatType::Hero_308_3_Grade_Atk_Mul:
    case StatType::Hero_310_1_Grade_Atk_Mul:
        return UnitManager::GetUnits(kPlayer);
    case StatType::Unit_Ingrade_AtkPer_Up:
    case StatType::Unit_Ingrade_Aspd_Up:
    case StatType::Unit_Ingrade_HpPer_Up:
        return UnitManager::GetUnits(kPlayer, static_cast<UnitGrade>(offer.etc));
    default:
        return UnitManager::GetUnits(kPlayer, offer.unitType);
    }
}

// Stats that count at once; the others count from the next time a fighter reads its stats.
constexpr StatType kForAll[] = {
    StatType::Hp_Multiply,
    StatType::Hp_Percent_Up,
    StatType::Att_Multiply,
    StatType::Att_Percent_Up,
    StatType::Aspd_Up,
    StatType::MoveSpeed_Up_Per,
    StatType::Range_Up,
    StatType::Cri_Up,
    StatType::CriDmg_Up,
    StatType::CriCriDmg_Up,
    StatType::Unit_Ingrade_Atk_Up,
    StatType::Synergy_10,
    StatType::Synergy_14,
    StatType::Synergy_19,
    StatType::Synergy_23,
    StatType::InGame_Hero_Atk,
    StatType::InGame_Hero_Hp,
    StatType::All_Atk_Per_Up,
    StatType::All_Hp_Per_Up,
    StatType::All_Aspd_Up,
    StatType::Legend_God_Unit_Atk_Per_Up,
    StatType::All_Unit_Atk_Per_Up,
    StatType::All_Unit_Aspd_Up,
    StatType::All_Unit_Cri_Up,
    StatType::InGame_All_Unit_Atk_Per_Up,
    StatType::InGame_All_Unit_Hp_Per_Up,
    StatType::InGame_All_Unit_Atk_Minus,
    StatType::InGame_All_Unit_Hero_Atk_Per_Up,
    StatType::Hero_313_Atk_Mul,
    StatType::Hero_313_Hp_Mul,
    StatType::Hero_312_Atk_Mul,
    StatType::Buff_All_Atk_Mul,
    StatType::Unit_Grade_Atk_Mul_When_Merge,
    StatType::Hero_308_3_Grade_Atk_Mul,
    StatType::Hero_310_1_Grade_Atk_Mul,
};

// ---- Waves

void AddCardsOfWave()
{
    // The stat's id is the unit to add and its first value the chance, with a separate draw for
    // each stat.
    for (const Stat& stat : Stats(StatType::AddUnit_WaveChanged_UnitID))
        if (MainUiHelper::Is_Lotto(stat.l_value.at(0)))
            UnitManager::AddMyUnitCard(static_cast<UnitType>(stat.id));
    for (const Stat& stat : Stats(StatType::AddUnit_WaveChanged_Grade)) { // grade, count, chance
        // at throws unless there are three values, so the plain indexing of 0 and 1 below stays
        // within the list.
        if (!MainUiHelper::Is_Lotto(stat.l_value.at(2)))
            continue;
        const auto grade = static_cast<UnitGrade>(static_cast<int>(stat.l_value[0]));
        std::vector<UnitType> types = UnitManager::GetAllEquippedNormalMergeUnits();
        std::erase_if(types, [grade](UnitType type) { return UnitHelper::GetUnitInGrade(type) != grade; });
        // Each card is picked separately, so the same unit may come more than once. If no equipped
        // unit has the grade, none comes.
        for (int count = static_cast<int>(stat.l_value[1]); count > 0; --count)
            AddOneOf(types);
    }
}

// ---- Barrels

// Each barrel makes the fighter faster by the same step, up to a number of steps. A record of their own counts them, so
// that other haste isn't taken for a step.
void AddHaste(BattleEntity& fighter, StatType type)
{
    const int source = static_cast<int>(type);
    const CC* present = fighter.GetCC(CrowdControl::Aspd, source);
    // Without a record the count starts at 0. With a step of 5 and a limit of 3, counts of 0, 1
    // and 2 give 5, 10 and 15; at 3 nothing is added, so the duration isn't renewed here either.
    const int stack = present ? present->stack : 0;
    if (!present || stack < static_cast<int>(Value(type, 2)))
        fighter.AddCC({.type = CrowdControl::Aspd,
                       .id = source,
                       .duration = Value(type),
                       .value = Value(type, 1) * static_cast<float>(stack + 1)});
}

} // namespace

// Cards come first, then the immediate effect, and stats are read last. The fighter lists are
// fetched only at that point, so those who have just joined are among them.
void UnitManager::BuffChanged(const Buff_Select& offer)
{
    GiveCards(offer);
    Apply(offer);
    SetStats(Concerned(offer));
    constexpr int kPlayers = 1, kEnemies = 2;
    // Some offers ask for a whole side to be refreshed on top of those Concerned names: 1 means
    // the player's, 2 the enemy's. Other values add nothing.
    const int update = BuffManager::GetData(offer.buffType).UpdateStat;
    if (update == kPlayers || update == kEnemies)
        SetStats(GetUnits(update == kPlayers ? kPlayer : kEnemy));
}

// Refreshes the whole team, but only for stats in kForAll. A stat that has to show on fighters
// already fielded must be in that list.
void UnitManager::StatChanged(StatType type, Team team)
{
    if (Contains(kForAll, type))
        SetStats(GetUnits(team));
}

void UnitManager::WaveChanged()
{
    // Stands ahead of the test for the first wave, so the heal counts there too. The stat holds a
    // percentage: 20 heals 0.2.
    if (BattleEntity* leader = GetHero(); leader && Has(StatType::Hero_Heal_EveryWave))
        leader->HealRatio(Value(StatType::Hero_Heal_EveryWave) / 100);
    // The first wave brings only the starting cards; the draws below begin with the next one.
    if (WaveManager::wave == 1) {
        for (const Stat& stat : Stats(StatType::Start_Unit_Bonus))
            AddCards(static_cast<UnitType>(stat.id), static_cast<int>(stat.l_value.at(0)));
        return;
    }
    if (MainUiHelper::Is_Lotto(Value(StatType::Copy_NormalOrRare_FieldUnit_EveryWave))) {
        // Grades above Rare are struck out before the draw, so a successful one yields a card
        // whenever a lower one is held.
        std::vector<UnitType> types = CardTypes();
        std::erase_if(types, [](UnitType type) { return UnitHelper::GetUnitInGrade(type) > UnitGrade::Rare; });
        AddOneOf(types);
    }
    AddCardsOfWave();
    // The types are collected again, after the additions above, so a card that came with this wave
    // can be copied as well.
    if (MainUiHelper::Is_Lotto(static_cast<int>(Value(StatType::Copy_FieldUnit_EveryWave))))
        AddOneOf(CardTypes());
}

// Three stats that work independently and may all apply to one barrel. The first gives living
// units a fixed haste; the other two go through AddHaste, which counts steps for each fighter.
void UnitManager::OakBarrelBroken()
{
    constexpr StatType kUnits = StatType::Barrel_Break_Unit_Aspd_Up;
    constexpr StatType kHeroStack = StatType::Barrel_Break_Hero_Aspd_Stack_Up;
    constexpr StatType kUnitStack = StatType::Barrel_Break_Unit_Aspd_Stack_Up;
    if (Has(kUnits))
        for (BattleEntity* unit : Living(true))
            unit->AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::Aspd_ByBarrelBroken, Value(kUnits), Value(kUnits, 1)));
    if (BattleEntity* leader = GetHero(); leader && Has(kHeroStack))
        AddHaste(*leader, kHeroStack);
    // The hero has a stat of his own above, so only mercenaries are taken here.
    if (Has(kUnitStack))
        for (BattleEntity* fighter : GetUnits(kPlayer))
            if (IsMercenary(*fighter))
                AddHaste(*fighter, kUnitStack);
}

// The order matters: healing comes before the revival, so cards brought back here don't get this
// heal. The attack bonus collects the living afterwards and so reaches revived fighters too.
void UnitManager::RecallBtnPressed()
{
    constexpr StatType kHealUnits = StatType::Recall_Heal_Unit_Hp_Per;
    constexpr StatType kHealAll = StatType::Recall_Heal_Hero_And_Unit_Hp_Per; // and its chance to revive a card
    constexpr StatType kAttack = StatType::Recall_All_Atk_Per_Up;
    if (Has(kHealUnits))
        for (BattleEntity* unit : Living(true))
            unit->HealRatio(Value(kHealUnits) / 100);
    if (Has(kHealAll)) {
        for (BattleEntity* fighter : Living(false))
            fighter->HealRatio(Value(kHealAll) / 100);
        // The chance is read once for all cards. The draw is made only for cards whose members are
        // all dead, as the test before it cuts the others off.
        ReviveCards([chance = Value(kHealAll, 1)](const FieldUnitData& card) {
            return IsAllDead(card) && MainUiHelper::Is_Lotto(chance);
        });
    }
    if (Has(kAttack))
        for (BattleEntity* fighter : Living(false))
            fighter->AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUpByRecall, Value(kAttack), Value(kAttack, 1)));
}

void UnitManager::OptionChanged(OptionType option, std::variant<bool, float> value)
{
    // Leaving early also keeps std::get below from meeting another option's float, for which it
    // would throw. LowPerformance has to come with a bool.
    if (option != OptionType::LowPerformance)
        return;
    for (const Team team : {kPlayer, kEnemy})
        for (BattleEntity* fighter : Live(team)) // also of units that wait in the tray
            if (auto* unit = dynamic_cast<Unit*>(fighter))
                unit->SetMaterial(std::get<bool>(value));
}
