// Draws the offers. Each is either a unit card or a row of the buff chart; afterwards the player's stats put marks on
// some of them.
#include "battle/buffs/buff_helper.h"
#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/player_stats.h"
#include "battle/stats/stat_manager.h"
#include "battle/waves/wave_manager.h"
#include "engine/lists.h"
#include "field/records/team.h"
#include "rules/charts/chart_manager.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/pick.h"
#include "rules/stats/stat_type.h"
#include "rules/units/unit_helper.h"

#include <algorithm>

using namespace PlayerStats;

namespace {

// UnitsOf turns this value into the hero alone, and IsOffered drops such rows in modes without
// hero offers.
constexpr int kHeroOnly = 100; // in the chart's Unit column

using Offers = std::vector<Buff_Select>;
using Row = BuffManager::Data;

// ---- When a row of the chart makes sense

template <class Condition>
int CountCards(Condition condition)
{
    return static_cast<int>(std::ranges::count_if(UnitManager::GetMyCards(), condition));
}

// Guards the slot and grade chance rows: their gain lies in later waves, so the last wave doesn't
// offer them, nor does the first tutorial.
bool IsBeforeFinalWave(const Row&)
{
    return GameManager::tutoType() != TutoType::Tuto_1 && WaveManager::wave != WaveManager::finalWave;
}

// Where fights are prepared, the dead come back for the next one, not after some time.
bool IsRevivalTimed(const Row&)
{
    return GameManager::mode().placing != ModeRules::Placing::BeforeFights;
}

bool IsAnyoneWalking(const Row&)
{
    return GameManager::mode().placing != ModeRules::Placing::Anytime;
}

// The row is also dropped while the enemy side has a Mon_R2_Boss, whatever the mode keeps as its
// record.
bool CanBossFall(const Row&) // not a boss whose damage is the score
{
    return GameManager::mode().record != ModeRules::Record::Damage &&
           UnitManager::GetUnits(kEnemy, UnitType::Mon_R2_Boss).empty();
}

// Looks at the UnitMax of the map's chart row, not at UnitManager::UNIT_MAX(). The bound is
// exclusive: a map with 12 gets the offer, one with 13 doesn't.
bool IsUnitMaxLow(const Row&)
{
    constexpr int kHigh = 13;
    return MapHelper::GetData(GameManager::outData().mapId).UnitMax < kHigh;
}

// For an empty list all_of is true, so a field without enemies counts like one where all of them
// are dead.
bool IsEnemyThere(const Row&) // in a running fight: before one, a stun would be wasted
{
    return MapManager::battle() && !std::ranges::all_of(UnitManager::GetUnits(kEnemy), &BattleEntity::IsDead);
}

bool AreBarrelsBought(const Row&)
{
    return GameManager::tutoType() != TutoType::Tuto_1 && GameManager::tutoType() != TutoType::Tuto_2 &&
           Has(StatType::Buff_Barrel_3);
}

bool IsUnitThere(const Row&) // wrecks don't count
{
    return std::ranges::any_of(UnitManager::GetUnits(kPlayer), [](const BattleEntity* fighter) {
        return fighter->GetSort() == UnitSort::Unit && !fighter->IsDead();
    });
}

// The fallen of a card are its listed ids less its living members, and they are summed over the
// cards. Two cards of four with 3 and 2 still alive give 1 + 2 = 3, which is just enough. Cards
// whose unit is at its limit add nothing.
bool AreSomeDead(const Row&)
{
    constexpr size_t kSome = 3;
    size_t dead = 0;
    for (const UnitManager::Card& card : UnitManager::GetMyCards())
        if (UnitManager::GetUnitCnt(card->t, kPlayer) < UnitManager::UNIT_MAX()) // else there is no room to return to
            dead += card->l_id.size() - UnitManager::GetMembers(*card).size();
    return dead >= kSome;
}

// CanRefill asks for living members and for room, so a card that has fallen as a whole never
// satisfies the second half.
bool AreManyCardsDead(const Row&) // and others that can be filled up
{
    constexpr int kMany = 5;
    return CountCards([](const UnitManager::Card& card) { return UnitManager::IsAllDead(*card); }) >= kMany &&
           CountCards([](const UnitManager::Card& card) { return BuffHelper::CanRefill(*card); }) > 0;
}

// A further target is of no use to a hero who strikes everybody around him.
bool IsHeroAiming(const Row&)
{
    const BattleEntity* hero = UnitManager::GetHero();
    return hero && hero->IsAiming();
}

// For offers that act on the hero at once: they would be lost on a fallen one.
const BattleEntity* GetLivingHero()
{
    const BattleEntity* hero = UnitManager::GetHero();
    return hero && !hero->IsDead() ? hero : nullptr;
}

// The first chart value is a percentage, while GetHpRatio is a fraction. With 50 in the chart, a
// hero at 0.5 gets the offer and one at 0.51 doesn't. The plain chart value is used here, without
// the raises of BuffHelper::GetBuffValues.
bool IsHeroHurt(const Row& row)
{
    const BattleEntity* hero = GetLivingHero();
    return hero && hero->GetHpRatio() * 100 <= row.l_Normal[0];
}

bool IsAdrenalineOfUse(const Row&)
{
    return GetLivingHero() && Has(StatType::Buff_Adrenaline_Aspd_Up);
}

bool IsNoTutorial(const Row&)
{
    return GameManager::tutoType() == TutoType::None;
}

// Level 10 itself is enough. Without a map or a hero the answer is no, so the order of the tests
// matters: the pointers come before what is read through them.
bool IsCrocodileReady(const Row&)
{
    constexpr int kHeroLv = 10;
    const BattleEntity* hero = UnitManager::GetHero();
    const Map* map = MapManager::GetMap();
    return map && map->TakesMoreBosses() && hero && hero->lv >= kHeroLv;
}

// Ties a buff type to its test. All tests share one signature so that they fit into the table,
// though only IsHeroHurt reads the row.
struct Condition
{
    BuffType type;
    bool (*holds)(const Row& row);
};
// A type that isn't listed has no condition and passes. IsOffered asks one entry for a type, so
// two demands on the same type have to share one function, as IsBeforeFinalWave does with tutorial
// and wave.
constexpr Condition kConditions[] = {
    {BuffType::Unit_MoveSpeed, IsAnyoneWalking},
    {BuffType::Uint_SummonFast, IsRevivalTimed},
    {BuffType::Unit_Slot_Add, IsBeforeFinalWave},
    {BuffType::Rare_Unit_Per_Up, IsBeforeFinalWave},
    {BuffType::Elite_Unit_Per_Up, IsBeforeFinalWave},
    {BuffType::Legend_Unit_Per_Up, IsBeforeFinalWave},
    {BuffType::Unit_Max_Add, IsUnitMaxLow},
    {BuffType::Boss_Hp_Down_Per, CanBossFall},
    {BuffType::All_Stun, IsEnemyThere},
    {BuffType::Create_OakBarrel, AreBarrelsBought},
    {BuffType::Copy_Alive_FieldUnit, IsUnitThere},
    {BuffType::All_Unit_Revive, AreSomeDead},
    {BuffType::Many_Unit_Revive, AreManyCardsDead},
    {BuffType::Hero_ProjectTile_Up, IsHeroAiming},
    {BuffType::Hero_Heal, IsHeroHurt},
    {BuffType::Hero_Heal2, IsHeroHurt},
    {BuffType::Hero_AspdUp, IsAdrenalineOfUse},
    {BuffType::Get_Item, IsNoTutorial},
    {BuffType::Get_Cost, IsNoTutorial},
    {BuffType::Crocodile_Max_Up, IsCrocodileReady},
};
// Rows with NeedCondition whose condition is in this file; other rows with it are never offered.
constexpr BuffType kConditional[] = {BuffType::Create_OakBarrel, BuffType::Hero_AspdUp, BuffType::Crocodile_Max_Up};
// In rows with these stats, Etc holds a unit grade. They are offered only while the player has a
// unit of that grade.
constexpr StatType kNeedGradeOnField[] = {StatType::Unit_Ingrade_AtkPer_Up, StatType::Unit_Ingrade_Aspd_Up,
                                          StatType::Unit_Ingrade_HpPer_Up};

template <class List, class T>
bool Holds(const List& list, const T& value)
{
    return std::ranges::find(list, value) != std::ranges::end(list);
}

// Judges the row as a whole, without regard to a unit. Whether a certain unit may get it, and how
// often, is decided afterwards in Draw::AddOther.
bool IsOffered(const Row& row)
{
    // Rows that add units are left to Draw::AddUnit, which gives them their own weights.
    if (BuffManager::IsUnitAdd(row.type) || (row.NeedCondition && !Holds(kConditional, row.type)))
        return false;
    if (row.Unit == kHeroOnly && !GameManager::mode().hasHeroOffers)
        return false;
    if (Holds(kNeedGradeOnField, row.StatType) && !UnitManager::IsUnitInGrade(kPlayer, static_cast<UnitGrade>(row.Etc)))
        return false;
    // No entry means no condition, so the row is offered. A new row that needs a test must be
    // entered in kConditions, and in kConditional too if the chart sets NeedCondition for it.
    const auto* condition = FindEntry(kConditions, row.type, &Condition::type);
    return !condition || condition->holds(row);
}

// ---- Boosts that would change nothing for some mercenaries

struct Vain
{
    BuffType type;
    int line; // its lowest unit
};
// Each entry bars one boost for one line of units and leaves the others open: 232 never gets
// Unit_MoveSpeed but may get Unit_Hp, while 236 is barred from all three.
constexpr Vain kVain[] = {
    {BuffType::Unit_Hp, 210},        {BuffType::Unit_Hp, 236},   {BuffType::Unit_Hp, 626},   // enemies don't see them
    {BuffType::Unit_Hp, 632},        {BuffType::Unit_Aspd, 210}, {BuffType::Unit_Aspd, 236}, // they hurt by touch
    {BuffType::Unit_MoveSpeed, 236},                                                         // goes round with the hero
    {BuffType::Unit_MoveSpeed, 232},                                                         // stands still
};

// The two merge units are refused for any boost, before the table is searched.
bool IsVain(BuffType type, UnitType unit)
{
    if (unit == UnitType::SUnit_Mystery || unit == UnitType::SUnit_Rune) // they only wait to be merged
        return true;
    return std::ranges::any_of(kVain, [type, unit](const Vain& vain) {
        return vain.type == type && UnitHelper::IsInLine(unit, static_cast<UnitType>(vain.line));
    });
}

// ---- One draw

bool CanCome(UnitGrade grade, bool isWave)
{
    // Normal units come outside wave draws, other grades once the start is over. For a wave draw
    // during the start no grade passes, and Pick then gives its fallback card.
    const bool isPlain = grade == UnitGrade::Normal;
    return (isPlain || !BuffManager::isStartBuffType()) && !(isPlain && isWave);
}

// Collects the offers of one draw step by step. Each step leaves out what earlier steps or the
// excluded offers already hold, so the steps depend on their order. The units and the excluded
// offers are only viewed, not copied: the caller's lists must outlive the object.
class Draw
{
public:
    Draw(std::span<const UnitType> newUnits, bool newIsWave, std::span<const Buff_Select> newExclude)
        : units(newUnits), isWave(newIsWave), exclude(newExclude)
    {
    }

