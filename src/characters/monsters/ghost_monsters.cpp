/*
 * Runs a boss that fires at the units nearest to it and turns the damage it would take into score.
 * The furnaces of the current map decide how much one hit can count and which clips it plays. Its
 * extra shots and its attack multiplier can be raised during a life, and BeginLife puts both back.
 * The token chases and reports a touch by an event.
 */
#include "characters/monsters/ghost_monsters.h"

#include "battle/fighters/battle_helper.h"
#include "battle/maps/map_manager.h"
#include "characters/monsters/untouchable.h"
#include "characters/weapons/shots.h"
#include "core/events/event_manager.h"
#include "field/effects/ef_damaged.h"
#include "rules/main_ui_helper.h"

namespace {

bool IsFurnaceBurning()
{
    const Map* map = MapManager::GetMap();
    return map && map->GetActiveFurnaceCount() > 0;
}

// Haunts the hero. Its touch wakes the boss.
class Mon_R6_Token final : public Chaser
{
public:
    Mon_R6_Token() : Chaser(1.5f) {}

protected:
    float GetShare() const override { return 30; }
    void Touched() override
    {
        EventManager::Invoke_Event(UEventType::GhostTouchHero);
        Chaser::Touched();
    }
};

} // namespace

void Mon_R6_Boss::AddExtraProjectile(int count)
{
    extraProjectileCount += count;
    ShowText("Str_BossProjectileUp");
}

void Mon_R6_Boss::SetBossAtkMultiplier(float multiplier)
{
    // The new multiplier replaces the old one: 2 after 1.5 gives 2, not 3.
    bossAtkMultiplier = multiplier;
    SetStats();
    ShowText("Str_BossAtkUp");
}

void Mon_R6_Boss::Animation_Attack()
{
    constexpr int kShots = 3;
    // With 2 extra projectiles it aims at the 5 closest units in range.
    for (BattleEntity* enemy :
         BattleHelper::GetClosestUnit(GetValidRangeUnits(), GetPos(), kShots + extraProjectileCount))
        Shots::Chase(*this, *enemy, ProjectTileType::Mon_R6_Boss_Ef, GetPos());
    PlaySound_Attack();
}

void Mon_R6_Boss::DamageChanged(SetDamageInfo& info)
{
    Monster::DamageChanged(info);
    if (IsFurnaceBurning())
        info.dmg = std::min(info.dmg, 1.0f);
    if (info.attacker && info.attacker->GetSort() == UnitSort::Hero)
        info.dmg = 0;
    // The numbers are the player's score, so they are shown even if he has switched off damage numbers.
    if (auto* number = ef.ShowEf<Ef_Damaged>(Ef_Type::Ef_Damaged)) {
        // Score sets info.dmg to 0, so the number has to be shown before it. A hit by the hero
        // shows 0 and scores nothing.
        number->SetText(MainUiHelper::FormatNumberWithCommas(info.dmg), info.execution);
        number->SetCri(info.isCri);
    }
    if (info.dmg > 0)
        Score(info, UEventType::GhostBossDamaged);
}

void Mon_R6_Boss::PlayAnimation(const std::string& state, bool force)
{
    if (state == "Move")
        return;
    // While a furnace burns, "Idle" becomes "On_Idle"; clips other than these two keep their
    // names.
    const bool isShielded = IsFurnaceBurning() && (state == "Idle" || state == "Attack");
    Monster::PlayAnimation(isShielded ? "On_" + state : state, force);
}

const AtStart ghostMonsters{[] { Types::Add<Mon_R6_Boss, Mon_R6_Token>(); }};
