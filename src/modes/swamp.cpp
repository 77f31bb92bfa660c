/*
 * Turns kills into both score and difficulty. Open puts the first lords on the field, SecondPassed
 * adds a weak crocodile at each call, and the offers chosen by the player reach BuffChanged, which
 * may add guests, curses or another lord. A fallen lord comes back through UnitReturned to
 * BossFallen, which raises killCount and calls the next one. That counter is the state they share:
 * it is the record, and GetGrowth turns it into the strength of whatever is summoned afterwards.
 */
#include "modes/swamp.h"

#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "characters/monsters/swamp_monsters.h"
#include "core/events/event_manager.h"
#include "engine/lists.h"
#include "engine/random/random.h"
#include "engine/time/timer.h"
#include "field/records/buff_types.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

const AtStart swamp{[] { Types::Add<Map_AlligatorSwamp>(); }};

namespace {

constexpr int AlligatorMax = 5;         // at the beginning
constexpr int kHides = 20;              // percent
constexpr float kHp = 1000, kAtk = 100; // of the first lords; other monsters have a share of the next lord's

// Those that an offer may bring. Guests come once and leave loot; curses come again and again until the end.
constexpr std::array kBrought = {UnitType::EventMonster_05, UnitType::EventMonster_06, UnitType::ObjectMon_2,
                                 UnitType::ObjectMon_3,     Crocodile_Curse1,          Crocodile_Curse2,
                                 Crocodile_Curse3};
// Takes the first four entries of kBrought, so guests must stand before the curses there, and this
// number must follow when a guest is added.
constexpr std::span kGuests = std::span(kBrought).first(4);

bool IsGuest(UnitType type)
{
    return Contains(kGuests, type);
}

void LeaveLoot(Vec2 place)
{
    constexpr int kLeast = 5, kMost = 12;
    constexpr float kScatter = 2;
    for (int left = Random::Int(kLeast, kMost + 1); left > 0; --left)
        MapObjManager::CreateMapObj(MapObjType::Exp, place + Random::InDisc() * kScatter);
    if (MainUiHelper::Is_Lotto(GameManager::mode().loot.feat.chance))
        MapObjManager::CreateMapObj(MapObjType::RandItem, place);
}

} // namespace

void Map_AlligatorSwamp::Describe(TypeBuilder<Map_AlligatorSwamp>& type)
{
    type.Base<Map>();
    FIELDS(type, tKillCount);
}

void Map_AlligatorSwamp::OnCreated()
{
    TimedField::OnCreated();
    ShowKills();
    EventManager::Add_Event(UEventType::BuffChanged, this, &Map_AlligatorSwamp::BuffChanged);
    EventManager::Add_Event(UEventType::UnitReturned, this, &Map_AlligatorSwamp::UnitReturned);
}

// The kinds are stored as plain numbers in a stat of the player; BuffChanged casts the summonMonID
// of a chosen buff back to a UnitType.
void Map_AlligatorSwamp::OnFirstFrame()
{
    TimedField::OnFirstFrame();
    constexpr StatType kType = StatType::Buff_Has_Summon_Mon;
    std::vector<int> brought;
    for (const UnitType monster : kBrought)
        brought.push_back(static_cast<int>(monster));
    StatManager::AddStat(kType, kPlayer, Stat(kType, Stat::STAT_GLOBAL, {0}, brought));
}

void Map_AlligatorSwamp::Open()
{
    std::array<bool, AlligatorMax> hidden{};
    for (bool& hides : hidden)
        hides = MainUiHelper::Is_Lotto(kHides);
    // If no lord drew the hidden state, the first one gets it, so the battle opens with at least
    // one. At 20 percent each, all five miss in about a third of the battles (0.8^5 = 0.33).
    hidden[0] |= !Contains(hidden, true);
    for (const bool hides : hidden)
        SummonBoss(hides);
}

void Map_AlligatorSwamp::SecondPassed()
{
    constexpr float kStrength = 0.02f;
    SummonMonster(Crocodile_Normal, kStrength);
}

void Map_AlligatorSwamp::ShowKills()
{
    tKillCount->text = Format(Lan::Get("Str_Alligator_KillCount"), killCount);
}