    // Weights belong to units, not to grades: two units of weight 30 and one of weight 40 come
    // with 30, 30 and 40 percent. A grade with more units in the list therefore comes more often.
    void AddUnit()
    {
        Offers candidates;
        std::vector<float> weights;
        for (const UnitType unit : units) {
            const UnitGrade grade = UnitHelper::GetUnitInGrade(unit);
            // Compares the unit alone, not the buff type: a unit is also left out if an excluded
            // offer is a boost for it.
            const auto sameUnit = [unit](const Buff_Select& offer) { return offer.unitType == unit; };
            if (!CanCome(grade, isWave) || IsTaken(sameUnit))
                continue;
            // Candidates and weights grow together, because Pick uses the index drawn from the
            // weights for the candidates.
            candidates.emplace_back(BuffType::Unit_Add, unit);
            weights.push_back(UnitManager::GetUnitInGradePer(grade));
        }
        Buff_Select offer = Pick(candidates, weights);
        constexpr int kTwoCards = 2; // percent
        // The fallback card is never doubled, since it comes only when there are no candidates.
        // The lottery stands last, so it is drawn only for a normal unit after the start.
        const bool isDouble = !candidates.empty() && !BuffManager::isStartBuffType() &&
                              UnitHelper::GetUnitInGrade(offer.unitType) == UnitGrade::Normal &&
                              MainUiHelper::Is_Lotto(kTwoCards);
        // For a unit card, etc is the number of cards. The explanation multiplies it by the
        // fighters that one card brings.
        offer.etc = isDouble ? 2 : 1;
        offers.push_back(std::move(offer));
    }

