/*
 * Sends lightning that strikes one fighter and may leap on to another. Start plays the sound once
 * and Send launches a bolt if the target is within reach. When the bolt lands, its callback runs
 * Strike, which may Send a copy with one leap less and then reports the hit.
 */
#include "battle/projectiles/chain.h"

#include "battle/projectiles/ef_chain_lightning.h"
#include "battle/roster/unit_manager.h"
#include "core/sound/sound_manager.h"
#include "engine/call.h"
#include "field/effects/ef_tr.h"
#include "field/effects/effect_manager.h"
#include "rules/main_ui_helper.h"

void Chain::Start(Vec2 from, BattleEntity& to) const
{
    Send(from, to);
    Sound_Manager::Play_Sound("ChainLightning");
}

void Chain::Send(Vec2 from, BattleEntity& to) const
{
    if (Distance(from, to.GetPos()) > reach)
        return;
    // The bolt carries its own copy of the chain, so the caller's may be gone before it lands.
    if (auto* bolt = EffectManager::Create<Ef_ChainLightning>(Ef_Type::Ef_ChainLightning, EfTr::GetTr(EfTrType::World)))
        bolt->SetTarget(&to, from, [chain = *this](BattleEntity* struck) { chain.Strike(*struck); });
}

void Chain::Strike(BattleEntity& struck) const
{
    constexpr float kLeap = 2;
    if (leapsLeft > 0 && MainUiHelper::Is_Lotto(leapPercent)) {
        const auto near = UnitManager::GetRangeUnits(enemies, struck.GetPos(), kLeap);
        if (near.size() >= 2) { // the first one is usually the fighter that it has just struck
            Chain next = *this;
            --next.leapsLeft;
            next.Send(struck.GetPos(), *near[1]);
        }
    }
    Call(onHit, &struck);
}
