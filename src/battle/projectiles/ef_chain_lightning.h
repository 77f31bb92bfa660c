// Ef_ChainLightning: a bolt that grows from a point to a fighter and strikes when it is there.
#pragma once

#include "battle/fighters/battle_entity.h"
#include "field/effects/effect_base.h"

class Line;

class Ef_ChainLightning final : public EffectBase
{
public:
    using OnTarget = std::function<void(BattleEntity*)>;

    static void Describe(TypeBuilder<Ef_ChainLightning>& type);

    // A target that dies before the bolt arrives is not struck.
    void SetTarget(BattleEntity* mon, Vec2 newStart, OnTarget newOnTarget);

    void OnFrame() override;

private:
    void Draw(float reached);

    Ref<Line> lineRenderer;
    float duration = 0.1f;
    float elapsedTime = 0;
    Vec2 vStart, vEnd;
    FighterRef target;
    OnTarget onTarget;
};
