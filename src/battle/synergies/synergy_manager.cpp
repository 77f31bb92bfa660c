/*
 * Turns the units the player holds into synergy levels and keeps the stats of those levels in
 * step. Events about units and cards end in CheckAddSynergy, which compares the level that the
 * count gives with the one stored in active, and hands on only the difference. So active must
 * change together with the stats, or later differences would be wrong. What is read from the chart
 * needs no instance; the levels, bonuses and scarecrows of a battle live in the instance, and the
 * static functions cope without one.
 */
#include "battle/synergies/synergy_manager.h"

#include "battle/game/game_manager.h"
#include "battle/maps/map_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "rules/charts/chart_manager.h"
#include "rules/stats/stat_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/units/unit_helper.h"

#include <algorithm>
#include <cmath>
#include <set>
#include <utility>

const AtStart synergyManager{[] { Types::Add<SynergyManager>(); }};

namespace {

// Ids of stats that no chart row gives.
constexpr int SYNERGY_MULTIRACE_ID = 190000;
// With ids of their own, these entries can be set or removed without touching what ChangeStats
// gives under STAT_GLOBAL or a unit's id.
constexpr int SYNERGY_BIRD_ID = 230000;

constexpr int SCARECROW_MAX = 4;
constexpr float SCARECROW_RESPAWN_TIME = 3;
constexpr BuffIconType kBirdIcon = BuffIconType::RedRoomDebuff_1_Synergy_23;

const ChartRow& Row(SynergyType type)
{
    return ChartManager::GetChart(Chart::Chart_Synergy).Row(static_cast<int>(type));
}

// No level gives an empty list, which ChangeStats reads as zeros. Beginning and ending a synergy
// thus need no case of their own.
std::vector<float> Values(SynergyType type, SynergyLevel level)
{
    return level == SynergyLevel::None ? std::vector<float>() : SynergyManager::GetStat(type, level).l_value;
}

// A stat whose values are all 0 would still count as held, and bring an earthquake every 0 seconds. So it is removed.
void RemoveIfEmpty(StatType type, int id)
{
    // Values that were added and taken away again as floats may miss 0 by a little, so an exact
    // comparison could leave the entry behind.
    constexpr float kNothing = 1e-4f;
    const std::vector<Stat>& stats = StatManager::GetStats(type, kPlayer);
    const auto* stat = FindEntry(stats, id, &Stat::id);
    // What another source gave under the same id keeps the values away from 0, and then the entry
    // stays. An entry without any values counts as empty, too.
    if (stat && std::ranges::all_of(stat->l_value, [](float v) { return std::abs(v) < kNothing; }))
        StatManager::RemoveStat(type, kPlayer, id);
}

// Gives the difference of two levels: to the whole side, or to each unit of the synergy.
void ChangeStats(SynergyType type, SynergyLevel before, SynergyLevel now)
{
    // The higher level is never None here, so there is a stat to read the type and l_etc from.
    // This relies on both levels of a row naming the same stat.
    const Stat stat = SynergyManager::GetStat(type, std::max(before, now));
    std::vector<float> change = Values(type, now);
    const std::vector<float> old = Values(type, before);
    // Filled up with zeros to the longer list. If level 1 gives {10} and level 2 gives {25, 5},
    // the step up adds {15, 5}, and the fall from level 2 to none adds {-25, -5}.
    change.resize(std::max(change.size(), old.size()));
    for (size_t i = 0; i < old.size(); ++i)
        change[i] -= old[i];

    std::vector<int> ids = {Stat::STAT_GLOBAL};
    if (Row(type).Int("Global") != 1) {
        ids.clear();
        // All units of the synergy get the entry, held or not, so a loss takes it back from the
        // same ids that the gain gave it to.
        for (const UnitType unit : SynergyManager::GetNeedUnits(type))
            ids.push_back(static_cast<int>(unit));
    }
    for (const int id : ids) {
        const Stat given(stat.statType, id, change, stat.l_etc);
        StatManager::AddStat(given.statType, kPlayer, given);
        if (now == SynergyLevel::None)
            RemoveIfEmpty(given.statType, given.id);
    }
}

} // namespace