// ---- Who comes

float Map_AlligatorSwamp::GetGrowth() const
{
    // Compound growth: after 10 kills the factor is 2.59, so a lord comes with about 2594 health
    // and 259 attack. It is read at the summons, so a later kill doesn't change the figures given
    // to those already there.
    return std::pow(1.1f, static_cast<float>(killCount));
}

void Map_AlligatorSwamp::SummonBoss(bool hide)
{
    // The cast to a reference throws if a Crocodile_Boss is not a Mon_R5_Boss, so the two must
    // stay paired.
    UnitManager::SummonMonster(UnitType::Crocodile_Boss, kEnemy, GetMapRandPositionWithOutNavObstacle(),
                               ExtraData{.hp = kHp * GetGrowth(), .att = kAtk * GetGrowth()},
                               [hide](BattleEntity& boss) { dynamic_cast<Mon_R5_Boss&>(boss).SetHide(hide); });
}

// With no living hidden lord the answer is yes; with one or two it is a 20 percent draw; with
// three or more it is no. Open doesn't ask here and may hide all five.
bool Map_AlligatorSwamp::GetIsHide() const
{
    constexpr int kMostHidden = 2;
    const auto hidden =
        std::ranges::count_if(UnitManager::GetUnits(kEnemy, UnitType::Crocodile_Boss), [](const BattleEntity* boss) {
            return !boss->IsDead() && dynamic_cast<const Mon_R5_Boss&>(*boss).isHide();
        });
    return hidden == 0 || (hidden <= kMostHidden && MainUiHelper::Is_Lotto(kHides));
}

void Map_AlligatorSwamp::SummonMonster(UnitType type, float strength)
{
    UnitManager::SummonMonster(
        type, kEnemy, GetSummonPosition(),
        ExtraData{.drop = true, .hp = kHp * GetGrowth() * strength, .att = kAtk * GetGrowth() * strength});
}

void Map_AlligatorSwamp::BuffChanged(const Buff_Select& buff)
{
    const auto brought = static_cast<UnitType>(buff.summonMonID);
    if (IsGuest(brought)) {
        constexpr float kStrength = 0.33f;
        SummonMonster(brought, kStrength);
    } else if (IsSwampCurse(brought)) {
        // Each chosen curse starts a timer of its own, so one taken twice comes twice as often.
        // Strength is worked out at every tick: after 10 kills it is 0.05 * (1 + 0.1 * 10) = 0.1
        // of a lord that has itself grown.
        constexpr float kPeriod = 2;
        Every(this, kPeriod, [this, brought] {
            constexpr float kStrength = 0.05f, kMoreByKill = 0.1f;
            if (IsRunning())
                SummonMonster(brought, kStrength * (1 + kMoreByKill * static_cast<float>(killCount)));
        });
    }
    // Tested apart from the monsters above, so one buff may do both. The extra lord is replaced
    // when he falls like the others, which keeps the field one lord fuller.
    if (buff.buffType == BuffType::Crocodile_Max_Up)
        SummonBoss(GetIsHide());
}

// ---- Who falls. Those that are swept off the field at the end count for nothing.

void Map_AlligatorSwamp::UnitReturned(const BattleEntity* fallen)
{
    if (!IsRunning() || !fallen)
        return;
    if (fallen->unitType == UnitType::Crocodile_Boss)
        BossFallen(fallen->GetPos());
    else if (IsGuest(fallen->unitType))
        LeaveLoot(fallen->GetPos());
}

void Map_AlligatorSwamp::BossFallen(Vec2 place)
{
    constexpr float kExp = 2, kPause = 0.5f;
    // Counted before the successor is summoned, so he is already a tenth stronger than one
    // summoned just before this kill.
    ++killCount;
    ShowKills();
    UnitManager::AddExp(kExp);
    if (MainUiHelper::Is_Lotto(GameManager::mode().loot.fallen))
        MapObjManager::CreateMapObj(MapObjType::RandItem, place);
    // The battle may end during the pause, so IsRunning is asked again. Whether the successor
    // hides is also decided only then, from the lords alive at that moment.
    After(this, kPause, [this] {
        if (IsRunning())
            SummonBoss(GetIsHide());
    });
}
