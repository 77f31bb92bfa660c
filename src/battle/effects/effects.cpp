#include "battle/battle.h"
#include "battle/effects/ef_chain_lightning.h"
#include "battle/effects/ef_damaged.h"
#include "battle/effects/ef_fly.h"
#include "battle/effects/ef_skill_bar.h"
#include "battle/effects/ef_talk.h"
#include "battle/effects/ef_tr.h"
#include "battle/effects/effect_areas.h"
#include "battle/effects/effect_manager.h"
#include "battle/effects/signs.h"
#include "battle/effects/touch_hands.h"

void RegisterEffects()
{
    Types::Add<EffectManager>("EffectManager");
    Types::Add<EfTr>("EfTr");
    Types::Add<EffectBase>("EffectBase");
    Types::Add<EffectSpecialCallBack>("EffectSpecialCallBack");
    Types::Add<EffectBaseOnOffNotify>("EffectBaseOnOffNotify");
    Types::Add<EfLayout>("EfLayout");
    Types::Add<Ef_Boss_01_Landing>("Ef_Boss_01_Landing");
    Types::Add<Ef_ChainLightning>("Ef_ChainLightning");
    Types::Add<Ef_Collider2D>("Ef_Collider2D");
    Types::Add<Ef_Collider2D_PerSecond>("Ef_Collider2D_PerSecond");
    Types::Add<Ef_Damaged>("Ef_Damaged");
    Types::Add<Ef_Fly>("Ef_Fly");
    Types::Add<Ef_MonPosition>("Ef_MonPosition");
    Types::Add<Ef_SkillBar>("Ef_SkillBar");
    Types::Add<Ef_Synergy_16>("Ef_Synergy_16");
    Types::Add<Ef_Talk>("Ef_Talk");
    Types::Add<Ef_TouchHand_InGame>("Ef_TouchHand_InGame");
    Types::Add<Ef_TouchHand_Lobby>("Ef_TouchHand_Lobby");
}
