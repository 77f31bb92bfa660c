/*
 * Registers the component types of the battle effects in one place, beside those that register
 * themselves in their own source file.
 */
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

// The registration hangs on an object at namespace scope, so no other code has to call it.
const AtStart effects{[] {
    Types::Add<EffectManager, EfTr, EffectBase, EffectSpecialCallBack, EffectBaseOnOffNotify, EfLayout,
               Ef_Boss_01_Landing, Ef_ChainLightning, Ef_Collider2D, Ef_Collider2D_PerSecond, Ef_Damaged, Ef_Fly,
               Ef_MonPosition, Ef_SkillBar, Ef_Synergy_16, Ef_Talk, Ef_TouchHand_InGame, Ef_TouchHand_Lobby>();
}};
