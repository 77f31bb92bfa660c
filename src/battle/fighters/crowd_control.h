// The kinds of crowd control (cc.h), each followed by the sources of its records. Records that need no source have 0.
#pragma once

#include <cstdint>

// Numbers the kinds and their sources in one sequence, so a source is recognisable without its
// kind. The numbers follow from the position, and an entry put in the middle shifts all later
// ones.
enum class CrowdControl : int32_t
{
    // This is 0, the same number that records without a source carry as their id.
    Att,
    AttUpBySUnit05,
    AttUpByHero101,
    AttUpByRevival,
    AttUpByItem215,
    AttUpByRecall,
    AttUpByHero104,
    AttUpByHero102,
    AttUp_When_Merge,
    AttUp_BySynergy11,

    Aspd,
    Aspd_BySUnit15,
    Aspd_ByHero201,
    Aspd_ByHero204_Dead,
    Aspd_BySUnit22,
    Aspd_BySUnit30,
    AspdDown_ByStat,
    Aspd_ByBarrelBroken,
    AspdDown_ByHero102,
    Aspd_BySUnit12,
    Aspd_BySUnitGhost,
    AspdDown_ByHero,
    AspdDown_ByHero_Ice,
    AspdDown_ByHeroJellyPunch,
    AspdUp_ByAdrenaline,
    AspdDown_ByHero305,
    AspdDown_ByHero206,
    AspdDown_BySUnit18,
    AspdUp_When_Merge,

    Cri,
    Cri_ByHero101_3,
    Cri_ByHero105_3,

    ProjectTileUp,
    ProjectTileUp_ByHero201_3,

    Stun,

    Slow,
    Slow_ByStat,
    Slow_Duration_Up_ByStat,
    Slow_BySUnit15,
    Slow_BySUnit22,
    Slow_BySUnit30,
    // Listed among the sources of Slow: the sign of the record's value, not the kind, tells slower
    // from faster.
    Fast_BySUnit06,
    Slow_BySUnitGhost,
    Slow_ByMushroom,
    Slow_ByHero305,
    Slow_ByHero305_Jelly,
    Slow_ByHero206,
    Slow_BySUnit18,
    Slow_ByA141,
    Slow_ByHero314,

    Poison,
    Poison_ByHero314,

    Bleed,
    Bleed_ByStat,
    Bleed_ByUnit09,
    Bleed_BySUnit05,
    Bleed_BySUnit18,
    Bleed_BySUnit24,
    Bleed_ByItem215,
    Bleed_ByA141,
    Bleed_ByHeroBlackHole,
    Bleed_ByHero303,
    Bleed_ByHero305,

    ReduceDmg,
    ReduceDmg_ByStat,
    ReduceDmg_BySUnit06,

    KnockBack,

    Taunt,
};
