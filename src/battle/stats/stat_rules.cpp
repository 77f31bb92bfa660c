// Stats that act when something happens: a merge, a combination, a broken barrel, a change in the number of units.
// Nearly all of them belong to the player, whose stats they read.
#include "battle/fighters/battle_entity.h"
#include "battle/fighters/crowd_control.h"
#include "battle/maps/map_manager.h"
#include "battle/objects/oak_barrel.h"
#include "battle/projectiles/contact_areas.h"
#include "battle/projectiles/project_tile_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/player_stats.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "core/events/event_manager.h"
#include "field/camera/main_camera.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

using namespace PlayerStats;

namespace {

using Cards = std::vector<UnitManager::Card>;
using Units = std::vector<UnitType>;

// Has is asked before the roll, so a stat the player doesn't hold succeeds at nothing and costs no
// random number.
bool Chance(StatType type)
{
    return Has(type) && MainUiHelper::Is_Lotto(Value(type));
}

// Stat values are floats, even where one names a grade. The inner cast drops the fraction, so a
// stored 2.0 becomes the grade with number 2.
UnitGrade GradeValue(StatType type, int index)
{
    return static_cast<UnitGrade>(static_cast<int>(Value(type, index)));
}

// Draws without putting back: the picked entry leaves the list, so repeated calls on one list give
// different entries. The list must not be empty, and callers check that first. GetRandom has to
// exclude its upper bound here, because begin() + size() is no element.
template <class T>
T TakeRandom(std::vector<T>& from)
{
    const auto taken = from.begin() + MainUiHelper::GetRandom(0, static_cast<int>(from.size()));
    // The value must be moved out before the erase, which closes the gap and makes the iterator
    // useless.
    T value = std::move(*taken);
    from.erase(taken);
    return value;
}

// The list comes by value, so a shared one such as UnitManager::e_units_equiped stays whole while
// its copy is filtered.
Units OfGrade(Units units, UnitGrade grade)
{
    std::erase_if(units, [grade](UnitType type) { return UnitHelper::GetUnitInGrade(type) != grade; });
    return units;
}

// Gives a list of its own, so that callers can draw from it with TakeRandom while Replace changes
// the player's real cards. Cards of another sort are left out even if their grade is Normal.
Cards NormalCards()
{
    Cards cards = UnitManager::GetMyCards();
    std::erase_if(cards, [](const UnitManager::Card& card) {
        return UnitHelper::GetData(card->t).Sort != UnitSort::Unit ||
               UnitHelper::GetUnitInGrade(card->t) != UnitGrade::Normal;
    });
    return cards;
}

// An empty list means that no card is added; TakeRandom couldn't draw from it.
void AddRandomCard(Units from)
{
    if (!from.empty())
        UnitManager::AddMyUnitCard(TakeRandom(from));
}

// The caller should hold the card in a variable of its own, as TakeRandom's result is. A reference
// into the player's own list could dangle once the card is removed, before the new one is added.
void Replace(const UnitManager::Card& card, UnitType newType)
{
    UnitManager::RemoveMyUnitCard(card);
    UnitManager::AddMyUnitCard(newType);
}

void ShowPercent(BuffIconType icon, float percent)
{
    BuffIcons::AddBuff(icon, Format("{0}%", percent));
}

// The hero hits everybody around a point, with this percentage of his damage.
template <class Also>
void HitAround(BattleEntity& hero, Vec2 point, float radius, float percent, Also also)
{
    for (BattleEntity* enemy : UnitManager::GetRangeUnits(kEnemy, point, radius)) {
        // Made anew for each enemy, so the scaling below applies once to each. A percent of 150
        // turns 40 damage into 60.
        SetDamageInfo info = hero.GetAttInfo(enemy);
        info.dmg *= percent * 0.01f;
        enemy->GetDamage(info);
        // Runs after the damage, so it can also get an enemy whom this very hit has killed.
        also(*enemy);
    }
}

// ---- After a merge

void SpeedUpAll(StatType type)
{
    // The stat's values go in the other way round than in StrengthenUnits: here index 1 is the
    // third argument of CC::Of and the main value is the strength in the fourth.
    for (BattleEntity* fighter : UnitManager::GetUnits(kPlayer))
        fighter->AddCC(CC::Of(CrowdControl::Aspd, CrowdControl::AspdUp_When_Merge, Value(type, 1), Value(type)));
}

// The sum is worked out here: the strength an effect already has is read, the gain of one merge is
// added, and the total is given as the new strength. With a gain of 5 and an effect that stands at
// 10, 15 is passed on.
void StrengthenUnits(StatType type)
{
    for (BattleEntity* fighter : UnitManager::GetUnits(kPlayer)) {
        if (fighter->GetSort() != UnitSort::Unit)
            continue;
        const CC* present = fighter->GetCC(CrowdControl::Att, static_cast<int>(CrowdControl::AttUp_When_Merge));
        // Value 2 is the limit of stacks. With a limit of 3, a fighter whose effect has 3 stacks
        // is passed over completely, so the effect isn't given again either.
        if (present && static_cast<float>(present->stack) >= Value(type, 2))
            continue;
        const float attack = Value(type, 1) + (present ? present->value : 0);
        fighter->AddCC(CC::Of(CrowdControl::Att, CrowdControl::AttUp_When_Merge, Value(type), attack));
    }
}

void SummonEnemies(StatType type)
{
    constexpr float kHp = 10; // times what the wave's monsters have
    Map* map = MapManager::GetMap();
    const Wave* wave = WaveManager::GetCurrentWave();
    // The wave supplies the strength and the map the place, so without either nobody is summoned.
    if (!map || !wave)
        return;
    ExtraData extra;
    extra.moveSpeed = wave->moveSpeed;
    extra.hp = wave->GetAverageHp(kHp);
    extra.att = wave->GetAverageAtk();
    // Walks a copy, so the loop stays valid if summoning changes the player's stats. Each source
    // that names a unit brings one monster, at a position asked for separately.
    for (const Stat& stat : std::vector(StatManager::GetStats(type, kPlayer)))
        if (!stat.l_etc.empty())
            UnitManager::SummonMonster(static_cast<UnitType>(stat.l_etc[0]), kEnemy, map->GetSummonPosition(), extra);
}

// The value is a percentage and HealRatio gets a fraction: 5 becomes 0.05. Unlike
// HealHeroAndUnits, this leaves out no sort of fighter.
void HealAll(StatType type)
{
    for (BattleEntity* fighter : UnitManager::GetUnits(kPlayer))
        fighter->HealRatio(Value(type) * 0.01f);
}

void HealHeroAndUnits(StatType type)
{
    for (BattleEntity* fighter : UnitManager::GetUnits(kPlayer)) {
        const UnitSort sort = fighter->GetSort();
        // The hero heals by value 0 and units by value 1; fighters of other sorts get nothing.
        if (sort == UnitSort::Hero || sort == UnitSort::Unit)
            fighter->HealRatio(Value(type, sort == UnitSort::Hero ? 0 : 1) * 0.01f);
    }
}

// It waits at the hero's place for an enemy to step on it.
void PlantMushroom(StatType type)
{
    constexpr ProjectTileType kMushroom = ProjectTileType::Weapon_151_8_Ef2;
    constexpr float kRadius = 1.2f;
    // Value 3 limits how many may lie about at once. With a limit of 2, a merge plants nothing
    // while two are there.
    if (ProjectTileManager::GetProjectTileCount(kMushroom) >= static_cast<int>(Value(type, 3)))
        return;
    auto* mushroom = ProjectTileManager::Create<ProjectTile_Collider2D_Animator>(kMushroom);
    if (!mushroom)
        return;
    mushroom->SetPos(UnitManager::GetHeroPosition());
    // Captures the stat's type and not its values, so the numbers are read when the mushroom goes
    // off, not when it is planted.
    const auto explode = [mushroom, type](BattleEntity* fighter) {
        BattleEntity* hero = UnitManager::GetHero();
        // The player's own fighters don't set it off. The hero is fetched only now, because the
        // damage is worked out from him.
        if (!hero || !fighter || fighter->GetTeam() == kPlayer)
            return;
        mushroom->Play("Boom");
        // The strength is negated because the stat holds it as a positive number: 30 is passed on
        // as -30.
        const CC slow = CC::Of(CrowdControl::Slow, CrowdControl::Slow_ByMushroom, Value(type, 1), -Value(type, 2));
        HitAround(*hero, mushroom->GetPos(), kRadius, Value(type), [&slow](BattleEntity& enemy) { enemy.AddCC(slow); });
    };
    mushroom->SetTrigger2D(explode);
}

// The parameter has no name because no value of the stat is used; UnitMerged has already checked
// that it is held.
void ChangeNormalUnits(StatType)
{
    constexpr size_t kMost = 3;
    Cards cards = NormalCards();
    // The number of rounds is fixed beforehand: with two normal cards there are two, with ten
    // there are three. Since the list was made before the first replacement, a card that has just
    // been added can't be changed again.
    for (size_t left = std::min(kMost, cards.size()); left > 0; --left) {
        const UnitManager::Card card = TakeRandom(cards);
        Replace(card, UnitHelper::GetRandUnitInGrade(UnitHelper::GetUnitInGrade(card->t)));
    }
}

// Each source rolls for units of its own grade: grades can't be added up.
void AddEquippedLineUnit(StatType type)
{
    // The copy keeps the loop valid if a new card changes the stats. Two sources with chances of
    // 20 and 30 roll separately and may bring two cards from one merge.
    for (const Stat& stat : std::vector(StatManager::GetStats(type, kPlayer)))
        if (MainUiHelper::Is_Lotto(stat.l_value.at(0))) {
            const auto grade = static_cast<UnitGrade>(static_cast<int>(stat.l_value.at(1)));
            AddRandomCard(OfGrade(UnitManager::GetAllEquippedNormalMergeUnits(), grade));
        }
}

void AddAnyNormalUnit(StatType type)
{
    // An array because GetAllUnitsByGrade takes several grades. It draws from all units of the
    // grade, while AddEquippedLineUnit keeps to the equipped lines.
    constexpr UnitGrade kNormal[] = {UnitGrade::Normal};
    if (Chance(type))
        AddRandomCard(UnitHelper::GetAllUnitsByGrade(kNormal));
}

// The stat's second value names the grade that grows.
void StrengthenGrade(StatType type)
{
    constexpr StatType kAttack = StatType::Unit_Ingrade_Atk_Up;
    // AddStat and not SetStat, since each merge adds to what the earlier ones gave. The grade goes
    // into the stat's l_etc.
    StatManager::AddStat(kAttack, kPlayer,
                         Stat(kAttack, Stat::STAT_GLOBAL, {Value(type)}, {static_cast<int>(Value(type, 1))}));
    ShowPercent(BuffIconType::Unit_Legend_Atk_Up_When_Merge,
                StatManager::GetStatValueWithID(kAttack, kPlayer, static_cast<int>(UnitGrade::Legend)));
}

// Adds up what all sources give for a merge, in an entry of its own, which counts for everybody.
void MultiplyGrade(StatType type)
{
    float gain = 0;
    // The entry under STAT_GLOBAL holds what earlier merges gave and must not count as a source.
    // With sources of 5 and 10 each merge adds 15, so the entry goes 15, 30, 45; if it were
    // counted, the second merge would add 30.
    for (const Stat& stat : StatManager::GetStats(type, kPlayer))
        if (stat.id != Stat::STAT_GLOBAL && !stat.l_value.empty())
            gain += stat.l_value[0];
    // Added after the loop, which walks the stat manager's own list: a new entry could move that
    // list under it.
    StatManager::AddStat(type, kPlayer, Stat(type, Stat::STAT_GLOBAL, {gain}));
}

// Ties a stat to what it does. The function gets the type back, so that it can read that stat's
// values.
struct MergeRule
{
    StatType type;
    void (*apply)(StatType type);
};
// Rows are applied from top to bottom. A function runs only if its stat is held, so it needn't
// check that itself; those with a chance still have to roll.
constexpr MergeRule kMergeRules[] = {
    {StatType::Unit_Aspd_Up_When_Merge, SpeedUpAll},
    {StatType::Unit_Atk_Up_When_Merge_Stackable, StrengthenUnits},
    {StatType::Curse_SummonToken_When_Merge, SummonEnemies},
    {StatType::Heal_When_Merge_Unit, HealAll},
    {StatType::Heal_When_Merge_Unit_2, HealHeroAndUnits},
    {StatType::Mushroom_Spawn_On_Merge, PlantMushroom},
    {StatType::Change_Normal_Unit_To_Random_On_Merge, ChangeNormalUnits},
    {StatType::Add_Unit_When_Merged, AddEquippedLineUnit},
    {StatType::Add_Any_Normal_Unit_When_Merged, AddAnyNormalUnit},
    {StatType::Unit_Grade_Atk_Up_When_Merge, StrengthenGrade},
    {StatType::Unit_Grade_Atk_Mul_When_Merge, MultiplyGrade},
};

// ---- After a barrel broke

void StunEnemies()
{
    constexpr StatType kType = StatType::Barrel_Break_Unit_Stun;
    // One roll for the whole side: either all enemies are stunned or none is.
    if (!Chance(kType))
        return;
    for (BattleEntity* enemy : UnitManager::GetUnits(kEnemy))
        enemy->AddCC(CC::Stun(Value(kType, 1)));
    MainCamera::Shake(0.4f, 0.8f, 16, 50);
}

void PromoteNormalUnit()
{
    constexpr StatType kType = StatType::Barrel_Break_NormalUnit_Promotion;
    Cards cards = NormalCards();
    if (!Chance(kType) || cards.empty())
        return;
    const UnitManager::Card card = TakeRandom(cards);
    const UnitType promoted = UnitHelper::GetNextMergeUnit(card->t);
    // Checked before Replace, so a card at the end of its line is kept and no success is
    // announced.
    if (promoted == UnitType::None)
        return;
    Replace(card, promoted);
    EventManager::Invoke_Event(UEventType::StatSucceed, kType, kPlayer);
}

void ChangeNormalUnit()
{
    // Gathered anew, after PromoteNormalUnit has run for the same barrel, so a card promoted out
    // of the grade isn't among them.
    Cards cards = NormalCards();
    Units candidates = OfGrade(UnitManager::e_units_equiped, UnitGrade::Normal);
    // Both lists must have entries before TakeRandom may draw. The card's present kind isn't taken
    // out of the candidates, so it can be drawn again.
    if (Chance(StatType::Barrel_Break_NormalUnit_Change_Random) && !cards.empty() && !candidates.empty())
        Replace(TakeRandom(cards), TakeRandom(candidates));
}

void BlastBarrel(Vec2 barrel)
{
    constexpr StatType kType = StatType::Guild_Barrel_Hero_Atk_Dmg;
    constexpr float kRadius = 2;
    BattleEntity* hero = UnitManager::GetHero();
    // The blast takes its damage from the hero, so without a living one there is none. HitAround
    // needs something to call for each enemy, hence the empty function.
    if (Has(kType) && hero && !hero->IsDead())
        HitAround(*hero, barrel, kRadius, Value(kType), [](BattleEntity&) {});
}

void HealAroundBarrel(Vec2 barrel)
{
    constexpr StatType kType = StatType::Hero_204_3;
    if (!Has(kType))
        return;
    auto* area = ProjectTileManager::Create<ProjectTile_Collider2D_PerSecond>(ProjectTileType::Ef_Hero_204_Ability);
    if (!area)
        return;
    area->SetPos(barrel);
    area->SetDuration(Value(kType));
    area->SetTick(1);
    // Called for whatever the area touches, so it must cope with colliders that belong to no
    // fighter, and with enemies. The constant kType needs no capture, and the value is read at
    // each call.
    area->SetTrigger([](Collider& other) {
        BattleEntity* fighter = UnitManager::GetUnitByCollider(other);
        if (fighter && fighter->GetTeam() == kPlayer)
            fighter->HealRatio(Value(kType, 1) * 0.01f);
    });
}

// ---- After the number of units changed

void CountLowerKinds()
{
    constexpr StatType kType = StatType::Legendary_Myth_Unit_Atk_Up_By_Normal_Rare_Hero_Count;
    constexpr StatType kBonus = StatType::Legend_God_Unit_Atk_Per_Up;
    if (!Has(kType))
        return;
    const int kinds = UnitManager::CountKinds(UnitGrade::Normal, UnitGrade::Unique);
    // All or nothing: with a threshold of 5 and a bonus of 20, four kinds give 0, and both five
    // and nine give 20.
    const float bonus = static_cast<float>(kinds) >= Value(kType) ? Value(kType, 1) : 0;
    // SetStat puts the present bonus in place of the last one, so repeated calls don't add up and
    // a 0 takes the bonus back.
    StatManager::SetStat(kBonus, kPlayer, Stat(kBonus, static_cast<int>(kType), {bonus}));
}

void CountSkulls()
{
    constexpr StatType kType = StatType::Hero_308_3;
    constexpr StatType kBonus = StatType::Hero_308_3_Grade_Atk_Mul;
    if (!Has(kType))
        return;
    const auto skulls = std::ranges::count_if(UnitManager::GetUnits(kPlayer), [](const BattleEntity* fighter) {
        return UnitHelper::IsHero308SkullToken(fighter->unitType);
    });
    // Counts fighters, not cards: three skulls at 4 each make 12.
    const float bonus = Value(kType) * static_cast<float>(skulls);
    StatManager::SetStat(kBonus, kPlayer, Stat(kBonus, Stat::STAT_GLOBAL, {bonus}));
    ShowPercent(BuffIconType::Hero_308_3_0, bonus);

    const int legends = UnitManager::CountKinds(UnitGrade::Legend, UnitGrade::Legend);
    // This second icon shows the share of the legend kinds; no stat is set for it here.
    ShowPercent(BuffIconType::Hero_308_3_1, Value(kType, 1) * static_cast<float>(legends));
}

void CountDead()
{
    constexpr StatType kType = StatType::Dead_Unit_Count_Atk_Up;
    if (!Has(kType))
        return;
    // A card counts only when all its members are dead, so one that has lost some of them adds
    // nothing.
    const auto dead = std::ranges::count_if(
        UnitManager::GetMyCards(), [](const UnitManager::Card& card) { return UnitManager::IsAllDead(*card); });
    // Value 1 is the ceiling: at 5 for each dead card and a ceiling of 20, six dead cards show
    // 20%. Only the icon is refreshed here.
    BuffIcons::AddBuff(BuffIconType::SoulHood_DeadUnitAtkUp,
                       Format("{0:0}%", std::min(Value(kType) * static_cast<float>(dead), Value(kType, 1))));
}

} // namespace

void StatManager::UnitMerged()
{
    for (const MergeRule& rule : kMergeRules)
        if (Has(rule.type))
            rule.apply(rule.type);
}

// The first value is the chance and the second the grade. Without an equipped unit of that grade a
// successful roll brings nothing.
void StatManager::UnitCombined()
{
    constexpr StatType kType = StatType::Add_Unit_When_Combined;
    if (Chance(kType))
        AddRandomCard(OfGrade(UnitManager::e_units_equiped, GradeValue(kType, 1)));
}

// The first three effects need no place and run even without a barrel. Promotion comes before the
// change of a normal unit, which therefore chooses among the cards that are left.
void StatManager::OakBarrelBroken(const OakBarrel* barrel)
{
    StunEnemies();
    PromoteNormalUnit();
    ChangeNormalUnit();
    if (barrel) {
        BlastBarrel(barrel->GetPos());
        HealAroundBarrel(barrel->GetPos());
    }
}

// The counts are all taken afresh, so it doesn't matter which unit came or went, and that
// parameter has no name.
void StatManager::UnitCountChanged(UnitType, Team team)
{
    if (team != kPlayer)
        return;
    CountLowerKinds();
    CountSkulls();
    CountDead();
}