std::vector<SynergyType> SynergyManager::GetAllSynergyTypes()
{
    std::vector<SynergyType> types;
    for (const ChartRow& row : ChartManager::GetChart(Chart::Chart_Synergy))
        if (row.Int("Available") != 0)
            types.push_back(static_cast<SynergyType>(row.id));
    return types;
}

std::vector<UnitType> SynergyManager::GetNeedUnits(SynergyType type)
{
    std::vector<UnitType> units;
    const ChartRow& row = Row(type);
    for (int i = 0; i < row.PartCount("Unit_ID"); ++i)
        units.push_back(static_cast<UnitType>(row.Int("Unit_ID", i)));
    std::erase_if(units, [](UnitType t) { return UnitHelper::GetUnitSort(t) == UnitSort::None; }); // no longer exist
    return units;
}

// The level's number picks the column. None has no stat of its own, which is why Values doesn't
// ask for it.
Stat SynergyManager::GetStat(SynergyType type, SynergyLevel level)
{
    return StatHelper::GetStatGlobal(Row(type).Text(Format("Stat_{0}", static_cast<int>(level))));
}

SynergyLevel SynergyManager::GetMaxLevel(SynergyType type)
{
    // A Count_2 of 0 means that there is no second level. GetSynergyLv has to ask this first,
    // because any count would reach a threshold of 0.
    return Row(type).Int("Count_2") != 0 ? SynergyLevel::_2 : SynergyLevel::_1;
}

Color SynergyManager::GetColor(SynergyLevel level)
{
    switch (level) {
    case SynergyLevel::_1:
        return {1, 1, 1, 1};
    case SynergyLevel::_2:
        return {0xF4 / 255.0f, 0xBC / 255.0f, 0x60 / 255.0f, 1};
    default:
        return {0x81 / 255.0f, 0x7B / 255.0f, 0x76 / 255.0f, 1};
    }
}

SpriteName SynergyManager::GetSprite(SynergyType type)
{
    return {AtlasType::InGameUI, std::string(Row(type).Text("Image"))};
}

// Goes through the units in the chart row, so two cards of one unit count once. Three units held
// and a bonus of 1 make 4.
int SynergyManager::GetCount(SynergyType type)
{
    const std::vector<UnitType> units = GetNeedUnits(type);
    const auto held = static_cast<int>(std::ranges::count_if(units, UnitManager::IsMyCard));
    const SynergyManager* manager = instance;
    // Uses find because operator[] would add an entry, which a const manager doesn't allow.
    // Without a manager the iterator is a mere placeholder that the next line doesn't look at.
    const auto extra = manager ? manager->bonus.find(type) : Counts::const_iterator();
    return held + (manager && extra != manager->bonus.end() ? extra->second : 0);
}

SynergyLevel SynergyManager::GetSynergyLv(SynergyType type)
{
    const int count = GetCount(type);
    // The higher threshold is tried first, since a count that reaches it would normally pass the
    // lower one as well. With thresholds of 2 and 4, a count of 3 gives level 1 and a count of 4
    // gives level 2.
    if (GetMaxLevel(type) == SynergyLevel::_2 && count >= Row(type).Int("Count_2"))
        return SynergyLevel::_2;
    return count >= Row(type).Int("Count_1") ? SynergyLevel::_1 : SynergyLevel::None;
}

void SynergyManager::AddSynergy(SynergyType type, int count)
{
    if (!instance)
        return;
    // Bonuses add up over several calls. During an Exchange the check below does nothing, but the
    // bonus is kept and counted at the end.
    instance->bonus[type] += count;
    instance->CheckAddSynergy(type);
}

const SynergyManager::Counts& SynergyManager::dictSynergyBonus()
{
    // Has to be static, because a reference to it is returned when there is no instance.
    static const Counts kNone;
    return instance ? instance->bonus : kNone;
}

const SynergyManager::Levels& SynergyManager::dictActiveSynergy()
{
    static const Levels kNone;
    return instance ? instance->active : kNone;
}

const SynergyManager::Counts& SynergyManager::everActivatedSynergies()
{
    static const Counts kNone;
    return instance ? instance->everActivated : kNone;
}

// The mark is a plain bool, so Exchanges must not overlap: the first to end would let the counting
// go on.
SynergyManager::Exchange::Exchange()
{
    if (instance)
        instance->isExchanging = true;
}

