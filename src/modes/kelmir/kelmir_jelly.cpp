/*
 * Turns the damage dealt to the last boss into points and shows both on labels. The base class
 * decides when SummonMidBoss and BeginScoring run; from then on the JellyBossDamaged event drives
 * the score, and GetMapRecord reads the points.
 */
#include "modes/kelmir/kelmir_jelly.h"

#include "battle/game/game_manager.h"
#include "battle/roster/unit_manager.h"
#include "core/events/event_manager.h"
#include "engine/random/random.h"
#include "field/records/team.h"
#include "rules/main_ui_helper.h"
#include "rules/maps/map_helper.h"
#include "rules/text/lan.h"

const AtStart kelmirJelly{[] { Types::Add<Kelmir_Jelly>(); }};

namespace {

constexpr int SCALAR = 10'000; // damage for a point

void Summon(UnitType boss)
{
    // Hit points and attack come from the row of the map being played, for mid-bosses and the last
    // boss alike.
    const MapHelper::Data& map = MapHelper::GetData(GameManager::outData().mapId);
    UnitManager::SummonMonster(boss, kEnemy, {}, UnitManager::GetExtraData(boss, map.BossHp, map.BossAtk, true));
}

} // namespace

void Kelmir_Jelly::Describe(TypeBuilder<Kelmir_Jelly>& type)
{
    type.Base<Kelmir_ScoreAttack>();
    FIELDS(type, tPoint, tDeal);
}

void Kelmir_Jelly::OnCreated()
{
    Kelmir_ScoreAttack::OnCreated();
    tPoint->text = Format("{0}", point);
    ShowDamage();
    EventManager::Add_Event(UEventType::JellyBossDamaged, this, &Kelmir_Jelly::JellyBossDamaged);
}

void Kelmir_Jelly::SummonMidBoss()
{
    constexpr UnitType kMidBosses[] = {UnitType::Mon_R2_MBoss1, UnitType::Mon_R2_MBoss2, UnitType::Mon_R2_MBoss3};
    Summon(kMidBosses[Random::Int(0, std::size(kMidBosses))]);
}

void Kelmir_Jelly::BeginScoring()
{
    Summon(UnitType::Mon_R2_Boss);
}

void Kelmir_Jelly::JellyBossDamaged(const BigInteger& dealt)
{
    damage += dealt;
    // The remainder stays below SCALAR between calls. With 9,500 left over, a hit of 12,000 makes
    // 21,500: 2 points, and 1,500 is kept. The division has to come before the remainder is taken,
    // or the points would be lost.
    if (damage >= SCALAR) {
        point += damage / SCALAR;
        damage %= SCALAR;
        tPoint->text = Format(Lan::Get("Str_Point_Jelly"), MainUiHelper::FormatNumberWithCommas(point));
    }
    ShowDamage();
}

void Kelmir_Jelly::ShowDamage()
{
    tDeal->text = Format("{0:N0}/{1}", damage, SCALAR);
}
