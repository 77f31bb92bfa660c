/*
 * Moves the object in a straight line at even speed for half a second while it shrinks to half
 * size, then destroys it.
 */
#include "field/effects/ef_fly.h"

#include "engine/time/tween.h"

const AtStart efFly{[] { Types::Add<Ef_Fly>(); }};

void Ef_Fly::SetTarget(Vec2 vSrc, Vec2 vTarget)
{
    const auto fly = [this, vSrc, vTarget](float progress) {
        object->SetPosition(Lerp(vSrc, vTarget, progress));
        object->SetLocalScale(Lerp(1.0f, 0.5f, progress));
    };
    Tween::Value(this, 0, 1, 0.5f, fly).Ease(Ease::Linear).OnComplete([this] { Destroy(object); });
}