SynergyManager::Exchange::~Exchange()
{
    if (!instance)
        return;
    // Must be cleared before CheckAll, or CheckAddSynergy would return at once for every synergy.
    instance->isExchanging = false;
    instance->CheckAll();
}

void SynergyManager::OnCreated()
{
    instance.Set(this);
    EventManager::Add_Event(UEventType::UnitCountChanged, this, &SynergyManager::UnitCountChanged);
    EventManager::Add_Event(UEventType::MyUnitCardDataChanged, this, &SynergyManager::MyUnitCardDataChanged);
    EventManager::Add_Event(UEventType::KelmirRoomChanged, this, &SynergyManager::KelmirRoomChanged);
}

void SynergyManager::UnitCountChanged(UnitType unit, Team team, bool isNew)
{
    // Comes before the check of the team, because scarecrows stand on the enemies' side.
    if (unit == UnitType::Mon_Scarecrow && !isNew)
        OnScarecrowDead();
    if (team != kPlayer)
        return;
    CheckSynergiesOf(unit);
    // Needed for any unit of the player, since MultiRace counts all kinds on the field and not
    // just those in its row.
    UpdateMultiRaceSynergy();
}

// Cards come and go without a fighter of theirs, too: the members may all be dead.
void SynergyManager::MyUnitCardDataChanged(const std::shared_ptr<FieldUnitData>& card)
{
    // Without a card there is no telling which synergies are concerned, so all are counted.
    if (!card)
        return CheckAll();
    CheckSynergiesOf(card->t);
    UpdateMultiRaceSynergy();
}

void SynergyManager::CheckAll()
{
    for (const SynergyType type : GetAllSynergyTypes())
        CheckAddSynergy(type);
    // Last, because it reads the MultiRace level that the loop may just have changed.
    UpdateMultiRaceSynergy();
}

void SynergyManager::CheckSynergiesOf(UnitType unit)
{
    for (const SynergyType type : GetAllSynergyTypes())
        if (const std::vector<UnitType> units = GetNeedUnits(type); Contains(units, unit))
            CheckAddSynergy(type);
}

void SynergyManager::CheckAddSynergy(SynergyType type)
{
    if (GameManager::mode().isDuel || isExchanging)
        return;
    // IsActive is asked first, since operator[] would add an entry, and any entry in active counts
    // as an active synergy.
    const SynergyLevel before = IsActive(type) ? active[type] : SynergyLevel::None;
    const SynergyLevel now = GetSynergyLv(type);
    if (now != before) {
        // Levels of None are erased and not stored, because IsActive asks only whether there is an
        // entry. This is done before the scarecrows are summoned, as their callback asks IsActive.
        if (now == SynergyLevel::None)
            active.erase(type);
        else
            active[type] = now;
        // Counts beginnings, not rises: going from none to level 1 and on to level 2 adds one.
        if (before == SynergyLevel::None)
            ++everActivated[type];
        ChangeStats(type, before, now);
        // Only a beginning brings the group; a change between levels leaves the scarecrows as they
        // are.
        if (type == SynergyType::Bird && before == SynergyLevel::None)
            SpawnScarecrows(SCARECROW_MAX);
        if (type == SynergyType::Bird && now == SynergyLevel::None) {
            DespawnAllScarecrows();
            BuffIcons::RemoveBuff(kBirdIcon);
        }
    }
    // Sent even if the level has stayed the same, as the count behind it may have changed.
    EventManager::Invoke_Event(UEventType::SynergyChanged, active);
}

// MultiRace gives this on top of the stat in its row, which it has like every other synergy.
void SynergyManager::UpdateMultiRaceSynergy()
{
    constexpr StatType kType = StatType::Synergy_19;
    if (!IsActive(SynergyType::MultiRace)) {
        if (StatManager::IsStat(kType, kPlayer, SYNERGY_MULTIRACE_ID))
            StatManager::RemoveStat(kType, kPlayer, SYNERGY_MULTIRACE_ID);
        return;
    }
    // A set, so each kind counts once however many fighters it has. At 2 for each kind, two
    // fighters of one kind and one of another give 4.
    std::set<UnitType> kinds;
    for (const BattleEntity* fighter : UnitManager::GetUnits(kPlayer))
        kinds.insert(fighter->unitType);
    // The entry is sure to exist here, because the inactive case has returned above.
    const float perKind = GetStat(SynergyType::MultiRace, active[SynergyType::MultiRace]).l_value.at(0);
    StatManager::SetStat(kType, kPlayer,
                         Stat(kType, SYNERGY_MULTIRACE_ID, {perKind * static_cast<float>(kinds.size())}));
}

