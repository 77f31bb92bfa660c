/*
 * Draws a bolt that lengthens over its duration, then hides and calls back with the fighter it
 * reached. SetTarget fixes both ends and restarts the clock, so the bolt doesn't bend after a
 * fighter that moves.
 */
#include "battle/projectiles/ef_chain_lightning.h"

#include "engine/drawing/line.h"

const AtStart efChainLightning{[] { Types::Add<Ef_ChainLightning>(); }};

void Ef_ChainLightning::Describe(TypeBuilder<Ef_ChainLightning>& type)
{
    type.Base<EffectBase>();
    FIELDS(type, lineRenderer, duration);
}

void Ef_ChainLightning::SetTarget(BattleEntity* mon, Vec2 newStart, OnTarget newOnTarget)
{
    vStart = newStart;
    vEnd = mon->GetPos();
    target = mon;
    onTarget = std::move(newOnTarget);
    elapsedTime = 0;
    lineRenderer->points.clear();
}

void Ef_ChainLightning::OnFrame()
{
    if (!target)
        return Hide();
    elapsedTime += Time::Delta();
    if (elapsedTime < duration)
        return Draw(elapsedTime / duration);

    // Target and action are taken out before Hide, so the strike no longer relies on this effect's
    // fields.
    BattleEntity* struck = target;
    const OnTarget strike = std::exchange(onTarget, {});
    Hide();
    if (strike)
        strike(struck);
}

// In a zigzag whose corners stand still while the bolt grows.
void Ef_ChainLightning::Draw(float reached)
{
    constexpr int kCorners = 6;
    constexpr float kSwing = 0.22f;
    const Vec2 way = vEnd - vStart;
    const Vec2 across = Vec2{-way.y, way.x}.Normalized() * kSwing;
    lineRenderer->points = {vStart};
    // Corners lie at sixths of the way and appear once passed. At reached = 0.5 those at 1/6 and
    // 2/6 are drawn, on opposite sides, but not 3/6; then comes the tip.
    for (int i = 1; i < kCorners && static_cast<float>(i) / kCorners < reached; ++i)
        lineRenderer->points.push_back(vStart + way * (static_cast<float>(i) / kCorners) +
                                       across * (i % 2 ? 1.0f : -1.0f));
    lineRenderer->points.push_back(vStart + way * reached);
}