    // Makes one candidate for each pair of row and unit. A row for all units thus counts once per
    // suitable unit: with Per 10 and five such units it weighs 50 in total. In a wave draw Per is
    // ignored and every pair weighs 1.
    void AddOther()
    {
        Offers candidates;
        std::vector<float> weights;
        for (const Row& row : BuffManager::GetAllData()) {
            if ((isWave && !row.WaveBuff) || !IsOffered(row) || !HasGradeOf(row))
                continue;
            for (const UnitType unit : UnitsOf(row)) {
                // Here both type and unit must match, so a unit can stand in two offers with
                // different boosts.
                const auto same = [&row, unit](const Buff_Select& offer) {
                    return offer.buffType == row.type && offer.unitType == unit;
                };
                // Rows without a unit and rows for the hero need no card; for any other unit the
                // player must already hold one.
                const bool isHeld = unit == UnitType::None || unit == hero || UnitManager::IsMyCard(unit);
                // Count limits how often a type may be taken for the same unit. With Count 3 the
                // pair is offered until it has been taken three times.
                if (!isHeld || IsVain(row.type, unit) || BuffManager::GetBuffCnt(row.type, unit) >= row.Count ||
                    IsTaken(same))
                    continue;
                // The reference is good only until the next emplace_back, which may move the
                // elements, so the offer is filled at once.
                Buff_Select& offer = candidates.emplace_back(row.type, unit);
                offer.etc = row.Etc;
                offer.etc2 = row.Etc2;
                weights.push_back(isWave ? 1 : row.Per);
            }
        }
        offers.push_back(Pick(candidates, weights));
    }