// ---- Bird

void SynergyManager::SpawnScarecrows(int count)
{
    Map* map = MapManager::GetMap();
    if (!map)
        return;
    const UnitManager::Data& data = UnitManager::GetData(UnitType::Mon_Scarecrow);
    ExtraData extra;
    extra.hp = data.Hp;
    extra.att = data.Atk;
    // A count of 0 or less summons nobody, so refilling a full group is harmless. The list grows
    // only in the callback, once a scarecrow is really there, and IfAlive ties that callback to
    // this manager's life.
    for (; count > 0; --count)
        UnitManager::SummonMonster(UnitType::Mon_Scarecrow, kEnemy, map->GetSummonPosition(), extra,
                                   IfAlive(this, [this](BattleEntity& summoned) {
                                       if (IsActive(SynergyType::Bird))
                                           scarecrows.emplace_back(&summoned);
                                       else
                                           summoned.Dead(); // the synergy ended while the summoning was under way
                                   }));
}

void SynergyManager::DespawnAllScarecrows()
{
    scarecrowRespawn.Stop();
    // The list is emptied before anybody dies. The deaths may come back through OnScarecrowDead,
    // which then finds nothing to erase and starts no respawn, and this loop walks a list that no
    // one else changes.
    for (BattleEntity* scarecrow : std::exchange(scarecrows, {}))
        if (scarecrow)
            scarecrow->Dead();
}

// New ones come some time after the last death, while there are other enemies to hide among.
void SynergyManager::OnScarecrowDead()
{
    const auto isGone = [](BattleEntity* scarecrow) { return !scarecrow || scarecrow->IsDead(); };
    if (std::erase_if(scarecrows, isGone) == 0) // it was taken away, not killed
        return;
    // Each death starts the wait again: with deaths at 0 and 2 seconds, the new ones come at 5.
    scarecrowRespawn.Stop();
    scarecrowRespawn = After(this, SCARECROW_RESPAWN_TIME, [this] {
        const UnitManager::Fighters enemies = UnitManager::GetUnits(kEnemy);
        const auto isOther = [](const BattleEntity* enemy) { return enemy->unitType != UnitType::Mon_Scarecrow; };
        // Judged when the time is up, not at the death. With one scarecrow left, three are
        // summoned, which fills the group up to four.
        if (IsActive(SynergyType::Bird) && std::ranges::any_of(enemies, isOther))
            SpawnScarecrows(SCARECROW_MAX - static_cast<int>(scarecrows.size()));
    });
}

void SynergyManager::KelmirRoomChanged()
{
    if (!IsActive(SynergyType::Bird))
        return;
    // Must come before the new timer is set, since it stops whichever one is running. Here a whole
    // group follows, whether or not there are other enemies.
    DespawnAllScarecrows();
    scarecrowRespawn = After(this, SCARECROW_RESPAWN_TIME, [this] {
        if (IsActive(SynergyType::Bird))
            SpawnScarecrows(SCARECROW_MAX);
    });
}

float SynergyManager::GetBirdAtkStack()
{
    return instance ? instance->birdAtkStack : 0;
}

void SynergyManager::AddBirdAtkStack(float value, float max)
{
    if (!instance)
        return;
    constexpr StatType kType = StatType::Synergy_23;
    float& stack = instance->birdAtkStack;
    // Kept between 0 and max: 95 and 10 more with a max of 100 give 100, and 3 with -5 added gives
    // 0.
    stack = std::min(std::max(stack + value, 0.0f), max);
    // Writes the whole stack in place of the last value; AddStat would count the earlier gains
    // again.
    StatManager::SetStat(kType, kPlayer, Stat(kType, SYNERGY_BIRD_ID, {stack}));
    BuffIcons::AddBuff(kBirdIcon, Format("{0:0}%", stack));
}
