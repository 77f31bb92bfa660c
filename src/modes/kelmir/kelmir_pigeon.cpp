/*
 * Runs a score attack in which the score is the number of bosses felled in the last room.
 * BeginScoring fills the field, and after that UnitReturned counts each fallen boss and calls its
 * replacement, so the fight feeds itself until the base class stops scoring. killCount is both the
 * record and the exponent of the bosses' strength.
 */
#include "modes/kelmir/kelmir_pigeon.h"

#include "battle/fighters/battle_entity.h"
#include "battle/game/game_manager.h"
#include "battle/objects/map_obj_manager.h"
#include "battle/roster/unit_manager.h"
#include "battle/stats/stat_manager.h"
#include "engine/random/random.h"
#include "field/records/buff_icons.h"
#include "field/records/team.h"
#include "modes/kelmir/map_kelmir.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/stats/stat_type.h"
#include "rules/text/format.h"
#include "rules/text/lan.h"

#include <algorithm>
#include <cmath>

const AtStart kelmirPigeon{[] { Types::Add<Kelmir_Pigeon>(); }};

namespace {

constexpr int kBosses = 20; // at a time

} // namespace

void Kelmir_Pigeon::Describe(TypeBuilder<Kelmir_Pigeon>& type)
{
    type.Base<Kelmir_ScoreAttack>();
    FIELDS(type, tKillCount);
}

void Kelmir_Pigeon::OnFirstFrame()
{
    Kelmir_ScoreAttack::OnFirstFrame();
    constexpr StatType kCurse = StatType::Curse_RandUnit_When_Merge;
    // The icon and the stat are set apart from each other: the first only shows the curse, the
    // second makes it work. Exit_RedRoom does not list this stat, so it is not lifted there.
    BuffIcons::AddBuff(BuffIconType::RedRoomDebuff_2_6, 0);
    StatManager::AddStat(kCurse, kPlayer, Stat(kCurse, Stat::STAT_GLOBAL, {1}));
}

void Kelmir_Pigeon::SummonMidBoss()
{
    constexpr UnitType kMidBosses[] = {UnitType::Mon_R3_MBoss1, UnitType::Mon_R3_MBoss2, UnitType::Mon_R3_MBoss3};
    const UnitType boss = kMidBosses[Random::Int(0, std::size(kMidBosses))];
    const MapHelper::Data& row = MapHelper::GetData(GameManager::outData().mapId);
    if (boss != UnitType::Mon_R3_MBoss1) {
        UnitManager::SummonMonster(boss, kEnemy, {}, UnitManager::GetExtraData(boss, row.BossHp, row.BossAtk, true));
        return;
    }
    // This kind comes in a group of weaker ones. At least one has to come, or the doors would stay shut.
    constexpr float kShare = 3;
    // The count comes from the unit's own data, cut to a whole number. Each member gets a third of
    // the row's hit points and attack whatever the count is, so five of them together have 5/3 of
    // a single boss's hit points.
    const int count = std::max(static_cast<int>(UnitManager::GetData(boss).GetValue(0)), 1);
    const Vec2 place = GetMap()->GetSummonPosition();
    for (int i = 0; i < count; ++i)
        UnitManager::SummonMonster(boss, kEnemy, place,
                                   UnitManager::GetExtraData(boss, row.BossHp / kShare, row.BossAtk / kShare, true));
}

void Kelmir_Pigeon::BeginScoring()
{
    // Shows the count of zero before anything has fallen.
    ShowKills();
    for (int i = 0; i < kBosses; ++i)
        SummonBoss();
}

void Kelmir_Pigeon::SummonBoss()
{
    constexpr float kHp = 150, kAtk = 10, kGrowth = 1.2f;
    constexpr int kAlwaysCalm = 1;
    // Hit points and attack grow by a fifth with each kill, compounded. The opening bosses have
    // 150 and 10; the one called after the second kill has 150 * 1.44 = 216 and 14.4.
    const float stronger = std::pow(kGrowth, static_cast<float>(killCount));
    ExtraData extra = UnitManager::GetExtraData(UnitType::Mon_R3_Boss, kHp * stronger, kAtk * stronger, false);
    extra.monEtc = kAlwaysCalm;
    UnitManager::SummonMonster(UnitType::Mon_R3_Boss, kEnemy, GetMap()->GetSummonPosition(), extra);
}

void Kelmir_Pigeon::UnitReturned(const BattleEntity* fallen)
{
    Kelmir_ScoreAttack::UnitReturned(fallen);
    // Mid-bosses and other monsters end here, as does a boss that falls once the time is up.
    if (!IsScoring() || fallen->unitType != UnitType::Mon_R3_Boss)
        return;
    if (MainUiHelper::Is_Lotto(GameManager::mode().loot.fallen))
        MapObjManager::CreateMapObj(MapObjType::RandItem, fallen->GetPos());
    // Has to be raised before SummonBoss, which reads it for the strength of the replacement. One
    // comes for each that falls, which keeps their number at kBosses.
    ++killCount;
    ShowKills();
    SummonBoss();
}

void Kelmir_Pigeon::ShowKills()
{
    tKillCount->text = Format(Lan::Get("Str_KillCount_Pigeon"), killCount);
}