    Offers offers;

private:
    template <class Same>
    bool IsTaken(Same same) const
    {
        return std::ranges::any_of(offers, same) || std::ranges::any_of(exclude, same);
    }

    // A better chance of legends is of no use to a player without any legends in his deck.
    bool HasGradeOf(const Row& row) const
    {
        // Only rows of this one stat are tested, as their Etc names the grade that would come more
        // often. All others pass.
        return row.StatType != StatType::Unit_Ingrade_Percentage_UP ||
               Contains(units, static_cast<UnitGrade>(row.Etc), UnitHelper::GetUnitInGrade);
    }

    // Reads the Unit column: 0 stands for every unit of the draw, 100 for the hero, a negative
    // number for no unit, and anything else is the unit itself. The special numbers have to be
    // handled before the cast to UnitType.
    std::vector<UnitType> UnitsOf(const Row& row) const
    {
        if (row.Unit == 0)
            return {units.begin(), units.end()};
        if (row.Unit == kHeroOnly)
            return {hero};
        return {row.Unit < 0 ? UnitType::None : static_cast<UnitType>(row.Unit)};
    }

    // If there is no candidate, it offers a card of the first unit, so that the player never goes empty-handed.
    static Buff_Select Pick(const Offers& candidates, std::span<const float> weights)
    {
        if (!candidates.empty())
            return candidates[static_cast<size_t>(MainUiHelper::Pick_Among_Possibility(weights))];
        // The fallback isn't compared with earlier offers, so several steps without candidates
        // repeat it.
        Buff_Select offer(BuffType::Unit_Add, UnitType::Unit_01);
        offer.etc = 1;
        return offer;
    }

    std::span<const UnitType> units;
    bool isWave;
    std::span<const Buff_Select> exclude;
    const UnitType hero = UnitManager::e_hero;
};

// ---- Marks

// Chances are for three offers; one alone has a third of them.
bool IsMarked(float percent, size_t count)
{
    // A chance of 30 percent stays 30 for three offers and becomes 10 for one.
    return MainUiHelper::Is_Lotto(percent * static_cast<float>(count) / 3);
}

// Gives the mark to at most one offer. The chance isn't scaled by the number of offers, but drawn
// anew for each until one hits: 10 percent over three offers gives about 27. Mystery offers are
// passed over, so an offer never becomes both a mystery and a rune.
void MarkFirst(Offers& offers, StatType type, bool Buff_Select::*mark)
{
    if (!Has(type))
        return;
    const float percent = Value(type);
    for (Buff_Select& offer : offers)
        if (!offer.mystery && MainUiHelper::Is_Lotto(percent)) {
            offer.*mark = true;
            return;
        }
}

void MarkSummoner(Offers& offers)
{
    // The lists of all such stats are joined, so a monster named by two of them is twice as likely
    // to be picked.
    std::vector<int> monsters;
    for (const Stat& stat : StatManager::GetStats(StatType::Buff_Has_Summon_Mon, kPlayer))
        monsters.insert(monsters.end(), stat.l_etc.begin(), stat.l_etc.end());
    if (!monsters.empty())
        PickOne(offers).summonMonID = PickOne(monsters);
}

// Replaces a whole offer instead of marking it. The marks that the old offer had are lost with it,
// which is why the place of this step in Mark matters.
void PutCombinedUnit(Offers& offers)
{
    constexpr StatType kType = StatType::Combinable_Unit_Appear_Per;
    const std::vector<Stat>& stats = StatManager::GetStats(kType, kPlayer);
    if (stats.empty() || !IsMarked(Value(kType), offers.size()))
        return;
    // The id of this stat is the unit that it lets appear.
    const Stat& chosen = PickOne(stats);
    Buff_Select offer(BuffType::Unit_Add, static_cast<UnitType>(chosen.id));
    offer.etc = 1;
    PickOne(offers) = offer;
}

// Each mark picks its offer on its own, so several may meet on one. Mystery has to come before
// rune, because MarkFirst skips only those mysteries that are already set.
void Mark(Offers& offers)
{
    constexpr size_t kFull = 3;
    const size_t count = offers.size();
    // With 100 percent the mark is certain among three offers and comes one time in three on a
    // single one.
    if (Has(StatType::Curse_Add_Atk_Minus_At_Buff) && IsMarked(100, count))
        PickOne(offers).curseValue = Value(StatType::Curse_Add_Atk_Minus_At_Buff);
    if (Has(StatType::Hero_303_3) && IsMarked(100, count))
        PickOne(offers).bomb = true;
    if (IsMarked(Value(StatType::Hero_308_1), count))
        PickOne(offers).skull = true;
    // The first value of these stats is the chance, the second the boost. If both hit the same
    // offer, the later one replaces the boost of the earlier; they aren't added.
    for (const StatType type : {StatType::Buff_Has_All_Atk_Buff, StatType::Hero_312_2})
        if (IsMarked(Value(type), count))
            PickOne(offers).allAtkUp = Value(type, 1);
    if (GetLivingHero() && Has(StatType::Hero_311_1) && count == kFull)
        PickOne(offers).hero_311 = true;
    if (count == kFull)
        MarkSummoner(offers);
    MarkFirst(offers, StatType::Synergy_21, &Buff_Select::mystery);
    MarkFirst(offers, StatType::SUnit_43_2, &Buff_Select::rune);
    PutCombinedUnit(offers);

    // Runs last, so that a card from PutCombinedUnit gets its extra stat too.
    for (Buff_Select& offer : offers) {
        const bool isAttack = MainUiHelper::GetRandom(0, 2) == 0;
        offer.extraStatType = isAttack ? StatType::InGame_Hero_Atk : StatType::InGame_Hero_Hp;
        offer.extraValues = {
            static_cast<float>(isAttack ? MainUiHelper::GetRandom(15, 29) : MainUiHelper::GetRandom(20, 39))};
    }
}

} // namespace

// Decides how many offers are units, lets Draw fill them and then adds the marks. Only draws of
// one or three are known; any other count gives an empty list.
std::vector<Buff_Select> BuffManager::GetRandBuff(std::span<const UnitType> e_units, int count, bool isWave,
                                                  std::span<const Buff_Select> exclude)
{
    constexpr int kUnitAlone = 70;                 // percent, for a single offer
    // The index drawn from these starts at 0, hence the + 1 below: the weight 64 at index 1 means
    // two units and one other offer. At the start all three are units.
    constexpr std::array kUnitsOfThree{3, 64, 33}; // weights of one, two and three units among three offers
    int units = 0;
    if (count == 1)
        units = MainUiHelper::Is_Lotto(kUnitAlone) ? 1 : 0;
    else if (count == 3)
        units = isStartBuffType() ? 3 : MainUiHelper::Pick_Among_Possibility(kUnitsOfThree) + 1;
    else
        return {};

    Draw draw(e_units, isWave, exclude);
    // Units are drawn first and other offers fill the rest: with units at 2 the order is unit,
    // unit, other.
    for (int i = 0; i < count; ++i)
        i < units ? draw.AddUnit() : draw.AddOther();
    Mark(draw.offers);
    // A member of a local object isn't moved by a plain return, so without std::move the list
    // would be copied.
    return std::move(draw.offers);
}

// Gives the share of a grade in percent, with the same weights and the same CanCome as AddUnit.
// With units of weight 60, 60 and 30, the grade of the last has 100 * 30 / 150 = 20. It knows
// nothing of excluded or earlier offers, so it fits the first unit of a draw without exclusions.
float BuffManager::GetUnitChance(std::span<const UnitType> e_units, bool isWave, UnitGrade grade)
{
    float all = 0, ofGrade = 0;
    for (const UnitType unit : e_units) {
        const UnitGrade other = UnitHelper::GetUnitInGrade(unit);
        const float weight = CanCome(other, isWave) ? UnitManager::GetUnitInGradePer(other) : 0;
        all += weight;
        ofGrade += other == grade ? weight : 0;
    }
    // If no unit can come, the sum is 0, and the test keeps it from being a divisor.
    return all > 0 ? 100 * ofGrade / all : 0;
}
